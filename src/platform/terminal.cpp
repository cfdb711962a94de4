#include "platform/terminal.h"

#include <cerrno>
#include <utility>

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/byte_files.h"
#include "platform/interrupt.h"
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

bool linesWereLost = false;

// A prompt that the line editor shows, which draws it again while the line changes.
std::string waitingPrompt;

void showWaitingPrompt() { (void)writeBytes(STDOUT_FILENO, std::exchange(waitingPrompt, {})); }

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
  if (!waitingPrompt.empty()) showWaitingPrompt();
  if (!writeBytes(STDOUT_FILENO, std::string(line) + '\n')) linesWereLost = true;
}

void promptOnTerminal(std::string_view text) {
  waitingPrompt += text;
  if (text.ends_with('\n') || !linesCanBeEdited()) showWaitingPrompt();
}

void showError(std::string_view line) { (void)writeBytes(STDERR_FILENO, std::string(line) + '\n'); }

bool terminalLinesWereLost() { return linesWereLost; }

bool readFromTerminal(std::string& line, bool& interrupted) {
  line.clear();
  interrupted = false;
  if (inputBuffer.text.empty() && inputIsTerminal() && linesCanBeEdited()) {
    const TypedLine typed = editLine(std::exchange(waitingPrompt, {}), line);
    interrupted = typed == TypedLine::Interrupted;
    if (interrupted) (void)writeBytes(STDOUT_FILENO, "\n");
    return typed == TypedLine::Taken;
  }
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
