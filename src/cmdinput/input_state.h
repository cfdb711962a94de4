// input_state.h: the state of the command input library, and its start.
#pragma once
#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "cmdinput/left_out_lines.h"

namespace quandel {

// A line that waits for the end of its command, which tells whether it was done.
struct JournalLine {
  std::string text;
  bool isCommand = false;
};

// A file from which commands are read.
struct CommandFile {
  int unit = 0, commands = 0;  // still to take from it
};

struct InputState {
  bool JNLACT = false;  // lines are written to the journal
  bool JNLOPN = false;  // a journal is open on JNLUNI
  bool ALTNUM = false;  // the next choice also accepts an integer
  bool DEFOK = true;    // the next prompt may offer a default
  bool RDPERM = true;   // a read request is permitted
  bool RDSTAT = true;   // the last request gave an answer; false ends the command
  bool GETDON = false;  // an item was read since the last NEWTRY
  bool FRCFLG = false;  // forced exit: the input ended
  int OUTUNI = 6;
  int TRMUNI = 5;
  int JNLUNI = -1;
  int CURUNI = 5;
  int NTRIES = 3;
  float BIGINT = 2147482624.0F;
  int CMDCNT = -1;  // commands still to take from a file; -1: interactive
  int LINMOD = 2;   // the next request: 2 reads a line, 1 skips to ";", 0 goes on
  int INTVAL = 0;
  int LINPOS = 0;
  bool lineUsedUp = true;
  int ITMBEG = 0;   // end of the separator in front of the current item of ECHOLN
  int ITMEND = -1;  // end of the last complete item; -1: none
  std::string MSGTXT;
  std::string DEFTXT;  // "?" when the prompt offers none
  char ABTCHR = '$';
  std::string ABTSTR = "..";
  char DEFCHR = ';';
  char SEPCHR = ' ';
  std::string INPLIN;               // the line being taken apart
  std::string typedLine;            // the same with the letters of the user
  std::string ECHOLN;               // the command as it was understood, for the journal
  std::string ITEM;                 // quotes removed; an empty answer is one blank
  std::vector<std::string> COMLIN;  // journal comment lines that wait
  bool commandWord = false;      // the request being answered is for a command, not for its details
  bool isOption = false;         // it takes some words, and leaves anything else to the next one
  bool terminalWasRead = false;  // lines came from standard input
  bool endsWithFile = false;     // in batch mode: a command file is the only input
  bool beganWithFile = false;    // a command file was named at the start
  bool readsFirstFile = false;   // and is read, or has begun those that are
  bool isRefused = false;        // see noteRefusal
  std::vector<CommandFile> outerFiles;    // each began the next one, the last one the present file
  std::vector<JournalLine> journalLines;  // of the present command
  bool isRecorded = false;   // what ECHOLN holds is among them, and only has to be shown
  bool leftNoTrace = false;  // the command has failed before it did anything
  bool isVoid = false;       // what is being written is a comment
  LeftOutLines leftOut;
  std::deque<std::string> nextLines;  // were read within the command, and come behind it
  std::string journalBegin;  // stands in front of the next command, unless that does the same
  int namesBefore = 0;       // FILESOFRUN.namesGiven when it began
  std::string stoppedFiles;  // left at a refused answer, and the user was not told yet
  std::vector<std::string> commandLines;  // of the present command, as they were read
  bool commandFromFile = false;
};
extern InputState QINSTATE;

struct CaseOptions {
  static constexpr int inCapitals = 1, asTyped = 2;
  static constexpr int inTypedFolder = 3;  // as typed up to the last "/", capitals behind it
  int CASOPT = inCapitals;                 // letters of the next item
  int CASPRM = inCapitals;                 // of all after it
};
extern CaseOptions CASEOPTIONS;

extern std::vector<std::string> HLPTAB;  // installed help commands, at most 20

void CMIINI(int NTRIES, int BIGINT, int INPUTUNIT, int OUTPUTUNIT);  // starts the library
void INTCLR(int OPTION);                                             // does nothing here
void TXTCAS(std::string_view OPTION);                                // "UPPER" or "INPUT"
void CMIBAN(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& UPDATE,
            std::string& COMMENT, std::string& DATE);
void WINRCT(std::string_view PROGRAM, std::string_view VERSION);  // for the window title
void SETWUN(int UNIT);                                            // the terminal unit

}  // namespace quandel
