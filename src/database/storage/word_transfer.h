// word_transfer.h: moves arrays between memory and a data base file; MAR... read, MAW... write.
// Positions move behind the data. Failures set IERR and are reported; the position then stays.
#pragma once
#include <cstdint>
#include <span>
#include <string_view>

#include "database/storage/file_positions.h"

namespace quandel {

// 4-byte elements (half-words): integers, single-precision numbers or text.
void MARS02(std::int64_t IFILE, HalfWordPosition& IPT, std::int64_t NW, std::span<std::int32_t> A);
void MARS02(std::int64_t IFILE, HalfWordPosition& IPT, std::int64_t NW, std::span<float> A);
void MAWS02(std::int64_t IFILE, HalfWordPosition& IPT, std::int64_t NW,
            std::span<const std::int32_t> A);
void MAWS02(std::int64_t IFILE, HalfWordPosition& IPT, std::int64_t NW, std::span<const float> A);
// The written half-words from a position on, as far as they lie together in memory, for reading in
// place. Valid until the next call of this layer. Empty when they can't be had so: then MARS02
// reads them, or tells why not.
std::span<const std::byte> halfWordsInPlace(std::int64_t number, HalfWordPosition at);
// The same for who goes through large data once: the buffers keep what they have.
std::span<const std::byte> halfWordsInPassing(std::int64_t number, HalfWordPosition at);
// REAL*8 values.
void MARD02(std::int64_t IFILE, ValuePosition& IPT, std::int64_t NW, std::span<double> A);
void MAWT02(std::int64_t IFILE, ValuePosition& IPT, std::int64_t NW, std::span<const double> A);
// 64-bit integers; a type-1 file holds them in 4 bytes (any number of values a call).
void MARI02(std::int64_t IFILE, IntegerPosition& IPT, std::int64_t NW, std::span<std::int64_t> A);
void MAWI02(std::int64_t IFILE, IntegerPosition& IPT, std::int64_t NW,
            std::span<const std::int64_t> A);
// Fills an area with one value. Zeros behind the end of the file cost no writing.
void MDCI02(std::int64_t IFILE, IntegerPosition& IP, std::int64_t NW, std::int64_t I);
// The first integer at or behind this one that may be other than 0: passes over parts of the file
// that were never written, where that can be told.
IntegerPosition nextWrittenInteger(std::int64_t number, IntegerPosition at);
void WCPY02(std::span<const std::int64_t> SRC, std::span<std::int64_t> DST, std::int64_t NW);
// Texts of a file written in the other byte order are turned back; 0 when the file needs none.
std::int64_t SWTX02(std::int64_t IFILE, std::span<std::int32_t> R);
// The same for the texts of a record of the group NAME; 1 when it has none.
std::int64_t SWRC02(std::string_view NAME, std::int64_t IFILE, std::span<std::int32_t> R,
                    std::int64_t NW);

}  // namespace quandel
