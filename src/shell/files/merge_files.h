// merge_files.h: MERGE: results of further analyses of the same model.
#pragma once
#include <string>
#include <string_view>

#include "kiftool/merged_definitions.h"
#include "kiftool/record_copy.h"
#include "shell/files/case_places.h"
#include "shell/files/merged_model.h"
#include "shell/files/merged_records.h"

namespace quandel {

// The MERGE command. TYPE 1 or 2 is the default answer; it returns the kind of file merged. 0 done
// or ended by the user, -1 when not all of it was merged.
[[nodiscard]] int MERGSQ(int& TYPE, std::string& PREFIX);
// Merges the Interface File on UNIT, the current input, into the current superelement of the
// working file. 0, or the status that ended the merge. definedTooLate: definitions of results stand
// behind what names them; DEFINED knows them when the same file is merged again. placedElsewhere:
// PLACES has other numbers for its cases. DIFFERENT gets what the models have otherwise.
constexpr int definedTooLate = copyInterrupted + 1, placedElsewhere = copyInterrupted + 2;
[[nodiscard]] int MRGOFS(const MergeOffsets& OFFS, int UNIT, std::string_view FORM,
                         MergedDefinitions& DEFINED, CasePlaces& PLACES,
                         ModelDifferences& DIFFERENT);

}  // namespace quandel
