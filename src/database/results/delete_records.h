// delete_records.h: takes records and whole data groups out of a data base file.
#pragma once
#include <span>
#include <string_view>

namespace quandel {

// A record of the current input file; NWREL: the numbers given back.
[[nodiscard]] int DREC73(std::string_view DGNAME, int& NWREL, std::span<const int> IREF, int NIREF);
// A data group of the current output file. 7306: some entries were empty, the group is gone.
[[nodiscard]] int DTAB73(std::string_view DGNAME);

}  // namespace quandel
