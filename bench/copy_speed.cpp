// COPY of result cases into another data base file: the time for each must not grow with their
// number.
#include <array>
#include <chrono>
#include <cstdio>
#include <string>
#include <vector>

#include "database/results/pointer_tables.h"
#include "database/results/result_files.h"
#include "database/results/store_record.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "foundation/shell_services.h"
#include "kiftool/toolkit_start.h"
#include "operations/copy/copy_portions.h"
#include "platform/record_files.h"
#include "workspace/superelement_access.h"

using namespace quandel;

namespace {

constexpr int destination = 1, source = 2, superelement = 1, nodes = 100000;

void store(std::string_view name, std::vector<float> record) {
  int length = static_cast<int>(record.size());
  // The first value of a record is its length. Callers put a 0 there as a placeholder, which
  // becomes 5 for a GNODE record. A record must therefore have at least that one value.
  record[0] = static_cast<float>(length);
  if (PRES73(name, length, record, length) != 0)
    std::printf("%s was not stored\n", std::string(name).c_str());
}

void storeModel() {
  for (int node = 1; node <= nodes; ++node) {
    // Node numbers are stored as floats, which hold whole numbers exactly up to 16777216, far
    // above the 100000 used here.
    const auto number = static_cast<float>(node);
    store("GNODE", {0, number, number, 6, 123456});
    store("GCOORD", {0, number, number, 0, 0});
  }
}

double secondsToCopy(int cases) {
  std::string status = "NEW";
  OPEN73(destination, "", "copy_speed_1.tmp", "", status);
  (void)useFiles(destination, destination);
  // The destination gets the same nodes as the source before the clock starts, so that just the
  // copying of result cases is measured.
  storeModel();
  (void)PSEL73(superelement);

  const auto start = std::chrono::steady_clock::now();
  int stored = 0;
  for (int one = 1; one <= cases; ++one) {
    // The case keeps its number in the destination, and the total is passed along with each call.
    // A failure is reported, but the loop goes on.
    if (COPMOD(
            {resultCasePortion, source, superelement, destination, superelement, one, one, cases},
            stored) != 0) {
      std::printf("case %d was not copied\n", one);
    }
  }
  const auto end = std::chrono::steady_clock::now();
  // Each case has two records for each node and one RDRESREF, 200001 in all. Ten cases must add up
  // to 2000010, so a fast but incomplete copy is noticed.
  if (stored != cases * (2 * nodes + 1)) std::printf("%d records were copied\n", stored);
  return std::chrono::duration<double>(end - start).count();
}

}  // namespace

int main() {
  constexpr int most = 100;
  int stars = 3, highest = 2;
  MELDIN(0, stars, highest);
  // Output lines are discarded, so that they neither mix with the table nor cost time.
  SHELLSERVICES.outputLine = [](int, int, std::string_view) {};
  (void)openUnit(96, "/dev/null", OpenMode::Unknown, RecordForm::Formatted);
  int workArrays = 10;
  // Unit 96 is opened on /dev/null before it is handed over here. Without the start no data base
  // file could be used, so a failure ends the run.
  if (KIFTOL(96, -1, workArrays, std::array{10, 20}, std::array{31, -32}) != 0) return 1;

  std::string status = "NEW";
  OPEN73(source, "", "copy_speed_2.tmp", "", status);
  (void)useFiles(source, source);
  storeModel();
  // The tables get room for the highest number of cases and nodes before the first result is
  // stored.
  for (const std::string_view name : {"RVNODDIS", "RVNODVEL"})
    (void)PTAB73(name, std::array{most, nodes, 0}, 2);
  // The source is filled once with all 100 cases, and the smaller measurements copy the first ones
  // of them.
  for (int one = 1; one <= most; ++one) {
    const auto number = static_cast<float>(one);
    store("RDRESREF", {0, number, 1, number, 0, 0, 0});
    for (int node = 1; node <= nodes; ++node) {
      store("RVNODDIS", {0, number, static_cast<float>(node), 1, 0.5F, 0, 0, 0, 0, 0});
      store("RVNODVEL", {0, number, static_cast<float>(node), 1, 0.5F, 0, 0, 0, 0, 0});
    }
  }
  (void)PSEL73(superelement);

  std::printf("%d nodes, two records each\n%8s %10s %12s\n", nodes, "cases", "seconds",
              "ms a case");
  // The last column is the one to compare: 10 cases in 2 s are 200 ms a case, and that figure
  // should stay level from row to row.
  for (const int cases : {1, 10, most}) {
    const double seconds = secondsToCopy(cases);
    std::printf("%8d %10.2f %12.1f\n", cases, seconds, 1000 * seconds / cases);
  }
  (void)CLOS73(0);
  for (const char* name : {"copy_speed_1.tmp", "copy_speed_2.tmp"}) std::remove(name);
}
