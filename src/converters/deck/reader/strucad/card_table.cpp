#include "converters/deck/reader/card_kinds.h"

namespace quandel::deck {

namespace {

using namespace lists;
constexpr When always{};
constexpr const char* all = "1-80";  // the reader names the whole card

// What has no effect on a card of SACS decks has none here. Numbers are those with a point, which
// may be left out.
// clang-format off
constexpr CardKind strucadKinds[] = {
    {"UNIT",    options, {always}, all},
    {"LDOPT",   options, {always}, "1-5, 13-16, 53-54", "17-48"},
    {"OPTIONS", options, {always}, "1-7, 14-15"},

    // An inner tube needs its diameter and its wall.
    {"SECT TUB", sections, {{{16, 18, "TUB"}, {61, 66, ""}}}, "1-4, 6-12, 16-18", "19-48, 50-60"},
    {"SECT TUB", sections, {{{16, 18, "TUB"}, {67, 71, ""}}}, "1-4, 6-12, 16-18", "19-48, 50-60"},
    {"SECT TUB", sections, {{{16, 18, "TUB"}}},               "1-4, 6-12, 16-18", "19-48, 50-71"},
    {"SECT",     sections, {always},                          "1-4, 6-12, 16-18", "19-48, 50-76"},
    {"GRUP",  groups, {always}, "1-4, 6-16, 47, 70", "18-29, 31-45, 65-69, 71-80"},
    {"MEMBER OFFSETS", members, {{{7, 14, "OFFSETS"}}}, "1-14", "36-71"},
    {"MEMBER", members, {{{5, 5, "E"}}}, "1-19, 23-34, 42-46", "36-41, 65-70"},
    {"JOINT", joints, {{{55, 60, "PERSET ELASTI ELASTC"}}}, all},
    {"JOINT", joints, {always}, "1-5, 7-10, 55-60", "12-53"},
    {"PGRUP", plateGroups, {always}, "1-5, 7-9, 17, 36-72", "11-16, 18-35, 73-80"},
    {"PLATE OFFSETS", plates, {{{7, 14, "OFFSETS"}}}, all},
    {"PLATE", plates, {always}, "1-5, 7-10, 12-30, 43", "33-38, 48-64, 70-74"},

    {"LOADCN", loads, {{{5, 6, "CN"}}}, "1-10"},
    {"LOADLB", loads, {{{5, 6, "LB"}}}, all},
    {"LOAD JOIN", loads, {{{61, 64, "GLOB"}, {66, 69, "JOIN"}}}, "1-4, 8-11, 61-69", "17-44, 46-59"},
    {"LOAD UNIF", loads, {{{61, 64, "GLOB"}, {66, 69, "UNIF"}}}, "1-4, 6, 8-15, 61-69", "17-44"},
    {"LOAD CONC", loads, {{{61, 64, "GLOB"}, {66, 69, "CONC"}}}, "1-4, 6, 8-15, 61-69", "17-30"},
    {"LOAD",      loads, {always}, all, "17-59"},
    {"DEAD", loads, {always}, "1-4, 11-12"},
    {"WAVE", loads, {always}, "1-4, 9-12, 51, 65-70, 77-78", "5-8, 13-50, 52-64"},
    {"CURR", loads, {always}, "1-4", "9-32"},
    {"LDCOMB", combinations, {always}, "1-6, 8-70", "11-17, 21-27, 31-37, 41-47, 51-57, 61-67", "", "", {11, 18, 20}},
    {"GRPOV", groupOverrides, {always}, "1-5, 16-33, 53-77", "34-52"},
};
// clang-format on

}  // namespace

std::span<const CardKind> strucadCards() { return strucadKinds; }

}  // namespace quandel::deck
