#include "platform/terminal.h"

#include <cerrno>
#include <utility>

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <sys/stat.h>
#include <termios.h>
#include <unistd.h>

#include "platform/byte_files.h"
#include "platform/interrupt.h"
#include "platform/letters.h"
#include "platform/line_editor.h"
#include "platform/processes.h"

namespace quandel {

namespace {

// What was read from standard input and not yet asked for.
struct InputBuffer {
  std::string text;
  std::size_t taken = 0;     // characters of `text` that were delivered
  std::size_t searched = 0;  // characters of `text` known to hold no further line end
};
InputBuffer inputBuffer;

bool linesAreBuffered() { return inputBuffer.taken < inputBuffer.text.size(); }

bool linesWereLost = false;

struct TerminalQuestion {
  enum {
    none,
    waiting,      // its prompt will be shown by the line editor, or in the foreground
    shown,        // the cursor stands behind it
    edited,       // the line editor has the line
    interrupted,  // by other lines: its prompt is shown again when its line is awaited
  } state = none;
  std::string prompt;
  TypedLine typed = TypedLine::Unfinished;
  std::string line;  // so far
};
TerminalQuestion question;

void showPrompt() {
  (void)writeBytes(STDOUT_FILENO, question.prompt);
  question.state =
      question.prompt.ends_with('\n') ? TerminalQuestion::none : TerminalQuestion::shown;
}

// Makes room for another line.
void interruptQuestion() {
  if (question.state == TerminalQuestion::waiting) showPrompt();
  if (question.state == TerminalQuestion::shown) question = {};
  if (question.state != TerminalQuestion::edited) return;
  leaveLine();
  (void)writeBytes(STDOUT_FILENO, "\n");
  question.state = TerminalQuestion::interrupted;
}

// What reads in the background is stopped by the system until the user fetches it.
void comeToForeground() {
  termios settings{};
  if (tcgetattr(STDIN_FILENO, &settings) == 0) (void)tcsetattr(STDIN_FILENO, TCSANOW, &settings);
}

bool readEditedLine(std::string& line, bool& interrupted) {
  constexpr int betweenLooks = 200;  // another program may have had the terminal
  pollfd input{STDIN_FILENO, POLLIN, 0};
  if (question.state == TerminalQuestion::none) question.state = TerminalQuestion::waiting;
  do {
    if (takeInterrupt()) {
      interruptQuestion();
      question = {};
      interrupted = true;
      return false;
    }
    if (!terminalIsOurs()) comeToForeground();
    if (terminalIsOurs() && offerTerminalLine()) break;
  } while (poll(&input, 1, betweenLooks) <= 0 || interruptWaiting() || !terminalLineIsWhole());
  const TerminalQuestion answered = std::exchange(question, {});
  line = answered.line;
  return answered.typed == TypedLine::Taken;
}

// Moves the next line out of the buffer; with `atEnd` also a last one without a line end.
bool takeLine(std::string& line, bool atEnd) {
  InputBuffer& in = inputBuffer;
  const std::size_t end = in.text.find('\n', in.searched);
  if (end == std::string::npos) {
    in.searched = in.text.size();
    if (!atEnd || in.taken == in.text.size()) return false;
    line = in.text.substr(in.taken);
    in = {};
  } else {
    line = in.text.substr(in.taken, end - in.taken);
    in.taken = in.searched = end + 1;
  }
  if (!line.empty() && line.back() == '\r') line.pop_back();
  return true;
}

}  // namespace

void openStandardStreams() {
  for (const int descriptor : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO}) {
    // The lowest free number is given: with those below in place, this one.
    if (fcntl(descriptor, F_GETFD) == -1) (void)open("/dev/null", O_RDWR);
  }
}

bool inputIsTerminal() { return isatty(STDIN_FILENO) == 1; }

bool terminalIsOurs() { return inputIsTerminal() && tcgetpgrp(STDIN_FILENO) == getpgrp(); }

bool inputLeadsNowhere() {
  struct stat input {
  }, nowhere{};
  return fstat(STDIN_FILENO, &input) == 0 && stat("/dev/null", &nowhere) == 0 &&
         S_ISCHR(input.st_mode) && input.st_rdev == nowhere.st_rdev;
}

bool outputIsTerminal() { return isatty(STDOUT_FILENO) == 1; }

bool errorsFollowOutput() {
  struct stat output {
  }, errors{};
  return fstat(STDOUT_FILENO, &output) == 0 && fstat(STDERR_FILENO, &errors) == 0 &&
         output.st_dev == errors.st_dev && output.st_ino == errors.st_ino;
}

void showOnTerminal(std::string_view line) {
  interruptQuestion();
  std::string room;
  if (!writeBytes(STDOUT_FILENO, std::string(lineText(line, room)) + '\n')) linesWereLost = true;
}

void promptOnTerminal(std::string_view text) {
  if (question.state != TerminalQuestion::waiting) interruptQuestion();
  if (question.state != TerminalQuestion::waiting) question = {TerminalQuestion::waiting};
  std::string room;
  question.prompt += text == "\n" ? text : lineText(text, room);
  const bool isInBackground = inputIsTerminal() && !terminalIsOurs();
  if (text.ends_with('\n') || (!isInBackground && !linesCanBeEdited())) showPrompt();
}

bool offerTerminalLine() {
  if (question.typed != TypedLine::Unfinished || linesAreBuffered()) return true;
  if (question.state == TerminalQuestion::none || question.state == TerminalQuestion::shown)
    return false;
  if (!linesCanBeEdited()) {
    showPrompt();
  } else {
    beginLine(question.prompt);
    question.state = TerminalQuestion::edited;
  }
  return false;
}

bool terminalLineIsWhole() {
  if (question.state != TerminalQuestion::edited) return true;
  question.typed = takeKeys(question.line);
  return question.typed != TypedLine::Unfinished;
}

void showAnswerOnTerminal(std::string_view answer) {
  const TerminalQuestion answered = std::exchange(question, {});
  const bool isEdited = answered.state == TerminalQuestion::edited;
  if (isEdited) leaveLine();
  if ((!isEdited && answered.state != TerminalQuestion::shown) || !terminalIsOurs()) return;
  const std::string_view behindTyped = isEdited && !answered.line.empty() ? "\n" : "";
  std::string room;
  (void)writeBytes(STDOUT_FILENO,
                   std::string(behindTyped).append(lineText(answer, room)).append("\n"));
}

void showError(std::string_view line) {
  std::string room;
  (void)writeBytes(STDERR_FILENO, std::string(lineText(line, room)) + '\n');
}

bool terminalLinesWereLost() { return linesWereLost; }

std::string_view waitingPipeInput() {
  struct stat input;
  const bool isPipe =
      fstat(STDIN_FILENO, &input) == 0 && (S_ISFIFO(input.st_mode) || S_ISSOCK(input.st_mode));
  return isPipe ? std::string_view(inputBuffer.text).substr(inputBuffer.taken) : "";
}

bool readFromTerminal(std::string& line, bool& interrupted) {
  line.clear();
  interrupted = false;
  const bool isEdited = question.state == TerminalQuestion::edited;
  if (inputIsTerminal() && !terminalIsOurs() && !isEdited && !interruptWaiting())
    comeToForeground();
  if (isEdited || (!linesAreBuffered() && linesCanBeEdited()))
    return readEditedLine(line, interrupted);
  if (question.state == TerminalQuestion::waiting ||
      question.state == TerminalQuestion::interrupted)
    showPrompt();
  question = {};
  while (!takeLine(line, false)) {
    InputBuffer& in = inputBuffer;
    if (!waitForInput(STDIN_FILENO)) {
      interrupted = true;
      if (inputIsTerminal()) {
        in = {};  // the line being typed; half a line of a pipe goes on with the next read
        if (outputIsTerminal()) (void)writeBytes(STDOUT_FILENO, "\n");
      }
      return false;
    }
    in.text.erase(0, in.taken);
    in.searched -= in.taken;
    in.taken = 0;
    const std::size_t filled = in.text.size();
    in.text.resize(filled + 65536);
    const ssize_t got = read(STDIN_FILENO, in.text.data() + filled, 65536);
    const int errorNumber = errno;
    in.text.resize(filled + static_cast<std::size_t>(got > 0 ? got : 0));
    if (got > 0) continue;
    if (got < 0 && (errorNumber == EINTR || errorNumber == EAGAIN)) continue;
    if (got < 0) showError("Standard input cannot be read: " + systemErrorText(errorNumber));
    return takeLine(line, true);
  }
  return true;
}

}  // namespace quandel
