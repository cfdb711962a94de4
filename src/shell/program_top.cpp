/*
 * Runs the main program: AppMain checks the folder, opens the program, registers the libraries'
 * banners, has KIFINI start the rest, hands over to KIFMEN and stops when that returns. KIFINI
 * goes from what reports to what depends on it: messages, command input, data base, scratch
 * arrays, pictures. The units and array numbers come from WORKSTATE, and startPictures leaves two
 * routines in CMDWINSTATE that read a typed line and decide whether the program may end.
 */
#include "shell/program_top.h"

#include <algorithm>
#include <utility>

#include "cmdinput/input_state.h"
#include "converters/ansys/shared_state.h"
#include "converters/deck/conversion_entries.h"
#include "converters/neutral/neutral_write.h"
#include "database/results/scratch_slots.h"
#include "database/storage/start_and_close.h"
#include "database/storage/storage_parameters.h"
#include "foundation/elements/element_types.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "foundation/shell_services.h"
#include "foundation/system/arguments.h"
#include "foundation/system/named_entries.h"
#include "foundation/system/program_runner.h"
#include "foundation/text/text_editing.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/dates_and_identification.h"
#include "foundation/utility/program_identification.h"
#include "foundation/utility/program_start.h"
#include "graphics/picwin/command_dialogue.h"
#include "graphics/picwin/views.h"
#include "graphics/picwin/window_layer.h"
#include "graphics/plov.h"
#include "kiftool/toolkit_start.h"
#include "platform/display.h"
#include "platform/letters.h"
#include "platform/processes.h"
#include "platform/terminal.h"
#include "shell/command_loop.h"
#include "shell/graphics_start.h"
#include "workspace/main_settings.h"
#include "workspace/program_banner.h"
#include "workspace/working_file.h"

namespace quandel {

namespace {

// The banner of every library, by the number in its registered name.
constexpr std::pair<int, BannerRoutine> versionTable[] = {
    {0, PRGBAN},    {1, KIFTOOLID},       {3, NEUBROID},  {5, BANR00},    {6, CMIBAN},
    {7, NUMVEKID},  {8, TYPKATID},        {10, MELDINID}, {11, UTVORKID}, {12, STRVEKID},
    {13, SPAWNRID}, {14, deck::DECKTOID}, {15, RELVOXID},
};

std::string argument(std::string_view name) {
  std::string value;
  (void)GetArgValue(name, value);  // blank when it was not given
  return value;
}

// A path with a drive ("C:\MODELS\RUN") sets the working folder where there are drives. Here such a
// path is relative like any other: the folder stays, and the user is told when the path leads
// nowhere.
void checkDriveFolder() {
  for (const std::string_view name : {"PREFIX", "ARG1"}) {
    const std::string value = argument(name);
    // PREFIX goes first: ARG1 is looked at only when PREFIX is blank, since the first value found
    // ends the search.
    if (isBlank(value)) continue;
    const std::size_t lastSeparator = value.find_last_of("\\/");
    // "C:\MODELS\RUN" has its last separator at index 9, so that "C:\MODELS\" is looked for;
    // "C:RUN" has none and passes unchecked.
    const bool hasDrive = value.size() > 2 && value[1] == ':' && lastSeparator != value.npos;
    if (hasDrive && !mayAccess(value.substr(0, lastSeparator + 1), Access::Exists)) {
      showError("ERROR when setting Directory");
    }
    return;
  }
}

void startDataBase() {
  constexpr std::int64_t setParameter = 1;
  std::int64_t extendedBuffer = 10000000, bufferSize = 4096;  // words
  IDHS00("LENEXT", extendedBuffer, setParameter);
  IDHS00("NWR", bufferSize, setParameter);

  // A copy, so that the 0 put into it leaves WORKSTATE's own pool as it was.
  std::array files = WORKSTATE.unitPool;
  files[2] = 0;
  int workArrays = WORKSTATE.workArrays;
  constexpr int quiet = -1;
  if (KIFTOL(WORKSTATE.terminalOutput, quiet, workArrays, WORKSTATE.workArrayPair, files) != 0) {
    MSGSYSERR("KIFINI");
  }
  say(asText, "    FILE SYSTEM INITIALIZATION COMPLETED.");
  say(asText, " ");
}

// What was typed in the window, with the letters that the names of files have.
int readLineOfWindow(int unit, std::string& line) {
  const int answer = readWindowLine(unit, line);
  // The line is converted whatever the answer was, and the caller gets that answer unchanged.
  line = toUtf8(line);
  return answer;
}

// A click is quickly made in the wrong place, and there is no way back to the scratch file.
bool mayLoseModel() {
  constexpr int yes = 0, no = 1;
  // Nothing is asked when no model would be lost, nor when no display is open to ask on.
  if (WORKINGFILE.mode != scratchFile || !WORKINGFILE.hasData || !displayIsOpen()) return true;
  const Box question{"Exit",
                     "The model is in the scratch working file, which is gone after EXIT.\n"
                     "Enter YES to exit, NO to continue",
                     {"Yes", "No"},
                     no};
  // When the display has gone while the box stood there, nobody can answer any more and the
  // program may end.
  return askBox(question) == yes || !displayIsOpen();
}

void startPictures(const ProgramBanner& program) {
  // A batch run or one driven by commands gets no pictures; the hooks for the command window at
  // the end are left out with them.
  if (trimmed(argument("RUN-MODE")) == "BATCH" || trimmed(argument("INTERFACE")) == "COMMAND") {
    return;
  }
  constexpr int messageUnit = 67;
  constexpr std::array direction = {1.0F, 0.5F, 0.5F};
  constexpr int upAxis = 3;
  // Twelve values are given for 25 places; the other 13 are 0, as are the last 17 of `sizes`.
  constexpr std::array<int, 25> colours = {8, 19, 11, 17, 19, 19, 2, 11, 8, 5, 5, 5};
  constexpr std::array<int, 10> switches = {1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
  constexpr std::array<float, 25> sizes = {4.0F, 7.5F, 20.0F, 10.0F, 4.0F, 10.0F, 0.0F, 4.0F};
  PLOV();
  SETFNU(messageUnit);
  WINRCT(program.name, program.version);
  PICSTA(screenDevice, direction, colours, switches, std::array{upAxis}, sizes);
  NITVEW(std::array{upAxis});
  CMDWINSTATE.readLine = readLineOfWindow;
  CMDWINSTATE.mayEnd = mayLoseModel;
  if (!picturesStarted()) reportNoPictureWindows();
}

}  // namespace

void startMessageLibrary() {
  int starColumns = 3, highestLevel = 2;
  MELDIN(WORKSTATE.terminalOutput, starColumns, highestLevel);
  MSGJNLSET(1, 1);
}

void AppMain() {
  const ProgramBanner program = programBanner();
  checkDriveFolder();
  // " long " becomes LONG here, and a blank or absent HEADER becomes SHORT.
  std::string header = upperCase(trimmed(argument("HEADER")));
  if (header.empty()) header = "SHORT";
  bool started = false;
  PROGST(program.name, program.title, program.version, program.item4, program.item5, program.date,
         header, started);
  if (!started) {
    // The steps below count on a successful opening, and on STOPRG not coming back.
    PROGND(program.name);
    STOPRG(1);
  }
  // The numbers are fixed by the table, with gaps at 2, 4 and 9, unlike REGBAN's running count.
  // REGAPP has already asked for a VERSION_ name when the run came through runProgram; the answer
  // to a repeated name is ignored.
  for (const auto& [number, routine] : versionTable) {
    (void)RegNamedEntry(routine, "VERSION_" + std::to_string(number));
  }
  KIFINI();
  KIFMEN();
  PROGND(program.name);
}

void KIFINI() {
  constexpr int triesForAnAnswer = 3, largestInteger = 2147482624;
  NI3781();
  startMessageLibrary();
  CMIINI(triesForAnAnswer, largestInteger, WORKSTATE.terminalInput, WORKSTATE.terminalOutput);
  INTCLR(4);
  say(asText, "... PLEASE WAIT FOR FILE SYSTEM INITIALIZATION");
  std::string installation, processor, system;
  int adapter = 0;
  bool upperCaseOnly = false;
  SYSIDS(installation, processor, system, adapter, upperCaseOnly);

  // It reports its progress and its failure through the message library, which therefore has to be
  // started above.
  startDataBase();
  for (std::size_t i = 0; i < WORKSTATE.scratchArrays.size(); ++i) {
    (void)ASCR73("KIFINI", "DI-TEMP. FILE " + std::to_string(i + 1), WORKSTATE.scratchArrays[i]);
  }
  ProgramBanner program = programBanner();
  VRPROG("PUT", program.name, program.version, program.date);
  startPictures(program);
}

}  // namespace quandel
