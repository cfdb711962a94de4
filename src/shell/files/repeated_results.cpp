#include "shell/files/repeated_results.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <type_traits>
#include <utility>

#include "database/results/pointer_tables.h"
#include "database/results/result_state.h"
#include "database/storage/word_transfer.h"
#include "kiftool/groups_there.h"

namespace quandel {
namespace {

constexpr std::size_t caseAt = 1;  // behind the count

// A damaged record may begin with any number.
int lengthFrom(float count) { return std::clamp(nearestInteger(count), 0, largestRecordNumber); }

// Records of a group. Those of a case lie side by side on the file: what is there is taken
// together.
class StoredRecords {
 public:
  explicit StoredRecords(const DataGroup& group) : group_(group) {}

  // Of the record at this place of the file; empty for place 0, and when it can't be read.
  std::span<const float> at(std::int64_t record) {
    if (record <= 0) return {};
    auto found = taken(record);
    if (found.empty()) {
      take(record);
      found = taken(record);
    }
    behind_ = found.empty() ? taken_.size() : record - first_ + found.size();
    if (found.empty()) found = readAlone(record);
    used_ += found.size();
    return found;
  }
  // What was taken behind the record that was asked for last.
  std::span<const float> behind() const { return taken_.subspan(behind_); }
  void use(std::size_t numbers) { used_ += numbers; }

 private:
  // Empty when not all of it was taken.
  std::span<const float> taken(std::int64_t record) {
    const std::int64_t at = record - first_;
    if (at < 0 || at >= std::ssize(taken_)) return {};
    const std::span<const float> rest = taken_.subspan(static_cast<std::size_t>(at));
    if (rest[0] != count_) {
      count_ = rest[0];
      length_ = static_cast<std::size_t>(lengthFrom(count_));
    }
    return length_ <= rest.size() ? rest.first(length_) : std::span<const float>();
  }

  // As many as lie together in memory, at first a few: often these differ already. Between the
  // records of a case may be those of others: then it stays at a few.
  void take(std::int64_t record) {
    constexpr std::size_t least = 32, most = 8192;
    const bool isUsed = std::exchange(used_, 0) >= taken_.size() / 2;
    block_ = isUsed ? std::min(4 * block_, most) : std::max(block_ / 4, least);
    first_ = record;
    if (group_.isDouble()) {
      takeFrom<double>(HalfWordPosition(2 * record - 1));
    } else {
      takeFrom<float>(HalfWordPosition(record));
    }
  }
  template <class Stored>
  void takeFrom(HalfWordPosition at) {
    const auto there = halfWordsInPassing(group_.IFTAB, at);
    const std::size_t count = std::min(there.size() / sizeof(Stored), block_);
    if (count > numbers_.size()) numbers_.resize(count);
    const auto taken = std::span(numbers_).first(count);
    taken_ = taken;
    if (taken.empty()) return;
    if constexpr (std::is_same_v<Stored, float>) {
      std::memcpy(taken.data(), there.data(), taken.size_bytes());
      return;
    }
    const std::byte* from = there.data();
    for (float& number : taken) {
      Stored stored;
      std::memcpy(&stored, from, sizeof stored);
      number = static_cast<float>(stored);
      from += sizeof stored;
    }
  }

  std::span<const float> readAlone(std::int64_t record) {
    float length = 0;
    if (!readNumbers(group_, record, 1, std::span(&length, 1))) return {};
    alone_.resize(static_cast<std::size_t>(lengthFrom(length)));
    if (!readNumbers(group_, record, 1, std::span(alone_))) return {};
    return alone_;
  }

  const DataGroup& group_;
  std::size_t block_ = 32;
  std::int64_t first_ = 0;  // the place with which what was taken begins
  std::span<const float> taken_;
  std::size_t behind_ = 0;  // the last record that was found there
  std::size_t used_ = 0;    // numbers of the records that were asked for since then
  std::vector<float> numbers_;
  std::vector<float> alone_;
  float count_ = 0;  // with which the last record begins: most are as long as the one before
  std::size_t length_ = 0;
};

// A group with values of result cases, and the records of two of these.
struct ComparedGroup {
  DataGroup& group;
  StoredRecords ofOne, ofOther;
  std::vector<std::int64_t> places, others;  // of these records, 0 where there is none

  explicit ComparedGroup(DataGroup& compared)
      : group(compared), ofOne(compared), ofOther(compared) {}

  // How many records behind the two of this part are as long, lie as close, and are the same in
  // every bit. Mostly all that was taken together.
  std::size_t equalBehind(std::size_t part, std::span<const float> first) {
    const std::size_t length = first.size(), from = caseAt + 1;
    auto rest = ofOne.behind(), otherRest = ofOther.behind();
    const auto distance = static_cast<std::int64_t>(length);
    std::size_t count = 0;
    for (std::size_t i = part + 1; i < places.size(); ++i, ++count) {
      if (rest.size() < length || otherRest.size() < length || rest[0] != first[0] ||
          otherRest[0] != first[0] || places[i] != places[i - 1] + distance ||
          others[i] != others[i - 1] + distance ||
          std::memcmp(&rest[from], &otherRest[from], (length - from) * sizeof(float)) != 0)
        break;
      rest = rest.subspan(length);
      otherRest = otherRest.subspan(length);
    }
    ofOne.use(count * length);
    ofOther.use(count * length);
    return count;
  }

  Likeness compare(int one, int other) {
    Likeness found = Likeness::Empty;
    const std::int64_t parts = tableExtents(group)[1];  // nodes or elements
    constexpr std::int64_t most = 4096;
    for (std::int64_t part = 1; part <= parts; part += most) {
      places.resize(std::min(most, parts - part + 1));
      others.resize(places.size());
      if (!readEntries(group, entryNumber(group, {one, part, 1}), places) ||
          !readEntries(group, entryNumber(group, {other, part, 1}), others))
        return Likeness::Different;
      if (places.front() > places.back()) {  // the nodes came in falling order
        std::ranges::reverse(places);
        std::ranges::reverse(others);
      }
      for (std::size_t i = 0; i < places.size(); ++i) {
        if (places[i] <= 0 && others[i] <= 0) continue;
        const auto first = ofOne.at(places[i]), second = ofOther.at(others[i]);
        if (first.size() != second.size()) return Likeness::Different;
        if (first.size() <= caseAt) continue;
        if (!std::ranges::equal(first.subspan(caseAt + 1), second.subspan(caseAt + 1)))
          return Likeness::Different;
        found = Likeness::Equal;
        i += equalBehind(i, first);
      }
    }
    return found;
  }
};

// Of the values that two result cases have.
Likeness compareResults(std::vector<ComparedGroup>& groups, int one, int other) {
  Likeness found = Likeness::Empty;
  for (ComparedGroup& group : groups) {
    const Likeness outcome = group.compare(one, other);
    if (outcome == Likeness::Different) return outcome;
    if (outcome != Likeness::Empty) found = outcome;
  }
  return found;
}

}  // namespace

Likeness RepeatedResults::compareRun(const std::vector<RDRESREF>& merged, const ResultCases& all,
                                     int shift) {
  std::vector<ComparedGroup> groups;
  forEachGroupThere(inputFile().unit, [&](const Datatype& datatype, DataGroup& group) {
    if (datatype.owner == RecordOwner::ResultCase && group.references() == 2)
      groups.emplace_back(group);
  });
  bool isEqual = false, isNew = false;
  auto next = all.all().end();  // mostly the cases stand in the same order
  for (const RDRESREF& one : merged) {
    if (one.isCombined()) continue;  // it follows from the others
    RDRESREF former = one;
    former.run -= shift;
    if (next == all.all().end() || !isSameCase(next->second, former)) {
      const RDRESREF* const before = sameCase(all, former);
      if (before == nullptr) return Likeness::Different;
      next = all.all().find(before->reference);
    }
    const int before = (next++)->first;
    const Likeness outcome = compareResults(groups, before, one.reference);
    if (outcome == Likeness::Different && hasValues(before)) return outcome;
    isEqual = isEqual || outcome == Likeness::Equal;
    isNew = isNew || outcome == Likeness::Different;
  }
  if (isEqual && isNew) return Likeness::Different;
  return isEqual ? Likeness::Equal : Likeness::Empty;
}

void RepeatedResults::add(const std::vector<RDRESREF>& merged, const ResultCases& all) {
  if (merged.empty()) return;
  const int run = merged.front().run;
  const bool isNew =
      std::ranges::any_of(merged, [](const RDRESREF& one) { return hasValues(one.reference); });
  if (shift_ > 0) {
    const Likeness outcome = run_ > 0 ? compareRun(merged, all, shift_) : Likeness::Different;
    if (outcome == Likeness::Different) run_ = 0;
    isPart_ = isPart_ || (isNew && outcome == Likeness::Empty);
    return;
  }
  constexpr int latest = 20;
  bool isOther = false;
  for (int shift = 1; shift <= std::min(latest, run - 1) && run_ == 0; ++shift) {
    const Likeness outcome = compareRun(merged, all, shift);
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
