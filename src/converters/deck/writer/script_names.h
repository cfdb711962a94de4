// script_names.h: identifiers of the load-combination script.
#pragma once
#include <string>
#include <string_view>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// NAME as an identifier of at most WIDTH characters: PREFIX in front when it begins with a digit or
// is blank, "_" for every character but letters and digits, inner blanks included.
std::string LEGALNAME(std::string_view PREFIX, std::string_view NAME, int WIDTH);
// PREFIX and NAME together, cut to WIDTH characters.
std::string PREFIXNAME(std::string_view PREFIX, std::string_view NAME, int WIDTH);
// The number of a load case, or the number of load cases plus that of a combination, which is
// looked for first; -99: none.
int FINDLCINDEX(const LoadName& NAME, const DeckModel& MODEL);

// The names that all files use, with DECKUNITS.NAMEPREFIX in front.
std::string staticCaseName(const DeckModel& MODEL, int loadCase);      // LC_...: its TDLOAD name
std::string loadConditionName(const DeckModel& MODEL, int loadCase);   // LCN_...
std::string combinationName(const DeckModel& MODEL, int combination);  // LCOM_...

}  // namespace quandel::deck
