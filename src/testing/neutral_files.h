// neutral_files.h: a fixture for the packets of neutral files: records in a data base file on one
// side, cards on the other.
//
//   store({{"GNODE", {5, 12, 1, 6, 123456}}, ...});
//   WriteState WRITE = startWriting(patranFile);     // PAUPID has run
//   EXPECT_EQ(PAPP01(WRITE), 0);
//   EXPECT_EQ(written(), " 1      12 ...\n");
//
//   EXPECT_EQ(readPacket(READ, " 1 ...\n", PAGP01), 0);
#pragma once
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "converters/neutral/load_cases.h"
#include "converters/neutral/read_state.h"
#include "converters/neutral/write_state.h"
#include "platform/record_files.h"
#include "testing/toolkit_data.h"

namespace quandel {

// Fields as cards have them, and a card of real ones.
inline std::string numbers(std::initializer_list<int> values, int width = 8) {
  std::string fields;
  for (const int value : values) fields += integerColumns(value, width);
  return fields;
}
inline std::string reals(std::initializer_list<double> values) {
  std::string fields;
  for (const double value : values) fields += exponentColumns(value, 16, 9);
  return fields;
}
inline std::string realCard(std::initializer_list<double> values) { return reals(values) + "\n"; }

class NeutralFiles : public ToolkitData {
 protected:
  static constexpr int unit = 41;

  NeutralFiles() { clearLoadCases(); }

  // A file to write into, and the model as WRITE knows it.
  WriteState startWriting(int fileType) {
    EXPECT_EQ(openUnit(unit, path("written"), OpenMode::New, RecordForm::Formatted), 0);
    WriteState WRITE(fileType, unit);
    EXPECT_EQ(PAUPID(WRITE), 0) << messages.text();
    return WRITE;
  }
  // What was written; the file is gone then.
  std::string written() {
    EXPECT_EQ(closeUnit(unit), 0);
    std::ifstream file(path("written"), std::ios::binary);
    std::string text{std::istreambuf_iterator<char>(file), {}};
    std::filesystem::remove(path("written"));
    return text;
  }

  // Reads one packet, header card included, as the `state` driver does: every card must be taken.
  int readPacket(ReadState& state, const std::string& cards, int (*reader)(ReadState&)) {
    std::ofstream(path("cards"), std::ios::binary) << cards;
    EXPECT_EQ(openUnit(unit, path("cards"), OpenMode::ReadOnly, RecordForm::Formatted), 0);
    state.cards = CardReader(unit);
    EXPECT_EQ(state.cards.readHeader(state.HEADER), 0) << state.cards.problem();
    ++state.COUNTS[state.HEADER.IT];
    const int status = reader(state);
    std::string rest;
    if (status == 0) {
      EXPECT_EQ(readLine(unit, rest), ioEndOfFile) << rest;
    }
    EXPECT_EQ(closeUnit(unit), 0);
    return status;
  }

 private:
  std::string path(const std::string& name) const { return files.folder.file(name); }
};

}  // namespace quandel
