#include <algorithm>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "database/results/interface_file_reader.h"
#include "database/results/read_in_sequence.h"
#include "database/results/record.h"
#include "database/results/result_files.h"
#include "database/results/result_status.h"
#include "database/results/space_recovery.h"
#include "database/results/superelement_selection.h"
#include "database/storage/md_file_table.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/replaced_files.h"
#include "kiftool/damaged_data.h"
#include "kiftool/missing_references.h"
#include "kiftool/record_copy.h"
#include "kiftool/record_reader.h"
#include "kiftool/results_file_copy.h"
#include "kiftool/superelement_lists.h"
#include "kiftool/whole_record.h"
#include "operations/copy/result_case_gathering.h"
#include "operations/joined_loads.h"
#include "platform/file_names.h"
#include "platform/io_status.h"
#include "shell/command_loop.h"
#include "shell/files/exact_model.h"
#include "shell/files/read_files.h"
#include "shell/files/second_block.h"
#include "shell/program_entry.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"
#include "workspace/working_file.h"

namespace quandel {
namespace {

constexpr std::string_view routine = "KIFREA";

// What MRES73 copies; a sequential file has everything in one stream.
enum CopyOption { superelement = 1, topLevel = 2 };

// The files of one READ: the same folder, extension and form for all superelements.
struct FileFamily {
  int unit = 0;
  int type = 0;
  std::string prefix, extension, form;
  std::string_view kind;
  std::set<int> read = {};            // the superelements below the top one
  std::set<std::string> models = {};  // FEM files whose loads were read
  bool mayHaveLoads = false;          // any of them

  int open(std::string_view name) const {
    const auto opener = type == femFormatted ? OPNOLD : OPENRF;
    return opener(unit, prefix, name, extension, "OLD", form);
  }
  ResultsFile asInput() const { return {unit, kind}; }
  std::string nameOf(int reference, int superelementType) const {
    return superelementFile(contentOf(type), superelementType, reference);
  }
};

// Saves what was read as this superelement; one that was there already is replaced. False after a
// report, as on a full disk: then the working file holds what it held before.
bool saveSuperelement(int reference, bool beginsModel = false) {
  if (savedSuperelement(reference, beginsModel)) return true;
  returnToSavedData(routine);
  return false;
}

// Copies the open file into the working file. Answers how its superelement ends; nothing after a
// report.
std::optional<int> copyFile(const FileFamily& family, CopyOption option, std::string_view fullName,
                            CopiedElementNodes& nodes) {
  selectFiles(routine, family.asInput(), workingFile);
  const int end = MRES73(option, &nodes);
  if (copiedAll(end)) return end;
  reportFailedCopy("ERROR: THE FILE COULD NOT BE READ.", fullName, end);
  return {};
}

// Elements alone are a valid file. Where there are nodes, those of each element must be among them.
void tellMissingNodes(const CopiedElementNodes& copied) {
  useWorkingFile(routine);
  const InternalNumbers nodes(GNODE::datatype);
  if (!nodes.areKnown()) return;
  bool isMissing = copied.hasOthers;
  for (std::size_t node = nodes.firstMissing(); node < copied.isNamed.size() && !isMissing; ++node)
    isMissing = copied.isNamed[node] && !nodes.contains(static_cast<std::int64_t>(node));
  if (!isMissing) return;
  std::string name(GELMNT1::datatype);
  if (SFIR73(name, 0) != 0) return;
  std::vector<double> record;  // which has the user's numbers of all elements
  std::vector<float> singles;
  GELMNT1 element;
  MissingReferences missing;
  // A damaged element is told where it is used.
  for (int length = 0; readWhole(doubleReading, name, record, length).status == 0;) {
    singles.assign(record.begin(), record.begin() + length);
    unpack(std::span<const float>(singles), element);
    for (const int node : element.nodes) {
      if (node == 0 || nodes.contains(node)) continue;
      say(asHarmless, "WARNING: ELEMENT $$$$$$$$ HAS NODE $$$$$$$$, WHICH DOES NOT EXIST.",
          nearestInteger(record[1]), node);
      missing.note(*datatypeNamed(GELMNT1::datatype), referenceKind::node, node, 1);
    }
  }
  missing.tell(MissingReferences::Meaning::Warning);
}

// Records that hang on nothing stay as they are, and no command will find them.
void tellMissingReferences() {
  useWorkingFile(routine);
  ReferenceCheck references;
  references.checkStored();
  references.missing().tell(MissingReferences::Meaning::Warning);
}

int giveUp(const FileFamily& family) {
  returnToSavedData(routine);
  recoverSpace();
  (void)closeReported(family.unit, 1);
  return -1;
}

// The loads of a model that was saved as this superelement. There may be no file with them; of one
// that cannot be read to its end nothing is kept.
void readLoads(FileFamily& family, int reference, const std::string& model) {
  const std::string fullName = fullFileName(family.prefix, model, family.extension);
  const bool isTold = !family.models.insert(model).second;
  const int status =
      LODIMP(family.unit, family.prefix, family.extension, family.kind, model, isTold);
  if (status == -1) {
    family.mayHaveLoads = true;  // the user knows
    return returnToSavedData(routine, reference);
  }
  useWorkingFile(routine);
  // One that the program has written has all that there are.
  family.mayHaveLoads = family.mayHaveLoads || status != noLoadFile || hasLoads() ||
                        factsOfOutput(resolveFileName(fullName).path).isKnown();
  if (status != 0) return;
  (void)saveSuperelement(reference);  // it tells why not
}

// Type of a superelement in the hierarchy, below 1 when it is not known.
int superelementType(int reference) {
  HIERARCH superelement;
  return isUsable(RecordReader().fetch(superelement, {reference}), "HIERARCH", reference)
             ? superelement.type
             : 0;
}

// A superelement that cannot be read is left out, and the others are read.
void readSuperelement(FileFamily& family, int reference) {
  useWorkingFile(routine);
  const int type = superelementType(reference);
  if (type < 1) {
    return say(asLost(1),
               {"UNABLE TO OPEN 1ST LEVEL FILE WITH FILE REF. = $$$$$$$$$$.",
                "SUPERELEMENT TYPE IS UNKNOWN."},
               reference);
  }
  const std::string name = family.nameOf(reference, type);
  const std::string fullName = fullFileName(family.prefix, name, family.extension);
  const int io = family.open(name);
  if (io != ioSuccess) {
    say(asText, " ");
    return reportOpenFailure(io, fullName, asLost(1));
  }
  say(asText, {" ", "READING FILE: {}"}, fullName);
  tellOtherCase(fullName);
  ExactModel exact;
  CopiedElementNodes nodes;
  const bool copied = copyFile(family, superelement, fullName, nodes).has_value();
  if (copied) tellIfFileGoesOn(family.asInput(), fullName);
  (void)closeReported(family.unit, 1);
  if (!copied) {
    returnToSavedData(routine);
    return noteFailedCommand();  // also when the user has broken it off
  }
  if (!saveSuperelement(reference)) return;
  family.read.insert(reference);
  tellMissingNodes(nodes);
  exact.tellLostElements(fullName);
  if (family.type == femFormatted) readLoads(family, reference, name);
  tellMissingReferences();
  (void)isUsable(RSEL73(), "SUPERELEMENT", reference);  // it tells why not
}

// Those that consist of others may have no files. Where some of them have one, the others may be
// missed, also when parts of the model are read alone.
void readUpper(FileFamily& family, const std::vector<int>& superelements,
               const std::vector<int>& ofModel) {
  const auto nameOf = [&](int reference) {
    const std::string name = family.nameOf(reference, superelementType(reference));
    return fullFileName(family.prefix, name, family.extension);
  };
  const auto hasFile = [&](int reference) {
    useWorkingFile(routine);
    if (superelementType(reference) < 1) return false;
    const ResolvedName file = resolveFileName(nameOf(reference));
    return file.exists || file.isUnclear;
  };
  std::vector<std::string> missing;
  bool haveFiles = false;
  for (const int reference : superelements) {
    if (hasFile(reference)) {
      haveFiles = true;
    } else if (superelementType(reference) >= 1) {
      missing.push_back(nameOf(reference));
      continue;
    }
    readSuperelement(family, reference);
  }
  if (missing.empty()) return;
  const bool areAll = superelements.size() == ofModel.size();
  if (!haveFiles && (areAll || std::ranges::none_of(ofModel, hasFile))) return;
  for (const std::string& name : missing)
    say(asNews,
        {"NOTE: THERE IS NO FILE {}.",
         "      ITS SUPERELEMENT CONSISTS OF OTHERS, AND STAYS EMPTY."},
        name);
}

// They stay, so that all parts can be read one after the other.
OtherParts otherParts(const FileFamily& family, const std::string& topFile,
                      std::span<const int> ofModel) {
  constexpr int most = 10;
  std::map<int, std::string>& origins = SESSION.partsRead[mdFile(workingFile.unit)->saving.path];
  for (const int reference : family.read) origins[reference] = topFile;
  OtherParts others;
  int unread = 0;
  for (const int reference : ofModel) {
    if (family.read.contains(reference) || !hasSuperelement(reference)) continue;
    others.areThere = true;
    if (origins[reference] != topFile && ++unread <= most)
      others.unread += " " + family.nameOf(reference, superelementType(reference));
  }
  if (unread > most) others.unread += " ...";
  return others;
}

}  // namespace

int KIFREA(int TYPE, std::string_view PREFIX, OtherParts& others) {
  if (!isInterfaceFile(TYPE)) {
    say(asError, {"PROGRAM ERROR IN S/R 'KIFREA', ILLEGAL INPUT.", "ITYPE = $$$$$$"}, TYPE);
    return -1;
  }
  FileFamily family{WORKSTATE.interfaceRead, TYPE, std::string(PREFIX), "", "",
                    resultsFileKind(TYPE)};
  GETFXT(TYPE, family.extension, family.form);
  std::string name = REMEMBEREDNAMES.read[TYPE];
  moveFolderToPrefix(family.prefix, name);
  const std::string topFile = fullFileName(family.prefix, name, family.extension);

  // Another model may be in the working file: its hierarchy must not stay in place of the new one.
  releaseWorkingFile(Unsaved::Keep, Hierarchy::Release);
  ExactModel exact;
  CopiedElementNodes nodes;
  const std::optional<int> end = copyFile(family, topLevel, topFile, nodes);
  if (!end) return giveUp(family);
  useWorkingFile(routine);
  std::vector<int> superelements, between, selected;
  if (const int status = GESLST(1, superelements, &between); status != 0) {
    reportFailedCopy("ERROR: THE HIERARCHY OF SUPERELEMENTS IS DAMAGED.", topFile, status);
    return giveUp(family);
  }
  // A top superelement from an old results file has a hierarchy and nothing else.
  if (superelements.empty() && (!workingFileHasData() || workingFileHasUnknownDataAlone())) {
    say(asError, {"ERROR: THE FILE HOLDS NO DATA.", "FILE NAME = {}"}, topFile);
    return giveUp(family);
  }
  // Nothing is saved before the last answer: until then the working file keeps its model.
  if (KIFLST(-1, superelements, false) != 0) return giveUp(family);
  SELSUP(superelements, selected);
  if (TRMNAT() || selected.empty()) {
    (void)giveUp(family);
    return readEnded;
  }
  if (!saveSuperelement(1, true)) return giveUp(family);

  const bool isTopAlone = superelements == std::vector{1};
  const bool isSingleFile = superelements.empty() || isTopAlone;
  bool goesOn = false, hasNone = false;
  if (isTopAlone && !readSecondBlock(family.asInput(), topFile, *end, nodes, goesOn)) {
    giveUpCommand();  // the model that was read before stays
    return giveUp(family);
  }
  if (goesOn) {
    tellFileGoesOn(topFile);
  } else {
    tellIfFileGoesOn(family.asInput(), topFile);
  }
  (void)closeReported(family.unit, 1);
  if (isSingleFile) {
    tellMissingNodes(nodes);
    exact.tellLostElements(topFile);
  }
  if (TYPE == femFormatted) readLoads(family, 1, name);
  if (isSingleFile) tellMissingReferences();
  if (!isSingleFile) {
    useWorkingFile(routine);
    moveLeadToPrefix(TYPE, superelements, family.prefix, name, FilesAre::Read);
    // A part needs its way to the top; all of them are the model.
    const bool isModel = selected.size() == superelements.size();
    std::vector<int> parts = superelements;
    parts.insert(parts.end(), between.begin(), between.end());
    readUpper(family, isModel ? between : superelementsAbove(selected), between);
    for (const int reference : selected) {
      if (!TRMNAT()) readSuperelement(family, reference);
    }
    useWorkingFile(routine);
    hasNone = !isModel && family.read.empty();  // of the parts that were asked for
    if (!TRMNAT()) others = otherParts(family, topFile, parts);
  }
  if (TRMNAT() || hasNone) {
    giveUpCommand();  // the model that was read before stays
    useWorkingFile(routine);
    return -1;
  }

  if (TYPE == femFormatted && !family.mayHaveLoads)
    say(asNews, {"THE MODEL HAS NO LOADS, AND THERE IS NO FILE WITH THEM.", "FILE NAME = {}"},
        topFile);
  useWorkingFile(routine);
  recoverSpace();
  if (!isSingleFile) (void)listCasesRead(workingFile.unit);  // tells what differs
  return 0;
}

}  // namespace quandel
