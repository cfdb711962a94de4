// command_table.h: the commands of ANSYS that READ knows, and how often each was met.
#pragma once
#include <array>
#include <string>
#include <string_view>

namespace quandel {

struct AnsysCommandCount {
  std::string name;   // as it was last counted
  std::string state;  // IMPLEMENTED, NOT_IMPLEMENTED or UNKNOWN
  int total = 0, warnings = 0, errors = 0;
};
struct AnsysCommandStatistics {
  static constexpr int otherCommands = 60;                    // all that are not in the table
  int highest = 0;                                            // command number met so far
  std::array<AnsysCommandCount, otherCommands + 1> commands;  // by command number, from 1
};
extern AnsysCommandStatistics ANSCMDS;

void INLOGD();                      // empties the statistics
int ANCMDT(std::string_view NAME);  // its command number, -60: not in the table

// ANSYS takes a name, and every other word, by its first four letters, and a shorter one whole.
constexpr std::string_view firstLetters(std::string_view word) { return word.substr(0, 4); }
constexpr bool isSameCommand(std::string_view word, std::string_view name) {
  return word == name || (word.size() >= 4 && firstLetters(word) == firstLetters(name) &&
                          word.find('=') == word.npos);
}
std::string_view tableName(
    std::string_view word);  // a command's whole name; empty: not in the table
// Counts a command. Of implemented ones a status above 0 is a warning, below 0 an error; an unknown
// command is a warning.
void ANCMDI(std::string_view NAME, std::string_view STATE, int STATUS);
// Writes the statistics. Answers -1 with errors, 1 with warnings, else 0; what was lost outside the
// commands (ANSCOM.notConverted) is an error, too.
[[nodiscard]] int ANCMDR();

}  // namespace quandel
