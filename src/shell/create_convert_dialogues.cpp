/*
 * Asks the user for what CREATE and CONVERT need and hands the answers to the routines that do the
 * work. CREATE picks a row of its own table and runs it through carryOut. CONVERT asks a fixed
 * chain of questions, then calls one of two converters. Answers are kept in SESSION, where CONVERT
 * finds them as defaults the next time. Both cut a positive status to 0, so a caller sees 0 or a
 * negative number.
 */
#include "shell/create_convert_dialogues.h"
#include "workspace/program_banner.h"

#include <algorithm>
#include <numeric>

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "cmdinput/token_reader.h"
#include "cmdinput/value_readers.h"
#include "converters/deck/conversion_entries.h"
#include "foundation/messages/message_library.h"
#include "operations/create/create_commands.h"
#include "shell/command_loop.h"
#include "shell/command_table.h"
#include "workspace/working_file.h"

namespace quandel {

namespace {

int refuseDatabase(std::string_view kind) {
  say(asError,
      {"ERROR: It is no longer possible to create a{} database.",
       "       A previous version of QUANDEL must be used."},
      kind);
  return -1;
}
int refuseKaldrin() { return refuseDatabase("KALDRIN"); }
int refuseTormaline() { return refuseDatabase("TORMALINE"); }
// One routine serves two rows of the table, and the set of responses tells them apart. The
// wrappers are needed because Command::run takes no arguments.
int createTorf() { return CRTORF(torfResponses, SESSION.writePrefix); }
int createHydrodynamic() { return CRTORF(hydrodynamicResponses, SESSION.writePrefix); }
int createSeries() { return CRSERI(SESSION.writePrefix); }

// What CREATE offers, as the table of the main commands has theirs.
constexpr Command creations[] = {
    {"KALDRIN-DATABASE", refuseKaldrin},
    {"TORMALINE-DATABASE", refuseTormaline},
    {"RESULT-COMBINATION", RESCMB, changesModel | keepsItems,
     "Result-Combinations cannot be defined."},
    {"TORF-INTERFACE", createTorf, writesFiles},
    {"SERIES", createSeries, writesFiles | keepsItems},
    {"HYDRODYNAMIC-INTERFACE", createHydrodynamic, writesFiles},
};

// Counted from 1 like the answers of askAlternative, so the order must stay that of the words
// below: STRUCAD-TO-FEM is answer 2.
enum Conversion { sacsToFem = 1, strucadToFem };
const Words conversions = {"SACS-TO-FEM", "STRUCAD-TO-FEM"};
// The place in the list, from 1, is what the converter is given: FEET is 3, and so is KIP among
// the forces. Another order would change the meaning of stored answers.
const Words lengthUnits = {"MILLIMETER", "METER", "FEET", "INCH"};
const Words forceUnits = {"NEWTON", "KILONEWTON", "KIP"};

// The answer is the next default.
bool askChoice(int& answer, std::string_view prompt, const Words& choices) {
  return askAlternative(answer, answer, prompt, choices);
}
bool askPrefix(std::string& answer, std::string_view prompt) {
  return askFilePrefix(answer, answer, prompt);
}

// Asks again for a deck that is not there. In a command file or pipe the other answers follow: they
// are read, too, and the conversion fails.
bool askDeck(bool fromSacs, bool& isThere) {
  std::string name;
  while (
      askFileName(name, SESSION.converterFile, fromSacs ? "SACS FILE NAME" : "STRUCAD FILE NAME")) {
    // True as a result means that the questions go on, not that the deck was found; isThere tells
    // that.
    isThere = fromSacs ? deck::hasSacsDeck(name) : deck::hasStrucadDeck(name);
    // Stored once the deck is found, so a mistyped name does not become the next default.
    if (isThere) SESSION.converterFile = name;
    if (isThere || answersAreFixed()) return true;
    NEWTRY(1);
  }
  return false;
}

bool askSuperelement(int& number) {
  return askInteger(number, 1, "SUPERELEMENT NUMBER", {1, 100000},
                    {"Value must be in the range 1 - 100000", asError});
}

}  // namespace

int createDialogue() {
  Words words;
  // The words keep the order of the table, so answer n belongs to creations[n - 1].
  for (const Command& creation : creations) words.emplace_back(creation.word);
  if (!askAlternative(SESSION.lastCreate, noDefault, "CREATE", words)) return 0;
  return std::min(carryOut(creations[SESSION.lastCreate - 1]), 0);
}

int convertDialogue() {
  if (!askChoice(SESSION.lastConvert, "CONVERT", conversions)) return 0;
  const bool fromSacs = SESSION.lastConvert == sacsToFem;
  int superelement = 1;
  bool isThere = false;
  // The first question that the user ends stops the chain. Answers given before it are already in
  // SESSION and stay there.
  const bool settled = askDeck(fromSacs, isThere) &&
                       askChoice(SESSION.lastLengthUnit, "OUTPUT UNIT LENGTH", lengthUnits) &&
                       askChoice(SESSION.lastForceUnit, "OUTPUT UNIT FORCE", forceUnits) &&
                       askPrefix(SESSION.converterPrefix, "FEM FILE PREFIX") &&
                       askSuperelement(superelement);
  if (!settled) return 0;
  // Looked at after the last question, so that fixed input has been read to its end before the
  // command fails.
  if (!isThere) {
    noteRefusal();
    deck::tellEarlierModel(SESSION.converterPrefix, superelement);
    return -1;
  }

  std::array<int, 27> units{};
  // Fills in the 27 numbers 40 to 66.
  std::iota(units.begin(), units.end(), 40);
  const auto convert = fromSacs ? deck::CONVSACS : deck::CONVS3D;
  const int status = convert(SESSION.converterFile, SESSION.converterPrefix, superelement,
                             SESSION.lastLengthUnit, SESSION.lastForceUnit, units, programBanner());
  return std::min(status, 0);
}

}  // namespace quandel
