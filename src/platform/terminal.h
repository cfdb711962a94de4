// terminal.h: the terminal that takes the place of the windows when there is no display.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// Standard input, output and error that were closed when the program was started lead nowhere: else
// the next files to be opened would take their place, and messages would be written into a model.
void openStandardStreams();

bool inputIsTerminal();    // standard input is a keyboard
bool terminalIsOurs();     // and the program has it: it doesn't run in the background
bool inputLeadsNowhere();  // it is /dev/null, as for a program started from a menu
bool outputIsTerminal();
bool errorsFollowOutput();  // standard error leads where standard output leads
// Control characters in what is shown are replaced.
void showOnTerminal(std::string_view line);    // a line on standard output
void promptOnTerminal(std::string_view text);  // without a line end
void showError(std::string_view line);         // a line on standard error
// Whether a line for standard output could not be written: the run must not end as a success.
bool terminalLinesWereLost();

// A line typed or piped in, of any length and without its line end; false at the end of the input
// or when Ctrl-C dropped the line (`interrupted` tells which; the request is then taken).
//
// Beside windows that wait for an answer the terminal takes one, too. Shows the prompt there; true
// once a line has come. Call it before each wait, in the foreground.
bool offerTerminalLine();
// Takes what was typed. True once readFromTerminal would not wait: the line is whole, or the input
// has ended.
bool terminalLineIsWhole();
// The answer came from a window: it is shown behind the prompt, as if it was typed there.
void showAnswerOnTerminal(std::string_view answer);

// The buffer of standard input (descriptor 0) is owned by terminal.cpp: whoever reads unit 5
// before a file is opened on it calls readFromTerminal, and nobody reads the descriptor directly,
// or lines that wait in the buffer would be lost.
bool readFromTerminal(std::string& line, bool& interrupted);
// What was read from a pipe and not yet asked for; it stays there.
std::string_view waitingPipeInput();

}  // namespace quandel
