// datatype_dictionary.h: every datatype of Interface Files in the order in which it is written.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

struct DatatypeKey {
  std::string_view kind;        // such as "NODE", "ELEM", "IRES"; empty: an empty entry
  int position = 0;             // number of the record; -1: in a list of variable place
  int keyClass = 0;
};
struct Datatype {
  std::string_view name;        // empty: an empty entry
  std::string_view category;    // GENE, HIER, MODL, LOAD, RESU, SERI, WHYD, MELE
  std::string_view description;
  int flag1 = 0, flag2 = 0, flag3 = 0;
  int furtherKeys = 0;          // M
  int references = 0;           // NREF
  std::span<const DatatypeKey> keys;              // the reference keys first
  std::span<const DatatypeKey> crossReferences;
};
std::span<const Datatype> KIFDICT();                          // 178 entries, IDENT to IEND
const Datatype* datatypeNamed(std::string_view name);         // null when unknown

// IOP 0 by name, 1 the first, 2 the next (1 at IEND). -4: no such name. -1: IOP below 0.
[[nodiscard]] int KIFTYP(int IOP, std::string& NAME, Datatype& ENTRY);

// The way from the top superelement to IHREF: places (IOPT 0) or hierarchy references.
[[nodiscard]] int KIFRUT(int IHREF, int IHPREF, int IOPT, std::vector<int>& ROUTE);

}  // namespace quandel
