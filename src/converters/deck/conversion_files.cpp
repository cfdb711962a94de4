#include "converters/deck/conversion_files.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <utility>

#include "converters/deck/conversion_messages.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "platform/file_names.h"
#include "platform/io_status.h"
#include "platform/record_files.h"

namespace quandel::deck {

namespace {

std::string fullName(const ConversionFile& file) {
  std::string name;
  FILNAM(file.prefix, file.name, file.extension, name);
  return name;
}

bool create(const ConversionFile& file) {
  const int status = OPENRF(file.unit, file.prefix, file.name, file.extension, "NEW", "FORMATTED");
  if (status != ioSuccess) {
    SACSMSG(Message::openingFailed);
    say(asError, {"FILE:", "{}", "{}"}, fullName(file), IOSTXT(status));
    return false;
  }
  OutputLines& output = CONVERSIONRUN.output(file.output);
  output.unit = file.unit;
  for (const std::string& line : std::exchange(output.kept, {})) put(file.output, line);
  return true;
}

}  // namespace

DeckFile findDeck(std::string_view name, std::string_view extension) {
  const auto isFile = [](const std::string& path) {
    std::error_code ignored;
    return std::filesystem::is_regular_file(path, ignored);
  };
  const std::string typed(trimmed(name)), usual = typed + std::string(extension);
  const std::string asTyped = resolveFileName(typed).path,
                    withExtension = resolveFileName(usual).path;
  const bool hasExtension = !extensionOfFile(typed).empty();
  if (isFile(asTyped) && (hasExtension || !isFile(withExtension))) {
    const std::size_t length = typed.size() - std::min(typed.size(), extension.size());
    const bool isUsual = equalIgnoringCase(std::string_view(typed).substr(length), extension);
    return {asTyped, isUsual ? typed.substr(0, length) : asTyped};
  }
  return {isFile(withExtension) ? withExtension : "", typed};
}

bool readDeckFile(int unit, const std::string& path) {
  int status = OPNFIL(unit, "", path, "", "READ", "FORMATTED");
  if (status == ioSuccess) {
    status = readDeck(unit, CONVERSIONRUN.deck);
    (void)CLOSUN(unit);  // it was only read
    CONVERSIONRUN.inputUnit = unit;
  }
  if (status == ioSuccess) {
    const auto isEnd = [](const std::string& line) {
      return equalIgnoringCase(std::string_view(line).substr(0, 3), "END");
    };
    const auto isCard = [](const std::string& line) {
      return !line.empty() && std::isalpha(static_cast<unsigned char>(line.front())) != 0 &&
             !equalIgnoringCase(std::string_view(line).substr(0, 3), "END");
    };
    const auto end = std::ranges::find_if(CONVERSIONRUN.deck, isEnd);
    if (end == CONVERSIONRUN.deck.end()) {
      say(asWarning, "Warning: The deck has no END card: it may be cut off.");
    } else if (std::any_of(end, CONVERSIONRUN.deck.end(), isCard)) {
      say(asWarning, "Warning: What stands behind the first END card is not converted.");
    }
    return true;
  }
  say(asError, {"Error: The deck can't be read to its end:", "{}", "{}"}, path, IOSTXT(status));
  return false;
}

std::string memberListName(const std::string& reports) {
  const auto mayBeReplaced = [](const std::string& name) {
    const ResolvedName file = resolveNewFileName(name + ".JNL");
    if (!file.exists) return true;
    std::error_code ignored;
    if (!std::filesystem::is_regular_file(file.path, ignored)) return false;
    std::ifstream list(file.path);
    std::string line;
    for (int i = 0; i < 2; ++i) std::getline(list, line);
    return line.find("MEMBER AND ELEMENT LIST") != std::string::npos;
  };
  std::string name = reports;
  for (int k = 1; !mayBeReplaced(name); ++k) {
    name = reports + "_MEMBERS" + (k == 1 ? "" : std::to_string(k));
  }
  if (name != reports) {
    say(asWarning, {"{}.JNL is no member list and stays as it is.", "The members are in {}.JNL"},
        reports, name);
  }
  return name;
}

bool createFiles(const std::vector<ConversionFile>& files) {
  for (const ConversionFile& file : files) {
    if (!create(file)) return false;
  }
  return true;
}

bool closeFiles(const std::vector<ConversionFile>& files, bool isComplete) {
  bool isWritten = true;
  FilesTogether together;
  for (const ConversionFile& file : files) {
    OutputLines& output = CONVERSIONRUN.output(file.output);
    if (output.unit == 0) {
      // Nothing was created yet: the user reads in the reports what was wrong with the deck.
      const bool isWanted = file.isReport && !output.kept.empty();
      if (!isWanted || !create(file)) continue;
    }
    output.unit = 0;
    if (!isComplete && !file.isReport) {
      discardFile(file.unit);
      continue;
    }
    const std::string name = fullName(file);
    const int status = CLOSRF(file.unit);
    if (status == ioSuccess) continue;
    say(asError, {"Error: The file could not be written completely:", "{}", "{}"}, name,
        IOSTXT(status));
    isWritten = false;
  }
  if (const std::string name = together.keep(); !name.empty()) {
    say(asError, {"Error: The file could not be written completely:", "{}"}, name);
    isWritten = false;
  }
  if (CONVERSIONRUN.writeStatus != ioSuccess && isWritten) {
    say(asError, {"Error: The output files could not be written completely.", "", "{}"},
        IOSTXT(CONVERSIONRUN.writeStatus));
    isWritten = false;
  }
  return isWritten;
}

}  // namespace quandel::deck
