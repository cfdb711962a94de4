// whole_record.h: records of the current input file, however long they are.
#pragma once
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "database/results/record.h"

namespace quandel {

// GRES73 into a record that grows with what is there. The status is never 7304.
[[nodiscard]] int fetchWhole(std::string_view name, std::initializer_list<int> references,
                             Record& record);
// The same for many records: nothing is cleared behind the first `length` numbers.
[[nodiscard]] int fetchWhole(std::string_view name, std::initializer_list<int> references,
                             std::vector<float>& record, int& length);

// PRES73 for a record that is stored whole: all numbers that there are.
[[nodiscard]] int storeWhole(std::string_view name, std::span<float> record);
[[nodiscard]] int storeWhole(std::string_view name, std::span<double> record);

// The first references that records of a group of the current input file have, in ascending order.
std::vector<int> storedReferences(std::string_view name);

// GREC73 and GREM73 or their twins for the other precisions.
template <class Number>
struct ReadingFamily {
  int (*next)(std::string&, int&, std::span<Number>, int&);
  int (*part)(std::string_view, int&, std::span<const int>, int, int, std::span<Number>, int&);
};
extern const ReadingFamily<float> baseReading, singleReading;
extern const ReadingFamily<double> doubleReading;

struct ReadStatus {
  int status = 0;
  std::string_view routine;  // that answered it
};
// The next record, of which `record` has the first `length` numbers; it grows and is never made
// smaller. 0 also for unknown groups and chained records, never 7304; others as GREC73.
template <class Number>
[[nodiscard]] ReadStatus readWhole(const ReadingFamily<Number>& family, std::string& name,
                                   std::vector<Number>& record, int& length);
extern template ReadStatus readWhole<float>(const ReadingFamily<float>&, std::string&,
                                            std::vector<float>&, int&);
extern template ReadStatus readWhole<double>(const ReadingFamily<double>&, std::string&,
                                             std::vector<double>&, int&);

}  // namespace quandel
