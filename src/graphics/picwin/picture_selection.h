// picture_selection.h: what is picked in the picture window answers the question.
//
//   MENUCOLUMN.items = {{.text = "Beams", .isOn = true, .isToggled = true}};
//   BGNNAM(1);                                  // item 1 of the menu column, in a kept picture
//   PICLAYER.items.itemOfName[{100, 1}] = 17;   // and what stands for it: menu_column.h
#pragma once
#include <string>
#include <vector>

#include "graphics/picwin/user_actions.h"

namespace quandel {

struct PictureSelection {
  enum ReadOut {
    parts,        // a click answers with the part under the pointer
    partsWithin,  // all parts in a box, or in a polygon clicked with Shift held
    coordinates,  // of the corners of such a shape
    distance,     // between the ends of a line
  } readOut = parts;
  bool selectsAll = false;  // all items can be picked, and a click only prints what they are
  std::string begin, end;   // words around the parts of a shape
  bool hasTold = false;     // what the highlighted part is called: a click takes it
};
extern PictureSelection PICTURESELECTION;

PointerEcho selectionEcho();  // for nextAction, while a question is asked
// The lines that a click in the picture window answers; none: the question goes on.
std::vector<std::string> pickedLines(const UserAction& click);
// What lies under the pointer.
std::string textsAtPointer();

}  // namespace quandel
