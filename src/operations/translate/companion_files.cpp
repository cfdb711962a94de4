/*
 * Brings the model Interface File and, if that was read, the loads Interface File of a
 * superelement into the working file, ahead of the groups of the old results file. FEMREA takes
 * the type from IDENT and hands each file to readFile, which finds and opens it and settles its
 * form before copyFile adds its records. The Outcome that comes back decides what follows. After a
 * failed copy the working file is begun anew, and a model that was complete is read a second time.
 * Prefix and forms come from TRANSLATIONMEMORY.
 */
#include <array>

#include "database/results/delete_records.h"
#include "database/results/pointer_tables.h"
#include "database/results/read_in_sequence.h"
#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/replaced_files.h"
#include "kiftool/record_copy.h"
#include "kiftool/results_file_copy.h"
#include "kiftool/superelement_files.h"
#include "operations/joined_loads.h"
#include "operations/translate/old_results.h"
#include "platform/file_names.h"
#include "platform/io_status.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"

namespace quandel {
namespace {

constexpr std::string_view routine = "FEMREA";

// A model or load Interface File, and what is said when there is none.
struct CompanionFile {
  std::string_view what;  // INPUT or LOADS
  std::string_view otherwise;
  FileOf has;
  std::string form;
};

std::string otherForm(std::string_view form) {
  return form == "FORMATTED" ? "UNFORMATTED" : "FORMATTED";
}

// Absent also stands for a file that exists but cannot be opened: nothing of it was copied. After
// Failed the working file may hold part of its records.
enum class Outcome { Read, Absent, Failed, Interrupted };

void reportFailure(int status) {
  say(asError, {"ERROR RETURN FROM FEMREA, IOSTAT: $$$$$$$$", "{}"}, status, ETXT73(status));
}

// Whether the first record can't be read in the form that the user gave. He is told which other one
// is tried.
bool hasOtherForm(int unit, const std::string& form) {
  // A file that cannot be selected gives no reason to change the form.
  if (selectFiles(routine, {unit, form}, workingFile) != 0) return false;
  std::string name;
  std::array<float, 1028> record{};
  int count = 0, room = record.size();
  const int status = GREC73(name, count, record, room);
  useWorkingFile(routine);
  // The two read errors come back negated. Any other status, success included, leaves the form as
  // it is.
  if (status != -formattedReadError && status != -unformattedReadError) return false;
  say(asHarmless, {"{}", "Trying $$$$$$$$$$$ read instead."}, ETXT73(status), otherForm(form));
  return true;
}

// Copies the file, whose IDENT takes the place of the one that is there.
Outcome copyFile(Translation& translation, const CompanionFile& file, const std::string& modelName,
                 const std::string& fullName, int unit) {
  // The deletion stands before the copy: behind it, it would take away the IDENT that the file has
  // just brought.
  int released = 0;
  (void)DREC73("IDENT", released, std::array{1}, 1);  // there may be none
  int status = selectFiles(routine, {unit, file.form}, workingFile);
  int added = 0;
  if (status == 0)
    status = file.has == FileOf::Loads ? addLoads({unit, file.form}, {modelName, fullName}, added)
                                       : MRES73(10);
  const bool isCopied = copiedAll(status);
  // An interruption is the user's wish and is not reported as a failure.
  if (!isCopied && status != copyInterrupted) {
    reportFailedCopy("ERROR: THE INTERFACE FILE COULD NOT BE READ.", fullName, status);
    reportFailure(status);
  }
  // The working file is selected again before any return, and before its IDENT is looked for.
  useWorkingFile(routine);
  if (status == copyInterrupted) return Outcome::Interrupted;
  // No IDENT is put back here after a failure, as FEMREA then calls beginSuperelement, which
  // stores one.
  if (!isCopied) return Outcome::Failed;
  // A file may have no identification.
  if (!translation.hasRecords("IDENT"))
    translation.store("IDENT", {4, 1, float(translation.superelement.type), 0});
  return Outcome::Read;
}

// The extension is the one for femFormatted even when the file is unformatted. readFile opens the
// file with the same extension, so the two must change together.
std::string companionName(FileOf what, int type) {
  std::string extension, unusedForm;
  GETFXT(femFormatted, extension, unusedForm);
  return fullFileName(TRANSLATIONMEMORY.prefix, superelementFile(what, type), extension);
}

// The description is taken by value: a form changed here is forgotten afterwards, and a second
// reading of the model tries the forms again.
Outcome readFile(Translation& translation, CompanionFile file, int type) {
  std::string extension, unusedForm;
  GETFXT(femFormatted, extension, unusedForm);
  const std::string name = superelementFile(file.has, type);
  const std::string& prefix = TRANSLATIONMEMORY.prefix;
  const std::string fullName = companionName(file.has, type);
  const int unit = WORKSTATE.interfaceWrite;  // the old results file keeps the one for reading

  bool exists = false;
  FILEXS("", prefix, name, extension, exists);
  const auto open = [&] { return OPNOLD(unit, prefix, name, extension, "OLD", file.form); };
  int io = exists ? open() : ioSuccess;
  if (exists && io == ioSuccess) {  // its first record was read: it is opened again
    // With FORMATTED given and a formatted read error, the file is opened again as UNFORMATTED.
    // That form gets no trial of its own; if it fails too, copyFile reports it.
    if (hasOtherForm(unit, file.form)) file.form = otherForm(file.form);
    (void)closeReported(unit, 1);
    io = open();
  }
  if (!exists || io != ioSuccess) {
    const bool isModel = file.has == FileOf::Model;
    if (isModel || exists) {
      say(asText, " ");
    }
    // A file that is there but cannot be opened counts as a loss, a missing one gives only a note.
    if (exists) {
      say(asLost(1),
          {"WARNING: FAILURE OPENING {} INTERFACE FILE.", "{}", "FILE NAME = {}", "{}", " "},
          file.what, IOSTXT(io), fullName, file.otherwise);
    } else {
      say(asText, {"NOTE: {} INTERFACE FILE NOT FOUND.", "FILE NAME = {}", "{}", " "}, file.what,
          fullName, file.otherwise);
    }
    return Outcome::Absent;
  }

  tellOtherCase(fullName);
  const Outcome outcome =
      copyFile(translation, file, companionName(FileOf::Model, type), fullName, unit);
  (void)closeReported(unit, 1);
  if (outcome == Outcome::Failed) {
    say(asHarmless, file.otherwise);
  } else if (outcome == Outcome::Read) {
    say(asText, "{} INTERFACE FILE IS READ.", file.what);
  }
  return outcome;
}

}  // namespace

// READ becomes 0 without a model, 1 with the model alone and 2 with model and loads. It stays 1
// when the loads fail, because the model is then read again. TYPE must be taken before readFile,
// which deletes the IDENT it comes from.
int FEMREA(Translation& TRANSLATION, int& TYPE, int& READ) {
  READ = 0;
  const Record* identification = TRANSLATION.find("IDENT", {1});
  if (identification == nullptr) return TRANSLATION.status();
  TYPE = identification->integer(3);
  (void)PTCL73("IDENT");

  const CompanionFile model{"INPUT", "RES-FILE GEOMETRY DATA WILL BE USED INSTEAD.", FileOf::Model,
                            TRANSLATIONMEMORY.modelForm};
  const CompanionFile loads{"LOADS", "INPUT LOADS ARE IGNORED.", FileOf::Loads,
                            TRANSLATIONMEMORY.loadForm};
  Outcome outcome = readFile(TRANSLATION, model, TYPE);
  if (outcome == Outcome::Read) {
    READ = 1;
    outcome = readFile(TRANSLATION, loads, TYPE);
    if (outcome == Outcome::Read) READ = 2;
  }
  if (outcome == Outcome::Interrupted) return TRANSLATION.endSilently();
  // The name is kept even when no model was found. With READ at 0 or 2 loads are possible at once;
  // only at 1 do the existence of a loads file and the origin of the model decide.
  TRANSLATION.model = companionName(model.has, TYPE);
  // A model that the program has written has all loads that there are.
  TRANSLATION.mayHaveLoads = TRANSLATION.mayHaveLoads || READ != 1 ||
                             resolveFileName(companionName(loads.has, TYPE)).exists ||
                             factsOfOutput(resolveFileName(TRANSLATION.model).path).isKnown();
  // Missing loads also leave here, with the model in place.
  if (outcome != Outcome::Failed) return TRANSLATION.status();

  // Nothing stays of a file that was read in part: a model without loads is read again.
  beginSuperelement(TRANSLATION);
  // With READ at 0 it was the model that failed, and the superelement goes on without one.
  if (READ == 1 && readFile(TRANSLATION, model, TYPE) != Outcome::Read)
    return TRANSLATION.refuse(0, "THE MODEL CANNOT BE READ AGAIN.");
  return TRANSLATION.status();
}

}  // namespace quandel
