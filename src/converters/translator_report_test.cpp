/*
 * Runs XLTERR with statuses of the neutral file, of the data base and of neither, and looks for
 * cause, header and routine in the captured text.
 */
#include "converters/translator_report.h"

#include <gtest/gtest.h>

#include <array>

#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"

namespace quandel {
namespace {

TEST(TranslatorReport, NamesTheCause) {
  CapturedOutput output;
  int stars = 3, highest = 2;
  MELDIN(0, stars, highest);
  // The second number has nine digits for a field of eight: it is expected in full, not cut or
  // replaced.
  const std::array header{12, 123456789, 0, 3, 0, 0, 0};
  const struct {
    int status;
    std::string_view line;
  } cases[] = {
      {0, "No error message with code      0 exists"},
      {-2, "No error message with code     -2 exists"},
      {1, "End of file detected on PATRAN Neutral File"},
      {2, "Read error on PATRAN Neutral File"},
      {3, "Unknown datatype   12 on PATRAN Neutral File"},
      {4, "Fatal inconsistency found on PATRAN Neutral File"},
      {-7346, "Status from KIFTOOL :     -7346  Datatype: GNODE"},
      {7346, "Write or read error on KIF - direct access"},
  };
  for (const auto& wanted : cases) {
    // Without this, the lines of an earlier status could satisfy the checks of a later one.
    output.clear();
    XLTERR(wanted.status, header, "GRES73", "GNODE");
    EXPECT_TRUE(output.has(wanted.line)) << output.text();
    EXPECT_TRUE(output.has(" 12 123456789        0        3")) << output.text();
    EXPECT_TRUE(output.has("Last routine called was GRES73"));
  }
  output.clear();
  // Stands outside the table because here a line must be absent.
  XLTERR(translationAbandoned, header, "GRES73", "GNODE");
  EXPECT_FALSE(output.has("No error message")) << "the cause was told";
}

}  // namespace
}  // namespace quandel
