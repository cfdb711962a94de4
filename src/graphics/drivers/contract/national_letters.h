// national_letters.h: in eleven languages twelve characters of the 7-bit code stand for letters.
#pragma once
#include <array>
#include <cstddef>
#include <string_view>

namespace quandel {

inline constexpr std::string_view nationalPositions = "#$@[\\]^`{|}~";

// By language 1 to 11, in the order above, as ISO 8859-1 codes.
inline constexpr std::array<std::array<unsigned char, 12>, 11> nationalLetters = {{
    {35, 36, 64, 91, 92, 93, 94, 96, 123, 124, 125, 126},
    {35, 36, 64, 198, 216, 197, 94, 96, 230, 248, 229, 175},
    {35, 164, 64, 196, 214, 197, 94, 96, 228, 246, 229, 175},
    {35, 36, 167, 196, 214, 220, 94, 96, 228, 246, 252, 223},
    {163, 36, 224, 176, 231, 167, 94, 96, 233, 249, 232, 168},
    {163, 36, 64, 91, 92, 93, 94, 96, 123, 124, 125, 175},
    {163, 36, 167, 176, 231, 233, 94, 249, 224, 242, 232, 236},
    {163, 36, 167, 161, 209, 191, 94, 96, 176, 241, 231, 126},
    {35, 36, 167, 195, 199, 213, 94, 96, 227, 231, 245, 176},
    {167, 36, 64, 198, 216, 197, 94, 96, 230, 248, 229, 126},
    {35, 164, 201, 196, 214, 197, 220, 233, 228, 246, 229, 252},
}};

// What a character is in this language; itself when nothing replaces it or the language is 0 or 1.
// Languages above 11 count as 11, as in all drivers.
constexpr unsigned char nationalLetter(unsigned char code, int language) {
  const std::size_t position = nationalPositions.find(static_cast<char>(code));
  if (position == std::string_view::npos || language < 2) return code;
  return nationalLetters[(language > 11 ? 11 : language) - 1][position];
}

}  // namespace quandel
