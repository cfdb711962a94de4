// datatype_dictionary.h: every datatype of Interface Files in the order in which it is written.
#pragma once
#include <span>
#include <string>
#include <string_view>

namespace quandel {

// What the numbers of records refer to; the table has more kinds, and those of the definitions of
// results are the first keys of these. A wave, its load case and its result case share a number.
namespace referenceKind {
constexpr std::string_view node = "NODE", element = "ELEM";  // by their internal numbers
constexpr std::string_view loadCase = "LOAD", resultCase = "IRES", wave = "WRES";
constexpr std::string_view run = "ERUN";
constexpr std::string_view series = "ISER", abscissa = "IABS", ordinate = "IORD";
}  // namespace referenceKind

// Where a record holds a number of a kind, or a list of them.
struct DatatypeKey {
  std::string_view kind;  // such as "NODE", "ELEM", "IRES"; empty: an empty entry
  int position = 0;       // number of the record, the first one of a list; -1: nobody knows where
  int keyClass = 0;
  int step = 0;                          // from one number of a list to the next; 0: no list
  int countAt = 0;                       // the number that tells how many; 0: to the record's end
  int conditionAt = 0, conditionIs = 0;  // only when this number of the record is that; 0: always
};

// What a record goes with when a part of a file is copied, merged or deleted.
enum class RecordOwner {
  File,
  Hierarchy,   // of superelements
  Model,       // nodes, elements and what they have
  Definition,  // what the values of results mean
  LoadCase,
  ResultCase,
  Wave,
  Series,
  Hydrodynamics,  // bodies and coefficients, of all waves
  Matrix,         // elements given by their matrices
};

struct Datatype {
  std::string_view name;      // empty: an empty entry
  std::string_view category;  // GENE, HIER, MODL, LOAD, RESU, SERI, WHYD, MELE
  std::string_view description;
  RecordOwner owner = RecordOwner::File;
  bool addsUp = false;  // equal records count as often as they stand there, as loads do
  int flag1 = 0, flag2 = 0, flag3 = 0;
  int furtherKeys = 0;                // M
  int references = 0;                 // NREF
  std::span<const DatatypeKey> keys;  // the reference keys first
  std::span<const DatatypeKey> crossReferences;
};
std::span<const Datatype> KIFDICT();                   // 178 entries, IDENT to IEND
const Datatype* datatypeNamed(std::string_view name);  // null when unknown

// The entry that the last call of KIFTYP with IOP 1 or 2 delivered, counted from 1.
struct DictionaryWalk {
  int entry = 0;
};
extern DictionaryWalk DICTIONARYWALK;
// IOP 0: the entry called NAME, -4 when there is none. 1: the first; 2: the one after that of the
// last call with 1 or 2, 1 with IEND; NAME returns its name. -1: IOP below 0.
[[nodiscard]] int KIFTYP(int IOP, std::string& NAME, Datatype& ENTRY);

}  // namespace quandel
