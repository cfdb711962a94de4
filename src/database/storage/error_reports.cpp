/*
 * Builds report lines and writes them to the print unit, whose number is read from DHSPAR.IW for
 * each line. Output ends in printLine, directly or through ReportLine::print, and PRLN00 puts the
 * limit of 132 characters in front of it. An error return stores its code in DHSPAR.IERR first,
 * because the report prints the flag from there.
 */
#include "database/storage/error_reports.h"

#include <algorithm>

#include "database/storage/storage_parameters.h"
#include "foundation/text/text_fields.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"

namespace quandel {

namespace {
constexpr std::size_t longestLine = 132;
}

void printLine(std::string_view line) {
  // Nothing can be reported when the print unit itself fails.
  (void)writeLine(static_cast<int>(DHSPAR.IW), line);
}

void printBlankLines(int count) {
  for (int i = 0; i < count; ++i) printLine("");
}

void reportLine(std::string line) {
  // The message goes out first, because PRLN00 empties the line it has written.
  CMSG00(line);
  PRLN00(line);
}

void reportCause(std::string_view cause) { reportLine(std::string(5, ' ').append(cause)); }

void printErrorReturn(std::string_view routine, int flagWidth) {
  printBlankLines(3);
  ReportLine().text(" *** ERROR RETURN FROM ").text(routine).text(" ***").print();
  printBlankLines(1);
  ReportLine(5).text("ERROR FLAG =").integer(DHSPAR.IERR, flagWidth).print();
}

void endInError(std::string_view routine, std::int64_t code, int flagWidth) {
  DHSPAR.IERR = code;
  printErrorReturn(routine, flagWidth);
  ERHK00();
}

ReportLine& ReportLine::integer(std::int64_t value, int width) {
  text_ += integerColumns(value, width);
  return *this;
}

ReportLine& ReportLine::fixed(double value, int width, int decimals) {
  text_ += fixedColumns(value, width, decimals);
  return *this;
}

void ERHK00() {}

void PRLN00(std::string& TEXT) {
  // A line of exactly 132 characters passes without a warning; one of 140 is announced and loses
  // its last 8.
  if (TEXT.size() > longestLine) {
    printBlankLines(3);
    printLine(" ** WARNING ** From print routine. ");
    ReportLine()
        .text(" Next line has ")
        .integer(static_cast<std::int64_t>(TEXT.size()), 4)
        .text(" characters - truncated to")
        .integer(longestLine, 4)
        .print();
  }
  printLine(std::string_view(TEXT).substr(0, longestLine));
  TEXT.clear();
}

void CMSG00(std::string_view TEXT) {
  printLine(" ROUTINE CMSG00 CALLED:");
  ReportLine(1).text(TEXT).print();
}

std::int64_t MSGA00(std::string_view TEXT) {
  ReportLine(1).text(TEXT).print();
  printLine(" ROUTINE MSGA00 CALLED:");
  return 0;
}

void CMSP00(std::int64_t N, std::span<const std::int64_t> ITEXT) {
  constexpr std::int64_t mostWords = 15;
  // The word count is held between 0 and the smaller of 15 and the words supplied: N = 9 gives (9
  // - 1) / 4 = 2.
  const std::int64_t words = std::clamp<std::int64_t>(
      (N - 1) / 4, 0, std::min<std::int64_t>(mostWords, std::ssize(ITEXT)));
  std::string line;
  for (const std::int64_t word : ITEXT.first(words)) {
    // The lowest byte comes first, so 0x44434241 gives ABCD; the upper 32 bits of a word are
    // ignored.
    for (int shift = 0; shift < 32; shift += 8) line += static_cast<char>(word >> shift & 0xFF);
  }
  CMSG00(padded(line, 120));
}

std::int64_t MSGW00() {
  printLine(" DUMMY ROUTINE MSGW00 CALLED:");
  return 0;
}

}  // namespace quandel
