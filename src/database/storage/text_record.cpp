/*
 * Turns a text into a record of 4-byte integers and a record back into a text. packText cuts the
 * text and fills it with blanks before it writes, while unpackText believes a header only after
 * checking it against the size of the record. TXPK01 offers both under one entry, chosen by IOPT,
 * and any other option leaves its arguments alone.
 */
#include "database/storage/text_record.h"

#include <algorithm>

#include "foundation/text/text_fields.h"

namespace quandel {
namespace {

constexpr std::size_t maximumCharacters = 80;

}  // namespace

int packText(std::string_view text, std::span<std::int32_t> record) {
  const std::size_t characters = std::min(text.size(), maximumCharacters);
  // An empty text still has one element, of blanks.
  const std::size_t elements = characters == 0 ? 2 : (characters + 3) / 4 + 1;
  const std::string filled = padded(text.substr(0, characters), 4 * (elements - 1));
  record[0] = static_cast<std::int32_t>(elements + 256 * characters);
  for (std::size_t i = 0; i < elements - 1; ++i) {
    std::uint32_t element = 0;
    // Shifting in the last character first leaves the first one in the lowest byte: ABCD becomes
    // 0x44434241.
    for (std::size_t j = 4; j-- > 0;) {
      element = element << 8 | static_cast<unsigned char>(filled[4 * i + j]);
    }
    record[i + 1] = static_cast<std::int32_t>(element);
  }
  return static_cast<int>(elements);
}

UnpackedText unpackText(std::span<const std::int32_t> record) {
  UnpackedText result;
  if (record.empty()) return result;
  const int elements = record[0] % 256, characters = record[0] / 256;
  result.elements = elements;
  // A negative header is refused too, as its remainder is below 2. So is the header 2 of a packed
  // empty text, with 0 characters for 1 element, but its text comes out empty all the same.
  if (elements < 2 || elements > maximumTextElements ||
      static_cast<std::size_t>(elements) > record.size() || characters < elements - 1 ||
      characters > 4 * (elements - 1)) {
    return result;
  }
  result.accepted = true;
  for (int i = 0; i < characters; ++i) {
    const auto element = static_cast<std::uint32_t>(record[1 + i / 4]);
    result.text += static_cast<char>(element >> 8 * (i % 4) & 0xFF);
  }
  return result;
}

void TXPK01(std::string& TEXT, std::int64_t& NCHAR, std::span<std::int32_t> RECORD,
            std::int64_t& NW, std::int64_t IOPT) {
  if (IOPT == 1) {
    NCHAR = static_cast<std::int64_t>(std::min(TEXT.size(), maximumCharacters));
    NW = packText(TEXT, RECORD);
  } else if (IOPT == 2) {
    UnpackedText unpacked = unpackText(RECORD);
    NCHAR = static_cast<std::int64_t>(unpacked.text.size());
    NW = unpacked.elements;
    TEXT = std::move(unpacked.text);
  }
}

}  // namespace quandel
