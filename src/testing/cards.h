// cards.h: records of a formatted Interface File, for tests that write one.
#pragma once
#include <cstdio>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/text/text_fields.h"

namespace quandel {

// A record as it stands on cards, four numbers to each.
inline std::string card(std::string_view name, const std::vector<double>& numbers) {
  std::string text;
  for (std::size_t i = 0; i < numbers.size(); ++i) {
    char column[32];
    std::snprintf(column, sizeof column, "%16.8E", numbers[i]);
    if (i % 4 == 0) text += (i == 0 ? "" : "\n") + padded(i == 0 ? name : "", 8);
    text += column;
  }
  return text + "\n";
}
// The same cards with numbers of 24 columns, which are read in double precision.
inline std::string wideCards(const std::string& cards) {
  std::string text = "FORMAT24            2.00           24.16\n";
  std::istringstream lines(cards);
  for (std::string line; std::getline(lines, line);) {
    text += line.substr(0, 8);
    for (std::size_t at = 8; at < line.size(); at += 16) {
      char number[32];
      std::snprintf(number, sizeof number, "%24.16E", std::stod(line.substr(at, 16)));
      text += number;
    }
    text += '\n';
  }
  return text + "FORMAT16            2.00           16.80\n";
}
// 0 ends a file, 1 a superelement.
inline std::string endCard(int kind = 0) {
  return "IEND                " + std::to_string(kind) +
         ".00            0.00            0.00            0.00\n";
}

// The lines of an Interface File but those that tell when it was written.
inline std::string withoutDates(const std::string& text) {
  std::istringstream lines(text);
  std::string kept;
  bool isDate = false;
  for (std::string line; std::getline(lines, line);) {
    if (!line.starts_with(' ')) isDate = line.starts_with("DATE");
    if (!isDate) kept += line + "\n";
  }
  return kept;
}

}  // namespace quandel
