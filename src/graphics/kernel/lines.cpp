// Lines and areas. An area is filled by the device where it can, else by the kernel.
#include <algorithm>
#include <cstddef>
#include <optional>
#include <vector>

#include "graphics/kernel/graphics_errors.h"
#include "graphics/kernel/hidden_surfaces.h"
#include "graphics/kernel/polygon_clipping.h"
#include "graphics/kernel/polygon_fill.h"
#include "graphics/kernel/primitives.h"
#include "graphics/kernel/transformations.h"
#include "graphics/kernel/viewing.h"
#include "graphics/plov.h"

namespace quandel {
namespace {

enum LineRoutine { line3 = 104, line = 106, poly = 134 };

// Common body of LINE and LINE3. Whatever the entry check says, the point is stored first; PRMPRC
// then takes it from KRNSTA.primitive, not as an argument.
void LINBDY(int routine, const HomogeneousPoint& point, int lineMode) {
  PrimitiveState& primitive = KRNSTA.primitive;
  primitive.point = point;
  primitive.lineMode = lineMode;
  primitive.positionKind = 0;
  // Also when nothing can be drawn now: a later draw starts here.
  if (isNumber(point)) primitive.position = {point.x, point.y, point.z};
  if (!ENTCHK(routine, EntryState::pictureOpen)) return;
  // MODE is the third argument of LINE and the fourth of LINE3; a report names it by that
  // position.
  checkedArgument(routine == line ? 3 : 4, lineMode, 0, 255);
  PRMPRC();
}

enum FillMethod { byDevice = 0, hatch = 1, pattern = 2 };

// Modes 1 and 2 are the device's own; the others are hatches or patterns.
FillMethod fillMethod(int mode) {
  if (mode < 3) return byDevice;
  const bool patterns = KRNSTA.device.current().does(prefersPatterns);
  // A fill mode set in the kernel state wins over the device's preference.
  const int method = KRNSTA.fillMode != 0 ? KRNSTA.fillMode : patterns ? pattern : hatch;
  ORDATR(Order::fillMethod, method);
  return static_cast<FillMethod>(method);
}

// The clipped corners went through the matrix: the fills expect them as the user gave them.
void bringBackToUserCoordinates(std::vector<Outline>& pieces) {
  constexpr int singularMatrix = 503;
  const std::optional<TransformMatrix> inverse = MATINV(KRNSTA.view.matrix);
  if (!inverse) {
    // Without an inverse no piece can be given in user coordinates, so none is left for POLBDY to
    // fill.
    pieces.clear();
    return ERRREC(singularMatrix, -1);
  }
  for (Outline& piece : pieces) {
    for (HomogeneousPoint& corner : piece) corner = dividedByW(VECMAT(corner, *inverse));
  }
}

std::vector<Outline> piecesInWindow(const Outline& corners) {
  Outline transformed;
  for (const HomogeneousPoint& corner : corners) {
    // TRNPNT works on the point in the kernel state, so each corner passes through there and
    // primitive.point holds the last one afterwards.
    KRNSTA.primitive.point = corner;
    if (KRNSTA.view.matrixActive) TRNPNT();
    transformed.push_back(KRNSTA.primitive.point);
  }
  return POLCLP(transformed);
}

void sendArea(const std::vector<Outline>& outlines, int mode) {
  ORDATR(Order::area, mode);
  // Outlines are drawn plainly, whatever line mode was sent before.
  if (!outlines.empty()) sendLineMode(1);
  sendOutlines(outlines);
  ORDATR(Order::area, 0);
}

// Solid pieces are one area, for what two of them cover is a hole. Lines around them, and those of
// pens, stand alone.
void sendPieces(const std::vector<Outline>& pieces, int mode, bool areOneArea) {
  // An empty list goes this way too, so the orders that begin and end the area are sent even when
  // nothing lies in the window.
  if (areOneArea || pieces.size() < 2) return sendArea(pieces, mode);
  for (const Outline& piece : pieces) sendArea({piece}, mode);
}

void drawOutline(const std::vector<HomogeneousPoint>& corners) {
  PrimitiveState& primitive = KRNSTA.primitive;
  const auto pass = [&](const HomogeneousPoint& corner, int lineMode) {
    primitive.point = corner;
    primitive.lineMode = lineMode;
    primitive.positionKind = 0;
    PRMPRC();
  };
  // Moves to the first corner, draws through the others and returns to the first. The corners are
  // in user coordinates, for PRMPRC treats them like those of any line.
  pass(corners.front(), 0);
  for (std::size_t i = 1; i < corners.size(); ++i) pass(corners[i], 1);
  pass(corners.front(), 1);
}

// An area is kept as a whole, not as the lines around it.
class KeptArea {
 public:
  KeptArea(std::vector<HomogeneousPoint> corners, int mode) {
    if (!collecting_) return;
    for (HomogeneousPoint& corner : corners) {
      if (KRNSTA.view.matrixActive) corner = dividedByW(VECMAT(corner, KRNSTA.view.matrix));
    }
    // Must come before collecting is switched off. From then on the lines that outline or fill the
    // area aren't collected a second time.
    HIDPOL(corners, mode);
    HIDSTO.collecting = false;
  }
  ~KeptArea() { HIDSTO.collecting = collecting_; }
  KeptArea(const KeptArea&) = delete;
  KeptArea& operator=(const KeptArea&) = delete;

 private:
  // Read before the constructor's body changes the switch; the destructor puts it back on every
  // way out of POLBDY.
  const bool collecting_ = HIDSTO.collecting;
};

// Expects at least one corner, which POLY ensures. The area goes either to the device, as clipped
// pieces or as an outline, or to one of the kernel's fills. A solid area on a device with pens
// takes both ways: first its outline, then PENFIL.
void POLBDY(const std::vector<HomogeneousPoint>& corners, int mode) {
  constexpr int solid = 1, outlineOnly = 2;
  const DeviceSlot& slot = KRNSTA.device.current();
  PrimitiveState& primitive = KRNSTA.primitive;
  const ClippingOff clipping;
  const KeptArea kept(corners, mode);
  FillMethod method = fillMethod(mode);
  if (method == pattern && !slot.does(drawsPixels | drawsSpans | fillsPatterns)) {
    method = byDevice;  // the outline alone
    mode = outlineOnly;
  }
  // The current position becomes the first corner in user coordinates, while continueFrom gets the
  // same corner after the matrix.
  const HomogeneousPoint first = corners.front();
  primitive.position = {first.x, first.y, first.z};
  const HomogeneousPoint firstOnDevice =
      KRNSTA.view.matrixActive ? VECMAT(first, KRNSTA.view.matrix) : first;

  // From here on clipped pieces are already transformed and the unclipped outline is not, which is
  // why the steps below treat the two differently.
  std::vector<Outline> pieces =
      clipping.clipped ? piecesInWindow(corners) : std::vector<Outline>{corners};

  if (method == byDevice) {
    if (clipping.clipped) {
      sendPieces(pieces, mode, mode == solid && !slot.does(drawsWithPens));
      continueFrom(firstOnDevice);
    } else {
      ORDATR(Order::area, mode);
      drawOutline(corners);
      ORDATR(Order::area, 0);
    }
    if (mode != solid || !slot.does(drawsWithPens)) return;
  }

  // The fills get closed outlines, with the first corner repeated as the last.
  for (Outline& piece : pieces) piece.push_back(piece.front());
  // Only pieces that came from piecesInWindow went through the matrix; undoing it on the unclipped
  // corners would displace them.
  if (clipping.clipped && KRNSTA.view.matrixActive) bringBackToUserCoordinates(pieces);
  if (!pieces.empty()) {
    if (method == byDevice) {
      PENFIL(std::move(pieces));
    } else {
      (method == hatch ? HATFIL : PATFIL)(std::move(pieces), mode);
    }
  }
  continueFrom(firstOnDevice);
}

}  // namespace

void LINE(float X, float Y, int MODE) {
  // A 2-D line keeps the z of the current position, which LINE3 or an area may have set.
  LINBDY(line, {X, Y, KRNSTA.primitive.position[2], 1}, MODE);
}

void LINE3(float X, float Y, float Z, int MODE) { LINBDY(line3, {X, Y, Z, 1}, MODE); }

void POLY(std::span<const float> X, std::span<const float> Y, int MODE) {
  constexpr int fewestCorners = 3, mostCorners = 10000, highestMode = 127;
  if (!ENTCHK(poly, EntryState::pictureOpen)) return;
  const std::size_t count = std::min(X.size(), Y.size());
  if (X.size() != Y.size()) {
    constexpr int illegalArea = 122;
    // The longer array is the one reported, with its length cut to 99999; the corners below are
    // taken up to the shorter length.
    reportArgument(X.size() > count ? 1 : 2, illegalArea,
                   static_cast<int>(std::min<std::size_t>(std::max(X.size(), Y.size()), 99999)));
  }
  // Limiting the count to 10001 before the cast keeps a huge size from overflowing int and still
  // leaves it out of range. The count is reported as argument 3 and MODE as 4, although POLY takes
  // no separate count.
  checkedArgument(3, static_cast<int>(std::min<std::size_t>(count, mostCorners + 1)), fewestCorners,
                  mostCorners);
  checkedArgument(4, MODE, 1, highestMode);
  std::vector<HomogeneousPoint> corners;
  corners.reserve(count + 1);
  for (std::size_t i = 0; i < count; ++i) {
    const HomogeneousPoint corner = {X[i], Y[i], KRNSTA.primitive.position[2], 1};
    isNumber(corner) ? corners.push_back(corner) : leaveOutPoint();
  }
  // Checked again because corners that are no numbers were left out: three given with one of them
  // bad leave two, and nothing is drawn.
  if (corners.size() >= fewestCorners) POLBDY(corners, MODE);
}

}  // namespace quandel
