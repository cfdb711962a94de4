// driver_contract.h: what every driver does alike with the order block and the function block.
//
// Life of a device: DriverMode::initialise, "@" (start), "C" (the start's error code), orders and
// functions, the clear order 8.4 with argument 255, DriverMode::release. File drivers end their
// document on that clear order, write nothing after it until the next start, and may be started
// again.
//
// An order that a driver does not know is ignored. The kernel sets the status word to 0 before each
// order. Failed writes need no status: DRVOUT sees to them. Lengths, colour indexes and the like
// come from callers: each driver limits them before it uses them.
#pragma once
#include <array>
#include <span>
#include <string>

#include "graphics/kernel/driver_interface.h"

namespace quandel {

// An order code taken apart. Classes 3, 9, 10, 14 and 15 have no sub-order.
struct OrderParts {
  int orderClass = 0, sub = 0, argument = 0;
  // For a switch over "class.sub-order": case order(5, 3): ...
  constexpr int kind() const { return orderClass * 16 + sub; }
};
constexpr int order(int orderClass, int sub = 0) { return orderClass * 16 + sub; }
constexpr OrderParts orderParts(int code) {
  const int orderClass = code & 15;
  const bool plain = orderClass == 3 || orderClass == 9 || orderClass == 10 || orderClass >= 14;
  return plain ? OrderParts{orderClass, 0, code >> 4}
               : OrderParts{orderClass, (code >> 4) & 15, code >> 8};
}

// An argument that names a line type, marker, font or colour; others stand for the usual one.
constexpr int heldBelow(int value, int limit, int usual) {
  return value >= 0 && value < limit ? value : usual;
}

// The functions that the kernel sends.
inline int functionCharacter() { return '@' + (FUNBLK[0] & 63); }

// The characters of the text order in ORDBLK (7.1, 7.2), 8 bits each. A driver masks them as it
// needs.
std::string orderText();

// The triples of the colour-table order in ORDBLK (11.1), each part held to 0 to 255.
struct ColourTriple {
  int red = 0, green = 0, blue = 0;
  friend bool operator==(const ColourTriple&, const ColourTriple&) = default;
};
int orderColourCount();
ColourTriple orderColour(int number);  // from 0; its index is ORDBLK[3] + number

// "@": the answers, and what came with the call.
void answerStart(int category, int capabilities, int flags);
inline int startOption(int number) { return FUNBLK[static_cast<std::size_t>(number) + 6]; }  // 1-10
inline int startVariant() { return FUNBLK[1] & 127; }       // the hundreds of the device number
inline int startDeviceNumber() { return FUNBLK[3] / 256; }  // its last two digits
inline int startLanguage() { return FUNBLK[3] & 255; }
// The larger of option 1 and the variant, at least 1. DRVOUT::start tells whether it is open.
int startHandle();

// "A": gives as many of these characteristics (DEVCHR) as were asked for.
// What is read of them: integer 13 = 33; 16 the class of the device; 18 its highest colour index;
// real 1 and 2 its width and height relative to the shorter side, 4 that side in metres, 5 and 7
// the smallest steps in x and y.
void answerInquiry(std::span<const int> integers, std::span<const float> reals);

// "C": gives the waiting error code and clears it.
void answerStatus(int& pendingError);

}  // namespace quandel
