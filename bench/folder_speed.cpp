// New files in a folder that has many already: folder_speed PROGRAM [folder]. Four times the files
// may take four times the time.
#include <filesystem>

#include "data_base_start.h"
#include "large_model.h"
#include "program_time.h"

namespace {

// A beam with loads in so many cases: ANSYS gets a load step file for each.
void writeLoads(const std::string& path, int cases) {
  // The cards gather in one string, so the file is written in one go. What comes before the loop
  // is the same for both sizes.
  std::string text;
  addCard(text, "IDENT", {1, 1, 3, 0});
  for (float node : {1, 2}) addCard(text, "GNODE", {node, node, 6, 123456});
  for (float node : {1, 2}) addCard(text, "GCOORD", {node, node, 0, 0});
  addCard(text, "MISOSEL", {1, 2.1E11F, 0.3F, 7850});
  addCard(text, "GPIPE", {1, 0, 0.5F, 0.02F});
  addCard(text, "", {1, 1, 0, 0});
  addCard(text, "GELMNT1", {1, 1, 15, 0});
  addCard(text, "", {1, 2, 0, 0});
  addCard(text, "GELREF1", {1, 1, 0, 0});
  addCard(text, "", {0, 0, 0, 0});
  addCard(text, "", {1, 0, 0, 0});
  // Three cards for each case, so the input grows in step with the number of cases.
  for (int one = 1; one <= cases; ++one) {
    addCard(text, "BNLOAD", {static_cast<float>(one), 1, 0, 0});
    addCard(text, "", {2, 6, 1, 2});
    addCard(text, "", {3, 0, 0, 0});
  }
  std::ofstream file(path, std::ios::binary);
  file << text << "IEND                0.00            0.00            0.00            0.00\n";
  // The stream buffers, so a full disk may show only at the flush. Hence the flush comes before
  // the test.
  require(bool(file.flush()), "writing a file");
}

}  // namespace

int main(int argc, char** argv) {
  require(argc > 1, "folder_speed PROGRAM [folder]: finding the program's name");
  // Made absolute before current_path changes the folder, or a relative name would no longer lead
  // to the program.
  const std::string program = std::filesystem::absolute(argv[1]);
  const std::filesystem::path folder =
      (argc > 2 ? std::filesystem::path(argv[2]) : std::filesystem::temp_directory_path()) /
      "quandel_folder_speed";
  std::filesystem::create_directories(folder);
  std::filesystem::current_path(folder);
  // Each temporary stream creates an empty file and closes it at once, so few descriptors are open
  // at a time.
  for (int i = 0; i < 20000; ++i) std::ofstream("other" + std::to_string(i));

  constexpr int fewer = 240;
  double seconds[2];
  for (int i = 0; i < 2; ++i) {
    // The product binds before the shift: 240 << 0 is 240 and 240 << 2 is 960, the factor of four
    // that the printed line repeats.
    writeLoads("MODEL.KIF", fewer << 2 * i);
    const std::string name = i == 0 ? "FEW" : "MANY";
    seconds[i] = run(program, "READ KIF ' ' MODEL ALL\nWRITE ANSYS ' ' " + name +
                                  " 1 0 1 1 1 'Loads' 0 1 ' ' " + name + "\n");
  }
  std::printf("WRITE ANSYS, %d and %d load step files: %.2f and %.2f s, %.1f times\n", fewer,
              4 * fewer, seconds[0], seconds[1], seconds[1] / seconds[0]);
  // The process leaves the folder before it is deleted, so that its working folder still exists
  // afterwards.
  std::filesystem::current_path("/");
  std::filesystem::remove_all(folder);
}
