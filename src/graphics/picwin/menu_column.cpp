/*
 * Draws the column of buttons and answers what the parts of pictures stand for. MENBAR fills two
 * windows from MENUCOLUMN, giving buttons and items the numbers that look them up there again;
 * BUTADD only adds to the data, so its button appears with the next MENBAR. The other half works
 * on PICLAYER.items: itemOf goes from a picture and a name to the words of an item, from which
 * ITMTXT, PICKEY and PICHGH take text, key and colour.
 */
#include "graphics/picwin/menu_column.h"

#include <algorithm>
#include <array>
#include <cstdint>

#include "foundation/text/text_fields.h"
#include "graphics/picwin/prompt_window.h"
#include "graphics/picwin/window_drawing.h"
#include "graphics/plov.h"

namespace quandel {

MenuColumn MENUCOLUMN;

namespace {

using Look = Entry::Look;

void drawButtons(MenuButton::Place place, EntryLines& lines) {
  int number = 0;
  for (const MenuButton& button : MENUCOLUMN.buttons) {
    // Counts before the filter, so that the number is the one MENUCOLUMN.button takes, whichever
    // place is drawn.
    ++number;
    if (button.place != place) continue;
    if (button.kind == MenuButton::separator || button.kind == MenuButton::learn) {
      lines.addSeparator();
    }
    // Such a button goes on from here and is drawn as a button too, below its separator and
    // heading.
    if (button.kind == MenuButton::learn) lines.addHeading("Misc:");
    if (button.kind == MenuButton::separator && button.text.empty()) continue;
    if (button.kind == MenuButton::separator || button.kind == MenuButton::label) {
      lines.addHeading(button.text);
      continue;
    }
    lines.add({.text = button.text,
               .look = button.isPressed ? Look::pressed : Look::framed,
               .name = button.name,
               .number = number});
  }
}

void drawSelection(EntryLines& lines) {
  // Without items the buttons placed among them are left out as well.
  if (MENUCOLUMN.items.empty()) return;
  lines.addSeparator();
  lines.addHeading("Select:");
  drawButtons(MenuButton::selection, lines);
  int number = 0;
  for (const SelectionItem& item : MENUCOLUMN.items) {
    lines.add({.text = item.text,
               .look = item.isToggled ? Look::pressed : Look::framed,
               .isDimmed = !item.isOn,
               .name = selectionItemName,
               .number = ++number});
  }
}

// Null when nothing is known of it.
const std::array<int, 11>* itemOf(int picture, int name) {
  const PictureItems& known = PICLAYER.items;
  const auto number = known.itemOfName.find({picture, name});
  if (number == known.itemOfName.end()) return nullptr;
  const auto item = known.items.find(number->second);
  return item == known.items.end() ? nullptr : &item->second;
}

std::string itemText(const std::array<int, 11>& item, std::size_t part) {
  std::string text;
  for (std::size_t word = itemTexts + 2 * part; word < itemTexts + 2 * part + 2; ++word) {
    for (unsigned shift = 0; shift < 32; shift += 8) {
      // Unsigned, so that the shift brings in zeros. The lowest byte comes first: 0x20202041 gives
      // A and three blanks.
      text += static_cast<char>(static_cast<std::uint32_t>(item[word]) >> shift & 255);
    }
  }
  return std::string(trimmedBoth(text));
}

}  // namespace

void MENBAR() {
  CLRDWI(menuColumn);
  {
    const WindowPicture picture(menuHeadings, PICNUM(headingsKind), WindowPicture::Kept::yes);
    drawOutline(picture.whole(), Relief::raised);
    EntryLines lines(picture.surface);
    lines.addHeading("View:");
    drawButtons(MenuButton::headings, lines);
    drawSelection(lines);
  }
  const WindowPicture picture(menuEntries, PICNUM(entriesKind), WindowPicture::Kept::yes);
  drawOutline(picture.whole(), Relief::raised);
  EntryLines lines(picture.surface);
  drawButtons(MenuButton::entries, lines);
}

void BUTADD(std::string_view LABEL, std::span<const std::string> LINES) {
  constexpr std::size_t labelField = 8;
  // The vector may move its buttons, so pointers from MENUCOLUMN.button are lost here.
  MENUCOLUMN.buttons.push_back({.name = learnedButtonName,
                                .text = std::string(trimmed(LABEL.substr(0, labelField))),
                                .commands = {LINES.begin(), LINES.end()}});
}

std::string ITMTXT(std::span<const int> HIT) {
  if (HIT.size() < 2) return "";
  const std::array<int, 11>* item = itemOf(HIT[0], HIT[1]);
  if (!item) return "";
  const int kind = (*item)[itemKind];
  std::size_t parts = kind == 2 ? 1 : kind == 1 ? 2 : 0;
  if (kind == 1 && (*item)[itemParts] == 3) parts = 3;
  std::string text;
  for (std::size_t part = 0; part < parts; ++part) {
    const std::string next = itemText(*item, part);
    // Empty texts leave no gap: BEAM, nothing and 12 make BEAM 12.
    if (!text.empty() && !next.empty()) text += ' ';
    text += next;
  }
  return text;
}

int PICKEY(int PICTURE, int NAME) {
  const std::array<int, 11>* item = itemOf(PICTURE, NAME);
  return item ? (*item)[itemKey] : 0;
}

void PICHGH(int PICTURE) {
  const auto& names = PICLAYER.items.itemOfName;
  // The names are sorted by picture first, so this is the lowest name from 0 on in the picture, or
  // one of a later picture, or the end. Its item gives the colour for the whole picture.
  const auto first = names.lower_bound({PICTURE, 0});
  int colour = faceColour;
  if (first != names.end() && first->first[0] == PICTURE) {
    if (const std::array<int, 11>* item = itemOf(PICTURE, first->first[1])) {
      colour = (*item)[itemColour];
    }
  }
  VISPIC(PICTURE, 1);
  HGHPIC(PICTURE, colourIndex(colour));
  PICLAYER.items.highlighted = PICTURE;
}

// Raised pictures are remembered until -1 resets them and empties the set, so a second -1 changes
// nothing. PICTURE 0 and numbers below -1 are ignored.
void PICPRI(int PICTURE, int PRIORITY) {
  std::set<int>& raised = PICLAYER.items.prioritised;
  if (PICTURE > 0) {
    PRIPIC(PICTURE, PRIORITY);
    raised.insert(PICTURE);
  } else if (PICTURE == -1) {
    for (const int picture : raised) PRIPIC(picture, PRIORITY);
    raised.clear();
  }
}

}  // namespace quandel
