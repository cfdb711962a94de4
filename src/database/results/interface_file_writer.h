// interface_file_writer.h: appends records to the Interface File that is the current output file.
//
// What PRES73, PREM73 and their twins for the other precisions have in common. Each answers 0, 7304
// or a negative status whose fault lines were printed; the error report is the caller's.
#pragma once
#include <cstddef>
#include <span>
#include <string>
#include <string_view>

#include "database/results/result_state.h"

namespace quandel {

// How each number of an IEND or FORMATxx card stands in its 16 columns.
struct ControlCardForm {
  int blanks = 0;
  int width = 16;
  int decimals = 2;
};

// Arguments as those of PRES73. On a cut `recordLength` returns the numbers written: whole cards or
// records.
template <class Number>
[[nodiscard]] int writeWholeRecord(const ControlCardForm& form, std::string_view groupName,
                                   int count, std::span<Number> record, int& recordLength);
// Records that follow each other in an array, each as long as its first number says.
[[nodiscard]] int writeRecordsTogether(const ControlCardForm& form, std::string_view groupName,
                                       std::span<float> records);
// Goes on with a record that was cut. Arguments as those of PREM73.
template <class Number>
[[nodiscard]] int writeRestOfRecord(std::string_view groupName, int recordLength,
                                    std::span<Number> record, int& transferred, bool takesText);

// The longest lines: names and descriptions of a text group with a reference, and TEXT and DATE.
constexpr std::size_t longestGroupLine = 64, longestPlainLine = 72;
// Cuts a line of such a group. What is lost is noted.
void cutLine(ResultFileSlot& file, std::string_view name, std::size_t longest, std::string& line);

// The fault lines of a write that was answered with `ioStatus`; answers -7316 or -7317.
int reportWriteError(const ResultFileSlot& file, int ioStatus);

extern template int writeWholeRecord<float>(const ControlCardForm&, std::string_view, int,
                                            std::span<float>, int&);
extern template int writeWholeRecord<double>(const ControlCardForm&, std::string_view, int,
                                             std::span<double>, int&);
extern template int writeRestOfRecord<float>(std::string_view, int, std::span<float>, int&, bool);
extern template int writeRestOfRecord<double>(std::string_view, int, std::span<double>, int&, bool);

}  // namespace quandel
