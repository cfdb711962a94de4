/*
 * Turns names of the deck into identifiers of the script and finds the number behind a name.
 * combinationName uses both LEGALNAME and PREFIXNAME, while staticCaseName needs only the first
 * and loadConditionName only the second.
 */
#include "converters/deck/writer/script_names.h"

#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/load_case_names.h"
#include "converters/deck/run_state.h"

namespace quandel::deck {

std::string LEGALNAME(std::string_view PREFIX, std::string_view NAME, int WIDTH) {
  constexpr std::size_t longestName = 20;
  const std::string_view core = trimmedBoth(NAME).substr(0, longestName);
  std::string name(core);
  if (core.empty() || STARTDIGIT(core)) name.insert(0, trimmed(PREFIX));
  // The prefix counts in the width: LC_ in eight columns leaves five characters of a name that
  // begins with a digit.
  name.resize(std::min(name.size(), static_cast<std::size_t>(WIDTH)));
  REPLSPECCHR(name);
  return name;
}

std::string PREFIXNAME(std::string_view PREFIX, std::string_view NAME, int WIDTH) {
  const std::string name = std::string(trimmed(PREFIX)) + std::string(NAME);
  return std::string(trimmed(std::string_view(name).substr(0, WIDTH)));
}

int FINDLCINDEX(const LoadName& NAME, const DeckModel& MODEL) {
  const int combination = MODEL.LCOMBNAMES.findJustified(NAME);
  if (combination != 0) return MODEL.LCNAMES.size() + combination;
  return FINDLCNAME(NAME, MODEL.LCNAMES);
}

namespace {
constexpr int scriptNameWidth = 10;
}

std::string staticCaseName(const LoadName& name) { return LEGALNAME("LC_", name.view(), 8); }

std::string loadConditionName(const LoadName& name) {
  std::string identifier = "LCN_" + std::string(name.left().trimmed());
  REPLSPECCHR(identifier);  // a name may have a blank inside
  return PREFIXNAME(CONVERSIONRUN.NAMEPREFIX, identifier, scriptNameWidth);
}

std::string combinationName(const LoadName& name) {
  // Cut twice: with P as NAMEPREFIX, 12345 becomes LCOM_12345 and then PLCOM_1234.
  return PREFIXNAME(CONVERSIONRUN.NAMEPREFIX, LEGALNAME("LCOM_", name.view(), scriptNameWidth),
                    scriptNameWidth);
}

}  // namespace quandel::deck
