// section_library_data.h: the rows of the section library.
#pragma once
#include <array>
#include <span>
#include <string_view>

namespace quandel::deck {

struct LibrarySection {
  std::string_view name, kind;
  std::array<float, 5> dimension;  // in the order of the kind's SECT card
  float unit;                      // mm in its unit: 25.4 or 10
};
std::span<const LibrarySection> librarySections();  // in the order of their names

}  // namespace quandel::deck
