// case_results.h: the results of one element or node in result cases.
#pragma once
#include <algorithm>
#include <cstddef>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "database/results/record.h"
#include "kiftool/result_records.h"

namespace quandel {

enum PointKind : int { elementPoint = 1, nodePoint = 2 };

struct ResultType {
  std::string_view name;        // in menus
  std::string_view definition;  // data group that tells the components
  std::string_view results;
  int componentType;  // for CMPNAM
  PointKind kind;
};

// Names of result components, for menus.
std::vector<std::string> componentNames(int componentType, std::span<const int> codes);
// Whether the input file has records of a data group.
bool hasRecords(std::string_view group);
bool hasResultsOf(int resultCase, std::string_view group);
// All components that the superelement has results of this type for.
std::set<int> definedComponents(const ResultType& type);

struct ComplexValue {
  float re = 0, im = 0;
};

class CaseResults {
 public:
  explicit CaseResults(const ResultType& type) : type_(type) {}

  // Reads the results of an element or node by its internal number. 0, or the status of the record
  // that is missing. Those of a combined case are formed from its basic cases.
  [[nodiscard]] int read(const RDRESREF& resultCase, int internalNumber);

  const std::vector<int>& components() const { return *components_; }
  bool hasComponent(int code) const {
    return std::ranges::find(*components_, code) != components_->end();
  }
  int points() const;
  int layout() const { return record_.integer(4); }            // of an element's points
  bool hasOwnAxes() const { return record_.integer(5) != 0; }  // a node's values
  bool isComplex() const { return width_ == 2; }
  // A component at a point from 1. False when the record does not hold it.
  [[nodiscard]] bool value(int point, int component, ComplexValue& value) const;
  // The numbers of the record.
  std::span<const float> numbers() const;

 private:
  int fetch(const RDRESREF& resultCase, int internalNumber);

  const ResultType& type_;
  Record record_;
  std::size_t width_ = 1;                                  // numbers of a value
  std::unordered_map<int, std::vector<int>> definitions_;  // component codes by reference
  const std::vector<int>* components_ = &noComponents_;
  std::vector<int> noComponents_;
};

}  // namespace quandel
