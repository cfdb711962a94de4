// The printer driver: each cleared picture is a document for the user's printer.
//
// Integer options: 9 the page (1 higher than wide, 2 wider than high), 10 the highest colour index
// (0: 255).
#include <algorithm>
#include <array>
#include <memory>

#include "graphics/drivers/driver_entries.h"
#include "graphics/drivers/raster/raster_orders.h"
#include "graphics/kernel/output_handles.h"
#include "platform/print_jobs.h"

namespace quandel {

namespace {

struct PrinterState {
  RasterOrders orders;
  std::unique_ptr<PrintJob> job;
  PageShape shape = PageShape::AsItIs;
  bool isPageEmpty = true;
  int pendingError = 0;
};
PrinterState WPSTAT;

constexpr int notOpened = 234;

// What was drawn goes to the printer; an empty page does not.
void endDocument() {
  if (WPSTAT.job && !WPSTAT.isPageEmpty && !WPSTAT.job->send()) LOSTOUTPUT.pending = true;
  WPSTAT.job.reset();
  WPSTAT.orders.picture.canvas = nullptr;
  WPSTAT.isPageEmpty = true;
}

bool beginDocument() {
  std::string problem;
  WPSTAT.job = startPrintJob("PLOV Printer", problem, WPSTAT.shape);
  if (!WPSTAT.job) return false;
  RasterOrders& orders = WPSTAT.orders;
  const Paper& paper = WPSTAT.job->paper();
  constexpr int margin = 1;  // mm
  orders.picture.canvas = &WPSTAT.job->page();
  orders.picture.left = margin * paper.width / paper.widthMm;
  orders.picture.bottom = margin * paper.height / paper.heightMm;
  orders.picture.penUnit = std::max(
      static_cast<int>(0.15F * static_cast<float>(paper.width) / static_cast<float>(paper.widthMm)),
      1);
  return true;
}

DevicePoint usableSize() {
  const Paper& paper = WPSTAT.job->paper();
  const RasterPicture& picture = WPSTAT.orders.picture;
  return {static_cast<float>(paper.width - 2 * picture.left - 1),
          static_cast<float>(paper.height - 2 * picture.bottom - 1)};
}

void start() {
  constexpr int category = 4, capabilities = 289, flags = 35;
  answerStart(category, capabilities, flags);
  WPSTAT = {};
  WPSTAT.orders.language = startLanguage();
  WPSTAT.shape = startOption(9) == 1   ? PageShape::High
                 : startOption(9) == 2 ? PageShape::Wide
                                       : PageShape::AsItIs;
  constexpr int highestIndex = 255;
  const int wanted = startOption(10);
  WPSTAT.orders.lastColour = wanted > 0   ? std::min(wanted, highestIndex)
                             : wanted < 0 ? 1
                                          : highestIndex;
  WPSTAT.orders.picture.useStartColours(false);
  if (!beginDocument()) {
    WPSTAT.pendingError = notOpened;
    return;
  }
  const DevicePoint size = usableSize();
  const Paper& paper = WPSTAT.job->paper();
  WPSTAT.orders.scale = std::min(size.x, size.y);
  WPSTAT.orders.unitSize =
      static_cast<float>(paper.widthMm - 2) * WPSTAT.orders.scale / size.x / 1000;
  WPSTAT.orders.computeMapping();
}

void beginNewDocument() {
  if (WPSTAT.isPageEmpty) return;
  WPSTAT.orders.flush();
  endDocument();
  if (!beginDocument()) {
    WPSTAT.pendingError = notOpened;
    LOSTOUTPUT.pending = true;  // the next picture has no paper
  }
}

void processOrder() {
  const OrderParts parts = orderParts(ORDBLK.code());
  RasterOrders& orders = WPSTAT.orders;
  const bool draws = (parts.orderClass == 5 && parts.sub == 3) || parts.orderClass == 7 ||
                     (parts.orderClass == 8 && parts.sub == 0) || parts.kind() == order(11, 6);
  if (orders.perform(parts)) {
    if (draws) WPSTAT.isPageEmpty = false;
    return;
  }
  constexpr int endOfDevice = 255, clearAll = 0, reset = 1, colourMode = 3;
  switch (parts.orderClass) {
    case 8:  // clear
      if (parts.argument < endOfDevice) beginNewDocument();
      return;
    case 10:
      if (parts.argument < 1) return orders.flush();
      orders.usualColour = orders.colourMode == 0 ? 1 : 0;
      return orders.beginPicture();
    case 13:
      if (parts.sub == clearAll) beginNewDocument();
      if (parts.sub == reset) {
        orders.flush();
        orders.beginPicture();
        orders.restart();
      }
      if (parts.sub == colourMode) {
        orders.flush();
        orders.colourMode = parts.argument;
      }
      return;
    default:
      return;
  }
}

void answerCharacteristics() {
  const int colours = WPSTAT.orders.lastColour;
  const std::array<int, 25> integers = {0,
                                        0,
                                        10,
                                        0,
                                        0,
                                        0,
                                        0,
                                        4,
                                        1,
                                        1,
                                        1,
                                        0,
                                        33,
                                        16,
                                        1,
                                        3,
                                        colours == 1 ? 1 : 0,
                                        colours,
                                        colours == 1 ? 0 : 2,
                                        2,
                                        0,
                                        0,
                                        1,
                                        4095,
                                        1};
  const DevicePoint size = WPSTAT.job ? usableSize() : DevicePoint{1, 1};
  const float scale = WPSTAT.orders.scale;
  // Patterns are made of dots as wide as the thinnest line. Single pixels would only look grey, and
  // a page of them is millions of boxes.
  const auto dot = static_cast<float>(WPSTAT.orders.picture.penUnit);
  const std::array<float, 6> reals = {size.x / scale,         size.y / scale, 10000,
                                      WPSTAT.orders.unitSize, dot / scale,    0.1F};
  answerInquiry(integers, reals);
}

void performFunction() {
  switch (functionCharacter()) {
    case '@':
      return start();
    case 'A':
      return answerCharacteristics();
    case 'C':
      return answerStatus(WPSTAT.pendingError);
    case 'G':
      return WPSTAT.orders.flush();
    case 'J':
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
    WPSTAT.orders.flush();
    endDocument();
  }
}

}  // namespace quandel
