/*
 * Keeps the rotation, scaling and combined matrix of the views in PICLAYER.views, and turns
 * picture positions back into model points. A direction goes through SETVEW and AXONY into the
 * rotation, a cube's edge and centre go through SCLTRN into the scaling, and both paths end in
 * combineMatrices, which rebuilds the combined matrix and clears isDisplayed. The extents in
 * MODELVIEWS feed FITVEW, which calls SCLTRN for the views in ascending order. View 1 has to be
 * scaled first, because SCLTRN refuses the others while its size is not above 0.
 */
#include "graphics/picwin/views.h"

#include <algorithm>
#include <cmath>

#include "foundation/messages/message_library.h"
#include "graphics/kernel/transformations.h"

namespace quandel {

ModelViews MODELVIEWS;

namespace {

constexpr int directionIsZero = -2001;

// The matrices of the kernel lie column by column.
void setRow(TransformMatrix& matrix, std::size_t row, const SpaceVector<float>& values) {
  for (std::size_t column = 0; column < 3; ++column) matrix[column * 4 + row] = values[column];
}

// Views without a viewport of their own are as large as the first one.
const ViewportArea& areaOf(int view) { return VWPTAB.at(view <= ViewportTable::most ? view : 1); }

PictureView& viewNumbered(int number, std::string_view routine) {
  if (number < 1 || number > std::ssize(PICLAYER.views)) endWithMessage(wrongNumber, routine);
  return PICLAYER.views[number - 1];
}

// A model point is scaled about the chosen centre, then turned, then moved to the middle of the
// viewport; modelPoint undoes the steps in reverse, so both must change together.
void combineMatrices(PictureView& view, const ViewportArea& area) {
  TransformMatrix toMiddle = identityMatrix;
  toMiddle[12] = (area.left + area.right) / 2;
  toMiddle[13] = (area.bottom + area.top) / 2;
  const TransformMatrix& scaling = view.size > 0 ? view.scaling : identityMatrix;
  view.combined = MATPRD(toMiddle, MATPRD(view.direct, scaling));
  view.isDisplayed = false;
}

}  // namespace

void ModelBox::add(const SpaceVector<float>& point) {
  // One infinite or undefined coordinate drops the whole point; otherwise the box could become
  // infinite and FITVEW would give up.
  if (!std::ranges::all_of(point, [](float value) { return std::isfinite(value); })) return;
  for (std::size_t axis = 0; axis < 3; ++axis) {
    least[axis] = std::min(least[axis], point[axis]);
    most[axis] = std::max(most[axis], point[axis]);
  }
}

SpaceVector<float> ModelBox::corner(unsigned number) const {
  return {(number & 1) != 0 ? most[0] : least[0], (number & 2) != 0 ? most[1] : least[1],
          (number & 4) != 0 ? most[2] : least[2]};
}

bool AXONY(const SpaceVector<float>& DIRECTION, float TOLERANCE, int K, TransformMatrix& MATRIX) {
  const float distance = length(DIRECTION);
  // Written as a negated comparison so that an undefined length fails too. MATRIX is still
  // untouched here, which lets SETVEW pass the matrix of the view itself.
  if (!(distance > TOLERANCE) || !std::isfinite(distance)) {
    PICMSG(directionIsZero, asFault);
    return false;
  }
  if (K == 0 || K < -3 || K > 3) endWithMessage(wrongNumber, "AXONY");
  const float sign = K > 0 ? 1.0F : -1.0F;
  const auto axis = static_cast<std::size_t>(std::abs(K)) - 1;
  SpaceVector<float> up{}, besides{};
  up[axis] = sign;
  besides[(axis + 2) % 3] = sign;  // z, x and y for the axes x, y and z

  const SpaceVector<float> towardsEye = DIRECTION * (1 / distance);
  SpaceVector<float> right = cross(up, towardsEye);
  // The length is the sine of the angle between up and the direction. Looking along the up axis
  // leaves no sideways direction, so a fixed one is taken: for (0, 0, 1) and K 3, right is y and
  // above is -x.
  right = length(right) <= TOLERANCE ? besides : unit(right);
  MATRIX = identityMatrix;
  setRow(MATRIX, 0, right);
  setRow(MATRIX, 1, cross(towardsEye, right));
  setRow(MATRIX, 2, towardsEye);
  return true;
}

void DEFVEW(SpaceVector<float>& DIRECTION) { DIRECTION = MODELVIEWS.defaultDirection; }

void SETVEW(int VIEW, const SpaceVector<float>& DIRECTION, int MODE) {
  PictureView& view = viewNumbered(VIEW, "SETVEW");
  if (!AXONY(DIRECTION, PICLAYER.tolerance, MODE, view.direct)) return;
  view.direction = DIRECTION;
  view.mode = MODE;
  combineMatrices(view, areaOf(VIEW));
}

void turnView(int view, const TransformMatrix& rotation) {
  PictureView& turned = viewNumbered(view, "VIEWS");
  turned.direct = rotation;
  // The third row of a rotation points to the eye, as AXONY lays it out.
  turned.direction = {rotation[2], rotation[6], rotation[10]};
  combineMatrices(turned, areaOf(view));
}

void NITVEW(std::span<const int> MODES) {
  for (int view = 1; view <= std::ssize(MODES); ++view) {
    const SpaceVector<float> direction = viewNumbered(view, "NITVEW").direction;
    SETVEW(view, direction, MODES[view - 1]);
    if (view == 1) MODELVIEWS.defaultDirection = direction;
  }
}

void FITVEW() {
  const ModelBox& box = MODELVIEWS.extents;
  if (!box.isKnown()) return;
  constexpr float margin = 1.1F;
  // The diagonal fits from whatever direction the box is seen: 3 x 4 x 12 has 13, which gives a
  // cube of 14.3. A single point has no size and changes nothing.
  const float size = margin * length(box.most - box.least);
  if (!(size > 0) || !std::isfinite(size)) return;
  const SpaceVector<float> centre = box.least + (box.most - box.least) * 0.5F;
  for (int viewport = 1; viewport <= ViewportTable::most && viewOf(viewport); ++viewport) {
    SCLTRN(size, centre, viewport);
    // Set after the call, since SCLTRN clears all these flags for view 1.
    MODELVIEWS.isZoomed[viewport] = true;
  }
}

void SCLTRN(float SIZE, const SpaceVector<float>& CENTRE, int VIEW) {
  PictureView& view = viewNumbered(VIEW, "SCLTRN");
  if (VIEW == 1) {
    MODELVIEWS.isZoomed = {};
  } else if (!(PICLAYER.views.front().size > 0)) {
    endWithMessage(divisionByZero, "SCLTRN");
  }
  const ViewportArea& area = areaOf(VIEW);
  view.size = SIZE;
  CMPSCL(std::min(area.right - area.left, area.top - area.bottom), VIEW);
  view.scaling = identityMatrix;
  for (std::size_t axis = 0; axis < 3; ++axis) {
    view.scaling[axis * 5] = view.scale;
    // Sends CENTRE to the origin, about which the rotation then turns.
    view.scaling[12 + axis] = -view.scale * CENTRE[axis];
  }
  combineMatrices(view, area);
}

void MODEXT(float& XMAX, float& YMAX, float& ZMAX, float& XMIN, float& YMIN, float& ZMIN) {
  const ModelBox& box = MODELVIEWS.extents;
  const SpaceVector<float> most = box.isKnown() ? box.most : SpaceVector<float>{};
  const SpaceVector<float> least = box.isKnown() ? box.least : SpaceVector<float>{};
  XMAX = most[0];
  YMAX = most[1];
  ZMAX = most[2];
  XMIN = least[0];
  YMIN = least[1];
  ZMIN = least[2];
}

// Edges belong to the viewport; where shown viewports touch or overlap, the lowest number wins.
int viewportAt(PicturePosition position) {
  for (int viewport = 1; viewport <= ViewportTable::most; ++viewport) {
    const ViewportArea& area = VWPTAB.at(viewport);
    if (VWPTAB.isShown[viewport] && position.x >= area.left && position.x <= area.right &&
        position.y >= area.bottom && position.y <= area.top) {
      return viewport;
    }
  }
  return 0;
}

int commonViewport(std::span<const PicturePosition> positions) {
  int common = 0;
  for (const PicturePosition& position : positions) {
    const int viewport = viewportAt(position);
    if (viewport == 0) return outsideViewports;
    if (common == 0) common = viewport;
    // The loop goes on after a mismatch, so that a later position outside still answers
    // outsideViewports. No positions at all give 0.
    if (viewport != common) common = differentViewports;
  }
  return common;
}

PictureView* viewOf(int viewport) {
  return viewport >= 1 && viewport <= std::ssize(PICLAYER.views) ? &PICLAYER.views[viewport - 1]
                                                                 : nullptr;
}

SpaceVector<double> modelPoint(int viewport, PicturePosition position) {
  const PictureView& view = viewNumbered(viewport, "VIEWS");
  const ViewportArea& area = areaOf(viewport);
  const double x = position.x - (static_cast<double>(area.left) + area.right) / 2;
  const double y = position.y - (static_cast<double>(area.bottom) + area.top) / 2;
  SpaceVector<double> point{};
  for (std::size_t axis = 0; axis < 3; ++axis) {
    // Turned back, then moved and scaled back.
    const double turned = x * view.direct[axis * 4] + y * view.direct[axis * 4 + 1];
    point[axis] =
        view.size > 0 ? (turned - view.scaling[12 + axis]) / view.scaling[axis * 5] : turned;
  }
  return point;
}

}  // namespace quandel
