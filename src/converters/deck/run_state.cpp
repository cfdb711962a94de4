/*
 * Holds the state shared by one conversion and the ways in and out of it. readDeck turns a file
 * into card lines, and the put functions send each line to its output: kept in memory while the
 * output has unit 0, else written at once. Write errors do not interrupt; the first is remembered
 * in writeStatus.
 */
#include "converters/deck/run_state.h"

#include <algorithm>

#include "foundation/text/text_fields.h"
#include "platform/io_status.h"
#include "platform/record_files.h"

namespace quandel::deck {

ConversionRun CONVERSIONRUN;

namespace {

constexpr std::size_t cardColumns = 90;

std::string withoutTabs(std::string_view line) {
  constexpr std::size_t tabStop = 8;
  std::string text;
  for (const char c : line) {
    if (c != '\t') {
      text += c;
    } else {
      // Fills up to the next multiple of 8: a tab after 5 characters adds 3 blanks, one after 8
      // adds 8. The text may thus pass 90 columns, and readDeck cuts it.
      text.append(tabStop - text.size() % tabStop, ' ');
    }
    if (text.size() >= cardColumns) break;
  }
  return text;
}

void remember(int status) {
  if (CONVERSIONRUN.writeStatus == ioSuccess) CONVERSIONRUN.writeStatus = status;
}

}  // namespace

int readDeck(int unit, std::vector<std::string>& lines) {
  lines.clear();
  std::string line;
  int status = ioSuccess;
  while ((status = readLine(unit, line)) == ioSuccess) {
    lines.emplace_back(trimmed(std::string_view(withoutTabs(line)).substr(0, cardColumns)));
  }
  // The end of the file is the normal way out.
  return status == ioEndOfFile ? ioSuccess : status;
}

void nameLeftOut(Output file, std::initializer_list<std::string_view> lines, int things) {
  for (const std::string_view line : lines) put(file, line);
  CONVERSIONRUN.leftOut.add(things);
}

void put(Output file, std::string_view line) {
  OutputLines& output = CONVERSIONRUN.output(file);
  if (output.unit == 0) {
    output.kept.emplace_back(line);
  } else {
    remember(writeLine(output.unit, line));
  }
}

void putRemark(Output file, std::string_view text) { put(file, " " + std::string(text)); }

void put(Output file, std::string_view format, std::initializer_list<EditItem> items) {
  std::vector<std::string> lines;
  remember(editRecords(format, std::span(items.begin(), items.size()), lines));
  for (const std::string& line : lines) put(file, line);
}

}  // namespace quandel::deck
