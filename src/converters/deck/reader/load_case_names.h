// load_case_names.h: the names of load cases, free of special characters before anyone uses them.
#pragma once
#include <string>
#include <vector>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Row r belongs to name r of LCNAMES; both blank: no such card was met.
struct RenamedCase {
  LoadName asRead, used;
};
using RenamedCases = std::vector<RenamedCase>;  // as long as LCNAMES

// For each LOADCN card, before it is sorted: gives the load case a name without special characters,
// in LCNAMES, in LCRENAME and in columns 7-10 of the card. CHANGED becomes true when it had any.
void RENAMELC(LoadNames& LCNAMES, RenamedCases& LCRENAME, std::string& CARD, bool& CHANGED);
// The name in use for one that a card refers to; false, and the name itself, when none was changed.
bool NEWLCNAME(const LoadName& NAME, const RenamedCases& LCRENAME, LoadName& NEWNAME);
// The number of a name, without regard to leading blanks; -99: none.
int FINDLCNAME(const LoadName& NAME, const LoadNames& LIST);
// Lists the changed names in the log file and in the name map.
void reportRenamedCases(const RenamedCases& LCRENAME);

}  // namespace quandel::deck
