// result_data_base.h: data base files for tests of the result data base.
//
//   ResultDataBase files;                  // data base files 1 to 4, none open
//   files.open(1, "NEW");                  // and is current input and output
//   files.close();                         // saves and closes what is current
#pragma once
#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <string>
#include <vector>

#include "database/results/result_files.h"
#include "database/results/result_state.h"
#include "database/results/scratch_slots.h"
#include "database/storage/start_and_close.h"
#include "database/storage/storage_parameters.h"
#include "foundation/messages/message_library.h"
#include "testing/data_file.h"
#include "testing/printed_lines.h"

namespace quandel {

class ResultDataBase {
 public:
  explicit ResultDataBase(std::int64_t blockWords = 1024) {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    std::int64_t NCDA = 10, NSF = 0, NWR = blockWords;
    const std::array<std::int64_t, 4> sectorSizes{1, 1, 1, 1}, units{};
    for (std::int64_t* traces : {&DHSPAR.IPSWCD, &DHSPAR.IPSWMD, &DHSPAR.IPSWAL}) *traces = -1;
    OPEN00(NCDA, 4, NSF, NWR, {}, sectorSizes, std::array<std::int64_t, 2>{10, 20}, units, {});
    EXPECT_EQ(DHSPAR.IERR, 0);
    CDSLOT.dataBaseUnits = {31, 32, 33, 34};
  }
  // Opens the file of this number and makes it current input and output. Answers the outcome.
  std::string open(int number, std::string status) {
    OPEN73(number, "", name(number), "", status);
    select(number, number);
    return status;
  }
  static void select(int input, int output) {
    EXPECT_GE(SRES73(input, "DARVIK", output, "DARVIK", 0), 0);
  }
  static void close() { EXPECT_EQ(CLOS73(0), 0); }
  std::string name(int number) const { return folder.file(std::to_string(number)); }
  // The file as it is on disk, in 8-byte words and as numbers of 4 bytes.
  std::vector<std::int64_t> words(int number) const { return wordsOnDisk(name(number)); }

  PrintedLines printed;
  TestFolder folder;
};

}  // namespace quandel
