// Models of many superelements, and loads at scattered nodes: superelement_speed PROGRAM [folder].
// Four times the superelements or load cases may take four times the time.
#include <filesystem>
#include <functional>

#include "data_base_start.h"
#include "large_model.h"
#include "program_time.h"

namespace {

float real(int i) { return static_cast<float>(i); }

// A top superelement with `count` others below it, each a beam; files with results for them.
void writeSuperelements(int count, int cases) {
  std::string top;
  addCard(top, "IDENT", {2, 10, 3, 0});
  addCard(top, "HIERARCH", {real(8 + count), 1, 10, 1});
  addCard(top, "", {2, 0, 0, real(count)});
  for (int i = 0; i < count; i += 4)
    addCard(top, "", {real(2 + i), real(3 + i), real(4 + i), real(5 + i)});
  for (int i = 0; i < count; ++i) {
    const std::string name = "R5H" + std::to_string(2 + i) + ".KIF";
    addCard(top, "HIERARCH", {8, real(2 + i), 5, real(1 + i)});
    addCard(top, "", {1, 0, 1, 0});
    std::string model;
    addCard(model, "IDENT", {1, 5, 3, 0});
    for (int node = 1; node <= 2; ++node) addCard(model, "GNODE", {real(node), real(node), 6, 0});
    for (int node = 1; node <= 2; ++node) addCard(model, "GCOORD", {real(node), real(i), 0, 0});
    addCard(model, "GELMNT1", {1, 1, 15, 0});
    addCard(model, "", {1, 2, 0, 0});
    writeCards(name, model);
    std::string results;
    addCard(results, "IDENT", {1, 5, 3, 0});
    addCard(results, "RDNODRES", {4, 1, 1, 3});
    for (int one = 1; one <= cases; ++one) {
      addCard(results, "RDRESREF", {7, real(one), 1, real(one)});
      addCard(results, "", {1, 0, 0, 0});
      addCard(results, "RVNODDIS", {6, real(one), 1, 1});
      addCard(results, "", {0, real(i), 0, 0});
    }
    writeCards("M" + name, results);
  }
  writeCards("R10.KIF", top);
  top.clear();
  addCard(top, "IDENT", {2, 10, 3, 0});
  writeCards("MR10.KIF", top);
}

void writeOneCase(int superelements) { writeSuperelements(superelements, 1); }
void writeManyCases(int superelements) { writeSuperelements(superelements, 20); }

// Load cases with 200 loads each, anywhere in a large model.
void writeLoads(int cases) {
  constexpr int nodes = 400000, loads = 200;
  std::string text;
  addCard(text, "IDENT", {1, 1, 3, 0});
  for (int node = 1; node <= nodes; ++node) addCard(text, "GNODE", {real(node), real(node), 6, 0});
  unsigned random = 1;
  for (int one = 1; one <= cases; ++one) {
    for (int load = 0; load < loads; ++load) {
      random = random * 1664525 + 1013904223;
      addCard(text, "BNLOAD", {real(one), 1, 0, 0});
      addCard(text, "", {real(static_cast<int>(random >> 8) % nodes + 1), 6, 0, 0});
      addCard(text, "", {1, 0, 0, 0});
    }
  }
  writeCards("LOADS.KIF", text);
}

struct Row {
  const char* what;
  int size;  // the smaller one
  std::function<void(int)> write;
  std::string before, commands;
  bool isRepeated = false;  // the size is how often the commands come, for 200 superelements
};

std::string repeated(const std::string& commands, int count) {
  std::string all;
  for (; count > 0; --count) all += commands;
  return all;
}

}  // namespace

int main(int argc, char** argv) {
  require(argc > 1, "superelement_speed PROGRAM [folder]: finding the program's name");
  const std::string program = std::filesystem::absolute(argv[1]);
  const std::filesystem::path folder =
      (argc > 2 ? std::filesystem::path(argv[2]) : std::filesystem::temp_directory_path()) /
      "quandel_superelement_speed";
  std::filesystem::create_directories(folder);
  std::filesystem::current_path(folder);

  const std::string create = "OPEN KIN ' ' W NEW\n", open = "OPEN KIN ' ' W OLD WRITE\n",
                    read = "READ KIF ' ' R10 ALL\n";
  const Row rows[] = {
      {"READ of superelements", 1000, writeOneCase, "", create + read},
      {"WRITE of superelements", 1000, writeOneCase, create + read, open + "WRITE KIF O R10 ALL\n"},
      {"MERGE into superelements", 1000, writeOneCase, create + read,
       open + "MERGE KIF M R10 ALL\n"},
      {"MERGE into 200, again and again", 40, writeOneCase, create + read, "MERGE KIF M R10 ALL\n",
       true},
      {"COPY of superelements, 20 cases", 200, writeManyCases,
       "OPEN KIN ' ' S NEW\n" + read + "MERGE KIF M R10 ALL\n",
       create +
           "SET COPY SOURCE-FILE ' ' S END\nSET COPY RESULTCASES ALL 1 END END\nCOPY ALL ALL\n"},
      {"READ of scattered loads", 100, writeLoads, "", create + "READ KIF ' ' LOADS ALL\n"},
  };
  std::printf("%-31s %8s %10s %8s %10s %6s\n", "", "size", "seconds", "size", "seconds", "ratio");
  for (const Row& row : rows) {
    double seconds[2] = {};
    for (const int larger : {0, 1}) {
      std::filesystem::remove("W.KIN");
      const int size = larger == 0 ? row.size : 4 * row.size;
      row.write(row.isRepeated ? 200 : size);
      if (!row.before.empty()) (void)run(program, row.before);
      seconds[larger] =
          run(program, row.isRepeated ? open + repeated(row.commands, size) : row.commands);
    }
    std::printf("%-31s %8d %10.2f %8d %10.2f %6.1f\n", row.what, row.size, seconds[0], 4 * row.size,
                seconds[1], seconds[1] / seconds[0]);
  }
  std::filesystem::current_path("/");
  std::filesystem::remove_all(folder);
}
