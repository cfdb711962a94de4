/*
 * Reads a text table of time steps and stores it in the working file as series: one row of times,
 * and one row of values for each component, in parts of up to 1000 steps. MOVESW prepares the
 * groups, then storeTable fetches step after step from GRECSW, and SeriesTable gathers them until
 * a part is full. The records that describe the series follow the last part, and the names come
 * after them. A step whose rows are full shows its end only by the line behind it, so that line
 * waits in TABLEREADER for the next call. TABLEREADER also carries the length of the last row and
 * the counts of what was lost, so two tables cannot be read in turns.
 */
#include <algorithm>
#include <cctype>
#include <cmath>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "database/results/case_attributes.h"
#include "database/results/data_group_catalogue.h"
#include "database/results/fetch_record.h"
#include "database/results/pointer_tables.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "database/results/text_groups.h"
#include "foundation/mathematics/rounded_distances.h"
#include "foundation/messages/message_library.h"
#include "foundation/shell_services.h"
#include "foundation/text/number_text.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "kiftool/whole_record.h"
#include "platform/io_status.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"
#include "shell/files/read_files.h"
#include "shell/files/time_table.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"

namespace quandel {

// GRECSW has no argument for its state between two calls, so it stands here. MOVESW calls begin()
// before the first step, since a table that was given up halfway may have left a kept line behind.
TableReader TABLEREADER;

// --- lines ----------------------------------------------------------------------------------

namespace {

// The signs matter: storeTable takes a status above 0 as the end of the table and one below 0 as a
// failure.
constexpr int endOfTable = 7501, tableReadError = -7526;
// A line with something in these columns begins a step. One that is blank there continues the step
// before it.
constexpr std::size_t timeColumns = 10;

void print(std::string_view line) { OUTLIN(-1, -1, line); }
void endPrint() { OUTLIN(0, -1, ""); }

bool endsTable(std::string_view line) {
  const std::string name = padded(line, 8);
  return name == "IEND    " || name == "ENDFILE ";
}

bool isSeparator(char c) { return c == ' ' || c == ',' || c == '\t'; }
bool isDigit(char c) { return c >= '0' && c <= '9'; }

// Else the line is a heading or a note.
bool beginsWithNumber(std::string_view line) {
  // Signs and points are passed over, so "-.5" counts as a number too.
  const std::size_t first = line.find_first_not_of(" \t+-.");
  return first != line.npos && isDigit(line[first]);
}

// "0,5  1,25": these commas separate no numbers.
bool hasDecimalCommas(std::string_view line) {
  line = trimmedBoth(line);
  if (line.find('.') != line.npos || line.find_first_of(" \t") == line.npos) return false;
  for (std::size_t at = line.find(','); at != line.npos; at = line.find(',', at + 1))
    if (at == 0 || !isDigit(line[at - 1]) || at + 1 == line.size() || !isDigit(line[at + 1]))
      return false;
  return line.find(',') != line.npos;
}

// The numbers of a line, separated by blanks or commas, at most as many as fit. "3*0.5" stands for
// three numbers, a "/" ends them. -1 when something there is no number.
int readNumbers(std::string_view line, std::span<double> numbers) {
  // Split at its commas, "0,5  1,25" would give the four numbers 0, 5, 1 and 25, so the whole line
  // is refused.
  if (hasDecimalCommas(line)) return -1;
  std::size_t found = 0;
  for (std::size_t at = 0;;) {
    while (at < line.size() && isSeparator(line[at]) && line[at] != ',') ++at;
    if (at == line.size() || line[at] == '/') break;
    if (found == numbers.size()) {
      ++TABLEREADER.linesTooLong;
      break;
    }
    std::size_t end = at;
    while (end < line.size() && !isSeparator(line[end]) && line[end] != '/') ++end;
    std::string_view item = line.substr(at, end - at);

    std::int64_t repeat = 1;
    if (const std::size_t star = item.find('*'); star != item.npos) {
      // "3*0.5" leaves a repeat of 3 and the item "0.5". "0*1" is refused here, and "3*" below,
      // because its item is empty.
      if (readInteger(item.substr(0, star), repeat) != ioSuccess || repeat < 1) return -1;
      item.remove_prefix(star + 1);
    }
    double value = 0;
    // The values are kept as floats, so a number that is finite only as a double, such as 1E39, is
    // refused too.
    if (item.empty() || readReal(item, value) != ioSuccess ||
        !std::isfinite(static_cast<float>(value)))
      return -1;
    for (; repeat > 0 && found < numbers.size(); --repeat) numbers[found++] = value;
    // The rest of the count has found no room: with places for 6 numbers, "8*1" fills them and
    // leaves 2. The line counts as too long, but the numbers that fit are kept.
    if (repeat > 0) {
      ++TABLEREADER.linesTooLong;
      break;
    }

    at = end;
    while (at < line.size() && isSeparator(line[at]) && line[at] != ',') ++at;
    // One comma is passed, with the blanks around it. A second one stays and makes the next item
    // empty, so "1,,2" gives -1, and 2 does not move into the place of the missing value. A comma
    // at the end of the line is accepted.
    if (at < line.size() && line[at] == ',') ++at;
  }
  return found;
}

// The next line, the one kept first. An I/O status.
int nextLine(int unit, std::string& line) {
  if (!TABLEREADER.hasKeptLine) return readLine(unit, line);
  TABLEREADER.hasKeptLine = false;
  line = std::move(TABLEREADER.keptLine);
  return ioSuccess;
}

// There is room for one line. GRECSW takes it out through nextLine before readFurtherRows can keep
// another, so none is overwritten.
void keepLine(const std::string& line) {
  TABLEREADER.keptLine = line;
  TABLEREADER.hasKeptLine = true;
}

// A number that ends with the file may be half of one, when its line is shorter than those that
// stand at this place in all other steps. Else the program that wrote it ends no last line. Lines
// grow with the time, but numbers with an exponent have as many digits each.
void compareLength(std::string_view line, int row, int unit) {
  const std::string_view text = trimmed(line);
  // Without a separator, npos + 1 is 0, and the whole text is the number.
  std::string_view number = text.substr(text.find_last_of(" \t,") + 1);
  // The sign does not count, or else "1.5E+00" would look cut off beside "-1.5E+00".
  number.remove_prefix(std::min(number.find_first_not_of("+-"), number.size()));
  const bool hasExponent = number.find_first_of("EeDd") != number.npos;
  TableReader::Lengths& shortest = TABLEREADER.shortest[row];
  // Nothing is shorter than the 0 of a place not seen before, so the first step passes. When the
  // shortest number so far is "1.25E+01", with 8 characters, "1.25E+0" has 7 and is shorter.
  const bool isShorter = text.size() < shortest.line || number.size() < shortest.number;
  // Set anew for each row, so it tells of the last row read. A separator behind the number shows
  // that the number is complete. The line must not be empty here, and both callers have passed
  // over blank ones.
  TABLEREADER.mayBeCutOff = lineWasCutOff(unit) && !isSeparator(line.back()) && isShorter;
  // A number without an exponent enters 0, and the smallest length stays. From then on, only the
  // lengths of the lines are compared at this place.
  const TableReader::Lengths own = {text.size(), hasExponent ? number.size() : 0};
  shortest = shortest.line == 0 ? own
                                : TableReader::Lengths{std::min(own.line, shortest.line),
                                                       std::min(own.number, shortest.number)};
}

// "*****" and "NaN" are what programs write for a number that has no room or no value.
bool beginsWithLostNumber(std::string_view line) {
  line = trimmedBoth(line);
  const std::size_t sign = line.find_first_not_of("+-"),
                    end = std::min(line.find_first_of(" \t,"), line.size());
  if (sign >= end) return false;
  const std::string item = upperCase(line.substr(sign, end - sign));
  const bool isLost = (item.size() > 1 && item.find_first_not_of('*') == item.npos) ||
                      item == "NAN" || item == "INF" || item == "INFINITY";
  std::array<double, 1 + tableColumns> others{};
  // Numbers must follow: "***** 1.5 2.5" is a lost number, but the heading "*** RESULTS ***" is
  // not.
  return isLost && readNumbers(line.substr(end), others) > 0;
}

// Headings come here too. Only a line that seems to have held numbers adds to unreadableNumbers,
// which reportTable takes as a loss.
void showUnreadable(std::string_view line) {
  print(" " + std::string(line));
  endPrint();
  ++TABLEREADER.unreadableLines;
  if (beginsWithNumber(line) || beginsWithLostNumber(line)) ++TABLEREADER.unreadableNumbers;
}

// Clears what GRECSW looks at first, so that a further call reads on from the unit, for instance
// behind an IEND line.
int endTable() {
  TABLEREADER.hasKeptLine = TABLEREADER.fileEnded = false;
  print("     End of table file.");
  endPrint();
  return endOfTable;
}

int reportReadError(int unit, int io) {
  print("     Fortran unit    " + integerColumns(unit, 4));
  print("     Fortran I/O Status value:" + integerColumns(io, 6));
  print(" *** ERROR RETURN FROM GRECSW, ERROR FLAG =" + integerColumns(tableReadError, 6));
  endPrint();
  say(asError, IOSTXT(io));
  return tableReadError;
}

// Rows behind a time line with six values. An I/O status; the end of the file is kept for the next
// call.
int readFurtherRows(TableRows& v, int& l, int unit) {
  std::string line;
  for (;;) {
    const int io = readLine(unit, line);
    // The rows read so far make a step, so the end of the file is no failure here. The flag lets
    // the next call end the table without reading again.
    if (io == ioEndOfFile) TABLEREADER.fileEnded = true;
    if (io != ioSuccess) return io == ioEndOfFile ? ioSuccess : io;
    if (isBlank(line)) continue;
    const bool continues = isBlank(std::string_view(line).substr(0, timeColumns));
    // When the rows are full, the loop still reads on to the next line with a time and counts what
    // it drops. Without this test it would write behind the last row of v.
    if (!continues || l == tableRows) {
      if (continues) {
        ++TABLEREADER.linesTooMany;  // they belong to no step
        continue;
      }
      keepLine(line);
      return ioSuccess;
    }
    std::array<double, tableColumns> row{};
    const int found = readNumbers(line, row);
    if (found < 0) {
      showUnreadable(line);
      continue;
    }
    compareLength(line, l, unit);
    std::ranges::copy(row, v[l++].begin());
    TABLEREADER.valuesInLastRow = found;
    // A row with free places ends the step, and the next line stays unread. If that line is a
    // continuation, GRECSW meets it with no step open.
    if (found < tableColumns) return ioSuccess;
  }
}

}  // namespace

// Reads one time step and returns 0, endOfTable or tableReadError. Places in V without a value
// hold 0. NV counts the values on the time line alone. For the last of the L rows, the number is
// in TABLEREADER.valuesInLastRow, and SeriesTable::add uses that one.
int GRECSW(float& TIME, TableRows& V, int& L, int& NV, int UNIT) {
  std::string line;
  for (;;) {
    if (TABLEREADER.fileEnded) return endTable();
    const int io = nextLine(UNIT, line);
    if (io == ioEndOfFile) return endTable();
    if (io != ioSuccess) return reportReadError(UNIT, io);
    if (endsTable(line)) return endTable();
    // No step is open that this line could continue. A number here is counted as a line too many,
    // other text is passed over, and so a time must begin within the first columns.
    if (isBlank(std::string_view(line).substr(0, timeColumns))) {
      if (beginsWithNumber(line)) ++TABLEREADER.linesTooMany;
      continue;
    }

    std::array<double, 1 + tableColumns> numbers{};
    const int found = readNumbers(line, numbers);
    if (found < 1) {
      showUnreadable(line);
      continue;
    }
    // TIME is rounded to a float. The double stays in TABLEREADER, where add() takes it for
    // roundedSteps.
    TIME = TABLEREADER.time = numbers[0];
    V = {};
    std::copy(numbers.begin() + 1, numbers.end(), V[0].begin());
    compareLength(line, 0, UNIT);
    L = 1;
    NV = TABLEREADER.valuesInLastRow = found - 1;
    if (NV < tableColumns) return 0;
    const int further = readFurtherRows(V, L, UNIT);
    return further == ioSuccess ? 0 : reportReadError(UNIT, further);
  }
}

// --- the table as series --------------------------------------------------------------------

namespace {

constexpr int stepsInPart = 1000;

// How many components a time step has; below 0 for a layout that means nothing.
int componentsOf(int lines, int valuesOnLastLine) {
  // The rows before the last are full: with 6 columns, 2 lines and 4 values on the last give 6 + 4
  // = 10 components. A step of 3 or 4 lines gives -1 and is left out by add().
  const bool isLayout = lines == 1 || lines == 2 || lines == 5;
  return isLayout ? (lines - 1) * tableColumns + valuesOnLastLine : -1;
}

struct SeriesTable {
  int firstSeries = 0, abscissa = 0, firstOrdinate = 0;  // the highest numbers there are
  int components = 0;
  int part = 1;
  // These count over all parts, while stepsHeld() tells of the current part.
  int steps = 0, leftOut = 0;
  float earliest = 0, latest = 0;
  std::vector<float> times;  // each with room for the numbers in front of the values
  std::vector<std::vector<float>> values;
  RoundedSteps roundedSteps;

  // Empties the part but keeps the number of components and the totals. storePart fills three of
  // the four places in front, and the fourth stays 0.
  void beginPart() {
    times.assign(4, 0.0F);
    for (std::vector<float>& component : values) component.assign(4, 0.0F);
  }
  int stepsHeld() const { return times.size() - 4; }

  // A step must have as many values as the first one: a series without a value there would be
  // wrong.
  void add(float time, const TableRows& rows, int lines) {
    const int count = componentsOf(lines, TABLEREADER.valuesInLastRow);
    // The first step with a usable layout sets the number of components. Nothing was added before
    // it, so the times and the values begin with equal lengths.
    if (components == 0 && count > 0) {
      components = count;
      values.assign(count, std::vector<float>(4, 0.0F));
    }
    if (count <= 0 || count != components) {
      ++leftOut;
      return say(asLost(1),
                 "WARNING: TIME STEP IS LEFT OUT, ITS NUMBER OF VALUES DIFFERS. TIME =", time);
    }
    if (TABLEREADER.mayBeCutOff) {
      ++leftOut;
      return say(asLost(1),
                 {"WARNING: TIME STEP IS LEFT OUT, ITS LAST NUMBER MAY BE CUT OFF. TIME = {}",
                  "THE LAST LINE HAS NO LINE END. IT OR ITS NUMBER IS SHORTER THAN ALL OTHERS.",
                  "IF IT IS WHOLE, GIVE IT A LINE END, AND READ THE TABLE AGAIN."},
                 time);
    }
    times.push_back(time);
    // With 6 columns, i = 7 is the second value of the second row.
    for (std::size_t i = 0; i < values.size(); ++i)
      values[i].push_back(rows[i / tableColumns][i % tableColumns]);
    earliest = steps == 0 ? time : std::min(earliest, time);
    latest = steps == 0 ? time : std::max(latest, time);
    roundedSteps.add(TABLEREADER.time);
    ++steps;
  }
};

// Turns the answer of storeWhole into 0 for success and a number below 0 for a failure, so callers
// need to test only the sign.
int storeRecord(std::string_view name, std::vector<float>& record) {
  const int status = storeWhole(name, record);
  // A number that was free is taken only when the working file is damaged: nothing may be lost
  // then.
  return status == referenceOutsideTable ? 0 : status > 0 ? -recordNotWritten : status;
}

int storePart(SeriesTable& table) {
  const auto finish = [&](std::vector<float>& record, int identity) {
    // The length includes the four places in front: 1000 steps give 1004.
    record[0] = record.size();
    record[1] = identity;
    record[2] = table.part;
  };
  // The parts of one table share this identity and differ in record[2].
  finish(table.times, table.abscissa + 1);
  if (const int status = storeRecord("RVABSCIS", table.times); status < 0) return status;
  for (int j = 1; j <= table.components; ++j) {
    std::vector<float>& component = table.values[j - 1];
    finish(component, table.firstOrdinate + j);
    if (const int status = storeRecord("RVORDINA", component); status < 0) return status;
  }
  return 0;
}

// Must run after the last part, because the range of times and the number of steps are complete
// only then. The series share one abscissa, and each has its own ordinate.
int storeSeries(const SeriesTable& table) {
  constexpr float pointKind = 11, resultType = 1;
  for (int j = 1; j <= table.components; ++j) {
    // The record begins with its own length, 14. The component number starts again with each row
    // of the table: with 6 columns, series 8 has (8 - 1) % 6 + 1 = 2.
    std::vector<float> record = {14,
                                 static_cast<float>(table.firstSeries + j),
                                 0,
                                 pointKind,
                                 0,
                                 0,
                                 caseAttribute::timeInstant,
                                 resultType,
                                 static_cast<float>((j - 1) % tableColumns + 1),
                                 table.earliest,
                                 table.latest,
                                 static_cast<float>(table.steps),
                                 static_cast<float>(table.abscissa + 1),
                                 static_cast<float>(table.firstOrdinate + j)};
    if (const int status = storeRecord("RDSERIES", record); status < 0) return status;
  }
  return 0;
}

// The highest first reference of a group, which is created when the working file has none.
int prepareGroup(std::string_view name, int references, int& highest) {
  const GroupSize size = groupSize(name);
  highest = size.status == 0 ? size.highest[0] : 0;
  // A status above 0 leads to the creation of the group, with the code from the catalogue or, if
  // the name is not known there, with the number given. The highest reference is then 0, so
  // numbering begins at 1.
  if (size.status <= 0) return size.status;
  constexpr std::array notKnown = {-1, -1, -1};
  const CataloguedGroup* known = cataloguedGroup(name);
  return std::min(PTAB73(name, notKnown, known != nullptr ? known->code : references), 0);
}

int identifySuperelement() {
  const GroupSize size = groupSize("IDENT");
  // A record that is there already is kept and not written again.
  if (size.status <= 0 && size.records > 0) return size.status;
  std::vector<float> record = {5, 1, 1, 0, 0};
  return storeRecord("IDENT", record);
}

int prepareSuperelement(SeriesTable& table) {
  int top = 1;
  const int selected = CSEL73(top);
  // pointerTableCorrupted is made negative, because callers see only a status below 0 as a
  // failure.
  if (selected < 0 || selected == pointerTableCorrupted) return -std::abs(selected);
  if (const int status = identifySuperelement(); status < 0) return status;
  // The highest numbers are taken before anything of the table is stored, so the new records are
  // numbered behind those already there.
  if (const int status = prepareGroup("RDSERIES", 1, table.firstSeries); status < 0) return status;
  if (const int status = prepareGroup("RVABSCIS", 2, table.abscissa); status < 0) return status;
  return prepareGroup("RVORDINA", 2, table.firstOrdinate);
}

int storeTable(SeriesTable& table, int unit) {
  for (bool hasMore = true; hasMore; ++table.part) {
    table.beginPart();
    // 2500 steps make parts of 1000, 1000 and 500. Steps that add() leaves out take no place in a
    // part.
    while (hasMore && table.stepsHeld() < stepsInPart) {
      float time = 0;
      TableRows rows{};
      int lines = 0, values = 0;
      const int status = GRECSW(time, rows, lines, values, unit);
      if (status < 0) return status;
      hasMore = status == 0;
      if (hasMore) table.add(time, rows, lines);
    }
    // A table without a usable step stores no part, and MOVESW reports it by the same count.
    if (table.steps == 0) return 0;
    if (const int status = storePart(table); status < 0) return status;
  }
  return 0;
}

std::string numberText(float value) {
  std::string text;
  int length = 0;
  TXREAL(value, "Left", "Pretty", 0, text, 16, length);
  return std::string(trimmed(text));
}

void reportTable(const SeriesTable& table) {
  print(" " + std::to_string(table.steps) + " Timesteps read.");
  print(" First timestep: " + numberText(table.earliest));
  print(" Last  timestep: " + numberText(table.latest));
  print(" " + std::to_string(table.components) + " components selected.");
  endPrint();
  if (const int lost = table.roundedSteps.lost(); lost > 0) {
    say(asLost(lost, asError),
        {"{} TIME STEPS CHANGE BY MORE THAN 1 %.",
         "THE TIMES ARE TOO FAR FROM 0: LET THEM BEGIN THERE."},
        lost);
  }
  const TableReader& reader = TABLEREADER;
  // Unreadable headings are not in this sum. If nothing else went wrong, they lead to a harmless
  // message and not to an error.
  const int lost = reader.linesTooMany + reader.linesTooLong + reader.unreadableNumbers;
  const bool isLost = lost + table.leftOut > 0;  // the steps were told one by one
  if (!isLost && reader.unreadableLines == 0) return;
  say(isLost ? asLost(lost, asError) : asHarmless,
      {"WARNING: NOT ALL OF THE TABLE WAS READ.",
       "$$$$$$$ STEPS LEFT OUT, $$$$$$$ LINES UNREADABLE, $$$$$$$ LINES TOO MANY,",
       "$$$$$$$ LINES WITH MORE THAN {} VALUES."},
      table.leftOut, reader.unreadableLines, reader.linesTooMany, reader.linesTooLong,
      tableColumns);
}

// The name of a series, of at most eight letters; a longer one is cut, and told. GIVEN: the whole
// names before it, by what is left of them: two that become the same are refused. False when the
// user ended the command.
bool askSeriesName(std::string& name, std::map<std::string, std::string>& given) {
  constexpr std::size_t nameWidth = 8;
  for (;;) {
    std::string whole = name;
    if (!askText(whole, name, "Component name")) return false;
    const std::string kept = whole.substr(0, nameWidth);
    // An entry that exists is not replaced. After "PRESSURE1", the answer "PRESSURE2" is refused,
    // since both leave "PRESSURE", while "PRESSURE1" again is accepted.
    const auto [before, isNew] = given.try_emplace(kept, whole);
    const bool isOffered = whole == name;  // the last one again, as it was cut
    if (isNew || isOffered || before->second == whole) {
      if (kept != whole) say(asLost(1), "THE NAME {} IS CUT TO {}", whole, kept);
      name = kept;
      return true;
    }
    refuseAnswers(asHarmless, {"NAMES OF SERIES HAVE 8 LETTERS, ANOTHER ONE BEGINS ALIKE."});
  }
}

// Names for the series, until none is given or the user ends the command.
int nameSeries(const SeriesTable& table) {
  constexpr std::size_t descriptionWidth = 72;
  std::string& name = TABLEREADER.componentName;
  std::string description;
  std::map<std::string, std::string> given;
  for (int j = 1; j <= table.components; ++j) {
    // The series are stored by now, so ending here is no failure: those not reached stay without a
    // name.
    if (!askSeriesName(name, given) || !askText(description, description, "Description")) return 0;
    if (description.size() > descriptionWidth) {
      description.resize(descriptionWidth);
      say(asLost(1), "THE DESCRIPTION IS CUT TO {}", description);
    }
    const bool hasName = !isBlank(name), hasDescription = !isBlank(description);
    if (!hasName && !hasDescription) return 0;
    const int status = PTXT73("TDSERIES", std::array{table.firstSeries + j}, 1, name,
                              hasName ? 1 : 0, {description}, hasDescription ? 1 : 0);
    if (status != 0 && status != referenceOutsideTable) return status;
  }
  return 0;
}

int refuseTable(int status) {
  std::string text;
  ETXT73(status, text);
  say(asError, {"      Error return from MOVSW", "      Problem detected by KIFTOOL", "{}"}, text);
  return status;
}

}  // namespace

int MOVESW(int UNIT) {
  TABLEREADER.begin();
  SeriesTable table;
  int status = prepareSuperelement(table);
  // A status below 0 skips the steps that follow, down to the return to the saved data.
  if (status >= 0) status = storeTable(table, UNIT);
  if (status >= 0 && table.steps == 0) {
    say(asError, "ERROR: THE FILE HOLDS NO TIME STEP.");
    status = tableReadError;
  } else if (status >= 0) {
    reportTable(table);
    status = storeSeries(table);
    // Ended at a name, the command keeps the series without it.
    if (status >= 0 && !TRMNAT()) status = nameSeries(table);
    // Comes after the records and names are written. A status above 0 counts as success here.
    if (status >= 0) status = std::min(PSEL73(1), 0);
    if (status < 0) status = refuseTable(status);
  } else if (status != tableReadError) {
    // GRECSW has already told the user of a read error, so only other failures are reported here.
    status = refuseTable(status);
  }
  // Some parts may be in the working file already, and half a table must not stay there.
  if (status < 0) returnToSavedData("MOVESW");
  // The unit is closed after success and failure alike. If closeReported answers false, the result
  // is -1 even for a table that was stored.
  return closeReported(UNIT, 2) ? status : -1;
}

}  // namespace quandel
