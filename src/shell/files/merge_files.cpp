#include "shell/files/merge_files.h"

#include <algorithm>
#include <array>
#include <fstream>
#include <set>
#include <utility>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/questions.h"
#include "database/results/fetch_record.h"
#include "database/results/pointer_tables.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/replaced_files.h"
#include "kiftool/damaged_data.h"
#include "kiftool/record_reader.h"
#include "kiftool/result_records.h"
#include "kiftool/superelement_lists.h"
#include "operations/copy/result_case_gathering.h"
#include "operations/known_cases.h"
#include "operations/result_case_numbers.h"
#include "operations/result_cases.h"
#include "platform/file_names.h"
#include "platform/io_status.h"
#include "shell/files/case_places.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"
#include "workspace/superelement_access.h"
#include "workspace/working_file.h"

namespace quandel {
namespace {

constexpr std::string_view mergeRoutine = "MERGSQ";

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

// Series belong to the current superelement alone.
MergeOffsets withSeries(MergeOffsets offsets) {
  offsets.series = std::max(highestReference("RDSERIES"), highestReference("TDSERIES"));
  offsets.abscissa = highestReference("RVABSCIS");
  offsets.ordinate = highestReference("RVORDINA");
  return offsets;
}

// Whether a file has records of waves. Their names stand in all kinds of Interface Files as they
// are; a text that has one does no harm.
bool namesWaves(const std::string& path) {
  constexpr std::size_t nameLength = 8, block = 1 << 17;
  std::array<bool, 256> mayFollow{};  // behind the first letter
  for (const Datatype& datatype : KIFDICT()) {
    if (datatype.owner == RecordOwner::Wave && datatype.name.starts_with('W'))
      mayFollow[static_cast<unsigned char>(datatype.name[1])] = true;
  }
  std::ifstream file(path, std::ios::binary);
  std::vector<char> room(nameLength + block);
  std::size_t kept = 0;  // what may be the first part of a name
  while (file) {
    file.read(room.data() + kept, block);
    const std::string_view part(room.data(), kept + static_cast<std::size_t>(file.gcount()));
    for (std::size_t at = part.find('W'); at != part.npos; at = part.find('W', at + 1)) {
      if (at + 1 < part.size() && !mayFollow[static_cast<unsigned char>(part[at + 1])]) continue;
      const Datatype* datatype = datatypeNamed(trimmed(part.substr(at, nameLength)));
      if (datatype != nullptr && datatype->owner == RecordOwner::Wave) return true;
    }
    kept = std::min(part.size(), nameLength - 1);
    std::ranges::copy(part.substr(part.size() - kept), room.begin());
  }
  return false;
}

// Whether somebody who takes what is offered would merge an analysis with itself. Of several
// superelements one may be merged after the other, until this run has read all of their files.
bool wasMergedBefore(const MergedFiles& files, const std::vector<int>& superelements) {
  if (commandIsUnattended()) return false;
  const std::string fullName = files.fullName(files.name);
  if (absolutePath(fullName) == WORKINGFILE.modelFile) return true;
  if (superelements.empty()) return wasUsed(fullName);
  return std::ranges::all_of(superelements, [&](int reference) {
    const std::string name = superelementFile(FileOf::Results, hierarchyType(reference), reference);
    return wasUsed(files.fullName(name));
  });
}

// Whether a superelement has results already: those of another analysis are missed then.
bool hasFormerResults(int reference) {
  const bool isThere = CSEL73(reference) == 0 &&
                       std::ranges::any_of(storedReferences(RDRESREF::datatype), hasValues);
  (void)useTopSuperelement();
  return isThere;
}

// Whether the file of the top superelement is there.
bool findTopFile(const MergedFiles& files, bool isMerged, int top) {
  const int io = files.open(files.name);
  if (io == ioSuccess) {
    if (!isMerged) {
      say(asNote, {"NOTE: HIGHEST LEVEL FILE SPECIFIED IS FOUND,",
                   "      AND MERGED WITH ALL SUPERELEMENTS ALONE.", "MERGE CONTINUES."});
    }
    return closeReported(files.unit, 1);
  }
  say(asHarmless, {"{}", "FILE NAME = {}", "HIGHEST LEVEL CHECK IS IGNORED.", "MERGE CONTINUES."},
      IOSTXT(io), files.fullName(files.name));
  if (isMerged && hasFormerResults(top))
    say(asLost(1), "THE HIGHEST LEVEL HAS RESULTS, AND GETS NONE OF THIS ANALYSIS.");
  return false;
}

// The merged file may have brought records of the hierarchy. False after a report.
bool hierarchyIsWhole(const std::string& fullName) {
  std::vector<int> superelements;
  useWorkingFile(mergeRoutine);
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

// Merges one file into each superelement. A case has the same numbers in all of them.
class SuperelementMerger {
 public:
  explicit SuperelementMerger(const MergedFiles& files) : files_(files) {}

  // What the superelements have before the command. `chosen`: those to merge. False after a report.
  bool findCases(const SuperelementList& there, const std::vector<int>& chosen) {
    listed_ = there.listed;
    all_ = there.all();
    for (const int reference : there.all()) {
      const bool isChosen = std::ranges::find(chosen, reference) != chosen.end();
      int selected = reference;
      const int status = CSEL73(selected);
      if (status == referenceNotFound) continue;
      if (!isUsable(status, "SUPERELEMENT", reference) ||
          !isUsable(known_.numbers.addStored(), "RDRESREF", reference) ||
          (isChosen && !isUsable(ofChosen_.numbers.addStored(), "RDRESREF", reference)))
        return false;
      if (!isChosen) others_.push_back(reference);
    }
    if (!findTogether(chosen, ofChosen_)) return false;
    const ResultCases* const ofChosen = cases_;
    if (!findTogether(there.all(), known_)) return false;
    LoadsElsewhere loads;
    if (!others_.empty()) {
      compareRuns(*ofChosen);
      if (!laterCases_.empty() && !readLoadsElsewhere(loads)) return false;
    }
    places_ = CasePlaces(ofChosen_, *ofChosen, std::move(loads), all_.size() > 1);
    return true;
  }

  // Whether there is a file for a superelement that consists of others: it may have no data.
  bool hasFile(int reference) const {
    std::string name;
    return nameFile(reference, name) && files_.open(name) == ioSuccess &&
           closeReported(files_.unit, 1);
  }

  // Whether a superelement has the file that was named for the top one.
  bool hasTopFile(int reference) const {
    std::string name;
    return nameFile(reference, name) && upperCase(name) == upperCase(files_.name);
  }

  // Waves need numbers of their own kind in all superelements, also when only one file has them.
  void lookForWaves(const MergedFile& file) {
    std::string name = file.name;
    // Without a run beside which the file belongs both numbers go on alike, for waves or others.
    const bool goOnAlike =
        known_.numbers.lastLoadCase() == known_.lastReference() && laterCases_.empty();
    if (goOnAlike || hasWaves_ || known_.numbers.hasWaves() ||
        (name.empty() && !nameFile(file.reference, name)) || files_.open(name) != ioSuccess)
      return;
    hasWaves_ = namesWaves(finalFileName(files_.unit));
    (void)closeReported(files_.unit, 1);
  }

  // The superelement keeps all of the file or nothing. False after a report.
  bool merge(const MergedFile& file) {
    useWorkingFile(mergeRoutine);
    std::string name = file.name;
    if (name.empty() && !nameFile(file.reference, name)) return false;
    places_.begin(known_, *cases_, hasWaves_ || known_.numbers.hasWaves());
    bool withWaves = places_.haveWaves();
    for (bool isNew = true;; isNew = false) {
      const Outcome outcome = mergeNamed(name, file, isNew);
      if (outcome != Outcome::PlacedElsewhere) return outcome == Outcome::Merged;
      if (!std::exchange(withWaves, places_.haveWaves()) && withWaves) {
        say(asText, "THE FILE HAS WAVES, WHICH SHARE A NUMBER WITH THEIR CASES. MERGED AGAIN.");
        continue;
      }
      if (places_.movedLoads()) {
        say(asHarmless, "OTHER SUPERELEMENTS HAVE THESE LOADCASES ELSEWHERE, MERGED AGAIN THERE.");
        continue;
      }
      say(asHarmless,
          places_.wereInTheWay()
              ? "OTHER SUPERELEMENTS HAVE OTHER RESULTCASES THERE, MERGED AGAIN BEHIND THEM."
              : "OTHER SUPERELEMENTS HAVE THESE RESULTCASES ELSEWHERE, MERGED AGAIN THERE.");
    }
  }

  // When all is merged. False after a report.
  bool settleLoads() const { return absentLoads_.settle(all_); }

  // When all is merged: what a user should know of the new run.
  void tellOfRun() {
    if (merged_.empty()) return;
    different_.tell();
    if (others_.empty()) return;
    const int run = merged_.front().run;
    const std::vector<int> keys = keysWithRun(run);
    if (!keys.empty()) {
      say(asNote,
          {"NOTE: THE SUPERELEMENTS WITH KEY {} HAVE A RUN {} ALREADY.",
           "      IF IT IS ANOTHER ANALYSIS, CHANGE RESULTCASE-NUMBER GIVES IT ANOTHER RUN."},
          listed(keys), run);
    }
    const std::vector<int> missing = similarRuns();
    if (!missing.empty()) {
      say(asNote,
          {"NOTE: OTHER SUPERELEMENTS HAVE SUCH CASES AS RUN {}, WHICH IS MISSING HERE.",
           "      IF IT IS THIS ANALYSIS, CHANGE RESULTCASE-NUMBER GIVES RUN {} ITS NUMBER."},
          listed(missing), run);
    }
  }

 private:
  static std::string listed(const std::vector<int>& numbers) {
    constexpr std::size_t most = 10;
    std::string text;
    for (std::size_t i = 0; i < std::min(most, numbers.size()); ++i)
      text += (i == 0 ? "" : ", ") + std::to_string(numbers[i]);
    return numbers.size() > most ? text + " ..." : text;
  }
  // The first-level superelements that were not merged and have a run, by their keys.
  std::vector<int> keysWithRun(int run) const {
    std::vector<int> keys, references;
    for (const RDRESREF& one : laterCases_) {
      if (one.run == run) references.push_back(one.reference);
    }
    for (std::size_t key = 1; key <= listed_.size() && !references.empty(); ++key) {
      int selected = listed_[key - 1];
      const bool isOther = std::ranges::find(others_, selected) != others_.end();
      if (!isOther || CSEL73(selected) != 0) continue;
      RecordReader reader;
      const bool hasRun = std::ranges::any_of(references, [&](int reference) {
        RDRESREF own;
        return reader.fetch(own, {reference}) == 0 && own.run == run;
      });
      if (hasRun) keys.push_back(static_cast<int>(key));
    }
    return keys;
  }
  // Earlier runs in which the others alone have the merged cases.
  std::vector<int> similarRuns() const {
    std::set<int> runs;
    for (const auto& [reference, one] : missing_.all()) runs.insert(one.run);
    std::vector<int> similar;
    for (const int run : runs) {
      const bool hasAll = std::ranges::all_of(merged_, [&](RDRESREF one) {
        one.run = run;
        return sameCase(missing_, one) != nullptr;
      });
      if (hasAll) similar.push_back(run);
    }
    return similar;
  }

  static constexpr std::string_view skipped = "... MERGE OF SUPERELEMENT IS SKIPPED.";
  enum class Outcome { Merged, Failed, PlacedElsewhere, DefinedTooLate };

  static bool nameFile(int reference, std::string& name) {
    HIERARCH superelement;
    const int status = RecordReader().fetch(superelement, {reference});
    if (!isUsable(status, "HIERARCH", reference)) return false;
    name = superelementFile(FileOf::Results, superelement.type, reference);
    return true;
  }

  // By its type and index.
  static std::string nameOf(int reference) {
    HIERARCH superelement;
    if (RecordReader().fetch(superelement, {reference}) != 0)
      return std::to_string(identifiedType());
    return std::to_string(superelement.type) + "." + std::to_string(superelement.index);
  }

  bool findTogether(const std::vector<int>& superelements, CasesThere& there) {
    const ServiceStatus failure = findKnown(workingFile.unit, superelements, cases_);
    if (failure) return isUsable(-std::abs(failure.status), "RDRESREF");
    there.add(*cases_);
    return true;
  }

  // What the others have and the chosen ones don't.
  void compareRuns(const ResultCases& ofChosen) {
    for (const auto& [reference, one] : cases_->all()) {
      if (one.run > ofChosen_.highestRun) {
        laterCases_.push_back(one);
      } else if (sameCase(ofChosen, one) == nullptr) {
        missing_.set(one);
      }
    }
  }

  // The loads behind the cases of later runs. False after a report.
  bool readLoadsElsewhere(LoadsElsewhere& loads) const {
    LoadsOfCases* known = nullptr;
    if (const ServiceStatus failure = findKnown(workingFile.unit, others_, known))
      return isUsable(-std::abs(failure.status), RBLODCMB::datatype);
    std::vector<const RDRESREF*> severalLoads;
    for (const RDRESREF& one : laterCases_) {
      const std::span<const int> numbers = known->of(one.reference);
      if (numbers.size() == 1) loads.add(one.reference, one.run, {numbers.front()});
      if (numbers.size() > 1) severalLoads.push_back(&one);
    }
    for (const int other : others_) {
      if (severalLoads.empty()) break;
      int selected = other;
      if (!isUsable(CSEL73(selected), "SUPERELEMENT", other)) return false;
      RecordReader reader;
      for (const RDRESREF* const one : severalLoads) {
        RBLODCMB behind;
        if (reader.fetch(behind, {one->reference}) == 0)
          loads.add(one->reference, one->run, numbersOf(behind));
      }
    }
    return true;
  }

  // ISNEW: nothing was said of the file.
  Outcome mergeNamed(const std::string& name, const MergedFile& file, bool isNew) {
    const std::string fullName = files_.fullName(name);
    const bool isAnnounced = !file.announcement.empty();
    MergedDefinitions definitions;
    // One definition may name another one that stands behind it.
    for (int tries = 3; tries > 0; --tries) {
      const int io = files_.open(name);
      if (isAnnounced) say(asText, " ");
      if (io != ioSuccess) {
        say(asLost(1), {"{}", "FILE NAME = {}", skipped}, IOSTXT(io), fullName);
        return Outcome::Failed;
      }
      if (isAnnounced) say(asText, "{} {}", file.announcement, fullName);
      if (std::exchange(isNew, false)) tellOtherCase(fullName);
      definitions.beginAnew();
      const Outcome outcome = mergeOpened(file.reference, fullName, definitions);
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

  static void tellAbsent(int reference) {
    int top = 0;
    HIERARCH superelement;
    if (CSEL73(top) == 0) (void)RecordReader().fetch(superelement, {reference});
    say(asLost(1),
        {"SUPERELEMENT IS ABSENT ON WORKING FILE.",
         "IT HAS TYPE {}, INDEX {}. READ OF THE WHOLE MODEL BRINGS IT.", skipped},
        superelement.type, superelement.index);
  }

  // The result cases of the merged file as they stand now, in the order of their references. 0, or
  // the status with which they can't be read.
  int readMerged(std::vector<RDRESREF>& own) const {
    std::vector<int> references = places_.references();
    std::ranges::sort(references);
    references.erase(std::ranges::unique(references).begin(), references.end());
    own.reserve(references.size());
    RecordReader reader;
    RDRESREF one;
    for (const int reference : references) {
      const int status = reader.fetch(one, {reference});
      if (status < 0) return status;
      one.reference = reference;
      if (status == 0) own.push_back(one);
    }
    return 0;
  }

  Outcome mergeOpened(int reference, const std::string& fullName, MergedDefinitions& definitions) {
    const int found = CSEL73(reference);
    if (found != 0) {
      if (found == referenceNotFound) {
        tellAbsent(reference);
      } else {
        say(asLost(1), {"SUPERELEMENT IS DAMAGED ON WORKING FILE.", skipped});
      }
      clearStorageError();
      return Outcome::Failed;
    }
    const MergeOffsets offsets = withSeries(places_.offsets());
    selectFiles(mergeRoutine, {files_.unit, files_.form}, workingFile);
    const ModelDifferences before = different_;
    const int status = MRGOFS(offsets, files_.unit, files_.form, definitions, places_, different_);
    if (status == definedTooLate || status == placedElsewhere) {
      returnToSavedData(mergeRoutine);
      different_ = before;
      return status == definedTooLate ? Outcome::DefinedTooLate : Outcome::PlacedElsewhere;
    }
    if (status != 0) reportFailedCopy("ERROR: THE FILE COULD NOT BE MERGED.", fullName, status);
    Outcome outcome = status == 0 && hierarchyIsWhole(fullName) ? Outcome::Merged : Outcome::Failed;
    std::vector<RDRESREF> own;
    if (outcome == Outcome::Merged && !isUsable(readMerged(own), "RDRESREF", reference))
      outcome = Outcome::Failed;
    if (outcome == Outcome::Merged && !savedSuperelement(reference)) outcome = Outcome::Failed;
    if (outcome == Outcome::Merged) {
      for (const std::string_view name : {RDRESREF::datatype, WDRESREF::datatype})
        known_.highestReference = std::max(known_.highestReference, highestReference(name));
      for (const RDRESREF& one : own) {
        known_.highestRun = std::max(known_.highestRun, one.run);
        if (cases_->at(one.reference) == nullptr) cases_->set(one);
      }
      (void)known_.numbers.addStored();
      different_.properties.endSuperelement(nameOf(reference));
      places_.keep();
      absentLoads_.add(reference, places_.references(), places_.namedLoads,
                       ofChosen_.numbers.lastLoadCase());
      if (merged_.empty()) merged_ = std::move(own);
    } else {
      returnToSavedData(mergeRoutine);
      different_ = before;
    }
    return outcome;
  }

  const MergedFiles& files_;
  std::vector<int> listed_;           // superelements by the keys that users choose
  std::vector<int> all_, others_;     // and those that were not chosen
  CasesThere ofChosen_;               // before the command
  CasesThere known_;                  // of all superelements
  ResultCases* cases_ = nullptr;      // the same ones
  std::vector<RDRESREF> laterCases_;  // that the others alone have, in runs that come next
  ResultCases missing_;               // and in earlier runs
  std::vector<RDRESREF> merged_;      // those of the first file
  CasePlaces places_;
  bool hasWaves_ = false;  // the merged files
  AbsentLoads absentLoads_;
  ModelDifferences different_;
};

}  // namespace

int MERGSQ(int& TYPE, std::string& PREFIX) {
  useWorkingFile(mergeRoutine);
  if (!useTopSuperelement()) return -1;
  int answer = TYPE == 1 || TYPE == 2 ? TYPE : 2;
  if (!askAlternative(answer, answer, "TYPE OF INTERFACE FILE",
                      {"KIF-FORMATTED", "KIU-UNFORMATTED"}))
    return 0;
  const int kind = answer + 1;

  MergedFiles files;
  files.unit = WORKSTATE.interfaceRead;
  GETFXT(kind, files.extension, files.form);
  SuperelementList there;
  if (listSuperelements(workingFile.unit, there)) return -1;
  const bool hasNoHierarchy = there.listed.empty();
  std::string& name = REMEMBEREDNAMES.merge[kind];
  if (!askFilePrefix(PREFIX, PREFIX,
                     hasNoHierarchy ? "PREFIX OF FILE TO MERGE" : "PREFIX OF FILES TO MERGE"))
    return 0;
  const char* const question =
      hasNoHierarchy ? "NAME OF FILE TO MERGE" : "NAME OF HIGHEST LEVEL FILE";
  files.prefix = PREFIX;
  files.name = name;
  const bool isNamed = wasMergedBefore(files, there.listed) ? askFileName(name, noDefault, question)
                                                            : askFileName(name, name, question);
  if (!isNamed) return 0;
  files.name = name;
  moveFolderToPrefix(files.prefix, files.name);
  if (KIFLST(-1, there.listed) != 0) return -1;
  std::vector<int> selected;
  SELSUP(there.listed, selected);
  if (TRMNAT() || selected.empty()) return 0;

  const bool isSingleFile = !there.hasTopAbove();
  TYPE = kind;
  if (!isSingleFile)
    moveLeadToPrefix(kind, there.listed, files.prefix, files.name, FilesAre::Merged);
  // Superelements may be merged one after the other: those above come with all of them alone.
  const std::vector<int> meant = there.meantBy(selected);
  const bool withUpper = !isSingleFile && meant.size() > selected.size();
  bool withTop = false;
  if (!isSingleFile) {
    withTop = findTopFile(files, withUpper, there.top) && withUpper;
  } else if (const int io = files.open(files.name); io != ioSuccess) {
    say(asError, {"{}", "FILE NAME = {}", "MERGE COMMAND TERMINATED."}, IOSTXT(io),
        files.fullName(files.name));
    noteNothingDone();
    return -1;
  } else {
    (void)closeReported(files.unit, 1);
  }

  useWorkingFile(mergeRoutine);
  SuperelementMerger merger(files);
  const auto isMistaken = [&](int reference) {
    return reference != there.top && merger.hasTopFile(reference);
  };
  if (withTop && std::ranges::any_of(meant, isMistaken)) {
    withTop = false;
    say(asLost(1),
        {"THE FILE NAMED FOR THE HIGHEST LEVEL BELONGS TO ANOTHER SUPERELEMENT.", "FILE NAME = {}",
         "... MERGE OF THE HIGHEST LEVEL IS SKIPPED."},
        files.fullName(files.name));
  }
  std::vector<MergedFile> merged;
  for (const int reference : meant) {
    const bool isListed = std::ranges::find(there.references, reference) != there.references.end();
    if (isSingleFile) {
      merged.push_back({reference, files.name, ""});
    } else if (isListed) {
      merged.push_back({reference, "", "MERGING 1ST LEVEL FILE:"});
    } else if (reference != there.top) {
      if (merger.hasFile(reference) || hasFormerResults(reference))
        merged.push_back({reference, "", "MERGING HIGHER LEVEL FILE:"});
    } else if (withTop) {
      merged.push_back({reference, files.name, "MERGING HIGHEST LEVEL FILE:"});
    }
  }
  if (!merger.findCases(there, meant)) return -1;
  if (merged.size() > 1) {  // one file tells it while it is merged
    for (const MergedFile& file : merged) merger.lookForWaves(file);
  }
  bool isMerged = true;
  for (const MergedFile& file : merged) isMerged = !TRMNAT() && merger.merge(file) && isMerged;
  if (TRMNAT()) {
    giveUpCommand();  // all superelements have the results, or none
    useWorkingFile(mergeRoutine);
    return -1;
  }
  if (!merger.settleLoads()) isMerged = false;
  merger.tellOfRun();
  useWorkingFile(mergeRoutine);
  if (renewCaseLists(workingFile.unit) != 0) isMerged = false;
  return useTopSuperelement() && isMerged ? 0 : -1;
}

}  // namespace quandel
