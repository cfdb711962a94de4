/*
 * Cuts a text into pieces and draws those that the kernel handles itself. TXTSCN reads on from the
 * place kept in the TextScan and stops at a command that ends a line, at a full piece or at the
 * end. TXTOUT then has TXTBOX work out the piece's box, and by its position and length chooses
 * strokes, the device's letters in space, or just a move past it.
 */
#include "graphics/kernel/text_scanner.h"

#include <array>
#include <optional>
#include <vector>

#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/kernel/primitives.h"
#include "graphics/kernel/stroke_fonts.h"
#include "graphics/kernel/text.h"
#include "graphics/kernel/transformations.h"
#include "graphics/kernel/viewing.h"

namespace quandel {
namespace {

constexpr std::size_t longestPiece = 80;

// What a character becomes in the piece.
char characterToDraw(int code, bool upperCase) {
  const CharacterState& character = KRNSTA.character;
  constexpr int symbolFont = 6;
  if (!upperCase && code >= 'A' && code <= 93) code += 32;  // 91 to 93 are letters as well
  const bool isSymbolFont = character.font == symbolFont && character.mode == 1;
  const bool undefined = isSymbolFont ? code >= 176 && code <= 223 : code >= 128 && code <= 159;
  // Control codes and codes the font does not define become blanks, so the piece keeps one cell
  // for each character.
  return code < 32 || undefined ? ' ' : static_cast<char>(code);
}

int windowOutcode(float x, float y) {
  constexpr int behindViewer = 63;
  constexpr float leastW = 1e-6F;
  HomogeneousPoint corner = {x, y, 0, 0};
  if (KRNSTA.view.matrixActive) corner = VECMAT(corner, KRNSTA.view.matrix);
  const HomogeneousPoint& from = KRNSTA.primitive.last;
  // Adds the displacement to the last place as PRMPRC does, so the corner is judged where it would
  // be drawn.
  corner = {corner.x + from.x, corner.y + from.y, corner.z + from.z, corner.w + from.w};
  // Dividing by a w near zero or below it would bring a corner behind the viewer back into view.
  // The code returned instead has six bits set and so shares a bit with any other outcode made of
  // these.
  if (KRNSTA.view.dimensions != 2 && corner.w < leastW) return behindViewer;
  return WINOUT(dividedByW(corner));
}

// Takes positionKind as TXTOUT has set it, and leaves the current position alone.
void drawRelative(float x, float y, int lineMode) {
  KRNSTA.primitive.point = {x, y, 0, 0};
  KRNSTA.primitive.lineMode = lineMode;
  PRMP2D();
}

// A character of font 0, then on to the next one.
void SOFCHR(int code) {
  const CharacterState& character = KRNSTA.character;
  // Strokes count in quarters of the cell's width and sixths of its height.
  const float xUnit = 0.25F * character.widthFactor * character.width;
  const float yUnit = character.heightFactor * character.height / 6;
  float x = 0, y = 0;
  for (const GlyphStroke& stroke : glyphStrokes(code, character.language)) {
    const float up = stroke.y * yUnit;
    const float along = character.slant * up + stroke.x * xUnit;
    const float toX = character.cosine * along - character.sine * up;
    const float toY = character.cosine * up + character.sine * along;
    drawRelative(toX - x, toY - y, stroke.draw ? 1 : 0);
    x = toX;
    y = toY;
  }
  drawRelative(character.cosine * character.width - x, character.sine * character.width - y, 0);
}

void drawByDevice() {
  CharacterState& character = KRNSTA.character;
  PrimitiveState& primitive = KRNSTA.primitive;
  sendChangedAttributes();
  // The matrix gives direction and size but no place; the letters start at the pen, which must be
  // there first.
  if (primitive.movePending) sendPosition(Order::move, dividedByW(primitive.last));
  sendLineMode(1);
  TransformMatrix matrix = identityMatrix;
  // Maps a letter space in which one character is 1 wide and 1 high: the first axis becomes one
  // step along the baseline, the second the slanted height.
  matrix[0] = character.cosine * character.width;
  matrix[1] = character.sine * character.width;
  matrix[4] = character.up[0];
  matrix[5] = character.up[1];
  if (KRNSTA.view.matrixActive) matrix = MATPRD(KRNSTA.view.matrix, matrix);
  ORDGEN(Order::textMatrix, matrix);
  TXTORD(Order::textInSpace, character.piece);
  ORDATR(Order::endOfTextMatrix, 0);
}

}  // namespace

// The state that outlasts a call is in scan; the shift and the count of nulls begin anew. The
// piece may come back empty, which callers must check.
void TXTSCN(std::string_view TEXT, TextForm FORM, TextScan& scan) {
  constexpr int illegalText = 172, mostNulls = 3;
  CharacterState& character = KRNSTA.character;
  character.piece.clear();
  int shift = 0, nulls = 0;
  const auto error = [&](int code) {
    character.scannerStatus = textError;
    ERRREC(illegalText, code);
  };
  while (scan.position < TEXT.size()) {
    // After the S command the next character counts 128 higher, so 'A' becomes 193. An escape
    // character shifted in this way is no longer taken for one.
    int code = static_cast<unsigned char>(TEXT[scan.position++]) + shift;
    shift = 0;
    nulls = code == 0 ? nulls + 1 : 0;
    // Two nulls in a row still pass as blanks; the third is an error.
    if (nulls == mostNulls) return error(code);
    if (code == character.escape && FORM != TextForm::plain) {
      if (scan.position == TEXT.size()) return error(code);
      const int command = static_cast<unsigned char>(TEXT[scan.position++]);
      switch (command) {
        case '.':
          character.scannerStatus = textEnd;
          return;
        case 'C':
          character.scannerStatus = lineStart;
          return;
        case 'N':
          character.scannerStatus = newLine;
          return;
        case 'U':
        case 'L':
          scan.upperCase = command == 'U';
          continue;
        case 'P':
          continue;
        case 'S':
          shift = 128;
          continue;
        default:
          // A doubled escape character leaves the switch and is drawn once as itself.
          if (command != character.escape) return error(command);
      }
    }
    character.piece.push_back(characterToDraw(code & 255, scan.upperCase));
    // A text of exactly 80 characters ends normally; the piece is only called full when something
    // follows it.
    if (character.piece.size() == longestPiece && scan.position < TEXT.size()) {
      character.scannerStatus = scannerFull;
      return;
    }
  }
  character.scannerStatus = textEnd;
}

int TXTBOX() {
  CharacterState& character = KRNSTA.character;
  const float length = TXTWID(), sine = character.sine, cosine = character.cosine;
  character.baseline = {cosine * length, sine * length};
  character.up = {(cosine * character.slant - sine) * character.height,
                  (cosine + sine * character.slant) * character.height};
  // Adds this piece to the way back to the start of the line, so the method must run just once for
  // each piece drawn.
  character.lineOffset[0] -= character.baseline[0];
  character.lineOffset[1] -= character.baseline[1];
  return KRNSTA.view.clipping ? boxOutsideWindow(character.baseline, character.up) : 0;
}

int boxOutsideWindow(const std::array<float, 2>& baseline, const std::array<float, 2>& up,
                     const std::array<float, 2>& from) {
  constexpr int partly = 1, wholly = 4;
  const auto [x, y] = from;
  const std::array codes = {windowOutcode(x, y), windowOutcode(x + baseline[0], y + baseline[1]),
                            windowOutcode(x + up[0], y + up[1]),
                            windowOutcode(x + baseline[0] + up[0], y + baseline[1] + up[1])};
  // A bit common to all four corners puts the whole box beyond one edge. Codes 1, 0, 1, 0 share
  // nothing but are not all zero, which means partly.
  int shared = ~0, any = 0;
  for (const int code : codes) {
    shared &= code;
    any |= code;
  }
  return shared != 0 ? wholly : any != 0 ? partly : 0;
}

void TXTOUT() {
  constexpr int wholly = 4;
  // Pieces of one or two characters are drawn as strokes even if the device has letters of its
  // own.
  constexpr std::size_t longestForStrokes = 2;
  CharacterState& character = KRNSTA.character;
  PrimitiveState& primitive = KRNSTA.primitive;
  // The strokes that follow are displacements, and none of the drawing helpers sets this itself.
  primitive.positionKind = 1;
  const int outside = TXTBOX();
  // A text whose box lies inside is drawn whole, with what hangs below its line.
  std::optional<ClippingOff> whole;
  if (outside == 0) whole.emplace();
  // Stroke fonts are drawn even when the box lies outside; clipping then removes each line, and
  // the place still advances.
  if (character.font > 0) return STRTXT();
  // A kept picture has no place for the device's letters.
  const bool byDevice = outside == 0 && character.piece.size() > longestForStrokes &&
                        KRNSTA.device.current().has(hardwareText) &&
                        !KRNSTA.picture.beingRecorded();
  if (outside == wholly || byDevice) {
    if (byDevice) drawByDevice();
    primitive.point = {character.baseline[0], character.baseline[1], 0, 0};
    primitive.lineMode = 0;
    // PRMPOS moves the current position as well, so this branch must not reach the additions at
    // the end.
    PRMPOS();
    return;
  }
  for (const char letter : character.piece) SOFCHR(static_cast<unsigned char>(letter));
  primitive.position[0] += character.baseline[0];
  primitive.position[1] += character.baseline[1];
}

}  // namespace quandel
