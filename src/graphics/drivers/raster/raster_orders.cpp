/*
 * Turns the kernel's orders into calls of a raster picture, one order at a time, and leaves those
 * about pages and pictures to the driver. Positions are mapped to pixels, and the drawn ones
 * gather in a line that is handed over when the pen changes, the line is full or something else is
 * to be drawn. While an area is open the same positions go into its outlines instead, which are
 * filled when it ends. What draws by another way flushes the waiting line first, so that things
 * cover each other in the order in which they came. A pending start records whether the next
 * stroke joins the line and whether a text goes on behind another.
 */
#include "graphics/drivers/raster/raster_orders.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "graphics/drivers/contract/marker_strokes.h"
#include "graphics/drivers/contract/national_letters.h"
#include "graphics/drivers/contract/number_formats.h"
#include "graphics/drivers/contract/plotter_arc.h"
#include "graphics/drivers/contract/text_box.h"

namespace quandel {

namespace {

std::string inLanguage(std::string codes, int language) {
  for (char& code : codes) {
    code = static_cast<char>(nationalLetter(static_cast<unsigned char>(code), language));
  }
  return codes;
}

}  // namespace

Point RasterOrders::whole(DevicePoint point) { return {wholePart(point.x), wholePart(point.y)}; }

void RasterOrders::computeMapping() { mapping.compute(scale, scale, 0.5F, 0.5F); }

// Only pen attributes are reset here; font, language, alignment and letter proportions stay as
// they were ordered.
void RasterOrders::beginPicture() {
  if (!mapping.valid) computeMapping();
  now_.lineType = 1;
  now_.lineWidth = 0;
  now_.colour = usualColour;
}

void RasterOrders::flush() {
  if (!line_.isLine()) return;
  // Drawn with the pen that the line was begun with, not with the present attributes, so an
  // attribute order need not flush. The exchange leaves the line empty, and the next stroke begins
  // anew at the pen.
  picture.polyline(std::exchange(line_.points, {}), linePen_);
  pendingStart_ = newLine;
}

void RasterOrders::endArea() {
  if (fill_ == 0) return;
  picture.area(std::exchange(outlines_, {}), now_.colour, fill_ == 1);
  fill_ = 0;
  pendingStart_ = newLine;
}

// False tells the driver that the order is its own to handle; nothing has been changed then.
bool RasterOrders::perform(const OrderParts& parts) {
  switch (parts.kind) {
    case Order::textAlignment:
      alignment_ = ORDBLK.real(3);
      break;
    case Order::markerSize:
      takeMarkerSize();
      break;
    case Order::letterProportions:
      widthFactor_ = ORDBLK.real(3);
      now_.heightFactor = ORDBLK.real(4);
      break;
    case Order::flatViewport:
    case Order::viewport:
      mapping.takeViewport();
      break;
    case Order::flatWindow:
    case Order::window:
      mapping.takeWindow();
      if (!mapping.valid) computeMapping();
      break;
    case Order::text:
      drawText(orderText());
      break;
    case Order::marker:
      drawMarker(parts.argument);
      break;
    case Order::lineType:
      now_.lineType = heldBelow(parts.argument, 11, 1);
      break;
    case Order::lineWidth: {
      // An argument of 167 gives 51.75 / 25.5 = 2.03, thus width 3. Around 115 it is 1 or less and
      // kept as 0, the thinnest line, which the picture draws one pen unit wide.
      const int width = wholePart((static_cast<float>(parts.argument) - 115.25F) / 25.5F) + 1;
      now_.lineWidth = width > 1 ? width : 0;
      break;
    }
    case Order::arc:
    case Order::arcToo:
      drawArc(parts.argument == 1);
      break;
    case Order::area:
      startArea(parts.argument);
      break;
    case Order::language:
      language = std::clamp(parts.argument, 0, 11);
      break;
    case Order::font:
      now_.font = heldBelow(parts.argument, 16, 0);
      break;
    case Order::colour:
      // In the driver's own colour mode the ordered colour is dropped, so that a picture drawn
      // once more stays in the one colour chosen for it.
      if (colourMode == 0) now_.colour = heldBelow(ORDBLK[3], lastColour + 1, 1);
      break;
    case Order::colourTable:
      takeColours();
      break;
    case Order::pixelRow:
      drawPixels();
      break;
    case Order::fillMethod:
      patternBank_ = parts.argument / 4;
      break;
    case Order::lineWidthFactor: {
      // Tenths, at most 6: 35 gives 3 and 100 gives 6, while anything below 20 gives the thinnest
      // line.
      const int width = std::min(parts.argument / 10, 6);
      now_.lineWidth = width > 1 ? width : 0;
      break;
    }
    case Order::keepAttributes:
      saveOrRestore(parts.argument == 1);
      break;
    default:
      if (parts.orderClass != OrderClass::positions) return false;
      takePosition(parts.kind);
  }
  return true;
}

// ---- Positions and lines ----

void RasterOrders::takeMarkerSize() {
  constexpr float smallest = 0.5F, usual = 2.5F;
  const float millimetres = unitSize * 1000;
  float size = ORDBLK.real(3) * millimetres;
  // Written as a negation so that a size that is not a number also becomes the usual one.
  if (!(size >= smallest)) size = usual;
  // Half the size in pixels: 2.5 mm with 208 mm to a unit and 4913 pixels to a unit are 59 pixels,
  // thus 29.
  now_.markerHalf = millimetres > 0 ? wholePart(size / millimetres * scale) / 2 : 0;
}

DrawnAs RasterOrders::drawnAs() const {
  if (isCollectingArea()) return {.area = true};
  const RasterPen pen{now_.colour, now_.lineType, now_.lineWidth};
  return {.dots = now_.lineType == lineTypes::dots,
          .dashPeriod = static_cast<float>(picture.dashPeriod(pen))};
}

void RasterOrders::moveOrDraw(Order kind, DevicePoint point) {
  if (kind == Order::draw) return drawTo(point);
  // Behind each text the kernel moves to where it ends by its cells, not by its letters: that is no
  // other place, and the next text goes on behind them.
  const auto isPen = std::hypot(point.x - now_.pen.x, point.y - now_.pen.y) < 0.5F;
  // Returning here keeps afterText, and drawText() then starts at textEnd_.
  if (pendingStart_ == afterText && isPen) return;
  now_.pen = point;
  // Each move within an area opens another outline of it.
  if (isCollectingArea()) {
    outlines_.emplace_back();
  } else {
    pendingStart_ = newLine;
  }
}

void RasterOrders::takePosition(Order kind) {
  if (kind == Order::move || kind == Order::draw) {
    // The strokes come back through the last function, possibly changed to keep the coordinates
    // within reach, so moveOrDraw() and not this method moves the pen.
    return far_.pass(
        kind, mapping, reachOfSixDigits, now_.pen, now_.lineType > 2, [this] { return drawnAs(); },
        [this](Order part, DevicePoint point) { moveOrDraw(part, point); });
  }
  const DevicePoint point = heldToSixDigits(mapping.orderPoint());
  if (kind == Order::firstAuxiliary) second_ = point;
  if (kind == Order::secondAuxiliary) third_ = point;
}

void RasterOrders::drawTo(DevicePoint point) {
  if (isCollectingArea()) {
    if (outlines_.empty()) outlines_.emplace_back();
    outlines_.back().push_back(whole(point));
    now_.pen = point;
    return;
  }
  const RasterPen pen{now_.colour, now_.lineType, now_.lineWidth};
  // This flush must come before linePen_ changes, because flush() draws with linePen_. A line cut
  // here goes on without a gap, as the pen still stands on its last point and the new line starts
  // there.
  if (pen != linePen_ || line_.lineIsFull()) flush();
  linePen_ = pen;
  if (pendingStart_ != nothing || line_.points.empty()) {
    flush();
    line_.restart(whole(now_.pen));
  }
  line_.points.push_back(whole(point));
  now_.pen = point;
  pendingStart_ = nothing;
}

void RasterOrders::drawArc(bool clockwise) {
  if (isCollectingArea()) return;
  // The first point is the pen itself, so the loop begins with the second. The pen is then put on
  // the ordered end, whatever the last computed point was.
  const std::vector<DevicePoint> points = arcPoints(now_.pen, second_, third_, clockwise);
  for (std::size_t i = 1; i < points.size(); ++i) drawTo(points[i]);
  flush();
  now_.pen = second_;
  pendingStart_ = newLine;
}

// ---- Attributes ----

void RasterOrders::startArea(int argument) {
  // While an area is open, any area order closes it, whatever its argument.
  if (isCollectingArea()) return endArea();
  constexpr int off = 2, firstPattern = 128;
  if (argument == 0) return;
  flush();
  line_.points.clear();
  outlines_.clear();
  // With 26 or more colours there are 26 * 27 / 2 * 24 = 8424 patterns, with a highest index of 1
  // only 24.
  const int most = std::min(lastColour, 26), patterns = most * (most + 1) / 2 * 24;
  const int pattern = argument + firstPattern * patternBank_;
  // In the driver's own colour mode patterns become solid too, so that the area covers all that
  // was drawn before.
  if (argument == 1 || (colourMode > 0 && argument != off)) {
    fill_ = 1;
  } else if (argument >= firstPattern && pattern - firstPattern + 1 <= patterns) {
    fill_ = pattern;
  }
}

void RasterOrders::drawMarker(int marker) {
  flush();
  line_.points.clear();
  // Markers are always solid and thin, whatever the line type, and leave this pen behind; drawTo()
  // sets its own.
  linePen_ = {now_.colour, 1, 0};
  constexpr int plusAndCross = 8;
  const Point centre = whole(now_.pen);
  const int step = now_.markerHalf / 2;
  std::vector<Point> figure;
  // Coordinate 2 is the centre. With a half size of 29 the step is 14, so coordinate 4 lies 28
  // pixels away. A stroke that does not draw ends the figure before it, and the last figure is
  // drawn behind the loop.
  for (const MarkerStroke& stroke : markerStrokes(std::min(marker, plusAndCross))) {
    if (!stroke.draw && figure.size() > 1) picture.polyline(figure, linePen_);
    if (!stroke.draw) figure.clear();
    figure.push_back({centre.x + (stroke.x - 2) * step, centre.y + (stroke.y - 2) * step});
  }
  if (figure.size() > 1) picture.polyline(figure, linePen_);
  pendingStart_ = newLine;
}

void RasterOrders::saveOrRestore(bool saves) {
  if (saves) {
    saved_ = now_;
    // The language in use is a member outside now_, so it is copied by hand in both directions.
    saved_.language = language;
    return;
  }
  flush();
  now_ = saved_;
  language = saved_.language;
  // The pen has been put back as well, so the next line must not join the one before.
  pendingStart_ = newLine;
}

// ---- Texts ----

void RasterOrders::drawText(const std::string& codes) {
  flush();
  line_.points.clear();
  const TextBox box =
      textBoxOf(now_.pen, second_, third_, codes.size(), widthFactor_, now_.heightFactor);
  const DevicePoint pen = now_.pen;
  now_.pen = second_;
  // Read before the next line replaces it with the state that this text leaves.
  const bool continues = pendingStart_ == afterText;
  pendingStart_ = alignment_ == 0 ? afterText : newLine;
  if (!box.visible) {
    textEnd_ = second_;
    return;
  }
  // The last character has no space behind it.
  const float shown = box.length - box.cell * (1 - widthFactor_);
  const float part = alignment_ * shown / box.length;
  const DevicePoint start =
      continues && alignment_ == 0
          ? textEnd_
          : DevicePoint{pen.x + part * box.baseline.x, pen.y + part * box.baseline.y};
  constexpr float slanted = 0.1F;
  const RasterText how{whole(start),        now_.colour, now_.font, wholePart(box.letterHeight),
                       box.slant > slanted, alignment_,  box.angle};
  const std::string text = inLanguage(codes, language);
  // The alignment is applied twice on purpose of place and width: start is the aligned point of
  // the box, and the picture moves the text back from there by its measured width.
  picture.text(text, how);
  const auto width = static_cast<float>(picture.widthOf(text, how));
  // The end by the measured letters, along the baseline, while the pen stands at the end by cells.
  // The next unaligned text starts here if nothing comes between.
  textEnd_ = {start.x + width * box.baseline.x / box.length,
              start.y + width * box.baseline.y / box.length};
}

void RasterOrders::answerTextExtent() {
  const int count = -FUNBLK[1];
  if (count < 0 || !(scale > 0)) return;
  std::string codes;
  for (int i = 0; i < std::min<int>(count, OrderBlock::mostIntegers); ++i)
    codes += static_cast<char>(ORDBLK.integer(static_cast<std::size_t>(i) + 1));
  // Uses the members of the text orders as working space, so a text that follows needs its own
  // auxiliary positions. The vectors are read before the answer is written over them.
  second_ = {FUNBLK.real(2) * scale, FUNBLK.real(3) * scale};
  third_ = {FUNBLK.real(4) * scale, FUNBLK.real(5) * scale};
  const TextBox box = textBoxOf({}, second_, third_, codes.size(), widthFactor_, now_.heightFactor);
  const RasterText how{{}, 1, now_.font, wholePart(box.letterHeight), false, 0, 0};
  const int width = box.visible ? picture.widthOf(inLanguage(codes, language), how) : 0;
  FUNBLK.setReal(2, static_cast<float>(width) / scale);
  FUNBLK.setReal(3, 0);
}

// ---- Colours and pixels ----

void RasterOrders::takeColours() {
  const int first = ORDBLK[3];
  // A device of two colours keeps its own. A table that runs past the highest index is cut: from
  // 250 with a highest index of 255, six entries are taken.
  if (first < 0 || first > lastColour || lastColour < 2) return;
  // Indexes become colours only when the picture draws, so the waiting line has to be drawn before
  // the table changes.
  flush();
  std::vector<ColourTriple> triples;
  for (int i = 0; i < std::min(orderColourCount(), lastColour - first + 1); ++i)
    triples.push_back(orderColour(i));
  picture.setColours(first, triples);
}

void RasterOrders::drawPixels() {
  flush();
  const Point first{ORDBLK[3], ORDBLK[4]};
  const std::span<const std::int32_t> given = ORDBLK.from(5);
  if (given.empty()) return;
  std::vector<std::int32_t> indexes(given.begin(), given.end());
  for (std::int32_t& index : indexes)
    index = colourMode != 0 ? usualColour : heldBelow(index, lastColour + 1, 1);
  picture.pixelRow(first, indexes);
}

}  // namespace quandel
