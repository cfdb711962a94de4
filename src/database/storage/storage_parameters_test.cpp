/*
 * Sets and reads parameters through IDHS00 and compares the exact lines it prints. PrintedLines
 * collects the output, and take hands over what has come since the last take, so each comparison
 * covers only the calls just before it.
 */
#include "database/storage/storage_parameters.h"

#include <gtest/gtest.h>

#include "testing/printed_lines.h"

namespace quandel {
namespace {

using Lines = std::vector<std::string>;

std::int64_t get(std::string_view name) {
  // Stays -99 when the name is refused, since IDHS00 then leaves IPAR alone.
  std::int64_t value = -99;
  IDHS00(name, value, 2);
  return value;
}
void set(std::string_view name, std::int64_t value) { IDHS00(name, value, 1); }

TEST(StorageParameters, NamesAreExactButForTrailingBlanks) {
  PrintedLines printed;
  set("NIPRL   ", 2);
  EXPECT_EQ(get("NIPRL"), 2);
  set("IPSW09", 7);
  EXPECT_EQ(get("IPSW09"), 7);
  EXPECT_EQ(get("LZERO"), 1);
  EXPECT_EQ(get("LMASY"), 0);
  set("IPSW10", 3);  // looks like a print switch: taken, means nothing
  EXPECT_EQ(printed.take(), Lines{});
  EXPECT_EQ(get("niprl"), -99);
  EXPECT_EQ(printed.take(), (Lines{"", "     Parameter name not recognized :niprl", "", "",
                                   " *** ERROR return from IDHS00 ***"}));
}

TEST(StorageParameters, ValuesOfTheStartCannotBeSet) {
  PrintedLines printed;
  // Written directly, because IDHS00 refuses to set this name.
  DHSPAR.NCDA = 12;
  set("NCDA", 1);
  EXPECT_EQ(printed.take(), (Lines{"", "     Not allowed to change parameter: NCDA", "", "",
                                   " *** ERROR return from IDHS00 ***"}));
  EXPECT_EQ(get("NCDA"), 12);
}

TEST(StorageParameters, MessagesAndTraces) {
  PrintedLines printed;
  set("NWR", 2048);  // silent without a trace
  set("LZERO", 5);   // neither 0 nor 1: no change
  EXPECT_EQ(printed.take(), Lines{});
  set("LZERO", 0);
  EXPECT_FALSE(DHSPAR.LZERO);
  EXPECT_EQ(printed.take(), Lines{"     Files Not cleared: LZERO  =       F"});
  set("IPSWAL", 3);  // traced by its new value
  // There is no entering line because IPSWAL was still below 3 when the call began.
  EXPECT_EQ(printed.take(), Lines{"     Leaving IDHS00: CPAR=IPSWAL IPAR=         3 IOP=   1"});
  set("LENEXT", 10000000);
  // LENEXT prints its message only because the trace is on by now; 10000000 / 2^27 is 0.0745,
  // shown as 0.07.
  EXPECT_EQ(printed.take(),
            (Lines{"", "     Entering IDHS00: CPAR=LENEXT IPAR=  10000000 IOP=   1",
                   "     Extended buffer:   LENEXT =    10000000 Numbers    0.07 GB",
                   "     Leaving IDHS00: CPAR=LENEXT IPAR=  10000000 IOP=   1"}));
}

}  // namespace
}  // namespace quandel
