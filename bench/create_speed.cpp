// CREATE on a large model: a series and a response interface of one element, and a combination. The
// time may grow with the model's size and with the number of result cases, not with their product.
#include <array>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <string>
#include <vector>

#include "cmdinput/choices.h"
#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "database/results/pointer_tables.h"
#include "database/results/result_files.h"
#include "database/results/store_record.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "foundation/shell_services.h"
#include "kiftool/toolkit_start.h"
#include "operations/create/create_commands.h"
#include "platform/record_files.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"

using namespace quandel;

namespace {

// The commands read their answers from unit 5, which is connected to a file for each measurement.
constexpr int elements = 100000, terminal = 5;

void store(std::string_view name, std::vector<float> record) {
  int length = static_cast<int>(record.size());
  // The length replaces the placeholder 0 that callers put first. The vector is passed by value,
  // so their own record stays as it was.
  record[0] = static_cast<float>(length);
  if (PRES73(name, length, record, length) != 0)
    std::printf("%s was not stored\n", std::string(name).c_str());
}

// Dynamic cases at a time each, with the stresses of all elements.
void storeModel(int cases) {
  for (int element = 1; element <= elements; ++element) {
    const auto number = static_cast<float>(element);
    // All elements share the nodes 1 and 2, since the measurement depends on their number and not
    // on their shape.
    store("GELMNT1", {0, number, number, 10, 0, 1, 2});
  }
  (void)PTAB73("RDPOINTS", std::array{1, elements, 0}, 2);
  store("RDPOINTS", {0, 1, 1, 10, 10, 1, 10101, 0, 0, 1, 0, 0, 0});
  store("RDSTRESS", {0, 10, 1, 1});
  (void)PTAB73("RVSTRESS", std::array{cases, elements, 0}, 2);
  // The case number also serves as the time and as the stress, so the values differ from case to
  // case. With 100 cases the inner loop stores ten million records.
  for (int one = 1; one <= cases; ++one) {
    const auto number = static_cast<float>(one);
    store("RDRESREF",
          {0, number, 1, number, 2, 0, 3, 2, number, number, 5, 1, 0, 7, number, number});
    for (int element = 1; element <= elements; ++element)
      store("RVSTRESS", {0, number, static_cast<float>(element), 1, 10, number});
  }
}

template <class Command>
double seconds(const std::string& answers, Command command) {
  // The answers go through a real file, because the commands take their input from a unit.
  // Whatever the unit was connected to before is closed first.
  constexpr const char* typed = "create_speed.txt";
  (void)closeUnit(terminal);
  std::ofstream(typed) << "CREATE " << answers << "\n";
  (void)openUnit(terminal, typed, OpenMode::ReadOnly, RecordForm::Formatted);
  int word = 0;
  // The word CREATE is taken here, so that the command finds its own answers next, as it would
  // when called from the program. This happens before the clock starts.
  NXTCOM(word, "#", {"CREATE"});
  (void)TRMNAT();
  const auto start = std::chrono::steady_clock::now();
  // A failed command is reported but its time is still returned, so a row is valid only without
  // such a message above it.
  if (command() != 0) std::printf("%s failed\n", answers.c_str());
  const auto end = std::chrono::steady_clock::now();
  (void)closeUnit(terminal);
  std::remove(typed);
  return std::chrono::duration<double>(end - start).count();
}

}  // namespace

int main() {
  int stars = 3, highest = 2;
  MELDIN(0, stars, highest);
  // Messages are dropped here, and units 6 and 96 lead to /dev/null below. The table is printed
  // with printf and is not affected.
  SHELLSERVICES.outputLine = [](int, int, std::string_view) {};
  // The terminal unit is the one that the measuring function reconnects for each command.
  CMIINI(3, 2147482624, terminal, 6);
  NI3781();
  (void)openUnit(96, "/dev/null", OpenMode::Unknown, RecordForm::Formatted);
  (void)openUnit(6, "/dev/null", OpenMode::Unknown, RecordForm::Formatted);
  int workArrays = 10;
  if (KIFTOL(96, -1, workArrays, std::array{10, 20}, std::array{31}) != 0) return 1;

  std::printf("%d elements, seconds\n%8s %10s %10s %12s\n", elements, "cases", "series",
              "responses", "combination");
  std::string prefix = "create_speed_";
  // The number of cases grows tenfold while the elements stay the same, which shows how the time
  // depends on the cases alone.
  for (const int cases : {1, 10, 100}) {
    std::string status = "NEW";
    // Each round starts from a new data base, so that the results created in the round before are
    // not part of it.
    OPEN73(workingFile.unit, "", "create_speed.tmp", "", status);
    useWorkingFile("BENCH");
    storeModel(cases);
    (void)PSEL73(1);
    // The answers are one line, consumed in order by the command, so a change in its questions
    // requires a change here.
    const double series =
        seconds("1 NEW KIU create_speed_ S TIME ELEMENT-STRESS 99 1 SIGXX END END END END",
                [&] { return CRSERI(prefix); });
    const double responses = seconds("create_speed_ R 1 ELEMENT-STRESSES 1 1 SIGXX END",
                                     [&] { return CRTORF(hydrodynamicResponses, prefix); });
    // The first answer, 1000, lies above the case numbers in the data base, which end at 100.
    const double combination = seconds("1000 1 REAL 1 1 0 1 0 END END", [] { return RESCMB(); });
    std::printf("%8d %10.3f %10.3f %12.3f\n", cases, series, responses, combination);
  }
  (void)CLOS73(0);
  // The answers name the files in small letters, but on disk they are in capitals. Backups go too,
  // and a file that does not exist is ignored.
  for (const std::string name : {"create_speed.tmp", "CREATE_SPEED_S.KIU", "CREATE_SPEED_R.KIF"}) {
    std::remove(name.c_str());
    std::remove((name + ".bak").c_str());
  }
}
