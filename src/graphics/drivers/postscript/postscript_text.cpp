// Texts of the PostScript driver, fitted into the box that the kernel gives by the matrix of their
// font and by spacing.
#include <array>
#include <cmath>
#include <cstddef>
#include <string_view>

#include "graphics/drivers/contract/national_letters.h"
#include "graphics/drivers/contract/text_box.h"
#include "graphics/drivers/postscript/postscript_state.h"

namespace quandel::postscript {
namespace {

struct Font {
  std::string_view name;  // with its alias, a copy that has the letters of ISO 8859-1
  float size, spacing;
  int outlineOf = -1;
};
constexpr std::array<Font, 20> fonts = {{
    {"/Courier /PfA ", 1.71526F, 0.87F},
    {"/Helvetica /PfB ", 1.37174F, 0.8F},
    {"/Times-Roman /PfC ", 1.51057F, 0.72F},
    {"/Times-Italic /PfD ", 1.51515F, 0.72F},
    {"/Helvetica-Bold /PfE ", 1.37174F, 0.8F},
    {"/Bookman-Light /PfF ", 1.46843F, 0.89F},
    {"/Times-Bold /PfG ", 1.46843F, 0.72F},
    {"/PfH ", 1.37174F, 0.8F, 4},
    {"/AvantGarde-Book /PfI ", 1.35318F, 0.8F},
    {"/NewCenturySchlbk-Roman /PfJ ", 1.38504F, 0.8F},
    {"/Palatino-Roman /PfK ", 1.44092F, 0.72F},
    {"/Bookman-Demi /PfL ", 1.46843F, 0.94F},
    {"/AvantGarde-Demi /PfM ", 1.35318F, 0.8F},
    {"/NewCenturySchlbk-Bold /PfN ", 1.38504F, 0.81F},
    {"/Palatino-Bold /PfO ", 1.46413F, 0.72F},
    {"/PfP ", 1.46843F, 0.94F, 11},
    {"/PfQ ", 1.35318F, 0.8F, 12},
    {"/ZapfChancery-MediumItalic /PfR ", 1.70358F, 0.63F},
    {"/Symbol", 1.48588F, 0.71F},
    {"/ZapfDingbats", 1.33511F, 1.15F},
}};
constexpr int firstSymbolFont = 18;

const Font& fontOf(int number) { return fonts[number]; }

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
  PSPUTR(box.letterWidth * font.size / 0.7F, 2);
  PSPUTS("0 ");
  PSPUTR(height * box.slant, 2);
  PSPUTR(height, 2);
  PSPUTS("0 0] ");
  if (!isSymbols) PSPUTI(text.font);
  PSPUTS(isSymbols ? "makefont setfont^" : "Sfont^");
}

void putCharacter(unsigned char code) {
  DRVOUT& output = PSSTATE.output;
  const unsigned char letter =
      PSSTATE.text.font < firstSymbolFont ? nationalLetter(code, PSSTATE.text.language) : code;
  if (letter > 128) {
    output.put('\\');
    for (const int shift : {6, 3, 0}) output.put(static_cast<char>('0' + ((letter >> shift) & 7)));
    return;
  }
  if (letter == '(' || letter == ')' || letter == '\\') output.put('\\');
  output.put(static_cast<char>(letter));
}

void putString(std::string_view text) {
  DRVOUT& output = PSSTATE.output;
  PSNEWL(60 - static_cast<int>(text.size()));
  output.put('(');
  for (const char character : text) {
    if (output.lineLength() > 70) {
      output.put('\\');
      output.breakLine();
    }
    putCharacter(static_cast<unsigned char>(character));
  }
  output.put(") ");
  PSNEWL(44);
}

// Where an aligned text has its middle or its end, another one its start.
DevicePoint startOf(const TextBox& box) {
  const float share =
      PSSTATE.text.justification * (box.length - box.cell + box.letterWidth) / box.length;
  return {PSSTATE.pen.x + share * box.baseline.x, PSSTATE.pen.y + share * box.baseline.y};
}

float fixedWidthOf(int font) {
  constexpr int typewriter = 0;
  return font == typewriter ? 0.6F : font >= firstSymbolFont ? 1 : 0;
}

void putText(std::string_view characters, const TextBox& box) {
  PostScriptState::Text& text = PSSTATE.text;
  const Font& font = fontOf(text.font);
  putFontMatrix(box);
  const bool spaced = std::abs(0.7F - text.widthFactor) > 0.01F;
  const float spacing = (0.7F - text.widthFactor) * box.cell * font.size * font.spacing;
  if (spaced) PSPUTR(spacing, 2);
  putString(characters);

  const bool goesOn = PSSTATE.position == PostScriptState::afterText && text.justification == 0;
  const DevicePoint start = startOf(box);
  text.reached = coverText(characters, {.start = goesOn ? text.reached : start,
                                        .letterWidth = box.letterWidth * font.size / 0.7F,
                                        .letterHeight = box.letterHeight * font.size,
                                        .fixedWidth = fixedWidthOf(text.font),
                                        .widthFactor = std::max(font.spacing / 0.8F, 1.08F),
                                        .isItalic = font.name.find("Italic") != font.name.npos,
                                        .spacing = spaced ? spacing : 0,
                                        .slant = box.slant,
                                        .angle = box.angle,
                                        .alignment = text.justification});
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
  if (spaced) PSPUTR(static_cast<float>(characters.size() - 1) * spacing, 1);
  PSPUTR(text.justification, 2);
  PSPUTR(start.x, 1);
  PSPUTR(start.y, 1);
  PSPUTS(spaced ? "GaxJ^" : "GtxJ^");
}

}  // namespace

void PSFONT(std::string_view TEXT) {
  PostScriptState::Text& text = PSSTATE.text;
  PSENDP();
  define(text.font);
  const TextBox box = textBoxOf(PSSTATE.pen, PSSTATE.end, PSSTATE.auxiliary, TEXT.size(),
                                text.widthFactor, text.heightFactor);
  if (box.visible) {
    putText(TEXT, box);
    text.angle = box.angle;
  }
  PSSTATE.pen = PSSTATE.end;
  // Only a text that was shown can be continued.
  PSSTATE.position =
      box.visible && text.justification == 0 ? PostScriptState::afterText : PostScriptState::moved;
}

}  // namespace quandel::postscript
