// record_reader.h: records of the current input file as the structs of model_records.h.
#pragma once
#include <cstddef>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "database/results/read_in_sequence.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "kiftool/model_records.h"
#include "kiftool/whole_record.h"

namespace quandel {

// A record came with this status: alone, or the first of several with the same references.
constexpr bool isRecordThere(int status) {
  return status == 0 || status == moreRecordsFollow || status == lastRecordOfChain;
}
// There is none: no such group, or not with these references.
constexpr bool isRecordMissing(int status) { return status > 0 && !isRecordThere(status); }

// Reads records by their references. Whoever reads many keeps one.
class RecordReader {
 public:
  // Answers as GRES73, never 7304. Without a record the fields stay as they are.
  template <class Fields>
  [[nodiscard]] int fetch(Fields& fields, std::initializer_list<int> references) {
    const int status = fetchWhole(Fields::datatype, references, record_, length_);
    if (isRecordThere(status)) unpack(numbers(), fields);
    return status;
  }
  // The references of an element with so many nodes.
  [[nodiscard]] int fetch(GELREF1& references, std::size_t nodes, int element) {
    const int status = fetchWhole(GELREF1::datatype, {element}, record_, length_);
    if (isRecordThere(status)) unpack(numbers(), nodes, references);
    return status;
  }
  std::span<const float> numbers() const {  // of the record that was fetched last
    return std::span(record_).first(length_);
  }

 private:
  std::vector<float> record_;
  int length_ = 0;
};

// Calls `use` with each record of a group of a data base file, in its reading order; when it
// answers false no more are read. `use` may fetch from other groups. 0, also without any record, or
// a negative status of SFIR73, GREC73 or GREM73.
template <class Fields, class Use>
[[nodiscard]] int forEachRecord(Use use) {
  const int first = SFIR73(Fields::datatype, 0);
  if (first != 0) return first < 0 ? first : 0;
  std::string name(Fields::datatype);
  std::vector<float> numbers;
  Fields fields;
  for (int length = 0;;) {
    const int status = readWhole(baseReading, name, numbers, length).status;
    if (status != 0) return status < 0 ? status : 0;
    unpack(std::span<const float>(numbers).first(length), fields);
    if constexpr (std::is_void_v<std::invoke_result_t<Use, const Fields&>>)
      use(std::as_const(fields));
    else if (!use(std::as_const(fields)))
      return 0;
  }
}

}  // namespace quandel
