// model_faults.h: what the records of an Interface File lack, or say twice, while they are read.
#pragma once
#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace quandel {

struct RecordLength;

// Looks at the records of one superelement. What is wrong stands among the findings of the file.
class ModelFaults {
 public:
  using Definition = std::pair<std::string, int>;
  // What is looked for in records of one datatype.
  struct Kind {
    enum class Defines { Nothing, Shape, Other };
    std::string datatype;
    const RecordLength* length = nullptr;  // null: nothing tells it, or it is one card
    Defines defines = Defines::Nothing;

    // What a record defines: no other one must have its number. A shape has no datatype here.
    Definition definitionOf(int number) const {
      return {defines == Defines::Shape ? "" : datatype, number};
    }
  };
  static Kind kindOf(std::string_view name);

  template <class Number>
  void check(const Kind& kind, std::span<const Number> record) {
    if (kind.length != nullptr) checkLength(kind, record);
    if (kind.defines != Kind::Defines::Nothing) checkDefinition(kind, record);
  }

 private:
  template <class Number>
  void checkLength(const Kind& kind, std::span<const Number> record);
  template <class Number>
  int numbersBehind(const RecordLength& length, std::span<const Number> record);
  template <class Number>
  void checkDefinition(const Kind& kind, std::span<const Number> record);

  std::vector<std::uint8_t> nodes_;         // how many each element has, by internal numbers
  int latestType_ = 0, nodesOfLatest_ = 1;  // most elements are of the type of the one before
  // Materials and sections, which a table finds by no number: two may have the same one.
  std::map<Definition, std::vector<double>> definitions_;
};

}  // namespace quandel
