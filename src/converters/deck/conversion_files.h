// conversion_files.h: the deck and the output files of a conversion.
//
// Output lines wait in memory until the deck was read and understood: only then are the files
// created, each under a scratch name that takes its own name when it is whole. So a mistyped or
// damaged deck never costs an earlier model.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "converters/deck/model_tables.h"
#include "converters/deck/run_state.h"

namespace quandel::deck {

struct ConversionFile {
  Output output;
  int unit = 0;
  std::string prefix, name;
  std::string_view extension;
  bool isReport = false;  // kept when the conversion is abandoned: it tells why
};

// The deck of a name that a user typed. Its extension may be left out; decks without the usual one
// keep theirs in the names of their reports: "sacinp.jacket" has "sacinp.jacket.CHK".
struct DeckFile {
  std::string path;     // empty: there is none
  std::string reports;  // what their names begin with
};
DeckFile findDeck(std::string_view name, std::string_view extension);

// Reads the deck into CONVERSIONRUN.deck. False after the reason for which it can't be read.
bool readDeckFile(int unit, const std::string& path);

// Whether the deck has joints. False after the reason why it can't become a model.
[[nodiscard]] bool hasJoints(std::string_view program);
// Names the sea file that lies beside a model and was not joined with it.
void tellSeaFile(const std::string& path);

// The name of a report without its extension, before these lines are written to it. It is that of
// the deck, unless there is a file of this name that is no earlier report, such as the user's own
// commands or the log of an analysis: that one stays, and the user is told.
std::string reportName(const std::string& name, std::string_view extension,
                       std::span<const std::string> lines = {});

// Creates the files and writes what waits for them. False after message 1.
bool createFiles(const std::vector<ConversionFile>& files);
// Closes them. False after a report when one could not be written. An abandoned conversion leaves
// its reports alone.
bool closeFiles(const std::vector<ConversionFile>& files, bool isComplete);

}  // namespace quandel::deck
