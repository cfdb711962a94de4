/*
 * Sets window and viewport, saves and restores the user's transformation, and clips pieces of
 * lines. WINDW and VPORT store an extent and a centre for each axis in KRNSTA.view, next to the
 * bounds that clipping reads. CLPSEG takes the ends from KRNSTA.primitive, where the projected
 * copies must already be filled in, moves ends behind the viewer to the front plane, cuts both at
 * the window and leaves the result in the projected copies. BGNTRN and ENDTRN work as a stack and
 * have to be paired.
 */
#include "graphics/kernel/viewing.h"

#include <cmath>
#include <span>

#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/kernel/hidden_surfaces.h"
#include "graphics/kernel/transformations.h"
#include "graphics/plov.h"

namespace quandel {
namespace {

enum ViewingRoutine {
  windw = 20,
  clictl = 22,
  iden = 26,
  bgntrn = 35,
  endtrn = 36,
  vport = 40,
  ndcwin = 247,
  datwin = 306
};

constexpr float leastExtent = 0.000001F;

bool extentIsSound(float extent, std::size_t firstBound) {
  constexpr int undefinedArithmetic = 152;
  // Not a number is refused as well.
  if (extent >= leastExtent && std::isfinite(extent)) return true;
  KRNSTA.error.argument = 1;
  // The position is counted from 1: a bad y extent, whose first bound has index 2, is reported as
  // 3.
  ERRREC(undefinedArithmetic, static_cast<int>(firstBound) + 1);
  reportLine(" An extent below 0.000001 is refused: smaller values have to be scaled.");
  return false;
}

// Gives 80 letters to the width and 40 to the height: a window of 100 by 100 makes them 1.25 by
// 2.5.
void sizeCharactersByWindow() {
  CharacterState& character = KRNSTA.character;
  const auto& bounds = KRNSTA.view.bounds;
  character.width = std::abs(bounds[1] - bounds[0]) * 0.0125F;
  character.height = std::abs(bounds[3] - bounds[2]) * 0.025F;
}

void WINBDY(std::span<const float> bounds) {
  ViewState& view = KRNSTA.view;
  view.dimensions = static_cast<int>(bounds.size() / 2);
  for (std::size_t i = 0; i < bounds.size(); i += 2) {
    const float extent = bounds[i + 1] - bounds[i];
    if (!extentIsSound(extent, i)) return;
    view.bounds[i] = bounds[i];
    view.bounds[i + 1] = bounds[i + 1];
    view.window[i] = extent;
    view.window[i + 1] = bounds[i] + extent / 2;
  }
  view.tolerance = 0.000001F * view.window[0];
  // Sizes that were set explicitly survive a change of the window.
  if (!KRNSTA.character.sizeSet) sizeCharactersByWindow();
  if (HIDSTO.collecting) HIDWIN();
  if (KRNSTA.picture.open > 0) ORDGEN(Order::window, view.window);
}

void VPTBDY(std::span<const float> bounds) {
  ViewState& view = KRNSTA.view;
  for (std::size_t i = 0; i < bounds.size(); i += 2) {
    const float extent = bounds[i + 1] - bounds[i];
    if (!extentIsSound(extent, i)) return;
    view.viewport[i] = extent;
    view.viewport[i + 1] = bounds[i] + extent / 2;
  }
  view.viewportDimensions = static_cast<int>(bounds.size() / 2);
}

// A piece of a line that is being clipped against a 3-D view: an end behind the viewer is replaced
// by the point where the piece meets the front plane of the window.
enum class BehindViewer { none, first, second, outside };

BehindViewer bringBeforeViewer() {
  constexpr float leastW = 0.000001F;
  PrimitiveState& primitive = KRNSTA.primitive;
  const HomogeneousPoint &a = primitive.last, &b = primitive.point;
  const bool firstBehind = a.w < leastW, secondBehind = b.w < leastW;
  if (!firstBehind && !secondBehind) return BehindViewer::none;
  if (firstBehind && secondBehind) return BehindViewer::outside;
  const float front = KRNSTA.view.bounds[5];
  // The end before the viewer is already beyond the front plane and the other is behind him, so
  // nothing of the piece can be seen.
  if ((firstBehind ? primitive.projected : primitive.projectedLast).z > front) {
    return BehindViewer::outside;
  }
  // The share of the way from b to a at which z equals front * w. With front 1, b at z 0 and w 1,
  // a at z 2 and w -1, it is 1/4; there z and w are both 0.5, and z / w is 1. It is worked out
  // before the division by w, which has no meaning behind the viewer.
  const float t = (b.w * front - b.z) / (a.z + (b.w * front - b.z) - front * a.w);
  const float w = b.w + (a.w - b.w) * t;
  HomogeneousPoint& moved = firstBehind ? primitive.projectedLast : primitive.projected;
  moved = {(b.x + t * (a.x - b.x)) / w, (b.y + t * (a.y - b.y)) / w, front, 1};
  return firstBehind ? BehindViewer::first : BehindViewer::second;
}

// Moves the end onto the boundaries it lies beyond, always along the whole piece. False: that lies
// outside.
bool cutEnd(HomogeneousPoint& end, const HomogeneousPoint& other, int otherCode) {
  constexpr int mostCuts = 6;  // one a boundary
  const HomogeneousPoint whole = end;
  int code = WINOUT(end);
  for (int cuts = 0; code != 0; ++cuts) {
    // If both ends lie beyond the same boundary, nothing between them is inside. The limit on the
    // cuts ends the loop should rounding keep an end outside.
    if ((code & otherCode) != 0 || cuts == mostCuts) return false;
    // Each cut starts from the original end, so that rounding does not add up. In a window from 0
    // in x and y, (-4, -1) towards (2, 1) is first cut to (-1, 0), then afresh at x = 0 to (0,
    // 0.33).
    end = whole;
    WINCUT(end, other, code);
    code = WINOUT(end);
  }
  return true;
}

}  // namespace

// Returns 0 for an unchanged piece, 1 if the first end was moved, 2 for the second, 3 for both and
// 4 if nothing is visible. After 4 the projected ends may already have been changed.
int CLPSEG() {
  constexpr int outside = 4;
  PrimitiveState& primitive = KRNSTA.primitive;
  BehindViewer behind = BehindViewer::none;
  if (KRNSTA.view.dimensions != 2) behind = bringBeforeViewer();
  if (behind == BehindViewer::outside) return outside;

  HomogeneousPoint &first = primitive.projectedLast, &second = primitive.projected;
  // The second end is cut along the original line, not towards the first end that has been moved
  // by then.
  const HomogeneousPoint wholeFirst = first;
  const int firstCode = WINOUT(first), secondCode = WINOUT(second);
  const bool firstMoved = firstCode != 0 || behind == BehindViewer::first;
  const bool secondMoved = secondCode != 0 || behind == BehindViewer::second;
  if (!cutEnd(first, second, secondCode)) return outside;
  // The first end is inside by now, so there is no boundary that both could lie beyond.
  if (!cutEnd(second, wholeFirst, 0)) return outside;
  return (firstMoved ? 1 : 0) + (secondMoved ? 2 : 0);
}

void WINDW(const std::array<float, 4>& BOUNDS) {
  if (ENTCHK(windw, EntryState::any)) WINBDY(BOUNDS);
}

void VPORT(const std::array<float, 4>& BOUNDS) {
  if (ENTCHK(vport, EntryState::noPicture)) VPTBDY(BOUNDS);
}

void CLICTL(int ON) {
  if (ENTCHK(clictl, EntryState::any)) KRNSTA.view.clipping = checkedArgument(1, ON, 0, 1) == 1;
}

void IDEN() {
  if (!ENTCHK(iden, EntryState::any)) return;
  KRNSTA.view.matrix = identityMatrix;
  KRNSTA.view.matrixActive = false;
}

void BGNTRN() {
  constexpr int tooDeep = 162;
  constexpr std::size_t deepest = 10;
  if (!ENTCHK(bgntrn, EntryState::any)) return;
  ViewState& view = KRNSTA.view;
  // Ten levels can be saved. This error and that of ENDTRN share a number and differ in the value,
  // 10 here and 0 there.
  if (view.saved.size() == deepest) return ERRREC(tooDeep, deepest);
  view.saved.push_back({view.matrix, view.matrixActive, view.compositionOrder});
}

void ENDTRN() {
  constexpr int unmatched = 162;
  if (!ENTCHK(endtrn, EntryState::any)) return;
  ViewState& view = KRNSTA.view;
  if (view.saved.empty()) return ERRREC(unmatched, 0);
  // The inverse is not saved with the matrix, so WINUSR has to be called with 1 afterwards.
  view.matrix = view.saved.back().matrix;
  view.matrixActive = view.saved.back().active;
  view.compositionOrder = view.saved.back().compositionOrder;
  view.saved.pop_back();
}

void NDCWIN(float NX, float NY, float NZ, float& WX, float& WY, float& WZ) {
  if (!ENTCHK(ndcwin, EntryState::any)) return;
  const ViewState& view = KRNSTA.view;
  const auto convert = [&](std::size_t axis, float n) {
    const float size = view.viewport[2 * axis], centre = view.viewport[2 * axis + 1];
    // The reverse of WINNDC: with a viewport of 0.5 around 0.25 and a window from 0 to 10, 0.5
    // gives 0.5 * 10 / 0.5 = 10.
    return (n - (centre - size / 2)) * view.window[2 * axis] / size + view.bounds[2 * axis];
  };
  WX = convert(0, NX);
  WY = convert(1, NY);
  WZ = convert(2, NZ);
}

void DATWIN(std::array<float, 6>& BOUNDS) {
  if (ENTCHK(datwin, EntryState::any)) BOUNDS = KRNSTA.view.bounds;
}

}  // namespace quandel
