/*
 * Passes orders and functions to the current driver through two shared mailboxes, ORDBLK for
 * orders and FUNBLK for functions. ORDATR, TXTORD and the ORDGEN for reals first settle the
 * drawing state; then a count, a code and argument words go into ORDBLK, and SNDORD sends them.
 * While a picture is being recorded the order passes the recorder first, and reaches the driver
 * only if the picture does or the order is a window. A mailbox holds one message, so it must be
 * sent before the next is written.
 */
#include "graphics/kernel/driver_interface.h"

#include "graphics/drivers/contract/driver_contract.h"
#include "graphics/kernel/device_table.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/kernel/primitives.h"
#include "graphics/kernel/text.h"
#include "graphics/kernel/wide_arcs.h"
#include "graphics/pictures/picture_buffers.h"
#include "graphics/pictures/picture_recorder.h"

namespace quandel {

namespace {

constexpr std::size_t mostArguments = 125;
constexpr int storageFull = 1;

bool deviceIsSelected() {
  constexpr int noDevice = 43;
  int& slot = KRNSTA.device.slot;
  if (slot > 0) return true;
  const bool reported = slot < 0;
  // Marked before the report: 43 is error 4 with severity 3, so ERRREC may run ENDALL, whose
  // orders come back here and must not report again.
  slot = -1;
  if (!reported) ERRREC(noDevice, 0);
  return false;
}

void sendOnce() {
  // A window goes to the device also while it draws nothing: the picture is drawn in it at its end.
  const PictureState& picture = KRNSTA.picture;
  ORDBLK.status() = 0;
  if (picture.beingRecorded()) {
    PICREC(static_cast<int>(DriverMode::order));
    const bool isWindow = orderParts(ORDBLK.code()).kind == Order::window;
    if (ORDBLK.status() != 0 || (!picture.reachesDriver() && !isWindow)) return;
  }
  DRVDSP(DriverMode::order);
}

// The picture goes on in a new segment. Without one its storing ends, which is reported once.
bool makeRoom() {
  constexpr int endOfMedium = 13;
  PictureState& picture = KRNSTA.picture;
  if (picture.bufferSelected == 0) return false;
  if (MBFMGR(continueStoring) == 0) return true;
  if (picture.noPictureReported == 1) return false;
  picture.noPictureReported = 1;
  // 13 is error 1 with severity 3, which ends the run; the lines below are reached only while the
  // devices are already being released.
  ERRREC(endOfMedium, picture.open);
  FUNBLK[1] = FUNBLK[2] = FUNBLK[4] = 0;
  FUNBLK[3] = 2;
  SNDFUN(6, DriverFunction::takeBuffer);
  return true;
}

template <class Value>
void sendValues(Order order, std::span<const Value> values) {
  const std::size_t count = std::min(values.size(), mostArguments);
  for (std::size_t i = 0; i < count; ++i) {
    // Reals travel as their bit pattern, without conversion. Values beyond the 125th are dropped.
    ORDBLK.words[i + 3] = std::bit_cast<std::int32_t>(values[i]);
  }
  // The code counts as a word too: three values stand in words 3 to 5 and give a count of 4.
  ORDBLK.count() = static_cast<int>(count) + 1;
  const bool isPosition = orderParts(static_cast<int>(order)).orderClass == OrderClass::positions;
  ORDBLK.code() = orderCode(order, isPosition ? 0 : static_cast<int>(count));
  SNDORD();
}

}  // namespace

void SNDORD() {
  constexpr int driverError = 233;
  for (;;) {
    if (!deviceIsSelected()) return;
    sendOnce();
    if (ORDBLK.status() == 0) return;
    // Once there is room the whole order goes again from ORDBLK; sendOnce clears the old status.
    if (ORDBLK.status() == storageFull && makeRoom()) continue;
    return ERRREC(driverError, ORDBLK.status());
  }
}

void SNDFUN(int ARGUMENT, DriverFunction FUNCTION) {
  // The argument stands above the function's number: argument 6 adds 1536.
  FUNBLK[0] = static_cast<int>(FUNCTION) + 256 * ARGUMENT;
  if (!deviceIsSelected()) return;
  if (FUNCTION >= DriverFunction::takeBuffer && FUNCTION <= DriverFunction::endBuffer &&
      !KRNSTA.picture.replaying) {
    PICREC(static_cast<int>(DriverMode::function));
  }
  DRVDSP(DriverMode::function);
}

void sendOrder(int code) {
  ORDBLK.count() = 1;
  ORDBLK.code() = code;
  SNDORD();
}

void sendOrder(int code, std::int32_t argument) {
  ORDBLK.count() = 2;
  ORDBLK.code() = code;
  ORDBLK[3] = argument;
  SNDORD();
}

int driverStatus(int argument) {
  // Cleared first, so that the answer is 0 and not a leftover when SNDFUN returns early for want
  // of a device.
  FUNBLK[1] = 0;
  SNDFUN(argument, DriverFunction::status);
  return FUNBLK[1];
}

void ORDGEN(Order ORDER, std::span<const float> VALUES) {
  if (!goToWhereOrderBegins(ORDER)) return;
  if (!notePosition(ORDER, VALUES)) return;
  noteLetterAttribute(ORDER);
  sendValues(ORDER, VALUES);
}
void ORDGEN(Order ORDER, std::span<const std::int32_t> VALUES) { sendValues(ORDER, VALUES); }
void ORDATR(Order ORDER, int VALUE) {
  if (drawWideArc(ORDER, VALUE)) return;
  if (!goToWhereOrderBegins(ORDER)) return;
  if (ORDER == Order::lineType) KRNSTA.primitive.lineModeSent = VALUE;
  noteLetterAttribute(ORDER);
  sendOrder(orderCode(ORDER, VALUE));
}

void TXTORD(Order ORDER, std::string_view TEXT) {
  if (!goToWhereOrderBegins(ORDER)) return;
  if (ORDER == Order::text || ORDER == Order::textInSpace) sendChangedAttributes();
  const std::string_view text = TEXT.substr(0, 240);
  const std::size_t words = (text.size() + 1) / 2;
  const auto code = [&](std::size_t i) {
    return i < text.size() ? static_cast<unsigned char>(text[i]) : 0;
  };
  // Two characters share a word, the first in the high byte: "ABC" gives 65 x 256 + 66 = 16706 and
  // 67 x 256 = 17152. The code carries the length 3, which tells the zero filler from text.
  for (std::size_t word = 0; word < words; ++word) {
    ORDBLK[word + 3] = code(2 * word) * 256 + code(2 * word + 1);
  }
  ORDBLK.count() = static_cast<int>(words) + 1;
  ORDBLK.code() = orderCode(ORDER, static_cast<int>(text.size()));
  SNDORD();
}

}  // namespace quandel
