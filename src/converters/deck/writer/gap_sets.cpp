/*
 * Makes one element set for each GAP type and plate type that occurs, and explains these types in
 * tables on the check output. The lists of elements come in sorted by type, and the position of a
 * list in its array selects the row of gapTypes or plateTypes. The set writers raise NSETNO, while
 * the table writers leave the model alone and only put text.
 */
#include "converters/deck/writer/gap_sets.h"

#include <algorithm>

#include "converters/deck/run_state.h"
#include "converters/deck/writer/member_sets.h"

namespace quandel::deck {

namespace {

constexpr int setNameColumns = 12;

struct TypeOfSet {
  char letter;
  std::string_view set, comment;  // without comment: not in the table
};
constexpr std::string_view shellComment =
    "    Shell element type used in Velto. Define orthotropic material and assign to plates.";

// The rows must keep the order N, T, C, F of GapMembers, since the same index is used for both.
constexpr TypeOfSet gapTypes[] = {
    {'N', "GAP_TYPE_N", "    No-load GAP elements converted to non-structural beam elements."},
    {'T', "GAP_TYPE_T",
     "    Tension-only GAP elements converted to tension truss elements which only take tension "
     "axial loads."},
    {'C', "GAP_TYPE_C",
     "    Compression-only GAP elements converted to compression truss elements which only take "
     "compression axial loads."},
    {'F', "GAP_TYPE_F",
     "    Friction GAP elements not supported in Velto and converted to ordinary beam elements."}};
constexpr TypeOfSet plateTypes[] = {
    {'I', "PLATE_TYPE_I", ""},
    {'M', "PLATE_TYPE_M", ""},
    {'S', "PLATE_TYPE_S",
     "    Membrane element type used in Velto. Define shear material and assign to plates."},
    {'X', "PLATE_TYPE_X", shellComment},
    {'Y', "PLATE_TYPE_Y", shellComment}};

// The indent puts the letter under the end of the first heading and the set name under SET NAME:
// 15 + 1 + 3 = 19 columns for GAP members, 9 + 1 + 3 = 13 for plates.
void putTypeRow(const TypeOfSet& type, int indent) {
  put(Output::check, std::string(indent, ' ') + type.letter + "   " + std::string(type.set) +
                         std::string(type.comment));
}

}  // namespace

void WRITGAPSET(DeckModel& MODEL, const GapMembers& MEMBERS) {
  for (std::size_t i = 0; i < MEMBERS.size(); ++i) {
    if (MEMBERS[i].empty()) continue;
    // NSETNO rises only for a type that has members, so the set numbers have no gaps: with only T
    // and F present they take the next two.
    putSet(++MODEL.NSETNO, gapTypes[i].set, setNameColumns, setOfElements, MEMBERS[i]);
  }
}

// Warning and heading come out even when all four lists are empty, so the caller has to decide
// whether there is anything to tell.
void WRITGAPTAB(const GapMembers& MEMBERS) {
  put(Output::log,
      "Warning: Inspect the CHK file for information about GAP element type data of MEMBER and "
      "GRUP cards.");
  put(Output::check, "");
  put(Output::check,
      "Warning: GAP element type data of MEMBER and GRUP cards detected. In Velto a set for each "
      "GAP element type is made.");
  put(Output::check,
      "         Check Guidelines document chapter 5.16 for more information. For T/C analysis see "
      "Velto example A9.");
  put(Output::check, "GAP ELEMENT TYPE   SET NAME      Comment");
  put(Output::check, std::string(118, '-'));
  for (std::size_t i = 0; i < MEMBERS.size(); ++i) {
    if (MEMBERS[i].empty()) continue;
    putTypeRow(gapTypes[i], 15);
    if (gapTypes[i].letter != 'F') continue;
    nameLeftOut(Output::log,
                {"Warning: Friction GAP elements not supported in Velto. They are converted to "
                 "ordinary members."});
  }
}

void WRITPLTYSET(DeckModel& MODEL, const PlatesByType& PLATES) {
  for (std::size_t i = 0; i < PLATES.size(); ++i) {
    if (PLATES[i].empty()) continue;
    putSet(++MODEL.NSETNO, plateTypes[i].set, setNameColumns, setOfElements, PLATES[i]);
  }
}

void WRITPLTYTAB(const PlatesByType& PLATES) {
  const auto isListed = [&PLATES](std::size_t i) {
    return !PLATES[i].empty() && !plateTypes[i].comment.empty();
  };
  if (!isListed(2) && !isListed(3) && !isListed(4)) return;
  nameLeftOut(Output::log,
              {"Warning: Inspect the CHK file for information about unsupported plate type data of "
               "the PGRUP card."});
  put(Output::check, "");
  put(Output::check,
      "Warning: Unsupported plate type data of PGRUP card(s) detected. In Velto a set for each "
      "plate type is made.");
  put(Output::check,
      "         Manual changes may be necessary for plates belonging to the following sets:");
  put(Output::check, "PLATE TYPE   SET NAME        Comment");
  put(Output::check, std::string(112, '-'));
  for (std::size_t i = 0; i < PLATES.size(); ++i) {
    if (isListed(i)) putTypeRow(plateTypes[i], 9);
  }
}

}  // namespace quandel::deck
