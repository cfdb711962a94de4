#include "shell/files/merge_files.h"

#include <algorithm>
#include <type_traits>
#include <utility>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "database/results/fetch_record.h"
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
#include "kiftool/record_copy.h"
#include "kiftool/record_reader.h"
#include "kiftool/result_records.h"
#include "kiftool/superelement_lists.h"
#include "kiftool/whole_record.h"
#include "platform/io_status.h"
#include "shell/files/merged_records.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"

namespace quandel {
namespace {

constexpr std::string_view routine = "MERGSQ";

// --- what is there already ------------------------------------------------------------------

constexpr std::string_view loadGroups[] = {"BNDISPL", "BNTEMP", "BNLOAD",  "BNLOAX",
                                           "BEUSLO",  "BEUVLO", "BELOAD1", "BELLO2",
                                           "BELLAX",  "BGRAV",  "BEISTE",  "BNACCLO"};

// Of the current superelement of the working file.
std::array<int, 8> offsetsOfWorkingFile() {
  std::array<int, 8> offsets{};
  offsets[0] = highestReference("RDRESREF");
  RDREFS(offsets[0], offsets[1], offsets[2]);
  offsets[3] = highestReference("RDSERIES");
  offsets[4] = highestReference("RVABSCIS");
  offsets[5] = highestReference("RVORDINA");
  offsets[6] = groupSize("GELMNT1").records;
  offsets[7] = groupSize("GNODE").records;
  return offsets;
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
  FileMerger(const std::array<int, 8>& offsets, ResultsFile merged, int printSwitch)
      : offsets_{offsets[0], offsets[1], offsets[2], offsets[3], offsets[4], offsets[5]},
        merged_(merged),
        printSwitch_(printSwitch) {}

  int run() {
    int status = mergeAll();
    reportNotStored();
    if (elements_ != elementsThere_) {
      say(asWarning, {"DIFFERENT NUMBER OF ELEMENTS IN MODELS", "$$$$$$$$   $$$$$$$$ "}, elements_,
          elementsThere_);
    }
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
      } else if (isEnd(status)) {
        if (!identified_) return -endOfResults;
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
      identified_ = name_ == "IDENT";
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
    if (std::exchange(isAnnounced_, true)) return;
    say(asText, line, name_);
  }

  template <class Number>
  int treat(std::span<Number> record) {
    switch (action_) {
      case MergeAction::Ignore:
        return 0;
      case MergeAction::CheckElement:
        checkElement(record);
        return 0;
      case MergeAction::StoreIfNew:
        if (workingFileHas(record)) return 0;
        break;
      case MergeAction::Store:
        renumberRecord(name_, recordType_, offsets_, record);
        break;
    }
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

  void readWorkingFile() { selectFiles(routine, workingFile, workingFile, printSwitch_); }
  void readMergedFile() { selectFiles(routine, merged_, workingFile, printSwitch_); }

  // The working file's record with this reference; empty when there is none.
  std::span<const float> recordThere(int reference) {
    readWorkingFile();
    const int status = fetchWhole(name_, {reference}, there_);
    readMergedFile();
    const int length =
        status == 0 ? std::clamp<int>(there_.length(), 0, static_cast<int>(there_.capacity())) : 0;
    return std::span<const float>(there_.cells()).first(length);
  }

  template <class Number>
  bool workingFileHas(std::span<Number> record) {
    return record.size() > 1 && !recordThere(nearestInteger(record[1])).empty();
  }

  template <class Number>
  void checkElement(std::span<Number> record) {
    const auto field = [](auto numbers, std::size_t i) {
      return i <= numbers.size() ? nearestInteger(numbers[i - 1]) : 0;
    };
    if (elements_++ == 0) {
      readWorkingFile();
      elementsThere_ = groupSize(name_).records;
      readMergedFile();
    }
    const int externalNumber = field(record, 2);
    const std::span<const float> there = recordThere(field(record, 3));
    if (there.empty()) {
      say(asWarning, {"DIFFERENT NUMBER OF ELEMENTS", "ELEMENT $$$$$$$$ NOT FOUND"},
          externalNumber);
      return;
    }
    int nodes = 0;
    (void)ELTNND(field(record, 4), nodes);
    if (nodes == -1) nodes = field(record, 5);
    const std::size_t last = std::min(static_cast<std::size_t>(std::max(nodes, 0)) + 5,
                                      std::max(record.size(), there.size()));
    for (std::size_t i = 6; i <= last; ++i) {
      const int node = field(record, i), nodeThere = field(there, i);
      if (node == nodeThere) continue;
      say(asWarning,
          {"ELEMENTS IN MODEL CONNECTED DIFFERENTLY", "$$$$$$$$ NOT EQUAL FOR ELEMENT $$$$$$$$",
           "NODE $$$$$$$$ NOT EQUAL TO $$$$$$$$"},
          name_, externalNumber, node, nodeThere);
    }
  }

  // Renumbered records find their place taken only when the working file has values of result cases
  // that it does not list.
  void reportNotStored() {
    if (notStored_ == 0) return;
    say(asWarning, "WARNING: $$$$$$$$ RECORDS OF $$$$$$$$ WERE THERE ALREADY AND ARE NOT MERGED.",
        notStored_, previousName_);
    notStored_ = 0;
  }

  MergeOffsets offsets_;
  ResultsFile merged_;
  int printSwitch_;
  std::vector<float> singles_;
  std::vector<double> doubles_;
  bool inDoublePrecision_ = false;

  std::string name_, previousName_;
  int recordType_ = 0;
  MergeAction action_ = MergeAction::Store;
  bool identified_ = false;  // the records up to the first IDENT say what the file is
  bool isAnnounced_ = false;
  int notStored_ = 0;
  int elements_ = 0, elementsThere_ = 0;
  Record there_;
};

void reportOffset(std::string_view line, int offset) {
  if (offset <= 0) return;
  say(asText, line, offset);
}

}  // namespace

void RDREFS(int NRES, int& MAXRUN, int& MAXLC) {
  MAXRUN = MAXLC = 0;
  Record record;
  for (const int reference : storedReferences("RDRESREF")) {
    if (reference > NRES) break;
    if (fetchWhole("RDRESREF", {reference}, record) == 0)
      MAXRUN = std::max(MAXRUN, recordAs<RDRESREF>(record).run);
  }
  for (const std::string_view name : loadGroups) MAXLC = std::max(MAXLC, highestReference(name));
}

int MRGOFS(const std::array<int, 8>& OFFS, int UNIT, std::string_view FORM, int IPRINT) {
  reportOffset("INTERNAL RESULTCASE OFFSET : $$$$$$ ", OFFS[0]);
  reportOffset("RUN NUMBER OFFSET          : $$$$$$ ", OFFS[1]);
  reportOffset("LOCAL LOADCASE OFFSET      : $$$$$$ ", OFFS[2]);
  reportOffset("SERIES NUMBER OFFSET       : $$$$$$ ", OFFS[3]);
  return FileMerger(OFFS, {UNIT, FORM}, IPRINT).run();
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

void useWorkingFile(int printSwitch = 0) {
  selectFiles(routine, workingFile, workingFile, printSwitch);
}

// The highest-level file is only looked for.
void lookForTopFile(const MergedFiles& files) {
  const int io = files.open(files.name);
  if (io != ioSuccess) {
    return say(asWarning,
               {"{}", "FILE NAME = {}", "HIGHEST LEVEL CHECK IS IGNORED.", "MERGE CONTINUES."},
               ioStatusText(io), files.fullName(files.name));
  }
  say(asWarning, {"NOTE: HIGHEST LEVEL FILE SPECIFIED IS FOUND,",
                  "      BUT CHECK OF CONTENTS IS NOT IMPLEMENTED.", "MERGE CONTINUES."});
  (void)closeReported(files.unit, 1);
}

constexpr std::string_view isSkipped = "... MERGE OF SUPERELEMENT IS SKIPPED.";

// Opens the file of a superelement; its name, empty after a report.
std::string openSuperelement(const MergedFiles& files, int reference) {
  constexpr int longestName = 260;
  HIERARCH superelement;
  if (!isUsable(RecordReader().fetch(superelement, {reference}), "HIERARCH", reference)) return "";
  std::string name;  // without a type there is no such file
  (void)KIFRNM(reference, superelement.type, longestName, name);
  const std::string fullName = files.fullName(name);
  const int io = files.open(name);
  say(asText, " ");
  if (io != ioSuccess) {
    say(asWarning, {"{}", "FILE NAME = {}", isSkipped}, ioStatusText(io), fullName);
    return "";
  }
  say(asText, "MERGING 1ST LEVEL FILE: {}", fullName);
  return fullName;
}

// The merged file may have brought records of the hierarchy. False after a report.
bool hierarchyIsWhole(const std::string& fullName) {
  std::vector<int> superelements;
  useWorkingFile();
  if (GESLST(1, superelements) == 0) return true;
  say(asError,
      {"ERROR: THE HIERARCHY OF SUPERELEMENTS IS NOT COMPLETE, THE FILE IS NOT MERGED.",
       "FILE NAME = {}"},
      fullName);
  return false;
}

// Merges the open file into a superelement of the working file, which keeps all of it or nothing.
bool mergeOpenFile(const MergedFiles& files, int reference, const std::string& fullName) {
  const int found = CSEL73(reference);
  if (found != 0) {
    say(asWarning, {found == referenceNotFound ? "SUPERELEMENT IS ABSENT ON WORKING FILE."
                                               : "SUPERELEMENT IS DAMAGED ON WORKING FILE.",
                    isSkipped});
    clearStorageError();
    return false;
  }
  const std::array<int, 8> offsets = offsetsOfWorkingFile();
  selectFiles(routine, {files.unit, files.form}, workingFile);
  const int status = MRGOFS(offsets, files.unit, files.form, 0);
  if (status == 0 && hierarchyIsWhole(fullName) && savedSuperelement(reference)) return true;
  if (status != 0) reportFailedCopy("ERROR: THE FILE COULD NOT BE MERGED.", fullName, status);
  returnToSavedData(routine);
  return false;
}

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
  bool merged = true;
  if (!isSingleFile) {
    lookForTopFile(files);
  } else if (const int io = files.open(files.name); io != ioSuccess) {
    say(asError, {"{}", "FILE NAME = {}", "MERGE COMMAND TERMINATED."}, ioStatusText(io),
        files.fullName(files.name));
    selected.clear();
    merged = false;
  }

  bool isLastMerged = true;
  for (const int reference : selected) {
    useWorkingFile();
    const std::string fullName =
        isSingleFile ? files.fullName(files.name) : openSuperelement(files, reference);
    if (fullName.empty()) {
      merged = false;
      continue;
    }
    isLastMerged = mergeOpenFile(files, reference, fullName);
    merged = merged && isLastMerged;
    (void)closeReported(files.unit, 1);
    if (TRMNAT()) break;
  }
  useWorkingFile(isLastMerged ? 0 : 10);
  top = 0;
  TYPE = kind;
  return isUsable(CSEL73(top), "SUPERELEMENT") && merged ? 0 : -1;
}

}  // namespace quandel
