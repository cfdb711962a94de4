// The frame of a PostScript document: header, prolog, pages, trailer.
#include <algorithm>
#include <array>
#include <string>

#include "graphics/drivers/contract/driver_services.h"
#include "graphics/drivers/contract/number_formats.h"
#include "graphics/drivers/contract/output_handles.h"
#include "graphics/drivers/postscript/postscript_prolog.h"
#include "graphics/drivers/postscript/postscript_state.h"

namespace quandel::postscript {
namespace {

constexpr float pointsPerUnit = 0.24F;
constexpr std::size_t longestBox = 46;  // the line with four numbers of six digits

void putLine(std::string_view text) {
  PSSTATE.output.put(text);
  PSSTATE.output.endLine();
}

void putLines(std::string_view text) {
  for (std::size_t end = 0; (end = text.find('\n')) != text.npos; text.remove_prefix(end + 1)) {
    putLine(text.substr(0, end));
  }
}

void putLastNumber(int value) {
  putInteger(PSSTATE.output, value);
  PSSTATE.output.endLine();
}

// In points from the lower left corner of the paper. A landscape page is turned: its x axis runs
// down.
std::string boundingBox() {
  const PostScriptState::Page& page = PSSTATE.page;
  const PointExtremes& box = PSSTATE.box;
  constexpr float unseen = 0.01F;  // in points
  const auto below = [](float units) {
    return wholePart(std::floor(units * pointsPerUnit + unseen));
  };
  const auto above = [](float units) {
    return wholePart(std::ceil(units * pointsPerUnit - unseen));
  };
  std::array<int, 4> sides = {};
  if (box.highX < box.lowX) {  // nothing was drawn
    sides = {page.marginX, page.marginY, page.marginX, page.marginY};
  } else if (page.landscape) {
    const int top = page.marginY + page.extentX;
    sides = {page.marginX + below(box.lowY), top - above(box.highX),
             page.marginX + above(box.highY), top - below(box.lowX)};
  } else {
    sides = {page.marginX + below(box.lowX), page.marginY + below(box.lowY),
             page.marginX + above(box.highX), page.marginY + above(box.highY)};
  }
  // Nobody sees what lies beside the paper, whose sides are rounded up.
  const int width = (page.landscape ? page.extentY : page.extentX) + 2 * page.marginX + 1;
  const int height = (page.landscape ? page.extentX : page.extentY) + 2 * page.marginY + 1;
  std::string text = "%%BoundingBox:";
  for (std::size_t side = 0; side < sides.size(); ++side)
    text += " " + std::to_string(std::clamp(sides[side], 0, side % 2 == 0 ? width : height));
  return text;
}

// In the header, where every reader looks for it; at the end when the header can't be changed.
void putBoundingBox() {
  std::string line = boundingBox();
  PSSTATE.output.flush();
  line.resize(longestBox, ' ');
  if (changeOutput(PSSTATE.output.handle(), PSSTATE.boxPlace, line)) return;
  putLine(boundingBox());
}

// Leaves room for four numbers where they can be filled in later.
void announceBoundingBox() {
  std::string line = "%%BoundingBox: (atend)";
  PSSTATE.output.flush();
  PSSTATE.boxPlace = placeInOutput(PSSTATE.output.handle());
  if (PSSTATE.boxPlace >= 0) line.resize(longestBox, ' ');
  putLine(line);
}

}  // namespace

void PSHEAD() {
  const PostScriptState::Page& page = PSSTATE.page;
  putLine("%!PS-Adobe-2.0 EPSF-1.2");
  putLine("%%Title: PLOV-F PostScript file");
  putLine("%%Creator: " + SYSTXT(1));
  putLine("%%CreationDate: " + SYSTXT(5));
  putLine("%%For: " + SYSTXT(2));
  PSPUTS("%%Pages: (atend)^");
  announceBoundingBox();
  PSPUTS("%%EndComments^");

  PSPUTS("save/Pv$Ps exch def/Pv$Sta{Pv$Dict begin}def^");
  PSPUTS("/Pv$Dict 52 dict def Pv$Dict begin/Pv$End{end}def^");
  PSPUTS("/PgSta{/pvag save def ");
  PSPUTI(page.marginX);
  PSPUTI(page.landscape ? page.marginY + page.extentX : page.marginY);
  PSPUTS(page.landscape ? "translate -90 rotate^" : "translate^");
  PSPUTS("0.24 dup scale}def/PgEnd{pvag restore");
  PSPUTS(page.showpage ? " showpage}def^" : "}def^");

  putLines(prologText);
  putLines(PSSTATE.colour ? prologColour : prologGrey);
  putLines(prologDrawing);
  PSPUTS("/PxR 300 ");
  PSPUTI(wholePart(300 / PSSTATE.pixel + 0.5F));
  PSPUTS("div def^");
  putLines(prologPatterns);
  putLines(PSSTATE.colour ? prologColourImages : prologGreyImages);
  PSPUTS("end^Pv$Sta^%%EndProlog^");
}

void startPage() {
  PSPUTS("%%Page: ? ");
  putLastNumber(++PSSTATE.page.number);
  PSPUTS("PgSta^");
  PSPUTI(PSSTATE.lineCap);
  PSPUTS("SlC ");
  PSPUTI(PSSTATE.lineJoin);
  PSPUTS("SlJ ");
  PSPUTR(PSSTATE.miterLimit, 3);
  PSPUTS("SmL^");
  PSSTATE.current = noAttributes;
  PSSTATE.position = PostScriptState::moved;
  PSSTATE.text.defined.fill(false);
  PSSTATE.text.matrixFont = -1;
  forgetPatterns();
}

void PSTRLR(int MODE) {
  PSENDP();
  PSPUTS("PgEnd^");
  if (MODE != endOfDocument) return startPage();
  PSPUTS("%%Trailer^Pv$End Pv$Ps restore^");
  putBoundingBox();
  PSPUTS("%%Pages: ");
  putLastNumber(PSSTATE.page.number);
  PSSTATE.output.stop();
}

}  // namespace quandel::postscript
