/*
 * Checks the element type functions against tables of expected answers, with illegal, undefined
 * and unnamed types among them. Output variables start with values that cannot be the answer,
 * which shows whether a failing call overwrites or keeps them. One test goes beyond single answers
 * and combines ELTNFC, ELTNND, ELTFAC and ELTMID to show that the faces of solids fit together.
 * The last one covers the section records.
 */
#include "foundation/elements/element_types.h"

#include <gtest/gtest.h>

#include <set>
#include <string>
#include <vector>

#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"

namespace quandel {
namespace {

using Nodes = std::vector<int>;

// Gives the message library fixed settings, for the test that compares printed text.
void startMessages() {
  int stars = 3, highest = 2;
  MELDIN(0, stars, highest);
}

// The types sit at the borders of the ranges: 0, 71 and 164 are just outside, 100 and 163 are the
// first and last general solid. Type 163 has all six optional nodes, hence 21 + 6 = 27.
TEST(ElementTypes, FactsOfAType) {
  struct {
    int type, status;
    std::string code;
    int nodes, dimension, elementClass, faceStatus, faces, edgeStatus, edges;
  } cases[] = {
      {2, 0, "BEPS", 2, 1, 0, -2, 0, -2, 0},  // known, but without a name
      {10, 0, "TESS", 2, 1, 8, -2, 0, 0, 1},
      {22, 0, "  22", 0, 3, 0, -2, 0, -2, 0},
      {28, 0, "SCQS", 8, 2, 2, 0, 3, 0, 6},
      {36, 0, "TRS1", 18, 3, 4, 0, 6, 0, 24},
      {70, 0, "MATR", -1, -1, 14, -2, 0, -2, 0},
      {100, 0, "GHEX", 21, 3, 5, 0, 6, 0, 24},
      {105, 0, "GHEX", 23, 3, 5, 0, 6, 0, 24},
      {163, 0, "GHEX", 27, 3, 5, 0, 6, 0, 24},
      {0, -1, "NONE", 0, 0, 0, -1, 0, -1, 0},
      {1, -1, "NONE", 0, 0, 0, -1, 0, -1, 0},
      {53, -1, "NONE", 0, 0, 0, -1, 0, -1, 0},  // has a name, but is not defined
      {71, -1, "NONE", 0, 0, 0, -1, 0, -1, 0},
      {164, -1, "NONE", 0, 0, 0, -1, 0, -1, 0},
      {-2147483647, -1, "NONE", 0, 0, 0, -1, 0, -1, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.type);
    // Shared by all the number queries below, so an illegal type must set it to 0 and not leave 99
    // or the previous answer.
    int value = 99;
    std::string code;
    EXPECT_EQ(ELTCOD(c.type, code), c.status);
    EXPECT_EQ(code, c.code);
    EXPECT_EQ(ELTNND(c.type, value), c.status);
    EXPECT_EQ(value, c.nodes);
    EXPECT_EQ(ELTDIM(c.type, value), c.status);
    EXPECT_EQ(value, c.dimension);
    EXPECT_EQ(ELTCLS(c.type, value), c.status);
    EXPECT_EQ(value, c.elementClass);
    EXPECT_EQ(ELTNFC(c.type, value), c.faceStatus);
    EXPECT_EQ(value, c.faces);
    EXPECT_EQ(ELTNED(c.type, value), c.edgeStatus);
    EXPECT_EQ(value, c.edges);
  }
}

TEST(ElementTypes, IndexAndGroup) {
  int index = 0, group = 5;
  EXPECT_EQ(ELTIDX(1, index), -1);
  // The index stays 1 although the status is -1, because row 1 exists but is not defined.
  EXPECT_EQ(index, 1);
  EXPECT_EQ(ELTIDX(140, index), 0);
  EXPECT_EQ(index, 71);
  ELTGRP(99, group);
  // 99 lies between the table's own types and the general solids, so the group keeps its 5.
  EXPECT_EQ(group, 5);
  ELTGRP(163, group);
  EXPECT_EQ(group, 100);
  ELTGRP(70, group);
  EXPECT_EQ(group, 70);
}

TEST(ElementTypes, NamesAndNumbers) {
  struct {
    int type, status;
    std::string name;
  } numbers[] = {{21, 0, "SOLID-8NODES"},
                 {2, -2, "*UNDEFINED"},
                 {53, -2, "*UNDEFINED"},
                 {130, 0, "SOLID-21-T0-27-NODES"},
                 {200, -2, "*UNDEFINED"}};
  // Not const, since ELTNAM takes the type by reference in both modes.
  for (auto& c : numbers) {
    std::string name;
    EXPECT_EQ(ELTNAM(1, c.type, name), c.status);
    EXPECT_EQ(name, c.name);
  }
  struct {
    std::string name;
    int status, type;
  } names[] = {{"SOLID-8", 0, 21},
               {"solid-20nodes", 0, 20},
               {"SOLID-21-T0-27-NODES", 1, 100},
               {"SOLID", -3, 0},
               {"PLATE", -3, 0}};
  for (auto& c : names) {
    int type = 99;
    // A shortened name or one in small letters is found, but SOLID alone is not accepted as any of
    // the names that begin with it.
    EXPECT_EQ(ELTNAM(2, type, c.name), c.status) << c.name;
    EXPECT_EQ(type, c.type);
  }
  int type = 3;
  std::string name;
  EXPECT_EQ(ELTNAM(3, type, name), -1);
}

TEST(ElementTypes, FacesAndEdgeLines) {
  // Types 100, 101 and 132 show the renumbering: 100 has no optional node on face 1, 101 adds node
  // 21 there, and 132 has only position 26, which appears as 21 on face 6.
  struct {
    int type, number, status;
    Nodes nodes;
  } faces[] = {{21, 2, 0, {1, 2, 6, 5}},
               {21, 7, -3, {}},
               {21, 0, -3, {}},
               {3, 2, -3, {}},
               {28, 3, 0, {1, 2, 3, 4, 5, 6, 7, 8}},  // one face for every number
               {100, 1, 0, {7, 8, 1, 9, 13, 20, 19, 12}},
               {101, 1, 0, {7, 8, 1, 9, 13, 20, 19, 12, 21}},
               {132, 6, 0, {19, 20, 13, 14, 15, 16, 17, 18, 21}},
               {41, 1, -2, {}},
               {1, 1, -1, {}}};
  for (const auto& c : faces) {
    // Filled beforehand, so that the failing cases prove the list is emptied.
    Nodes nodes{1, 2};
    EXPECT_EQ(ELTFAC(c.type, c.number, nodes), c.status) << c.type;
    EXPECT_EQ(nodes, c.nodes);
  }
  struct {
    int type, number, status;
    Nodes nodes;
  } edges[] = {{20, 24, 0, {14, 18}}, {20, 25, -3, {}},         {23, 1, 0, {1, 2, 3}},
               {100, 13, 0, {8, 4}},  {163, 13, 0, {8, 25, 4}}, {31, 6, 0, {5, 9, 10}},
               {40, 1, -2, {}}};
  for (const auto& c : edges) {
    Nodes nodes{1, 2};
    EXPECT_EQ(ELTEDG(c.type, c.number, nodes), c.status) << c.type;
    EXPECT_EQ(nodes, c.nodes);
  }
}

TEST(ElementTypes, GeneralSolidsNumberTheirNodesWithoutGaps) {
  Nodes nodes;
  const Nodes positions{20, 21, 22, 23, 24, 25, 26, 27};
  // Type 101 has position 21 only; 22 to 26 drop out and 27 moves up to 22.
  ELTNMP(101, positions, nodes);
  EXPECT_EQ(nodes, (Nodes{20, 21, 22}));
  // The bits stand for positions 22, 24 and 26, which become 21, 22 and 23, so 27 becomes 24.
  ELTNMP(100 + 0b101010, positions, nodes);
  EXPECT_EQ(nodes, (Nodes{20, 21, 22, 23, 24}));
  // Type 20 is no general solid, so the positions come back unchanged, even those beyond its
  // nodes.
  ELTNMP(20, positions, nodes);
  EXPECT_EQ(nodes, positions);
}

// The faces of a solid close it: every line between two of its corners belongs to two faces, once
// in each direction.
TEST(ElementTypes, FacesOfSolidsAreClosedAndNodesExist) {
  for (int type : {20, 21, 30, 31, 32, 33, 100, 163}) {
    int faces = 0, count = 0;
    ASSERT_EQ(ELTNFC(type, faces), 0);
    ASSERT_EQ(ELTNND(type, count), 0);
    // A multiset, because the test needs to know how many faces share a line and not just that it
    // occurs.
    std::multiset<std::pair<int, int>> lines;
    std::set<int> seen;
    for (int face = 1; face <= faces; ++face) {
      Nodes nodes, corners;
      ASSERT_EQ(ELTFAC(type, face, nodes), 0);
      for (int node : nodes) {
        int kind = -9;
        ELTMID(type, node, kind);
        // A negative kind would mean that the face names a node beyond the count of the type.
        ASSERT_GE(kind, 0);
        seen.insert(node);
        if (kind == 0) corners.push_back(node);
      }
      for (std::size_t i = 0; i < corners.size(); ++i) {
        // The remainder joins the last corner to the first, which closes the outline of the face.
        const int a = corners[i], b = corners[(i + 1) % corners.size()];
        // Smaller node first, so that both faces give the same pair whichever way they run along
        // the line.
        lines.insert({std::min(a, b), std::max(a, b)});
      }
    }
    for (const auto& line : lines) {
      EXPECT_EQ(lines.count(line), 2u) << type << ": " << line.first << "-" << line.second;
    }
    // Only the node in the middle lies on no face.
    EXPECT_EQ(static_cast<int>(seen.size()), type >= 100 ? count - 1 : count) << type;
  }
}

// Type 31 has corner 10 after middle node 9, so the kind does not follow from the order of the
// numbers. Only node 11 prints a message; the illegal type 1 fails silently.
TEST(ElementTypes, KindOfANodeAndItsFailures) {
  startMessages();
  CapturedOutput output;
  struct {
    int type, node, kind;
  } cases[] = {{31, 10, 0}, {31, 9, 1}, {163, 27, 1}, {1, 1, -1}, {31, 11, -2}};
  for (const auto& c : cases) {
    int kind = 99;
    ELTMID(c.type, c.node, kind);
    EXPECT_EQ(kind, c.kind) << c.type << " " << c.node;
  }
  EXPECT_EQ(output.text(), "    ILLEGAL NODE NUMBER     11\n");
}

TEST(SectionRecords, FieldsOfARecord) {
  Nodes kinds{9}, defaults{9};
  int count = 0;
  // One field too few: the count is given, but both lists keep their 9.
  EXPECT_EQ(SCTPCL("GIORH", 10, kinds, defaults, count), -2);
  EXPECT_EQ(count, 11);
  EXPECT_EQ(kinds, Nodes{9});
  EXPECT_EQ(SCTPCL("GIORH", 11, kinds, defaults, count), 0);
  EXPECT_EQ(kinds, (Nodes{1, 1, 1, 1, 1, 1, 3, 3, 4, 4, 4}));
  EXPECT_EQ(defaults, (Nodes{0, 0, 0, 0, 3, 4, 0, 0, 0, 0, 0}));
  // The name must match as a whole; the beginning of GIORH is not enough, and the count keeps its
  // value from the call before.
  EXPECT_EQ(SCTPCL("GIOR", 20, kinds, defaults, count), -1);
  EXPECT_EQ(count, 11);
}

}  // namespace
}  // namespace quandel
