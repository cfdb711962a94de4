// own_files.h: the files that commands of this run have written together, as they left them. No
// backup of an older file goes for one of them.
#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <unordered_map>

namespace quandel {

struct LeftFile {
  std::uintmax_t bytes = 0;
  std::filesystem::file_time_type time;
  bool operator==(const LeftFile&) const = default;
};
inline std::unordered_map<std::string, LeftFile> OWNFILES;  // by path

}  // namespace quandel
