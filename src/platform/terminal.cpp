#include "platform/terminal.h"

#include <cerrno>

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <unistd.h>

#include "platform/byte_files.h"
#include "platform/interrupt.h"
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

enum class Waited { Ready, Interrupted };

// Waits for input or for Ctrl-C. The signal is let in only while the system waits: one that came
// just before would else be slept through.
Waited waitForInput() {
  sigset_t interrupt, before;
  sigemptyset(&interrupt);
  sigaddset(&interrupt, SIGINT);
  pthread_sigmask(SIG_BLOCK, &interrupt, &before);
  Waited result = Waited::Ready;
  for (;;) {
    if (takeInterrupt()) {
      result = Waited::Interrupted;
      break;
    }
    pollfd input{STDIN_FILENO, POLLIN, 0};
    if (ppoll(&input, 1, nullptr, &before) >= 0 || errno != EINTR) break;
  }
  pthread_sigmask(SIG_SETMASK, &before, nullptr);
  return result;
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

bool outputIsTerminal() { return isatty(STDOUT_FILENO) == 1; }

void showOnTerminal(std::string_view line) {
  if (!writeBytes(STDOUT_FILENO, std::string(line) + '\n')) linesWereLost = true;
}

void promptOnTerminal(std::string_view text) { (void)writeBytes(STDOUT_FILENO, text); }

void showError(std::string_view line) { (void)writeBytes(STDERR_FILENO, std::string(line) + '\n'); }

bool terminalLinesWereLost() { return linesWereLost; }

bool readFromTerminal(std::string& line, bool& interrupted) {
  line.clear();
  interrupted = false;
  while (!takeLine(line, false)) {
    InputBuffer& in = inputBuffer;
    if (waitForInput() == Waited::Interrupted) {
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
