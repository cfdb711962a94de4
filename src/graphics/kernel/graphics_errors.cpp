/*
 * Records errors, reports them and, from severity 3 on, shuts the library down and stops the
 * program. The argument checks and reportArgument lead to ERRREC, which splits the code, fills
 * KRNSTA.error and chooses between the framed and the short report. A severe error goes on to
 * ENDALL, which sends the devices ordinary orders, so new errors can arise while one is being
 * handled. KRNSTA.ending keeps those from starting a second shutdown.
 */
#include "graphics/kernel/graphics_errors.h"

#include <algorithm>
#include <ranges>
#include <string>
#include <utility>

#include "foundation/shell_services.h"
#include "graphics/drivers/contract/word_blocks.h"
#include "graphics/kernel/device_table.h"
#include "graphics/kernel/error_texts.h"
#include "graphics/pictures/picture_library.h"

namespace quandel {
namespace {

constexpr int outsideRange = 113;

// A picture that was still open is closed, and complete; names and input draw nothing.
bool leavesSomethingOut(const ErrorRecord& error) {
  constexpr int pictureWasOpen = 7, noSuchTool = 41, tooManyTools = 42;
  return error.severity >= 2 && error.number != pictureWasOpen && error.number != noSuchTool &&
         error.number != tooManyTools;
}

}  // namespace

void ERRREC(int CODE, int VALUE) {
  KRNSTA.error.value = VALUE;
  KRNSTA.error.number = CODE / 10;
  KRNSTA.error.severity = CODE % 10;
  // A copy, put back after the driver call below, so that nothing done to the record meanwhile
  // shows in the report.
  const ErrorRecord error = KRNSTA.error;
  if (leavesSomethingOut(error)) KRNSTA.outputLost = true;
  if (KRNSTA.picture.open > 0) {
    FUNBLK[0] = static_cast<int>(DriverFunction::update);  // what was drawn before is shown
    // Called directly, because SNDFUN checks for a device and could raise an error inside this
    // one.
    DRVDSP(DriverMode::function);
    KRNSTA.error = error;
  }
  // Without a text for the error the short form holds from now on.
  if (KRNSTA.framedReport) KRNSTA.framedReport = ERRWRI(error);
  if (!KRNSTA.framedReport) ERRRPT(error);
  // A severe error during the shutdown returns to its caller here, so ENDALL can go on with the
  // remaining devices.
  if (error.severity < 3 || KRNSTA.ending) return;
  KRNSTA.ending = true;  // releasing the devices may fail as well
  ENDALL();
  if (SHELLSERVICES.windUp) {
    WINDUP();
  } else {
    reportLine(" The error above ends this program.");
  }
  STOPRG(1);
}

void reportArgument(int argument, int code, int value) {
  // Noted first, because ERRREC copies the record for its report.
  KRNSTA.error.argument = argument;
  ERRREC(code, value);
}

void ERRRPT(const ErrorRecord& RECORD) {
  for (const auto& [label, value] : {std::pair{"**PLOV ERROR   ", RECORD.number},
                                     {"* SEVERITY     ", RECORD.severity},
                                     {"* CALL NO.     ", RECORD.calls},
                                     {"* ROUTINE NO.  ", RECORD.routine},
                                     {"* ARGUMENT NO. ", RECORD.argument},
                                     {"* VALUE        ", RECORD.value},
                                     {"**PLOV VERSION ", RECORD.version}}) {
    ERRLIN(label, value);
  }
  // An unknown error has an empty text, which splits into no lines at all.
  for (const auto line : std::views::split(errorText(RECORD.number), '\n'))
    reportLine(" " + std::string(line.begin(), line.end()));
}

void ERRLIN(std::string_view LABEL, int VALUE) {
  constexpr std::size_t valueWidth = 10;
  const std::string number = std::to_string(VALUE);
  std::string line = " " + std::string(LABEL);
  // The labels of ERRRPT are all 15 characters long, so its figures line up at the right.
  line.append(valueWidth - std::min(valueWidth, number.size()), ' ').append(number);
  reportLine(line);
}

// Not on standard output: a picture may stand there.
void reportLine(const std::string& line) { reportFatally(line); }

void ENDALL() {
  if (!KRNSTA.initialised) return;
  GraphicsDevices& device = KRNSTA.device;
  if (KRNSTA.picture.open > 0) {
    ORDATR(Order::picture, 0);
    // From here on ERRREC no longer asks the driver for an update.
    KRNSTA.picture.open = 0;
  }
  for (int slot = 1; slot <= 4; ++slot) {
    const int type = device.slots[slot - 1].type;
    if (type == 0) continue;
    // Orders go to the current device, so each occupied slot is made current in turn, and cleared
    // before its driver is released. Slots count from 1, the array from 0.
    device.slot = slot;
    device.type = type;
    device.number = deviceNumber(type);
    ORDATR(Order::clear, endOfDocument);
    DRVDSP(DriverMode::release);
    device.slots[slot - 1] = {};
  }
  device.slot = device.type = 0;
  device.number = -1;
  if (KRNSTA.picture.library != 0) G1LIB(5, 0);
  freeAllBlocks();
  KRNSTA.picture.firstBuffer = 0;
  KRNSTA.initialised = false;
}

int checkedArgument(int argument, int value, int lower, int upper) {
  KRNSTA.error.argument = argument;
  return ARGCLP(value, lower, upper);
}

float checkedArgument(int argument, float value, float lower, float upper) {
  KRNSTA.error.argument = argument;
  return REALCK(value, lower, upper);
}

int ARGCLP(int VALUE, int LOWER, int UPPER) {
  // Both limits are allowed. Despite the name nothing is clamped: the value comes back unchanged.
  if (VALUE < LOWER || VALUE > UPPER) ERRREC(outsideRange, VALUE);
  return VALUE;
}

float REALCK(float VALUE, float LOWER, float UPPER) {
  constexpr int aReal = -9999;  // the report has room for an integer
  // Negated because every comparison with NaN is false; testing for below or above would let it
  // pass.
  if (!(VALUE >= LOWER && VALUE <= UPPER)) ERRREC(outsideRange, aReal);
  return VALUE;
}

}  // namespace quandel
