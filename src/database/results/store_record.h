// store_record.h: stores records into the current output file.
//
// NW numbers of RECORD, of which LREC may be taken. 7304: only part was stored (on an Interface
// File LREC returns how much) and PREM73 adds the rest; 7307: there is a record with the same
// references and nothing was stored. The three members differ in the precision of RECORD and in
// the control records of Interface Files.
#pragma once
#include <span>
#include <string_view>

namespace quandel {

// Of the first two only _R passes over group headers, which begin with a negative number.
[[nodiscard]] int PRES73(std::string_view DGNAME, int NW, std::span<float> RECORD, int& LREC);
[[nodiscard]] int PRES73_R(std::string_view DGNAME, int NW, std::span<float> RECORD, int& LREC);
[[nodiscard]] int PRES73_D(std::string_view DGNAME, int NW, std::span<double> RECORD, int& LREC);

// Stores records one by one that follow each other in an array, each as long as its first number
// says. The status of the first one that is not stored whole, else 0.
[[nodiscard]] int storeTogether(std::string_view name, std::span<float> records);

}  // namespace quandel
