// Attributes and lines of the CGM driver.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>

#include "graphics/drivers/cgm/cgm_state.h"

namespace quandel::cgm {

// ---- Attributes ----

void CGATTR(Attribute<int>& ATTRIBUTE, int VALUE) {
  // Sent values are remembered so that an unchanged attribute writes nothing; forgetWhatWasSent
  // resets them for each picture.
  if (ATTRIBUTE.sent == VALUE) return;
  ATTRIBUTE.sent = VALUE;
  CGKEYW(5, ATTRIBUTE.id);
  CGINTW(VALUE);
  CGENDE();
}

void CGATTR(Attribute<float>& ATTRIBUTE, float VALUE, float TOLERANCE) {
  // Compared with the value last written, not last asked for, so small changes cannot add up
  // unseen: with a tolerance of 0.1 after 1.0, 1.06 is skipped and 1.12 is sent.
  if (std::abs(ATTRIBUTE.sent - VALUE) <= TOLERANCE) return;
  ATTRIBUTE.sent = VALUE;
  CGKEYW(5, ATTRIBUTE.id);
  CGREAL(VALUE);
  CGENDE();
}

void CGATTR(Attribute<FourReals>& ATTRIBUTE, const FourReals& VALUE, float TOLERANCE) {
  const auto isSame = [&](float a, float b) { return std::abs(a - b) <= TOLERANCE; };
  if (std::ranges::equal(ATTRIBUTE.sent, VALUE, isSame)) return;
  ATTRIBUTE.sent = VALUE;
  CGKEYW(5, ATTRIBUTE.id);
  for (const float real : VALUE) CGREAL(real);
  CGENDE();
}

void sendFillStyle(FillStyle style) {
  constexpr std::array<std::string_view, 4> words = {"HOLLOW", "SOLID", "PAT", "HATCH"};
  const int value = static_cast<int>(style);
  if (CGMSTA.sent.fillStyle.sent == value) return;
  CGMSTA.sent.fillStyle.sent = value;
  CGKEYW(5, CGMSTA.sent.fillStyle.id);
  // The style has to convert to 1 to 4, while the file counts from 0: 2 is sent as 1 or SOLID.
  putChoice(value - 1, words[value - 1]);
  CGENDE();
}

// ---- Lines ----

int lineTypeOf(int lineMode) {
  // Solid, dots at the points, dotted, dashed, dash-dot, dash-dot-dot.
  constexpr std::array<int, 7> lineTypes = {0, 1, 1, 3, 2, 4, 5};
  // A negative mode becomes a huge index here and so misses the table; modes from 7 on change
  // sign, 7 into -7.
  const auto mode = static_cast<std::size_t>(lineMode);
  return mode < lineTypes.size() ? lineTypes[mode] : -lineMode;
}

namespace {

void sendLineAttributes(int lineType) {
  SentAttributes& sent = CGMSTA.sent;
  const bool same = sent.lineType.sent == lineType && sent.lineColour.sent == CGMSTA.colour &&
                    std::abs(sent.lineWidth.sent - CGMSTA.lineWidth) <= 1e-5F;
  if (same) return;
  // The collected points belong to the old attributes and must be written before the new ones.
  CGPLIN();
  CGATTR(sent.lineColour, CGMSTA.colour);
  CGATTR(sent.lineWidth, CGMSTA.lineWidth);
  CGATTR(sent.lineType, lineType);
}

}  // namespace

void drawLineTo(DevicePoint point) {
  constexpr std::size_t longestLine = 128;
  CollectedPoints<DevicePoint>& line = CGMSTA.line;
  sendLineAttributes(lineTypeOf(CGMSTA.lineMode));
  if (CGMSTA.lineMode == lineTypes::dots) {
    CGPLIN();
    line.points = {point, point};
    return CGPLIN();
  }
  if (line.lineIsFull(longestLine)) CGPLIN();
  // Needs the pen still at the previous point, so that a line resumed after CGPLIN joins on.
  if (line.points.empty()) line.restart(CGMSTA.pen);
  line.points.push_back(point);
}

// Writes an element of its own, so it must not be called between CGKEYW and CGENDE.
void CGPLIN() {
  if (!CGMSTA.line.isLine()) return;
  CGKEYW(4, 1);
  putPoints(CGMSTA.line.points);
  CGENDE();
  CGMSTA.line.points.clear();
}

}  // namespace quandel::cgm
