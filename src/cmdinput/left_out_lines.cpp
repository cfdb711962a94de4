/*
 * Judges the lines read while others are being left out: one that begins a model or runs anyway
 * ends this, any other line with content is counted. Count and first line stay in QINSTATE.leftOut
 * between calls, and sortOut has them told before it returns the line that ends it. kindOf must be
 * set before sortOut is called.
 */
#include "cmdinput/left_out_lines.h"

#include "cmdinput/input_state.h"
#include "cmdinput/token_reader.h"
#include "foundation/text/text_fields.h"

namespace quandel {

LineKind sortOut(std::string_view line) {
  LeftOutLines& leftOut = QINSTATE.leftOut;
  const std::string_view text = trimmedBoth(line);
  if (text.empty() || text.starts_with('%')) return LineKind::NoCommand;
  const bool isForSystem = text.starts_with('!');
  const LineKind kind = isForSystem ? LineKind::NoCommand : leftOut.kindOf(text);
  if (kind == LineKind::BeginsModel || kind == LineKind::RunsAnyway) {
    tellLeftOutLines();
    return kind;
  }
  // Journals have what SET does on lines of their own.
  if (kind == LineKind::NoCommand &&
      leftOut.kindOf("SET " + std::string(text)) == LineKind::BeginsModel) {
    // RDLINE empties nextLines before it reads the unit, so this line comes back with SET in front
    // and is then sorted as BeginsModel.
    QINSTATE.nextLines.push_front("SET " + QINSTATE.typedLine);
    if (leftOut.count > 0) --leftOut.count;  // SET itself
    return kind;
  }
  if (linesAreShownAsRead()) SHWLIN(line);
  if (leftOut.count++ == 0) leftOut.first = text;
  if (kind == LineKind::NoCommand && !isForSystem) leftOut.mayHaveOpened = true;
  return kind;
}

void tellLeftOutLines() {
  LeftOutLines& leftOut = QINSTATE.leftOut;
  if (leftOut.count == 0) return;
  showRefusal("   LEFT OUT UP TO THE NEXT READ OR OPEN: " + std::to_string(leftOut.count) +
              (leftOut.count == 1 ? " LINE, ?" : " LINES, FROM ?") + leftOut.first + "?");
  leftOut.count = 0;
}

}  // namespace quandel
