// record_writer.h: stores records into the current output file; the first failure is told, and
// nothing is stored behind it.
#pragma once
#include <functional>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "database/results/record.h"
#include "kiftool/model_records.h"

namespace quandel {

class RecordWriter {
 public:
  // Tells the user of a failed `routine` (PRES73, PTXT73 ...) and the datatype that it stored.
  using Report = std::function<void(int status, std::string_view routine, std::string_view name)>;
  explicit RecordWriter(Report report = tellNotStored) : report_(std::move(report)) {}

  // All answer false after a failure, also an earlier one.
  template <class Fields>  // of model_records.h
  bool store(const Fields& fields) {
    const bool isExact = pack(fields, record_);
    return isExact ? store(Fields::datatype, record_) : refuseTooLarge(Fields::datatype);
  }
  bool store(std::string_view name, Record& record);              // its number 1 is the length
  bool store(std::string_view name, std::vector<float> numbers);  // number 1 becomes the length
  // Puts a record, which may be longer but not shorter, in the place of the one with these
  // references.
  template <class Fields>
  bool rewrite(std::initializer_list<int> references, const Fields& fields) {
    const bool isExact = pack(fields, record_);
    return isExact ? rewrite(Fields::datatype, references, record_)
                   : refuseTooLarge(Fields::datatype);
  }
  bool rewrite(std::string_view name, std::initializer_list<int> references, Record& record);
  // TDMATER, TDSECT, TDSETNAM and the like: the name of a number, and lines that describe it.
  bool storeName(std::string_view groupName, int number, std::string_view name,
                 const std::vector<std::string>& lines = {});
  // Takes the status of another routine that wrote to the file.
  bool check(int status, std::string_view routine, std::string_view name);

  bool isWhole() const { return status_ == 0; }
  int status() const { return status_; }  // of the first failure, 0 without one
  // The record that failed, for the report: its datatype and references, such as "BNLOAD 1 12".
  const std::string& failedRecord() const { return failedRecord_; }

  static void tellNotStored(int status, std::string_view routine, std::string_view name);

 private:
  bool refuseTooLarge(std::string_view name);
  bool checkStored(int status, std::string_view routine, std::string_view name,
                   std::span<const float> numbers);

  Report report_;
  Record record_;
  std::string failedRecord_;
  int status_ = 0;
};

}  // namespace quandel
