// Member concepts with code-check data, and the sets of non-structural parts.
#include "converters/deck/writer/concept_writer.h"

#include <gtest/gtest.h>

#include <cmath>

#include "converters/deck/writer/non_structural_sets.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// The records as "NAME 1 2 3 ...", texts in quotes.
std::string records(const DeckRun& run) {
  // A card that starts with a blank continues the record before it, and such a card without a
  // period is taken as a text. Numbers are rounded to whole ones.
  std::string all;
  (void)run;
  for (const std::string& card : CONVERSIONRUN.output(Output::model).kept) {
    const bool isNew = card[0] != ' ';
    if (isNew && !all.empty()) all += "\n";
    if (isNew) all += card.substr(0, card.find(' '));
    const bool isText = !isNew && card.find('.') == std::string::npos;
    if (isText) all += " '" + std::string(trimmedBoth(card)) + "'";
    // Only full fields of 16 columns are read, from the ninth column on. A last card may therefore
    // end after three numbers, but one filled up with blanks would make std::stod throw.
    for (std::size_t at = 8; !isText && at + 16 <= card.size(); at += 16)
      all += " " + std::to_string(std::lround(std::stod(card.substr(at, 16)))) + ".";
  }
  return all + "\n";
}

struct ConceptRun : DeckRun {
  ConceptRun() {
    for (const char* name : {"1", "2", "3"}) joint(name);
    EXPECT_EQ(model.SECTIONLIST.add({"T1", "TUB", {500, 20}}), 1);
    EXPECT_EQ(model.SECTIONLIST.add({"W1", "WF", {300, 200}}), 2);
  }
  void group(std::string_view label, std::string_view section, float classCode = 0) {
    Group group;
    group.label = label;
    group.section = section;
    group.classCode = classCode;
    EXPECT_NE(model.GROUPLIST.add(group), 0);
  }
  // NMEMBWRITE follows the last row added, so every member of a test counts as one to write. The
  // tests set further fields through the returned reference before they call the writer.
  Member& member(int end1, int end2, std::string_view group, int segment = 1) {
    Member member;
    member.end = {model.JOINTLIST(end1).name, model.JOINTLIST(end2).name};
    member.deckEnd = {end1, end2};
    member.group = group;
    member.segment = segment;
    const int row = model.MEMBERLIST.add(member);
    model.NMEMBWRITE = row;
    return model.MEMBERLIST(row);
  }
};

// Members 1 and 2 are segments of one chain, so they share concept 1 with parts 2 and 3. Member 3
// stands alone as concept 4 with part 5. Concepts and parts thus draw on one series of numbers,
// while the last number of SCONMESH is the member's own row. Names take the row of the first
// segment: Bm1, then Bm3. The check length of -1 yields no pair, so 600 is there without 601.
TEST(DeckConcepts, OneForEachMemberWithAPartForEachSegment) {
  ConceptRun run;
  run.group("LG1", "T1");
  run.group("LG1", "T1");
  run.group("LG2", "W1", 4);
  run.member(1, 2, "LG1").nextSegment = 2;
  run.member(1, 2, "LG1", 2);
  run.member(2, 3, "LG2").checkLength = {6000, -1};
  run.model.CODECHECK = "AA";
  ASSERT_EQ(WRITCONCEPT(run.model), 0);
  EXPECT_EQ(records(run),
            "TDSCONC 5. 1. 103. 0. 'Bm1'\n"
            "SCONCEPT 9. 1. 7. 0. 0. 2. 0. 2. 3.\n"
            "SCONCEPT 7. 2. 2. 0. 1. 0. 0.\n"
            "SCONMESH 6. 2. 1. 2. 1. 1.\n"
            "SCONCEPT 7. 3. 2. 0. 1. 0. 0.\n"
            "SCONMESH 6. 3. 1. 2. 1. 2.\n"
            "TDSCONC 5. 4. 103. 0. 'Bm3'\n"
            "SCONCEPT 8. 4. 7. 0. 0. 1. 0. 5.\n"
            "SCONCEPT 7. 5. 2. 0. 4. 0. 0.\n"
            "SCONMESH 6. 5. 1. 2. 1. 3.\n"
            "SCONPLIS 5. 4. 1. 1. 4.\n"
            "SPROSELE 5. 4. 1. 6. 4.\n"
            "SPROCODE 12. 4. 3. 600. 6000. 608. 2. 609. 2. 0. 0. 0.\n");
}

// The group decides which lengths are written, and a length of the member itself replaces their
// value: the third group length of 2000 with a member length of 7000 gives 612 with 7000. For W1
// the first group length alone serves both 610 and 611.
TEST(DeckConcepts, CodeCheckLengths) {
  struct Case {
    std::string_view section;
    std::array<float, 4> group;
    float member;
    // The count of pairs, the pairs, and the zeros that fill the last card of four numbers. One
    // pair makes 3 + 2 = 5 numbers, so three zeros follow and the record starts with 8.
    std::string_view pairs;
  };
  const Case cases[] = {
      {"W1", {5000, 0, 0, 0}, 0, "2. 610. 5000. 611. 5000. 0."},
      {"W1", {5000, 0, 0, 0}, 7000, "2. 610. 7000. 611. 7000. 0."},
      {"T1", {0, 0, 0, 3000}, 0, "1. 613. 3000. 0. 0. 0."},
      {"T1", {0, 4000, 0, 0}, 0, "1. 611. 4000. 0. 0. 0."},
      {"T1", {0, 0, 2000, 0}, 7000, "1. 612. 7000. 0. 0. 0."},
  };
  for (const Case& test : cases) {
    ConceptRun run;
    run.group("LG1", test.section);
    run.model.GROUPLIST(1).checkLength = test.group;
    run.member(1, 2, "LG1").codeLength = test.member;
    ASSERT_EQ(WRITCONCEPT(run.model), 0);
    EXPECT_NE(records(run).find("SPROCODE 8. 1. " + std::string(test.pairs) + "\n"),
              std::string::npos)
        << test.pairs << "\n"
        << records(run);
  }
}

// Ten pairs make 3 + 20 = 23 numbers. The record still starts with 24, but no zero follows the
// last pair. With the second group length given, 611 has its 4000 and not the 5000 of 610.
TEST(DeckConcepts, TheLastCardOfTenPairsHasThreeNumbers) {
  ConceptRun run;
  run.group("LG1", "W1");
  run.model.GROUPLIST(1).checkLength = {5000, 4000, 3000, 0};
  run.model.GROUPLIST(1).classCode = 4;
  run.model.CODECHECK = "AA";
  run.model.OPTCOL33 = 'B';
  Member& member = run.member(1, 2, "LG1");
  member.checkLength = {6000, 7000};
  member.lengthFactor = {2, 3};
  ASSERT_EQ(WRITCONCEPT(run.model), 0);
  EXPECT_NE(records(run).find("SPROCODE 24. 1. 10. 600. 6000. 601. 7000. 603. 2. 604. 3. 608. 2. "
                              "609. 2. 610. 5000. 611. 4000. 612. 3000. 615. 1.\n"),
            std::string::npos)
      << records(run);
}

// Deleting joint 3 takes along the elements that touch it: member 2, and plate 1 as element 2 + 1
// = 3. The degenerate plate touches the joint as well but is not in the set. The sets to keep are
// numbered before those to delete. The second PLATFRM1 gets _1 in place of its last two
// characters, which keeps the names distinct, and its empty sets have a name without members.
TEST(DeckNonStructuralSets, KeepJointsAndDeletedElements) {
  ConceptRun run;
  run.member(1, 2, "LG1");
  run.member(2, 3, "LG1");
  Plate plate;
  plate.corner = {JointName::right("1"), JointName::right("2"), JointName::right("3"), {}};
  EXPECT_EQ(run.model.PLATELIST.add(plate), 1);
  plate.isDegenerate = true;
  EXPECT_EQ(run.model.PLATELIST.add(plate), 2);
  EXPECT_EQ(run.model.DUMMYLIST.add({"PLATFRM1", {"1", "9"}, {"3"}}), 1);
  EXPECT_EQ(run.model.DUMMYLIST.add({"PLATFRM1", {}, {}}), 2);
  ASSERT_EQ(WRITNSTRSET(run.model), 0);
  EXPECT_EQ(records(run),
            "TDSETNAM 4. 1. 116. 0. 'KD_PLATFRM1_KEEP'\n"
            "GSETMEMB 6. 1. 1. 1. 0. 1.\n"
            "TDSETNAM 4. 2. 116. 0. 'KD_PLATFR_1_KEEP'\n"
            "TDSETNAM 4. 3. 118. 0. 'KD_PLATFRM1_DELETE'\n"
            "GSETMEMB 7. 3. 1. 2. 0. 2. 3.\n"
            "TDSETNAM 4. 4. 118. 0. 'KD_PLATFR_1_DELETE'\n");
  EXPECT_EQ(run.model.KDDELLIST, (std::unordered_set<int>{2, 3}));
  EXPECT_EQ(CONVERSIONRUN.leftOut, 2) << "joint 9, and the stiffness of the deleted elements";
}

}  // namespace
}  // namespace quandel::deck
