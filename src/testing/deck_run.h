// deck_run.h: the state of a deck conversion for tests: cards by kind, the model, what was written.
//
//   DeckRun run("MN");
//   run.cards(lists::joints, {"JOINT", card({{1, "JOINT"}, {7, " 101"}, {12, "  10.0"}})});
//   EXPECT_EQ(READJOIN(run.model), 0) << run.screen.text();
//   EXPECT_EQ(run.lines(Output::check), "...\n");
#pragma once
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

#include "converters/deck/model_tables.h"
#include "converters/deck/run_state.h"
#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"

namespace quandel::deck {

// A card from its fields, each with its first column.
inline std::string card(std::initializer_list<std::pair<std::size_t, std::string_view>> fields) {
  std::string line;
  for (const auto& [column, text] : fields) {
    if (line.size() < column - 1 + text.size()) line.resize(column - 1 + text.size(), ' ');
    line.replace(column - 1, text.size(), text);
  }
  return line;
}

struct DeckRun {
  explicit DeckRun(std::string_view units = "MN", int limit = mostEntities) : model(limit) {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    CONVERSIONRUN = {};
    model.units = *findSacsUnits(units);
  }

  void cards(const CardList& kind, std::initializer_list<std::string> lines) {
    CONVERSIONRUN.cards(kind) = lines;
  }
  // What was written to a file, each line with a line end.
  std::string lines(Output file) const {
    std::string all;
    for (const std::string& line : CONVERSIONRUN.output(file).kept) all += line + "\n";
    return all;
  }
  int joint(std::string_view name, float x = 0, float y = 0, float z = 0) {
    return model.JOINTLIST.add({JointName::right(name), {x, y, z}});
  }

  DeckModel model;
  CapturedOutput screen;
};

}  // namespace quandel::deck
