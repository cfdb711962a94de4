// text_record.h: texts of at most 80 characters inside arrays of 4-byte elements.
//
// Element 1 is the number of elements + 256 x the number of characters, then four characters to an
// element, the first in the lowest byte, blanks behind the last one.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace quandel {

// IOPT 1 packs TEXT (its whole size counts), 2 unpacks into TEXT (NCHAR characters; 0 and an empty
// text for a record that cannot be one). NW is the number of elements.
void TXPK01(std::string& TEXT, std::int64_t& NCHAR, std::span<std::int32_t> RECORD,
            std::int64_t& NW, std::int64_t IOPT);

// The same as two functions. Packing answers the number of elements written.
int packText(std::string_view text, std::span<std::int32_t> record);
struct UnpackedText {
  std::string text;           // its significant characters
  std::int64_t elements = 0;  // as the header says, also for a record that is not accepted
  bool accepted = false;
};
UnpackedText unpackText(std::span<const std::int32_t> record);
constexpr int maximumTextElements = 21;

}  // namespace quandel
