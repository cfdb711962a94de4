// windows.h: windows of text, buttons and boxes, in a form that needs no display.
//
// They keep their contents, places and sizes in memory; tests press buttons, close windows and
// read what they show. While a display is open, text_area.cpp shows those that hold text.
#pragma once
#include <deque>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/canvas.h"

namespace quandel {

struct HostFont {
  std::string name;
  int points = 8;
};
struct CharacterSize {
  int width = 0, height = 0;  // in pixels; the height with the space between lines
};

struct HostButton {
  std::string label, toolTip;
  std::function<void()> action;
  ScreenRectangle place;  // empty: there is no room for it
};

struct HostWindow {
  int number = 0;  // what "HWND" holds: a small number
  std::string title;
  ScreenRectangle place;
  bool exists = false, visible = false, minimised = false;
  std::string text;     // of its edit control; lines end with CR LF
  int textVersion = 0;  // another one when more has changed than text added at the end
  std::size_t textLimit = 0;
  std::size_t selectionFrom = 0, selectionTo = 0;
  int firstVisibleLine = 0, firstVisibleColumn = 0;
  bool comesToFront = false;  // once, when the display shows it next
  bool staysInFront = false;  // also when another window of the program is clicked
  ScreenRectangle editPlace;
  HostFont editFont, buttonFont;
  std::vector<HostButton> buttons;
  std::function<void()> onResize;
  std::function<void()> onDestroy;  // the window still exists when it is called
};

struct ShownBox {
  std::string caption, text, icon;  // icon: information, exclamation, error, question
  bool beep = false;
};

struct HostPrinter {
  std::string defaultDevice = ",,,";  // device, driver and port; none of them: no printer
  int pageHeight = 3300;              // pixels
  std::size_t mostPages = 1000;       // no further page can be started
};
struct PrintedDocument {
  std::string title;
  std::vector<std::vector<std::string>> pages;
};

struct HostScreen {
  ScreenRectangle desktop{0, 0, 1024, 768};
  int pixelsPerInch = 96;
  int scrollBar = 17;                 // its thickness
  int frame = 4, caption = 23;        // of a window: on each side, and above its contents
  std::deque<HostWindow> windows;     // [number - 1]; none leaves it
  std::function<void()> onNewScreen;  // the display has another size or finer pixels than this
  std::vector<ShownBox> boxes;        // shown so far
  HostPrinter printer;
  std::vector<PrintedDocument> printed;
};
extern HostScreen HOSTSCREEN;

int createHostWindow(std::string_view title, ScreenRectangle place);  // its number, from 1
HostWindow* hostWindow(int number);                                   // null when destroyed
void destroyHostWindow(int number);                                   // as the user closes it
void moveHostWindow(int number, ScreenRectangle place);
ScreenRectangle clientArea(const HostWindow& window);  // left and top are 0
CharacterSize characterSize(const HostFont& font);

// Waits for the user on a display. Without one nobody could close a box: it is kept, and its text
// goes to standard error unless the user has seen it already.
void showHostBox(const ShownBox& box, bool seenAlready);

}  // namespace quandel
