/*
 * Tests terminal reading, lost output lines and Ctrl-C requests on real descriptors and signals. A
 * pipe or /dev/full is put in the place of a standard descriptor, the public functions are called,
 * and the old descriptor returns at the end of the scope. Descriptors and signal handling belong
 * to the whole process, so each test sets up what it needs itself.
 */
#include "platform/terminal.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>

#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include "platform/interrupt.h"

namespace quandel {
namespace {

// Takes the place of one of the process's standard descriptors for a while.
class Stand {
 public:
  // The copy is made before dup2 replaces the descriptor; the destructor puts it back and closes
  // it, so `with` stays the caller's to close.
  Stand(int standard, int with) : standard_(standard), saved_(dup(standard)) {
    dup2(with, standard);
  }
  ~Stand() {
    dup2(saved_, standard_);
    close(saved_);
  }
  Stand(const Stand&) = delete;
  Stand& operator=(const Stand&) = delete;

 private:
  int standard_, saved_;
};

TEST(Terminal, ReadsLinesOfAnyLength) {
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  const Stand input(STDIN_FILENO, ends[0]);
  const std::string longLine(300000, 'x');
  // A second thread writes, because 300000 letters are more than a pipe usually holds: write would
  // block until somebody reads.
  std::thread typist([&] {
    const std::string text = "first\r\n\n" + longLine + "\nlast";
    for (std::size_t at = 0; at < text.size();) {
      at += static_cast<std::size_t>(write(ends[1], text.data() + at, text.size() - at));
    }
    // Ends the input behind "last", which has no line end and must still come as a line.
    close(ends[1]);
  });
  std::string line;
  bool interrupted = false;
  for (const std::string& expected :
       {std::string("first"), std::string(), longLine, std::string("last")}) {
    EXPECT_TRUE(readFromTerminal(line, interrupted));
    EXPECT_EQ(line, expected);
  }
  EXPECT_FALSE(readFromTerminal(line, interrupted));
  EXPECT_FALSE(interrupted);
  typist.join();
  close(ends[0]);
}

TEST(Terminal, AnInterruptEndsAReadAndLosesNothingOfAPipe) {
  signal(SIGINT, SIG_DFL);  // a background run begins with it ignored
  catchInterrupts();
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  const Stand input(STDIN_FILENO, ends[0]);
  ASSERT_EQ(write(ends[1], "half", 4), 4);

  sigset_t interrupt, before;
  sigemptyset(&interrupt);
  sigaddset(&interrupt, SIGINT);
  // A new thread inherits the mask, so SIGINT can't be delivered to it.
  pthread_sigmask(SIG_BLOCK, &interrupt, &before);  // for the thread: the reader takes the signal
  std::thread user([] {
    usleep(20000);
    kill(getpid(), SIGINT);
  });
  pthread_sigmask(SIG_SETMASK, &before, nullptr);

  std::string line;
  bool interrupted = false;
  EXPECT_FALSE(readFromTerminal(line, interrupted));
  EXPECT_TRUE(interrupted);
  EXPECT_FALSE(interruptWaiting());
  user.join();

  // "half" was read before the interrupt and must come back joined to the rest.
  ASSERT_EQ(write(ends[1], " a line\n", 8), 8);
  EXPECT_TRUE(readFromTerminal(line, interrupted));
  EXPECT_EQ(line, "half a line");
  close(ends[0]);
  close(ends[1]);
}

TEST(Terminal, RemembersThatALineWasLost) {
  showOnTerminal("a line that arrives");
  EXPECT_FALSE(terminalLinesWereLost());
  // Each write to /dev/full fails as on a full disk.
  const int full = open("/dev/full", O_WRONLY);
  ASSERT_GE(full, 0);
  {
    const Stand output(STDOUT_FILENO, full);
    showOnTerminal("a line that does not");
  }
  close(full);
  EXPECT_TRUE(terminalLinesWereLost());
}

TEST(Interrupt, HoweverOftenTypedIsOneRequestAndNeverTheEnd) {
  signal(SIGINT, SIG_DFL);  // a background run begins with it ignored
  catchInterrupts();
  EXPECT_FALSE(takeInterrupt());
  for (int i = 0; i < 3; ++i) raise(SIGINT);
  EXPECT_TRUE(interruptWaiting());
  EXPECT_TRUE(takeInterrupt());
  EXPECT_FALSE(takeInterrupt());
}

}  // namespace
}  // namespace quandel
