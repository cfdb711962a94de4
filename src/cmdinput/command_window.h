// command_window.h: what passes between the prompts and the graphic command window above them.
//
// Without a window every question goes to the terminal or the command-input file.
#pragma once
#include <string>
#include <vector>

namespace quandel {

struct CommandWindowState {
  bool active = false;
  bool showRequests = false;  // alternatives and value requests are handed over
  int terminalUnit = 5;
  // Opens the window when the first question is asked; null: there will be none.
  void (*open)() = nullptr;
  // Fills LINE and answers 1, 0 for no line, -1 for the end of input.
  int (*readLine)(int UNIT, std::string& LINE) = nullptr;
  // Greater than 0 when the user asked to abort and confirmed it.
  int (*abortKey)() = nullptr;
  // Asked when the mouse is about to end the run: false when the user wants to go on.
  bool (*mayEnd)() = nullptr;
  // A command was aborted: answers that still wait for its questions are void.
  bool wasAborted = false;

  bool takesRequests(int unit) const {
    return unit == terminalUnit && (open != nullptr || (active && showRequests));
  }
};
extern CommandWindowState CMDWINSTATE;

struct CommandWindowRequest {
  std::string prompt;   // 50 characters
  std::string message;  // what was answered so far
  bool alternativesMode = false;
  bool valueMode = false;
  bool numberField = false;
  bool list = false;
  std::string defaultText;                // 100 characters
  int defaultAlternative = -1;            // for a value request nonzero: no default
  std::vector<std::string> alternatives;  // 30 characters each
  std::vector<int> markers;
  std::string kindName;  // "Integer", "Real", "Text"
};
extern CommandWindowRequest CMDWINREQ;

struct WindowTitle {
  std::string program;
  std::string version;
};
extern WindowTitle WINTITLE;

// Before a question: opens the window if it is to answer what is read from the unit.
void openCommandWindow(int unit);
bool windowAnswers(int unit);
// Input from the graphic command window: 1 a line, 0 none, -1 end of input.
int GRCMDW(int UNIT, std::string& LINE);
// Greater than 0: the running command is to be aborted. Ctrl-C counts as confirmed.
int CheckAbortKey();
bool mouseMayEndRun();

}  // namespace quandel
