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

// What the names of load cases and combinations become.
std::string staticCaseName(const LoadName& name);  // LC_100, STRM: the case in the written model
std::string loadConditionName(
    const LoadName& name);  // LCN_100, with CONVERSIONRUN.NAMEPREFIX in front
std::string combinationName(
    const LoadName& name);  // LCOM_100, with CONVERSIONRUN.NAMEPREFIX in front

}  // namespace quandel::deck
