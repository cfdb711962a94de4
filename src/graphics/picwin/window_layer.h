// window_layer.h: the picture windows between the prompts and the graphics library: which devices
// show pictures, the seven windows of the graphic command window, their colours and sizes.
//
// The question being asked (prompt, alternatives, default) stands in CMDWINREQ, and whether the
// command window takes input in CMDWINSTATE: cmdinput/command_window.h.
//
// A drawer of a window goes like this. Sizes are in units of the window's shorter side.
//   SELDWI(alternativesWindow);
//   CLRDWI(alternativesWindow);
//   const SurfaceData surface = DSPDAT();
//   WINDW({0, surface.width, 0, surface.height});
//   VPORT({0, surface.width, 0, surface.height});
//   BGNPIC(4);
//   SETCOL(textColour);
//   LINE(0, surface.height / 2, 0);
//   CHARC(shownText(name) + "@.");
//   ENDPIC();
//   SELDWI(pictureWindow);
#pragma once
#include <array>
#include <map>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "cmdinput/command_window.h"
#include "graphics/kernel/kernel_state.h"
#include "platform/canvas.h"

namespace quandel {

// ---- Display devices ----

struct DisplaySlot {
  enum State : int { unused, opened, chosen, shown };  // chosen: current, but not opened yet
  enum Kind : int {
    ordinary = 1,  // colours are defined when they are first used
    hardcopy = 2,  // the colours of the screen
    screen = 3,
    oneColour = 4,
    oneColourInverted = 5,
    nullDevice = 6,
    sixteenColours = 7,
    definedElsewhere = 8,
  };
  int code = -1;  // device number, with a variant for its driver in the hundreds
  State state = unused;
  int kind = ordinary;
  int colours = 0;  // the highest colour index
  bool grey = false;
  float characterRatio = 1;  // of its reference size to that of the display before it

  bool isCurrent() const { return state == chosen || state == shown; }
  bool isOpen() const { return state == opened || state == shown; }
  bool isDevice(int number) const { return code >= 0 && code % 100 == number % 100; }
};
struct DisplayTable {
  std::array<DisplaySlot, 4> slots;
  int last = 0;  // slot, from 1, of the display that was opened or selected last; 0 none
  DisplaySlot* lastSlot() { return last > 0 ? &slots[last - 1] : nullptr; }
};
extern DisplayTable DSPTAB;

inline constexpr int bufferDevice = 0, nullDevice = 1, screenDevice = 72;

void DSPSEL(int CODE);  // makes a device the current one; INIDEV opens it
int IGDEV();            // code of the current device; without one the program ends
// Opens the current device, or selects it when it is open. When the screen cannot be opened, that
// is said and the null device takes its place.
void INIDEV();
void DSPREL(int CODE);  // 72: closes the screen when it is current; it stays the chosen device
void PICCLR();          // clears the current display, and forgets what its pictures stood for

// ---- The windows of the graphic command window ----

enum PictureWindowNumber : int {
  wholeWindow = 1,  // the screen's own
  promptWindow,
  pictureWindow,
  menuColumn,
  alternativesWindow,
  menuHeadings,  // left half of the menu column
  menuEntries,   // right half
};

// layout: a millimetre times the parent's width by its height, so that it grows with wide windows.
enum class SizeUnit { pixels = 1, layout = 2, percentOfWidth = 3 };
enum class SizeRule { share = 1, square = 2, absolute = 3 };  // share: percent of what is left

struct PictureWindow {
  int parent = 0;
  int sibling = 0;        // the window that it stands beside, in the same parent; 0 none
  int attach = 1;         // its own corner there; always 1
  int siblingCorner = 0;  // 1 lower left, 2 lower right, 3 upper right, 4 upper left
  int colour = 0;         // colour number of its background
  SizeUnit unit = SizeUnit::pixels;
  SizeRule widthRule = SizeRule::share, heightRule = SizeRule::share;
  int width = 0, height = 0;
  int x = 0, y = 0;  // offset from there

  bool isDefined = false;
  int left = 0, right = 0, bottom = 0, top = 0;  // in pixels of the parent, y upwards
};
struct PictureWindowTable {
  static constexpr int most = 7;
  std::array<PictureWindow, most + 1> windows;  // [0] is not used
  int highest = 0;
  PictureWindow& at(int number) { return windows[number]; }
};
extern PictureWindowTable PWDTAB;

// Defines a window. One beside a window of another parent ends the program.
void PWDDEF(int NUMBER, const PictureWindow& PLAN);
// Sizes and places the windows 2 to 7 in the screen's window, as large as that is now, and the
// viewports in the picture window. Nothing is drawn anew. Window 1 is selected afterwards.
void PWDSIZ();
// 1 opens the graphic command window, any other mode closes it. Without a display it stays closed:
// CMDWINSTATE.active tells.
void WINSIZ(int MODE);
// What lies left of its menu and above its prompt, from the edges of the screen on. Empty while it
// is closed.
ScreenRectangle roomBesideMenu();

// ---- Views of a model in the picture window ----

// Areas of the picture window, in its units. 1 and 8 are one viewport; 2 and 3, or 9 and 10, two;
// 4 to 7 four.
struct ViewportArea {
  float left = 0, right = 0, bottom = 0, top = 0;
};
struct ViewportTable {
  static constexpr int most = 10;
  std::array<ViewportArea, most + 1> areas;  // [0] is not used
  std::array<bool, most + 1> isShown{};      // after the last clear
  std::array<bool, most + 1> isWanted{};     // after the next one
  bool developMode = false;
  const ViewportArea& at(int area) const { return areas[area]; }
};
extern ViewportTable VWPTAB;

void PWDLAY();  // computes the areas
// What is wanted becomes what is shown. False: develop mode has no four viewports.
bool showWantedViewports();

struct PictureView {
  std::array<float, 3> direction{};
  int mode = 3;    // the axis that points up, 1 to 3; negative: down
  float size = 0;  // edge of the cube that fills the viewport, in the model's units
  float scale = 1;
  bool isDisplayed = false;
  TransformMatrix direct{}, scaling{}, combined{};
};

// ---- State of the layer ----

// What the picked parts of pictures stand for.
struct PictureItems {
  std::map<std::array<int, 2>, int> itemOfName;  // by picture and name
  std::map<int, std::array<int, 11>> items;
  std::set<int> selected;     // keys of the highlighted ones
  int highlighted = 0;        // picture, 0 none
  std::set<int> prioritised;  // pictures that were raised; a clear leaves them
};

struct PlotPaper {
  int width = 210, height = 297;  // mm
  bool isPortrait = true;
};

struct PictureLayer {
  static constexpr int mostViews = 24;
  static constexpr int firstFreePicture = 100;

  int inputDevice = 201;                    // where the command window waits; 211 on the screen
  int nextPicture = firstFreePicture;       // number of the next picture without a fixed one
  int windowBuffer = 0, pictureBuffer = 0;  // keep the windows' own drawings, and the pictures
  // Of the screen's window, in percent of the shorter side of the screen.
  struct Place {
    int left = 30, right = 120, bottom = 5, top = 95;
  } place;
  PlotPaper paper;

  float margin = 0, tolerance = 0;  // of pictures: SCLPIC
  std::array<float, 2> screenSizes{};
  float pictureScale = 1;
  std::vector<PictureView> views;
  PictureItems items;

  // As the program handed them over.
  std::vector<int> integerSettings, flags;
  std::vector<float> realSettings;
};
extern PictureLayer PICLAYER;

// Starts the layer; draws and opens nothing. DIRECTIONS has three reals for each view, VMODES its
// mode; CODE is the first display device.
void PICSTA(int CODE, std::span<const float> DIRECTIONS, std::span<const int> ISETTINGS,
            std::span<const int> FLAGS, std::span<const int> VMODES,
            std::span<const float> RSETTINGS);
// Sets the paper: "P" or "L", and "A0" to "A5" or "US-LETTER". Anything else leaves it.
void PAPSIZ(std::string_view ORIENTATION, std::string_view NAME);

// ---- Colours, by number ----

enum ColourNumber : int {
  // 1 to 18: violet, blue, green, yellow, orange and red, each dark, middle and light.
  whiteColour = 19,
  middleGreyColour,
  blackColour,
  darkGreyColour,
  greyColour,
  lightGreyColour,
  lastColourNumber = lightGreyColour,

  faceColour = greyColour,  // of windows and buttons, and of their edges
  lightEdgeColour = lightGreyColour,
  darkEdgeColour = darkGreyColour,
  textColour = blackColour,
  highlightedTextColour = darkGreyColour,
};

struct ColourAssignment {
  static constexpr int most = 127;
  std::array<int, most + 1> indexes{};  // colour indexes of the current display; -1 none yet
  int used = 1;                         // the highest of them
};
extern ColourAssignment COLOURINDEXES;

// Assigns the colours as a kind of display needs it (DisplaySlot::Kind), and defines them there.
void ICLTAB(bool DEFINE, int KIND);
void SETCOL(int NUMBER);      // for what is drawn next; defines the colour when it is new
int colourIndex(int wanted);  // what SETCOL would take, without defining anything
void TWOCOL(int A, int B);    // defines two colour indexes: dark blue and green
// Creates the defined windows from 2 on, with their background colours.
void createPictureWindows();

// ---- Sizes ----

// Of the current device window. Multiply a pixel count by the pixel's size.
struct SurfaceData {
  float width = 1, height = 1;  // the shorter one is 1
  float unitSize = 1;           // of a unit, in metres
  float pixelWidth = 1, pixelHeight = 1;
};
SurfaceData DSPDAT();
void DEVINF(std::span<float> REALS);  // the device's first reals, at most 4
void SCLPIC();                        // margin and tolerance for the size of viewport area 1
float GRATIO(int K);                  // 1: 0.5, 2: 0.7
void SCRSIZ(int K, float VALUE);      // keeps the width (1) or height (2) of a character in lists
void CMPSCL(float SIZE, int VIEW);    // the scale of a view whose cube now has this edge
void AXLAB(int AXIS);                 // writes "X", "Y" or "Z"

// ---- Texts ----

// A text as CHARC must have it to show it as it is: "@" begins a command there.
std::string shownText(std::string_view text);
// Adds the lines of a message to the message under construction.
void PICMSG(int NUMBER);
void PICMSG(int NUMBER, int LEVEL);                         // and writes it with this level
constexpr int divisionByZero = -1001, wrongNumber = -1003;  // of messages
[[noreturn]] void endWithMessage(int number, std::string_view routine);

}  // namespace quandel
