// file_commands.h: a fixture that runs OPEN, READ, WRITE and MERGE as a user types them, in a
// folder of its own, with the data base started as the program starts it.
#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "kiftool/toolkit_start.h"
#include "kiftool/whole_record.h"
#include "shell/command_loop.h"
#include "shell/files/merge_files.h"
#include "shell/files/read_files.h"
#include "shell/files/write_files.h"
#include "testing/cards.h"
#include "testing/printed_lines.h"
#include "testing/temporary_folder.h"
#include "testing/typed_input.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"
#include "workspace/working_file.h"

namespace quandel {

class FileCommands : public TemporaryFolder {
 protected:
  PrintedLines printed;
  TypedInput input{{}};
  CapturedOutput& output = input.output;
  SessionState& session = SESSION;

  FileCommands() {
    NI3781();
    int workArrays = WORKSTATE.workArrays;
    std::array files = WORKSTATE.unitPool;
    files[2] = 0;
    EXPECT_EQ(KIFTOL(PrintedLines::unit, -1, workArrays, WORKSTATE.workArrayPair, files), 0);
  }

  // One command with its answers, as the command loop runs it. Answers its status.
  int run(const std::string& line, const std::vector<std::string>& moreLines = {}) {
    output.clear();
    std::vector<std::string> lines = {line};
    lines.insert(lines.end(), moreLines.begin(), moreLines.end());
    input.type(lines);
    return runCommand(nextCommand());
  }
  // What the command loop does behind it.
  static CommandSaving save() { return saveCommand(SESSION.brought); }
  // Whether the last command was ended by the user.
  static bool wasEnded() { return TRMNAT(); }

  // A record of a superelement of the working file, its count in front; empty when there is none.
  static std::vector<float> stored(int superelement, std::string_view group,
                                   std::initializer_list<int> references) {
    useWorkingFile("TEST");
    Record record;
    if (CSEL73(superelement) != 0) return {};
    const int status = fetchWhole(group, references, record);
    if (status != 0 && status != moreRecordsFollow && status != lastRecordOfChain) return {};
    const std::span<const float> cells = std::as_const(record).cells();
    return {cells.begin(), cells.begin() + record.length()};
  }
};

}  // namespace quandel
