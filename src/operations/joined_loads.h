// joined_loads.h: the loads of a model file and those of the load file beside it.
//
// WRITE FEM puts all loads into the model file, and the load file that they came from stays there.
// So a load case counts whole as the model file has it when both files have a record of one kind at
// one place, and so do masses and supports. All else is added: a model file with the weight, and a
// load file with the cargo.
//
//   T1.FEM             L1.FEM             what counts
//   1 crane 50 kN      1 crane 40 kN      50 kN, and standard error names load case 1
//   2 weight           2 wind on node 7   both, unless other loads are the same in both files:
//                                         then the model file had this wind, and it was taken out
//                      3 snow             snow
#pragma once
#include <string>

#include "workspace/selected_files.h"

namespace quandel {

struct JoinedFiles {
  std::string model, loads;  // their full names
  bool goTogether = true;    // else a model that has loads takes none of the others
  bool areTold = false;      // what they have was told of another superelement
};

// Copies the loads of an Interface File into the working file's current superelement, which has the
// model already. The user knows what is left out. `added`: how many loads and masses are new. The
// status is that of MRES73.
[[nodiscard]] int addLoads(const ResultsFile& input, const JoinedFiles& files, int& added);

// Whether the input file's current superelement has loads.
bool hasLoads();

}  // namespace quandel
