// driver_contract.h: what every driver does alike with the order block and the function block.
//
// Life of a device: DriverMode::initialise, "@" (start), "C" (the start's error code), orders and
// functions, Order::clear with endOfDocument, DriverMode::release. File drivers end their document
// on that clear order, write nothing after it until the next start, and may be started again.
//
// An order that a driver does not know is ignored. The kernel sets the status word to 0 before each
// order. Failed writes need no status: DRVOUT sees to them. Lengths, colour indexes and the like
// come from callers: each driver limits them before it uses them.
#pragma once
#include <array>
#include <initializer_list>
#include <string>

#include "graphics/drivers/contract/mailboxes.h"
#include "graphics/drivers/contract/orders.h"

namespace quandel {

// An order code taken apart.
struct OrderParts {
  Order kind{};
  OrderClass orderClass{};
  int argument = 0;
};
constexpr OrderParts orderParts(int code) {
  const OrderClass orderClass{code & 15};
  return hasSubOrder(orderClass) ? OrderParts{Order{code & 255}, orderClass, code >> 8}
                                 : OrderParts{Order{code & 15}, orderClass, code >> 4};
}

// An argument that names a line type, marker, font or colour; others stand for the usual one.
constexpr int heldBelow(int value, int limit, int usual) {
  return value >= 0 && value < limit ? value : usual;
}

// The function in FUNBLK, and the data that readTool and writeTool are about.
inline DriverFunction driverFunction() {
  return static_cast<DriverFunction>('@' + (FUNBLK[0] & 63));
}
inline DeviceData deviceData() { return static_cast<DeviceData>(FUNBLK[1]); }

// The characters of the text in ORDBLK, 8 bits each. A driver masks them as it needs.
std::string orderText();

// The triples of the colour table in ORDBLK, each part held to 0 to 255.
struct ColourTriple {
  int red = 0, green = 0, blue = 0;
  friend bool operator==(const ColourTriple&, const ColourTriple&) = default;
};
int orderColourCount();
ColourTriple orderColour(int number);  // from 0; its index is ORDBLK[3] + number

// "@": the answers, and what came with the call.
void answerStart(DeviceCategory category, int capabilities, int flags);
inline int startOption(int number) { return FUNBLK[number + 6]; }  // 1-10
inline int startVariant() { return FUNBLK[1] & 127; }       // the hundreds of the device number
inline int startDeviceNumber() { return FUNBLK[3] / 256; }  // its last two digits
inline int startLanguage() { return FUNBLK[3] & 255; }
// The larger of option 1 and the variant, at least 1. DRVOUT::start tells whether it is open.
int startHandle();

// "A": gives as many of the characteristics (DEVCHR) as were asked for. Integers that are left out
// are 0.
struct CharacteristicValue {
  Characteristic which;
  int value;
};
void answerInquiry(std::initializer_list<CharacteristicValue> integers,
                   const DeviceSurface& surface);

// "C": gives the waiting error code and clears it.
void answerStatus(int& pendingError);

}  // namespace quandel
