// model_identity.h: by what the outputs of a model are known again (replaced_files.h).
#pragma once
#include <map>
#include <string>

namespace quandel {

// Stands for the types and external numbers of all nodes and elements of the working file, and of
// its superelements: another place, thickness or load makes no other model.
std::string identityOfModel();
// The same for the superelement in use alone, when an output holds no other.
std::string identityOfPart();

// The files from which MERGE has taken results in this run, by the run that their cases have got.
// Two analyses of a model often have the same numbers.
struct MergedAnalyses {
  int model = 0;  // the WORKINGMODEL for which they were merged
  std::map<int, std::string> files = {};
};
extern MergedAnalyses MERGEDANALYSES;
void noteMergedAnalysis(int RUN, const std::string& FILE);

// The result cases of the working file by number, run and name, as `hasCasesOf` compares them.
std::string listOfCases();

}  // namespace quandel
