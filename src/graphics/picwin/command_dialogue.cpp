/*
 * Supplies lines of input from the windows in place of a terminal. readWindowLine first uses up
 * the lines in COMMANDDIALOGUE.waiting; when there are none, a Question shows the menu,
 * alternatives, list and prompt and handles user actions until one of them yields an answer. A
 * click may yield several lines, of which the first is returned and the rest wait for later calls.
 * While learning is on, the answers are also gathered as the commands of a new button.
 */
#include "graphics/picwin/command_dialogue.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <utility>

#include "foundation/system/named_entries.h"
#include "foundation/text/text_editing.h"
#include "foundation/text/text_fields.h"
#include "graphics/picwin/list_windows.h"
#include "graphics/picwin/menu_column.h"
#include "graphics/picwin/picture_selection.h"
#include "graphics/picwin/prompt_window.h"
#include "graphics/picwin/user_actions.h"
#include "graphics/picwin/views.h"
#include "graphics/plov.h"

namespace quandel {

CommandDialogueState COMMANDDIALOGUE;

namespace {

constexpr int paste = 22;  // Ctrl-V
// readWindowLine returns these numbers to its caller; line holds an answer only with given.
enum Answer : int { windowClosed = -1, elsewhere = 0, given = 1 };

// The pointer's shapes in the windows while an answer is awaited, and while a command runs.
void setCursors(bool isWaiting) {
  constexpr int cursorTool = 901;
  enum { cross = 1, upwards = 3, busy = 5, letters = 8 };
  constexpr std::array shapes = {cross, letters, cross, upwards, upwards, upwards, upwards};
  for (int window = 1; window <= PWDTAB.highest; ++window) {
    // Window n takes entry n - 1. There are seven shapes, and at() throws for a window beyond
    // them, so a further window needs a further shape.
    const int shape = isWaiting ? shapes.at(static_cast<std::size_t>(window) - 1) : busy;
    ECHTOL(cursorTool, std::array{window, shape}, {});
  }
}

void layOutAgain() {
  PWDSIZ();
  SELDWI(pictureWindow);
  RDRDWI(pictureWindow);
  MENBAR();
}

// Changes only the stored state; the column shows it when MENBAR draws it next.
void showButtons(int name, bool isPressed) {
  for (MenuButton& button : MENUCOLUMN.buttons) {
    if (button.name == name) button.isPressed = isPressed;
  }
}

// Accepts null, so that the result of a button search can be passed on untested.
void toggle(MenuButton* button) {
  if (button) button->isPressed = !button->isPressed;
}

// The program draws its pictures anew.
void redrawPictures() {
  // The busy shape lasts as long as the redraw; afterwards the pending question gets its cursors
  // back.
  setCursors(false);
  (void)CallByName("PICT-REDRAW");
  setCursors(true);
}

void viewAlong(const SpaceVector<float>& direction) {
  constexpr int view = 1, zUpwards = 3;
  SETVEW(view, direction, zUpwards);
}

// What the buttons do with the view. False: it is none of them.
bool changeView(int button) {
  // The caller redraws the pictures whenever this returns true, which is why the redraw button
  // needs no action of its own and a zoom counts even if it failed.
  constexpr int zoomIn = 3, zoomOut = 4;
  switch (button) {
    case redrawName:
      return true;
    case fitName:
      FITVEW();
      return true;
    case zoomInName:
    case zoomOutName:
      (void)ZOMTWO(button == zoomInName ? zoomIn : zoomOut);  // it has told the user
      return true;
    case rotateName:
      ROTDRG();
      return true;
    case moveName:
      ZOMDRG();
      return true;
    case alongXName:
    case alongYName:
    case alongZName:
      viewAlong({button == alongXName ? 1.0F : 0.0F, button == alongYName ? 1.0F : 0.0F,
                 button == alongZName ? 1.0F : 0.0F});
      return true;
    // Fitting comes after the new direction is set, so that it works on the view as it will be
    // seen.
    case defaultViewName: {
      SpaceVector<float> direction{};
      DEFVEW(direction);
      viewAlong(direction);
      FITVEW();
      return true;
    }
    default:
      return false;
  }
}

// Empty: given up.
std::string askForButtonName() {
  DialogueLine name;
  while (!USERACTIONS.isClosed) {
    PRMBOX("Learn - Name - Sequence of commands - Learn", "Give button name", name.text);
    const UserAction action = nextAction();
    if (action.kind == UserAction::none) break;
    if (action.kind == UserAction::resized) {
      layOutAgain();
      ALTWIN();
    }
    // take returns true for Enter, which accepts the name as typed, even an empty one.
    if (action.kind == UserAction::key && name.take(action.value)) return name.text;
    // The second click of a pair is ignored. Of the others, left accepts the name, right gives up,
    // and a remaining button clears the text so that typing starts afresh.
    if (action.kind != UserAction::click || action.isSecond) continue;
    if (action.value == UserAction::left) return name.text;
    if (action.value == UserAction::right) break;
    name.text.clear();
  }
  return "";
}

// Ending adds a button only if something was learned. Beginning needs a name: a blank one leaves
// learning off, and the learn button then shows as not pressed.
void beginOrEndLearning() {
  CommandDialogueState& state = COMMANDDIALOGUE;
  if (state.isLearning) {
    state.isLearning = false;
    if (!state.learnedLines.empty()) BUTADD(state.learnedName, state.learnedLines);
  } else {
    state.learnedName = askForButtonName();
    state.isLearning = !isBlank(state.learnedName);
    state.learnedLines.clear();
  }
  showButtons(learnName, state.isLearning);
}

// ---- A question ----

class Question {
 public:
  // Each question starts on the first page of the alternatives. The waiting cursors last exactly
  // as long as wait does, so the busy shape is back before the answer is processed.
  Answer ask(std::string& line) {
    ALTERNATIVESSHOWN.page = 0;
    PICPRI(-1, usualPriority);
    show();
    setCursors(true);
    const Answer answer = wait(line);
    setCursors(false);
    return answer;
  }

 private:
  static constexpr int usualPriority = 5;

  void show() const {
    MENBAR();
    ALTWIN();
    LSTWIN(0);
    PRMWIN(typed_.text);
  }

  Answer wait(std::string& line) {
    while (!USERACTIONS.isClosed) {
      // Worked out anew for every action, since the one before may have changed the menu items or
      // the selection.
      const bool showsParts = !MENUCOLUMN.items.empty() && selectionEcho() == PointerEcho::none;
      const UserAction action = nextAction(selectionEcho(), showsParts);
      switch (action.kind) {
        case UserAction::none:
          // No action at all is not an empty answer: the caller learns that the line has to come
          // from elsewhere.
          return elsewhere;
        case UserAction::resized:
          layOutAgain();
          show();
          break;
        case UserAction::pressed:
          pressed_ = action;
          break;
        case UserAction::moved:
          followDrag(action);
          break;
        case UserAction::click: {
          // The click that ends a drag only closes it and answers nothing. Both drag fields are
          // reset here, ready for the next press.
          const bool wasDragged = std::exchange(isDragged_, false);
          pressed_.reset();
          // The first one may have answered the question before.
          if (!wasDragged && !action.isSecond && clicked(action, line)) return given;
          break;
        }
        case UserAction::key:
          if (typed(action.value, line)) return given;
          break;
        default:
          break;
      }
    }
    return windowClosed;
  }

  // Shows what the pointer passes in the picture while a button is held.
  void followDrag(const UserAction& action) {
    if (!pressed_ || pressed_->window != pictureWindow || action.window != pictureWindow) return;
    constexpr float fewestPixels = 5;
    const SurfaceData surface = DSPDAT();
    // More than five pixels in either direction make a drag, the pixel size turning them into the
    // units of the positions: at 0.5 per pixel, more than 2.5. Once set the mark stays, even if
    // the pointer returns to its start.
    isDragged_ |= std::abs(action.at.x - pressed_->at.x) > fewestPixels * surface.pixelWidth ||
                  std::abs(action.at.y - pressed_->at.y) > fewestPixels * surface.pixelHeight;
    if (isDragged_) CMDLIN(textsAtPointer());
  }

  bool typed(int code, std::string& line) {
    // The key itself adds no text; it only fetches the clipboard and leaves the question open.
    if (code == paste) {
      pasteClipboard();
      return false;
    }
    const bool isFinished = typed_.take(code);
    if (isFinished) line = typed_.text;
    // Of a text that is pasted only the result is shown.
    if (!isFinished && USERACTIONS.pasted.empty()) PRMWIN(typed_.text);
    return isFinished;
  }

  // Whether the click answers the question.
  bool clicked(const UserAction& action, std::string& line) {
    // The right button answers \"..\" in whichever window it is clicked, so it is tested before
    // the window.
    if (action.value == UserAction::right) {
      line = "..";
      return true;
    }
    // A pick in the picture may give several lines; if it gives none, the question stays open.
    if (action.window == pictureWindow) return tookLines(pickedLines(action), line);
    if (action.value != UserAction::left) return false;
    const std::vector<PictureHit> hits = hitsAtPointer(action.window, 0);
    if (hits.empty()) return false;
    // Only the first hit counts. Its second value tells the kind of thing that was hit, its third
    // which one.
    const int name = hits.front()[1], number = hits.front()[2];
    switch (name) {
      case alternativeName:
        return tookAlternative(number, line);
      case listName:
        return LSTPCK(hits.front(), action.at.y, line) == 1;
      case linkedButtonName:
      case learnedButtonName:
        return tookButton(number, line);
      default:
        changeMenu(name, number);
        return false;
    }
  }

  // Buttons that answer nothing.
  void changeMenu(int name, int number) const {
    if (name == learnName) {
      beginOrEndLearning();
    } else if (name == toggleButtonName) {
      MenuButton* button = MENUCOLUMN.button(number);
      toggle(button);
      // A number without a button leaves the selection of everything off.
      PICTURESELECTION.selectsAll = button && button->isPressed;
    } else if (name == selectionItemName) {
      if (SelectionItem* item = MENUCOLUMN.item(number)) item->isToggled = !item->isToggled;
    } else if (name == backgroundName) {
      BACDRW();
    } else if (name == drawingName) {
      std::string none = " ";
      CallEntryStrI(GetEntryPtr("PICT-DRAWRUT"), none, number);
    } else if (changeView(name)) {
      redrawPictures();
    }
    show();
  }

  bool tookAlternative(int number, std::string& line) const {
    const std::vector<std::string>& answers = ALTERNATIVESSHOWN.answers;
    // Turning the page is no answer, so the question goes on with the next alternatives.
    if (number == AlternativesShown::nextPage) {
      ++ALTERNATIVESSHOWN.page;
      ALTWIN();
      return false;
    }
    if (number < 1 || number > static_cast<int>(answers.size())) return false;
    // The large box stands for the typed text, which is returned just as Enter would return it.
    if (number == ALTERNATIVESSHOWN.largeBox) {
      line = typed_.text;
      return true;
    }
    TXQUOT(trimmedBoth(answers[number - 1]), line);
    // At a prompt that begins with '#', EXIT has to be confirmed by mouseMayEndRun; if it refuses,
    // the question remains open.
    const bool endsRun = CMDWINREQ.prompt.starts_with('#') && line == "EXIT";
    return !endsRun || mouseMayEndRun();
  }

  // The first line answers this question, the others the next ones.
  static bool tookLines(const std::vector<std::string>& lines, std::string& line) {
    if (lines.empty()) return false;
    line = lines.front();
    // Replaces the queue, so the lines of one pick or button are never mixed with older ones.
    COMMANDDIALOGUE.waiting.assign(lines.begin() + 1, lines.end());
    return true;
  }

  static bool tookButton(int number, std::string& line) {
    MenuButton* button = MENUCOLUMN.button(number);
    if (!button) return false;
    if (button->name == linkedButtonName) {
      // Both partners are toggled, so a pair in opposite states swaps them. This happens even when
      // the button has no commands and the question therefore stays open.
      toggle(MENUCOLUMN.button(button->linked));
      toggle(button);
      MENBAR();
    }
    return tookLines(button->commands, line);
  }

  DialogueLine typed_;
  std::optional<UserAction> pressed_;  // while a button is held
  bool isDragged_ = false;
};

}  // namespace

// Returns true only at the end of the line and leaves the text without the end character. Codes
// 128 to 159 and other control codes are dropped, a tab becomes one blank, and deleting in an
// empty text does nothing.
bool DialogueLine::take(int code) {
  enum { backspace = 8, tab = 9, lineFeed = 10, carriageReturn = 13, firstLetter = 32 };
  enum { deletion = 127, firstOfUpperHalf = 160 };
  switch (code) {
    case carriageReturn:
    case lineFeed:
      return true;
    case backspace:
    case deletion:
      if (!text.empty()) text.pop_back();
      return false;
    case tab:
      text += ' ';
      return false;
    default:
      if ((code >= firstLetter && code < deletion) || (code >= firstOfUpperHalf && code <= 255)) {
        text += static_cast<char>(code);
      }
      return false;
  }
}

// A command opens a new line, and the answers that follow are joined to it by blanks up to 80
// characters: behind 70 characters an answer of 9 still fits (70 + 1 + 9), one of 10 starts a new
// line. A blank command is not kept, while a blank answer is kept as a comma so that its position
// is not lost.
void learnAnswer(std::string_view answer, bool isCommand) {
  constexpr std::size_t lineField = 80;
  constexpr std::string_view defaultAnswer = ",";
  std::vector<std::string>& lines = COMMANDDIALOGUE.learnedLines;
  if (isCommand && isBlank(answer)) return;
  const std::string_view text = isBlank(answer) ? defaultAnswer : trimmed(answer);
  if (isCommand || lines.empty() || lines.back().size() + 1 + text.size() > lineField) {
    lines.emplace_back(text);
  } else {
    lines.back().append(" ").append(text);
  }
}

int readWindowLine(int unit, std::string& line) {
  CommandDialogueState& state = COMMANDDIALOGUE;
  if (!CMDWINSTATE.active || unit != CMDWINSTATE.terminalUnit) return elsewhere;
  if (USERACTIONS.isClosed) return windowClosed;
  // The mark is cleared as it is read, so an abort drops the queued lines and the pasted text just
  // once.
  if (std::exchange(CMDWINSTATE.wasAborted, false)) {
    state.waiting.clear();
    USERACTIONS.pasted.clear();
  }
  Answer answer = given;
  line.clear();
  if (!state.waiting.empty()) {
    line = std::move(state.waiting.front());
    state.waiting.pop_front();
  } else {
    // A fresh Question each time, so no typed text or drag carries over from the previous one.
    answer = Question().ask(line);
  }
  // Queued lines are learned too, since they pass through here like typed ones; a prompt beginning
  // with '#' marks the line as a command.
  if (answer == given && state.isLearning) learnAnswer(line, CMDWINREQ.prompt.starts_with('#'));
  return answer;
}

}  // namespace quandel
