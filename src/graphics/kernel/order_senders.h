// order_senders.h: sends one order to the current device.
//
// What most orders draw has an entry routine in plov.h; markers, arcs, line widths and rotated
// texts of the device are reached with these routines alone, inside a picture:
//   ORDATR(Order::marker, m)                 marker m, 0 to 8, at the current position
//   ORDGEN(Order::markerSize, {size})        their width, as a part of the device's shorter side
//   ORDATR(Order::lineWidthFactor, w)        in tenths of the device's own width
//   ORDATR(Order::lineWidth, w)              128 that width, 255 eight times; not on HP-GL/2
//   ORDGEN(Order::firstAuxiliary, end), ORDGEN(Order::secondAuxiliary, centre),
//   ORDATR(Order::arc, clockwise)            an arc from the current position
//   ORDGEN(Order::secondAuxiliary, top corner), ORDGEN(Order::firstAuxiliary, end of the base
//   line), TXTORD(Order::text, text)
// Coordinates are those of the window, three reals a point. Programs that know an order by its
// class and sub-order can give these instead of its name.
#pragma once
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string_view>

#include "graphics/drivers/contract/orders.h"

namespace quandel {

// Any order with reals (or words) as arguments.
void ORDGEN(Order ORDER, std::span<const float> VALUES);
void ORDGEN(Order ORDER, std::span<const std::int32_t> VALUES);
inline void ORDGEN(Order ORDER, std::initializer_list<float> VALUES) {
  ORDGEN(ORDER, std::span<const float>(VALUES.begin(), VALUES.size()));
}
void ORDATR(Order ORDER, int VALUE);              // one word, with the value in its code
void TXTORD(Order ORDER, std::string_view TEXT);  // characters, two to a word, at most 240

// The same by class and sub-order.
inline void ORDGEN(int CLASS, int SUB, std::span<const float> VALUES) {
  ORDGEN(Order{orderKind(CLASS, SUB)}, VALUES);
}
inline void ORDGEN(int CLASS, int SUB, std::span<const std::int32_t> VALUES) {
  ORDGEN(Order{orderKind(CLASS, SUB)}, VALUES);
}
inline void ORDGEN(int CLASS, int SUB, std::initializer_list<float> VALUES) {
  ORDGEN(Order{orderKind(CLASS, SUB)}, VALUES);
}
inline void ORDATR(int CLASS, int SUB, int VALUE) { ORDATR(Order{orderKind(CLASS, SUB)}, VALUE); }
inline void TXTORD(int CLASS, int SUB, std::string_view TEXT) {
  TXTORD(Order{orderKind(CLASS, SUB)}, TEXT);
}
inline void ORDSUB(int CLASS, int ARGUMENT) { ORDATR(Order{CLASS}, ARGUMENT); }

}  // namespace quandel
