/*
 * Shows host windows that hold text as windows on the display, with scroll bars, buttons and tool
 * tips. showHostWindows compares the host windows with their text areas and opens, updates or
 * closes these. Events from the display come back through TextArea::take, which finds the host
 * window by its number and changes its position, selection or place. Handlers don't draw: they
 * clear isDrawn_, and the next update draws the whole picture. Text, selection and scroll position
 * are kept in the HostWindow, while the area keeps an index of line starts that readText must
 * bring up to date before positions are reckoned.
 */
#include "platform/text_area.h"

#include <algorithm>
#include <array>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/display.h"
#include "platform/windows.h"

namespace quandel {

namespace {

constexpr Colour background{192, 192, 192}, ink{0, 0, 0}, light{255, 255, 255};
constexpr Colour shadow{112, 112, 112}, trough{224, 224, 224}, marked{0, 0, 128};
constexpr Colour tipBackground{255, 255, 225};

// How much there is to see, how much of it fits, and from where it is shown.
struct ScrollBar {
  ScreenRectangle place;
  bool isUpright = true;
  // Lines for the upright bar, columns for the other one; the places on the bar are in pixels.
  int all = 0, fitting = 0, first = 0;

  int length() const { return std::max(isUpright ? place.height : place.width, 0); }
  int last() const { return std::max(all - fitting, 0); }  // the highest `first`
  // The thumb takes the share of the bar that the visible part has of the whole: with 200 pixels,
  // 20 of 100 lines fitting, it is 40 long. With 20 of 10000 the share is 0 and the least length
  // holds, unless the bar itself is shorter. Dividing by `all` is safe from zero, as last() above
  // 0 means that `all` is, too.
  int thumbLength() const {
    constexpr int least = 16;  // to be hit by the mouse
    const long long share = last() == 0 ? length() : 1LL * length() * fitting / all;
    return std::min(std::max(static_cast<int>(share), least), length());
  }
  // Spreads `first` over the way the thumb can go: 200 pixels less a thumb of 40 leave 160, so
  // `first` 40 of at most 80 starts it at 80. A `first` beyond the end, as after the text has
  // shrunk, counts as the end.
  int thumbStart() const {
    const long long way = length() - thumbLength();
    return last() == 0 ? 0 : static_cast<int>(way * std::min(first, last()) / last());
  }
  // The reverse of thumbStart, for dragging: start 80 of a way of 160 gives 80 * 80 / 160 = 40. A
  // bar that its thumb fills has no way, and 0 avoids the division.
  int firstFor(int start) const {
    const int way = length() - thumbLength();
    return way <= 0 ? 0 : static_cast<int>(1LL * std::clamp(start, 0, way) * last() / way);
  }
  int along(Point at) const { return isUpright ? at.y - place.top : at.x - place.left; }
  ScreenRectangle thumb() const {
    return isUpright
               ? ScreenRectangle{place.left, place.top + thumbStart(), place.width, thumbLength()}
               : ScreenRectangle{place.left + thumbStart(), place.top, thumbLength(), place.height};
  }
};

// The light edges are the upper and left ones; a pressed button swaps the two colours and so looks
// sunken.
void drawRaised(Canvas& picture, ScreenRectangle place, bool isPressed) {
  if (place.width < 2 || place.height < 2) return;
  picture.fill(place, background);
  // right() and bottom() lie just outside the rectangle, hence the 1 taken off.
  const Point a{place.left, place.top}, c{place.right() - 1, place.bottom() - 1};
  const Point upperRight{c.x, a.y}, lowerLeft{a.x, c.y};
  picture.line(std::array{lowerLeft, a, upperRight}, {isPressed ? shadow : light});
  picture.line(std::array{lowerLeft, c, upperRight}, {isPressed ? light : shadow});
}

// Letters that fill the cells of a font: no wider, and no higher than a line.
Lettering letteringOf(CharacterSize letter) {
  constexpr double widthInSize = 0.6;
  const FaceMeasures face = measuresOf(Face::Courier);
  // Width / 0.6 is the size at which a Courier letter fills the cell, and ascent plus descent turn
  // it into a line height. A cell 9 wide gives size 15; if the two measures add up to 1.2, the
  // height is 18, or that of the cell if it is lower.
  const double height = letter.width / widthInSize * (face.ascent + face.descent);
  return {Face::Courier, std::min(letter.height, static_cast<int>(height + 0.5)), false, false};
}

std::string withoutBlanksAround(std::string_view label) {
  const std::size_t first = label.find_first_not_of(' ');
  // Without this a label of blanks alone would pass npos to substr, which throws.
  if (first == label.npos) return "";
  return std::string(label.substr(first, label.find_last_not_of(' ') - first + 1));
}

// The display's window of one host window, which keeps the text, the selection and the position.
class TextArea {
 public:
  explicit TextArea(int host) : host_(host) {}
  void open(HostWindow& host, const std::shared_ptr<TextArea>& self);
  void update(HostWindow& host);
  void close() const { destroyWindow(window_); }
  void raise() const { raiseWindow(window_); }

 private:
  enum class Grabbed { Nothing, Text, LineBar, ColumnBar, Button };

  void take(const WindowEvent& event);
  void press(HostWindow& host, Point at);
  void drag(HostWindow& host, Point at);
  void release(HostWindow& host, const WindowEvent& event);
  void useKey(HostWindow& host, int key);
  void resize(HostWindow& host);
  void closeByUser(const HostWindow& host) const;
  void takePlace(const HostWindow& host) const;

  void readText(HostWindow& host);
  std::string_view lineOf(const HostWindow& host, std::size_t line) const;
  std::size_t positionAt(const HostWindow& host, Point at) const;
  void scrollTo(HostWindow& host, int line, int column);
  ScrollBar lineBar(const HostWindow& host) const;
  ScrollBar columnBar(const HostWindow& host) const;

  void draw(const HostWindow& host);
  void drawText(Canvas& picture, const HostWindow& host) const;
  void drawButtons(Canvas& picture, const HostWindow& host) const;

  // window_ is 0 until createWindow has succeeded.
  int host_, window_ = 0;
  std::string title_;
  ScreenRectangle place_;  // of the host window, as shown
  // The line at the top when last drawn. update compares it with the host window's, so scrolling
  // done elsewhere is noticed, too.
  int shownLine_ = 0;
  bool isDrawn_ = false;

  // Holds at least the 0 of the first line, so back() and the last line exist even for an empty
  // text.
  std::vector<std::size_t> lines_{0};  // where each begins
  // read_ is how much of the text is indexed in lines_; longest_ is the length of the longest line
  // and sets the range of the column bar.
  std::size_t read_ = 0, longest_ = 0;
  int textVersion_ = -1;

  // What the mouse button took hold of; it decides in drag what a movement means, until release
  // clears it.
  Grabbed grabbed_ = Grabbed::Nothing;
  int grabbedAt_ = 0;                // in the thumb of a scroll bar
  std::size_t selectionStart_ = 0;   // where the mouse was pressed
  int pointed_ = -1, pressed_ = -1;  // buttons; -1 none
};

// They live as long as their windows on the display, whose event handlers own them.
std::map<int, std::weak_ptr<TextArea>> textAreas;  // by the number of the host window

// Where buttons overlap, the first in the list gets the mouse.
int buttonAt(const HostWindow& host, Point at) {
  for (std::size_t i = 0; i < host.buttons.size(); ++i)
    if (host.buttons[i].place.contains(at)) return static_cast<int>(i);
  return -1;
}

// --- on the screen --------------------------------------------------------------------------

ScreenRectangle insideOf(const HostWindow& host) {
  // The place of a host window includes its frame and caption, but the display's window is placed
  // by its contents, so both are taken off here. takePlace adds them again.
  const HostScreen& screen = HOSTSCREEN;
  const ScreenRectangle client = clientArea(host);
  return {host.place.left + screen.frame, host.place.top + screen.frame + screen.caption,
          client.width, client.height};
}

// The display decides on the size of its letters: whoever laid the windows out does it anew.
void useScreen() {
  constexpr int usualPixels = 96, usualBar = 17;
  HostScreen& known = HOSTSCREEN;
  const ScreenData screen = screenData();
  // Without a change nothing is laid out again, though this runs for every window that is opened.
  if (screen.workArea == known.desktop && screen.pixelsPerInch == known.pixelsPerInch) return;
  known.desktop = screen.workArea;
  known.pixelsPerInch = screen.pixelsPerInch;
  // 17 pixels at 96 per inch; at 144 it is 17 * 144 / 96 = 25, rounded down.
  known.scrollBar = usualBar * screen.pixelsPerInch / usualPixels;
  // Called last, so that the new layout already finds the new measures.
  if (known.onNewScreen) known.onNewScreen();
}

void TextArea::open(HostWindow& host, const std::shared_ptr<TextArea>& self) {
  // Comes before title and place are copied, since a new layout may move this host window.
  useScreen();
  title_ = host.title;
  place_ = host.place;
  window_ = createWindow({.title = title_,
                          .place = insideOf(host),
                          .onEvent = [self](const WindowEvent& event) { self->take(event); },
                          .role = host.staysInFront ? WindowRole::InFront : WindowRole::Beside});
  if (window_ == 0) return;
  // Draws before the window is shown, so it doesn't appear empty.
  update(host);
  showWindow(window_, Shown::Normal);
}

void TextArea::update(HostWindow& host) {
  // title_ is set in the same call, so the display hears of each change once.
  if (title_ != host.title) setWindowTitle(window_, title_ = host.title);
  if (place_ != host.place) {
    place_ = host.place;
    placeWindow(window_, insideOf(host));
    isDrawn_ = false;
  }
  readText(host);
  // Draws only if something has changed since the last time, as this runs for each known area
  // whenever showHostWindows is called.
  if (!isDrawn_ || shownLine_ != host.firstVisibleLine) draw(host);
}

// What the user has made of its place and size.
void TextArea::takePlace(const HostWindow& host) const {
  const HostScreen& screen = HOSTSCREEN;
  const ScreenRectangle contents = clientPlace(window_);
  // Contents of 600 x 400 at (100, 124), with a frame of 4 and a caption of 20, make a host window
  // of 608 x 428 at (96, 100). insideOf leads from there back to the same contents.
  moveHostWindow(
      host.number,
      {contents.left - screen.frame, contents.top - screen.frame - screen.caption,
       contents.width + 2 * screen.frame, contents.height + 2 * screen.frame + screen.caption});
}

void TextArea::resize(HostWindow& host) {
  // Asked before the size changes, as the last position depends on it. A view that stood at the
  // end of the text stays there; another one keeps its first line as far as the new size allows.
  const bool wasAtEnd = host.firstVisibleLine >= lineBar(host).last();
  takePlace(host);
  // Otherwise update would take the user's own change for a new one and place the window again.
  place_ = host.place;
  scrollTo(host, wasAtEnd ? lineBar(host).last() : host.firstVisibleLine, host.firstVisibleColumn);
}

void TextArea::closeByUser(const HostWindow& host) const {
  // The place must be taken while the host window still exists. After destroyHostWindow `host`
  // isn't touched: close needs only window_.
  takePlace(host);
  destroyHostWindow(host_);
  close();
}

// --- text -----------------------------------------------------------------------------------

void TextArea::readText(HostWindow& host) {
  const std::string& text = host.text;
  // A new version, or a text shorter than what was read, starts the index anew. Otherwise the text
  // has only grown, and the lines known so far stay valid.
  if (textVersion_ != host.textVersion || text.size() < read_) {
    textVersion_ = host.textVersion;
    lines_.assign(1, 0);
    read_ = longest_ = 0;
    host.selectionFrom = host.selectionTo = 0;  // it would mark other words now
    // selectionStart_ belongs to the old text, so a drag under way must not go on with it.
    if (grabbed_ == Grabbed::Text) grabbed_ = Grabbed::Nothing;
    isDrawn_ = false;
  }
  if (text.size() == read_) return;
  // Searches only the new part; an unfinished last line goes on from where it began. "ab\ncd"
  // gives the starts 0 and 3 and a longest line of 2. After "ef\n" is added, the line end at 7
  // adds the start 8, and "cdef" makes the longest 4.
  for (std::size_t end = text.find('\n', read_); end != text.npos; end = text.find('\n', end + 1)) {
    lines_.push_back(end + 1);
    // The next start must be in lines_ already, because lineOf finds the end of a line by it.
    longest_ = std::max(longest_, lineOf(host, lines_.size() - 2).size());
  }
  // The last line has no line end yet, but counts for the width.
  longest_ = std::max(longest_, text.size() - lines_.back());
  read_ = text.size();
  isDrawn_ = false;
}

std::string_view TextArea::lineOf(const HostWindow& host, std::size_t line) const {
  // The 1 leaves out the line end. The view returned points into host.text and is valid only until
  // that changes.
  const std::size_t end = line + 1 < lines_.size() ? lines_[line + 1] - 1 : host.text.size();
  std::string_view text(host.text);
  text = text.substr(lines_[line], end - lines_[line]);
  if (text.ends_with('\r')) text.remove_suffix(1);
  return text;
}

std::size_t TextArea::positionAt(const HostWindow& host, Point at) const {
  const CharacterSize letter = characterSize(host.editFont);
  const int lastLine = static_cast<int>(lines_.size()) - 1;
  // A point above the text counts as its first visible line, and one below the last line as the
  // last.
  const int below = std::max(at.y - host.editPlace.top, 0) / letter.height;
  const auto line =
      static_cast<std::size_t>(std::clamp(host.firstVisibleLine + below, 0, lastLine));
  // Half a letter is added to find the nearest gap between letters: with letters 8 wide, x = 11
  // gives column 1 and x = 12 gives column 2.
  const int column = (std::max(at.x - host.editPlace.left, 0) + letter.width / 2) / letter.width;
  const auto wanted = static_cast<std::size_t>(host.firstVisibleColumn + column);
  // Beyond the end of a line the position is the end of its text, before any '\r'.
  return lines_[line] + std::min(wanted, lineOf(host, line).size());
}

// Made anew from the host window on each call, so a bar goes stale as soon as the window scrolls
// or changes its size.
ScrollBar TextArea::lineBar(const HostWindow& host) const {
  const int thickness = HOSTSCREEN.scrollBar;
  const ScreenRectangle& edit = host.editPlace;
  // The bars stop short of the corner where they would meet. A field 417 high with a bar of 17
  // leaves 400 pixels, which is 25 lines of 16.
  const int length = std::max(edit.height - thickness, 0);
  return {{edit.right() - thickness, edit.top, thickness, length},
          true,
          static_cast<int>(lines_.size()),
          std::max(length / characterSize(host.editFont).height, 1),
          host.firstVisibleLine};
}

ScrollBar TextArea::columnBar(const HostWindow& host) const {
  const int thickness = HOSTSCREEN.scrollBar;
  const ScreenRectangle& edit = host.editPlace;
  const int length = std::max(edit.width - thickness, 0);
  return {{edit.left, edit.bottom() - thickness, length, thickness},
          false,
          static_cast<int>(longest_),
          std::max(length / characterSize(host.editFont).width, 1),
          host.firstVisibleColumn};
}

// Callers may ask for positions before the start or past the end; they are brought into range
// here, so the keys and the wheel need no checks of their own.
void TextArea::scrollTo(HostWindow& host, int line, int column) {
  host.firstVisibleLine = std::clamp(line, 0, lineBar(host).last());
  host.firstVisibleColumn = std::clamp(column, 0, columnBar(host).last());
  isDrawn_ = false;
}

// --- mouse and keys -------------------------------------------------------------------------

void TextArea::take(const WindowEvent& event) {
  using Kind = WindowEvent::Kind;
  constexpr int leftButton = 1, linesOfWheel = 3;
  // Looked up at each event, since the host window can be gone while its window on the display
  // still sends events.
  HostWindow* host = hostWindow(host_);
  if (!host) return;
  // The text may have grown since the last update, and the handlers below need line starts that
  // fit it.
  readText(*host);
  switch (event.kind) {
    case Kind::Press:
      if (event.value == leftButton) press(*host, event.at);
      break;
    case Kind::Move:
      drag(*host, event.at);
      break;
    case Kind::Release:
      if (event.value == leftButton) release(*host, event);
      break;
    case Kind::Wheel:
      // A positive value goes up, three lines for each step.
      scrollTo(*host, host->firstVisibleLine - linesOfWheel * event.value,
               host->firstVisibleColumn);
      break;
    case Kind::Character:
      // Without a selection nothing is offered, so what the clipboard holds isn't replaced by an
      // empty text.
      if (event.value == controlC && host->selectionTo > host->selectionFrom) {
        std::string text =
            host->text.substr(host->selectionFrom, host->selectionTo - host->selectionFrom);
        std::erase(text, '\r');
        offerClipboard(text);
      }
      break;
    case Kind::Key:
      useKey(*host, event.value);
      break;
    case Kind::Resized:
      resize(*host);
      break;
    case Kind::CloseAsked:
      closeByUser(*host);
      break;
    case Kind::Closed:  // the display is gone; the text stays
      break;
  }
}

void TextArea::press(HostWindow& host, Point at) {
  isDrawn_ = false;
  pressed_ = buttonAt(host, at);
  if (pressed_ >= 0) {
    grabbed_ = Grabbed::Button;
    return;
  }
  // Asked before the text, because the bars lie inside editPlace and a press on them would select
  // words.
  for (const ScrollBar& bar : {lineBar(host), columnBar(host)}) {
    if (!bar.place.contains(at)) continue;
    if (bar.thumb().contains(at)) {
      grabbed_ = bar.isUpright ? Grabbed::LineBar : Grabbed::ColumnBar;
      // Where in the thumb it was taken, so that it doesn't jump to the mouse: pressed at 90 with
      // the thumb at 80, this is 10, and a move to 100 puts the thumb at 90.
      grabbedAt_ = bar.along(at) - bar.thumbStart();
      return;
    }
    // Beside the thumb the view goes one page towards the mouse, and nothing is grabbed.
    const int page = bar.along(at) < bar.thumbStart() ? -bar.fitting : bar.fitting;
    return scrollTo(host, host.firstVisibleLine + (bar.isUpright ? page : 0),
                    host.firstVisibleColumn + (bar.isUpright ? 0 : page));
  }
  if (!host.editPlace.contains(at)) return;
  grabbed_ = Grabbed::Text;
  // Start and end are equal, which also drops an earlier selection.
  selectionStart_ = host.selectionFrom = host.selectionTo = positionAt(host, at);
}

void TextArea::drag(HostWindow& host, Point at) {
  switch (grabbed_) {
    case Grabbed::Nothing:
    case Grabbed::Button:
      if (std::exchange(pointed_, buttonAt(host, at)) != pointed_) isDrawn_ = false;
      break;
    case Grabbed::Text: {
      // Beyond an edge the text follows.
      const ScrollBar lines = lineBar(host), columns = columnBar(host);
      // One line or column for each movement beyond the edge, so the text moves on only while the
      // mouse does.
      const auto step = [](int position, int from, int to) {
        return position < from ? -1 : position >= to ? 1 : 0;
      };
      scrollTo(host, host.firstVisibleLine + step(at.y, lines.place.top, lines.place.bottom()),
               host.firstVisibleColumn + step(at.x, columns.place.left, columns.place.right()));
      // Reckoned after scrolling, as it depends on the first visible line and column.
      const std::size_t end = positionAt(host, at);
      // The mouse may be before the place where it was pressed; the selection still runs from the
      // lower position to the higher.
      host.selectionFrom = std::min(selectionStart_, end);
      host.selectionTo = std::max(selectionStart_, end);
      break;
    }
    case Grabbed::LineBar: {
      const ScrollBar bar = lineBar(host);
      scrollTo(host, bar.firstFor(bar.along(at) - grabbedAt_), host.firstVisibleColumn);
      break;
    }
    case Grabbed::ColumnBar: {
      const ScrollBar bar = columnBar(host);
      scrollTo(host, host.firstVisibleLine, bar.firstFor(bar.along(at) - grabbedAt_));
      break;
    }
  }
}

void TextArea::release(HostWindow& host, const WindowEvent& event) {
  isDrawn_ = false;
  // Pressed and grabbed are cleared before the action runs, since the area may not outlast it.
  const int button = std::exchange(pressed_, -1);
  // A button is chosen only if the mouse is let go over the one it was pressed on; moving away
  // first calls it off. That buttonAt finds it now also proves the index valid, should the list
  // have changed meanwhile.
  const bool isChosen = std::exchange(grabbed_, Grabbed::Nothing) == Grabbed::Button &&
                        button >= 0 && button == buttonAt(host, event.at) && !event.isSecond;
  if (!isChosen) return;
  // A copy, because destroying the window would destroy the stored action while it runs.
  const auto action = host.buttons[button].action;
  if (action) action();  // it may destroy the window
}

void TextArea::useKey(HostWindow& host, int key) {
  const int page = lineBar(host).fitting;
  int line = host.firstVisibleLine, column = host.firstVisibleColumn;
  switch (key) {
    case keyUp:
      --line;
      break;
    case keyDown:
      ++line;
      break;
    case keyPageUp:
      line -= page;
      break;
    case keyPageDown:
      line += page;
      break;
    case keyHome:
      // Home goes to the first column as well, while End keeps the column.
      line = column = 0;
      break;
    case keyEnd:
      line = lineBar(host).last();
      break;
    case keyLeft:
      --column;
      break;
    case keyRight:
      ++column;
      break;
    default:
      // Other keys change nothing and cause no new drawing.
      return;
  }
  scrollTo(host, line, column);
}

// --- drawing --------------------------------------------------------------------------------

void TextArea::draw(const HostWindow& host) {
  Canvas* picture = windowCanvas(window_);
  // isDrawn_ stays false, so the next update tries again.
  if (!picture) return;
  picture->fill({0, 0, picture->width(), picture->height()}, background);
  // The text comes first: its last column may reach under the line bar, which is then drawn over
  // it. The buttons come last, so a tool tip lies on top of everything.
  drawText(*picture, host);
  for (const ScrollBar& bar : {lineBar(host), columnBar(host)}) {
    picture->fill(bar.place, trough);
    // Without a thumb the user sees that there is nothing to scroll.
    if (bar.last() > 0) drawRaised(*picture, bar.thumb(), false);
  }
  const int corner = HOSTSCREEN.scrollBar;
  const ScreenRectangle& edit = host.editPlace;
  picture->fill({edit.right() - corner, edit.bottom() - corner, corner, corner}, background);
  drawButtons(*picture, host);
  isDrawn_ = true;
  shownLine_ = host.firstVisibleLine;
}

void TextArea::drawText(Canvas& picture, const HostWindow& host) const {
  const CharacterSize letter = characterSize(host.editFont);
  const Lettering lettering = letteringOf(letter);
  const int ascent = picture.measure("A", lettering).ascent;
  // One more than fits, for a column cut off by the edge: 605 pixels hold 75 letters of 8, and the
  // 76th shows in part.
  const auto columns = static_cast<std::size_t>(columnBar(host).fitting) + 1;
  const auto first = static_cast<std::size_t>(std::max(host.firstVisibleLine, 0));
  const std::size_t end =
      std::min(lines_.size(), first + static_cast<std::size_t>(lineBar(host).fitting));
  const auto skipped = static_cast<std::size_t>(host.firstVisibleColumn);

  int top = host.editPlace.top;
  for (std::size_t line = first; line < end; ++line, top += letter.height) {
    const std::string_view text = lineOf(host, line);
    for (std::size_t i = skipped; i < text.size() && i - skipped < columns; ++i) {
      const int left = host.editPlace.left + static_cast<int>(i - skipped) * letter.width;
      const std::size_t position = lines_[line] + i;
      // Counted in host.text like the selection, whose end is exclusive.
      const bool isMarked = position >= host.selectionFrom && position < host.selectionTo;
      if (isMarked) picture.fill({left, top, letter.width, letter.height}, marked);
      // Blanks and control characters show only their marking. The cast matters where char is
      // signed: bytes above 127 would be negative and left out.
      if (static_cast<unsigned char>(text[i]) <= ' ') continue;
      // Each letter is placed at its own cell, so columns stay aligned and agree with positionAt
      // even if the font's widths differ a little.
      picture.text({left, top + ascent}, text.substr(i, 1), lettering, isMarked ? light : ink);
    }
  }
}

void TextArea::drawButtons(Canvas& picture, const HostWindow& host) const {
  const Lettering lettering{Face::Arial, characterSize(host.buttonFont).height, false, false};
  const int ascent = picture.measure("A", lettering).ascent;
  for (std::size_t i = 0; i < host.buttons.size(); ++i) {
    const ScreenRectangle& place = host.buttons[i].place;
    // A button without width isn't shown.
    if (place.width == 0) continue;
    const bool isPressed = static_cast<int>(i) == pressed_;
    drawRaised(picture, place, isPressed);
    const std::string label = withoutBlanksAround(host.buttons[i].label);
    // A pressed label moves one pixel right and down along with the swapped edges.
    const int width = picture.measure(label, lettering).width, shift = isPressed ? 1 : 0;
    // Centred by width and line height; the ascent leads from the top of the line to the baseline,
    // where text is placed.
    picture.text({place.left + (place.width - width) / 2 + shift,
                  place.top + (place.height - lettering.lineHeight) / 2 + ascent + shift},
                 label, lettering, ink);
  }

  // No tool tip while a button is held. pointed_ is from an earlier movement, and the list may
  // have become shorter since, hence the check against its size.
  if (pointed_ < 0 || pressed_ >= 0 || pointed_ >= static_cast<int>(host.buttons.size())) return;
  const HostButton& button = host.buttons[pointed_];
  if (button.toolTip.empty() || button.place.width == 0) return;
  constexpr int margin = 4;
  const int width = picture.measure(button.toolTip, lettering).width + 2 * margin;
  const int height = lettering.lineHeight + margin;
  // Moved left if it would run out of the picture: a tip 120 wide at a button at 350 starts at 280
  // in a picture of 400. One wider than the picture starts at 0.
  const int left = std::max(std::min(button.place.left, picture.width() - width), 0);
  const int top = button.place.top - height - margin;
  const Point a{left, top}, c{left + width - 1, top + height - 1};
  picture.polygon(std::array{a, Point{c.x, a.y}, c, Point{a.x, c.y}}, tipBackground, ink);
  picture.text({left + margin, top + margin / 2 + ascent}, button.toolTip, lettering, ink);
}

}  // namespace

void showHostWindows() {
  if (!displayIsOpen()) return;
  for (HostWindow& host : HOSTSCREEN.windows) {
    const auto known = textAreas.find(host.number);
    // Gives null both for a host window not yet shown and for one whose area has ended with its
    // window.
    std::shared_ptr<TextArea> area = known == textAreas.end() ? nullptr : known->second.lock();
    // Needed only to open an area; one that exists is updated even while its host window isn't
    // visible.
    const bool holdsText = host.exists && host.visible && host.editPlace.width > 0;
    if (area && !host.exists) area->close();
    if (area && host.exists) area->update(host);
    if (!area && holdsText) {
      area = std::make_shared<TextArea>(host.number);
      area->open(host, area);
      textAreas[host.number] = area;
    }
    // The request is cleared only if there is an area to raise; otherwise it waits for a later
    // call.
    if (area && std::exchange(host.comesToFront, false)) area->raise();
  }
}

}  // namespace quandel
