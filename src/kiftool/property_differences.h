// property_differences.h: materials, sections, thicknesses and supports of two models that have the
// same nodes and elements. Where they differ, results of both stand in one file without a sign.
//
//   PropertyDifferences found;
//   found.readModel();                  // of the current input file's superelement
//   found.compare(datatype, record);    // each record of the other model
//   found.endSuperelement("7.1");
//   found.tell("SOURCE AND DESTINATION");   // once for the command; nothing when all are equal
#pragma once
#include <array>
#include <map>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "kiftool/datatype_dictionary.h"

namespace quandel {

class PropertyDifferences {
 public:
  // Measures that differ no more than this are the same; what they refer to must be equal.
  explicit PropertyDifferences(float absolute = 0, float relative = 1.0E-5F)
      : absolute_(absolute), relative_(relative) {}

  static bool isProperty(const Datatype& datatype);
  // 0, or why the model can't be read. What is not looked for is not read: isWanted may be null.
  [[nodiscard]] int readModel(bool (*isWanted)(const Datatype&) = nullptr);
  void compare(const Datatype& datatype, std::span<const float> record);
  void endSuperelement(const std::string& name);

  bool isEmpty() const { return superelements_.empty(); }
  // On standard error, whatever becomes of the command.
  void tell(std::string_view models) const;

 private:
  enum Kind { Material, Section, Thickness, Support, None };
  static Kind kindOf(const Datatype& datatype);
  bool areSame(const Datatype& datatype, std::span<const float> one,
               std::span<const float> other) const;

  struct Record {
    std::vector<float> numbers;
    bool isFound = false;  // in the other model
  };
  using Place = std::pair<const Datatype*, int>;  // and the number of the material, node and so on
  float absolute_, relative_;
  std::map<Place, std::vector<Record>> records_;  // of the superelement at hand
  std::array<bool, None> areThere_{}, areCompared_{};
  std::array<std::set<int>, None> found_;      // that differ there
  std::array<std::set<int>, None> different_;  // in any
  std::vector<std::string> superelements_;
};

}  // namespace quandel
