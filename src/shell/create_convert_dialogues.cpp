#include "shell/create_convert_dialogues.h"
#include "workspace/program_banner.h"

#include <algorithm>
#include <numeric>

#include "cmdinput/choices.h"
#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "cmdinput/token_reader.h"
#include "cmdinput/value_readers.h"
#include "converters/deck/conversion_entries.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/replaced_files.h"
#include "operations/create/create_commands.h"
#include "shell/command_loop.h"
#include "shell/program_entry.h"
#include "shell/program_top.h"
#include "workspace/working_file.h"

namespace quandel {

namespace {

enum Creation { kaldrin = 1, tormaline, resultCombination, torfInterface, series, hydrodynamic };
const Words creations = {
    "KALDRIN-DATABASE", "TORMALINE-DATABASE",    "RESULT-COMBINATION", "TORF-INTERFACE",
    "SERIES",           "HYDRODYNAMIC-INTERFACE"};

enum Conversion { sacsToFem = 1, strucadToFem };
const Words conversions = {"SACS-TO-FEM", "STRUCAD-TO-FEM"};
const Words lengthUnits = {"MILLIMETER", "METER", "FEET", "INCH"};
const Words forceUnits = {"NEWTON", "KILONEWTON", "KIP"};

bool mayWriteFile() {
  if (!hasWantedModel()) return false;
  describeOutputs();
  return true;
}

int create(int choice) {
  switch (choice) {
    case kaldrin:
    case tormaline:
      say(asError,
          {"ERROR: It is no longer possible to create a{} database.",
           "       A previous version of QUANDEL must be used."},
          choice == kaldrin ? "KALDRIN" : "TORMALINE");
      return -1;
    case resultCombination:
      return mayChangeWorkingFile("Result-Combinations cannot be defined.") ? RESCMB() : -1;
    case torfInterface:
      return mayWriteFile() ? CRTORF(torfResponses, SESSION.writePrefix) : -1;
    case series:
      return mayWriteFile() ? CRSERI(SESSION.writePrefix) : -1;
    default:
      return mayWriteFile() ? CRTORF(hydrodynamicResponses, SESSION.writePrefix) : -1;
  }
}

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
    isThere = fromSacs ? deck::hasSacsDeck(name) : deck::hasStrucadDeck(name);
    if (isThere) SESSION.converterFile = name;
    if (isThere || !CMDINT() || !mayAnswerAgain(QINSTATE.TRMUNI)) return true;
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
  if (!askAlternative(SESSION.lastCreate, noDefault, "CREATE", creations)) return 0;
  RUNNINGOUTPUT.command += " " + creations[SESSION.lastCreate - 1];
  return std::min(create(SESSION.lastCreate), 0);
}

int convertDialogue() {
  if (!askChoice(SESSION.lastConvert, "CONVERT", conversions)) return 0;
  const bool fromSacs = SESSION.lastConvert == sacsToFem;
  int superelement = 1;
  bool isThere = false;
  const bool settled = askDeck(fromSacs, isThere) &&
                       askChoice(SESSION.lastLengthUnit, "OUTPUT UNIT LENGTH", lengthUnits) &&
                       askChoice(SESSION.lastForceUnit, "OUTPUT UNIT FORCE", forceUnits) &&
                       askPrefix(SESSION.converterPrefix, "FEM FILE PREFIX") &&
                       askSuperelement(superelement);
  if (!settled) return 0;
  if (!isThere) {
    deck::tellEarlierModel(SESSION.converterPrefix, superelement);
    return -1;
  }

  std::array<int, 27> units{};
  std::iota(units.begin(), units.end(), 40);
  const auto convert = fromSacs ? deck::CONVSACS : deck::CONVS3D;
  const int status = convert(SESSION.converterFile, SESSION.converterPrefix, superelement,
                             SESSION.lastLengthUnit, SESSION.lastForceUnit, units, programBanner());
  return std::min(status, 0);
}

}  // namespace quandel
