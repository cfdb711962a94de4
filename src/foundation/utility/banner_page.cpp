/*
 * Draws a program's banner page into a grid of characters and then writes it to a unit. BANPAG
 * picks a Layout from the header word, lets putWideHead or putNarrowHead draw the framed name and
 * title, and passes the row they return to putCommonPart, which fills the page downwards from
 * there. They draw through Page, which cuts what doesn't fit and lets a later text overwrite an
 * earlier one. The page has to be complete before the first line is written, since its last used
 * row decides how many lines there are.
 */
#include "foundation/utility/banner_page.h"

#include <algorithm>
#include <array>

#include "foundation/text/text_fields.h"
#include "foundation/utility/block_letters.h"
#include "foundation/utility/dates_and_identification.h"
#include "foundation/utility/named_values.h"
#include "foundation/utility/units_and_flags.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"

namespace quandel {

namespace {

constexpr int pageRows = 70, pageColumns = 131, narrowColumns = 79;
constexpr std::string_view supportLine = "For support, turn to your installation's contact.";
constexpr std::string_view noticeLine =
    "The use of this program is subject to its licence agreement.";

struct Layout {
  bool wide = false, small = false, pageEject = false;
  int centre() const { return wide ? 65 : 40; }
  int width() const { return wide ? pageColumns : narrowColumns; }
  // Rows from one block to the next: a page of its own has more room between them.
  int step(int rows, int rowsOnOwnPage) const { return pageEject ? rowsOnOwnPage : rows; }
};

// The named words come before the batch flag, so SHORT stays narrow in a batch run. The flag
// decides for an unknown or empty word: the wide page in batch, otherwise the same page as SHORT.
Layout layoutFor(std::string_view header, bool batch) {
  if (header == "SHORT") return {};
  if (header == "SHORT/SMALL") return {.small = true};
  if (header == "NARROW") return {.pageEject = true};
  if (header == "NARROW/SMALL") return {.small = true, .pageEject = true};
  if (header == "LONG" || header == "WIDE" || batch) return {.wide = true, .pageEject = true};
  return {};
}

// Rows and columns count from 1. What would lie outside the page is left out.
class Page {
 public:
  // A column below 1 is moved to 1 and the text starts there whole, whereas what passes the right
  // edge is cut. As many characters are replaced as are put in, so each line keeps its 131
  // columns. A blank text doesn't count for lastRow_.
  void put(int row, int column, std::string_view text) {
    text = trimmed(text);
    if (text.empty() || row < 1 || row > pageRows) return;
    lastRow_ = std::max(lastRow_, row);
    std::string& line = lines_[row - 1];
    const std::size_t at = static_cast<std::size_t>(std::max(column, 1) - 1);
    if (at >= line.size()) return;
    text = text.substr(0, line.size() - at);
    line.replace(at, text.size(), text);
  }
  void putCentred(int row, int centre, std::string_view text) {
    put(row, centre - static_cast<int>(text.size()) / 2, text);
  }
  // The first and last `thickness` rows are drawn in full; the rows between get just the two
  // sides, so text put inside before stays. A left side at 0 or less means that the contents are
  // too wide, and the whole frame is left out.
  void putFrame(int top, int bottom, int left, int right, int thickness) {
    if (left <= 0) return;
    for (int row = top; row <= bottom; ++row) {
      const bool edge = row < top + thickness || row > bottom - thickness;
      const std::string mark(static_cast<std::size_t>(edge ? right - left + 1 : thickness), '*');
      put(row, left, mark);
      if (!edge) put(row, right - thickness + 1, mark);
    }
  }
  int lastRow() const { return lastRow_; }
  std::string_view line(int row) const { return lines_[row - 1]; }

 private:
  std::vector<std::string> lines_ =
      std::vector<std::string>(pageRows, std::string(pageColumns, ' '));
  int lastRow_ = 0;
};

void putFamilyName(Page& page, int row, int column) {
  for (std::string_view line : familyName) page.put(row++, column, line);
}

// Each answers the next free row.

int putWideHead(Page& page, std::string_view program, std::string_view title) {
  constexpr int centre = 65, frameTop = 20, frameBottom = 37;
  putFamilyName(page, 7, 32);
  std::vector<std::string> letters;
  int nameWidth = 0;
  BLKLET(program, '*', pageColumns, letters, nameWidth);
  const int shift = nameWidth / 2 < centre - 1 ? centre - nameWidth / 2 : 1;
  for (int i = 0; i < 7; ++i) page.put(24 + i, shift, letters[i]);
  page.putCentred(33, centre, title);
  const int inside = std::max(nameWidth, static_cast<int>(title.size()));
  // The wider of name and title sets the frame: 61 columns give 58 - 30 = 28 and 72 + 61 - 30 =
  // 103. From 116 columns on, the left side is 0 or less and putFrame draws nothing.
  page.putFrame(frameTop, frameBottom, 58 - inside / 2, 72 + inside - inside / 2, 2);
  return 40;
}

int putNarrowHead(Page& page, const Layout& layout, std::string_view program,
                  std::string_view title) {
  constexpr std::size_t mostLetters = 30;
  const int gap = layout.small && layout.pageEject ? 3 : 2;
  // These sides leave room for the spaced line of the small head. The other head resets both to
  // 40, so that name and title alone set its width.
  int frameTop = 3, left = 28, right = 51;
  int row = frameTop;
  if (layout.small) {
    row += gap;
    page.put(row, 33, "K  A  V  E  L");
  } else {
    putFamilyName(page, 4, 7);
    row = frameTop = layout.pageEject ? 20 : 16;
    left = right = 40;
  }

  std::string spaced;
  program = program.substr(0, mostLetters);
  for (char letter : program) (spaced += letter) += ' ';
  const int nameLength = program.size();
  const int titleLength = title.size();
  // Each letter takes two columns, so going back by the number of letters centres the name: 7
  // letters start at 33. With the frame's top at 16 and a gap of 2, name, title and bottom stand
  // on rows 18, 20 and 22.
  page.put(row += gap, 40 - nameLength, spaced);
  page.putCentred(row += gap, 40, title);
  row += gap;
  // A title of 70 characters or more brings left to 0 or below, and putFrame then leaves the frame
  // out.
  left = std::min({left, 35 - nameLength, 35 - titleLength / 2});
  right = std::max({right, nameLength + 44, titleLength + 45 - titleLength / 2});
  page.putFrame(frameTop, row, left, right, 1);
  return row + (layout.pageEject ? 4 : 2);
}

struct BannerItems {
  std::string_view version, update, notes, date;
};

void putIdentification(Page& page, int row, int left, int right, const BannerItems& items) {
  constexpr std::size_t systemText = 25;
  std::string installation, processor, system, user, account, date, time;
  int adapter = 0;
  bool upper = false, batch = false;
  SYSIDS(installation, processor, system, adapter, upper);
  USRACC(user, account, batch);
  DATTXT(date);
  TIMTXT(time);

  const auto put = [&](int line, int column, std::string_view label, std::string_view value) {
    const std::string text = std::string(label) + std::string(value);
    // The left column ends before the right one with a blank between, so a long value can't run
    // into it: from column 3 to 43 there is room for 39 characters. The right column is cut by the
    // page.
    const int room = column == left ? right - left - 1 : pageColumns;
    page.put(row + line, column, std::string_view(text).substr(0, room));
  };
  put(0, left, "Program id   : ", items.version);
  put(1, left, "Release date : ", items.date);
  put(2, left, "Access time  : ", date + ' ' + time);
  if (!isBlank(user)) put(3, left, "User id      : ", user);
  if (!isBlank(account)) put(4, left, "Account      : ", account);
  put(0, right, "Computer         : ", padded(processor, systemText));
  put(1, right, "Impl. update     : ", items.update);
  put(2, right, "Operating system : ", padded(system, systemText));
  put(3, right, "CPU id           : ", integerColumns(adapter, 10, adapter < 0 ? 9 : 10));
  put(4, right, "Installation     : ", padded(installation, systemText));
}

// Everything below the frame.
void putCommonPart(Page& page, const Layout& layout, int row, std::string_view title,
                   const BannerItems& items) {
  constexpr std::size_t titleLine = 80, notesPiece = 50;
  constexpr int mostAddresses = 5;
  const int centre = layout.centre();
  const int left = centre - centre / 2 - 17, right = centre + centre / 2 - 17;

  // The title carries up to three texts by position: its first 80 characters stand in the frame,
  // the next 80 get a row of their own here, and what follows replaces the licence notice.
  const std::string_view secondTitle =
      title.size() > titleLine ? title.substr(titleLine, titleLine) : "";
  const std::string_view ownNotice =
      title.size() > 2 * titleLine ? title.substr(2 * titleLine) : "";
  if (title.size() > titleLine) {
    page.putCentred(row, centre, trimmed(secondTitle));
    row += layout.wide ? 2 : layout.step(2, 3);
  }
  page.put(row, centre - 18, supportLine);
  row += layout.step(2, 4);
  putIdentification(page, row, left, right, items);
  row += 4;

  if (!isBlank(items.notes)) {
    row += layout.step(2, 3);
    page.put(row, left, "Special notes for this program version :");
    // Each 50 characters get a row, cut without regard to words. The row needs no check here, as
    // Page::put drops what lies below the page.
    for (std::size_t at = 0; at < items.notes.size(); at += notesPiece) {
      page.put(++row, left + 3, items.notes.substr(at, notesPiece));
    }
  }
  row += layout.step(2, 3);
  page.put(row, left, isBlank(ownNotice) ? noticeLine : ownNotice);

  std::vector<std::string> addresses;
  int found = 0;
  CFGGET("GET", "LOCAL-ADDRESSES", addresses, mostAddresses, found);
  for (int i = 0; i < found; ++i) page.put(++row, left + 3, addresses[i]);
}

}  // namespace

// A character without a glyph is skipped and takes no gap. The first letter that doesn't fit ends
// the text, even if a narrower one follows. In 17 columns HHH gives two letters, 7 + 2 + 7 = 16,
// as the third would need 25.
void BLKLET(std::string_view TEXT, char FILL, int WIDTH, std::vector<std::string>& ROWS,
            int& USED) {
  constexpr std::size_t gap = 2;
  const std::size_t width = static_cast<std::size_t>(std::max(WIDTH, 0));
  ROWS.assign(7, std::string(width, ' '));
  std::size_t used = 0;
  for (char letter : trimmed(TEXT)) {
    letter = UPCHAR(letter);
    const auto group = std::find_if(
        std::begin(blockLetters), std::end(blockLetters),
        [&](const BlockLetters& one) { return one.letters.find(letter) != one.letters.npos; });
    if (group == std::end(blockLetters)) continue;
    const std::size_t start = used == 0 ? 0 : used + gap;
    const std::size_t glyphWidth = blockLetterWidth(letter);
    if (start + glyphWidth > width) break;
    const std::size_t cell = group->letters.find(letter) * BlockLetters::cellWidth;
    for (std::size_t row = 0; row < ROWS.size(); ++row) {
      for (std::size_t column = 0; column < glyphWidth; ++column) {
        if (group->rows[row][cell + column] != ' ') ROWS[row][start + column] = FILL;
      }
    }
    used = start + glyphWidth;
  }
  USED = static_cast<int>(used);
}

void PRTBAN(int SUPPRESS, std::string_view TEXT) {
  if (SUPPRESS != 0) return;
  int input = 0, output = 0;
  STDUNI(2, input, output);
  static_cast<void>(writeLine(output, TEXT));
}

void BANPAG(int UNIT, std::string_view PROGRAM, std::string_view TITLE, std::string_view VERSION,
            std::string_view UPDATE, std::string_view NOTES, std::string_view DATE,
            std::string_view HEADER) {
  const std::string_view header = trimmed(HEADER);
  if (header == "NONE") return;
  const Layout layout = layoutFor(header, BATMOD());

  Page page;
  // In Fortran carriage control a 1 in the first column starts a new page.
  if (layout.pageEject) page.put(1, 1, "1");
  const std::string_view program = trimmed(PROGRAM), title = trimmed(TITLE);
  const std::string_view titleLine = trimmed(title.substr(0, 80));
  const int row = layout.wide ? putWideHead(page, program, titleLine)
                              : putNarrowHead(page, layout, program, titleLine);
  putCommonPart(page, layout, row, title,
                {trimmed(VERSION), trimmed(UPDATE), trimmed(NOTES), trimmed(DATE)});

  const bool upper = UPCFLG();
  int input = 0, output = 0;
  STDUNI(2, input, output);
  // Two blank lines follow the last row used unless the page ends first: a last row of 34 gives 36
  // lines, 69 gives 70.
  const int lastRow = std::min(page.lastRow() + 2, pageRows);
  for (int i = 1; i <= lastRow; ++i) {
    // Cut to the width before trimming, so that blanks left at the end by the cut go too. An empty
    // row is written as one blank.
    std::string line(trimmed(page.line(i).substr(0, layout.width())));
    if (line.empty()) line = " ";
    if (upper) line = upperCase(line);
    if (UNIT == output) {
      PRTBAN(0, line);
    } else {
      static_cast<void>(writeLine(UNIT, line));
    }
  }
}

}  // namespace quandel
