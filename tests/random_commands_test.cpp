// Whatever is typed, and whatever stands in the files, the program comes to an orderly end: random
// commands and answers over good and damaged files.
//
// QUANDEL_ROUNDS=1000-2000 in the environment runs these rounds in place of the few of the suite.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "testing/cards.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

const std::string cases = QUANDEL_SOURCE_DIR "/tests/runs/";

// Commands in their right form. line() uses them as they stand or puts another word in place of
// the last.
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

// Each random choice comes from `random`, which the tests seed with the number of the round. One
// number thus gives the same damage and the same commands again, as long as the order of the draws
// stays as it is.
class RandomCommands : public TemporaryFolder {
 protected:
  std::mt19937 random;

  // From 0 to limit - 1; the limit must not be 0.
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
    // One to five changes. Texts of eight bytes or less are left alone, which also keeps the
    // remainders below from dividing by zero.
    for (int changes = 1 + below(5); changes > 0 && text.size() > 8; --changes) {
      const std::size_t inHead = std::min<std::size_t>(text.size(), 600);
      // One change in three aims at the first 600 bytes, which a random place in a long file would
      // seldom hit.
      const std::size_t at = random() % (below(3) == 0 ? inHead : text.size());
      const std::size_t length = random() % 200;
      // The shift by 0 to 31 bits gives small numbers as often as large ones: after 28 bits, 0 to
      // 15 are left.
      const std::uint32_t number = random() >> random() % 32;
      switch (below(4)) {
        case 0:
          text[at] = static_cast<char>(random());
          break;
        case 1:
          text.erase(at, length);
          break;
        case 2:
          // The start of the file appears a second time in the middle of it, up to 199 bytes long.
          text.insert(at, text.substr(0, length));
          break;
        default:  // a cell of a data base file or an unformatted one
          // The place is rounded down to a multiple of four, 4099 to 4096, so that one whole
          // number changes and not parts of two. At the end of the text it may grow: with 10
          // bytes, a cell at 8 makes 12.
          text.replace(at / 4 * 4, 4, reinterpret_cast<const char*>(&number), 4);
      }
    }
    return text;
  }

  // Cells behind the head get other numbers, most of them such as could stand there.
  std::string damagedInside(std::string text) {
    // The text must be longer than this, as the remainder below is taken of what lies behind it.
    constexpr std::size_t head = 32768;
    for (int changes = 1 + below(4); changes > 0; --changes) {
      // From a random place on, the next byte that is not zero is taken. Otherwise many changes
      // could fall into empty space. If there is none, this change is left out.
      const std::size_t used = text.find_first_not_of('\0', head + random() % (text.size() - head));
      if (used == text.npos) continue;
      const std::size_t at = used / 4 * 4;
      // Whole numbers from -1 to 10 as floats: small counts, numbers and signs that pass a first
      // look and lead further into the program.
      const auto number = static_cast<float>(below(12) - 1);
      const std::uint32_t integer = random() >> random() % 32;
      // Half of the cells get the float, the other half the bits of an integer of any size.
      const void* cell = below(2) == 0 ? static_cast<const void*>(&number) : &integer;
      text.replace(at, 4, static_cast<const char*>(cell), 4);
    }
    return text;
  }

  // The rounds to run: each has a number from which all follows.
  static std::pair<unsigned, unsigned> rounds(unsigned last) {
    unsigned first = 1;
    // If one number is given, the last round stays that of the suite: "7" with 30 gives the rounds
    // 7 to 30.
    if (const char* asked = std::getenv("QUANDEL_ROUNDS"))
      std::sscanf(asked, "%u-%u", &first, &last);
    return {first, last};
  }
  void runRound(unsigned round, const std::string& commands) {
    write("typed", commands);
    const int status = start("<typed");
    const std::string shown = read("output");
    const auto tells = [&](const char* text) { return shown.find(text) != shown.npos; };
    // Both 0 and 1 are orderly ends, as a refused command is no fault here. The texts are those of
    // the sanitizers and of the program's own reports of inner errors, which may come with an
    // accepted status.
    EXPECT_TRUE((status == 0 || status == 1) && !tells("Sanitizer") && !tells("runtime error") &&
                !tells("SYSTEM ERROR") && !tells("Illegal use"))
        << "round " << round << ", status " << status << "\n"
        << shown << "\n--- typed\n"
        << commands;
  }

  std::string line() {
    // Kinds 0 and 1, half of the lines, are good commands; 2 has another last word; 3 is one to
    // four words in any order.
    const int kind = below(4);
    std::string text = kind == 3 ? oneOf(words) : oneOf(goodCommands);
    // For a command of one word rfind() gives npos and the whole text stays: "COPY" becomes "COPY
    // ALL" and does not lose its word.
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
    // The files go into the current folder without their own, since the commands name them with an
    // empty prefix.
    std::filesystem::copy(cases + file, std::filesystem::path(file).filename());
  }
  // One good run makes the data base and the unformatted file from which each round takes its
  // damaged copies.
  write("make", "OPEN KIN ' ' W NEW\nREAD KIF ' ' R10 ALL\nWRITE KIU ' ' W ALL\n");
  ASSERT_EQ(start("<make"), 0) << read("output");
  const std::string cards = read("R4.KIF"), binary = read("W.KIU"), dataBase = read("W.KIN");

  const auto [first, last] = rounds(30);
  // The loop ends with the first round that fails, so its files are still there to be looked at.
  for (unsigned round = first; round <= last && !HasFailure(); ++round) {
    random.seed(round);
    write("BAD.KIF", damaged(cards));
    write("BAD.KIU", damaged(binary));
    write("BAD.KIN", damaged(dataBase));
    // The commands may have changed the good data base, so each round gets it anew.
    write("W.KIN", dataBase);
    std::string commands;
    for (int i = 0; i < 40; ++i) commands += line();
    runRound(round, commands);
  }
}

// --- what works on results -------------------------------------------------------------------

// Two shells and a beam with static, dynamic and wave results, and sets.
std::string resultsModel() {
  const auto tables = [](const char* name, double loads, double parts) {
    return card(name, {-4, 2, loads, parts});
  };
  std::string text = card("IDENT", {1, 4, 3, 0});
  // The second coordinate is the square of the first, so no three nodes lie on one line.
  for (double node = 1; node <= 6; ++node) {
    text +=
        card("GNODE", {100 + node, node, 6, 123456}) + card("GCOORD", {node, node, node * node, 1});
  }
  // The last two nodes are exchanged so that the order runs around the element: 1 2 4 3 and 2 3 5
  // 4. The elements share the side from 2 to 4... seen as numbers, both name 2 and 4.
  for (double element = 1; element <= 2; ++element) {
    text += card("GELMNT1",
                 {10 + element, element, 24, 0, element, element + 1, element + 3, element + 2}) +
            card("GELREF1", {element, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0});
  }
  text += card("GELMNT1", {13, 3, 15, 0, 1, 2, 0, 0}) + card("TDSETNAM", {4, 1, 104, 0}) +
          "        Wall\n" + card("GSETMEMB", {7, 1, 1, 2, 0, 1, 2, 0}) +
          card("BNLOAD", {1, 1, 0, 0, 1, 6, 1, 2, 3, 4, 5, 6}) +
          card("BELOAD1", {1, 1, 0, 0, 3, 0, 6, 1, 2, 3, 4, 5});
  // Cases 1 and 2 have one value for each component, 3 and 4 have two; the loop over the tables
  // below divides them at the same place.
  for (double load = 1; load <= 4; ++load) {
    // Time steps, and waves with complex results.
    text += load <= 2 ? card("RDRESREF", {10, load, 1, load, 5, 0, 1, 2, load, 0.5 * load})
                      : card("RDRESREF", {13, load, 1, load, 2, 1, 2, 5, 1, 0.5, 7, load, load});
    text += card("TDRESREF", {4, load, 105, 0}) + "        CASE" + std::to_string(int(load)) + "\n";
  }
  text += card("RDRESCMB", {10, 4, 0, 2, 1, 1.5, 0, 2, 2, 0}) +
          card("RDNODRES", {9, 1, 6, 1, 2, 3, 4, 5, 6}) + card("RDSTRESS", {6, 1, 3, 1, 2, 4}) +
          card("RDFORCES", {5, 1, 2, 1, 2});
  for (const char* name : {"RDPOINTS", "RVNODDIS", "RVSTRESS", "RVFORCES"}) {
    text += tables(name, 4, 6);
    for (double load = 1; load <= 4; ++load) {
      const bool isPoints = name == std::string("RDPOINTS"), isNodes = name[2] == 'N';
      // The points do not depend on the load, so they are written in the first turn alone.
      if (isPoints && load > 1) break;
      for (double part = 1; part <= (isNodes ? 6 : 2); ++part) {
        if (isPoints) {
          text += card(name, {17, 1, part, 0, 24, 2, 20101, 0, 0, 1, 0, 3, 1, 2, 1, 3, 1});
          continue;
        }
        // Six values for displacements and stresses, four for forces, twice as many for complex
        // results.
        const int values = (isNodes ? 6 : name[2] == 'S' ? 6 : 4) * (load <= 2 ? 1 : 2);
        // The first number counts the whole record, itself included. Forces of case 3 have 4 * 2 =
        // 8 values, so the record has 13 numbers and begins with 13.
        std::vector<double> record = {5.0 + values, load, part, 1, 1};
        // The values differ within a record and from case to case, so that results are not all
        // alike.
        for (int i = 1; i <= values; ++i) record.push_back(load + 0.25 * i);
        text += card(name, record);
      }
    }
  }
  return text + endCard();
}

// Most are complete up to END, so that a round goes through the calculations and not just through
// the questions. GOOD, BAD and SOURCE are the files which the test below writes.
constexpr const char* work[] = {
    "TRANSFORM CYLINDRICAL 0 0 0 Z-AXIS END",
    "TRANSFORM CARTESIAN X-AXIS Y-AXIS REFERENCE LOCAL END",
    "TRANSFORM SPHERICAL 1 1 1 Z-AXIS SELECT ELEMENT-SET WALL END",
    "TRANSFORM SELECT SUPERELEMENT ALL END",
    "CREATE SERIES 1 NEW-FILE KIF ' ' S TIME-STEPS NODAL-DISPLACEMENT 101 X Y END END END END",
    "CREATE SERIES 1 NEW-FILE KIU ' ' S TIME-STEPS ELEMENT-STRESS 11 2 SIGXX END END END END",
    "CREATE RESULT-COMBINATION 9 1 REAL 1 1 0 2 0 2 1 0 1 0 END END",
    "CREATE RESULT-COMBINATION 8 1 COMPLEX 3 1 0 2 45 END END",
    "CREATE TORF-INTERFACE ' ' T 1 NODAL 101 X NODAL 102 Z END",
    "CREATE TORF-INTERFACE ' ' T 1 ELEMENT-STRESSES 11 ALL SIGXX ELEMENT-STRESSES 12 MAX VON END",
    "CREATE HYDRODYNAMIC-INTERFACE ' ' H 1 ELEMENT-FORCES 11 1 NXX END",
    "CHANGE RESULTCASE-NUMBER ALL 1 1 0 7 2 0 END",
    "CHANGE RESULTCASE-NAME ALL 2 1 0 OTHER TEXT END",
    "CHANGE DUPLICATE-RDSTRESS ALL",
    "SET COPY SOURCE ' ' SOURCE END",
    "SET COPY RESULTCASES ALL 1 END END",
    "SET COPY RESULTCASES 2 1 0 11 1 0 END END",
    "SET COPY PROTECTION ALL UNPROTECTED END",
    "COPY ALL RESULTS",
    "COPY ALL ALL",
    "COPY 1 1 LOADS",
    "MERGE KIF ' ' GOOD ALL",
    "MERGE KIF ' ' BAD ALL",
    "MERGE KIU ' ' BAD ALL",
    "READ KIF ' ' GOOD ALL",
    "READ KIF ' ' BAD ALL",
    "OPEN KIN ' ' BAD OLD WRITE",
    "OPEN KIN ' ' BAD OLD READ",
    "WRITE KIF ' ' OUT ALL",
    "WRITE KIU ' ' OUT ALL",
    "WRITE FEM ' ' OUT 1",
    "PRINT RESULTCASES INCL ALL",
    "PRINT SET-NAMES ALL"};

TEST_F(RandomCommands, OnDamagedResultsEndInOrder) {
  write("GOOD.KIF", resultsModel());
  write("make", "OPEN KIN ' ' GOOD NEW\nREAD KIF ' ' GOOD ALL\nWRITE KIU ' ' GOOD ALL\n");
  ASSERT_EQ(start("<make"), 0) << read("output");
  const std::string cards = read("GOOD.KIF"), binary = read("GOOD.KIU"), good = read("GOOD.KIN");
  const auto [first, last] = rounds(40);
  for (unsigned round = first; round <= last && !HasFailure(); ++round) {
    random.seed(round);
    write("BAD.KIF", damaged(cards));
    write("BAD.KIU", damaged(binary));
    // The head stays whole here, unlike in the test above, so that the damage is met by the
    // commands that work on results and not just by OPEN.
    write("BAD.KIN", damagedInside(good));
    // Half of the rounds copy from a good source, which leaves the damage to the data base that is
    // open.
    write("SOURCE.KIN", below(2) == 0 ? good : damagedInside(good));
    // Each round starts on the damaged data base with a source set, so that the COPY commands
    // among the random ones have both sides.
    std::string commands = "OPEN KIN ' ' BAD OLD WRITE\nSET COPY SOURCE ' ' SOURCE END\n";
    for (int i = 0; i < 25; ++i) {
      std::string one = oneOf(work);
      // One command in six gets another last word, for many of them in place of END.
      if (below(6) == 0) one = one.substr(0, one.rfind(' ')) + " " + oneOf(words);
      commands += one + "\n";
    }
    runRound(round, commands);
  }
}

}  // namespace
}  // namespace quandel
