// scratch_slots.h: who uses which numbered work array.
#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

struct ScratchSlot {
  int state = -2;           // -2 not opened, 0 free, 1 in use, 2 internal
  std::string owner;        // 6 characters
  std::string description;  // 50 characters
};
struct ScratchSlotTable {
  std::array<ScratchSlot, 100> slots;  // [0] is not used
  int lastFound = 0;
  std::vector<std::int64_t> dataBaseUnits;  // unit of each data base file, [0] is file 1
};
extern ScratchSlotTable CDSLOT;

// Makes the slots 1 to `count` ready and marks the internal ones.
void openScratchSlots(int count);

[[nodiscard]] int ASCR73(std::string_view OWNER, std::string_view DESCR,
                         int& ISLOT);  // -1: all taken
// -1 releases all that are in use. 1: it was free; -2: internal.
[[nodiscard]] int RSCR73(int ISLOT);
// A slot of OWNER whose description begins with DESCR, which returns it whole. 1: none. ISLOT 0
// goes on behind the one found last.
[[nodiscard]] int FSCR73(std::string_view OWNER, std::string& DESCR, int& ISLOT);

}  // namespace quandel
