// run_state.h: what one conversion of a deck needs beside the model: its settings, the lines of the
// deck, its cards by kind, and its output files. One conversion runs at a time; each begins
// with a fresh CONVERSIONRUN, and its driver closes every unit before the command ends.
//
// Rules for all routines of the converter:
// - They take the model and answer a status: 0 go on, above 0 a warning (the card sorting counts
//   it), below 0 stop; the user has been told then.
// - Lines of the deck are held as typed, without trailing blanks and at most 90 columns long. A
//   column behind the end of a line is blank. Codes (card names, "FIXED", "GLOB", "TUB" ...) may be
//   in small letters: compare them in capitals. Names are taken as typed.
// - An unreadable number ends the reader with its "Reading ..." message and status -1.
// - Whoever leaves out something that the deck asks for says so with nameLeftOut or sayLeftOut,
//   which alone count it; the command then ends as one that failed.
#pragma once
#include <array>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "converters/deck/names_and_rows.h"
#include "converters/loss_sum.h"
#include "platform/number_editing.h"

namespace quandel::deck {

// A list of cards, in the order of the deck. The tables of cards tell to which one a card goes
// (reader/card_kinds.h). A reader whose cards fit into none of these declares its own.
struct CardList {
  std::string_view name;
  bool hasHead = true;  // in front of the others there may be a card with the name or titles alone
  friend constexpr bool operator==(const CardList& a, const CardList& b) {
    return a.name == b.name;
  }
};
namespace lists {
inline constexpr CardList options{"options", false};  // LDOPT, OPTIONS
inline constexpr CardList sections{"sections"};
inline constexpr CardList groups{"groups"};
inline constexpr CardList members{"members"};
inline constexpr CardList joints{"joints"};
inline constexpr CardList plateGroups{"plate groups"};
inline constexpr CardList plates{"plates"};
inline constexpr CardList loads{"loads"};  // LOAD, DEAD, CURR, WAVE, WIND
inline constexpr CardList combinations{"combinations"};
inline constexpr CardList groupOverrides{"group overrides"};  // with LOADCN and WAVE cards
inline constexpr CardList marineGrowth{"marine growth"};
inline constexpr CardList memberOverrides{"member overrides"};  // likewise
inline constexpr CardList dragInertia{"drag and inertia"};
inline constexpr CardList stressModifiers{"stress modifiers"};
inline constexpr CardList nonStructural{"non-structural", false};  // DUMMY, KEEP, DELETE
inline constexpr CardList windShields{"wind shields", false};
inline constexpr CardList areas{"areas"};
inline constexpr CardList leftOut{"left out", false};  // known, and never converted
}  // namespace lists

// The log and the check file of a StruCAD*3D run are one file.
enum class Output {
  model,
  log,
  material,
  memberList,
  waveLoad,
  combinations,  // the script, or the combination file of a StruCAD*3D run
  check,
  nameMap,
  windMap,
  count
};

// Lines for a unit. Without a unit they stay here, where tests read them.
struct OutputLines {
  int unit = 0;
  std::vector<std::string> kept;
};

// What one conversion was asked for, its cards and the files that it writes.
struct ConversionRun {
  // Given with the command.
  int superelement = 1;
  std::string femPrefix;

  // Settings of the run. Those of a StruCAD*3D run differ: its driver sets them.
  int MAXENT = mostEntities;
  int LCOMBMODE = 2;         // 1: combinations also become load cases of the model
  std::string ANALYSISNAME;  // between the parentheses of the script's LoadCombination()
  int CONCEPTOPT = 0;        // 1: segmented members become concepts
  float MINMEMBLEN = 10;     // mm; shorter members are dropped; also the wishbone length limit
  int PILEHDOPT = 0;         // 1: PILEHD joints are no supports
  int WISHBONEOPT = 0;       // 1, 2: wishbones become springs
  std::string WISHBONEMASK = "W.B";
  int PLATESETOPT = 0;     // 2: sets of the plate types
  int RELTABLES = 1;       // 1: joints are named, and listed in the check file
  bool REPORTFLAG = true;  // relation tables in the check file; false in a StruCAD*3D run
  std::string NAMEPREFIX;  // in front of the script's names
  int CONCEPTWOPT = 0;     // not 0: concepts are named after their joints
  int MULTIDEPTH = 0;      // not 0: several water depths
  int WAVECASEREF = 1;     // 1: the script refers to wave-load cases

  // Found in the deck.
  int NLCEST = 0, NLDEST = 0;  // load cases, and loads of one, at most
  bool JOINTALNUM = false;     // a joint name is no plain whole number: nodes count by position
  bool ALLDRY = true;          // no joint lies at or below mudline + water depth
  int NWARN = 0;               // warnings while reading
  LossSum leftOut;             // things of the deck that the model does not have

  std::vector<std::string> deck;  // all lines, read once
  int inputUnit = 0;              // it had the deck, and is free now; 0: none
  std::map<std::string_view, std::vector<std::string>> sorted;  // by the names of the lists
  std::vector<std::string>& cards(const CardList& list) { return sorted[list.name]; }

  std::array<OutputLines, static_cast<int>(Output::count)> files;
  OutputLines& output(Output file) {
    return files[static_cast<int>(checkIsLog && file == Output::check ? Output::log : file)];
  }
  bool isStrucad = false;   // the deck is one of StruCAD*3D
  bool checkIsLog = false;  // in a StruCAD*3D run
  int writeStatus = 0;      // I/O status of the first line that could not be written
};
extern ConversionRun CONVERSIONRUN;

// Reads all lines of the open unit (tabs to every eighth column, no carriage returns); answers an
// I/O status: a deck that can't be read to its end is not converted.
[[nodiscard]] int readDeck(int unit, std::vector<std::string>& lines);

// Names in a file what the deck asks for and the model does not have, and counts it.
void nameLeftOut(Output file, std::initializer_list<std::string_view> lines, int things = 1);

// Adds a line to an output file. No writer looks at the outcome: the driver tests writeStatus, and
// tells the user, before it says that the conversion has finished.
void put(Output file, std::string_view line);
void putRemark(Output file, std::string_view text);  // with one blank in front
// Lines by a format description (editRecords): put(Output::waveLoad, "(5X,F10.0)", {height}).
void put(Output file, std::string_view format, std::initializer_list<EditItem> items);

}  // namespace quandel::deck
