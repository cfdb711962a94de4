#include "shell/files/merge_files.h"

#include <algorithm>
#include <fstream>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "database/results/fetch_record.h"
#include "database/results/pointer_tables.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "kiftool/damaged_data.h"
#include "kiftool/record_reader.h"
#include "kiftool/result_records.h"
#include "kiftool/superelement_lists.h"
#include "operations/copy/result_case_gathering.h"
#include "operations/known_cases.h"
#include "operations/result_case_numbers.h"
#include "operations/result_cases.h"
#include "platform/io_status.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/run_outcome.h"
#include "workspace/selected_files.h"
#include "workspace/working_file.h"

namespace quandel {
namespace {

constexpr std::string_view routine = "MERGSQ";
constexpr int topReference = 1;

struct MergedFiles {
  int unit = 0;
  std::string prefix, name, extension, form;

  int open(std::string_view fileName) const {
    return OPENRF(unit, prefix, fileName, extension, "OLD", form);
  }
  std::string fullName(std::string_view fileName) const {
    return fullFileName(prefix, fileName, extension);
  }
};

// What several superelements of the working file have together.
struct CasesThere {
  std::vector<int> superelements;
  TakenCaseNumbers numbers;
  int highestReference = 0, highestRun = 0;

  [[nodiscard]] int add(int superelement) {  // the current one
    superelements.push_back(superelement);
    return numbers.addStored();
  }
  void add(const ResultCases& cases) {
    highestReference = std::max(highestReference, cases.highestReference());
    highestRun = std::max(highestRun, cases.highestRun());
  }
  int lastReference() const { return std::max(highestReference, numbers.lastResultCase()); }
};

// The result cases of the current superelement that were not there before.
std::vector<int> casesBehind(int last) {
  std::vector<int> references;
  DataGroup* const group = IDGR73(RDRESREF::datatype).group;
  if (group == nullptr) return references;
  // There may be thousands of others: the entry of a case has its reference.
  for (std::int64_t entry = last; (entry = nextFilledEntry(*group, entry + 1)) != 0;)
    references.push_back(static_cast<int>(entry));
  return references;
}

// Series belong to the current superelement alone.
MergeOffsets offsetsBehind(const CasesThere& there, bool withWaves) {
  MergeOffsets offsets{
      .resultCase = there.lastReference(),
      .run = there.highestRun,
      .loadCase = there.numbers.lastLoadCase(),
      .series = std::max(highestReference("RDSERIES"), highestReference("TDSERIES")),
      .abscissa = highestReference("RVABSCIS"),
      .ordinate = highestReference("RVORDINA")};
  // A wave has the number of its load case and of its result case.
  if (withWaves || there.numbers.hasWaves())
    offsets.resultCase = offsets.loadCase = std::max(offsets.resultCase, offsets.loadCase);
  return offsets;
}

// Whether a file has records of waves. Their names stand in all kinds of Interface Files as they
// are; a text that has one does no harm.
bool namesWaves(const std::string& path) {
  constexpr std::size_t nameLength = 8, block = 1 << 20;
  std::ifstream file(path, std::ios::binary);
  std::string part;
  while (file) {
    const std::size_t kept = std::min(part.size(), nameLength - 1);
    part.erase(0, part.size() - kept);
    part.resize(kept + block);
    file.read(part.data() + kept, block);
    part.resize(kept + file.gcount());
    for (std::size_t at = part.find('W'); at != part.npos; at = part.find('W', at + 1)) {
      const Datatype* datatype =
          datatypeNamed(trimmed(std::string_view(part).substr(at, nameLength)));
      if (datatype != nullptr && datatype->owner == RecordOwner::Wave) return true;
    }
  }
  return false;
}

// Whether the file of the top superelement is there.
bool findTopFile(const MergedFiles& files, bool isMerged) {
  const int io = files.open(files.name);
  if (io == ioSuccess) {
    if (!isMerged) {
      say(asNote, {"NOTE: HIGHEST LEVEL FILE SPECIFIED IS FOUND,",
                   "      AND MERGED WITH ALL SUPERELEMENTS ALONE.", "MERGE CONTINUES."});
    }
    return closeReported(files.unit, 1);
  }
  say(asWarning, {"{}", "FILE NAME = {}", "HIGHEST LEVEL CHECK IS IGNORED.", "MERGE CONTINUES."},
      IOSTXT(io), files.fullName(files.name));
  return false;
}

// The merged file may have brought records of the hierarchy. False after a report.
bool hierarchyIsWhole(const std::string& fullName) {
  std::vector<int> superelements;
  useWorkingFile(routine);
  const bool isChanged = std::ranges::any_of(DATAGROUPS.groups, [](const DataGroup& group) {
    return group.name == "HIERARCH" && group.IFTAB == workingFile.unit &&
           (group.headerChanged || group.temporary);
  });
  if (!isChanged || GESLST(1, superelements) == 0) return true;
  say(asError,
      {"ERROR: THE HIERARCHY OF SUPERELEMENTS IS NOT COMPLETE, THE FILE IS NOT MERGED.",
       "FILE NAME = {}"},
      fullName);
  return false;
}

// A superelement and its file.
struct MergedFile {
  int reference = 0;
  std::string name;               // without prefix and extension; empty: as it is called
  std::string_view announcement;  // empty: none
};

// Merges one file into each superelement. A case has the same numbers in all of them: the merged
// ones must not get those that another case has elsewhere.
class SuperelementMerger {
 public:
  explicit SuperelementMerger(const MergedFiles& files) : files_(files) {}

  // The cases of a superelement. False after a report.
  bool take(int reference, bool isSelected) {
    const int status = CSEL73(reference);
    if (status == referenceNotFound) return true;
    return isUsable(status, "SUPERELEMENT", reference) &&
           isUsable(known_.add(reference), "RDRESREF", reference) &&
           (!isSelected || isUsable(ofSelected_.add(reference), "RDRESREF", reference));
  }
  // When all are taken. False after a report.
  bool findCases() {
    for (CasesThere* there : {&ofSelected_, &known_}) {
      const ServiceStatus failure = findKnown(workingFile.unit, there->superelements, cases_);
      if (failure) return isUsable(-std::abs(failure.status), "RDRESREF");
      there->add(*cases_);
    }
    return true;
  }

  // Whether there is a file for a superelement that consists of others: it may have no data.
  bool hasFile(int reference) const {
    std::string name;
    return nameFile(reference, name) && files_.open(name) == ioSuccess &&
           closeReported(files_.unit, 1);
  }

  // Waves need numbers of their own kind in all superelements, also when only one file has them.
  void lookForWaves(const MergedFile& file) {
    std::string name = file.name;
    const TakenCaseNumbers& there = known_.numbers;
    const bool makesNoDifference =
        hasWaves_ || there.hasWaves() || there.lastLoadCase() == known_.lastReference();
    if (makesNoDifference || (name.empty() && !nameFile(file.reference, name)) ||
        files_.open(name) != ioSuccess)
      return;
    hasWaves_ = namesWaves(finalFileName(files_.unit));
    (void)closeReported(files_.unit, 1);
  }

  // The superelement keeps all of the file or nothing. False after a report.
  bool merge(const MergedFile& file) {
    useWorkingFile(routine);
    std::string name = file.name;
    if (name.empty() && !nameFile(file.reference, name)) return false;
    // The selected superelements go on together, also when others are merged later.
    for (const CasesThere* before : {&ofSelected_, &known_}) {
      const Outcome outcome = mergeNamed(name, *before, file);
      if (outcome != Outcome::Contradicts) return outcome == Outcome::Merged;
      say(asWarning, "OTHER SUPERELEMENTS HAVE OTHER RESULTCASES THERE, MERGED AGAIN BEHIND THEM.");
    }
    return false;
  }

 private:
  static constexpr std::string_view skipped = "... MERGE OF SUPERELEMENT IS SKIPPED.";
  enum class Outcome { Merged, Failed, Contradicts, DefinedTooLate };

  static bool nameFile(int reference, std::string& name) {
    constexpr int longestName = 260;
    HIERARCH superelement;
    const int status = RecordReader().fetch(superelement, {reference});
    if (!isUsable(status, "HIERARCH", reference)) return false;
    (void)KIFRNM(reference, superelement.type, longestName, name);  // without a type: no such file
    return true;
  }

  Outcome mergeNamed(const std::string& name, const CasesThere& before, const MergedFile& file) {
    const std::string fullName = files_.fullName(name);
    const bool isAnnounced = !file.announcement.empty();
    MergedDefinitions definitions;
    // One definition may name another one that stands behind it.
    for (int tries = 3; tries > 0; --tries) {
      const int io = files_.open(name);
      if (isAnnounced) say(asText, " ");
      if (io != ioSuccess) {
        say(asWarning, {"{}", "FILE NAME = {}", skipped}, IOSTXT(io), fullName);
        return Outcome::Failed;
      }
      if (isAnnounced) say(asText, "{} {}", file.announcement, fullName);
      definitions.beginAnew();
      const Outcome outcome = mergeBehind(before, file.reference, fullName, definitions);
      (void)closeReported(files_.unit, 1);
      if (outcome != Outcome::DefinedTooLate) return outcome;
      say(asText, "DEFINITIONS OF RESULTS STAND BEHIND WHAT NAMES THEM, MERGED AGAIN.");
    }
    say(asError,
        {"ERROR: DEFINITIONS OF RESULTS STAND TWICE IN THE FILE, AND DIFFER. IT IS NOT MERGED.",
         "FILE NAME = {}"},
        fullName);
    return Outcome::Failed;
  }

  Outcome mergeBehind(const CasesThere& before, int reference, const std::string& fullName,
                      MergedDefinitions& definitions) {
    const int found = CSEL73(reference);
    if (found != 0) {
      say(asWarning, {found == referenceNotFound ? "SUPERELEMENT IS ABSENT ON WORKING FILE."
                                                 : "SUPERELEMENT IS DAMAGED ON WORKING FILE.",
                      skipped});
      clearStorageError();
      return Outcome::Failed;
    }
    const MergeOffsets offsets = offsetsBehind(before, hasWaves_ || known_.numbers.hasWaves());
    selectFiles(routine, {files_.unit, files_.form}, workingFile);
    const int status = MRGOFS(offsets, files_.unit, files_.form, definitions);
    if (status == definedTooLate) {
      returnToSavedData(routine);
      return Outcome::DefinedTooLate;
    }
    if (status != 0) reportFailedCopy("ERROR: THE FILE COULD NOT BE MERGED.", fullName, status);
    Outcome outcome = status == 0 && hierarchyIsWhole(fullName) ? Outcome::Merged : Outcome::Failed;
    ResultCases there;
    const std::vector<int> merged = casesBehind(ofSelected_.lastReference());
    if (outcome == Outcome::Merged && !isUsable(there.addStored(merged), "RDRESREF", reference))
      outcome = Outcome::Failed;
    if (outcome == Outcome::Merged && !agreesWithOthers(there)) outcome = Outcome::Contradicts;
    if (outcome == Outcome::Merged && !savedSuperelement(reference)) outcome = Outcome::Failed;
    if (outcome == Outcome::Merged) {
      there.noteHighest();
      known_.add(there);
      (void)cases_->addStored(merged);  // they were read just now
      (void)known_.numbers.addStored();
    } else {
      returnToSavedData(routine);
    }
    return outcome;
  }

  // THERE: the merged ones. Those that were there before may contradict each other.
  bool agreesWithOthers(const ResultCases& there) const {
    return std::ranges::all_of(there.all(), [&](const auto& entry) {
      const auto& [reference, one] = entry;
      const RDRESREF* other = cases_->at(reference);
      return other == nullptr || isSameCase(*other, one);
    });
  }

  const MergedFiles& files_;
  CasesThere ofSelected_;         // before the command
  CasesThere known_;              // of all superelements
  ResultCases* cases_ = nullptr;  // the same ones
  bool hasWaves_ = false;         // the merged files
};

// The user has broken the command off when some superelements had the results already. Of a named
// file all is given up; a scratch file has nothing to go back to.
void endBetweenSuperelements(const std::vector<int>& left) {
  if (WORKINGFILE.mode != scratchFile) return giveUpCommand();
  std::string references;
  for (const int reference : left)
    references += (references.empty() ? "" : ", ") + std::to_string(reference);
  say(asWarning,
      {"MERGE WAS BROKEN OFF. THE OTHER SUPERELEMENTS HAVE THE RESULTS, THESE DON'T:",
       "FILE REF. {}"},
      references);
}

}  // namespace

int MERGSQ(int& TYPE, std::string& PREFIX) {
  useWorkingFile(routine);
  if (!useTopSuperelement()) return -1;
  int answer = TYPE == 1 || TYPE == 2 ? TYPE : 2;
  if (!askAlternative(answer, answer, "TYPE OF INTERFACE FILE",
                      {"KIF-FORMATTED", "KIU-UNFORMATTED"}))
    return 0;
  const int kind = answer + 1;

  MergedFiles files;
  files.unit = WORKSTATE.interfaceRead;
  GETFXT(kind, files.extension, files.form);
  std::vector<int> superelements, selected;
  if (GESLST(1, superelements) != 0) return -1;
  const bool hasNoHierarchy = superelements.empty();
  std::string& name = REMEMBEREDNAMES.merge[kind];
  if (!askText(PREFIX, PREFIX,
               hasNoHierarchy ? "PREFIX OF FILE TO MERGE" : "PREFIX OF FILES TO MERGE"))
    return 0;
  if (!askText(name, name, hasNoHierarchy ? "NAME OF FILE TO MERGE" : "NAME OF HIGHEST LEVEL FILE"))
    return 0;
  files.prefix = PREFIX;
  files.name = name;
  moveFolderToPrefix(files.prefix, files.name);
  if (KIFLST(-1, superelements) != 0) return -1;
  SELSUP(superelements, selected);
  if (TRMNAT() || selected.empty()) return 0;

  const bool isSingleFile = hasNoHierarchy || superelements == std::vector{topReference};
  TYPE = kind;
  if (!isSingleFile) moveLeadToPrefix(kind, selected, files.prefix, files.name, FilesAre::Read);
  // Superelements may be merged one after the other: those above come with all of them alone.
  const bool withUpper = !isSingleFile && std::ranges::all_of(superelements, [&](int reference) {
    return std::ranges::find(selected, reference) != selected.end();
  });
  bool withTop = false;
  if (!isSingleFile) {
    withTop = findTopFile(files, withUpper) && withUpper;
  } else if (const int io = files.open(files.name); io != ioSuccess) {
    say(asError, {"{}", "FILE NAME = {}", "MERGE COMMAND TERMINATED."}, IOSTXT(io),
        files.fullName(files.name));
    return -1;
  } else {
    (void)closeReported(files.unit, 1);
  }

  useWorkingFile(routine);
  SuperelementMerger merger(files);
  for (const int reference : hasNoHierarchy ? selected : superelements) {
    if (!merger.take(reference, std::ranges::find(selected, reference) != selected.end()))
      return -1;
  }
  std::vector<MergedFile> merged;
  for (const int reference : selected) {
    merged.push_back(isSingleFile ? MergedFile{reference, files.name, ""}
                                  : MergedFile{reference, "", "MERGING 1ST LEVEL FILE:"});
  }
  for (const int reference : withUpper ? superelementsAbove(selected) : std::vector<int>()) {
    if (merger.hasFile(reference)) merged.push_back({reference, "", "MERGING HIGHER LEVEL FILE:"});
  }
  if (withTop) merged.push_back({topReference, files.name, "MERGING HIGHEST LEVEL FILE:"});
  for (std::size_t i = selected.size(); i < merged.size(); ++i) {
    if (!merger.take(merged[i].reference, true)) return -1;
  }
  if (!merger.findCases()) return -1;
  for (const MergedFile& file : merged) merger.lookForWaves(file);
  bool isMerged = true;
  std::vector<int> left;
  for (const MergedFile& file : merged) {
    const bool hasFailed = TRMNAT() || !merger.merge(file);
    if (hasFailed && TRMNAT()) left.push_back(file.reference);
    isMerged = isMerged && !hasFailed;
  }
  if (!left.empty() && left.size() < merged.size()) endBetweenSuperelements(left);
  useWorkingFile(routine);
  if (!RUNOUTCOME.givesUpCommand && renewCaseLists(workingFile.unit) != 0) isMerged = false;
  return useTopSuperelement() && isMerged ? 0 : -1;
}

}  // namespace quandel
