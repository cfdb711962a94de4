// write_files.h: WRITE.
#pragma once
#include <string_view>

namespace quandel {

// The top level into the file that is open, and each selected superelement into a file of its own.
// -1: not all of it is in the files.
[[nodiscard]] int KIFWRI(int TYPE, std::string_view PREFIX);
// Model and loads of one superelement, into the file open on UNIT, which is closed.
[[nodiscard]] int SELONE(int UNIT, int PART = 0);

}  // namespace quandel
