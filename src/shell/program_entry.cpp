/*
 * Takes a run from its arguments to the exit status. runProgram connects the output and starts the
 * message library first, so that later steps can report; REGAPP must follow before ShellStart asks
 * for the banner's version and CallByName looks up AppMain. ShellStart settles the arguments,
 * which decide between a batch run and one with text windows. A standard exception on the way
 * leads to an attempt to save and to status 1.
 */
#include "shell/program_entry.h"

#include <exception>

#include "cmdinput/input_state.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/shell_services.h"
#include "foundation/system/arguments.h"
#include "foundation/system/program_runner.h"
#include "foundation/utility/named_values.h"
#include "platform/terminal.h"
#include "platform/windows.h"
#include "shell/output_lines.h"
#include "shell/program_top.h"
#include "shell/start_arguments.h"
#include "shell/text_windows.h"
#include "workspace/program_banner.h"

namespace quandel {

ShellState SHELLSTATE;

namespace {

// Something went wrong that no routine expected: what can be saved is saved.
void endAfterException(std::string_view reason) {
  // Saving may throw in its turn; then the terminal still gets a last word.
  try {
    reportFatally(" ***** QUANDEL CANNOT GO ON: " + std::string(reason));
    WINDUP();
  } catch (const std::exception&) {
    showError(" ***** ERROR WHEN SAVING MODEL FILE");
  }
}

}  // namespace

int runProgram(const std::vector<std::string>& arguments) {
  if (answersAtOnce(arguments)) return terminalLinesWereLost() ? 1 : 0;
  try {
    connectOutput();
    startMessageLibrary();
    REGAPP();
    const bool started =
        ShellStart(programName, argumentLine(arguments), false) == 0 && CallByName("AppMain") == 0;
    // A run that went through may still answer a failure, noted in RUNOUTCOME on the way.
    return started ? RUNOUTCOME.exitStatus : 1;
  } catch (const std::exception& error) {
    endAfterException(error.what());
    return 1;
  }
}

void REGAPP() {
  REGBAN(PRGBAN);
  (void)RegNamedEntry(PlainRoutine{AppMain}, "AppMain");
}

void REGBAN(BannerRoutine ROUTINE) {
  const std::string name = "VERSION_" + std::to_string(SHELLSTATE.registeredBanners);
  // A refused name leaves the count as it is, so the numbers have no gaps.
  if (RegNamedEntry(ROUTINE, name) == 0) ++SHELLSTATE.registeredBanners;
}

int ShellStart(std::string_view PROGRAM, std::string_view ARGUMENTLINE, bool BATCH) {
  (void)ParseArgs(PROGRAM, {std::string(PROGRAM), std::string(ARGUMENTLINE)});  // reports itself
  AddDefaultArgs("/INTERFACE=PICK /STATUS=UNKNOWN /NAME=" + std::string(PROGRAM));
  if (reportWrongArguments()) noteFailure();
  // Asked after the defaults are added, as the arguments decide it.
  const bool batch = BATCH || BATMOD();
  const int window = SHELLSTATE.mainWindow = Qormain(PROGRAM, batch);
  SetPtrArg("HWND", window);
  SetPtrArg("HINST", 1);
  if (batch) return 0;

  std::string version;
  GETVRS("Version_0", "Version", version);
  const std::string title = std::string(PROGRAM) + "  " + version;
  OpenMsgWin(title, window);
  OpenPrintWin(title, window);
  LayoutTextWins();
  showOnTerminal(" " + title);  // it takes the place of the windows, and so shows their title
  return 0;
}

int Qormain(std::string_view PROGRAM, bool BATCH) {
  const std::string title = std::string(PROGRAM) + (BATCH ? ": Batch mode" : ": System window");
  // Outside a batch run its top lies at the desktop's lower edge: the window exists, but out of
  // sight.
  const ScreenRectangle place = BATCH ? ScreenRectangle{0, 0, 500, 100}
                                      : ScreenRectangle{0, HOSTSCREEN.desktop.bottom(), 100, 500};
  const int number = createHostWindow(title, place);
  HostWindow& window = *hostWindow(number);
  window.visible = true;
  window.minimised = BATCH;
  return number;
}

}  // namespace quandel
