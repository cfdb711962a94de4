// Results by the million, in few large cases, also with their nodes in descending order, and in
// many small ones: result_speed PROGRAM [nodes] [folder]. Run it with the programs of two versions
// to compare them.
#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "program_time.h"

namespace {

// An unformatted Interface File, record by record.
class BinaryFile {
 public:
  // The first record goes out here, so it stands ahead of whatever the caller adds.
  explicit BinaryFile(const std::string& path) : file_(path, std::ios::binary) {
    add("IRECSIZE", {2, 1024, 0, 0});
  }
  // The first four numbers stand with the name, the others behind it.
  void add(const char* name, const std::vector<float>& numbers) {
    // The record has 24 bytes: 8 for the name and 16 for four floats. The array starts as zeros,
    // so missing numbers read as 0. The end mark of snprintf falls on byte 8, where the first
    // number overwrites it.
    std::array<char, 24> first{};
    std::snprintf(first.data(), first.size(), "%-8s", name);
    const std::size_t held = std::min<std::size_t>(numbers.size(), 4);
    std::memcpy(first.data() + 8, numbers.data(), held * sizeof(float));
    write(first.data(), first.size());
    // Ten numbers make two records, one of 24 bytes with the name and four numbers, and one of 24
    // bytes with the other six. Four or fewer make only the first.
    if (numbers.size() > held) write(&numbers[held], (numbers.size() - held) * sizeof(float));
  }
  void write(const void* record, std::size_t size) {
    // The length stands before and behind the data in four bytes each, as Fortran compilers
    // commonly write unformatted sequential records. A record of 24 bytes takes 32 in the file.
    const auto length = static_cast<std::uint32_t>(size);
    const auto append = [this](const void* from, std::size_t bytes) {
      file_.write(static_cast<const char*>(from), static_cast<std::streamsize>(bytes));
    };
    append(&length, sizeof length);
    append(record, size);
    append(&length, sizeof length);
  }
  // Has to be the last call. A failed write leaves its mark on the stream, so this one test covers
  // the records before it too.
  void end() {
    add("IEND", {0, 0, 0, 0});
    require(bool(file_.flush()), "writing a file");
  }

 private:
  std::ofstream file_;
};

// Displacements of all nodes, six values each; programs differ in the order of the nodes.
void writeResults(const std::string& path, int cases, int nodes, bool isDescending) {
  BinaryFile file(path);
  const auto real = [](int i) { return static_cast<float>(i); };
  file.add("IDENT", {1, 1, 3, 0});
  for (int node = 1; node <= nodes; ++node) file.add("GNODE", {real(node), real(node), 6, 123456});
  for (int node = 1; node <= nodes; ++node) file.add("GCOORD", {real(node), real(node), 0, 0});
  file.add("RDNODRES", {10, 1, 1, 6, 1, 2, 3, 4, 5, 6});
  for (int one = 1; one <= cases; ++one) {
    file.add("RDRESREF", {7, real(one), 1, real(one), 1, 0, 0});
    const std::string name = "N" + std::to_string(one) + ".";
    file.add("TDRESREF", {4, real(one), 100 + real(static_cast<int>(name.size())), 0});
    // The name is a record by itself, without blanks, as long as the record before it says.
    file.write(name.data(), name.size());
  }
  // A second pass, so that the descriptions of all cases stand ahead of the first displacement.
  for (int one = 1; one <= cases; ++one) {
    for (int i = 1; i <= nodes; ++i) {
      // With 5 nodes, i from 1 to 5 gives 5, 4, 3, 2, 1. The values depend on the node and not on
      // i, so both orders hold the same results.
      const int node = isDescending ? nodes + 1 - i : i;
      // The case shifts the value: node 3 in case 32 gives 3.5.
      const float x = real(node) + real(one) / 64;
      file.add("RVNODDIS", {10, real(one), real(node), 1, x, x / 3, -x / 5, x / 7, 0, x / 11});
    }
  }
  file.end();
}

}  // namespace

int main(int argc, char** argv) {
  require(argc > 1, "result_speed PROGRAM [nodes] [folder]: finding the program's name");
  const std::string program = std::filesystem::absolute(argv[1]);
  const int nodes = argc > 2 ? std::atoi(argv[2]) : 100000;
  const std::filesystem::path folder =
      (argc > 3 ? std::filesystem::path(argv[3]) : std::filesystem::temp_directory_path()) /
      "quandel_result_speed";
  std::filesystem::create_directories(folder);
  std::filesystem::current_path(folder);

  std::printf("%8s %8s  %-10s %8s\n", "cases", "nodes", "", "seconds");
  // With the default of 100000 nodes, the first two shapes have 20 cases and 2000000 displacement
  // records, and the third has 20000 cases of 5 nodes. Fewer than 5 nodes would leave the third
  // without a case.
  const struct {
    int cases, nodesOfCase;
    bool isDescending;
  } shapes[] = {{20, nodes, false}, {20, nodes, true}, {nodes / 5, 5, false}};
  for (const auto& [cases, nodesOfCase, isDescending] : shapes) {
    writeResults("R.KIU", cases, nodesOfCase, isDescending);
    std::filesystem::remove("S.KIN");
    (void)run(program, "OPEN KIN ' ' S NEW\nREAD KIU ' ' R ALL\n");
    // The cases are numbered from 1, so this is the first free number: 21 after 20 cases.
    const std::string next = std::to_string(cases + 1);
    const std::pair<const char*, std::string> rows[] = {
        {"WRITE KIU", "WRITE KIU ' ' OUT ALL\n"},
        {"MERGE", "MERGE KIU ' ' R ALL\n"},
        {"COPY", "SET COPY SOURCE-FILE ' ' S END\nSET COPY RESULTCASES ALL " + next +
                     " END END\nCOPY ALL RESULTS\n"},
    };
    for (const auto& [what, commands] : rows) {
      double seconds = 1e9;
      for (int i = 0; i < 3; ++i) {  // the best of each: other programs disturb them differently
        // Removed so that each WRITE starts without the file of the one before.
        std::filesystem::remove("OUT.KIU");
        // Each run gets a fresh W.KIN, because MERGE and COPY change it. S.KIN stays as it was
        // read and also serves as the source of COPY. This copying is not in the time, since run
        // counts only the processor time of child processes.
        std::filesystem::copy_file("S.KIN", "W.KIN",
                                   std::filesystem::copy_options::overwrite_existing);
        seconds = std::min(seconds, run(program, "OPEN KIN ' ' W OLD WRITE\n" + commands));
      }
      std::printf("%8d %8d  %-10s %8.2f%s\n", cases, nodesOfCase, what, seconds,
                  isDescending ? "  (descending)" : "");
    }
  }
  // Out of the folder first, then it goes with the files in it.
  std::filesystem::current_path("/");
  std::filesystem::remove_all(folder);
}
