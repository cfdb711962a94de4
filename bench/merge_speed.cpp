// What a MERGE into a large data base pays for being saved as a whole: merge_speed PROGRAM [nodes]
// [folder]. Run it with the programs of two versions to compare them.
#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>

#include "data_base_start.h"
#include "large_model.h"

namespace {

// Displacements of all nodes in one result case.
void writeResults(const std::string& path, int count) {
  // Cards for cases that writeModel does not write: its files have nodes and elements but no
  // displacements.
  std::ofstream file(path, std::ios::binary);
  std::string text;
  addCard(text, "IDENT", {1, 1, 3, 0});
  addCard(text, "RDNODRES", {4, 1, 1, 3});
  addCard(text, "RDRESREF", {7, 1, 1, 1});
  addCard(text, "", {1, 0, 0, 0});
  for (int i = 1; i <= count; ++i) {
    // A float, so that the divisions below keep their fractions: node 1 gives 0.333, 0.2 and
    // 0.143.
    const auto node = static_cast<float>(i);
    addCard(text, "RVNODDIS", {7, 1, node, 1});
    addCard(text, "", {node / 3, node / 5, node / 7, 0});
  }
  file << text << "IEND                0.00            0.00            0.00            0.00\n";
  require(bool(file.flush()), "writing the results");
}

// Wall clock time from the start of the program to its end, so waiting for the disk counts as
// well.
double run(const std::string& program, const std::string& commands) {
  // The temporary stream closes at the end of this statement, so the journal is complete before
  // the program starts. EXIT is added here, and callers leave it out.
  std::ofstream("run.jnl") << commands << "EXIT\n";
  const auto start = std::chrono::steady_clock::now();
  require(std::system(("'" + program + "' /RUN-MODE=BATCH run.jnl").c_str()) == 0, "the program");
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

}  // namespace

int main(int argc, char** argv) {
  require(argc > 1, "merge_speed PROGRAM [nodes] [folder]: finding the program's name");
  // Made absolute while the folder of the caller is still the current one.
  const std::string program = std::filesystem::absolute(argv[1]);
  const int count = argc > 2 ? std::atoi(argv[2]) : 1000000;
  const std::filesystem::path folder =
      (argc > 3 ? std::filesystem::path(argv[3]) : std::filesystem::temp_directory_path()) /
      "quandel_merge_speed";
  std::filesystem::create_directories(folder);
  std::filesystem::current_path(folder);
  writeModel("MODEL.KIF", count);
  writeResults("SMALL.KIF", 10);
  writeResults("LARGE.KIF", count);

  double read = 1e9, open = 1e9, small = 1e9, large = 1e9;
  for (int i = 0; i < 3; ++i) {  // the best of each: other programs disturb them differently
    // The first command opens W as NEW, so the file of the round before has to go.
    std::filesystem::remove("W.KIN");
    const std::string old = "OPEN KIN ' ' W OLD WRITE\n";
    // The order counts: this run creates W.KIN, the next only opens it, and the two merges add to
    // it. The large merge therefore finds the results of the small one in the file.
    read = std::min(read, run(program, "OPEN KIN ' ' W NEW\nREAD KIF ' ' MODEL ALL\n"));
    // What starting, opening and closing cost by themselves, to be taken off the times of the
    // merges.
    open = std::min(open, run(program, old));
    small = std::min(small, run(program, old + "MERGE KIF ' ' SMALL ALL\n"));
    large = std::min(large, run(program, old + "MERGE KIF ' ' LARGE ALL\n"));
  }
  // The size after the last large merge, in units of 1000000 bytes.
  std::printf("%d nodes and elements, %.0f MB\n", count,
              static_cast<double>(std::filesystem::file_size("W.KIN")) * 1e-6);
  std::printf("READ into a new file          %7.3f s\n", read);
  std::printf("OPEN and EXIT                 %7.3f s\n", open);
  std::printf("MERGE of the results of 10 nodes %4.3f s\n", small);
  std::printf("MERGE of the results of all      %4.3f s\n", large);
  std::filesystem::current_path("/");
  std::filesystem::remove_all(folder);
}
