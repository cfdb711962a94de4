// model_faults.h: what the records of an Interface File lack, or say twice, while they are read.
#pragma once
#include <cstdint>
#include <functional>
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
  ModelFaults() = default;
  ModelFaults(const ModelFaults&) = delete;  // it points into itself

  // Of which datatype the next records are; before it is known, nothing is wrong with them.
  void begin(std::string_view name) { known_ = &kindOf(name); }
  template <class Number>
  void check(std::span<const Number> record) {
    if (known_ == nullptr) return;
    if (known_->second.length != nullptr) checkLength(record);
    if (known_->second.defines != Defines::Nothing) checkDefinition(record);
  }

 private:
  enum class Defines { Nothing, Shape, Other };

  struct Kind {
    const RecordLength* length = nullptr;  // null: nothing tells it, or it is one card
    Defines defines = Defines::Nothing;
  };
  using Kinds = std::map<std::string, Kind, std::less<>>;

  const Kinds::value_type& kindOf(std::string_view name);
  template <class Number>
  void checkLength(std::span<const Number> record);
  template <class Number>
  int numbersBehind(std::span<const Number> record);
  template <class Number>
  void checkDefinition(std::span<const Number> record);

  Kinds kinds_;  // by the names on the file, as records of nodes come in turn
  const Kinds::value_type* known_ = nullptr;
  std::vector<std::uint8_t> nodes_;  // how many each element has, by internal numbers
  // Materials and sections, which a table finds by no number: two may have the same one. A shape
  // has no datatype here, as no other one must have its number.
  std::map<std::pair<std::string, int>, std::vector<double>> definitions_;
};

}  // namespace quandel
