// journal_echo.h: the command line as it was understood, and the journal that repeats a run.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

void PUTCAR(char C, int& QUOTES);              // appends to the echo line and to the item
void GETCAO(char& C, bool& INSIDE);            // takes a character off the end of the echo line
void FULLOG(std::string_view WORD);            // replaces the item just read by the full word
bool NEEDQT(std::string_view TEXT);            // the text must be quoted on a command line
void WRTLOG();                                 // writes out what is complete
void LOGCOM(int KIND, std::string_view TEXT);  // a comment line: kind 1 "%  ", 2 "%% ", 0 as it is
void ECHVAL(std::string_view TEXT);            // as if the first word had been typed
void SETJNL(int UNIT);                         // a journal is open; JNLON starts it
void JNLON();                                  // commands go into the journal
void JNLOFF();                                 // until JNLON they don't
void NOJNLF();                                 // there is no journal any more

// Stands in the echo line for an answer that is written as nothing between two commas.
inline constexpr char emptyAnswer = '\0';
// Puts a text in place of the item just read, as it stands. "..": the command was ended there.
void replaceEchoedItem(std::string_view text);
// The text just read stays one when the journal runs again, also where a word could stand.
void quoteEchoedItem();
// The journal's command ends where it is: what stands on its next line is no answer.
void endEchoedCommand();
// The present command is over, and what it did is saved or given up: only now the journal gets its
// lines. One that has failed has its end there, as it must not take the next line for its answer in
// another state; one that has left nothing is a comment.
enum class CommandEnd { Done, Failed, Undone };
void endJournalledCommand(CommandEnd end);
void noteNothingDone();  // a failed command has left nothing, whatever it was given
// Of a command that goes on: its lines from this one on, and what waits, become comments.
void noteVoidAnswers(std::size_t firstLine);
// The text as it must be typed to be read as one answer; a text in quotes stays as it is.
std::string asTyped(std::string_view text);
std::string_view firstWord(std::string_view line);  // up to a character that ends an answer
bool isQuoted(std::string_view text);               // one quoted text, inner quotes doubled
void writeToJournal(std::string_view line);         // with the lines of the present command

}  // namespace quandel
