// Frames go out as neutral files and come back. They must bend as before.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include "foundation/sections/beam_sections.h"
#include "testing/cards.h"
#include "testing/frame_files.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

using SectionRoutine = void (*)(std::span<const float>, std::span<float>);

// Writes the shape and its general properties under one number. The properties come from the
// section routine, so the two cards agree and a frame computed from GBEAMG bends like the shape
// itself.
std::string shapeCards(std::string_view record, double number, const Numbers& dimensions,
                       SectionRoutine derive) {
  // The size is the count of values that GBEAMG carries behind its number and the zero: 2 + 14 =
  // 16 in all.
  std::array<float, 14> derived{};
  // The routine sees a temporary vector through a span. The vector lives until the call ends,
  // which is long enough as the results go to `derived`.
  derive(std::vector<float>(dimensions.begin(), dimensions.end()), derived);
  Numbers shape{number}, general{number, 0};
  shape.insert(shape.end(), dimensions.begin(), dimensions.end());
  general.insert(general.end(), derived.begin(), derived.end());
  return card(record, shape) + card("GBEAMG", general);
}

// A portal of a pipe, a beam with stiff ends and general properties, and an I section with its own
// GBEAMG; and a cantilever in the x-z plane, whose nodes move along x and z and turn about y.
std::string frameText() {
  std::string text =
      card("IDENT", {1, 1, 3, 0}) + card("MISOSEL", {1, 2.1E11, 0.3, 7850, 0, 0, 0, 0}) +
      shapeCards("GPIPE", 1, {0.36, 0.4, 0.02, 1, 1}, SECPIP) +
      card("GBEAMG", {2, 0, 0.01, 4E-5, 8E-5, 2E-5, 0, 0, 0, 0, 0.002, 0.006, 0.02, -0.03}) +
      shapeCards("GIORH", 3, {0.4, 0.01, 0.2, 0.02, 0.2, 0.02, 1, 1}, SECIOR);
  constexpr double places[][3] = {{0, 0, 0}, {0, 0, 4}, {6, 0, 4}, {6, 0, 0}, {0, 9, 0}, {3, 9, 1}};
  for (int i = 1; i <= 6; ++i) {
    // Nodes 5 and 6, the cantilever, have three freedoms instead of six. Their supports, masses
    // and loads below therefore give the count 3 and three values.
    const bool isPlane = i > 4;
    text += card("GNODE", {10.0 * i, 0.0 + i, isPlane ? 3.0 : 6.0, isPlane ? 135.0 : 123456.0});
    text += card("GCOORD", {0.0 + i, places[i - 1][0], places[i - 1][1], places[i - 1][2]});
  }
  // Node 4 keeps its fourth freedom, the turn about x, while nodes 1 and 5 are held in all the
  // freedoms they have.
  text += card("BNBCD", {1, 6, 1, 1, 1, 1, 1, 1}) + card("BNBCD", {4, 6, 1, 1, 1, 0, 1, 1}) +
          card("BNBCD", {5, 3, 1, 1, 1});
  text += card("BNMASS", {3, 6, 500, 500, 500, 0, 0, 0}) + card("BNMASS", {6, 3, 70, 90, 0});
  text += card("GECCEN", {1, 0.2, 0, 0.1}) + card("GECCEN", {2, -0.2, 0, 0.1}) +
          card("GUNIVEC", {1, 1, 0, 0}) + card("GUNIVEC", {2, 0, 0, 1});
  // The columns are the two internal nodes, the section and the GUNIVEC that turns its axes.
  constexpr double beams[][4] = {{1, 2, 1, 1}, {2, 3, 2, 2}, {3, 4, 3, 1}, {5, 6, 1, 2}};
  for (int i = 1; i <= 4; ++i) {
    const auto& [from, to, section, axes] = beams[i - 1];
    text += card("GELMNT1", {100.0 + i, 0.0 + i, 15, 0, from, to});
    // Beam 2 differs from the others: it has -1 in the last place but one and two more values at
    // the end, the numbers of the GECCEN cards for its stiff ends. The sums with 0.0 make doubles
    // of the loop variable, which a braced list of doubles would not take as an int.
    Numbers references{0.0 + i, 1, 0, 0, 0, 0, 0, 0, section, 0, i == 2 ? -1.0 : 0.0, axes};
    if (i == 2) references.insert(references.end(), {1, 2});
    text += card("GELREF1", references);
  }
  // Two loads on the beam with stiff ends, and one that grows along the I section.
  text += card("BNLOAD", {1, 1, 0, 0, 3, 6, 3000, 700, -500, 90, 80, -60}) +
          card("BNLOAD", {1, 1, 0, 0, 6, 3, 200, -900, 50}) +
          card("BELOAD1", {1, 1, 0, 0, 2, 0, 0, 6, 0, 0, 0, -800, 0, 0, -800}) +
          card("BELOAD1", {1, 1, 0, 0, 2, 0, 0, 6, 0, 0, 50, 0, 0, 250, 100}) +
          card("BELOAD1", {1, 1, 0, 0, 3, 0, 0, 6, 0, 100, 0, 0, 400, 90, 0});
  return text;
}

struct NeutralFrames : TemporaryFolder {
  int run(const std::string& commands) {
    write("run.jnl", commands + "EXIT\n");
    const int status = std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>&1");
    return WEXITSTATUS(status);
  }
  // Sends the model through the program and back to BACK.FEM, then computes the displacements of
  // both texts and compares these. Cards may thus differ as long as the frame bends alike.
  // `commands` must end with the command that reads the neutral file, since the answers to it
  // follow directly.
  void expectSame(const std::string& model, const std::string& commands) {
    write("T1.FEM", model + endCard());
    ASSERT_EQ(
        run("READ FEM-FORMATTED ' ' T1 ALL\n" + commands +
            "1 DIRECT SPECIFIED\n1 NORMAL MID-SURFACE\nEND\nWRITE FEM-FORMATTED ' ' BACK 1\n"),
        0)
        << read("output");
    const auto wanted = displacementsOf(frames::frameOf(sums::recordsOf(model + endCard()), 1));
    const auto found = displacementsOf(frames::frameOf(sums::recordsOf(read("BACK.FEM")), 1));
    // These are the user's numbers. Nodes 10 and 50 are fully held and would have nothing to
    // compare.
    for (const int node : {20, 30, 40, 60}) {
      for (int i = 0; i < 6; ++i) {
        // The allowed difference is measured by how far node 30 moves along x: if that is 0.01,
        // each of the six values may differ by 2.0E-6.
        EXPECT_NEAR(found.at(node)[i], wanted.at(node)[i], 2.0E-4 * std::abs(wanted.at(30)[0]))
            << node << " " << i;
      }
    }
    // The cantilever must move enough to count. A hundredth of node 30's movement is 50 times the
    // allowed difference; a much smaller one would pass the comparison above even if its loads
    // were lost.
    EXPECT_GT(std::abs(wanted.at(60)[2]), std::abs(wanted.at(30)[0]) / 100);
  }
};

TEST_F(NeutralFrames, ComeBackFromPatranAsTheyWent) {
  expectSame(frameText(), "WRITE PATRAN ' ' OUT\n1 10000\nREAD PATRAN ' ' OUT\n");
}

// Gravity goes along on this way and not through PATRAN. It is part of the text given to
// expectSame, so the wanted side starts from the same model.
TEST_F(NeutralFrames, ComeBackFromIntergraphAsTheyWent) {
  expectSame(frameText() + card("BGRAV", {1, 0, 0, 0, 1, 2, -9.81}),
             "WRITE INTERGRAPH ' ' OUT\n' ' LIB WRITE METRES 0.01 0.01\n1 0\n"
             "READ INTERGRAPH ' ' OUT\n' ' LIB READ METRES 0.01 0.01\n");
}

// The further answer 1 TEMPERATURE is what differs from the answers in expectSame. It puts load
// set 1 into a second load case, which must be told in the output while the run still ends with 0.
TEST_F(NeutralFrames, NodeForcesInTwoLoadCasesAreToldAndNoFailure) {
  write("T1.FEM", frameText() + endCard());
  EXPECT_EQ(
      run("READ FEM-FORMATTED ' ' T1 ALL\nWRITE PATRAN ' ' OUT\n1 10000\nREAD PATRAN ' ' OUT\n"
          "1 DIRECT SPECIFIED\n1 NORMAL MID-SURFACE\n1 TEMPERATURE\nEND\n"),
      0);
  EXPECT_NE(read("output").find("load set 1 stand in load cases 1, 2."), std::string::npos)
      << read("output");
}

}  // namespace
}  // namespace quandel
