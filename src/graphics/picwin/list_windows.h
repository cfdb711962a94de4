// list_windows.h: two windows below the alternatives, each with ten lines of a list that belongs to
// an item of the menu column. A click on a line answers with its text.
//
//   LISTWINDOWS.lists[0] = {.title = "BEAMS", .lines = {"BEAM 1", "BEAM 2"}};
//   LSTWIN(1);      // makes its window, which stays hidden
//   openLists(3);   // item 3 was switched on
#pragma once
#include <array>
#include <span>
#include <string>
#include <vector>

namespace quandel {

struct ListWindow {
  enum State { planned, hidden, shown };
  static constexpr int anyItem = -1;

  std::string title;               // at most 8 characters
  std::vector<std::string> lines;  // sorted, of at most 8 characters
  int item = anyItem;
  State state = planned;
  int firstShown = 1;                // of the lines, from 1
  std::vector<std::string> visible;  // as drawn last
};
struct ListWindows {
  std::array<ListWindow, 2> lists;
};
extern ListWindows LISTWINDOWS;

// What a click finds: this name, the list, and one of its parts. Lines are the parts 1 to 10.
inline constexpr int listName = 4091;
enum ListPart : int { scrollBarPart = 100, upArrowPart, downArrowPart };

void LSTWIN(int LIST);     // draws list 1 or 2, or both (0)
void openLists(int item);  // shows the lists of an item
void hideLists();
// Acts on a click at a height in the list's window; HIT: the picture and the names in it. 1: TEXT
// is the line that was clicked; 0: the list was scrolled or opened.
[[nodiscard]] int LSTPCK(std::span<const int> HIT, float Y, std::string& TEXT);
void TXTSIZ(float SIZE);  // letters of the lists, in millimetres

}  // namespace quandel
