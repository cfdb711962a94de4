// created_file.h: the file that a CREATE command writes.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "database/results/result_status.h"
#include "kiftool/model_records.h"

namespace quandel {

// The file on the write unit. The first failure is reported; nothing is stored behind it, and there
// is no such file then: one that had its name stays.
class CreatedFile {
 public:
  enum class Form {
    Records,  // an Interface File: the current output file
    Cards,    // a formatted file whose cards this class lays out, without counts
  };
  explicit CreatedFile(int unit, Form form = Form::Records);

  // A record of kiftool/result_records.h or alike. False after a failure, also an earlier one.
  template <class Fields>
  bool store(const Fields& fields) {
    Record record;
    if (!pack(fields, record)) return check(-referenceTooLarge);
    const std::span<const float> numbers = numbersOf(record).subspan(form_ == Form::Cards ? 1 : 0);
    return store(Fields::datatype, {numbers.begin(), numbers.end()});
  }
  // The numbers of a record or card.
  bool store(std::string_view name, std::vector<float> numbers);
  // Takes the status of a result data base routine that wrote to the file.
  bool check(int status);
  // Tells why there will be no such file, if it is not told yet; one that had its name stays.
  void abandon(std::string_view reason);
  enum class Parts { Alone, Together };  // whether one of use without the others
  // Ends and closes the file. False when it could not be written. When the user has ended the
  // command it keeps the `made` parts that are whole; without any there is no such file, nor when
  // Ctrl-C broke off what belongs together.
  bool finish(int made, Parts parts);

 private:
  bool checkUnit(int ioStatus);
  int writeCards(std::string_view name, std::span<const float> numbers) const;

  int unit_;
  Form form_;
  std::string name_;
  bool isWhole_ = true;
};

}  // namespace quandel
