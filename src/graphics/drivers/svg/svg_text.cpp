// Texts of the SVG driver: a group that places and turns one text element.
#include <array>
#include <cmath>
#include <cstddef>
#include <string_view>

#include "graphics/drivers/contract/national_letters.h"
#include "graphics/drivers/contract/number_formats.h"
#include "graphics/drivers/contract/text_box.h"
#include "graphics/drivers/svg/svg_state.h"

namespace quandel::svg {
namespace {

// The size times the letter height gives the font size, the width is the share of the text box
// that the letters fill, and the spacing scales the letter spacing.
struct Font {
  std::string_view family;
  float size, width, spacing;
  enum { plain, bold, italic } look = plain;
  bool outline = false;
};
constexpr std::array<Font, 20> fonts = {{
    {"Courier New, Courier", 1.63997F, 0.99F, 1.43F},
    {"Arial, Helvetica", 1.3997F, 0.791F, 1.1F},
    {"Times New Roman, Times", 1.5103F, 0.782F, 1.1F},
    {"Times New Roman, Times", 1.5103F, 0.782F, 1.05F, Font::italic},
    {"Arial, Helvetica", 1.3997F, 0.791F, 1.1F, Font::bold},
    {"Garamond", 1.60183F, 0.78F, 1.1F},
    {"Times New Roman, Times", 1.5103F, 0.782F, 1.1F, Font::bold},
    {"Arial, Helvetica", 1.3997F, 0.791F, 1.1F, Font::bold, true},
    {"Verdana", 1.38444F, 0.882F, 1.15F},
    {"Georgia", 1.43936F, 0.816F, 1.1F},
    {"Palatino Linotype", 1.46072F, 0.757F, 1.1F},
    {"Garamond", 1.60183F, 0.78F, 1.18F, Font::bold},
    {"Verdana", 1.38444F, 0.993F, 1.3F, Font::bold},
    {"Georgia", 1.43936F, 0.921F, 1.21F, Font::bold},
    {"Palatino Linotype", 1.46072F, 0.757F, 1.1F, Font::bold},
    {"Georgia", 1.43936F, 0.921F, 1.21F, Font::bold, true},
    {"Times New Roman, Times", 1.5103F, 0.782F, 1.1F, Font::bold, true},
    {"Verdana", 1.38444F, 0.993F, 1.3F, Font::bold, true},
    {"Monotype Corsiva", 1.75439F, 0.791F, 1.1F},
    {"Wingdings", 1.33486F, 1.15F, 1.5F},
}};

// The font number is used as the index directly, so it must be 0 to 19.
const Font& currentFont() { return fonts[SVGSTA.text.font]; }

// The slant comes as a tangent and is turned into degrees. A letter 0.7 times as wide as high
// counts as unstretched: 84 by 100 gives a stretch of 1.2.
SvgState::TextLook lookOf(const TextBox& box) {
  constexpr float degrees = 57.29578F;
  return {box.angle,
          std::atan(box.slant) * degrees,
          box.letterWidth / box.letterHeight / 0.7F,
          currentFont().size * box.letterHeight,
          SVGSTA.text.widthFactor,
          SVGSTA.text.font};
}

// A text goes on in the open element only if nothing has moved the pen since. The width factor and
// font are settings rather than results of a calculation, so they must match exactly.
bool continuesText(const SvgState::TextLook& look) {
  const SvgState::TextLook& last = SVGSTA.text.last;
  constexpr float sameDegrees = 0.05F;  // pieces of one text differ in their last digits
  return SVGSTA.textIsOpen && SVGSTA.position == SvgState::afterText &&
         std::abs(look.angle - last.angle) <= sameDegrees &&
         std::abs(look.slant - last.slant) <= sameDegrees &&
         std::abs(look.stretch - last.stretch) <= 0.01F && look.font == last.font &&
         std::abs(look.size - last.size) <= 0.1F && look.widthFactor == last.widthFactor;
}

// Where the letters are anchored. An aligned text shares out what its font leaves of the box.
struct Anchor {
  const char* name = "";
  WholePoint place;
};
Anchor anchorOf(const TextBox& box) {
  const float alignment = SVGSTA.text.alignment;
  const DevicePoint start = SVGSTA.pen;
  if (alignment == 0) return {"", rounded(start)};
  // The gap after the last letter does not count, or text aligned to the end would stop short of
  // it.
  const float extent = (box.length - box.cell + box.letterWidth) / box.length;
  const float slack = 1 - currentFont().width;
  Anchor anchor;
  float share = slack * alignment;
  if (alignment > 0.75F) {
    anchor.name = "end";
    share = 1 - slack * (1 - alignment);
  } else if (alignment >= 0.25F) {
    anchor.name = "middle";
    share = 0.5F + slack * (alignment - 0.5F);
  }
  const auto at = [&](float from, float along) { return wholePart(from + along * extent * share); };
  anchor.place = {at(start.x, box.baseline.x), at(start.y, box.baseline.y)};
  return anchor;
}

void putNumber(std::string_view before, float value, int decimals) {
  SVLITR(before);
  SVREAL(value, decimals);
}

// Each optional part first closes what the one before left open, a bracket in the transform or a
// quote in the attributes, so the pieces depend on their order.
void openText(const TextBox& box, const SvgState::TextLook& look) {
  const Font& font = currentFont();
  const auto& [angle, slant, stretch, size, widthFactor, number] = look;
  const Anchor anchor = anchorOf(box);
  const bool isStretched = std::abs(stretch - 1) > 0.01F;
  SVLITR("<g transform=\"translate(");
  SVINTG(anchor.place.x);
  SVLITR(",");
  SVINTG(SVGSTA.top - anchor.place.y);
  if (angle > 0.1F) putNumber(") rotate(", -angle, 1);
  if (std::abs(slant) > 0.1F) putNumber(") skewX(", -slant, 1);
  if (isStretched) {
    putNumber(") scale(", stretch, 3);
    // Only the width is stretched; the height is already in the font size.
    SVLITR(",1");
  }
  SVLITR(")\" >^<text x=\"0\" y=\"0\" font-family=\"");
  SVLITR(font.family);
  SVLITR("\"^font-size=\"");
  SVINTG(wholePart(size + 0.5F));
  if (font.look == Font::bold) SVLITR("\" font-weight=\"bold");
  if (font.look == Font::italic) SVLITR("\" font-style=\"italic");
  if (std::abs(widthFactor - 0.7F) > 0.01F) {
    // The group's scale stretches the spacing as well, so it is divided out here. In the first
    // font, a factor of 0.6 and a cell of 100 without stretch give 0.1 * 1.43 * 100 = 14.3;
    // factors above 0.7 draw the letters together.
    putNumber("\" letter-spacing=\"", (0.7F - widthFactor) * font.spacing * box.cell / stretch, 2);
  }
  if (*anchor.name != 0) {
    SVLITR("\" text-anchor=\"");
    SVLITR(anchor.name);
  }
  SVLITR("\"^fill=");
  // The colour written below becomes the stroke here and the fill otherwise. A stretched outline
  // font is filled, as a scaled group would make its strokes uneven.
  if (font.outline && !isStretched) {
    putNumber("\"none\" stroke-width=\"", SVGSTA.current.lineWidth / stretch, 1);
    SVLITR("\" stroke=");
  }
  SVCOLR(SVGSTA.current.colour);
  SVLITR(" >^");
  SVGSTA.textIsOpen = true;
  SVGSTA.text.afterBlank = true;
}

// Viewers drop leading blanks and all but one of several.
void putCharacters(std::string_view characters) {
  constexpr int blankThatStays = 160;
  SvgState::Text& text = SVGSTA.text;
  for (const char character : characters) {
    // Where char is signed, letters above 127 would be negative and count as blanks without this.
    const auto code = static_cast<unsigned char>(character);
    if (code <= ' ' && text.afterBlank) {
      SVCREF(blankThatStays);
    } else {
      putCharacter(nationalLetter(code, text.language));
    }
    text.afterBlank = code <= ' ';
  }
}

}  // namespace

float textWidthFactor() { return currentFont().width; }

void SVTEXT(std::string_view TEXT) {
  SvgState::Text& text = SVGSTA.text;
  // SVCLOS() does not end an area, so this has to come first.
  if (SVGSTA.area != 0) endArea();
  const TextBox box = textBoxOf(SVGSTA.pen, SVGSTA.end, SVGSTA.auxiliary, TEXT.size(),
                                text.widthFactor, text.heightFactor);
  if (box.visible) {
    const SvgState::TextLook look = lookOf(box);
    if (!continuesText(look)) {
      SVCLOS();
      openText(box, look);
      text.last = look;
    }
    putCharacters(TEXT);
  }
  // Only a text that was shown can be continued.
  SVGSTA.position = box.visible ? SvgState::afterText : SvgState::moved;
  // More letters would shift a centred or right-aligned text that is already placed, so it is
  // closed at once. This also sets the position to moved, which keeps the next text from
  // continuing it.
  if (box.visible && text.alignment != 0) SVCLOS();
  // The pen moves on even when the text was too small to show.
  SVGSTA.pen = SVGSTA.end;
}

}  // namespace quandel::svg
