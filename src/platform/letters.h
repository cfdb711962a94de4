// letters.h: files and the terminal have texts in UTF-8; keys and windows have them in Latin-1.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// A text in Latin-1: letters it doesn't have become "?". What isn't UTF-8 stays as it is.
inline std::string toLatin1(std::string_view text) {
  std::string latin;
  for (std::size_t i = 0; i < text.size();) {
    const auto code = static_cast<unsigned char>(text[i]);
    const std::size_t size = code < 0x80 ? 1 : code < 0xE0 ? 2 : code < 0xF0 ? 3 : 4;
    if ((code >= 0x80 && code < 0xC2) || code > 0xF4 || size > text.size() - i)
      return std::string(text);
    for (std::size_t k = 1; k < size; ++k)
      if ((static_cast<unsigned char>(text[i + k]) & 0xC0) != 0x80) return std::string(text);
    if (size == 1) {
      latin += text[i];
    } else {
      latin += code < 0xC4 ? static_cast<char>((code & 3) << 6 | (text[i + 1] & 0x3F)) : '?';
    }
    i += size;
  }
  return latin;
}

// A text in UTF-8, which it may be already.
inline std::string toUtf8(std::string_view text) {
  if (toLatin1(text) != text) return std::string(text);
  std::string utf8;
  for (const char c : text) {
    const auto code = static_cast<unsigned char>(c);
    if (code < 0x80) {
      utf8 += c;
    } else {
      utf8 += static_cast<char>(0xC0 | code >> 6);
      utf8 += static_cast<char>(0x80 | (code & 0x3F));
    }
  }
  return utf8;
}

}  // namespace quandel
