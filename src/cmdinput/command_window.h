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
  // Fills LINE and answers 1, 0 for no line, -1 for the end of input.
  int (*readLine)(int UNIT, std::string& LINE) = nullptr;
  // Greater than 0 when the user asked to abort and confirmed it.
  int (*abortKey)() = nullptr;
  // A command was aborted: answers that still wait for its questions are void.
  bool wasAborted = false;
};
extern CommandWindowState CMDWINSTATE;

struct CommandWindowRequest {
  std::string prompt;   // 50 characters
  std::string message;  // 72 characters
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

// Input from the graphic command window: 1 a line, 0 none, -1 end of input.
int GRCMDW(int UNIT, std::string& LINE);
// Greater than 0: the running command is to be aborted. Ctrl-C counts as confirmed.
int CheckAbortKey();

}  // namespace quandel
