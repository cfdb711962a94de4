/*
 * Chooses by datatype what a record can be checked for, and notes what fails among the findings of
 * inputFile(). kindOf makes the choice; check, in the header, then leads each record to
 * checkCards, checkDefinition, both or neither. Records leave state for later ones: elements their
 * node counts, definitions their first wording. So one object has to see each GELMNT1 ahead of its
 * GELREF1.
 */
#include "kiftool/model_faults.h"

#include <algorithm>
#include <type_traits>

#include "database/results/data_group_catalogue.h"
#include "database/results/result_state.h"
#include "foundation/elements/section_records.h"
#include "foundation/text/text_fields.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/result_records.h"

namespace quandel {
namespace {

bool definesByNumber(std::string_view name) {
  const Datatype* datatype = datatypeNamed(name);
  const CataloguedGroup* group = cataloguedGroup(name);
  if (datatype == nullptr || group == nullptr || datatype->category != "MODL") return false;
  const std::string_view kind = datatype->keys.empty() ? "" : datatype->keys.front().kind;
  return (kind == "MATE" || kind == "SECT") && referenceCount(group->code) == 0;
}

}  // namespace

// False when the record stops before the fields of Type do, unless they may end there: a MISOSEL
// of 5 numbers passes without damping, one of 4 lacks its density.
template <class Type>
bool ModelFaults::hasAllCards(std::span<const float> record) {
  Type fields;
  return unpack(record, fields);
}

// The lists of GELREF1 have a number for each node of the element.
template <>
bool ModelFaults::hasAllCards<GELMNT1>(std::span<const float> record) {
  constexpr std::size_t mostNodes = 255;  // a damaged file may say anything
  // A type that ELTNND doesn't know takes whatever nodes follow, even none, and still unpacks;
  // hence the second condition.
  const bool hasAll = unpack(record, element_) && !element_.nodes.empty();
  // Returns before nodes_ grows, or one damaged number would claim memory for all those below it.
  if (element_.internal > largestRecordNumber) return hasAll;
  const std::size_t element = std::max(element_.internal, 0);
  if (element >= nodes_.size()) nodes_.resize(std::max(element + 1, 2 * nodes_.size()));
  nodes_[element] = static_cast<std::uint8_t>(std::min(element_.nodes.size(), mostNodes));
  return hasAll;
}
template <>
bool ModelFaults::hasAllCards<GELREF1>(std::span<const float> record) {
  const std::size_t element = record.size() > 1 ? std::max(nearestInteger(record[1]), 0) : 0;
  // An element not seen yet counts 0 nodes. Each list announced by -1 is still expected to have 1
  // number. With 2 nodes and three lists the record needs 13 + 3 x 2 = 19.
  const std::size_t nodes = element < nodes_.size() ? nodes_[element] : 0;
  return unpack(record, std::max<std::size_t>(nodes, 1), references_);
}

template <class... Types>
ModelFaults::HasAllCards ModelFaults::lookAt(std::string_view name, RecordStructs<Types...>) {
  HasAllCards look = nullptr;
  ((look = Types::datatype == name ? &ModelFaults::hasAllCards<Types> : look), ...);
  return look;
}

ModelFaults::Kind ModelFaults::kindOf(std::string_view name) {
  Kind kind{std::string(trimmed(name))};
  const CataloguedGroup* const group = cataloguedGroup(kind.datatype);
  if (group != nullptr && !beginsWithCount(recordType(group->code)))
    kind.hasAllCards = lookAt(kind.datatype, AllRecords());
  // All shapes share one numbering, so two of number 3 clash whatever their datatypes are. A
  // GBEAMG 3 beside one of them must not.
  if (kind.datatype != GBEAMG::datatype &&  // which stands beside a shape
      std::ranges::count(SECTIONRECORDS, kind.datatype, &SectionRecord::name) > 0) {
    kind.defines = Kind::Defines::Shape;
  } else if (definesByNumber(kind.datatype)) {
    kind.defines = Kind::Defines::Other;
  }
  return kind;
}

template <class Number>
void ModelFaults::checkCards(const Kind& kind, std::span<const Number> record) {
  bool hasAll = false;
  if constexpr (std::is_same_v<Number, float>) {
    hasAll = (this->*kind.hasAllCards)(record);
  } else {
    singles_.assign(record.begin(), record.end());
    hasAll = (this->*kind.hasAllCards)(singles_);
  }
  if (!hasAll) inputFile().findings.note(Finding::CardsMissing, kind.datatype);
}
// The header's check calls this for both number types, but the body is visible only here.
template void ModelFaults::checkCards<float>(const Kind&, std::span<const float>);
template void ModelFaults::checkCards<double>(const Kind&, std::span<const double>);

template <class Number>
void ModelFaults::checkDefinition(const Kind& kind, std::span<const Number> record) {
  constexpr std::size_t numberAt = 1;  // behind the length
  if (record.size() <= numberAt) return;
  // try_emplace keeps an earlier record, so a third one is compared with the first, too. An exact
  // repeat is no fault.
  const auto [first, isNew] = definitions_.try_emplace(
      kind.definitionOf(nearestInteger(record[numberAt])), record.begin(), record.end());
  if (!isNew && !std::ranges::equal(first->second, record))
    inputFile().findings.note(Finding::DefinedTwice, kind.datatype);
}
template void ModelFaults::checkDefinition<float>(const Kind&, std::span<const float>);
template void ModelFaults::checkDefinition<double>(const Kind&, std::span<const double>);

}  // namespace quandel
