// run_loads.h: what COPY has done to loads in this run, as far as it matters to its end.
//
// Scripts copy LOADS first and RESULTS behind. So what belongs together no more is told when the
// run ends (tellRunLoads), and only if it is still so.
#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "operations/copy/result_case_names.h"
#include "operations/result_cases.h"

namespace quandel {

// Of one data base file.
struct RunLoads {
  int model = 0;                      // WORKINGMODEL when it was looked at last
  bool isScratch = false;             // it goes with that
  LoadNames formerNames;              // of load cases that were replaced
  std::map<int, CaseName> lastNames;  // the last one of each, whichever superelement had it
  std::set<int> beside;               // load cases that came behind the others
  // Load cases whose result cases have got others: the load case of the source that came beside and
  // could replace each; 0: there is none.
  struct Former {
    int source = 0;
    bool isProtected = false;  // then LOADCASES alone is not enough
  };
  std::map<int, Former> left;
  // Result cases that stayed when their load case was replaced, by that.
  std::map<int, std::set<int>> outdated;

  struct Left {
    int number = 0;
    Former former;
    std::string name;
  };
  std::vector<Left> leftNow;
  std::vector<std::pair<RDRESREF, int>> outdatedNow;
};
using RunLoadsOfFiles = std::map<std::string, RunLoads>;  // by their names
// Who keeps this pointer keeps what was noted until then, for a command that is undone: runLoads
// gives the next notes a copy.
extern std::shared_ptr<RunLoadsOfFiles> RUNLOADS;
RunLoads& runLoads(int file);

// Behind COPY and whatever else changes result cases: what of it is still so in the working file.
// False after a report.
bool renewRunLoads();

}  // namespace quandel
