// READ and WRITE of a large model through the program's commands, against the bare copy of the same
// file: command_speed PROGRAM [nodes] [folder]
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>

#include "data_base_start.h"
#include "database/results/result_files.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "kiftool/results_file_copy.h"
#include "large_model.h"
#include "platform/record_files.h"

using namespace quandel;

namespace {

template <class Work>
double seconds(Work work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// From the start to the end of a process of its own, as a run of the program is one: half of the
// time goes into memory that is touched for the first time.
template <class Copy>
void copyAlone(std::string status, Copy copy) {
  // The parent waits and returns, while the child goes on below. If fork fails, waitpid finds no
  // child and the result keeps its 1, so the failure is reported.
  const pid_t child = fork();
  if (child != 0) {
    int result = 1;
    waitpid(child, &result, 0);
    return require(result == 0, "the bare copy");
  }
  // The child sets up the data base itself, so the parent holds none of its state and each copy
  // begins afresh.
  startDataBase();
  OPEN73(1, "", "copy.KIN", "", status);
  require(status != "ERROR", "opening the data base");
  copy();
  int input = 1, output = 1;
  require(SRES73(input, "DARVIK", output, "DARVIK", 0) == 0 && CLOS73(0) == 0,
          "closing the data base");
  // The child must end here. By returning it would carry on with the measuring loop of the parent.
  std::exit(0);
}

void copyIn() {
  require(openUnit(24, "MODEL.KIF", OpenMode::ReadOnly, RecordForm::Formatted) == 0, "opening");
  int input = 24, output = 1;
  require(SRES73(input, "FORMATTED", output, "DARVIK", 0) == 0, "selecting");
  // Reading has succeeded when MRES73 reports the end of the results. The same call in copyOut has
  // to return 0 instead.
  require(MRES73(10) == endOfResults && PSEL73(1) == 0 && closeUnit(24) == 0, "reading");
}

void copyOut() {
  int input = 1, output = 1, first = 0;
  // The conditions are evaluated from left to right and stop at the first failure, so the order of
  // the calls is fixed.
  require(SRES73(input, "DARVIK", output, "DARVIK", 0) == 0 && CSEL73(first) == 0, "selecting");
  require(openUnit(25, "copy.KIF", OpenMode::New, RecordForm::Formatted) == 0, "creating");
  // The first selection had the data base on both sides. The output now changes to the new card
  // file, which had to be opened before it is selected.
  output = 25;
  require(SRES73(input, "DARVIK", output, "FORMATTED", 0) == 0, "selecting");
  require(MRES73(10) == 0 && closeUnit(25) == 0, "writing");
}

void run(const std::string& program, const std::string& commands) {
  // The stream is closed at the end of the statement, before the program reads the file.
  std::ofstream("run.jnl") << commands << "EXIT\n";
  require(std::system(("'" + program + "' /RUN-MODE=BATCH run.jnl").c_str()) == 0, "the program");
}

}  // namespace

int main(int argc, char** argv) {
  require(argc > 1, "command_speed PROGRAM [nodes] [folder]: finding the program's name");
  // Made absolute before the current folder changes, so that a relative name still leads to the
  // program.
  const std::string program = std::filesystem::absolute(argv[1]);
  const int count = argc > 2 ? std::atoi(argv[2]) : 1000000;
  const std::filesystem::path folder =
      (argc > 3 ? std::filesystem::path(argv[3]) : std::filesystem::temp_directory_path()) /
      "quandel_command_speed";
  std::filesystem::create_directories(folder);
  std::filesystem::current_path(folder);
  writeModel("MODEL.KIF", count);

  double in = 1e9, out = 1e9, read = 1e9, write = 1e9;
  for (int i = 0; i < 3; ++i) {  // the best of each: other programs disturb them differently
    // Each round creates these files anew. In the first round they do not exist yet, which remove
    // accepts without an error.
    for (const char* name : {"copy.KIN", "copy.KIF", "W.KIN", "OUT.KIF"})
      std::filesystem::remove(name);
    in = std::min(in, seconds([] { copyAlone("NEW", copyIn); }));
    // This copy reads the copy.KIN that copyIn has just made, and WRITE below likewise opens the W
    // of READ. The four steps must keep their order within a round.
    out = std::min(out, seconds([] { copyAlone("READ", copyOut); }));
    read = std::min(read,
                    seconds([&] { run(program, "OPEN KIN ' ' W NEW\nREAD KIF ' ' MODEL ALL\n"); }));
    write = std::min(
        write, seconds([&] { run(program, "OPEN KIN ' ' W OLD READ\nWRITE KIF ' ' OUT ALL\n"); }));
  }
  std::printf("%d nodes and elements\n", count);
  // The last number is the quotient: 6 s against 4 s for the bare copy shows as 1.50 times.
  std::printf("READ   %6.2f s, bare copy %6.2f s: %5.2f times\n", read, in, read / in);
  std::printf("WRITE  %6.2f s, bare copy %6.2f s: %5.2f times\n", write, out, write / out);
  // The process leaves the folder before deleting it.
  std::filesystem::current_path("/");
  std::filesystem::remove_all(folder);
}
