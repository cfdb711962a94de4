// delete_records.h: takes records and whole data groups out of a data base file.
#pragma once
#include <cstdint>
#include <span>
#include <string_view>

#include "database/results/result_state.h"

namespace quandel {

// A record of the current input file, with all that are chained to it. NWREL: the numbers given
// back, of a chain those of its last record with its link. 7305 reference outside the table, 7306
// no such record, 7309 no such group.
[[nodiscard]] int DREC73(std::string_view DGNAME, int& NWREL, std::span<const int> IREF, int NIREF);
// A data group of the current output file. 7306: some entries were empty, the group is gone; 7309:
// no such group, or one without records, which stays. "HIERARCH" and "HSUPTRAN" stay, too.
[[nodiscard]] int DTAB73(std::string_view DGNAME);

// --- for the routines of this layer ---------------------------------------------------------

constexpr bool belongsToHierarchy(std::string_view name) {
  return name == "HIERARCH" || name == "HSUPTRAN";
}

// Gives back a record that no table has any more, with all that are chained to it. False when the
// storage layer refuses.
bool releaseRecords(DataGroup& group, std::int64_t record);

struct GroupDeletion {
  int status = 0;  // negative: reported, and what was not deleted is still there
  bool metEmptyEntry = false;
  bool metEmptyRecord = false;  // one whose length cannot be read
};
// Deletes a group with its records, its table and its place in the superelement's header store.
// `routine`: whose name stands in reports and traces.
GroupDeletion deleteGroup(int index, std::string_view routine);

}  // namespace quandel
