// Ini files: lines "key = value" under "[section]"; ";" begins a remark.
#include <fstream>
#include <vector>

#include "foundation/system/other_programs.h"
#include "foundation/text/text_fields.h"
#include "platform/file_names.h"
#include "platform/processes.h"

namespace quandel {

namespace {

// The "\r" is here because getline leaves it at the end of lines that close with "\r\n".
constexpr std::string_view blanksOfLines = " \t\r";

std::string_view withoutWhite(std::string_view text) {
  const std::size_t first = text.find_first_not_of(blanksOfLines);
  // For a text of blanks alone, substr would throw on npos.
  if (first == text.npos) return {};
  return text.substr(first, text.find_last_not_of(blanksOfLines) + 1 - first);
}

std::string_view withoutQuotes(std::string_view value) {
  // The size test keeps a lone quote from counting as its own partner. Quotes that differ, as in
  // "a', stay part of the value.
  const bool quoted = value.size() > 1 && (value.front() == '"' || value.front() == '\'') &&
                      value.back() == value.front();
  return quoted ? value.substr(1, value.size() - 2) : value;
}

// Not the working folder, which may come from anybody: these files decide which programs are run.
std::vector<std::string> placesOf(std::string_view file) {
  if (file.find_first_of("/\\") != file.npos) return {std::string(file)};
  std::vector<std::string> places;
  const std::string home = homeFolder();
  if (!home.empty()) places.push_back(home + std::string(file));
  places.push_back("/etc/" + std::string(file));
  return places;
}

// A file that cannot be opened gives no lines, just like one without the section. If the section
// occurs twice, the lines of both are joined.
std::vector<std::string> sectionOf(const std::string& path, std::string_view section) {
  std::vector<std::string> lines;
  std::ifstream file(resolveFileName(path).path);
  bool inside = false;
  for (std::string line; std::getline(file, line);) {
    const std::string_view text = withoutWhite(line);
    if (text.empty() || text.front() == ';') continue;
    if (text.front() == '[') {
      // For "[abc]" the count is 4 - 1 = 3. Without "]" it becomes huge and substr stops at the
      // end of the line, so "[abc" also names abc.
      inside = equalIgnoringCase(withoutWhite(text.substr(1, text.find(']') - 1)), section);
    } else if (inside) {
      lines.push_back(line.substr(0, line.find_last_not_of(blanksOfLines) + 1));
    }
  }
  return lines;
}

}  // namespace

std::vector<std::string> iniSection(std::string_view section, std::string_view file) {
  std::vector<std::string> lines;
  for (const std::string& place : placesOf(file)) {
    // The first place with lines in this section wins as a whole; places are not merged.
    if (lines = sectionOf(place, section); !lines.empty()) break;
  }
  return lines;
}

std::optional<std::string> GetIniString(std::string_view SECTION, std::string_view KEY,
                                        std::string_view FILE) {
  // Here the search goes on per key: one that is missing in the home folder is still looked for in
  // /etc.
  for (const std::string& place : placesOf(FILE)) {
    for (const std::string_view line : sectionOf(place, SECTION)) {
      const std::size_t equals = line.find('=');
      if (equals == line.npos) continue;
      if (!equalIgnoringCase(withoutWhite(line.substr(0, equals)), KEY)) continue;
      const std::string_view value = withoutQuotes(withoutWhite(line.substr(equals + 1)));
      // This value ends the search at once, so an entry in the home folder can hide one in /etc.
      if (value == "notfound") return std::nullopt;
      // A copy is needed, as the view points into lines that die with the loop.
      return std::string(value);
    }
  }
  return std::nullopt;
}

}  // namespace quandel
