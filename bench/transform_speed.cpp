// TRANSFORM over result cases of a model with many shell elements: the time for each stress record
// must not grow with the model or the number of cases. Stresses that are turned again and again
// must take as long each time, and add as much to the file.
//
//   transform_speed [elements [cases]]     the largest model, 100000 and 100 when not given
#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <numeric>
#include <string>
#include <vector>

#include "database/results/pointer_tables.h"
#include "database/results/result_files.h"
#include "database/results/result_status.h"
#include "database/results/store_record.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "kiftool/toolkit_start.h"
#include "operations/transform/stress_transformation.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"

using namespace quandel;

namespace {

void require(bool isGood, const char* what) {
  if (isGood) return;
  std::printf("%s failed\n", what);
  std::exit(1);
}

void store(std::string_view name, std::vector<float> numbers) {
  numbers[0] = static_cast<float>(numbers.size());
  int length = static_cast<int>(numbers.size());
  require(PRES73_R(name, length, numbers, length) == 0, "storing");
}

// Elements with four stress points in one layer, as they come from an analysis: case by case.
void storeModel(int elements, int cases) {
  for (const std::string_view name : {"RVSTRESS", "RDPOINTS"})
    require(PTAB73(name, std::array{0, 0, 0}, 2) == 0, "a pointer table");
  store("RDSTRESS", {0, 1, 6, 1, 2, 3, 4, 5, 6});
  for (int element = 1; element <= elements; ++element) {
    const auto number = static_cast<float>(element), x = number / 100;
    store("GELMNT1", {0, number, number, 24, 0, 1, 2, 3, 4});
    store("RDPOINTS",
          {0, 1, number, 0, 24, 4, 20201, 0, 0, 1, x, 1, 0, 2, x, 2, 0, 3, x, 1, 1, 4, x, 2, 1});
  }
  std::vector<float> stresses(5 + 4 * 6);
  for (int resultCase = 1; resultCase <= cases; ++resultCase) {
    const auto number = static_cast<float>(resultCase);
    store("RDRESREF", {0, number, 1, number, 1, 0, 0});
    std::iota(stresses.begin() + 5, stresses.end(), number);
    for (int element = 1; element <= elements; ++element) {
      stresses[1] = number;
      stresses[2] = static_cast<float>(element);
      stresses[3] = stresses[4] = 1;
      store("RVSTRESS", stresses);
    }
  }
}

double secondsSince(std::chrono::steady_clock::time_point start) {
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

constexpr std::string_view fileName = "transform_speed.tmp";

void beginModel(int elements, int cases) {
  std::filesystem::remove(fileName);
  std::string status = "NEW";
  OPEN73(1, "", fileName, "", status);
  require(status == "EMPTY", "opening");
  useWorkingFile("TRANSFORM");
  int superelement = 1;
  storeModel(elements, cases);
  require(PSEL73(superelement) == 0 && CSEL73(superelement) == 0, "selecting");
}

void turn(int cases) {
  constexpr std::array<float, 3> onAxis = {0, 0, 0}, along = {1, 0, 0};
  int records = 0, alternatives = 0, superelement = 1;
  require(RECCNT("RDPOINTS", records, alternatives) == 0, "counting");
  require(TRSTRS(cases, alternatives, cylindricalSystem, 0, onAxis, along, onAxis) == 0,
          "TRANSFORM");
  require(PSEL73(superelement) == superelementExists, "saving");
}

void endModel() {
  require(CLOS73(1) == 0, "closing");
  std::filesystem::remove(fileName);
}

}  // namespace

int main(int count, char** words) {
  const int elements = count > 1 ? std::atoi(words[1]) : 100000;
  const int cases = count > 2 ? std::atoi(words[2]) : 100;
  int stars = 3, highest = 2, workArrays = WORKSTATE.workArrays;
  MELDIN(0, stars, highest);
  std::array files = WORKSTATE.unitPool;
  files[0] = -files[0];
  files[2] = 0;
  require(KIFTOL(6, -1, workArrays, WORKSTATE.workArrayPair, files) == 0, "the start");

  std::printf("%10s %6s %10s %10s %12s\n", "elements", "cases", "store s", "turn s", "us a record");
  for (const auto& [part, partOfCases] : {std::pair{8, 1}, {1, 8}, {2, 2}, {1, 1}}) {
    const int someElements = elements / part, someCases = cases / partOfCases;
    auto start = std::chrono::steady_clock::now();
    beginModel(someElements, someCases);
    const double storing = secondsSince(start);
    start = std::chrono::steady_clock::now();
    turn(someCases);
    const double turning = secondsSince(start);
    std::printf("%10d %6d %10.2f %10.2f %12.2f\n", someElements, someCases, storing, turning,
                1e6 * turning / someElements / someCases);
    endModel();
  }

  std::printf("\n%10s %6s %10s %10s\n", "elements", "turned", "turn s", "file MB");
  const int someElements = elements / 5;
  beginModel(someElements, 1);
  for (int times = 1; times <= 20; ++times) {
    const auto start = std::chrono::steady_clock::now();
    turn(1);
    const double turning = secondsSince(start);
    if (times == 1 || times % 10 == 0)
      std::printf("%10d %6d %10.2f %10.1f\n", someElements, times, turning,
                  1e-6 * static_cast<double>(std::filesystem::file_size(fileName)));
  }
  endModel();
}
