// letters.h: files and the terminal have texts in UTF-8; keys and windows have them in Latin-1.
// Names and texts from files may hold anything: what is shown or written has no control characters.
#pragma once
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

namespace quandel {

constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";  // some editors begin a file with it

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

// Whether a terminal, or whoever reads a line, would obey a character and not show it.
inline bool isControl(char c) {
  const auto code = static_cast<unsigned char>(c);
  return code < 0x20 || (code >= 0x7F && code < 0xA0);
}

// How many characters a text begins with that are no control characters. Every line of a large file
// is looked through, so plain ASCII goes eight at a time.
inline std::size_t lengthWithoutControl(std::string_view text) {
  constexpr std::uint64_t each = 0x0101010101010101, highBits = each * 0x80;
  std::size_t at = 0;
  for (std::uint64_t eight = 0; at + sizeof eight <= text.size(); at += sizeof eight) {
    std::memcpy(&eight, text.data() + at, sizeof eight);
    if (((eight | (eight - each * 0x20) | (eight + each)) & highBits) != 0) break;
  }
  while (at < text.size() && !isControl(text[at])) ++at;
  return at;
}

// A text as it may stand on a line: "_" for each control character, a blank for a tab. Letters
// beyond ASCII stay, in UTF-8 as in Latin-1. `room` holds the text when it had to be changed.
inline std::string_view lineText(std::string_view text, std::string& room) {
  if (lengthWithoutControl(text) == text.size()) return text;

  const auto byte = [&text](std::size_t i) { return static_cast<unsigned char>(text[i]); };
  const auto isFurther = [&](std::size_t i) { return i < text.size() && (byte(i) & 0xC0) == 0x80; };
  room.assign(text);
  for (std::size_t i = 0; i < text.size(); ++i) {
    const std::size_t size = byte(i) >= 0xF0 ? 4 : byte(i) >= 0xE0 ? 3 : byte(i) >= 0xC2 ? 2 : 1;
    std::size_t further = 1;
    while (further < size && isFurther(i + further)) ++further;
    // The control characters of Latin-1 have codes of their own in UTF-8, too.
    const bool isLetter = size > 1 && further == size && !(byte(i) == 0xC2 && byte(i + 1) < 0xA0);
    if (isLetter) {
      i += size - 1;
    } else if (isControl(text[i])) {
      room[i] = text[i] == '\t' ? ' ' : '_';
    }
  }
  return room;
}

}  // namespace quandel
