/*
 * Keeps the menu of HELP commands and runs the routine of the one chosen. HLPINS registers a
 * routine under a common prefix plus its name and enters the name in HLPTAB; HLPMNU offers that
 * table and calls the routine by the same combined text. The support text also gathers banners
 * from entries called VERSION_ and a number, where 0 is the program and the libraries count from
 * 1.
 */
#include "cmdinput/help.h"

#include <algorithm>

#include "cmdinput/choices.h"
#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "foundation/messages/message_library.h"
#include "foundation/system/other_programs.h"
#include "foundation/system/program_runner.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/dates_and_identification.h"

namespace quandel {

namespace {

constexpr std::size_t mostHelpCommands = 20;
// Longer names are cut to this length, not refused.
constexpr std::size_t longestName = 60;
// HLPINS and HLPMNU must build the entry name from the same prefix, or the call does not find the
// routine.
constexpr std::string_view registeredAs = "HELP MENU ";

// Counts from 1 within the menu as it was shown, which can be shorter than HLPTAB.
int lastChoice = 1;  // offered by the next HELP menu

struct Banner {
  std::string name, title, version, update, comment, date;
  bool found = false;
};

// CALSTA tells how the CALNAM just before it went, so no other call may come between them. Without
// such an entry, found is false and the texts mean nothing.
Banner readBanner(int number) {
  Banner banner;
  CALNAM("VERSION_" + std::to_string(number), banner.name, banner.title, banner.version,
         banner.update, banner.comment, banner.date);
  int status = 0;
  CALSTA(1, status);
  banner.found = status == 0;
  return banner;
}

// A missing entry gives a hint to the reader instead of an empty field.
std::string supportSetting(std::string_view key) {
  return GetIniString("Support", key, "kavel.ini").value_or("(see your installation guide)");
}

void showProgramAndMachine(const Banner& program) {
  say(asText,
      {"Please enclose the following information at a support request:", " ",
       "Program          :  {}  {}"},
      program.name, program.version);

  std::string date, time;
  DATTXT(date);
  TIMTXT(time);
  say(asText, {"Impl. update     :  {}", "Program date     :  {}", "Access time      :  {} {}"},
      isBlank(program.update) ? "None" : program.update, program.date, date, time);

  std::string installation, processor, system;
  int adapter = 0;
  bool upper = false;
  SYSIDS(installation, processor, system, adapter, upper);
  say(asText,
      {"Installation     :  {}", "Operating system :  {}", "Computer         :  {}",
       "CPU id           :  {}", " "},
      installation, system, processor, adapter);
}

void showLibraries() {
  constexpr std::string_view header =
      "Library      Version      Date               Implementation update";
  // Each run of $ is a field of that width: LIB fills 3 of 10 columns, and with the gap of 3 the
  // version starts in column 14.
  constexpr std::string_view columns =
      "$$$$$$$$$$   $$$$$$$$$    $$$$$$$$$$$$$$$$$  $$$$$$$$$$$$$$$$$$$$$$$$";
  int number = 1;
  // The first number without a banner ends the list, so the libraries must be numbered without
  // gaps: with 1 and 3 registered, only 1 is shown.
  for (Banner library = readBanner(number); library.found; library = readBanner(++number)) {
    if (number == 1) say(asText, header);
    const bool updated = !equalIgnoringCase(trimmed(library.update), "NONE");
    say(asText, columns, library.name, library.version, library.date,
        updated ? library.update : "");
  }
  // The number is still 1 when no library was found; then neither header nor closing line appears.
  if (number > 1) say(asText, " ");
}

}  // namespace

int HLPINS(std::string_view NAME, TextRoutine ROUTINE) {
  const std::string_view name = trimmed(NAME.substr(0, longestName));
  constexpr std::string_view refusal = "Cannot install {} in HELP menu";
  if (std::ranges::find(HLPTAB, name) != HLPTAB.end()) {
    say(asHarmless, {"{} command already exists in HELP menu", refusal}, name, name);
    return 1;
  }
  // The checks come before the registration, so a name refused here leaves no entry behind. The
  // four commands that CMIINI installs count towards the limit.
  if (HLPTAB.size() >= mostHelpCommands) {
    say(asHarmless, {"Too many commands in HELP menu. Max {} allowed", refusal}, mostHelpCommands,
        name);
    return 2;
  }
  if (RegNamedEntry(ROUTINE, std::string(registeredAs) + upperCase(name)) != 0) {
    say(asHarmless, {"Cannot install command callback routine", refusal}, name);
    return -1;
  }
  // Entered only after the registration has succeeded, so that the menu does not offer a command
  // without a routine.
  HLPTAB.push_back(upperCase(name));
  return 0;
}

void HLPMNU() {
  Words menu = HLPTAB;
  // STATUS-LIST is offered only when the program has a banner. The menu is a copy, so HLPTAB keeps
  // the command.
  if (!readBanner(0).found) std::erase(menu, "STATUS-LIST");
  // An empty menu has to stop here, because std::clamp is undefined when its upper bound, 0, lies
  // below the lower one.
  if (menu.empty()) return;
  int choice = 0;
  // The menu may have become shorter since the last choice: 4 is offered as 3 when three commands
  // are left.
  NXTALT(choice, std::clamp(lastChoice, 1, static_cast<int>(menu.size())), "Help", menu);
  // Without an answer the choice may still be 0, which would index in front of the menu.
  if (TRMNAT()) return;
  lastChoice = choice;
  // A copy, because the routine receives the name by reference and may change it.
  std::string name = menu[choice - 1];
  CALTXT(std::string(registeredAs) + name, name);
  int status = 0;
  CALSTA(1, status);
  if (status != 0) say(asHarmless, "Cannot execute callback routine for HELP command: {}", name);
}

void HLPSUP(std::string& NAME) {
  if (trimmed(NAME) != "SUPPORT") return;
  say(asText, {" ", "For KAVEL support, contact your local KAVEL representative or",
               "note the following:", " "});
  say(asText,
      {"Support telephone :  {}", "Support telefax   :  {}", "Support internet address :  {}", " "},
      supportSetting("Telephone"), supportSetting("Telefax"), supportSetting("Internet"));
  // Without a program banner this part is left out, but the libraries are listed all the same.
  if (const Banner program = readBanner(0); program.found) showProgramAndMachine(program);
  showLibraries();
}

void HLPSYN(std::string& NAME) {
  if (trimmed(NAME) != "GENERAL-SYNTAX") return;
  say(asText, {" ", "-------------------- Selection between alternatives --------------------", " ",
               "Matching is case insensitive and the alternative can be abbreviated up to",
               "each hyphen (-) as long as the abbreviation is unique.", " ",
               "COMMAND-INPUT-FILE may eg. be abbreviated as C-I-F or COMM or co-i", " ",
               "------------------------------ Text input ------------------------------", " "});
  // The keys come from QINSTATE, so the text shows those in force.
  say(asText,
      {"Text must be given in single quotes ('') if it contains blanks or special",
       "keys ( {} {} {} ). To insert a quote in a text, type it twice."},
      std::string(1, QINSTATE.ABTCHR), QINSTATE.ABTSTR, std::string(1, QINSTATE.DEFCHR));
  if (CASEOPTIONS.CASPRM == CaseOptions::inCapitals) {
    say(asText, "In most or all cases, text input will be converted to upper case.");
  }
  say(asText,
      {" ", "---------------------- See also HELP SPECIAL-KEYS ----------------------", " "});
}

void HLPKEY(std::string& NAME) {
  if (trimmed(NAME) != "SPECIAL-KEYS") return;
  // The three $$ fields are filled in the order of the arguments, two columns each; with the
  // initial settings they show ";", ".." and "$".
  say(asText,
      {" ", "KEY(S)   Function", "------   ------------------------------------------",
       "  ?      Give short help text", "  !      Prefix operating system command",
       "  $$     Accept as many defaults as possible", "  ,      Accept one default",
       "  $$     Abort the command", "  $$     Abort input on command line", " "},
      std::string(1, QINSTATE.DEFCHR), QINSTATE.ABTSTR, std::string(1, QINSTATE.ABTCHR));
}

// The name is not looked at. The message appears when the program could not be run.
void HLPSTL(std::string& /*NAME*/) {
  if (RunStatusList() != 0)
    say(asHarmless, "THE PROGRAM THAT SHOWS THE STATUS LIST IS NOT INSTALLED.");
}

}  // namespace quandel
