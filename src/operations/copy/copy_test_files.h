// copy_test_files.h: two results files with the same small model for tests of COPY and CHANGE.
//
// Superelement 1 is the top, 2 and 3 lie below it. Each of these has two nodes and one load case.
#pragma once
#include <gtest/gtest.h>

#include <array>
#include <string>
#include <vector>

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "database/results/superelement_selection.h"
#include "database/results/text_groups.h"
#include "operations/copy/copy_command.h"
#include "testing/result_data_base.h"
#include "testing/stored_records.h"
#include "testing/typed_input.h"
#include "workspace/superelement_access.h"
#include "workspace/working_file.h"

namespace quandel {

class CopyFiles : public testing::Test {
 protected:
  static constexpr int destination = 1, source = 2;
  ResultDataBase files;
  TypedInput input{{}};
  CapturedOutput& output = input.output;

  struct Row {
    std::string_view name;
    std::vector<double> numbers;  // their count is put in front
  };
  using Rows = std::vector<Row>;

  CopyFiles() {
    openScratchSlots(10);
    files.open(source, "NEW");
    files.open(destination, "NEW");
  }

  // Stores records in a superelement, which may be there already.
  static void store(int file, int superelement, const Rows& rows) {
    const ServiceStatus there = useSuperelement(file, superelement);
    ASSERT_TRUE(!there || isMissing(there)) << there.status;
    for (const Row& row : rows) {
      const bool hasTwoReferences =
          row.name.starts_with("RV") || row.name == "RDPOINTS" || row.name == "W1EXFORC";
      if (hasTwoReferences) (void)PTAB73(row.name, std::array{0, 0, 0}, 2);
      std::vector<double> record{static_cast<double>(row.numbers.size() + 1)};
      record.insert(record.end(), row.numbers.begin(), row.numbers.end());
      ASSERT_EQ(storeNumbers(row.name, record), 0) << row.name;
    }
    ASSERT_GE(PSEL73(superelement), 0);
  }
  // A record without its count; chained ones one behind the other.
  static std::vector<double> stored(int file, int superelement, std::string_view name,
                                    References references) {
    if (useSuperelement(file, superelement)) return {};
    std::vector<double> numbers = storedNumbers(name, references);
    for (std::size_t at = 0; at < numbers.size();) {
      const auto length = static_cast<std::size_t>(numbers[at]);
      numbers.erase(numbers.begin() + static_cast<std::ptrdiff_t>(at));
      at += length - 1;
    }
    return numbers;
  }

  static void storeHierarchy(int file) {
    store(file, 1,
          {{"IDENT", {1, 100, 3, 0}},
           {"HIERARCH", {1, 100, 1, 2, 0, 0, 2, 2, 3}},
           {"HIERARCH", {2, 11, 1, 1, 0, 1, 0}},
           {"HIERARCH", {3, 12, 1, 1, 0, 1, 0}}});
  }
  static Rows model(double x = 2.5) {
    return {{"GNODE", {101, 1, 6, 123456}},
            {"GNODE", {102, 2, 6, 123456}},
            {"GCOORD", {1, 0, 0, 0}},
            {"GCOORD", {2, x, 0, 0}}};
  }
  static Row load(int loadCase, int node, double force) {
    return {"BNLOAD", {double(loadCase), 1, 0, 0, double(node), 6, force}};
  }
  // A static result case of one load, and the displacements of both nodes.
  static Rows staticCase(int reference, int number, int loadCase, double displacement) {
    const double r = reference;
    return {{"RDRESREF", {r, 1, double(number), 0, 0, 0}},
            {"RBLODCMB", {r, 0, 1, double(loadCase), 1, 0}},
            {"RVNODDIS", {r, 1, 1, displacement}},
            {"RVNODDIS", {r, 2, 1, 2 * displacement}}};
  }

  // Runs a command with its answers; "|" ends a line.
  template <class Command>
  int run(const std::string& answers, Command command) {
    output.clear();
    std::vector<std::string> lines = {"RUN "};
    for (const char c : answers) {
      if (c == '|') {
        lines.emplace_back();
      } else {
        lines.back() += c;
      }
    }
    input.type(lines);
    int number = 0;
    NXTCOM(number, "#", {"RUN"});
    EXPECT_FALSE(TRMNAT());
    return command();
  }
};

// COPY and SET COPY between the two files.
class CopyRuns : public CopyFiles {
 protected:
  using Numbers = std::vector<double>;
  int fromSource = source;

  int copy(const std::string& answers) {
    return run(answers, [&] { return COPMEN(fromSource); });
  }
  int set(const std::string& answers) {
    WORKINGFILE.hasData = true;
    WORKINGFILE.mode = writableFile;
    return run(answers, [&] { return SETCOP(fromSource); });
  }
  // Both files have the hierarchy and its two models.
  void storeModels(bool inDestination = true) {
    for (const int file : {source, destination}) {
      if (file == destination && !inDestination) break;
      storeHierarchy(file);
      for (const int superelement : {2, 3}) store(file, superelement, model());
    }
  }
};

}  // namespace quandel
