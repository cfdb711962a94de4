// interface_file_reader.h: record after record of an Interface File that is the current input file.
//
// What GREC73, GREM73 and their twins for the other precisions have in common. The numbers of a
// card are kept as 8-byte reals between calls, so that the members can take turns on a file.
#pragma once
#include <cstddef>
#include <span>
#include <string>
#include <string_view>

namespace quandel {

// What sets the members of a family apart, beside the precision of their arrays.
struct ReadingMember {
  std::string_view name;              // in traces
  std::string_view errorName;         // in error reports
  bool printsUnit = false;            // with a read error of a card file
  bool knowsNegativeRecords = false;  // a negative first number is a group header only where the
                                      // group is not known to have records that begin so
};

// The next record of the file; arguments and statuses are those of GREC73.
template <class Number>
[[nodiscard]] int readNextRecord(const ReadingMember& member, std::string& name, int& count,
                                 std::span<Number> record, int& recordLength);
// The next part of the record that was cut with 7304; arguments and statuses are those of GREM73,
// `status` the one of the group's lookup.
template <class Number>
[[nodiscard]] int readRestOfRecord(const ReadingMember& member, std::string_view groupName,
                                   int recordType, int status, int& count, int place,
                                   std::span<Number> record, int& transferred);

// Further records like the one that was read last, as long and of its datatype: as many as can be
// had at once, one behind the other. Answers their count; 0: readNextRecord has the next one.
template <class Number>
[[nodiscard]] std::size_t readAlike(std::string_view name, std::span<Number> records);

// The same for records that have no count of their own, such as nodes. `length`: of the last one.
[[nodiscard]] std::size_t readCardsAlike(std::string_view name, std::size_t length,
                                         std::span<float> records);

// Whether data follow on the Interface File that is read, behind the end of a superelement.
bool fileGoesOn();

extern template int readNextRecord<float>(const ReadingMember&, std::string&, int&,
                                          std::span<float>, int&);
extern template int readNextRecord<double>(const ReadingMember&, std::string&, int&,
                                           std::span<double>, int&);
extern template std::size_t readAlike<float>(std::string_view, std::span<float>);
extern template std::size_t readAlike<double>(std::string_view, std::span<double>);
extern template int readRestOfRecord<float>(const ReadingMember&, std::string_view, int, int, int&,
                                            int, std::span<float>, int&);
extern template int readRestOfRecord<double>(const ReadingMember&, std::string_view, int, int, int&,
                                             int, std::span<double>, int&);

}  // namespace quandel
