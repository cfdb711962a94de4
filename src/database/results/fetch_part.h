// fetch_part.h: part of a record, from number IPREC on; on an Interface File the rest of the record
// that was cut with 7304.
#pragma once
#include <span>
#include <string_view>

namespace quandel {

// At most NWR numbers; NW returns those delivered. 7304 while more follow, 7332 behind the end.
[[nodiscard]] int GREM73(std::string_view DGNAME, int& NW, std::span<const int> IREF, int NREF, int IPREC,
                         std::span<float> RECORD, int& NWR);
[[nodiscard]] int GREM73_R(std::string_view DGNAME, int& NW, std::span<const int> IREF, int NREF, int IPREC,
                           std::span<float> RECORD, int& NWR);
[[nodiscard]] int GREM73_D(std::string_view DGNAME, int& NW, std::span<const int> IREF, int NREF, int IPREC,
                           std::span<double> RECORD, int& NWR);

}  // namespace quandel
