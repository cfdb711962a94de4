// unformatted_layout.h: what unformatted records of Interface Files consist of.
// docs/interface-file.md has the layout.
#pragma once
#include <algorithm>
#include <cstddef>
#include <cstring>
#include <string_view>

#include "database/results/result_state.h"

namespace quandel {

constexpr std::size_t nameWidth = 8;
constexpr std::size_t numbersOnCard = 4;  // and in a first record, behind the name

// A first record or card image.
constexpr std::size_t imageSize(bool wide) {
  return nameWidth + numbersOnCard * (wide ? sizeof(double) : sizeof(float));
}

// Numbers of a record that goes on with numbers alone.
inline std::size_t mostInRecord(const ResultFileSlot& file) {
  constexpr std::size_t usual = 1024;
  return file.recordSize > 0 ? static_cast<std::size_t>(file.recordSize) : usual;
}

inline void putName(char* to, std::string_view name) {
  const std::size_t size = std::min(name.size(), nameWidth);
  std::memcpy(to, name.data(), size);
  std::memset(to + size, ' ', nameWidth - size);
}

}  // namespace quandel
