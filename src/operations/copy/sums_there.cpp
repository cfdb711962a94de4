#include "operations/copy/sums_there.h"

#include <algorithm>

#include "foundation/messages/message_library.h"
#include "kiftool/case_attributes.h"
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

// Older versions have left sums the time of former cases, which nothing tells from a user's.
void tellOwnValue(std::size_t sums, const std::pair<RDRESREF, CaseAttribute>& first) {
  const auto& [sum, ofCases] = first;
  const auto own = std::ranges::find(sum.attributes, ofCases.code, &CaseAttribute::code);
  say(asNews,
      {"NOTE: {} combinations keep a value of their own, and not that of their cases:",
       "      {} {} has {} {}, and not {}. Created anew, it has what they have."},
      sums, sum.number, sum.run, attributeName(ofCases.code), own->value, ofCases.value);
}

}  // namespace

ServiceStatus SumsThere::read(int file) {
  sums_.clear();
  cases_.clear();
  SuperelementList there;
  if (const ServiceStatus failure = listSuperelements(file, there))
    return isMissing(failure) ? ServiceStatus{} : failure;
  for (int superelement : there.all()) {
    const ServiceStatus failure = useSuperelement(file, superelement);
    if (failure && !isMissing(failure)) return failure;
    if (failure || filledInputGroup(RDRESCMB::datatype) == nullptr) continue;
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
          cases_.emplace(Place(superelement, part.reference), std::move(basic));
        if (!known->second) one.missing.insert(part.reference);
        one.cases.push_back(part.reference);
      }
      sums_.emplace(Place(superelement, sum.reference), std::move(one));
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
        sum.itself.number, sum.itself.run, name.type, name.index, sum.missing.size(),
        sum.cases.size());
  }
  return {};
}

std::vector<RDRESREF> SumsThere::casesOf(int superelement, const Sum& sum) const {
  std::vector<RDRESREF> cases;
  for (const int reference : sum.cases) {
    const auto found = cases_.find({superelement, reference});
    if (found != cases_.end()) cases.push_back(found->second);
  }
  return cases;
}

ServiceStatus SumsThere::renew(int file, const SumsThere& formerly,
                               const std::map<int, int>& copied) {
  constexpr int mostLevels = 10;                                // damaged sums may name each other
  std::map<int, std::pair<RDRESREF, CaseAttribute>> ownValues;  // and what the cases have
  bool isAgain = true;
  for (int level = 0; isAgain && level < mostLevels; ++level) {
    isAgain = false;
    for (auto& [place, sum] : sums_) {
      const auto& [superelement, reference] = place;
      const auto former = formerly.sums_.find(place);
      const std::vector<RDRESREF> cases = casesOf(superelement, sum);
      if (former == formerly.sums_.end() || copied.contains(reference) || cases.empty() ||
          cases.size() < sum.cases.size())
        continue;
      RDRESREF renewed = former->second.itself;
      const std::vector<CaseAttribute> others =
          describeSumAnew(renewed, formerly.casesOf(superelement, former->second), cases);
      if (!others.empty()) ownValues.emplace(reference, std::pair(renewed, others.front()));
      if (renewed.analysis == sum.itself.analysis && renewed.attributes == sum.itself.attributes)
        continue;
      if (const ServiceStatus failure = store(file, superelement, renewed)) return failure;
      sum.itself = renewed;
      const auto part = cases_.find(place);
      if (part == cases_.end()) continue;
      part->second = renewed;
      isAgain = true;  // for sums of this one
    }
  }
  if (!ownValues.empty()) tellOwnValue(ownValues.size(), ownValues.begin()->second);
  return {};
}

}  // namespace quandel
