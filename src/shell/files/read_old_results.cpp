#include <algorithm>

#include "cmdinput/interrupt_check.h"
#include "database/results/space_recovery.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/utility/grouped_reader.h"
#include "kiftool/damaged_data.h"
#include "kiftool/superelement_lists.h"
#include "operations/copy/result_case_gathering.h"
#include "operations/translate/old_results.h"
#include "platform/record_files.h"
#include "shell/files/read_files.h"
#include "shell/program_entry.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"

namespace quandel {
namespace {

constexpr std::string_view oldResultsRoutine = "TRANSL";

// Takes out of use what the working file holds, its hierarchy too.
void beginHierarchy() {
  releaseWorkingFile(Unsaved::Keep, Hierarchy::Release);
  useWorkingFile(oldResultsRoutine);
}

// The superelements of the old file, and those that the user selects. Nothing is saved yet: the
// working file keeps its model.
int selectSuperelements(Translation& translation, std::vector<int>& superelements,
                        std::vector<int>& selected) {
  beginHierarchy();
  if (RESF00(translation) != 0 || GESLST(1, superelements) != 0 || KIFLST(-1, superelements) != 0)
    return -1;
  SELSUP(superelements, selected);
  return 0;
}

// The hierarchy belongs to the top superelement, as that of an Interface File does. A model of one
// superelement is saved at once, with its data.
int saveHierarchy(Translation& translation, const std::vector<int>& superelements) {
  beginHierarchy();
  if (storeHierarchy(translation) != 0) return -1;
  if (superelements != std::vector{topSuperelement} && !savedSuperelement(topSuperelement, true))
    return -1;
  useWorkingFile(oldResultsRoutine);
  return 0;
}

// Translates the selected superelements, which stand in the order of the list. Answers how many.
int translateSuperelements(Translation& translation, const std::vector<int>& superelements,
                           const std::vector<int>& selected) {
  int translated = 0, end = 0;
  for (const int reference : superelements) {
    if (translated == std::ssize(selected)) break;
    if (std::ranges::find(selected, reference) == selected.end()) {
      if (RESF01(translation, reference, end) != 0 || end == endOfOldFile ||
          skipSuperelement(translation) != 0)
        break;
      continue;
    }
    if (SUPCON(translation, reference, end) != 0 || end == endOfOldFile) break;
    if (!savedSuperelement(reference, reference == topSuperelement) ||
        !isUsable(RSEL73(), "SUPERELEMENT", reference))
      break;
    useWorkingFile(oldResultsRoutine);
    ++translated;
  }
  return translated;
}

int translateFile() {
  Translation translation;
  std::vector<int> superelements, selected;
  int status = selectSuperelements(translation, superelements, selected);
  const bool isEnded = TRMNAT() || selected.empty();
  if (status == 0 && !isEnded) status = saveHierarchy(translation, superelements);
  if (status != 0 || isEnded) {
    returnToSavedData(oldResultsRoutine);
    return status != 0 ? status : readEnded;
  }
  const int translated = translateSuperelements(translation, superelements, selected);
  if (translated > 0 && !translation.mayHaveLoads)
    say(asNews, {"THE MODEL HAS NO LOADS, AND THERE IS NO FILE WITH THEM.", "FILE NAME = {}"},
        translation.model);
  if (translated < std::ssize(selected)) {
    returnToSavedData(oldResultsRoutine);
    say(asError, "ONLY $$$$$$ OF $$$$$$ SELECTED SUPERELEMENTS ARE TRANSLATED.", translated,
        selected.size());
    if (translated == 0) {
      giveUpCommand();  // the model that was read before stays
      return -1;
    }
  }
  recoverSpace();
  if (superelements != std::vector{topSuperelement})
    (void)listCasesRead(workingFile.unit);  // tells what differs
  return 0;
}

}  // namespace

int TRANSL() {
  const int unit = WORKSTATE.interfaceRead;
  int status = INIGET(std::array{unit}, {unitIsFormatted(unit)}, WORKSTATE.terminalOutput);
  if (status == 0) {
    TRNINP();
    status = TRMNAT() ? readEnded : translateFile();
  }
  (void)closeReported(unit, 1);
  return status;
}

}  // namespace quandel
