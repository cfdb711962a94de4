// display.h: windows by number, from 1, on whatever display there is.
//
// A window without a parent is one of the screen. One with a parent is an area of it. Each has a
// picture of its own, which stays: nobody has to draw it again. What was drawn appears when the
// program waits for an event or calls refreshWindows.
#pragma once
#include <deque>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/window_server.h"

namespace quandel {

// Opens the display that DISPLAY names; false, with a reason in displayProblem(), without one.
bool openDisplay();
std::string displayProblem();
// In its place, a display that lives in memory and delivers these events, one for each call that
// takes one. Behind the last one every wait answers Lost.
struct ScriptedEvent {
  int window = 0;  // as numbered here
  WindowEvent event;
  bool isAbort = false;
};
bool openMemoryDisplay(const ScreenData& screen, std::deque<ScriptedEvent> events);
void closeDisplay();
bool displayIsOpen();
ScreenData screenData();

struct WindowPlan {
  std::string title;
  ScreenRectangle place;  // of its contents: on the screen, or in its parent
  int parent = 0;
  std::function<void(const WindowEvent&)> onEvent;
  WindowRole role = WindowRole::Main;
};
int createWindow(const WindowPlan& plan);  // its number; 0 without a display
void destroyWindow(int window);            // with its areas
void raiseWindow(int window);
// Raises the window of an area whose beginning lies below a window of text.
void uncoverArea(int window);
void showWindow(int window, Shown shown);
void placeWindow(int window, ScreenRectangle place);
ScreenRectangle clientPlace(int window);
Canvas* windowCanvas(int window);  // null when there is no such window
void setWindowTitle(int window, std::string_view title);
// 0 to 16: 0 the arrow, 1 a cross, 3 upwards, 5 busy, 8 for letters. Areas have their own.
void setCursor(int window, int shape);

// Drawn over the picture, never into it.
enum class Band { None, Line, Box };
void setRubberBand(int window, Band band, Point from = {}, Point to = {});

bool dispatchEvent();  // hands the next event to its window; false when none waits
void refreshWindows();
// While a command runs: hands over what has arrived, and shows what was drawn.
void tendWindows();

enum class Waited { Event, TerminalLine, Interrupt, Lost, Timeout };
// Waits for an event, for a line at the terminal when there is one, or for Ctrl-C. Below 0 ms: as
// long as it takes.
Waited waitForEvent(int milliseconds);

bool takeAbortKey();  // whether Shift+Esc was pressed since the last call
int modifierKeys();
std::string clipboardText();
void offerClipboard(std::string_view text);
void beep();

struct Box {
  std::string caption, text;
  std::vector<std::string> buttons;
  int usual = 0;  // the one that Return takes, from 0
};
int askBox(const Box& box);  // the button chosen, from 0; the last one when the box was closed

}  // namespace quandel
