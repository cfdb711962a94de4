// text_windows.h: the Message window and the Print window.
#pragma once
#include <cstddef>
#include <deque>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows.h"

namespace quandel {

struct TextWindow {
  std::string name, title;
  int ownerWindow = 0;
  int window = 0;  // number of its host window, 0 while it does not exist
  std::size_t editLimit = 10000;
  int rows = 24, columns = 80;
  bool trims = false;  // drops the older half of its text when it is full
  bool staysInFront = false;
  bool shown = false;
  int lines = 0;                            // of its text
  ScreenRectangle lastPlace{10, 10, 0, 0};  // where the window was when it was closed
  ScreenRectangle laidOutAt;                // where LayoutTextWins put it
  std::vector<HostButton> buttons;
};
struct TextWindows {
  std::deque<TextWindow> windows;  // in the order of their creation; at most 10 are laid out
  int message = -1, print = -1;    // index, -1 none
  bool printStopped = false;       // by its button, until the next PRINT
  bool isPrinting = false;         // the command PRINT runs
};
extern TextWindows TEXTWINS;

int OpenMsgWin(std::string_view TITLE, int OWNER);
int OpenPrintWin(std::string_view TITLE, int OWNER);
void LayoutTextWins();
int MsgWinLine(std::string_view TEXT);  // 0: there is no Message window
void showMessageWindow();               // in front of the others
// On a display, what PRINT says is also in the Print window, which comes to the front: all between
// these two.
void beginPrintText();
void endPrintText();
void PrintWinLine(std::string_view TEXT);
void witextw(TextWindow& record);  // creates the window of a record that has none
// Lines get CR LF. A LIMIT above 0 drops the older half when the text would become longer.
void TextWinAppend(std::string& CONTENT, std::string_view TEXT, std::size_t LIMIT);
// On the default printer. On a display, a box tells why it can't be printed.
void HardcopyText(const TextWindow& RECORD, std::string_view TEXT);

}  // namespace quandel
