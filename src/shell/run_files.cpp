#include "shell/run_files.h"
#include "foundation/messages/run_outcome.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <vector>

#include "cmdinput/command_window.h"
#include "cmdinput/file_dialogue.h"
#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/value_readers.h"
#include "foundation/messages/message_library.h"
#include "foundation/system/arguments.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/journal_files.h"
#include "foundation/utility/units_and_flags.h"
#include "graphics/picwin/window_layer.h"
#include "platform/file_names.h"
#include "platform/io_status.h"
#include "platform/record_files.h"
#include "shell/graphics_start.h"
#include "shell/program_entry.h"
#include "shell/text_windows.h"
#include "workspace/main_settings.h"
#include "workspace/program_banner.h"
#include "workspace/selected_files.h"

namespace quandel {

namespace {

constexpr std::string_view noJournal = "NONE";

// The command file that the user named at the start; empty when none.
std::string commandFileArgument() {
  std::string name;
  for (const std::string_view argument : {"COMMAND", "ARG1"}) {
    if (ARGTXT(argument, name) == 0 && !isBlank(name)) break;
    name.clear();
  }
  if (name.empty()) return name;

  // A name without a point in its last part has the journal's extension, unless only the file of
  // that very name is there.
  const std::size_t lastPart = name.find_last_of("\\/") + 1;
  const std::string extended = std::string(trimmed(name)) + WORKSTATE.journalExtension;
  const bool hasPoint = name.find('.', lastPart) != name.npos;
  return hasPoint || (fileExists(name) && !fileExists(extended)) ? name : extended;
}

bool isSameFile(std::string_view one, std::string_view other) {
  std::error_code error;
  return !one.empty() && !other.empty() &&
         std::filesystem::equivalent(resolveFileName(one).path, resolveFileName(other).path, error);
}

// Calls `take` with the lines of a file from the last one back until it answers true: journals grow
// for years, and their end tells nearly always what is asked. False when it never did.
template <class Take>
bool readBackwards(const std::string& path, const Take& take) {
  std::error_code unknown;
  if (!std::filesystem::is_regular_file(path, unknown)) return false;
  std::ifstream file(path, std::ios::binary | std::ios::ate);
  constexpr std::streamoff usualSize = 1 << 16;  // the last few lines are often enough
  std::streamoff ahead = file ? std::streamoff(file.tellg()) : 0, blockSize = usualSize / 16;
  std::string text, rest;  // of a line that begins further ahead
  std::vector<std::string_view> lines;
  while (ahead > 0) {
    const std::streamoff size = std::min(ahead, blockSize);
    ahead -= size;
    text.resize(static_cast<std::size_t>(size));
    if (!file.seekg(ahead) || !file.read(text.data(), size)) return false;
    text += rest;
    lines.clear();
    for (std::size_t begin = 0, end = 0; end != text.npos; begin = end + 1) {
      end = text.find('\n', begin);
      lines.push_back(std::string_view(text).substr(begin, end - begin));
    }
    for (std::size_t i = lines.size() - 1; i > 0; --i)
      if (take(lines[i])) return true;
    rest = lines.front();
    // A line of any length is put together in a few steps.
    if (blockSize < usualSize || lines.size() == 1) blockSize *= 2;
  }
  return take(rest);
}

// What the earlier runs of a journal leave behind, when they run again one after the other.
struct JournalEnd {
  bool fileIsOpen = false;  // a named working file
  bool isCutOff = false;    // the last run was killed, perhaps in the middle of a command
};

JournalEnd endOfJournal(const std::string& name) {
  JournalEnd end;
  int stamps = 0;  // the last one that opens is that of this run, the one before tells of the other
  bool isFileKnown = false;
  const auto take = [&](std::string_view line) {
    const bool opens = line.starts_with("%% OPENED DATE:");
    if (stamps == 1 && (opens || line.starts_with("%% CLOSED DATE:"))) {
      end.isCutOff = opens;
      stamps = 2;
    } else if (stamps == 0 && opens) {
      stamps = 1;
    }
    const std::string_view command =
        trimmed(line.substr(std::min(line.find_first_not_of(" ,"), line.size())));
    if (!isFileKnown && !command.starts_with('%')) {
      const bool opensFile = command.starts_with("READ KIN-") || firstWord(command) == "OPEN",
                 setsFile = line.find(" PERMANENT-WORKING-FILE ") != line.npos;  // an item of SET
      isFileKnown = (opensFile || setsFile) && !command.ends_with("..");  // else it broke off
      end.fileIsOpen = isFileKnown && (setsFile || !command.ends_with("SCRATCH"));
    }
    return stamps == 2 && isFileKnown;
  };
  if (!readBackwards(name, take)) readBackwards(name + ".bak", take);  // which has the older runs
  return end;
}

int openAndHead(int unit, std::string_view name, std::string_view status, bool isNamed) {
  const int opened = OPNJOU(unit, "", name, "", status, isNamed, commandFileArgument());
  if (opened != ioSuccess) return opened;
  std::string program, title, version, item4, item5, date;
  PRGBAN(program, title, version, item4, item5, date);
  int headed = JOUHDR(unit, program, version, date);
  if (headed == ioSuccess) headed = flushUnit(unit);
  const JournalEnd before = endOfJournal(unitFileName(unit));
  if (headed == ioSuccess && before.isCutOff) headed = writeLine(unit, " " + QINSTATE.ABTSTR);
  if (headed != ioSuccess) CLOSUN(unit);
  // This run begins without a working file.
  if (before.fileIsOpen) noteScratchFile();
  return headed;
}

}  // namespace

void noteScratchFile() { QINSTATE.journalBegin = "OPEN KIN-DIRECT-ACCESS ' ' S SCRATCH"; }

int ARGTXT(std::string_view ARGUMENT, std::string& TEXT) {
  return GetArgValue(ARGUMENT, TEXT) == 0 ? 0 : -1;
}

JournalStart openJournal(std::string& prefix) {
  int unit = 0;
  std::string extension;
  JNLUNT(unit, extension);

  std::string name;
  while (trimmed(prefix) != noJournal) {
    JNLOFF();
    // When the usual journal could not be opened, a new one is offered.
    std::string word = trimmed(name) == programName ? "NEW" : "OLD";
    name = programName;
    bool fromCommandLine = false;
    const int settled = FILDLG("Journal File", prefix, name, word, fromCommandLine);
    if (TRMNAT()) return JournalStart::Failed;
    if (settled != 0) {
      say(asError, "PREFIX OR NAME OF JOURNAL FILE IS TOO LONG");
      noteFailure();
      return JournalStart::Failed;
    }
    if (trimmed(prefix) == noJournal) break;

    std::string fullName;
    FILNAM(prefix, name, extension, fullName);
    if (word == "OLD") word = "APPEND";  // it goes on
    const bool isNew = word == "NEW" || (word == "UNKNOWN" && !fileExists(fullName));
    DUMHOK("PUT-IDENT", "QUANDEL-COM-LOG", prefix, name);
    const bool wasAskedFor = !isBlank(prefix) || trimmed(name) != programName;
    int status = openAndHead(unit, fullName, word, wasAskedFor);
    if (status != ioSuccess && fromCommandLine) {  // asked again, it would give the same name
      doWithout("journal", fullName, status, unit);
      const bool mayNotWrite = status == ioAccessDenied || status == ioReadOnly;
      if (!mayNotWrite || wasAskedFor) noteFailure();
      status = ioSuccess;
    } else if (status == ioSuccess && isNew) {
      say(asText, "NEW JOURNAL FILE OPENED");
    }
    if (status == ioSuccess && !isSameFile(unitFileName(unit), fullName))
      say(asText, "THE JOURNAL OF THIS RUN IS {}", unitFileName(unit));
    if (status == ioSuccess) {
      WRTLOG();
      SETJNL(unit);
      std::string interface;
      if (picturesStarted() && ARGTXT("INTERFACE", interface) == 0 && interface == "PICK") {
        CMDWINSTATE.open = [] {
          WINSIZ(1);
          LayoutTextWins();
        };
      }
      return JournalStart::Opened;
    }
    say(asError, {"ERROR OPENING {} JOURNAL FILE", "{}", "FILE NAME = {}"}, isNew ? "NEW" : "OLD",
        IOSTXT(status), fullName);
  }
  GETPFX(prefix);
  return JournalStart::NotWanted;
}

bool mayBeginCommandFile(const std::string& name) {
  if (std::ranges::any_of(commandUnits(),
                          [&](int unit) { return isSameFile(unitFileName(unit), name); })) {
    say(asError, {"THE COMMAND-FILE WOULD START ITSELF AGAIN AND NEVER END.", "FILE NAME = {}"},
        name);
    return false;
  }
  return true;
}

int freeCommandUnit() {
  constexpr int furtherUnits = 100;
  const std::vector<int> read = commandUnits();
  int unit = WORKSTATE.commandInputUnit;
  for (int next = furtherUnits; std::ranges::find(read, unit) != read.end(); ++next) unit = next;
  return unit;
}

bool readsOwnJournal(int unit) {
  return isSameFile(unitFileName(unit), unitFileName(WORKSTATE.journalUnit));
}

void openCommandFile(bool hasJournal) {
  constexpr int allCommands = 100000;
  std::string name = commandFileArgument();
  if (name.empty()) return;
  if (!hasJournal) {
    say(asError, {"COMMAND INPUT FILE NOT OPENED WITHOUT A JOURNAL : ", "{}"}, name);
    return noteFailure();
  }
  int unit = 0;
  std::string extension;
  CIFUNT(unit, extension);
  if (OPNJOU(unit, "", name, "", "OLD") == ioSuccess)
    return beginWithCommandFile(unit, allCommands);
  say(asError, {"COMMAND INPUT FILE NOT FOUND : ", "{}"}, name);
  noteFailure();
}

}  // namespace quandel
