// The folders of src/ are layers: each includes its own headers and those of the layers below.
#include <gtest/gtest.h>

#include <array>
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>

namespace quandel {
namespace {

// Lowest first. Folders of one row don't know each other.
constexpr std::array<std::array<std::string_view, 3>, 9> layers = {
    {{"platform"},
     {"foundation"},
     {"cmdinput"},
     {"database/storage", "graphics/drivers"},
     {"database/results"},
     {"kiftool"},
     {"workspace"},
     {"operations", "converters", "graphics"},
     {"shell"}}};

struct Place {
  std::size_t layer = layers.size();  // main.cpp stands above all
  std::string_view folder;
};

Place placeOf(std::string_view path) {
  for (std::size_t layer = 0; layer < layers.size(); ++layer) {
    for (const std::string_view folder : layers[layer]) {
      if (!folder.empty() && path.starts_with(std::string(folder) + "/")) return {layer, folder};
    }
  }
  return {};
}

TEST(Layers, EachFolderIncludesOnlyWhatLiesBelowIt) {
  const std::filesystem::path source = std::filesystem::path(QUANDEL_SOURCE_DIR) / "src";
  int files = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(source)) {
    const std::string file = std::filesystem::relative(entry.path(), source).generic_string();
    const bool isTest = file.starts_with("testing/") || file.find("_test") != file.npos;
    if (!entry.is_regular_file() || isTest) continue;
    ++files;
    const Place own = placeOf(file);
    std::ifstream lines(entry.path());
    for (std::string line; std::getline(lines, line);) {
      constexpr std::string_view start = "#include \"";
      if (!line.starts_with(start)) continue;
      const Place included = placeOf(std::string_view(line).substr(start.size()));
      EXPECT_TRUE(included.layer < own.layer || included.folder == own.folder)
          << file << ": " << line;
    }
  }
  EXPECT_GT(files, 100);
}

}  // namespace
}  // namespace quandel
