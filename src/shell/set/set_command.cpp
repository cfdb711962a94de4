#include "shell/set/set_command.h"
#include "foundation/messages/run_outcome.h"

#include <algorithm>

#include "cmdinput/choices.h"
#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/questions.h"
#include "database/results/result_files.h"
#include "database/results/result_status.h"
#include "database/storage/md_file_table.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/journal_files.h"
#include "operations/copy/copy_command.h"
#include "platform/file_names.h"
#include "platform/io_status.h"
#include "shell/program_entry.h"
#include "shell/run_files.h"
#include "shell/set/set_selections.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"
#include "workspace/working_file.h"

namespace quandel {
namespace {

// Offered at the next SET.
struct SetDefaults {
  std::string permanentName = "R1";
  int largestExtension = 2147450880;  // bytes
};
SetDefaults defaults;

constexpr std::string_view notCreated = "ERROR CREATING FILE, STATUS= $$$$$$$$$$$ ";

// Opens the file from which "#" takes commands.
void openCommandFile(bool& isCommandFile, int& commandUnit) {
  std::string prefix, name, extension;
  GETPFX(prefix);
  if (!askFilePrefix(prefix, prefix, "COMMAND-INPUT-FILE PREFIX")) return;
  if (!askFileName(name, noDefault, "COMMAND-INPUT-FILE NAME")) return;
  CIFUNT(commandUnit, extension);
  commandUnit = freeCommandUnit();
  const std::string fullName = fullFileName(prefix, name, extension);
  if (mayBeginCommandFile(fullName)) {
    const int status = OPNJOU(commandUnit, prefix, name, extension, "OLD");
    isCommandFile = status == ioSuccess;
    if (!isCommandFile) reportOpenFailure(status, fullName);
    if (isCommandFile) tellOtherCase(fullName);
  }
}

// What SET does beside files and selections of results.
void selectResults(int selectionSlot, int& usual) {
  enum Item { resultCase = 1, sandwichLayers, gaussian, element, nodal, average, end };
  const Words menu = {"RESULTCASE", "SANDWICH-LAYERS", "GAUSSIAN", "ELEMENT",
                      "NODAL",      "AVERAGE",         "END"};
  for (;;) {
    WRTLOG();
    int item = usual, status = 0;
    if (!askAlternative(item, usual, "SELECT", menu) || item == end) return;
    usual = end;
    switch (item) {
      case resultCase:
        status = SELRES(selectionSlot);
        break;
      case sandwichLayers:
        status = SELLAY();
        break;
      case average:
        status = SETAVF();
        break;
      default:
        SETPTS(menu[item - 1]);
    }
    if (status < 0) noteFailedCommand();
    if (TRMNAT()) return;
  }
}

}  // namespace

void SPRSET(int SELECTIONSLOT, bool& COMMANDFILE, int& COPYSRC, int& COMMANDUNIT) {
  enum Item {
    commandInputFile = 1,
    copy,
    permanentFile,
    extensionFile,
    resultSelection,
    frameSelection,
    end
  };
  const Words menu = {"COMMAND-INPUT-FILE",
                      "COPY",
                      "PERMANENT-WORKING-FILE",
                      "EXTENSION-WORKING-FILE",
                      "KALDRIN-SELECTION",
                      "TORMALINE-SELECTION",
                      "END"};
  int usual = permanentFile, usualSelection = 3;
  for (;;) {
    WRTLOG();
    const std::size_t firstLine = QINSTATE.journalLines.size();
    int item = usual, status = 0;
    if (!askAlternative(item, usual, "SET", menu) || item == end) {
      // The first item was perhaps meant for a data base.
      QINSTATE.leftOut.mayHaveOpened |= QINSTATE.isRefused && usual == permanentFile;
      return;
    }
    usual = end;
    std::string prefix;
    GETPFX(prefix);
    switch (item) {
      case commandInputFile:
        JNLOFF();  // it has the commands themselves
        openCommandFile(COMMANDFILE, COMMANDUNIT);
        WRTLOG();
        JNLON();
        break;
      case copy:
        status = SETCOP(COPYSRC);
        break;
      case permanentFile:
        status = SETPRM(prefix);
        if (status != 0 || TRMNAT()) {
          noteRefusal();
          QINSTATE.leftOut.mayHaveOpened = true;
          break;
        }
        say(asText, "NEW (EMPTY) WORKING FILE OPENED.");
        say(asText, "NEXT STEP: USE 'READ' COMMAND.");
        break;
      case extensionFile:
        status = mayChangeWorkingFile("It cannot be extended.") ? SETEXT(prefix) : -1;
        if (status == 0 && !TRMNAT()) say(asText, "EXTENSION WORKING FILE OPENED.");
        break;
      case resultSelection:
        selectResults(SELECTIONSLOT, usualSelection);
        break;
      default:
        status = SETTFR();
    }
    if (status < 0) noteFailedCommand();
    // Run again, the journal may find what it needs: then its answers would be others'.
    if (status != 0) noteVoidAnswers(firstLine);
    if (TRMNAT()) return;
    if (!QINSTATE.isRefused) continue;
    ECHVAL("END");  // who types is asked for the next item
    return;
  }
}

int SETPRM(std::string& PREFIX) {
  tellModelWillBeDropped();
  if (!askFilePrefix(PREFIX, PREFIX, "FILE PREFIX")) return 0;
  std::string& name = defaults.permanentName;
  name = nameToOffer(PREFIX, name, fileKind(kinDirectAccess).extension);
  if (!askFileName(name, name, "INTERFACE FILE NAME")) return 0;
  if (!openWorkingFile(PREFIX, name, "NEW", notCreated)) return -1;
  useWorkingFile("SETPRM");
  WORKINGFILE.hasData = false;
  WORKINGFILE.mode = writableFile;
  return 0;
}

namespace {

// The working file, or its last extension, which the new one continues.
const MdFileEntry& lastOfWorkingFile() {
  const MdFileEntry* file = mdFile(workingFile.unit);
  while (file->extensionLink > 0) file = mdFile(file->extensionLink / entryLength);
  return *file;
}

// What is offered for the extension: it stands beside the file that it continues, and no other data
// base has its name. `prefix` stays when that file has it, too.
std::string offerExtension(std::string& prefix) {
  const MdFileEntry& file = lastOfWorkingFile();
  if (file.isScratch) return "R1";
  const std::string name = file.name.substr(0, file.name.rfind('.'));
  if (prefix.empty() || !name.starts_with(prefix)) prefix = name.substr(0, name.rfind('/') + 1);
  return name.substr(prefix.size());
}

}  // namespace

int SETEXT(std::string& PREFIX) {
  std::string name = offerExtension(PREFIX);
  if (!askFilePrefix(PREFIX, PREFIX, "EXTENSION FILE PREFIX")) return 0;
  if (!askFileName(name, name, "EXTENSION FILE NAME")) return 0;
  int& size = defaults.largestExtension;
  if (!askInteger(size, size, "MAXIMUM FILE SIZE, CURRENT FILE (BYTES)", {.least = 1},
                  {"NEGATIVE OR ZERO VALUE UNSUITABLE, PLEASE RESPECIFY."}))
    return 0;

  (void)EXTC73(workingFileChain);  // EXTF73 tells whether there is one left
  constexpr int bytesOfWord = 8;
  long long file = workingFile.unit, extension = 0;
  std::string fullName = fullFileName(PREFIX, name, fileKind(kinDirectAccess).extension);
  // What continues a scratch file goes with it, and takes no file's place. Without a folder it
  // would stand where that file stands, whose disk may be full.
  const bool isScratch = lastOfWorkingFile().isScratch;
  if (isScratch && folderOfFile(fullName).empty()) fullName.insert(0, "./");
  std::string answer = isScratch ? "SCRATCH" : "NEW";
  EXTF73(file, extension, std::max(size / bytesOfWord, 1), fullName, answer);
  if (answer == "EMPTY") return 0;
  if (answer == "EXCEEDED") {
    say(asError, "MAXIMUM NUMBER OF EXTENSION FILES HAS BEEN EXCEEDED.");
  } else {
    reportNotOpened(notCreated, answer, fullName);
  }
  clearStorageError();  // the user knows, and may try another name
  return -1;
}

}  // namespace quandel
