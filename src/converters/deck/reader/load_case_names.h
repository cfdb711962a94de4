// load_case_names.h: the names of load cases and combinations, free of special characters before
// anyone uses them.
#pragma once
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// The name in columns 7-10 of a LOADCN card.
LoadName nameOfCase(std::string_view card);
void renameCase(std::string& card, const LoadName& name);

// The names as read and as used, by the number of the load case. A number whose card was not met
// has none: equal names share the first one's.
class RenamedCases {
 public:
  struct Names {
    int loadCase = 0;
    LoadName asRead, used;  // both without leading blanks
  };
  void set(const Names& names);
  const Names* find(const LoadName& asRead) const;  // of the first load case; null: none
  const Names* of(int loadCase) const;
  std::vector<Names> changed() const;  // by the number of the load case

 private:
  std::map<int, Names> rows_;
  std::unordered_map<LoadName, int, NameHash> first_;
};

// The name with letters for its special characters, and a digit where others have that name.
LoadName plainName(const LoadName& ownName, const std::function<bool(const LoadName&)>& isTaken);
// For each LOADCN card, before it is sorted: gives the load case a name without special characters,
// in LCNAMES, in LCRENAME and on the card. CHANGED becomes true when it had any.
void RENAMELC(LoadNames& LCNAMES, RenamedCases& LCRENAME, std::string& CARD, bool& CHANGED);
// The name in use for one that a card refers to; false, and the name itself, when none was changed.
bool NEWLCNAME(const LoadName& NAME, const RenamedCases& LCRENAME, LoadName& NEWNAME);
// The number of a name, without regard to leading blanks; -99: none.
int FINDLCNAME(const LoadName& NAME, const LoadNames& LIST);
// Lists the changed names of load cases or combinations in the log file and in the name map.
void reportRenamed(std::string_view what, const std::vector<RenamedCases::Names>& names);

// The name whose last number or letter is higher by `steps`: behind 9 comes 10, behind A comes B.
// Blank when there is none.
LoadName nextName(const LoadName& ownName, int steps);

}  // namespace quandel::deck
