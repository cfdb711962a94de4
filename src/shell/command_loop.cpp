#include "shell/command_loop.h"

#include <array>
#include <charconv>
#include <memory>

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
#include "database/storage/md_file_table.h"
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
  return true;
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
  endCommandReport();
  endRunReport();
}

// --- what becomes of a command ----------------------------------------------------------------

// Saves what it has done. What the journal tells of it: Done, also when its files are there and
// lack something; Failed, when it was refused or given up, but what it had finished counts; Undone,
// when nothing of it is left. ISENDED: by "..", or by an answer that was refused.
CommandEnd finishCommand(int status, bool isEnded, const Remembered& before) {
  const bool hasFiles = FILESOFRUN.namesGiven != QINSTATE.namesBefore,
             isBrokenOff = commandIsBrokenOff() && isUndoneAsAWhole();
  if (isBrokenOff) giveUpCommand();
  const int model = WORKINGMODEL;
  const CommandSaving saving = saveCommand(SESSION.brought);
  const bool hasChanges = saving == CommandSaving::Changed;
  noteWork(is(changesModel) && hasChanges, is(writesFiles | needsModel) && hasFiles);
  if (isBrokenOff || saving == CommandSaving::TakenBack) {
    if (WORKINGMODEL == model) before.restore();  // else another program has left another state
    return CommandEnd::Undone;
  }
  if (QINSTATE.leftNoTrace) return CommandEnd::Undone;
  if (status == 0 && !isEnded) return CommandEnd::Done;
  if (hasFiles && !isEnded) return CommandEnd::Done;  // they come behind the last answer
  const bool isForModel = is(changesModel) || (is(bringsModel) && isEnded),
             hasLeftNothing =
                 is(writesFiles) ? !hasFiles : isForModel && !hasChanges && before.isKept();
  return hasLeftNothing ? CommandEnd::Undone : CommandEnd::Failed;
}

// The second word of a line; none for an empty answer.
std::string_view firstAnswer(std::string_view line) {
  line.remove_prefix(firstWord(line).size());
  line.remove_prefix(std::min(line.find_first_not_of(" ,;"), line.size()));
  return line.starts_with('\'') ? "" : firstWord(line);
}

LineKind kindOfLine(std::string_view line) {
  line.remove_prefix(std::min(line.find_first_not_of(" ,"), line.size()));
  const std::string_view word = firstWord(line), answer = firstAnswer(line);
  const int found = word.empty() ? 0 : MATALT(word, mainMenu());
  if (found < 1) return LineKind::NoCommand;
  const std::string_view command = mainCommands()[found - 1].word;
  const auto asksFor = [&](std::string_view item) {
    return !answer.empty() && MATPRT(answer, item);
  };
  if (command == "OPEN" || (command == "SET" && asksFor("PERMANENT-WORKING-FILE")) ||
      (command == "READ" && !asksFor("TIMESERIES-TABLE")))
    return LineKind::BeginsModel;
  const bool runsFile = command == "#" || (command == "SET" && asksFor("COMMAND-INPUT-FILE"));
  return runsFile || word == "EXIT" ? LineKind::RunsAnyway : LineKind::Command;
}

// Whether the command takes the rest of its model with it.
bool isRefusedInFile() { return QINSTATE.isRefused && answersAreFixed() && !commandEndsWithDots(); }

// Whether a command whose answers are missing has taken the next one for them.
bool hasTakenNextCommand() {
  const std::vector<std::string>& lines = QINSTATE.commandLines;
  return isRefusedInFile() && lines.size() > 1 && kindOfLine(lines.back()) != LineKind::NoCommand;
}

// What stands behind the last answer of a command on its line.
void settleRestOfLine(bool isComplete) {
  if (hasTakenNextCommand()) return readLineAgain();
  const std::string rest = restOfLine(isComplete, is(takesAll));
  refuseRest(rest, mainMenu(), isComplete);
  if (kindOfLine(rest) != LineKind::BeginsModel) return;
  noteRefusal();  // the lines that follow count on that model
  QINSTATE.leftOut.mayHaveOpened = true;
}

// The lines that follow count on a model: they go with one that was refused or has not come.
void settleModel(int status, CommandEnd end, const Remembered& before) {
  const bool isWhole = status == 0 && end == CommandEnd::Done,
             hasCome = !before.isSameModel() && !is(addsTable);
  if (is(bringsModel) && !is(addsTable) && !(isWhole && hasCome)) {
    noteRefusal();
    QINSTATE.leftOut.mayHaveOpened |= is(opensFile);
  }
  if (isRefusedInFile()) {
    QINSTATE.leftOut.kindOf = kindOfLine;
  } else if (hasCome || QINSTATE.leftOut.kindOf == nullptr) {
    QINSTATE.leftOut = {};
  }
}

void settleCommand(int command, int status, const Remembered& before) {
  if (!isUndoneAsAWhole()) keepCommand();  // whatever Ctrl-C says from here on
  const bool isEnded = TRMNAT();
  settleRestOfLine(status == 0 && !isEnded && command != ended);
  if (is(endsRun)) refuseCommandsBehindExit();
  const CommandEnd end = finishCommand(status, isEnded, before);
  endJournalledCommand(end);
  settleModel(status, end, before);
  if (!is(endsRun)) stopBehindCommand();
  reportStorageFailure();
  tellRepeatedMessages();
}

// READ would replace its model, and may have been meant for another file.
void closeDataBase() {
  if (WORKINGFILE.mode == scratchFile) return;
  say(asNews,
      {"NOTE: AN OPEN MAY HAVE FAILED. READ GOES INTO THE SCRATCH FILE,", "      AND NOT INTO {}"},
      mdFile(workingFile.unit)->saving.path);
  useScratchWorkingFile();
  noteScratchFile();
}

}  // namespace

int nextCommand() {
  JNLON();
  int command = ended;
  NXTCOM(command, "#", mainMenu());
  if (commandIsEnded()) return ended;
  const bool reads = command > ended && mainCommands()[command - 1].word == "READ";
  if (reads && QINSTATE.leftOut.mayHaveOpened) closeDataBase();
  return command;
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
  SESSION.brought = {};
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
  endCommandReport();

  for (int command = ended; command != forcedExit && !is(endsRun);) {
    command = nextCommand();
    const bool hadNamedFile = WORKINGFILE.mode != scratchFile;
    const Remembered before;
    const int status = runCommand(command);
    settleCommand(command, status, before);
    // Run again, the journal may find a file that could not be opened now.
    const bool isAskedFor = is(bringsModel) && status == 0;
    if (hadNamedFile && WORKINGFILE.mode == scratchFile && !isAskedFor) noteScratchFile();
    endCommandReport();
  }
  endSession();
}

}  // namespace quandel
