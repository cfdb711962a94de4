/*
 * Shows running text in a Message and a Print window and brings it to paper. A record in TEXTWINS
 * outlives its host window: when the user closes the window, the next text creates it again
 * through witextw. Text goes through append, which fills the window, counts lines and scrolls to
 * the end. The windows must have been opened with an owner before lines are sent; until then lines
 * are dropped. Hard copies are drawn on a print job when a display is open, and otherwise are kept
 * as pages in HOSTSCREEN.printed.
 */
#include "shell/text_windows.h"

#include <algorithm>
#include <cstdlib>
#include <memory>

#include "cmdinput/command_window.h"
#include "graphics/picwin/window_layer.h"
#include "platform/display.h"
#include "platform/letters.h"
#include "platform/print_jobs.h"

namespace quandel {

// The records are in a deque because onDestroy keeps a reference to its record: adding another at
// the end must not move those already there.
TextWindows TEXTWINS;

namespace {

constexpr std::size_t mostWindowsLaidOut = 10;
constexpr std::size_t fullWindow = 30000;  // characters

// Screens of many pixels with small dots read better with smaller letters.
HostFont editFont() {
  // The density must be exactly 120: a screen 1200 high gets 7 points at 120 and 8 points at 160.
  const bool finePixels = HOSTSCREEN.desktop.height > 1024 && HOSTSCREEN.pixelsPerInch == 120;
  return {"Courier New", finePixels ? 7 : 8};
}
HostFont buttonFont() { return {"MS Sans Serif", HOSTSCREEN.desktop.height > 1024 ? 9 : 8}; }

// Gives the text the whole client area, less a row of buttons at the bottom if at least four lines
// of text fit above it. With letters 13 high the row takes 21 + 8, so it appears from a client
// height of 81 on. Fonts and buttons of the window must be set before.
void layOutControls(HostWindow& window) {
  constexpr int gap = 4;
  const ScreenRectangle client = clientArea(window);
  const CharacterSize letter = characterSize(window.buttonFont);
  const int buttonHeight = letter.height + 8;
  const int aboveButtons = client.height - 8 - buttonHeight;
  const bool hasRow = !window.buttons.empty() && aboveButtons >= 4 * letter.height;

  window.editPlace = {0, 0, client.width, hasRow ? aboveButtons : client.height};
  int left = gap;
  for (HostButton& button : window.buttons) {
    // Emptied first, so that a button loses its former place when the window has become too low
    // for the row.
    button.place = {};
    if (!hasRow) continue;
    const int width = button.label.size() * letter.width + 10;
    button.place = {left, window.editPlace.bottom() + gap, width, buttonHeight};
    left += width + gap;
  }
}

// A window as large as its rows and columns of text need.
ScreenRectangle sizeForText(const TextWindow& record, const HostWindow& window) {
  const HostScreen& screen = HOSTSCREEN;
  const CharacterSize letter = characterSize(window.editFont);
  return {0, 0, screen.scrollBar + record.columns * letter.width + 2 * screen.frame,
          screen.scrollBar + record.rows * letter.height + 2 * screen.frame + screen.caption};
}

// The menu stays free, and the prompt beside a window that stays in front: a list is read while the
// next command is clicked and typed.
void leaveMenuFree(ScreenRectangle& place, const HostWindow& window) {
  // Does nothing when the free room is narrower or lower than 20 letter widths, as the window
  // would be of no use there. Other windows are limited in width alone; one that stays in front is
  // also made lower and moved up until it ends within the room.
  const ScreenRectangle room = roomBesideMenu();
  const int least = 20 * characterSize(window.editFont).width;
  if (room.width < least || room.height < least) return;
  place.width = std::min(place.width, room.width);
  if (!window.staysInFront) return;
  place.height = std::min(place.height, room.height);
  place.top = std::min(place.top, room.bottom() - place.height);
}

// Whether the user has put it elsewhere: by more than window managers correct.
bool wasMoved(const TextWindow& record) {
  // A width of 0 means that the window has never been closed. The size is not compared, and a
  // shift of exactly one caption height does not count yet.
  const ScreenRectangle &now = record.lastPlace, &first = record.laidOutAt;
  const int most = HOSTSCREEN.caption;
  return now.width > 0 &&
         (std::abs(now.left - first.left) > most || std::abs(now.top - first.top) > most);
}

void scrollToLastLine(HostWindow& window, int lines) {
  const int room = window.editPlace.height - HOSTSCREEN.scrollBar;
  const int visible = std::max(room / characterSize(window.editFont).height, 1);
  if (lines > visible) window.firstVisibleLine = lines - visible;
}

// The window is created first, since the user may have closed it after the last line.
void append(TextWindow& record, std::string_view line) {
  witextw(record);
  HostWindow* window = hostWindow(record.window);
  if (!window) return;
  // Only a text that lost its beginning is counted anew: every line of the program comes here.
  const std::string text = toLatin1(line);
  const std::size_t before = window->text.size();
  TextWinAppend(window->text, text, record.trims ? record.editLimit : 0);
  // The text has grown by at least what was added, so nothing was dropped and the old count still
  // holds. A window that was empty is counted anew, because record.lines may stem from the text
  // before it was closed or cleared.
  const bool hasAll = before > 0 && window->text.size() >= before + text.size();
  const auto linesOf = [](std::string_view lines) { return std::ranges::count(lines, '\n'); };
  // The 1 stands for what follows the last line end, even when that is empty: "a\r\nb\r\n" counts
  // as 3 lines.
  record.lines = hasAll ? record.lines + linesOf(text) : 1 + linesOf(window->text);
  if (!hasAll) ++window->textVersion;
  window->visible = record.shown = true;
  scrollToLastLine(*window, record.lines);
}

void bringToFront(const TextWindow& record) {
  if (HostWindow* window = hostWindow(record.window)) window->comesToFront = true;
}

// Another screen than was expected: letters and places that suit it.
void useNewScreen() {
  // The letters of all windows come first, because LayoutTextWins measures them. Controls and
  // scrolling follow once the windows have their final places, as both depend on the height.
  for (const TextWindow& record : TEXTWINS.windows) {
    HostWindow* window = hostWindow(record.window);
    if (!window) continue;
    window->editFont = editFont();
    window->buttonFont = buttonFont();
  }
  LayoutTextWins();
  for (const TextWindow& record : TEXTWINS.windows) {
    HostWindow* window = hostWindow(record.window);
    if (!window) continue;
    layOutControls(*window);
    scrollToLastLine(*window, record.lines);
  }
}

// Opens the window of one of the two records, or gives it a new title. `index` is the record's
// place in the table, -1 while there is none.
void openWindow(int& index, int owner, TextWindow record) {
  // For a known record only the title is taken over; its buttons, size and text stay.
  if (index >= 0) {
    TextWindow& known = TEXTWINS.windows[index];
    known.title = record.title;
    if (HostWindow* window = hostWindow(known.window)) window->title = record.title;
    return;
  }
  if (owner == 0) return;
  HOSTSCREEN.onNewScreen = useNewScreen;
  record.ownerWindow = owner;
  record.editLimit = fullWindow;
  // Taken before the record is added, so the old size is the index of the new one.
  index = TEXTWINS.windows.size();
  witextw(TEXTWINS.windows.emplace_back(std::move(record)));
}

// Whether there are windows on a display, or will be at the first question.
bool windowsAreSeen() { return displayIsOpen() || CMDWINSTATE.open != nullptr; }

TextWindow& printRecord() { return TEXTWINS.windows[TEXTWINS.print]; }

void clearPrintText() {
  HostWindow* window = hostWindow(printRecord().window);
  if (!window) return;
  // Empty text with limit 0 is the case in which TextWinAppend clears the content. The line count
  // need not be reset: append counts anew after an empty text.
  TextWinAppend(window->text, "", 0);
  ++window->textVersion;
  window->firstVisibleLine = 0;
}
void printAll() {
  if (const HostWindow* window = hostWindow(printRecord().window)) {
    HardcopyText(printRecord(), window->text);
  }
}
void printSelected() {
  const HostWindow* window = hostWindow(printRecord().window);
  if (!window || window->selectionTo <= window->selectionFrom) return;
  // The selection ends before selectionTo. Its start is kept within the text, since substr throws
  // when it begins behind the end.
  const std::size_t from = std::min(window->selectionFrom, window->text.size());
  HardcopyText(printRecord(), window->text.substr(from, window->selectionTo - from));
}

// The actions look the window up through TEXTWINS when pressed, so they also work in a window that
// was created again.
std::vector<HostButton> printButtons() {
  return {
      {" Clear ", "Remove all text from window", clearPrintText, {}},
      {" Stop ", "Stop adding text to window", [] { TEXTWINS.printStopped = true; }, {}},
      {" Print All ", "Hardcopy of all text", printAll, {}},
      {" Print Selected ", "Hardcopy of selected text", printSelected, {}},
  };
}

// Blank lines are kept, and a final CR LF adds no further line. With two lines on a page
// "a\r\nb\r\nc" gives {a, b} and {c}. What lies behind the last permitted page is dropped.
std::vector<std::vector<std::string>> pagesOf(std::string_view text, std::size_t linesPerPage,
                                              std::size_t mostPages) {
  std::vector<std::vector<std::string>> pages;
  while (!text.empty()) {
    const std::size_t end = std::min(text.find("\r\n"), text.size());
    if (pages.empty() || pages.back().size() == linesPerPage) {
      if (pages.size() == mostPages) break;
      pages.emplace_back();
    }
    pages.back().emplace_back(text.substr(0, end));
    text.remove_prefix(std::min(end + 2, text.size()));
  }
  return pages;
}

// Letters of the window's size, or smaller when the longest line needs it.
Lettering letteringOnPaper(PrintJob& job, std::string_view text) {
  const Paper& paper = job.paper();
  // A page of 3300 dots and 279.4 mm has 300 dots per inch, so letters of 8 points get lines about
  // 40 dots high.
  const double dotsPerInch = paper.height * 25.4 / paper.heightMm;
  Lettering letters;
  letters.lineHeight = editFont().points * 1.2 * dotsPerInch / 72;
  std::size_t longest = 0;
  for (std::size_t from = 0; from < text.size();) {
    const std::size_t end = std::min(text.find('\n', from), text.size());
    longest = std::max(longest, end - from);
    from = end + 1;
  }
  // Measured as a row of M, so that the longest line fits whatever its letters are. If it is 3000
  // dots wide on paper of 2400, a line height of 40 becomes 32. The product is formed in long long
  // so that it can't overflow an int.
  const int width = job.page().measure(std::string(longest, 'M'), letters).width;
  if (width > paper.width)
    letters.lineHeight =
        std::max(static_cast<int>(1LL * letters.lineHeight * paper.width / width), 1);
  return letters;
}

// Empty, or why it was not printed.
std::string printOnPaper(const std::string& title, std::string_view text) {
  if (text.empty()) return "";
  std::string problem;
  const std::unique_ptr<PrintJob> job = startPrintJob(title, problem);
  if (!job) return problem;
  const Lettering letters = letteringOnPaper(*job, text);
  const int ascent = job->page().measure("A", letters).ascent;
  const int linesPerPage = std::max(job->paper().height / letters.lineHeight, 1);
  bool isFirst = true;
  // Each page takes at least one character of the text, so this limit cuts nothing off.
  for (const auto& page : pagesOf(text, linesPerPage, text.size())) {
    // The job begins with a page; a new one is needed only between two.
    if (!isFirst) job->newPage();
    isFirst = false;
    int top = 0;
    for (const std::string& line : page) {
      job->page().text({0, top + ascent}, line, letters, {});
      top += letters.lineHeight;
    }
  }
  return job->send() ? "" : job->problem();
}

// All three parts must be there: "Laser,driver,LPT1:" passes, "Laser,,LPT1:" does not, as its
// second comma follows the first at once.
bool printerIsReady() {
  const std::string& device = HOSTSCREEN.printer.defaultDevice;  // "device,driver,port"
  const std::size_t first = device.find(',');
  const std::size_t second = first == device.npos ? first : device.find(',', first + 1);
  if (second == device.npos) return false;
  const std::size_t third = std::min(device.find(',', second + 1), device.size());
  return first > 0 && second > first + 1 && third > second + 1;
}

}  // namespace

// Returns 1 even when OWNER is 0 and no window is made.
int OpenMsgWin(std::string_view TITLE, int OWNER) {
  TextWindow record;
  record.name = "Message";
  record.title = std::string(TITLE) + "    Message";
  record.rows = 8;
  record.trims = true;
  openWindow(TEXTWINS.message, OWNER, std::move(record));
  return 1;
}

int OpenPrintWin(std::string_view TITLE, int OWNER) {
  TextWindow record;
  record.name = "Print";
  record.title = std::string(TITLE) + "    Print";
  record.buttons = printButtons();
  record.staysInFront = true;
  openWindow(TEXTWINS.print, OWNER, std::move(record));
  return 1;
}

// Stacks the windows from the lower edge upwards: the first stands on it, and the second begins
// two of its own heights above it.
void LayoutTextWins() {
  const ScreenRectangle& desktop = HOSTSCREEN.desktop;
  for (std::size_t i = 0; i < std::min(TEXTWINS.windows.size(), mostWindowsLaidOut); ++i) {
    TextWindow& record = TEXTWINS.windows[i];
    const HostWindow* window = hostWindow(record.window);
    if (!window) return;
    ScreenRectangle place = sizeForText(record, *window);
    place.left = desktop.left;
    // On a low screen its text would lie above the upper edge.
    place.top = std::max(desktop.bottom() - static_cast<int>(i + 1) * place.height, desktop.top);
    leaveMenuFree(place, *window);
    moveHostWindow(record.window, place);
    // Stored after all corrections, so that wasMoved compares with the place really given.
    record.laidOutAt = place;
  }
}

int MsgWinLine(std::string_view TEXT) {
  if (TEXTWINS.message < 0) return 0;
  std::string line(TEXT);
  if (!line.ends_with('\n')) line += '\n';
  append(TEXTWINS.windows[TEXTWINS.message], line);
  return 1;
}

void showMessageWindow() {
  if (TEXTWINS.message >= 0) bringToFront(TEXTWINS.windows[TEXTWINS.message]);
}

// The stop is lifted even without a display. Where windows are seen, a closed Print window is back
// before the first line comes.
void beginPrintText() {
  TEXTWINS.isPrinting = true;
  TEXTWINS.printStopped = false;
  if (windowsAreSeen() && TEXTWINS.print >= 0) witextw(printRecord());
}

void endPrintText() { TEXTWINS.isPrinting = false; }

// Unlike MsgWinLine, this adds no line end: the caller's text must bring its own.
void PrintWinLine(std::string_view TEXT) {
  if (!windowsAreSeen() || TEXTWINS.print < 0 || TEXTWINS.printStopped) return;
  append(printRecord(), TEXT);
  bringToFront(printRecord());
}

// Both callbacks keep references, so the record must stay at its address as long as the window
// exists.
void witextw(TextWindow& record) {
  if (hostWindow(record.window)) return;
  record.window = createHostWindow(record.title, record.lastPlace);
  HostWindow& window = *hostWindow(record.window);
  window.textLimit = record.editLimit;
  window.editFont = editFont();
  window.buttonFont = buttonFont();
  window.buttons = record.buttons;
  window.staysInFront = record.staysInFront;
  window.comesToFront = wasMoved(record);  // it may lie on others: that was the user's choice
  window.onResize = [&window] { layOutControls(window); };
  // Number 0 is what lets the next call create a window. The closed window's text is not kept.
  window.onDestroy = [&window, &record] {  // the next text opens it again at this place
    record.lastPlace = window.place;
    record.window = 0;
    record.shown = false;
  };
  // Needs the fonts and buttons set above, which it measures.
  layOutControls(window);
}

// The addition replaces the content if that is empty, if the addition alone reaches LIMIT, or if
// it is empty and there is no limit.
void TextWinAppend(std::string& CONTENT, std::string_view TEXT, std::size_t LIMIT) {
  std::string added;
  char before = ' ';
  for (const char c : TEXT) {
    // A line end that already has its CR is left as it is, so "a\nb\r\n" becomes "a\r\nb\r\n".
    if (c == '\n' && before != '\r') added += '\r';
    added += before = c;
  }

  const bool replaces = LIMIT > 0 ? added.size() >= LIMIT : added.empty();
  if (CONTENT.empty() || replaces) {
    CONTENT = std::move(added);
    return;
  }
  if (LIMIT > 0 && CONTENT.size() + added.size() > LIMIT) {
    // The cut is behind a line end, so the rest begins with a whole line. Without a line end in
    // the second half, all old text goes.
    const std::size_t end = CONTENT.find('\n', CONTENT.size() / 2);
    CONTENT.erase(0, end == CONTENT.npos ? end : end + 1);
  }
  CONTENT += added;
}

// On a display a failure is shown in a box. Without one, an incomplete default printer ends the
// call silently.
void HardcopyText(const TextWindow& RECORD, std::string_view TEXT) {
  const std::string title = RECORD.name.empty() ? "Hardcopy" : RECORD.name;
  if (displayIsOpen()) {
    const std::string problem = printOnPaper(title, TEXT);
    if (!problem.empty()) showHostBox({"Error", problem, "error", true}, false);
    return;
  }
  const HostPrinter& printer = HOSTSCREEN.printer;
  if (!printerIsReady()) return;
  const int lineHeight = characterSize(editFont()).height;
  const std::size_t linesPerPage = std::max(printer.pageHeight / lineHeight, 1);
  HOSTSCREEN.printed.push_back({title, pagesOf(TEXT, linesPerPage, printer.mostPages)});
}

}  // namespace quandel
