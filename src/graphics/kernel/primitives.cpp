/*
 * Turns each point into orders for the device. PRMPOS and PRMP2D prepare an absolute point or a
 * displacement and hand it to PRMPRC, which transforms it, adds the last place, clips the line and
 * sends the order. A move is only noted in movePending and goes out when something is drawn from
 * there. The last field keeps the true end in homogeneous coordinates, while penPlace remembers
 * what the device was told. notePosition and goToWhereOrderBegins keep both in step with orders
 * that bypass PRMPRC.
 */
#include "graphics/kernel/primitives.h"

#include <cmath>
#include <cstdlib>
#include <cstring>
#include <utility>

#include "graphics/drivers/contract/driver_contract.h"
#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/kernel/hidden_surfaces.h"
#include "graphics/kernel/line_patterns.h"
#include "graphics/kernel/transformations.h"
#include "graphics/kernel/viewing.h"

namespace quandel {
namespace {

// The first two are bits and may both be set; a result of 2 or more means that the pen did not
// reach the true end of the line.
enum ClipResult { startMoved = 1, endMoved = 2, outside = 4 };
enum PositionKind { ordinary = 1, baselineEnd = 2, topCorner = 3 };

Order drawOrderOf(int positionKind) {
  switch (positionKind) {
    case baselineEnd:
      return Order::firstAuxiliary;
    case topCorner:
      return Order::secondAuxiliary;
    default:
      return Order::draw;
  }
}

}  // namespace

HomogeneousPoint dividedByW(const HomogeneousPoint& point) {
  if (point.w == 1) return point;
  return {point.x / point.w, point.y / point.w, point.z / point.w, 1};
}

void sendPosition(Order order, const HomogeneousPoint& point) {
  // The second auxiliary position leaves the pen where it is, so the remembered place must not
  // change.
  if (order != Order::secondAuxiliary) KRNSTA.primitive.penPlace = point;
  ORDBLK.count() = 4;
  ORDBLK.code() = orderCode(order);
  // In one piece: drivers read x and y together, and would wait for single ones.
  std::memcpy(&ORDBLK[3], &point, 3 * sizeof(float));
  SNDORD();
}

void sendLineMode(int mode) {
  int& sent = KRNSTA.primitive.lineModeSent;
  if (mode == sent) return;
  ORDATR(Order::lineType, mode);
  sent = mode;
}

void continueFrom(const HomogeneousPoint& point) {
  KRNSTA.primitive.last = point;
  KRNSTA.primitive.movePending = true;
}

bool isNumber(const HomogeneousPoint& point) {
  return std::isfinite(point.x) && std::isfinite(point.y) && std::isfinite(point.z);
}

void leaveOutPoint() {
  constexpr int undefinedArithmetic = 152;
  PrimitiveState& primitive = KRNSTA.primitive;
  // The flag lets only the first such point through to the report; later ones are dropped silently
  // while it stays set.
  if (std::exchange(primitive.unknownIsReported, true)) return;
  reportArgument(0, undefinedArithmetic, 0);
  reportLine(" A point that is no number is left out, with the lines that meet there.");
}

bool goToWhereOrderBegins(Order order) {
  PrimitiveState& primitive = KRNSTA.primitive;
  const bool isArc = order == Order::arc || order == Order::arcToo;
  if (!isArc && order != Order::marker && order != Order::text && order != Order::draw) return true;
  // A draw may pass without a known start, because notePosition then takes its target as the new
  // start.
  if (primitive.placeIsUnknown) return order == Order::draw;
  const HomogeneousPoint place = dividedByW(primitive.last);
  if (order == Order::marker && KRNSTA.view.clipping && WINOUT(place) != 0) return false;
  const auto& stands = primitive.penPlace;
  const bool isThere =
      stands && stands->x == place.x && stands->y == place.y && stands->z == place.z;
  // The move is saved when the pen already stands there, for instance after an order that drew to
  // the same point.
  if (primitive.movePending && !isThere) sendPosition(Order::move, place);
  if (isArc) primitive.penPlace = primitive.last = primitive.arcEnd;
  return true;
}

namespace {

void noteExtents(Order order, std::span<const float> rectangle) {
  const bool isWindow = order == Order::window || order == Order::flatWindow;
  if ((!isWindow && order != Order::viewport && order != Order::flatViewport) ||
      rectangle.size() < 4) {
    return;
  }
  PrimitiveState& primitive = KRNSTA.primitive;
  (isWindow ? primitive.windowSent : primitive.viewportSent) = {rectangle[0], rectangle[2]};
}

}  // namespace

bool notePosition(Order order, std::span<const float> coordinates) {
  PrimitiveState& primitive = KRNSTA.primitive;
  if (coordinates.size() < 2) return true;
  // After a new window the same coordinates mean another spot on the device, so the next pending
  // move must really be sent.
  if (order == Order::window || order == Order::flatWindow) KRNSTA.primitive.penPlace.reset();
  noteExtents(order, coordinates);
  const HomogeneousPoint point = {coordinates[0], coordinates[1],
                                  coordinates.size() > 2 ? coordinates[2] : 0, 1};
  if (orderParts(static_cast<int>(order)).orderClass != OrderClass::positions) return true;
  if (!isNumber(point)) {
    primitive.placeIsUnknown = true;
    leaveOutPoint();
    return false;
  }
  if (order == Order::firstAuxiliary) primitive.arcEnd = point;
  if (order == Order::secondAuxiliary) primitive.arcCentre = point;
  if (order != Order::move && order != Order::draw) return true;
  // After a lost point, a draw to (3, 4) draws nothing; it makes (3, 4) the start of the next line
  // and clears the unknown state.
  if (std::exchange(primitive.placeIsUnknown, false) && order == Order::draw) {
    continueFrom(point);
    return false;
  }
  primitive.penPlace = primitive.last = point;
  primitive.movePending = false;
  return true;
}

int PRMPRC() {
  PrimitiveState& primitive = KRNSTA.primitive;
  const ViewState& view = KRNSTA.view;
  if (view.matrixActive) TRNPNT();
  primitive.clipResult = 0;
  HomogeneousPoint& point = primitive.point;
  // Both points are transformed by now, so a displacement, whose w began as 0, adds to the last
  // place without applying the translation twice. A negative kind means an absolute point that
  // keeps its drawing order.
  if (primitive.positionKind > 0) {
    point.x += primitive.last.x;
    point.y += primitive.last.y;
    point.z += primitive.last.z;
    point.w += primitive.last.w;
  }
  const bool isRelative = primitive.positionKind > 0;
  primitive.positionKind = std::abs(primitive.positionKind);
  if (!isNumber(point)) {
    primitive.placeIsUnknown = true;
    leaveOutPoint();
    return outside;
  }
  if (primitive.placeIsUnknown) {
    // A displacement from an unknown place leads to another unknown place; only an absolute point
    // can end this state.
    if (isRelative) return outside;
    primitive.placeIsUnknown = false;
    continueFrom(point);
    return 0;
  }

  if (primitive.lineMode == 0) {
    // A move ends the line collected for the pattern, so its rest must be drawn before the start
    // changes.
    if (LPTSTA.on) flushLinePattern();
    continueFrom(point);
    return 0;
  }
  primitive.projected = dividedByW(point);
  if (view.clipping || primitive.movePending || LPTSTA.on) {
    primitive.projectedLast = dividedByW(primitive.last);
  }
  if (LPTSTA.on && collectForPattern()) {
    continueFrom(point);
    return 0;
  }
  if (view.clipping) primitive.clipResult = CLPSEG();
  if (primitive.clipResult != outside) {
    if (primitive.movePending || (primitive.clipResult & startMoved) != 0) {
      sendPosition(Order::move, primitive.projectedLast);
      if (HIDSTO.collecting) HIDPNT(primitive.projectedLast, false);
    }
    sendLineMode(primitive.lineMode);
    sendPosition(drawOrderOf(primitive.positionKind), primitive.projected);
    if (HIDSTO.collecting && primitive.positionKind <= ordinary) HIDPNT(primitive.projected, true);
    primitive.movePending = false;
    // The corner of a text box is only told to the device. Returning before last is set lets the
    // next displacement start from the same place.
    if (primitive.positionKind == topCorner) return primitive.clipResult;
  }
  primitive.last = point;
  // The next line starts at the true end, not at the window's edge where this one was cut, and so
  // needs its own move.
  if (primitive.clipResult >= endMoved) primitive.movePending = true;
  return primitive.clipResult;
}

int PRMPOS() {
  PrimitiveState& primitive = KRNSTA.primitive;
  HomogeneousPoint& point = primitive.point;
  auto& [x, y, z] = primitive.position;
  if (primitive.positionKind != 0) {
    if (primitive.flat) point.z = 0;
    // With w at 0 the matrix turns and scales the displacement but does not shift it.
    point.w = 0;
    x += point.x;
    y += point.y;
    z += point.z;
  } else {
    if (primitive.flat) point.z = z;
    point.w = 1;
    primitive.position = {point.x, point.y, point.z};
  }
  return PRMPRC();
}

int PRMP2D() {
  KRNSTA.primitive.point.z = KRNSTA.primitive.point.w = 0;
  return PRMPRC();
}

}  // namespace quandel
