// interface_file_writer.h: writes one superelement as a complete Interface File, in dictionary order.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

// CATLST: categories to write besides GENE; empty: all. IMODE: reading order.
[[nodiscard]] int KIFOUT(const std::vector<std::string>& CATLST, int IMODE);

}  // namespace quandel
