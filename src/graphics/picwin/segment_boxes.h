// segment_boxes.h: draws points of the model as the current viewport shows them, and keeps the box
// around each segment of the model that is drawn.
//
//   beginSegment(1, 17);          // a key of two numbers
//   drawModelPoint(0, 0, 0, 0);   // within a picture; line mode 0 moves
//   drawModelPoint(5, 0, 0, 1);
//   endSegment();
//   if (const auto place = segmentOnScreen(1, 17)) ...
#pragma once
#include <array>
#include <map>
#include <optional>

#include "graphics/picwin/views.h"

namespace quandel {

using SegmentKey = std::array<int, 2>;

struct SegmentBoxes {
  std::map<SegmentKey, ModelBox> boxes;
  bool isRecording = false;
  SegmentKey key{};  // of the segment that is recorded
  ModelBox current;
  int viewport = 1;           // that drawModelPoint draws in
  bool clips = true;          // its lines end at the edge of the viewport
  SpaceVector<float> last{};  // the last point drawn, as projected
};
extern SegmentBoxes SEGMENTBOXES;

void clearSegments();                   // forgets all boxes
void beginSegment(int key1, int key2);  // in place of the one with this key
void endSegment();
void addToSegment(const SpaceVector<float>& point);  // while one is recorded
void addSegmentBox(int key1, int key2);  // adds the box of another segment to the recorded one
void deleteSegment(int key1, int key2);
// The rectangle around the segment's box in all viewports shown; none when there is no such box.
// The box counts as drawn from then on.
std::optional<ViewportArea> segmentOnScreen(int key1, int key2);

void drawModelPoint(float x, float y, float z, int mode);
// Cuts a line off at the edges of an area. False: all of it lies outside.
bool clipLine(SpaceVector<float>& from, SpaceVector<float>& to, const ViewportArea& area);

}  // namespace quandel
