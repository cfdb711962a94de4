/*
 * Feeds equations as card text to NEUB14 and checks the codes in BNBCD, the gathered coefficients
 * and what was counted as left out. The fixture stores three nodes whose freedoms cover the codes
 * that a constraint can meet before it is read. Equations within one test share the ReadState, so
 * each one finds the codes that the earlier ones left; PAGMPC is called once, after both of its
 * equations.
 */
#include "converters/neutral/constraints.h"

#include "kiftool/model_records.h"
#include "testing/neutral_files.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

class NeutralConstraints : public NeutralFiles {
 protected:
  ReadState READ{patranFile, unit};
  NeutralConstraints() {
    // External 10, 20 and 30 become internal 1, 2 and 3. Node 30 has only three freedoms, as its
    // BNBCD below says, whatever stands here.
    for (int i = 1; i <= 3; ++i) READ.addNode(10 * i, {10 * i, 6, {}});
    // Each record begins with its length, the node and the number of codes. Node 10 thus has
    // freedoms 1 to 3 free, 4 fixed, 5 prescribed and 6 super.
    store({{"BNBCD", {9, 1, 6, 0, 0, 0, 1, 2, 4}},
           {"BNBCD", {9, 2, 6, 0, 1, 2, 4, 0, 0}},
           {"BNBCD", {6, 3, 3, 0, 0, 0}}});
  }
  struct Term {
    int node, freedom;
    double factor;
  };
  static std::string card(const Term& term) {
    return integerColumns(term.node, 8) + integerColumns(term.freedom, 8) +
           exponentColumns(term.factor, 16, 9);
  }
  // The first one is the dependent freedom with its constant.
  int read(const std::vector<Term>& terms, int implicit = 0, int wrongCards = 0) {
    const int count = static_cast<int>(terms.size()) - 1;
    std::string cards = "14";
    // The third number is KC, the fourth the count of terms and the fifth the implicit ones.
    // wrongCards falsifies KC alone, while the cards themselves stay right.
    for (const int number : {1, 0, 2 + (count + 1) / 2 + wrongCards, count, implicit})
      cards += integerColumns(number, 8);
    cards += "\nMPC\n" + card(terms[0]) + "\n";
    for (std::size_t i = 1; i < terms.size(); ++i)
      cards += card(terms[i]) + (i % 2 == 0 || i + 1 == terms.size() ? "\n" : "");
    return readPacket(READ, cards, [](ReadState& state) {
      const int status = NEUB14(state);
      // Needed because NEUB14 returns early on implicit dependencies and refused equations, and
      // the next packet must start at its own header.
      state.cards.pass(state.HEADER.KC - state.cards.taken());  // as the driver does
      return status;
    });
  }
};

TEST_F(NeutralConstraints, TermsOfOnePairOfNodesBecomeOneRecord) {
  ASSERT_EQ(read({{10, 1, 0}, {20, 1, 0.5}, {30, 2, 2}, {20, 4, 3}}), 0) << messages.text();
  ASSERT_EQ(read({{10, 2, 7}, {20, 1, 0.25}, {20, 1, 0.75}}), 0);
  EXPECT_TRUE(messages.has("Constant term is forced to 0.0. Old value : C0 ="));
  EXPECT_TRUE(messages.has("is previously defined."));
  EXPECT_EQ(READ.leftOut().at("terms of linear dependencies"), 1) << "that of 0.25";
  // Freedoms 1 and 2 turned dependent (3). In node 20 only freedom 1 turned super (4), as freedom
  // 4 was super before.
  EXPECT_EQ(storedNumbers("BNBCD", {1}), (Numbers{9, 1, 6, 3, 3, 0, 1, 2, 4}));
  EXPECT_EQ(storedNumbers("BNBCD", {2}), (Numbers{9, 2, 6, 4, 1, 2, 4, 0, 0}));
  EXPECT_EQ(storedNumbers("BNBCD", {3}), (Numbers{6, 3, 3, 0, 4, 0}));

  int count = 0;
  ASSERT_EQ(PAGMPC(READ, count), 0);
  EXPECT_EQ(count, 2);
  // The first record has 17 numbers: its length, four for nodes and counts, and three terms of
  // four. Here 0.75 has replaced 0.25.
  EXPECT_EQ(storedNumbers("BLDEP", {1}),  // two records of the same node
            (Numbers{17, 1, 2, 2, 3, 1, 1, 0.5, 0, 1, 4, 3, 0, 2, 1, 0.75, 0,  //
                     9,  1, 3, 1, 1, 1, 2, 2,   0}));
}

TEST_F(NeutralConstraints, FreedomsInOtherUseAreNotConstrained) {
  EXPECT_EQ(read({{10, 4, 0}, {20, 1, 1}}), 0);  // fixed
  EXPECT_TRUE(messages.has("Node       10 dof  4 already FIXED           ,")) << messages.text();
  EXPECT_TRUE(READ.dependencies.empty());
  EXPECT_EQ(READ.leftOut().count("linear dependencies"), 1U);
  // Internal node 2, freedom 3: without this the prescribed freedom would pass for a support and
  // be fixed.
  READ.supportsOfSets.addMoved(2, 3);
  EXPECT_EQ(read({{10, 3, 0}, {20, 3, 1}, {20, 2, 5}}), 0);  // one that moves, and a fixed one
  EXPECT_TRUE(messages.has("Indepedent node       20 dof  3 already PRESCRIBED"));
  EXPECT_EQ(storedNumbers("BNBCD", {2})[4], fixedFreedom);  // or nothing might hold the structure
  ASSERT_EQ(READ.dependencies.size(), 1U);
  EXPECT_EQ(READ.dependencies[0].terms, 1);
  // Indexed from 0: dependent freedom 3 and independent freedom 2.
  EXPECT_EQ(READ.dependencies[0].coefficients[2][1], 5);
}

// PATRAN has its supports in load sets, as displacements of 0.
TEST_F(NeutralConstraints, NodesCanFollowASupport) {
  EXPECT_EQ(read({{10, 1, 0}, {20, 3, 0.5}}), 0);
  // Freedom 3 went from prescribed (2) to fixed (1), as no load set moves it.
  EXPECT_EQ(storedNumbers("BNBCD", {2}), (Numbers{9, 2, 6, 0, 1, 1, 4, 0, 0}));
  ASSERT_EQ(READ.dependencies.size(), 1U);
  EXPECT_EQ(READ.dependencies[0].coefficients[0][2], 0.5);
  EXPECT_TRUE(READ.leftOut().empty());
}

TEST_F(NeutralConstraints, OneOfManyTermsAndAnImplicitOneKeepTheModel) {
  std::vector<Term> terms{{10, 1, 0}};
  // 201 terms on as many nodes need 103 cards, the last with a single term, and make 201 pairs.
  for (int node = 100; node < 301; ++node) {
    const int internal = READ.addNode(node, {node, 3, {}});
    store({{"BNBCD", {6, static_cast<double>(internal), 3, 0, 0, 0}}});
    terms.push_back({node, 2, 0.001 * node});
  }
  ASSERT_EQ(read(terms), 0) << messages.text();
  EXPECT_EQ(READ.dependencies.size(), 201U);
  EXPECT_EQ(READ.dependencies.back().coefficients[0][1], 0.3F);
  EXPECT_TRUE(READ.leftOut().empty());

  EXPECT_EQ(read({{10, 2, 0}, {20, 1, 1}}, 3), 0);
  EXPECT_TRUE(messages.has("Cannot translate implicit dependencies. NDT =   3, must be 0."));
  EXPECT_EQ(READ.leftOut().at("implicit linear dependencies"), 1);
  // Index 4 is freedom 2, behind the length, the node and the count.
  EXPECT_EQ(storedNumbers("BNBCD", {1})[4], 0);  // still free
}

TEST_F(NeutralConstraints, FreedomsThatANodeHasNotKeepTheModel) {
  // Freedom 7 is beyond what a node can have; freedom 4 of node 30 is beyond its three codes.
  EXPECT_EQ(read({{10, 7, 0}, {20, 1, 1}}), 0);
  EXPECT_EQ(read({{30, 4, 0}, {20, 1, 1}}), 0);  // a node of three
  EXPECT_TRUE(messages.has("Node       30 has no dof  4,")) << messages.text();
  EXPECT_EQ(READ.leftOut().at("linear dependencies"), 2);
  EXPECT_EQ(read({{10, 1, 0}, {30, 5, 3}, {30, 2, 4}}), 0);
  EXPECT_EQ(READ.leftOut().at("terms of linear dependencies"), 1);
  ASSERT_EQ(READ.dependencies.size(), 1U);
  EXPECT_EQ(READ.dependencies[0].coefficients[0][1], 4);
}

TEST_F(NeutralConstraints, RefusesWhatItCannotHold) {
  // One term needs three cards, but KC says four.
  EXPECT_EQ(read({{10, 1, 0}, {20, 1, 1}}, 0, 1), neutralReadError);
  // An unknown node ends the reading, unlike an unknown freedom. Neither this equation nor the one
  // above marked anything.
  EXPECT_EQ(read({{99, 1, 0}, {20, 1, 1}}), fatalInconsistency);
  EXPECT_TRUE(messages.has("External node number       99 not found"));
  // KC is 2 here: no term cards at all.
  EXPECT_EQ(read({{10, 1, 0}}), 0);  // dependent on nothing
}

}  // namespace
}  // namespace quandel
