#include "kiftool/interface_file_writer.h"

#include <gtest/gtest.h>

#include "platform/record_files.h"
#include "testing/toolkit_data.h"

namespace quandel {
namespace {

class InterfaceFileWriter : public ToolkitData {
 protected:
  // The names of the records written, those of one datatype once.
  std::vector<std::string> written(const std::vector<std::string>& categories) {
    constexpr int unit = 25;
    EXPECT_EQ(openUnit(unit, {}, OpenMode::Scratch, RecordForm::Formatted), 0);
    int input = 1, number = unit;
    EXPECT_EQ(SRES73(input, "DARVIK", number, "FORMATTED", 0), 0);
    EXPECT_EQ(KIFOUT(categories, 1), 0) << messages.text();
    EXPECT_EQ(rewindUnit(unit), 0);
    std::vector<std::string> names;
    for (std::string line; readLine(unit, line) == 0;) {
      const std::string name(trimmed(line.substr(0, 8)));
      if (!name.empty() && (names.empty() || names.back() != name)) names.push_back(name);
    }
    return names;
  }
};

TEST_F(InterfaceFileWriter, DataComeInDictionaryOrder) {
  createTable("RVSTRESS");
  store({{"RVSTRESS", {5, 1, 1, 1, 1}},
         {"BNLOAD", {7, 1, 1, 0, 0, 1, 5}},
         {"GCOORD", {5, 1, 0, 0, 0}},
         {"GNODE", {5, 1, 1, 6, 123456}},
         {"HIERARCH", {8, 1, 1, 1, 1, 0, 0, 0}},
         {"IDENT", {5, 1, 1, 3, 0}},
         {"GELSTRP", {5, 1, 0, 0, 0}}});
  EXPECT_EQ(written({"MODL", "LOAD"}),
            (std::vector<std::string>{"IDENT", "GNODE", "GCOORD", "BNLOAD", "IEND"}));
  EXPECT_TRUE(messages.has("Data type GNODE    has        1 instances")) << messages.text();
  EXPECT_TRUE(messages.has("Data type GELSTRP  is not in the dictionary and is not written."))
      << messages.text();
  EXPECT_EQ(written({}), (std::vector<std::string>{"IDENT", "HIERARCH", "GNODE", "GCOORD", "BNLOAD",
                                                   "RVSTRESS", "IEND"}));
}

}  // namespace
}  // namespace quandel
