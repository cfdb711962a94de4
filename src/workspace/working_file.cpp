/*
 * Opens, replaces and saves the working file, and takes back what a failed command has stored in
 * it. WORKINGFILE holds what is known of the file beside its contents, such as its mode and where
 * its model came from, and has to change together with it. Another file takes its place through
 * replaceWorkingFile, and a scratch file steps in when that fails. saveCommand settles what a
 * command has stored: it is saved, after a backup when a model is replaced, or the last saved
 * state comes back.
 */
#include "workspace/working_file.h"
#include "foundation/messages/run_outcome.h"

#include <algorithm>
#include <cerrno>
#include <span>
#include <utility>

#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "database/results/fetch_record.h"
#include "database/results/result_files.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "database/results/superelement_stores.h"
#include "database/storage/file_catalogue.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/saved_backup.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/replaced_files.h"
#include "platform/file_names.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"

namespace quandel {

WorkingFileState WORKINGFILE;
// Goes up when another file takes the place of the working file and when others have changed it,
// so a different number means that what was known of the model may no longer hold.
int WORKINGMODEL = 1;

namespace {

constexpr std::string_view routine = "KINOPN";

// What the data base answers for a file that was opened as asked.
std::string_view expectedAnswer(std::string_view statusWord) {
  // "OLD" and "READ" must both find results, so an old file that turns out to be empty is refused.
  return statusWord == "NEW" || statusWord == "SCRATCH" ? "EMPTY" : "RESULTS";
}

const FileSaving& savingOfWorkingFile() { return mdFile(workingFile.unit)->saving; }

// What the working file counts as with a model of this file (saved_backup.h).
OutputFacts dataBaseOf(const std::string& source) {
  return {"DATA BASE", source, nameOfOutput(savingOfWorkingFile().path)};
}

// Whether the head of a data base file has a packet with this keyword.
bool headHas(std::string_view keyword, int unit = workingFile.unit) {
  const HeadChain chain = readHeadChain(unit);
  return std::ranges::find(chain.packets, keyword, &HeadPacket::keyword) != chain.packets.end();
}

// Opens a file with those that continue it; the data base's answer.
std::string openChain(std::span<const int> chain, std::string_view prefix, std::string_view name,
                      std::string_view extension, std::string statusWord) {
  const int unit = chain.front();
  if (EXTC73(chain) < 0) return "ERROR";
  // Settled before OPEN73, which puts its answer into the same word.
  const bool isOld = expectedAnswer(statusWord) == "RESULTS";
  OPEN73(unit, prefix, name, extension, statusWord);
  // A file of another kind would be opened, too, and later written over.
  if (isOld && statusWord == "RESULTS" && !headHas("DARVIK", unit)) {
    MDFILES.refusal = "It is no data base file.";
    return "ERROR";
  }
  // Results that the head tells of must also let a first superelement be selected. A new file, or
  // an old one without results, has nothing to check.
  if (!isOld || !headHas("RESULTS", unit) || canSelectFirst(unit)) return statusWord;
  // Data that does not fit together is no damage when another program has written to the file
  // meanwhile; the system's text for a stale file is given as the reason then.
  if (!mdFile(unit)->saving.isChangedByOthers) return "DAMAGED";
  MDFILES.refusal = openFailureText(ESTALE);
  return "ERROR";
}

// Opens a file beside the working file for a moment: whether it can take its place.
std::string tryFile(const std::string& name, const std::string& statusWord) {
  // Units of its own, so that the working file on unit 1 stays open during the trial.
  constexpr std::array chain = {10, 11, 12, 13};
  if (statusWord == "SCRATCH") return "EMPTY";
  if (statusWord == "NEW") {
    // Opening a new file would create it, so only the reasons against that are asked for.
    MDFILES.refusal = whyNotCreated(name);
    return MDFILES.refusal.empty() ? "EMPTY" : "ERROR";
  }
  const std::string answer = openChain(chain, "", name, "", statusWord);
  // The trial must leave no change in the file. It may have moved the selection to unit 10, so the
  // working file is selected again.
  closeWithoutSaving(chain.front());
  useWorkingFile(routine);
  return answer;
}

// Closes the present working file and puts another one in its place; the data base's answer.
std::string replaceWorkingFile(std::string_view prefix, std::string_view name,
                               std::string_view extension, const std::string& statusWord) {
  ++WORKINGMODEL;
  // A failure here is reported but does not hold up the new file.
  if (CLOS73(0) < 0) {
    say(asError, "ERROR: THE FORMER WORKING FILE COULD NOT BE SAVED COMPLETELY.");
  }
  return openChain(workingFileChain, prefix, name, extension, statusWord);
}

// A model that is as it was read can be read again. False: nothing but that is dropped.
bool tellDroppedWork() {
  // The mark is cleared as it is read, so the warning comes once. On false, openWorkingFile gives
  // a milder note instead.
  if (!std::exchange(WORKINGFILE.holdsWork, false)) return false;
  say(asNews, {"WARNING: THE MODEL IN THE SCRATCH WORKING FILE WAS CHANGED, AND IS DROPPED NOW.",
               "         A 'WRITE' IN FRONT OF THIS COMMAND KEEPS IT."});
  return true;
}

// A file that was opened to be changed is no surprise.
void tellChangedFile() {
  if (!std::exchange(WORKINGFILE.wasRead, false)) return;
  say(asNews,
      {"NOTE: SINCE 'READ' THIS IS THE WORKING FILE, AND THE COMMAND HAS CHANGED IT:", "{}",
       "      'OPEN KIN-DIRECT-ACCESS' WITH 'READ-ONLY' PROTECTS A FILE."},
      savingOfWorkingFile().path);
}

}  // namespace

void noteWork(bool isChanged, bool isWritten) {
  // Only a scratch file can hold work that would be lost. The order matters: a command that both
  // changes and writes the model leaves no work behind.
  if (isChanged) WORKINGFILE.holdsWork = WORKINGFILE.mode == scratchFile && WORKINGFILE.hasData;
  if (isWritten) WORKINGFILE.holdsWork = false;
}

bool mayChangeWorkingFile(std::string_view consequence) {
  if (WORKINGFILE.mode != readOnlyFile) return true;
  say(asError, {"ERROR: File is protected against writing.", "       {}"}, consequence);
  return false;
}

void tellModelWillBeDropped() {
  // The advice helps only somebody who can still answer '..', not a command whose answers are
  // given already.
  const bool isAsked = !commandIsUnattended() && !answersFollow() && !onlyDefaultsFollow();
  if (!isAsked || WORKINGFILE.mode != scratchFile || !workingFileHasResults()) return;
  say(asNote, {"NOTE: THE MODEL IN THE SCRATCH WORKING FILE WILL BE DROPPED.",
               "      TO KEEP IT, ANSWER '..' AND USE 'WRITE KIU-UNFORMATTED' FIRST.",
               "      'READ' BRINGS IT INTO THE NEW WORKING FILE."});
}

bool openWorkingFile(const std::string& prefix, const std::string& name,
                     const std::string& statusWord, std::string_view failure) {
  tellUnreadParts();
  const std::string extension(fileKind(kinDirectAccess).extension),
      fullName = fullFileName(prefix, name, extension);
  const auto isRefused = [&](const std::string& answer) {
    // The answer has to fit the request: "RESULTS" for a new file is refused just as "DAMAGED" for
    // an old one.
    if (answer == expectedAnswer(statusWord)) return false;
    reportNotOpened(failure, answer, fullName);
    return true;
  };
  // The trial comes before the closing, so that a refused file costs nothing.
  if (WORKINGFILE.mode == scratchFile && workingFileHasResults()) {
    // Its model is gone once it is closed.
    if (isRefused(tryFile(fullName, statusWord))) return false;
    if (!tellDroppedWork())
      say(asNote, "NOTE: WHAT WAS READ INTO THE SCRATCH WORKING FILE IS DROPPED NOW.");
  }
  // The former file is closed by now, so after a refusal only a scratch file can take over.
  if (isRefused(replaceWorkingFile(prefix, name, extension, statusWord))) {
    useScratchWorkingFile();
    return false;
  }
  keepCommand();  // the former one is closed
  // Mode and hasData are left to the caller, who sets them after success as KINOPN does.
  WORKINGFILE.wasRead = WORKINGFILE.isBeingRead = false;
  WORKINGFILE.modelFile = WORKINGFILE.savedModelFile = {};
  if (statusWord != "SCRATCH") noteUsed(whereWritten(fullName));
  if (statusWord == "NEW" && commandIsUnattended()) noteDataBase(workingFile.unit, dataBaseOf(""));
  if (statusWord != "NEW" && statusWord != "SCRATCH") tellOtherCase(fullName);
  return true;
}

bool workingFileHasResults() { return headHas("RESULTS"); }

bool reopenWorkingFile(const std::string& name, WorkingFileState former) {
  // A scratch file has no name to be opened by; it is refused before anything is closed. After the
  // second false the present file is closed already, and the caller has to provide another one.
  if (former.mode == scratchFile) return false;
  const std::string status = former.mode == readOnlyFile ? "READ" : "OLD";
  if (replaceWorkingFile(name, "", "", status) != "RESULTS") return false;
  WORKINGFILE = former;
  useWorkingFile(routine);
  return true;
}

void useScratchWorkingFile() {
  if (replaceWorkingFile("", "", "", "SCRATCH") != expectedAnswer("SCRATCH")) {
    MSGPUT("NO SCRATCH WORKING FILE");
    MSGSYSERR(routine);
  }
  useWorkingFile(routine);
  // Nothing known of the former file holds for the new one. Whoever still needs that state has to
  // copy it before this call.
  WORKINGFILE = {};
}

namespace {

void reportSavedBeside(int failure) {
  say(asError,
      {"ERROR: THE WORKING FILE IS SAVED, BUT IN TWO PARTS.", "       {}",
       "       KEEP THIS FILE WITH IT, THEY ARE JOINED WHEN IT IS OPENED NEXT:", "{}"},
      openFailureText(failure), changeFileName(mdFile(workingFile.unit)->saving.path));
}

}  // namespace

// Leaves the first superelement of the working file selected, so a caller at work on another one
// has to select that again.
int storedResultCases() {
  useWorkingFile(routine);
  int top = 0;
  (void)CSEL73(top);  // without any, there are no cases either
  const GroupSize size = groupSize("RDRESREF");
  return size.status == 0 ? size.records : 0;
}

// The file that was read last comes first, then the source noted in the data base, and the data
// base itself only when neither is known. A scratch file without a model file has no source, and
// the answer is empty.
std::string sourceOfModel() {
  if (!WORKINGFILE.modelFile.empty()) return WORKINGFILE.modelFile;
  if (WORKINGFILE.mode == scratchFile) return {};
  const FileSaving& dataBase = savingOfWorkingFile();
  return dataBase.output.source.empty() ? dataBase.path : dataBase.output.source;
}

void tellUnreadParts() {
  const std::string parts = std::exchange(WORKINGFILE.unreadParts, {});
  if (!parts.empty()) say(asNews, "NOTE: PARTS OF THE MODEL THAT THIS RUN HAS NOT READ:{}.", parts);
}

namespace {

bool isInPlaceOfOne(const BroughtModel& brought) {
  return brought.what == Brought::OtherModel || brought.what == Brought::PartsOfModel;
}

// Before what READ has brought is saved. 0, or the error for which there is no backup.
int keepFormerModel(const BroughtModel& brought) {
  // Only a writable file that loses a model, or parts of it, needs a backup.
  if (!isInPlaceOfOne(brought) || WORKINGFILE.mode != writableFile) return 0;
  // Parts that are read one after the other are one model: what was there before the first is kept.
  if (brought.what == Brought::PartsOfModel && WORKINGFILE.isBeingRead) return 0;
  // This has to come before saveFile, while the saved file still holds the former model.
  const SavedBackup backup = backUpSaved(workingFile.unit, dataBaseOf(WORKINGFILE.modelFile));
  // saveCommand takes the command back on this failure, so no model is replaced without its
  // backup.
  if (backup.failure != 0) return backup.failure;
  say(backup.isNews ? asNews : asNote,
      {brought.what == Brought::PartsOfModel
           ? "NOTE: READ CHANGES PARTS OF THE MODEL OF THE DATA BASE. ITS RESULTCASES: {}."
           : "NOTE: READ REPLACES THE MODEL OF THE DATA BASE AND ITS RESULTCASES: {}.",
       "      THE FILE AS IT WAS BEFORE IS KEPT AS:", "{}"},
      brought.formerCases, backup.path);
  return 0;
}

// The running command has changed the data base. Command files make one, and may go on with it;
// what somebody has typed makes it his.
void noteChangedDataBase(bool isRead) {
  const OutputFacts read = dataBaseOf(WORKINGFILE.modelFile);
  // After a READ the source is the file just read; otherwise the noted source stays, and only an
  // empty one is filled in.
  OutputFacts facts = isRead ? read : savingOfWorkingFile().output;
  if (facts.source.empty()) facts.source = read.source;
  if (!commandIsUnattended()) facts.name.clear();
  if (!read.source.empty()) tellFormerFiles(workingFile.unit, read);
  noteDataBase(workingFile.unit, facts);
}

// The working file as it was saved last. A named one is opened anew.
bool openSaved(std::string path) {
  if (mdFile(workingFile.unit)->isScratch) {
    if (returnToSaved(workingFile.unit)) return true;
    // It was empty.
    closeWithoutSaving(workingFile.unit);
    useScratchWorkingFile();
    return true;
  }
  // The path is a copy, as the entry it was taken from belongs to the file that is closed here.
  closeWithoutSaving(workingFile.unit);
  std::string status = "OLD";
  if (EXTC73(workingFileChain) >= 0) OPEN73(workingFile.unit, "", path, "", status);
  return status == "RESULTS" && headHas("DARVIK");
}

// All that the running command has stored is given up, for this system's error if there is one.
void returnToSavedFile(int failure) {
  constexpr std::string_view notCompleted = "ERROR: THE COMMAND COULD NOT BE COMPLETED.",
                             asBefore = "       THE WORKING FILE IS AS IT WAS BEFORE.",
                             asOthersLeft = "       THE WORKING FILE IS AS THAT HAS LEFT IT.";
  // Others have changed the file, so what is opened again may be another model.
  if (failure == ESTALE) ++WORKINGMODEL;
  // Without a system error, a command that the user broke off is no failure, and gets the harmless
  // message.
  if (failure == 0 && commandIsBrokenOff()) {
    say(asHarmless, "THE WORKING FILE IS AS IT WAS BEFORE.");
  } else if (failure == 0) {
    say(asError, {notCompleted, asBefore});
  } else {
    say(asError, {notCompleted, "       {}", failure == ESTALE ? asOthersLeft : asBefore},
        openFailureText(failure));
  }
  if (!openSaved(savingOfWorkingFile().path)) {
    reportNotOpened("ERROR: IT COULD NOT BE OPENED AGAIN, A SCRATCH FILE TAKES ITS PLACE.");
    return useScratchWorkingFile();
  }
  useWorkingFile(routine);
  // The state follows the file back: the head tells whether there are results, and the source is
  // that of the last successful save.
  WORKINGFILE.hasData = headHas("RESULTS");
  WORKINGFILE.modelFile = WORKINGFILE.savedModelFile;
}

}  // namespace

CommandSaving saveCommand(const BroughtModel& brought) {
  const auto takeBack = [](int failure) {
    // With nothing stored there is nothing to give up, and no message either.
    if (!hasUnsavedData(workingFile.unit)) return CommandSaving::Unchanged;
    returnToSavedFile(failure);
    return CommandSaving::TakenBack;
  };
  int failure = failedWrite(workingFile.unit);
  // The failure stays 0 when the command itself gave up; the message then names no system error.
  if (RUNOUTCOME.givesUpCommand || storageFailed() || failure != 0) return takeBack(failure);

  // Both values are taken before the save, as they are compared with what it leaves.
  const bool hasUnsaved = hasUnsavedData(workingFile.unit);
  const std::int64_t before = savingOfWorkingFile().savedNumber;
  failure = keepFormerModel(brought);
  if (failure == 0) failure = saveFile(workingFile.unit);
  // The data is complete, though in two files, so it is not taken back.
  if (failure != 0 && isSavedBeside(workingFile.unit)) {
    reportSavedBeside(failure);
    return CommandSaving::Changed;
  }
  if (failure != 0) return takeBack(failure);

  if (hasUnsaved && WORKINGFILE.mode == writableFile)
    noteChangedDataBase(brought.what != Brought::NoModel);
  // Set for the next command: when two parts are read one after the other, the first finds false
  // and makes the backup, the second finds true and makes none. A change by another command in
  // between clears it, and the next part gets a backup again.
  if (hasUnsaved) WORKINGFILE.isBeingRead = brought.what != Brought::NoModel;
  // Moves on only after a successful save, since returnToSavedFile goes back to it.
  WORKINGFILE.savedModelFile = WORKINGFILE.modelFile;
  if (isInPlaceOfOne(brought)) (void)tellDroppedWork();
  // Data waiting to be saved counts as a change in a scratch file; a named file has changed only
  // when its saved number has moved.
  const bool isScratch = WORKINGFILE.mode == scratchFile,
             isChanged = isScratch ? hasUnsaved : savingOfWorkingFile().savedNumber != before;
  if (isChanged && !isScratch) tellChangedFile();
  return isChanged ? CommandSaving::Changed : CommandSaving::Unchanged;
}

// Answers 0 also when the user ends the questions, and -1 when the file was not opened. TYPE is
// set only after success.
int KINOPN(int& TYPE, std::string& PREFIX) {
  int answer = 1;
  if (!askAlternative(answer, 1, "TYPE OF INTERFACE FILE", {"KIN-DIRECT-ACCESS"})) return 0;
  // Told before the questions whose answers lead to the loss, while '..' still keeps the model.
  tellModelWillBeDropped();
  if (!askFilePrefix(PREFIX, PREFIX, "FILE PREFIX")) return 0;
  std::string& name = REMEMBEREDNAMES.open[kinDirectAccess];
  if (!askFileName(name, name, "INTERFACE FILE NAME")) return 0;

  enum FileStatus { newFile = 1, oldFile, scratch };
  enum Protection { readOnly = 1, writePermitted };
  // PROTECTION is asked for old files alone; the other two keep writePermitted, which must not
  // turn their word into "READ".
  int status = oldFile, protection = writePermitted;
  if (!askAlternative(status, oldFile, "FILE STATUS", {"NEW", "OLD", "SCRATCH"})) return 0;
  if (status == oldFile &&
      !askAlternative(protection, readOnly, "PROTECTION", {"READ-ONLY", "WRITE-PERMITTED"})) {
    return 0;
  }

  const std::string word = status == newFile        ? "NEW"
                           : status == scratch      ? "SCRATCH"
                           : protection == readOnly ? "READ"
                                                    : "OLD";
  if (!openWorkingFile(PREFIX, name, word)) return -1;
  // Set only now: openWorkingFile still needs the former mode to see whether a scratch model is at
  // stake, and a refused file may have left a scratch file with a fresh state.
  WORKINGFILE.hasData = status == oldFile && headHas("RESULTS");
  WORKINGFILE.mode = status == scratch        ? scratchFile
                     : protection == readOnly ? readOnlyFile
                                              : writableFile;
  if (WORKINGFILE.mode == writableFile) useWorkingFile(routine);
  TYPE = kinDirectAccess;
  return 0;
}

// The numbers are copied, so a later change in WORKSTATE does not reach the caller.
void KIFUNT(int& IREAD, int& IWRITE, std::array<int, 2>& IPAIR) {
  IREAD = WORKSTATE.interfaceRead;
  IWRITE = WORKSTATE.interfaceWrite;
  IPAIR = {WORKSTATE.unitPool[0], WORKSTATE.unitPool[1]};
}

void ANSUNT(int& IUNIT) { IUNIT = WORKSTATE.ansysUnit; }

}  // namespace quandel
