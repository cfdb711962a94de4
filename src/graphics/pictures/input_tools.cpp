/*
 * Carries requests to input tools through two shared blocks: FUNBLK takes the tool and the counts,
 * ORDBLK the data and the answer. The entry routines check their state and arguments, then go
 * through readTool, writeInputTool or INPREQ, which switch to the device of the tool and back
 * again. A sample is a command written to the tool and then a read. Hits come either from the
 * device or from the search of the kernel, and both ways leave them in ORDBLK, where giveHits
 * collects them. ORDBLK is used again by each exchange, so answers are copied out before the next
 * one.
 */
#include "graphics/pictures/input_tools.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>

#include "graphics/kernel/devices.h"
#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/kernel/line_patterns.h"
#include "graphics/kernel/pictures.h"
#include "graphics/pictures/picture_hits.h"
#include "graphics/plov.h"

namespace quandel {
namespace {

enum InputRoutine {
  inwait = 80,
  reatol = 81,
  writol = 82,
  hitpol = 218,
  nxthit = 219,
  reqloc = 223,
  smphit = 226,
  smploc = 228,
  smpbut = 229,
  echtol = 242
};

// For example 2249 = 2 * 1024 + 201 is tool 201 of device 2.
constexpr int toolBits = 1023;  // of a tool number; the device stands above
constexpr int hitTool = 3;
constexpr int sample = -2, polygonFollows = -3;  // commands to a tool

struct ToolRange {
  int lowest, highest;
};
constexpr ToolRange anyTool = {2, 999}, hitTools = {hitTool, hitTool}, locators = {201, 299},
                    buttons = {400, 499};

void initialiseInput() {
  if (!KRNSTA.input.initialised) KRNSTA.input = {.initialised = true};
}

bool INPBDY(int routine, int tool, ToolRange range) {
  if (!ENTCHK(routine, EntryState::deviceSelected)) return false;
  initialiseInput();
  constexpr int highestWithDevice = 65535;
  // Numbers out of range are checked as they stand. Masked, 65737 would become 201 and pass as a
  // locator.
  const int number = tool < 0 || tool > highestWithDevice ? tool : tool & toolBits;
  checkedArgument(1, number, range.lowest, range.highest);
  return true;
}

// The device that was current before, when a tool names another one.
class CurrentDevice {
 public:
  CurrentDevice() = default;
  ~CurrentDevice() {
    // Runs on each way out of the scope, so early returns of the callers bring the former device
    // back too.
    if (KRNSTA.device.number != before_) DEVSWI(before_);
  }
  CurrentDevice(const CurrentDevice&) = delete;
  CurrentDevice& operator=(const CurrentDevice&) = delete;

 private:
  const int before_ = KRNSTA.device.number;
};

// Sends the data that stand in ORDBLK, or room for the answer.
void exchange(DriverFunction transfer, int tool, std::size_t integers, std::size_t reals) {
  // The driver puts the device window of the event behind the integers.
  if (integers < OrderBlock::mostIntegers) ORDBLK.integer(integers + 1) = 1;
  FUNBLK[1] = tool;
  FUNBLK[2] = static_cast<int>(integers);
  FUNBLK[3] = 1;
  FUNBLK[4] = static_cast<int>(reals);
  FUNBLK[5] = 81;
  SNDFUN(5, transfer);
}

// `base` is the number of arguments that the entry routine has before its tools: 1 for INWAIT,
// whose time comes first, so that the counts are reported as arguments 4 and 6 and not 3 and 5.
void checkCounts(int base, std::size_t integers, std::size_t reals) {
  // Cut before the conversion, so that a huge span cannot turn into a negative count.
  const auto count = [](std::size_t n) { return static_cast<int>(std::min<std::size_t>(n, 9999)); };
  checkedArgument(base + 3, count(integers), 0, OrderBlock::mostIntegers);
  checkedArgument(base + 5, count(reals), 0, OrderBlock::mostReals);
}

void reportToolError() {
  if (const int status = driverStatus(0); status != 0) ERRREC(status, 0);
}

void readTool(int tool, std::span<int> integers, std::span<float> reals, int argumentBase = 0) {
  checkCounts(argumentBase, integers.size(), reals.size());
  const CurrentDevice device;
  // INPTID is evaluated before the exchange and makes the device of the tool current. It stays so
  // until the answer is copied and the status is read; then `device` restores the former one.
  exchange(DriverFunction::readTool, INPTID(tool, true), integers.size(), reals.size());
  for (std::size_t i = 0; i < integers.size(); ++i) integers[i] = ORDBLK.integer(i + 1);
  for (std::size_t i = 0; i < reals.size(); ++i) reals[i] = ORDBLK.answer(i + 1);
  // The window stands right behind the integers that were asked for. When they fill the block
  // there is no place for it, and the window of the last event stays.
  if (integers.size() < OrderBlock::mostIntegers) {
    KRNSTA.input.eventWindow = ORDBLK.integer(integers.size() + 1);
  }
  reportToolError();
}

void takeSample(int tool, std::span<int> integers, std::span<float> reals) {
  writeInputTool(tool, std::array{sample});
  readTool(tool, integers, reals);
}

// The inverse of the conversion in INPTID: 201 goes to the driver as 2 * 256 + 1 = 513 and comes
// back as 201.
int userForm(int tool) { return tool / 256 * 100 + tool % 256; }

// Answers the tool that had an event, 0 when none had, -1 after an error.
int INPREQ(float time, std::span<const int> tools, std::span<int> integers,
           std::span<float> reals) {
  constexpr std::size_t mostTools = 20;
  constexpr int tooManyTools = 421, noTool = 403, systemError = 193;
  const CurrentDevice device;
  INPFLS(1);
  if (tools.size() > mostTools) {
    ERRREC(tooManyTools, static_cast<int>(tools.size()));
    // Too many tools are reported, but the request goes on with the first 20.
    tools = tools.first(mostTools);
  }
  if (tools.empty()) {
    ERRREC(noTool, 0);
    return -1;
  }
  std::array<int, mostTools> asked{};
  // Only the first tool may choose the device, since one request goes to one device. A later tool
  // that names a device is reported by INPTID and asked for on the current one.
  for (std::size_t i = 0; i < tools.size(); ++i) asked[i] = INPTID(tools[i], i == 0);
  for (std::size_t i = 0; i < tools.size(); ++i) ORDBLK.integer(i + 1) = asked[i];
  FUNBLK[1] = 1;
  FUNBLK[2] = static_cast<int>(tools.size());
  FUNBLK[3] = FUNBLK[4] = 0;
  FUNBLK.setReal(5, time);
  SNDFUN(5, DriverFunction::awaitInput);

  const int answer = FUNBLK[3];
  if (answer == inputHasEnded) return -1;
  if (answer == 0 || answer == noInput) return 0;  // no window gives input, or the time is over
  // The answer is the place in the list of tools, counted from 1, so anything beyond the list
  // cannot be looked up.
  if (answer < 0 || static_cast<std::size_t>(answer) > tools.size()) {
    ERRREC(systemError, answer);
    return -1;
  }
  // The device bits are gone from `asked`: who waited for 2249 is told 201.
  const int tool = userForm(asked[answer - 1]);
  readTool(tool, integers, reals, 1);
  return tool;
}

// The hits that stand in ORDBLK: the picture and its names, up to the first 0.
void giveHits(std::span<int> names, int& count) {
  constexpr std::size_t mostNames = 10;
  count = 0;
  // A span shorter than the hits cuts them off without a report; `count` tells how many were
  // stored. From 2, 22, 0 come two names.
  for (std::size_t i = 0; i < std::min(names.size(), mostNames); ++i) {
    if (ORDBLK.integer(i + 1) == 0) return;
    names[i] = ORDBLK.integer(i + 1);
    ++count;
  }
}

void checkNameCount(int argument, std::size_t names) {
  checkedArgument(argument, static_cast<int>(std::min<std::size_t>(names, 9999)), 1, 10);
}

}  // namespace

int INPTID(int ID, bool SELECT) {
  constexpr int noSuchTool = 412;
  const int device = (ID >> 10) & 63, tool = ID & toolBits;
  // With SELECT false a device number in ID is an error. An ID without one goes to the input
  // device in both cases, if one is set.
  if (device != 0 && SELECT) {
    DEVSWI(device);
  } else if (device != 0) {
    ERRREC(noSuchTool, ID);
  } else if (KRNSTA.device.inputDevice >= 0) {
    DEVSWI(KRNSTA.device.inputDevice);
  }
  return tool + tool / 100 * 156;
}

void INPFLS(int MODE) {
  flushLinePattern();
  if (MODE != 1 || KRNSTA.device.updateMode == 0) return;
  RDWORD(0);
  RDWORD(1);
}

void writeInputTool(int tool, std::span<const int> integers, std::span<const float> reals) {
  checkCounts(0, integers.size(), reals.size());
  const CurrentDevice device;
  // Stands before the block is filled, so that a switch of device is over when ORDBLK receives the
  // data.
  const int driverTool = INPTID(tool, true);
  for (std::size_t i = 0; i < integers.size(); ++i) ORDBLK.integer(i + 1) = integers[i];
  for (std::size_t i = 0; i < reals.size(); ++i) ORDBLK.setAnswer(i + 1, reals[i]);
  exchange(DriverFunction::writeTool, driverTool, integers.size(), reals.size());
  reportToolError();
}

int INWAIT(float TIME, std::span<const int> TOOLS, std::span<int> INTEGERS,
           std::span<float> REALS) {
  if (!ENTCHK(inwait, EntryState::deviceSelected)) return -1;
  initialiseInput();
  return INPREQ(TIME, TOOLS, INTEGERS, REALS);
}

void REATOL(int TOOL, std::span<int> INTEGERS, std::span<float> REALS) {
  if (!ENTCHK(reatol, EntryState::deviceSelected)) return;
  initialiseInput();
  readTool(TOOL, INTEGERS, REALS);
}

void WRITOL(int TOOL, std::span<const int> INTEGERS, std::span<const float> REALS) {
  if (!ENTCHK(writol, EntryState::deviceSelected)) return;
  initialiseInput();
  writeInputTool(TOOL, INTEGERS, REALS);
}

void ECHTOL(int TOOL, std::span<const int> INTEGERS, std::span<const float> REALS) {
  if (INPBDY(echtol, TOOL, anyTool)) writeInputTool(TOOL, INTEGERS, REALS);
}

void REQLOC(int TOOL, float& X, float& Y) {
  constexpr float withoutLimit = -1;
  if (!INPBDY(reqloc, TOOL, locators)) return;
  std::array<float, 2> position = {X, Y};
  // X and Y change only after an event; at the end of input or after an error they keep what the
  // caller put in.
  if (INPREQ(withoutLimit, std::array{TOOL}, {}, position) > 0) {
    X = position[0];
    Y = position[1];
  }
}

void SMPLOC(int TOOL, float& X, float& Y) {
  if (!INPBDY(smploc, TOOL, locators)) return;
  std::array<float, 2> position{};
  takeSample(TOOL, {}, position);
  X = position[0];
  Y = position[1];
}

void SMPBUT(int TOOL, int& CHECKEDTOOL, int& STATE) {
  if (!INPBDY(smpbut, TOOL, buttons)) return;
  CHECKEDTOOL = TOOL;
  takeSample(TOOL, std::span(&STATE, 1), {});
}

void SMPHIT(int TOOL, std::span<int> NAMES, int& COUNT) {
  constexpr int notFoundByDevice = -1;
  // Set before the checks, so that a refused call also tells of no hits.
  COUNT = 0;
  if (!INPBDY(smphit, TOOL, hitTools)) return;
  checkNameCount(2, NAMES.size());
  std::array<int, 10> hits{};
  std::array<float, 4> area{};  // position, width and height
  takeSample(TOOL, hits, area);
  // The device leaves the search to the kernel. Window, position and size of the pick area go back
  // into ORDBLK, from which startHitSearch works and where it leaves its hits.
  if (hits[0] == notFoundByDevice) {
    ORDBLK.integer(1) = KRNSTA.input.eventWindow;
    for (std::size_t i = 0; i < area.size(); ++i) ORDBLK.setAnswer(i + 1, area[i]);
    startHitSearch();
  } else {
    // The device has found the hits itself; giveHits reads them from ORDBLK in either case.
    for (std::size_t i = 0; i < hits.size(); ++i) ORDBLK.integer(i + 1) = hits[i];
  }
  giveHits(NAMES, COUNT);
}

void HITPOL(std::span<const float> X, std::span<const float> Y) {
  constexpr std::size_t batch = 58;
  constexpr int fewest = 3, most = 10000;
  if (!ENTCHK(hitpol, EntryState::deviceSelected)) return;
  initialiseInput();
  const std::size_t count = std::min(X.size(), Y.size());
  // Cut to one above the limit, so that the count fits an int and too many points are still seen
  // as too many.
  checkedArgument(3, static_cast<int>(std::min<std::size_t>(count, most + 1)), fewest, most);
  for (std::size_t first = 0; first < count; first += batch) {
    const std::size_t points = std::min(batch, count - first);
    const bool more = first + points < count;
    // Integer 1 is filled by writeInputTool with the command and integer 2 by exchange with the
    // window, so the polygon begins at 3: the number of the first point, the count, then the
    // coordinates. A full batch ends at integer 120.
    ORDBLK.integer(3) = static_cast<int>(first) + 1;
    // A negative count says that more points follow. 100 points go as 1, -58 and then 59, 42.
    ORDBLK.integer(4) = more ? -static_cast<int>(points) : static_cast<int>(points);
    for (std::size_t i = 0; i < points; ++i) {
      ORDBLK.integer(2 * i + 5) = std::bit_cast<std::int32_t>(X[first + i]);
      ORDBLK.integer(2 * i + 6) = std::bit_cast<std::int32_t>(Y[first + i]);
    }
    // Only the command is passed as data; the rest already stands in the block and must not be
    // overwritten before takeHitPolygon has run.
    writeInputTool(hitTool, std::array{polygonFollows});
    takeHitPolygon();
  }
}

void NXTHIT(std::span<int> NAMES, int& COUNT) {
  constexpr int noSearch = -1;
  COUNT = noSearch;
  if (!ENTCHK(nxthit, EntryState::deviceSelected)) return;
  checkNameCount(1, NAMES.size());
  // The mark tells two endings apart: if nextHit leaves it, there is no search and COUNT stays -1;
  // a 0 in its place means that the search has no further hit, and COUNT becomes 0.
  ORDBLK.integer(1) = noSearch;
  nextHit();
  if (ORDBLK.integer(1) != noSearch) giveHits(NAMES, COUNT);
}

}  // namespace quandel
