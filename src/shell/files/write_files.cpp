/*
 * Copies superelements from the working file into files of their own. KIFWRI fills the file
 * already open on the write unit with the top level, then opens one file after another on the same
 * unit for the selected superelements; SELONE fills one open file with one superelement. What is
 * copied depends on the superelement that CSEL73 has selected, so selecting comes before copying.
 * A file that fails is discarded, and in KIFWRI the whole ones get their names together at the
 * end.
 */
#include "shell/files/write_files.h"

#include <array>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "database/results/fetch_record.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/utility/file_opening.h"
#include "kiftool/damaged_data.h"
#include "kiftool/interface_file_writer.h"
#include "kiftool/record_copy.h"
#include "kiftool/results_file_copy.h"
#include "kiftool/superelement_lists.h"
#include "kiftool/whole_record.h"
#include "platform/file_names.h"
#include "platform/io_status.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"
#include "workspace/superelement_question.h"
#include "workspace/working_file.h"
#include "workspace/write_dialogue.h"

namespace quandel {

namespace {

constexpr std::string_view writer = "KIFWRI";
constexpr std::string_view notComplete = "ERROR: THE FILE COULD NOT BE WRITTEN COMPLETELY.";

// The numbers go to MRES73 as they are. Only the top file is written with the hierarchy.
enum WriteOption { everything = 0, withoutHierarchy = 1 };

// The file being written: it stands on the write unit.
struct OutputFile {
  // Unit and kind, no more: nothing is closed when an OutputFile goes away, so once its unit is
  // open a path has to end in close() or discardFile().
  ResultsFile file;
  std::string fullName;

  // Copies the selected data groups of the working file. False after a report.
  bool copy(WriteOption option) const {
    const int status = MRES73(option);
    if (copiedAll(status)) return true;
    reportFailedCopy(notComplete, fullName, status);
    return false;
  }
  // The record that ends the file.
  bool end() const {
    // Callers chain this behind copy() with &&, so a broken copy gets no end record.
    std::array<float, 4> last = {2, 0, 0, 0};
    const int status = storeWhole("IEND", last);
    if (status >= 0) return true;
    reportFailedCopy(notComplete, fullName, status);
    return false;
  }
  // What was written takes its place now. Of a part nothing is kept: the user has broken the copy
  // off, or was told what failed.
  bool close(bool isWhole) const {
    if (!isWhole) {
      discardFile(file.unit);
      say(asError,
          {"THE FILE IS NOT WRITTEN. ONE THAT WAS THERE IS STILL THERE.", "FILE NAME = {}"},
          fullName);
      return false;
    }
    // A small file may be filled only here, so a full disk can show after copy() and end() have
    // succeeded. That counts as a failed write, too.
    const int io = CLOSRF(file.unit);
    if (io == ioSuccess) return true;
    say(asError, {notComplete, "{}", "FILE NAME = {}"}, IOSTXT(io), fullName);
    return false;
  }
};

// False after a report.
bool selectSuperelement(int reference) {
  return isUsable(CSEL73(reference), "SUPERELEMENT", reference);
}

// The data of a top superelement that stands alone are its own, with the hierarchy among them.
bool writeTopLevel(const OutputFile& output, bool isTopAlone) {
  // With other superelements below it nothing is selected here: the caller must have selected 0
  // before.
  const bool written =
      (!isTopAlone || selectSuperelement(1)) && output.copy(everything) && output.end();
  return output.close(written);
}

void reportAbsent(int type, std::string_view fullName, MessageMeaning meaning) {
  constexpr std::string_view absent = "SUPERELEMENT IS ABSENT ON WORKING FILE.";
  if (type < 1) {
    say(meaning,
        {"WARNING: CANNOT WRITE FILE: <NONAME>", "SUPERELEMENT TYPE IS UNKNOWN, AND", absent});
  } else {
    say(meaning, {"WARNING: CANNOT WRITE FILE:{}", absent}, fullName);
  }
}

struct WrittenFamily {
  // The files take turns on this one unit: each must be closed before the next is opened.
  int unit = 0;
  std::string prefix, extension, form;
  std::string_view kind;
  bool isRefused = false;  // one of them may not be replaced
};

// One that consists of other superelements may have no data. ALL takes what is there; who chooses
// one by its key wants its file.
enum class MustExist { No, Yes, WasChosen };
// Type and name are taken from the hierarchy while 0 is selected, and only then the superelement
// itself is selected. With the prefix OUT_, reference 2 of type 5 goes to OUT_R5H2.KIF. True also
// when there is nothing to write.
bool writeSuperelement(WrittenFamily& family, int reference, MustExist mustExist) {
  useWorkingFile(writer);
  if (!selectSuperelement(0)) return false;
  const int type = hierarchyType(reference);
  const std::string name = superelementFile(FileOf::Results, type, reference);
  const OutputFile output{{family.unit, family.kind},
                          fullFileName(family.prefix, name, family.extension)};
  int selected = reference;
  const int found = CSEL73(selected);
  if (found == referenceNotFound) {
    // READ finds the files of superelements by these names, so an older one could be taken for a
    // part of the new model. That counts as a loss whatever `mustExist` says.
    const ResolvedName older = resolveFileName(output.fullName);
    if (type >= 1 && (older.exists || older.isUnclear)) {
      say(asLost(1),
          {"{} IS AN OLDER FILE, AND STAYS BESIDE THE NEW ONES:",
           "ITS SUPERELEMENT IS ABSENT ON WORKING FILE."},
          output.fullName);
      return true;
    }
    // Those written along with the selected ones are passed over in silence; under ALL the warning
    // is harmless, and for a chosen one it counts as one loss.
    if (mustExist != MustExist::No)
      reportAbsent(type, output.fullName,
                   mustExist == MustExist::WasChosen ? asLost(1) : MessageMeaning(asHarmless));
    return true;
  }
  if (found != 0) {
    reportFailedCopy("ERROR: THE SUPERELEMENT IS DAMAGED ON THE WORKING FILE.", output.fullName,
                     found);
    clearStorageError();
    return false;
  }

  const int io = OPENRF(family.unit, family.prefix, name, family.extension, "NEW", family.form);
  if (io > 0) {
    say(asError, {"CANNOT OPEN NEW FILE -  DOES IT ALREADY EXIST ?", "{}", "FILE NAME = {}"},
        IOSTXT(io), output.fullName);
    // Nothing is open now, so there is nothing to close. KIFWRI still tries the other files, but
    // then gives none of them its name.
    family.isRefused = true;
    return false;
  }
  selectFiles(writer, workingFile, output.file);
  say(asText, {" ", "WRITING FILE: {}"}, output.fullName);
  return output.close(output.copy(withoutHierarchy) && output.end());
}

}  // namespace

int KIFWRI(int TYPE, std::string_view PREFIX) {
  if (!isInterfaceFile(TYPE) || TYPE == femFormatted) {
    say(asError, {"PROGRAM ERROR IN S/R 'KIFWRI', ILLEGAL INPUT.", "ITYPE = $$$$$$"}, TYPE);
    return -1;
  }
  WrittenFamily family{WORKSTATE.interfaceWrite, std::string(PREFIX), "", "",
                       resultsFileKind(TYPE)};
  GETFXT(TYPE, family.extension, family.form);
  std::string name = REMEMBEREDNAMES.write[TYPE];
  moveFolderToPrefix(family.prefix, name);
  // Built before moveLeadToPrefix changes prefix and name: it describes the file that is open
  // already. The change is for the superelements: with the name SHIP-R9, reference 2 goes to
  // SHIP-R5H2.KIF.
  const OutputFile topFile{{family.unit, family.kind},
                           fullFileName(family.prefix, name, family.extension)};

  std::vector<int> superelements, between, selected;
  if (!selectSuperelement(0) || GESLST(1, superelements, &between) != 0 ||
      KIFLST(-1, superelements) != 0) {
    discardFile(family.unit);
    return -1;
  }
  SELSUP(superelements, selected);
  // Ending the question or choosing nothing is no failure, hence 0; the open file still has to go.
  if (TRMNAT() || selected.empty()) {
    discardFile(family.unit);
    return 0;
  }

  const bool isTopAlone = superelements == std::vector{1};
  // To the files that READ takes with this one.
  if (!isTopAlone) moveLeadToPrefix(TYPE, superelements, family.prefix, name, FilesAre::Written);
  // Must exist before writeTopLevel closes the first file. A return before keep() leaves the files
  // that had these names as they were.
  FilesTogether files;
  bool written = writeTopLevel(topFile, isTopAlone);
  if (written && !superelements.empty() && !isTopAlone) {
    say(asText, "TOP LEVEL RESULTS FILE HAS BEEN WRITTEN.");
    const auto write = [&](std::span<const int> references, MustExist mustExist) {
      for (const int reference : references) {
        // The call stands in front of `written`, so that one failure doesn't keep the remaining
        // files from being written.
        if (!TRMNAT()) written = writeSuperelement(family, reference, mustExist) && written;
      }
    };
    // Of the references {2, 3}, ALL selects both and `between` goes along; key 1 selects {2}, and
    // only what stands above it goes along.
    const bool isModel = selected.size() == superelements.size();
    write(isModel ? between : superelementsAbove(selected), MustExist::No);
    write(selected, selected == superelements ? MustExist::Yes : MustExist::WasChosen);
  }
  useWorkingFile(writer);
  // Of one file alone it has been told already, unless it was whole.
  if (isTopAlone && !written ? TRMNAT() : wasEndedBeforeNaming()) return -1;
  if (family.isRefused) {
    say(asError, "NONE OF THE FILES IS WRITTEN.");
    return -1;
  }
  // Reached also when a file could not be filled: the whole ones are kept, and `written` still
  // makes the result -1.
  if (const std::string unnamed = files.keep(); !unnamed.empty()) {
    say(asError, {notComplete, "FILE NAME = {}"}, unnamed);
    written = false;
  }
  // The selection stands first, so 0 is selected again after a failure, too.
  return selectSuperelement(0) && written ? 0 : -1;
}

// --- FEM files ------------------------------------------------------------------------------

namespace {

constexpr std::string_view failedService = "Error status $$$$$$$ returned from $$$$$$$";

int reportService(int status, std::string_view service) {
  say(asError, failedService, status, service);
  return -1;
}

int reportStatus(int status, std::string_view service) {
  say(asError, {"{}", failedService}, ETXT73(status), status, service);
  return -1;
}

// Neither 0 nor -1: SELONE must discard the file, yet return success.
constexpr int endedByUser = 1;

int writeOneSuperelement(int named) {
  const SuperelementTable table = showSuperelements(-1);
  if (table.status != 0) {
    if (table.service == "KIFLST") return -1;  // the user knows
    if (table.service == "CSEL73") return reportStatus(table.status, "CSEL73");
    return reportService(table.status, table.service);
  }
  const std::vector<int>& superelements = table.references;
  int key = usualKey(table, named);
  if (!askInteger(key, key, "SELECT ONE SUPERELEMENT (GIVE KEY)")) return endedByUser;
  // The key is a place in the list counted from 1, not a reference: with the references {2, 3},
  // key 1 means 2, and key 3 is out of range.
  if (key < 1 || key > std::ssize(superelements)) {
    say(asLost(1), "KEY VALUES MUST BE IN RANGE 1 - $$$$", superelements.size());
    return -1;
  }
  int reference = superelements[key - 1];
  tellOtherName(reference, named);
  if (const int status = CSEL73(reference); status != 0) return reportStatus(status, "CSEL73");
  // Only these groups are copied, so results such as RDRESREF stay out of the file.
  const int status = KIFOUT({"MODL", "LOAD", "MELE"}, 1);
  if (status != copyInterrupted) return status == 0 ? 0 : reportStatus(status, "KIFOUT");
  say(asError, "WRITE WAS ENDED, THE FILE IS NOT WRITTEN.");
  return -1;
}

}  // namespace

// UNIT is closed on each path. An interrupt that comes after a complete copy still discards the
// file and gives -1, as the status is 0 then and not endedByUser.
int SELONE(int UNIT, int PART) {
  const int status = writeOneSuperelement(PART);
  if (status == 0 && !wasEndedBeforeNaming()) return closeReported(UNIT, 2) ? 0 : -1;
  discardFile(UNIT);
  return status == endedByUser ? 0 : -1;
}

}  // namespace quandel
