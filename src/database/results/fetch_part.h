// fetch_part.h: part of a record, from number IPREC on; on an Interface File the rest of the record
// that was cut with 7304.
#pragma once
#include <span>
#include <string_view>

namespace quandel {

// At most NWR numbers; NW returns how many there were. Only of Interface File records that are as
// long as their cards or hold text, NWR returns that, and NW the record's length up to the last of
// them. 7304 while more follow, 7332 behind the end. Of chained records it is the one read last.
[[nodiscard]] int GREM73(std::string_view DGNAME, int& NW, std::span<const int> IREF, int NREF,
                         int IPREC, std::span<float> RECORD, int& NWR);
[[nodiscard]] int GREM73_R(std::string_view DGNAME, int& NW, std::span<const int> IREF, int NREF,
                           int IPREC, std::span<float> RECORD, int& NWR);
[[nodiscard]] int GREM73_D(std::string_view DGNAME, int& NW, std::span<const int> IREF, int NREF,
                           int IPREC, std::span<double> RECORD, int& NWR);

}  // namespace quandel
