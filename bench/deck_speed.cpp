// A large SACS deck becomes a model: deck_speed PROGRAM [members] [load cases] [folder]. Tells the
// time, the memory at its highest, and the sizes of the deck and the model.
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

namespace {

void require(bool isDone, const char* what) {
  if (isDone) return;
  std::fprintf(stderr, "%s failed\n", what);
  std::exit(1);
}

template <class... Values>
std::string line(const char* format, Values... values) {
  // snprintf cuts a line that is too long for the buffer instead of writing past its end. The line
  // break is added afterwards and needs no room in it.
  char text[120];
  std::snprintf(text, sizeof text, format, values...);
  return std::string(text) + "\n";
}

// Joint names have four columns: digits and capitals.
std::string joint(int number) {
  constexpr char digits[] = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
  std::string name = "    ";
  // The digits are filled in from the right in base 36, with zeros in front: joint 37 is 0011.
  // Four columns are enough for 1679616 joints.
  for (int place = 3; place >= 0; --place, number /= 36) name[place] = digits[number % 36];
  return name;
}

// A grid of joints in the sea whose neighbours are joined, until there are enough members.
void writeDeck(const std::string& path, int members, int loadCases) {
  const int joints = members / 2 + 1, width = 100;
  std::ofstream file(path, std::ios::binary);
  file << "LDOPT              1.025    7.85  -50.00   50.00    MN\nGRUP\n";
  // Numbers up to 199 take two hexadecimal digits, 00 to C7, so the group names keep their width
  // and the columns after them stay in place.
  constexpr int groups = 200;
  for (int i = 0; i < groups; ++i) {
    file << line("GRUP G%02X         %6.2f%6.3f 20.50 8.0035.50 1                      F 7.850", i,
                 40.0 + i, 2.0);
  }
  const auto group = [](int i) { return i % groups; };
  file << "MEMBER\n";
  int count = 0;
  for (int i = 0; i < joints && count < members; ++i) {
    for (const int next : {i + 1, i + width}) {
      // A joint is joined with the next one in its row and with the one above. Joint 99 ends the
      // first row, so it gets no member to joint 100, which lies at the far end of the next row.
      if (next >= joints || (next == i + 1 && next % width == 0)) continue;
      file << "MEMBER " << joint(i) << joint(next) << line(" G%02X", group(count++));
    }
  }
  file << "JOINT\n";
  for (int i = 0; i < joints; ++i) {
    file << "JOINT " << joint(i)
         << line(" %7.2f%7.2f%7.2f                      %s", 5.0 * (i % width), 0.0,
                 -50.0 + i / width, i < width ? "FIXED" : "");
  }
  file << "LOAD\n";
  constexpr int loads = 100;  // of a load case
  for (int i = 0; i < loadCases; ++i) {
    file << line("LOADCN%4d", i + 1);
    for (int k = 0; k < loads; ++k) {
      // The multipliers spread the loads over the grid, and the last hundred joints are left out.
      // The remainder needs more than 100 joints, so the deck must be asked for at least 200
      // members.
      const int at = (i * 37 + k * 101) % (joints - width);
      // Even loads act on a joint, odd ones on the member to the next joint. At the end of a row
      // there is no such member, so an odd load falls on the joint there as well.
      if (k % 2 == 0 || (at + 1) % width == 0) {
        file << "LOAD   " << joint(at)
             << "        1.00   0.00 -10.00   0.00    0.00   0.00 GLOB JOIN\n";
      } else {
        file << "LOAD Z " << joint(at) << joint(at + 1)
             << "    0.00  -2.00   0.00  -2.00                GLOB UNIF\n";
      }
    }
  }
  file << "LCOMB\n";
  for (int i = 0; i < loadCases / 2; ++i) {
    // Each combination joins two successive load cases, the first one 1 and 2. Their numbers start
    // at 3000, beyond the 2000 load cases of the default.
    file << line("LCOMB %4d %4d 1.000%4d 1.300", i + 3000, 2 * i + 1, 2 * i + 2);
  }
  file << "END\n";
  // Errors of earlier writes remain in the stream, so this check covers the whole deck.
  require(bool(file.flush()), "writing the deck");
}

}  // namespace

int main(int argc, char** argv) {
  require(argc > 1, "deck_speed PROGRAM [members] [load cases] [folder]: finding the program");
  // Made absolute before the folder changes, because execl would look for a relative path in the
  // new one.
  const std::string program = std::filesystem::absolute(argv[1]);
  const int members = argc > 2 ? std::atoi(argv[2]) : 24999;
  const int loadCases = argc > 3 ? std::atoi(argv[3]) : 2000;
  const std::filesystem::path folder =
      (argc > 4 ? std::filesystem::path(argv[4]) : std::filesystem::temp_directory_path()) /
      "quandel_deck_speed";
  std::filesystem::create_directories(folder);
  std::filesystem::current_path(folder);
  writeDeck("LARGE.INP", members, loadCases);
  std::ofstream("run.jnl") << "CONVERT SACS-TO-FEM LARGE METER KILONEWTON ' ' 1\nEXIT\n";

  const auto start = std::chrono::steady_clock::now();
  // The program is started without a shell in between, so that the memory told by wait4 is that of
  // the program itself.
  const pid_t process = fork();
  if (process == 0) {
    execl(program.c_str(), program.c_str(), "/RUN-MODE=BATCH", "run.jnl", nullptr);
    // Reached when execl fails. The child must end at once, or it would go on as a second
    // measurement; the status 127 then fails the check of the conversion.
    _exit(127);
  }
  int status = 0;
  rusage used{};
  // A failed fork gives -1, and the first condition then keeps wait4 from being called.
  require(process > 0 && wait4(process, &status, 0, &used) == process, "starting the program");
  const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
  require(WIFEXITED(status) && WEXITSTATUS(status) == 0, "the conversion");
  constexpr double megabyte = 1024 * 1024;
  // Linux tells the highest memory in units of 1024 bytes, so one division gives megabytes, while
  // the file sizes are in bytes.
  std::printf("%d members, %d load cases: %.2f s, %.0f MB of memory; deck %.0f MB, model %.0f MB\n",
              members, loadCases, time.count(), used.ru_maxrss / 1024.0,
              static_cast<double>(std::filesystem::file_size("LARGE.INP")) / megabyte,
              static_cast<double>(std::filesystem::file_size("T1.FEM")) / megabyte);
  std::filesystem::current_path("/");
  std::filesystem::remove_all(folder);
}
