// kernel_state.h: the one state of the graphics library, and the check that every entry begins
// with.
//
// The initial values here are the library's defaults: DEFSTA assigns a fresh state.
#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "graphics/drivers/contract/orders.h"

namespace quandel {

using TransformMatrix = std::array<float, 16>;  // 4 x 4, column by column; translation comes last
inline constexpr TransformMatrix identityMatrix = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

struct HomogeneousPoint {
  float x = 0, y = 0, z = 0, w = 1;
};

// What an error report shows.
struct ErrorRecord {
  int number = 0;    // of the last error
  int routine = 0;   // number of the entry routine that runs
  int argument = 0;  // position of the argument that is checked, from 1
  int severity = 0;  // 0 to 2 warnings, 3 and 4 end the run
  int calls = 0;     // entry checks so far
  int value = 0;     // what was wrong
  int version = 9408;
};

struct DeviceSlot {
  int type = 0;              // 1 to 62, 0 for a free slot
  int category = drawsOnly;  // what it answered when it started
  int capabilities = 0, flags = 0;
  int patternLimit = 127;  // highest pattern index the device takes
  int hatchLimit = 127;    // highest hatch index the device takes
  int window = 1;          // current device window
  std::array<int, 8> pens = {100, 0, 60, 30, 20, 50, 10, 40};  // of the colours 0 to 7
  std::array<bool, 8> hatchSent{}, patternSent{};  // definitions of the fill indexes 3 to 10
  int redrawMode = 0;                              // of kept pictures (pictures/picture_replay.h)

  bool has(int capability) const { return (capabilities & capability) != 0; }
  bool does(int flag) const { return (flags & flag) != 0; }
};
struct GraphicsDevices {
  int slot = 0;     // current one, 1 to 4; 0 none; -1 none, and that was reported
  int type = 0;     // of the current device, 1 to 62
  int number = -1;  // of the current device, 0 to 99; -1 none
  std::array<DeviceSlot, 4> slots;
  int background = -1;   // device number; no routine selects one
  int inputDevice = -1;  // device number that input tools without one of their own go to
  int updateMode = 0;    // above 0: redraws wait for REDRAW. Nothing sets it
  DeviceSlot& current() { return slots[slot > 0 ? slot - 1 : 0]; }
};

struct PictureState {
  int open = 0;                // number of the open picture, 0 none
  int noPictureReported = -1;  // -1 after a picture's end, 0 after its begin, 1 reported
  bool retention = false;
  int nameDepth = 0;
  int detectability = 1;
  int colourInsertion = 0;
  int colour = 1;          // current colour index
  int bufferKind = 0;      // 2 once ALOBUF made one
  int bufferSelected = 0;  // 1 when a buffer is current, 2 a picture library; nothing sets 2
  int library = 0;         // unit of that library
  int firstBuffer = 0;     // block number, head of the chain
  int currentBuffer = 0;   // block number that receives pictures
  int firstWord = 0;       // of the picture being stored, in that block; 0 when none is
  // Where orders go: to the recorder while one of the first two is set, and on to the driver when
  // one of the last two is set.
  bool recordOnly = false;
  bool recordAndSend = false;
  bool sendDirect = true;
  bool replaying = false;  // the recorder sees no functions meanwhile
  bool beingRecorded() const { return recordOnly || recordAndSend; }
  bool reachesDriver() const { return sendDirect || recordAndSend; }
};

// A rectangle or box as orders carry it: extent and centre in x, then y, then z.
using ExtentsAndCentres = std::array<float, 6>;
inline constexpr ExtentsAndCentres unitBox = {1.0F, 0.5F, 1.0F, 0.5F, 1.0F, 0.5F};

struct ViewState {
  int dimensions = 0;                                // of the window: 0 never set, 2 or 3
  std::array<float, 6> bounds = {0, 1, 0, 1, 0, 1};  // lower and upper in x, y and z
  ExtentsAndCentres window = unitBox;
  int viewportDimensions = 0;
  ExtentsAndCentres viewport = unitBox;
  float tolerance = 0.000001F;  // points closer than this are one
  bool clipping = false;
  TransformMatrix matrix = identityMatrix;
  bool matrixActive = false;  // false: points are used unchanged
  bool compositionOrder = false;
  struct Saved {
    TransformMatrix matrix = identityMatrix;
    bool active = false, compositionOrder = false;
  };
  std::vector<Saved> saved;                  // by BGNTRN, at most 10
  TransformMatrix inverse = identityMatrix;  // of WINUSR
};

// The point being drawn and where the pen stands.
struct PrimitiveState {
  HomogeneousPoint point;  // set by the caller, rewritten by PRMPRC
  int lineMode = 0;        // 0 a move
  bool flat = false;       // a 2-D primitive
  // Above 0: the point is a displacement from the last one. The magnitude: 0 and 1 ordinary, 2 sent
  // as 5.5, 3 sent as 5.9, which does not become the last point.
  int positionKind = 0;
  HomogeneousPoint last;                      // transformed
  HomogeneousPoint projected, projectedLast;  // divided by w, as sent to the device
  HomogeneousPoint arcEnd, arcCentre;         // of the arc that a caller's own orders draw
  // Extents of the window and the viewport that the device has, also by a caller's own orders.
  std::array<float, 2> windowSent = {1, 1}, viewportSent = {1, 1};
  std::optional<HomogeneousPoint> penPlace;  // where the device stands, when that is known
  std::array<float, 3> position{};           // the current position, in user coordinates
  bool movePending = false;
  // The last position was no number: what would be drawn from there is left out.
  bool placeIsUnknown = false;
  bool unknownIsReported = false;  // in this picture
  int lineModeSent = 1;
  int clipResult = 0;  // 0 inside, 1 start moved, 2 end moved, 3 both, 4 outside
};

struct CharacterState {
  int escape = '*';
  float width = 0.0125F, height = 0.025F;
  bool sizeSet = false;  // by CSIZES: a window no longer changes the size
  float widthFactor = 0.7F, heightFactor = 0.5F;
  float sine = 0, cosine = 1;  // direction; no entry routine changes it
  float slant = 0;
  std::array<float, 2> spacing{};  // always 0
  int mode = 1;                    // 1 through TXTOUT, 0 device characters
  int languageRequested = 2, language = 2;
  int fontRequested = 0, font = 0;
  bool proportional = true;
  // Attributes to send again: 0 up to date, 1 changed, 2 the stored picture has it, the device not.
  int proportionsChanged = 0, spacingChanged = 0, languageChanged = 0, fontChanged = 0;
  // The piece of text in hand, at most 80 codes, and its geometry.
  std::string piece;
  int scannerStatus = 0;
  std::array<float, 2> baseline{}, up{}, lineOffset{};
};

struct InputToolState {
  bool initialised = false;
  int eventWindow = -1;  // device window of the last event
};

struct KernelState {
  bool initialised = false;
  bool outputLost = false;
  bool ending = false;  // an error of severity 3 or 4 is ending the run
  ErrorRecord error;
  bool framedReport = false;  // nothing sets it
  int messageUnit = 12;
  GraphicsDevices device;
  PictureState picture;
  ViewState view;
  PrimitiveState primitive;
  CharacterState character;
  InputToolState input;
  int fillMode = 0;  // 1 hatch, 2 pattern, 0 as the device prefers
};
extern KernelState KRNSTA;

// What must hold before an entry routine runs.
enum class EntryState {
  any = -1,
  pictureOpen = 0,
  deviceSelected = 1,
  deviceWithoutPicture = 2,  // an open picture is closed with a report
  noPicture = 3,             // the same; a device may be missing
};

// Begins every entry routine: counts the call, notes the routine for error reports and checks the
// state. False: the routine does nothing; that was reported once.
[[nodiscard]] bool ENTCHK(int ROUTINE, EntryState STATE);

// The name of an entry routine (RTNTAB); empty when no routine has the number.
std::string_view entryRoutineName(int routine);

}  // namespace quandel
