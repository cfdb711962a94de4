// model_faults.h: what the records of an Interface File lack, or say twice, while they are read.
#pragma once
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace quandel {

struct CountedValues;

// Looks at the records of one superelement. What is wrong stands among the findings of the file.
class ModelFaults {
 public:
  template <class Number>
  void check(std::string_view name, std::span<const Number> record) {
    if (name != name_) begin(name);
    if (kind_ != Kind::Other) checkKnown(record);
  }

 private:
  enum class Kind { Other, Counted, Element, Shape, Definition };

  void begin(std::string_view name);
  template <class Number>
  void checkKnown(std::span<const Number> record);
  template <class Number>
  int numbersExpected(std::span<const Number> record) const;

  std::string name_;
  Kind kind_ = Kind::Other;
  const CountedValues* counted_ = nullptr;
  // Materials and sections, which a table finds by no number: two may have the same one. A shape
  // has no datatype here, as no other one must have its number.
  std::map<std::pair<std::string, int>, std::vector<double>> definitions_;
};

}  // namespace quandel
