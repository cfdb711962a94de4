// The frame of a PostScript document: header, prolog, pages, trailer.
#include <algorithm>

#include "graphics/drivers/contract/driver_services.h"
#include "graphics/drivers/contract/number_formats.h"
#include "graphics/drivers/postscript/postscript_prolog.h"
#include "graphics/drivers/postscript/postscript_state.h"

namespace quandel::postscript {
namespace {

constexpr float pointsPerUnit = 0.24F;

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
void putBoundingBox() {
  const PostScriptState::Page& page = PSSTATE.page;
  const PointExtremes& box = PSSTATE.box;
  const auto points = [](float units) { return wholePart(units * pointsPerUnit); };
  int lowX = page.marginX + points(box.lowX), highX = page.marginX + points(box.highX) + 1;
  int lowY = page.marginY + points(box.lowY), highY = page.marginY + points(box.highY) + 1;
  if (page.landscape) {
    const int top = page.marginY + page.extentX;
    lowX = page.marginX + points(box.lowY);
    highX = page.marginX + points(box.highY) + 1;
    lowY = top - points(box.highX) - 1;
    highY = top - points(box.lowX) + 1;
  }
  PSPUTS("%%BoundingBox: ");
  PSPUTI(lowX);
  PSPUTI(lowY);
  PSPUTI(highX);
  putLastNumber(highY);
}

}  // namespace

void PSHEAD() {
  const PostScriptState::Page& page = PSSTATE.page;
  putLine("%!PS-Adobe-2.0 EPSF-1.2");
  putLine("%%Title: PLOV-F PostScript file");
  putLine("%%Creator: " + SYSTXT(1));
  putLine("%%CreationDate: " + SYSTXT(5));
  putLine("%%For: " + SYSTXT(2));
  PSPUTS("%%Pages: (atend)^%%BoundingBox: (atend)^%%EndComments^");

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
