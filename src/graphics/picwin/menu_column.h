// menu_column.h: the buttons beside the picture, and what the parts of pictures stand for.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

struct MenuButton {
  // The left half of the column, there above the items that can be chosen, or the right half.
  enum Place { headings, selection, entries } place = headings;
  enum Kind { command, learn, label, separator } kind = command;
  int name = 0;  // what a click finds (ClickedName); 0: it cannot be clicked
  std::string text;
  std::vector<std::string> commands;  // lines that a click gives, one after the other
  int linked = 0;                     // number of the button that changes with this one
  bool isPressed = false;
};

// What can be chosen in the picture.
struct SelectionItem {
  std::string text;
  bool isOn = false, isToggled = false;  // the program offers it, and the user wants it
  int data = 0;                          // handed to "PICT-PRINT"
  int colour = 0;                        // of its labels
  bool isChosen() const { return isOn && isToggled; }
};

struct MenuColumn {
  std::vector<MenuButton> buttons;  // numbered from 1
  std::vector<SelectionItem> items;
  MenuButton* button(int number) {
    const bool exists = number >= 1 && number <= static_cast<int>(buttons.size());
    return exists ? &buttons[number - 1] : nullptr;
  }
  SelectionItem* item(int number) {
    const bool exists = number >= 1 && number <= static_cast<int>(items.size());
    return exists ? &items[number - 1] : nullptr;
  }
};
extern MenuColumn MENUCOLUMN;

void MENBAR();                                                            // draws it
void BUTADD(std::string_view LABEL, std::span<const std::string> LINES);  // adds a learned button

// ---- Parts of pictures (PICLAYER.items) ----

// Words of an item. Texts have four characters in a word, the first in the lowest byte.
enum ItemWord : std::size_t {
  itemKind = 0,  // 1 texts, 2 one text, 3 nothing to show
  itemColour = 1,
  itemKey = 3,
  itemTexts = 4,   // two or three of 8 characters
  itemParts = 10,  // 3: three texts
};

// HIT: a picture and the names in it.
std::string ITMTXT(std::span<const int> HIT);  // the text of the item that was hit
int PICKEY(int PICTURE, int NAME);             // its key; 0: there is none
void PICHGH(int PICTURE);                      // highlights a picture
// Above 0: raises a picture. -1: all that were raised get this priority.
void PICPRI(int PICTURE, int PRIORITY);

}  // namespace quandel
