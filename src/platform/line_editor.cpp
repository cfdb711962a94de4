#include "platform/line_editor.h"

#include <algorithm>
#include <cerrno>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <cwchar>
#include <utility>

#include <dlfcn.h>
#include <langinfo.h>
#include <locale.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <termios.h>
#include <unistd.h>

#include "platform/byte_files.h"
#include "platform/processes.h"
#include "platform/terminal.h"

namespace quandel {
namespace {

// What is used of libedit's interface. It is declared here, so that the program builds without it.
struct HistoryEvent {
  int number;
  const char* text;
};
using Editor = void;
using History = void;
struct LineInfo {
  const char *begin, *cursor, *end;
};
using HistoryCall = int (*)(History*, HistoryEvent*, int, ...);
struct Libedit {
  Editor* (*start)(const char*, FILE*, FILE*, FILE*) = nullptr;
  int (*set)(Editor*, int, ...) = nullptr;
  int (*setWide)(Editor*, int, ...) = nullptr;
  const char* (*takeLine)(Editor*, int*) = nullptr;
  const LineInfo* (*lineSoFar)(Editor*) = nullptr;
  void (*readSize)(Editor*) = nullptr;
  History* (*startHistory)() = nullptr;
  HistoryCall history = nullptr;
};
enum EditorSetting { promptFunction = 0, keyMap = 2, keyBinding = 4, historySource = 10 };
constexpr int characterReader = 13, keyByKey = 15, drawAnew = 20;
enum HistorySetting { setSize = 1, enterLine = 10, setUnique = 20 };
constexpr int linesKept = 1000;

struct TerminalSize {
  int rows = 0, columns = 0;
  friend bool operator==(const TerminalSize&, const TerminalSize&) = default;
};

struct LineEditor {
  Libedit library;
  Editor* editor = nullptr;  // null when lines can't be edited
  History* history = nullptr;
  locale_t letters = nullptr;
  std::string prompt;
  TerminalSize size;  // for which the line was drawn
  bool isStarted = false;
  bool hasLine = false;  // one is being typed
  bool hasEnded = false;
};
LineEditor lineEditor;

// The library takes its characters from the locale, which is another one for the rest of the
// program: there, only the letters of English have two cases.
class TypedLetters {
 public:
  TypedLetters() : before_(uselocale(lineEditor.letters)) {}
  ~TypedLetters() { uselocale(before_); }
  TypedLetters(const TypedLetters&) = delete;
  TypedLetters& operator=(const TypedLetters&) = delete;

 private:
  locale_t before_;
};

locale_t typedLetters() {
  const locale_t users = newlocale(LC_CTYPE_MASK, "", nullptr);
  const bool isPlain =
      users == nullptr || std::string_view(nl_langinfo_l(CODESET, users)).starts_with("ANSI");
  const locale_t all = isPlain ? newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr) : nullptr;
  if (all == nullptr) return users;
  if (users != nullptr) freelocale(users);
  return all;
}

extern "C" char* promptOfLine(Editor*) { return lineEditor.prompt.data(); }

// Whether something can be read, or will be within some milliseconds.
bool keysCome(int milliseconds) {
  pollfd input{STDIN_FILENO, POLLIN, 0};
  return poll(&input, 1, milliseconds) > 0;
}

// One character; 0 when there is none. A key that sends several, as an arrow, sends them at once.
extern "C" int readCharacter(Editor*, wchar_t* character) {
  constexpr int withinAKey = 100;
  std::mbstate_t state{};
  for (;;) {
    if (!keysCome(withinAKey)) return 0;
    char byte = 0;
    const ssize_t got = read(STDIN_FILENO, &byte, 1);
    if (got < 0 && (errno == EINTR || errno == EAGAIN)) return 0;
    if (got <= 0) {
      lineEditor.hasEnded = true;
      return 0;
    }
    const std::size_t size = std::mbrtowc(character, &byte, 1, &state);
    if (size == static_cast<std::size_t>(-2)) continue;  // the character goes on
    if (size == static_cast<std::size_t>(-1)) *character = L'?';
    return 1;
  }
}

// The library knows neither Ctrl with an arrow nor Insert, Page Up, Page Down and F5 to F12: it
// would type the end of what they send.
void bindFurtherKeys() {
  const auto bind = [](const std::string& key, const char* action) {
    lineEditor.library.set(lineEditor.editor, keyBinding, ("\\e[" + key).c_str(), action, nullptr);
  };
  bind("1;5C", "em-next-word");
  bind("1;5D", "ed-prev-word");
  bind("1~", "ed-move-to-beg");
  bind("4~", "ed-move-to-end");
  for (const int key : {2, 5, 6, 15, 17, 18, 19, 20, 21, 23, 24})
    bind(std::to_string(key) + "~", "ed-ignore");
}

template <class Function>
bool find(void* library, const char* name, Function& function) {
  function = reinterpret_cast<Function>(dlsym(library, name));
  return function != nullptr;
}

bool load(Libedit& calls) {
  void* library = nullptr;
  for (const char* name : {"libedit.so.2", "libedit.so.0", "libedit.so"})
    if (library == nullptr) library = dlopen(name, RTLD_NOW | RTLD_LOCAL);
  return library != nullptr && find(library, "el_init", calls.start) &&
         find(library, "el_set", calls.set) && find(library, "el_wset", calls.setWide) &&
         find(library, "el_gets", calls.takeLine) && find(library, "el_line", calls.lineSoFar) &&
         find(library, "el_resize", calls.readSize) &&
         find(library, "history_init", calls.startHistory) &&
         find(library, "history", calls.history);
}

void startEditor() {
  LineEditor& at = lineEditor;
  at.isStarted = true;
  const std::string kind = environmentValue("TERM").value_or("");
  if (kind.empty() || kind == "dumb" || !inputIsTerminal() || !outputIsTerminal()) return;
  FILE* const unheard = std::fopen("/dev/null", "we");  // for what the library says of the terminal
  if (unheard == nullptr || !load(at.library)) return;

  at.letters = typedLetters();
  const TypedLetters letters;
  at.editor = at.library.start("quandel", stdin, stdout, unheard);
  at.history = at.library.startHistory();
  if (at.editor == nullptr || at.history == nullptr) {
    at.editor = nullptr;
    return;
  }
  HistoryEvent event{};
  at.library.history(at.history, &event, setSize, linesKept);
  at.library.history(at.history, &event, setUnique, 1);
  at.library.set(at.editor, historySource, at.library.history, at.history);
  at.library.set(at.editor, promptFunction, promptOfLine);
  at.library.set(at.editor, keyMap, "emacs");
  at.library.set(at.editor, keyBinding, "^I", "ed-insert", nullptr);  // a tab is a blank here
  bindFurtherKeys();
  at.library.setWide(at.editor, characterReader, readCharacter);
  (void)std::atexit(leaveLine);
}

// Not any more when the program was stopped and another one had the terminal.
bool terminalGivesKeys() {
  termios now{};
  return tcgetattr(STDIN_FILENO, &now) == 0 && (now.c_lflag & ICANON) == 0;
}

TerminalSize terminalSize() {
  winsize now{};
  if (ioctl(STDOUT_FILENO, TIOCGWINSZ, &now) != 0) return {};
  return {now.ws_row, now.ws_col};
}

int columnsOf(std::string_view text) {
  return static_cast<int>(std::ranges::count_if(
      text, [](char byte) { return (static_cast<unsigned char>(byte) & 0xC0) != 0x80; }));
}

// The library draws a line anew where the cursor stands, and leaves the old one to its caller.
// Terminals fold a long line anew to their width, but for xterm, which cuts it.
void followSize() {
  LineEditor& at = lineEditor;
  const TerminalSize now = terminalSize();
  const TerminalSize before = std::exchange(at.size, now);
  if (now == before || now.columns <= 0) return;
  const LineInfo& line = *at.library.lineSoFar(at.editor);
  const int inFront = columnsOf(at.prompt) + columnsOf({line.begin, line.cursor});
  const bool isXterm = environmentValue("XTERM_VERSION").has_value() &&
                       environmentValue("TERM").value_or("").starts_with("xterm");
  const bool isCut = isXterm && before.columns > 0;
  const int rowsAbove = std::max(inFront - 1, 0) / (isCut ? before.columns : now.columns);
  std::string clearing = "\r";
  if (rowsAbove > 0) clearing += "\x1b[" + std::to_string(rowsAbove) + "A";
  (void)writeBytes(STDOUT_FILENO, clearing + "\x1b[J");
  at.library.readSize(at.editor);
  at.library.setWide(at.editor, drawAnew);
}

}  // namespace

bool linesCanBeEdited() {
  if (!terminalIsOurs()) return false;
  if (!lineEditor.isStarted) startEditor();
  return lineEditor.editor != nullptr;
}

void beginLine(std::string_view prompt) {
  LineEditor& at = lineEditor;
  const TypedLetters letters;
  if (at.hasLine && terminalGivesKeys()) return followSize();
  at.prompt = prompt;
  at.size = terminalSize();
  at.library.set(at.editor, keyByKey, 0);
  at.library.set(at.editor, keyByKey, 1);
  at.hasLine = true;
}

void leaveLine() {
  LineEditor& at = lineEditor;
  if (!at.hasLine || !terminalIsOurs()) return;  // else the next line begins with it
  const TypedLetters letters;
  at.library.set(at.editor, keyByKey, 0);
  at.hasLine = false;
}

TypedLine takeKeys(std::string& line) {
  constexpr char endOfInput = 4;  // Ctrl-D in an empty line
  LineEditor& at = lineEditor;
  const TypedLetters letters;
  followSize();
  do {
    int size = 0;
    const char* const typed = at.library.takeLine(at.editor, &size);
    line.assign(typed == nullptr ? "" : typed, static_cast<std::size_t>(std::max(size, 0)));
    if (at.hasEnded || (line.size() == 1 && line[0] == endOfInput)) {
      leaveLine();
      return TypedLine::Ended;
    }
    if (!line.ends_with('\n') && !line.ends_with('\r')) continue;
    leaveLine();
    while (line.ends_with('\n') || line.ends_with('\r')) line.pop_back();
    if (line.find_first_not_of(' ') != line.npos) {
      HistoryEvent event{};
      at.library.history(at.history, &event, enterLine, line.c_str());
    }
    return TypedLine::Taken;
  } while (keysCome(0));
  return TypedLine::Unfinished;
}

}  // namespace quandel
