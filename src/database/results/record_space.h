// record_space.h: room for records on a data base file, small ones grouped by their first reference.
#pragma once
#include <cstdint>
#include <string_view>

#include "database/storage/file_positions.h"

namespace quandel {

// An area of NW half-words for a single-precision record. IFILE 0 gives the rest of all chunks back.
[[nodiscard]] int CHNK73(std::string_view CALLER, std::int64_t CLASS, std::int64_t SPARE, std::int64_t IFILE,
                         HalfWordPosition& IP, std::int64_t NW);

}  // namespace quandel
