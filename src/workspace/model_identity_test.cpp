/*
 * Writes small interface files, reads them with the READ command and compares the identities and
 * case lists that result. Each model goes into the same R1.KIF and replaces the one before, so the
 * texts are kept and compared, not the models.
 */
#include "workspace/model_identity.h"

#include <gtest/gtest.h>

#include "foundation/utility/case_list.h"
#include "testing/file_commands.h"

namespace quandel {
namespace {

class ModelIdentity : public FileCommands {
 protected:
  static std::string node(double number) {
    return card("GNODE", {number, number, 6, 123456}) + card("GCOORD", {number, number, 0, 0});
  }
  static std::string element(double number, double type) {
    return card("GELMNT1", {number, number, type, 0, 1, 2});
  }
  // ASSERT needs a function that returns nothing, so the reading is apart from the helpers that
  // return a text.
  void readModel(const std::string& cards) {
    write("R1.KIF", card("IDENT", {1, 1, 3, 0}) + cards + endCard());
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  }
  std::string identityOf(const std::string& cards) {
    readModel(cards);
    return identityOfModel();
  }
  std::string casesOf(int steps) {
    constexpr double timeInstant = 2;
    std::string cards = node(1);
    // Each step has its own number and time, all in one run.
    for (double one = 1; one <= steps; ++one)
      cards += card("RDRESREF", {10, one, 1, one, 6, 0, 1, timeInstant, one, 0.5 * one});
    readModel(cards);
    return listOfCasesWithoutFiles();
  }
};

TEST_F(ModelIdentity, IsThatOfNodesAndElements) {
  constexpr double beam = 15, truss = 10;
  const std::string model = identityOf(node(1) + node(2) + element(1, beam));
  EXPECT_EQ(identityOf(node(2) + node(1) + element(1, beam)), model) << "in another order";
  // The next three each change one thing: the type of the element, its number, and the number of a
  // node.
  EXPECT_NE(identityOf(node(1) + node(2) + element(1, truss)), model);
  EXPECT_NE(identityOf(node(1) + node(2) + element(2, beam)), model);
  EXPECT_NE(identityOf(node(1) + node(3) + element(1, beam)), model);
}

// An analysis that was run a little longer or shorter is the same one.
TEST_F(ModelIdentity, TimeStepsCountAsOneCase) {
  const std::string longer = casesOf(9), shorter = casesOf(4);
  // Asked both ways, since either run may be the one noted before.
  EXPECT_TRUE(hasCasesOf(longer, shorter));
  EXPECT_TRUE(hasCasesOf(shorter, longer));
}

}  // namespace
}  // namespace quandel
