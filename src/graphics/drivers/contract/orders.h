// orders.h: all that the kernel and the drivers say to each other, by name.
//
// An order's code holds its class in bits 0 to 3, with most classes a sub-order in bits 4 to 7, and
// its argument above; without a sub-order the argument begins at bit 4. Words or reals may follow.
// A driver passes over what it does not know.
#pragma once
#include <array>

namespace quandel {

enum class OrderClass : int {
  none = 0,  // fills the last word of a kept picture
  windows = 2,
  names = 3,
  coordinates = 4,
  positions = 5,  // without argument
  texts = 7,
  attributes = 8,
  deletion = 9,
  pictures = 10,
  colours = 11,
  scales = 12,
  redrawing = 13,
  pictureAttributes = 14,
  priorities = 15,
};

constexpr bool hasSubOrder(OrderClass orderClass) {
  switch (orderClass) {
    case OrderClass::names:
    case OrderClass::deletion:
    case OrderClass::pictures:
    case OrderClass::pictureAttributes:
    case OrderClass::priorities:
      return false;
    default:
      return true;
  }
}

constexpr int orderKind(int orderClass, int sub) { return orderClass + 16 * sub; }

// clang-format off
enum class Order : int {
  // ---- Device windows of a screen. The argument is the window.
  openWindow         = orderKind(2, 0),   // words: kind, parent
  releaseWindow      = orderKind(2, 1),
  clearWindow        = orderKind(2, 2),
  selectWindow       = orderKind(2, 3),
  showWindow         = orderKind(2, 4),   // word: 1, or 0 to hide it
  redrawWindow       = orderKind(2, 5),   // for the kernel, which has the pictures
  raiseWindow        = orderKind(2, 6),   // word: not 0
  moveWindow         = orderKind(2, 7),   // words: x, y, 1 for pixels or 0 for percent, corner
  resizeWindow       = orderKind(2, 8),   // words: width, height, the same
  changeParent       = orderKind(2, 9),   // word: the new parent

  // ---- Named parts. Above 0 begins the part of that name, 0 ends the one begun last.
  name               = 3,

  // ---- Coordinate data, in reals. A rectangle is the extent and centre in x, in y (and in z).
  textAlignment      = orderKind(4, 4),   // 0 left, 0.5 centre, 1 right
  markerSize         = orderKind(4, 6),   // as a part of the device square
  letterProportions  = orderKind(4, 7),   // width and height as parts of the letter's cell
  flatViewport       = orderKind(4, 8),   // as a part of the device square
  viewport           = orderKind(4, 9),
  flatWindow         = orderKind(4, 10),  // the coordinates that fill the viewport
  window             = orderKind(4, 11),
  textMatrix         = orderKind(4, 12),  // before a text in space
  endOfTextMatrix    = orderKind(4, 14),  // behind it

  // ---- Positions: x, y, z in reals
  move               = orderKind(5, 1),
  draw               = orderKind(5, 3),
  firstAuxiliary     = orderKind(5, 5),   // end of a text's base line; end of an arc
  secondAuxiliary    = orderKind(5, 9),   // top corner of a text's first letter; centre of an arc

  // ---- Texts. The argument counts the characters; two stand in a word.
  text               = orderKind(7, 1),   // from the position, by the auxiliary points
  textInSpace        = orderKind(7, 2),   // by the text matrix

  // ---- Attributes, and what is drawn by an argument alone
  marker             = orderKind(8, 0),   // 0 to 8
  lineType           = orderKind(8, 1),   // one of lineTypes
  lineWidth          = orderKind(8, 2),   // 128 the device's own, 255 eight times that
  pen                = orderKind(8, 3),   // for devices without true colour
  clear              = orderKind(8, 4),   // endOfDocument; any other argument begins a page
  detectable         = orderKind(8, 7),   // 0: what follows cannot be picked
  arc                = orderKind(8, 8),   // to and round the auxiliary points; 1 clockwise
  arcToo             = orderKind(8, 9),
  redrawMode         = orderKind(8, 10),  // for the kernel: when kept pictures are drawn anew
  area               = orderKind(8, 11),  // a fill index; the next one ends the outline
  language           = orderKind(8, 12),  // of the letters, 1 to 11
  font               = orderKind(8, 13),

  // ---- Pictures. Above 0 begins the picture of that number, 0 ends it.
  deletePicture      = 9,                 // for devices that keep pictures themselves
  picture            = 10,

  // ---- Colours and pixels, in whole numbers
  colour             = orderKind(11, 0),  // its index
  colourTable        = orderKind(11, 1),  // the first index, then red, green, blue ... 0 to 255
  fillPattern        = orderKind(11, 2),  // fill index (+ 256: goes on), columns, rows, colours
  hatchPattern       = orderKind(11, 3),  // fill index, angle in hundredths of a radian
  beginImage         = orderKind(11, 4),  // x, y, columns, rows, width and height of its pixels
  endImage           = orderKind(11, 5),
  pixelRow           = orderKind(11, 6),  // x, y, colours
  span               = orderKind(11, 8),  // x from, x to, y

  // ---- Scales
  pixelArea          = orderKind(12, 0),  // 1 before the pixel rows of an area, 0 behind them
  fillMethod         = orderKind(12, 1),  // 1 hatch, 2 pattern; + 4 x the fill index above 127
  lineWidthFactor    = orderKind(12, 2),  // in tenths
  patternScale       = orderKind(12, 3),  // of dashes, in tenths; 0 counts as 10

  // ---- Kept pictures that the kernel draws anew
  clearForRedraw     = orderKind(13, 0),  // a window; 0: all
  nextPicture        = orderKind(13, 1),  // attributes are the usual ones again
  keepAttributes     = orderKind(13, 2),  // 1 before, 0 behind: those of the open picture return
  erasePicture       = orderKind(13, 3),  // 1 before, 0 behind: drawn in the background's colour
  highlightPicture   = orderKind(13, 4),  // 1 before, with a colour; 0 behind
  pictureAttribute   = 14,                // for devices that keep pictures themselves
  picturePriority    = 15,                // the same
};
namespace lineTypes {
constexpr int solid = 1;
constexpr int dots = 2;  // one at each point, and nothing between them
constexpr int dotted = 3, dashed = 4, dashDot = 5, shortDashes = 6, dashDotDot = 7;
}  // namespace lineTypes
constexpr int highestPicture = 268435455;

// What a driver is asked beside orders. Parameters and answers stand in the function block, lists
// of integers and reals in the order block.
enum class DriverFunction : char {
  start        = '@',  // takes the options, answers category, capabilities and flags
  inquire      = 'A',  // answers its characteristics
  takeBuffer   = 'B',  // where the next picture is kept
  status       = 'C',  // answers the error that waits
  takeSegment  = 'D',  // no driver does
  endBuffer    = 'E',  // answers how many words were used
  awaitInput   = 'F',  // answers which input tool had an event
  update       = 'G',  // shows or writes what waits
  readTool     = 'H',  // gives the data of an input tool, or of the device
  writeTool    = 'I',  // takes them
  textExtent   = 'J',  // measures a text
};

// Answers of awaitInput below the number of a tool.
enum InputAnswer { noInput = -1, inputHasEnded = -2 };  // the latter: no more will ever come

// Data of devices, read and written like those of input tools.
enum class DeviceData : int {
  digitiser     = 513,
  plotterSpeed  = 2316,  // velocity, acceleration
  dashScale     = 2317,
  rawOutput     = 2324,  // characters for the device as they are
  rawInput      = 2325,  // its answer
  lineCap       = 2335,  // 0 cut, 1 round, 2 square
  lineJoin      = 2336,  // 0 pointed, 1 round, 2 cut; the longest point as a miter limit
};

// What DATDEV tells in integers, by their places. Those without a meaning here are read by nobody
// in the system: callers get them as they always were.
enum class Characteristic : int {
  hasWindows        = 2,
  place3            = 3,
  place5            = 5,
  place7            = 7,
  place8            = 8,
  place9            = 9,
  place10           = 10,
  place11           = 11,
  place12           = 12,
  place13           = 13,  // 33 for every device
  fonts             = 14,
  drawsArcs         = 15,
  deviceClass       = 16,  // less bit 1: 0 takes the windows of the command window; 1 may be grey
  twoColours        = 17,
  highestColour     = 18,
  colourKind        = 19,  // 0 two colours, 1 fixed ones, 2 others can be defined
  place20           = 20,
  patterns          = 21,  // of its own for areas
  place23           = 23,
  place24           = 24,
  place25           = 25,
  mostWindows       = 26,
  definableColours  = 27,
};
// clang-format on

// The code of an order with this argument.
constexpr int orderCode(Order order, int argument = 0) {
  return static_cast<int>(order) +
         argument * (hasSubOrder(OrderClass{static_cast<int>(order) & 15}) ? 256 : 16);
}
inline constexpr int endOfDocument = 255;  // the argument of Order::clear when a device is released

// What DATDEV tells in reals, in this order.
struct DeviceSurface {
  static constexpr int size = 7;
  using Reals = std::array<float, size>;

  float width = 1, height = 1;  // of the drawing surface, relative to its shorter side
  float place3 = 10000;         // read by nobody
  float unitSize = 1;           // the shorter side in metres
  float stepX = 1;              // the smallest step, as a part of that side
  float place6 = 1;             // read by nobody
  float stepY = 1;              // 1: as in x

  Reals reals() const { return {width, height, place3, unitSize, stepX, place6, stepY}; }
};

// ---- What a driver answers when it starts ----

enum DeviceCategory {
  drawsOnly = 0,
  isBuffer = 1,       // the picture buffer
  keepsPictures = 2,  // itself; no driver does
  kernelKeeps = 3,
  kernelReplays = 4,  // the kernel keeps pictures and draws them again
};
// Capabilities.
inline constexpr int hardwareText = 2, erasesOnePicture = 32, highlights = 128, measuresText = 256;
// Flags: what the device does by itself, and whether fills are patterns unless said otherwise.
inline constexpr int trueColour = 1, drawsPixels = 2, drawsSpans = 4, fillsPatterns = 8,
                     hatches = 16, prefersPatterns = 32,
                     drawsWithPens = 64;  // solid areas are hatched closely
// The flags of a device that takes the patterns 3 to 2 + count.
constexpr int takesPatterns(int count) { return fillsPatterns + 128 * count; }

}  // namespace quandel
