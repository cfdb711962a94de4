#include "shell/command_loop.h"

#include <array>
#include <charconv>
#include <memory>
#include <utility>

#include "cmdinput/choices.h"
#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/token_reader.h"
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
#include "operations/copy/copy_settings.h"
#include "operations/copy/run_loads.h"
#include "operations/known_cases.h"
#include "operations/transform/transform_command.h"
#include "platform/io_status.h"
#include "shell/command_report.h"
#include "shell/command_table.h"
#include "shell/left_answers.h"
#include "shell/output_lines.h"
#include "shell/run_files.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"
#include "workspace/working_file.h"

namespace quandel {

SessionState SESSION;

namespace {

constexpr int forcedExit = -1, ended = 0;  // in place of a command's number

bool is(unsigned nature) { return (SESSION.nature & nature) == nature; }

// Broken off before it is saved, all that the running command did is undone.
bool isUndoneAsAWhole() { return (is(changesModel) || is(bringsModel)) && !is(keepsItems); }

// True when the command may go on; else the reason is told.
bool mayRun(const Command& command) {
  const auto has = [&](unsigned nature) { return (command.nature & nature) == nature; };
  if (has(needsModel) && !WORKINGFILE.hasData) {
    say(asError, command.withoutModel);
    return false;
  }
  if (has(changesModel) &&
      !mayChangeWorkingFile(command.whenProtected.empty()
                                ? std::string(command.word) + " command cannot be used."
                                : command.whenProtected))
    return false;
  // What is still in memory would be the old state.
  if (has(readsModel) && wasChangedByOthers(workingFile.unit)) return false;
  const bool usesModel = has(changesModel) || (has(writesFiles) && is(needsModel));
  return !usesModel || hasWantedModel();
}

// What later commands go by: it is as before a command that is undone.
class Remembered {
 public:
  void restore() const {
    TRANSFORMSETTINGS = transform_;
    COPYSETTINGS = copy_;
    RUNLOADS = loads_;
    WORKINGMODEL = model_;
    KNOWNCASES = {};
  }
  bool isSameModel() const { return WORKINGMODEL == model_; }
  // Whether a failed command has left it so.
  bool isKept() const { return isSameModel() && TRANSFORMSETTINGS == transform_; }

 private:
  int model_ = WORKINGMODEL;
  TransformSettings transform_ = TRANSFORMSETTINGS;
  CopySettings copy_ = COPYSETTINGS;
  std::shared_ptr<RunLoadsOfFiles> loads_ = RUNLOADS;
};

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

void noteModel(bool hasCome) {
  if (!hasCome) return missModel(is(opensFile));
  WORKINGFILE.isWrongModel = false;
  WORKINGFILE.hasModel = WORKINGFILE.hasData;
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
  tellUnreadParts();
  endJournalledCommand(CommandEnd::Done);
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

// What becomes of a command that is over. Ctrl-C undoes it until it is saved, or has its files.
void settleCommand(int command, int status, const Remembered& before) {
  if (!isUndoneAsAWhole()) keepCommand();
  // One that was abandoned is over, too: the next one is read.
  const bool isEnded = TRMNAT(), hasFailed = isEnded || status != 0;
  if (command > ended)
    QINSTATE.answersMayFollow = (hasFailed || QINSTATE.answersMayFollow) && commandIsUnattended() &&
                                !commandIsGivenUp() && QINSTATE.stoppedFiles.empty();
  refuseRest(mainMenu(), !hasFailed && command != ended, is(takesAll));
  if (is(endsRun)) refuseCommandsBehindExit();
  const bool isBrokenOff = commandIsBrokenOff() && isUndoneAsAWhole();
  if (isBrokenOff) giveUpCommand();
  const int model = WORKINGMODEL;
  const bool hasFiles = FILESOFRUN.namesGiven != QINSTATE.namesBefore, isAsBefore = !saveCommand(),
             isUndone = isBrokenOff || RUNOUTCOME.isUndone;
  // Another program may have left another state.
  if (isUndone && WORKINGMODEL == model) before.restore();
  noteWork(is(changesModel) && !isAsBefore, is(writesFiles | needsModel) && hasFiles);
  const bool mayLeaveNothing = (is(changesModel) || (is(bringsModel) && isEnded)) && isAsBefore,
             hasLeftNothing = is(writesFiles) ? !hasFiles : mayLeaveNothing && before.isKept();
  if (hasFailed && hasLeftNothing) noteNothingDone();
  // Files come behind the last answer, whatever they lack.
  const bool isComplete = !hasFailed || (hasFiles && !isEnded);
  const bool hasReadNothing = is(bringsModel) && QINSTATE.leftNoTrace;
  endJournalledCommand(isUndone || hasReadNothing ? CommandEnd::Undone
                       : isComplete               ? CommandEnd::Done
                                                  : CommandEnd::Failed);
  if (is(bringsModel) && !is(addsTable))
    noteModel(!hasFailed && !isUndone && !before.isSameModel());
  // In a pipe the next command may have been taken for its last answers.
  const std::vector<std::string>& lines = QINSTATE.commandLines;
  if (hasFailed && QINSTATE.leftEarly && lines.size() > 1 && !userAnswers(QINSTATE.TRMUNI))
    guardModel(lines.back(), true);
  if (!is(endsRun)) stopBehindCommand();
  reportStorageFailure();
  tellRepeatedMessages();
}

}  // namespace

int nextCommand() {
  JNLON();
  passOverAnswers();
  int command = ended;
  NXTCOM(command, "#", mainMenu());
  const std::vector<std::string>& lines = QINSTATE.commandLines;
  if (command == ended && QINSTATE.leftEarly && !lines.empty() && !userAnswers(QINSTATE.TRMUNI))
    guardModel(lines.back());
  return commandIsEnded() ? ended : command;
}

int carryOut(const Command& command) {
  SESSION.nature |= command.nature;
  if (command.word != "READ") tellUnreadParts();
  if (!mayRun(command)) return -1;
  std::string& name = RUNNINGOUTPUT.command;
  name += (name.empty() ? "" : " ") + std::string(command.word);
  RUNNINGOUTPUT.source = sourceOfModel();
  RUNOUTCOME.isOneWhole = !is(keepsItems);
  return command.run();
}

int runCommand(int command) {
  SESSION.nature = 0;
  RUNNINGOUTPUT = {};
  const int status = command > ended ? carryOut(mainCommands()[command - 1]) : 0;
  discardUnfinishedFiles();
  RUNOUTCOME.isOneWhole = false;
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

  for (int command = ended; command != forcedExit && !is(endsRun);) {
    command = nextCommand();
    const bool hadNamedFile = WORKINGFILE.mode != scratchFile;
    const Remembered before;
    const int status = runCommand(command);
    settleCommand(command, status, before);
    // Run again, the journal may find a file that could not be opened now.
    const bool isAskedFor = is(bringsModel) && status == 0;
    if (hadNamedFile && WORKINGFILE.mode == scratchFile && !isAskedFor) noteScratchFile();
    endCommand();
  }
  endSession();
}

}  // namespace quandel
