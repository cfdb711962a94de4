/*
 * Maps device types to device numbers and passes each driver call to the driver of the current
 * device. DRVDSP looks up the type in KRNSTA and calls its driver, or NOTLOD when the type has
 * none; calls and answers travel in the shared blocks ORDBLK and FUNBLK. After the call it reports
 * output that a driver has noted as lost in LOSTOUTPUT, and then restores both blocks for its
 * caller.
 */
#include "graphics/kernel/device_table.h"

#include <array>
#include <cstddef>
#include <ranges>
#include <string>
#include <utility>

#include "foundation/messages/run_outcome.h"
#include "graphics/drivers/contract/output_handles.h"
#include "graphics/drivers/driver_entries.h"
#include "graphics/kernel/graphics_errors.h"

namespace quandel {
namespace {

// The last digit is 3, the lowest that NITDEV takes as a failed start.
constexpr int notPresent = 133;

struct DeviceType {
  int number;               // DEVNUM
  DriverEntry driver;       // null for the null device, and for a type without a driver,
  std::string_view code{};  // which has a code
};

// Being a function, it keeps device 1 off the way to NOTLOD, which a null entry would take.
void noDevice(DriverMode) {}

// A type is a place in this table, counted from 1, and not a device number: type 8 has number 94.
// New entries belong at the end, since screenType counts on number 72 standing at place 57.
constexpr std::array<DeviceType, deviceTypes> types = {{
    {0, BDDRIV},           {1, noDevice},         {2, nullptr, "SNAP"},  {3, nullptr, "META"},
    {4, HPDR05},           {5, nullptr, "HP20"},  {6, WPDRIV},           {94, nullptr, "PVPM"},
    {8, OSDRIV},           {9, HPDR10},           {10, nullptr, "TX63"}, {11, nullptr, "HP21"},
    {12, nullptr, "TX62"}, {13, PFDRIV},          {14, nullptr, "KING"}, {15, nullptr, "VERS"},
    {16, nullptr, "PRIN"}, {18, HPDR18},          {19, nullptr, "CC81"}, {20, nullptr, "TX14"},
    {21, nullptr, "TX14"}, {22, nullptr, "TX44"}, {95, SVDRIV},          {33, nullptr, "APOL"},
    {40, nullptr, "C600"}, {41, nullptr, "ALTK"}, {51, nullptr, "HP48"}, {52, nullptr, "RAMT"},
    {53, nullptr, "TX27"}, {54, nullptr, "TX25"}, {55, nullptr, "TD22"}, {57, nullptr, "REGI"},
    {58, nullptr, "TX42"}, {59, nullptr, "TX43"}, {61, nullptr, "IRGW"}, {62, nullptr, "TX05"},
    {63, nullptr, "TDGO"}, {64, nullptr, "REGI"}, {65, nullptr, "WW32"}, {66, nullptr, "WW32"},
    {67, nullptr, "TX29"}, {68, nullptr, "TPAZ"}, {69, nullptr, "WWGM"}, {80, HPDR44},
    {81, nullptr, "CPCI"}, {82, nullptr, "CNA2"}, {83, HPDR47},          {84, nullptr, "TA10"},
    {85, nullptr, "VCOL"}, {86, nullptr, "CC81"}, {87, nullptr, "LASR"}, {70, nullptr, "TPAZ"},
    {88, nullptr, "CCOL"}, {71, nullptr, "RUBY"}, {89, nullptr, "TX45"}, {35, CGDRIV},
    {72, WSDRIV},          {90, PSDRIV},          {74, nullptr, "REGI"}, {92, nullptr, "GTEC"},
    {91, nullptr, "NDLA"}, {93, H2DRIV},
}};

const DeviceType* deviceType(int type) {
  // Type 0 is what the kernel holds while no device is current; DRVDSP then calls BDDRIV.
  if (type < 1 || type > deviceTypes) return nullptr;
  return &types[type - 1];
}

}  // namespace

int deviceNumber(int type) {
  const DeviceType* const found = deviceType(type);
  return found ? found->number : -1;
}

int deviceTypeOfNumber(int number) {
  for (int type = 1; type <= deviceTypes; ++type) {
    if (deviceNumber(type) == number) return type;
  }
  return 0;
}

void DRVDSP(DriverMode MODE) {
  const DeviceType* const type = deviceType(KRNSTA.device.type);
  if (type && !type->driver) {
    NOTLOD(MODE, type->code);
  } else {
    (type ? type->driver : BDDRIV)(MODE);
  }
  if (!LOSTOUTPUT.pending) return;
  // The report lets the device draw what it has: the caller's answers are kept through it.
  constexpr int outputLost = 232;
  const OrderBlock order = ORDBLK;
  const FunctionBlock function = FUNBLK;
  // Taken out before the report, because reporting can call the driver and so come back here,
  // where the same loss would be reported again.
  const LostOutput lost = std::exchange(LOSTOUTPUT, {});
  KRNSTA.outputLost = true;
  noteFailedCommand();
  if (lost.reason.empty()) {
    ERRREC(outputLost, KRNSTA.device.number);
    reportLine(" A write failed: what the device wrote is not whole.");
  } else {
    // A printer may answer in several lines.
    for (const auto line : std::views::split(lost.reason, '\n'))
      reportLine(" " + std::string(line.begin(), line.end()));
  }
  ORDBLK = order;
  FUNBLK = function;
}

// Answers 133 to a call, with a line of text at initialisation and error 134 for an order. An
// order with code 0 is the exception: its code becomes -1, and there is neither an error nor an
// answer in FUNBLK.
void NOTLOD(DriverMode MODE, std::string_view CODE) {
  constexpr int orderToMissingDevice = 134;
  if (MODE == DriverMode::initialise) {
    ERRLIN(std::string(CODE) + "-Driver not impl. or at least not loaded", 0);
  } else if (MODE == DriverMode::order && ORDBLK.code() == 0) {
    ORDBLK.code() = -1;
    return;
  }
  FUNBLK[1] = notPresent;
  if (MODE == DriverMode::order) ERRREC(orderToMissingDevice, static_cast<int>(MODE));
}

}  // namespace quandel
