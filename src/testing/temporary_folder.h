// temporary_folder.h: a folder that goes with its test, and a fixture that works in one.
#pragma once
#include <gtest/gtest.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

namespace quandel {

class TestFolder {
 public:
  TestFolder() {
    std::string pattern = (std::filesystem::temp_directory_path() / "quandel_XXXXXX").string();
    if (mkdtemp(pattern.data()) == nullptr) std::abort();
    path_ = pattern;
  }
  ~TestFolder() {
    if (getpid() != owner_) return;  // a death test's process leaves it to the test
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
  }
  TestFolder(const TestFolder&) = delete;
  TestFolder& operator=(const TestFolder&) = delete;
  const std::filesystem::path& path() const { return path_; }
  std::string file(const std::string& name) const { return (path_ / name).string(); }

 private:
  std::filesystem::path path_;
  const pid_t owner_ = getpid();
};

// The folder is the working folder during the test.
class TemporaryFolder : public testing::Test {
 protected:
  TemporaryFolder() { std::filesystem::current_path(folder); }
  ~TemporaryFolder() override { std::filesystem::current_path("/"); }
  static void write(const std::string& path, const std::string& text) {
    std::ofstream(path, std::ios::binary) << text;
  }
  static std::string read(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream text;  // in blocks: tests read many files
    text << file.rdbuf();
    return text.str();
  }
  // Asked without the program's own routines: a fault there must fail tests, not skip them.
  static bool diskHasMarks() {
    const bool isSet = setxattr(".", "user.quandel.test", "1", 1, 0) == 0;
    return isSet && removexattr(".", "user.quandel.test") == 0;
  }
  const TestFolder ownFolder;
  const std::filesystem::path& folder = ownFolder.path();
};

}  // namespace quandel
