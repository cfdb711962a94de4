// section_shapes.h: the shapes of beam sections that neutral files and section libraries know.
#pragma once
#include <algorithm>
#include <array>
#include <iterator>
#include <span>
#include <string_view>
#include <vector>

#include "foundation/sections/beam_sections.h"

namespace quandel {

struct SectionShape {
  std::string_view record;
  int libraryType;           // in a library of INTERGRAPH
  std::size_t values;        // of the record behind the section number
  std::size_t shearFactors;  // where the two stand among them, from 0
  void (*derive)(std::span<const float> values, std::span<float> properties);
};
inline constexpr SectionShape SECTIONSHAPES[] = {
    {"GIORH", 1, 8, 6, SECIOR}, {"GCHAN", 2, 8, 4, SECCHN}, {"GLSEC", 4, 7, 4, SECLSC},
    {"GBOX", 7, 7, 5, SECBOX},  {"GPIPE", 8, 5, 3, SECPIP}, {"GBARM", 9, 5, 3, SECBAR},
};

// nullptr: there is none.
inline const SectionShape* sectionShape(std::string_view record) {
  const auto* shape = std::ranges::find(SECTIONSHAPES, record, &SectionShape::record);
  return shape == std::end(SECTIONSHAPES) ? nullptr : shape;
}

// A pipe may tell its diameters alone, and a solid rod has no inner one: its wall follows from
// them.
inline void completeWall(std::string_view record, std::span<float> values) {
  if (record == "GPIPE" && values[2] == 0) values[2] = std::max(0.0F, values[1] - values[0]) / 2;
}

// The record of a shape. FIELDS: what stands behind the section number.
inline std::vector<float> shapeRecord(int number, std::span<const float> fields) {
  std::vector<float> record{static_cast<float>(fields.size() + 2), static_cast<float>(number)};
  record.insert(record.end(), fields.begin(), fields.end());
  return record;
}

// A section of which only the area is known: the first fields of GBEAMG.
struct TrussSection {
  static constexpr std::string_view datatype = "GBEAMG";
  int number = 0;
  float area = 0;
  static void inOrder(auto& self, auto& cells) {
    cells(self.number);
    cells.unused();
    cells(self.area);
    cells.unused();
  }
};

// The values of a GBEAMG record behind its section number: one without use, the 14 properties, and
// two that are 0.
using SectionProperties = std::array<float, 17>;
inline SectionProperties derivedProperties(const SectionShape& shape,
                                           std::span<const float> values) {
  SectionProperties properties{};
  shape.derive(values, std::span(properties).subspan(1, 14));
  return properties;
}

}  // namespace quandel
