// Whatever is typed, and whatever stands in the files, the program comes to an orderly end: random
// commands and answers over good and damaged files.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <iterator>
#include <random>
#include <string>

#include "testing/temporary_folder.h"

namespace quandel {
namespace {

const std::string cases = QUANDEL_SOURCE_DIR "/tests/runs/";

constexpr const char* goodCommands[] = {"READ KIF ' ' R4 ALL",
                                        "READ KIF ' ' R10 ALL",
                                        "READ FEM ' ' T3 ALL",
                                        "READ KIF ' ' R3 ALL",
                                        "MERGE KIF ' ' MORE ALL",
                                        "MERGE KIF ' ' R4 ALL",
                                        "OPEN KIN ' ' W OLD WRITE",
                                        "OPEN KIN ' ' W OLD READ",
                                        "OPEN KIN ' ' NEW NEW",
                                        "OPEN KIN ' ' BAD OLD WRITE",
                                        "OPEN KIN ' ' BAD OLD READ",
                                        "READ KIF ' ' BAD ALL",
                                        "READ KIU ' ' BAD ALL",
                                        "MERGE KIF ' ' BAD ALL",
                                        "MERGE KIU ' ' BAD ALL",
                                        "WRITE KIF ' ' OUT ALL",
                                        "WRITE KIU ' ' OUT ALL",
                                        "WRITE FEM ' ' OUT 1",
                                        "PRINT RESULT INCL ALL",
                                        "PRINT LOADCASES ALL",
                                        "PRINT HISTORY ALL",
                                        "PRINT SET-NAMES ALL",
                                        "PRINT RECORD BNLOAD ALL",
                                        "SET PERMANENT ' ' MINE END",
                                        "SET EXT ' ' MORE 99999 END",
                                        "SET KALDRIN RES 1 ALL 1",
                                        "COPY",
                                        "TRANSFORM",
                                        "CREATE SERIES",
                                        "CREATE RESULT-COMBINATION",
                                        "CHANGE RESULTCASE",
                                        "READ TIMESERIES ' ' BAD .KIF"};
constexpr const char* words[] = {
    "ALL", "END", ";",    "..",   "?",   ",",     ",,",     "' '",    "'",       "$",    "1",
    "2",   "3",   "0",    "-1",   "1E9", "1.5",   "1E99",   "ON",     "OFF",     "FOO",  "W",
    "R4",  "BAD", "NEW",  "OLD",  "KIN", "KIF",   "KIU",    "GROUP",  "SCRATCH", "HELP", "ELEMENT",
    "SET", "#",   "READ", "OPEN", "%%",  "MERGE", "CREATE", "CHANGE", "COPY",    "PRINT"};

class RandomCommands : public TemporaryFolder {
 protected:
  std::mt19937 random;

  int below(std::size_t limit) { return static_cast<int>(random() % limit); }
  template <std::size_t N>
  std::string oneOf(const char* const (&texts)[N]) {
    return texts[random() % N];
  }
  static int start(const std::string& redirections) {
    const std::string command =
        "timeout 60 '" QUANDEL_PROGRAM "' " + redirections + " >output 2>&1";
    return WEXITSTATUS(std::system(command.c_str()));
  }

  std::string damaged(std::string text) {
    for (int changes = 1 + below(5); changes > 0 && text.size() > 8; --changes) {
      const std::size_t inHead = std::min<std::size_t>(text.size(), 600);
      const std::size_t at = random() % (below(3) == 0 ? inHead : text.size());
      const std::size_t length = random() % 200;
      const std::uint32_t number = random() >> random() % 32;
      switch (below(4)) {
        case 0:
          text[at] = static_cast<char>(random());
          break;
        case 1:
          text.erase(at, length);
          break;
        case 2:
          text.insert(at, text.substr(0, length));
          break;
        default:  // a cell of a data base file or an unformatted one
          text.replace(at / 4 * 4, 4, reinterpret_cast<const char*>(&number), 4);
      }
    }
    return text;
  }

  std::string line() {
    const int kind = below(4);
    std::string text = kind == 3 ? oneOf(words) : oneOf(goodCommands);
    if (kind == 2) text = text.substr(0, text.rfind(' ')) + " " + oneOf(words);
    if (kind == 3) {
      for (int more = below(4); more > 0; --more) text += " " + oneOf(words);
    }
    return text + "\n";
  }
};

TEST_F(RandomCommands, LeadToAnOrderlyEnd) {
  for (const char* file :
       {"merge/R4.KIF", "merge/MORE.KIF", "hierarchy/R10.KIF", "hierarchy/R5H2.KIF",
        "hierarchy/R7H3.KIF", "forms/T3.FEM", "forms/L3.FEM", "wide_numbers/R3.KIF"}) {
    std::filesystem::copy(cases + file, std::filesystem::path(file).filename());
  }
  write("make", "OPEN KIN ' ' W NEW\nREAD KIF ' ' R10 ALL\nWRITE KIU ' ' W ALL\n");
  ASSERT_EQ(start("<make"), 0) << read("output");
  const std::string cards = read("R4.KIF"), binary = read("W.KIU"), dataBase = read("W.KIN");

  for (unsigned round = 1; round <= 30; ++round) {
    random.seed(round);
    write("BAD.KIF", damaged(cards));
    write("BAD.KIU", damaged(binary));
    write("BAD.KIN", damaged(dataBase));
    write("W.KIN", dataBase);
    std::string commands;
    for (int i = 0; i < 40; ++i) commands += line();
    write("typed", commands);
    const int status = start("<typed");
    ASSERT_TRUE(status == 0 || status == 1) << round << ": status " << status << "\n"
                                            << read("output");
    ASSERT_EQ(read("output").find("Sanitizer"), std::string::npos) << round << "\n"
                                                                   << read("output");
  }
}

}  // namespace
}  // namespace quandel
