// stress_tables.h: where the old results file has the stress points of each element type, and which
// components it has there.
#pragma once
#include <array>
#include <cstdint>

namespace quandel {

constexpr int anyCount = 0;

using TypeList = std::array<std::int8_t, 10>;  // 0 ends it

// A regular grid of places for the points of an element. Each place has the number of a point in
// the old file's order; with an empty list, place k has point k.
struct PointGrid {
  TypeList types;
  int points;  // of the element, or any number of them
  std::array<int, 3> sizes;
  std::array<std::int8_t, 18> places;
};
// clang-format off
constexpr PointGrid pointGrids[] = {
    {{3, 10, 33},       anyCount, {1, 1, 1}, {1}},
    {{6, 41},           anyCount, {1, 3, 3}, {1, -1, 2, -1, 4, -1, -1, 3, -1}},
    {{8, 42},           anyCount, {1, 2, 2}, {1, 2, 4, 3}},
    {{9},               anyCount, {1, 3, 3}, {1, -1, 2, -1, 5, -1, 4, -1, 3}},
    {{20, 36, 37, 38},         8, {2, 2, 2}, {}},
    {{20, 36, 37, 38},        27, {3, 3, 3}, {}},
    {{21},              anyCount, {2, 2, 2}, {1, 2, 4, 3, 5, 6, 8, 7}},
    {{23},              anyCount, {1, 1, 2}, {1, 2}},
    {{24},              anyCount, {2, 3, 3}, {1, -1, 3, -1, 9, -1, 7, -1, 5, 2, -1, 4, -1, 10, -1, 8, -1, 6}},
    {{25},              anyCount, {2, 3, 3}, {1, -1, 3, -1, 7, -1, -1, 5, -1, 2, -1, 4, -1, 8, -1, -1, 6, -1}},
    {{26},                     6, {2, 2, 3}, {1, -1, 3, -1, 5, -1, 2, -1, 4, -1, 6, -1}},
    {{28},                     8, {2, 2, 2}, {1, 3, 7, 5, 2, 4, 8, 6}},
    {{28},                    12, {3, 2, 2}, {1, 4, 10, 7, 2, 5, 11, 8, 3, 6, 12, 9}},
    {{30},              anyCount, {2, 3, 3}, {2, -1, 3, -1, 1, -1, -1, 4, -1, 6, -1, 7, -1, 5, -1, -1, 8, -1}},
    {{31},              anyCount, {2, 3, 3}, {1, -1, 2, -1, -1, -1, -1, 3, -1, -1, -1, -1, -1, 4, -1, -1, -1, -1}},
    {{32},              anyCount, {2, 1, 1}, {1, 2}},
};

// The stress components at a point, by their number; 0 ends the codes.
struct StressComponents {
  TypeList types;
  int components;
  std::array<std::int8_t, 8> codes;
};
constexpr StressComponents stressComponents[] = {
    {{3, 6, 8, 9, 24, 25},                     3, {1, 2, 4}},
    {{3, 6, 8, 9, 24, 25},                     6, {1, 2, 3, 4, 5, 6}},
    {{10},                                     1, {1}},
    {{20, 21, 30, 31, 32, 33, 36, 37, 38},     6, {1, 2, 3, 4, 5, 6}},
    {{23},                                     7, {1, 9, 10, 15, 21, 16, 22}},
    {{26, 28},                                 5, {1, 2, 4, 5, 6}},
    {{26, 28},                                 6, {1, 2, 3, 4, 5, 6}},
    {{41, 42},                          anyCount, {24, 26, 3, 25}},
};

// Coordinates of the points within the element, -1 to 1: numbers 3 and on of RDIELCOR.
struct InternalCoordinates {
  TypeList types;
  int points;
  int count;                          // number 1 of the record
  std::array<float, 10> numbers;
};
constexpr float g = 0.5773503F, s = 0.7745967F, t = 0.9061798F, third = 0.33333334F;
constexpr InternalCoordinates internalCoordinates[] = {
    {{3},                   anyCount,  6, {0, 0, -third, 0}},
    {{6, 41},               anyCount, 10, {0, 0, -0.6F, -third, 0.2F, -0.4F, 0, 0.4F}},
    {{8, 42},               anyCount,  8, {0, 0, -g, g, -g, g}},
    {{9},                   anyCount, 10, {0, 0, -1, 0, 1, -1, 0, 1}},
    {{10},                  anyCount,  6, {0, 0, 0, 0}},
    {{20, 21, 36, 37, 38},         8,  9, {0, -g, g, -g, g, -g, g}},
    {{20, 21, 36, 37, 38},        27, 12, {0, -s, 0, s, -s, 0, s, -s, 0, s}},
    {{23},                  anyCount,  7, {0, 0, 0, -g, g}},
    {{24},                  anyCount, 11, {0, -1, 1, -1, 0, 1, -1, 0, 1}},
    {{25},                  anyCount, 11, {0, -1, 1, -1, -third, 1, -1, 0, 1}},
    {{26},                  anyCount, 10, {0, -g, g, -0.6F, 0.2F, -0.4F, 0, 0.4F}},
    {{28},                         8,  9, {0, -g, g, -g, g, -g, g}},
    {{28},                        12, 10, {0, -t, 0, t, -g, g, -g, g}},
    {{30},                  anyCount, 11, {0, -g, g, -0.6F, -third, 0.2F, -0.4F, 0, 0.4F}},
    {{32},                  anyCount,  7, {0, -g, g, -third, 0}},
    {{33},                  anyCount,  6, {0, -third, -third, 0}},
};
// clang-format on

}  // namespace quandel
