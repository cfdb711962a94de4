// model_identity.h: by what the outputs of a model are known again (replaced_files.h).
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <utility>

namespace quandel {

// Stands for the types and external numbers of all nodes and elements of the working file, and of
// its superelements: another place, thickness or load makes no other model.
std::string identityOfModel();
// The same for the superelement in use alone, when an output holds no other.
std::string identityOfPart();

// The files from which MERGE and COPY have taken result cases in this run, by the run and number
// that these have got. Two analyses of a model often have the same ones.
struct AddedCases {
  int model = 0;  // the WORKINGMODEL that they were added to
  std::map<std::pair<int, int>, std::string_view> files = {};  // each by its name in:
  std::map<std::string, std::string> names = {};               // without dates, by path
};
extern AddedCases ADDEDCASES;
void noteAddedCase(int run, int number, const std::string& file);

// The result cases of the working file by number, run and name, as `hasCasesOf` compares them.
// Those of MERGE and COPY count by their file, too: those of earlier runs as this list has them,
// which was noted on the data base. Where nothing was noted, no files count: tonight's would be
// unknown tomorrow.
std::string listOfCases(std::string_view noted);
std::string listOfCasesWithoutFiles();

}  // namespace quandel
