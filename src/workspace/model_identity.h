// model_identity.h: by what the outputs of a model are known again (replaced_files.h).
#pragma once
#include <string>

namespace quandel {

// Stands for the types and external numbers of all nodes and elements of the working file, and of
// its superelements: another place, thickness or load makes no other model.
std::string identityOfModel();
// The same for the superelement in use alone, when an output holds no other.
std::string identityOfPart();

// The result cases of the working file by number, run and name, as `hasCasesOf` compares them.
std::string listOfCases();

}  // namespace quandel
