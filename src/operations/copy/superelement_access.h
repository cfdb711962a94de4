// superelement_access.h: reaches the data of one superelement in a results file, and reports what
// the result data base answered.
#pragma once
#include <string_view>

#include "database/results/record.h"
#include "database/results/result_state.h"

namespace quandel {

// The call of the result data base that did not do what was asked.
struct ServiceStatus {
  int status = 0;
  std::string_view service;
  explicit operator bool() const { return status != 0; }
};
// "Unhandled KIFTOOL error", the routine that reports it (empty: not named), the call and the
// reason. Answers -1.
int reportService(std::string_view routine, const ServiceStatus& failure);
// The same for a data group of that name.
int reportDataGroup(std::string_view routine, std::string_view name, const ServiceStatus& failure);
// "Unhandled name error = status". Answers -1.
int reportUnhandled(std::string_view name, int status);

// Selects a results file as input and output, and one of its superelements. SUP 0: the first one,
// whose reference it returns. 7345: the file has none of that reference.
[[nodiscard]] ServiceStatus useSuperelement(int FILE, int& SUP);
// Whether the file lacks the superelement; other failures are errors, also a damaged data group.
bool isMissing(const ServiceStatus& answer);
// Selects the files to read from and to store into; their superelements stay.
[[nodiscard]] ServiceStatus useFiles(int INPUT, int OUTPUT);

// A group with records of the current file, null when it has none.
DataGroup* filledInputGroup(std::string_view name);
DataGroup* filledOutputGroup(std::string_view name);

// A record of the current input file. Only the numbers that change are written back, so that all
// others keep their digits.
class StoredRecord {
 public:
  // 0, or why there is no such record.
  [[nodiscard]] int read(std::string_view name, int reference);
  const Record& numbers() const { return numbers_; }
  void change(std::size_t place, double value);
  // The first failure of all changes.
  ServiceStatus outcome() const { return outcome_; }

 private:
  std::string_view name_;
  int reference_ = 0;
  Record numbers_;
  ServiceStatus outcome_;
};

}  // namespace quandel
