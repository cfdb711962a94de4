// Neutral files of PATRAN and INTERGRAPH against cards of the same model: neutral_speed PROGRAM
// [nodes] [folder]
#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>

#include "data_base_start.h"
#include "large_model.h"

namespace {

// Wall clock time. The journal is closed before the program starts, and a status other than 0 ends
// the benchmark.
double run(const std::string& program, const std::string& commands) {
  std::ofstream("run.jnl") << commands << "EXIT\n";
  const auto start = std::chrono::steady_clock::now();
  require(std::system(("'" + program + "' /RUN-MODE=BATCH run.jnl").c_str()) == 0, "the program");
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Commands for the same model in one format. A text can have several lines, each ending in a
// newline, because run puts EXIT straight behind it.
struct Form {
  const char *name, *write, *read;
};
// The order matters: main takes the first entry as the yardstick for the others, and runSections
// takes the READ of the third by its index.
constexpr Form forms[] = {
    {"cards", "WRITE KIF ' ' OUT ALL\n", "READ KIF ' ' OUT ALL\n"},
    {"PATRAN", "WRITE PATRAN ' ' OUT\n1 10000\n",
     "READ PATRAN ' ' OUT\n1 DIRECT SPECIFIED\n1 NORMAL MID-SURFACE\nEND\n"},
    {"INTERGRAPH", "WRITE INTERGRAPH ' ' OUT\n' ' LIB WRITE METRES 0.01 0.01\n1 0\n",
     "READ INTERGRAPH ' ' OUT\n' ' LIB READ METRES 0.01 0.01\n1 DIRECT SPECIFIED\n"
     "1 NORMAL MID-SURFACE\nEND\n"}};

// A beam for each section, all between the same two nodes.
void writeSections(const char* path, int count) {
  std::string text;
  addCard(text, "IDENT", {1, 1, 3, 0});
  addCard(text, "MISOSEL", {1, 2.1e11F, 0.3F, 7850});
  addCard(text, "GUNIVEC", {1, 0, 0, 1});
  for (int i = 1; i <= 2; ++i) addCard(text, "GNODE", {float(i), float(i), 6, 123456});
  for (int i = 1; i <= 2; ++i) addCard(text, "GCOORD", {float(i), float(i), 0, 0});
  // Section, element and reference share one number. The third value of GPIPE grows by 0.001 each
  // time, from 0.101 for the first to 8.1 for number 8000, so no two sections are alike.
  for (int i = 1; i <= count; ++i) {
    const auto number = static_cast<float>(i);
    addCard(text, "GPIPE", {number, 0, 0.1F + 0.001F * number, 0.01F});
    addCard(text, "", {1, 1, 0, 0});
    addCard(text, "GELMNT1", {number, number, 15, 0});
    addCard(text, "", {1, 2, 0, 0});
    addCard(text, "GELREF1", {number, 1, 0, 0});
    addCard(text, "", {0, 0, 0, 0});
    addCard(text, "", {number, 0, 0, 1});
  }
  std::ofstream(path)
      << text << "IEND                0.00            0.00            0.00            0.00\n";
}

// Seconds for a WRITE that finds its sections in a library, and for the READ of its file.
double runSections(const std::string& program, int count) {
  // Two runs on one input. The first opens LIB with WRITE and its time is dropped; the second
  // opens LIB with READ and is the one that counts. Its time includes reading the cards again.
  writeSections("SECTIONS.FEM", count);
  // The text stops after the first line of WRITE INTERGRAPH; each run adds the lines that belong
  // to it.
  const std::string model = "READ FEM ' ' SECTIONS ALL\nWRITE INTERGRAPH ' ' OUT\n";
  (void)run(program, model + "' ' LIB WRITE METRES 0.01 0.01\n1 0\n");
  return run(program, model + "' ' LIB READ METRES 0.001 0.001\n1 0\n" + forms[2].read);
}

}  // namespace

int main(int argc, char** argv) {
  require(argc > 1, "neutral_speed PROGRAM [nodes] [folder]: finding the program's name");
  const std::string program = std::filesystem::absolute(argv[1]);
  const int count = argc > 2 ? std::atoi(argv[2]) : 1000000;
  const std::filesystem::path folder =
      (argc > 3 ? std::filesystem::path(argv[3]) : std::filesystem::temp_directory_path()) /
      "quandel_neutral_speed";
  std::filesystem::create_directories(folder);
  std::filesystem::current_path(folder);
  // The model with material, thickness and loads goes into W.KIN once. The WRITE runs open that
  // file with READ, so each format starts from the same data.
  writeModel("MODEL.KIF", count, ModelData::All);
  (void)run(program, "OPEN KIN ' ' W NEW\nREAD KIF ' ' MODEL ALL\n");

  std::printf("%d nodes and elements\n", count);
  // Zero means not measured yet. In this function the name hides the function writeCards of
  // large_model.h.
  double writeCards = 0, readCards = 0;
  for (const Form& form : forms) {
    double write = 1e9, read = 1e9;
    for (int i = 0; i < 3; ++i) {  // the best of each: other programs disturb them differently
      // WRITE comes first because the READ below takes the file OUT that it leaves.
      write = std::min(write, run(program, std::string("OPEN KIN ' ' W OLD READ\n") + form.write));
      // The next run opens this name as NEW.
      std::filesystem::remove("NEW.KIN");
      read = std::min(read, run(program, std::string("OPEN KIN ' ' NEW NEW\n") + form.read));
    }
    // Set by the first form only, so the cards show 1.00 times and the others their multiple of
    // it.
    if (writeCards == 0) writeCards = write, readCards = read;
    std::printf("%-10s  WRITE %6.2f s, %5.2f times;  READ %6.2f s, %5.2f times\n", form.name, write,
                write / writeCards, read, read / readCards);
  }
  // Both calls use the same file names, so they have to run one after the other, as the
  // declaration does from left to right. Four times the sections should give a ratio near 4 if the
  // time grows in proportion.
  const double few = runSections(program, 8000), many = runSections(program, 32000);
  std::printf("sections of a library: 8000 %6.2f s, 32000 %6.2f s, %5.2f times\n", few, many,
              many / few);
  std::filesystem::current_path("/");
  std::filesystem::remove_all(folder);
}
