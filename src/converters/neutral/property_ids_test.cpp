#include "converters/neutral/property_ids.h"

#include "testing/neutral_files.h"

namespace quandel {
namespace {

class NeutralPropertyIds : public NeutralFiles {
 protected:
  int elements_ = 0;
  // An element with its references: material, section, fixation, eccentricity, and lists behind.
  void element(int type, std::vector<double> references, std::vector<double> lists = {}) {
    const double internal = ++elements_;
    store({{"GELMNT1", {7, 100 + internal, internal, static_cast<double>(type), 0, 1, 2}}});
    std::vector<double> record{0, internal, references[0], 0, 0, 0, 0, 0, 0};
    record.insert(record.end(), references.begin() + 1, references.end());
    record.push_back(0);  // axes
    record.insert(record.end(), lists.begin(), lists.end());
    record[0] = static_cast<double>(record.size());
    store({{"GELREF1", record}});
  }
};

TEST_F(NeutralPropertyIds, OneForEachCombinationInItsOrder) {
  store({{"MISOSEL", {6, 9, 2.1e11, 0.3, 7850, 0}}});
  element(25, {3, 7, 0, 0});           // shell, section 7
  element(15, {3, 7, -1, 0}, {4, 0});  // beam, hinge 4 at its first end
  element(15, {3, 7, 0, 0});           // the same without hinge
  element(15, {2, 7, 0, 5});           // another material, offsets at both ends
  element(21, {7, 0, 0, 0});           // solid, material 7
  element(15, {3, 7, 0, -1}, {0, 6});  // as the third, an offset at its second end
  element(18, {3, 0, 0, 0});           // spring
  element(15, {3, 0, 0, 0});           // no section
  element(59, {3, 7, 0, 0});           // a shell without counterpart here
  element(28, {3, -1, 0, 0}, {1, 1});  // varying thickness
  WriteState WRITE = startWriting(patranFile);
  EXPECT_EQ(WRITE.properties.count, 6);
  EXPECT_EQ(WRITE.properties.ofElement, (std::vector{4, 3, 2, 1, 5, 2, 6, 0, 0, 0}));
  EXPECT_EQ(WRITE.elements[1].number, 102);
  const std::span<PropertyUse> beams = WRITE.properties.withKey(beamProperty + 7);
  ASSERT_EQ(beams.size(), 4U);
  EXPECT_EQ(beams.front().element, 4);
  EXPECT_EQ(beams.back().hinge1, 4);
  EXPECT_TRUE(WRITE.properties.withKey(shellProperty + 8).empty());
  EXPECT_TRUE(messages.has("Missing geometry reference for element number :      108"));
  EXPECT_TRUE(messages.has("Unknown element type detected :       59"));
  EXPECT_TRUE(messages.has("Varying thickness not implemented. Element no. :      110"));
  (void)written();

  WriteState other = startWriting(intergraphFile);  // hinges make no difference there
  EXPECT_EQ(other.properties.ofElement, (std::vector{3, 2, 2, 1, 4, 2, 5, 0, 0, 0}));
}

TEST_F(NeutralPropertyIds, HighNumbersOfSectionsBelongToTheirOwnKind) {
  store({{"MISOSEL", {6, 3, 2.1e11, 0.3, 7850, 0}}});
  element(15, {3, 1000007, 0, 0});  // beam
  element(25, {3, 7, 0, 0});        // shell
  element(15, {3, 2147483520, 0, 0});
  const WriteState WRITE = startWriting(patranFile);
  EXPECT_EQ(WRITE.properties.ofElement, (std::vector{1, 3, 2}));
  (void)written();
}

TEST_F(NeutralPropertyIds, BarsOfDifferentTypesShareNone) {
  element(15, {3, 7, 0, 0});
  element(10, {3, 7, 0, 0});  // truss
  element(16, {5, 0, 0, 0});  // axial spring
  element(17, {5, 0, 0, 0});  // axial damper
  EXPECT_EQ(startWriting(patranFile).properties.ofElement, (std::vector{2, 1, 3, 4}));
  (void)written();
  EXPECT_EQ(startWriting(intergraphFile).properties.ofElement, (std::vector{1, 1, 2, 3}));
}

}  // namespace
}  // namespace quandel
