// section_records.h: the data fields of the beam cross-section records.
#pragma once
#include <array>
#include <string_view>

namespace quandel {

struct SectionRecord {
  std::string_view name;
  int fields;
  std::array<int, 15> kinds;       // 1 a length, scaled by the length unit
  std::array<int, 15> defaults{};  // the field whose value a field takes by default; 0 none
};

// clang-format off
inline constexpr SectionRecord SECTIONRECORDS[] = {
    {"GBARM",    7, {1, 1, 1, 3, 3, 4, 4}, {0, 0, 2, 0, 0, 0, 0}},
    {"GBEAMG",  15, {0, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5}},
    {"GBOX",     9, {1, 1, 1, 1, 1, 3, 3, 4, 4}, {0, 0, 0, 3, 1, 0, 0, 0, 0}},
    {"GCHAN",   10, {1, 1, 1, 1, 3, 3, 0, 2, 4, 4}},
    {"GCHANR",  11, {1, 1, 1, 1, 3, 3, 0, 2, 1, 4, 4}},
    {"GDOBO",    9, {1, 1, 1, 1, 1, 3, 3, 4, 4}},
    {"GIORH",   11, {1, 1, 1, 1, 1, 1, 3, 3, 4, 4, 4}, {0, 0, 0, 0, 3, 4, 0, 0, 0, 0, 0}},
    {"GIORHR",  13, {1, 1, 1, 1, 1, 1, 3, 3, 1, 1, 4, 4, 4}, {0, 0, 0, 0, 3, 4, 0, 0, 0, 0, 0, 0, 0}},
    {"GLSEC",    9, {1, 1, 1, 1, 3, 3, 2, 4, 4}},
    {"GLSECR",  10, {1, 1, 1, 1, 3, 3, 2, 1, 4, 4}},
    {"GPIPE",    7, {1, 1, 5, 3, 3, 4, 4}},
    {"GTONP",   11, {1, 1, 1, 1, 1, 1, 3, 3, 4, 4, 4}},
    {"GUSYI",   13, {1, 1, 1, 1, 1, 1, 1, 1, 3, 3, 4, 4, 4}, {0, 0, 0, 0, 0, 3, 4, 5, 0, 0, 0, 0, 0}},
};
// clang-format on

}  // namespace quandel
