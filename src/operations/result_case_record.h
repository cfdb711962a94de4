// result_case_record.h: the records that describe result cases, load cases and combinations, field
// by field.
#pragma once
#include <vector>

#include "database/results/record.h"
#include "kiftool/result_definitions.h"

namespace quandel {

// What sets a result case apart from others of its number. Codes: 1 response frequency, 2 time
// instant and so on; of load cases 1 wave direction, 2 frequency.
struct ResultCaseAttribute {
  int code = 0;
  int number = 0;  // its occurrence
  float value = 0;
};

struct ResultCase {
  int reference = 0, run = 0, number = 0;
  int analysisType = 0;  // 0 to 10
  bool isCombined = false;
  int complexFlag = 0;                          // 0 real, 1 complex
  int attributeCount = 0;                       // as the record tells
  std::vector<ResultCaseAttribute> attributes;  // those that it has
};
ResultCase resultCaseOf(const Record& RDRESREF);

struct LoadCase {
  int reference = 0;  // and load-case number
  std::vector<ResultCaseAttribute> attributes;
};
LoadCase loadCaseOf(const Record& WDRESREF);

// The basic cases of a combined one.
std::vector<BasicCase> contributionsOf(const Record& RDRESCMB);

}  // namespace quandel
