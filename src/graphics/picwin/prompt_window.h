// prompt_window.h: the question that is being asked (CMDWINREQ), as the command window shows it:
// the prompt with what was typed, and the answers that can be clicked.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

// The names of what can be clicked in the command window; a number within each follows.
enum ClickedName : int {
  alternativeName = 4094,
  learnedButtonName = 4093,
  redrawName = 4092,  // 4091 are the lists
  fitName = 4090,
  zoomInName = 4089,  // to a part that is marked in the picture
  zoomOutName = 4088,
  rotateName = 4087,
  learnName = 4086,
  linkedButtonName = 4085,
  toggleButtonName = 4084,
  selectionItemName = 4081,
  backgroundName = 4080,
  alongXName = 4079,
  alongYName = 4078,
  alongZName = 4077,
  defaultViewName = 4076,
  drawingName = 4075,
  moveName = 4074,
};

// Another prompt with the line typed so far, and a text above it.
void PRMBOX(std::string_view TEXT, std::string_view PROMPT, std::string_view LINE);
// The prompt of the question, and the line typed so far. Also shows the lists of the items chosen.
void PRMWIN(std::string_view LINE);
void CMDLIN(std::string_view TEXT);  // a text at the right end of the prompt window
void ALTWIN();                       // the alternatives, or the default of a value

struct AlternativesShown {
  int page = 0;
  static constexpr int nextPage = 4095;  // the number of the entry that leads there
  std::vector<std::string> answers;      // by the number within alternativeName, from 1
  int largeBox = 0;                      // the number of the box below all others
};
extern AlternativesShown ALTERNATIVESSHOWN;

// The order in which alternatives are shown: by name, with END, #, DELETE and EXIT at the end.
std::vector<std::size_t> alternativesInOrder(const std::vector<std::string>& alternatives,
                                             bool sorted);

}  // namespace quandel
