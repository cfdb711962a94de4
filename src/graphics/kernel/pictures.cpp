/*
 * Opens and closes pictures and the names inside them, keeping their state in KRNSTA.picture and
 * telling the device by orders. BGNPIC sends the viewport, starts storing if the picture is to be
 * kept, opens it and resets the drawing state; PICCLS takes this down again, names first. The
 * entry routines ask ENTCHK before they change anything: names and detectability need an open
 * picture, the retention switch needs none.
 */
#include "graphics/kernel/pictures.h"

#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/kernel/hidden_surfaces.h"
#include "graphics/kernel/line_patterns.h"
#include "graphics/pictures/picture_buffers.h"
#include "graphics/pictures/picture_recorder.h"
#include "graphics/plov.h"

namespace quandel {
namespace {

enum PictureRoutine {
  redraw = 18,
  bgnpic = 60,
  endpic = 61,
  inscol = 163,
  retain = 166,
  bacdrw = 172,
  lpsctl = 180,
  bgnnam = 186,
  endnam = 187
};

// Runs before each takeBuffer here, so that the mark in word 4 does not outlive its picture.
void clearSegmentWords() {
  for (std::size_t word = 1; word <= 6; ++word) FUNBLK[word] = 0;
}

bool deviceKeepsPicture() {
  return KRNSTA.device.current().category == keepsPictures && KRNSTA.picture.retention;
}

// A device of category isBuffer stores in any case, those from kernelKeeps upwards only while
// retention is on.
bool bufferKeepsPicture() {
  const int category = KRNSTA.device.current().category;
  return category == isBuffer || (category >= kernelKeeps && KRNSTA.picture.retention);
}

void sendViewport() {
  const ViewState& view = KRNSTA.view;
  if (view.viewportDimensions > 0) ORDGEN(Order::viewport, view.viewport);
  if (view.dimensions > 0) ORDGEN(Order::window, view.window);
}

void beginKeeping(int picture) {
  constexpr int noBuffer = 53, keptByDevice = 2;
  clearSegmentWords();
  if (deviceKeepsPicture()) FUNBLK[4] = keptByDevice;
  if (!bufferKeepsPicture()) return;
  // Storing does not begin without a selected buffer, but BGNPIC gets no result from here and goes
  // on.
  if (KRNSTA.picture.bufferSelected == 0) return ERRREC(noBuffer, picture);
  MBFMGR(beginStoring, picture);
}

void startDrawing() {
  PictureState& picture = KRNSTA.picture;
  PrimitiveState& primitive = KRNSTA.primitive;
  CharacterState& character = KRNSTA.character;
  picture.noPictureReported = 0;
  picture.colour = 1;
  primitive.lineModeSent = 1;
  if (HIDSTO.collecting) HIDWIN();
  character.proportionsChanged = character.spacingChanged = 1;
  character.languageChanged = character.fontChanged = 1;
  const DeviceSlot& slot = KRNSTA.device.current();
  if (!slot.does(trueColour) && slot.pens[1] != 0) ORDATR(Order::pen, slot.pens[1]);
  // The first draw starts where the matrix takes the origin.
  const TransformMatrix& matrix = KRNSTA.view.matrix;
  primitive.position = {};
  // The row vector (0, 0, 0, 1) times the matrix is just its elements 12 to 15; w is not divided
  // out here.
  primitive.last = {matrix[12], matrix[13], matrix[14], matrix[15]};
  primitive.movePending = true;
  primitive.penPlace.reset();
  primitive.placeIsUnknown = primitive.unknownIsReported = false;
}

}  // namespace

// A pending line pattern and open names belong to the picture, so they go out before the order
// that closes it. Three names left open give one error and three closing orders.
void PICCLS() {
  constexpr int namesOpen = 161;
  PictureState& picture = KRNSTA.picture;
  flushLinePattern();
  if (picture.nameDepth > 0) ERRREC(namesOpen, picture.nameDepth);
  for (; picture.nameDepth > 0; --picture.nameDepth) ORDATR(Order::name, 0);
  ORDATR(Order::picture, 0);
  // Has to answer as it did in BGNPIC, so that storing ends if it began; RETAIN therefore needs a
  // state without a picture.
  if (bufferKeepsPicture()) {
    SNDFUN(1, DriverFunction::endBuffer);
    MBFMGR(endStoring);
  }
  picture.firstWord = 0;
  picture.open = 0;
  picture.detectability = 1;
  picture.noPictureReported = -1;
  clearSegmentWords();
  SNDFUN(6, DriverFunction::takeBuffer);
}

void sendRedrawOrder(int code) {
  if (KRNSTA.device.current().category != kernelReplays) return sendOrder(code);
  ORDBLK.status() = 0;
  ORDBLK.count() = 1;
  ORDBLK.code() = code;
  PICREC(static_cast<int>(DriverMode::order));
}

void RDWORD(int ARGUMENT) {
  sendRedrawOrder(orderCode(Order::redrawMode, ARGUMENT));
  if (ARGUMENT == 0) SNDFUN(0, DriverFunction::update);
}

void BGNPIC(int PICTURE) {
  if (!ENTCHK(bgnpic, EntryState::deviceWithoutPicture)) return;
  checkedArgument(1, PICTURE, 1, highestPicture);
  sendViewport();
  beginKeeping(PICTURE);
  KRNSTA.picture.open = PICTURE;
  SNDFUN(6, DriverFunction::takeBuffer);
  ORDATR(Order::picture, PICTURE);
  if (deviceKeepsPicture()) {
    // Read right after the picture order, before startDrawing sends anything more.
    if (const int status = driverStatus(); status != 0) ERRREC(status, PICTURE);
  }
  startDrawing();
}

void ENDPIC() {
  if (ENTCHK(endpic, EntryState::pictureOpen)) PICCLS();
}

void BGNNAM(int NAME) {
  constexpr int tooDeep = 212, deepest = 10, highestName = 4095;
  if (!ENTCHK(bgnnam, EntryState::pictureOpen)) return;
  int& depth = KRNSTA.picture.nameDepth;
  // Tested before counting: the tenth name is accepted, the eleventh refused.
  if (depth >= deepest) return ERRREC(tooDeep, depth);
  ++depth;
  ORDATR(Order::name, checkedArgument(1, NAME, 1, highestName));
}

void ENDNAM() {
  constexpr int unmatched = 161;
  if (!ENTCHK(endnam, EntryState::pictureOpen)) return;
  int& depth = KRNSTA.picture.nameDepth;
  if (depth < 1) return ERRREC(unmatched, depth);
  --depth;
  // 0 ends the innermost name; names themselves count from 1.
  ORDATR(Order::name, 0);
}

void RETAIN(int ON) {
  if (!ENTCHK(retain, EntryState::noPicture)) return;
  KRNSTA.picture.retention = checkedArgument(1, ON, 0, 1) == 1;
}

void INSCOL(int VALUE) {
  if (!ENTCHK(inscol, EntryState::any)) return;
  KRNSTA.picture.colourInsertion = checkedArgument(1, VALUE, 0, 1);
}

void LPSCTL(int VALUE) {
  if (!ENTCHK(lpsctl, EntryState::pictureOpen)) return;
  // Holds for this picture alone, as PICCLS sets it back to 1.
  KRNSTA.picture.detectability = checkedArgument(1, VALUE, 0, 1);
  ORDATR(Order::detectable, VALUE);
}

// In update mode 1 the device gets 2, 0, update, 1, update; otherwise 2, 0, update, update.
void REDRAW() {
  if (!ENTCHK(redraw, EntryState::deviceSelected)) return;
  RDWORD(2);
  RDWORD(0);
  if (KRNSTA.device.updateMode == 1) RDWORD(1);
  SNDFUN(0, DriverFunction::update);
}

void BACDRW() {
  constexpr int noBackground = 142;
  if (ENTCHK(bacdrw, EntryState::deviceWithoutPicture)) ERRREC(noBackground, 0);
}

}  // namespace quandel
