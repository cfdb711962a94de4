#include <gtest/gtest.h>

#include "platform/io_status.h"
#include "platform/number_editing.h"

namespace quandel {
namespace {

using Items = std::vector<EditItem>;
using Records = std::vector<std::string>;

EditItem whole(std::int64_t value) { return value; }
EditItem text(const char* value) { return std::string(value); }

TEST(RecordFormats, WritesRecords) {
  const struct {
    const char* format;
    Items items;
    Records records;
  } cases[] = {
      {"(5X,A,I6/1X,1P,2E16.8)",
       {text("AB"), whole(7), 1.0, 2.5},
       {"     AB     7", "   1.00000000E+00  2.50000000E+00"}},
      // Texts: at the right of a wider field, their beginning in a narrower one.
      {"(A5,A2,'|',A)", {text("abc"), text("xyz"), text("")}, {"  abcxy|"}},
      {"(I5.3,I4.0,L3,G10.3,G5.3,D10.2)",
       {whole(7), whole(0), true, false, whole(42), 0.5},
       {"  007      T         F   42  0.50D+00"}},
      // Columns already written can be written again.
      {"(A,T3,I1,T8,'x')", {text("abcde"), whole(4)}, {"ab4de  x"}},
      // A scale factor holds for all that follows, in later records too.
      {"(1P,E10.3,(F8.2,0P,F8.2))",
       {1.0, 2.5, -3.0, 0.5, 4.0},
       {" 1.000E+00   25.00   -3.00", "    0.50    4.00"}},
      // Items left over: a new record, from the last group on; the rest of the format is left out
      // where the items end.
      {"('a',2(I2,','),'b')", {whole(1), whole(2), whole(3)}, {"a 1, 2,b", " 3,"}},
      {"(2I3)", {whole(1), whole(2), whole(3)}, {"  1  2", "  3"}},
      {"(I2,:,' end')", {whole(1)}, {" 1"}},
      {"(I2,:,' end')", {whole(1), whole(2)}, {" 1 end", " 2"}},
      {"(I2,' end',I2)", {whole(1)}, {" 1 end"}},
      {"(I2//)", {whole(1)}, {" 1", "", ""}},
      {"('it''s',\" 5\"\"\")", {}, {"it's 5\""}},
      {"( 2 x , 1p e 9.2 )", {12.0}, {"   1.20E+01"}},
      {"(A,5X)", {text("a")}, {"a"}},
      {"()", {}, {""}},
  };
  for (const auto& c : cases) {
    Records records;
    EXPECT_EQ(editRecords(c.format, c.items, records), ioSuccess) << c.format;
    EXPECT_EQ(records, c.records) << c.format;
  }
}

TEST(RecordFormats, RefusesWhatItCannotWrite) {
  const struct {
    const char* format;
    Items items;
    int status;
  } cases[] = {
      {"(I3)", {whole(1), 2.5}, ioFormatMismatch},
      {"(F8.2)", {whole(1)}, ioFormatMismatch},
      {"(A)", {1.0}, ioFormatMismatch},
      {"(I3,(1X))", {whole(1), whole(2)}, ioFormatLoop},
      {"", {}, ioFormatSyntax},
      {"I3", {whole(1)}, ioFormatSyntax},
      {"(I3", {whole(1)}, ioFormatSyntax},
      {"(I3)x", {whole(1)}, ioFormatSyntax},
      {"(I3,2(I4)),I2)", {whole(1)}, ioFormatSyntax},
      {"(I)", {whole(1)}, ioFormatSyntax},
      {"(F8)", {1.0}, ioFormatSyntax},
      {"('a)", {}, ioFormatSyntax},
      {"(Z8)", {whole(1)}, ioFormatSyntax},
      {"(99999999999I3)", {whole(1)}, ioFormatSyntax},
  };
  for (const auto& c : cases) {
    Records records{"before"};
    EXPECT_EQ(editRecords(c.format, c.items, records), c.status) << c.format;
    EXPECT_EQ(records, Records{"before"}) << c.format;
  }
}

}  // namespace
}  // namespace quandel
