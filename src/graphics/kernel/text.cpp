/*
 * Draws and measures texts piece by piece. TXTSCN cuts off the next piece and leaves in
 * scannerStatus why it stopped; TXTBDY then draws it by TXTOUT in mode 1, or by CHRATR with the
 * device's letters, and moves to the next line where asked. lineLengths runs the same scan but
 * only adds up widths. Size, slant and direction reach the device as points of each text, while
 * language, font, proportions and spacing are orders of their own, sent when their marks say so.
 */
#include "graphics/kernel/text.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <string>
#include <utility>

#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/kernel/primitives.h"
#include "graphics/kernel/stroke_fonts.h"
#include "graphics/kernel/text_scanner.h"
#include "graphics/kernel/transformations.h"
#include "graphics/kernel/viewing.h"
#include "graphics/plov.h"

namespace quandel {
namespace {

enum TextRoutine {
  sofcha = 90,
  cescap = 91,
  charc = 145,
  csizes = 190,
  csizel = 191,
  cshea = 192,
  cfont = 196,
  clang = 197,
  datcxc = 316,
  datcbx = 317
};

using Vector = std::array<float, 2>;

// Goes through PRMPOS, so that the current position moves along with the place where drawing
// continues.
void moveBy(const Vector& offset) {
  PrimitiveState& primitive = KRNSTA.primitive;
  primitive.point = {offset[0], offset[1], 0, 0};
  primitive.positionKind = 1;
  primitive.lineMode = 0;
  PRMPOS();
}

// ---- Characters that the device draws ----

enum ChangeMark { upToDate = 0, changed = 1, onlyInStoredPicture = 2 };

// What the device needs to know before it draws letters.
struct Attribute {
  Order order;
  // Points to the member of CharacterState that holds the ChangeMark of this attribute.
  int CharacterState::*mark;
  void (*send)();
};
constexpr std::array<Attribute, 4> attributes = {{
    {Order::language, &CharacterState::languageChanged,
     [] { ORDATR(Order::language, KRNSTA.character.languageRequested); }},
    {Order::font, &CharacterState::fontChanged,
     [] { ORDATR(Order::font, KRNSTA.character.fontRequested); }},
    {Order::letterProportions, &CharacterState::proportionsChanged,
     [] {
       const CharacterState& character = KRNSTA.character;
       ORDGEN(Order::letterProportions, {character.widthFactor, character.heightFactor});
     }},
    {Order::textAlignment, &CharacterState::spacingChanged,
     [] { ORDGEN(Order::textAlignment, KRNSTA.character.spacing); }},
}};

// Before the device measures a text: it needs what the stored picture may already have.
void bringDeviceUpToDate() {
  CharacterState& character = KRNSTA.character;
  PictureState& picture = KRNSTA.picture;
  for (const Attribute& attribute : attributes) {
    int& mark = character.*attribute.mark;
    if (mark == upToDate) continue;
    const bool recordOnly = picture.recordOnly, recordAndSend = picture.recordAndSend;
    // The order must reach the device now, even while a picture is only being recorded. The three
    // flags are put back after each attribute.
    const bool direct = std::exchange(picture.sendDirect, true);
    // The stored picture has this order already and must not get it a second time.
    if (mark == onlyInStoredPicture) picture.recordOnly = picture.recordAndSend = false;
    attribute.send();
    picture.recordOnly = recordOnly;
    picture.recordAndSend = recordAndSend;
    picture.sendDirect = direct;
    mark = upToDate;
  }
}

struct CharacterRun {
  std::size_t first = 0, count = 0;
};

// The characters from the first one inside the window to the last one before the next outside it.
CharacterRun charactersInside() {
  const CharacterState& character = KRNSTA.character;
  // One cell along the baseline; cell i begins i steps from the pen.
  const Vector step = {character.cosine * character.width, character.sine * character.width};
  const auto isInside = [&](std::size_t i) {
    const float passed = static_cast<float>(i);
    // Only a cell wholly inside counts, so a letter cut by the window's edge is left out. If cells
    // 0, 1 and 7 to 9 of ten are not inside, the run is first 2, count 5.
    return boxOutsideWindow(step, character.up, {passed * step[0], passed * step[1]}) == 0;
  };
  const std::size_t end = character.piece.size();
  CharacterRun run;
  while (run.first < end && !isInside(run.first)) ++run.first;
  while (run.first + run.count < end && isInside(run.first + run.count)) ++run.count;
  return run;
}

// The top corner and the end of the base line stand before the characters; the pen goes to the end.
void sendCharacters(const std::string& characters) {
  PrimitiveState& primitive = KRNSTA.primitive;
  const CharacterState& character = KRNSTA.character;
  const float length = static_cast<float>(characters.size()) * character.width;
  const Vector baseline = {character.cosine * length, character.sine * length};
  const auto send = [&](const Vector& offset, int positionKind) {
    primitive.point = {offset[0], offset[1], 0, 0};
    primitive.positionKind = positionKind;
    primitive.lineMode = 1;
    PRMP2D();
  };
  constexpr int endOfBaseline = 2, topCorner = 3;
  // The corner goes first because PRMPRC does not advance for it; sent after the baseline, it
  // would be measured from the wrong end.
  send(character.up, topCorner);
  send(baseline, endOfBaseline);
  // PRMP2D leaves the current position alone, so it is moved on by hand.
  primitive.position[0] += baseline[0];
  primitive.position[1] += baseline[1];
  TXTORD(Order::text, characters);
}

void CHRATR() {
  constexpr int partly = 1, wholly = 4;
  CharacterState& character = KRNSTA.character;
  // This call also sets baseline and up, which the rest of the method and sendCharacters rely on.
  const int outside = TXTBOX();
  const std::string piece = character.piece;
  CharacterRun run = {0, piece.size()};
  if (outside == partly) run = charactersInside();
  // Nothing of the piece is drawn, but the place still advances by its full length, so that what
  // follows stands where it should.
  if (outside == wholly || run.count == 0) return moveBy(character.baseline);

  const ClippingOff clipping;
  const auto along = [&](std::size_t characters) {
    const float length = static_cast<float>(characters) * character.width;
    return Vector{character.cosine * length, character.sine * length};
  };
  if (run.first > 0) moveBy(along(run.first));
  sendChangedAttributes();
  sendCharacters(piece.substr(run.first, run.count));
  // Without a move between them, a device lets the next piece begin where its letters ended.
  const std::size_t left = piece.size() - run.first - run.count;
  // Of 80 characters with run first 5 and count 70, the last 5 are still to be passed over. At the
  // end of a line the move is made even with nothing left, to begin what follows at the computed
  // place instead of where the device's letters ended.
  if (left > 0 || character.scannerStatus != scannerFull) moveBy(along(left));
}

// ---- Lengths ----

// The piece in hand, measured by the device.
float widthOnDevice() {
  // The device answers in normalised units. The ratio of its answer to the nominal length,
  // measured in the same units, turns it back into user units: nominal 10, normalised 0.5 and an
  // answer of 0.4 give 8.
  const CharacterState& character = KRNSTA.character;
  const ViewState& view = KRNSTA.view;
  const auto normalised = [&](const Vector& v) {
    // A length is a displacement, so w is 0 and the matrix must not shift it.
    HomogeneousPoint d = {v[0], v[1], 0, 0};
    if (view.matrixActive) d = VECMAT(d, view.matrix);
    return Vector{d.x * view.viewport[0] / view.window[0], d.y * view.viewport[2] / view.window[2]};
  };
  const float length = static_cast<float>(character.piece.size()) * character.width;
  const Vector baseline = normalised({character.cosine * length, character.sine * length});
  const Vector up =
      normalised({(character.cosine * character.slant - character.sine) * character.height,
                  (character.cosine + character.sine * character.slant) * character.height});
  const float normalisedLength = std::hypot(baseline[0], baseline[1]);
  // Written this way round, the test also catches a length that is no number, besides avoiding a
  // division by zero.
  if (!(normalisedLength > 0)) return 0;
  for (std::size_t i = 0; i < character.piece.size(); ++i) {
    ORDBLK.integer(i + 1) = static_cast<unsigned char>(character.piece[i]);
  }
  FUNBLK[1] = -static_cast<int>(character.piece.size());
  FUNBLK.setReal(2, baseline[0]);
  FUNBLK.setReal(3, baseline[1]);
  FUNBLK.setReal(4, up[0]);
  FUNBLK.setReal(5, up[1]);
  SNDFUN(5, DriverFunction::textExtent);
  // The answer has replaced the baseline in places 2 and 3, which is why its length was taken
  // before the call.
  return std::hypot(FUNBLK.real(2), FUNBLK.real(3)) / normalisedLength * length;
}

// The part of the last character's cell that stays empty.
float unusedOfLastCell() {
  const CharacterState& character = KRNSTA.character;
  // The strokes of fonts 1 to 7 fill their cell at a factor of 0.7, other letters at 1. Font 0
  // with factor 0.8 and width 10 leaves 2 units empty.
  const float whole = character.font > 0 && character.mode == 1 ? 0.7F : 1.0F;
  return (1 - character.widthFactor / whole) * character.width;
}

std::vector<float> lineLengths(std::string_view text, TextForm form, bool byDevice) {
  CharacterState& character = KRNSTA.character;
  if (byDevice) bringDeviceUpToDate();
  // There is one line from the start, so the result is not empty even for an empty text.
  std::vector<float> lines = {0.0F};
  float length = 0;
  TextScan scan;
  do {
    TXTSCN(text, form, scan);
    const int status = character.scannerStatus;
    // An error ends the measuring; lines finished before it keep their lengths.
    if (status == textError) break;
    if (!character.piece.empty()) length += byDevice ? widthOnDevice() : TXTWID();
    // A full piece is no end of a line: its length is kept and the next piece adds to it.
    if (status == scannerFull) continue;
    // Nominal widths count whole cells, while the device has measured the letters themselves.
    if (!byDevice && length > 0) length -= unusedOfLastCell();
    // A line that was begun again is as long as its longer part.
    lines.back() = std::max(lines.back(), length);
    length = 0;
    if (status == newLine) lines.push_back(0);
  } while (character.scannerStatus != textEnd);
  return lines;
}

}  // namespace

void sendChangedAttributes() {
  for (const Attribute& attribute : attributes) {
    // Attributes marked onlyInStoredPicture are passed over, for the picture being stored has
    // them.
    if (KRNSTA.character.*attribute.mark == changed) attribute.send();
  }
}

void noteLetterAttribute(Order order) {
  for (const Attribute& attribute : attributes) {
    if (attribute.order == order)
      KRNSTA.character.*attribute.mark =
          KRNSTA.picture.reachesDriver() ? upToDate : onlyInStoredPicture;
  }
}

float TXTWID() {
  const CharacterState& character = KRNSTA.character;
  // Outside proportional stroke fonts each character takes one whole cell, so counting is enough.
  if (!character.proportional || character.font == 0 || character.mode != 1) {
    return static_cast<float>(character.piece.size()) * character.width;
  }
  float width = 0;
  for (const char letter : character.piece) {
    // The same steps that STRTXT takes, so the measured baseline ends where its last letter leaves
    // the pen.
    width += STRCHR(static_cast<unsigned char>(letter), nullptr);
  }
  return width;
}

// Expects positionKind 1 and a baseline set by TXTBOX, both of which TXTOUT provides.
void STRTXT() {
  const CharacterState& character = KRNSTA.character;
  PrimitiveState& primitive = KRNSTA.primitive;
  const auto draw = [&](float x, float y, int lineMode) {
    primitive.point = {x, y, 0, 0};
    primitive.lineMode = lineMode;
    PRMP2D();
  };
  std::vector<GlyphStroke> strokes;
  for (const char letter : character.piece) {
    const float step = STRCHR(static_cast<unsigned char>(letter), &strokes);
    float x = 0, y = 0;
    for (const GlyphStroke& stroke : strokes) {
      // Strokes are given from the letter's reference point, but PRMP2D wants the way from the
      // last point. Points (2, 0) and (2, 5) with a step of 10 along a level line become (2, 0),
      // (0, 5) and finally (8, -5).
      draw(stroke.x - x, stroke.y - y, stroke.draw ? 1 : 0);
      x = stroke.x;
      y = stroke.y;
    }
    draw(character.cosine * step - x, character.sine * step - y, 0);
  }
  primitive.position[0] += character.baseline[0];
  primitive.position[1] += character.baseline[1];
}

void TXTBDY(std::string_view TEXT, TextForm FORM) {
  if (KRNSTA.primitive.placeIsUnknown) return;
  CharacterState& character = KRNSTA.character;
  TextScan scan;
  character.scannerStatus = textEnd;
  do {
    // The offset is the way back to the start of the line. It is kept after a full piece, because
    // the same line goes on: pieces of 80 and 20 units leave (-100, 0) on a level line.
    if (character.scannerStatus != scannerFull) character.lineOffset = {};
    TXTSCN(TEXT, FORM, scan);
    const int status = character.scannerStatus;
    if (status == textError) return;
    if (!character.piece.empty()) (character.mode == 1 ? TXTOUT : CHRATR)();
    if (status != newLine && status != lineStart) continue;
    if (status == newLine) {
      // A new line also goes down by one height, at right angles to the baseline: with height 5
      // the offset above becomes (-100, -5). For lineStart it is only the way back.
      character.lineOffset[0] += character.sine * character.height;
      character.lineOffset[1] -= character.cosine * character.height;
    }
    moveBy(character.lineOffset);
  } while (character.scannerStatus != textEnd);
}

std::vector<float> CHRBOX(std::string_view TEXT, TextForm FORM) {
  return lineLengths(TEXT, FORM, false);
}

// No mark is set, since width and height are contained in the baseline and corner sent with each
// text.
void CSIZES(float WIDTH, float HEIGHT) {
  if (!ENTCHK(csizes, EntryState::any)) return;
  KRNSTA.character.width = WIDTH;
  KRNSTA.character.height = HEIGHT;
  KRNSTA.character.sizeSet = true;
}

void CSIZEL(float F1, float F2) {
  if (!ENTCHK(csizel, EntryState::any)) return;
  KRNSTA.character.widthFactor = F1;
  KRNSTA.character.heightFactor = F2;
  KRNSTA.character.proportionsChanged = changed;
}

void CSHEA(float SLANT) {
  if (ENTCHK(cshea, EntryState::any)) KRNSTA.character.slant = SLANT;
}

void CESCAP(int CODE) {
  if (ENTCHK(cescap, EntryState::any)) KRNSTA.character.escape = checkedArgument(1, CODE, 32, 127);
}

void CLANG(int LANGUAGE) {
  constexpr int languages = 11, usual = 2;
  if (!ENTCHK(clang, EntryState::any)) return;
  checkedArgument(1, LANGUAGE, 0, 127);
  CharacterState& character = KRNSTA.character;
  // The device gets the number as requested, while the kernel's own letters fall back to the usual
  // language: 20 gives 20 for the device and 2 here.
  character.languageRequested = LANGUAGE == 0 ? usual : LANGUAGE;
  character.language = LANGUAGE >= 1 && LANGUAGE <= languages ? LANGUAGE : usual;
  character.languageChanged = changed;
}

void CFONT(int FONT) {
  constexpr int highestFont = 7;
  if (!ENTCHK(cfont, EntryState::any)) return;
  checkedArgument(1, FONT, 0, 127);
  CharacterState& character = KRNSTA.character;
  character.fontRequested = FONT;
  // Higher fonts exist only for the device; what the kernel draws itself then uses font 0.
  character.font = FONT <= highestFont ? FONT : 0;
  character.fontChanged = changed;
}

void SOFCHA(int MODE) {
  if (ENTCHK(sofcha, EntryState::any)) KRNSTA.character.mode = checkedArgument(1, MODE, 0, 1);
}

void CHARC(std::string_view TEXT) {
  if (ENTCHK(charc, EntryState::pictureOpen)) TXTBDY(TEXT, TextForm::withCommands);
}

void DATCXC(std::string_view TEXT, float& EXTENT, int& LINES) {
  if (!ENTCHK(datcxc, EntryState::any)) return;
  // The device can measure only while a picture is open and only matters when it draws the letters
  // itself, in mode 0.
  const bool byDevice = KRNSTA.picture.open > 0 && KRNSTA.character.mode == 0 &&
                        KRNSTA.device.current().has(measuresText);
  const std::vector<float> lines = lineLengths(TEXT, TextForm::withCommands, byDevice);
  EXTENT = std::ranges::max(lines);
  LINES = static_cast<int>(lines.size());
}

void DATCBX(float X, float Y, float W, int N, float& XE, float& YE, std::array<float, 4>& XC,
            std::array<float, 4>& YC) {
  if (!ENTCHK(datcbx, EntryState::any)) return;
  const CharacterState& character = KRNSTA.character;
  const float sine = character.sine, cosine = character.cosine;
  const float letter = character.heightFactor * character.height;
  const float descent = 0.25F * letter;
  // For 3 lines of height 2 with factor 1, letter is 2, descent 0.5 and box 4 + 2 + 0.5 = 6.5.
  const float box = static_cast<float>(N - 1) * character.height + letter + descent;
  // The lower left corner, found from the first baseline at X, Y. In the example it lies 4.5
  // below, so the box reaches from Y - 4.5 to Y + 2.
  const float x = X + sine * (box - letter), y = Y - cosine * (box - letter);
  // The corners run from the lower left along the baseline, up, and back.
  XC = {x, x + W * cosine, x + W * cosine - box * sine, x - box * sine};
  YC = {y, y + W * sine, y + W * sine + box * cosine, y + box * cosine};
  // W ends with the last letter; the empty rest of its cell is added again, so that a text
  // continued at XE, YE keeps the spacing.
  const float onward = W + (1 - character.widthFactor) * character.width;
  XE = x - sine * descent + cosine * onward;
  YE = y + cosine * descent + sine * onward;
}

}  // namespace quandel
