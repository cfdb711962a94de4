// How far the drawing reaches, as wide as its lines and as deep as its letters: the bounding box by
// which other programs place and cut it.
#include <algorithm>
#include <cmath>
#include <string_view>

#include "graphics/drivers/postscript/postscript_state.h"

namespace quandel::postscript {
namespace {

float halfWidth() { return PSSTATE.current.lineWidth / 2; }

void coverAround(DevicePoint point, float distance) {
  PSSTATE.box.take({point.x - distance, point.y - distance});
  PSSTATE.box.take({point.x + distance, point.y + distance});
}

// A pointed corner reaches out beyond the width of its lines.
void coverCorner(DevicePoint corner, DevicePoint before, DevicePoint after) {
  enum Join { pointed, round };
  if (PSSTATE.lineJoin == round) return coverAround(corner, halfWidth());
  if (PSSTATE.lineJoin != pointed) return;
  const DevicePoint outwards = {before.x - after.x, before.y - after.y};
  const float size = std::hypot(outwards.x, outwards.y);
  // The sine of half the angle between the lines.
  const float sine = std::sqrt((1 + before.x * after.x + before.y * after.y) / 2);
  if (!(size > 0) || !(sine * PSSTATE.miterLimit >= 1)) return;
  const float reach = halfWidth() / sine / size;
  PSSTATE.box.take({corner.x + outwards.x * reach, corner.y + outwards.y * reach});
}

}  // namespace

void coverLine(DevicePoint from, DevicePoint to, bool goesOn) {
  const float half = halfWidth();
  if (PSSTATE.current.lineType == lineTypes::dots) return coverAround(to, half);
  const float length = std::hypot(to.x - from.x, to.y - from.y);
  const DevicePoint along = length > 0
                                ? DevicePoint{(to.x - from.x) / length, (to.y - from.y) / length}
                                : DevicePoint{1, 0};
  // A line shorter than it is wide is drawn as a square, with caps where lines have them.
  const float beyond = (PSSTATE.lineCap != 0 ? half : 0) + std::max(half - length / 2, 0.0F);
  for (const float side : {-half, half}) {
    const DevicePoint edge = {-along.y * side, along.x * side};
    PSSTATE.box.take({from.x - along.x * beyond + edge.x, from.y - along.y * beyond + edge.y});
    PSSTATE.box.take({to.x + along.x * beyond + edge.x, to.y + along.y * beyond + edge.y});
  }
  if (goesOn) coverCorner(from, PSSTATE.direction, along);
  PSSTATE.direction = along;
}

// Anticlockwise from one angle to the other, in degrees.
void coverArc(DevicePoint centre, float radius, float from, float to) {
  constexpr float degree = 0.0174533F;
  const float half = halfWidth(), beyond = PSSTATE.lineCap != 0 ? half : 0;
  if (to < from) to += 360;
  const auto cover = [&](float angle, float distance, float around) {
    coverAround({centre.x + std::cos(angle * degree) * distance,
                 centre.y + std::sin(angle * degree) * distance},
                around);
  };
  for (const float end : {from, to}) {
    cover(end, radius - half, beyond);
    cover(end, radius + half, beyond);
  }
  for (float quarter = 0; quarter <= 720; quarter += 90) {
    if (quarter >= from && quarter <= to) cover(quarter, radius + half, 0);
  }
}

void coverMarker(int marker) {
  // Half of it is its size, and a little more for the lines; the dot is half as large.
  coverAround(PSSTATE.pen, PSSTATE.markerSize * (marker == 0 ? 0.5F : 1.12F));
}

DevicePoint coverText(std::string_view letters, const TextExtent& text) {
  constexpr float degree = 0.0174533F;
  constexpr std::string_view belowTheLine = "$(),/;@Q[\\]_gjpqy{|}", highOnes = "$()/@[\\]{|}";
  constexpr unsigned char firstAccented = 192;
  float width = 0, deepest = -0.04F, highest = 0.8F;
  for (const char letter : letters) {
    const auto code = static_cast<unsigned char>(letter);
    width +=
        (text.widths ? widthOfLetter(*text.widths, code) : text.fixedWidth) * text.letterWidth +
        text.spacing;
    if (belowTheLine.find(letter) != belowTheLine.npos || code >= firstAccented) deepest = -0.3F;
    if (highOnes.find(letter) != highOnes.npos) highest = std::max(highest, 0.86F);
    if (code >= firstAccented) highest = 1;
  }
  const float beyond = text.overhang * text.letterWidth;
  // The last letter goes on where the text ends.
  const float end = width + std::max(-text.spacing, 0.0F) + beyond;
  const float sine = std::sin(text.angle * degree), cosine = std::cos(text.angle * degree);
  const auto placeOf = [&](float along, float up) {
    const float x = along - text.alignment * width + text.slant * up;
    return DevicePoint{text.start.x + cosine * x - sine * up,
                       text.start.y + sine * x + cosine * up};
  };
  for (const float along : {-beyond, end}) {
    PSSTATE.box.take(placeOf(along, deepest * text.letterHeight));
    PSSTATE.box.take(placeOf(along, highest * text.letterHeight));
  }
  return placeOf(width, 0);
}

}  // namespace quandel::postscript
