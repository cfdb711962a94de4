#include "operations/create/case_results.h"

#include <algorithm>

#include "database/results/pointer_tables.h"
#include "database/results/result_status.h"
#include "foundation/elements/result_components.h"
#include "kiftool/result_definitions.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

constexpr std::size_t firstValue = 6;

}  // namespace

std::vector<std::string> componentNames(int componentType, std::span<const int> codes) {
  std::vector<std::string> names;
  for (const int& code : codes) {
    std::vector<std::string> name;
    (void)CMPNAM(componentType, {&code, 1}, name);  // an unknown code gets a name, too
    names.push_back(name.empty() ? std::to_string(code) : name.front());
  }
  return names;
}

bool hasRecords(std::string_view group) {
  const KnownGroup known = IDGR73(group);
  return known.group != nullptr && nextFilledEntry(*known.group, 1) > 0;
}

bool hasResultsOf(int resultCase, std::string_view group) {
  const KnownGroup known = IDGR73(group);
  return known.group != nullptr && hasRecordsOf(*known.group, resultCase);
}

std::set<int> definedComponents(const ResultType& type) {
  std::set<int> defined;
  for (int reference : storedReferences(type.definition)) {
    std::vector<int> codes;
    if (KIFRDC(type.definition, reference, codes) == 0) defined.insert(codes.begin(), codes.end());
  }
  return defined;
}

int CaseResults::fetch(const RDRESREF& resultCase, int internalNumber) {
  if (!resultCase.isCombined())
    return fetchWhole(type_.results, {resultCase.reference, internalNumber}, record_);
  Record definition;
  if (const int status = fetchWhole("RDRESCMB", {resultCase.reference}, definition); status != 0)
    return status;
  int length = 0;
  const int status = GRESCB(type_.results, length, internalNumber,
                            recordAs<RDRESCMB>(definition).cases, resultCase.complexFlag, record_);
  // Cases along different axes have no sum, which was told. The other cases are as good as before.
  constexpr int hasNoSum = -3;
  return status < 0 && status >= hasNoSum ? resultDataNotFound : status;
}

int CaseResults::read(const RDRESREF& resultCase, int internalNumber) {
  components_ = &noComponents_;
  width_ = resultCase.complexFlag == 1 ? 2 : 1;
  if (const int status = fetch(resultCase, internalNumber); status != 0) return status;

  int reference = record_.integer(type_.kind == nodePoint ? 4 : 5);
  if (reference < 1) return referenceNotPositive;
  const auto [definition, isNew] = definitions_.try_emplace(reference);
  if (isNew) {
    const int status = KIFRDC(type_.definition, reference, definition->second);
    if (status != 0) {
      definitions_.erase(definition);
      return status;
    }
  }
  components_ = &definition->second;
  return 0;
}

int CaseResults::points() const {
  if (components_->empty()) return 0;
  const std::size_t values = std::max(numbers().size(), firstValue - 1) - (firstValue - 1);
  return static_cast<int>(values / (components_->size() * width_));
}

bool CaseResults::value(int point, int component, ComplexValue& value) const {
  if (point < 1 || point > points()) return false;
  const auto found = std::ranges::find(*components_, component);
  if (found == components_->end()) return false;
  const auto place = (static_cast<std::size_t>(point) - 1) * components_->size() +
                     static_cast<std::size_t>(found - components_->begin());
  const std::size_t at = firstValue + width_ * place;
  value = {record_.number(at), isComplex() ? record_.number(at + 1) : 0.0F};
  return true;
}

std::span<const float> CaseResults::numbers() const {
  const std::size_t length = std::max(record_.length(), 0);
  return record_.cells().first(std::min(length, record_.capacity()));
}

}  // namespace quandel
