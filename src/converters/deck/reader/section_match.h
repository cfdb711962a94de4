// section_match.h: sections by their size, without going through all of them.
#pragma once
#include <cmath>
#include <cstdint>
#include <functional>
#include <unordered_map>
#include <vector>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Finds rows of SECTIONLIST by their first two dimensions. Rows added meanwhile are found, too.
class SectionsBySize {
 public:
  explicit SectionsBySize(const DeckModel& model) : sections_(model.SECTIONLIST) {}

  // The first section for which `fits` holds, among those whose first two dimensions lie within
  // 0.1 mm of these; 0: none.
  template <class Fits>
  int find(float first, float second, Fits fits) {
    while (indexed_ < sections_.size()) {
      const auto& dimension = sections_(++indexed_).dimension;
      rows_[key(cell(dimension[0]), cell(dimension[1]))].push_back(indexed_);
    }
    int found = 0;
    for (int i = -1; i <= 1; ++i) {
      for (int k = -1; k <= 1; ++k) {
        const auto place = rows_.find(key(cell(first) + i, cell(second) + k));
        if (place == rows_.end()) continue;
        for (const int row : place->second) {
          if (found != 0 && row >= found) break;
          if (fits(sections_(row))) found = row;
        }
      }
    }
    return found;
  }
  // The first tube of this diameter and wall thickness, within 0.05 mm; 0: none.
  int findTube(float diameter, float thickness) {
    return find(diameter, thickness, [&](const Section& section) {
      constexpr float tolerance = 0.05F;
      return section.kind == "TUB" && section.area == 0 &&
             std::abs(section.dimension[0] - diameter) < tolerance &&
             std::abs(section.dimension[1] - thickness) < tolerance;
    });
  }

 private:
  static std::int64_t cell(float size) {
    constexpr double width = 0.1, largest = 1.0E9;  // anything beyond is in the last cell
    return std::llround(std::fmin(std::fmax(size / width, -largest), largest));
  }
  static std::int64_t key(std::int64_t first, std::int64_t second) {
    return first * 4000000007 + second;
  }

  const NamedTable<Section, &Section::name>& sections_;
  std::unordered_map<std::int64_t, std::vector<int>> rows_;
  int indexed_ = 0;
};

}  // namespace quandel::deck
