// datatype_dictionary.h: every datatype of Interface Files in the order in which it is written.
#pragma once
#include <span>
#include <string>
#include <string_view>

namespace quandel {

struct DatatypeKey {
  std::string_view kind;  // such as "NODE", "ELEM", "IRES"; empty: an empty entry
  int position = 0;       // number of the record; -1: in a list of variable place
  int keyClass = 0;
};
struct Datatype {
  std::string_view name;      // empty: an empty entry
  std::string_view category;  // GENE, HIER, MODL, LOAD, RESU, SERI, WHYD, MELE
  std::string_view description;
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
