/*
 * Holds the one library state and decides whether an entry routine may run. PLOV only clears the
 * initialised mark; the ENTCHK it then calls resets KRNSTA and the device options and counts
 * itself as call 1. Later checks read the picture and device fields of that state and note there
 * which refusals were already reported.
 */
#include "graphics/kernel/kernel_state.h"

#include "graphics/drivers/contract/device_options.h"
#include "graphics/drivers/contract/output_handles.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/kernel/pictures.h"
#include "graphics/plov.h"

namespace quandel {

KernelState KRNSTA;

bool ENTCHK(int ROUTINE, EntryState STATE) {
  constexpr int noPictureOpen = 82, noDevice = 43, pictureStillOpen = 72;
  if (!KRNSTA.initialised) {
    KRNSTA = {};
    OPTTAB = {};
    KRNSTA.initialised = true;
  }
  ++KRNSTA.error.calls;
  KRNSTA.error.routine = ROUTINE;
  KRNSTA.error.number = 0;
  KRNSTA.error.argument = 0;

  if (STATE == EntryState::any) return true;
  PictureState& picture = KRNSTA.picture;
  if (STATE == EntryState::pictureOpen) {
    if (picture.open > 0) return true;
    if (picture.noPictureReported != 1) ERRREC(noPictureOpen, 0);
    picture.noPictureReported = 1;
    return false;
  }
  int& slot = KRNSTA.device.slot;
  // A slot of 0 becomes -1 with the first report, which silences the next ones.
  // EntryState::noPicture passes without a device.
  if (slot <= 0 && STATE != EntryState::noPicture) {
    const bool reported = slot < 0;
    slot = -1;
    if (!reported) ERRREC(noDevice, 0);
    return false;
  }
  if (STATE == EntryState::deviceSelected) return true;
  // Only deviceWithoutPicture and noPicture get this far.
  if (picture.open > 0) {
    ERRREC(pictureStillOpen, picture.open);
    PICCLS();
  }
  return true;
}

void PLOV() {
  constexpr int ownNumber = 17;
  KRNSTA.initialised = false;
  // LOSTOUTPUT lies outside KRNSTA, so the reset in ENTCHK doesn't reach it.
  LOSTOUTPUT.closedEarly = false;
  (void)ENTCHK(ownNumber, EntryState::any);
}

bool allWasDrawn() { return !KRNSTA.outputLost && !LOSTOUTPUT.closedEarly; }

void SETFNU(int UNIT) {
  constexpr int ownNumber = 52, defaultUnit = 12;
  if (!ENTCHK(ownNumber, EntryState::any)) return;
  // Zero and negative units other than -1 leave the message unit as it is.
  if (UNIT > 0) KRNSTA.messageUnit = UNIT;
  if (UNIT == -1) KRNSTA.messageUnit = defaultUnit;
}

}  // namespace quandel
