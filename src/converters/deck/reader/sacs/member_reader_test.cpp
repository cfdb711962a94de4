/*
 * Runs READMEMB on small decks built column by column and checks the stored members, the joint
 * links, the texts of the output files and the count of what was left out. MemberRun fills the
 * global list of member cards and reads it into the model of its DeckRun. The last tests turn to
 * wishbones, first through WISHBONECHK alone and then through a whole read.
 */
#include "converters/deck/reader/sacs/member_reader.h"

#include <gtest/gtest.h>

#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/sacs/wishbone.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// The numbers are the columns where each text starts. `ends` holds two joint names of four columns
// each, an option of "1" announces an offsets card, and the releases are six digits for the first
// end, then six for the second.
std::string memberCard(std::string_view ends, std::string_view group = "LG1",
                       std::string_view option = " ", std::string_view releases = "") {
  return card({{1, "MEMBER"}, {7, option}, {8, ends}, {17, group}, {23, releases}});
}

struct MemberRun : DeckRun {
  using DeckRun::DeckRun;
  int read(const std::vector<std::string>& lines) {
    std::vector<std::string>& list = CONVERSIONRUN.cards(lists::members);
    // The list starts with a bare MEMBER line that is no member: were it read as one, it would be
    // counted as a card without joints, and the tests that expect leftOut to be 0 would fail.
    list = {"MEMBER"};
    list.insert(list.end(), lines.begin(), lines.end());
    return READMEMB(model);
  }
  const Member& member(int row) const { return model.MEMBERLIST(row); }
};

// Three things are counted: the first member announces offsets but another member follows, the
// offsets then stand behind a member that announces none, and the MEMB2 card stands behind a
// member without the A in column 16. Both members stay.
TEST(DeckMemberReader, OffsetsThatAreMissingCostNoMember) {
  MemberRun run;
  run.joint("101");
  run.joint("102", 5000);
  ASSERT_EQ(run.read({memberCard(" 101 102", "LG1", "1"), memberCard(" 102 101"),
                      card({{1, "MEMBER"}, {8, "OFFSETS"}, {36, "  10.0"}}),
                      card({{1, "MEMB2"}, {46, " 12.5"}})}),
            0);
  ASSERT_EQ(run.model.MEMBERLIST.size(), 2);
  EXPECT_EQ(run.member(1).offsetKind, 0);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 3) << "the second card of a member, too, was not announced";
}

TEST(DeckMemberReader, EveryFieldOfAMember) {
  MemberRun run;
  run.joint("101");
  run.joint("102", 5000);
  const std::string main = card({{1, "MEMBER"},
                                 {7, "1"},
                                 {8, " 101 102"},
                                 {16, "A"},
                                 {17, "LG1"},
                                 {22, "C"},
                                 {23, "000011100000"},
                                 {36, "  45.0"},
                                 {42, " 101"},
                                 {46, "F"},
                                 {47, "L"},
                                 {52, " 5.0"},
                                 {60, " 12.0"},
                                 {65, "  7.85"},
                                 {81, "Leg A"}});
  // Neither further card has a label here, so their order decides: the first with blank joint
  // columns is taken as the second card, the next as the offsets.
  const std::string second = card({{1, "MEMBER"}, {46, "  2.5"}});
  const std::string offsets = card({{1, "MEMBER"}, {36, "  10.0"}, {66, "  -5.0"}});
  ASSERT_EQ(run.read({main, second, offsets}), 0) << run.screen.text();
  const Member& member = run.member(1);
  EXPECT_EQ(member.end[1].text(), "  102");
  EXPECT_EQ(member.deckEnd, (std::array{1, 2}));
  EXPECT_EQ(member.group.text(), "LG1");
  EXPECT_EQ(member.gapType, 3);
  // The twelve digits are split in the middle: 000011 for the first end and 100000 for the second.
  EXPECT_EQ(member.release[0], (std::array{0, 0, 0, 0, 1, 1}));
  EXPECT_EQ(member.release[1], (std::array{1, 0, 0, 0, 0, 0}));
  EXPECT_EQ(member.chordAngle, 45);
  EXPECT_EQ(member.referenceJoint.text(), "  101");
  EXPECT_EQ(member.orientation, 3);
  EXPECT_EQ(member.flooding, 1);
  // The L in column 47 makes 5.0 a length of 5000 mm. The second number is blank and keeps its -1,
  // as do both factors.
  EXPECT_EQ(member.checkLength, (std::array{5000.0F, -1.0F}));
  EXPECT_EQ(member.lengthFactor, (std::array{-1.0F, -1.0F}));
  EXPECT_EQ(member.codeLength, 2500) << "the second card's length replaces the first one's";
  EXPECT_FLOAT_EQ(member.density, 7.85e-9F);
  // Offsets are scaled from centimetres, unlike the lengths above: 10.0 gives 100 mm and -5.0
  // gives -50 mm.
  EXPECT_EQ(member.offset[0], (Vector{100, 0, 0}));
  EXPECT_EQ(member.offset[1], (Vector{0, 0, -50}));
  const std::string list = run.lines(Output::memberList);
  EXPECT_NE(list.find("\n% element=     1 node1=   101 node2=   102  Leg A\n"
                      "CREATE MEMBER _101_102  101  102 END \n"
                      " % ====================THE END"),
            std::string::npos)
      << list;
}

// Blank fields keep the -1 they start with, so a later step can tell them from a given 0. This
// deck is in feet, so the length 1.0 becomes 304.8 mm, while 5.0 without an L is a factor and
// isn't scaled.
TEST(DeckMemberReader, WhatACardLeavesOutStaysOpen) {
  MemberRun run("EN");
  run.joint("0101");
  run.joint("0202", 5000);
  CONVERSIONRUN.JOINTALNUM = true;
  ASSERT_EQ(run.read({card(
                {{1, "MEMBER"}, {8, "01010202"}, {36, "   0.5"}, {52, " 5.0"}, {60, "  1.0"}})}),
            0);
  const Member& member = run.member(1);
  EXPECT_EQ(member.density, -1);
  EXPECT_EQ(member.flooding, -1);
  EXPECT_EQ(member.orientation, 0) << "an angle below 1 degree does not count, but is named";
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
  EXPECT_EQ(member.lengthFactor, (std::array{5.0F, -1.0F}));
  EXPECT_FLOAT_EQ(member.codeLength, 304.8F);
  EXPECT_NE(run.lines(Output::memberList).find("CREATE MEMBER 01010202    1    2 END "),
            std::string::npos);
}

// Joints 1 and 2 are 5 mm apart, below the tolerance of 10, so their member goes and joint 2 is
// linked to 1. The member from 2 to 3 then hangs on joint 1, though its name in the list still has
// the 2 of its card. The offsets card goes with the removed member and isn't counted as one
// without an owner.
TEST(DeckMemberReader, TheEndsOfAShortMemberBecomeOneJoint) {
  MemberRun run;
  run.joint("1");
  run.joint("2", 5);
  run.joint("3", 5000);
  run.joint("4", 10);
  ASSERT_EQ(run.read({memberCard("   1   2", "W.B", "1", "111111"), "MEMBER OFFSETS",
                      memberCard("   2   3"), memberCard("   1   4")}),
            0);
  EXPECT_EQ(run.model.MEMBERLIST.size(), 2) << "one of exactly 10 mm stays";
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << "its releases are lost";
  EXPECT_EQ(run.member(1).end[1].text(), "    3");
  // Entry 1 belongs to joint 2 and names joint 1; the zeros are joints that stay.
  EXPECT_EQ(run.model.JOINTMAP, (std::vector<int>{0, 1, 0, 0}));
  EXPECT_EQ(run.lines(Output::check),
            "\nWarning: member with length    5.00000 mm is removed and  adjacent members "
            "connected. Tolerance is   10.00000 mm.\n" +
                memberCard("   1   2", "W.B", "1", "111111") + "\n");
  EXPECT_TRUE(run.screen.has("Warning:      1 member(s) removed (see CHK-file)"));
  EXPECT_NE(run.lines(Output::memberList).find("CREATE MEMBER ___2___3    1    3 END "),
            std::string::npos)
      << "the joint that stays: " << run.lines(Output::memberList);
}

// Both joints are at one place, and the offset of 50.0 gives the member 500 mm of its own, far
// above the tolerance. It has releases as well, but only the lost length is reported, so the count
// is 1 and not 2.
TEST(DeckMemberReader, ARemovedMemberWithALengthOfItsOwnCountsOnce) {
  MemberRun run;
  run.joint("1");
  run.joint("2");
  const std::string offsets = card({{1, "MEMBER OFFSETS"}, {66, "  50.0"}});
  ASSERT_EQ(run.read({memberCard("   1   2", "LG1", "1", "000011"), offsets}), 0);
  EXPECT_TRUE(run.model.MEMBERLIST.empty());
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
}

// The group label tells beams apart, so the LG2 card is not named. The turned card and the last
// one repeat the first.
TEST(DeckMemberReader, AMemberThatStandsThereAgainIsNamed) {
  MemberRun run;
  run.joint("1");
  run.joint("2", 5000);
  std::string member = memberCard("   1   2");
  // The text behind column 72 differs, 00000010 against 00000040, and must not keep the two cards
  // from being seen as equal.
  member.resize(72, ' ');
  const std::string turned = memberCard("   2   1");  // the same beam, from its other end
  ASSERT_EQ(
      run.read({member + "00000010", memberCard("   1   2", "LG2"), turned, member + "00000040"}),
      0);
  member += "00000040";
  EXPECT_EQ(run.model.MEMBERLIST.size(), 4) << "beams side by side are usual";
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  EXPECT_EQ(run.lines(Output::check),
            "Warning: MEMBER stands in the deck again. Each one is a member:\n" + turned + "\n" +
                "Warning: MEMBER stands in the deck again. Each one is a member:\n" + member +
                "\n");
  EXPECT_TRUE(run.screen.has("2 MEMBER(S) STAND IN THE DECK TWICE")) << run.screen.text();
}

// A turned member is the same beam only if its offsets are turned with it. The first has -40 at
// joint 1 and -20 at joint 2; the card from 2 to 1 must therefore give -20 first. With -40 first,
// the offset sits at the other joint and the beam is a different one.
TEST(DeckMemberReader, OffsetsBelongToTheEndsOfAMemberThatStandsThereAgain) {
  const auto offsets = [](const char* first, const char* second) {
    return card({{1, "MEMBER OFFSETS"}, {48, first}, {66, second}});
  };
  const struct {
    std::string again;
    bool isNamed;
  } cases[] = {{offsets(" -20.0", " -40.0"), true}, {offsets(" -40.0", " -20.0"), false}};
  for (const auto& [again, isNamed] : cases) {
    MemberRun run;
    run.joint("1");
    run.joint("2", 5000);
    ASSERT_EQ(run.read({memberCard("   1   2", "LG1", "1"), offsets(" -40.0", " -20.0"),
                        memberCard("   2   1", "LG1", "1"), again}),
              0);
    EXPECT_EQ(run.screen.has("STAND IN THE DECK TWICE"), isNamed) << again;
  }
}

// All four joints are at one place, so each member is removed and links its two ends. The first
// chain links 2 to 3, then 3 to 1; its third card finds both ends at 1 and adds nothing, and the
// last links 1 to 4.
TEST(DeckMemberReader, ChainsOfShortMembersBecomeOneJoint) {
  const std::vector<std::string> chains[] = {
      {"   3   2", "   1   2", "   2   1", "   4   1"},
      {"   1   2", "   3   2", "   4   3"},
      {"   1   2", "   2   3", "   3   1", "   1   4"},  // a ring
      {"   2   1", "   3   2", "   1   3", "   4   3"},
  };
  for (const std::vector<std::string>& chain : chains) {
    MemberRun run;
    for (const char* name : {"1", "2", "3", "4"}) run.joint(name);
    std::vector<std::string> cards;
    for (const std::string& ends : chain) cards.push_back(memberCard(ends));
    for (std::size_t count = 2; count <= cards.size(); ++count) {  // later ones may hide a fault
      // Each read clears JOINTMAP first, so the links come from these cards alone. No member is
      // stored, so the same run can be read into again.
      ASSERT_EQ(run.read({cards.begin(), cards.begin() + count}), 0);
      for (std::size_t i = 0; i < count; ++i) {
        const int first = run.model.JOINTLIST.find(JointName::right(chain[i].substr(0, 4)));
        const int second = run.model.JOINTLIST.find(JointName::right(chain[i].substr(4)));
        EXPECT_EQ(finalJoint(run.model, first), finalJoint(run.model, second))
            << cards[i] << " of " << count;
      }
    }
  }
}

// With labels, the second card and the offsets may come in either order and give the same member.
// The plain card behind them must still be read as a member of its own, hence the size of 2.
TEST(DeckMemberReader, FurtherCardsAreKnownByTheirLabels) {
  const std::string offsets = card({{1, "MEMBER OFFSETS"}, {36, "  10.0"}, {66, " -20.0"}});
  const std::string second = card({{1, "MEMB2"}, {46, " 12.5"}});
  const std::string member =
      card({{1, "MEMBER1"}, {8, "   1   2"}, {16, "A"}, {17, "LG1"}, {23, "000011"}});
  const std::vector<std::string> orders[] = {{member, offsets, second, memberCard("   2   3")},
                                             {member, second, offsets, memberCard("   2   3")}};
  for (const auto& cards : orders) {
    MemberRun run;
    run.joint("1");
    run.joint("2", 5000);
    run.joint("3", 9000);
    // True for the first order only, told by its address, so the two rounds also cover both
    // settings: the release digit is dropped in the first and kept in the second.
    run.model.ignoresReleases = &cards == orders;
    ASSERT_EQ(run.read(cards), 0);
    ASSERT_EQ(run.model.MEMBERLIST.size(), 2);
    EXPECT_EQ(run.member(1).offset, (std::array{Vector{100, 0, 0}, Vector{0, 0, -200}}));
    EXPECT_FLOAT_EQ(run.member(1).codeLength, 12500);
    EXPECT_EQ(run.member(1).release[0][5], &cards == orders ? 0 : 1) << "FX on the OPTIONS card";
    EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  }
}

// Each case must end with -1 and its own message: a joint that isn't there, announced offsets with
// no card left, a letter among the release digits, and a third member where the limit is 2.
TEST(DeckMemberReader, WhatStopsTheConversion) {
  struct Case {
    std::vector<std::string> cards;
    std::string_view message;
  };
  const Case cases[] = {
      {{memberCard("   1   9")}, "node     9   , coordinates not found"},
      {{memberCard("   1   2", "LG1", "1")}, "The deck ends where another card belongs"},
      {{memberCard("   1   2", "LG1", " ", "00000x")}, "Error: Reading MEMBER from scratch file"},
      {{memberCard("   1   2"), memberCard("   1   2"), memberCard("   1   2")},
       "Max number of MEMBER cards (      2 ) exceeded."},
  };
  for (const Case& test : cases) {
    MemberRun run("MN", 2);
    run.joint("1");
    run.joint("2", 5000);
    CONVERSIONRUN.cards(lists::members) = test.cards;
    CONVERSIONRUN.cards(lists::members)
        .insert(CONVERSIONRUN.cards(lists::members).begin(), "MEMBER");
    EXPECT_EQ(READMEMB(run.model), -1);
    EXPECT_TRUE(run.screen.has(test.message)) << run.screen.text();
  }
}

// --- wishbones ------------------------------------------------------------------------------

TEST(DeckWishbones, NamesAndReleasesMakeAWishbone) {
  struct Case {
    std::string_view masks, label;
    bool matches;
  };
  constexpr Case masks[] = {
      {"W.B", "W.B", true},     {"W.B", "WXB", false},   {"W*;X&Y", "WAB", true},
      {"W*;X&Y", "W", true},    {"W*;X&Y", "XZY", true}, {"W*;X&Y", "XY", false},
      {"W*;X&Y", "w12", false}, {"WB*X", "WBA", true},   {"", "", true},
  };
  for (const Case& test : masks) {
    const DeckRun run;
    CONVERSIONRUN.WISHBONEMASK = test.masks;
    Member member;
    member.group = test.label;
    EXPECT_EQ(WISHBONECHK(member, false).nameMatches, test.matches) << test.masks << test.label;
  }
  const DeckRun run;
  Member member;
  // Sets the label and both releases on each call, so no result depends on the call before.
  const auto code = [&](std::string_view label, int first, int second, bool isShort) {
    member.group = label;
    member.release[0][3] = first;
    member.release[1][0] = second;
    const WishboneTest test = WISHBONECHK(member, isShort);
    return std::pair(test.isWishbone, test.code);
  };
  // A fitting name is not enough: with a 1 at release[0][3] the same label fails. A label that
  // doesn't fit fails whatever the releases are, and being short only changes its code.
  EXPECT_EQ(code("W.B", 0, 1, false), std::pair(true, 0));
  EXPECT_EQ(code("W.B", 1, 1, false), std::pair(false, 9911));
  EXPECT_EQ(code("W.B", 0, 2, true), std::pair(true, 9911));
  EXPECT_EQ(code("ABC", 0, 1, true), std::pair(false, -9911));
  EXPECT_EQ(code("ABC", 0, 1, false), std::pair(false, 0));
}

// The first card is a wishbone of length 5, from (0,0,0) to (3,0,4). Its second joint moves to the
// origin, so the third card, between the same joints but labelled ABC, has length 0 and is
// removed. The two members of 500 mm stay, which makes three.
TEST(DeckWishbones, AShortWishboneKeepsItsLengthAsAnOffset) {
  MemberRun run;
  run.joint("1");
  run.joint("2", 3, 0, 4);
  run.joint("3", 500);
  CONVERSIONRUN.WISHBONEOPT = 1;
  ASSERT_EQ(
      run.read({memberCard("   1   2", "W.B", " ", "000000111000"), memberCard("   1   3", "W.B"),
                memberCard("   1   2", "ABC", " ", "1"), memberCard("   1   3", "ABC")}),
      0);
  ASSERT_EQ(run.model.MEMBERLIST.size(), 3);
  const Member& wishbone = run.member(1);
  EXPECT_EQ(wishbone.segment, -1);
  EXPECT_EQ(wishbone.offsetKind, 1);
  EXPECT_EQ(wishbone.offset[1], (Vector{3, 0, 4}));
  EXPECT_EQ(run.model.JOINTLIST(2).at, (Vector{0, 0, 0}));
  // The label fits but the releases don't, so this one is stored as an ordinary member.
  EXPECT_EQ(run.member(2).segment, 1);
  const std::string check = run.lines(Output::check);
  EXPECT_EQ(check.find("\nInfo: member with length    5.00000 and group label W.B is identified as "
                       "a wishbone element.\nMEMBER"),
            0U)
      << check;
  EXPECT_NE(check.find("W.B complies with wishbone name mask W.B but not with wishbone fixity "
                       "requirements. Member is processed.\n"),
            std::string::npos);
  EXPECT_NE(check.find("name mask W.B. Member is rejected.\n"), std::string::npos);
  EXPECT_TRUE(run.screen.has("Info:      1 wishbone elements detected"));
}

}  // namespace
}  // namespace quandel::deck
