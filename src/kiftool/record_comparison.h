// record_comparison.h: whether records of two files say the same.
#pragma once
#include <array>
#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "kiftool/datatype_dictionary.h"

namespace quandel {

// What records refer to must be the same number, and measures may differ by rounding; texts and
// records of unknown datatypes (null) must be the same in all. Zeros behind a record mean nothing.
bool sameRecord(const Datatype* datatype, std::span<const float> one, std::span<const float> other);

// Whether x, y and z tell the same place, but for rounding.
bool isSamePlace(const std::array<float, 3>& one, const std::array<float, 3>& other);

// The records of one datatype in the current input file, to find those of another file among them.
class RecordsThere {
 public:
  [[nodiscard]] int read(std::string_view name);  // 0, or why they can't be read
  bool isEmpty() const { return count_ == 0; }
  // Whether one says the same. Where equal records add up, each is found once.
  bool find(std::span<const float> record);

 private:
  int keyOf(std::span<const float> record) const;

  const Datatype* datatype_ = nullptr;
  std::unordered_map<int, std::vector<std::vector<float>>> records_;  // by their first reference
  std::size_t count_ = 0;
};

}  // namespace quandel
