#include "shell/files/merge_files.h"

#include <algorithm>
#include <cmath>
#include <type_traits>
#include <utility>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "database/results/fetch_record.h"
#include "database/results/file_findings.h"
#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/store_record.h"
#include "database/results/superelement_selection.h"
#include "foundation/elements/element_types.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "kiftool/damaged_data.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/merged_definitions.h"
#include "kiftool/record_copy.h"
#include "kiftool/record_reader.h"
#include "kiftool/result_records.h"
#include "kiftool/superelement_lists.h"
#include "kiftool/whole_record.h"
#include "operations/copy/load_cases.h"
#include "operations/copy/result_case_gathering.h"
#include "operations/result_cases.h"
#include "platform/io_status.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/run_outcome.h"
#include "workspace/selected_files.h"

namespace quandel {
namespace {

constexpr std::string_view routine = "MERGSQ";

// --- what is there already ------------------------------------------------------------------

int highestRun(const ResultCases& cases) {
  int highest = 0;
  for (const auto& [reference, one] : cases.all()) highest = std::max(highest, one.run);
  return highest;
}

// Of the current superelement of the working file; the result cases of `cases` are there.
bool findOffsets(const ResultCases& cases, MergeOffsets& offsets) {
  LoadCases loads;
  if (!isUsable(loads.addStored(), "WDRESREF")) return false;
  offsets = {.resultCase = cases.highestReference(),
             .run = highestRun(cases),
             .loadCase = loads.highest(),
             .series = highestReference("RDSERIES"),
             .abscissa = highestReference("RVABSCIS"),
             .ordinate = highestReference("RVORDINA")};
  // A wave belongs to the result case and to the load case of its number.
  if (const int waves = highestReference(WDRESREF::datatype); waves > 0)
    offsets.resultCase = offsets.loadCase = std::max({waves, offsets.resultCase, offsets.loadCase});
  return true;
}

// --- merging one file -----------------------------------------------------------------------

int store(std::string_view name, std::span<float> record) {
  int room = record.size();
  return PRES73(name, room, record, room);
}
int store(std::string_view name, std::span<double> record) {
  int room = record.size();
  return PRES73_D(name, room, record, room);
}

class FileMerger {
 public:
  FileMerger(const MergeOffsets& offsets, ResultsFile merged)
      : offsets_(offsets), merged_(merged) {}

  int run() {
    int status = mergeAll();
    reportNotStored();
    if (status == 0 && definitions_.cameTooLate()) {
      say(asError, {"ERROR: DEFINITIONS OF RESULTS STAND BEHIND THE RESULTS, AND DIFFER FROM THOSE",
                    "       OF THE WORKING FILE."});
      status = -recordNotWritten;
    }
    compareCounts("ELEMENTS", elements_);
    compareCounts("NODES", nodes_);
    // Behind a hierarchy the superelement may stand twice.
    if (status == 0 && !hasHierarchy_) tellIfFileGoesOn(merged_, finalFileName(merged_.unit));
    // The results are merged all the same.
    if (differs_) noteFailedCommand();
    return status;
  }

 private:
  static bool isEnd(int status) {
    return status == endOfResults || status == endOfSuperelement || status == -endOfResults;
  }

  int mergeAll() {
    constexpr int recordsBetweenChecks = 1000;
    for (int records = 0;; ++records) {
      const int status = inDoublePrecision_ ? mergeNext(doubleReading, doubles_)
                                            : mergeNext(baseReading, singles_);
      if (status == precisionChanged) {
        inDoublePrecision_ = !inDoublePrecision_;
      } else if (status == endOfSuperelement && !hasResults_) {
        identified_ = false;  // they may stand behind a block with the hierarchy alone
      } else if (isEnd(status)) {
        if (!hasModel_) return -endOfResults;
        WRDATE();
        return 0;
      } else if (status != 0) {
        return status;
      }
      if (records % recordsBetweenChecks == 0 && TRMNAT()) return copyInterrupted;
    }
  }

  // 0 when a record was dealt with, else why there is none or why it could not be stored.
  template <class Number>
  int mergeNext(const ReadingFamily<Number>& family, std::vector<Number>& buffer) {
    int length = 0;
    const int status = readWhole(family, name_, buffer, length).status;
    if (status != 0) return status;
    name_ = trimmed(name_);
    if (!identified_) {
      if (name_ == HIERARCH::datatype) hasHierarchy_ = true;
      if (name_ != "IDENT") return 0;
      identified_ = hasModel_ = true;
      elements_ = nodes_ = {};
      return 0;
    }
    if (name_ != previousName_) beginGroup();
    return treat(std::span(buffer).first(std::max(length, 0)));
  }

  void beginGroup() {
    reportNotStored();
    previousName_ = name_;
    isAnnounced_ = false;
    int IND, NREF;
    (void)IDGR73(name_, IND, NREF, recordType_);
    action_ = mergeAction(name_, recordType_);
    if (action_ == MergeAction::Ignore) announce("DATA $$$$$$$$ WILL BE IGNORED.");
  }

  void announce(std::string_view line) {
    if (!std::exchange(isAnnounced_, true)) say(asText, line, name_);
  }

  template <class Number>
  int treat(std::span<Number> record) {
    switch (action_) {
      case MergeAction::Ignore:
        if (name_ == GNODE::datatype) checkNode(record);
        if (name_ == GCOORD::datatype) checkCoordinates(record);
        return 0;
      case MergeAction::CheckElement:
        checkElement(record);
        return 0;
      case MergeAction::Define:
        if (isDefined(record)) {
          announce("DATA $$$$$$$$ WILL BE IGNORED.");
          return 0;
        }
        break;
      case MergeAction::Store:
        renumberRecord(name_, recordType_, offsets_, record);
        definitions_.repoint(name_, record);
        break;
    }
    hasResults_ = hasResults_ || isRenumbered(name_, recordType_);
    if (!isAnnounced_) createTable(std::is_same_v<Number, double>);
    announce("DATA $$$$$$$$ IS BEING MERGED.");
    const int status = store(name_, record);
    if (status == recordAlreadyEstablished && isRenumbered(name_, recordType_)) ++notStored_;
    return status == referenceOutsideTable || status == recordAlreadyEstablished ? 0 : status;
  }

  // The result data base knows the references of its own datatypes; of the others the dictionary
  // does.
  void createTable(bool isDouble) {
    int IND, NREF, IREC;
    if (IDGW73(name_, IND, NREF, IREC) != unknownDataGroup) return;
    const Datatype* datatype = datatypeNamed(name_);
    if (datatype == nullptr) return;
    constexpr std::array notKnown = {-1, -1, -1};
    (void)PTAB73(name_, notKnown,
                 (isDouble ? 200 : 0) + datatype->references);  // a failure shows when storing
  }

  // --- looking into the working file ---

  void readWorkingFile() { selectFiles(routine, workingFile, workingFile); }
  void readMergedFile() { selectFiles(routine, merged_, workingFile); }

  // The working file's record with this reference; empty when there is none.
  std::span<const float> recordThere(int reference) {
    const ComparesInSinglePrecision comparing;
    readWorkingFile();
    const int status = fetchWhole(name_, {reference}, there_);
    readMergedFile();
    return status == 0 ? numbersOf(there_) : std::span<const float>();
  }

  // What the merged file has of a datatype, and the working file.
  struct Counts {
    int merged = 0, there = 0;
  };
  void count(Counts& counts) {
    if (counts.merged++ > 0) return;
    readWorkingFile();
    counts.there = groupSize(name_).records;
    readMergedFile();
  }
  void compareCounts(std::string_view what, const Counts& counts) {
    if (counts.merged == counts.there) return;
    say(asWarning, {"DIFFERENT NUMBER OF {} IN MODELS", "$$$$$$$$   $$$$$$$$"}, what, counts.merged,
        counts.there);
    differs_ = true;
  }

  template <class Number>
  bool isDefined(std::span<Number> definition) {
    definitions_.repoint(name_, definition);
    readWorkingFile();
    const bool isNew = definitions_.isNew(name_, definition);
    readMergedFile();
    return !isNew;
  }

  template <class Number>
  static int field(std::span<Number> numbers, std::size_t i) {
    return i <= numbers.size() ? nearestInteger(numbers[i - 1]) : 0;
  }

  template <class Number>
  void checkElement(std::span<Number> record) {
    count(elements_);
    const int externalNumber = field(record, 2);
    const std::span<const float> there = recordThere(field(record, 3));
    if (there.empty()) {
      say(asWarning, {"DIFFERENT NUMBER OF ELEMENTS", "ELEMENT $$$$$$$$ NOT FOUND"},
          externalNumber);
      differs_ = true;
      return;
    }
    const int type = field(record, 4), typeThere = field(there, 4);
    if (type != typeThere) {
      say(asWarning, "ELEMENT {} IS OF TYPE {} IN THE MERGED FILE, NOT {}", externalNumber, type,
          typeThere);
      differs_ = true;
    }
    int nodes = 0;
    (void)ELTNND(type, nodes);
    if (nodes == -1) nodes = field(record, 5);
    const std::size_t last =
        std::min<std::size_t>(std::max(nodes, 0) + 5, std::max(record.size(), there.size()));
    for (std::size_t i = 6; i <= last; ++i) {
      const int node = field(record, i), nodeThere = field(there, i);
      if (node == nodeThere) continue;
      say(asWarning,
          {"ELEMENTS IN MODEL CONNECTED DIFFERENTLY", "$$$$$$$$ NOT EQUAL FOR ELEMENT $$$$$$$$",
           "NODE $$$$$$$$ NOT EQUAL TO $$$$$$$$"},
          name_, externalNumber, node, nodeThere);
      differs_ = true;
    }
  }

  // Results belong to a node by its internal number: the same node must have the same two numbers.
  template <class Number>
  void checkNode(std::span<Number> record) {
    count(nodes_);
    if (nodes_.there == 0) return;
    const int internalNumber = field(record, 3), number = field(record, 2);
    const int numberThere = field(recordThere(internalNumber), 2);
    if (static_cast<float>(number) == static_cast<float>(numberThere)) return;
    say(asWarning, "NODE {} OF THE MERGED FILE IS NODE {} OF THE MODEL", number, numberThere);
    differs_ = true;
  }

  template <class Number>
  void checkCoordinates(std::span<Number> record) {
    constexpr float rounding = 1.0E-5F;  // of what the node's largest coordinate is
    const std::span<const float> there = recordThere(field(record, 2));
    if (there.size() < 5 || record.size() < 5) return;
    float largest = 0, difference = 0;
    for (std::size_t i = 2; i < 5; ++i) {
      const float merged = record[i];
      largest = std::max({largest, std::abs(merged), std::abs(there[i])});
      difference = std::max(difference, std::abs(merged - there[i]));
    }
    if (difference <= rounding * largest) return;
    say(asWarning,
        {"INTERNAL NODE {} LIES ELSEWHERE IN THE MERGED FILE:", "  {} {} {}", "NOT  {} {} {}"},
        field(record, 2), record[2], record[3], record[4], there[2], there[3], there[4]);
    differs_ = true;
  }

  // Renumbered records find their place taken only when the working file has values of result cases
  // that it does not list.
  void reportNotStored() {
    if (notStored_ == 0) return;
    say(asWarning, "WARNING: $$$$$$$$ RECORDS OF $$$$$$$$ WERE THERE ALREADY AND ARE NOT MERGED.",
        notStored_, previousName_);
    differs_ = true;
    notStored_ = 0;
  }

  MergeOffsets offsets_;
  MergedDefinitions definitions_;
  ResultsFile merged_;
  std::vector<float> singles_;
  std::vector<double> doubles_;
  bool inDoublePrecision_ = false;

  std::string name_, previousName_;
  int recordType_ = 0;
  MergeAction action_ = MergeAction::Store;
  bool identified_ = false;  // the records up to the first IDENT say what the file is
  bool hasModel_ = false, hasResults_ = false, hasHierarchy_ = false;  // the file, so far
  bool isAnnounced_ = false;
  int notStored_ = 0;
  Counts elements_, nodes_;
  bool differs_ = false;  // the model, or not all could be merged
  Record there_;
};

void reportOffset(std::string_view line, int offset) {
  if (offset > 0) say(asText, line, offset);
}

}  // namespace

int MRGOFS(const MergeOffsets& OFFS, int UNIT, std::string_view FORM) {
  reportOffset("INTERNAL RESULTCASE OFFSET : $$$$$$", OFFS.resultCase);
  reportOffset("RUN NUMBER OFFSET          : $$$$$$", OFFS.run);
  reportOffset("LOCAL LOADCASE OFFSET      : $$$$$$", OFFS.loadCase);
  reportOffset("SERIES NUMBER OFFSET       : $$$$$$", OFFS.series);
  return FileMerger(OFFS, {UNIT, FORM}).run();
}

// --- the command ----------------------------------------------------------------------------

namespace {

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

void useWorkingFile() { selectFiles(routine, workingFile, workingFile); }

// The highest-level file is only looked for.
void lookForTopFile(const MergedFiles& files) {
  const int io = files.open(files.name);
  if (io != ioSuccess) {
    say(asWarning, {"{}", "FILE NAME = {}", "HIGHEST LEVEL CHECK IS IGNORED.", "MERGE CONTINUES."},
        IOSTXT(io), files.fullName(files.name));
    return;
  }
  say(asWarning, {"NOTE: HIGHEST LEVEL FILE SPECIFIED IS FOUND,",
                  "      BUT CHECK OF CONTENTS IS NOT IMPLEMENTED.", "MERGE CONTINUES."});
  (void)closeReported(files.unit, 1);
}

// The merged file may have brought records of the hierarchy. False after a report.
bool hierarchyIsWhole(const std::string& fullName) {
  std::vector<int> superelements;
  useWorkingFile();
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

// Merges one file into each superelement. A result case has the same reference in all of them: the
// merged ones must not get one that another case has elsewhere.
class SuperelementMerger {
 public:
  explicit SuperelementMerger(const MergedFiles& files) : files_(files) {}

  // The result cases of a superelement. False after a report.
  bool take(int reference, bool isSelected) {
    const int status = CSEL73(reference);
    if (status == referenceNotFound) return true;
    return isUsable(status, "SUPERELEMENT", reference) &&
           isUsable(known_.addStored(), "RDRESREF", reference) &&
           (!isSelected || isUsable(ofSelected_.addStored(), "RDRESREF", reference));
  }

  // NAME: of the file, without prefix and extension; empty: as its superelement is called. The
  // superelement keeps all of it or nothing. False after a report.
  bool merge(int reference, std::string name) {
    useWorkingFile();
    const bool isFirstLevel = name.empty();
    if (isFirstLevel && !nameFile(reference, name)) return false;
    // The selected superelements go on together, also when others are merged later.
    for (const ResultCases* before : {&ofSelected_, &known_}) {
      const int io = files_.open(name);
      if (isFirstLevel) say(asText, " ");
      if (io != ioSuccess) {
        say(asWarning, {"{}", "FILE NAME = {}", skipped}, IOSTXT(io), files_.fullName(name));
        return false;
      }
      if (isFirstLevel) say(asText, "MERGING 1ST LEVEL FILE: {}", files_.fullName(name));
      const Outcome outcome = mergeBehind(*before, reference, files_.fullName(name));
      (void)closeReported(files_.unit, 1);
      if (outcome != Outcome::Contradicts) return outcome == Outcome::Merged;
      say(asWarning, "OTHER SUPERELEMENTS HAVE OTHER RESULTCASES THERE, MERGED AGAIN BEHIND THEM.");
    }
    return false;
  }

 private:
  static constexpr std::string_view skipped = "... MERGE OF SUPERELEMENT IS SKIPPED.";
  enum class Outcome { Merged, Failed, Contradicts };

  static bool nameFile(int reference, std::string& name) {
    constexpr int longestName = 260;
    HIERARCH superelement;
    const int status = RecordReader().fetch(superelement, {reference});
    if (!isUsable(status, "HIERARCH", reference)) return false;
    (void)KIFRNM(reference, superelement.type, longestName, name);  // without a type: no such file
    return true;
  }

  Outcome mergeBehind(const ResultCases& before, int reference, const std::string& fullName) {
    const int found = CSEL73(reference);
    if (found != 0) {
      say(asWarning, {found == referenceNotFound ? "SUPERELEMENT IS ABSENT ON WORKING FILE."
                                                 : "SUPERELEMENT IS DAMAGED ON WORKING FILE.",
                      skipped});
      clearStorageError();
      return Outcome::Failed;
    }
    MergeOffsets offsets;
    if (!findOffsets(before, offsets)) return Outcome::Failed;
    selectFiles(routine, {files_.unit, files_.form}, workingFile);
    const int status = MRGOFS(offsets, files_.unit, files_.form);
    if (status != 0) reportFailedCopy("ERROR: THE FILE COULD NOT BE MERGED.", fullName, status);
    Outcome outcome = status == 0 && hierarchyIsWhole(fullName) ? Outcome::Merged : Outcome::Failed;
    ResultCases there;
    if (outcome == Outcome::Merged && !isUsable(there.addStored(), "RDRESREF", reference))
      outcome = Outcome::Failed;
    if (outcome == Outcome::Merged && !agreesWithOthers(there)) outcome = Outcome::Contradicts;
    if (outcome == Outcome::Merged && !savedSuperelement(reference)) outcome = Outcome::Failed;
    if (outcome == Outcome::Merged) {
      (void)known_.addStored();  // it was read just now
    } else {
      returnToSavedData(routine);
    }
    return outcome;
  }

  // Cases that were there before may contradict each other; they are not looked at.
  bool agreesWithOthers(const ResultCases& there) const {
    return std::ranges::all_of(there.all(), [&](const auto& entry) {
      const auto& [reference, one] = entry;
      const RDRESREF* other = known_.at(reference);
      return reference <= ofSelected_.highestReference() || other == nullptr ||
             isSameCase(*other, one);
    });
  }

  const MergedFiles& files_;
  ResultCases ofSelected_;  // before the command
  ResultCases known_;       // of all superelements
};

}  // namespace

int MERGSQ(int& TYPE, std::string& PREFIX) {
  useWorkingFile();
  int top = 0;
  if (!isUsable(CSEL73(top), "SUPERELEMENT")) return -1;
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
  if (KIFLST(-1, superelements) != 0) return -1;
  SELSUP(superelements, selected);
  if (TRMNAT() || selected.empty()) return 0;

  const bool isSingleFile = hasNoHierarchy || superelements == std::vector{1};
  TYPE = kind;
  if (!isSingleFile) {
    lookForTopFile(files);
  } else if (const int io = files.open(files.name); io != ioSuccess) {
    say(asError, {"{}", "FILE NAME = {}", "MERGE COMMAND TERMINATED."}, IOSTXT(io),
        files.fullName(files.name));
    return -1;
  } else {
    (void)closeReported(files.unit, 1);
  }

  useWorkingFile();
  SuperelementMerger merger(files);
  for (const int reference : hasNoHierarchy ? selected : superelements) {
    if (!merger.take(reference, std::ranges::find(selected, reference) != selected.end()))
      return -1;
  }
  bool isMerged = true;
  for (const int reference : selected) {
    isMerged = merger.merge(reference, isSingleFile ? files.name : "") && isMerged;
    if (TRMNAT()) break;
  }
  useWorkingFile();
  if (!RUNOUTCOME.givesUpCommand && renewCaseLists(workingFile.unit) != 0) isMerged = false;
  top = 0;
  return isUsable(CSEL73(top), "SUPERELEMENT") && isMerged ? 0 : -1;
}

}  // namespace quandel
