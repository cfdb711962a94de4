// A large model of shells and beams to ANSYS input and back, against READ and WRITE of the same
// model as cards: ansys_speed PROGRAM [nodes] [folder].
#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>

#include "data_base_start.h"
#include "large_model.h"

namespace {

// One card after the other, as many as the numbers need.
void add(std::string& text, std::string_view name, std::initializer_list<double> numbers) {
  // The array starts at zero, so numbers missing from the last card are padded. The six numbers of
  // MISOSEL give the cards {1, 2.1e11, 0.3, 7850} and {0, 1.2e-5, 0, 0}.
  std::array<float, 4> card{};
  std::size_t filled = 0;
  for (const double number : numbers) {
    card[filled++] = static_cast<float>(number);
    if (filled < card.size()) continue;
    addCard(text, name, card);
    // The cards after the first one carry a blank name, which marks them as the continuation of
    // the same record.
    name = "";
    card = {};
    filled = 0;
  }
  // A count divisible by four leaves nothing filled here, so no card of zeros follows the last
  // full one.
  if (filled > 0) addCard(text, name, card);
}

// A deck of square plates, a beam under each tenth one, and a force on each hundredth node.
void writeDeck(const std::string& path, int nodes) {
  constexpr int width = 1000;
  std::ofstream file(path, std::ios::binary);
  std::string text;
  // The text goes to the file once per row of nodes, so that memory does not grow with the size of
  // the model.
  const auto flush = [&] {
    file << text;
    text.clear();
  };
  add(text, "IDENT", {1, 1, 3, 0});
  for (int i = 1; i <= nodes; ++i) {
    add(text, "GNODE", {1.0 * i, 1.0 * i, 6, 123456});
    // The division is one of integers: node 1001 begins the second row at 0, 0.5.
    add(text, "GCOORD", {1.0 * i, 0.5 * ((i - 1) % width), 0.5 * ((i - 1) / width), 0});
    if (i % width == 0) flush();
  }
  add(text, "MISOSEL", {1, 2.1e11, 0.3, 7850, 0, 1.2e-5});
  add(text, "GELTH", {1, 0.01});
  add(text, "GPIPE", {2, 0.34, 0.4, 0.03, 1, 1});
  int element = 0;
  const auto addElement = [&](int type, int section, std::initializer_list<double> nodesOfElement) {
    ++element;
    add(text, "GELMNT1", {1.0 * element, 1.0 * element, 1.0 * type, 0});
    // The node numbers follow with a blank name, because they belong to the GELMNT1 record just
    // begun.
    add(text, "", nodesOfElement);
    add(text, "GELREF1", {1.0 * element, 1, 0, 0, 0, 0, 0, 0, 1.0 * section, 0, 0, 0});
  };
  // The bound keeps the far corner, i + width + 1, within the nodes.
  for (int i = 1; i + width < nodes; ++i) {
    // The last node of a row has no neighbour to its right. A plate from node 1000 would join it
    // with node 1001 at the other end of the next row.
    if (i % width == 0) {
      flush();
      continue;
    }
    const double first = i;
    addElement(24, 1, {first, first + 1, first + width + 1, first + width});
    if (i % 10 == 0) addElement(15, 2, {first, first + 1});
  }
  for (int i = 100; i <= nodes; i += 100)
    add(text, "BNLOAD", {1, 1, 0, 0, 1.0 * i, 6, 0, 0, -1000, 0, 0, 0});
  file << text << "IEND                0.00            0.00            0.00            0.00\n";
  // A stream stays failed after an error, so this one check covers the earlier writes as well.
  require(bool(file.flush()), "writing the model");
}

double run(const std::string& program, const std::string& commands) {
  double best = 1e9;  // other programs disturb each run differently
  for (int i = 0; i < 3; ++i) {
    // The unnamed stream is closed at the end of this statement, so the program finds complete
    // commands.
    std::ofstream("run.jnl") << commands << "EXIT\n";
    const auto start = std::chrono::steady_clock::now();
    require(std::system(("'" + program + "' /RUN-MODE=BATCH run.jnl").c_str()) == 0, "the program");
    best = std::min(
        best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
  return best;
}

}  // namespace

int main(int argc, char** argv) {
  require(argc > 1, "ansys_speed PROGRAM [nodes] [folder]: finding the program's name");
  // The path is made absolute before the current folder changes, or a relative one would no longer
  // lead to the program.
  const std::string program = std::filesystem::absolute(argv[1]);
  const int nodes = argc > 2 ? std::atoi(argv[2]) : 1000000;
  const std::filesystem::path folder =
      (argc > 3 ? std::filesystem::path(argv[3]) : std::filesystem::temp_directory_path()) /
      "quandel_ansys_speed";
  std::filesystem::create_directories(folder);
  std::filesystem::current_path(folder);
  writeDeck("MODEL.KIF", nodes);

  const std::string readCards = "READ KIF ' ' MODEL ALL\n";
  const double cardsIn = run(program, readCards);
  // This run has to read the cards too, so the reading time is taken off: 8 s after a reading of 5
  // s leaves 3 s for writing.
  const double cardsOut = run(program, readCards + "WRITE KIF ' ' CARDS ALL\n") - cardsIn;
  const double ansysOut = run(program, readCards + "WRITE ANSYS ' ' DECK 1 1\n") - cardsIn;
  // The deck comes from the run before, so the order of these two must stay.
  const double ansysIn = run(program, "READ ANSYS ' ' DECK 0 1\n");
  std::printf("%d nodes\n%10s %8s %8s\n", nodes, "", "READ s", "WRITE s");
  std::printf("%10s %8.2f %8.2f\n%10s %8.2f %8.2f\n", "cards", cardsIn, cardsOut, "ANSYS", ansysIn,
              ansysOut);
  std::filesystem::current_path("/");
  std::filesystem::remove_all(folder);
}
