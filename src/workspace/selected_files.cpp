/*
 * Selects the files and superelements that the result routines work on, reports what goes wrong
 * with them, and releases or restores the data of the working file. The selection is shared state:
 * useWorkingFile makes the working file both input and output, and routines that look at another
 * file go back to it at the end. Statuses below 0 are failures; requireSuccess ends the run on
 * them, while the report functions tell the user and let the command go on.
 */
#include "workspace/selected_files.h"

#include <algorithm>
#include <filesystem>
#include <unordered_map>
#include <vector>

#include "database/results/interface_file_reader.h"
#include "database/results/pointer_tables.h"
#include "database/results/result_files.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "database/storage/md_file_table.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "kiftool/damaged_data.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/record_copy.h"
#include "kiftool/record_digest.h"
#include "kiftool/told_findings.h"
#include "kiftool/whole_record.h"
#include "platform/io_status.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"

namespace quandel {
namespace {

bool isHierarchy(const DataGroup& group) {
  return group.name == "HIERARCH" || group.name == "HSUPTRAN";
}
// Entries of the table without a name are passed over, whatever unit they carry.
bool isOfWorkingFile(const DataGroup& group) {
  return !group.name.empty() && group.IFTAB == workingFile.unit;
}

}  // namespace

int requireSuccess(std::string_view routine, int status) {
  if (status >= 0) return status;
  MSGPUT(ETXT73(status));
  MSGSYSERR(routine);
}

int selectFiles(std::string_view routine, ResultsFile input, ResultsFile output, int printSwitch) {
  return requireSuccess(routine,
                        SRES73(input.unit, input.kind, output.unit, output.kind, printSwitch));
}

void useWorkingFile(std::string_view routine) { selectFiles(routine, workingFile, workingFile); }

bool useTopSuperelement() {
  int top = 0;
  return isUsable(CSEL73(top), "SUPERELEMENT");
}

std::string fullFileName(std::string_view prefix, std::string_view ownName,
                         std::string_view extension) {
  std::string name;
  FILNAM(prefix, ownName, extension, name);
  return name;
}

void reportOpenFailure(int ioStatus, std::string_view fullName, MessageMeaning meaning) {
  say(meaning, {"{}", "FILE NAME = {}"}, IOSTXT(ioStatus), fullName);
}

void reportNotOpened(std::string_view text, std::string_view answer, std::string_view name) {
  // Only the answer ERROR can have a refusal behind it; the reason is then put between the answer
  // and the file name.
  if (answer != "ERROR" || MDFILES.refusal.empty())
    return say(asError, {text, "FILE NAME = {}"}, answer, name);
  say(asError, {text, "       {}", "FILE NAME = {}"}, answer, MDFILES.refusal, name);
}

void reportNotOpened(std::string_view text) {
  if (MDFILES.refusal.empty()) return say(asError, text);
  say(asError, {text, "       {}"}, MDFILES.refusal);
}

bool closeReported(int unit, int level) {
  const int status = CLOSRF(unit);
  if (status == ioSuccess) return true;
  say(level, IOSTXT(status));
  return false;
}

bool copiedAll(int status) {
  // A file may end without its last control record.
  return status == 0 || status == endOfResults || status == endOfSuperelement ||
         status == -endOfResults;
}

// An interruption is not reported as an error. A sequential file also gets the number of the
// record, and the line itself where that still belongs to the failed record.
void reportFailedCopy(std::string_view what, std::string_view fullName, int status) {
  if (status == copyInterrupted) return;
  const std::string reason = ETXT73(status);
  const ResultFileSlot& file = inputFile();
  if (!file.isSequential()) return say(asError, {what, "FILE NAME = {}", "{}"}, fullName, reason);

  // The card that begins the next record may have been read to find the end of this one.
  const bool isReadAhead = !file.recordName.empty();
  // With 12 records counted and the name of the next one already known, the failure lies in record
  // 11. The line held is then of record 12 and is not shown.
  const auto record = file.recordsRead - (isReadAhead ? 1 : 0);
  if (isReadAhead || isBlank(file.line))
    return say(asError, {what, "FILE NAME = {}", "RECORD $$$$$$$$$$", "{}"}, fullName, record,
               reason);
  say(asError, {what, "FILE NAME = {}", "RECORD $$$$$$$$$$", "{}", "{}"}, fullName, record,
      file.line, reason);
}

namespace {

// Whether the records of an Interface File behind the first so many lines stand in front of them,
// too: WRITE of earlier versions has put a superelement that has a hierarchy twice on its file.
bool repeatsItself(const ResultsFile& file, std::int64_t linesInFront) {
  const std::string path = unitFileName(file.unit);
  std::error_code ignored;
  if (!std::filesystem::is_regular_file(path, ignored)) return false;  // a pipe is read once
  // Closing and opening again is what brings a sequential file back to its start, so the path is
  // asked for before that.
  if (CLOSRF(file.unit) != ioSuccess ||
      OPENRF(file.unit, "", path, "", "OLD", file.kind) != ioSuccess)
    return false;
  selectFiles("repeatsItself", file, workingFile);
  inputFile().isReadAgain = true;
  std::unordered_map<std::uint64_t, int> inFront;
  bool hasHierarchy = false;
  std::vector<float> record;
  std::vector<double> wide;
  std::string name;
  bool isWide = false;
  for (int length = 0;;) {
    const int status = isWide ? readWhole(doubleReading, name, wide, length).status
                              : readWhole(baseReading, name, record, length).status;
    // A change of precision flips the reader, and the loop then goes on with the other family.
    isWide = isWide != (status == precisionChanged);
    if (status == precisionChanged || status == endOfSuperelement || status == endOfResults)
      continue;
    // Getting to the end of the file without a mismatch is the yes; any other failure is a no.
    if (status != 0) return status == -endOfResults;
    // Double records are narrowed first, so digests are always taken from floats.
    if (isWide) record.assign(wide.begin(), wide.begin() + length);
    const std::string_view datatype = trimmed(name);
    // These two are not compared, in front or behind.
    if (datatype == "DATE" || datatype == "TEXT") continue;
    const std::uint64_t digest = digestOf(datatype, std::span(record).first(length));
    if (inputFile().recordsRead <= linesInFront) {
      ++inFront[digest];
      hasHierarchy = hasHierarchy || datatype == "HIERARCH";
    } else if (!hasHierarchy || inFront[digest]-- <= 0) {
      tellFindings(inputFile());
      return false;
    }
  }
}

}  // namespace

void tellIfFileGoesOn(const ResultsFile& file, std::string_view fullName) {
  constexpr std::string_view routine = "tellIfFileGoesOn";
  selectFiles(routine, file, workingFile);
  // Taken before repeatsItself, which opens the file again and moves on through it. That happens
  // only if fileGoesOn says yes, so other files are not read twice.
  const std::int64_t linesRead = inputFile().recordsRead;
  const bool goesOn = fileGoesOn() && !repeatsItself(file, linesRead);
  useWorkingFile(routine);
  if (goesOn) tellFileGoesOn(fullName);
}

void tellFileGoesOn(std::string_view fullName) {
  say(asLost(1, asError),
      {"THE FILE GOES ON BEHIND ITS FIRST SUPERELEMENT, WHICH IS READ ALONE.", "FILE NAME = {}"},
      fullName);
}

bool savedSuperelement(int reference, bool beginsModel) {
  const int status = PSEL73(reference, beginsModel);
  // A good status is not enough: the storage below may have failed as well, and then there is no
  // status text to add.
  if (status >= 0 && !storageFailed()) return true;
  constexpr std::string_view notWritten = "ERROR: THE WORKING FILE COULD NOT BE WRITTEN.";
  if (status < 0) {
    say(asError, {notWritten, "{}"}, ETXT73(status));
  } else {
    say(asError, notWritten);
  }
  return false;
}

bool workingFileHasData() {
  return std::ranges::any_of(DATAGROUPS.groups, [](const DataGroup& group) {
    return isOfWorkingFile(group) && !isHierarchy(group);
  });
}

// One known group of another category than GENE decides for no at once. Known GENE groups alone
// give no, too; together with an unknown group they give yes.
bool workingFileHasUnknownDataAlone() {
  bool hasUnknown = false;
  for (const DataGroup& group : DATAGROUPS.groups) {
    if (!isOfWorkingFile(group) || isHierarchy(group)) continue;
    const Datatype* const datatype = datatypeNamed(group.name);
    if (datatype && datatype->category != "GENE") return false;
    hasUnknown = hasUnknown || !datatype;
  }
  return hasUnknown;
}

// Forget drops the groups from the table before RSEL73 runs. Hierarchy groups are spared unless
// they are to be released as well.
void releaseWorkingFile(Unsaved unsaved, Hierarchy hierarchy) {
  const bool withHierarchy = hierarchy == Hierarchy::Release;
  if (unsaved == Unsaved::Forget) {
    for (int k = std::ssize(DATAGROUPS.groups); k > 0; --k) {
      const DataGroup& group = dataGroup(tablePosition(k));
      if (isOfWorkingFile(group) && (withHierarchy || !isHierarchy(group)))
        forgetGroup(tablePosition(k));
    }
  }
  std::int64_t withAllGroups = 1, before = 0;
  (void)SMOD73("GET", "SPLIT", before);
  // The setting is changed for this one release and put back whatever RSEL73 answers, so later
  // calls find it as it was.
  if (withHierarchy) (void)SMOD73("PUT", "SPLIT", withAllGroups);
  (void)RSEL73();  // work arrays are all that it could fail to give back
  (void)SMOD73("PUT", "SPLIT", before);
}

// Clears the storage error first, drops everything unsaved, and then selects the file and the
// superelement anew. The mark is set behind useWorkingFile, because only then is outputFile the
// working file.
void returnToSavedData(std::string_view routine, int reference) {
  clearStorageError();
  releaseWorkingFile(Unsaved::Forget, Hierarchy::Release);
  useWorkingFile(routine);
  outputFile().hasReplacedData = true;
  (void)CSEL73(reference);  // a working file may hold no superelement yet
}

}  // namespace quandel
