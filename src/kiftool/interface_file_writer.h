// interface_file_writer.h: writes one superelement as a complete Interface File, in dictionary
// order.
#pragma once
#include <string>
#include <vector>

namespace quandel {

// Writes the data groups of the input file's current superelement to the output file, and IEND
// behind them. CATLST: categories to write besides GENE; empty: all. IMODE: reading order as for
// SFIR73. The status of the call that failed, which is reported; copyInterrupted when the user
// broke off.
[[nodiscard]] int KIFOUT(const std::vector<std::string>& CATLST, int IMODE);

}  // namespace quandel
