// space_allocation.h: areas of a data base file, taken and given back. The three variants count in
// the unit of the transfer routine that is used next (MARS02, MARD02, MARI02).
#pragma once
#include <cstdint>

#include "database/storage/file_positions.h"

namespace quandel {

// The position of a new area, 0 on failure (IERR). IFILE negative: other files may take it; on
// return IFILE is the number of the file that did.
HalfWordPosition IAMS03(std::int64_t& IFILE, std::int64_t NW);  // in 4-byte elements
ValuePosition IAMD03(std::int64_t& IFILE, std::int64_t NW);     // in REAL*8 values
IntegerPosition IAMI03(std::int64_t& IFILE, std::int64_t NW);   // in integers
// An area that was in use before: `size` 4-byte elements, or as many as the largest has when these
// are at least `least`; `size` tells how many. 0, and nothing is taken, when there is none.
HalfWordPosition takeFreedArea(std::int64_t file, std::int64_t least, std::int64_t& size);
// Takes `length` integers at this place, for what stands in front of them and grows; false when
// they are not free.
bool takeAreaAt(std::int64_t file, IntegerPosition start, std::int64_t length);
// Give an area back, with the count it was taken with. IERR 1: it was not taken.
void REMS03(std::int64_t IFILE, HalfWordPosition IP, std::int64_t NW);  // 4-byte elements
void REMD03(std::int64_t IFILE, ValuePosition IP, std::int64_t NW);     // REAL*8 values
void REMI03(std::int64_t IFILE, IntegerPosition IP, std::int64_t NW);   // integers
// Notes these file words as free, up to the one in front of END.
void ADFR03(std::int64_t IFILE, std::int64_t START, std::int64_t END);

}  // namespace quandel
