/*
 * Notes which records of a group change and tells each follower what is new since its last look.
 * noteChange appends to the group's log, if somebody has asked for one; a FollowedGroup shares
 * that log and remembers how much of it it has seen. keepChangeLog and findChangeLog move the log
 * out of and back into the table of groups, and wherever it is dropped the follower meets another
 * log and must take all records for changed.
 */
#include "database/results/record_changes.h"

#include <functional>
#include <limits>

#include "database/results/pointer_tables.h"

namespace quandel {

ChangeLogTable CHANGELOGS;

namespace {

// Null for a group that stands outside the table of groups: such ones are only read.
std::shared_ptr<ChangeLog>* logOf(const DataGroup& group) {
  // std::less and its kin order even pointers that don't belong to one array, which the plain
  // operators don't promise.
  const DataGroup* const first = DATAGROUPS.groups.data();
  const bool isInTable = std::greater_equal<>()(&group, first) &&
                         std::less<>()(&group, first + DATAGROUPS.groups.size());
  if (!isInTable) return nullptr;
  if (CHANGELOGS.inUse.size() < DATAGROUPS.groups.size())
    CHANGELOGS.inUse.resize(DATAGROUPS.groups.size());
  return &CHANGELOGS.inUse[&group - first];
}

}  // namespace

// After 3 entries seen of a log that now has 5, the last two are added. Holding the log keeps its
// address from being used again, so equal pointers do mean the same log. Two calls in a row
// without a group count as unchanged.
bool FollowedGroup::followLog(std::shared_ptr<ChangeLog> log, std::set<int>& changed) {
  const bool isSame = hasBegun_ && log == log_;
  const std::size_t seen = isSame ? seen_ : 0;
  hasBegun_ = true;
  log_ = std::move(log);
  seen_ = log_ == nullptr ? 0 : log_->size();
  for (std::size_t i = seen; isSame && i < seen_; ++i) changed.insert(int((*log_)[i]));
  return isSame;
}

bool FollowedGroup::follow(std::string_view name, std::set<int>& changed) {
  DataGroup* group = IDGR73(name).group;
  if (group == nullptr || group->IFTAB != inputFile().unit) return followLog(nullptr, changed);
  std::shared_ptr<ChangeLog>& log = *logOf(*group);
  if (log == nullptr) log = std::make_shared<ChangeLog>();
  return followLog(log, changed);
}

bool FollowedGroup::followNothing() {
  std::set<int> none;
  return followLog(nullptr, none);
}

void noteChange(const DataGroup& group, std::int64_t entry) {
  const std::shared_ptr<ChangeLog>* const log = logOf(group);
  if (log != nullptr && *log != nullptr) (*log)->push_back(entryReferences(group, entry)[0]);
}

void keepChangeLog(const DataGroup& group) {
  std::shared_ptr<ChangeLog>* const place = logOf(group);
  if (place == nullptr) return;
  const std::shared_ptr<ChangeLog> log = std::exchange(*place, nullptr);
  if (!group.header) return;
  endChangeLog(group.IFTAB, group.header);
  // Otherwise the table on the file is not the one that the log speaks of, and the log ends here.
  const bool isAsStored = !group.headerChanged && !group.temporary;
  if (isAsStored && log != nullptr) CHANGELOGS.stored[{group.IFTAB, group.header.value}] = log;
}

void beginWithoutLog(const DataGroup& group) {
  if (std::shared_ptr<ChangeLog>* const log = logOf(group)) log->reset();
}

void findChangeLog(const DataGroup& group) {
  beginWithoutLog(group);
  const auto found = CHANGELOGS.stored.find({group.IFTAB, group.header.value});
  if (found == CHANGELOGS.stored.end()) return;
  // What changes from now on is noted in the table of groups alone.
  if (std::shared_ptr<ChangeLog>* const log = logOf(group)) *log = found->second;
  CHANGELOGS.stored.erase(found);
}

void endChangeLog(std::int64_t file, IntegerPosition header) {
  CHANGELOGS.stored.erase({file, header.value});
}

void endChangeLogs(std::int64_t file) {
  // Keys are ordered by file and then by header, so the range from here to the same limit of the
  // next file number holds all logs of this file.
  constexpr std::int64_t first = std::numeric_limits<std::int64_t>::min();
  CHANGELOGS.stored.erase(CHANGELOGS.stored.lower_bound({file, first}),
                          CHANGELOGS.stored.lower_bound({file + 1, first}));
}

}  // namespace quandel
