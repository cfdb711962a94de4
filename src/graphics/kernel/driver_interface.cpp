#include "graphics/kernel/driver_interface.h"

#include "graphics/kernel/device_table.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/pictures/picture_buffers.h"
#include "graphics/pictures/picture_recorder.h"

namespace quandel {

OrderBlock ORDBLK;
FunctionBlock FUNBLK;

namespace {

constexpr std::size_t mostArguments = 125;
constexpr int storageFull = 1;

bool deviceIsSelected() {
  constexpr int noDevice = 43;
  int& slot = KRNSTA.device.slot;
  if (slot > 0) return true;
  const bool reported = slot < 0;
  slot = -1;
  if (!reported) ERRREC(noDevice, 0);
  return false;
}

void sendOnce() {
  // A window goes to the device also while it draws nothing: the picture is drawn in it at its end.
  constexpr int windowOrder = 4 + 16 * 11;
  const PictureState& picture = KRNSTA.picture;
  ORDBLK.status() = 0;
  if (picture.beingRecorded()) {
    PICREC(static_cast<int>(DriverMode::order));
    const bool isWindow = (ORDBLK.code() & 255) == windowOrder;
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
  ERRREC(endOfMedium, picture.open);
  FUNBLK[1] = FUNBLK[2] = FUNBLK[4] = 0;
  FUNBLK[3] = 2;
  SNDFUN(6, 'B');
  return true;
}

int codeWithSub(int orderClass, int sub, int argument) {
  return orderClass + 16 * sub + 256 * argument;
}

template <class Value>
void sendValues(int orderClass, int sub, std::span<const Value> values) {
  constexpr int positions = 5;
  const std::size_t count = std::min(values.size(), mostArguments);
  for (std::size_t i = 0; i < count; ++i) {
    ORDBLK.words[i + 3] = std::bit_cast<std::int32_t>(values[i]);
  }
  ORDBLK.count() = static_cast<int>(count) + 1;
  ORDBLK.code() =
      codeWithSub(orderClass, sub, orderClass == positions ? 0 : static_cast<int>(count));
  SNDORD();
}

}  // namespace

void SNDORD() {
  constexpr int driverError = 233;
  for (;;) {
    if (!deviceIsSelected()) return;
    sendOnce();
    if (ORDBLK.status() == 0) return;
    if (ORDBLK.status() == storageFull && makeRoom()) continue;
    return ERRREC(driverError, ORDBLK.status());
  }
}

void SNDFUN(int ARGUMENT, char CHARACTER) {
  FUNBLK[0] = CHARACTER + 256 * ARGUMENT;
  if (!deviceIsSelected()) return;
  if (CHARACTER >= 'B' && CHARACTER <= 'E' && !KRNSTA.picture.replaying) {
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

int driverStatus(int ARGUMENT) {
  FUNBLK[1] = 0;
  SNDFUN(ARGUMENT, 'C');
  return FUNBLK[1];
}

void ORDGEN(int CLASS, int SUB, std::span<const float> VALUES) { sendValues(CLASS, SUB, VALUES); }
void ORDGEN(int CLASS, int SUB, std::span<const std::int32_t> VALUES) {
  sendValues(CLASS, SUB, VALUES);
}
void ORDSUB(int CLASS, int ARGUMENT) { sendOrder(CLASS + 16 * ARGUMENT); }
void ORDATR(int CLASS, int SUB, int VALUE) { sendOrder(codeWithSub(CLASS, SUB, VALUE)); }

void TXTORD(int CLASS, int SUB, std::string_view TEXT) {
  const std::string_view text = TEXT.substr(0, 240);
  const std::size_t words = (text.size() + 1) / 2;
  const auto code = [&](std::size_t i) {
    return i < text.size() ? static_cast<unsigned char>(text[i]) : 0;
  };
  for (std::size_t word = 0; word < words; ++word) {
    ORDBLK[word + 3] = code(2 * word) * 256 + code(2 * word + 1);
  }
  ORDBLK.count() = static_cast<int>(words) + 1;
  ORDBLK.code() = codeWithSub(CLASS, SUB, static_cast<int>(text.size()));
  SNDORD();
}

}  // namespace quandel
