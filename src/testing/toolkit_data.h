// toolkit_data.h: a fixture with an empty data base file that is current input and output, for
// tests of what looks into a model or changes it.
#pragma once
#include <gtest/gtest.h>

#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"
#include "testing/result_data_base.h"
#include "testing/stored_records.h"

namespace quandel {

class ToolkitData : public testing::Test {
 protected:
  ResultDataBase files;
  CapturedOutput messages;
  ToolkitData() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    files.open(1, "NEW");
  }
  // Stores records, the name in front of the numbers.
  struct Row {
    std::string_view name;
    std::vector<double> numbers;
  };
  static void store(const std::vector<Row>& rows) {
    for (const Row& row : rows) ASSERT_EQ(storeNumbers(row.name, row.numbers), 0) << row.name;
  }
  // For a group with two references, such as a file announces by a header record.
  static void createTable(std::string_view name) {
    ASSERT_EQ(PTAB73(name, std::array{0, 0, 0}, 2), 0);
  }
};

}  // namespace quandel
