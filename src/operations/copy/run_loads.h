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

#include "operations/copy/load_plan.h"
#include "operations/copy/result_case_names.h"
#include "operations/loads_of_cases.h"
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
  // What has come as which load case: superelements may be copied one by one.
  struct Origin {
    int model = 0;  // WORKINGMODEL
    std::string file;
    int load = 0;
    bool operator==(const Origin&) const = default;
  };
  std::map<int, Origin> origins;
  // Result cases whose load was replaced, by their references and the load cases.
  struct Outdated {
    std::vector<int> superelements;  // with the old results
    bool isPartly = false;           // others have new ones, or those of another load
  };
  std::map<int, std::map<int, Outdated>> outdated;

  struct Left {
    int number = 0;
    Former former;
    std::string name;
  };
  std::vector<Left> leftNow;
  struct OldResults {
    RDRESREF resultCase;
    int load = 0;
    std::vector<std::string> superelements;  // none: all
  };
  std::vector<OldResults> outdatedNow;
};
using RunLoadsOfFiles = std::map<std::string, RunLoads>;  // by their names
// Who keeps this pointer keeps what was noted until then, for a command that is undone: runLoads
// gives the next notes a copy.
extern std::shared_ptr<RunLoadsOfFiles> RUNLOADS;
RunLoads& runLoads(int file);

// COPY has brought loads. The results of those that they replace are old, in all superelements,
// until they are replaced, too. `named`: as it was before. `copiedCases` have come with their
// loads: their references here and in the source. An earlier run may have brought them to other
// superelements. False after a report.
bool noteBroughtLoads(int source, const LoadPlaces& brought, const LoadsOfCases& named,
                      const std::map<int, int>& copiedCases = {});
// `superelements` have got new results of a case; null: all.
void noteNewResults(int resultCase, const std::set<int>* superelements);

// Behind COPY and whatever else changes result cases: what of it is still so in the working file.
// False after a report.
bool renewRunLoads();

}  // namespace quandel
