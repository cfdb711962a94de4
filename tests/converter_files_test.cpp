// What lies beside the files of other programs, and what was not chosen from them: whole runs say
// so, and end as before.
#include <fstream>
#include <thread>

#include <sys/stat.h>
#include <sys/wait.h>

#include "testing/cards.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// A cantilever with a force in each of some load cases.
std::string cantilever(const std::vector<double>& loadCases, double size = 1) {
  std::string text = card("IDENT", {1, 1, 3, 0}) + card("GNODE", {1, 1, 6, 123456}) +
                     card("GNODE", {2, 2, 6, 123456}) + card("GCOORD", {1, 0, 0, 0}) +
                     card("GCOORD", {2, 5 * size, 0, 0}) + card("BNBCD", {1, 6, 1, 1, 1, 1, 1, 1}) +
                     card("MISOSEL", {1, 2.1E11, 0.3, 7850, 0, 0}) +
                     card("GPIPE", {1, 0.36 * size, 0.4 * size, 0.02 * size, 1, 1}) +
                     card("GUNIVEC", {1, 0, 0, 1}) + card("GELMNT1", {1, 1, 15, 0, 1, 2}) +
                     card("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 1});
  for (const double loadCase : loadCases)
    text += card("BNLOAD", {loadCase, 1, 0, 0, 2, 6, 0, 0, -100 * loadCase, 0, 0, 0});
  return text + endCard();
}

class ConverterFiles : public TemporaryFolder {
 protected:
  static int run(const std::string& commands) {
    write("run.jnl", commands + "EXIT\n");
    return WEXITSTATUS(std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>errors"));
  }
  static bool has(const std::string& file, const std::string& text) {
    return read(file).find(text) != std::string::npos;
  }
};

TEST_F(ConverterFiles, LoadStepsOfAnEarlierModelGoOutOfTheWay) {
  const std::string writing =
      "READ FEM-FORMATTED ' ' T1 ALL\nWRITE ANSYS ' ' OUT 1 0 1 1 1 ' ' 0 1 ' ' OUT\n";
  write("T1.FEM", cantilever({1, 2, 3, 4}));
  ASSERT_EQ(run(writing), 0) << read("errors");
  ASSERT_TRUE(std::filesystem::exists("OUT.s04"));
  write("OUT.s05", "somebody's own\n");
  write("T1.FEM", cantilever({1, 2}));
  ASSERT_EQ(run(writing), 0) << read("errors");
  EXPECT_TRUE(std::filesystem::exists("OUT.s02"));
  EXPECT_FALSE(std::filesystem::exists("OUT.s03"));
  EXPECT_FALSE(std::filesystem::exists("OUT.s04"));
  EXPECT_TRUE(has("OUT.s03.bak", "lsclear"));
  EXPECT_TRUE(std::filesystem::exists("OUT.s05"));
  EXPECT_TRUE(has("errors", "go to their backups:\n    OUT.s03, OUT.s04")) << read("errors");
  EXPECT_TRUE(has("errors", "and stay:\n    OUT.s05")) << read("errors");

  std::filesystem::remove("OUT.s05");
  ASSERT_EQ(run("READ ANSYS ' ' OUT 0 1\n"), 0) << read("errors");
  EXPECT_TRUE(has("errors", "were not read: OUT.s01, OUT.s02")) << read("errors");
  ASSERT_EQ(run("READ ANSYS ' ' OUT 1 1 ' ' OUT 1\n"), 0) << read("errors");
  EXPECT_TRUE(has("errors", "were not read: OUT.s02")) << read("errors");
  ASSERT_EQ(run("READ ANSYS ' ' OUT 1 2 ' ' OUT 1\n"), 0) << read("errors");
  EXPECT_EQ(read("errors"), "");
}

TEST_F(ConverterFiles, LoadSetsOfPatranAreListed) {
  write("T1.FEM", cantilever({10, 20, 21}));
  ASSERT_EQ(run("READ FEM-FORMATTED ' ' T1 ALL\nWRITE PATRAN ' ' OUT\n1 10000\n"), 0);
  const std::string reading = "READ PATRAN ' ' OUT\n1 DIRECT SPECIFIED\n";
  ASSERT_EQ(run(reading + "1 NORMAL MID-SURFACE\n20 NORMAL MID-SURFACE\nEND\n"), 0);
  EXPECT_TRUE(has("output", "Load sets in the file: 10, 20, 21")) << read("output");
  EXPECT_TRUE(has("output", "2 loads stand in load sets that were not chosen: 10, 21"));
  EXPECT_TRUE(has("errors", "chosen and are not in the file: 1\n")) << read("errors");
  ASSERT_EQ(run(reading + "ALL NORMAL MID-SURFACE\nEND\n"), 0);
  EXPECT_EQ(read("errors"), "");
  EXPECT_FALSE(has("output", "not chosen"));

  ASSERT_EQ(mkfifo("PIPE.OUT", 0600), 0);  // it can be read but once
  std::thread writer([] { std::ofstream("PIPE.OUT") << read("OUT.OUT"); });
  EXPECT_EQ(run("READ PATRAN ' ' PIPE\n1 DIRECT SPECIFIED\nALL NORMAL MID-SURFACE\nEND\n"), 0)
      << read("errors");
  writer.join();
}

TEST_F(ConverterFiles, SectionsInOtherUnitsThanTheModelAreTold) {
  const auto converted = [](const std::string& written, const std::string& readAs) {
    return run("READ FEM-FORMATTED ' ' T1 ALL\nWRITE INTERGRAPH ' ' OUT\n' ' OUT WRITE " + written +
               " 0.01 0.01\n1 0\nREAD INTERGRAPH ' ' OUT\n' ' OUT READ " + readAs +
               " 0.01 0.01\n1 DIRECT SPECIFIED\n1 NORMAL MID-SURFACE\nEND\n");
  };
  write("T1.FEM", cantilever({1}, 1000));  // in millimetres
  ASSERT_EQ(converted("MILLIMETRES", "MILLIMETRES"), 0) << read("errors");
  EXPECT_EQ(read("errors"), "");
  ASSERT_EQ(converted("MILLIMETRES", "METRES"), 0) << read("errors");
  EXPECT_TRUE(has("errors", "far too wide or too thin")) << read("errors");
  ASSERT_EQ(converted("METRES", "METRES"), 0) << read("errors");
  EXPECT_TRUE(has("errors", "far too wide or too thin")) << read("errors");
}

TEST_F(ConverterFiles, AMeshAloneLacksNothing) {
  // Other programs give the elements of a mesh numbers of materials and properties all the same.
  const std::string mesh = card("IDENT", {1, 1, 3, 0}) + card("GNODE", {1, 1, 6, 123456}) +
                           card("GNODE", {2, 2, 6, 123456}) + card("GCOORD", {1, 0, 0, 0}) +
                           card("GCOORD", {2, 5, 0, 0}) + card("GELMNT1", {1, 1, 15, 0, 1, 2}) +
                           card("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0});
  write("T1.FEM", mesh + endCard());
  ASSERT_EQ(run("READ FEM-FORMATTED ' ' T1 ALL\nWRITE PATRAN ' ' OUT\n1 10000\n"
                "WRITE INTERGRAPH ' ' OUT\n' ' OUT WRITE METRES 0.01 0.01\n1 0\n"
                "WRITE ANSYS ' ' OUT 1 0 1 1 1 ' ' 0 0\n"),
            0)
      << read("errors");
  EXPECT_TRUE(has("output", "it is a mesh alone")) << read("output");
  EXPECT_FALSE(has("output", "Missing"));
  ASSERT_EQ(run("READ ANSYS ' ' OUT 0 1\n"), 0) << read("errors");

  // One that the file can't tell goes out without its nodes.
  write("T1.FEM", mesh + card("GELMNT1", {2, 2, 59, 0, 1, 2, 1, 2}) + endCard());
  EXPECT_EQ(run("READ FEM-FORMATTED ' ' T1 ALL\nWRITE PATRAN ' ' OUT\n1 10000\n"), 1);
}

}  // namespace
}  // namespace quandel
