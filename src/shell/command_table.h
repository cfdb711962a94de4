// command_table.h: what the commands are. A row has the word that is typed, the routine that does
// it, and what it needs and does. All that follows from that is seen to by the command loop, and by
// no routine (docs/architecture.md, "A command").
#pragma once
#include <span>
#include <string_view>

#include "cmdinput/choices.h"

namespace quandel {

enum CommandNature : unsigned {
  // Refused after another program has changed the working file: the old state would be in memory.
  readsModel = 1 << 0,
  // Refused without a model, too.
  needsModel = 1 << 1 | readsModel,
  // Refused on a protected working file. Broken off before it is saved, all that it did is undone.
  changesModel = 1 << 2,
  // Another model takes the place of the present one. Broken off, it is undone as well; when it
  // fails in a command file or pipe, the rest of that model is left out.
  bringsModel = 1 << 3,
  // Broken off, it keeps the items that were finished. It looks for Ctrl-C between them.
  keepsItems = 1 << 4,
  // Its files are known for outputs of this command and model, so that none takes the place of
  // something else. Broken off before they have their names, it has done nothing.
  writesFiles = 1 << 5,
  takesAll = 1 << 6,  // "ALL" may stand behind it: it asks for nothing then
  endsRun = 1 << 7,
  addsTable = 1 << 8,  // READ of one alone, which brings no model
  opensFile = 1 << 9,  // when it fails there, the one before it is closed
};

struct Command {
  std::string_view word;
  int (*run)();  // asks for its details; 0 when it did all that was asked, or the user ended it
  unsigned nature = 0;
  std::string_view whenProtected =
      {};  // why it is refused then; else the word "command cannot be used."
  std::string_view withoutModel = "ERROR: No input data read, use READ command.";
};

// In the order in which they are numbered, from 1.
std::span<const Command> mainCommands();
Words mainMenu();  // their words

// Runs a command when it may run. CREATE has a table of its own: what a row there tells is added to
// what its own one does. Answers its status.
int carryOut(const Command& command);

}  // namespace quandel
