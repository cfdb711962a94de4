/*
 * Deals with the words given at the program's start in two independent steps. The first looks at
 * the raw words and can settle the whole run by printing the help text or the version. The second
 * reads ArgValues, so the arguments must have been parsed before it is called; it judges them one
 * by one and shows a line for what will be ignored. It changes no argument, and its result tells
 * the caller whether something was wrong.
 */
#include "shell/start_arguments.h"

#include <algorithm>
#include <ranges>
#include <string_view>

#include "foundation/system/arguments.h"
#include "foundation/system/system_information.h"
#include "foundation/text/text_fields.h"
#include "platform/terminal.h"
#include "workspace/program_banner.h"

namespace quandel {
namespace {

constexpr std::string_view text =
    R"(QUANDEL reads, changes, combines and writes models and results of finite-element analysis.

quandel [FILE] [/ARGUMENT=VALUE ...]

  FILE                   a file of commands to begin with; ".JNL" may be left out
  /COMMAND-FILE=FILE     the same
  /FORCED-EXIT           ends the program at the end of that file, and asks for no more commands
  /RUN-MODE=BATCH        asks nothing, and shows refusals and errors alone
  /INTERFACE=LINE        opens no windows at a desktop; with /FORCED-EXIT the same as batch mode
  /PREFIX=FOLDER/        folder, or beginning of the name, of the journal; OPEN, READ and MERGE
                         offer it for their files
  /PREFIX=NONE           no journal; a file of commands is not read then
  /NAME=NAME             name of the journal, which repeats the run; else QUANDEL
  /STATUS=NEW            begins a new journal and adds the last one to its .bak; else it goes on
  /HEADER=NONE           no title page in the message log; else SHORT
  /ARGFILE=FILE          more arguments: a line "[QUANDEL]", and below it one on each line
  /ARGINFO=ALL           shows how the arguments were understood; NONE passes over wrong ones
  --help, --version      this text, or the version, and nothing else

All but /RUN-MODE may be abbreviated. At the prompt, "?" lists the commands, and docs/commands.md
explains them.)";

struct KeywordArgument {
  std::string_view name, keyword;
};
// Known beside those of all programs of the suite.
constexpr KeywordArgument ownArguments[] = {{"RUN-MODE", "BATCH"}, {"BATCH", "ON"}};

// What is wrong with an argument; empty when nothing is.
std::string_view fault(const ArgumentValue& argument) {
  // Both begin with a blank because they are appended directly to the argument as it is shown.
  constexpr std::string_view unknown = " is not known, and has been ignored.",
                             impossible = " is not possible, and has been ignored.";
  // An own name has to match in full, in capitals or small letters, and its value is then judged
  // here alone: the table of the suite is not asked about it.
  for (const KeywordArgument& own : ownArguments) {
    if (!equalIgnoringCase(argument.name, own.name)) continue;
    return MatchAbbrev(own.keyword, argument.text) != 0 ? "" : impossible;
  }
  const auto known = std::ranges::find(KnownArg(), argument.name, &KnownArgument::name);
  if (known == KnownArg().end()) return unknown;
  constexpr int file = 3;  // "/NO..." of one that can be negated has no text either
  if (known->type == file && !known->negatable && !argument.hasText) return impossible;
  // For an argument with keywords, a negative integerValue counts as no valid choice. Without
  // keywords a negative number passes.
  return !known->keywords.empty() && argument.integerValue < 0 ? impossible : "";
}

}  // namespace

bool answersAtOnce(const std::vector<std::string>& arguments) {
  const auto has = [&](std::string_view word) {
    return std::ranges::find(arguments, word) != arguments.end();
  };
  // Help wins when both are given, wherever the words stand. They must match exactly.
  if (has("--help") || has("-h")) {
    for (const auto line : std::views::split(text, '\n'))
      showOnTerminal(std::string_view(line.begin(), line.end()));
  } else if (has("--version")) {
    const ProgramBanner program = programBanner();
    showOnTerminal(program.name + "  " + program.version);
  } else {
    return false;
  }
  return true;
}

bool reportWrongArguments() {
  constexpr int hidden = 0;
  // At this setting even errors counted earlier are kept from the caller: the result is false.
  if (ArgValues.ARGINFO == hidden) return false;
  bool hasFaults = ArgValues.errors > 0;
  const auto report = [&](const std::string& line) {
    showError("Cmd.Line: " + line);
    hasFaults = true;
  };
  const bool hasCommandFile = IsArgGiven("COMMAND-FILE") != 0;
  for (const ArgumentValue& argument : ArgValues.values) {
    if (argument.isForAllPrograms) continue;
    // Words that are named ARG1, ARG2 and so on. With two of them and no COMMAND-FILE, ARG1 passes
    // and ARG2 is reported; with COMMAND-FILE both are.
    if (argument.name.starts_with("ARG") && argument.name.size() == 4) {
      if (argument.name == "ARG1" && !hasCommandFile) continue;
      report(argument.text + " has been ignored: only one command file is read.");
    } else if (const std::string_view reason = fault(argument); !reason.empty()) {
      // Puts the argument together again: "/RUN-MODE=FAST" gives "Cmd.Line: /RUN-MODE=FAST is not
      // possible, and has been ignored."
      report("/" + argument.name + (argument.hasText ? "=" + argument.text : "") +
             std::string(reason));
    }
  }
  return hasFaults;
}

}  // namespace quandel
