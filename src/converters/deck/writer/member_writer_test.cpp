/*
 * Checks the member writer on a small frame, then carries a whole written model through the
 * program and back. Frame supplies joints, sections and groups, and its helpers add members and
 * plates. elementsOf reduces the output to the numbers of the element records, while recordsOf
 * brings two model files into a form in which layout and order no longer matter. The last test
 * writes the model, has it read and written again by commands, and compares both texts.
 */
#include "converters/deck/writer/member_writer.h"

#include <set>
#include <sstream>

#include "converters/deck/reader/materials_and_axes.h"
#include "converters/deck/writer/beam_axes_writer.h"
#include "converters/deck/writer/end_release_writer.h"
#include "converters/deck/writer/member_sets.h"
#include "converters/deck/writer/node_writer.h"
#include "converters/deck/writer/section_writer.h"
#include "converters/deck/writer/support_writer.h"
#include "converters/deck/writer/thickness_material_writer.h"
#include "testing/deck_run.h"
#include "testing/file_commands.h"

namespace quandel::deck {
namespace {

// A 1 frees a direction and a 0 holds it. Two ends with open leave a member without any hold,
// which the writer reports as erroneous.
constexpr std::array<int, 6> held{}, hinge{0, 0, 0, 0, 1, 1}, open{1, 1, 1, 1, 1, 1};

// A frame with a section of each kind, the second one grouted.
struct Frame : DeckRun {
  // The joints take rows 1 to 5 in this order, and element records name nodes by row: "1 2" in an
  // expected element means joints 101 and 102.
  Frame() {
    joint("101", 0, 0, 0);
    joint("102", 4000, 0, 0);
    joint("103", 4000, 3000, 0);
    joint("104", 0, 3000, 0);
    joint("105", 0, 3000, 8000);
    const auto section = [this](std::string_view name, std::string_view kind,
                                std::array<float, 6> size) {
      EXPECT_NE(model.SECTIONLIST.add({.name = name, .kind = kind, .dimension = size}), 0);
    };
    section("I1", "WF", {300, 20, 600, 12});
    section("G1", "GRTUB", {1000, 25, 800, 20});
    section("", "TUB", {500, 20});
    section("C1", "CON", {800, 20, 1200});
    section("U1", "PGU", {300, 20, 600, 10, 400, 30});
    section("T1", "TEE", {200, 100, 10, 20});
    section("B1", "BOX", {500, 10, 400, 20});
    section("H1", "CHL", {200, 75, 8, 11});
    section("A1", "ANG", {100, 75, 10});
    section("P1", "PRI", {200, 0, 50});
    // Each group has the name of its section, so a member of group G1 gets the GRTUB section and
    // with it an inner tube.
    for (const char* name : {"I1", "G1"}) {
      EXPECT_NE(model.GROUPLIST.add({.label = name,
                                     .section = name,
                                     .youngsModulus = 210000,
                                     .yieldStress = 355,
                                     .density = 7.85E-9F}),
                0);
    }
    EXPECT_NE(model.PGRUPLIST.add({.label = "PL",
                                   .thickness = 10,
                                   .youngsModulus = 210000,
                                   .yieldStress = 355,
                                   .density = 7.85E-9F}),
              0);
  }
  // The joints must be in the model already, as deckEnd is looked up here. Equal end, cardEnd and
  // deckEnd describe a member whose joints were not changed, so the table shows no original ends
  // for it.
  void member(std::string_view a, std::string_view b, Member member = {}) {
    member.end = member.cardEnd = {JointName::right(a), JointName::right(b)};
    for (int i = 0; i < 2; ++i) member.deckEnd[i] = model.JOINTLIST.find(member.end[i]);
    if (member.group.blank()) member.group = "I1";
    EXPECT_NE(model.MEMBERLIST.add(std::move(member)), 0);
  }
  // Without a fourth name the last corner is blank, which makes the plate a triangle.
  void plate(std::string_view a, std::string_view b, std::string_view c, std::string_view d = "") {
    EXPECT_NE(model.PLATELIST.add({.corner = {JointName::right(a), JointName::right(b),
                                              JointName::right(c), JointName::right(d)},
                                   .group = "PL"}),
              0);
  }
  // Materials and local axes are prepared before WRITMEM is called. Its status is handed on
  // unchecked, since one test expects a failure.
  int writeMembers() {
    EXPECT_EQ(SORTMATER(model), 0);
    EXPECT_EQ(CALCLOCAXES(model), 0);
    return WRITMEM(model);
  }
};

// Gives a string for each GELMNT1 record: number, internal number, type, additional type and four
// nodes, with 0 for a node that is not there.
std::vector<std::string> elementsOf(const std::string& text) {
  std::vector<std::string> found;
  std::istringstream lines(text);
  for (std::string line, next; std::getline(lines, line);) {
    if (!line.starts_with("GELMNT1")) continue;
    std::getline(lines, next);
    // The record takes two lines. The eight name columns are cut from the first, and the blanks
    // that stand for them in the second are skipped when numbers are read.
    std::istringstream values(line.substr(8) + next);
    std::string element;
    for (double value = 0; values >> value;) element += std::to_string(int(value)) + " ";
    found.push_back(element);
  }
  return found;
}

TEST(DeckMembers, BecomeBeamsWithTheirInnerTubesBehindThem) {
  Frame run;
  run.member("101", "102");
  run.member("102", "103", {.group = "G1"});
  run.member("103", "104", {.release = {open, open}});
  run.model.MEMBERLIST(3).deckEnd = {2, 4};  // the second segment from 102 to 104
  run.model.MEMBERLIST(3).segment = 2;
  run.plate("101", "102", "103", "104");
  run.plate("101", "102", "103");
  ASSERT_EQ(run.writeMembers(), 0) << run.screen.text();
  // The tube of member 2 becomes element 4 with the same nodes 2 and 3, which moves the plates to
  // 5 and 6. Member 3 has its element in spite of the message about its releases.
  EXPECT_EQ(
      elementsOf(run.lines(Output::model)),
      (std::vector<std::string>{"1 1 15 0 1 2 0 0 ", "2 2 15 0 2 3 0 0 ", "3 3 15 0 3 4 0 0 ",
                                "4 4 15 0 2 3 0 0 ", "5 5 24 0 1 2 3 4 ", "6 6 25 0 1 2 3 0 "}));
  EXPECT_TRUE(run.screen.has("Erroneous end releases for element       3"));
  // Still 3, although four beams were put: the tube is not counted, nor does it have a row in the
  // table below.
  EXPECT_EQ(run.model.NMEMBWRITE, 3);
  const std::string table =
      "\nRelation table: SACS MEMBER BY END JOINTS - Velto element data\n"
      "     SACS                     Velto                       End nodes         Original ends "
      "(if "
      "different)\n"
      "     End1     End2   Segment  Element number     Type     End1     End2     End1     "
      "End2\n" +
      std::string(104, '-') +
      "\n"
      "      101      102         1               1  Beam_2n      101      102\n"
      "      102      103         1               2  Beam_2n      102      103\n"
      "      103      104         2               3  Beam_2n      103      104      102      104\n";
  EXPECT_TRUE(run.lines(Output::check).starts_with(table)) << run.lines(Output::check);
}

TEST(DeckMembers, GapTypesHaveElementsAndSetsOfTheirOwn) {
  Frame run;
  // Type 7 lies outside the GAP types, so its member is an ordinary beam and belongs to no GAP
  // set.
  for (const int type : {1, 2, 3, 4, 7}) run.member("101", "102", {.gapType = type});
  ASSERT_EQ(run.writeMembers(), 0) << run.screen.text();
  const std::string text = run.lines(Output::model);
  EXPECT_EQ(elementsOf(text),
            (std::vector<std::string>{"1 1 15 1 1 2 0 0 ", "2 2 10 2 1 2 0 0 ", "3 3 10 3 1 2 0 0 ",
                                      "4 4 15 0 1 2 0 0 ", "5 5 15 0 1 2 0 0 "}));
  // The four types take set numbers 1 to 4. The last set holds element 4 but not 5, the member of
  // type 7.
  EXPECT_TRUE(text.ends_with(quandel::card("TDSETNAM", {4, 4, 110, 0}) + "        GAP_TYPE_F   \n" +
                             quandel::card("GSETMEMB", {6, 4, 1, 2}) + quandel::card("", {0, 4})))
      << text;
  EXPECT_TRUE(run.lines(Output::check)
                  .ends_with("               F   GAP_TYPE_F    Friction GAP elements not supported "
                             "in Velto and converted to ordinary beam elements.\n"));
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
}

TEST(DeckMembers, SegmentsOfGapMembersAreBeams) {
  Frame run;
  // The first row is marked as segmented by its next segment, the second by its own segment
  // number. Both become type 15 instead of the 10 that a single member of type 2 gets.
  run.member("101", "102", {.nextSegment = 2, .gapType = 2});
  run.member("102", "103", {.segment = 2, .gapType = 2});
  ASSERT_EQ(run.writeMembers(), 0) << run.screen.text();
  const std::string text = run.lines(Output::model);
  EXPECT_EQ(elementsOf(text), (std::vector<std::string>{"1 1 15 0 1 2 0 0 ", "2 2 15 0 2 3 0 0 "}));
  EXPECT_NE(text.find("GAP_TYPE_T"), text.npos);
  // Two rows, but one message, because only the first segment is counted.
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
}

TEST(DeckMembers, WhatIsMissingEndsTheWriter) {
  Frame run;
  // The frame has no group XX. The failure comes back as -1, with the missing name in a message.
  run.member("101", "102", {.group = "XX"});
  EXPECT_EQ(run.writeMembers(), -1);
  EXPECT_TRUE(run.screen.has("GRUP NOT FOUND WRITMEM, XX")) << run.screen.text();
}

// --- the whole model ------------------------------------------------------------------------

std::string writtenModel() {
  Frame run;
  CONVERSIONRUN.WISHBONEOPT = 1;
  // Lengths are scaled on writing: the 4000 between joints 101 and 102 becomes 4 in the
  // coordinates.
  run.model.LENFAC = 0.001;
  EXPECT_NE(run.model.GROUPLIST.add({.label = "W.B", .section = "I1"}), 0);
  // The members differ so that various records are needed: a hinge with an offset, a grouted tube,
  // a GAP truss and a member of group W.B.
  run.member("101", "102",
             {.offsetKind = 1, .release = {hinge, held}, .offset = {{{}, {0, 0, 50}}}});
  run.member("102", "103", {.group = "G1"});
  run.member("103", "104", {.gapType = 2});
  run.member("104", "105", {.group = "W.B", .release = {hinge, held}});
  run.plate("101", "102", "103", "104");
  run.plate("101", "102", "105");
  // Support names are given right-aligned in five columns, the form that JointName::right gives to
  // the names of the joints.
  EXPECT_NE(run.model.SUPPORTLIST.add({.name = "  101", .fixity = {1, 1, 1, 0, 0, 0}}), 0);
  EXPECT_NE(
      run.model.SUPPORTLIST.add({.name = "  102", .spring = true, .stiffness = {1, 2, 3, 4, 5, 6}}),
      0);
  DeckModel& model = run.model;
  EXPECT_EQ(SORTMATER(model), 0);
  EXPECT_EQ(CALCLOCAXES(model), 0);
  WRITJOINT(model);
  EXPECT_EQ(WRITMEM(model), 0);
  WRITLOCAXES(model);
  EXPECT_EQ(WRITSECT(model), 0);
  WRITPLTHK(model);
  WRITMATER(model);
  WRITECCEN(model);
  WRITFIXSACS(model);
  EXPECT_EQ(WRITBNBCD(model), 0);
  WRITGRUPSET(model);
  WRITRESGRUP(model);
  // The expected result here is 1, unlike the 0 of the other writers that return a status; the
  // model has one spring support.
  EXPECT_EQ(WRITSPRSTIF(model), 1);
  EXPECT_EQ(WRITSPRELEM(model), 0);
  // A message would mean that a writer left something out or changed it, and the comparison would
  // then rest on an incomplete model.
  EXPECT_EQ(run.screen.text(), "");
  return run.lines(Output::model);
}

// Every record on one line: its numbers in single precision, as they are kept, without the zeros
// that end it.
std::multiset<std::string> recordsOf(const std::string& text) {
  std::vector<std::string> records;
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line);) {
    // An indented line after a TD record is a name and is kept as text; other indented lines
    // continue the numbers. The text must start with a record name, since back() needs a record to
    // look at.
    const bool isName = line.starts_with("        ") && records.back().starts_with("TD");
    if (!line.starts_with("        ")) records.push_back(line.substr(0, 8));
    if (isName) {
      records.back() += " " + std::string(trimmedBoth(line));
      continue;
    }
    std::istringstream values(line.substr(8));
    // Reading into a float and writing it again gives equal text for numbers that differ only in
    // their notation or beyond single precision.
    for (float value = 0; values >> value;) records.back() += exponentColumns(value, 16, 8, 1);
  }
  const std::string zero = exponentColumns(0, 16, 8, 1);
  // Files may fill the last card with a different number of zeros. Without this step the values 1,
  // 2 and 1, 2, 0, 0 would count as different records.
  for (std::string& record : records) {
    while (record.ends_with(zero)) record.resize(record.size() - zero.size());
  }
  // A multiset ignores the order of the records but still notices one that is missing or doubled.
  return {records.begin(), records.end()};
}

class WrittenDeckModel : public FileCommands {};

TEST_F(WrittenDeckModel, IsReadAndComesOutAgain) {
  // The writers put neither the opening IDENT record nor the end card, so both are added to make a
  // complete file.
  const std::string model =
      quandel::card("IDENT", {1, 1, 3, 0}) + writtenModel() + quandel::endCard();
  write("DECK.FEM", model);
  EXPECT_EQ(run("OPEN KIN ' ' WORK NEW"), 0) << output.text();
  EXPECT_EQ(run("READ FEM-FORMATTED ' ' DECK ALL"), 0) << output.text();
  // A command can return 0 and still have printed a complaint, so the text is searched as well.
  EXPECT_FALSE(output.has("**") || output.has("ERROR")) << output.text();
  EXPECT_EQ(run("WRITE FEM-FORMATTED ' ' OUT 1"), 0) << output.text();
  const std::multiset<std::string> before = recordsOf(model), after = recordsOf(read("OUT.FEM"));
  EXPECT_EQ(after, before);
}

}  // namespace
}  // namespace quandel::deck
