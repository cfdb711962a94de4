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
namespace {

constexpr std::size_t numberAt = 1;  // behind the length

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
  if (datatype == BNBCD::datatype) {
    kind_ = Kind::Support;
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
  if (kind_ == Kind::Support) return 2 + std::clamp(nearestInteger(record[2]), 0, 6);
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
