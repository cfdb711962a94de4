// Device windows. The driver knows where they are and what they show; the kernel keeps the current
// one of each device.
#include <array>
#include <initializer_list>

#include "graphics/kernel/devices.h"
#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/kernel/pictures.h"
#include "graphics/pictures/input_tools.h"
#include "graphics/pictures/picture_buffers.h"
#include "graphics/plov.h"

namespace quandel {
namespace {

// Numbers of the entry routines: 400 + the sub-order they send.
enum WindowRoutine {
  // Not one of the 400s: READWI sends no order and only hands out the window kept with the last
  // input.
  readwi = 245,
  nitdwi = 400,
  clrdwi = 402,
  seldwi = 403,
  visdwi = 404,
  rdrdwi = 405,
  movdwi = 407,
  rszdwi = 408,
  inpdwi = 412
};

int windowOrder(int window, Order order) {
  constexpr int highestWindow = 8388607;  // the order's code has room for no more
  return orderCode(order, checkedArgument(1, window, -highestWindow, highestWindow));
}

// An argument of the order; with a range when it has one.
struct WindowArgument {
  int value = 0;
  // With upper below lower, as here by default, the value goes to the driver unchecked; {PARENT}
  // alone is such an argument.
  int lower = 0, upper = -1;
};

// The driver's error names the argument that it is about.
void reportWindowError(int status, int window, std::initializer_list<WindowArgument> arguments) {
  constexpr int noParent = 103, noReference = 107;
  const auto value = [&](std::size_t argument) {
    // The list begins with argument 2 of the entry routine, hence the 2 taken off. An argument
    // that the routine does not have is reported as 0, such as argument 3 of VISDWI.
    return arguments.size() > argument - 2 ? (arguments.begin() + argument - 2)->value : 0;
  };
  // The last digit of the status does not matter here: 1030 to 1039 point to argument 2, 1070 to
  // 1079 to argument 3, and other errors to the window.
  const int argument = status / 10 == noParent ? 2 : status / 10 == noReference ? 3 : 1;
  reportArgument(argument, status,
                 argument == 1 ? window : value(static_cast<std::size_t>(argument)));
}

// The common way of the window orders: checks the entry, fills ORDBLK, sends it and reports a
// refusal. MOVDWI, for example, has number 407 and so sends order 2.7. Callers change the kernel's
// own state only when this answers true.
bool DWIBDY(int routine, int window, std::initializer_list<WindowArgument> arguments = {}) {
  if (!ENTCHK(routine, EntryState::deviceWithoutPicture)) return false;
  const int code = windowOrder(window, Order{orderKind(2, routine - nitdwi)});
  std::size_t word = 3;
  for (const WindowArgument& argument : arguments) {
    if (argument.upper >= argument.lower) {
      // The first value goes to word 3 and is argument 2, so the word less one is the number to
      // report.
      checkedArgument(static_cast<int>(word) - 1, argument.value, argument.lower, argument.upper);
    }
    ORDBLK[word++] = argument.value;
  }
  ORDBLK.count() = static_cast<int>(arguments.size()) + 1;
  ORDBLK.code() = code;
  SNDORD();
  // The status is read before the update is sent, because that call brings an answer of its own.
  const int status = driverStatus();
  if (status == 0 && routine != seldwi) SNDFUN(0, DriverFunction::update);
  if (status == 0) return true;
  reportWindowError(status, window, arguments);
  return false;
}

}  // namespace

void NITDWI(int WINDOW, int KIND, int PARENT) {
  if (!DWIBDY(nitdwi, WINDOW, {{KIND, 1, 4}, {PARENT}})) return;
  // The new window becomes current and uses up the options; after a refusal both stay as they
  // were.
  KRNSTA.device.current().window = WINDOW;
  clearDeviceOptions();
}

void CLRDWI(int WINDOW) {
  // The kept pictures go only when the driver has cleared the window, so the two do not part.
  if (DWIBDY(clrdwi, WINDOW)) deletePicturesOfWindow(KRNSTA.device.slot, WINDOW);
}

void SELDWI(int WINDOW) {
  if (DWIBDY(seldwi, WINDOW)) KRNSTA.device.current().window = WINDOW;
}

void VISDWI(int WINDOW, int VISIBLE) { (void)DWIBDY(visdwi, WINDOW, {{VISIBLE, 0, 1}}); }

void MOVDWI(int WINDOW, int X, int Y, int PIXELS, int CORNER) {
  (void)DWIBDY(movdwi, WINDOW, {{X}, {Y}, {PIXELS, 0, 1}, {CORNER, 1, 4}});
}

void RSZDWI(int WINDOW, int WIDTH, int HEIGHT, int PIXELS) {
  (void)DWIBDY(rszdwi, WINDOW, {{WIDTH}, {HEIGHT}, {PIXELS, 0, 1}});
}

void RDRDWI(int WINDOW) {
  if (!ENTCHK(rdrdwi, EntryState::deviceWithoutPicture)) return;
  sendRedrawOrder(windowOrder(WINDOW, Order::redrawWindow));
  SNDFUN(0, DriverFunction::update);
}

void INPDWI(int WINDOW, int ON) {
  constexpr int windowInput = 802;
  if (!ENTCHK(inpdwi, EntryState::deviceSelected)) return;
  writeInputTool(windowInput, std::array{WINDOW, ON});
}

void READWI(int& WINDOW) {
  // When the entry check fails, the caller's variable keeps its value.
  if (ENTCHK(readwi, EntryState::deviceSelected)) WINDOW = KRNSTA.input.eventWindow;
}

}  // namespace quandel
