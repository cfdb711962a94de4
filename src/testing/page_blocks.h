// page_blocks.h: what a page of docs/ shows between "```" lines, for tests that run it.
#pragma once
#include <fstream>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

// FENCE is the line in front of them: "```sh" for a shell, "```" for QUANDEL or an Interface File.
inline std::vector<std::string> pageBlocks(const std::string& page, std::string_view fence) {
  std::ifstream lines(QUANDEL_SOURCE_DIR "/" + page);
  std::vector<std::string> found;
  std::string inside;
  for (std::string line; std::getline(lines, line);) {
    if (line.starts_with("```")) {
      inside = inside.empty() ? line : "";
      if (inside == fence) found.emplace_back();
    } else if (inside == fence) {
      found.back() += line + "\n";
    }
  }
  return found;
}

}  // namespace quandel
