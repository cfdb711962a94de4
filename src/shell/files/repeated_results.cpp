#include "shell/files/repeated_results.h"

#include <algorithm>
#include <span>

#include "database/results/pointer_tables.h"
#include "database/results/result_state.h"
#include "kiftool/groups_there.h"

namespace quandel {
namespace {

constexpr std::size_t caseAt = 1;  // behind the count

// A damaged record may begin with any number.
int lengthFrom(float count) { return std::clamp(nearestInteger(count), 0, largestRecordNumber); }

// The records of a case in one group. Those of neighbours lie side by side on the file, and are
// read together.
class CaseRecords {
 public:
  CaseRecords(DataGroup& group, int resultCase) : group_(group), case_(resultCase) {
    constexpr std::size_t usual = 16;
    places_.reserve(usual);
  }

  // Of a node or element; empty without one.
  std::span<const float> of(std::int64_t part) {
    const std::int64_t record = placeOf(part);
    if (record == 0) return {};
    if (record < first_ || record >= first_ + std::ssize(numbers_)) readFrom(part, record);
    const auto at = static_cast<std::size_t>(record - first_);
    const std::size_t length = at < numbers_.size() ? lengthFrom(numbers_[at]) : 0;
    return std::span(numbers_).subspan(std::min(at, numbers_.size()),
                                       std::min(length, numbers_.size() - at));
  }

 private:
  std::int64_t placeOf(std::int64_t part) const {
    const std::int64_t at = part - firstPart_;
    if (at >= 0 && at < std::ssize(places_)) return places_[static_cast<std::size_t>(at)];
    return readEntry(group_, entryNumber(group_, {case_, part, 1}));
  }

  // What lies between this record and the last one that follows closely, or the record alone.
  void readFrom(std::int64_t part, std::int64_t record) {
    constexpr std::int64_t most = 16384, closely = 1024;
    block_ = std::min(2 * block_, most);  // often the first numbers differ
    std::int64_t end = record;
    places_.assign(1, record);
    firstPart_ = part;
    for (std::int64_t next = 0; end - record < block_; end = next) {
      next = placeOf(++part);
      places_.push_back(next);
      if (next <= end || next - end > closely) break;
    }
    first_ = record;
    if (end == record) {
      float length = 0;
      if (!readNumbers(group_, record, 1, std::span(&length, 1))) length = 0;
      end += lengthFrom(length);
    }
    numbers_.resize(static_cast<std::size_t>(end - record));
    if (!readNumbers(group_, record, 1, std::span(numbers_))) numbers_.clear();
  }

  DataGroup& group_;
  int case_;
  std::int64_t block_ = 32;
  std::int64_t firstPart_ = 0;
  std::vector<std::int64_t> places_;  // of the records from that part on, as far as they are known
  std::int64_t first_ = 0;            // the record with which the numbers begin
  std::vector<float> numbers_;
};

Likeness compareGroup(DataGroup& group, int one, int other) {
  CaseRecords records(group, one), others(group, other);
  Likeness found = Likeness::Empty;
  const std::int64_t parts = tableExtents(group)[1];  // nodes or elements
  for (std::int64_t part = 1; part <= parts; ++part) {
    const std::span<const float> first = records.of(part), second = others.of(part);
    if (first.size() != second.size()) return Likeness::Different;
    if (first.size() <= caseAt) continue;
    if (!std::ranges::equal(first.subspan(caseAt + 1), second.subspan(caseAt + 1)))
      return Likeness::Different;
    found = Likeness::Equal;
  }
  return found;
}

}  // namespace

Likeness compareResults(int one, int other) {
  Likeness found = Likeness::Empty;
  forEachGroupThere(inputFile().unit, [&](const Datatype& datatype, DataGroup& group) {
    const bool hasResults = datatype.owner == RecordOwner::ResultCase && group.references() == 2;
    if (found == Likeness::Different || !hasResults) return;
    const Likeness outcome = compareGroup(group, one, other);
    if (outcome != Likeness::Empty) found = outcome;
  });
  return found;
}

Likeness RepeatedResults::compareRun(const std::vector<RDRESREF>& MERGED, const ResultCases& ALL,
                                     int shift) {
  bool isEqual = false, isNew = false;
  for (const RDRESREF& one : MERGED) {
    if (one.isCombined()) continue;  // it follows from the others
    RDRESREF former = one;
    former.run -= shift;
    const RDRESREF* before = sameCase(ALL, former);
    if (before == nullptr) return Likeness::Different;
    if (hasValues(before->reference)) {
      const Likeness outcome = compareResults(before->reference, one.reference);
      if (outcome == Likeness::Different) return outcome;
      isEqual = isEqual || outcome == Likeness::Equal;
    } else {
      isNew = isNew || hasValues(one.reference);
    }
  }
  if (isEqual && isNew) return Likeness::Different;
  return isEqual ? Likeness::Equal : Likeness::Empty;
}

void RepeatedResults::add(const std::vector<RDRESREF>& MERGED, const ResultCases& ALL) {
  if (MERGED.empty()) return;
  const int run = MERGED.front().run;
  const bool isNew =
      std::ranges::any_of(MERGED, [](const RDRESREF& one) { return hasValues(one.reference); });
  if (shift_ > 0) {
    const Likeness outcome = run_ > 0 ? compareRun(MERGED, ALL, shift_) : Likeness::Different;
    if (outcome == Likeness::Different) run_ = 0;
    isPart_ = isPart_ || (isNew && outcome == Likeness::Empty);
    return;
  }
  constexpr int latest = 20;
  bool isOther = false;
  for (int shift = 1; shift <= std::min(latest, run - 1) && run_ == 0; ++shift) {
    const Likeness outcome = compareRun(MERGED, ALL, shift);
    isOther = isOther || outcome == Likeness::Different;
    if (outcome != Likeness::Equal) continue;
    shift_ = shift;
    run_ = run - shift;
  }
  // Without any former values the next superelement may tell more.
  if (run_ == 0 && isOther) shift_ = run;
  isPart_ = isPart_ || (isNew && run_ == 0);
}

}  // namespace quandel
