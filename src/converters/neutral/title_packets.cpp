/*
 * Writes and reads the packets at both ends of a neutral file. The writers take the title from
 * TEXT or IDENT and count the model for the summary; the readers store what they find as TEXT and
 * DATE records and list it on the print unit. The date card ties both directions together: the
 * columns that writeSummary fills are those that the take functions look at. The file type selects
 * the card layout on either side.
 */
#include "converters/neutral/title_packets.h"

#include <string>
#include <vector>

#include "converters/neutral/read_state.h"
#include "converters/neutral/write_state.h"
#include "database/results/fetch_record.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/dates_and_identification.h"
#include "foundation/utility/program_identification.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

constexpr int cardWidth = 80;
constexpr std::size_t lineWidth = 72, mostLines = 5;
// With its blank this fills columns 33 to 38 of the date card, so the program name begins in
// column 39, where takeProgram looks for it.
constexpr std::string_view family = "KAVEL ";

struct Program {
  std::string name, version, date;
};
Program thisProgram() {
  Program program;
  VRPROG("GET", program.name, program.version, program.date);
  for (std::string* text : {&program.name, &program.version, &program.date}) *text = trimmed(*text);
  return program;
}

int writeTitle(WriteState& state) {
  Record identification;
  if (const int status = state.fetch("IDENT", {1}, identification); status != 0) return status;
  // Checked before anything is written, so a refused model leaves no title packet behind.
  if (identification.integer(2) != 1 || groupSize("GELMNT2").records > 0) {
    say(asError, "Cannot translate higher level superelements");
    return translationAbandoned;
  }
  std::string name;
  std::vector<std::string> lines;
  bool isThere = false;
  if (const int status = state.fetchText("TEXT", {}, name, lines, isThere); status != 0)
    return status;
  // The fallback when TEXT is missing or its first line is blank: an IDENT with 3 as its third
  // number gives T3.
  std::string title = "T" + std::to_string(identification.integer(3));
  if (isThere && !lines.empty() && !isBlank(lines.front())) title = lines.front();
  state.begin({titlePacket, 0, 0, 1});
  state.cards.text(title, cardWidth);
  state.cards.end();
  return 0;
}

// 18-DEC-2026 and 09:05:00 as the INTERGRAPH dialect has them: DEC 18 09:05:00 2026.
std::string intergraphDate(std::string_view date, std::string_view time) {
  // Takes the date apart by position, so it needs all 11 columns; substr throws when it starts
  // behind the end of a shorter text.
  return std::string(date.substr(3, 3)) + " " + std::string(date.substr(0, 2)) + " " +
         std::string(time) + " " + std::string(date.substr(7, 4));
}

int writeSummary(WriteState& state) {
  int nodes = state.parts.nodes(), masses = 0, materials = 0, frames = 0;
  const int elements = state.parts.elements();
  const std::pair<std::string_view, int*> groups[] = {{"MISOSEL", &materials},
                                                      {"BNTRCOS", &frames}};
  for (const auto& [group, count] : groups)
    if (const int status = state.count(group, *count); status != 0) return status;
  // In a PATRAN file each writable mass counts as an element and also as a property: a model with
  // one mass and nothing else announces 1 element and 1 property.
  if (!state.isIntergraph()) {  // where they have packets of their own
    const int status = state.forEachWritable<BNMASS>([&](const BNMASS&) {
      ++masses;
      return 0;
    });
    if (status != 0) return status;
  }
  // Eccentric ends add nodes that the model itself does not have: 1 node and 2 such ends are
  // announced as 3.
  if (state.isIntergraph() && state.NODEINIT > 0) nodes += state.eccentricEnds;
  state.begin({summaryPacket, 0, 0, 1, nodes, elements + masses, materials,
               state.properties.count + masses, frames});

  std::string date, time;
  DATTXT(date);
  TIMTXT(time);
  // Gives intergraphDate the length it relies on and puts the colon of the time in column 15, by
  // which takePatranCard knows the card.
  date = padded(date, 11);
  const Program program = thisProgram();
  // Together the two widths fill the card of 80 columns.
  constexpr int originWidth = 32, programWidth = 48;
  state.cards.text(state.isIntergraph() ? intergraphDate(date, time) : date + " " + time,
                   originWidth);
  state.cards.text(std::string(family) + padded(program.name, 10) + padded(program.version, 12),
                   programWidth);
  state.cards.end();
  return 0;
}

}  // namespace

int PAPP25(WriteState& WRITE) { return errorReturnFrom("PAPP25", writeTitle(WRITE)); }
int PAPP26(WriteState& WRITE) { return errorReturnFrom("PAPP26", writeSummary(WRITE)); }
void PAPP99(WriteState& WRITE) { WRITE.begin({endPacket, 0, 0, 1}); }

// --- reading ------------------------------------------------------------------------------------

namespace {

void listLines(int unit, const std::vector<std::string>& lines) {
  for (const std::string& line : lines) printUnder(unit, "(1X,A)", {line});
  printUnder(unit, "(1X)", {});
}

}  // namespace

int PAGP25(ReadState& READ) {
  std::vector<std::string> lines;
  // Goes through all announced cards, also those behind the fifth line, so that the next read
  // starts at the following packet. Of seven cards five are kept and two are passed over.
  for (int i = 0; i < READ.HEADER.KC && READ.cards.next(); ++i) {
    const std::string line = upperCase(READ.cards.text(cardWidth));
    if (lines.size() < mostLines) lines.emplace_back(trimmed(line.substr(0, lineWidth)));
  }
  // A failed read also ends the loop, so the status is checked before storing; a title that breaks
  // off leaves no TEXT record.
  if (READ.cards.status() != 0) return READ.cardFailure("PAGP25", "TEXT");
  if (lines.empty()) return 0;
  say(asText, lines.front());
  if (const int status = READ.storeText("TEXT", {}, "", lines); status != 0) return status;
  listLines(READ.PRINTUNIT, lines);
  return 0;
}

namespace {

// Where a neutral file comes from.
struct Origin {
  // These defaults remain when the date card is not recognized, and the DATE record is stored with
  // them.
  std::string date = "UNKNOWN", time = "UNKNOWN", program = "UNKNOWN", version = "UNKNOWN";
};

// Columns of a card of 80, counted from 1, without the blanks around their text.
std::string columns(const std::string& card, std::size_t first, std::size_t last) {
  // The card has to reach at least to column first - 1, or substr throws; PAGP26 pads it to 80
  // beforehand.
  return std::string(trimmedBoth(card.substr(first - 1, last - first + 1)));
}

// Any text in columns 33 to 64 means that a program has named itself there, with its name in 39 to
// 48 and its version in 49 to 58. Otherwise the dialect's usual name and version apply.
void takeProgram(const std::string& card, std::string_view usual, const std::string& usualVersion,
                 Origin& origin) {
  const bool isOther = !columns(card, 33, 64).empty();
  origin.program = isOther ? columns(card, 39, 48) : std::string(usual);
  origin.version = isOther ? columns(card, 49, 58) : usualVersion;
}

// Recognizes the card by a hyphen in column 3 and a colon in column 15, and leaves the origin
// untouched if either is absent.
bool takePatranCard(const std::string& card, Origin& origin) {
  if (card[2] != '-' || card[14] != ':') return false;
  origin.date = columns(card, 1, 12);
  if (card[9] == ' ') {  // the year has two digits
    // The tens digit of the year decides the century: 98 becomes 1998, 01 becomes 2001, and the
    // change lies between 69 (2069) and 70 (1970).
    const bool isRecent = card[7] < '7';
    origin.date = columns(card, 1, 7) + (isRecent ? "20" : "19") + columns(card, 8, 9);
  }
  origin.time = columns(card, 13, 20);
  takeProgram(card, "PATRAN", columns(card, 21, 32), origin);
  return true;
}

bool takeIntergraphCard(const std::string& card, Origin& origin) {
  // A weekday in front moves everything by four columns, so the first colon stands in column 14
  // instead of 10: MON JAN 12 10:11:12 1998 against JAN 12 10:11:12 1998.
  const bool hasWeekday = card[13] == ':';
  if (card[3] != ' ' || (!hasWeekday && card[9] != ':')) return false;
  const std::size_t behind = hasWeekday ? 4 : 0;
  const auto part = [&](std::size_t first, std::size_t last) {
    return columns(card, first + behind, last + behind);
  };
  // Rearranged to the form of the other dialect: JAN 12 and 1998 give 12-JAN-1998.
  origin.date = part(5, 6) + "-" + part(1, 3) + "-" + part(17, 20);
  origin.time = part(8, 15);
  takeProgram(card, "INTERGRAPH", "", origin);
  return true;
}

// In the columns of the identification lines.
std::vector<std::string> identification(const Origin& origin) {
  // The columns add up to 8 + 10 + 20 + 14 + 20 = 72, the width of a stored text line.
  const auto line = [](std::string_view name1, std::string_view value1, std::string_view name2,
                       std::string_view value2) {
    return std::string(8, ' ') + padded(name1, 10) + padded(value1, 20) + padded(name2, 14) +
           padded(value2, 20);
  };
  return {line("DATE:", origin.date, "TIME:", origin.time),
          line("PROGRAM:", origin.program, "VERSION:", origin.version),
          line("COMPUTER:", "", "INSTALLATION:", ""), line("USER:", "", "ACCOUNT:", "")};
}

}  // namespace

int PAGP26(ReadState& READ) {
  const PacketHeader& header = READ.HEADER;
  READ.announced = {header.N1, header.N2, header.N3, header.N4, header.N5};
  READ.cards.next();
  // Upper case makes Jan and JAN alike, and the padding lets the take functions index fixed
  // columns even on an empty card.
  const std::string card = padded(upperCase(READ.cards.text(cardWidth)), cardWidth);
  if (READ.cards.status() != 0) return READ.cardFailure("PAGP26", "DATE");

  Origin origin;
  const bool isKnown =
      READ.isIntergraph() ? takeIntergraphCard(card, origin) : takePatranCard(card, origin);
  if (isKnown) {
    const auto& [date, time, program, version] = origin;
    if (READ.isIntergraph())
      say(asText, "$$$$$$$$$$$$ $$$$$$$$ $$$$$$$$$$$$", date, time, program);
    else
      say(asText, "$$$$$$$$$$$$ $$$$$$$$ $$$$$$$$$$$$ $$$$$$$$$$$$", date, time, program, version);
  } else {
    // An unreadable date does not stop the translation; the card is shown and reading goes on.
    say(asHarmless, {"Date is not on {} format", "{}"}, fileTypeName(READ.FILETYPE), card);
  }

  const Program program = thisProgram();
  std::vector<std::string> present;
  IDLINS(program.name, program.version, program.date, 4, present);
  // The order matters to whoever reads the records: first where the file came from, then the
  // program that is reading it.
  for (const std::vector<std::string>& lines : {identification(origin), present}) {
    if (const int status = READ.storeText("DATE", {}, "", lines); status != 0) return status;
    listLines(READ.PRINTUNIT, lines);
  }
  return 0;
}

}  // namespace quandel
