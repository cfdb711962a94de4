// The folders of src/ are layers: each includes its own headers and those of the layers below.
#include <gtest/gtest.h>

#include <array>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <map>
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

// The name that a line in an unnamed namespace declares, if it does so. Aliases may be the same.
std::string declaredName(std::string line) {
  if (line.empty() || std::isalpha(static_cast<unsigned char>(line.front())) == 0) return "";
  for (const std::string_view other : {"using ", "template ", "extern "})
    if (line.starts_with(other)) return "";
  line.resize(std::min(line.find(" : "), line.size()));
  line.resize(std::min(line.find_first_of("(={;["), line.size()));
  const std::size_t end = line.find_last_not_of(' ') + 1;
  std::size_t begin = end;
  while (begin > 0 &&
         (std::isalnum(static_cast<unsigned char>(line[begin - 1])) != 0 || line[begin - 1] == '_'))
    --begin;
  const bool isMember = begin > 0 && line[begin - 1] == ':';
  return begin == 0 || isMember ? "" : line.substr(begin, end - begin);
}

// Several files of a folder are compiled together: a name that two of them have would stop that, or
// call the other one's function.
TEST(Layers, LocalNamesOfOneFolderDiffer) {
  std::map<std::string, std::string> owners;  // by folder and name
  for (const auto& entry :
       std::filesystem::recursive_directory_iterator(QUANDEL_SOURCE_DIR "/src")) {
    const std::string file = entry.path().generic_string();
    if (!file.ends_with(".cpp") || file.ends_with("_test.cpp")) continue;
    std::ifstream lines(file);
    bool isLocal = false;
    for (std::string line; std::getline(lines, line);) {
      if (line.starts_with("namespace {")) isLocal = true;
      if (line == "}  // namespace") isLocal = false;
      const std::string name = isLocal ? declaredName(line) : "";
      if (name.empty()) continue;
      const std::string& owner =
          owners.try_emplace(entry.path().parent_path().generic_string() + ' ' + name, file)
              .first->second;
      EXPECT_EQ(owner, file) << "Both have a local " << name
                             << ": share it by a header, or give one a name that tells more.";
    }
  }
  EXPECT_GT(owners.size(), 1000U);
}

// Cards that a table sends to a list without a reader would be lost without a word.
TEST(Layers, EachListOfCardsHasAReader) {
  for (const std::string format : {"sacs", "strucad"}) {
    const std::string folder = QUANDEL_SOURCE_DIR "/src/converters/deck/reader/" + format;
    std::ifstream table(folder + "/card_table.cpp"), reader(folder + "/deck_reader.cpp");
    const std::string text{std::istreambuf_iterator<char>(reader), {}};
    int rows = 0;
    for (std::string line; std::getline(table, line);) {
      const std::size_t begin = line.find_first_not_of(' ', line.find("\",") + 2);
      if (!line.starts_with("    {\"") || begin == line.npos) continue;
      const std::string list = line.substr(begin, line.find_first_of(",}", begin) - begin);
      ++rows;
      const bool isRead = text.find("lists::" + list) != text.npos ||
                          text.find("has(" + list) != text.npos ||
                          text.find("read(" + list) != text.npos;
      EXPECT_TRUE(isRead || list == "options" || list == "leftOut") << format << ": " << line;
    }
    EXPECT_GT(rows, 20);
  }
}

}  // namespace
}  // namespace quandel
