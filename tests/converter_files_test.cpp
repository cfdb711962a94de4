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
  // `size` scales the length and the pipe together: 1 gives a length of 5 and a pipe 0.4 wide with
  // 0.4 - 2 * 0.02 = 0.36 inside, and 1000 gives the same beam in millimetres. Modulus and density
  // stay as they are.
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
  // Standard output and standard error go to separate files, because the tests check that a
  // warning stands in `errors`, or that it is empty. The next run overwrites both.
  static int run(const std::string& commands) {
    write("run.jnl", commands + "EXIT\n");
    return WEXITSTATUS(std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>errors"));
  }
  // An empty text is found in any file, even an empty one. The tables of cases below rely on this
  // where they expect no loss.
  static bool has(const std::string& file, const std::string& text) {
    return read(file).find(text) != std::string::npos;
  }
};

// The first run leaves four load steps and the second writes two, so OUT.s03 and OUT.s04 could
// pass for steps of the new model; they are renamed to backups. OUT.s05 holds text that the
// program didn't write and keeps its name.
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
  // Reading names the load steps that it left out, unless an answer of 0 declines them. With two
  // steps there, asking for 1 to 1 leaves OUT.s02 to be named, and 1 to 2 leaves nothing.
  ASSERT_EQ(run("READ ANSYS ' ' OUT ;\n"), 0) << read("errors");
  EXPECT_TRUE(has("errors", "were not read: OUT.s01, OUT.s02")) << read("errors");
  ASSERT_EQ(run("READ ANSYS ' ' OUT 0 1\n"), 0) << read("errors");
  EXPECT_EQ(read("errors"), "") << "who declines them needs no word";
  ASSERT_EQ(run("READ ANSYS ' ' OUT 1 1 ' ' OUT 1\n"), 0) << read("errors");
  EXPECT_TRUE(has("errors", "were not read: OUT.s02")) << read("errors");
  ASSERT_EQ(run("READ ANSYS ' ' OUT 1 2 ' ' OUT 1\n"), 0) << read("errors");
  EXPECT_EQ(read("errors"), "");
}

// Two trusses in a row, as a program writes them: what stands between the head of the elements and
// the end of the file comes from the test.
std::string trusses(const std::string& elementHead, const std::string& rest) {
  // Nodes 1 to 3 lie at x = 0, 1 and 2. `elementHead` is what EBLOCK says behind `solid`: 9,2 is
  // the highest element number and the count, 9 alone the highest number.
  return "/prep7\net,1,8\nr,r5.0,1,loc,1,2\nmp,ex,1,5\nmp,prxy,1,.3\nnblock,6,solid,3,3\n(3i8,3e8."
         "1)\n"
         "       1       0       0\n       2       0       0 1.0E+00\n       3       0       0 "
         "2.0E+00\n"
         "n,r5.3,loc,-1\neblock,19,solid," +
         elementHead + "\n(19i4)\n" + rest;
}
const std::string twoTrusses =
    "   1   1   1   1   0   0   0   0   2   0   7   1   2\n"
    "   1   1   1   1   0   0   0   0   2   0   9   2   3\n";
// Both lines have 13 fields of 4 columns and a line end, 53 characters, so half of the text is one
// whole line. They must stay equally long, and these constants must stand behind twoTrusses, from
// which they are set up.
const std::string oneTruss = twoTrusses.substr(0, twoTrusses.size() / 2),
                  lastTruss = twoTrusses.substr(twoTrusses.size() / 2);

// A file with blocks is whole when it has as many elements as EBLOCK announces and reaches a
// closing command, for which /EOF and /exit do as well as FINISH. With 9,2 the last truss alone
// has the highest number, 9, and still counts as 1 of 2.
TEST_F(ConverterFiles, AnsysFilesThatWereCutOffCount) {
  const std::string supports = "d,1,all\nf,2,fx,-100\n";
  const struct {
    std::string model;
    std::string loss;  // empty: nothing is missing
  } models[] = {
      {trusses("9,2", twoTrusses + "  -1\n" + supports + "finish\n"), ""},
      {trusses("9,2", twoTrusses + "  -1\n" + supports + "/EOF\n"), ""},
      {trusses("9,2", twoTrusses + "  -1\n" + supports + "/exit,nosave\n"), ""},
      {trusses("9,2", twoTrusses + "  -1\n" + supports), "before reaching FINISH"},
      {trusses("9,2", twoTrusses + supports + "finish\n"), ""},
      {trusses("9,2", oneTruss + "  -1\n" + supports + "finish\n"), "it has 1 of 2"},
      {trusses("9,2", oneTruss + supports + "finish\n"), "it has 1 of 2"},
      {trusses("9,2", lastTruss + "  -1\n" + supports + "finish\n"), "it has 1 of 2"},
      {trusses("9", twoTrusses + "  -1\n" + supports + "finish\n"), ""},  // the highest number
      {trusses("9", oneTruss + "  -1\n" + supports + "finish\n"), "it has 1 of 9"},
      {"et,1,8\nr,r5.0,1,loc,1,2\nmp,ex,1,5\nmp,prxy,1,.3\nn,1,0,0\nn,2,1,0\ne,1,2\nf,2,fx,1\n",
       ""},  // typed
      {"et,1,8\nr,r5.0,1,loc,1,2\nmp,ex,1,5\nmp,prxy,1,.3\nn,r5.3,loc,1,0,0,0,0,0\n"
       "n,r5.3,loc,2,0,0,1,0,0\nen,r5.5,attr,2,1,1,1,1,0,1,0,0\nen,r5.5,node,1,2\nf,2,fx,1\n",
       "before reaching FINISH"},  // written without blocks
  };
  // A loss ends the run with 1 and is named on standard error; a whole file gives 0 and silence.
  for (const auto& [model, loss] : models) {
    write("M.cdb", model);
    EXPECT_EQ(run("READ ANSYS ' ' M 0 1\n"), loss.empty() ? 0 : 1) << model;
    EXPECT_EQ(read("errors").empty(), loss.empty()) << model << read("errors");
    EXPECT_TRUE(has("errors", loss)) << model << read("errors");
  }

  write("M.cdb", trusses("9,2", twoTrusses + "  -1\nd,1,all\nfinish\n"));
  const struct {
    std::string loadStep;
    std::string loss;
  } loadSteps[] = {
      {"/com,\n/nopr\n/title,\n_LSNUM=  1\nf,2,FX,-.1000000E+03\n/gopr\n", ""},
      {"/com,\n/nopr\n/title,\n_LSNUM=  1\nf,2,FX,-.100000", "before its last line"},
      {"! approved\n/com,\n/nopr\n_LSNUM=  1\nf,2,FX,-.100000", "before its last line"},
      {"/com, KAVEL to ANSYS data conversion, 02-JAN-2027\n! approved\n/nopr\nf,2,FX,-.100000",
       "before its last line"},
      {"", "is empty"},
      {"/com,ANSYS", "is empty"},
      {"f,2,fx,-100\n", ""},
      {"/nopr\nf,2,fx,-100\n/go\n", ""},
      {"/nopr\n/gopr\n", ""},  // it has no loads
  };
  // In these cases a step that begins its commands with /nopr counts as cut off unless /gopr or
  // /go follows, while one without /nopr needs no closing line.
  for (const auto& [loadStep, loss] : loadSteps) {
    write("M.s01", loadStep);
    EXPECT_EQ(run("READ ANSYS ' ' M 1 1 ' ' M 1\n"), loss.empty() ? 0 : 1) << loadStep;
    EXPECT_EQ(read("errors").empty(), loss.empty()) << loadStep << read("errors");
    EXPECT_TRUE(has("errors", loss)) << loadStep << read("errors");
  }
  write("M.s01", "! the crane\n/nopr\nf,2,fx,-100\n");  // somebody's own need not be closed
  // No /com and no _LSNUM shows that a program wrote this file, so the missing end gets a warning
  // and the run still succeeds.
  EXPECT_EQ(run("READ ANSYS ' ' M 1 1 ' ' M 1\n"), 0);
  EXPECT_TRUE(has("errors", "before its last line")) << read("errors");
}

// ANSYS writes the model behind its load steps, with the loads of the last one.
TEST_F(ConverterFiles, LoadsThatOnlyTheModelFileHasAreNamed) {
  const std::string last = "f,2,fx,5000\nf,3,fy,7\nd,3,uz,0.1\nacel,0,0,9.81\n";
  write("M.cdb", trusses("9,2", twoTrusses + "  -1\nd,1,all\n" + last + "finish\n"));
  // A load that the step doesn't set again stays from the model file. This step sets fx on node 3
  // but not fy, and nothing on node 2, so the forces of both nodes are named.
  write("M.s01", "f,3,fx,1\nacel,0,0,0\n");
  write("M.s02", last);
  const std::string reading = "READ ANSYS ' ' M 1 2 ' ' M 1\n";
  EXPECT_EQ(run(reading), 0);
  EXPECT_TRUE(has("errors",
                  "Load case 1 keeps loads that the model file alone gives:\n"
                  "    forces on nodes 2, 3; displacements of node 3\n"))
      << read("errors");
  // A load given again counts even as 0: f,2,fx,0 replaces the 5000, so nothing is left to name.
  write("M.s01", "f,2,fx,0\nf,3,fy,1\nd,3,uz,0.2\nacel,0,0,0\n");
  EXPECT_EQ(run(reading), 0);
  EXPECT_EQ(read("errors"), "");
  std::filesystem::remove("M.s01");
  // Case 1 now has no step file of its own, and the run ends with 1 where it gave just a warning
  // before.
  write("M.s02", "_LSNUM=2\n" + last);
  EXPECT_EQ(run(reading), 1);
  EXPECT_TRUE(has("errors", "Load case 1 keeps loads that the model file alone gives:"))
      << read("errors");
}

TEST_F(ConverterFiles, TheLoadsThatAnsysAloneReadsAreNamed) {
  write("T1.FEM", cantilever({1}));
  ASSERT_EQ(run("READ FEM-FORMATTED ' ' T1 ALL\nWRITE ANSYS ' ' OUT 1 1\nREAD ANSYS ' ' OUT 0 1\n"),
            0);
  EXPECT_TRUE(has("errors", "Supports and loads are in out.inp, which is not read."))
      << read("errors");
  // The file is there but sets no load, just a clearing and an acceleration of 0, so leaving it
  // unread loses nothing.
  write("out.inp", "     !Loadcase definition file\n/prep7\nlsclear,all\nacel,0,0,0\n");
  ASSERT_EQ(run("READ ANSYS ' ' OUT 0 1\n"), 0);
  EXPECT_EQ(read("errors"), "") << "it has no load";
}

TEST_F(ConverterFiles, LoadSetsOfPatranAreListed) {
  write("T1.FEM", cantilever({10, 20, 21}));
  ASSERT_EQ(run("READ FEM-FORMATTED ' ' T1 ALL\nWRITE PATRAN ' ' OUT\n1 10000\n"), 0);
  const std::string reading = "READ PATRAN ' ' OUT\n1 DIRECT SPECIFIED\n";
  // Set 20 is in the file and set 1 isn't. Sets 10 and 21 have one force each and are left over,
  // hence two loads.
  ASSERT_EQ(run(reading + "1 NORMAL MID-SURFACE\n20 NORMAL MID-SURFACE\nEND\n"), 0);
  EXPECT_TRUE(has("output", "Load sets in the file: 10, 20, 21")) << read("output");
  EXPECT_TRUE(has("output", "2 loads stand in load sets that were not chosen: 10, 21"));
  EXPECT_TRUE(has("errors", "chosen and are not in the file: 1\n")) << read("errors");
  ASSERT_EQ(run(reading + "ALL NORMAL MID-SURFACE\nEND\n"), 0);
  EXPECT_EQ(read("errors"), "");
  EXPECT_FALSE(has("output", "not chosen"));

  // A program that opened the file a second time, say to list the load sets first, would not get
  // the text again.
  ASSERT_EQ(mkfifo("PIPE.OUT", 0600), 0);  // it can be read but once
  // Opening a pipe for writing waits until it is opened for reading, so this needs a thread beside
  // run().
  std::thread writer([] { std::ofstream("PIPE.OUT") << read("OUT.OUT"); });
  EXPECT_EQ(run("READ PATRAN ' ' PIPE\n1 DIRECT SPECIFIED\nALL NORMAL MID-SURFACE\nEND\n"), 0)
      << read("errors");
  writer.join();
}

// A rectangular beam along y = 1. Load set 1 has its force, load set 5 its supports.
constexpr std::string_view patranBeam =
    R"(25       0       0       1       0       0       0       0       0
BEAM
26       0       0       1       2       1       1       1       0
01-JAN-1998 09:05:00
 1       1       0       2       0       0       0       0       0
 0.000000000E+00 0.100000000E+01 0.000000000E+00
1G       6       0       0  000000
 1       2       0       2       0       0       0       0       0
 0.200000000E+01 0.100000000E+01 0.000000000E+00
1G       6       0       0  000000
 2       1       2       2       0       0       0       0       0
       2       1       1       0 0.000000000E+00 0.900000000E+01 0.000000000E+00
       1       2
 3       1       1      20       0       0       0       0       0
@ 4       1       1       2       2       2       1       7       0
 0.100000000E+01 0.400000000E+01 0.300000000E+00 0.200000000E+00 0.200000000E+00
 0.100000000E+01 0.100000000E+01
 7       2       1       2       0       0       0       0       0
       0001000
-0.100000000E+03
 8       1       5       2       0       0       0       0       0
       0111000
 0.000000000E+00 0.000000000E+00 0.000000000E+00
99       0       0       1       0       0       0       0       0
)";

TEST_F(ConverterFiles, WhatPatranFilesLeaveOpenStandsOnStandardError) {
  std::string text(patranBeam), material;
  // The material's head announces 20 lines. These are 19 with five numbers and one with a single
  // number, 96 in all. The line at index 5 holds numbers 26 to 30: a zero, the modulus 2.1E11
  // three times, and 0.3.
  for (int line = 0; line < 19; ++line)
    material += line == 5 ? " 0.000000000E+00 0.210000000E+12 0.210000000E+12 0.210000000E+12"
                            " 0.300000000E+00\n"
                          : " 0.000000000E+00 0.000000000E+00 0.000000000E+00 0.000000000E+00"
                            " 0.000000000E+00\n";
  text.replace(text.find('@'), 1, material + " 0.000000000E+00\n");
  const std::string choice = "READ PATRAN ' ' M\n1 DIRECT SPECIFIED\n";
  const std::string one = choice + "1 NORMAL MID-SURFACE\nEND\n",
                    all = choice + "ALL NORMAL MID-SURFACE\nEND\n";
  write("M.OUT", text);
  ASSERT_EQ(run(all), 0) << read("errors");
  EXPECT_EQ(read("errors"), "");
  // Load set 5 is left out now, and its 0111000 marks three freedoms, which makes the 3 supports
  // of the message.
  ASSERT_EQ(run(one), 0) << read("errors");
  EXPECT_TRUE(has("errors", "3 supports stand in load sets that were not chosen"));

  const std::string point = "0.900000000E+01";
  // Both numbers have 15 characters, so the columns stay in place. The origin lies beside the
  // beam, which runs along y = 1, and can still orient it: the run warns and ends with 0.
  text.replace(text.find(point), point.size(), "0.000000000E+00");
  write("M.OUT", text);
  ASSERT_EQ(run(all), 0) << read("errors");
  EXPECT_TRUE(has("errors", "1 beams have the origin as the point")) << read("errors");
}

TEST_F(ConverterFiles, SectionsInOtherUnitsThanTheModelAreTold) {
  // Sends the model out and back in one run, with one unit for the sections on the way out and a
  // second one on the way in.
  const auto converted = [](const std::string& written, const std::string& readAs) {
    return run("READ FEM-FORMATTED ' ' T1 ALL\nWRITE INTERGRAPH ' ' OUT\n' ' OUT WRITE " + written +
               " 0.01 0.01\n1 0\nREAD INTERGRAPH ' ' OUT\n' ' OUT READ " + readAs +
               " 0.01 0.01\n1 DIRECT SPECIFIED\n1 NORMAL MID-SURFACE\nEND\n");
  };
  write("T1.FEM", cantilever({1}, 1000));  // in millimetres
  ASSERT_EQ(converted("MILLIMETRES", "MILLIMETRES"), 0) << read("errors");
  EXPECT_EQ(read("errors"), "");
  // Read as metres, sections written in millimetres are off by a factor of 1000 against the
  // coordinates.
  ASSERT_EQ(converted("MILLIMETRES", "METRES"), 0) << read("errors");
  EXPECT_TRUE(has("errors", "far too wide or too thin")) << read("errors");
  // The same unit both ways doesn't help here, as the model itself is in millimetres.
  ASSERT_EQ(converted("METRES", "METRES"), 0) << read("errors");
  EXPECT_TRUE(has("errors", "far too wide or too thin")) << read("errors");
}

TEST_F(ConverterFiles, AMeshAloneLacksNothing) {
  // Other programs give the elements of a mesh numbers of materials and properties all the same.
  const std::string mesh = card("IDENT", {1, 1, 3, 0}) + card("GNODE", {1, 1, 6, 123456}) +
                           card("GNODE", {2, 2, 6, 123456}) + card("GCOORD", {1, 0, 0, 0}) +
                           card("GCOORD", {2, 5, 0, 0}) + card("GELMNT1", {1, 1, 15, 0, 1, 2}) +
                           card("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0});
  // GELREF1 points to material 1 and geometry 1, and no card defines either. The three files are
  // written all the same, and the program speaks of a mesh alone instead of listing what is
  // missing.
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
