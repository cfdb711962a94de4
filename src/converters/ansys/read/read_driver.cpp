#include "converters/ansys/read/read_driver.h"

#include <algorithm>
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
  if (const int status = ANWHEA(superelementType); status != 0) return status;
  return ANEMIT(false);
}

// False: it can't be opened, which is told.
bool openLoadstep(int loadstep) {
  const std::string extension = loadstepExtension(loadstep);
  const int status = OPENRF(ANGETU(), LSTFIL.prefix, LSTFIL.name, extension, "OLD", "FORMATTED");
  if (status == 0) return true;
  reportOpenFailure(status, fullFileName(LSTFIL.prefix, LSTFIL.name, extension));
  noteNotConverted();
  return false;
}

int readLoadsteps() {
  int filesRead = 0, status = 0;
  for (int loadstep = 1; loadstep <= LSTFIL.count && status == 0; ++loadstep) {
    if (!openLoadstep(loadstep)) continue;
    // The loads of the first file join those of the model file.
    if (filesRead++ > 0) startLoadStep(ANSREAD.loadStep + 1);  // the file itself may tell another
    status = ANPARS(ANGETU());
    if (status >= 0) {  // what could be read of a broken file counts, too
      if (status > 0) noteNotConverted();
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
bool askLoadsteps() {
  LSTFIL = {};
  int answer = 0;
  if (!askInteger(answer, 0, "Read loadstep files (0=No/1=Yes)", {0, 1})) return false;
  LSTFIL.wanted = answer == 1;
  return !LSTFIL.wanted ||
         (askInteger(LSTFIL.count, 1, "Give number of loadstep files (range 1-999)",
                     {1, maximumLoadsteps}) &&
          askFileName(LSTFIL.prefix, " ", "Common loadstep file prefix") &&
          askFileName(LSTFIL.name, "file", "Common loadstep file name", InJournal::Empty));
}

// Who presses Return gets no load steps, or only the first one, although there are more.
void tellOtherLoadsteps(const std::string& modelFile) {
  const std::string common = LSTFIL.wanted ? fullFileName(LSTFIL.prefix, LSTFIL.name, "")
                                           : modelFile.substr(0, modelFile.rfind('.'));
  std::string names;
  for (int loadstep = LSTFIL.count + 1; loadstep <= maximumLoadsteps; ++loadstep) {
    const ResolvedName found = resolveFileName(common + loadstepExtension(loadstep));
    if (!found.exists) break;
    names += (names.empty() ? "" : ", ") + found.path;
  }
  if (!names.empty()) say(asNews, "These load step files are there and were not read: {}", names);
}

int readModel(int unit, int superelementType) {
  // Another model may be in use: the new one must not be stored among its records.
  releaseWorkingFile(Unsaved::Keep, Hierarchy::Release);
  useWorkingFile("RELVMN");
  const int status = ANRFEM(unit, superelementType);
  returnToSavedData("RELVMN");  // of the new model, or after a failure of the one before
  if (status == 0) recoverSpace();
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
  if (askLoadsteps() && askInteger(superelementType, 1, "Superelement type number")) {
    MSGJNLSET(1, -1);
    say(asText, {" ", "Start converting from ANSYS ............", " "});
    QDREAN();
    INLOGD();
    const std::string modelFile = finalFileName(UNIT);
    status = readModel(UNIT, superelementType);
    if (status == 0) tellOtherLoadsteps(modelFile);
    tellOutcome(status);
    MSGJNLSET(1, 2);
  }
  const int closed = unitIsOpen(UNIT) ? CLOSEF(UNIT) : 0;
  return status != 0 ? status : closed;
}

}  // namespace quandel
