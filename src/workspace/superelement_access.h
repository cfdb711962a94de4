// superelement_access.h: reaches the data of one superelement in a results file, and reports what
// the result data base answered.
#pragma once
#include <algorithm>
#include <string_view>
#include <vector>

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

// The first-level superelements of a results file; of one without a hierarchy the one that it has.
struct SuperelementList {
  std::vector<int> listed;  // for the table; empty without a hierarchy
  std::vector<int> references;
  int top = 0;
  // The top one stands last when it is not among them.
  std::vector<int> withTop() const {
    std::vector<int> all = references;
    if (std::ranges::find(all, top) == all.end()) all.push_back(top);
    return all;
  }
};
// Selects the top superelement of the file, and lists the others.
[[nodiscard]] ServiceStatus listSuperelements(int FILE, SuperelementList& list);
// Fills a table with what all superelements of a file have, the top one last: its list may be
// older, and a table may take it otherwise. 0, fileIsEmpty, or -1 after a report.
constexpr int fileIsEmpty = 1;
template <class Table>
[[nodiscard]] int readAll(int FILE, std::string_view routine, Table& table) {
  SuperelementList there;
  ServiceStatus failure = listSuperelements(FILE, there);
  if (isMissing(failure)) return fileIsEmpty;
  const std::vector<int> all = there.withTop();
  for (std::size_t i = 0; i < all.size() && !failure; ++i) {
    int reference = all[i];
    failure = useSuperelement(FILE, reference);
    if (isMissing(failure)) {
      failure = {};
    } else if (!failure) {
      if constexpr (requires { table.addListed(); }) {
        failure = {i < there.references.size() ? table.addStored() : table.addListed(), "GRES73"};
      } else {
        failure = {table.addStored(), "GRES73"};
      }
    }
  }
  return failure ? reportService(routine, failure) : 0;
}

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
