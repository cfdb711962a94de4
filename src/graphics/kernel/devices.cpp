/*
 * Opens, selects, clears and releases output devices, and keeps the options that wait for the next
 * start. An open device has a slot in KRNSTA; slot, type and number of the current one are changed
 * together by makeCurrent. NITDEV fills a free slot and starts the driver, DEVSWI changes between
 * open devices, and CLRDEV and RLSDEV switch to their device, act on it and switch back. Options
 * collect in OPTTAB and are cleared once a start has been tried, so they must be set before the
 * NITDEV they are meant for.
 */
#include "graphics/kernel/devices.h"

#include <algorithm>
#include <cstddef>

#include "foundation/text/text_fields.h"
#include "graphics/drivers/contract/device_options.h"
#include "graphics/drivers/contract/output_handles.h"
#include "graphics/kernel/device_table.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/kernel/pictures.h"
#include "graphics/pictures/picture_buffers.h"
#include "graphics/plov.h"

namespace quandel {
namespace {

constexpr int illegalDevice = 133;
constexpr int highestDevice = 9999;

enum DeviceRoutine {
  nitdev = 1,
  rlsdev = 2,
  seldev = 3,
  clrdev = 4,
  nitopt = 14,
  devopt = 19,
  datdev = 300
};

// The slot, 1 to 4, of an open device; 0 when it is not open.
int slotOfDevice(int device) {
  const auto& slots = KRNSTA.device.slots;
  const auto found = std::ranges::find_if(slots, [&](const DeviceSlot& slot) {
    // Only the last two digits tell devices apart: 305 finds the slot of device 5.
    return slot.type != 0 && deviceNumber(slot.type) == device % 100;
  });
  return found == slots.end() ? 0 : static_cast<int>(found - slots.begin()) + 1;
}

void makeCurrent(int slot) {
  GraphicsDevices& device = KRNSTA.device;
  // The slot comes first, because current() below goes by it. Slot 0 means no device, with type 0
  // and number -1.
  device.slot = slot;
  device.type = slot == 0 ? 0 : device.current().type;
  device.number = slot == 0 ? -1 : deviceNumber(device.type);
}

// What the start function left in FUNBLK.
void keepAnswers(DeviceSlot& slot, int category, int capabilities, int flags) {
  constexpr int nullDevice = 1, noLimit = 127;
  // A field of 0 or 15 means no limit; 1 to 14 stand for 3 to 16.
  const auto count = [&](int bits) { return bits == 0 || bits == 15 ? noLimit : bits + 2; };
  slot.category = category;
  slot.capabilities = capabilities;
  slot.flags = KRNSTA.device.number == nullDevice ? trueColour : flags;
  // Two fields of four bits in the flags: bits 7 to 10 for patterns, bits 11 to 14 for hatches.
  slot.patternLimit = count((slot.flags >> 7) & 15);
  slot.hatchLimit = count((slot.flags >> 11) & 15);
}

// Starts the driver of the current device; answers its error code.
int startDriver(int variant) {
  const GraphicsDevices& device = KRNSTA.device;
  DRVDSP(DriverMode::initialise);
  // Wipes what the initialisation left, so that the status answered below is that of the start
  // function.
  FUNBLK = {};
  // Variant and slot share a word: device 305 in slot 2 gives 3 + 4096 = 4099.
  FUNBLK[1] = variant + 4096 * (device.slot - 1);
  FUNBLK[2] = KRNSTA.picture.firstBuffer;
  FUNBLK[3] = device.number * 256 + 2;
  // Only the first ten integer options go into the block, the ones that NITOPT sets.
  std::copy_n(OPTTAB.integers.begin(), 10, FUNBLK.words.begin() + 7);
  SNDFUN(16, DriverFunction::start);
  return driverStatus();
}

template <class Option, std::size_t size, class Values>
void setOptions(std::array<Option, size>& options, const Values& values) {
  std::ranges::copy(values, options.begin());
}

std::string optionText(std::string_view text) { return std::string(trimmed(text)); }

template <class Option, std::size_t size, class Value>
void setOneOption(std::array<Option, size>& options, int option, Value value) {
  // Options count from 1, the array from 0.
  const int checked = checkedArgument(1, option, 1, static_cast<int>(size));
  options[checked - 1] = std::move(value);
}

}  // namespace

int NITDEV(int DEVICE) {
  if (!ENTCHK(nitdev, EntryState::noPicture)) return 0;
  // The slot may be negative while nothing was opened yet; makeCurrent knows 0 as no device.
  const int before = std::max(KRNSTA.device.slot, 0);
  checkedArgument(1, DEVICE, 0, highestDevice);
  const int number = DEVICE % 100;
  const int type = deviceTypeOfNumber(number);
  auto& slots = KRNSTA.device.slots;
  const auto free = std::ranges::find(slots, 0, &DeviceSlot::type);
  // Unknown number, device already open and no free slot all end in the same error, and the
  // options are kept.
  if (type == 0 || slotOfDevice(number) != 0 || free == slots.end()) {
    ERRREC(illegalDevice, number);
    return illegalDevice;
  }

  *free = {};
  // The type must stand in the slot before makeCurrent, which takes the device's type and number
  // from it.
  free->type = type;
  makeCurrent(static_cast<int>(free - slots.begin()) + 1);
  const int status = startDriver(DEVICE / 100);
  // Read at once, since the error report further down can use FUNBLK again.
  const int category = FUNBLK[4], capabilities = FUNBLK[5], flags = FUNBLK[6];
  // The last digit of the status tells how bad it is: from 3 on the slot is given back and the
  // former device is current again, while 1 and 2 are reported and the device stays open.
  if (status % 10 >= 3) {
    *free = {};
    makeCurrent(before);
    clearDeviceOptions();
    // A screen that does not start is not reported; the caller learns it from the status alone.
    if (type != screenType) ERRREC(status, DEVICE);
    return status;
  }
  if (status != 0) ERRREC(status, DEVICE);
  keepAnswers(*free, category, capabilities, flags);
  if (KRNSTA.device.updateMode > 0) RDWORD(1);
  clearDeviceOptions();
  return 0;
}

void SELDEV(int DEVICE) {
  if (!ENTCHK(seldev, EntryState::noPicture)) return;
  DEVSWI(checkedArgument(1, DEVICE, 0, highestDevice));
}

void CLRDEV(int DEVICE, int MODE) {
  if (!ENTCHK(clrdev, EntryState::noPicture)) return;
  const int before = KRNSTA.device.number;
  DEVSWI(checkedArgument(1, DEVICE, 0, highestDevice));
  CLRBDY(checkedArgument(2, MODE, 0, endOfDocument));
  // If no device was current before, this is -1 and deselects again.
  DEVSWI(before);
}

void RLSDEV(int DEVICE) {
  if (!ENTCHK(rlsdev, EntryState::noPicture)) return;
  const int before = KRNSTA.device.number;
  DEVSWI(checkedArgument(1, DEVICE, 0, highestDevice));
  if (KRNSTA.device.slot <= 0) return;
  // Clearing and release both need the driver, so they come before the slot is emptied.
  CLRBDY(endOfDocument);
  DRVDSP(DriverMode::release);
  const int released = KRNSTA.device.number;
  KRNSTA.device.current() = {};
  // The released device cannot be selected again, so if it was the current one, none is current
  // afterwards.
  DEVSWI(released == before ? -1 : before);
}

void DATDEV(std::span<int> INTEGERS, std::span<float> REALS) {
  if (!ENTCHK(datdev, EntryState::deviceSelected)) return;
  DEVINQ(INTEGERS, REALS);
}

void NITOPT(std::span<const int> VALUES) {
  if (!ENTCHK(nitopt, EntryState::any)) return;
  checkedArgument(2, static_cast<int>(VALUES.size()), 0, 10);
  // A shorter list leaves nothing of earlier values among the first ten; the options behind them
  // stay.
  std::fill_n(OPTTAB.integers.begin(), 10, 0);
  setOptions(OPTTAB.integers, VALUES);
}

void DEVOPT(std::span<const int> INTEGERS, std::span<const float> REALS,
            std::span<const std::string_view> TEXTS) {
  if (!ENTCHK(devopt, EntryState::any)) return;
  checkedArgument(2, static_cast<int>(INTEGERS.size()), -20, 20);
  checkedArgument(4, static_cast<int>(REALS.size()), -20, 20);
  checkedArgument(6, static_cast<int>(TEXTS.size()), -10, 10);
  // Unlike NITOPT this zeroes nothing: with two integers given, the third and later ones keep
  // their values.
  setOptions(OPTTAB.integers, INTEGERS);
  setOptions(OPTTAB.reals, REALS);
  std::ranges::transform(TEXTS, OPTTAB.texts.begin(), optionText);
}

void setDeviceOption(int option, int value) {
  if (ENTCHK(devopt, EntryState::any)) setOneOption(OPTTAB.integers, option, value);
}
void setDeviceOption(int option, float value) {
  if (ENTCHK(devopt, EntryState::any)) setOneOption(OPTTAB.reals, option, value);
}
void setDeviceOption(int option, std::string_view text) {
  if (ENTCHK(devopt, EntryState::any)) setOneOption(OPTTAB.texts, option, optionText(text));
}

void DEVSWI(int DEVICE) {
  if (DEVICE == -1) return makeCurrent(0);
  if (DEVICE == KRNSTA.device.number) return;
  const int slot = slotOfDevice(ARGCLP(DEVICE, 0, highestDevice));
  if (slot == 0) return ERRREC(illegalDevice, DEVICE);
  // The update must go out while the old device is still current. Slots are compared because 305
  // also names the current device 5 and passes the test of equal numbers above.
  if (KRNSTA.picture.open > 0 && slot != KRNSTA.device.slot) SNDFUN(0, DriverFunction::update);
  makeCurrent(slot);
}

void CLRBDY(int MODE) {
  ORDATR(Order::clear, MODE);
  const int category = KRNSTA.device.current().category;
  constexpr int memoryBuffers = 2;
  // Pictures of the slot are deleted for category 1 in any case, above 2 only when the buffers are
  // in memory, and for category 2 not at all.
  if (category == 1 || (category > 2 && KRNSTA.picture.bufferKind == memoryBuffers)) {
    MBFMGR(deleteOfSlot, KRNSTA.device.slot);
  }
}

void DEVINQ(std::span<int> INTEGERS, std::span<float> REALS) {
  const int integers = checkedArgument(3, static_cast<int>(INTEGERS.size()), 0, 80);
  const int reals = checkedArgument(5, static_cast<int>(REALS.size()), 0, 40);
  // Set before the inquiry, so that values the driver leaves out read as 0 and 1.0.
  for (std::size_t i = 1; i <= INTEGERS.size(); ++i) ORDBLK.integer(i) = 0;
  for (std::size_t i = 1; i <= REALS.size(); ++i) ORDBLK.setAnswer(i, 1.0F);
  FUNBLK[1] = integers;
  FUNBLK[2] = 1;
  FUNBLK[3] = reals;
  // The reals begin at 81, behind the 80 integers that are allowed at most.
  FUNBLK[4] = 81;
  SNDFUN(4, DriverFunction::inquire);
  // A seventh real that is still 1.0 counts as not given, and the fifth takes its place.
  if (reals >= 7 && ORDBLK.answer(7) > 0.99F) ORDBLK.setAnswer(7, ORDBLK.answer(5));
  for (std::size_t i = 0; i < INTEGERS.size(); ++i) INTEGERS[i] = ORDBLK.integer(i + 1);
  for (std::size_t i = 0; i < REALS.size(); ++i) REALS[i] = ORDBLK.answer(i + 1);
}

DeviceSurface deviceSurface() {
  DeviceSurface::Reals reals;
  DEVINQ({}, reals);
  return {reals[0], reals[1], reals[2], reals[3], reals[4], reals[5], reals[6]};
}

void clearDeviceOptions() { OPTTAB = {}; }

int DEVFIL(int CODE, std::string_view TEXT) {
  constexpr int kept = 99;
  (void)ENTCHK(0, EntryState::any);
  if (CODE == 3 || CODE == 8) {
    OPTTAB.texts[0] = optionText(TEXT);
    return kept;
  }
  // Without two blanks find answers npos, and the whole text is the name; single blanks stay part
  // of it.
  return OpenOutFile(TEXT.substr(0, TEXT.find("  ")));
}

}  // namespace quandel
