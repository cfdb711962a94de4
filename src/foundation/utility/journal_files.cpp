#include "foundation/utility/journal_files.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "foundation/text/text_fields.h"
#include "foundation/utility/dates_and_identification.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/named_values.h"
#include "foundation/utility/program_start.h"
#include "platform/file_names.h"
#include "platform/file_rights.h"
#include "platform/processes.h"
#include "platform/record_files.h"
#include "platform/terminal.h"

namespace quandel {

namespace {

int writeStamp(int unit, std::string_view event) {
  std::string date, time;
  DATTXT(date);
  TIMTXT(time);
  std::string line = "%% ";
  line += event;
  line += " DATE: " + date + "  " + time;
  for (const std::string& record : {std::string("%%"), line, std::string("%%")}) {
    if (const int status = writeLine(unit, record); status != ioSuccess) return status;
  }
  return ioSuccess;
}

constexpr int mostRuns = 1000;  // that write in one folder at the same time

// QUANDEL.JNL, QUANDEL-2.JNL, QUANDEL-3.JNL ...
std::string numberedName(std::string_view name, int number) {
  std::string numbered(trimmed(name));
  if (number == 1) return numbered;
  const std::string extension = extensionOfFile(numbered);
  const std::size_t end = numbered.size() - (extension.empty() ? 0 : extension.size() + 1);
  return numbered.insert(end, "-" + std::to_string(number));
}

// Whether a run is writing a file with a number.
bool othersWrite(std::string_view name) {
  for (int number = 2; fileExists(numberedName(name, number)); ++number) {
    if (isInUse(numberedName(name, number))) return true;
  }
  return false;
}

// Whether the run that wrote a file last was still at work when this one began.
bool hasEndedMeanwhile(const std::string& name) {
  std::error_code none;
  const auto written = std::filesystem::last_write_time(resolveNewFileName(name).path, none);
  const std::chrono::duration<double> age = std::filesystem::file_time_type::clock::now() - written;
  return !none && age.count() < secondsSinceStart();
}

constexpr std::string_view journal = "journal", messageLog = "message log";

// Whether this run takes its commands from a file: its journal would grow with every command read
// from it, or take its place.
bool hasCommands(const std::string& name, std::string_view commandFile) {
  const std::string path = resolveNewFileName(name).path;
  std::error_code ignored;
  return std::filesystem::equivalent(path, resolveFileName(commandFile).path, ignored) ||
         std::filesystem::equivalent(path, "/dev/stdin", ignored);
}

// A file that may not be written in a folder that may.
bool isProtected(const std::string& name) {
  const std::string path = resolveNewFileName(name).path, folder = folderOfFile(path);
  return fileExists(name) && mayAccess(folder.empty() ? "." : folder, Access::Write);
}

// A file of the user that has the name of a numbered journal is none to go on with.
bool isJournalOrNone(const std::string& name) {
  const ResolvedName file = resolveNewFileName(name);
  std::ifstream text(file.path);
  std::string first, second;
  std::getline(text, first);
  std::getline(text, second);
  return !file.exists || (first == "%%" && second.starts_with("%% OPENED"));
}

// Adds a journal to the end of its backup.
bool addToBackup(const std::string& journalPath, const std::string& backup) {
  const std::string whole = backup + ".part";
  std::error_code failure;
  std::filesystem::copy_file(backup, whole, std::filesystem::copy_options::overwrite_existing,
                             failure);
  if (!failure && std::filesystem::file_size(journalPath, failure) > 0 && !failure) {
    std::ofstream history(whole, std::ios::binary | std::ios::app);
    history << std::ifstream(journalPath, std::ios::binary).rdbuf();
    history.close();
    if (!history) failure = std::make_error_code(std::errc::io_error);
  }
  if (!failure) std::filesystem::rename(whole, backup, failure);
  std::error_code ignored;
  if (failure) std::filesystem::remove(whole, ignored);
  return !failure;
}

// A journal is a history: the one that was there is kept with those before it. When that can't be,
// it stays where it is.
int beginNewJournal(int unit, const std::string& name, bool isNamed) {
  const std::string path = resolveNewFileName(name).path, backup = path + ".bak";
  std::error_code failure;
  const bool hasHistory = std::filesystem::is_regular_file(backup, failure) &&
                          std::filesystem::is_regular_file(path, failure);
  const OlderFile older = hasHistory ? OlderFile::GoesOn : OlderFile::BackedUp;
  const int status = openOwnUnit(unit, name, older, RecordForm::Formatted, 0, isNamed);
  if (status != ioSuccess || !hasHistory) return status;
  if (addToBackup(path, backup))
    std::filesystem::resize_file(path, 0, failure);
  else
    failure = std::make_error_code(std::errc::io_error);
  if (!failure) return ioSuccess;
  (void)closeUnit(unit);
  return ioAccessDenied;
}

// Opens a file in which this run tells about itself, under the first name that is free for it.
int openOwnFile(int unit, std::string_view what, std::string_view name, OlderFile older,
                bool isNamed, std::string_view commandFile = {}) {
  const std::string asked = numberedName(name, 1);
  std::error_code unknown;  // as in a folder that this user may not enter
  constexpr std::string_view inUse = " is in use";
  std::string_view reason = std::filesystem::is_symlink(asked, unknown) ? " is a link" : inUse;
  int status = ioInUse;
  for (int number = 1; status == ioInUse && number <= mostRuns; ++number) {
    const std::string numbered = numberedName(name, number);
    if (what == journal && hasCommands(numbered, commandFile)) {
      if (number == 1) reason = " has the commands of this run";
      continue;
    }
    if (what == journal && number > 1 && !isJournalOrNone(numbered)) continue;
    if (number > 1) takePlaceOf(numbered, asked);
    if (what == journal && older == OlderFile::BackedUp) {
      status = beginNewJournal(unit, numbered, isNamed);
    } else {
      status = openOwnUnit(unit, numbered, older, RecordForm::Formatted, 0, isNamed);
      older = OlderFile::GoesOn;  // other runs are at work: their files stay as they are
    }
    if (status == ioAccessDenied && isProtected(numbered)) {
      if (number == 1) reason = " may not be written";
      status = ioInUse;
    }
    // Jobs that run at the same time do so each night, and nobody has to know.
    if (status == ioSuccess && number > 1 && reason != inUse) {
      showError(asked + std::string(reason) + ": the " + std::string(what) + " of this run is " +
                unitFileName(unit));
    }
  }
  return status;
}

}  // namespace

int OPNJOU(int UNIT, std::string_view PREFIX, std::string_view NAME, std::string_view EXTENSION,
           std::string_view STATUSWORD, bool ISNAMED, std::string_view COMMANDFILE) {
  const std::string_view word = trimmed(STATUSWORD);
  std::string name;
  FILNAM(PREFIX, NAME, EXTENSION, name);
  if (word != "NEW" && word != "APPEND" && word != "UNKNOWN") {
    return OPNFIL(UNIT, "", name, "", STATUSWORD, "FORMATTED");
  }
  if (word == "APPEND" && !fileExists(name)) return ioFileNotFound;
  const int status =
      openOwnFile(UNIT, journal, word == "NEW" ? name : resolveFileName(name).path,
                  word == "NEW" ? OlderFile::BackedUp : OlderFile::GoesOn, ISNAMED, COMMANDFILE);
  if (status != ioSuccess) return status;
  const int stamped = writeStamp(UNIT, "OPENED");
  if (stamped != ioSuccess) CLOSUN(UNIT);
  return stamped;
}

int CLSJOU(int UNIT, bool STAMP) {
  int status = ioSuccess;
  if (STAMP) {
    status = writeStamp(UNIT, "CLOSED");
    if (status == ioSuccess) status = writeEndOfFile(UNIT);
  }
  const int closed = CLOSUN(UNIT);
  return status != ioSuccess ? status : closed;
}

int JOUHDR(int UNIT, std::string_view PROGRAM, std::string_view VERSION, std::string_view DATE) {
  constexpr std::size_t nameField = 8;
  std::vector<std::string> lines;
  IDLINS(PROGRAM, VERSION, DATE, 4, lines);
  for (std::size_t i = 1; i < lines.size(); ++i) {  // the opening stamp has the date already
    const std::string text = "%% " + std::string(trimmed(lines[i]).substr(nameField));
    if (const int status = writeLine(UNIT, text); status != ioSuccess) return status;
  }
  return writeLine(UNIT, "%%");
}

void OPNMLG(std::string_view PROGRAM, int UNIT) {
  std::string name;
  VALSTO("GET", "OUTNAME", name);
  if (name == "NOOPEN") return;
  const bool isNamed = !isBlank(name);
  if (!isNamed) {
    FILNAM("", PROGRAM, ".MLG", name);
  } else if (unitOfFile(name) >= 0) {
    return;
  }
  // Runs at the same time do not replace each other's logs, finished ones neither.
  const bool areOthersHere = othersWrite(name) || hasEndedMeanwhile(name);
  const OlderFile older = areOthersHere ? OlderFile::GoesOn : OlderFile::BackedUp;
  const int status = openOwnFile(UNIT, messageLog, name, older, isNamed);
  if (status != ioSuccess) doWithout(messageLog, name, status, UNIT);
}

void doWithout(std::string_view what, std::string_view name, int status, int unit) {
  std::string reason;
  IOSTXT(status, reason);
  showError("No " + std::string(what) + ", " + std::string(trimmed(name)) +
            " cannot be created: " + std::string(trimmedBoth(reason)));
  const int opened = openUnit(unit, "/dev/null", OpenMode::Old, RecordForm::Formatted);
  if (opened != ioSuccess) stopForUnopenedFile(name, opened);
}

}  // namespace quandel
