#include "foundation/utility/named_values.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "foundation/system/arguments.h"
#include "foundation/system/other_programs.h"
#include "foundation/system/system_information.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/dates_and_identification.h"
#include "foundation/utility/file_opening.h"
#include "platform/number_editing.h"
#include "platform/processes.h"

namespace quandel {

namespace {

constexpr std::size_t mostNamedValues = 100;
constexpr std::size_t programNameLength = 20;

struct RunContext {
  std::vector<std::pair<std::string, std::string>> namedValues;
  std::string programName;
  std::optional<std::vector<std::string>> configuration;  // not read yet when empty
  std::string scratchStem;
  std::optional<bool> batch;
};
RunContext context;

std::vector<std::string_view> wordsOf(std::string_view line) {
  std::vector<std::string_view> words;
  std::size_t at = 0;
  while ((at = line.find_first_not_of(" \t", at)) != line.npos) {
    const std::size_t end = std::min(line.find_first_of(" \t", at), line.size());
    words.push_back(line.substr(at, end - at));
    at = end;
  }
  return words;
}

bool continuesEntry(std::string_view line) {
  return line.empty() || line.front() == ' ' || line.front() == '\t';
}

// Lines "KEY value value ..."; "KEY=value" is understood too.
std::vector<std::string> installedConfiguration() {
  std::vector<std::string> lines = iniSection("Configuration", "kavel.ini");
  for (std::string& line : lines) {
    // Values may hold a "=" of their own: only the one right behind the key goes.
    const std::size_t keyEnd = line.find_first_of(" \t=");
    const std::size_t next = line.find_first_not_of(" \t", keyEnd);
    if (!continuesEntry(line) && next < line.size() && line[next] == '=') line[next] = ' ';
  }
  return lines;
}

// A value given for the argument, when the full word `keyword` or an abbreviation of it was typed.
bool argumentReads(std::string_view name, std::string_view keyword) {
  std::string value;
  return GetArgValue(name, value) == 0 && MatchAbbrev(keyword, trimmed(value)) != 0;
}

bool batchIsAskedFor() {
  if (argumentReads("INTERFACE", "LINE") && IsArgGiven("FORCED-EXIT") != 0) return true;
  return argumentReads("INTERFACE", "COMMAND") || argumentReads("RUN-MODE", "BATCH") ||
         argumentReads("BATCH", "ON");
}

}  // namespace

void VALSTO(std::string_view OPTION, std::string_view KEY, std::string& VALUE) {
  const std::string_view key = trimmed(KEY), option = trimmed(OPTION);
  auto& stored = context.namedValues;
  const auto entry =
      std::find_if(stored.begin(), stored.end(), [&](const auto& one) { return one.first == key; });
  if (option == "PUT") {
    if (entry != stored.end()) {
      entry->second = trimmed(VALUE);
    } else if (stored.size() < mostNamedValues) {
      stored.emplace_back(key, trimmed(VALUE));
    }
  } else if (option == "GET") {
    VALUE = entry == stored.end() ? std::string() : entry->second;
  }
}

void PRGNAM(std::string_view OPTION, std::string& NAME) {
  if (!OPTION.empty() && (OPTION.front() == 'P' || OPTION.front() == 'p')) {
    if (!isBlank(NAME)) {
      context.programName = trimmed(std::string_view(NAME).substr(0, programNameLength));
    }
  } else {
    NAME = context.programName;
  }
}

void setConfigurationLines(std::vector<std::string> lines) {
  context.configuration = std::move(lines);
}

void CFGGET(std::string_view OPTION, std::string_view KEY, std::vector<std::string>& VALUES,
            int MAXIMUM, int& FOUND) {
  if (trimmed(OPTION) != "GET") return;
  const std::size_t maximum = static_cast<std::size_t>(std::max(MAXIMUM, 0));
  VALUES.clear();
  if (!context.configuration) context.configuration = installedConfiguration();

  const std::string_view key = trimmed(KEY);
  const auto& lines = *context.configuration;
  auto line = std::find_if(lines.begin(), lines.end(), [&](const std::string& one) {
    if (continuesEntry(one)) return false;
    return wordsOf(one).front() == key;
  });
  if (line != lines.end()) {
    std::vector<std::string_view> words = wordsOf(*line);
    words.erase(words.begin());
    VALUES.assign(words.begin(), words.end());
    while (++line != lines.end() && continuesEntry(*line)) {
      for (std::string_view word : wordsOf(*line)) VALUES.emplace_back(word);
    }
  }
  FOUND = static_cast<int>(std::min(VALUES.size(), maximum));
  VALUES.resize(maximum, ",");
}

bool UPCFLG() {
  std::vector<std::string> values;
  int found = 0;
  CFGGET("GET", "LETTER-CASE", values, 1, found);
  return values[0] == "UPPER";
}

void ENVVAL(std::string_view NAME, std::string& VALUE) {
  VALUE = environmentValue(trimmed(NAME)).value_or("");
}

void TMPNAM(std::string& RESULT) {
  if (context.scratchStem.empty()) {
    std::string folder, user;
    ENVVAL("TMPDIR", folder);
    folder = trimmed(folder);
    if (!folder.empty()) folder += '/';
    USRNAM(user);
    if (isBlank(user)) user = "TMP";
    // A user name with its domain in front must not name a folder.
    std::replace_if(
        user.begin(), user.end(), [](char c) { return c == '\\' || c == '/'; }, '_');
    FILNAM(folder, user, integerColumns(GetPidF() % 10000, 4, 4), context.scratchStem);
  }
  RESULT = context.scratchStem;
}

bool BATMOD() {
  if (!context.batch) context.batch = batchIsAskedFor();
  return *context.batch;
}

}  // namespace quandel
