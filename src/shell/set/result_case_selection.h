// result_case_selection.h: the result cases that SET has selected, as they stand in the work array
// of the command loop.
#pragma once
#include <vector>

namespace quandel {

struct SelectedCase {
  static constexpr int any = -1;
  int number = 0;
  int occurrence = any;  // a plain occurrence, or one of an attribute: occurrenceCode
  int run = any;
  int reference = -1;  // of the result case that it was found to be
};
inline constexpr int attributeFactor = 1000000;
constexpr int occurrenceCode(int attribute, int occurrence) {
  return attribute * attributeFactor + occurrence;
}

struct ResultCaseSelection {
  bool all = true;
  std::vector<SelectedCase> cases;
};
ResultCaseSelection readSelection(int slot);
void storeSelection(int slot,
                    const ResultCaseSelection& selection);  // failures set the storage layer's flag

// Gives each selected case the reference of the first result case that it fits. Further ones that
// fit are selected on their own, and the user is told. Positive: there are no result cases.
[[nodiscard]] int SELINT(int SLOT);

}  // namespace quandel
