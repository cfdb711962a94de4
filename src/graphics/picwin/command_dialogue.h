// command_dialogue.h: asks the user in the graphic command window.
//
//   WINSIZ(1);
//   CMDWINSTATE.readLine = readWindowLine;
#pragma once
#include <deque>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

// The answer to the question in CMDWINREQ, typed or clicked. Answers 1, 0 when a line was typed at
// the terminal instead, and -1 once the window was closed.
int readWindowLine(int unit, std::string& line);

// A line that is being typed.
struct DialogueLine {
  std::string text;
  bool take(int code);  // true: it is finished
};

// What stays between two questions.
struct CommandDialogueState {
  std::deque<std::string> waiting;  // lines that answer the next questions
  bool isLearning = false;          // the answers are kept for a button
  std::string learnedName;
  std::vector<std::string> learnedLines;
};
extern CommandDialogueState COMMANDDIALOGUE;

// Keeps an answer for the button that is being learned: in lines of up to 80 characters, each
// command in a line of its own.
void learnAnswer(std::string_view answer, bool isCommand);

}  // namespace quandel
