// result_case_lookup.h: finds result cases and load cases by the numbers that users give.
#pragma once
#include <span>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "database/results/record.h"
#include "kiftool/result_records.h"

namespace quandel {

// How many cases fit.
enum LookupStatus : int { oneCase = 0, severalCases = 1, noCase = -1, lookupFailed = -2 };
// Attributes in a question: any, or none at all.
enum AskedAttribute : int { anyAttribute = 0, noAttribute = -1 };

// INDEX: the reference of the first case that fits; none: minus the reference that a new one would
// get. PRINT 1 lists the cases. ATYPE 0 with an occurrence returns the attribute that has it.
[[nodiscard]] int FNDRES(int FILE, int SUP, int CASE, int RUN, int PRINT, int& ATYPE, int OCC,
                         int& INDEX, int& RTYPE);
// LCASE 0: any. When no case fits, OCC returns minus the highest occurrence of ATYPE.
[[nodiscard]] int FWDREF(int FILE, int SUP, int LCASE, int PRINT, int& ATYPE, int& OCC, int& INDEX);
// One attribute of a load case's record.
void GETATT(int& ATYPE, const Record& REC, int& OCC, float& VALUE);
// The result case of the current superelement whose name begins with NAME. 0 one, whose reference
// is INDEX; 1 none; 2 several.
[[nodiscard]] int FNDNAM(std::string_view NAME, int& INDEX);

// --- many questions about the same cases ----------------------------------------------------

// The result cases or load cases of a superelement in the order of their references.
template <class Case>
struct CaseTable {
  int highestReference = 0;
  std::vector<Case> cases;
};
struct ResultCases : CaseTable<RDRESREF> {
  std::unordered_map<int, std::vector<std::size_t>> places;  // in `cases`, by number
  // Several have the same number, such as the modes of an eigenvalue analysis.
  std::span<const std::size_t> ofNumber(int number) const {
    const auto found = places.find(number);
    return found == places.end() ? std::span<const std::size_t>() : found->second;
  }
};
using LoadCases = CaseTable<WDRESREF>;
// False after an error, which was reported.
[[nodiscard]] bool readResultCases(int FILE, int SUP, ResultCases& table);
[[nodiscard]] bool readLoadCases(int FILE, int SUP, LoadCases& table);
// As FNDRES and FWDREF.
int findResultCase(const ResultCases& table, int CASE, int RUN, int PRINT, int& ATYPE, int OCC,
                   int& INDEX, int& RTYPE);
int findLoadCase(const LoadCases& table, int LCASE, int PRINT, int& ATYPE, int& OCC, int& INDEX);

// "Wave direction" and the like for attribute codes 1 to 15; other codes as numbers.
std::string attributeName(int code);

}  // namespace quandel
