// A data base stays about as small as what it holds, however often commands replace that.
// bench/data_base_size.cpp measures the same for large files and hundreds of commands.
#include <gtest/gtest.h>

#include "testing/program_runs.h"

namespace quandel {
namespace {

// Repeats a command that replaces data many times and compares the size of the file with that of a
// new file of the same content. A Replacing pairs a label with the commands to repeat, and the
// list at the end runs the size test once for each. SmallerModel goes the other way: a small model
// takes the place of a large one, and the file has to shrink.
struct Replacing {
  const char* name;
  std::string commands;
};
// GoogleTest finds this by the namespace of its argument, so it has to stay beside Replacing;
// otherwise a failure shows raw bytes.
void PrintTo(const Replacing& replacing, std::ostream* out) { *out << replacing.name; }

class DataBaseSize : public ProgramRuns, public testing::WithParamInterface<Replacing> {};

TEST_P(DataBaseSize, StaysBelowTwiceAndAHalfOfANewOne) {
  write("A.KIF", stressModel(10));
  write("B.KIF", stressModel(20));
  // S is the source that the COPY commands name; the others don't need it.
  ASSERT_EQ(run(".", "OPEN KIN ' ' S NEW\nREAD KIF ' ' B ALL\n"), 0) << read("output");
  for (const bool isExtended : {false, true}) {
    SCOPED_TRACE(isExtended);
    ASSERT_EQ(run(".", "OPEN KIN ' ' W NEW\n" +
                           std::string(isExtended ? "SET EXTENSION ' ' W 50000 END\n" : "") +
                           "READ KIF ' ' A ALL\n"),
              0)
        << read("output");
    const std::string open = "OPEN KIN ' ' W OLD WRITE\n";
    // Twenty runs first, then twenty repeats within one run, since room must be found again both
    // after opening a file and while it stays open.
    for (int i = 0; i < 20; ++i)
      ASSERT_EQ(run(".", open + GetParam().commands), 0) << read("output");
    std::string all = open;
    for (int i = 0; i < 20; ++i) all += GetParam().commands;
    ASSERT_EQ(run(".", all), 0) << read("output");
    // F gets what W holds by way of a formatted file, so it has the same content without the
    // history.
    ASSERT_EQ(run(".",
                  "OPEN KIN ' ' W OLD READ\nWRITE KIF ' ' F ALL\nOPEN KIN ' ' F NEW\n"
                  "READ KIF ' ' F ALL\n"),
              0)
        << read("output");
    const auto sizeOf = [](const char* name) {
      return std::filesystem::exists(name) ? std::filesystem::file_size(name) : 0;
    };
    // Whole numbers instead of a factor 2.5: with 100 bytes in F, 249 pass and 250 fail. An
    // extension file counts too, and a missing one as 0.
    EXPECT_LT(2 * (sizeOf("W.KIN") + sizeOf("W.KIN2")), 5 * sizeOf("F.KIN"));
  }
}

class SmallerModel : public ProgramRuns {};

TEST_F(SmallerModel, GivesTheEndOfTheFileBack) {
  write("LARGE.KIF", stressModel(10));
  write("SMALL.KIF", card("IDENT", {1, 1, 3, 0}) + card("GNODE", {1, 1, 6, 123456}) +
                         card("GCOORD", {1, 2, 3, 4}) + endCard());
  ASSERT_EQ(run(".", "OPEN KIN ' ' W NEW\nREAD KIF ' ' LARGE ALL\n"), 0) << read("output");
  const auto large = std::filesystem::file_size("W.KIN");
  const std::string open = "OPEN KIN ' ' W OLD WRITE\n";
  for (int i = 0; i < 3; ++i)
    ASSERT_EQ(run(".", open + "READ KIF ' ' SMALL ALL\n"), 0) << read("output");
  EXPECT_LT(2 * std::filesystem::file_size("W.KIN"), large);
  const std::string kept = read("W.KIN");
  // The file is open for writing here, yet commands that just read must leave each byte as it was.
  ASSERT_EQ(run(".", open + "PRINT SUPERELEMENTS\nWRITE KIF ' ' OUT ALL\n"), 0) << read("output");
  EXPECT_EQ(read("W.KIN"), kept) << "who only looks changes nothing";
  ASSERT_EQ(run(".", open + "READ KIF ' ' LARGE ALL\nWRITE KIF ' ' AGAIN ALL\n"), 0);
  ASSERT_EQ(run(".", "READ KIF ' ' LARGE ALL\nWRITE KIF ' ' ONCE ALL\n"), 0);
  // What stands before the first GNODE card is left out of the comparison. Without such a card
  // substr throws, so an empty export can't pass.
  EXPECT_EQ(read("AGAIN.KIF").substr(read("AGAIN.KIF").find("GNODE")),
            read("ONCE.KIF").substr(read("ONCE.KIF").find("GNODE")));
}

// The commands are joined end to end twenty times, so each text has to end with a line break.
INSTANTIATE_TEST_SUITE_P(
    , DataBaseSize,
    testing::Values(Replacing{"COPY",
                              "SET COPY SOURCE ' ' S END\nSET COPY RESULTCASES ALL 1 END END\n"
                              "SET COPY PROTECTION ALL UNPROTECTED END\nCOPY ALL RESULTS\n"},
                    Replacing{"READ", "READ KIF ' ' B ALL\nREAD KIF ' ' A ALL\n"},
                    Replacing{"MERGE", "MERGE KIF ' ' B ALL\n"},
                    Replacing{"TRANSFORM", "TRANSFORM CYLINDRICAL 0 0 0 Z-AXIS END\n"}));

}  // namespace
}  // namespace quandel
