/*
 * Changes, deletes and highlights pictures that are given by number. The entry routines begin with
 * ENTCHK, and the three that set an attribute then share PICATT. The device category decides what
 * follows: a device that keeps its pictures itself gets an order and its status is reported, while
 * otherwise the header words of the stored picture change and PICSHW brings the display in line.
 * The picture still being recorded is recognised by its place, not by its number.
 */
#include "graphics/pictures/picture_operations.h"

#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/pictures/picture_buffers.h"
#include "graphics/pictures/picture_directory.h"
#include "graphics/pictures/picture_recorder.h"
#include "graphics/pictures/picture_replay.h"
#include "graphics/plov.h"

namespace quandel {
namespace {

enum PictureRoutine { pripic = 62, delpic = 64, vispic = 65, lpspic = 66, hghpic = 69 };

constexpr int highestValue = 32767;
constexpr int noSuchPicture = 92;

bool deviceIs(DeviceCategory category) { return KRNSTA.device.current().category == category; }

// For a device that keeps its pictures itself: its answer to the order just sent.
void reportAnswer(int picture) {
  if (const int status = driverStatus(); status != 0) reportArgument(1, status, picture);
}

// The order for visible and detectable carries the attribute in its low byte and repeats that bit
// in the next byte when it is switched on: detectable (2) gives 2 + 256 * 2 = 514 for on and 2 for
// off.
void changeOnDevice(int picture, int value, PictureAttribute kind) {
  const int number = static_cast<int>(kind);
  if (kind == PictureAttribute::priority) {
    sendOrder(orderCode(Order::picturePriority, picture), value);
  } else {
    sendOrder(orderCode(Order::pictureAttribute, picture), number + 256 * value * number);
  }
  reportAnswer(picture);
}

// What follows in an open picture is seen at once when the picture was made visible.
void showOpenPicture(bool visible) {
  PictureState& picture = KRNSTA.picture;
  if (!deviceIs(kernelReplays)) return;
  picture.recordOnly = !visible;
  picture.recordAndSend = visible;
}

}  // namespace

// An unknown number is reported here and comes back as an empty StoredPicture, so callers test the
// result and need not report it again.
StoredPicture PICFND(int PICTURE) {
  const StoredPicture picture = DIRFND(KRNSTA.device.slot, PICTURE);
  if (!picture) reportArgument(1, noSuchPicture, PICTURE);
  return picture;
}

void PICATT(int PICTURE, int VALUE, PictureAttribute KIND) {
  checkedArgument(1, PICTURE, 1, highestPicture);
  checkedArgument(2, VALUE, 0, KIND == PictureAttribute::priority ? highestValue : 1);
  if (deviceIs(keepsPictures)) return changeOnDevice(PICTURE, VALUE, KIND);
  const StoredPicture picture = PICFND(PICTURE);
  if (!picture) return;
  const bool on = VALUE == 1;
  switch (KIND) {
    case PictureAttribute::priority:
      // Nothing is drawn for a new priority; PICTRV reads this word when it sorts the pictures for
      // a later redraw.
      picture.word(picturePriority) = VALUE;
      return;
    case PictureAttribute::detectable:
      return picture.set(detectablePicture, on);
    case PictureAttribute::visible:
      // The flag must change before PICSHW runs: hiding may redraw whatever is still marked
      // visible, and that would bring this picture back.
      picture.set(visiblePicture, on);
      PICSHW(picture, on);
      if (picture == PICSEG.place) showOpenPicture(on);
      return;
  }
}

void PICDEL(int PICTURE) {
  const StoredPicture picture = PICFND(PICTURE);
  if (!picture) return;
  // An open picture is no kept picture yet.
  if (picture.first == KRNSTA.picture.firstWord && picture.block == KRNSTA.picture.currentBuffer) {
    return reportArgument(1, noSuchPicture, PICTURE);
  }
  if (picture.has(visiblePicture)) {
    // The picture is hidden while its words are still there, because PICSHW may play its orders to
    // erase it. forgetPicture therefore comes last.
    picture.set(visiblePicture | detectablePicture, false);
    PICSHW(picture, false);
  }
  forgetPicture(picture);
}

void PRIPIC(int PICTURE, int PRIORITY) {
  if (!ENTCHK(pripic, EntryState::deviceSelected)) return;
  PICATT(PICTURE, PRIORITY, PictureAttribute::priority);
}

void VISPIC(int PICTURE, int VISIBLE) {
  if (!ENTCHK(vispic, EntryState::deviceSelected)) return;
  PICATT(PICTURE, VISIBLE, PictureAttribute::visible);
}

void LPSPIC(int PICTURE, int DETECTABLE) {
  if (!ENTCHK(lpspic, EntryState::deviceSelected)) return;
  PICATT(PICTURE, DETECTABLE, PictureAttribute::detectable);
}

void DELPIC(int PICTURE) {
  if (!ENTCHK(delpic, EntryState::deviceSelected)) return;
  checkedArgument(1, PICTURE, 1, highestPicture);
  if (deviceIs(keepsPictures)) {
    ORDATR(Order::deletePicture, PICTURE);
    return reportAnswer(PICTURE);
  }
  // With no buffer selected the call ends here, with the same report that PICFND gives for an
  // unknown number.
  if (KRNSTA.picture.bufferSelected == 0) return reportArgument(1, noSuchPicture, PICTURE);
  MBFMGR(deleteStored, PICTURE);
}

void HGHPIC(int PICTURE, int VALUE) {
  if (!ENTCHK(hghpic, EntryState::deviceSelected)) return;
  checkedArgument(1, PICTURE, 1, highestPicture);
  checkedArgument(2, VALUE, 0, highestValue);
  // A device that cannot highlight ends the call without a report, and so does a missing buffer
  // below; an unknown number is reported by PICFND.
  if (!deviceIs(kernelReplays) || !KRNSTA.device.current().has(highlights)) return;
  if (KRNSTA.picture.bufferSelected == 0) return;
  if (const StoredPicture picture = PICFND(PICTURE)) highlightPicture(picture, VALUE);
}

}  // namespace quandel
