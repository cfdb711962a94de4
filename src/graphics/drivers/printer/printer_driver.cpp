// The printer driver: each cleared picture is a document for the user's printer.
//
// Integer options: 9 the page (1 higher than wide, 2 wider than high), 10 the highest colour index
// (0: 255).
#include <algorithm>
#include <array>
#include <memory>

#include "graphics/drivers/contract/output_handles.h"
#include "graphics/drivers/driver_entries.h"
#include "graphics/drivers/raster/raster_orders.h"
#include "platform/print_jobs.h"

namespace quandel {

namespace {

// The canvas in orders.picture points to the page that job owns, so both change together:
// beginDocument() sets them and endDocument() clears them. Without a job the canvas is null and
// the picture draws nothing.
struct PrinterState {
  RasterOrders orders;
  std::unique_ptr<PrintJob> job;
  PageShape shape = PageShape::AsItIs;
  // Cleared by processOrder() when something is drawn. It decides whether the job is sent and
  // whether a clear needs a new document at all.
  bool isPageEmpty = true;
  int pendingError = 0;
};
PrinterState WPSTAT;

constexpr int notOpened = 234;

// What was drawn goes to the printer; an empty page does not.
void endDocument() {
  // A page that fails to print sets no pendingError; it is only told through LOSTOUTPUT, with the
  // text of the job's problem.
  if (WPSTAT.job && !WPSTAT.isPageEmpty && !WPSTAT.job->send())
    LOSTOUTPUT = {true, "The page was not printed. " + WPSTAT.job->problem()};
  WPSTAT.job.reset();
  // The page went with the job, so the pointer to it must not stay.
  WPSTAT.orders.picture.canvas = nullptr;
  WPSTAT.isPageEmpty = true;
}

// Also used for each later page. On failure the canvas stays null, and the caller reports the
// problem.
bool beginDocument(std::string& problem) {
  WPSTAT.job = startPrintJob("PLOV Printer", problem, WPSTAT.shape);
  if (!WPSTAT.job) return false;
  RasterOrders& orders = WPSTAT.orders;
  const Paper& paper = WPSTAT.job->paper();
  constexpr int margin = 1;  // mm
  orders.picture.canvas = &WPSTAT.job->page();
  orders.picture.left = margin * paper.width / paper.widthMm;
  orders.picture.bottom = margin * paper.height / paper.heightMm;
  // Lines are 0.15 mm wide, rounded down to whole pixels: 4960 pixels on 210 mm give 3.54, thus 3.
  // A coarse page still gets 1.
  orders.picture.penUnit = std::max(
      static_cast<int>(0.15F * static_cast<float>(paper.width) / static_cast<float>(paper.widthMm)),
      1);
  return true;
}

// Needs an open job. The 1 is taken off because these are the distances to the last pixel and not
// counts: 4960 pixels with margins of 23 give 4913.
DevicePoint usableSize() {
  const Paper& paper = WPSTAT.job->paper();
  const RasterPicture& picture = WPSTAT.orders.picture;
  return {static_cast<float>(paper.width - 2 * picture.left - 1),
          static_cast<float>(paper.height - 2 * picture.bottom - 1)};
}

void start() {
  answerStart(kernelReplays, erasesOnePicture | measuresText | 1,
              trueColour | drawsPixels | prefersPatterns);
  // Everything kept in WPSTAT is read after this line, as it puts all fields back to their
  // defaults.
  WPSTAT = {};
  WPSTAT.orders.language = startLanguage();
  WPSTAT.shape = startOption(9) == 1   ? PageShape::High
                 : startOption(9) == 2 ? PageShape::Wide
                                       : PageShape::AsItIs;
  constexpr int highestIndex = 255;
  const int wanted = startOption(10);
  // 0 gives 255, 300 is held to 255, 16 stays, and a negative option gives 1, which is answered as
  // a device of two colours.
  WPSTAT.orders.lastColour = wanted > 0   ? std::min(wanted, highestIndex)
                             : wanted < 0 ? 1
                                          : highestIndex;
  WPSTAT.orders.picture.useStartColours(false);
  std::string problem;
  if (!beginDocument(problem)) {
    // Kept until the kernel asks for the status, since start() itself returns nothing. The scale
    // remains 1.
    WPSTAT.pendingError = notOpened;
    LOSTOUTPUT = {true, problem};
    return;
  }
  const DevicePoint size = usableSize();
  const Paper& paper = WPSTAT.job->paper();
  // A kernel unit is the shorter side of the usable page, so that a unit square fits on it.
  WPSTAT.orders.scale = std::min(size.x, size.y);
  // In metres: on upright A4 the scale equals the usable width, which leaves 208 / 1000 = 0.208.
  WPSTAT.orders.unitSize =
      static_cast<float>(paper.widthMm - 2) * WPSTAT.orders.scale / size.x / 1000;
  WPSTAT.orders.computeMapping();
}

void beginNewDocument() {
  // A page with nothing on it is used for the next picture, so clearing twice gives no blank
  // sheet.
  if (WPSTAT.isPageEmpty) return;
  // The waiting line belongs to the old page and has to reach it before the job is sent.
  WPSTAT.orders.flush();
  endDocument();
  std::string problem;
  if (!beginDocument(problem)) {
    WPSTAT.pendingError = notOpened;
    LOSTOUTPUT = {true, "The next page cannot be printed. " + problem};
  }
}

// What is hidden or deleted is drawn once more in the page's colour.
void beginPicture() {
  RasterOrders& orders = WPSTAT.orders;
  // Set before orders.beginPicture(), which copies it into the attributes. Index 0 is the colour
  // of the page.
  orders.usualColour = orders.colourMode == 0 ? 1 : 0;
  orders.beginPicture();
}

void processOrder() {
  const OrderParts parts = orderParts(ORDBLK.code());
  RasterOrders& orders = WPSTAT.orders;
  // Moves and attributes leave no mark, so they do not make the page worth printing.
  const bool draws = parts.kind == Order::draw || parts.orderClass == OrderClass::texts ||
                     parts.kind == Order::marker || parts.kind == Order::pixelRow;
  // What draws or sets attributes ends here; the switch below has only the orders about pages and
  // pictures.
  if (orders.perform(parts)) {
    if (draws) WPSTAT.isPageEmpty = false;
    return;
  }
  switch (parts.kind) {
    case Order::clear:
      if (parts.argument < endOfDocument) beginNewDocument();
      return;
    case Order::picture:
      return parts.argument < 1 ? orders.flush() : beginPicture();
    case Order::clearForRedraw:
      return beginNewDocument();
    // The old line is drawn before the attributes change, and restart() keeps the first line of
    // the new picture from being joined to it.
    case Order::nextPicture:
      orders.flush();
      beginPicture();
      return orders.restart();
    case Order::erasePicture:
      orders.flush();
      // Any mode but 0 makes the orders ignore the colours that the kernel sends, and the next
      // beginPicture() chooses colour 0.
      orders.colourMode = parts.argument;
      return;
    default:
      return;
  }
}

void answerCharacteristics() {
  // usableSize() reads the paper of the job; where none could be opened, 1 by 1 stands in for it.
  const DevicePoint size = WPSTAT.job ? usableSize() : DevicePoint{1, 1};
  const float scale = WPSTAT.orders.scale;
  // Patterns are made of dots as wide as the thinnest line. Single pixels would only look grey, and
  // a page of them is millions of boxes.
  const auto dot = static_cast<float>(WPSTAT.orders.picture.penUnit);
  const int colours = WPSTAT.orders.lastColour;
  answerInquiry({{Characteristic::place3, 10},
                 {Characteristic::place8, 4},
                 {Characteristic::place9, 1},
                 {Characteristic::place10, 1},
                 {Characteristic::place11, 1},
                 {Characteristic::place13, 33},
                 {Characteristic::fonts, 16},
                 {Characteristic::drawsArcs, 1},
                 {Characteristic::deviceClass, 3},
                 {Characteristic::twoColours, colours == 1 ? 1 : 0},
                 {Characteristic::highestColour, colours},
                 {Characteristic::colourKind, colours == 1 ? 0 : 2},
                 {Characteristic::place20, 2},
                 {Characteristic::place23, 1},
                 {Characteristic::place24, 4095},
                 {Characteristic::place25, 1}},
                {.width = size.x / scale,
                 .height = size.y / scale,
                 .unitSize = WPSTAT.orders.unitSize,
                 .stepX = dot / scale,
                 .place6 = 0.1F});
}

void performFunction() {
  switch (driverFunction()) {
    case DriverFunction::start:
      return start();
    case DriverFunction::inquire:
      return answerCharacteristics();
    case DriverFunction::status:
      return answerStatus(WPSTAT.pendingError);
    case DriverFunction::update:
      return WPSTAT.orders.flush();
    case DriverFunction::textExtent:
      // The count comes negated, -4 for four characters; a positive one is left unanswered here.
      if (FUNBLK[1] <= 0) WPSTAT.orders.answerTextExtent();
      return;
    default:
      return;
  }
}

}  // namespace

void WPDRIV(DriverMode MODE) {
  if (MODE == DriverMode::order) processOrder();
  if (MODE == DriverMode::function) performFunction();
  if (MODE == DriverMode::release) {
    // Before endDocument(), which takes the canvas away.
    WPSTAT.orders.flush();
    endDocument();
  }
}

}  // namespace quandel
