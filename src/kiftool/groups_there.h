// groups_there.h: the data groups that the selected superelement of a file has.
#pragma once
#include <algorithm>
#include <vector>

#include "database/results/result_state.h"
#include "kiftool/datatype_dictionary.h"

namespace quandel {

// Calls USE(datatype, group) for the groups that the selected superelement of a data base file has.
// To look for each datatype takes far longer where there are many cases and superelements.
template <class Use>
void forEachGroupThere(int file, const Use& use) {
  for (DataGroup& group : DATAGROUPS.groups) {
    if (group.IFTAB != file || group.name.empty() || group.NWTAB() == 0) continue;
    if (const Datatype* datatype = datatypeNamed(group.name)) use(*datatype, group);
  }
}
// Their datatypes, in the order of the dictionary.
inline std::vector<const Datatype*> datatypesThere(int file) {
  std::vector<const Datatype*> found;
  forEachGroupThere(file, [&](const Datatype& one, const DataGroup&) { found.push_back(&one); });
  std::ranges::sort(found);  // they stand in one table
  return found;
}

}  // namespace quandel
