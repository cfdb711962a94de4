/*
 * Takes a snapshot of the combinations that lack values of some of their cases, superelement by
 * superelement, and tells how one snapshot differs from another. An object keeps what read found
 * in one file at that moment. tellNew is asked of the later snapshot with the earlier one as its
 * argument, and finds the same combination in both by superelement and reference.
 */
#include "operations/copy/incomplete_sums.h"

#include <algorithm>
#include <unordered_map>

#include "foundation/messages/message_library.h"
#include "kiftool/record_reader.h"
#include "kiftool/result_records.h"
#include "operations/copy/copy_command.h"
#include "operations/result_cases.h"

namespace quandel {

ServiceStatus IncompleteSums::read(int file) {
  sums_.clear();
  SuperelementList there;
  if (const ServiceStatus failure = listSuperelements(file, there))
    return isMissing(failure) ? ServiceStatus{} : failure;
  for (int superelement : there.all()) {
    const ServiceStatus failure = useSuperelement(file, superelement);
    if (failure && !isMissing(failure)) return failure;
    if (failure || filledInputGroup(RDRESCMB::datatype) == nullptr) continue;
    // Whether a case has values can differ between superelements, so these answers are kept for
    // one superelement only. Within it, hasValues is asked once for a case that several
    // combinations share.
    std::unordered_map<int, bool> haveValues;
    RecordReader reader;
    const int status = forEachRecord<RDRESCMB>([&](const RDRESCMB& sum) {
      Sum one{.cases = static_cast<int>(sum.cases.size())};
      for (const BasicCase& basic : sum.cases) {
        const auto [known, isNew] = haveValues.try_emplace(basic.reference);
        if (isNew) known->second = hasValues(basic.reference);
        if (!known->second) one.missing.insert(basic.reference);
      }
      RDRESREF itself;
      // Only leaves the lambda: a complete combination, or one whose own case record can't be
      // fetched, is passed over and the next one follows.
      if (one.missing.empty() || reader.fetch(itself, {sum.reference}) != 0) return;
      one.number = itself.number;
      one.run = itself.run;
      sums_.emplace(std::pair(superelement, sum.reference), one);
    });
    if (status != 0) return {status, "GREC73"};
  }
  return {};
}

ServiceStatus IncompleteSums::tellNew(int file, const IncompleteSums& formerly) const {
  for (const auto& [place, sum] : sums_) {
    const auto former = formerly.sums_.find(place);
    // Silent as long as nothing is missing that was not missing before: formerly 3 and 5, now 5 is
    // no news, but now 5 and 7 is. std::ranges::includes needs sorted ranges, which the sets are.
    if (former != formerly.sums_.end() &&
        std::ranges::includes(former->second.missing, sum.missing))
      continue;
    int top = 0;
    if (const ServiceStatus failure = useFirstSuperelement(file, top)) return failure;
    SuperelementName name;
    if (const int status = readSuperelementName(place.first, name); status != 0)
      return {status, "GRES73"};
    say(asLost(1),
        {"Combination {} {} of superelement {}.{} can't be worked out:",
         "it lacks {} of its {} resultcases there."},
        sum.number, sum.run, name.type, name.index, sum.missing.size(), sum.cases);
  }
  return {};
}

}  // namespace quandel
