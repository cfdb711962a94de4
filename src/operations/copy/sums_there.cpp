#include "operations/copy/sums_there.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "foundation/messages/message_library.h"
#include "kiftool/record_reader.h"
#include "kiftool/record_writer.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/result_case_names.h"
#include "operations/result_cases.h"
#include "operations/sum_attributes.h"

namespace quandel {

ServiceStatus SumsThere::read(int file) {
  sums_.clear();
  SuperelementList there;
  if (const ServiceStatus failure = listSuperelements(file, there))
    return isMissing(failure) ? ServiceStatus{} : failure;
  for (int superelement : there.all()) {
    const ServiceStatus failure = useSuperelement(file, superelement);
    if (failure && !isMissing(failure)) return failure;
    if (failure || filledInputGroup(RDRESCMB::datatype) == nullptr) continue;
    struct Basic {
      RDRESREF itself;
      bool isKnown = false, hasValues = false;
    };
    std::unordered_map<int, Basic> basics;
    RecordReader reader;
    const int status = forEachRecord<RDRESCMB>([&](const RDRESCMB& sum) {
      Sum one{.cases = static_cast<int>(sum.cases.size())};
      if (reader.fetch(one.made, {sum.reference}) != 0) return;
      std::vector<RDRESREF> cases;
      for (const BasicCase& part : sum.cases) {
        const auto [known, isNew] = basics.try_emplace(part.reference);
        Basic& basic = known->second;
        if (isNew) basic.hasValues = hasValues(part.reference);
        if (isNew) basic.isKnown = reader.fetch(basic.itself, {part.reference}) == 0;
        if (!basic.hasValues) one.missing.insert(part.reference);
        if (basic.isKnown) cases.push_back(basic.itself);
      }
      one.hasAll = !cases.empty() && cases.size() == sum.cases.size();
      if (one.hasAll) describeSum(one.made, cases);
      sums_.emplace(std::pair(superelement, sum.reference), std::move(one));
    });
    if (status != 0) return {status, "GREC73"};
  }
  return {};
}

ServiceStatus SumsThere::tellIncomplete(int file, const SumsThere& formerly) const {
  for (const auto& [place, sum] : sums_) {
    const auto former = formerly.sums_.find(place);
    if (sum.missing.empty() || (former != formerly.sums_.end() &&
                                std::ranges::includes(former->second.missing, sum.missing)))
      continue;
    int top = 0;
    if (const ServiceStatus failure = useFirstSuperelement(file, top)) return failure;
    SuperelementName name;
    if (const int status = readSuperelementName(place.first, name); status != 0)
      return {status, "GRES73"};
    say(asLost(1),
        {"Combination {} {} of superelement {}.{} can't be worked out:",
         "it lacks {} of its {} resultcases there."},
        sum.made.number, sum.made.run, name.type, name.index, sum.missing.size(), sum.cases);
  }
  return {};
}

ServiceStatus SumsThere::renew(int file, const SumsThere& formerly,
                               const std::map<int, int>& copied) const {
  for (const auto& [place, sum] : sums_) {
    const auto& [superelement, reference] = place;
    const auto former = formerly.sums_.find(place);
    if (former == formerly.sums_.end() || copied.contains(reference) || !sum.hasAll ||
        sum.isLike(former->second))
      continue;
    if (const ServiceStatus failure = useSuperelement(file, superelement)) return failure;
    RecordWriter writer;
    if (!writer.rewrite({reference}, sum.made)) return {writer.status(), "PRES73"};
    if (const ServiceStatus failure = saveSuperelementData(superelement)) return failure;
  }
  return {};
}

}  // namespace quandel
