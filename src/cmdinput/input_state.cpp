/*
 * Holds the shared state of the command input library and puts it in its initial condition. CMIINI
 * must run before the first question: it resets QINSTATE, sets the units, connects the shell
 * services with the journal and installs the standard HELP commands.
 */
#include "cmdinput/input_state.h"

#include "cmdinput/choices.h"
#include "cmdinput/command_window.h"
#include "cmdinput/help.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "foundation/messages/message_library.h"
#include "foundation/shell_services.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/units_and_flags.h"

namespace quandel {

InputState QINSTATE;
CaseOptions CASEOPTIONS;
std::vector<std::string> HLPTAB;

void CMIINI(int NTRIES, int BIGINT, int INPUTUNIT, int OUTPUTUNIT) {
  // Comes first, since it would wipe out the settings made below.
  QINSTATE = {};
  // The case options lie outside QINSTATE and need a reset of their own.
  TXTCAS("UPPER");
  QINSTATE.NTRIES = NTRIES;
  QINSTATE.BIGINT = static_cast<float>(BIGINT);
  QINSTATE.TRMUNI = QINSTATE.CURUNI = INPUTUNIT;
  SETWUN(INPUTUNIT);
  QINSTATE.OUTUNI = OUTPUTUNIT;
  SHELLSERVICES.journalComment = LOGCOM;
  SHELLSERVICES.commandIsUnattended = commandIsUnattended;

  // Without this a second start would find the four names in the table and refuse them as
  // duplicates.
  HLPTAB.clear();
  (void)HLPINS("SUPPORT", HLPSUP);  // a failure has reported itself
  (void)HLPINS("GENERAL-SYNTAX", HLPSYN);
  (void)HLPINS("SPECIAL-KEYS", HLPKEY);
  (void)HLPINS("STATUS-LIST", HLPSTL);
}

void INTCLR(int /*OPTION*/) {}

void TXTCAS(std::string_view OPTION) {
  const std::string option = upperCase(trimmed(OPTION));
  if (option != "UPPER" && option != "INPUT") {
    MSGPUT("Illegal case option: $$$$$");
    MSGSETTXT(option);
    MSGSYSERR("TXTCAS");
  }
  // Sets the rule for the next item and for those after it: 1 is inCapitals, 2 is asTyped.
  CASEOPTIONS.CASOPT = CASEOPTIONS.CASPRM = option == "UPPER" ? 1 : 2;
}

void CMIBAN(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& UPDATE,
            std::string& COMMENT, std::string& DATE) {
  NAME = "QOREIN";
  TITLE = "VORS Command Input Library";
  VERSION = "7.1-03";
  UPDATE = COMMENT = "";
  DATE = buildDateText();
}

void WINRCT(std::string_view PROGRAM, std::string_view VERSION) {
  constexpr std::size_t titleField = 10;
  // Longer texts are cut to ten characters before blanks are removed.
  WINTITLE.program = trimmed(PROGRAM.substr(0, titleField));
  WINTITLE.version = trimmed(VERSION.substr(0, titleField));
}

void SETWUN(int UNIT) { CMDWINSTATE.terminalUnit = UNIT; }

}  // namespace quandel
