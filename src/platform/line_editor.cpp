#include "platform/line_editor.h"

#include <cerrno>
#include <clocale>
#include <cstdio>
#include <cwchar>

#include <dlfcn.h>
#include <langinfo.h>
#include <locale.h>
#include <unistd.h>

#include "platform/interrupt.h"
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
using HistoryCall = int (*)(History*, HistoryEvent*, int, ...);
struct Libedit {
  Editor* (*start)(const char*, FILE*, FILE*, FILE*) = nullptr;
  int (*set)(Editor*, int, ...) = nullptr;
  int (*setWide)(Editor*, int, ...) = nullptr;
  const char* (*takeLine)(Editor*, int*) = nullptr;
  void (*resize)(Editor*) = nullptr;
  History* (*startHistory)() = nullptr;
  HistoryCall history = nullptr;
};
enum EditorSetting { promptFunction = 0, keyMap = 2, keyBinding = 4, historySource = 10 };
constexpr int characterReader = 13;
enum HistorySetting { setSize = 1, enterLine = 10, setUnique = 20 };
constexpr int linesKept = 1000;

struct LineEditor {
  Libedit library;
  Editor* editor = nullptr;  // null when lines can't be edited
  History* history = nullptr;
  locale_t letters = nullptr;
  std::string prompt;
  TypedLine outcome = TypedLine::Taken;
  bool isStarted = false;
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
  return all != nullptr ? all : users;
}

extern "C" char* promptOfLine(Editor*) { return lineEditor.prompt.data(); }

// One character; 0 at the end of the input, -1 when Ctrl-C came.
extern "C" int readCharacter(Editor*, wchar_t* character) {
  std::mbstate_t state{};
  for (;;) {
    if (!waitForInput(STDIN_FILENO)) {
      lineEditor.outcome = TypedLine::Interrupted;
      return -1;
    }
    char byte = 0;
    const ssize_t got = read(STDIN_FILENO, &byte, 1);
    if (got < 0 && (errno == EINTR || errno == EAGAIN)) continue;
    if (got <= 0) {
      lineEditor.outcome = TypedLine::Ended;
      return 0;
    }
    const std::size_t size = std::mbrtowc(character, &byte, 1, &state);
    if (size == static_cast<std::size_t>(-2)) continue;  // the character goes on
    if (size == static_cast<std::size_t>(-1)) *character = L'?';
    return 1;
  }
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
         find(library, "el_gets", calls.takeLine) && find(library, "el_resize", calls.resize) &&
         find(library, "history_init", calls.startHistory) &&
         find(library, "history", calls.history);
}

void start() {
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
  at.library.setWide(at.editor, characterReader, readCharacter);
}

}  // namespace

bool linesCanBeEdited() {
  if (!lineEditor.isStarted) start();
  return lineEditor.editor != nullptr;
}

TypedLine editLine(std::string_view prompt, std::string& line) {
  LineEditor& at = lineEditor;
  const TypedLetters letters;
  at.prompt = prompt;
  at.outcome = TypedLine::Taken;
  at.library.resize(at.editor);
  int size = 0;
  const char* const typed = at.library.takeLine(at.editor, &size);
  if (at.outcome == TypedLine::Interrupted) return at.outcome;
  if (typed == nullptr || size <= 0) return TypedLine::Ended;

  line.assign(typed, static_cast<std::size_t>(size));
  while (line.ends_with('\n') || line.ends_with('\r')) line.pop_back();
  if (line.find_first_not_of(' ') != line.npos) {
    HistoryEvent event{};
    at.library.history(at.history, &event, enterLine, line.c_str());
  }
  return TypedLine::Taken;
}

}  // namespace quandel
