#include "kiftool/model_faults.h"

#include <algorithm>

#include "database/results/data_group_catalogue.h"
#include "database/results/result_state.h"
#include "foundation/elements/element_types.h"
#include "foundation/elements/section_records.h"
#include "foundation/text/text_fields.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/model_records.h"

namespace quandel {

// Records whose first cards tell how many values follow. Places count from 1.
struct CountedValues {
  std::string_view datatype;
  std::size_t count;          // where their number stands, 0: there are always as many
  std::size_t before;         // how many numbers stand in front of them, or are there
  std::size_t isComplex = 0;  // where 1 says that there are twice as many
};

namespace {

constexpr std::size_t numberAt = 1;  // behind the length

constexpr CountedValues countedValues[] = {
    {"BNBCD", 2, 2},      {"BNMASS", 2, 2},    {"BNLOAD", 6, 6, 3}, {"BNDISPL", 6, 6, 3},
    {"BELOAD1", 8, 9, 3}, {"BEUSLO", 6, 8, 3}, {"BGRAV", 0, 7},
};

bool definesByNumber(std::string_view name) {
  const Datatype* datatype = datatypeNamed(name);
  const CataloguedGroup* group = cataloguedGroup(name);
  if (datatype == nullptr || group == nullptr || datatype->category != "MODL") return false;
  const std::string_view kind = datatype->keys.empty() ? "" : datatype->keys.front().kind;
  return (kind == "MATE" || kind == "SECT") && referenceCount(group->code) == 0;
}

}  // namespace

void ModelFaults::begin(std::string_view name) {
  name_ = name;
  const std::string_view datatype = trimmed(name);
  const auto* const counted = std::ranges::find(countedValues, datatype, &CountedValues::datatype);
  if (counted != std::end(countedValues)) {
    kind_ = Kind::Counted;
    counted_ = counted;
  } else if (datatype == GELMNT1::datatype) {
    kind_ = Kind::Element;
  } else if (datatype != GBEAMG::datatype &&  // which stands beside a shape
             std::ranges::count(SECTIONRECORDS, datatype, &SectionRecord::name) > 0) {
    kind_ = Kind::Shape;
  } else {
    kind_ = definesByNumber(datatype) ? Kind::Definition : Kind::Other;
  }
}

// How many numbers there are behind the length, as the first card tells. What the file does not
// have reads as 0: an element without nodes, a pipe without shear.
template <class Number>
int ModelFaults::numbersExpected(std::span<const Number> record) const {
  constexpr int card = 4;
  if (record.size() <= card) return 0;
  if (kind_ == Kind::Counted) {
    const auto& [datatype, count, before, isComplex] = *counted_;
    if (count == 0) return static_cast<int>(before);
    if (record.size() <= count) return static_cast<int>(count);
    const bool isTwice = isComplex != 0 && nearestInteger(record[isComplex]) == 1;
    const int values = std::clamp(nearestInteger(record[count]), 0, 60);
    return static_cast<int>(before) + (isTwice ? 2 * values : values);
  }
  if (kind_ == Kind::Shape) return card + 1;
  if (kind_ != Kind::Element) return 0;
  int nodes = 0;
  if (ELTNND(nearestInteger(record[3]), nodes) != 0 || nodes < 0) nodes = 1;  // nobody knows
  return card + nodes;
}

template <class Number>
void ModelFaults::checkKnown(std::span<const Number> record) {
  FileFindings& findings = inputFile().findings;
  if (std::ssize(record) <= numbersExpected(record))
    findings.note(Finding::CardsMissing, trimmed(name_));
  if (record.size() <= numberAt || (kind_ != Kind::Shape && kind_ != Kind::Definition)) return;
  const std::string datatype(trimmed(name_));
  const auto [first, isNew] = definitions_.try_emplace(
      {kind_ == Kind::Shape ? "" : datatype, nearestInteger(record[numberAt])}, record.begin(),
      record.end());
  if (!isNew && !std::ranges::equal(first->second, record))
    findings.note(Finding::DefinedTwice, datatype);
}
template void ModelFaults::checkKnown<float>(std::span<const float>);
template void ModelFaults::checkKnown<double>(std::span<const double>);

}  // namespace quandel
