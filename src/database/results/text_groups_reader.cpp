/*
 * Fetches a text record and unpacks its name and lines into strings. GTXT73 reads the whole
 * record, cuts it to its stated length, takes the numbers of names and lines from its first
 * values, and then lets PackedTexts walk through the texts in stored order. Names come before
 * lines, so each name has to be taken to reach the lines. storedName uses the same path with no
 * room for lines.
 */
#include <algorithm>
#include <array>
#include <cstring>
#include <utility>

#include "database/results/fetch_record.h"
#include "database/results/record.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/text_groups.h"
#include "database/storage/error_reports.h"
#include "database/storage/text_record.h"
#include "foundation/text/text_fields.h"

namespace quandel {
namespace {

constexpr std::string_view routine = "GTXT73";

// The whole record. The array grows with what is really there: the length in a damaged record may
// be anything.
int fetchWhole(std::string_view name, std::span<const int> references, int referenceCount,
               std::vector<float>& record) {
  // The buffer goes from 64 to 1024 values and doubles from there. Once it is larger than 2^28
  // values, the status is returned even if the record is still longer.
  constexpr std::size_t shortRecord = 64, longRecord = 1024;  // most are short
  record.resize(shortRecord);
  for (;;) {
    int NW = 0;
    const int status =
        GRES73(name, NW, references, referenceCount, record, static_cast<int>(record.size()));
    if (status != recordLongerThanBuffer || record.size() > std::size_t{1} << 28) return status;
    record.resize(std::max(longRecord, 2 * record.size()));
  }
}

// Takes the texts of a record one behind the other.
class PackedTexts {
 public:
  PackedTexts(std::span<const float> record, std::size_t start)
      : elements_(record.size()), at_(std::min(start, record.size())) {
    // Copies the bits and does not convert the numbers, because the values hold packed characters.
    std::memcpy(elements_.data(), record.data(), record.size_bytes());
  }
  // False when the text runs behind the end of the record.
  bool take(std::string& text) {
    if (at_ >= elements_.size()) return false;
    UnpackedText next = unpackText(std::span(elements_).subspan(at_));
    // The stored length moves the position on; a negative one counts as 0, so the position cannot
    // go back.
    at_ += static_cast<std::size_t>(std::max<std::int64_t>(next.elements, 0));
    text = trimmed(next.text);
    if (RESULTFILES.printSwitch > 2) printLine(padded(text, 72));
    return at_ <= elements_.size();
  }
  // Counted from 1, for the report of an error.
  std::size_t position() const { return at_ + 1; }

 private:
  std::vector<std::int32_t> elements_;
  std::size_t at_;
};

int decodingError(std::string_view groupName, const PackedTexts& texts, int length,
                  std::string_view name, int line, std::string_view text) {
  ReportLine(5).text("Error decoding Text record, IDGR:").text(padded(groupName, 8)).print();
  ReportLine(5)
      .text("IPB")
      .integer(static_cast<std::int64_t>(texts.position()), 12)
      .text(" NWR")
      .integer(length, 12)
      .text(" TNAME")
      .text(name)
      .print();
  ReportLine(5).text("ILINE").integer(line, 12).text(text).print();
  return errorReturn(routine, -referenceTooLarge);
}

}  // namespace

// The counts are cleared at once, so they are 0 on every early return, while TNAME and TLINES then
// keep what the caller had in them.
int GTXT73(std::string_view DGNAME, std::span<const int> IREF, int NREF, std::string& TNAME,
           int& NNAME, int MAXLIN, std::vector<std::string>& TLINES, int& NLINES) {
  NNAME = NLINES = 0;
  if (!inputFile().isDataBase()) {
    ReportLine(5)
        .text("Impossible file type for operation.")
        .text(padded(kindWord(inputFile().kind), 11))
        .print();
    return errorReturn(routine, -impossibleFileType);
  }
  if (RESULTFILES.printSwitch > 3) {
    ReportLine line(5);
    line.text("GTXT73, IDGR: ").text(padded(DGNAME, 8));
    for (const int value :
         IREF.first(std::min(IREF.size(), static_cast<std::size_t>(std::max(NREF, 1))))) {
      line.integer(value, 8);
    }
    line.print();
  }

  std::vector<float> record;
  const int fetched = fetchWhole(DGNAME, IREF, NREF, record);
  if (fetched < 0) return errorReturn(routine, fetched);
  // These three mean that there is no such text. They go back without errorReturn, so that callers
  // can simply ask whether a text exists.
  if (fetched == referenceOutsideTable || fetched == recordNotEstablished ||
      fetched == noPointerTable)
    return fetched;

  const KnownGroup known = IDGR73(DGNAME);
  if (known.recordType != textType) {
    printLine("     Impossible data group type.");
    return errorReturn(routine, -endOfResults);
  }
  const auto number = [&record](std::size_t i) { return nearestInteger(record[i - 1]); };
  const int length = number(1);
  // Drops the unused rest of the buffer, which would otherwise be unpacked as text when a count is
  // too high. At least five values stay, as many as the longer head has.
  record.resize(std::min(record.size(), static_cast<std::size_t>(std::max(length, 5))));

  int names = 0, lines = 0;
  std::size_t start = 4;
  if (known.references == 1) {
    // The code is 100 times the count plus the width: 108 is one name of 8 columns, 272 is two
    // lines of 72. The width is not needed, since each text carries its own length.
    names = std::max(number(3), 0) / 100;
    lines = std::max(number(4), 0) / 100;
  } else if (known.references == 0) {
    lines = std::max(number(4), 0);
    // Without a reference the head has five values and the fourth is the plain number of lines.
    start = 5;
  }
  if ((names > 1 || lines > MAXLIN) && RESULTFILES.printSwitch > 2)
    printLine("     Data group longer than buffer.");
  lines = std::clamp(lines, 0, std::max(MAXLIN, 0));

  PackedTexts texts(record, start);
  // With room for lines but none stored, TLINES gets one empty line while NLINES stays 0. Go by
  // NLINES, not by the size of the vector.
  TLINES.assign(lines == 0 && MAXLIN > 0 ? 1 : 0, std::string());
  NNAME = std::min(names, 1);
  NLINES = lines;
  std::string dropped;  // name lines behind the first one
  for (int i = 1; i <= names; ++i) {
    if (!texts.take(i == 1 ? TNAME : dropped))
      return decodingError(DGNAME, texts, length, TNAME, 0, "");
  }
  for (int i = 1; i <= lines; ++i) {
    std::string line;
    if (!texts.take(line)) {
      // Counts the lines that were unpacked completely; these stay in TLINES.
      NLINES = i - 1;
      return decodingError(DGNAME, texts, length, TNAME, i, line);
    }
    TLINES.push_back(std::move(line));
  }
  return known.status;
}

// Asks for 0 lines, so nothing behind the names is unpacked. A record that is there but has no
// name gives exists = false.
StoredName storedName(std::string_view group, int reference) {
  StoredName name;
  std::vector<std::string> lines;
  int names = 0, lineCount = 0;
  name.status = GTXT73(group, std::array{reference}, 1, name.text, names, 0, lines, lineCount);
  name.exists = names > 0;
  return name;
}

}  // namespace quandel
