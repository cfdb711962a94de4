// model_faults.h: what the records of an Interface File lack, or say twice, while they are read.
#pragma once
#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "kiftool/model_records.h"

namespace quandel {

// Looks at the records of one superelement. What is wrong stands among the findings of the file.
class ModelFaults {
 public:
  using Definition = std::pair<std::string, int>;
  using HasAllCards = bool (ModelFaults::*)(std::span<const float> record);
  // What is looked for in records of one datatype.
  struct Kind {
    enum class Defines { Nothing, Shape, Other };
    std::string datatype;
    HasAllCards hasAllCards = nullptr;  // null: nothing tells it
    Defines defines = Defines::Nothing;

    // What a record defines: no other one must have its number. A shape has no datatype here.
    Definition definitionOf(int number) const {
      return {defines == Defines::Shape ? "" : datatype, number};
    }
  };
  static Kind kindOf(std::string_view name);

  template <class Number>
  void check(const Kind& kind, std::span<const Number> record) {
    if (kind.hasAllCards != nullptr) checkCards(kind, record);
    if (kind.defines != Kind::Defines::Nothing) checkDefinition(kind, record);
  }

 private:
  template <class... Types>
  static HasAllCards lookAt(std::string_view name, RecordStructs<Types...>);
  template <class Type>
  bool hasAllCards(std::span<const float> record);
  template <class Number>
  void checkCards(const Kind& kind, std::span<const Number> record);
  template <class Number>
  void checkDefinition(const Kind& kind, std::span<const Number> record);

  std::vector<float> singles_;
  GELMNT1 element_;  // most elements are like the one before
  GELREF1 references_;
  std::vector<std::uint8_t> nodes_;  // how many each element has, by internal numbers
  // Materials and sections, which a table finds by no number: two may have the same one.
  std::map<Definition, std::vector<double>> definitions_;
};

}  // namespace quandel
