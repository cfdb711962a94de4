// conversion_files.h: the deck and the output files of a conversion.
//
// Output lines wait in memory until the deck was read and understood: only then are the files
// created, each under a scratch name that takes its own name when it is whole. So a mistyped or
// damaged deck never costs an earlier model.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "converters/deck/message_texts.h"
#include "converters/deck/run_state.h"

namespace quandel::deck {

struct ConversionFile {
  Output output;
  int unit = 0;
  std::string prefix, name;
  std::string_view extension;
  bool isReport = false;  // kept when the conversion is abandoned: it tells why
};

// Reads the deck into DECKUNITS.deck. False after message NOTFOUND, or after the reason for which
// it can't be read.
bool readDeckFile(int unit, std::string_view name, std::string_view extension, Message NOTFOUND);

// Creates the files and writes what waits for them. False after message 1.
bool createFiles(const std::vector<ConversionFile>& files);
// Closes them. False after a report when one could not be written. An abandoned conversion leaves
// its reports alone.
bool closeFiles(const std::vector<ConversionFile>& files, bool isComplete);

}  // namespace quandel::deck
