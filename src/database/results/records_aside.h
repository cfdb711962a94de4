// records_aside.h: records that leave their data group to make room for others, and can come back.
//
// The file keeps them until they are released: nothing is lost when the others can't be completed.
#pragma once
#include <cstddef>
#include <cstdint>
#include <vector>

#include "database/results/result_state.h"

namespace quandel {

struct RecordAside {
  References references{};
  std::int64_t record = 0;  // with all that are chained to it
};

// Takes out all records of a group whose reference number PLACE, from 0, is VALUE. False when the
// table could not be read; it may lack some records then.
bool setAside(DataGroup& group, std::size_t place, std::int64_t value,
              std::vector<RecordAside>& records);
// Puts records back. Their places must be empty, or have them still.
bool putBack(DataGroup& group, const std::vector<RecordAside>& records);
// Gives up their room on the file.
bool releaseAside(DataGroup& group, const std::vector<RecordAside>& records);

}  // namespace quandel
