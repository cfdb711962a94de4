// windows.h: windows of text, buttons and boxes, in a form that needs no display.
//
// They keep their contents, places and sizes in memory; tests press buttons, close windows and
// read what they show. A display, when there is one, is the business of the graphics.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

struct ScreenRectangle {
  int left = 0, top = 0, width = 0, height = 0;
};

struct HostButton {
  std::string label, toolTip;
  std::function<void()> action;
  ScreenRectangle place;
};

struct HostWindow {
  int number = 0;                     // what "HWND" holds: a small number
  std::string title;
  ScreenRectangle place;
  bool exists = false, visible = false, minimised = false;
  std::string text;                   // of its edit control
  std::size_t textLimit = 0;
  std::size_t selectionFrom = 0, selectionTo = 0;
  ScreenRectangle editPlace;
  std::vector<HostButton> buttons;
};

struct ShownBox {
  std::string caption, text, icon;    // icon: information, exclamation, error, question
  bool beep = false;
};

struct HostScreen {
  ScreenRectangle desktop{0, 0, 1024, 768};
  int pixelsPerInch = 96;
  int characterWidth = 7, characterHeight = 14;
  int scrollBar = 17;
  std::vector<HostWindow> windows;
  std::vector<ShownBox> boxes;        // shown so far
  std::vector<std::vector<std::string>> printedPages;
  bool hasPrinter = false;
};
extern HostScreen HOSTSCREEN;

int createHostWindow(std::string_view title, ScreenRectangle place);   // its number, from 1
HostWindow* hostWindow(int number);                                    // null when destroyed
void destroyHostWindow(int number);
// Without a display nobody could close a box: its text goes to standard error.
void showHostBox(std::string_view caption, std::string_view text, std::string_view icon, bool beep);

}  // namespace quandel
