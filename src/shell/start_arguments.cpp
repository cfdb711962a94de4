#include "shell/start_arguments.h"

#include "platform/terminal.h"

namespace quandel {
namespace {

constexpr std::string_view text =
    R"(QUANDEL reads, changes, combines and writes models and results of finite-element analysis.

quandel [FILE] [/ARGUMENT=VALUE ...]

  FILE                   a file of commands to begin with; ".JNL" may be left out
  /COMMAND-FILE=FILE     the same
  /FORCED-EXIT           ends the program at the end of that file, and asks for no more commands
  /RUN-MODE=BATCH        asks nothing, and shows refusals and errors alone
  /PREFIX=FOLDER/        folder, or beginning of the names, that is offered for all files
  /NAME=NAME             name of the journal, which repeats the run; else QUANDEL
  /STATUS=NEW            begins a new journal and keeps the last one as .bak; OLD goes on with it
  /HEADER=NONE           no title page in the message log; else SHORT
  /ARGFILE=FILE          more arguments, as they would stand here
  /ARGINFO=ALL           shows how the arguments were understood; NONE hides their errors too
  --help                 this text

Arguments may be abbreviated. At the prompt, "?" lists the commands and HELP explains them.)";

}  // namespace

bool helpIsWanted(const std::vector<std::string>& arguments) {
  return arguments.size() == 1 && (arguments[0] == "--help" || arguments[0] == "-h");
}

void showStartArguments() { showOnTerminal(text); }

}  // namespace quandel
