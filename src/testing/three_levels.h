// three_levels.h: a model of three levels with results in each superelement, as Interface Files.
//
//   for (const auto& [name, text] : threeLevelFiles({{.number = 1}})) write(name, text);
//   run("READ KIF ' ' R9 ALL");
//
// Superelement 1 is the top one; 2 and 3 lie below it, 4 and 5 below 2. The first level is 4, 5 and
// 3, keys 1 to 3; 2 lies between.
#pragma once
#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "testing/cards.h"

namespace quandel {

// The numbers of HIERARCH records, without their count.
inline const std::vector<std::vector<double>> threeLevels = {{1, 9, 1, 3, 0, 0, 2, 2, 3},
                                                             {2, 5, 1, 2, 0, 1, 2, 4, 5},
                                                             {3, 7, 1, 1, 0, 1, 0},
                                                             {4, 8, 1, 1, 0, 2, 0},
                                                             {5, 8, 2, 1, 0, 2, 0}};

// A result case of one load case with its number. Node 1 moves by the value and the reference of
// its superelement, 102 in superelement 2.
struct LevelCase {
  int number = 1, run = 1;
  double value = 100;
  double analysis = 1;  // its type
  int load = 0;         // its load case, 0: that of its number
  double loadCase() const { return load > 0 ? load : number; }
};

// Two nodes, the same for each file; cases have references from 1.
inline std::string levelModel(int type, int superelement, const std::vector<LevelCase>& cases) {
  std::string text = card("IDENT", {superelement == 1 ? 2.0 : 1.0, double(type), 3, 0});
  if (superelement == 1) {
    for (std::vector<double> numbers : threeLevels) {
      numbers.insert(numbers.begin(), double(numbers.size() + 1));
      text += card("HIERARCH", numbers);
    }
  }
  for (const double node : {1, 2}) text += card("GNODE", {100 + node, node, 6, 123456});
  for (const double node : {1, 2}) text += card("GCOORD", {node, node, double(superelement), 0});
  for (const LevelCase& one : cases)
    text += card("BNLOAD", {one.loadCase(), 1, 0, 0, 1, 6, one.value, 0, 0, 0, 0, 0});
  if (!cases.empty()) text += card("RDNODRES", {4, 1, 1, 1});
  double reference = 0;
  for (const LevelCase& one : cases) {
    ++reference;
    text +=
        card("RDRESREF", {7, reference, double(one.run), double(one.number), one.analysis, 0, 0}) +
        card("RBLODCMB", {7, reference, 0, 1, one.loadCase(), 1, 0});
  }
  for (double of = 1; of <= reference; ++of)
    text += card("RVNODDIS", {6, of, 1, 1, 0, cases[std::size_t(of) - 1].value + superelement});
  return text + endCard(superelement == 1 ? 1 : 0);
}

// By their names. Of superelements in WITHOUT the files have the model alone.
inline std::map<std::string, std::string> threeLevelFiles(const std::vector<LevelCase>& cases,
                                                          const std::vector<int>& without = {}) {
  std::map<std::string, std::string> files;
  for (const std::vector<double>& one : threeLevels) {
    const int reference = static_cast<int>(one[0]), type = static_cast<int>(one[1]);
    const std::string name = "R" + std::to_string(type);
    const bool hasCases = std::ranges::find(without, reference) == without.end();
    files[(reference == 1 ? name : name + "H" + std::to_string(reference)) + ".KIF"] =
        levelModel(type, reference, hasCases ? cases : std::vector<LevelCase>());
  }
  return files;
}

}  // namespace quandel
