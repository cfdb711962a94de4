// order_senders.h: sends one order to the current device.
//
// An order has a class, a sub-order, an argument and argument words. What most of them draw has an
// entry routine in plov.h; markers, arcs, line widths and rotated texts of the device are reached
// with these routines alone, inside a picture:
//   ORDATR(8, 0, m)            marker m, 0 to 8, at the current position
//   ORDGEN(4, 6, {size})       the width of markers, as a part of the device's shorter side
//   ORDATR(8, 2, w)            line width: 128 the device's own, 255 eight times that
//   ORDGEN(5, 5, end), ORDGEN(5, 9, centre), ORDATR(8, 8, clockwise)      an arc
//   ORDGEN(5, 9, top corner), ORDGEN(5, 5, end of the base line), TXTORD(7, 1, text)
// Coordinates are those of the window, three reals a point.
#pragma once
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string_view>

namespace quandel {

// Any order with reals (or words) as arguments. The words count goes into the code, but for
// class 5.
void ORDGEN(int CLASS, int SUB, std::span<const float> VALUES);
void ORDGEN(int CLASS, int SUB, std::span<const std::int32_t> VALUES);
inline void ORDGEN(int CLASS, int SUB, std::initializer_list<float> VALUES) {
  ORDGEN(CLASS, SUB, std::span<const float>(VALUES.begin(), VALUES.size()));
}
void ORDSUB(int CLASS, int ARGUMENT);        // one word: the classes without a sub-order
void ORDATR(int CLASS, int SUB, int VALUE);  // one word, with the value in its code
void TXTORD(int CLASS, int SUB, std::string_view TEXT);  // characters, two to a word, at most 240

}  // namespace quandel
