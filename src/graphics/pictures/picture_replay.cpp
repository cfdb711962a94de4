/*
 * Draws stored pictures on the current device by reading their orders and sending them again.
 * PICPLY plays one picture; PICSHW, redrawWindow and setRedrawMode decide when that happens and
 * which pictures take part. They work inside a DirectToDriver, so that replayed orders bypass the
 * recorder and the caller's order and function blocks come back unchanged. Further guard objects
 * put the selected window and the driver's attribute mode back when they go out of scope, which
 * makes the order of their declarations matter.
 */
#include "graphics/pictures/picture_replay.h"

#include <algorithm>

#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/kernel/kernel_state.h"
#include "graphics/kernel/primitives.h"
#include "graphics/pictures/picture_directory.h"
#include "graphics/pictures/picture_recorder.h"

namespace quandel {
namespace {

// The numeric order counts, because the modes are compared by size: the higher the mode, the more
// has to wait.
enum RedrawMode { atOnce = 0, erasingWaits = 1, allWaits = 2, changesWait = 3 };

// Sends orders past the recorder, and gives the caller's own order back.
class DirectToDriver {
 public:
  DirectToDriver() {
    PictureState& picture = KRNSTA.picture;
    picture.recordOnly = picture.recordAndSend = false;
    picture.sendDirect = picture.replaying = true;
  }
  // Only these four flags are put back; other changes made to the picture state during the replay
  // remain.
  ~DirectToDriver() {
    PictureState& picture = KRNSTA.picture;
    picture.recordOnly = before_.recordOnly;
    picture.recordAndSend = before_.recordAndSend;
    picture.sendDirect = before_.sendDirect;
    picture.replaying = before_.replaying;
    ORDBLK = order_;
    FUNBLK = function_;
  }
  DirectToDriver(const DirectToDriver&) = delete;
  DirectToDriver& operator=(const DirectToDriver&) = delete;

 private:
  // These copies are made before the constructor body runs, so they hold the caller's state and
  // not the flags set there.
  const PictureState before_ = KRNSTA.picture;
  const OrderBlock order_ = ORDBLK;
  const FunctionBlock function_ = FUNBLK;
};

// Selects a device window as long as it lives.
class SelectedWindow {
 public:
  explicit SelectedWindow(int window) : window_(window) {
    if (window_ != own_) ORDATR(Order::selectWindow, window_);
  }
  ~SelectedWindow() {
    if (window_ != own_) ORDATR(Order::selectWindow, own_);
  }
  SelectedWindow(const SelectedWindow&) = delete;
  SelectedWindow& operator=(const SelectedWindow&) = delete;
  void change(int window) {
    if (window != window_) ORDATR(Order::selectWindow, window);
    window_ = window;
  }

 private:
  // Must stay declared before window_, in step with the initialiser order. It remembers the window
  // to return to, and orders are sent only where the window really differs.
  const int own_ = KRNSTA.device.current().window;
  int window_;
};

// Tells the driver to keep what it knows of the open picture.
class OpenPictureKept {
 public:
  explicit OpenPictureKept(bool needed) : needed_(needed) {
    if (needed_) ORDATR(Order::keepAttributes, 1);
  }
  ~OpenPictureKept() {
    if (needed_) ORDATR(Order::keepAttributes, 0);
  }
  OpenPictureKept(const OpenPictureKept&) = delete;
  OpenPictureKept& operator=(const OpenPictureKept&) = delete;

 private:
  const bool needed_;
};

void redrawAll(int window) {
  const OpenPictureKept kept(PICSEG.picture != 0);
  SelectedWindow selected(window < 0 ? KRNSTA.device.current().window : window);
  // The pictures come by rising priority, so one of higher priority is drawn later, over the
  // others. A negative window takes those of every window.
  for (const StoredPicture& picture : PICTRV(KRNSTA.device.slot, visiblePicture, window)) {
    if (picture == PICSEG.place && !PICSEG.shown) continue;  // it appears with its end
    selected.change(picture.word(pictureWindow));
    PICPLY(picture);
  }
}

// The picture must have lost its visible flag already. A device that cannot erase a single picture
// has its window cleared and the pictures still marked visible drawn again.
void eraseFrom(int window, const StoredPicture& picture) {
  if (KRNSTA.device.current().has(erasesOnePicture)) {
    ORDATR(Order::erasePicture, 1);
    PICPLY(picture);
    ORDATR(Order::erasePicture, 0);
    return;
  }
  ORDATR(Order::clearForRedraw, window);
  redrawAll(window);
}

class Replay {
 public:
  // False: no picture holds such an order.
  bool send(const StoredOrder& order) const {
    switch (order.orderClass) {
      case OrderClass::none:   // fills the last word
      case OrderClass::names:  // they are for picking
        return true;
      case OrderClass::coordinates:
      case OrderClass::texts:
      case OrderClass::colours:
        // The count covers the code as well as the values behind it.
        ORDBLK.count() = static_cast<int>(order.count) + 1;
        ORDBLK.code() = order.code;
        std::ranges::copy(order.words(), ORDBLK.words.begin() + 3);
        SNDORD();
        return true;
      case OrderClass::positions:
        sendPosition(order.kind, {static_cast<float>(order.x) * xStep_ + xStart_,
                                  static_cast<float>(order.y) * yStep_ + yStart_, 0});
        return true;
      case OrderClass::attributes:
      case OrderClass::scales:
        sendOrder(order.code);
        return true;
      default:
        return false;
    }
  }

 private:
  // The inverse of the recorder's scale, but taken from the present view: with window extent 2 and
  // viewport extent 1 a step is 2 / 1 / 8192 = 1/4096, so a stored 2048 lies 0.5 from the start. A
  // picture thus follows a view that changed after it was recorded.
  static float step(std::size_t axis) {
    return KRNSTA.view.window[2 * axis] / KRNSTA.view.viewport[2 * axis] / unitsOfViewport;
  }
  static float start(std::size_t axis) {
    return KRNSTA.view.window[2 * axis + 1] -
           KRNSTA.view.viewport[2 * axis + 1] * unitsOfViewport * step(axis);
  }
  const float xStep_ = step(0), xStart_ = start(0), yStep_ = step(1), yStart_ = start(1);
};

int& redrawMode() { return KRNSTA.device.current().redrawMode; }

}  // namespace

void PICPLY(const StoredPicture& PICTURE) {
  constexpr int damagedPicture = 233;
  const ViewState& view = KRNSTA.view;
  // Viewport and window are sent only while no picture is open.
  if (KRNSTA.picture.open == 0) {
    if (view.viewportDimensions > 0) ORDGEN(Order::viewport, view.viewport);
    if (view.dimensions > 0) ORDGEN(Order::window, view.window);
  }
  ORDATR(Order::nextPicture, 0);
  const Replay replay;
  OrderReader orders(PICTURE);
  for (StoredOrder order; orders.next(order);) {
    // Playing stops at the first order that cannot belong to a picture, and its code goes into the
    // report; what was sent before stays drawn.
    if (!replay.send(order)) return ERRREC(damagedPicture, order.code);
  }
  if (orders.damaged()) ERRREC(damagedPicture, 1);
}

void PICSHW(const StoredPicture& PICTURE, bool SHOW) {
  if (KRNSTA.device.current().category != kernelReplays) return;
  // In mode 1 showing goes ahead (1 > 1 is false) while erasing waits (1 > 0). Modes 2 and 3 hold
  // back both, and changesWait records that a redraw is due.
  if (redrawMode() > (SHOW ? 1 : 0)) {
    redrawMode() = changesWait;
    return;
  }
  const bool isOpen = PICTURE == PICSEG.place;
  // From now on redrawAll no longer skips the open picture, and endRecording does not draw it a
  // second time.
  if (isOpen) PICSEG.shown = true;
  const DirectToDriver direct;
  const int window = PICTURE.word(pictureWindow);
  {
    // The inner block ends before the update is sent, so the device window and the attribute mode
    // are already restored by then.
    const OpenPictureKept kept(KRNSTA.picture.open != 0 && !isOpen);
    const SelectedWindow selected(window);
    if (SHOW) {
      PICPLY(PICTURE);
    } else {
      eraseFrom(window, PICTURE);
    }
  }
  SNDFUN(0, DriverFunction::update);
}

void highlightPicture(const StoredPicture& picture, int colour) {
  {
    // This guard ends before PICSHW makes its own. The colour set here stays in force for that
    // drawing and is reset to 0 afterwards.
    const DirectToDriver direct;
    ORDGEN(Order::highlightPicture, std::array<std::int32_t, 1>{colour});
  }
  PICSHW(picture, true);
  const DirectToDriver direct;
  ORDATR(Order::highlightPicture, 0);
}

std::vector<StoredPicture> PICTRV(int SLOT, std::uint32_t FLAGS, int WINDOW) {
  std::vector<StoredPicture> pictures;
  if (SLOT < 1 || KRNSTA.device.slots[SLOT - 1].category == isBuffer) return pictures;
  for (const StoredPicture& picture : storedPictures(SLOT)) {
    if (!picture.has(FLAGS)) continue;
    if (WINDOW < 0 || picture.word(pictureWindow) == WINDOW) pictures.push_back(picture);
  }
  // Being stable, the sort leaves pictures of equal priority in the order in which storedPictures
  // gave them.
  std::ranges::stable_sort(
      pictures, {}, [](const StoredPicture& picture) { return picture.word(picturePriority); });
  return pictures;
}

void redrawWindow(int window) {
  const DirectToDriver direct;
  ORDATR(Order::clearWindow, window);
  redrawAll(window);
}

void setRedrawMode(int mode) {
  // Leaving mode 2 or 3 clears and redraws the pictures of all windows. Leaving mode 1 does not,
  // because an erasure that had to wait has already raised the mode to 3.
  if (mode == atOnce && redrawMode() > erasingWaits) {
    const DirectToDriver direct;
    ORDATR(Order::clearForRedraw, 0);
    redrawAll(-1);
  }
  redrawMode() = mode;
}

}  // namespace quandel
