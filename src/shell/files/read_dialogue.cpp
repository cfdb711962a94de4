/*
 * Asks for the kind, prefix and name of a file to read, opens it and makes it the input of the
 * reader that follows. KIFOPR leads through the questions and then takes one of two ways: a direct
 * access file becomes the working file itself, while the other kinds are opened on the interface
 * unit beside it. The answers go into the caller's prefix and the remembered names, but the
 * caller's type changes only when the file is ready. After a failure the unit is closed again.
 */
#include <algorithm>
#include <cstddef>
#include <vector>

#include "cmdinput/questions.h"
#include "database/results/result_status.h"
#include "database/storage/md_file_table.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/file_opening.h"
#include "platform/file_names.h"
#include "platform/io_status.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"
#include "shell/command_loop.h"
#include "shell/command_table.h"
#include "shell/files/read_files.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"
#include "workspace/working_file.h"

namespace quandel {
namespace {

constexpr std::string_view dialogueRoutine = "KIFOPR";

struct OfferedKind {
  int kind;
  const char* word;
};
// The place in this table is the number of the answer, counted from 1, so a new row in the middle
// moves the answers behind it.
constexpr OfferedKind offeredKinds[] = {
    {kinDirectAccess, "KIN-DIRECT-ACCESS"},
    {kifFormatted, "KIF-FORMATTED"},
    {kiuUnformatted, "KIU-UNFORMATTED"},
    {resFormatted, "RES-FORMATTED"},
    {resUnformatted, "RES-UNFORMATTED"},
    {femFormatted, "FEM-FORMATTED"},
    {patran, "PATRAN"},
    {intergraph, "INTERGRAPH"},
    {timeseriesTable, "TIMESERIES-TABLE"},
    {ansys, "ANSYS"},
};

bool isOldResultsFile(int kind) { return kind == resFormatted || kind == resUnformatted; }

int readWorkingFile(const std::string& prefix, const std::string& name) {
  // A file that cannot be read leaves the working file as it was.
  const std::string fullName = fullFileName(prefix, name, fileKind(kinDirectAccess).extension);
  // Looked for before openWorkingFile is called, so a name that is missing or fits several files
  // costs the user nothing.
  if (const ResolvedName file = resolveFileName(fullName); !file.exists) {
    reportOpenFailure(file.isUnclear ? ioSeveralNames : ioFileNotFound, fullName);
    return -1;
  }
  // Copied before the new file is opened, because its entry and state then take the place of
  // these. They serve to open the former file again and to see whether it was the same one.
  const MdFileEntry* present = mdFile(workingFile.unit);
  const std::string formerName = present == nullptr ? "" : present->name,
                    formerPath = present == nullptr ? "" : present->saving.path;
  const WorkingFileState former = WORKINGFILE;
  if (!openWorkingFile(prefix, name, "OLD")) {
    if (reopenWorkingFile(formerName, former))
      say(asHarmless, "THE FORMER WORKING FILE IS OPEN AGAIN.");
    return -1;
  }
  say(asText, {"Preferably use #OPEN KIN-DIRECT-ACCESS command", "instead of #READ KIN... "});
  useWorkingFile(dialogueRoutine);
  WORKINGFILE.mode = writableFile;
  // Reading the file that was open for writing already changes nothing about where its data came
  // from, so `wasRead` keeps its value. Another file, or the same one opened read-only before,
  // counts as read.
  const bool wasOpen =
      former.mode == writableFile && mdFile(workingFile.unit)->saving.path == formerPath;
  WORKINGFILE.wasRead = !wasOpen || former.wasRead;
  return 0;
}

// Once there is something to read.
void tellScratchFile() {
  if (WORKINGFILE.mode != scratchFile) return;
  say(asNote,
      {"NOTE: YOU ARE NOW CREATING A SCRATCH WORKING FILE.",
       "      TO CREATE A PERMANENT WORKING FILE, USE COMMAND",
       "      'OPEN KIN  <prefix> <filename> NEW' ", "      BEFORE USING THE 'READ' COMMAND."});
}

// Only the read-only mode refuses; a scratch file may be read into.
bool mayRead() {
  if (WORKINGFILE.mode != readOnlyFile) return true;
  say(asLost(1), {"WARNING: The working file was opened in a mode that ",
                  "         DOES NOT ALLOW changes to the file!",
                  "To permit changes to the working file, use command:",
                  " '# OPEN KIN  <prefix> <filename> NEW' or",
                  " '# OPEN KIN  <prefix> <filename> OLD WRITE-PERMITTED' ",
                  "      Before using the 'READ' command."});
  return false;
}

// Makes the opened file the input, where its reader reads through the result data base.
int selectForReading(int kind, int unit) {
  // A status other than 0 has been reported here already, so the caller only has to close the
  // unit.
  if (kind == ansys) return 0;
  if (!isInterfaceFile(kind)) {
    useWorkingFile(dialogueRoutine);
    return 0;
  }
  const int status = selectFiles(dialogueRoutine, {unit, resultsFileKind(kind)}, workingFile);
  if (status != 0) {
    say(asError, ETXT73(status));
  }
  return status;
}

// The first number of an old results file, as far as it shows the file's form.
int readFirstNumber(int unit, std::string_view kind) {
  // The number is taken from the first ten columns. A shorter line is no problem, as substr stops
  // at its end.
  if (kind == "FORMATTED") {
    constexpr std::size_t width = 10;
    std::string line;
    const int status = readLine(unit, line);
    std::int64_t number = 0;
    return status != ioSuccess ? status
                               : readInteger(std::string_view(line).substr(0, width), number);
  }
  // Four bytes are enough to see whether the first record can be read in this form.
  std::array<std::byte, 4> number{};
  return readRecord(unit, number);
}

}  // namespace

int checkOldResultsForm(int unit, const std::string& fullName, std::string& kind) {
  const int first = readFirstNumber(unit, kind);
  // An empty file fits either form, so the end of the file counts as success. The rewind gives the
  // reader back the number that was used for the test.
  if (first == ioSuccess || first == ioEndOfFile) return rewindUnit(unit);

  // Changed before the message, which names the new form to the user.
  kind = kind == "FORMATTED" ? "UNFORMATTED" : "FORMATTED";
  say(asHarmless,
      {"WARNING: YOUR FORMAT-SPEC. IS PROBABLY WRONG,",
       "         PROGRAM ASSUMES \"RES-$$$$$$$$$$$\"."},
      kind);
  // The unit must be free before it is opened in the other form. The full name has folder and
  // extension in it already, so both are passed empty.
  const int closed = CLOSRF(unit);
  return closed != ioSuccess ? closed : OPENRF(unit, "", fullName, "", "OLD", kind);
}

int KIFOPR(int& TYPE, std::string& PREFIX) {
  std::vector<std::string> words;
  for (const OfferedKind& offered : offeredKinds) words.emplace_back(offered.word);
  // The caller's type is offered as the usual answer: the second row gives 2. A type that is not
  // in the table gives 1, the first row.
  const auto usual = std::ranges::find(offeredKinds, TYPE, &OfferedKind::kind);
  int answer =
      usual == std::end(offeredKinds) ? 1 : static_cast<int>(usual - std::begin(offeredKinds)) + 1;
  // A user who ends the dialogue here or at a later question gets 0, and TYPE stays as it was.
  if (!askAlternative(answer, answer, "TYPE OF INTERFACE FILE", words)) return 0;
  const int kind = offeredKinds[answer - 1].kind;
  if (kind == timeseriesTable) SESSION.nature |= addsTable;
  if (kind == kinDirectAccess) SESSION.nature |= opensFile;

  std::string extension, form;
  GETFXT(kind, extension, form);
  // Told before the remaining questions, while the user can still end the command and keep the
  // model.
  if (kind == kinDirectAccess) tellModelWillBeDropped();
  if (!askFilePrefix(PREFIX, PREFIX, "FILE PREFIX")) return 0;
  // A reference, so the answer is remembered for the next READ. KIFREA also takes the name from
  // here.
  std::string& name = REMEMBEREDNAMES.read[kind];
  if (!askFileName(name, name, "INTERFACE FILE NAME")) return 0;
  if (kind == timeseriesTable && !askFilePrefix(extension, extension, "FILE SUFFIX")) return 0;

  // Comes before mayRead because this file replaces the working file instead of being written into
  // it; a read-only one is no obstacle.
  if (kind == kinDirectAccess) {
    const int status = readWorkingFile(PREFIX, name);
    if (status == 0) TYPE = kind;
    return status;
  }
  // Asked before the file is opened, so that a refusal leaves no unit open.
  if (!mayRead()) return -1;

  const int unit = WORKSTATE.interfaceRead;
  const std::string fullName = fullFileName(PREFIX, name, extension);
  // FEM files have an opening function of their own with the same parameters; KIFREA chooses in
  // the same way for the superelements.
  const auto open = kind == femFormatted ? OPNOLD : OPENRF;
  int io = open(unit, PREFIX, name, extension, "OLD", form);
  int status = io == ioSuccess ? selectForReading(kind, unit) : -1;
  // May close the unit and open it anew, and its status then replaces that of the first opening,
  // so the test below covers both.
  if (io == ioSuccess && isOldResultsFile(kind)) io = checkOldResultsForm(unit, fullName, form);
  if (io != ioSuccess) {
    reportOpenFailure(io, fullName);
    status = -1;
  } else {
    tellOtherCase(fullName);
  }
  // Reached when the file could not be opened, had neither form or could not be selected. The
  // first status is kept, whatever closing gives.
  if (status != 0) {
    (void)closeReported(unit, 2);
    return status;
  }
  tellScratchFile();
  TYPE = kind;
  return 0;
}

}  // namespace quandel
