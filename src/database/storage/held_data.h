// held_data.h: data of open files that a layer above keeps in memory for a while.
//
// That layer stores a routine here. FLSH02 and MACL02 call it before they write, so that nothing is
// missing from a file that was flushed or closed.
#pragma once
#include <cstdint>

namespace quandel {

struct HeldData {
  void (*save)(std::int64_t IFILE) = nullptr;  // 0: of all files. A failure sets IERR
};
inline HeldData HELDDATA;

}  // namespace quandel
