// output_lines.h: the program's output device and its emergency wind-up. Stored into SHELLSERVICES
// at the start.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

struct KeptLines {
  std::vector<std::string> lines;  // of the message being written, at most 24
};
extern KeptLines KEPTLINES;

void connectOutput();  // SHELLSERVICES uses the routines below from now on
void writeOutputLine(int kind, int journalLevel, std::string_view text);  // behind OUTLIN
void showMessageBox(int kind, std::string_view text);                     // behind MsgBoxText
void saveAndWindUp();                                                     // behind WINDUP
bool MsgWinExists();
void MsgWinPutLine(std::string_view TEXT);

// Completes what the data base still holds in memory and closes its files, also after an earlier
// failure. False when something could not be saved.
bool saveDataBase();

}  // namespace quandel
