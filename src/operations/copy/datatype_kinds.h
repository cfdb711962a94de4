// datatype_kinds.h: which datatypes belong to the model, to loads and to results.
#pragma once
#include <algorithm>
#include <span>
#include <string_view>
#include <vector>

#include "database/results/result_state.h"
#include "kiftool/datatype_dictionary.h"

namespace quandel {

inline bool isTextDatatype(const Datatype& datatype) { return datatype.flag2 != 0; }
inline std::span<const DatatypeKey> referenceKeys(const Datatype& datatype) {
  return datatype.keys.first(static_cast<std::size_t>(datatype.references));
}

// What results mean, not results of a result case.
inline bool isResultDescription(const Datatype& datatype) {
  return datatype.category == "RESU" && datatype.owner != RecordOwner::ResultCase;
}
inline bool isModelDatatype(const Datatype& datatype) {
  return datatype.category == "MODL" || isResultDescription(datatype);
}
inline bool isLoadDatatype(const Datatype& datatype) {
  return datatype.owner == RecordOwner::LoadCase;
}

// Calls USE(datatype, group) for the groups that the selected superelement of a data base file has.
// To look for each datatype takes far longer where there are many cases and superelements.
template <class Use>
void forEachGroupThere(int FILE, const Use& use) {
  for (DataGroup& group : DATAGROUPS.groups) {
    if (group.IFTAB != FILE || group.name.empty() || group.NWTAB() == 0) continue;
    if (const Datatype* datatype = datatypeNamed(group.name)) use(*datatype, group);
  }
}
// Their datatypes, in the order of the dictionary.
inline std::vector<const Datatype*> datatypesThere(int FILE) {
  std::vector<const Datatype*> found;
  forEachGroupThere(FILE, [&](const Datatype& one, const DataGroup&) { found.push_back(&one); });
  std::ranges::sort(found);  // they stand in one table
  return found;
}

}  // namespace quandel
