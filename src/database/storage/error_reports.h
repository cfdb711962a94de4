// error_reports.h: how the data handling system reports and traces on its print unit.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace quandel {

void ERHK00();                   // called after each error report; does nothing
void PRLN00(std::string& TEXT);  // writes TEXT as one line (132 characters) and blanks it
void CMSG00(std::string_view TEXT);
std::int64_t MSGA00(std::string_view TEXT);
void CMSP00(std::int64_t N, std::span<const std::int64_t> ITEXT);  // text held 4 characters a word
std::int64_t MSGW00();

// --- helpers of the layer -------------------------------------------------------------------
void printLine(std::string_view line);  // on the print unit
void printBlankLines(int count);
// A line of a report: as a message and in print. A cause stands behind five blanks.
void reportLine(std::string line);
void reportCause(std::string_view cause);
// Three blank lines, " *** ERROR RETURN FROM name ***", a blank line, "     ERROR FLAG =" and IERR.
void printErrorReturn(std::string_view routine, int flagWidth = 3);
// Ends a routine in error: IERR and that report.
void endInError(std::string_view routine, std::int64_t code, int flagWidth = 3);
constexpr int wideErrorFlag = 8;  // of the routines that open and close files
// A printed line put together: line().text("IFILE=").integer(value, 5).print()
class ReportLine {
 public:
  explicit ReportLine(int leadingBlanks = 0)
      : text_(static_cast<std::size_t>(leadingBlanks), ' ') {}
  ReportLine& text(std::string_view t) {
    text_ += t;
    return *this;
  }
  ReportLine& blanks(int n) {
    text_.append(static_cast<std::size_t>(n), ' ');
    return *this;
  }
  ReportLine& integer(std::int64_t value, int width);
  ReportLine& fixed(double value, int width, int decimals);
  const std::string& str() const { return text_; }
  void print() const { printLine(text_); }

 private:
  std::string text_;
};

}  // namespace quandel
