/*
 * Checks the table of file kinds and how the two routines for a new run share the work. WORKSTATE
 * is global, so the second test spoils some settings first and sees which ones come back.
 */
#include "workspace/main_settings.h"

#include <gtest/gtest.h>

namespace quandel {
namespace {

TEST(MainSettings, EachFileKindHasItsExtensionAndForm) {
  EXPECT_EQ(fileKind(kinDirectAccess).extension, ".KIN");
  EXPECT_EQ(fileKind(kinDirectAccess).form, "DARVIK");
  EXPECT_EQ(fileKind(resFormatted).extension, fileKind(resUnformatted).extension);
  EXPECT_EQ(fileKind(resFormatted).form, "FORMATTED");
  EXPECT_EQ(fileKind(resUnformatted).form, "UNFORMATTED");
  EXPECT_EQ(fileKind(ieeeUnformatted).extension, ".KIU_IEEE");
  EXPECT_EQ(fileKind(ieeeUnformatted).form, "IEEE-UNFORMATTED");
  EXPECT_EQ(fileKind(ansys).extension, ".cdb");
  // 15 is the first number behind ansys; the process ends with status 1.
  EXPECT_EXIT(fileKind(15), testing::ExitedWithCode(1), "");
}

TEST(MainSettings, StartFillsAllButTheSelectionOfResultPoints) {
  WORKSTATE.defaultPrefix = "OLD";
  WORKSTATE.commandInputUnit = 0;
  // These two must survive NI3781, while the prefix and the unit set above must not.
  WORKSTATE.resultPointCounts[0] = 2;
  WORKSTATE.resultPointNames[7][1] = "MINE";
  NI3781();
  int input = 0, output = 0, unit = 0;
  std::string text = "x";
  TRMUNT(input, output);
  EXPECT_EQ(input, 5);
  EXPECT_EQ(output, 6);
  GETPFX(text);
  EXPECT_EQ(text, "");
  JNLUNT(unit, text);
  EXPECT_EQ(unit, 28);
  EXPECT_EQ(text, ".JNL");
  CIFUNT(unit, text);
  EXPECT_EQ(unit, 29);
  EXPECT_EQ(text, ".JNL") << "a journal can be read back as command input";
  EXPECT_EQ(WORKSTATE.resultPointCounts[0], 2);

  CMPNMS();
  EXPECT_EQ(WORKSTATE.resultPointCounts, (std::array{6, 4, 2, 0}));
  EXPECT_EQ(WORKSTATE.resultPointNames[0],
            (std::array<std::string, 3>{"G-STRESS", "G-STRESS", "DISPLACE"}));
  EXPECT_EQ(WORKSTATE.resultPointNames[5][0], "S-FORCE");
  // Row 7 lies behind the six rows of initial names, so CMPNMS does not touch it.
  EXPECT_EQ(WORKSTATE.resultPointNames[7][1], "MINE");
}

}  // namespace
}  // namespace quandel
