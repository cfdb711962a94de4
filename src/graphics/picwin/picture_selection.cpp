/*
 * Turns a click in the picture window into the lines that answer a question. pickedLines chooses
 * by readOut: one part under the pointer, the parts in a marked shape, the coordinates of its
 * corners, or a distance. Hits on parts pass through selectable, which keeps those that have a
 * text and an item of MENUCOLUMN that may be picked. The highlighted picture and hasTold carry
 * over from one click to the next, so that repeated clicks at one place go through the parts lying
 * there.
 */
#include "graphics/picwin/picture_selection.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "foundation/messages/message_library.h"
#include "foundation/system/named_entries.h"
#include "graphics/picwin/menu_column.h"
#include "graphics/picwin/position_readout.h"
#include "graphics/picwin/window_drawing.h"
#include "graphics/plov.h"

namespace quandel {

PictureSelection PICTURESELECTION;

namespace {

struct PickedPart {
  int picture = 0, item = 0;  // of the menu column
  std::string text;
};

// The second number of a hit is the item of the menu column, so a part returned here has an item
// that exists; pickedPart relies on this. The order of the hits is kept.
std::vector<PickedPart> selectable(const std::vector<PictureHit>& hits) {
  std::vector<PickedPart> parts;
  for (const PictureHit& hit : hits) {
    const SelectionItem* item = MENUCOLUMN.item(hit[1]);
    if (!item || !(item->isChosen() || PICTURESELECTION.selectsAll)) continue;
    PickedPart part = {hit[0], hit[1], ITMTXT(hit)};
    if (!part.text.empty()) parts.push_back(std::move(part));
  }
  return parts;
}

std::vector<PickedPart> partsAtPointer() {
  if (MENUCOLUMN.items.empty()) return {};
  constexpr float threeMillimetres = 0.003F;
  // Selected first, as DSPDAT describes the current window: the reach of the pointer is 3
  // millimetres in its units, 0.012 for a unit of 0.25 metres.
  SELDWI(pictureWindow);
  return selectable(hitsAtPointer(pictureWindow, threeMillimetres / DSPDAT().unitSize));
}

void removeHighlight() {
  if (PICLAYER.items.highlighted != 0) RDRDWI(pictureWindow);
  PICLAYER.items.highlighted = 0;
}

// Draws in the picture window until the next redrawing.
template <typename Draw>
void drawOver(Draw draw) {
  SELDWI(pictureWindow);
  const SurfaceData surface = DSPDAT();
  // Window and viewport both cover the surface, so positions of the pointer can be drawn as they
  // are.
  WINDW({0, surface.width, 0, surface.height});
  VPORT({0, surface.width, 0, surface.height});
  BGNPIC(PICNUM(labelKind));
  IDEN();
  draw();
  ENDPIC();
}

std::vector<std::string> pickedPart(const UserAction& click) {
  const std::vector<PickedPart> parts = partsAtPointer();
  if (parts.empty()) return {};
  // Another click at the same place takes what lies below, but first what the user was told.
  const bool isLeft = click.value == UserAction::left;
  // Set by a click with another button and cleared by a left one, which then stays at the
  // highlighted part. A click that finds nothing leaves it alone.
  const bool takesTold = std::exchange(PICTURESELECTION.hasTold, !isLeft) && isLeft;
  // With A and B under the pointer and A highlighted, a click takes B and the next one A again, as
  // the end leads back to the front. A highlight elsewhere leads to the front, too.
  auto last = std::ranges::find(parts, PICLAYER.items.highlighted, &PickedPart::picture);
  if (last != parts.end() && !takesTold) ++last;
  const PickedPart& part = last == parts.end() ? parts.front() : *last;
  SelectionItem& item = *MENUCOLUMN.item(part.item);
  if (isLeft && PICTURESELECTION.selectsAll) {
    std::string text = part.text;
    int mode = click.withShift ? 2 : 1;
    CallEntryS2I(GetEntryPtr("PICT-PRINT"), text, item.data, mode);
    return {};
  }
  // The order matters: the redrawing would wipe off the label, and the reset to 0 would forget the
  // new highlight.
  removeHighlight();
  PICHGH(part.picture);
  if (isLeft) return {part.text};
  drawOver([&] {
    constexpr float labelLetters = 3;
    constexpr std::size_t labelField = 20;
    SOFCHA(0);
    SETCSZ(labelLetters);
    SETCOL(item.colour);
    writeAt(click.at.x, click.at.y, std::string_view(part.text).substr(0, labelField));
  });
  return {};
}

// A box that was drawn, or the corners that are clicked with Shift held: the first click without it
// gives the last one. Empty: neither.
std::vector<PicturePosition> markedShape(const UserAction& first) {
  constexpr std::size_t fewest = 3, most = 20;
  const auto [x, y] = first.at;
  if (!first.withShift) {
    constexpr float pixels = 2;
    const auto [x0, y0] = first.pressedAt;
    SELDWI(pictureWindow);
    const SurfaceData surface = DSPDAT();
    // A drag of two pixels or less in both directions counts as a plain click, not as a box.
    const bool isBox = std::abs(x - x0) > pixels * surface.pixelWidth ||
                       std::abs(y - y0) > pixels * surface.pixelHeight;
    return isBox ? std::vector<PicturePosition>{{x0, y0}, {x, y0}, {x, y}, {x0, y}}
                 : std::vector<PicturePosition>{};
  }
  std::vector<PicturePosition> corners = {first.at};
  for (bool isLast = false; !isLast && corners.size() < most;) {
    const UserAction next = nextAction();
    if (next.kind != UserAction::click || next.window != pictureWindow) {
      if (next.kind == UserAction::other) continue;
      // An action that is no corner ends the shape and is put back rather than lost.
      USERACTIONS.returned.push_back(next);
      return {};
    }
    drawOver([&] {
      SETCOL(whiteColour);
      LINE(corners.back().x, corners.back().y, 0);
      LINE(next.at.x, next.at.y, 1);
    });
    corners.push_back(next.at);
    isLast = !next.withShift;
  }
  RDRDWI(pictureWindow);  // without the lines
  return corners.size() >= fewest ? corners : std::vector<PicturePosition>{};
}

std::vector<std::string> partsWithin(std::span<const PicturePosition> shape) {
  std::vector<std::string> lines;
  for (const PickedPart& part : selectable(hitsWithin(shape))) {
    const int key = PICKEY(part.picture, part.item);
    if (key == 0) continue;
    // A part that was selected before is not highlighted again but still gives its line.
    if (PICLAYER.items.selected.insert(key).second) PICHGH(part.picture);
    lines.push_back(part.text);
  }
  const std::string &begin = PICTURESELECTION.begin, &end = PICTURESELECTION.end;
  // Without parts the closing word is not given either. Otherwise ONLY and END around A and B give
  // the lines ONLY A, B and END.
  if (lines.empty()) return lines;
  if (!begin.empty()) lines.front().insert(0, begin + " ");
  if (!end.empty()) lines.push_back(end);
  return lines;
}

void reportReadOut(int status) {
  constexpr int isOutside = -1010, notInSame = -1005;
  // Other statuses pass without a message.
  if (status != outsideViewports && status != differentViewports) return;
  PICMSG(status == outsideViewports ? isOutside : notInSame, asFault);
}

}  // namespace

PointerEcho selectionEcho() {
  switch (PICTURESELECTION.readOut) {
    case PictureSelection::parts:
      return PointerEcho::none;
    case PictureSelection::distance:
      return PointerEcho::line;
    default:
      return PointerEcho::box;
  }
}

std::vector<std::string> pickedLines(const UserAction& click) {
  std::vector<std::string> lines;
  const PictureSelection::ReadOut readOut = PICTURESELECTION.readOut;
  if (readOut == PictureSelection::parts) return pickedPart(click);
  // The parts come before this check because other buttons tell a part's name there; shapes and
  // distances take the left button alone.
  if (click.value != UserAction::left) return lines;
  if (readOut == PictureSelection::distance) {
    reportReadOut(DISTXT({click.pressedAt, click.at}, lines));
    return lines;
  }
  const std::vector<PicturePosition> shape = markedShape(click);
  if (shape.empty()) return lines;
  if (readOut == PictureSelection::partsWithin) return partsWithin(shape);
  std::vector<float> x, y;
  for (const PicturePosition& corner : shape) {
    x.push_back(corner.x);
    y.push_back(corner.y);
  }
  reportReadOut(CRDTXT(x, y, lines));
  return lines;
}

std::string textsAtPointer() {
  std::string texts;
  for (const PickedPart& part : partsAtPointer()) texts += (texts.empty() ? "" : " ") + part.text;
  return texts;
}

}  // namespace quandel
