#include "operations/copy/sums_there.h"

#include <algorithm>

#include "foundation/messages/message_library.h"
#include "kiftool/record_reader.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/result_case_names.h"
#include "operations/result_cases.h"
#include "operations/sum_attributes.h"

namespace quandel {
namespace {

ServiceStatus store(int file, int superelement, const RDRESREF& one) {
  Record record;
  if (!pack(one, record)) return {-referenceTooLarge, "PRES73"};
  ServiceStatus failure = useSuperelement(file, superelement);
  if (!failure) failure = replaceCase(record.cells().first(record.length()));
  return failure ? failure : saveSuperelementData(superelement);
}

}  // namespace

ServiceStatus SumsThere::read(int file) {
  sums_.clear();
  cases_.clear();
  SuperelementList there;
  if (const ServiceStatus failure = listSuperelements(file, there))
    return isMissing(failure) ? ServiceStatus{} : failure;
  std::set<int> named;  // cases
  for (int superelement : there.all()) {
    const ServiceStatus failure = useSuperelement(file, superelement);
    if (failure && !isMissing(failure)) return failure;
    if (failure) continue;
    if (filledInputGroup(RDRESCMB::datatype) == nullptr) continue;
    std::map<int, bool> haveValues;  // cases
    RecordReader reader;
    const int status = forEachRecord<RDRESCMB>([&](const RDRESCMB& sum) {
      Sum one;
      if (reader.fetch(one.itself, {sum.reference}) != 0) return;
      for (const BasicCase& part : sum.cases) {
        const auto [known, isNew] = haveValues.try_emplace(part.reference);
        RDRESREF basic;
        if (isNew) known->second = hasValues(part.reference);
        if (isNew && reader.fetch(basic, {part.reference}) == 0)
          cases_.emplace(std::pair(part.reference, superelement), std::move(basic));
        if (!known->second) one.missing.push_back(one.cases.size());
        one.cases.push_back(part.reference);
        named.insert(part.reference);
      }
      sums_.emplace(Place(superelement, sum.reference), std::move(one));
    });
    if (status != 0) return {status, "GREC73"};
  }
  // Others may lack one that a superelement without sums has. The top one only lists them.
  for (int superelement : there.all()) {
    if (named.empty() || (there.hasTopAbove() && superelement == there.top)) continue;
    const ServiceStatus failure = useSuperelement(file, superelement);
    if (failure && !isMissing(failure)) return failure;
    RecordReader reader;
    for (const int reference : named) {
      RDRESREF one;
      if (!failure && reader.fetch(one, {reference}) == 0)
        cases_.emplace(std::pair(reference, superelement), std::move(one));
    }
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
        sum.itself.number, sum.itself.run, name.type, name.index, sum.missing.size(),
        sum.cases.size());
  }
  return {};
}

std::vector<RDRESREF> SumsThere::casesOf(int superelement, const Sum& sum) const {
  std::vector<RDRESREF> cases;
  for (const int reference : sum.cases) {
    auto found = cases_.find({reference, superelement});
    if (found == cases_.end()) found = cases_.lower_bound({reference, 0});
    if (found != cases_.end() && found->first.first == reference) cases.push_back(found->second);
  }
  return cases;
}

ServiceStatus SumsThere::renew(int file, const SumsThere& formerly,
                               const std::map<int, int>& copied) {
  constexpr int mostLevels = 10;  // of sums of sums; damaged ones may name each other
  std::set<int> changed;
  for (const auto& one : copied) changed.insert(one.first);
  for (int level = 0; !changed.empty() && level < mostLevels; ++level) {
    const std::set<int> below = std::exchange(changed, {});
    for (auto& [place, sum] : sums_) {
      const auto& [superelement, reference] = place;
      const auto former = formerly.sums_.find(place);
      const auto isChanged = [&](int one) { return below.contains(one); };
      if (former == formerly.sums_.end() || copied.contains(reference) ||
          std::ranges::none_of(sum.cases, isChanged))
        continue;
      const std::vector<RDRESREF> cases = casesOf(superelement, sum);
      if (cases.size() < sum.cases.size()) continue;
      RDRESREF renewed = former->second.itself;
      describeSumAnew(renewed, formerly.casesOf(superelement, former->second), cases);
      if (renewed.analysis == sum.itself.analysis && renewed.attributes == sum.itself.attributes)
        continue;
      if (const ServiceStatus failure = store(file, superelement, renewed)) return failure;
      sum.itself = renewed;
      const auto part = cases_.find({reference, superelement});
      if (part == cases_.end()) continue;
      part->second = renewed;
      changed.insert(reference);
    }
  }
  return {};
}

}  // namespace quandel
