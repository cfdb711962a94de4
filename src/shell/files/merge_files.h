// merge_files.h: MERGE: results of further analyses of the same model.
#pragma once
#include <array>
#include <string>
#include <string_view>

namespace quandel {

// The MERGE command. TYPE 1 or 2 is the default answer; it returns the kind of file merged. 0 done
// or ended by the user, -1 when not all of it was merged.
[[nodiscard]] int MERGSQ(int& TYPE, std::string& PREFIX);
// Highest run number of the result cases 1 to NRES of the current input file, and its highest load
// case.
void RDREFS(int NRES, int& MAXRUN, int& MAXLC);
// Merges the Interface File on UNIT, the current input, into the current superelement of the
// working file. OFFS: what is added to result cases, runs, load cases, series, abscissas and
// ordinates; the last two are not used. 0, or the status that ended the merge.
[[nodiscard]] int MRGOFS(const std::array<int, 8>& OFFS, int UNIT, std::string_view FORM,
                         int IPRINT);

}  // namespace quandel
