// Commands on many result cases: result_case_speed PROGRAM [folder]. Four times the cases may take
// four times the time.
#include <filesystem>
#include <functional>

#include "data_base_start.h"
#include "large_model.h"
#include "program_time.h"

namespace {

constexpr const char* end =
    "IEND                0.00            0.00            0.00            0.00\n";

// Result cases with displacements of all nodes, and names. Time steps share one number.
void writeCases(const std::string& path, int cases, int nodes, bool areTimeSteps = false) {
  // In the records for results, the first number counts the values: 7 stands for four and three,
  // 10 for four, four and two. It has to change with the cards behind it.
  std::string text;
  const auto real = [](int i) { return static_cast<float>(i); };
  addCard(text, "IDENT", {1, 1, 3, 0});
  for (int node = 1; node <= nodes; ++node) addCard(text, "GNODE", {real(node), real(node), 6, 0});
  addCard(text, "RDNODRES", {4, 1, 1, 3});
  for (int one = 1; one <= cases; ++one) {
    addCard(text, "RDRESREF",
            {areTimeSteps ? 10.0F : 7.0F, real(one), 1, areTimeSteps ? 1 : real(one)});
    addCard(text, "", {1, 0, areTimeSteps ? 1.0F : 0.0F, areTimeSteps ? 2.0F : 0.0F});
    // Time steps have the same fourth number, so this card tells them apart: step 3 gets 0.375.
    // Eighths are exact in a float.
    if (areTimeSteps) addCard(text, "", {real(one), real(one) / 8, 0, 0});
    const std::string name = "N" + std::to_string(one) + ".";
    // The length of the name is passed as 100 plus its characters: "N12." gives 104. The name
    // follows on a line of its own behind eight blanks.
    addCard(text, "TDRESREF", {4, real(one), 100 + real(int(name.size())), 0});
    text += "        " + name + "\n";
    for (int node = 1; node <= nodes; ++node) {
      addCard(text, "RVNODDIS", {6, real(one), real(node), 1});
      addCard(text, "", {0, real(node) / 3, 0, 0});
    }
  }
  std::ofstream file(path, std::ios::binary);
  file << text << end;
  require(bool(file.flush()), "writing a file");
}

// Calls `line` with "1" up to the count and joins the results. A count of 0 gives an empty text.
std::string repeated(int count, const std::function<std::string(const std::string&)>& line) {
  std::string lines;
  for (int i = 1; i <= count; ++i) lines += line(std::to_string(i));
  return lines;
}

// The number is not used: the same file is merged again and again.
std::string mergeEach(int cases) {
  return repeated(
      cases, [](const std::string&) { return std::string("MERGE KIF-FORMATTED ' ' ONE ALL\n"); });
}
// The source file is set once, then each copy has its own pair of commands. The numbers i + 1 run
// from 2 to cases + 1, so in a file that starts with case 1 alone each copy gets a new one.
std::string copyEach(int cases) {
  return "SET COPY SOURCE-FILE ' ' SOURCE END\n" + repeated(cases, [](const std::string& i) {
           return "SET COPY RESULTCASES 1 1 0 1 " + std::to_string(std::stoi(i) + 1) +
                  " 0 END END\nCOPY ALL RESULTS\n";
         });
}

// One line of the table. The commands are a function because they are made twice, for `cases` and
// for four times as many.
struct Row {
  const char* what;
  int cases, nodes;  // the smaller size
  std::function<std::string(int)> commands;
  bool copiesTimeSteps = false;
};

}  // namespace

int main(int argc, char** argv) {
  require(argc > 1, "result_case_speed PROGRAM [folder]: finding the program's name");
  const std::string program = std::filesystem::absolute(argv[1]);
  const std::filesystem::path folder =
      (argc > 2 ? std::filesystem::path(argv[2]) : std::filesystem::temp_directory_path()) /
      "quandel_result_case_speed";
  std::filesystem::create_directories(folder);
  std::filesystem::current_path(folder);

  const Row rows[] = {
      {"CHANGE RESULTCASE-NUMBER", 1000, 1,
       [](int cases) {
         // One command takes all cases here. The rows marked "each" give a command for each case,
         // so the pair shows what starting a command costs in a large file.
         return "CHANGE RESULTCASE-NUMBER ALL\n" +
                repeated(cases, [](const std::string& i) { return i + " 1 0 " + i + " 2 0\n"; }) +
                "END\n";
       }},
      {"CHANGE RESULTCASE-NAME", 1000, 1,
       [](int cases) {
         return "CHANGE RESULTCASE-NAME ALL\n" +
                repeated(cases, [](const std::string& i) { return i + " 1 0 M" + i + ". ''\n"; }) +
                "END\n";
       }},
      {"CREATE RESULT-COMBINATION", 1000, 1,
       [](int cases) {
         return "CREATE RESULT-COMBINATION\n" +
                repeated(cases,
                         [](const std::string& i) {
                           // N and the number with a point is the name that writeCases gave the
                           // case, so the two places have to agree. S names the new combination.
                           return "NAME S" + i + ". '' " + i + " 2 REAL\nNAME N" + i +
                                  ". 1 0 END\n";
                         }) +
                "END\n";
       }},
      // One command for each case of a file that has as many.
      {"CHANGE RESULTCASE-NUMBER, each", 1000, 1,
       [](int cases) {
         return repeated(cases, [](const std::string& i) {
           return "CHANGE RESULTCASE-NUMBER ALL " + i + " 1 0 " + i + " 2 0 END\n";
         });
       }},
      {"CHANGE RESULTCASE-NAME, each", 1000, 1,
       [](int cases) {
         return repeated(cases, [](const std::string& i) {
           return "CHANGE RESULTCASE-NAME ALL " + i + " 1 0 M" + i + ". '' END\n";
         });
       }},
      {"CREATE RESULT-COMBINATION, each", 1000, 1,
       [](int cases) {
         return repeated(cases, [](const std::string& i) {
           return "CREATE RESULT-COMBINATION " + i + " 2 REAL " + i + " 1 0 1 0 END END\n";
         });
       }},
      {"MERGE, each", 1000, 1, mergeEach},
      {"COPY, each", 1000, 1, copyEach},
      {"MERGE, one large case at a time", 40, 10000, mergeEach},
      {"COPY, one large case at a time", 40, 10000, copyEach},
      {"COPY, time steps", 2000, 1,
       [](int) {
         return std::string(
             "SET COPY SOURCE-FILE ' ' SOURCE END\nSET COPY RESULTCASES ALL 2 END END\n"
             "COPY ALL RESULTS\n");
       },
       true},
  };
  std::printf("%-31s %8s %10s %8s %10s %6s\n", "", "cases", "seconds", "cases", "seconds", "ratio");
  for (const Row& row : rows) {
    // With large cases, W starts with one case and grows by the commands. In the other rows it
    // holds the full number from the start.
    const bool addsCases = row.nodes > 1;
    double seconds[2] = {};
    for (const int size : {0, 1}) {
      const int cases = size == 0 ? row.cases : 4 * row.cases;
      // Both are opened as NEW below.
      for (const char* name : {"W.KIN", "SOURCE.KIN"}) std::filesystem::remove(name);
      // ONE becomes the source of the copies. It has a single case, except for time steps, where
      // one COPY takes them all and the file itself has to grow.
      writeCases("ONE.KIF", row.copiesTimeSteps ? cases : 1, row.nodes, row.copiesTimeSteps);
      writeCases("ALL.KIF", addsCases ? 1 : cases, row.nodes);
      (void)run(program, "OPEN KIN ' ' SOURCE NEW\nREAD KIF ' ' ONE ALL\n");
      (void)run(program, "OPEN KIN ' ' W NEW\nREAD KIF ' ' ALL ALL\n");
      // Only this run counts. The two before it prepare the files, and their times are dropped.
      seconds[size] = run(program, "OPEN KIN ' ' W OLD WRITE\n" + row.commands(cases));
    }
    // A ratio near 4 means time in proportion to the cases; near 16 it would grow with their
    // square.
    std::printf("%-31s %8d %10.2f %8d %10.2f %6.1f\n", row.what, row.cases, seconds[0],
                4 * row.cases, seconds[1], seconds[1] / seconds[0]);
  }
  std::filesystem::current_path("/");
  std::filesystem::remove_all(folder);
}
