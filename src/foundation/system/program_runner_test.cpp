#include "foundation/system/program_runner.h"

#include <gtest/gtest.h>

#include "foundation/system/named_entries.h"

namespace quandel {
namespace {

void banner(std::string& name, std::string& title, std::string& version, std::string& item4,
            std::string& item5, std::string& date) {
  name = "BEAMS";
  title = "Beam tables";
  version = "2.1-00";
  item4 = "four";
  item5 = "five";
  date = "04-OCT-2026";
}
void otherBanner(std::string& name, std::string&, std::string&, std::string&, std::string&,
                 std::string&) {
  name = "PLATES";
}
void appendOne(std::string& text) { text += "1"; }
void appendNumber(std::string& text, int& first) { text += std::to_string(first++); }
void appendNumbers(std::string& text, int& first, int& second) {
  text += std::to_string(first) + std::to_string(second);
  second = 0;
}

int callStatusNow() {
  int status = 1000;
  CALSTA(1, status);
  return status;
}

TEST(NamedEntries, AreFoundByTheRuleOfTheirKind) {
  EXPECT_EQ(AddEntry(appendOne, "padded", 1), 0);
  EXPECT_EQ(AddEntry(appendOne, "exact", 2), 0);
  EXPECT_EQ(RegNamedEntry(appendOne, "AppMain   "), 0);
  EXPECT_EQ(RegNamedEntry(appendOne, ""), 1);
  EXPECT_NE(FindEntry("PADDED"), nullptr);
  EXPECT_NE(FindEntry("exact"), nullptr);
  EXPECT_EQ(FindEntry("EXACT"), nullptr);
  EXPECT_EQ(FindEntry("PADDE"), nullptr);
  ASSERT_NE(FindEntry("APPMAIN"), nullptr);
  EXPECT_EQ(FindEntry("APPMAIN")->name, "AppMain");

  NamedRoutine entry;
  EXPECT_EQ(FindNamedEntry("appmain  ", entry), 0);
  EXPECT_EQ(entry, NamedRoutine(appendOne));
  EXPECT_EQ(FindNamedEntry("nothing", entry), 1);
  EXPECT_EQ(entry, NamedRoutine());
}

TEST(NamedEntries, OnlyNinetyFiveCharactersCountInAnotherCase) {
  ASSERT_EQ(RegNamedEntry(appendOne, std::string(95, 'a') + "one"), 0);
  EXPECT_NE(FindEntry(std::string(95, 'A') + std::string(25, 'B')), nullptr);
  EXPECT_EQ(FindEntry(std::string(94, 'A') + std::string(26, 'B')), nullptr);
}

TEST(NamedEntries, ANameRegisteredAgainKeepsItsPlace) {
  ASSERT_EQ(RegNamedEntry(banner, "VERSION_0"), 0);
  ASSERT_EQ(RegNamedEntry(appendOne, "LAST"), 0);
  ASSERT_EQ(RegNamedEntry(otherBanner, "Version_0"), 0);
  ASSERT_EQ(NAMEDREG.size(), 2u);
  EXPECT_EQ(NAMEDREG[0].name, "VERSION_0");
  std::string item;
  GETVRS("VERSION_0", "PROGRAM", item);
  EXPECT_EQ(item, "PLATES");
}

TEST(ProgramRunner, ReadsTheItemsOfABanner) {
  ASSERT_EQ(RegNamedEntry(banner, "VERSION_3"), 0);
  const struct {
    const char *key, *item;
  } cases[] = {{"PROGRAM", "BEAMS"},
               {"S", "Beam tables"},
               {"VERSION", "2.1-00"},
               {"I", "four"},
               {"R", "five"},
               {"DATE", "04-OCT-2026"},
               {"X", "Error in GETVRS"},
               {"", "Error in GETVRS"}};
  for (const auto& [key, expected] : cases) {
    std::string item = "before";
    GETVRS("version_3", key, item);
    EXPECT_EQ(item, expected) << key;
    EXPECT_EQ(callStatusNow(), 0);
  }
  std::string item = "before";
  GETVRS("VERSION_4", "PROGRAM", item);
  EXPECT_EQ(item, "");
  EXPECT_EQ(callStatusNow(), 1);
}

TEST(ProgramRunner, CallsARoutineOfTheFittingShapeOnly) {
  ASSERT_EQ(RegNamedEntry(appendOne, "ONE"), 0);
  ASSERT_EQ(RegNamedEntry(appendNumber, "NUMBER"), 0);
  ASSERT_EQ(AddEntry(appendNumbers, "NUMBERS", 2), 0);
  std::string text;
  int first = 4, second = 5;
  CALTXT("ONE", text);
  EXPECT_EQ(callStatusNow(), 0);
  CALTXI("NUMBER", text, first);
  CALTX2("NUMBERS", text, first, second);
  EXPECT_EQ(text, "1455");
  EXPECT_EQ(second, 0);
  EXPECT_EQ(callStatusNow(), 0);

  CALTXT("NUMBER", text);
  EXPECT_EQ(callStatusNow(), 1);
  CALTXT("NOBODY", text);
  EXPECT_EQ(callStatusNow(), 1);
  EXPECT_EQ(text, "1455");

  int status = 0;
  CALSTA(2, status);
  CallEntryStr(TextRoutine([](std::string& answer) { answer = "called"; }), text);
  EXPECT_EQ(callStatusNow(), 1);
  EXPECT_EQ(text, "1455");
  EXPECT_EQ(CallByName("ONE"), 1);
}

}  // namespace
}  // namespace quandel
