#include "workspace/working_file.h"
#include "workspace/run_outcome.h"

#include <algorithm>
#include <utility>

#include "cmdinput/questions.h"
#include "database/results/result_files.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "database/storage/file_catalogue.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "foundation/messages/message_library.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"

namespace quandel {
namespace {

constexpr std::string_view routine = "KINOPN";

// What the data base answers for a file that was opened as asked.
std::string_view expectedAnswer(std::string_view statusWord) {
  return statusWord == "NEW" || statusWord == "SCRATCH" ? "EMPTY" : "RESULTS";
}

// Whether the head of the working file has a packet with this keyword.
bool headHas(std::string_view keyword) {
  const HeadChain chain = readHeadChain(workingFile.unit);
  return std::ranges::find(chain.packets, keyword, &HeadPacket::keyword) != chain.packets.end();
}

// Whether the data groups that the working file begins with can be used.
bool dataIsSound() {
  int first = 0;
  const bool isSound = CSEL73(first) >= 0;
  releaseWorkingFile(Unsaved::Forget, Hierarchy::Release);
  clearStorageError();
  return isSound;
}

// Closes the present working file and puts another one in its place; the data base's answer.
std::string replaceWorkingFile(std::string_view prefix, std::string_view name,
                               std::string_view extension, std::string statusWord) {
  if (CLOS73(0) < 0) {
    MSGPUT("ERROR: THE FORMER WORKING FILE COULD NOT BE SAVED COMPLETELY.");
    MSGUSE(asError);
    noteFailedCommand();
  }
  if (EXTC73(workingFileChain) < 0) return "ERROR";
  const bool isOld = expectedAnswer(statusWord) == "RESULTS";
  OPEN73(workingFile.unit, prefix, name, extension, statusWord);
  // A file of another kind would be opened, too, and later written over.
  if (isOld && statusWord == "RESULTS" && !headHas("DARVIK")) return "ERROR";
  return isOld && headHas("RESULTS") && !dataIsSound() ? "DAMAGED" : statusWord;
}

}  // namespace

bool openWorkingFile(const std::string& PREFIX, const std::string& NAME,
                     const std::string& STATUSWORD, int& DATARD, int& MODE,
                     std::string_view FAILURE) {
  if (MODE == scratchFile && workingFileHasResults())
    say(asWarning, {"NOTE: WHAT WAS READ INTO THE SCRATCH WORKING FILE IS DROPPED NOW."});
  const std::string answer =
      replaceWorkingFile(PREFIX, NAME, fileKind(kinDirectAccess).extension, STATUSWORD);
  if (answer == expectedAnswer(STATUSWORD)) return true;
  MSGPUT(FAILURE);
  MSGSETTXT(answer);
  if (answer == "ERROR") putRefusal();
  MSGUSE(asError);
  useScratchWorkingFile(DATARD, MODE);
  return false;
}

bool workingFileHasResults() { return headHas("RESULTS"); }

bool reopenWorkingFile(const std::string& NAME, int FORMERMODE, int& MODE) {
  if (FORMERMODE == scratchFile ||
      replaceWorkingFile(NAME, "", "", FORMERMODE == readOnlyFile ? "READ" : "OLD") != "RESULTS")
    return false;
  MODE = FORMERMODE;
  selectFiles(routine, workingFile, workingFile);
  return true;
}

void useScratchWorkingFile(int& DATARD, int& MODE) {
  if (replaceWorkingFile("", "", "", "SCRATCH") != expectedAnswer("SCRATCH")) {
    MSGPUT("NO SCRATCH WORKING FILE");
    MSGSYSERR(routine);
  }
  selectFiles(routine, workingFile, workingFile);
  DATARD = 0;
  MODE = scratchFile;
}

namespace {

void putReason(int failure) {
  if (failure != 0) MSGPUT("       " + openFailureText(failure));
}

void reportSavedBeside(int failure) {
  MSGPUT("ERROR: THE WORKING FILE IS SAVED, BUT IN TWO PARTS.");
  putReason(failure);
  MSGPUT("       KEEP THIS FILE WITH IT, THEY ARE JOINED WHEN IT IS OPENED NEXT:");
  MSGPUT(changeFileName(mdFile(workingFile.unit)->saving.path));
  MSGUSE(asError);
  noteFailedCommand();
}

}  // namespace

void saveCommand(int& DATARD, int& MODE) {
  int failure = failedWrite(workingFile.unit);
  const bool isGivenUp = std::exchange(RUNOUTCOME.givesUpCommand, false);
  if (isGivenUp && MODE == scratchFile) {  // nothing may be used that is changed in part
    say(asError, {"ERROR: THE COMMAND COULD NOT BE COMPLETED.",
                  "       THE SCRATCH WORKING FILE HELD PART OF ITS WORK, AND IS EMPTY NOW.",
                  "       NEXT STEP: USE 'READ' COMMAND."});
    noteFailedCommand();
    closeWithoutSaving(workingFile.unit);
    return useScratchWorkingFile(DATARD, MODE);
  }
  if (!isGivenUp && !storageFailed() && failure == 0) {
    failure = saveFile(workingFile.unit);
    if (failure == 0) return;
    if (isSavedBeside(workingFile.unit)) return reportSavedBeside(failure);
  }
  if (!hasUnsavedData(workingFile.unit)) return;

  const std::string path = mdFile(workingFile.unit)->saving.path;
  closeWithoutSaving(workingFile.unit);
  MSGPUT("ERROR: THE COMMAND COULD NOT BE COMPLETED.");
  putReason(failure);
  MSGPUT("       THE WORKING FILE IS AS IT WAS BEFORE.");
  MSGUSE(asError);
  noteFailedCommand();
  std::string status = "OLD";
  if (EXTC73(workingFileChain) >= 0) OPEN73(workingFile.unit, "", path, "", status);
  if (status != "RESULTS" || !headHas("DARVIK")) {
    MSGPUT("ERROR: IT COULD NOT BE OPENED AGAIN, A SCRATCH FILE TAKES ITS PLACE.");
    putRefusal();
    MSGUSE(asError);
    return useScratchWorkingFile(DATARD, MODE);
  }
  selectFiles(routine, workingFile, workingFile);
  DATARD = headHas("RESULTS") ? 1 : 0;
}

int KINOPN(int& TYPE, std::string& PREFIX, int& DATARD, int& MODE) {
  int answer = 1;
  if (!askAlternative(answer, 1, "TYPE OF INTERFACE FILE", {"KIN-DIRECT-ACCESS"})) return 0;
  if (!askText(PREFIX, PREFIX, "FILE PREFIX")) return 0;
  std::string& name = REMEMBEREDNAMES.open[kinDirectAccess];
  if (!askText(name, name, "INTERFACE FILE NAME")) return 0;

  enum FileStatus { newFile = 1, oldFile, scratch };
  enum Protection { readOnly = 1, writePermitted };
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
  if (!openWorkingFile(PREFIX, name, word, DATARD, MODE)) return -1;
  DATARD = status == oldFile && headHas("RESULTS") ? 1 : 0;
  MODE = status == scratch ? scratchFile : protection == readOnly ? readOnlyFile : writableFile;
  if (MODE == writableFile) selectFiles(routine, workingFile, workingFile);
  TYPE = kinDirectAccess;
  return 0;
}

void KIFUNT(int& IREAD, int& IWRITE, std::array<int, 2>& IPAIR) {
  IREAD = WORKSTATE.interfaceRead;
  IWRITE = WORKSTATE.interfaceWrite;
  IPAIR = {WORKSTATE.unitPool[0], WORKSTATE.unitPool[1]};
}

void ANSUNT(int& IUNIT) { IUNIT = WORKSTATE.ansysUnit; }

}  // namespace quandel
