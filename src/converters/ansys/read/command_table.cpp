/*
 * Finds commands by name and counts how often each was met and how it ended. ANCMDT needs the
 * exact name, while tableName also accepts a shortened one and gives the whole name. ANCMDI adds
 * each status to ANSCMDS, which INLOGD empties and ANCMDR reports. A shortened word has to go
 * through tableName before it is counted, or it lands among the unknown commands.
 */
#include "converters/ansys/read/command_table.h"

#include <algorithm>
#include <cstdlib>

#include "converters/ansys/shared_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"

namespace quandel {

AnsysCommandStatistics ANSCMDS;

namespace {

struct NumberedCommand {
  std::string_view name;
  int number;
};
// The numbers index ANSCMDS.commands and must stay from 1 to 59, below the shared entry 60. Names
// with one number share one count, as CGOMEGA and CGOMGA do with 7.
constexpr NumberedCommand commandTable[] = {
    {"ACEL", 1},        {"ALPHAD", 2},       {"ANTYPE", 3},   {"BETAD", 4},      {"BFUNIF", 5},
    {"CGLOC", 6},       {"CGOMEGA", 7},      {"CGOMGA", 7},   {"CMBLOCK", 8},    {"CRPLIM", 9},
    {"CSCIR", 10},      {"CSYS", 11},        {"D", 12},       {"DCGOMG", 13},    {"DMPRAT", 14},
    {"DMPSTR", 15},     {"DOF", 16},         {"DOMEGA", 17},  {"EBLOCK", 18},    {"EMORE", 19},
    {"EN", 20},         {"END PREAD", 21},   {"EQSLV", 22},   {"ERESX", 23},     {"ET", 24},
    {"EXTOPT", 25},     {"F", 26},           {"FCUM", 27},    {"FINISH", 28},    {"IRLF", 29},
    {"KBC", 30},        {"KEYOP", 31},       {"KUSE", 32},    {"LOCAL", 33},     {"MP", 34},
    {"MPDATA", 35},     {"MPTEMP", 36},      {"N", 37},       {"NANG", 38},      {"NBLOCK", 39},
    {"NCNV", 40},       {"NEQIT", 41},       {"NMODIF", 42},  {"NROTAT", 43},    {"OMEGA", 44},
    {"R", 45},          {"REAL", 46},        {"RLBLOCK", 47}, {"RMODIF", 48},    {"RMORE", 49},
    {"SECCONTROL", 50}, {"SECCONTROLS", 51}, {"SECDATA", 52}, {"SECOFFSET", 53}, {"SECTYPE", 54},
    {"SFBEAM", 55},     {"SFE", 56},         {"TIME", 57},    {"TREF", 58},      {"TYPE", 59},
};
// ANCMDT searches by halves, so a name out of order could be missed.
static_assert(std::ranges::is_sorted(commandTable, {}, &NumberedCommand::name));

void report(const AnsysCommandCount& command) {
  constexpr std::size_t nameColumns = 17;
  say(asText, "Command: $$$$$$$$$$$$$$$$$ ($$) - total count $$$$$$ ",
      std::string_view(command.name).substr(0, nameColumns),
      command.state == "IMPLEMENTED" ? " I" : "NI", command.total);
  if (command.warnings > 0) say(asText, "     Warning count: $$$$$$", command.warnings);
  if (command.errors > 0) say(asText, "     Error count  : $$$$$$", command.errors);
}

}  // namespace

void INLOGD() { ANSCMDS = {}; }

// The minus sign marks an unknown name, while the absolute value is still a valid index for
// ANCMDI. Case matters.
int ANCMDT(std::string_view NAME) {
  const std::string_view name = trimmed(NAME);
  const auto found = std::ranges::lower_bound(commandTable, name, {}, &NumberedCommand::name);
  return found != std::end(commandTable) && found->name == name
             ? found->number
             : -AnsysCommandStatistics::otherCommands;
}

// The exact name goes first, because SECCONTROLS would otherwise be found as SECCONTROL, which has
// the same four letters and stands earlier. An exact match returns the caller's own view, which
// lives no longer than the caller's text.
std::string_view tableName(std::string_view word) {
  if (ANCMDT(word) > 0) return word;
  const auto found = std::ranges::find_if(
      commandTable, [&](const NumberedCommand& one) { return isSameCommand(word, one.name); });
  return found == std::end(commandTable) ? std::string_view{} : found->name;
}

void ANCMDI(std::string_view NAME, std::string_view STATE, int STATUS) {
  const int number = std::abs(ANCMDT(trimmedBoth(NAME)));
  ANSCMDS.highest = std::max(ANSCMDS.highest, number);
  AnsysCommandCount& command = ANSCMDS.commands[number];
  // Unknown commands all share entry 60, so it shows the name met last.
  command.name = NAME;
  command.state = trimmed(STATE);
  ++command.total;
  if (command.state == "UNKNOWN") {
    ++command.warnings;
  } else if (command.state == "IMPLEMENTED") {
    if (STATUS > 0) ++command.warnings;
    if (STATUS < 0) ++command.errors;
  }
}

int ANCMDR() {
  // Losses outside the commands count from the start, so they give -1 even when no command was met
  // and nothing is written.
  int warnings = 0, errors = ANSCOM.notConverted;
  if (ANSCMDS.highest > 0) {
    say(asText, {" ", "Status and count of parsed ANSYS commands:",
                 "------------------------------------------ "});
    for (const AnsysCommandCount& command : ANSCMDS.commands) {
      if (command.total > 0) report(command);
      warnings += command.warnings;
      errors += command.errors;
    }
    say(asText, " ");
  }
  return errors > 0 ? -1 : warnings > 0 ? 1 : 0;
}

}  // namespace quandel
