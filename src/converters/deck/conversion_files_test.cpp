#include "converters/deck/conversion_files.h"

#include "testing/deck_run.h"
#include "testing/temporary_folder.h"

namespace quandel::deck {
namespace {

using DeckFiles = TemporaryFolder;

TEST_F(DeckFiles, ADeckIsFoundWithAndWithoutItsExtension) {
  for (const char* name : {"JACKET.INP", "sacinp.deck", "PLAIN", "BOTH", "BOTH.INP"})
    write(name, "");
  std::filesystem::create_directory("JACKET");
  const struct {
    const char *typed, *path, *reports;
  } cases[] = {{"JACKET", "JACKET.INP", "JACKET"},
               {"JACKET.INP", "JACKET.INP", "JACKET"},
               {"SACINP.DECK", "sacinp.deck", "sacinp.deck"},
               {"PLAIN", "PLAIN", "PLAIN"},
               {"BOTH", "BOTH.INP", "BOTH"},
               {"NONE", "", "NONE"}};
  for (const auto& test : cases) {
    const DeckFile deck = findDeck(test.typed, ".INP");
    EXPECT_EQ(deck.path, test.path);
    EXPECT_EQ(deck.reports, test.reports);
  }
}

TEST_F(DeckFiles, OnlyAnEarlierMemberListIsReplaced) {
  const DeckRun run;
  EXPECT_EQ(memberListName("A"), "A");
  write("A.JNL", " %   \n %       SACS --> FEM: MEMBER AND ELEMENT LIST \n");
  EXPECT_EQ(memberListName("A"), "A");
  EXPECT_EQ(run.screen.lines.size(), 0U);
  write("A.JNL", "READ\n");
  EXPECT_EQ(memberListName("A"), "A_MEMBERS");
  EXPECT_TRUE(run.screen.has("A.JNL is no member list and stays"));
  write("A_MEMBERS.JNL", "READ\n");
  EXPECT_EQ(memberListName("A"), "A_MEMBERS2");
}

}  // namespace
}  // namespace quandel::deck
