/*
 * Draws the prompt and the clickable answers of the question held in CMDWINREQ. PRMWIN and PRMBOX
 * share drawPrompt, while ALTWIN fills its window through AlternativesList. A clickable answer is
 * stored in ALTERNATIVESSHOWN.answers as its entry is made, and the entry carries the resulting
 * count as its number. ALTWIN empties that list before it draws, so numbers fit the latest drawing
 * and no earlier one.
 */
#include "graphics/picwin/prompt_window.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "foundation/text/text_fields.h"
#include "graphics/picwin/list_windows.h"
#include "graphics/picwin/menu_column.h"
#include "graphics/picwin/window_drawing.h"
#include "graphics/plov.h"

namespace quandel {

AlternativesShown ALTERNATIVESSHOWN;

namespace {

using Kept = WindowPicture::Kept;

// Draws the entries of the alternatives window and notes what each answers.
class AlternativesList {
 public:
  explicit AlternativesList(const WindowPicture& picture) : lines_(picture.surface) {}

  void showValueRequest() {
    const CommandWindowRequest& request = CMDWINREQ;
    lines_.addHeading("Give " + request.kindName);
    // When an alternative is the default, the window ends after the heading, without a default
    // entry or large box.
    if (request.defaultAlternative != 0) return;
    const std::string_view value = trimmedBoth(request.defaultText);
    // An empty default is written as a quoted blank so that there is something to see; the answer
    // behind it is an empty line all the same.
    addDefault(value.empty() ? "' '" : value);
    addLargeBox();
  }

  void showAlternatives() {
    const CommandWindowRequest& request = CMDWINREQ;
    const int standard = request.defaultAlternative;
    // The typed default gets an entry of its own when no alternative is the default, so there are
    // not two of them.
    const bool hasNumber = request.numberField && standard == 0;
    if (hasNumber) addDefault(trimmedBoth(request.defaultText));

    const std::vector<std::size_t> order = alternativesInOrder(request.alternatives, request.list);
    const std::size_t bottomLine = standard >= 1 || hasNumber ? 1 : 0;
    // At least one line is left for alternatives, however low the window. With room for 10 lines
    // and the large box below, 9 remain; 20 alternatives do not fit, so 8 go on a page, the ninth
    // line is for the page entry, and there are (20 + 7) / 8 = 3 pages.
    std::size_t room = static_cast<std::size_t>(std::max(lines_.room(), 2));
    room -= std::min(room - 1, bottomLine);
    const bool hasPages = order.size() > room;
    const std::size_t onPage = hasPages ? std::max<std::size_t>(room - 1, 1) : room;
    const std::size_t pages = (order.size() + onPage - 1) / onPage;
    // The page number may run past the last page and then starts over: page 5 of 3 gives 2, the
    // last one. The test for no pages keeps the remainder from dividing by zero.
    const std::size_t page =
        pages == 0 ? 0 : static_cast<std::size_t>(ALTERNATIVESSHOWN.page) % pages;
    const std::size_t end = std::min(order.size(), (page + 1) * onPage);
    for (std::size_t i = page * onPage; i < end; ++i) {
      const std::string& text = request.alternatives[order[i]];
      // The default counts from 1 and the order from 0. A negative default is taken as 0, which
      // matches no entry.
      if (order[i] + 1 == static_cast<std::size_t>(std::max(standard, 0))) {
        lines_.add(answering("", {text, Entry::Look::standard}));
      } else if (request.markers[order[i]] != 0) {
        // A marked alternative is shown without a name, a number or a stored answer, so a click on
        // it has nothing to give.
        lines_.add({.text = text, .isDimmed = true});
      } else {
        lines_.add(answering(text, {text}));
      }
    }
    if (hasPages) {
      // Fills up a short last page, so that the page entry stays on the same line. With 8 on a
      // page and 20 in all, the third page shows 4 and skips 24 - 20 = 4 lines.
      lines_.skip((page + 1) * onPage - end);
      const std::string next = "More: " + std::to_string(page + 1) + " of " + std::to_string(pages);
      // This entry does not go through answering: its number is no place in the answers, and no
      // line belongs to it.
      lines_.add({.text = next,
                  .look = Entry::Look::pressed,
                  .isValue = true,
                  .name = alternativeName,
                  .number = AlternativesShown::nextPage});
    }
    if (bottomLine > 0) addLargeBox();
  }

 private:
  // An empty line takes the default, however long that is.
  void addDefault(std::string_view value) {
    lines_.add(answering("", {.text = value, .look = Entry::Look::standard, .isValue = true}));
  }
  // It is what Return is at the keyboard: the line typed so far, or the default.
  void addLargeBox() {
    lines_.addAtBottom(answering("", {" "}));
    // Read after answering has stored the box's line, so the size is the box's own number.
    ALTERNATIVESSHOWN.largeBox = static_cast<int>(ALTERNATIVESSHOWN.answers.size());
  }
  // The line is stored first, so the new size is the entry's number: entry 1 finds its line in
  // answers[0].
  static Entry answering(std::string_view line, Entry entry) {
    ALTERNATIVESSHOWN.answers.emplace_back(line);
    entry.name = alternativeName;
    entry.number = static_cast<int>(ALTERNATIVESSHOWN.answers.size());
    return entry;
  }

  EntryLines lines_;
};

// The prompt stands in a frame: sunken where an answer is awaited, raised once one is being typed.
void drawPrompt(std::string_view text, std::string_view prompt, std::string_view line,
                Relief relief) {
  const WindowPicture picture(promptWindow, PICNUM(promptKind), Kept::no);
  const SurfaceData& surface = picture.surface;
  const float margin = 6 * surface.pixelWidth, room = surface.width - 2 * margin;
  // Two lines from the middle downwards, or higher up in a low window.
  const float letters = KRNSTA.character.height, step = 1.8F * letters;
  // With letters 1 high and a surface 6 high, the prompt stands at 3 - 1.8 = 1.2 and the text at
  // 3. On a surface 3 high the limits apply: 0.45 for the prompt and 2.05 for the text, which
  // keeps both inside.
  const float second = std::max(surface.height / 2 - step, 0.45F * letters);
  const float first = std::min(second + step, surface.height - 0.95F * letters);
  writeAt(margin, first, fittingEnd(trimmedBoth(text), room));

  // Of a long line the end is seen: there it is being typed.
  const std::string shownPrompt = fittingEnd(prompt, room);
  const std::string begun = line.empty() ? shownPrompt : shownPrompt + "  " + std::string(line);
  const std::string shown = fittingEnd(begun, room);
  // The frame is measured around the prompt as it stands at the margin. Once the front has been
  // cut off, the prompt is no longer there and a frame would surround the wrong letters.
  if (shown == begun) {
    std::array<float, 4> x{}, y{};
    float endX = 0, endY = 0;
    DATCBX(margin, second, widthOf(shownPrompt), 1, endX, endY, x, y);
    const float above = 0.2F * letters;  // capitals are taller than they say
    const DrawnBox box = {x[0], x[1], y[0], y[2] + above};
    drawOutline(box.grownBy(3 * surface.pixelWidth, 2 * surface.pixelHeight), relief);
    SETCOL(textColour);
  }
  writeAt(margin, second, shown);
}

}  // namespace

// Returns places in the given list and not the texts, so that ALTWIN's list can still reach the
// marker and the default number belonging to each one.
std::vector<std::size_t> alternativesInOrder(const std::vector<std::string>& alternatives,
                                             bool sorted) {
  constexpr std::array<std::string_view, 4> last = {"END", "#", "DELETE", "EXIT"};
  std::vector<std::size_t> order(alternatives.size());
  std::iota(order.begin(), order.end(), std::size_t{0});
  // Ordinary names get 0, the four closing words 1 to 4. EXIT, B, END, A have the ranks 4, 0, 1, 0
  // and come out as A, B, END, EXIT, which is 3, 1, 2, 0.
  const auto rank = [&](std::size_t i) {
    const auto found = std::ranges::find(last, trimmed(alternatives[i]));
    return found == last.end() ? 0 : found - last.begin() + 1;
  };
  if (!sorted) return order;
  std::ranges::stable_sort(order, [&](std::size_t a, std::size_t b) {
    const auto rankA = rank(a), rankB = rank(b);
    // Equal closing words compare as neither before the other, as a sort requires, and the stable
    // sort keeps them in the order given.
    return rankA != rankB ? rankA < rankB : rankA == 0 && alternatives[a] < alternatives[b];
  });
  return order;
}

void PRMBOX(std::string_view TEXT, std::string_view PROMPT, std::string_view LINE) {
  drawPrompt(TEXT, PROMPT, LINE, Relief::raised);
}

void PRMWIN(std::string_view LINE) {
  drawPrompt(CMDWINREQ.message, CMDWINREQ.prompt, LINE,
             LINE.empty() ? Relief::sunken : Relief::raised);
  const std::vector<SelectionItem>& items = MENUCOLUMN.items;
  // The lists belong to chosen items of the menu column; without a chosen one they are hidden.
  if (std::ranges::none_of(items, &SelectionItem::isChosen)) return hideLists();
  for (std::size_t i = 0; i < items.size(); ++i) {
    if (items[i].isChosen()) openLists(static_cast<int>(i) + 1);
  }
}

void CMDLIN(std::string_view TEXT) {
  SELDWI(promptWindow);
  const SurfaceData surface = DSPDAT();
  // Window and viewport both cover the surface, so the measures below are in its own units.
  WINDW({0, surface.width, 0, surface.height});
  VPORT({0, surface.width, 0, surface.height});
  const float left = 0.75F * surface.width, margin = 2 * surface.pixelWidth;
  BGNPIC(1);
  IDEN();
  SOFCHA(0);
  SETCSZ(usualLetters);
  drawFilled({left + margin, surface.width - margin, margin, surface.height - margin},
             Relief::sunken);
  SETCOL(textColour);
  writeAt(left + 3 * margin, surface.height / 2,
          fittingEnd(trimmed(TEXT), surface.width - left - 6 * margin));
  ENDPIC();
  SELDWI(pictureWindow);
}

void ALTWIN() {
  const CommandWindowRequest& request = CMDWINREQ;
  // Emptied before the modes are looked at, so a question with neither mode leaves no answers of
  // the last one behind.
  ALTERNATIVESSHOWN.answers.clear();
  ALTERNATIVESSHOWN.largeBox = 0;
  constexpr int picture = 4;
  const WindowPicture drawn(alternativesWindow, picture, Kept::yes);
  if (!request.alternativesMode && !request.valueMode) return;
  drawOutline(drawn.whole(), Relief::raised);
  AlternativesList list(drawn);
  // If both modes are set, the value request is the one shown.
  request.valueMode ? list.showValueRequest() : list.showAlternatives();
}

}  // namespace quandel
