// result_case_names.h: result cases and load cases get other numbers and names.
#pragma once
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "kiftool/result_records.h"
#include "workspace/superelement_access.h"

namespace quandel {

// All of these work on superelement SUP of the results file FILE and answer -1 after an error,
// which was reported.

// Gives the result case with the reference of CASE its number, run and attribute numbers.
[[nodiscard]] int RENRES(int FILE, int SUP, const RDRESREF& CASE);
// Adds OFFSET to the load cases of a result case; those among OTHERS get the numbers there. 2: it
// lists none.
[[nodiscard]] int RENLOA(int FILE, int SUP, int IRES, int OFFSET,
                         const std::map<int, int>& OTHERS = {});
// Gives the load cases of a result case these numbers, in their order; 0: one keeps its own.
[[nodiscard]] int replaceLoadNumbers(int file, int superelement, int resultCase,
                                     std::span<const int> numbers);
// Gives one load case of a result case another number, as RENLOA.
[[nodiscard]] int renumberLoadCase(int file, int superelement, int resultCase, int loadCase,
                                   int renewed);
// Notes that a result case belongs to a wave, if the superelement has that and lists no load cases.
[[nodiscard]] int nameWave(int file, int superelement, int resultCase, int wave);
// The same for all result cases that know their wave by its number alone, where others name that:
// it would pass for the wave of these.
[[nodiscard]] int nameWavesOfOthers(int file, int superelement);
// Gives an attribute of a load case of waves another number, above 0. 1: there are no such cases.
[[nodiscard]] int RWDREF(int FILE, int SUP, int IWRES, int ATYPE, int NEWOCC);

// Name and description of a result case, as TDRESREF has them.
struct CaseName {
  int reference = 0;
  bool exists = false;
  std::string name;
  std::vector<std::string> lines;
};
// Of the current superelement. One that is not there is no failure.
[[nodiscard]] ServiceStatus readCaseName(int reference, CaseName& name,
                                         std::string_view group = "TDRESREF");
[[nodiscard]] ServiceStatus storeCaseName(const CaseName& name,
                                          std::string_view group = "TDRESREF");
[[nodiscard]] ServiceStatus replaceCaseName(const CaseName& name);
// Puts an RDRESREF, which may be longer or shorter, in the place of that with its reference.
[[nodiscard]] ServiceStatus replaceCase(std::span<float> record);
// Of a load case, in whichever superelement it has one.
[[nodiscard]] ServiceStatus findLoadName(int file, int load, CaseName& name);
void reportDifferentNames(std::string_view name, std::string_view nameAtTop);

// What a result case is called by its kind alone: a mode or a combination of loads. Empty: it is
// not.
std::string nameOfKind(const RDRESREF& one, std::size_t loads);

// Names a result case that has no name, there and at the top superelement: as NAME has it, else by
// its loads or its kind. FILE 0 or less: the current ones. MAXIDX: how many cases there will be.
// FORMER: the name that it has was only derived; this one counts, and when it doesn't exist, that
// of its loads or kind here. Null: the case keeps its name. LOADNAME: of its only load case, where
// the superelement has none.
[[nodiscard]] int RENRCP(int FILE, int SUP, int IRES, int MAXIDX, const CaseName& NAME,
                         const CaseName* FORMER = nullptr, const CaseName& LOADNAME = {});

// The case has no name any more, there and at the top superelement.
[[nodiscard]] int forgetCaseName(int file, int superelement, int resultCase);

// Saves the data groups of the current output file's superelement; an older state is replaced.
[[nodiscard]] ServiceStatus saveSuperelementData(int superelement);

}  // namespace quandel
