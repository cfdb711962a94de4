/*
 * Describes the SACS cards that the conversion knows as rows of a constant table: a name, the list
 * of CONVERSIONRUN that gets the card, conditions on its columns, and the ranges of columns that
 * decide what nameUnusedColumns reports. sortCards copies a card by the list of its row. A name
 * may have several rows, and those with conditions stand in front of the one with always, which
 * would otherwise take their cards too. A GRUP card with a B in column 46 thus gets the row that
 * passes over 46-69.
 */
#include "converters/deck/reader/card_kinds.h"

namespace quandel::deck {

namespace {

using namespace lists;
// A condition without columns, which holds for whatever the rows above have left. Others give a
// first and a last column and the words that may stand there; an empty word asks for blanks.
// Conditions of one row must all hold: the first PGRUP row wants 42-48 and 58-64 blank and passes
// over an X in column 55. With L100 in column 42 the card falls to the next row, where column 55
// is reported.
constexpr When always{};
// This leaves nameUnusedColumns nothing to report. A LOAD card with PRES in 61-64 has it because
// its reader names the card, and a second count here would be one too many.
constexpr const char* all = "1-80";  // the reader names the whole card

// clang-format off
constexpr CardKind sacsKinds[] = {
    // --- in front of the model
    {"LDOPT",   options, {always}, "1-5, 13-16, 53-54", "17-48", "7-12, 49-52, 56-77, 79"},
    {"OPTIONS", options, {{{36, 37, "DC DK"}}}, "1-7, 14-15, 21-22, 25-26, 33", "", "10, 19-20, 23-24, 27-32, 34-68, 71-72"},
    {"OPTIONS", options, {always},              "1-7, 14-15, 21-22, 25-26, 33", "", "10, 19-20, 23-24, 27-32, 34-35, 38-68, 71-72"},

    // --- sections, by their shape
    {"SECT TUB", sections, {{{16, 18, "TUB"}}},        "1-4, 6-12, 16-18", "19-48, 50-71", "15"},
    {"SECT CON", sections, {{{16, 18, "CON"}}},        "1-4, 6-12, 16-18", "19-48, 50-66", "15, 67-76"},
    {"SECT DTB", sections, {{{16, 18, "DTB"}}},        "1-4, 6-12, 16-18", "19-48, 50-76", "15"},
    {"SECT WF",  sections, {{{16, 18, "WF WFC PLG"}}}, "1-4, 6-12, 16-18", "19-48, 50-76", "15"},
    {"SECT PGU", sections, {{{16, 18, "PGU"}}},        "1-4, 6-12, 16-18", "19-48, 50-80", "15"},
    {"SECT BOX", sections, {{{16, 18, "BOX"}}},        "1-4, 6-12, 16-18", "19-48, 50-71", "15"},
    {"SECT PRI", sections, {{{16, 18, "PRI"}}},        "1-4, 6-12, 16-18", "19-55, 61-76", "15"},
    {"SECT TEE", sections, {{{16, 18, "TEE CHL"}}},    "1-4, 6-12, 16-18", "19-48, 50-71", "15, 72-76"},
    {"SECT ANG", sections, {{{16, 18, "ANG"}}},        "1-4, 6-12, 16-18", "50-66, 77-80", "15, 67-76"},
    {"SECT",     sections, {always},                   all, "19-80"},

    // --- groups and members
    {"GRUP",  groups, {{{46, 46, "B"}}}, "1-4, 6-16, 30, 70", "18-29, 31-45, 71-80", "17, 46-69"},
    {"GRUP",  groups, {always},          "1-4, 6-16, 30, 70", "18-29, 31-45, 71-80", "17, 47, 52-69"},
    {"MEMB2", members, {{{5, 5, "2"}}},  "1-5", "", "15-50"},
    {"MEMBER OFFSETS", members, {{{7, 14, "OFFSETS"}}}, "1-14", "36-71", "15-35"},
    {"MEMBER", members, {always}, "1-6, 8-19, 22, 42-46", "7, 23-34, 36-41, 65-70", "20-21, 47, 52-64, 71-72", "73-78"},

    // --- joints
    {"JOINT", joints, {{{55, 60, "PERSET ELASTC"}}}, all},
    {"JOINT ELASTI", joints, {{{55, 60, "ELASTI"}}}, "1-5, 7-10, 55-60, 73-80", "12-53", "62-69"},
    {"JOINT", joints, {always},                      "1-5, 7-10, 55-60", "12-53", "62-69"},

    // --- plates
    {"PGRUP", plateGroups, {{{42, 48, ""}, {58, 64, ""}}}, "1-5, 7-9, 17", "11-16, 18-35, 73-80", "6, 10, 49-56, 65-72"},
    {"PGRUP", plateGroups, {always},                       "1-5, 7-9, 17", "11-16, 18-35, 73-80", "6"},
    {"PLATE OFFSETS", plates, {{{7, 14, "OFFSETS"}}}, all},
    {"PLATE", plates, {always}, "1-5, 7-10, 12-30", "33-38, 43, 48-64, 70-74", "31-32, 75-80"},

    // --- load cases; loads of other kinds are named one by one
    {"LOADCN", loads, {{{5, 6, "CN"}}}, "1-10", "12-46"},
    {"LOADLB", loads, {{{5, 6, "LB"}}}, all},
    {"LOAD",      loads, {{{61, 64, "PRES PTEM"}}}, all},
    {"LOAD JOIN", loads, {{{66, 69, "JOIN"}}},      "1-4, 8-11, 61-69", "17-44, 46-59", "6, 73-80"},
    {"LOAD UNIF", loads, {{{66, 69, "UNIF"}}},      "1-4, 6, 8-15, 61-69", "17-44", "73-80"},
    {"LOAD CONC", loads, {{{66, 69, "CONC"}}},      "1-4, 6, 8-15, 61-69", "17-30", "73-80"},
    {"LOAD MOMT", loads, {{{66, 69, "MOMT"}}},      "1-4, 6, 8-15, 61-69", "46-59", "73-80"},
    {"LOAD",      loads, {always},                  all, "17-59"},
    {"LDCOMB", combinations, {{{5, 6, "MB"}}}, all},
    {"LCOMB",  combinations, {always}, "1-5, 7-10, 12-71", "16-21, 26-31, 36-41, 46-51, 56-61, 66-71", "", "", {16, 12, 15}},

    // --- weight, waves, current, wind
    {"DEAD", loads, {always}, "1-4, 11-12, 45-49, 51-52", "21-44"},
    {"WAVE HEAD", loads, {{{11, 14, "HEAD XLOC YLOC SURF DRAG INER SURD SURI"}}}, all},
    {"WAVE", loads, {always}, "1-4, 9-12, 51, 69-70", "5-8, 13-50, 52-64, 67-68, 77-78", "65-66, 71-74, 76"},
    {"CURR", loads, {{{57, 58, "BC"}}}, "1-4, 60-61, 63-65, 67-69, 71-73", "9-48", "49-56"},
    {"CURR", loads, {always},           "1-4, 60-61, 63-65, 67-69, 71-73", "9-48", "49-58"},
    {"WIND", loads, {{{45, 72, ""}}}, "1-4, 6-8, 41-44", "9-40", "5"},
    {"WIND", loads, {always},         "1-4, 6-8, 41-44", "9-40", "5", "73-80"},  // with areas

    // --- what BREKA needs to know of members
    {"GRPOV", groupOverrides, {always}, "1-7, 16-20, 77", "21-76", "78"},  // CORRZ cards, which 78 is about, are left out
    {"MGROV", marineGrowth, {always}, "1-5", "9-72"},
    {"MEMOV", memberOverrides, {always}, "1-5, 8-15, 19-20, 77", "21-76", "6-7, 16-18, 78"},
    {"CDM", dragInertia, {always}, "1-6", "7-60"},

    // --- design checks
    {"AMOD", stressModifiers, {{{68, 72, ""}}}, "1-4, 8-67", "13-17, 23-27, 33-37, 43-47, 53-57, 63-67", "", "", {13, 8, 11}},
    {"AMOD", stressModifiers, {always}, "1-4, 8-77", "13-17, 23-27, 33-37, 43-47, 53-57, 63-67, 73-77", "", "", {13, 8, 11}},

    // --- structures without stiffness, wind
    {"DUMMY", nonStructural, {always}, "1-5, 7-14", "", "15-80"},
    {"KEEP", nonStructural, {always}, "1-4, 8-76"},
    {"DELETE", nonStructural, {always}, "1-6, 8-76"},
    {"WINSHL", windShields, {always}, "1-6", "11-74"},
    {"AREA", areas, {always}, all, "7-50"},

    // --- weights and what makes loads of them
    {"ACCEL", leftOut},
    {"CENTER", leftOut},
    {"INCWGT", leftOut},
    {"SURFID", leftOut},
    {"WGTFP", leftOut},
    {"WGTJT", leftOut},
    {"WTCMB", leftOut},
};
// clang-format on

}  // namespace

// The span points at the table itself, which lives as long as the program, so rows need not be
// copied. Their order is part of the result: with the general rows of SECT, LOAD or WIND in front,
// the special ones would no longer be reached. Rows with just a name and leftOut, such as ACCEL,
// need no columns, as CardSorter counts their cards whole.
std::span<const CardKind> sacsCards() { return sacsKinds; }

}  // namespace quandel::deck
