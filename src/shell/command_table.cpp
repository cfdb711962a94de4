/*
 * Holds the table of the main commands and the routines behind most of its rows. READ and WRITE
 * work in two steps: a dialogue opens the file and settles its kind, then a switch on the kind
 * hands the file's unit to the matching converter. A routine answers 0 when it is done or the user
 * ended it, and TRMNAT tells these two apart. SESSION, WORKINGFILE and WORKINGMODEL carry the
 * results to later commands and to the command loop, which saves or undoes the work after the
 * routine has returned.
 */
#include "shell/command_table.h"

#include <array>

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
#include "database/storage/file_saving.h"
#include "database/storage/md_file_table.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/replaced_files.h"
#include "operations/copy/copy_command.h"
#include "operations/transform/transform_command.h"
#include "platform/file_names.h"
#include "platform/record_files.h"
#include "shell/command_loop.h"
#include "shell/create_convert_dialogues.h"
#include "shell/files/exact_model.h"
#include "shell/files/merge_files.h"
#include "shell/files/read_files.h"
#include "shell/files/write_files.h"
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

namespace {

// Answers -1 so that a case can return it directly; runCommand notes any status but 0 as a failed
// command.
int refuse(std::initializer_list<std::string_view> reason) {
  say(asError, reason);
  return -1;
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
    // An abort can leave the status at 0, so both it and TRMNAT have to be asked before the
    // converter may start.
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
  // Both steps that can fail after opening come through here; the caller's status passes through
  // unchanged.
  discardFile(unit);
  return status;
}

// Takes over what READ has opened; answers 0 when the working file holds the data now.
int readByKind(int kind, OtherParts& others) {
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
      // A failed settle gives -1 whatever the status was, so that an abort with status 0 is not
      // taken for data that was read. readCommand turns it back into 0 when TRMNAT is set.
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
      return KIFREA(kind, SESSION.mainPrefix, others);
  }
}

// `part`: the superelement after which the file is called.
int writeByKind(int kind, int part) {
  const int unit = transferUnits().write, terminal = WORKSTATE.terminalOutput;
  ConverterRun run;
  int status = 0;
  switch (kind) {
    case resFormatted:
    case resUnformatted:
    case timeseriesTable:
      return 0;
    case femFormatted:
      return SELONE(unit, part);
    case fastrudl:
      return refuse({"WRITE FASTRUDL UNAVAILABLE"});
    case patran:
      return QDWRPI(1, unit, terminal, run.libraryUnit, SESSION.converterFile, run.libraryStatus,
                    run.settings, part);
    case intergraph:
      if (!run.settle(fullFileName(SESSION.writePrefix, REMEMBEREDNAMES.write[kind], ""), status))
        return giveUp(unit, status);
      return QDWRPI(2, unit, terminal, run.libraryUnit, SESSION.converterFile, run.libraryStatus,
                    run.settings, part);
    case stepFormatted:
      return refuse({"WRITE STEP UNAVAILABLE"});
    case ansys:
      run.useAnsysUnit();
      return QDWRAN(unit, terminal, run.libraryUnit, SESSION.converterFile, run.libraryStatus,
                    run.settings, part);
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
  const bool hadModel = WORKINGFILE.hasData;
  // Taken before KIFOPR, which can already change the working file; afterwards the former state
  // could no longer be told.
  const int formerCases = hadModel ? storedResultCases() : 0, model = WORKINGMODEL;
  int status = KIFOPR(SESSION.fileType, SESSION.mainPrefix);
  // A changed WORKINGMODEL means that the failed dialogue has still brought another model, so
  // something was done.
  if (status != 0 && model == WORKINGMODEL) noteNothingDone();
  // When no file was opened, the model that was read before stays.
  if (status != 0 && !TRMNAT() && !workingFileHasResults()) WORKINGFILE.hasData = false;
  if (TRMNAT() || status != 0) return status;
  const int kind = SESSION.fileType;
  const std::string file = nameOfFile(kind, SESSION.mainPrefix, REMEMBEREDNAMES.read);
  ExactModel exact;
  OtherParts others;
  status = readByKind(kind, others);
  if (status == readEnded) noteNothingDone();
  // A read that ended by itself is a failure for the foreign kinds: PATRAN input then gives -1,
  // but 0 when the user ended it.
  if (status == readEnded || TRMNAT())  // the model that was read before stays
    return isForeignModel(kind) && !TRMNAT() ? -1 : 0;
  if (status == 0 && isForeignModel(kind)) exact.tellLostElements(file);
  if (status == 0 && replacesModel(kind)) {
    const Brought inPlaceOfOne = others.areThere ? Brought::PartsOfModel : Brought::OtherModel;
    // saveCommand gets this from the command loop. A model read over one with 3 result cases is
    // noted with those 3; a first model has 0.
    SESSION.brought = {hadModel ? inPlaceOfOne : Brought::FirstModel, formerCases};
    // Stored as an absolute path, so that it still names the same file after the working folder
    // has changed.
    WORKINGFILE.modelFile = absolutePath(file);
    WORKINGFILE.unreadParts = others.unread;
    // In an unattended run the telling waits: carryOut does it before the next command other than
    // READ, so that several READs in a row can complete the model first.
    if (!commandIsUnattended()) tellUnreadParts();
  }
  // A direct access file may be opened while still empty, so for that kind only its contents
  // decide.
  WORKINGFILE.hasData = (status == 0 && kind != kinDirectAccess) || workingFileHasResults();
  // Counted after a failed converter too, as it may have changed the data. The command loop
  // compares this number to see whether the model is still the same.
  ++WORKINGMODEL;
  return status;
}

int writeCommand() {
  // A reference, so that it shows the kind that stands in SESSION after KIFOPW, not the one before
  // it.
  const int& kind = SESSION.writeFileType;
  int part = 0, status = KIFOPW(SESSION.writeFileType, SESSION.writePrefix, part);
  if (status != 0) noteNothingDone();
  if (status != 0 || TRMNAT()) return status;
  status = writeByKind(kind, part);
  // The other interface files are left out, and so is everything after a failure or an abort; the
  // rest are checked for elements that did not survive the writing.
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
  // A COPYSRC of 0 means that no other file is the source, so there is nothing to check, note or
  // name.
  if (SESSION.COPYSRC != 0 && wasChangedByOthers(SESSION.COPYSRC)) return -1;
  // Has to be settled before COPMEN and before hasData is set below. Within this function the name
  // hides the flag bringsModel of the table.
  const bool bringsModel = SESSION.COPYSRC != 0 && !WORKINGFILE.hasData;
  if (SESSION.COPYSRC != 0) noteUsed(mdFile(SESSION.COPYSRC)->saving.path);
  const int status = COPMEN(SESSION.COPYSRC);
  // Only an empty working file takes the name of the source; copying into a model leaves its own
  // name.
  if (status == 0 && bringsModel) WORKINGFILE.modelFile = mdFile(SESSION.COPYSRC)->saving.path;
  if (status == 0) WORKINGFILE.hasData = true;
  return status;
}

int mergeCommand() {
  // Overwrites the kind that an earlier READ or OPEN left in SESSION.
  SESSION.fileType = kiuUnformatted;
  const int status = MERGSQ(SESSION.fileType, SESSION.mainPrefix);
  if (!TRMNAT() && status == 0) WRTLOG();
  return status;
}

int openCommand() {
  SESSION.fileType = kinDirectAccess;
  const int status = KINOPN(SESSION.fileType, SESSION.mainPrefix);
  if (status != 0) noteNothingDone();
  return status;
}

int printCommand() {
  JNLOFF();
  beginPrintText();
  // The status is kept until the end, so that the text is closed and JNLON called after a failure
  // as well.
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
  // JNLOFF still holds after this and the next early return; nextCommand calls JNLON before it
  // reads again.
  if (!askNumberOrWord(answer, {0, 1}, "NUMBER OF COMMANDS", {"ALL"})) return 0;
  // The word ALL becomes 99999, so typing that number means the same.
  const int count = answer.word == 0 ? answer.number : allOfThem;
  // The journal grows with each command run from it, so reading all of it would never end. A
  // limited count, such as 5, is allowed.
  if (count == allOfThem && readsOwnJournal(SESSION.commandInputUnit)) {
    return refuse({"THE COMMAND-FILE IS THE JOURNAL OF THIS RUN, WHICH HAS NO END.",
                   "GIVE THE NUMBER OF COMMANDS TO BE REPEATED."});
  }
  WRTLOG();
  JNLON();
  // Only switches the input: the commands themselves run later, one by one, through the command
  // loop.
  SETCIF(SESSION.commandInputUnit, count);
  return 0;
}

int setCommand() {
  // SPRSET gets the fields of SESSION that COPY and \"#\" go by later. The command answers 0
  // whatever was set.
  SPRSET(SESSION.selectionSlot, SESSION.commandFileOpen, SESSION.COPYSRC, SESSION.commandInputUnit);
  return 0;
}

// The loop ends because of the flag endsRun in the table, not because of anything done here.
int exitProgram() {
  JNLOFF();  // journals are run one after the other
  return 0;
}

// The order gives the numbers: COPY is 1, OPEN is 6, and the command loop takes row number minus
// one. The flags decide what is checked before a command and how it is saved or undone after it.
// The loop also compares some words as text, among them READ, OPEN, SET and EXIT, so renaming one
// needs a change there too.
constexpr Command commands[] = {
    {"COPY", copyCommand, changesModel},
    {"CHANGE", CHGMEN, needsModel | changesModel | keepsItems},
    // create_convert_dialogues.cpp has what it creates
    {"CREATE", createDialogue, needsModel},
    {"CONVERT", convertDialogue, writesFiles},
    {"MERGE", mergeCommand, needsModel | changesModel, "",
     "ERROR: USE READ-COMMAND FOR FIRST FILE."},
    {"OPEN", openCommand, bringsModel | opensFile},
    {"PRINT", printCommand, readsModel | takesAll},
    {"READ", readCommand, bringsModel | takesAll},
    {"SET", setCommand, keepsItems},
    {"WRITE", writeCommand, needsModel | writesFiles},
    {"TRANSFORM", TRMAIN, changesModel},
    {"#", takeCommandsFromFile},
    {"EXIT", exitProgram, endsRun},
};

}  // namespace

std::span<const Command> mainCommands() { return commands; }

// Built from the same rows in the same order, so that a place in the menu always fits the table.
Words mainMenu() {
  Words words;
  for (const Command& command : commands) words.emplace_back(command.word);
  return words;
}

}  // namespace quandel
