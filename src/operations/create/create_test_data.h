// create_test_data.h: a fixture for the CREATE commands: a small model read from an Interface File,
// the commands typed as a user types them, and the files that they write.
#pragma once
#include <sstream>
#include <string>
#include <vector>

#include "cmdinput/command_window.h"
#include "cmdinput/interrupt_check.h"
#include "database/results/pointer_tables.h"
#include "database/results/record_access.h"
#include "database/results/superelement_selection.h"
#include "database/results/table_entries.h"
#include "operations/create/create_commands.h"
#include "testing/file_commands.h"
#include "workspace/selected_files.h"

namespace quandel {

class CreateCommands : public FileCommands {
 protected:
  // Reads the records as the only superelement of a model.
  void readModel(const std::string& cards) {
    write("R1.KIF", card("IDENT", {1, 1, 3, 0}) + cards + endCard());
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  }
  // From here on a record of the working file can't be read.
  static void damage(std::string_view name, int reference, int part) {
    useWorkingFile("TEST");
    int selected = 1;
    ASSERT_EQ(CSEL73(selected), 0);
    DataGroup* const group = IDGR73(name).group;
    ASSERT_NE(group, nullptr);
    const std::int64_t place = readEntry(*group, entryNumber(*group, {reference, part, 1}));
    constexpr std::array<float, 1> noLength{};
    ASSERT_TRUE(place > 0 && writeNumbers(*group, place, 1, std::span(noLength)));
  }
  // A record whose count is put in front.
  static std::string counted(std::string_view name, std::vector<double> numbers) {
    numbers.insert(numbers.begin(), static_cast<double>(numbers.size() + 1));
    return card(name, numbers);
  }
  static std::string node(int external, int internal) {
    return card("GNODE", {double(external), double(internal), 6, 123456});
  }

  // The word CREATE is read in front of the command.
  template <class Command>
  static int answered(Command command) {
    int word = 0;
    NXTCOM(word, "#", {"CREATE"});
    EXPECT_FALSE(TRMNAT());
    return command();
  }
  // One CREATE command: its answers, as they are typed behind the word. Answers its status.
  template <class Command>
  int create(const std::string& answers, Command command) {
    output.clear();
    input.type({"CREATE " + answers});
    return answered(command);
  }
  // The same with Ctrl-C pressed when the program looks for it the CHECK-th time behind the word.
  // False when it doesn't look as often.
  template <class Command>
  bool breakOff(const std::string& answers, int check, Command command) {
    (void)create(answers, [&] {
      checksLeft = check;
      CMDWINSTATE.abortKey = [] { return --checksLeft == 0 ? 1 : 0; };
      const int status = command();
      CMDWINSTATE.abortKey = nullptr;
      return status;
    });
    return checksLeft <= 0;
  }
  inline static int checksLeft = 0;

  static std::vector<std::string> linesOf(const std::string& text) {
    std::istringstream stream(text);
    std::vector<std::string> lines;
    for (std::string line; std::getline(stream, line);) lines.push_back(line);
    return lines;
  }
  static std::string withoutDates(const std::string& text) {
    std::string kept;
    bool isDate = false;
    for (const std::string& line : linesOf(text)) {
      if (line[0] != ' ') isDate = line.starts_with("DATE");
      if (!isDate) kept += line + "\n";
    }
    return kept;
  }
};

}  // namespace quandel
