// How large a data base becomes when commands replace what it holds, again and again:
// data_base_size PROGRAM [times] [command] [folder]. Each command runs so often in one run of the
// program and in a run each, with one superelement and ten, without and with an extension file.
// Shown is the size against a new data base with the same contents: 2.5 is the most it may be.
#include <algorithm>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <string_view>

#include "data_base_start.h"
#include "large_model.h"

namespace {

constexpr int cases = 4;
// Shared among the superelements that have elements. With ten of them nine do, and each gets 1500
// / 9 = 166.
constexpr int elementsOfAll = 1500;

// Cards hold floats, and the numbers used here are small enough to be exact.
float real(int i) { return static_cast<float>(i); }

// Shells along a strip. The two variants have the same model; the second one has stresses in two
// thirds of the elements.
std::string model(int type, int elements, bool isSecond) {
  // The text is built in the order of a results file: the model first, then the description of the
  // results, then the results of each case.
  std::string text;
  addCard(text, "IDENT", {1, real(type), 3, 0});
  for (int i = 1; i <= elements + 3; ++i) addCard(text, "GNODE", {real(i), real(i), 6, 123456});
  for (int i = 1; i <= elements + 3; ++i)
    addCard(text, "GCOORD", {real(i), real(i / 2), real(i % 2), 0});
  for (int i = 1; i <= elements; ++i) {
    addCard(text, "GELMNT1", {real(i), real(i), 24, 0});
    // The nodes zigzag along the strip, so i + 3 comes before i + 2 to go round the plate. Element
    // 1 runs from (0, 1) over (1, 0) and (2, 0) to (1, 1); in counting order its sides would
    // cross.
    addCard(text, "", {real(i), real(i + 1), real(i + 3), real(i + 2)});
  }
  // The first number is the length of the record without the padding: 9 values lie on three cards,
  // and the last three places are zero.
  addCard(text, "RDNODRES", {9, 1, 6, 1});
  addCard(text, "", {2, 3, 4, 5});
  addCard(text, "", {6, 0, 0, 0});
  addCard(text, "RDSTRESS", {9, 1, 6, 1});
  addCard(text, "", {2, 3, 4, 5});
  addCard(text, "", {6, 0, 0, 0});
  for (int i = 1; i <= elements; ++i) {
    addCard(text, "RDPOINTS", {13, 1, real(i), 0});
    addCard(text, "", {24, 1, 10101, 0});
    addCard(text, "", {0, 1, 7, real(i)});
    addCard(text, "", {2, 0, 0, 0});
  }
  for (int one = 1; one <= cases; ++one) {
    addCard(text, "RDRESREF", {10, real(one), 1, real(one)});
    addCard(text, "", {1, 0, 0, 0});
    addCard(text, "", {0, 0, 0, 0});
  }
  for (int one = 1; one <= cases; ++one) {
    for (int i = 1; i <= elements + 3; ++i) {
      addCard(text, "RVNODDIS", {10, real(one), real(i), 1});
      addCard(text, "", {real(i), real(one), 1, 2});
      addCard(text, "", {3, 4, 0, 0});
    }
  }
  for (int one = 1; one <= cases; ++one) {
    for (int i = 1; i <= elements; ++i) {
      // The gaps move with the case: case 1 lacks the elements 2, 5, 8 and so on, case 2 lacks 1,
      // 4, 7. Replacing one variant by the other thus changes which records exist, not just their
      // values.
      if (isSecond && (i + one) % 3 == 0) continue;
      addCard(text, "RVSTRESS", {11, real(one), real(i), 1});
      addCard(text, "", {1, real(i), real(one), 1});
      addCard(text, "", {2, 3, 4, 0});
    }
  }
  return text;
}

// The files of both variants, A and B, and M with few results, to be merged.
void writeModels(int superelements) {
  for (const bool isSecond : {false, true}) {
    const std::string prefix = isSecond ? "B" : "A";
    if (superelements == 1) {
      // A single superelement needs no hierarchy, so its model is the whole file.
      writeCards(prefix + "R1.KIF", model(1, elementsOfAll, isSecond));
      continue;
    }
    const int below = superelements - 1;
    std::string top;
    addCard(top, "IDENT", {2, 10, 3, 0});
    // The record has eight fixed values and one key for each superelement below, 17 values when
    // there are nine.
    addCard(top, "HIERARCH", {real(8 + below), 1, 10, 1});
    addCard(top, "", {2, 0, 0, real(below)});
    // Places past the last key are filled with zero. Nine keys, 2 to 10, take three cards, and the
    // last one holds 10, 0, 0, 0.
    const auto key = [&](int i) { return i < below ? real(2 + i) : 0; };
    for (int i = 0; i < below; i += 4)
      addCard(top, "", {key(i), key(i + 1), key(i + 2), key(i + 3)});
    for (int i = 0; i < below; ++i) {
      addCard(top, "HIERARCH", {8, real(2 + i), 5, real(1 + i)});
      addCard(top, "", {1, 0, 1, 0});
      // The number in the file name is the key from the hierarchy, so the files run from R5H2 to
      // R5H10 after the prefix.
      writeCards(prefix + "R5H" + std::to_string(2 + i) + ".KIF",
                 model(5, elementsOfAll / below, isSecond));
    }
    writeCards(prefix + "R10.KIF", top);
  }
  // One case with twenty nodal results and no model, so that merging touches a small part of what
  // the data base holds.
  const auto results = [](int level, int type) {
    std::string text;
    addCard(text, "IDENT", {real(level), real(type), 3, 0});
    addCard(text, "RDRESREF", {7, 1, 1, 1});
    addCard(text, "", {1, 0, 0, 0});
    for (int i = 1; i <= 20; ++i) {
      addCard(text, "RVNODDIS", {10, 1, real(i), 1});
      addCard(text, "", {real(i), 0, 1, 2});
      addCard(text, "", {3, 4, 0, 0});
    }
    return text;
  };
  if (superelements == 1) return writeCards("MR1.KIF", results(1, 1));
  // The names follow the pattern of the variants A and B, so that the same name in the command
  // reaches the files of M through its prefix.
  for (int i = 2; i <= superelements; ++i)
    writeCards("MR5H" + std::to_string(i) + ".KIF", results(1, 5));
  std::string top;
  addCard(top, "IDENT", {2, 10, 3, 0});
  writeCards("MR10.KIF", top);
}

void run(const std::string& program, const std::string& commands) {
  std::ofstream("run.jnl") << commands << "EXIT\n";
  // With /dev/null as input, a program that asks a question meets the end of the file instead of
  // waiting. Its output is kept aside and shown if it fails.
  const std::string command = "'" + program + "' /RUN-MODE=BATCH run.jnl </dev/null >output 2>&1";
  if (std::system(command.c_str()) == 0) return;
  (void)std::system("cat output");
  require(false, "the program");
}

std::uintmax_t sizeOf(const std::string& dataBase) {
  std::uintmax_t bytes = 0;
  for (const char* suffix : {".KIN", ".KIN2"}) {
    std::error_code none;
    // Called with an error code, file_size does not throw when a file is missing. A data base
    // without an extension file then simply adds nothing for it.
    const std::uintmax_t size = std::filesystem::file_size(dataBase + suffix, none);
    if (!none) bytes += size;
  }
  return bytes;
}

struct Command {
  std::string_view name;
  // Returns the commands of one step, each ending in a line break so that steps can be strung
  // together.
  std::function<std::string(int, const std::string&)> step;  // of its number and the file's name
};

// The steps count from 1, so the first one brings B into a data base filled from A, and each later
// step again replaces one variant by the other.
std::string variant(int i) { return i % 2 == 0 ? "A" : "B"; }

const Command commands[] = {
    {"COPY",
     [](int i, const std::string&) {
       // SA and SB are data bases that main has made from the card files before the first command
       // runs.
       return "SET COPY SOURCE ' ' S" + variant(i) +
              " END\nSET COPY RESULTCASES ALL 1 END END\n"
              "SET COPY PROTECTION ALL UNPROTECTED END\nCOPY ALL RESULTS\n";
     }},
    {"READ",
     [](int i, const std::string& name) {
       return "READ KIF " + variant(i) + " " + name + " ALL\n";
     }},
    {"MERGE", [](int, const std::string& name) { return "MERGE KIF M " + name + " ALL\n"; }},
    {"CHANGE",
     [](int i, const std::string&) {
       // Two lists alternate, so that a step does not repeat the request of the one before.
       const std::string numbers = i % 2 == 1 ? "1 1 0 7 2 0" : "7 2 0 1 1 0";
       return "CHANGE RESULTCASE-NUMBER ALL " + numbers +
              " END\nCHANGE RESULTCASE-NAME ALL 2 1 0 " + std::string(1 + i * 7 % 60, 'N') +
              " ' ' END\n";
     }},
    {"TRANSFORM",
     [](int, const std::string&) {
       return std::string("TRANSFORM CYLINDRICAL 0 0 0 Z-AXIS END\n");
     }},
    {"CREATE",
     [](int i, const std::string&) {
       // The number is new in each step, 101, 102 and so on.
       return "CREATE RESULT-COMBINATION " + std::to_string(100 + i) +
              " 1 REAL 2 1 0 1 0 3 1 0 1 0 END END\n";
     }},
};

}  // namespace

int main(int argc, char** argv) {
  require(argc > 1,
          "data_base_size PROGRAM [times] [command] [folder]: finding the program's name");
  const std::string program = std::filesystem::absolute(argv[1]);
  const int times = argc > 2 ? std::atoi(argv[2]) : 600;
  const std::string_view wanted = argc > 3 ? argv[3] : "ALL";
  // The command is part of the folder's name, so measurements of different commands do not share
  // their files.
  const std::filesystem::path folder =
      (argc > 4 ? std::filesystem::path(argv[4]) : std::filesystem::temp_directory_path()) /
      ("quandel_data_base_size_" + std::string(wanted));
  std::filesystem::create_directories(folder);
  std::filesystem::current_path(folder);

  std::printf("%-10s %14s %9s %8s %8s %6s\n", "", "superelements", "extension", "MB", "new",
              "ratio");
  for (const int superelements : {1, 10}) {
    const std::string name = superelements == 1 ? "R1" : "R10";
    writeModels(superelements);
    for (const std::string source : {"A", "B"}) {
      // Both sources are made in each round, because they must have the same number of
      // superelements as the data base that receives them.
      run(program, "OPEN KIN ' ' S" + source + " NEW\nREAD KIF " + source + " " + name + " ALL\n");
    }
    for (const Command& command : commands) {
      if (wanted != "ALL" && wanted != command.name) continue;
      for (const bool isExtended : {false, true}) {
        for (const bool isRunEach : {false, true}) {
          // Each measurement starts without the data base of the one before, including its
          // extension file, which would otherwise be added to the size.
          for (const char* old : {"W.KIN", "W.KIN2"}) std::filesystem::remove(old);
          const std::string extension = isExtended ? "SET EXTENSION ' ' W 300000 END\n" : "";
          run(program, "OPEN KIN ' ' W NEW\n" + extension + "READ KIF A " + name + " ALL\n");
          std::string all;
          for (int i = 1; i <= times; ++i) {
            all += command.step(i, name);
            // In one run the steps pile up until the last: with three steps there is one run of
            // three. In a run each, the text is passed on and cleared after every step.
            if (!isRunEach && i < times) continue;
            run(program, "OPEN KIN ' ' W OLD WRITE\n" + all);
            all.clear();
          }
          // The final contents go out as cards and into a new data base F. Its size is what the
          // same contents need without the traces of earlier steps.
          run(program, "OPEN KIN ' ' W OLD READ\nWRITE KIF F " + name +
                           " ALL\nOPEN KIN ' ' F NEW\nREAD KIF F " + name + " ALL\n");
          const double size = static_cast<double>(sizeOf("W")) * 1e-6;
          const double fresh = static_cast<double>(sizeOf("F")) * 1e-6;
          // The ratio is the result to watch: 5 MB against 2 MB when new gives 2.50, just at the
          // limit.
          std::printf("%-10s %14d %9s %8.2f %8.2f %6.2f  %s\n", std::string(command.name).c_str(),
                      superelements, isExtended ? "yes" : "no", size, fresh, size / fresh,
                      isRunEach ? "a run each" : "one run");
          // A row can take hundreds of runs, so it is shown at once even when the output goes to a
          // file.
          std::fflush(stdout);
          // Backups are removed so that they do not pile up over the measurements. They are not
          // part of the size.
          for (const char* backup : {"W.KIN.bak", "W.KIN2.bak", "F.KIN.bak"})
            std::filesystem::remove(backup);
        }
      }
    }
  }
  std::filesystem::current_path("/");
  std::filesystem::remove_all(folder);
}
