/*
 * Carries the program's output lines to the places that show or keep them, and saves the files at
 * an emergency end. connectOutput stores three routines in SHELLSERVICES; a message then comes as
 * calls of kind -1 that bring its lines, and ends with a call whose kind is 0 or more. KEPTLINES
 * gathers the text between these calls, so that the ending call can put the first line in an error
 * box before it empties the list. saveAndWindUp closes the working file unsaved and then has the
 * data base saved.
 */
#include "shell/output_lines.h"

#include "database/results/result_files.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/storage/md_files.h"
#include "database/storage/start_and_close.h"
#include "foundation/messages/message_library.h"
#include "foundation/shell_services.h"
#include "foundation/utility/named_values.h"
#include "foundation/utility/program_start.h"
#include "foundation/utility/units_and_flags.h"
#include "platform/terminal.h"
#include "platform/windows.h"
#include "shell/command_report.h"
#include "shell/text_windows.h"
#include "workspace/selected_files.h"
#include "workspace/working_file.h"

namespace quandel {

KeptLines KEPTLINES;

namespace {

constexpr std::size_t mostKeptLines = 24, keptLength = 80;

struct BoxKind {
  int kind;
  std::string_view caption, icon;
  bool beep;
};
constexpr BoxKind boxKinds[] = {
    {100, "Information", "information", false},
    {101, "Warning", "exclamation", false},
    {102, "Error", "error", true},
    {110, "Help", "question", false},
};

// Without trailing white space and NULs, and with the line end of a window's text.
std::string withLineEnd(std::string_view text) {
  // The length is given because the NUL is one of the seven characters and would otherwise end the
  // literal.
  constexpr std::string_view dropped(" \t\n\v\f\r\0", 7);
  // A text of nothing but these gives npos, and npos + 1 is 0: it becomes a bare line end.
  return std::string(text.substr(0, text.find_last_not_of(dropped) + 1)) + "\r\n";
}

void showBox(int kind, std::string_view text, bool seenAlready) {
  // What stays for a kind that the table lacks: no caption, the error icon and no beep.
  ShownBox box{"", withLineEnd(text), "error", false};
  for (const BoxKind& known : boxKinds) {
    if (known.kind != kind) continue;
    box.caption = known.caption;
    box.icon = known.icon;
    box.beep = known.beep;
  }
  showHostBox(box, seenAlready);
}

void writeLineOut(int journalLevel, std::string_view text) {
  keepForReport(text);
  const std::string_view line = showLine(journalLevel, text);
  if (MsgWinExists()) MsgWinPutLine(line);
  if (MSGCOM.beingWritten.level >= asError) showMessageWindow();
  if (TEXTWINS.isPrinting) PrintWinLine(withLineEnd(line));
  if (KEPTLINES.lines.size() < mostKeptLines) {
    KEPTLINES.lines.emplace_back(line.substr(0, keptLength));
  }
}

void endMessage(int kind) {
  constexpr int errorBox = 102;
  // 102 passes; 100 and 101 are too low, and 110 leaves 10, so that neither help nor warnings open
  // a box here.
  if (kind >= errorBox && kind % 100 <= 2) {
    const std::string text = KEPTLINES.lines.empty() ? " " : KEPTLINES.lines.front();
    showBox(errorBox, text, BATMOD() || outputIsTerminal());
  }
  KEPTLINES.lines.clear();
}

}  // namespace

void connectOutput() {
  SHELLSERVICES.outputLine = writeOutputLine;
  SHELLSERVICES.messageBox = showMessageBox;
  SHELLSERVICES.windUp = saveAndWindUp;
}

void writeOutputLine(int kind, int journalLevel, std::string_view text) {
  if (kind == -1) writeLineOut(journalLevel, text);
  if (kind >= 0) endMessage(kind);
}

void showMessageBox(int kind, std::string_view text) {
  // In a batch run a warning or an error box is still passed on as unseen.
  const bool informs = kind == 100 || kind == 110;
  showBox(kind, text, informs && BATMOD());
}

bool MsgWinExists() { return TEXTWINS.message >= 0; }

void MsgWinPutLine(std::string_view TEXT) { MsgWinLine(withLineEnd(TEXT)); }

bool saveDataBase() {
  clearStorageError();
  // The data groups are completed together with a data base file in use.
  if (!DATAGROUPS.groups.empty() && !inputFile().isDataBase() && !outputFile().isDataBase()) {
    int file = DATAGROUPS.groups.front().IFTAB;
    if (SRES73(file, "DARVIK", file, "DARVIK", 0) != 0) clearStorageError();
  }
  bool saved = CLOS73(0) >= 0 && !storageFailed();
  clearStorageError();
  if (GCNT00() == 0) return saved;  // the data base has not started
  // This runs even when CLOS73 has failed; `saved` keeps that failure.
  MACL02(0);
  saved = saved && !storageFailed();
  clearStorageError();
  return saved;
}

void saveAndWindUp() {
  beginWindUp();
  // The files are as the last whole command has left them.
  closeWithoutSaving(workingFile.unit);
  reportFatally(saveDataBase() ? " QUANDEL FILES SAVED BY \"QUANDEL:WINDUP\""
                               : " ***** ERROR WHEN SAVING MODEL FILE");
  PROGND("QUANDEL");
}

}  // namespace quandel
