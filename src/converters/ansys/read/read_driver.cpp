#include "converters/ansys/read/read_driver.h"

#include <algorithm>
#include <fstream>
#include <string>

#include "cmdinput/questions.h"
#include "converters/ansys/component_store.h"
#include "converters/ansys/element_store.h"
#include "converters/ansys/material_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/read/command_replies.h"
#include "converters/ansys/read/command_table.h"
#include "converters/ansys/read/input_parser.h"
#include "converters/ansys/read/load_stores.h"
#include "converters/ansys/read/model_records.h"
#include "converters/ansys/read/reading_state.h"
#include "converters/ansys/real_constant_store.h"
#include "database/results/space_recovery.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/utility/file_opening.h"
#include "platform/file_names.h"
#include "platform/record_files.h"
#include "workspace/file_choices.h"
#include "workspace/selected_files.h"

namespace quandel {

namespace {

constexpr int noModel = -2;  // the file has none

void releaseLoads() {
  DADOFD();
  DANLOD();
  DASLBD();
  DASLOD();
  DAACCD();
}

void releaseStores() {
  releaseLoads();
  DARCBD();
  DAMATD();
  DANBDT();
  DAEBDT();
  DACMBD();
  DALOCD();
  DAMLPD();
  ANSREAD.places = {};
}

int readModelFile(int unit, int superelementType) {
  if (const int status = ANPARS(unit); status != 0) return status;
  ANINUM();
  if (std::ranges::none_of(NODDAT, [](const AnsysNode& node) { return node.internal != 0; })) {
    say(asError, "ERROR: THE FILE HOLDS NO DATA.");
    return noModel;
  }
  ANSREAD.hasLoads = DOFDATA.count() + NLODATA.count() + SLBDATA.count() + SLODATA.count() > 0;
  if (const int status = ANWHEA(superelementType); status != 0) return status;
  return ANEMIT(false);
}

// False: it can't be opened, which is told. ISTOLD: so is that others have its name in small
// letters.
bool openLoadstep(int loadstep, bool& isTold) {
  const std::string extension = loadstepExtension(loadstep);
  const std::string name = fullFileName(LSTFIL.prefix, LSTFIL.name, extension);
  const int status = OPENRF(ANGETU(), LSTFIL.prefix, LSTFIL.name, extension, "OLD", "FORMATTED");
  if (status == 0) {
    if (!isTold) isTold = tellOtherCase(name);
    return true;
  }
  reportOpenFailure(status, name);
  noteNotConverted();
  return false;
}

int readLoadsteps() {
  int filesRead = 0, status = 0;
  markLoadsOfModelFile();
  bool isTold = false;
  for (int loadstep = 1; loadstep <= LSTFIL.count && status == 0; ++loadstep) {
    if (!openLoadstep(loadstep, isTold)) continue;
    // The loads of the first file join those of the model file.
    if (filesRead++ > 0) startLoadStep(ANSREAD.loadStep + 1);  // the file itself may tell another
    status = ANPARS(ANGETU(), AnsysFile::LoadStep);
    if (status >= 0) {  // what could be read of a broken file counts, too
      if (status > 0) noteNotConverted();
      tellLoadsOfModelFile();
      status = ANEMIT(true);
    }
    (void)closeReported(ANGETU(), asError);
  }
  say(asText, "Number of loadstep files read: $$$$$$$.", filesRead);
  return status;
}

}  // namespace

int ANRFEM(int UNIT, int SUPERELEMENTTYPE) {
  releaseStores();
  int status = readModelFile(UNIT, SUPERELEMENTTYPE);
  if (status == 0 && LSTFIL.wanted) status = readLoadsteps();
  releaseStores();
  if (status == 0 && !savedSuperelement(1)) status = readingInterrupted;
  return status;
}

// --- the dialogue -------------------------------------------------------------------------------

namespace {

// False: the user ended the command.
bool askLoadsteps(bool& areDeclined) {
  LSTFIL = {};
  int answer = 0;
  if (!askInteger(answer, 0, "Read loadstep files (0=No/1=Yes)", {0, 1})) return false;
  LSTFIL.wanted = answer == 1;
  areDeclined = !LSTFIL.wanted && !tookDefault();
  return !LSTFIL.wanted ||
         (askInteger(LSTFIL.count, 1, "Give number of loadstep files (range 1-999)",
                     {1, maximumLoadsteps}) &&
          askFilePrefix(LSTFIL.prefix, " ", "Common loadstep file prefix") &&
          askFileName(LSTFIL.name, "file", "Common loadstep file name", InJournal::Empty));
}

// Who presses Return gets no load steps, or only the first one, although there are more. Who says
// that none are wanted knows it.
void tellOtherLoadsteps(const std::string& modelFile, bool areDeclined) {
  const std::string common = LSTFIL.wanted ? fullFileName(LSTFIL.prefix, LSTFIL.name, "")
                                           : modelFile.substr(0, modelFile.rfind('.'));
  std::string names;
  for (int loadstep = LSTFIL.count + 1; loadstep <= maximumLoadsteps; ++loadstep) {
    const ResolvedName found = resolveFileName(common + loadstepExtension(loadstep));
    if (!found.exists) break;
    names += (names.empty() ? "" : ", ") + found.path;
  }
  if (names.empty()) return;
  say(areDeclined ? asHarmless : asNews, "These load step files are there and were not read: {}",
      names);
}

// Whether a line of WRITE's load file loads or holds the structure.
bool isLoadCommand(const std::string& line) {
  constexpr std::string_view onItems[] = {"D", "F", "SFE", "SFBEAM"};
  AnsysFields fields;
  if (ANPDIR(line, fields) != AnsysLineKind::command) return false;
  if (std::ranges::count(onItems, fields[1]) > 0) return true;
  AnsysNumbers numbers(fields);
  const bool isMotion = fields[1] == "ACEL" || fields[1] == "DOMEGA";
  return isMotion && (numbers.real(2) != 0 || numbers.real(3) != 0 || numbers.real(4) != 0);
}

// WRITE ANSYS puts supports and loads into a file beside the model, for ANSYS alone.
void tellOwnLoadFile(const std::string& modelFile) {
  if (LSTFIL.wanted || ANSREAD.hasLoads) return;
  const ResolvedName found = resolveFileName(modelFile.substr(0, modelFile.rfind('.')) + ".inp");
  std::ifstream file(found.exists ? found.path : "");
  std::string line;
  if (!std::getline(file, line) || !line.starts_with(loadFileHead)) return;
  while (std::getline(file, line)) {
    if (!isLoadCommand(line)) continue;
    say(asNews,
        {"Supports and loads are in {}, which is not read.",
         "WRITE ANSYS with loadstep files makes those that READ takes."},
        found.path);
    return;
  }
}

int readModel(int unit, int superelementType) {
  // Another model may be in use: the new one must not be stored among its records.
  releaseWorkingFile(Unsaved::Keep, Hierarchy::Release);
  useWorkingFile("RELVMN");
  const int status = ANRFEM(unit, superelementType);
  returnToSavedData("RELVMN");  // of the new model, or after a failure of the one before
  recoverSpace();
  return status;
}

void tellOutcome(int status) {
  const int report = ANCMDR();
  const bool isFailure = status != 0 || report < 0;
  MessageMeaning meaning = isFailure ? ANSCOM.notConverted.told(asText) : asText;
  meaning.isReason = false;  // the messages above are
  say(meaning, {" ",
                isFailure    ? " ............ conversion completed with error status"
                : report > 0 ? " ............ conversion completed with warning status"
                             : " ............ conversion successfully completed",
                " "});
}

}  // namespace

int RELVMN(int UNIT, int /*LIBRARYUNIT*/, std::array<float, 3>& /*SETTINGS*/) {
  int superelementType = 1, status = 0;
  bool areDeclined = false;
  if (askLoadsteps(areDeclined) && askInteger(superelementType, 1, "Superelement type number")) {
    MSGJNLSET(1, -1);
    say(asText, {" ", "Start converting from ANSYS ............", " "});
    QDREAN();
    INLOGD();
    const std::string modelFile = finalFileName(UNIT);
    status = readModel(UNIT, superelementType);
    if (status == 0) {
      tellOtherLoadsteps(modelFile, areDeclined);
      tellOwnLoadFile(modelFile);
    }
    tellOutcome(status);
    MSGJNLSET(1, 2);
  }
  const int closed = unitIsOpen(UNIT) ? CLOSEF(UNIT) : 0;
  return status != 0 ? status : closed;
}

}  // namespace quandel
