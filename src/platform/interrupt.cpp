#include "platform/interrupt.h"

#include <atomic>
#include <cerrno>

#include <poll.h>
#include <signal.h>

namespace quandel {

namespace {

std::atomic<bool> requested = false;
static_assert(std::atomic<bool>::is_always_lock_free);  // else no signal handler may touch it

extern "C" void noteInterrupt(int) { requested.store(true); }

}  // namespace

void catchInterrupts() {
  struct sigaction before {};
  sigaction(SIGINT, nullptr, &before);
  if (before.sa_handler != SIG_IGN) {  // ignored from the start: a background run
    struct sigaction action {};
    action.sa_handler = noteInterrupt;
    sigemptyset(&action.sa_mask);
    action.sa_flags = 0;  // no SA_RESTART: a read at the terminal must return
    sigaction(SIGINT, &action, nullptr);
  }
  // A reader of our output that goes away, or a limit on file sizes, makes a write fail; it must
  // not end the program while it writes a model.
  signal(SIGPIPE, SIG_IGN);
  signal(SIGXFSZ, SIG_IGN);
  // A terminal that was closed is the end of the input, at which the model is saved.
  signal(SIGHUP, SIG_IGN);
}

bool takeInterrupt() { return requested.exchange(false); }

bool interruptWaiting() { return requested.load(std::memory_order_relaxed); }

void raiseInterrupt() { requested.store(true); }

bool waitForInput(int descriptor) {
  // The signal is let in only while the system waits: one that came just before would else be slept
  // through.
  sigset_t interrupt, before;
  sigemptyset(&interrupt);
  sigaddset(&interrupt, SIGINT);
  pthread_sigmask(SIG_BLOCK, &interrupt, &before);
  bool arrived = true;
  for (;;) {
    if (takeInterrupt()) {
      arrived = false;
      break;
    }
    pollfd input{descriptor, POLLIN, 0};
    if (ppoll(&input, 1, nullptr, &before) >= 0 || errno != EINTR) break;
  }
  pthread_sigmask(SIG_SETMASK, &before, nullptr);
  // Ctrl-C clears what was typed before it: a line that came together with it was typed behind it.
  return arrived && !takeInterrupt();
}

}  // namespace quandel
