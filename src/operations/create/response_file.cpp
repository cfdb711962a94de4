/*
 * Writes the waves and the responses to them as numbered records, in the GRESPON or the WGRESPON
 * form as isTorf says. begin comes first and, for WGRESPON alone, stores the front of the file: an
 * identification, one WDRESREF for each case and the table entry of the responses. store then adds
 * the values of one response, case by case. Both count a case by its place in the vector, from 1,
 * so they need the same cases in the same order.
 */
#include "operations/create/response_file.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>
#include <string_view>

#include "database/results/pointer_tables.h"
#include "kiftool/result_records.h"

namespace quandel {
namespace {

// A response to one wave, as each of the two files has it.
struct GRESPON {
  static constexpr std::string_view datatype = "GRESPON";
  static constexpr int code = 3781;
  int resultCase = 0, response = 0;  // numbers within the file
  int complexFlag = 0;
  // Component 3 of the displacements, the third result type, gives 100 * 3 + 3 = 303.
  int quantity = 0;  // 100 times the result type, and the component
  int part = 0;      // external number of an element or node
  int point = 0;
  float direction = 0, frequency = 0;
  float re = 0, im = 0;
  static void inOrder(const auto& self, auto& cells) {
    cells(self.resultCase, self.response, self.complexFlag, self.quantity, self.part, 1, code);
    cells(self.point, self.direction, 0, self.frequency, 0, self.re, self.im);
  }
};
struct WGRESPON {
  static constexpr std::string_view datatype = "WGRESPON";
  int response = 0, resultCase = 0;
  int complexFlag = 0;
  int part = 0;
  int componentType = 0, component = 0;
  int point = 0;
  float re = 0, im = 0;
  static void inOrder(const auto& self, auto& cells) {
    cells(1, self.response, self.resultCase, self.complexFlag, self.part);
    cells(self.componentType, self.component, self.point, self.re, self.im);
  }
};

// A direction or frequency of the waves, as CaseAttribute has it.
using WaveValue = CaseAttribute DynamicCase::*;

// Analyses that are merged have each counted their directions and frequencies from 1. One number
// for each value here, and one value for each number: the own one where nothing contradicts it,
// else that of the first analysis.
class WaveNumbers {
 public:
  // Three passes give out the numbers. Take directions 0, a quarter turn and a half turn that came
  // as 1, 2 and 1. The first pass gives the quarter turn its undisputed 2, the second lets 0 keep
  // 1 as the earlier claim, and in the third the half turn gets 3, the lowest number still free.
  WaveNumbers(const std::vector<DynamicCase>& cases, WaveValue value) : values_(cases, value) {
    std::map<int, std::set<int>> valuesOf;
    std::map<int, std::vector<int>> numbersOf;
    std::vector<int> inOrder;
    std::vector<const DynamicCase*> byReference;
    for (const DynamicCase& one : cases) byReference.push_back(&one);
    // The lower reference counts as the earlier analysis. Sorting pointers leaves the caller's
    // cases in the order that numbers them in the file.
    std::ranges::stable_sort(byReference, {},
                             [](const DynamicCase* one) { return one->resultCase.reference; });
    for (const DynamicCase* one : byReference) {
      const CaseAttribute& its = one->*value;
      const int key = values_.keyOf(its.value);
      valuesOf[its.number].insert(key);
      std::vector<int>& numbers = numbersOf[key];
      if (numbers.empty()) inOrder.push_back(key);
      if (std::ranges::find(numbers, its.number) == numbers.end()) numbers.push_back(its.number);
    }
    for (const int key : inOrder) {
      const std::vector<int>& numbers = numbersOf[key];
      if (numbers.size() == 1 && valuesOf[numbers.front()].size() == 1) take(key, numbers.front());
    }
    for (const int key : inOrder) {
      // take refuses a number that an earlier value has, and also a second number for the same
      // value: one that came as 7 and then as 8 keeps 7.
      for (const int number : numbersOf[key]) {
        if (number > 0) take(key, number);
      }
    }
    // next never goes back, since each number below it is already taken.
    int next = 1;
    for (const int key : inOrder) {
      while (!numbers_.contains(key) && !take(key, next)) ++next;
    }
  }
  // Throws for a value whose key came with none of the constructor's cases.
  int of(float value) const { return numbers_.at(values_.keyOf(value)); }

 private:
  // The test of the key stands first, as insert would otherwise use up a number for a value that
  // has one.
  bool take(int key, int number) {
    if (numbers_.contains(key) || !taken_.insert(number).second) return false;
    numbers_.emplace(key, number);
    return true;
  }
  WaveValues values_;
  std::map<int, int> numbers_;  // by the key of the value
  std::set<int> taken_;
};

}  // namespace

bool ResponseFile::begin(const std::vector<DynamicCase>& cases) {
  if (isTorf) return true;
  if (!file.store(IDENT{}) || !file.store("WBODCON", {7, 1, 1, 1, 1, 1, 0})) return false;
  int number = 0;
  const WaveNumbers directions(cases, &DynamicCase::direction),
      frequencies(cases, &DynamicCase::frequency);
  for (const DynamicCase& one : cases) {
    WDRESREF loadCase{.reference = ++number};
    loadCase.attributes = {
        {waveAttribute::direction, directions.of(one.direction.value), one.direction.value},
        {waveAttribute::frequency, frequencies.of(one.frequency.value), one.frequency.value}};
    if (!file.store(loadCase)) return false;
  }
  return file.check(PTAB73("WGRESPON", std::array{1, 1, 1}, 3));
}

// VALUES runs parallel to CASES. Both counts rise before the first record, so a response takes its
// number even when no case has a value or the writing breaks off.
bool ResponseFile::store(const Response& response, const std::vector<DynamicCase>& cases,
                         const std::vector<std::optional<ResponseValue>>& values) {
  ++responses;
  ++written;
  for (std::size_t k = 0; k < cases.size(); ++k) {
    // No record is written for a case without a value, so it cannot be taken for a response of
    // zero.
    if (!values[k]) continue;
    const DynamicCase& one = cases[k];
    const bool stored =
        isTorf ? file.store(GRESPON{.resultCase = int(k + 1),
                                    .response = responses,
                                    .complexFlag = one.resultCase.complexFlag,
                                    .quantity = 100 * response.resultType + response.component,
                                    .part = response.external,
                                    .point = values[k]->point,
                                    .direction = one.direction.value,
                                    .frequency = one.frequency.value,
                                    .re = values[k]->re,
                                    .im = values[k]->im})
               : file.store(WGRESPON{.response = responses,
                                     .resultCase = int(k + 1),
                                     .complexFlag = one.resultCase.complexFlag,
                                     .part = response.external,
                                     .componentType = response.type().componentType,
                                     .component = response.component,
                                     .point = values[k]->point,
                                     .re = values[k]->re,
                                     .im = values[k]->im});
    if (!stored) return false;
  }
  return true;
}

}  // namespace quandel
