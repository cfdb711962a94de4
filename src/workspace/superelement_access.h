// superelement_access.h: reaches the data of one superelement in a results file, and reports what
// the result data base answered.
#pragma once
#include <span>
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

// Selects a results file as input and output, and one of its superelements, 0 the first one. 7345:
// the file has none of that reference.
[[nodiscard]] ServiceStatus useSuperelement(int file, int superelement);
// Selects the first one, and tells its reference.
[[nodiscard]] ServiceStatus useFirstSuperelement(int file, int& superelement);
// Whether the file lacks the superelement; other failures are errors, also a damaged data group.
bool isMissing(const ServiceStatus& answer);
// Selects the files to read from and to store into; their superelements stay.
[[nodiscard]] ServiceStatus useFiles(int input, int output);

// The superelements of a results file. A command's table shows the first-level ones, and SELSUP
// asks for some of them; what the answer means is settled here alone:
//
//   SuperelementList there;
//   if (const ServiceStatus failure = listSuperelements(file, there)) ...
//   if (KIFLST(-1, there.listed) != 0) ...
//   SELSUP(there.listed, chosen);
//   for (int reference : there.meantBy(chosen)) ...   // CSEL73: some may have no data
//
// ALL means the model, with the superelements between the first level and the top one and the top
// one itself, and so does a choice that names the whole first level. Other keys mean these
// superelements alone. Commands that work on one superelement, and those that read or write parts
// of a model, have no use for this.
struct SuperelementList {
  std::vector<int> listed;      // of the first level, for the table; empty without a hierarchy
  std::vector<int> references;  // the same ones; without a hierarchy the one that the file has
  std::vector<int> between;     // these and the top one
  int top = 0;

  bool hasTopAbove() const;  // else the only superelement is the top one, too
  // The whole model: the first level, those between, the top one last.
  std::vector<int> all() const;
  // `chosen` as SELSUP answers it; those above the first level come behind it.
  std::vector<int> meantBy(std::span<const int> chosen) const;
};
// Selects the top superelement of the file, and lists all.
[[nodiscard]] ServiceStatus listSuperelements(int file, SuperelementList& list);
// Fills a table with what all superelements of a file have, the top one last: its list may be
// older, and a table may take it otherwise. 0, fileIsEmpty, or -1 after a report.
constexpr int fileIsEmpty = 1;
template <class Table>
[[nodiscard]] int readAll(int file, std::string_view routine, Table& table) {
  SuperelementList there;
  ServiceStatus failure = listSuperelements(file, there);
  if (isMissing(failure)) return fileIsEmpty;
  for (int reference : there.all()) {
    if (failure) break;
    const bool isList = there.hasTopAbove() && reference == there.top;
    failure = useSuperelement(file, reference);
    if (isMissing(failure)) {
      failure = {};
    } else if (!failure) {
      if constexpr (requires { table.addListed(); }) {
        failure = {isList ? table.addListed() : table.addStored(), "GRES73"};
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
