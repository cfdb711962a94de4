// record_changes.h: which records of a data group have changed, for who keeps a copy of them.
//
// A log begins when somebody asks for it. It stays with its group while other superelements are
// selected, and ends with anything that it can't tell: the group or its file is closed, or what was
// stored in it is given up. Who asks again then gets another log.
#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string_view>
#include <utility>
#include <vector>

#include "database/results/result_state.h"

namespace quandel {

// First references of records that were stored, changed or deleted, one after the other.
using ChangeLog = std::vector<std::int64_t>;

struct ChangeLogTable {
  // By the place in the table of groups; null: nobody asks.
  std::vector<std::shared_ptr<ChangeLog>> inUse;
  // Those of groups that are on a file and not in use, by the file and the place of their header.
  std::map<std::pair<std::int64_t, std::int64_t>, std::shared_ptr<ChangeLog>> stored;
};
extern ChangeLogTable CHANGELOGS;

// How far somebody knows a data group of one superelement.
class FollowedGroup {
 public:
  // Adds the first references of the records that may have changed since the last call in the
  // current input file's superelement. False: all may have, or it is the first call.
  [[nodiscard]] bool follow(std::string_view name, std::set<int>& changed);
  // The same where the file has no such superelement.
  [[nodiscard]] bool followNothing();

 private:
  bool followLog(std::shared_ptr<ChangeLog> log, std::set<int>& changed);

  bool hasBegun_ = false;
  std::shared_ptr<ChangeLog> log_;  // null: there is no such group
  std::size_t seen_ = 0;
};

// --- for the routines of this layer ---------------------------------------------------------

// The record of an entry is another one, has changed where it stands, or its chain has grown.
void noteChange(const DataGroup& group, std::int64_t entry);
// Before a group is taken out of use.
void keepChangeLog(const DataGroup& group);
// When its place in the table of groups is taken: by a new one, or by one that is on the file.
void beginWithoutLog(const DataGroup& group);
void findChangeLog(const DataGroup& group);
// Another table stands there now, or another file has the number.
void endChangeLog(std::int64_t file, IntegerPosition header);
void endChangeLogs(std::int64_t file);

}  // namespace quandel
