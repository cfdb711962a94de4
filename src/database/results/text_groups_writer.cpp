/*
 * Stores a name and text lines as one record in the data base, or as a card and separate lines on
 * an Interface File. PTXT73 looks the group up, creates a table in the data base for an unknown
 * one, gathers its arguments in a Text and builds the record in one of two layouts, depending on
 * whether the group has a reference. The data base takes this record whole. For an Interface File
 * its first values make the card, and the lines are written from the Text. The width must be
 * settled before the record is built, since the head and the padding use it.
 */
#include <algorithm>
#include <array>

#include "database/results/interface_file_codec.h"
#include "database/results/interface_file_writer.h"
#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "database/results/store_record.h"
#include "database/results/text_groups.h"
#include "database/storage/error_reports.h"
#include "database/storage/text_record.h"
#include "foundation/text/text_fields.h"

namespace quandel {
namespace {

// Shorter names are filled with blanks to this width.
constexpr std::size_t shortestName = 8;

// A text as it is stored: its name, `nameCount` times, and its lines, each `width` columns wide.
struct Text {
  std::string name;
  int nameCount = 0;
  // A view of the caller's lines, which must outlive this object.
  std::span<const std::string> lines;
  std::size_t width = 0;

  std::size_t nameWidth() const { return std::min(name.size(), longestGroupLine); }
  // Group records are held to longestGroupLine here, whereas plain records store the full width.
  std::size_t lineWidth() const { return std::min(width, longestGroupLine); }
  int lineCount() const { return static_cast<int>(lines.size()); }
};

// How many texts of how many characters.
float textSizeCode(int count, std::size_t width) {
  return count == 0 ? 0 : static_cast<float>(100 * count + static_cast<int>(width));
}

void trace(std::string_view line, int column) {
  if (RESULTFILES.printSwitch > 2) ReportLine(column).text(line).print();
}

// Adds one packed text at the end of the record. Its elements are put into the float values
// through setTextElement, not converted to numbers.
void append(std::vector<float>& record, std::string_view line) {
  std::array<std::int32_t, maximumTextElements> elements{};
  const int count = packText(line, elements);
  for (int i = 0; i < count; ++i) setTextElement(record.emplace_back(), elements[i]);
}

// The record of a group with a reference: its length, the reference, two line codes, the texts.
std::vector<float> referencedRecord(const Text& text, float reference) {
  std::vector<float> record{0, reference, textSizeCode(text.nameCount, text.nameWidth()),
                            textSizeCode(text.lineCount(), text.lineWidth())};
  for (int i = 0; i < text.nameCount; ++i) append(record, text.name.substr(0, text.nameWidth()));
  for (const std::string& line : text.lines) append(record, padded(line, text.lineWidth()));
  // Set last, when the size is known; it counts itself. One name of 8 columns and no lines give 4
  // + 3 = 7.
  record[0] = static_cast<float>(record.size());
  return record;
}

// The record of TEXT and DATE: its length, two identifying values, number and length of the lines.
std::vector<float> plainRecord(const Text& text, std::array<float, 2> identity) {
  std::vector<float> record{0, identity[0], identity[1], static_cast<float>(text.lines.size()),
                            static_cast<float>(text.width)};
  for (const std::string& line : text.lines) append(record, padded(line, text.width));
  record[0] = static_cast<float>(record.size());
  return record;
}

// The same on an Interface File, where the texts are lines of their own.
int writeReferenced(ResultFileSlot& file, std::string_view name, const Text& text,
                    std::span<const float> record) {
  std::array<float, 4> head;
  std::copy_n(record.begin(), head.size(), head.begin());
  // On a formatted file the length covers the four values of the card alone, because the texts
  // follow as lines.
  if (file.isFormatted()) head[0] = 4;
  int io = writeCard<float>(file, name, head, isWide(file));
  // The first failure stays in io and stops further writing, while the trace still shows the
  // remaining lines. The line is taken by value, so cutting it leaves the caller's text as it is.
  const auto write = [&](std::string line, std::size_t width) {
    cutLine(file, name, longestGroupLine, line);
    if (io == 0) io = writeTextLine(file, padded(line, width), false);
    trace(line, 8);
  };
  for (int i = 0; i < text.nameCount; ++i) write(text.name, text.nameWidth());
  for (const std::string& line : text.lines) write(line, text.lineWidth());
  return io;
}

int writePlain(ResultFileSlot& file, std::string_view name, const Text& text,
               std::span<const float> record) {
  std::array<float, 4> head;
  // Starts at the second value: this card has the two identifying values, the number of lines and
  // their width, but no record length.
  std::copy_n(record.begin() + 1, head.size(), head.begin());
  // The card must not announce more columns than a line can have here.
  head[3] = std::min<float>(head[3], longestPlainLine);
  int io = writeCard<float>(file, name, head, isWide(file));
  for (const std::string& line : text.lines) {
    std::string shown = padded(line, text.width);
    cutLine(file, name, longestPlainLine, shown);
    // On a card a short line stands at the right.
    if (file.isFormatted() && text.width < longestPlainLine)
      shown = rightAligned(shown, longestPlainLine);
    if (io == 0) io = writeTextLine(file, shown, true);
    trace(line, 8);
  }
  return io;
}

}  // namespace

int PTXT73(std::string_view DGNAME, std::span<const int> IREF, int NREF, std::string_view TNAME,
           int NNAME, const std::vector<std::string>& TLINES, int NLINES, int LINEWIDTH) {
  ResultFileSlot& file = outputFile();
  if (file.isFree()) {
    printLine("     Impossible file type.");
    return errorReturn("PTXT73", -impossibleFileType);
  }

  // A data base is asked through the writing side, an Interface File through IDGR73.
  const KnownGroup known = file.isDataBase() ? IDGW73(DGNAME) : IDGR73(DGNAME);
  int references = known.references, IREC = known.recordType;
  if (known.status == unknownDataGroup) {
    // An unknown group becomes a text group with one reference. The data base needs a table before
    // the record can be stored; on an Interface File these assumed values are enough.
    references = 1;
    IREC = textType;
    if (file.isDataBase()) {
      const int created = PTAB73(DGNAME, std::array{-1, 0, 0}, 10 * textType + references);
      if (created < 0) return created;
    }
  }
  if (IREC != textType) {
    printLine("     Impossible data group type.");
    return errorReturn("PTXT73", -endOfResults);
  }
  if (references > 1) {
    // Nobody could read such a text.
    ReportLine(5).text("Unsupported data group type. IDGR: ").text(padded(DGNAME, 8)).print();
    return 0;
  }

  Text text;
  // The name is as wide as its text without trailing blanks, but at least 8 columns: 5 characters
  // give 8, and 12 stay 12.
  text.name = padded(TNAME, std::max(trimmed(TNAME).size(), shortestName));
  text.nameCount = std::max(NNAME, 0);
  // NLINES may be negative or larger than the vector; the view never goes past the lines that
  // exist.
  const auto lineCount = std::clamp<std::int64_t>(NLINES, 0, std::ssize(TLINES));
  text.lines = std::span(TLINES).first(lineCount);
  text.width = static_cast<std::size_t>(std::max(LINEWIDTH, 1));
  // The longest line widens all of them: LINEWIDTH 72 with a line of 80 characters gives 80. So no
  // line is wider than the width that the record states.
  for (const std::string& line : text.lines) text.width = std::max(text.width, line.size());

  // References that the caller did not pass count as 0.
  const auto reference = [&](std::size_t i) {
    return i < IREF.size() ? static_cast<float>(IREF[i]) : 0;
  };
  // A plain record has two identifying values; when NREF is 1 the second is 0, even if IREF holds
  // more.
  std::vector<float> record = references == 1
                                  ? referencedRecord(text, reference(0))
                                  : plainRecord(text, {reference(0), NREF == 1 ? 0 : reference(1)});
  if (file.isDataBase()) {
    int LREC = record.size();
    return PRES73(DGNAME, LREC, record, LREC);
  }
  const std::string_view name = trimmed(DGNAME.substr(0, 8));
  // The record serves here for its head; the texts are padded anew from the Text.
  const int io = references == 1 ? writeReferenced(file, name, text, record)
                                 : writePlain(file, name, text, record);
  return io == 0 ? 0 : errorReturn("PTXT73", reportWriteError(file, io));
}

}  // namespace quandel
