// store_part.h: stores part of a record: overwrites, lengthens, or goes on where PRES73 stopped.
#pragma once
#include <span>
#include <string_view>

namespace quandel {

// NREC: the length the record must have (Interface File: how many numbers of RECORD to write).
// IPREC: where RECORD(1) goes. NWR: how many numbers may be taken; on a cut it returns those
// written. PREM73 creates a missing record and extends tables, the other two refuse.
[[nodiscard]] int PREM73(std::string_view DGNAME, int NREC, std::span<const int> IREF, int NIREF,
                         int IPREC, std::span<float> RECORD, int& NWR);
[[nodiscard]] int PREM73_R(std::string_view DGNAME, int NREC, std::span<const int> IREF, int NIREF,
                           int IPREC, std::span<float> RECORD, int& NWR);
[[nodiscard]] int PREM73_D(std::string_view DGNAME, int NREC, std::span<const int> IREF, int NIREF,
                           int IPREC, std::span<double> RECORD, int& NWR);

}  // namespace quandel
