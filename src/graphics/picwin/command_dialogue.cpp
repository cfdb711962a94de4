#include "graphics/picwin/command_dialogue.h"

#include <algorithm>
#include <array>
#include <utility>

#include "foundation/system/named_entries.h"
#include "foundation/text/text_editing.h"
#include "foundation/text/text_fields.h"
#include "graphics/drivers/screen/screen_state.h"
#include "graphics/picwin/list_windows.h"
#include "graphics/picwin/menu_column.h"
#include "graphics/picwin/prompt_window.h"
#include "graphics/picwin/views.h"
#include "graphics/picwin/window_layer.h"
#include "graphics/plov.h"
#include "platform/display.h"

namespace quandel {

CommandDialogueState COMMANDDIALOGUE;

namespace {

enum ControlCode : int { cancelLine = 3, paste = 22 };
enum Answer : int { windowClosed = -1, elsewhere = 0, given = 1 };

// ---- What the user does ----

struct UserAction {
  enum Kind { none, click, key, resized, closed, other } kind = none;
  enum Button { left = 1, middle, right };  // `value` of a click
  int value = 0;
  int window = 0;
  float height = 0;  // of the pointer in the window
};

// The pointer's shapes in the windows while an answer is awaited, and while a command runs.
void setCursors(bool isWaiting) {
  constexpr int cursorTool = 901, arrow = 0, letters = 8, busy = 5;
  for (int window = 1; window <= PWDTAB.highest; ++window) {
    const int shape = !isWaiting ? busy : window == promptWindow ? letters : arrow;
    ECHTOL(cursorTool, std::array{window, shape}, {});
  }
}

UserAction nextAction() {
  constexpr int windowEvents = 911, noEcho = 5;
  if (std::deque<char>& pasted = COMMANDDIALOGUE.pasted; !pasted.empty()) {
    const char code = pasted.front();
    pasted.pop_front();
    return {UserAction::key, static_cast<unsigned char>(code), promptWindow};
  }
  std::array<int, 4> event{};
  std::array<float, 4> position{};
  ECHTOL(PICLAYER.inputDevice, std::array{noEcho}, {});
  ECHTOL(windowEvents, std::array{1}, {});
  const int tool = INWAIT(-1, std::array{PICLAYER.inputDevice}, event, position);
  ECHTOL(windowEvents, std::array{0}, {});
  if (tool <= 0) return {};

  UserAction action{UserAction::other, event[0], 0, position[1]};
  READWI(action.window);
  switch (event[1]) {
    case ScreenEvent::button: {
      constexpr int rightOfScreen = 2;
      action.kind = UserAction::click;
      if (event[0] != UserAction::left) {
        action.value = event[0] == rightOfScreen ? UserAction::right : UserAction::middle;
      }
      break;
    }
    case ScreenEvent::character:
      action.kind = UserAction::key;
      break;
    case ScreenEvent::resized:
      action.kind = UserAction::resized;
      break;
    case ScreenEvent::closed:
      action.kind = UserAction::closed;
      break;
    default:
      break;
  }
  return action;
}

void pasteClipboard() {
  const std::string text = clipboardText();
  std::deque<char>& pasted = COMMANDDIALOGUE.pasted;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '\n' && i > 0 && text[i - 1] == '\r') continue;
    pasted.push_back(text[i] == '\n' ? '\r' : text[i]);
  }
}

// What lies under the pointer: the picture, the name and the numbers within it.
using Hit = std::array<int, 8>;
Hit clickedPart(int window) {
  constexpr int hitTool = 3, areaFollows = 5;
  SELDWI(window);
  const SurfaceData surface = DSPDAT();
  ECHTOL(hitTool, std::array{areaFollows, 1}, std::array{surface.pixelWidth, surface.pixelHeight});
  Hit hit{};
  int count = 0;
  SMPHIT(hitTool, hit, count);
  SELDWI(pictureWindow);
  return hit;
}

void layOutAgain() {
  PWDSIZ();
  SELDWI(pictureWindow);
  RDRDWI(pictureWindow);
  MENBAR();
}

void showButtons(int name, bool isPressed) {
  for (MenuButton& button : MENUCOLUMN.buttons) {
    if (button.name == name) button.isPressed = isPressed;
  }
  MENBAR();
}

// Answers whether the button shows the model in another way.
bool changeView(int name) {
  constexpr int view = 1, zUpwards = 3, zoomIn = 3, zoomOut = 4;
  switch (name) {
    case redrawName:
      break;
    case fitName:
      FITVEW();
      break;
    case zoomInName:
    case zoomOutName:
      (void)ZOMTWO(name == zoomInName ? zoomIn : zoomOut);  // has told the user
      break;
    case rotateName:
      ROTDRG();
      break;
    case moveName:
      ZOMDRG();
      break;
    case alongXName:
      SETVEW(view, {1, 0, 0}, zUpwards);
      break;
    case alongYName:
      SETVEW(view, {0, 1, 0}, zUpwards);
      break;
    case alongZName:
      SETVEW(view, {0, 0, 1}, zUpwards);
      break;
    case defaultViewName: {
      SpaceVector<float> direction{};
      DEFVEW(direction);
      SETVEW(view, direction, zUpwards);
      FITVEW();
      break;
    }
    default:
      return false;
  }
  return true;
}

// ---- A question ----

class Question {
 public:
  Answer ask(std::string& line) {
    ALTERNATIVESSHOWN.page = 0;
    PICPRI(-1, 5);
    MENBAR();
    showQuestion();
    setCursors(true);
    const Answer answer = wait(line);
    setCursors(false);
    return answer;
  }

 private:
  void showQuestion() const {
    ALTWIN();
    LSTWIN(0);
    PRMWIN(typed_.text);
  }

  // Whoever draws the model does it here.
  void redrawPicture() const {
    setCursors(false);
    (void)CallByName("PICT-REDRAW");  // there may be no model
    MENBAR();
    showQuestion();
    setCursors(true);
  }

  Answer wait(std::string& line) {
    while (!COMMANDDIALOGUE.isClosed) {
      const UserAction action = nextAction();
      switch (action.kind) {
        case UserAction::none:
          return elsewhere;
        case UserAction::closed:
          COMMANDDIALOGUE.isClosed = true;
          break;
        case UserAction::resized:
          layOutAgain();
          showQuestion();
          break;
        case UserAction::click:
          if (clicked(action, line)) return given;
          break;
        case UserAction::key:
          if (typed(action.value, line)) return given;
          break;
        default:
          break;
      }
    }
    return windowClosed;
  }

  bool typed(int code, std::string& line) {
    if (code == paste) {
      pasteClipboard();
      return false;
    }
    const bool isFinished = typed_.take(code);
    if (isFinished) line = typed_.text;
    // Of a text that is pasted only the result is shown.
    if (!isFinished && COMMANDDIALOGUE.pasted.empty()) PRMWIN(typed_.text);
    return isFinished;
  }

  // Whether the click answers the question.
  bool clicked(const UserAction& action, std::string& line) {
    if (action.value == UserAction::right) {
      line = "..";
      return true;
    }
    if (action.value != UserAction::left) return false;
    const Hit hit = clickedPart(action.window);
    const int name = hit[1], number = hit[2];
    switch (name) {
      case listName:
        return LSTPCK(hit, action.height, line) == 1;
      case drawingName: {
        std::string text = " ";
        int index = number;
        setCursors(false);
        CallEntryStrI(GetEntryPtr("PICT-DRAWRUT"), text, index);
        setCursors(true);
        return false;
      }
      case alternativeName:
        return tookAlternative(number, line);
      case learnName:
        learnOrEnd();
        return false;
      case linkedButtonName:
      case learnedButtonName:
        return tookButton(name, number, line);
      case toggleButtonName:
        toggle(MENUCOLUMN.button(number));
        MENBAR();
        return false;
      case selectionItemName:
        if (number >= 1 && number <= static_cast<int>(MENUCOLUMN.items.size())) {
          SelectionItem& item = MENUCOLUMN.items[static_cast<std::size_t>(number) - 1];
          item.isToggled = !item.isToggled;
          MENBAR();
          PRMWIN(typed_.text);
        }
        return false;
      default:
        if (changeView(name)) redrawPicture();
        return false;
    }
  }

  static bool tookAlternative(int number, std::string& line) {
    const std::vector<std::string>& answers = ALTERNATIVESSHOWN.answers;
    if (number == AlternativesShown::nextPage) {
      ++ALTERNATIVESSHOWN.page;
      ALTWIN();
      return false;
    }
    if (number < 1 || number > static_cast<int>(answers.size())) return false;
    TXQUOT(trimmedBoth(answers[static_cast<std::size_t>(number) - 1]), line);
    return true;
  }

  static void toggle(MenuButton* button) {
    if (button) button->isPressed = !button->isPressed;
  }

  static bool tookButton(int name, int number, std::string& line) {
    MenuButton* button = MENUCOLUMN.button(number);
    if (!button || button->commands.empty()) return false;
    std::deque<std::string>& toPlay = COMMANDDIALOGUE.toPlay;
    toPlay.assign(button->commands.begin(), button->commands.end());
    line = toPlay.front();
    toPlay.pop_front();
    if (name == linkedButtonName) {
      toggle(MENUCOLUMN.button(button->linked));
      toggle(button);
    }
    return true;
  }

  void learnOrEnd() {
    CommandDialogueState& state = COMMANDDIALOGUE;
    if (state.isLearning) {
      state.isLearning = false;
      std::erase(state.learnedLines, "");
      if (!state.learnedLines.empty()) BUTADD(state.learnedName, state.learnedLines);
    } else {
      state.learnedName = askForName();
      state.isLearning = !state.learnedName.empty();
      state.learnedLines.clear();
    }
    showButtons(learnName, state.isLearning);
    PRMWIN(typed_.text);
  }

  // Empty: given up.
  static std::string askForName() {
    TypedLine name;
    for (;;) {
      PRMBOX("Learn - Name - Sequence of commands - Learn", "Give button name", name.text);
      const UserAction action = nextAction();
      if (action.kind == UserAction::none || action.kind == UserAction::closed) {
        COMMANDDIALOGUE.isClosed |= action.kind == UserAction::closed;
        return "";
      }
      if (action.kind == UserAction::resized) layOutAgain();
      if (action.kind == UserAction::key && name.take(action.value)) return name.text;
      if (action.kind != UserAction::click) continue;
      if (action.value == UserAction::left) return name.text;
      if (action.value == UserAction::right) return "";
      name.text.clear();
    }
  }

  TypedLine typed_;
};

}  // namespace

bool TypedLine::take(int code) {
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
    case cancelLine:
      text.clear();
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

void learnAnswer(std::string_view answer, bool isCommand) {
  constexpr std::size_t lineField = 80;
  constexpr std::string_view defaultAnswer = ",";
  std::vector<std::string>& lines = COMMANDDIALOGUE.learnedLines;
  const std::string_view text = isBlank(answer) ? defaultAnswer : trimmed(answer);
  if (isCommand || lines.empty() || lines.back().size() + 1 + text.size() > lineField) {
    lines.emplace_back(text);
  } else {
    lines.back().append(" ").append(text);
  }
}

int readWindowLine(int UNIT, std::string& LINE) {
  CommandDialogueState& state = COMMANDDIALOGUE;
  if (!CMDWINSTATE.active || UNIT != CMDWINSTATE.terminalUnit) return elsewhere;
  if (state.isClosed) return windowClosed;
  Answer answer = given;
  LINE.clear();
  if (!state.toPlay.empty()) {
    LINE = std::move(state.toPlay.front());
    state.toPlay.pop_front();
  } else {
    answer = Question().ask(LINE);
  }
  if (answer == given && state.isLearning) learnAnswer(LINE, CMDWINREQ.prompt.starts_with('#'));
  return answer;
}

}  // namespace quandel
