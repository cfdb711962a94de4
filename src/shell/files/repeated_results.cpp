#include "shell/files/repeated_results.h"

#include <algorithm>
#include <span>

#include "database/results/pointer_tables.h"
#include "database/results/result_state.h"
#include "kiftool/datatype_dictionary.h"

namespace quandel {
namespace {

constexpr std::size_t caseAt = 1;  // behind the count

// The numbers of a record; empty without one.
std::span<const float> numbersAt(DataGroup& group, const References& references,
                                 std::vector<float>& numbers) {
  const std::int64_t record = readEntry(group, entryNumber(group, references));
  float count = 0;
  if (record == 0 || !readNumbers(group, record, 1, std::span(&count, 1)) || count < 1) return {};
  numbers.resize(static_cast<std::size_t>(count));
  if (!readNumbers(group, record, 1, std::span(numbers))) return {};
  return numbers;
}

Comparison compareGroup(DataGroup& group, int one, int other) {
  std::vector<float> numbers, others;
  Comparison found = Comparison::Empty;
  const std::int64_t parts = tableExtents(group)[1];  // nodes or elements
  for (std::int64_t part = 1; part <= parts; ++part) {
    const std::span<const float> first = numbersAt(group, {one, part, 1}, numbers),
                                 second = numbersAt(group, {other, part, 1}, others);
    if (first.size() != second.size()) return Comparison::Different;
    if (first.size() <= caseAt) continue;
    if (!std::ranges::equal(first.subspan(caseAt + 1), second.subspan(caseAt + 1)))
      return Comparison::Different;
    found = Comparison::Equal;
  }
  return found;
}

}  // namespace

Comparison compareResults(int one, int other) {
  Comparison found = Comparison::Empty;
  for (DataGroup& group : DATAGROUPS.groups) {
    const Datatype* datatype = datatypeNamed(group.name);
    const bool hasResults = datatype != nullptr && datatype->owner == RecordOwner::ResultCase &&
                            group.IFTAB == inputFile().unit && group.NWTAB() != 0 &&
                            group.references() == 2;
    const Comparison outcome = hasResults ? compareGroup(group, one, other) : Comparison::Empty;
    if (outcome != Comparison::Empty) found = outcome;
    if (outcome == Comparison::Different) break;
  }
  return found;
}

Comparison RepeatedResults::compareRun(const std::vector<RDRESREF>& MERGED, const ResultCases& ALL,
                                       int shift) {
  Comparison found = Comparison::Empty;
  for (const RDRESREF& one : MERGED) {
    if (one.isCombined()) continue;  // it follows from the others
    RDRESREF former = one;
    former.run -= shift;
    const RDRESREF* before = sameCase(ALL, former);
    const Comparison outcome = before == nullptr ? Comparison::Different
                                                 : compareResults(before->reference, one.reference);
    if (outcome == Comparison::Different) return outcome;
    if (outcome == Comparison::Equal) found = outcome;
  }
  return found;
}

void RepeatedResults::add(const std::vector<RDRESREF>& MERGED, const ResultCases& ALL) {
  if (MERGED.empty()) return;
  if (shift_ > 0) {
    if (compareRun(MERGED, ALL, shift_) == Comparison::Different) run_ = 0;
    return;
  }
  constexpr int latest = 100;
  const int run = MERGED.front().run;
  for (int shift = 1; shift <= std::min(latest, run - 1) && run_ == 0; ++shift) {
    const Comparison outcome = compareRun(MERGED, ALL, shift);
    if (outcome == Comparison::Different) continue;
    if (outcome == Comparison::Empty) return;  // the next superelement may tell more
    shift_ = shift;
    run_ = run - shift;
  }
  if (shift_ == 0) shift_ = run;  // there is none: nothing is in front of run 1
}

}  // namespace quandel
