#include "shell/command_loop.h"

#include <array>
#include <charconv>
#include <utility>

#include "cmdinput/choices.h"
#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/questions.h"
#include "converters/ansys/read/read_driver.h"
#include "converters/ansys/shared_state.h"
#include "converters/ansys/write/write_dialogue.h"
#include "converters/neutral/intergraph/section_library.h"
#include "converters/neutral/neutral_read.h"
#include "converters/neutral/neutral_write.h"
#include "database/results/file_findings.h"
#include "database/results/result_status.h"
#include "database/results/scratch_slots.h"
#include "database/results/work_store.h"
#include "database/storage/file_saving.h"
#include "database/storage/storage_parameters.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/journal_files.h"
#include "foundation/utility/replaced_files.h"
#include "kiftool/told_findings.h"
#include "operations/copy/copy_command.h"
#include "operations/transform/transform_command.h"
#include "platform/file_names.h"
#include "platform/io_status.h"
#include "platform/record_files.h"
#include "shell/command_report.h"
#include "shell/create_convert_dialogues.h"
#include "shell/files/exact_model.h"
#include "shell/files/merge_files.h"
#include "shell/files/read_files.h"
#include "shell/files/write_files.h"
#include "shell/output_lines.h"
#include "shell/program_entry.h"
#include "shell/run_files.h"
#include "shell/set/print_command.h"
#include "shell/set/set_command.h"
#include "shell/text_windows.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"
#include "workspace/working_file.h"
#include "workspace/write_dialogue.h"

namespace quandel {

SessionState SESSION;

namespace {

enum Command {
  forcedExit = -1,
  ended = 0,  // by the user, before the command was complete
  copyResults,
  change,
  create,
  convert,
  merge,
  openFile,
  print,
  read,
  set,
  write,
  transform,
  commandsFromFile,
  exitProgram
};
const Words mainMenu = {"COPY", "CHANGE", "CREATE", "CONVERT",   "MERGE", "OPEN", "PRINT",
                        "READ", "SET",    "WRITE",  "TRANSFORM", "#",     "EXIT"};

int refuse(std::initializer_list<std::string_view> reason) {
  say(asError, reason);
  return -1;
}

// True when the command may go on; else the reason is told.
bool hasData() {
  return WORKINGFILE.hasData || refuse({"ERROR: No input data read, use READ command."}) == 0;
}

// --- READ and WRITE -------------------------------------------------------------------------

struct TransferUnits {
  int read = 0, write = 0;
};
TransferUnits transferUnits() {
  TransferUnits units;
  std::array<int, 2> unused{};
  KIFUNT(units.read, units.write, unused);
  return units;
}

// What the converters of neutral files and ANSYS input are given beside their own file.
struct ConverterRun {
  int libraryUnit = WORKSTATE.sectionLibraryUnit;
  std::string libraryStatus = "NONE";
  ConverterSettings settings{};

  // The questions that only INTERGRAPH has. False after an abort or a failure.
  bool settle(const std::string& model, int& status) {
    status = PAINOP(libraryUnit, SESSION.converterPrefix, SESSION.converterFile, libraryStatus,
                    settings, model);
    return !TRMNAT() && status == 0;
  }
  void useAnsysUnit() const {
    int unit = 0;
    ANSUNT(unit);
    ANSETU(unit);
  }
};

// After questions that came to nothing: the file that READ or WRITE had opened is closed. An empty
// new one does not take the place of an older one.
int giveUp(int unit, int status) {
  discardFile(unit);
  return status;
}

// Takes over what READ has opened; answers 0 when the working file holds the data now.
int readByKind(int kind) {
  const int unit = transferUnits().read;
  ConverterRun run;
  int status = 0;
  switch (kind) {
    case kinDirectAccess:
      return 0;  // the file is the working file
    case resFormatted:
    case resUnformatted:
      return TRANSL();
    case fastrudl:
      return refuse({"READ FASTRUDL UNAVAILABLE"});
    case patran:
      return NEUBMN(1, unit, run.libraryUnit, run.settings);
    case intergraph:
      return run.settle(fullFileName(SESSION.mainPrefix, REMEMBEREDNAMES.read[kind], ""), status)
                 ? NEUBMN(2, unit, run.libraryUnit, run.settings)
                 : giveUp(unit, -1);
    case stepFormatted:
      return refuse({"READ STEP UNAVAILABLE"});
    case timeseriesTable:
      return MOVESW(unit);
    case ansys:
      run.useAnsysUnit();
      return RELVMN(unit, run.libraryUnit, run.settings);
    default:
      return KIFREA(kind, SESSION.mainPrefix);
  }
}

int writeByKind(int kind) {
  const int unit = transferUnits().write, terminal = WORKSTATE.terminalOutput;
  ConverterRun run;
  int status = 0;
  switch (kind) {
    case resFormatted:
    case resUnformatted:
    case timeseriesTable:
      return 0;
    case femFormatted:
      return SELONE(unit);
    case fastrudl:
      return refuse({"WRITE FASTRUDL UNAVAILABLE"});
    case patran:
      return QDWRPI(1, unit, terminal, run.libraryUnit, SESSION.converterFile, run.libraryStatus,
                    run.settings);
    case intergraph:
      if (!run.settle(fullFileName(SESSION.writePrefix, REMEMBEREDNAMES.write[kind], ""), status))
        return giveUp(unit, status);
      return QDWRPI(2, unit, terminal, run.libraryUnit, SESSION.converterFile, run.libraryStatus,
                    run.settings);
    case stepFormatted:
      return refuse({"WRITE STEP UNAVAILABLE"});
    case ansys:
      run.useAnsysUnit();
      return QDWRAN(unit, terminal, run.libraryUnit, SESSION.converterFile, run.libraryStatus,
                    run.settings);
    default:
      return KIFWRI(kind, SESSION.writePrefix);
  }
}

// Interface Files tell of each superelement what it lost.
bool isForeignModel(int kind) { return kind == patran || kind == intergraph || kind == ansys; }

// Time series are added to the model that is there.
bool replacesModel(int kind) { return kind != kinDirectAccess && kind != timeseriesTable; }

std::string nameOfFile(int kind, std::string_view prefix, const NamesByKind& names) {
  return fullFileName(prefix, names[kind], fileKind(kind).extension);
}

int readCommand() {
  const int cases = WORKINGFILE.hasData ? storedResultCases() : -1;
  const int model = WORKINGMODEL;
  int status = KIFOPR(SESSION.fileType, SESSION.mainPrefix);
  if (status != 0 && model == WORKINGMODEL) noteNothingDone();
  // When no file was opened, the model that was read before stays.
  if (status != 0 && !TRMNAT() && !workingFileHasResults()) WORKINGFILE.hasData = false;
  if (TRMNAT() || status != 0) return status;
  ExactModel exact;
  status = readByKind(SESSION.fileType);
  if (status == readEnded || TRMNAT()) return 0;  // the model that was read before stays
  if (status == 0 && isForeignModel(SESSION.fileType))
    exact.tellLostElements(nameOfFile(SESSION.fileType, SESSION.mainPrefix, REMEMBEREDNAMES.read));
  if (status == 0 && replacesModel(SESSION.fileType)) {
    noteReplacedModel(cases);
    WORKINGFILE.modelFile =
        absolutePath(nameOfFile(SESSION.fileType, SESSION.mainPrefix, REMEMBEREDNAMES.read));
  }
  WORKINGFILE.hasData = status == 0 || workingFileHasResults();
  ++WORKINGMODEL;
  if (status == 0) WORKINGFILE.isWrongModel = false;
  return status;
}

int writeCommand() {
  describeOutputs();
  const int& kind = SESSION.writeFileType;
  int status = KIFOPW(SESSION.writeFileType, SESSION.writePrefix);
  if (status != 0) noteNothingDone();
  if (status != 0 || TRMNAT()) return status;
  status = writeByKind(kind);
  const bool keepsPrecision = isInterfaceFile(kind) && kind != femFormatted;
  if (status == 0 && !TRMNAT() && !keepsPrecision) {
    ExactModel exact;
    exact.takeStoredNodes();
    exact.tellLostElements(nameOfFile(kind, SESSION.writePrefix, REMEMBEREDNAMES.write));
  }
  return status;
}

// --- the other commands ---------------------------------------------------------------------

int copyCommand() {
  const int status = COPMEN(SESSION.COPYSRC);
  if (status == 0) WORKINGFILE.hasData = true;
  return status;
}

int mergeCommand() {
  if (!WORKINGFILE.hasData) return refuse({"ERROR: USE READ-COMMAND FOR FIRST FILE."});
  if (!mayChangeWorkingFile("MERGE command cannot be used.")) return -1;
  SESSION.fileType = kiuUnformatted;
  const int status = MERGSQ(SESSION.fileType, SESSION.mainPrefix);
  if (!TRMNAT() && status == 0) WRTLOG();
  return status;
}

int openCommand() {
  SESSION.fileType = kinDirectAccess;
  const int status = KINOPN(SESSION.fileType, SESSION.mainPrefix);
  if (status != 0) noteNothingDone();
  if (status == 0 && !TRMNAT()) WORKINGFILE.isWrongModel = false;
  return status;
}

int printCommand() {
  JNLOFF();
  beginPrintText();
  const int status = MPRINT();
  endPrintText();
  WRTLOG();
  JNLON();
  return status;
}

// "#": the next commands come from the file that SET COMMAND-INPUT-FILE has opened.
int takeCommandsFromFile() {
  constexpr int allOfThem = 99999;
  if (!SESSION.commandFileOpen || !unitIsOpen(SESSION.commandInputUnit)) {
    return refuse({"NO COMMAND-FILE OPEN,", "USE: 'SET COMMAND-INPUT-FILE <PREFIX> <NAME>'"});
  }
  JNLOFF();
  NumberOrWord answer;
  if (!askNumberOrWord(answer, {0, 1}, "NUMBER OF COMMANDS", {"ALL"})) return 0;
  const int count = answer.word == 0 ? answer.number : allOfThem;
  if (count == allOfThem && readsOwnJournal(SESSION.commandInputUnit)) {
    return refuse({"THE COMMAND-FILE IS THE JOURNAL OF THIS RUN, WHICH HAS NO END.",
                   "GIVE THE NUMBER OF COMMANDS TO BE REPEATED."});
  }
  WRTLOG();
  JNLON();
  SETCIF(SESSION.commandInputUnit, count);
  return 0;
}

// Whether another program has saved a newer state of a file that the command reads; what is still
// in memory would be the old one. The user is told.
bool readsOldState(int command) {
  if (command == copyResults) return SESSION.COPYSRC != 0 && wasChangedByOthers(SESSION.COPYSRC);
  return (command == create || command == print || command == write) &&
         wasChangedByOthers(workingFile.unit);
}

int startCommand(int command) {
  if (readsOldState(command)) return -1;
  RUNNINGOUTPUT = {.isUnattended = commandIsUnattended()};
  if (command > ended) RUNNINGOUTPUT.command = mainMenu[command - 1];
  switch (command) {
    case copyResults:
      return mayChangeWorkingFile("COPY command cannot be used.") ? copyCommand() : -1;
    case change:
      return hasData() && mayChangeWorkingFile("CHANGE command cannot be used.") ? CHGMEN() : -1;
    case create:
      return hasData() ? createDialogue() : -1;
    case convert:
      return convertDialogue();
    case merge:
      return mergeCommand();
    case openFile:
      return openCommand();
    case print:
      return printCommand();
    case read:
      return readCommand();
    case set:
      SPRSET(SESSION.selectionSlot, SESSION.commandFileOpen, SESSION.COPYSRC,
             SESSION.commandInputUnit);
      return 0;
    case write:
      return hasData() && hasWantedModel() ? writeCommand() : -1;
    case transform:
      return TRMAIN();
    case commandsFromFile:
      return takeCommandsFromFile();
    default:
      return 0;
  }
}

bool changesWorkingFileAlone(int command) {
  return command == copyResults || command == merge || command == transform || command == change ||
         command == read;
}

// A failed transfer makes every later one of the data base return at once: the user is told, and
// the next command starts afresh.
void reportStorageFailure() {
  if (!storageFailed()) return;
  say(asError,
      {"ERROR: THE DATA BASE COULD NOT BE READ OR WRITTEN, ERROR FLAG = $$$$$$$",
       "       The last command may not have stored all its data."},
      DHSPAR.IERR);
  clearStorageError();
  noteFailure();
}

void endCommand() {
  if (std::exchange(QINSTATE.leftEarly, false)) noteFailure();
  endCommandReport();
}

// --- start and end --------------------------------------------------------------------------

void beginSession() {
  SESSION = {};
  WORKINGFILE = {};
  if (ASCR73("KIFMEN", "SELECTED RESULTCASES", SESSION.selectionSlot) != 0) MSGSYSERR("KIFMEN");
  constexpr std::array<std::int32_t, 1> allResultCases = {-1};
  int position = 1;
  NCDW73(SESSION.selectionSlot, position, 1, std::span(allResultCases));
  CMPNMS();
  GETPFX(SESSION.mainPrefix);
  SESSION.writePrefix = SESSION.converterPrefix = SESSION.mainPrefix;
}

// The runs of a journal are run again as one: the next one begins with the usual tolerances.
void leaveUsualTolerances() {
  const WorkState usual;
  if (!QINSTATE.JNLOPN || (WORKSTATE.absoluteTolerance == usual.absoluteTolerance &&
                           WORKSTATE.relativeTolerance == usual.relativeTolerance))
    return;
  std::string command = " SET COPY TOLERANCE";
  for (const float tolerance : {usual.absoluteTolerance, usual.relativeTolerance}) {
    std::array<char, 40> digits;
    command.append(" ").append(digits.begin(),
                               std::to_chars(digits.begin(), digits.end(), tolerance).ptr);
  }
  writeToJournal(command + " END");
}

void endSession() {
  JNLOFF();
  WRTLOG();
  leaveUsualTolerances();
  tellRunLoads();
  (void)RSCR73(-1);  // releasing all work arrays cannot fail
  if (!saveDataBase()) {
    say(asError, "ERROR WHEN SAVING MODEL FILE");
    noteFailure();
  }
  if (SESSION.journalOpen) {
    NOJNLF();
    if (CLSJOU(WORKSTATE.journalUnit, true) != ioSuccess) {
      say(asError, "ERROR WHEN CLOSING JOURNAL FILE");
      noteFailure();
    }
  }
  tellWrittenOver();
  endCommand();
  endRunReport();
}

}  // namespace

int nextCommand() {
  JNLON();
  int command = ended;
  NXTCOM(command, "#", mainMenu);
  return TRMNAT() ? ended : command;
}

int runCommand(int command) {
  const int status = startCommand(command);
  discardUnfinishedFiles();
  const bool bringsNoModel = command == read       ? status != 0 || TRMNAT()
                             : command == openFile ? status != 0
                                                   : false;
  if (bringsNoModel && commandIsUnattended() && !commandIsGivenUp())
    WORKINGFILE.isWrongModel = WORKINGFILE.hasData;
  tellRoundedNumbers();
  if (status != 0) noteFailedCommand();
  return status;
}

void KIFMEN() {
  beginSession();
  const JournalStart journal = openJournal(SESSION.mainPrefix);
  if (journal == JournalStart::Failed) return endSession();
  SESSION.journalOpen = journal == JournalStart::Opened;
  openCommandFile(SESSION.journalOpen);
  endCommand();

  for (int command = ended; command != exitProgram && command != forcedExit;) {
    command = nextCommand();
    const bool hadNamedFile = WORKINGFILE.mode != scratchFile;
    const int status = runCommand(command);
    // A command that was abandoned is over: the next one is read.
    const bool isEnded = TRMNAT(), isComplete = !isEnded && status == 0 && command != ended;
    refuseRest(mainMenu, isComplete, command == read || command == print);
    if (command == exitProgram) refuseCommandsBehindExit();
    const bool isAsBefore = !saveCommand();
    if (isEnded && isAsBefore && changesWorkingFileAlone(command)) noteNothingDone();
    reportStorageFailure();
    tellRepeatedMessages();
    // CONVERT has asked everything before it can fail.
    if ((isEnded || status != 0) && command != convert) endFailedCommand();
    // Run again, the journal may find a file that could not be opened now.
    const bool isAskedFor = command == openFile && status == 0;
    if (hadNamedFile && WORKINGFILE.mode == scratchFile && !isAskedFor) {
      WRTLOG();
      noteScratchFile();
    }
    endCommand();
  }
  endSession();
}

}  // namespace quandel
