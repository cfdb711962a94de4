// cgm_elements.h: writes the elements of a Computer Graphics Metafile in one of its three
// encodings.
//
//   CGKEYW(4, 12);            // class and number of the element, as in the standard
//   putPoint(centre);         // its parameters in the standard's order
//   CGREAL(radius);
//   CGENDE();
//
// What does not fit the number formats that the metafile announces becomes the nearest number that
// does.
#pragma once
#include <span>
#include <string>
#include <string_view>

#include "graphics/drivers/contract/driver_contract.h"
#include "graphics/drivers/contract/driver_output.h"
#include "graphics/drivers/contract/position_mapping.h"

namespace quandel::cgm {

enum class Encoding { character = 2, binary = 3, clearText = 4 };

struct ElementBuffer {
  DRVOUT output;
  Encoding encoding = Encoding::character;
  // Only the binary encoding: an element is written when its length is known.
  int elementClass = 0, elementId = 0;
  std::string parameters;
  // Between the two calls of CGKEYW(1, 12): the elements that replace the standard's defaults.
  bool defaultsOpen = false;
  std::string defaults;
};
extern ElementBuffer CGMBUF;

inline constexpr int highestNumber = 32767;  // integers and reals

// Begins an element. The first call with (1, 12) opens the metafile's defaults and needs no
// CGENDE, the second one closes them.
void CGKEYW(int CLASS, int ID);
void CGENDE();

void CGINTW(std::span<const int> VALUES);
inline void CGINTW(int value) { CGINTW(std::span(&value, 1)); }
void CGREAL(float VALUE);
void CGCOLR(const ColourTriple& COLOUR);
void putPoint(DevicePoint point);
void putPoints(std::span<const DevicePoint> points);  // of a line or polygon
void putString(std::string_view text);                // at most 254 characters, none a control code
void putChoice(int number, std::string_view word);    // a word in clear text
void putScaleFactor(float millimetres);               // of SCALING MODE, a format of its own
void putCells(std::span<const int> colours);          // of patterns and cell arrays

void CGMFLUSH();

}  // namespace quandel::cgm
