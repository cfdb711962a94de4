// file_marks.h: what the program notes on a file that it has written, to know it again.
//
// The mark is an extended attribute. It holds for this file alone, as it was left: not for a copy,
// also one with all attributes, and not after a change or under another name.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// What is noted on the file of exactly this path; empty when nothing is, or it holds no longer.
std::string markOfFile(const std::string& path);
// Notes it on a file that will have this name. 0, or the system's error number.
[[nodiscard]] int markFile(const std::string& path, std::string_view mark, std::string_view name);
// Takes away what is noted, which else would hold again once the file got its former name back.
void unmarkFile(const std::string& path);

// Whether the file system of the file knows no marks.
bool hasNoMarks(const std::string& path);

}  // namespace quandel
