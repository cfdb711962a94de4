// Interface Files made by hand often have the user's node numbers where the internal ones belong.
// Whole runs tell what hangs on nothing, and write the rest.
#include <sys/wait.h>

#include "testing/cards.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

// The names stand apart because these two records are written both by the portal and by the broken
// cases below.
constexpr std::string_view support = "BNBCD", nodeLoad = "BNLOAD";

// A portal of three beams. Its nodes 101 to 104 have the internal numbers 1 to 4.
std::string portal(const std::string& more = "", int withoutPlace = 0) {
  // The place in row i - 1 belongs to internal number i: row 0 is the foot of node 101, row 3 that
  // of node 104.
  constexpr double places[][3] = {{0, 0, 0}, {0, 0, 4}, {6, 0, 4}, {6, 0, 0}};
  std::string text = card("IDENT", {1, 1, 3, 0});
  for (int i = 1; i <= 4; ++i) {
    // This card ties the two numberings together: for i = 3 the user's number is 103 and the
    // internal one 3. The cards that follow refer to nodes by the internal number, and the broken
    // cases put the other one there.
    text += card("GNODE", {100.0 + i, 1.0 * i, 6, 123456});
    const auto& [x, y, z] = places[i - 1];
    // The default of 0 equals no i, so each node gets its place. With withoutPlace = 3, node 103
    // keeps its GNODE but has no GCOORD.
    if (i != withoutPlace) text += card("GCOORD", {1.0 * i, x, y, z});
  }
  text += card(support, {1, 6, 1, 1, 1, 1, 1, 1}) + card("MISOSEL", {1, 2.1E11, 0.3, 7850, 0, 0}) +
          card("GPIPE", {1, 0.36, 0.4, 0.02, 1, 1}) + card("GUNIVEC", {1, 0, 1, 0});
  for (int i = 1; i <= 3; ++i) {
    // Beam i joins the internal nodes i and i + 1, so 201 goes from 1 to 2, 202 from 2 to 3 and
    // 203 from 3 to 4. The element has a user's number and an internal one too, here 202 and 2.
    text += card("GELMNT1", {200.0 + i, 1.0 * i, 15, 0, 1.0 * i, i + 1.0}) +
            card("GELREF1", {1.0 * i, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 1});
  }
  // The end card is left to the caller, so that further cards, results among them, can still
  // follow the portal.
  return text + card(nodeLoad, {1, 1, 0, 0, 2, 6, 1000, 0, 0, 0, 0, 0}) + more;
}

class MissingReferences : public TemporaryFolder {
 protected:
  // Expects T1.FEM in the folder, since the journal reads it before the given commands. These must
  // end with a line break, as EXIT follows at once. Both output streams go to the file "output",
  // which the next run overwrites: look into it before running again.
  static int run(const std::string& commands) {
    write("run.jnl", "READ FEM-FORMATTED ' ' T1 ALL\n" + commands + "EXIT\n");
    return WEXITSTATUS(std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>&1"));
  }
  static bool has(const std::string& file, const std::string& text) {
    return read(file).find(text) != std::string::npos;
  }
};

struct Writer {
  std::string_view name, commands, model;  // the last one: the file that has the elements
};
// Three tests loop over this table, so a further row is checked for broken, gapped and placeless
// models alike. The lines behind the first one answer what the command asks.
constexpr Writer writers[] = {
    {"PATRAN", "WRITE PATRAN ' ' OUT\n1 10000\n", "OUT.OUT"},
    {"INTERGRAPH", "WRITE INTERGRAPH ' ' OUT\n' ' OUT WRITE METRES 0.01 0.01\n1 0\n", "OUT.IRM"},
    {"ANSYS", "WRITE ANSYS ' ' OUT 1 0 1 1 1 ' ' 0 0\n", "out.cdb"}};

// Each case adds a record that hangs on nothing to a sound portal. The run must then end with 1
// and name the record, and still write the model file.
TEST_F(MissingReferences, AreNamedAndTheRestIsWritten) {
  // Internal node 4 exists and 9 does not, so one end of this element hangs on nothing. It has its
  // GELREF1, which leaves the missing node as the one thing wrong with it.
  const std::string element = card("GELMNT1", {204, 4, 15, 0, 4, 9}) +
                              card("GELREF1", {4, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 1});
  // An empty toldByAnsys means that ANSYS gives the same message as the others. The load on
  // element 202 is the one case that fills it.
  const struct {
    std::string cards, told, toldByAnsys = {};
  } cases[] = {
      {card(support, {104, 6, 1, 1, 1, 1, 1, 1}), "1 records of type BNBCD"},
      {card("BNDOF", {104, 1, 1}), "1 records of type BNDOF"},
      {card("BLDEP", {3, 101, 1, 1, 3, 3, 1, 0}), "1 records of type BLDEP"},
      {card("BNMASS", {104, 6, 5, 5, 5, 0, 0, 0}), "1 records of type BNMASS"},
      {card(nodeLoad, {1, 1, 0, 0, 103, 6, 5, 0, 0, 0, 0, 0}) +
           card(nodeLoad, {2, 1, 0, 0, 103, 6, 5, 0, 0, 0, 0, 0}),
       "2 records of type BNLOAD are left out:\n    the file has no node with internal number 103"},
      {card(nodeLoad, {1, 1, 0, 0, 5, 6, 5, 0, 0, 0, 0, 0}),  // right behind the last one
       "the file has no node with internal number 5"},
      {card("BNDISPL", {1, 1, 0, 0, 101, 6, 0.1, 0, 0, 0, 0, 0}), "1 records of type BNDISPL"},
      {card("BELOAD1", {1, 1, 0, 0, 202, 0, 0, 6, 0, 0, 0, -1, 0, 0, -1}),
       "the file has no element with internal number 202", "Loads of element      202"},
      {card("BEISTE", {1, 1, 0, 1, 202, 2, 0, 50}), "records of type BEISTE"},
      {element, "Element      204 refers to a node that the model does not have."},
      {card("GNODE", {109, 7, 6, 123456}), "Node      109 has no coordinates: it is left out."},
  };
  for (const auto& [cards, told, toldByAnsys] : cases) {
    write("T1.FEM", portal(cards) + endCard());
    for (const auto& [name, commands, model] : writers) {
      // The former case wrote a file of the same name. Were it left there, the check for its
      // existence would pass although this run wrote nothing.
      std::filesystem::remove(model);
      EXPECT_EQ(run(std::string(commands)), 1) << name << told;
      const bool isOther = name == "ANSYS" && !toldByAnsys.empty();
      EXPECT_TRUE(has("output", isOther ? toldByAnsys : told)) << name << told << read("output");
      EXPECT_TRUE(std::filesystem::exists(model)) << name << told;
    }
  }
}

// Internal numbers need not run without a gap: the portal has nodes 1 to 4 and beams 1 to 3, and
// here come node 40 and beam 30. A check that compared numbers with the count of nodes, five,
// would wrongly reject 40. The run must end with 0.
TEST_F(MissingReferences, InternalNumbersMayHaveGaps) {
  write("T1.FEM", portal(card("GNODE", {109, 40, 6, 123456}) + card("GCOORD", {40, 9, 9, 9}) +
                         card("GELMNT1", {209, 30, 15, 0, 3, 40}) +
                         card("GELREF1", {30, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 1}) +
                         card(support, {40, 6, 1, 1, 1, 1, 1, 1}) +
                         card("BELOAD1", {1, 1, 0, 0, 30, 0, 0, 6, 0, 0, 0, -7, 0, 0, -7})) +
                      endCard());
  for (const auto& [name, commands, model] : writers) {
    EXPECT_EQ(run(std::string(commands)), 0) << name << read("output");
    EXPECT_TRUE(has(std::string(model), "209")) << name;
  }
  // The load was given for internal element 30 and the support for internal node 40. Both must
  // come out under the user's numbers, 209 and 109.
  EXPECT_TRUE(has("out.inp", "sfbeam,   209,"));
  EXPECT_TRUE(has("out.inp", "d,   109,UX"));
}

// A node without coordinates can be left out as long as no element uses it, like node 109 above.
// Node 103 is an end of beams 202 and 203, so nothing can be written; the message names the first
// of the two.
TEST_F(MissingReferences, AnElementNeedsThePlacesOfItsNodes) {
  write("T1.FEM", portal("", 3) + endCard());
  for (const auto& [name, commands, model] : writers) {
    EXPECT_EQ(run(std::string(commands)), 1) << name;
    EXPECT_TRUE(has("output", "Node      103 has no coordinates, and element      202 needs them."))
        << name << read("output");
    // The three writers have different file names, so an earlier turn of the loop can't have left
    // this one.
    EXPECT_FALSE(std::filesystem::exists(model)) << name;
  }
}

// Reading by itself reports what hangs on nothing but still ends with 0; the exit code 1 belongs
// to the writing.
TEST_F(MissingReferences, ReadTellsThem) {
  const std::string broken =
      portal(card(support, {103, 6, 1, 1, 1, 1, 1, 1}) + card(support, {104, 6, 1, 1, 1, 1, 1, 1}) +
             card("GELMNT1", {204, 4, 15, 0, 4, 9}));
  // The journal names T1 alone, yet the message on BELOAD1 is expected: the loads of L1.FEM are
  // read along with it.
  write("L1.FEM", card("IDENT", {1, 1, 3, 0}) +
                      card("BELOAD1", {1, 1, 0, 0, 202, 0, 0, 6, 0, 0, 0, -1, 0, 0, -1}) +
                      endCard());
  write("T1.FEM", broken + endCard());
  EXPECT_EQ(run(""), 0) << "nothing is lost";
  EXPECT_TRUE(has("output", "GELMNT1: NODES THAT DO NOT EXIST: 1. THE FIRST ONE IS 9."));
  EXPECT_TRUE(has("output", "BNBCD: NODES THAT DO NOT EXIST: 2. THE FIRST ONE IS 103."));
  EXPECT_TRUE(has("output", "BELOAD1: ELEMENTS THAT DO NOT EXIST: 1. THE FIRST ONE IS 202."));

  // With no GNODE in the file there is nothing to compare the support's 103 with, so no message
  // may come. L1.FEM still lies in the folder with its load on element 202, which must stay
  // unmentioned as well.
  write("T1.FEM",
        card("IDENT", {1, 1, 3, 0}) + card(support, {103, 6, 1, 1, 1, 1, 1, 1}) + endCard());
  EXPECT_EQ(run(""), 0);
  EXPECT_FALSE(has("output", "DO NOT EXIST")) << "without nodes, nobody knows: " << read("output");
}

// Results that are merged or copied to a model, for a node that only the other one has.
TEST_F(MissingReferences, MergeAndCopyCountWhatTheModelLacks) {
  // A portal with one displacement record for each node given, whose third number is the internal
  // node. Nodes the portal lacks can be passed on purpose.
  const auto results = [](const std::vector<double>& nodes) {
    std::string text = portal() + card("RDRESREF", {10, 1, 1, 1, 1, 0, 0, 0, 0, 0}) +
                       card("RDNODRES", {9, 1, 6, 1, 2, 3, 4, 5, 6});
    for (const double node : nodes) text += card("RVNODDIS", {11, 1, node, 1, 0, 1, 2, 3, 0, 0, 0});
    return text + endCard();
  };
  write("T1.FEM", portal() + endCard());
  write("R1.KIF", results({1, 2}));
  // Of the nodes 1, 8 and 9 in the broken file, the portal has the first, which leaves two missing
  // ones, beginning with 8.
  const std::string told = "RVNODDIS: NODES THAT DO NOT EXIST: 2. THE FIRST ONE IS 8.";
  // The turn without broken nodes shows that the message and the exit code come from nodes 8 and
  // 9, and not from merging or copying as such.
  for (const bool isBroken : {false, true}) {
    write("R2.KIF", results(isBroken ? std::vector<double>{1, 8, 9} : std::vector<double>{1, 2}));
    EXPECT_EQ(run("READ KIF ' ' R1 ALL\nMERGE KIF ' ' R2 ALL\n"), isBroken ? 1 : 0)
        << read("output");
    EXPECT_EQ(has("output", told), isBroken) << read("output");
    // The same results by the other way: S holds R2 and is the source, D holds R1 and is open
    // last, so it receives the copy. Here the exit code alone is compared.
    EXPECT_EQ(
        run("OPEN KIN ' ' S NEW\nREAD KIF ' ' R2 ALL\nOPEN KIN ' ' D NEW\nREAD KIF ' ' R1 ALL\n"
            "SET COPY SOURCE-FILE ' ' S END\nSET COPY RESULTCASES 1 1 0 2 1 0 END END\n"
            "COPY ALL RESULTS\n"),
        isBroken ? 1 : 0)
        << read("output");
  }
}

}  // namespace
}  // namespace quandel
