/*
 * Runs typed lines, shell words and argument files through the parser and compares what can then
 * be looked up by name. The parser keeps its results in the global ArgValues, so inside one test
 * each parse adds to or replaces what the earlier ones stored, and several checks build on that.
 * Lookups are folded into one string and printed reports are captured, so that a table of cases
 * needs just one comparison per row.
 */
#include "foundation/system/arguments.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// A failed lookup becomes text as well, "status 1" for not given and "status 2" for ambiguous, so
// one string comparison checks both the status and the value.
std::string valueOf(const std::string& name) {
  std::string value;
  const int status = GetArgValue(name, value);
  return status == 0 ? value : "status " + std::to_string(status);
}

// What is printed while `work` runs, the errors last.
template <class Work>
std::string printedBy(Work work) {
  // GoogleTest allows one capture per stream at a time, so `work` must not call printedBy itself.
  testing::internal::CaptureStdout();
  testing::internal::CaptureStderr();
  work();
  const std::string errors = testing::internal::GetCapturedStderr();
  return testing::internal::GetCapturedStdout() + errors;
}

class Arguments : public TemporaryFolder {};

TEST_F(Arguments, AreStoredByTheirKind) {
  const struct {
    const char *text, *name, *value;
  } cases[] = {{"/NOHEADER", "HEADER", "NONE"},
               {"/NOSTATUS", "NOSTATUS", "status 1"},
               {"/INTERFACE=pick", "INTERFACE", "PICK"},
               {"/D-D = VGA", "DISPLAY-DEVICE", "VGA"},
               {"/STATUS=SHARED", "STATUS", "SHARED"},
               {"/NAME=\"my model\"", "NAME", "my model"},
               {"/PREFIX='a/b", "PREFIX", "a/b"},
               {"/COMPANY-NAME=\"\"", "COMPANY-NAME", ""},
               {"/FORCED-EXIT=NEVER", "FORCED-EXIT", "ON"},
               {"/NOFORCED-EXIT", "FORCED-EXIT", "OFF"},
               {"/EYEDIR-X=1.5D0/EYEDIR-Y=2", "EYEDIR-X", "1.5D0"},
               {"/XYZ=1", "xyz", "1"},
               {"-line", "INTERFACE", "LINE"}};
  // The rows share one store and later checks use what they leave behind. STATUS has no "NO" form,
  // so /NOSTATUS is kept under that very name without a value. HEADER has one, and it stores NONE.
  // The open quote in /PREFIX='a/b runs to the end of the text, so its "/" begins no new argument.
  // A switch ignores its value: FORCED-EXIT=NEVER is ON.
  for (const auto& [text, name, value] : cases) {
    EXPECT_EQ(ParseArgString(text), 0) << text;
    EXPECT_EQ(valueOf(name), value) << text;
  }
  // Being given and having a value are separate: the same name answered "status 1" above.
  EXPECT_EQ(IsArgGiven("NOSTATUS"), 1);
  EXPECT_EQ(IsArgGiven("PLOT-COLOUR"), 0);
  // Both EYEDIR-X and EYEDIR-Y are stored by now, so the short name fits two.
  EXPECT_EQ(valueOf("EYEDIR"), "status 2");
  EXPECT_EQ(valueOf("STAT"), "SHARED");

  ASSERT_EQ(ParseArgString("/WINDOW-SIZE=80 /MODE=12 /VERSION=new"), 0);
  SetPtrArg("HWND", 7);
  std::int64_t number = 0;
  EXPECT_EQ(GetArgPtrF("HWND", number), 0);
  EXPECT_EQ(number, 7);
  // The number may come from a pointer, an integer argument or a text that reads as one: MODE is
  // of type Text and still gives 12, while "new" gives -1.
  EXPECT_EQ(GetArgPtrF("WINDOW-SIZE", number), 0);
  EXPECT_EQ(number, 80);
  EXPECT_EQ(GetArgPtrF("MODE", number), 0);
  EXPECT_EQ(number, 12);
  EXPECT_EQ(GetArgPtrF("VERSION", number), -1);
  EXPECT_EQ(GetArgPtrF("HINST", number), 1);
  int length = -5;
  EXPECT_EQ(GetArgLen("NAME", length), 0);
  // "my model" has 8 characters; the quotes are not counted.
  EXPECT_EQ(length, 8);
  // HWND holds a number and no text, so there is no length to give, and `length` keeps its 8.
  EXPECT_EQ(GetArgLen("HWND", length), 1);
  EXPECT_EQ(length, 8);
}

TEST_F(Arguments, ErrorsAreReportedAndStoreNothing) {
  const struct {
    const char *text, *report;
  } cases[] = {{"/DISP=VGA", "Ambiguous match: /DISP has been ignored."},
               {"/PLOT-FORMAT=HPGL-7", "Ambiguous match: /PLOT-FORMAT=HPGL-7 has been ignored."},
               {"/STATUS", "/STATUS must have a value."},
               {"/READ-SUPERELEMENT=1.5", "/READ-SUPERELEMENT(=1.5) must have an integer value."},
               {"/WINDOW-SIZE", "/WINDOW-SIZE must have an integer value."},
               {"/EYEDIR-Z=up", "/EYEDIR-Z(=up) must have a numerical value."},
               {"-Lx", "-L must stand by itself."},
               {"/", "Missing command line argument after / "},
               {"/NAME= /MODE=1", "Missing value after /NAME= "}};
  // DISP fits DISPLAY-DEVICE and DISPLAY-COLOUR, and HPGL-7 fits HPGL-7470 and HPGL-7550. In the
  // last row the missing value also keeps /MODE=1 from being stored. The store must stay empty
  // after each row, or the next check would fail too.
  for (const auto& [text, report] : cases) {
    int errors = 0;
    const std::string printed = printedBy([&] { errors = ParseArgString(text); });
    EXPECT_EQ(errors, 1) << text;
    EXPECT_EQ(printed, "Cmd.Line: " + std::string(report) + "\n");
    EXPECT_TRUE(ArgValues.values.empty()) << text;
  }
  // ARGINFO=NONE silences the reports but not the count: /STATUS lacks a value and "a" is no
  // number, which makes 2.
  EXPECT_EQ(printedBy([] {
              EXPECT_EQ(ParseArgv({"/ARGINFO=NONE /STATUS", "/EYEDIR-X=a"}), 2);
            }),
            "");
  EXPECT_EQ(ParseArgString("  "), -1);
  const std::string printed = printedBy([] {
    // ARGINFO has to be set back to ERROR first, as NONE is still in force from the call above.
    // The answer is 1, not 3, because each call counts its own errors.
    EXPECT_EQ(ParseArgv({"/ARGINFO=ERROR /STATUS", "/MODE=a"}), 1);
  });
  EXPECT_NE(printed.find("1 error in parsing of command line arguments."), std::string::npos);
  EXPECT_EQ(valueOf("MODE"), "a");
}

TEST_F(Arguments, AreAHundredAtMost) {
  for (int i = 1; i <= 100; ++i) ASSERT_EQ(ParseArgString("/X" + std::to_string(i)), 0);
  // With the store full, X101 is refused, but parsing goes on and X100 can still be replaced,
  // since that needs no new place.
  const std::string printed = printedBy([] { EXPECT_EQ(ParseArgString("/X101=a /X100=b"), 1); });
  EXPECT_EQ(printed, "Cmd.Line: Too many command line arguments. Max 100 allowed.\n");
  EXPECT_EQ(valueOf("X100"), "b");
}

TEST_F(Arguments, TheCommandLineWinsOverTheArgumentFile) {
  // The file is written as Quandel.arg and asked for as QUANDEL.ARG, so case must not matter in
  // its name. Lines before the first section and under [OTHER] do not count, while [quandel] and
  // [Kavel] do, whatever their case or indentation.
  std::ofstream("Quandel.arg") << "NAME=outside\n"
                                  "[OTHER]\nNAME=other\n"
                                  "  [quandel]\n"
                                  "  name=mine\n"
                                  "MODE=first\r\n/MODE=second /PROGRAM=p\n\n"
                                  "WINDOW-SIZE=big\n"
                                  "ARGINFO=NONE\n"
                                  "[Kavel]\nVERSION="
                               << std::string(300, 'v') << "\n";
  const std::string printed = printedBy([] {
    ParseArgs("QUANDEL", {"QUANDEL", "/ARGINFO=ERROR /STATUS=OLD /ARGFILE=QUANDEL.ARG /PROGRAM=q"});
  });
  EXPECT_EQ(valueOf("EXECUTABLE"), "QUANDEL");
  EXPECT_EQ(valueOf("NAME"), "mine");
  // Inside the file the first value stays: "/MODE=second" comes later and changes nothing.
  EXPECT_EQ(valueOf("MODE"), "first");
  EXPECT_EQ(valueOf("PROGRAM"), "q");
  // A long value must arrive uncut.
  EXPECT_EQ(valueOf("VERSION"), std::string(300, 'v'));
  // ARGINFO=NONE in the file loses to the typed ERROR, which is why the bad WINDOW-SIZE is still
  // reported below.
  EXPECT_EQ(ArgValues.ARGINFO, 1);
  EXPECT_EQ(printed,
            "Cmd.Line: /WINDOW-SIZE(=big) must have an integer value.\n"
            "Cmd.Line: Cannot interpret: WINDOW-SIZE=big\n");
}

TEST_F(Arguments, DefaultsCountLast) {
  std::ofstream("QUANDEL.ARG") << "[QUANDEL]\nSTATUS=NEW\nNAME=file\n";
  ParseArgs("QUANDEL", {"QUANDEL", "/ARGFILE=QUANDEL.ARG /NAME=typed"});
  // Defaults come after ParseArgs and fill gaps only: STATUS stays NEW from the file, NAME stays
  // as typed, and INTERFACE, given nowhere, becomes PICK.
  AddDefaultArgs("/STATUS=UNKNOWN /NAME=QUANDEL /INTERFACE=PICK");
  EXPECT_EQ(valueOf("STATUS"), "NEW");
  EXPECT_EQ(valueOf("NAME"), "typed");
  EXPECT_EQ(valueOf("INTERFACE"), "PICK");
}

TEST_F(Arguments, AMissingArgumentFileIsAnError) {
  EXPECT_EQ(ReadArgFile("QUANDEL"), -1) << "none was named";
  // "." exists but is a folder, and must be reported like a file that is not there. The second
  // /ARGFILE replaces the first in the same store.
  for (const std::string name : {"none.arg", "."}) {
    const std::string printed = printedBy([&] {
      ASSERT_EQ(ParseArgString("/ARGFILE=" + name), 0);
      EXPECT_EQ(ReadArgFile("QUANDEL"), 1);
    });
    EXPECT_NE(printed.find("Arg. file : " + name + " not found\n"), std::string::npos) << printed;
  }
}

TEST_F(Arguments, TheWordsOfTheShellMeanWhatWasTyped) {
  std::ofstream("model.fem") << "";
  // The file has to exist, because a first word that begins with "/" is taken as ARG1 only when it
  // names an existing file.
  const std::string path = folder / "model.fem";
  const struct {
    std::vector<std::string> words;
    std::string name, value;
  } cases[] = {{{"/NAME=my model", "/MODE=x"}, "NAME", "my model"},
               {{"/COMMAND-FILE=runs/a.com"}, "COMMAND-FILE", "runs/a.com"},
               {{"/COMMAND-FILE=", path, "/MODE=x"}, "COMMAND-FILE", path},
               {{"/NAME", "=", "a b", "/MODE=x"}, "NAME", "a b"},
               {{"/NAME", "=a b"}, "NAME", "a b"},
               {{"/NAME=", "", "/MODE=x"}, "NAME", ""},
               {{"/NAME='a b'"}, "NAME", "a b"},
               {{"/NAME=it's here"}, "NAME", "it's here"},
               {{"/NAME=say \"a b\""}, "NAME", "say \"a b\""},
               {{"-L"}, "INTERFACE", "LINE"},
               {{path, "/MODE=x"}, "ARG1", path},
               {{"runs/new model", "/MODE=x"}, "ARG1", "runs/new model"},
               {{"/STATUS=OLD", "a/b", "c", "d", "e"}, "ARG3", "d"},
               {{"/STATUS=OLD", "a/b"}, "ARG1", "a/b"},
               {{"/STATUS=OLD", path}, "ARG1", path},
               {{"/STATUS=OLD", path + "-is-not-there"}, "ARG1", path + "-is-not-there"}};
  // A value with blanks gets quotes of a kind it does not contain, so the apostrophe in "it's
  // here" survives. Words around a lone "=" are joined to one argument, and an empty word after
  // "=" is an empty value. Of the positional words a/b, c, d and e, the third is ARG3 and the
  // fourth causes no error.
  for (const auto& [words, name, value] : cases) {
    // Without this, ARG1 or NAME of an earlier row could satisfy a later one.
    ArgValues = {};
    const std::string line = argumentLine(words);
    EXPECT_LE(ParseArgString(line), 0) << line;
    EXPECT_EQ(valueOf(name), value) << line;
    // Shows that the value before it did not swallow the following word.
    if (words.back() == "/MODE=x") {
      EXPECT_EQ(valueOf("MODE"), "x") << line;
    }
  }
  // The value holds a blank and both kinds of quotes, so neither kind can enclose it: the line
  // comes back empty and the word is reported.
  EXPECT_EQ(printedBy([] { EXPECT_EQ(argumentLine({"/NAME=\"a' b"}), ""); }),
            "Cmd.Line: Cannot interpret: /NAME=\"a' b\n");
}

}  // namespace
}  // namespace quandel
