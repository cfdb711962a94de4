// The program's entry.
#include "platform/interrupt.h"
#include "platform/terminal.h"
#include "platform/word_files.h"
#include "shell/program_entry.h"

int main(int count, char** words) {
  quandel::openStandardStreams();
  quandel::catchInterrupts();
  // The program's own name is skipped. With a count of 0 both ends are the same and the list is
  // empty.
  quandel::ExitWithStatus(quandel::runProgram({words + (count > 0 ? 1 : 0), words + count}));
}
