/*
 * Draws model points through the view of a viewport and keeps, in model coordinates, a box around
 * each recorded segment. Between beginSegment and endSegment the points drawn widen the current
 * box, which is then filed under its key. segmentOnScreen projects the filed box through the views
 * as they are when it is called, so the boxes stay valid when a view changes.
 */
#include "graphics/picwin/segment_boxes.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "graphics/kernel/transformations.h"
#include "graphics/plov.h"

namespace quandel {

SegmentBoxes SEGMENTBOXES;

namespace {

SpaceVector<float> projected(const PictureView& view, const SpaceVector<float>& point) {
  const HomogeneousPoint seen = VECMAT({point[0], point[1], point[2], 1}, view.combined);
  return {seen.x, seen.y, seen.z};
}

}  // namespace

void clearSegments() {
  SEGMENTBOXES.boxes.clear();
  // A later endSegment then files nothing.
  SEGMENTBOXES.isRecording = false;
}

void beginSegment(int key1, int key2) {
  // The segment still open is filed before the key changes. If it has the same key, the next step
  // removes it again.
  endSegment();
  deleteSegment(key1, key2);
  SEGMENTBOXES.key = {key1, key2};
  SEGMENTBOXES.current = {};
  SEGMENTBOXES.isRecording = true;
}

void endSegment() {
  // A second call does nothing. A segment without points is not filed either, so a box that is
  // found has known limits.
  if (!std::exchange(SEGMENTBOXES.isRecording, false)) return;
  if (SEGMENTBOXES.current.isKnown()) SEGMENTBOXES.boxes[SEGMENTBOXES.key] = SEGMENTBOXES.current;
}

void addToSegment(const SpaceVector<float>& point) {
  if (SEGMENTBOXES.isRecording) SEGMENTBOXES.current.add(point);
}

void addSegmentBox(int key1, int key2) {
  const auto found = SEGMENTBOXES.boxes.find({key1, key2});
  if (found == SEGMENTBOXES.boxes.end()) return;
  // Two opposite corners are enough to widen a box by another whose sides run along the same axes.
  addToSegment(found->second.least);
  addToSegment(found->second.most);
}

void deleteSegment(int key1, int key2) { SEGMENTBOXES.boxes.erase({key1, key2}); }

std::optional<ViewportArea> segmentOnScreen(int key1, int key2) {
  const auto found = SEGMENTBOXES.boxes.find({key1, key2});
  if (found == SEGMENTBOXES.boxes.end()) return {};
  const ModelBox& box = found->second;
  MODELVIEWS.extents.add(box.least);
  MODELVIEWS.extents.add(box.most);
  ModelBox seen;
  for (int viewport = 1; viewport <= ViewportTable::most; ++viewport) {
    const PictureView* view = viewOf(viewport);
    if (!view || !VWPTAB.isShown[viewport]) continue;
    // In a turned view any of the eight corners may be outermost, so least and most alone would
    // not do.
    for (unsigned corner = 0; corner < 8; ++corner) seen.add(projected(*view, box.corner(corner)));
  }
  if (!seen.isKnown()) return {};
  return ViewportArea{seen.least[0], seen.most[0], seen.least[1], seen.most[1]};
}

void drawModelPoint(float x, float y, float z, int mode) {
  const PictureView* view = viewOf(SEGMENTBOXES.viewport);
  if (!view) return;
  const SpaceVector<float> point = {x, y, z};
  MODELVIEWS.extents.add(point);
  addToSegment(point);

  // The point is remembered uncut, so the next line keeps its true direction even if this one ends
  // at the edge.
  SpaceVector<float> to = projected(*view, point), from = std::exchange(SEGMENTBOXES.last, to);
  if (mode != 0 && SEGMENTBOXES.clips) {
    const SpaceVector<float> start = from;
    if (!clipLine(from, to, VWPTAB.at(SEGMENTBOXES.viewport))) return;
    // The line enters at the edge, so the pen is first moved there without drawing.
    if (from != start) LINE3(from[0], from[1], from[2], 0);
  }
  LINE3(to[0], to[1], to[2], mode);
}

// On x from -1 to 3 with an area from 0 to 1, the visible piece runs from part 0.25 to 0.5 of the
// way. The ends become 0 and 1, and depth is cut in proportion. When the answer is false, both
// ends stay as they were.
bool clipLine(SpaceVector<float>& from, SpaceVector<float>& to, const ViewportArea& area) {
  const SpaceVector<float> start = from, way = to - from;
  float first = 0, last = 1;  // the visible piece, in parts of the way
  const auto cut = [&](std::size_t axis, float lower, float upper) {
    // A line along the edge has no way across it to divide by; it lies wholly within the limits or
    // wholly outside.
    if (way[axis] == 0) return start[axis] >= lower && start[axis] <= upper;
    const float a = (lower - start[axis]) / way[axis], b = (upper - start[axis]) / way[axis];
    first = std::max(first, std::min(a, b));
    last = std::min(last, std::max(a, b));
    return first <= last;
  };
  if (!cut(0, area.left, area.right) || !cut(1, area.bottom, area.top)) return false;
  if (last < 1) to = start + way * last;
  if (first > 0) from = start + way * first;
  return true;
}

}  // namespace quandel
