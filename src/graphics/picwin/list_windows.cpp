/*
 * Two windows hold long lists of text, ten lines at a time, and turn a click into the line that
 * was hit or into scrolling. LSTWIN makes a window, still hidden, for a list that has lines;
 * openLists and hideLists then switch it between hidden and shown, so LSTWIN has to come first.
 * Drawing nests three names around a clickable part, and LSTPCK reads the last two back from the
 * hit. The state lives in LISTWINDOWS, and listNumbered brings it up to date with the screen
 * before it is used.
 */
#include "graphics/picwin/list_windows.h"

#include <algorithm>
#include <cmath>

#include "foundation/text/text_fields.h"
#include "graphics/drivers/screen/screen_state.h"
#include "graphics/picwin/window_drawing.h"
#include "graphics/plov.h"

namespace quandel {

ListWindows LISTWINDOWS;

namespace {

constexpr int linesShown = 10;

// A list with the numbers of its window and its picture.
struct NumberedList {
  ListWindow& list;
  int number, window, picture;
};

// The number has to be 1 or 2, since it indexes the array directly; callers pass a loop counter or
// a number they have checked. With 7 picture windows, list 2 gets window 9.
NumberedList listNumbered(int number) {
  constexpr int firstWindow = PictureWindowTable::most + 1;
  constexpr int pictureOfSecond = 12;  // behind those of the other windows
  ListWindow& list = LISTWINDOWS.lists[number - 1];
  const int window = firstWindow + number - 1;
  // With the screen its windows are gone, too.
  if (!WSSTAT.exists(window)) list.state = ListWindow::planned;
  return {list, number, window, number == 1 ? PICNUM(listKind) : pictureOfSecond};
}

int lineCount(const ListWindow& list) { return static_cast<int>(list.lines.size()); }

// The last start that is allowed leaves ten lines in view: 16 for 25 lines. With ten lines or
// fewer it is 1, so the bounds of clamp never cross.
void scrollTo(ListWindow& list, int line) {
  list.firstShown = std::clamp(line, 1, std::max(lineCount(list) - linesShown + 1, 1));
}

void makeWindow(const NumberedList& made) {
  constexpr int fieldWidth = 10, child = 2;
  const std::string title = padded(made.list.title, fieldWidth);
  DEVOPT(std::array{1, colourIndex(faceColour), 0, 100, 0, 160, 10, 0, 0, 0, 0, 0}, {},
         std::array<std::string_view, 2>{title, title});
  NITDWI(made.window, child, alternativesWindow);
  VISDWI(made.window, 0);
  INPDWI(made.window, 0);
  INPDWI(wholeWindow, 1);
  made.list.state = ListWindow::hidden;
  made.list.firstShown = 1;
  SELDWI(pictureWindow);
}

// The second list stands on the first one. Both have room, however low the window is.
void placeWindow(const NumberedList& placed) {
  constexpr int inPercent = 0, lowerLeft = 1, width = 100, usualHeight = 160;
  SELDWI(alternativesWindow);
  // DSPDAT answers for the window selected just before. A surface 2.4 high gives 240 of room, so
  // 120 for each list; one 4 high would give 200 and is held at 160.
  const int room = static_cast<int>(100 * DSPDAT().height);
  const int height = std::min(usualHeight, room / 2);
  RSZDWI(placed.window, width, height, inPercent);
  MOVDWI(placed.window, 0, (placed.number - 1) * height, inPercent, lowerLeft);
}

// The height of the scroll bar, without its ends.
struct ScrollBar {
  // The length is kept to at least a pixel because partAbove divides by it. It is worked out from
  // end, which therefore has to stay declared before it.
  explicit ScrollBar(const SurfaceData& surface)
      : end(22 * surface.pixelHeight),
        length(std::max(surface.height - 2 * end, surface.pixelHeight)) {}
  float yOf(int line, int count) const {
    return end + length * (1 - static_cast<float>(line - 1) / static_cast<float>(count - 1));
  }
  float partAbove(float y) const { return 1 - (y - end) / length; }
  const float end, length;
};

// A part that can be clicked, as long as it lives.
class NamedPart {
 public:
  explicit NamedPart(int name) { BGNNAM(name); }
  ~NamedPart() { ENDNAM(); }
  NamedPart(const NamedPart&) = delete;
  NamedPart& operator=(const NamedPart&) = delete;
};

void drawArrow(const DrawnBox& box, bool pointsUp) {
  const float middle = (box.left + box.right) / 2;
  const float base = pointsUp ? box.bottom : box.top, tip = pointsUp ? box.top : box.bottom;
  SETCOL(faceColour);
  POLY(std::array{box.left, middle, box.right}, std::array{base, tip, base}, 1);
  LINE(box.left, base, 0);
  SETCOL(lightEdgeColour);
  LINE(middle, tip, 1);
  SETCOL(darkEdgeColour);
  LINE(box.right, base, 1);
  LINE(box.left, base, 1);
}

void drawScrollBar(const ListWindow& list, const SurfaceData& surface) {
  const float pixelX = surface.pixelWidth, pixelY = surface.pixelHeight;
  const float left = surface.width - 22 * pixelX, right = surface.width - 4 * pixelX;
  const ScrollBar bar(surface);
  const int last = list.firstShown + linesShown - 1, count = lineCount(list);
  drawOutline({left, right, 5 * pixelY, surface.height - 5 * pixelY}, Relief::sunken);
  {
    // The block ends this name before the arrows begin theirs; otherwise the arrows would be found
    // as parts of the bar.
    const NamedPart part(scrollBarPart);
    drawFilled({left + 2 * pixelX, right - 2 * pixelX, 26 * pixelY, surface.height - 26 * pixelY},
               Relief::raised);
    SETCOL(darkEdgeColour);
    const DrawnBox slider = {left + 4 * pixelX, right - 4 * pixelX, bar.yOf(last, count),
                             bar.yOf(list.firstShown, count)};
    POLY(std::array{slider.left, slider.right, slider.right, slider.left},
         std::array{slider.bottom, slider.bottom, slider.top, slider.top}, 1);
  }
  const DrawnBox lower = {left + 3 * pixelX, right - 3 * pixelX, 8 * pixelY, 20 * pixelY};
  {
    const NamedPart part(upArrowPart);
    drawArrow({lower.left, lower.right, surface.height - lower.top, surface.height - lower.bottom},
              true);
  }
  const NamedPart part(downArrowPart);
  drawArrow(lower, false);
}

void drawList(const NumberedList& drawn) {
  constexpr float letters = 2.5F;
  constexpr int lineColumnMargin = 27;  // room for the scroll bar
  ListWindow& list = drawn.list;
  // The list may have become shorter since it was drawn, and the lines below are indexed from
  // firstShown.
  scrollTo(list, list.firstShown);
  placeWindow(drawn);
  const WindowPicture picture(drawn.window, drawn.picture, WindowPicture::Kept::yes);
  const SurfaceData& surface = picture.surface;
  const float pixelX = surface.pixelWidth, pixelY = surface.pixelHeight;
  const float lineHeight = (surface.height - 4 * pixelY) / linesShown;
  TXTSIZ(letters);
  drawOutline({pixelX, surface.width - pixelX, pixelY, surface.height - pixelY}, Relief::raised);

  // These two stay open to the end of the function, so the lines and the parts of the scroll bar
  // lie within them: the names of a hit are listName, list, part.
  const NamedPart lists(listName);
  const NamedPart number(drawn.number);
  list.visible.clear();
  for (int line = 1; line <= std::min(linesShown, lineCount(list)); ++line) {
    list.visible.push_back(list.lines[list.firstShown + line - 2]);
    const float top = surface.height - 2 * pixelY - static_cast<float>(line - 1) * lineHeight;
    const DrawnBox box = {3 * pixelX, surface.width - lineColumnMargin * pixelX,
                          top - lineHeight + pixelY, top - pixelY};
    const NamedPart part(line);
    drawFilled(box, Relief::raised);
    SETCOL(textColour);
    writeAt(box.left + 4 * pixelX, box.bottom + 0.3F * lineHeight, list.visible.back());
  }
  if (lineCount(list) > linesShown) drawScrollBar(list, surface);
}

void open(const NumberedList& opened) {
  VISDWI(opened.window, 1);
  INPDWI(opened.window, 1);
  opened.list.state = ListWindow::shown;
  opened.list.firstShown = 1;
  drawList(opened);
}

}  // namespace

void LSTWIN(int LIST) {
  if (!CMDWINSTATE.active) return;
  for (int number = 1; number <= std::ssize(LISTWINDOWS.lists); ++number) {
    if (LIST != 0 && LIST != number) continue;
    const NumberedList drawn = listNumbered(number);
    // A list without lines gets no window, and one already shown is left as it was drawn.
    if (drawn.list.lines.empty()) continue;
    if (drawn.list.state == ListWindow::planned) makeWindow(drawn);
    if (drawn.list.state == ListWindow::shown) drawList(drawn);
  }
}

void openLists(int item) {
  if (!CMDWINSTATE.active) return;
  for (int number = 1; number <= std::ssize(LISTWINDOWS.lists); ++number) {
    const NumberedList opened = listNumbered(number);
    const bool belongs = opened.list.item == ListWindow::anyItem || opened.list.item == item;
    // A planned list is passed over, as it has no window to show.
    if (belongs && opened.list.state == ListWindow::hidden) open(opened);
  }
}

void hideLists() {
  if (!CMDWINSTATE.active) return;
  for (int number = 1; number <= std::ssize(LISTWINDOWS.lists); ++number) {
    const NumberedList hidden = listNumbered(number);
    if (hidden.list.state != ListWindow::shown) continue;
    VISDWI(hidden.window, 0);
    INPDWI(hidden.window, 0);
    hidden.list.state = ListWindow::hidden;
  }
}

int LSTPCK(std::span<const int> HIT, float Y, std::string& TEXT) {
  TEXT.clear();
  constexpr std::size_t listWord = 2, partWord = 3;
  if (HIT.size() <= partWord || HIT[listWord] < 1 || HIT[listWord] > std::ssize(LISTWINDOWS.lists))
    return 0;
  const NumberedList picked = listNumbered(HIT[listWord]);
  ListWindow& list = picked.list;
  if (list.state == ListWindow::planned) return 0;
  if (list.state == ListWindow::hidden) {
    open(picked);
    return 0;
  }
  const int part = HIT[partWord];
  // At most ten lines are visible, so these numbers stay clear of the parts from 100 on.
  if (part >= 1 && part <= std::ssize(list.visible)) {
    TEXT = list.visible[part - 1];
    return 1;
  }
  switch (part) {
    case scrollBarPart: {
      SELDWI(picked.window);
      const float above = std::clamp(ScrollBar(DSPDAT()).partAbove(Y), 0.0F, 1.0F);
      scrollTo(list, static_cast<int>(static_cast<float>(lineCount(list)) * above) - 4);
      break;
    }
    case upArrowPart:
      scrollTo(list, list.firstShown - 1);
      break;
    case downArrowPart:
      scrollTo(list, list.firstShown + 1);
      break;
    default:
      return 0;
  }
  drawList(picked);
  return 0;
}

void TXTSIZ(float SIZE) {
  constexpr float proportion = 1.5F;
  const DisplaySlot* display = DSPTAB.lastSlot();
  // Millimetres become metres and then units of the selected window: 2.5 with a unit of 0.25
  // metres is 0.01 high and 0.0067 wide, if both ratios are 1. A missing display slot counts as
  // ratio 1.
  const float height =
      0.001F * SIZE / DSPDAT().unitSize * (display ? display->characterRatio : 1) / GRATIO(2);
  CSIZES(height / proportion, height);
  SCRSIZ(1, height / proportion);
  SCRSIZ(2, height);
}

}  // namespace quandel
