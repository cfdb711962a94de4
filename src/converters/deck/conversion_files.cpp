/*
 * Finds and reads the deck, checks that it can become a model, and creates and closes the output
 * files. readDeckFile fills CONVERSIONRUN.deck up to the first END card, and hasJoints and
 * tellSeaFile look at those lines, so they come after it. Output waits in CONVERSIONRUN until
 * createFiles opens the units and hands the lines over. closeFiles comes last: it ends each open
 * unit and, after an abandoned run, keeps the reports but discards the other files. reportName
 * steers reports away from files that are not earlier reports.
 */
#include "converters/deck/conversion_files.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <map>
#include <span>
#include <utility>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/deck_lines.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/replaced_files.h"
#include "platform/file_names.h"
#include "platform/io_status.h"
#include "platform/record_files.h"
#include "workspace/write_dialogue.h"

namespace quandel::deck {

namespace {

std::string fullName(const ConversionFile& file) {
  std::string name;
  FILNAM(file.prefix, file.name, file.extension, name);
  return name;
}

bool create(const ConversionFile& file) {
  OutputLines& output = CONVERSIONRUN.output(file.output);
  // The waiting lines go along, because a file that already holds just these lines may be replaced
  // even without a report mark.
  const std::string name = reportName(file.name, file.extension, output.kept);
  const int status = OPENRF(file.unit, file.prefix, name, file.extension, "NEW", "FORMATTED");
  if (status != ioSuccess) {
    SACSMSG(messages::openingFailed);
    say(asError, {"FILE:", "{}", "{}"}, fullName(file), IOSTXT(status));
    return false;
  }
  output.unit = file.unit;
  // The unit is set before this, so that put has a file to write to. The exchange empties kept
  // first: the loop walks over its own list, which put can't change, and no line waits twice.
  for (const std::string& line : std::exchange(output.kept, {})) put(file.output, line);
  return true;
}

}  // namespace

// Prefers the name as typed if it has an extension or if there is no file with the usual one. With
// BOTH and BOTH.INP on disk, "BOTH" finds BOTH.INP. Folders don't count, so a folder JACKET does
// not hide JACKET.INP.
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
    // "JACKET.INP" has 10 characters and ".INP" 4, so the first 6 name the reports. The minimum
    // keeps the length from going below zero for names shorter than the extension.
    const std::size_t length = typed.size() - std::min(typed.size(), extension.size());
    const bool isUsual = equalIgnoringCase(std::string_view(typed).substr(length), extension);
    return {asTyped, isUsual ? typed.substr(0, length) : asTyped};
  }
  return {isFile(withExtension) ? withExtension : "", typed};
}

namespace {

// A title may begin with END, too, and then is a remark: no deck ends in front of its joints.
void keepTitle(std::vector<std::string>& deck) {
  const auto firstJoint = std::ranges::find(deck, "JOIN", cardKey);
  if (firstJoint == deck.end()) return;
  for (auto line = deck.begin(); line != firstJoint; ++line) {
    // A line that is just END stays an END card even here, and the deck then ends in front of its
    // joints. Without joints nothing is changed at all.
    if (endsDeck(*line) && *line != "END") line->insert(0, "* ");
  }
}

// What stands behind the first END card, as when a model and its sea file were joined. Cards are
// named and counted, other text changes nothing.
void leaveOut(std::span<const std::string> lines) {
  std::map<std::string_view, int> cards;
  bool hasText = false;
  for (const std::string& line : lines) {
    if (isPassedOver(line) || endsDeck(line)) continue;
    // A line that starts with a letter is enough for the general warning; the cards below are told
    // with their numbers instead.
    hasText |= std::isalpha(static_cast<unsigned char>(line.front())) != 0;
    const CardKind* kind = kindOf(line);
    if (kind == nullptr || isTitle(line) || isOfChecks(line) || isHeadLine(line)) continue;
    // Kinds are counted under the first word of their name, so kinds that differ only behind the
    // blank share one count.
    ++cards[kind->name.substr(0, kind->name.find(' '))];
  }
  constexpr std::string_view text =
      "Warning: What stands behind the first END card is not converted";
  if (cards.empty()) {
    if (hasText) say(asHarmless, "{}.", text);
    return;
  }
  std::string list;
  int all = 0;
  for (const auto& [name, count] : cards) {
    // Counts of 3 and 2 for kinds A and B give " 3 A, 2 B", and all becomes 5. The map puts the
    // names in alphabetical order.
    list += (list.empty() ? " " : ", ") + std::to_string(count) + " " + std::string(name);
    all += count;
  }
  say(asLost(0), {"{}:", "{}"}, text, list);
  nameLeftOut(Output::log, {text, list}, all);
}

// A deck without its END card may have lost any number of cards, and a part of the last one.
void nameMissingEnd(std::span<const std::string> deck) {
  // Searches from the back for the last line that is not blank. A deck of blank lines only has
  // none, and nothing is said.
  const auto last = std::find_if_not(deck.rbegin(), deck.rend(), isBlank);
  if (last == deck.rend() || endsDeck(trimmedBoth(*last))) return;  // an END behind a blank
  constexpr std::string_view text =
      "Warning: The deck has no END card. It is cut off behind this one:";
  say(asLost(0), {text, "{}"}, *last);
  nameLeftOut(Output::log, {text, *last});
}

}  // namespace

bool readDeckFile(int unit, const std::string& path) {
  int status = OPNFIL(unit, "", path, "", "READ", "FORMATTED");
  if (status == ioSuccess) {
    status = readDeck(unit, CONVERSIONRUN.deck);
    (void)CLOSUN(unit);  // it was only read
    // The unit is noted even when reading failed, but not when the file could not be opened.
    CONVERSIONRUN.inputUnit = unit;
  }
  if (status == ioSuccess) {
    // Has to come before the search for the END card, or a title such as "END BAY" could cut off
    // the whole model.
    keepTitle(CONVERSIONRUN.deck);
    std::vector<std::string>& deck = CONVERSIONRUN.deck;
    const auto end = std::ranges::find_if(deck, endsDeck);
    if (end == deck.end()) {
      nameMissingEnd(deck);
    } else {
      // Looks at the lines while they still exist: the span points into the deck, and the erase
      // ends it. The END card itself stays as the last line.
      leaveOut({end + 1, deck.end()});
      deck.erase(end + 1, deck.end());
    }
    return true;
  }
  say(asError, {"Error: The deck can't be read to its end:", "{}", "{}"}, path, IOSTXT(status));
  return false;
}

bool hasJoints(std::string_view program) {
  const auto isOf = [](std::string_view key) {
    // A head line has the key of its cards but holds no data, so a deck with nothing but the head
    // line of its joints has no joints.
    return [key](const std::string& line) { return cardKey(line) == key && !isHeadLine(line); };
  };
  const std::vector<std::string>& deck = CONVERSIONRUN.deck;
  if (std::ranges::any_of(deck, isOf("JOIN"))) return true;
  if (std::ranges::any_of(deck, isOf("FILE")) || std::ranges::any_of(deck, isLoadCase)) {
    say(asError, {"Error: The deck has loads, but no joints: its model is in another file.",
                  "The page docs/decks.md tells how to join the two."});
  } else {
    say(asError, "Error: The file has no joints: it is no {} deck, or it is cut off.", program);
  }
  return false;
}

void tellSeaFile(const std::string& path) {
  constexpr std::string_view ofModel = "SACINP", ofSea = "SEAINP";
  const auto isFileCard = [](const std::string& line) { return cardKey(line) == "FILE"; };
  // The last place counts: "sacinp/sacinp.a" becomes "sacinp/seainp.a", and the folder keeps its
  // name. A FILE card in the deck shows that loads were joined already, and nothing is said.
  const std::size_t place = upperCase(path).rfind(ofModel);
  if (place == std::string::npos || std::ranges::any_of(CONVERSIONRUN.deck, isFileCard)) return;
  std::string sea = path;
  for (std::size_t i = 0; i < ofSea.size(); ++i) {
    const char letter = ofSea[i];
    const bool isSmall = std::islower(static_cast<unsigned char>(path[place + i])) != 0;
    // Each letter takes the case of the one it replaces, so "Sacinp.a" gives "Seainp.a", which
    // matters where file names tell case apart. Both words have six letters, so the rest of the
    // path stays in place.
    sea[place + i] = isSmall ? static_cast<char>(std::tolower(letter)) : letter;
  }
  std::error_code ignored;
  if (!std::filesystem::is_regular_file(sea, ignored)) return;
  say(asNews,
      {"WARNING: THE LOAD CASES IN {} ARE NOT CONVERTED.",
       "         THE PAGE docs/decks.md TELLS HOW TO JOIN IT WITH THE MODEL."},
      sea);
}

namespace {

// What tells an earlier report from a file that the user or an analysis has put there.
enum class Where { FirstLine, SomeLine, EveryLine };
struct ReportMark {
  std::string_view extension;
  Where where;
  std::string_view text;  // but for some line, the line begins with it
};
// An extension may have several marks, and one that fits is enough. Extensions that are not in
// this table are never renamed by reportName.
constexpr ReportMark reportMarks[] = {
    {".JNL", Where::SomeLine, "MEMBER AND ELEMENT LIST"},
    {".LOG", Where::SomeLine, "Summary of unprocessed data follows:"},
    {".CHK", Where::SomeLine, "Estimated and actual need for memory related to loads"},
    {".CHK", Where::SomeLine, "==> KAVEL LoadCase:"},
    {".USF", Where::EveryLine, "MISOIEP "},
    {".BRK", Where::FirstLine, "BREKA"},
    {".CMB", Where::FirstLine, "BGRAV "},
    {".CMB", Where::FirstLine, "BNLOAD "},
    {".CMB", Where::FirstLine, "BELOAD1 "},
    {".CMB", Where::FirstLine, "TDLOAD "},
};

bool hasMark(const std::string& path, const ReportMark& mark) {
  std::ifstream text(path);
  std::string line;
  while (std::getline(text, line)) {
    const bool isThere = mark.where == Where::SomeLine ? line.find(mark.text) != line.npos
                                                       : line.starts_with(mark.text);
    // The first line that settles the matter ends the search: one with the mark for SomeLine, one
    // without it for EveryLine. For FirstLine this line answers yes and the next one no.
    if (isThere != (mark.where == Where::EveryLine)) return isThere;
    if (mark.where == Where::FirstLine) return isThere;
  }
  // Reaching the end means that no line had the mark for SomeLine, but that none lacked it for
  // EveryLine.
  return mark.where == Where::EveryLine;
}

bool hasLines(const std::string& path, std::span<const std::string> lines) {
  std::ifstream text(path);
  std::string line;
  for (const std::string& expected : lines) {
    if (!std::getline(text, line) || trimmed(line) != trimmed(expected)) return false;
  }
  // The file must end with the last expected line; one line more makes it a different file.
  return !std::getline(text, line);
}

// One reason is enough: there is no such file, it is empty, it is known as an output, it holds the
// same lines already, or it has a mark of its extension. A folder or another thing that is no
// regular file is refused.
bool mayBeReplaced(const std::string& name, std::string_view extension,
                   std::span<const std::string> lines) {
  const ResolvedName file = resolveNewFileName(name + std::string(extension));
  if (!file.exists) return true;
  std::error_code ignored;
  if (!std::filesystem::is_regular_file(file.path, ignored)) return false;
  return std::filesystem::file_size(file.path, ignored) == 0 ||
         factsOfOutput(file.path).isKnown() || hasLines(file.path, lines) ||
         std::ranges::any_of(reportMarks, [&](const ReportMark& mark) {
           return mark.extension == extension && hasMark(file.path, mark);
         });
}

}  // namespace

std::string reportName(const std::string& name, std::string_view extension,
                       std::span<const std::string> lines) {
  if (std::ranges::find(reportMarks, extension, &ReportMark::extension) == std::end(reportMarks))
    return name;
  const bool isMemberList = extension == ".JNL";
  std::string free = name;
  // Tries B, B_REPORT, B_REPORT2, B_REPORT3 and so on until a name is free or holds an earlier
  // report. The number 1 is not written.
  for (int k = 1; !mayBeReplaced(free, extension, lines); ++k) {
    free = name + (isMemberList ? "_MEMBERS" : "_REPORT") + (k == 1 ? "" : std::to_string(k));
  }
  if (free != name) {
    say(asHarmless,
        {isMemberList ? "{}{} is no member list and stays as it is."
                      : "{}{} is no earlier report and stays as it is.",
         isMemberList ? "The members are in {}{}" : "This report is in {}{}"},
        name, extension, free, extension);
  }
  return free;
}

bool createFiles(const std::vector<ConversionFile>& files) {
  for (const ConversionFile& file : files) {
    // Stops at the first failure. Files created before it stay open with their unit set, so
    // closeFiles still has to run.
    if (!create(file)) return false;
  }
  return true;
}

bool closeFiles(const std::vector<ConversionFile>& files, bool isComplete) {
  bool isWritten = true;
  // Stands before the loop so that it is there when the first file closes; its keep() below then
  // answers with the name of a file that failed, or with nothing.
  FilesTogether together;
  for (const ConversionFile& file : files) {
    OutputLines& output = CONVERSIONRUN.output(file.output);
    if (output.unit == 0) {
      // Nothing was created yet: the user reads in the reports what was wrong with the deck.
      const bool isWanted = file.isReport && !output.kept.empty();
      if (!isWanted || !create(file)) continue;
    }
    // The output counts as closed from here on, whether the file is discarded, closed or fails to
    // close.
    output.unit = 0;
    if (!isComplete && !file.isReport) {
      discardFile(file.unit);
      continue;
    }
    // Asked while the unit is still open, because the message about a failed close needs it.
    const std::string name = finalFileName(file.unit);
    const int status = CLOSRF(file.unit);
    // A failure does not end the loop: the remaining units have to be closed, too.
    if (status == ioSuccess) continue;
    say(asError, {"Error: The file could not be written completely:", "{}", "{}"}, name,
        IOSTXT(status));
    isWritten = false;
  }
  if (wasEndedBeforeNaming("CONVERT")) return false;
  if (const std::string name = together.keep(); !name.empty()) {
    say(asError, {"Error: The file could not be written completely:", "{}"}, name);
    isWritten = false;
  }
  // Only told when no other message has named a failed file, so that the user doesn't read of one
  // trouble twice.
  if (CONVERSIONRUN.writeStatus != ioSuccess && isWritten) {
    say(asError, {"Error: The output files could not be written completely.", "", "{}"},
        IOSTXT(CONVERSIONRUN.writeStatus));
    isWritten = false;
  }
  return isWritten;
}

}  // namespace quandel::deck
