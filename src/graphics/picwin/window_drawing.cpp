/*
 * Frames the picture of a window and draws boxes and measured texts in it. A WindowPicture selects
 * and clears its window, sets the units and the usual letters and begins the picture; its
 * destructor ends the picture and selects the picture window again. In between, an EntryLines
 * built from that surface hands out lines from the top down, with top_ as the position that its
 * methods share. The letter size must be set before it is built, because the line height depends
 * on it. Entry texts are cut to the measured room before they are written.
 */
#include "graphics/picwin/window_drawing.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "foundation/text/text_editing.h"
#include "foundation/text/text_fields.h"
#include "graphics/plov.h"

namespace quandel {

namespace {

// Goes round from the lower left by way of the upper right, so that the left and top edges get the
// first colour, the right and bottom edges the second. The second pair goes on from where the
// first one ended.
void drawCorner(const DrawnBox& box, int upperLeft, int lowerRight) {
  SETCOL(upperLeft);
  LINE(box.left, box.bottom, 0);
  LINE(box.left, box.top, 1);
  LINE(box.right, box.top, 1);
  SETCOL(lowerRight);
  LINE(box.right, box.bottom, 1);
  LINE(box.left, box.bottom, 1);
}

// Letters as tall as they are wide apart.
constexpr float letterPart = 0.7F;

float letterHeight() { return KRNSTA.character.height * letterPart; }

}  // namespace

void drawOutline(const DrawnBox& box, Relief relief) {
  const bool isRaised = relief == Relief::raised;
  drawCorner(box, isRaised ? lightEdgeColour : darkEdgeColour,
             isRaised ? darkEdgeColour : lightEdgeColour);
}

void drawFilled(const DrawnBox& box, Relief relief) {
  SETCOL(faceColour);
  POLY(std::array{box.left, box.right, box.right, box.left},
       std::array{box.bottom, box.bottom, box.top, box.top}, 1);
  drawOutline(box, relief);
}

// While the command window is closed, every kind is picture 1. Otherwise kind 6, for example, is
// numbers[5], picture 8, and kind 0 or 10 takes a new number at each call.
int PICNUM(int KIND) {
  constexpr std::array numbers = {3, 2, 5, 6, 7, 8, 9, 10, 11};
  if (!CMDWINSTATE.active) return 1;
  if (KIND >= 1 && KIND <= std::ssize(numbers)) return numbers[KIND - 1];
  return PICLAYER.nextPicture++;
}

// ---- The picture of a window ----

SurfaceData WindowPicture::prepare(int window, int picture, Kept kept) {
  if (kept == Kept::yes) SELBUF(PICLAYER.windowBuffer);
  SELDWI(window);
  CLRDWI(window);
  const SurfaceData surface = DSPDAT();
  WINDW({0, surface.width, 0, surface.height});
  VPORT({0, surface.width, 0, surface.height});
  RETAIN(kept == Kept::yes ? 1 : 0);
  BGNPIC(picture);
  IDEN();
  SOFCHA(0);
  SETCSZ(usualLetters);
  SETCOL(textColour);
  return surface;
}

// The surface is declared first, so prepare runs before picture_ and kept_ have their values. It
// must work from its parameters, not from the members.
WindowPicture::WindowPicture(int window, int picture, Kept kept)
    : surface(prepare(window, picture, kept)), picture_(picture), kept_(kept) {}

WindowPicture::~WindowPicture() {
  constexpr int aboveOthers = 10;
  ENDPIC();
  if (kept_ == Kept::yes) {
    RETAIN(0);
    LPSPIC(picture_, 1);
    PRIPIC(picture_, aboveOthers);
    SELBUF(PICLAYER.pictureBuffer);
  }
  SELDWI(pictureWindow);
}

// ---- Texts ----

void SETCSZ(float SIZE) {
  std::array<float, 4> device{};
  DEVINF(device);
  const DisplaySlot* display = DSPTAB.lastSlot();
  const float width = 0.001F * SIZE / device[3] * (display ? display->characterRatio : 1);
  CSIZEL(letterPart, letterPart);
  CSIZES(width, width / letterPart);
}

float widthOf(std::string_view text) {
  if (text.empty()) return 0;
  float width = 0;
  int lines = 0;
  DATCXC(shownText(text), width, lines);
  return width;
}

// Halves the range between a length that has room and one that has not. With 10 letters and room
// for 4 after the dots it tries 5, 2, 3 and 4, then returns the dots and the last 4. The dots are
// returned even when no letter fits beside them.
std::string fittingEnd(std::string_view text, float width) {
  constexpr std::string_view more = "...";
  if (widthOf(text) <= width) return std::string(text);
  // The longest end that fits: between these two lengths.
  std::size_t fits = 0, tooLong = text.size();
  while (tooLong - fits > 1) {
    const std::size_t length = (fits + tooLong) / 2;
    const bool hasRoom =
        widthOf(std::string(more).append(text.substr(text.size() - length))) <= width;
    (hasRoom ? fits : tooLong) = length;
  }
  return std::string(more).append(text.substr(text.size() - fits));
}

// Each round shortens the full words anew, one letter less than before, and measures the label in
// its final form. When nothing fits, the label of the last round, at most one letter, is returned
// although it is too wide.
std::string fittingLabel(std::string_view words, float width) {
  constexpr std::size_t mostLetters = 18;
  std::string label;
  for (std::size_t letters = std::min(words.size(), mostLetters); letters > 0; --letters) {
    label = words;
    TXSHRT(label, static_cast<int>(letters));
    label = trimmed(label).substr(0, letters);
    TXEDIT(label, "I");
    std::ranges::replace(label, '-', ' ');
    if (widthOf(label) <= width) break;
  }
  return label;
}

void writeAt(float x, float y, std::string_view text) {
  if (text.empty()) return;
  LINE(x, y, 0);
  CHARC(shownText(text));
}

// ---- Lines of entries ----

EntryLines::EntryLines(const SurfaceData& surface) : surface_(surface), top_(surface.height) {
  // In a window of height 1 a line is 1/35, about 0.029, high. Letters 0.02 high raise that to
  // 0.04, which leaves 25 lines.
  constexpr float mostLines = 35, leastInLetters = 2;
  lineHeight_ = std::max(surface.height / mostLines, leastInLetters * letterHeight());
}

int EntryLines::room() const {
  // Repeated subtraction from top_ can leave 2.999 lines where 3 are meant; without this the cast
  // would lose one.
  constexpr float rounding = 0.01F;
  return static_cast<int>(top_ / lineHeight_ + rounding);
}

void EntryLines::add(const Entry& entry) {
  draw(entry, top_, top_ - lineHeight_);
  top_ -= lineHeight_;
}

void EntryLines::addHeading(std::string_view text) {
  SETCOL(textColour);
  writeAt(5 * surface_.pixelWidth, top_ - 0.8F * lineHeight_, text);
  top_ -= lineHeight_;
}

void EntryLines::addSeparator() {
  const float margin = 5 * surface_.pixelWidth, pixel = surface_.pixelHeight;
  const auto rule = [&](int colour, float y) {
    SETCOL(colour);
    LINE(margin, y, 0);
    LINE(surface_.width - margin, y, 1);
  };
  rule(darkEdgeColour, top_ - 2 * pixel);
  rule(lightEdgeColour, top_ - 3 * pixel);
  top_ -= 5 * pixel;
}

// Leaves top_ as it is, so room() does not count this entry.
void EntryLines::addAtBottom(const Entry& entry) {
  const float bottom = surface_.pixelHeight;
  draw(entry, std::max(top_, lineHeight_ + bottom), bottom);
}

void EntryLines::draw(const Entry& entry, float top, float bottom) const {
  using enum Entry::Look;
  const float pixelX = surface_.pixelWidth, pixelY = surface_.pixelHeight;
  const float gap = lineHeight_ / 10;
  const DrawnBox box = {5 * pixelX, surface_.width - 5 * pixelX, bottom + gap, top - gap};
  // The name encloses the number, and both stay open until the text is written, so that box and
  // text belong to them.
  if (entry.name != 0) {
    BGNNAM(entry.name);
    BGNNAM(entry.number);
  }
  if (entry.look == standard) drawOutline(box.grownBy(2 * pixelX, pixelY), Relief::sunken);
  if (entry.look != bare) {
    drawFilled(box, entry.look == pressed ? Relief::sunken : Relief::raised);
  }
  const float width = box.right - box.left, inset = 0.01F * width + 2 * pixelX;
  SETCOL(entry.isDimmed ? highlightedTextColour : textColour);
  if (entry.look == standard) CSHEA(0.5F);
  const float room = width - 2 * inset;
  writeAt(box.left + inset, box.top - 0.85F * (box.top - box.bottom),
          entry.isValue ? fittingEnd(entry.text, room) : fittingLabel(entry.text, room));
  CSHEA(0);
  if (entry.name != 0) {
    ENDNAM();
    ENDNAM();
  }
}

}  // namespace quandel
