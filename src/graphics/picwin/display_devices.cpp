// The devices that show pictures: which one is current, how each is opened, and its start.
#include <algorithm>
#include <array>
#include <cstdint>
#include <string>

#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "graphics/picwin/window_layer.h"
#include "graphics/plov.h"
#include "platform/window_server.h"

namespace quandel {

// Keeps a table of the devices that pictures go to and lets one of them be current. DSPSEL picks a
// slot, INIDEV opens it when it is first needed, and DSPREL closes the screen so that it can be
// opened again. PICSTA puts the tables back to their start and has to come first. Paper sizes are
// read when a device is opened, so PAPSIZ must be called after PICSTA and before that INIDEV.
DisplayTable DSPTAB;
PictureLayer PICLAYER;

namespace {

constexpr int tooManyDevices = -1012, noCurrentDevice = -1013;

DisplaySlot* currentSlot() {
  const auto found = std::ranges::find_if(DSPTAB.slots, &DisplaySlot::isCurrent);
  return found == DSPTAB.slots.end() ? nullptr : &*found;
}

// Counts from 1, since 0 in DSPTAB.last means none. The slot must be the element of the table
// itself, as a copy has another address.
int numberOf(const DisplaySlot& slot) { return static_cast<int>(&slot - DSPTAB.slots.data()) + 1; }

void setOptionsFrom(int first, std::initializer_list<int> values) {
  for (const int value : values) setDeviceOption(first++, value);
}

void setScreenOptions() {
  const auto& [left, right, bottom, top] = PICLAYER.place;
  constexpr std::size_t titleField = 10;
  NITOPT(std::array{0, 0, left, right, bottom, top, 0, 0, 0, 15});
  setDeviceOption(1, padded(WINTITLE.program, titleField) + " " + WINTITLE.version);
  setDeviceOption(2, WINTITLE.program);
}

// Each driver says what its options mean. Option 1, the file, is the caller's.
void setOptions(DisplaySlot& slot) {
  const PlotPaper& paper = PICLAYER.paper;
  slot.kind = DisplaySlot::oneColour;
  switch (slot.code % 100) {
    case screenDevice:
      slot.kind = DisplaySlot::screen;
      return setScreenOptions();
    case 6:
      return setOptionsFrom(2, {0, 0, 0, 0, 0, 0, 0, 0, 1});
    case 9:
    case 80:
      return setOptionsFrom(2, {0, 1});
    case 90:
      return setOptionsFrom(2, {1, 0, paper.isPortrait ? 1 : 0, 0, paper.width, paper.height});
    case 93:
      return setOptionsFrom(2, {1, 0, 0, 0, paper.height, paper.width, 1});
    case 13:
    case 35:
      // The hundreds of the code are passed on to the driver: 235 is device 35 with option 3 set
      // to 2. The division by ten drops the remainder, so 297 becomes 29.
      return setOptionsFrom(2, {1, slot.code / 100, 0, 0, paper.width / 10, paper.height / 10, 1});
    default:
      slot.kind = slot.isDevice(nullDevice) ? DisplaySlot::nullDevice : DisplaySlot::ordinary;
  }
}

// Which colours and sizes the device has.
void readCharacteristics(DisplaySlot& slot, const DisplaySlot* before) {
  if (slot.isDevice(bufferDevice) || slot.isDevice(nullDevice)) {
    // These two devices are not asked for their colours but take over those of the device before,
    // if there was one.
    if (before) slot.colours = before->colours;
    if (before && slot.isDevice(bufferDevice)) slot.kind = before->kind;
    slot.grey = false;
    return;
  }
  std::array<int, 18> integers{};
  DATDEV(integers, {});
  // Clears the bit worth 2, so 0 and 2 both count as grey and 1 and 3 both as two colours.
  const int colourWord = integers[15] & ~2;
  slot.colours = colourWord == 1 ? 2 : integers[17];
  slot.grey = colourWord == 0;
}

// False: the screen cannot be opened.
bool openSlot(DisplaySlot& slot) {
  const DisplaySlot* before = DSPTAB.lastSlot();
  float sizeBefore = 0;
  // Has to be measured now, as NITDEV makes the new device the one that DSPDAT measures.
  if (before && slot.isDevice(nullDevice)) sizeBefore = DSPDAT().unitSize;
  setOptions(slot);
  if (NITDEV(slot.isDevice(nullDevice) ? nullDevice : slot.code) != 0) return false;

  // Set after the opening succeeded; a slot that failed stays chosen, and DSPSEL can give it to
  // the null device.
  slot.state = DisplaySlot::shown;
  readCharacteristics(slot, before);
  DSPTAB.last = numberOf(slot);
  ICLTAB(true, slot.kind);
  slot.characterRatio = sizeBefore > 0 ? DSPDAT().unitSize / sizeBefore : 1;
  if (slot.isDevice(screenDevice)) {
    createPictureWindows();
    PWDSIZ();
  }
  return true;
}

void reportNoScreen() {
  if (!desktopModule()) {  // whatever the display is
    say(asFault, {"Cannot open display", "{}", "Using dummy device for display"},
        desktopModuleProblem());
    return;
  }
  say(asFault, {"Cannot open display", "Display may be undefined or protected",
                "Use \"setenv DISPLAY xxx\" on unix,", "    \"SET DISP/CREATE/NODE=xxx\" on VMS",
                " ", "Using dummy device for display"});
}

bool hasViewportAreas() { return VWPTAB.at(1).right > VWPTAB.at(1).left; }

}  // namespace

void DSPSEL(int CODE) {
  auto& slots = DSPTAB.slots;
  // The slot that already has the device comes first, then one that was chosen but not opened,
  // where nothing is lost, then a free one.
  auto chosen = std::ranges::find_if(slots, [&](const auto& slot) { return slot.isDevice(CODE); });
  if (chosen == slots.end())
    chosen = std::ranges::find(slots, DisplaySlot::chosen, &DisplaySlot::state);
  if (chosen == slots.end())
    chosen = std::ranges::find(slots, DisplaySlot::unused, &DisplaySlot::state);
  if (chosen == slots.end()) {
    constexpr int level = 4;
    return PICMSG(tooManyDevices, level);
  }
  for (DisplaySlot& slot : slots) {
    if (&slot == &*chosen) continue;
    if (slot.state == DisplaySlot::shown) slot.state = DisplaySlot::opened;
    if (slot.state == DisplaySlot::chosen) slot = {};
  }
  chosen->code = CODE;
  chosen->state = chosen->isOpen() ? DisplaySlot::shown : DisplaySlot::chosen;
}

int IGDEV() {
  const DisplaySlot* slot = currentSlot();
  if (!slot) endWithMessage(noCurrentDevice, "IGDEV");
  return slot->code;
}

void INIDEV() {
  DisplaySlot* slot = currentSlot();
  if (!slot) endWithMessage(noCurrentDevice, "INIDEV");
  if (!slot->isOpen() && !openSlot(*slot)) {
    reportNoScreen();
    DSPSEL(nullDevice);
    // Starts again with the null device, and ends there once this one opens.
    return INIDEV();
  }
  SELDEV(slot->code % 100);
  // After openSlot the number is already set, so the colour table is loaded here just when the
  // current device changed back to one opened earlier.
  if (DSPTAB.last != numberOf(*slot)) {
    DSPTAB.last = numberOf(*slot);
    ICLTAB(false, slot->kind);
  }
  std::array<int, 16> integers{};
  DATDEV(integers, {});
  // A grey device is laid out at each call, others only while area 1 is still empty. This has to
  // come before SCLPIC, which ends with a message on an empty area.
  if ((integers[15] & ~2) == 0 || !hasViewportAreas()) PWDLAY();
  SCLPIC();
}

void DSPREL(int CODE) {
  const auto shown = std::ranges::find(DSPTAB.slots, DisplaySlot::shown, &DisplaySlot::state);
  if (CODE != screenDevice || shown == DSPTAB.slots.end() || !shown->isDevice(CODE)) return;
  for (int window = 2; window <= PWDTAB.highest; ++window) PWDTAB.at(window) = {};
  RLSDEV(screenDevice);
  shown->state = DisplaySlot::chosen;
  DSPTAB.last = 0;
}

void PICCLR() {
  const auto isOpen = [](int device) {
    return std::ranges::any_of(DSPTAB.slots, [&](const DisplaySlot& slot) {
      return slot.isOpen() && slot.isDevice(device);
    });
  };
  const int code = IGDEV();
  const bool active = CMDWINSTATE.active;
  if (active && code % 100 == screenDevice) {
    // Clearing the whole device would also wipe the other windows on the screen, such as that of
    // the commands.
    CLRDWI(pictureWindow);
  } else {
    CLRDEV(code % 100, 0);
  }
  if (active && isOpen(bufferDevice)) CLRDEV(bufferDevice, 0);
  if (const DisplaySlot* slot = currentSlot(); slot->kind == DisplaySlot::ordinary) {
    ICLTAB(false, slot->kind);
  }
  PICLAYER.nextPicture = PictureLayer::firstFreePicture;
  (void)showWantedViewports();
  if (!active) return;
  // Forgets the items of the cleared picture; prioritised is copied into the new value before the
  // old one goes.
  PICLAYER.items = {.prioritised = PICLAYER.items.prioritised};
  if (PICLAYER.windowBuffer != 0) SELBUF(PICLAYER.windowBuffer);
}

void PICSTA(int CODE, std::span<const float> DIRECTIONS, std::span<const int> ISETTINGS,
            std::span<const int> FLAGS, std::span<const int> VMODES,
            std::span<const float> RSETTINGS) {
  // Emptied before the copies, so no argument may point into PICLAYER itself.
  PICLAYER = {};
  PICLAYER.flags.assign(FLAGS.begin(), FLAGS.end());
  PICLAYER.integerSettings.assign(ISETTINGS.begin(), ISETTINGS.end());
  PICLAYER.realSettings.assign(RSETTINGS.begin(), RSETTINGS.end());
  // Whichever runs out first sets the number: one mode and three reals give one view, and reals
  // beyond a full triple are ignored.
  const std::size_t views =
      std::min({VMODES.size(), DIRECTIONS.size() / 3, std::size_t{PictureLayer::mostViews}});
  for (std::size_t i = 0; i < views; ++i) {
    PictureView& view = PICLAYER.views.emplace_back();
    std::copy_n(DIRECTIONS.begin() + static_cast<std::ptrdiff_t>(3 * i), 3, view.direction.begin());
    view.mode = VMODES[i];
  }
  PWDTAB = {};
  VWPTAB = {};
  DSPTAB = {};
  DSPTAB.slots[0].code = CODE;
  DSPTAB.slots[0].state = DisplaySlot::chosen;
  ICLTAB(false, DisplaySlot::ordinary);
  CESCAP('@');
  CLANG(1);
  CFONT(1);
}

void PAPSIZ(std::string_view ORIENTATION, std::string_view NAME) {
  struct Size {
    std::string_view name;
    int width, height;
  };
  constexpr std::array<Size, 7> sizes = {{{"A0", 840, 1188},
                                          {"A1", 594, 840},
                                          {"A2", 420, 594},
                                          {"A3", 297, 420},
                                          {"A4", 210, 297},
                                          {"A5", 148, 210},
                                          {"US-LETTER", 199, 279}}};
  PlotPaper& paper = PICLAYER.paper;
  const auto named = std::ranges::find(sizes, trimmed(NAME), &Size::name);
  if (named != sizes.end()) {
    paper = {named->width, named->height, paper.isPortrait};
  } else if (!paper.isPortrait) {
    // The present landscape size is turned upright first, as the last step turns it again: 297 by
    // 210 becomes 210 by 297 and, if it stays landscape, 297 by 210.
    std::swap(paper.width, paper.height);
  }
  if (ORIENTATION == "P" || ORIENTATION == "L") paper.isPortrait = ORIENTATION == "P";
  if (!paper.isPortrait) std::swap(paper.width, paper.height);
}

}  // namespace quandel
