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

// What follows the numbers that all records of a datatype have.
enum class Further {
  Nothing,
  Values,        // as many as the number at `at` says
  Terms,         // the same, of four numbers each
  Temperatures,  // the same, or one
  Triangle,      // of a matrix with so many rows
  TwoNodes,      // the same for the number at `at` and the next one together
  Nodes,         // of the element type at `at`
  Lists,         // a number for each node, for each -1 among the four numbers from `at` on
  Rest,          // up to the number `at`; left out when all of it is 0
};

// How many numbers a record has, its length not counted. Places count from 1. What is missing reads
// as 0: datatypes of one card aren't here, nor MISOSEL, whose second card may be left out. Records
// that begin with their own count are read by it.
struct RecordLength {
  std::string_view datatype;
  std::size_t numbers;
  Further further = Further::Nothing;
  std::size_t at = 0;
  std::size_t isComplex = 0;  // where 1 says that there are twice as many values
};

namespace {

constexpr std::size_t numberAt = 1;  // behind the length

constexpr RecordLength recordLengths[] = {
    {"BNBCD", 2, Further::Values, 2},
    {"BNMASS", 2, Further::Values, 2},
    {"BLDEP", 4, Further::Terms, 4},
    {"BNTRCOS", 10},
    {"GELMNT1", 4, Further::Nodes, 3},
    {"GELREF1", 12, Further::Lists, 9},
    {"BELFIX", 10},
    {"GBEAMG", 3, Further::Rest, 12},  // a truss has its area alone
    {"GPIPE", 6},
    {"GIORH", 9},
    {"GIORHR", 11},
    {"GUSYI", 11},
    {"GBOX", 8},
    {"GBARM", 6},
    {"GCHAN", 9},
    {"GCHANR", 10},
    {"GLSEC", 8},
    {"GLSECR", 9},
    {"GTONP", 9},
    {"GDOBO", 8},
    {"MORSMEL", 11, Further::Rest, 17},
    {"MORSSOL", 23, Further::Rest, 29},
    {"MGSPRNG", 2, Further::Triangle, 2},
    {"MGDAMP", 2, Further::Triangle, 2},
    {"MGMASS", 2, Further::Triangle, 2},
    {"MSHGLSP", 4, Further::TwoNodes, 3},
    {"MGLDAMP", 4, Further::TwoNodes, 3},
    {"MGLMASS", 4, Further::TwoNodes, 3},
    {"BGRAV", 7},
    {"BRIGAC", 11, Further::Rest, 14},
    {"BNLOAD", 6, Further::Values, 6, 3},
    {"BNDISPL", 6, Further::Values, 6, 3},
    {"BNACCLO", 6, Further::Values, 6, 3},
    {"BELOAD1", 9, Further::Values, 8, 3},
    {"BELLO2", 9, Further::Values, 6, 3},
    {"BEUSLO", 8, Further::Values, 6, 3},
    {"BEISTE", 7, Further::Temperatures, 6},
};

bool definesByNumber(std::string_view name) {
  const Datatype* datatype = datatypeNamed(name);
  const CataloguedGroup* group = cataloguedGroup(name);
  if (datatype == nullptr || group == nullptr || datatype->category != "MODL") return false;
  const std::string_view kind = datatype->keys.empty() ? "" : datatype->keys.front().kind;
  return (kind == "MATE" || kind == "SECT") && referenceCount(group->code) == 0;
}

}  // namespace

ModelFaults::Kind ModelFaults::kindOf(std::string_view name) {
  Kind kind{std::string(trimmed(name))};
  const auto* const length =
      std::ranges::find(recordLengths, kind.datatype, &RecordLength::datatype);
  if (length != std::end(recordLengths)) kind.length = length;
  if (kind.datatype != GBEAMG::datatype &&  // which stands beside a shape
      std::ranges::count(SECTIONRECORDS, kind.datatype, &SectionRecord::name) > 0) {
    kind.defines = Kind::Defines::Shape;
  } else if (definesByNumber(kind.datatype)) {
    kind.defines = Kind::Defines::Other;
  }
  return kind;
}

// How many numbers follow those that all records of the datatype have.
template <class Number>
int ModelFaults::numbersBehind(const RecordLength& length, std::span<const Number> record) {
  constexpr int mostValues = 60;  // a damaged file may say anything
  const auto& [datatype, numbers, further, at, isComplex] = length;
  const auto whole = [&](std::size_t place) { return nearestInteger(record[place]); };
  const auto triangle = [](int rows) { return static_cast<int>(NodeMatrix::triangle(rows)); };
  switch (further) {
    case Further::Nothing:
      return 0;
    case Further::Values: {
      const int values = std::clamp(whole(at), 0, mostValues);
      return isComplex != 0 && whole(isComplex) == 1 ? 2 * values : values;
    }
    case Further::Terms:
      return 4 * std::clamp(whole(at), 0, mostValues);
    case Further::Temperatures:
      return whole(4) == BEISTE::uniform ? 1 : std::clamp(whole(at), 0, mostValues);
    case Further::Triangle:
      return triangle(whole(at));
    case Further::TwoNodes:
      return triangle(std::clamp(whole(at), 0, 6) + std::clamp(whole(at + 1), 0, 6));
    case Further::Nodes: {
      if (const int type = whole(at); type != latestType_) {
        latestType_ = type;
        if (ELTNND(type, nodesOfLatest_) != 0 || nodesOfLatest_ < 0) nodesOfLatest_ = 1;  // unknown
      }
      const int nodes = nodesOfLatest_;
      constexpr std::size_t mostElements = 16777216;
      const std::size_t element = std::max(whole(2), 0);
      if (element > mostElements) return nodes;
      if (element >= nodes_.size()) nodes_.resize(std::max(element + 1, 2 * nodes_.size()));
      nodes_[element] = static_cast<std::uint8_t>(nodes);
      return nodes;
    }
    case Further::Lists: {
      const auto lists = std::count(record.begin() + at, record.begin() + at + 4, Number{-1});
      if (lists == 0) return 0;
      const std::size_t element = std::max(whole(1), 0);
      const int nodes = element < nodes_.size() ? nodes_[element] : 0;
      return static_cast<int>(lists) * std::max(nodes, 1);
    }
    case Further::Rest: {
      const auto rest = record.subspan(numbers + 1);
      const bool isZero = std::ranges::count(rest, Number{0}) == std::ssize(rest);
      return isZero ? 0 : static_cast<int>(at - numbers);
    }
  }
  return 0;
}

template <class Number>
void ModelFaults::checkLength(const Kind& kind, std::span<const Number> record) {
  const std::size_t numbers = kind.length->numbers;
  if (record.size() <= numbers || record.size() <= numbers + numbersBehind(*kind.length, record))
    inputFile().findings.note(Finding::CardsMissing, kind.datatype);
}
template void ModelFaults::checkLength<float>(const Kind&, std::span<const float>);
template void ModelFaults::checkLength<double>(const Kind&, std::span<const double>);

template <class Number>
void ModelFaults::checkDefinition(const Kind& kind, std::span<const Number> record) {
  if (record.size() <= numberAt) return;
  const auto [first, isNew] = definitions_.try_emplace(
      kind.definitionOf(nearestInteger(record[numberAt])), record.begin(), record.end());
  if (!isNew && !std::ranges::equal(first->second, record))
    inputFile().findings.note(Finding::DefinedTwice, kind.datatype);
}
template void ModelFaults::checkDefinition<float>(const Kind&, std::span<const float>);
template void ModelFaults::checkDefinition<double>(const Kind&, std::span<const double>);

}  // namespace quandel
