// space_recovery.h: finds the room that a replaced model has left in a data base file.
#pragma once
#include <cstdint>

namespace quandel {

// Gives back all areas that nothing leads to any more: no head packet, no saved superelement and
// nothing in memory. Only after data of the current output file were replaced; else it does
// nothing. A file that holds anything unknown or damaged keeps what it has.
void recoverSpace();

}  // namespace quandel
