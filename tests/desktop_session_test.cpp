// The program at a desktop: its command window, on an X server of its own, with mouse and keyboard.
#include <gtest/gtest.h>

#include <memory>

#include "platform/window_server.h"
#include "testing/terminal_session.h"
#include "testing/x_server.h"

namespace quandel {
namespace {

// Runs the program with a command window on an X server and checks what comes out at the terminal
// and in its files. Two ways lead in: act and answer send mouse and keys to the display through
// xdotool, while type goes by the terminal, so a question raised by one may be answered by the
// other. The server must exist before the program starts, which is why SetUp makes it. After an
// action the tests mostly wait for a text in the terminal before they go on, since the program
// answers in its own time.
class DesktopSession : public TerminalSession {
 protected:
  std::unique_ptr<XServer> server;
  // GTEST_SKIP returns from here at once, so after a skip there is no server, and the body of the
  // test is not run.
  void SetUp() override {
    if (!XServer::isInstalled()) GTEST_SKIP() << "Xvfb or xdotool is not installed";
    if (!desktopModule()) GTEST_SKIP() << desktopModuleProblem();
    server = std::make_unique<XServer>();
  }
  // The actions pass through a shell, so names with blanks, or patterns with a $, need single
  // quotes. A failed action is reported with its text, but the test goes on.
  static void act(const std::string& actions) {
    EXPECT_EQ(std::system(("xdotool " + actions + " >/dev/null 2>&1").c_str()), 0) << actions;
  }
  // The line is put in single quotes and so must have none itself. Return is a key of its own, as
  // type would write the word.
  static void answer(const std::string& line) {
    act("type '" + line + "'");
    act("key Return");
  }
};

TEST_F(DesktopSession, CommandsComeFromMouseKeyboardAndTerminal) {
  const std::string examples = std::string(QUANDEL_SOURCE_DIR) + "/examples/";
  // Octal 303 245 is C3 A5, the letter in UTF-8. Further down the same folder is named with the
  // key aring.
  std::filesystem::create_directory("b\303\245");  // "å", as file systems have it
  std::filesystem::copy(examples + "T1.FEM", "b\303\245/T1.FEM");
  ASSERT_EQ(std::system("setxkbmap no"), 0);  // a keyboard with an "å"
  start("/HEADER=SHORT", "dumb", true);
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  ASSERT_EQ(shown.find("Cannot open display"), shown.npos) << shown;

  act("mousemove 880 135 click 1");  // Read, the ninth word: a new command moves it
  ASSERT_TRUE(waitFor("TYPE OF INTERFACE FILE?")) << shown;
  act("mousemove 880 23 click 1");  // Fem formatted
  ASSERT_TRUE(waitFor("FILE PREFIX?")) << shown;
  act("key Return");  // its default
  ASSERT_TRUE(waitFor("INTERFACE FILE NAME?")) << shown;
  answer("T9");
  ASSERT_TRUE(waitFor("FILE NOT FOUND")) << shown;
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  answer("read fem");
  ASSERT_TRUE(waitFor("FILE PREFIX?")) << shown;
  act("click 3");  // gives the command up
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  // Ctrl-C at the terminal leaves the window as it is; there it does the same.
  ASSERT_TRUE(type("\x03", "\n # ")) << shown;
  answer("read fem");
  ASSERT_TRUE(waitFor("FILE PREFIX?")) << shown;
  // Without Return: Ctrl-C in the window has to give up a question with a half typed answer.
  act("type wrong");
  act("key ctrl+c");
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  // One line in three pieces, as the letter is sent by the name of its key: read fem bå/ T1 all.
  act("type 'read fem b'");
  act("key aring");
  answer("/ T1 all");
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  ASSERT_TRUE(type("write kif ./ BACK all\n", "\n # ")) << shown;

  server->stop();  // as if the window was closed: everything is saved
  EXPECT_EQ(end(), 0) << shown;
  EXPECT_NE(read("BACK.KIF").find("GNODE"), std::string::npos);
  const std::string journal = read("QUANDEL.JNL");
  // Typed as "write kif ./ BACK all", but the journal is to have the full name of the alternative,
  // in capitals.
  EXPECT_NE(journal.find(" WRITE KIF-FORMATTED ./ BACK ALL"), journal.npos) << journal;
}

TEST_F(DesktopSession, TheTerminalShowsTheQuestionAndWhatTheWindowAnswered) {
  start("/HEADER=SHORT", "xterm", true);
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  act("mousemove 880 135 click --repeat 2 --delay 50 1");  // the second click answers nothing
  // The default and the blank behind it are part of the text.
  ASSERT_TRUE(waitFor("READ\r\n TYPE OF INTERFACE FILE? /KIU-UNFORMATTED/ ")) << shown;
  ASSERT_TRUE(type("kif\n", "FILE PREFIX? // ")) << shown;
  act("mousemove 880 400 click 1");  // all below the last alternative takes the default
  ASSERT_TRUE(waitFor("INTERFACE FILE NAME?")) << shown;
  answer("..");
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  ASSERT_TRUE(type("exit\n", "EXIT")) << shown;
  EXPECT_EQ(end(), 0) << shown;
}

TEST_F(DesktopSession, TextsComeForwardBeforeALargeCommandWindow) {
  start("/HEADER=SHORT", "dumb", true);
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  // Looks at the window under the pointer, so the pointer has to be put on the right spot first.
  // It asks up to 100 times with 50 ms between, at least five seconds before it gives up. xdotool
  // ends the title with a newline, hence the one added here.
  const auto isInFront = [&](const std::string& title) {
    const std::string found = "xdotool getmouselocation --shell | grep WINDOW | cut -d= -f2";
    for (int i = 0; i < 100; ++i) {
      std::system(("xdotool getwindowname $(" + found + ") >front 2>/dev/null").c_str());
      if (read("front") == title + "\n") return true;
      usleep(50000);
    }
    return false;
  };
  // Puts the command window over the places looked at below, so a text window is seen there only
  // if it comes forward. Four blanks in the name tell the command window from the others, whose
  // titles have two.
  const auto carryOut = [&](const std::string& command) {
    act("search --name '^QUANDEL    8' windowmove 0 0 windowsize 1024 768 windowraise");
    answer(command);
    EXPECT_TRUE(waitFor("\n # ")) << shown;
  };
  // In the second round the command window has been raised again, over a Print window that may be
  // there already.
  for (int i = 0; i < 2; ++i) {
    carryOut("print set");
    act("mousemove 300 200");
    EXPECT_TRUE(isInFront("QUANDEL  8.4-00    Print")) << read("front");
  }
  carryOut("nonsense");
  act("mousemove 30 750");
  EXPECT_TRUE(isInFront("QUANDEL  8.4-00    Message")) << read("front");
  // The next command is seen while it is typed, wherever the keyboard is.
  act("type exi");
  EXPECT_TRUE(isInFront("QUANDEL    8.4-00")) << read("front");
  // Completes the "exi" above to exit.
  answer("t");
  EXPECT_EQ(end(), 0) << shown;
}

TEST_F(DesktopSession, TheMouseEndsNoRunWhoseModelWouldBeLostUnasked) {
  const std::string examples = std::string(QUANDEL_SOURCE_DIR) + "/examples/";
  start("/HEADER=SHORT", "dumb", true);
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  answer("read fem " + examples + " T1 all");
  ASSERT_TRUE(waitFor(" ALL\r\n # ")) << shown;
  // With --sync the search waits until the box is there; else Return could go to the command
  // window. The anchors keep out longer titles with Exit in them.
  const std::string box = "search --sync --onlyvisible --name '^Exit$'";
  act("mousemove 880 214 click 1");  // Exit
  act(box);
  act("key Return");  // No is the default
  // That a command is still taken shows that the run goes on after No.
  answer("set");
  ASSERT_TRUE(waitFor("SET? /PERMANENT-WORKING-FILE/ ")) << shown;
  act("mousemove 880 500 click 1");  // the default
  ASSERT_TRUE(waitFor("WILL BE DROPPED")) << shown;
  ASSERT_TRUE(waitFor("FILE PREFIX?")) << shown;
  // Gives the command up before a file is opened, so the model is still there and the next Exit
  // has to ask again.
  answer("..");
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  act("mousemove 880 214 click 1");
  act(box);
  act("key y");
  act("key Return");
  ASSERT_TRUE(waitFor("EXIT")) << shown;
  EXPECT_EQ(end(), 0) << shown;
}

TEST_F(DesktopSession, AllWindowsStandOnTheFirstMonitor) {
  // Takes the place of the server from SetUp, which ends only after the new one is made. The
  // second monitor is the larger, so a window placed by the size of both would stand outside the
  // first.
  server = std::make_unique<XServer>("1024x768x24", "1920x1200x24");
  start("/HEADER=SHORT", "dumb", true);
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  ASSERT_TRUE(type("print set\n", "\n # ")) << shown;
  for (const char* title : {"Message", "Print", "^QUANDEL    8"}) {
    // The geometry comes as shell assignments such as X=24 and WIDTH=1000, which the next command
    // reads in from the file. These two make 1024, which just fits.
    const std::string search = "xdotool search --sync --onlyvisible --name '" + std::string(title) +
                               "' getwindowgeometry --shell >place";
    ASSERT_EQ(std::system(search.c_str()), 0);
    EXPECT_EQ(std::system(". ./place; test $((X + WIDTH)) -le 1024 -a $((Y + HEIGHT)) -le 768"), 0)
        << title << "\n"
        << read("place");
  }
  ASSERT_TRUE(type("exit\n", "EXIT")) << shown;
  EXPECT_EQ(end(), 0) << shown;
}

TEST_F(DesktopSession, AProgramInTheBackgroundIsDrivenByItsWindow) {
  startInBackground("xterm");
  // Here it serves as a wait: the window must be visible before the pointer moves and the typing
  // begins.
  act("search --sync --onlyvisible --name '^QUANDEL    8'");
  act("mousemove 600 300");
  answer("read nonsense");
  ASSERT_TRUE(waitFor("?NONSENSE?  ILLEGAL ALTERNATIVE")) << shown;
  answer("..");
  answer("exit");
  ASSERT_TRUE(waitFor("ended with ")) << shown;
  EXPECT_TRUE(waitFor("0")) << shown;
  EXPECT_EQ(end(), 0) << shown;
}

TEST_F(DesktopSession, EndsWhenTheTerminalIsClosedAtAQuestion) {
  start("/HEADER=SHORT", "dumb", true);
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  ASSERT_EQ(shown.find("Cannot open display"), shown.npos) << shown;
  ASSERT_TRUE(type("read fem\n", "FILE PREFIX?")) << shown;
  close(terminal);
  int status = -1;
  pid_t ended = 0;
  // waitpid gives 0 while the program runs, so this waits about ten seconds at most, 1000 times 10
  // ms.
  for (int i = 0; i < 1000 && ended == 0; ++i) {
    ended = waitpid(program, &status, WNOHANG);
    if (ended == 0) usleep(10000);
  }
  // A program that hangs must not outlive the test.
  if (ended == 0) kill(program, SIGKILL);
  EXPECT_EQ(ended, program) << "it still runs";
  // The closing line in the journal shows an orderly end, not merely that the process is gone.
  EXPECT_NE(read("QUANDEL.JNL").find("CLOSED DATE"), std::string::npos);
}

}  // namespace
}  // namespace quandel
