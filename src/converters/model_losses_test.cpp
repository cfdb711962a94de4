/*
 * Checks what is told as lost, on small sets of records that the tests store themselves. In most
 * tests the count or answer is compared first, and then the captured messages are searched for
 * pieces of their text. Nodes have numbers such as 11 that differ from their internal 1, so a
 * message with the wrong one of the two would fail.
 */
#include "converters/model_losses.h"

#include "converters/writable_parts.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/model_records.h"
#include "testing/toolkit_data.h"

namespace quandel {
namespace {

class ModelLosses : public ToolkitData {};

// The three last cases expect no message. They search for "Element", a word that stands in the
// message for each special member, so finding it would show that one was said. A beam of type 15
// with 2 is among them, because 2 has a meaning for trusses alone.
TEST_F(ModelLosses, MembersThatActOtherwiseAreNamed) {
  const struct {
    int type, additionalType;
    std::string_view kind, line;
  } cases[] = {
      {15, 1, "members that carry no load", "12 carries no load"},
      {10, 2, "members that carry tension alone", "12 carries tension alone"},
      {10, 3, "members that carry compression alone", "12 carries compression alone"},
      {15, 0, "", "Element"},
      {10, 0, "", "Element"},
      {15, 2, "", "Element"},
  };
  for (const auto& [type, additionalType, kind, line] : cases) {
    messages.clear();
    const GELMNT1 element{12, 1, type, additionalType, {1, 2}};
    EXPECT_EQ(tellSpecialMember(element), kind);
    EXPECT_EQ(messages.has(line), !kind.empty()) << messages.text();
  }
}

// Only transformation 2 differs from the identity, by a shift of 12.5. Superelement 1 is at the
// top and stays; 2 has that shift itself; 3 has the identity but is part of 2, so it is told by
// way of its parent.
TEST_F(ModelLosses, ASuperelementThatStandsElsewhereIsTold) {
  store({{"HIERARCH", {9, 1, 10, 1, 3, 1, 0, 1, 2}},
         {"HIERARCH", {9, 2, 5, 1, 2, 2, 1, 1, 3}},
         {"HIERARCH", {9, 3, 4, 1, 1, 3, 2, 0}},
         {"HSUPTRAN", {18, 1, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}},
         {"HSUPTRAN", {18, 2, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 12.5, 0, 1}},
         {"HSUPTRAN", {18, 3, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}}});
  for (const int superelement : {1, 2, 3}) {
    messages.clear();
    EXPECT_EQ(tellPlaceInModel(superelement), 0);
    EXPECT_EQ(messages.has("stands elsewhere or turned"), superelement > 1) << superelement;
  }
}

// Node 1 gives two messages: its freedom 1 is prescribed and fine, 2 is fixed and 5 is coded 4.
// The record with zeros gives none. Node 2 has no BNBCD, so its two values give one message
// together, which makes 3.
TEST_F(ModelLosses, DisplacementsActWhereTheyArePrescribed) {
  store({{"GNODE", {5, 11, 1, 6, 123456}},
         {"GNODE", {5, 12, 2, 6, 123456}},
         {"GCOORD", {5, 1, 0, 0, 0}},
         {"GCOORD", {5, 2, 0, 0, 0}},
         {"BNBCD", {9, 1, 6, 2, 1, 1, 0, 4, 2}},
         // The second and the fifth are lost.
         {"BNDISPL", {13, 1, 1, 0, 0, 1, 6, 0.5, 0.25, 0, 0, 0.125, 0}},
         {"BNDISPL", {13, 1, 1, 0, 0, 2, 6, 0, 0, 0, 0, 0, 0}},
         {"BNDISPL", {13, 2, 1, 0, 0, 2, 6, 0, 0.5, 0.5, 0, 0, 0}}});
  WritableParts parts;
  parts.read();
  int lost = 0;
  EXPECT_EQ(tellIdleDisplacements(parts, lost), 0);
  EXPECT_EQ(lost, 3) << messages.text();
  for (const char* line :
       {"dof  2 is FIXED", "dof  5 is SUPER", "12 loadcase    2", "no boundary conditions found"})
    EXPECT_TRUE(messages.has(line)) << messages.text();
}

// Freedom 2 of node 1 is fixed and follows both node 2 and node 3, but counts once. Freedom 1 of
// node 3 has no code and counts as free. Its freedom 4 is beyond the three that it has, and node 9
// isn't in the model, so the sum is 2.
TEST_F(ModelLosses, DependenciesWithoutTheirCodeAreNamedOnce) {
  store({{"GNODE", {5, 11, 1, 6, 123456}},
         {"GNODE", {5, 12, 2, 6, 123456}},
         {"GNODE", {5, 13, 3, 3, 123}},
         {"GCOORD", {5, 1, 0, 0, 0}},
         {"GCOORD", {5, 2, 0, 0, 0}},
         {"GCOORD", {5, 3, 0, 0, 0}},
         {"BNBCD", {9, 1, 6, 3, 1, 0, 0, 0, 0}},
         // Dependent, fixed, free without a factor.
         {"BLDEP", {17, 1, 2, 3, 3, 1, 1, 1, 0, 2, 2, 1, 0, 3, 3, 0, 0}},
         {"BLDEP", {9, 1, 3, 1, 1, 2, 2, 1, 0}},
         // Free, and not there.
         {"BLDEP", {13, 3, 1, 2, 2, 1, 1, 0.5, 0, 4, 4, 1, 0}},
         {"BLDEP", {9, 2, 9, 1, 1, 1, 1, 1, 0}}});
  WritableParts parts;
  parts.read();
  int lost = 0;
  EXPECT_EQ(tellUncodedDependencies(parts, lost), 0);
  EXPECT_EQ(lost, 2) << messages.text();
  for (const char* line : {"11 neglected: its dof  2 is FIXED", "13 neglected: its dof  1 is FREE"})
    EXPECT_TRUE(messages.has(line)) << messages.text();
}

// BGRAV is left out because the list of converted ones names it, and BEDRAG1 because it is not
// among the records that count as lost. The two BNLOAD records make one entry with 2. BNIEQ is
// found although it is not a load.
TEST_F(ModelLosses, RecordsWithoutPlaceAreThoseOfTheModelAndOtherLoads) {
  store({{"BNIEQ", {5, 1, 2, 1, 0}},
         {"BEDRAG1", {4, 0, 1, 1}},
         {"BGRAV", {7, 1, 0, 0, 0, 0, 0, -10}},
         {"BNLOAD", {13, 1, 1, 0, 0, 1, 6, 1, 0, 0, 0, 0, 0}},
         {"BNLOAD", {13, 2, 1, 0, 0, 1, 6, 1, 0, 0, 0, 0, 0}}});
  const std::string_view converted[] = {"BGRAV"};
  const auto lost = recordsWithoutPlace(converted);
  ASSERT_EQ(lost.size(), 2U);
  EXPECT_EQ(lost[0].datatype->name, "BNIEQ");
  EXPECT_EQ(lost[0].records, 1);
  EXPECT_EQ(lost[1].datatype->name, "BNLOAD");
  EXPECT_EQ(lost[1].records, 2);
}

}  // namespace
}  // namespace quandel
