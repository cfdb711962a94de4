#include "shell/command_loop.h"

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "database/results/result_status.h"
#include "database/results/scratch_slots.h"
#include "database/results/work_store.h"
#include "database/storage/storage_parameters.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/journal_files.h"
#include "operations/copy/copy_command.h"
#include "operations/transform/transform_command.h"
#include "platform/io_status.h"
#include "shell/create_convert_dialogues.h"
#include "shell/files/merge_files.h"
#include "shell/files/read_files.h"
#include "shell/files/working_file.h"
#include "shell/files/write_files.h"
#include "shell/main_settings.h"
#include "shell/not_yet_available.h"
#include "shell/output_lines.h"
#include "shell/program_entry.h"
#include "shell/run_files.h"
#include "shell/set/print_command.h"
#include "shell/set/set_command.h"

namespace quandel {

SessionState SESSION;

namespace {

enum Command {
  forcedExit = -1,
  copyResults = 1,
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

constexpr int readOnly = 2;  // working-file mode

// What a command answered: 0 when it did all that was asked.
void noteStatus(int status) {
  if (status != 0) noteFailedCommand();
}

void refuse(std::string_view reason, std::string_view more = {}) {
  MSGPUT(reason);
  if (!more.empty()) MSGPUT(more);
  MSGUSE(2);
  noteFailedCommand();
}

// True when the command may go on; else the reason is told.
bool hasData() {
  if (SESSION.dataRead == 0) refuse("ERROR: No input data read, use READ command.");
  return SESSION.dataRead != 0;
}
bool mayChangeFile(std::string_view command) {
  if (SESSION.workingFileMode != readOnly) return true;
  refuse("ERROR: File is protected against writing.",
         "       " + std::string(command) + " command cannot be used.");
  return false;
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
  bool settle(int& status) {
    status = PAINOP(libraryUnit, SESSION.converterPrefix, SESSION.converterFile, libraryStatus,
                    settings);
    return !TRMNAT() && status == 0;
  }
  void useAnsysUnit() const {
    int unit = 0;
    ANSUNT(unit);
    ANSETU(unit);
  }
};

int unavailable(std::string_view what) {
  refuse(std::string(what) + " UNAVAILABLE");
  return -1;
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
      return unavailable("READ FASTRUDL");
    case patran:
      return NEUBMN(1, unit, run.libraryUnit, run.settings);
    case intergraph:
      return run.settle(status) ? NEUBMN(2, unit, run.libraryUnit, run.settings) : -1;
    case stepFormatted:
      return unavailable("READ STEP");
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
      return unavailable("WRITE FASTRUDL");
    case patran:
      return QDWRPI(1, unit, terminal, run.libraryUnit, SESSION.converterFile, run.libraryStatus,
                    run.settings);
    case intergraph:
      if (!run.settle(status)) return status;
      return QDWRPI(2, unit, terminal, run.libraryUnit, SESSION.converterFile, run.libraryStatus,
                    run.settings);
    case stepFormatted:
      return unavailable("WRITE STEP");
    case ansys:
      run.useAnsysUnit();
      return QDWRAN(unit, terminal, run.libraryUnit, SESSION.converterFile, run.libraryStatus,
                    run.settings);
    default:
      return KIFWRI(kind, SESSION.writePrefix);
  }
}

void readCommand() {
  int status = KIFOPR(SESSION.fileType, SESSION.mainPrefix, SESSION.workingFileMode);
  if (TRMNAT() || status == notAvailable) return noteStatus(status);
  SESSION.dataRead = 0;
  if (status == 0) status = readByKind(SESSION.fileType);
  if (TRMNAT()) return;
  if (status == 0) SESSION.dataRead = 1;
  noteStatus(status);
}

void writeCommand() {
  int status = KIFOPW(SESSION.writeFileType, SESSION.writePrefix);
  if (TRMNAT()) return;
  if (status == 0) status = writeByKind(SESSION.writeFileType);
  noteStatus(status);
}

// --- the other commands ---------------------------------------------------------------------

void copyCommand() {
  const int status = COPMEN(SESSION.COPYSRC, SESSION.COPYREQ);
  if (status == 0) SESSION.dataRead = 1;
  noteStatus(status);
}

void mergeCommand() {
  SESSION.fileType = kiuUnformatted;
  const int status = MERGSQ(SESSION.fileType, SESSION.mainPrefix);
  if (!TRMNAT()) WRTLOG();
  noteStatus(status);
}

void openCommand() {
  SESSION.fileType = kinDirectAccess;
  noteStatus(
      KINOPN(SESSION.fileType, SESSION.mainPrefix, SESSION.dataRead, SESSION.workingFileMode));
}

void printCommand() {
  JNLOFF();
  MPRINT(SESSION.dataRead);
  WRTLOG();
  JNLON();
}

// "#": the next commands come from the file that SET COMMAND-INPUT-FILE has opened.
void takeCommandsFromFile() {
  constexpr int allOfThem = 99999;
  if (!SESSION.commandFileOpen) {
    return refuse("NO COMMAND-FILE OPEN,", "USE: 'SET COMMAND-INPUT-FILE <PREFIX> <NAME>'");
  }
  JNLOFF();
  ALTINT();
  int choice = 1;
  NXTALT(choice, 1, "NUMBER OF COMMANDS", {"ALL"});
  if (TRMNAT()) return;
  const int count = choice == 0 ? ALTGTI() : allOfThem;
  if (count == allOfThem && readsOwnJournal(SESSION.commandInputUnit)) {
    return refuse("THE COMMAND-FILE IS THE JOURNAL OF THIS RUN, WHICH HAS NO END.",
                  "GIVE THE NUMBER OF COMMANDS TO BE REPEATED.");
  }
  WRTLOG();
  JNLON();
  SETCIF(SESSION.commandInputUnit, count);
}

void run(int command) {
  switch (command) {
    case copyResults:
      if (mayChangeFile("COPY")) copyCommand();
      break;
    case change:
      if (hasData() && mayChangeFile("CHANGE")) noteStatus(CHGMEN());
      break;
    case create:
      if (hasData()) createDialogue();
      break;
    case convert:
      if (convertersAreAvailable()) convertDialogue();
      break;
    case merge:
      if (SESSION.dataRead == 0) {
        refuse("ERROR: USE READ-COMMAND FOR FIRST FILE.");
      } else if (mayChangeFile("MERGE")) {
        mergeCommand();
      }
      break;
    case openFile:
      openCommand();
      break;
    case print:
      printCommand();
      break;
    case read:
      readCommand();
      break;
    case set:
      SPRSET(SESSION.selectionSlot, SESSION.commandFileOpen, SESSION.dataRead,
             SESSION.workingFileMode, SESSION.COPYSRC, SESSION.COPYREQ, SESSION.commandInputUnit);
      break;
    case write:
      if (hasData()) writeCommand();
      break;
    case transform:
      noteStatus(TRMAIN(SESSION.selectionSlot, SESSION.dataRead, SESSION.workingFileMode));
      break;
    case commandsFromFile:
      takeCommandsFromFile();
      break;
    default:
      break;
  }
}

// A failed transfer makes every later one of the data base return at once: the user is told, and
// the next command starts afresh.
void reportStorageFailure() {
  if (!storageFailed()) return;
  MSGPUT("ERROR: THE DATA BASE COULD NOT BE READ OR WRITTEN, ERROR FLAG = $$$$$$$");
  MSGSETINT(static_cast<int>(DHSPAR.IERR));
  MSGPUT("       The last command may not have stored all its data.");
  MSGUSE(2);
  clearStorageError();
  SHELLSTATE.exitStatus = 1;
}

// --- start and end --------------------------------------------------------------------------

void beginSession() {
  SESSION = {};
  if (ASCR73("KIFMEN", "SELECTED RESULTCASES", SESSION.selectionSlot) != 0) MSGSYSERR("KIFMEN");
  constexpr std::array<std::int32_t, 1> allResultCases = {-1};
  int position = 1;
  NCDW73(SESSION.selectionSlot, position, 1, std::span(allResultCases));
  CMPNMS();
  GETPFX(SESSION.mainPrefix);
  SESSION.writePrefix = SESSION.converterPrefix = SESSION.mainPrefix;
}

void endSession() {
  JNLOFF();
  WRTLOG();
  (void)RSCR73(-1);  // releasing all work arrays cannot fail
  if (!saveDataBase()) {
    MSGPUT("ERROR WHEN SAVING MODEL FILE");
    MSGUSE(2);
    SHELLSTATE.exitStatus = 1;
  }
  if (SESSION.journalOpen) {
    NOJNLF();
    if (CLSJOU(WORKSTATE.journalUnit, true) != ioSuccess) {
      MSGPUT("ERROR WHEN CLOSING JOURNAL FILE");
      MSGUSE(2);
      SHELLSTATE.exitStatus = 1;
    }
  }
  if (inputWasLeftEarly()) SHELLSTATE.exitStatus = 1;
}

}  // namespace

void KIFMEN() {
  beginSession();
  const JournalStart journal = openJournal(SESSION.mainPrefix);
  if (journal == JournalStart::Failed) return endSession();
  SESSION.journalOpen = journal == JournalStart::Opened;
  openCommandFile(SESSION.journalOpen);

  for (int command = 0; command != exitProgram && command != forcedExit;) {
    JNLON();
    NXTCOM(command, "#", mainMenu);
    if (TRMNAT()) {
      command = 0;
      continue;
    }
    run(command);
    (void)TRMNAT();  // a command that was abandoned is over: the next one is read
    reportStorageFailure();
  }
  endSession();
}

}  // namespace quandel
