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
constexpr std::size_t longestName = 60;
constexpr std::string_view registeredAs = "HELP MENU ";

int lastChoice = 1;  // offered by the next HELP menu

struct Banner {
  std::string name, title, version, update, comment, date;
  bool found = false;
};

Banner readBanner(int number) {
  Banner banner;
  CALNAM("VERSION_" + std::to_string(number), banner.name, banner.title, banner.version,
         banner.update, banner.comment, banner.date);
  int status = 0;
  CALSTA(1, status);
  banner.found = status == 0;
  return banner;
}

void putOut() { MSGUSE(asText); }

// A line "label  value".
void putPair(std::string_view label, std::string_view value) {
  MSGPUT(label);
  MSGADDTXT(2, value);
}

std::string supportSetting(std::string_view key) {
  return GetIniString("Support", key, "kavel.ini").value_or("(see your installation guide)");
}

void putProgramAndMachine(const Banner& program) {
  MSGPUT("Please enclose the following information at a");
  MSGADDTXT(1, "support request:");
  MSGPUT(" ");
  putPair("Program          :", program.name);
  MSGADDTXT(2, program.version);
  putOut();

  std::string date, time;
  DATTXT(date);
  TIMTXT(time);
  putPair("Impl. update     :", isBlank(program.update) ? "None" : program.update);
  putPair("Program date     :", program.date);
  putPair("Access time      :", date + " " + time);
  putOut();

  std::string installation, processor, system;
  int adapter = 0;
  bool upper = false;
  SYSIDS(installation, processor, system, adapter, upper);
  putPair("Installation     :", installation);
  putPair("Operating system :", system);
  putPair("Computer         :", processor);
  putPair("CPU id           :", std::to_string(adapter));
  MSGPUT(" ");
  putOut();
}

void putLibraries() {
  int number = 1;
  for (Banner library = readBanner(number); library.found; library = readBanner(++number)) {
    if (number == 1) {
      MSGPUT("Library      Version      Date               I");
      MSGADDTXT(0, "mplementation update");
    }
    MSGPUT("$$$$$$$$$$   $$$$$$$$$    $$$$$$$$$$$$$$$$$  $");
    MSGADDTXT(0, "$$$$$$$$$$$$$$$$$$$$$$");
    const bool updated = !equalIgnoringCase(trimmed(library.update), "NONE");
    MSGSETTXT(library.name);
    MSGSETTXT(library.version);
    MSGSETTXT(library.date);
    MSGSETTXT(updated ? library.update : "");
    putOut();
  }
  if (number == 1) return;
  MSGPUT(" ");
  putOut();
}

}  // namespace

int HLPINS(std::string_view NAME, TextRoutine ROUTINE) {
  const std::string_view name = trimmed(NAME.substr(0, longestName));
  int status = 0;
  if (std::ranges::find(HLPTAB, name) != HLPTAB.end()) {
    status = 1;
    MSGPUT(name);
    MSGADDTXT(1, "command already exists in HELP menu");
  } else if (HLPTAB.size() >= mostHelpCommands) {
    status = 2;
    MSGPUT("Too many commands in HELP menu. Max");
    MSGADDINT(1, static_cast<int>(mostHelpCommands));
    MSGADDTXT(1, "allowed");
  } else if (RegNamedEntry(ROUTINE, std::string(registeredAs) + upperCase(name)) != 0) {
    status = -1;
    MSGPUT("Cannot install command callback routine");
  } else {
    HLPTAB.push_back(upperCase(name));
    return 0;
  }
  MSGPUT("Cannot install");
  MSGADDTXT(1, name);
  MSGADDTXT(1, "in HELP menu");
  MSGUSE(asWarning);
  return status;
}

void HLPMNU() {
  Words menu = HLPTAB;
  if (!readBanner(0).found) std::erase(menu, "STATUS-LIST");
  if (menu.empty()) return;
  int choice = 0;
  NXTALT(choice, std::clamp(lastChoice, 1, static_cast<int>(menu.size())), "Help", menu);
  if (TRMNAT()) return;
  lastChoice = choice;
  std::string name = menu[static_cast<std::size_t>(choice) - 1];
  CALTXT(std::string(registeredAs) + name, name);
  int status = 0;
  CALSTA(1, status);
  if (status == 0) return;
  MSGPUT("Cannot execute callback routine for HELP command:");
  MSGADDTXT(1, name);
  MSGUSE(asWarning);
}

void HLPSUP(std::string& NAME) {
  if (trimmed(NAME) != "SUPPORT") return;
  MSGPUT(" ");
  MSGPUT("For KAVEL support, contact your local KAVEL");
  MSGADDTXT(1, "representative or");
  MSGPUT("note the following:");
  MSGPUT(" ");
  putOut();
  putPair("Support telephone :", supportSetting("Telephone"));
  putPair("Support telefax   :", supportSetting("Telefax"));
  putPair("Support internet address :", supportSetting("Internet"));
  MSGPUT(" ");
  putOut();
  if (const Banner program = readBanner(0); program.found) putProgramAndMachine(program);
  putLibraries();
}

void HLPSYN(std::string& NAME) {
  if (trimmed(NAME) != "GENERAL-SYNTAX") return;
  MSGPUT(" ");
  MSGPUT("--------------------");
  MSGADDTXT(1, "Selection between alternatives");
  MSGADDTXT(1, "--------------------");
  putOut();
  MSGPUT(" ");
  MSGPUT("Matching is case insensitive and the alternative");
  MSGADDTXT(1, "can be abbreviated up to each hyphen (-) as long");
  MSGADDTXT(1, "as the abbreviation is unique.");
  putOut();
  MSGPUT(" ");
  MSGPUT("COMMAND-INPUT-FILE may eg. be abbreviated");
  MSGADDTXT(1, "as C-I-F or COMM or co-i");
  putOut();
  MSGPUT(" ");
  MSGPUT("------------------------------");
  MSGADDTXT(1, "Text input");
  MSGADDTXT(1, "------------------------------");
  putOut();
  MSGPUT(" ");
  MSGPUT("Text must be given in single quotes ('') if it");
  MSGADDTXT(1, "contains blanks or special keys (");
  MSGADDTXT(1, std::string(1, QINSTATE.ABTCHR));
  MSGADDTXT(1, QINSTATE.ABTSTR);
  MSGADDTXT(1, std::string(1, QINSTATE.DEFCHR));
  MSGADDTXT(1, ").");
  MSGADDTXT(1, "To insert a quote in a text, type it twice.");
  if (CASEOPTIONS.CASPRM == 1) {
    MSGPUT("In most or all cases, text input will be");
    MSGADDTXT(1, "converted to upper case.");
  }
  putOut();
  MSGPUT(" ");
  MSGPUT("----------------------");
  MSGADDTXT(1, "See also HELP SPECIAL-KEYS");
  MSGADDTXT(1, "----------------------");
  MSGPUT(" ");
  putOut();
}

void HLPKEY(std::string& NAME) {
  if (trimmed(NAME) != "SPECIAL-KEYS") return;
  MSGPUT(" ");
  MSGPUT("KEY(S)   Function");
  MSGPUT("------   ------------------------------------------");
  putOut();
  const auto putKey = [](std::string_view key, std::string_view function) {
    MSGPUT("  $$     $$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$");
    MSGSETTXT(key);
    MSGSETTXT(function);
  };
  putKey("?", "Give short help text");
  putKey("!", "Prefix operating system command");
  putKey(std::string(1, QINSTATE.DEFCHR), "Accept as many defaults as possible");
  putOut();
  putKey(",", "Accept one default");
  putKey(QINSTATE.ABTSTR, "Abort the command");
  putKey(std::string(1, QINSTATE.ABTCHR), "Abort input on command line");
  putOut();
  MSGPUT(" ");
  putOut();
}

void HLPSTL(std::string& /*NAME*/) { (void)RunStatusList(); }

}  // namespace quandel
