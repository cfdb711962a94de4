// Texts of the PostScript driver, fitted into the box that the kernel gives by the matrix of their
// font and by spacing.
#include <array>
#include <cmath>
#include <cstddef>
#include <string>
#include <string_view>

#include "graphics/drivers/contract/national_letters.h"
#include "graphics/drivers/contract/text_box.h"
#include "graphics/drivers/postscript/postscript_state.h"

namespace quandel::postscript {
namespace {

// The matrix, the spacing and the covered area of a text are all scaled by size; spacing and
// overhang only add to that. A font with widths -1 gives coverText no table, and the width from
// fixedWidthOf() is passed along with the null.
struct Font {
  std::string_view name;  // with its alias, a copy that has the letters of ISO 8859-1
  float size, spacing;
  int widths;      // its row of letterWidths, -1 none
  float overhang;  // how far letters reach beyond their width, by the size
  // The place in the table of the font whose outlines this one is made from, or -1 for a font that
  // stands alone.
  int outlineOf = -1;
};
// The place in the table is the font's number: outlineOf, the defined flags and the numbers
// written to the output all count by it, so the order must stay. PfH, for example, is font 7 and
// has outlineOf 4, which is Helvetica-Bold.
constexpr std::array<Font, 20> fonts = {{
    {"/Courier /PfA ", 1.71526F, 0.87F, -1, 0.07F},
    {"/Helvetica /PfB ", 1.37174F, 0.8F, 0, 0.03F},
    {"/Times-Roman /PfC ", 1.51057F, 0.72F, 1, 0.07F},
    {"/Times-Italic /PfD ", 1.51515F, 0.72F, 2, 0.17F},
    {"/Helvetica-Bold /PfE ", 1.37174F, 0.8F, 3, 0.03F},
    {"/Bookman-Light /PfF ", 1.46843F, 0.89F, 4, 0.11F},
    {"/Times-Bold /PfG ", 1.46843F, 0.72F, 5, 0.06F},
    {"/PfH ", 1.37174F, 0.8F, 3, 0.06F, 4},
    {"/AvantGarde-Book /PfI ", 1.35318F, 0.8F, 6, 0.08F},
    {"/NewCenturySchlbk-Roman /PfJ ", 1.38504F, 0.8F, 7, 0.1F},
    {"/Palatino-Roman /PfK ", 1.44092F, 0.72F, 8, 0.04F},
    {"/Bookman-Demi /PfL ", 1.46843F, 0.94F, 9, 0.1F},
    {"/AvantGarde-Demi /PfM ", 1.35318F, 0.8F, 10, 0.09F},
    {"/NewCenturySchlbk-Bold /PfN ", 1.38504F, 0.81F, 11, 0.09F},
    {"/Palatino-Bold /PfO ", 1.46413F, 0.72F, 12, 0.03F},
    {"/PfP ", 1.46843F, 0.94F, 9, 0.13F, 11},
    {"/PfQ ", 1.35318F, 0.8F, 10, 0.12F, 12},
    {"/ZapfChancery-MediumItalic /PfR ", 1.70358F, 0.63F, 13, 0.25F},
    {"/Symbol", 1.48588F, 0.71F, -1, 0.03F},
    {"/ZapfDingbats", 1.33511F, 1.15F, -1, 0.03F},
}};
// From here on fonts are looked up by their own name when a matrix is set: they are not defined
// beforehand and their characters are not translated.
constexpr int firstSymbolFont = 18;

const Font& fontOf(int number) { return fonts[number]; }

// Writes a font's definition once. The font behind an outline has to be defined first: for font 7
// the recursion writes font 4, and then come the name of 7, the numbers 7 and 4, and MfO.
void define(int number) {
  bool& isDefined = PSSTATE.text.defined[number];
  if (isDefined || number >= firstSymbolFont) return;
  isDefined = true;
  const Font& font = fontOf(number);
  if (font.outlineOf >= 0) define(font.outlineOf);
  PSPUTS(font.name);
  PSPUTI(number);
  if (font.outlineOf >= 0) PSPUTI(font.outlineOf);
  PSPUTS(font.outlineOf >= 0 ? "MfO^" : "Cfont^");
}

void putFontMatrix(const TextBox& box) {
  PostScriptState::Text& text = PSSTATE.text;
  // Compared with the values last written, not with those of the previous text, so small changes
  // add up until they pass a limit and a new matrix is written.
  const bool same = text.matrixFont == text.font && std::abs(box.letterWidth - text.width) < 0.1F &&
                    std::abs(box.letterHeight - text.height) < 0.1F &&
                    std::abs(box.slant - text.slant) < 0.01F;
  if (same) return;
  text.matrixFont = text.font;
  text.width = box.letterWidth;
  text.height = box.letterHeight;
  text.slant = box.slant;
  const Font& font = fontOf(text.font);
  const bool isSymbols = text.font >= firstSymbolFont;
  if (isSymbols) {
    PSPUTS(font.name);
    PSPUTS(" findfont ");
  }
  const float height = box.letterHeight * font.size;
  PSPUTS("[");
  // Without slant the letters keep the font's own proportions when their width is 0.7 of their
  // height: Helvetica with width 7 and height 10 gets 7 * 1.37174 / 0.7 = 13.72 both across and
  // up. The slant is a shear, hence multiplied by the height.
  PSPUTR(box.letterWidth * font.size / 0.7F, 2);
  PSPUTS("0 ");
  PSPUTR(height * box.slant, 2);
  PSPUTR(height, 2);
  PSPUTS("0 0] ");
  if (!isSymbols) PSPUTI(text.font);
  PSPUTS(isSymbols ? "makefont setfont^" : "Sfont^");
}

// As ISO 8859-1.
std::string lettersOf(std::string_view characters) {
  std::string letters(characters);
  // The codes of these fonts select signs, which a national alphabet must not exchange.
  if (PSSTATE.text.font >= firstSymbolFont) return letters;
  for (char& letter : letters) {
    letter = static_cast<char>(
        nationalLetter(static_cast<unsigned char>(letter), PSSTATE.text.language));
  }
  return letters;
}

void putLetter(unsigned char letter) {
  DRVOUT& output = PSSTATE.output;
  // Three octal digits, leading zeros included, so that a digit behind the letter is not read as
  // part of the code: 228 becomes \344.
  if (letter > 128) {
    output.put('\\');
    for (const int shift : {6, 3, 0}) output.put(static_cast<char>('0' + ((letter >> shift) & 7)));
    return;
  }
  // Unescaped, these would end the string, nest in it or begin an escape.
  if (letter == '(' || letter == ')' || letter == '\\') output.put('\\');
  output.put(static_cast<char>(letter));
}

void putString(std::string_view text) {
  DRVOUT& output = PSSTATE.output;
  PSNEWL(60 - static_cast<int>(text.size()));
  output.put('(');
  for (const char letter : text) {
    // A backslash at the end of a line makes PostScript skip the break, so it does not become part
    // of the text. The check stands before the letter, which keeps an escape in one piece.
    if (output.lineLength() > 70) {
      output.put('\\');
      output.breakLine();
    }
    putLetter(static_cast<unsigned char>(letter));
  }
  output.put(") ");
  PSNEWL(44);
}

// Where an aligned text has its middle or its end, another one its start.
DevicePoint startOf(const TextBox& box) {
  // The last cell counts only as wide as its letter. With four cells of 10, letters 7 wide and
  // justification 0.5, the share is 0.5 * 37 / 40 = 0.4625 of the baseline.
  const float share =
      PSSTATE.text.justification * (box.length - box.cell + box.letterWidth) / box.length;
  return {PSSTATE.pen.x + share * box.baseline.x, PSSTATE.pen.y + share * box.baseline.y};
}

float fixedWidthOf(int font) { return font >= firstSymbolFont ? 1 : 0.6F; }

// PostScript takes its operands from a stack, so the order of the output matters: matrix, spacing,
// string, angle and place, and at last the name of the procedure that uses them.
void putText(const std::string& letters, const TextBox& box) {
  PostScriptState::Text& text = PSSTATE.text;
  const Font& font = fontOf(text.font);
  putFontMatrix(box);
  const bool spaced = std::abs(0.7F - text.widthFactor) > 0.01F;
  // A width factor of 0.7 needs no extra space. With 0.5, a cell of 10 and Helvetica it is 0.2 *
  // 10 * 1.37174 * 0.8 = 2.19 between letters; above 0.7 it is negative.
  const float spacing = (0.7F - text.widthFactor) * box.cell * font.size * font.spacing;
  if (spaced) PSPUTR(spacing, 2);
  putString(letters);

  // Both texts must start at the left: afterText is set only behind such a text, and this one must
  // be unaligned too.
  const bool goesOn = PSSTATE.position == PostScriptState::afterText && text.justification == 0;
  const DevicePoint start = startOf(box);
  text.reached =
      coverText(letters, {.start = goesOn ? text.reached : start,
                          .letterWidth = box.letterWidth * font.size / 0.7F,
                          .letterHeight = box.letterHeight * font.size,
                          .widths = font.widths < 0 ? nullptr : &letterWidths[font.widths],
                          .fixedWidth = fixedWidthOf(text.font),
                          .overhang = font.overhang,
                          .spacing = spaced ? spacing : 0,
                          .slant = box.slant,
                          .angle = box.angle,
                          .alignment = text.justification});
  // text.angle is still that of the text before, since PSFONT changes it after putText(): for 45
  // degrees behind 30 the operands are 15 and 30.
  if (goesOn) {
    // Goes on where the text before ended, however wide its letters were.
    PSPUTR(box.angle - text.angle, 2);
    PSPUTR(text.angle, 2);
    return PSPUTS(spaced ? "Gax2^" : "Gtx2^");
  }
  PSPUTR(box.angle, 1);
  if (text.justification == 0) {
    PSPUTR(start.x, 1);
    PSPUTR(start.y, 1);
    return PSPUTS(spaced ? "GaX^" : "GtX^");
  }
  // The space stands between letters only: four letters have three gaps.
  if (spaced) PSPUTR(static_cast<float>(letters.size() - 1) * spacing, 1);
  PSPUTR(text.justification, 2);
  PSPUTR(start.x, 1);
  PSPUTR(start.y, 1);
  PSPUTS(spaced ? "GaxJ^" : "GtxJ^");
}

}  // namespace

// The font is defined before it is known whether the text can be seen, so an invisible text may
// still write a definition. The pen moves to the end in both cases, but the angle is kept only
// from a text that was written, as a continuing text turns relative to it.
void PSFONT(std::string_view TEXT) {
  PostScriptState::Text& text = PSSTATE.text;
  PSENDP();
  define(text.font);
  const TextBox box = textBoxOf(PSSTATE.pen, PSSTATE.end, PSSTATE.auxiliary, TEXT.size(),
                                text.widthFactor, text.heightFactor);
  if (box.visible) {
    putText(lettersOf(TEXT), box);
    text.angle = box.angle;
  }
  PSSTATE.pen = PSSTATE.end;
  // Only a text that was shown can be continued.
  PSSTATE.position =
      box.visible && text.justification == 0 ? PostScriptState::afterText : PostScriptState::moved;
}

}  // namespace quandel::postscript
