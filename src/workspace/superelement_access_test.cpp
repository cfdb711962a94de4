/*
 * Checks which references a command gets to work on, from the list of a file's superelements and
 * from a choice out of it. Each test stores its records, selects superelement 1 and lists the file
 * on unit 1 again.
 */
#include "workspace/superelement_access.h"

#include "database/results/superelement_selection.h"
#include "testing/three_levels.h"
#include "testing/toolkit_data.h"

namespace quandel {
namespace {

using References = std::vector<int>;

struct SuperelementsOfAFile : ToolkitData {
  static void storeHierarchy(std::vector<std::vector<double>> records) {
    for (std::vector<double>& numbers : records) {
      // Each record begins with its own length, this number included: the seven numbers 1, 9, 1,
      // 1, 0, 0, 0 are stored behind an 8.
      numbers.insert(numbers.begin(), double(numbers.size() + 1));
      ASSERT_EQ(storeNumbers("HIERARCH", numbers), 0);
    }
    ASSERT_GE(PSEL73(1), 0);
  }
  static SuperelementList list() {
    SuperelementList there;
    EXPECT_FALSE(listSuperelements(1, there));
    return there;
  }
};

TEST_F(SuperelementsOfAFile, AChoiceOfTheWholeFirstLevelMeansTheModel) {
  storeHierarchy(threeLevels);
  const SuperelementList there = list();
  EXPECT_EQ(there.listed, (References{4, 5, 3}));
  EXPECT_EQ(there.all(), (References{4, 5, 3, 2, 1}));
  // The chosen ones keep the order of the choice; those above follow, the top one last.
  EXPECT_EQ(there.meantBy(References{3, 5, 4}), (References{3, 5, 4, 2, 1}));
  EXPECT_EQ(there.meantBy(References{5, 4}), (References{5, 4})) << "these alone";
  EXPECT_EQ(there.meantBy(References{}), References{});
}

TEST_F(SuperelementsOfAFile, AFileOfOneSuperelementHasNothingAbove) {
  const bool hasHierarchy[] = {false, true};
  for (const bool has : hasHierarchy) {
    if (has) {
      storeHierarchy({{1, 9, 1, 1, 0, 0, 0}});
    } else {
      store({{"IDENT", {5, 1, 9, 3, 0}}});
      ASSERT_GE(PSEL73(1), 0);
    }
    const SuperelementList there = list();
    EXPECT_FALSE(there.hasTopAbove());
    EXPECT_EQ(there.all(), References{1});
    // Without a hierarchy the 0 is replaced by the file's own reference. With one, the top
    // superelement is in the choice already and must not be added again.
    EXPECT_EQ(there.meantBy(has ? there.listed : References{0}), References{1});
  }
}

}  // namespace
}  // namespace quandel
