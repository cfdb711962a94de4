// plov.h: the graphics library PLOV-F, all that a caller includes.
//
//   PLOV();                                     // once, before anything else
//   const int file = OpenOutFile("beam.eps");
//   setDeviceOption(1, file);
//   setDeviceOption(3, 1);                      // PostScript is grey without it
//   NITDEV(90);                                 // 90 PostScript, 95 SVG, 35 CGM, 93 HP-GL/2 ...
//   WINDW({0, 100, 0, 50});                     // user coordinates: x from, to, y from, to
//   BGNPIC(1);
//   LINE(10, 10, 0);                            // line mode 0 moves, 1 and above draw
//   LINE(90, 40, 1);
//   CHARC("BEAM 1");
//   ENDPIC();
//   RLSDEV(90);                                 // ends the document
//   if (CloseFd(file) != 0 || !allWasDrawn()) ...  // something was lost
//
// The screen (72) and the printer (6) need quandel_desktop.so of the build beside the program.
//
// Every routine of capitals first checks its state: without a device, or outside a picture where
// it needs one, it reports that once and does nothing. An argument outside its range and every
// other error of severity 3 or 4 is reported, releases the devices and ends the program. Reports
// stand on standard error.
//
// A point that is no number is left out, with the lines that meet there; an area is drawn without
// it. That is reported once a picture.
//
// Texts are ISO 8859-1, but for what CHARC says. Compilers take sources for UTF-8, where a letter
// with an accent has two characters: write "S\xFC" "d", or turn the text before. Angles are given
// by sine and cosine or in degrees where a routine says so.
#pragma once
#include <array>
#include <span>
#include <string_view>

#include "graphics/drivers/contract/output_handles.h"  // OpenOutFile, CloseFd
#include "graphics/kernel/order_senders.h"  // ORDGEN and its like: markers, arcs, line widths

namespace quandel {

// ---- The library as a whole ----

void PLOV();  // resets the library; open devices are forgotten, not released
// False when something was not drawn as it was asked for, or a plot file, a page or a part of one
// was lost since then, which was reported. Ask after RLSDEV and CloseFd: until then something may
// still wait to be written.
bool allWasDrawn();
void SETFNU(int UNIT);  // the unit of its messages; -1 the default (12), others below 1 no change

// ---- Devices: up to four open at once, one of them current ----
// DEVICE: the last two digits name the device, the hundreds are a variant for its driver.
//   90 PostScript, 95 SVG, 35 CGM, 93 HP-GL/2, and 4, 9, 18, 80 and 83 HP-GL write to a file that
//   OpenOutFile has opened: its handle is option 1.
//   13 pen-plot file, 8 order-stream file: text option 1 is the name.
//   6 the printer, 72 the screen, 1 none at all.

// Opens a device and makes it current. Answers 0. A device that cannot be opened ends the program,
// and so does one that is open already: two SVG files are drawn one after the other. Only the
// screen (72) answers the error code instead, unreported, with the device before current: 234
// without a display.
int NITDEV(int DEVICE);
void SELDEV(int DEVICE);  // makes an open device current
// A new page or an empty surface without kept pictures; MODE 0 to 254. An SVG page is a file of its
// own. Not before the first picture: PostScript, CGM and HP-GL/2 would begin with an empty page.
void CLRDEV(int DEVICE, int MODE);
void RLSDEV(int DEVICE);  // ends its output and closes it
// Characteristics of the current device; at most 80 integers and 40 reals. The reals begin with the
// width and height of the page, of which the shorter one is 1; the fourth is that side in metres.
//   std::array<float, 2> page;
//   DATDEV({}, page);
//   VPORT({0, page[0], 0, page[1]});  // all of it
void DATDEV(std::span<int> INTEGERS, std::span<float> REALS);

// Options for the device or device window that is opened next (NITDEV, NITDWI), and not for one
// that is open; opening it clears them all. Files take the handle as integer option 1; what else a
// device knows stands at the top of its driver, such as drivers/postscript/postscript_driver.cpp.
void NITOPT(std::span<const int> VALUES);  // integer options from 1 on; the rest up to 10 become 0
// Options from 1 on, of each kind; texts are kept without trailing blanks.
void DEVOPT(std::span<const int> INTEGERS, std::span<const float> REALS = {},
            std::span<const std::string_view> TEXTS = {});
// One option alone: integers and reals 1 to 20, texts 1 to 10.
void setDeviceOption(int option, int value);
void setDeviceOption(int option, float value);
void setDeviceOption(int option, std::string_view text);

// ---- Pictures: all drawing stands between BGNPIC and ENDPIC ----

void BGNPIC(int PICTURE);  // 1 to 268435455
void ENDPIC();             // ends the picture
void BGNNAM(int NAME);     // a named part, 1 to 4095, that picking can find; up to 10 deep
void ENDNAM();             // ends the named part begun last
// 1: the pictures that follow are kept, for redrawing and picking. Only the screen and the printer
// keep pictures, in a buffer that ALOBUF has made; other devices draw them and forget them.
void RETAIN(int ON);
void INSCOL(int VALUE);  // colour of inserted pictures, 0 or 1
void LPSCTL(int VALUE);  // 0: what follows in the picture cannot be picked, 1: it can
void PRIPIC(int PICTURE, int PRIORITY);  // of a kept picture, 0 to 32767; higher ones lie on top
// Shows (1) or hides (0) a kept picture. A hidden one leaves a hole in what lies below it, until
// REDRAW.
void VISPIC(int PICTURE, int VISIBLE);
void LPSPIC(int PICTURE, int DETECTABLE);  // 1: a kept picture can be picked (at first it cannot)
void DELPIC(int PICTURE);                  // deletes a kept picture
// Draws a kept picture in the colour VALUE, until REDRAW.
void HGHPIC(int PICTURE, int VALUE);
void REDRAW();  // draws the kept pictures of the device anew
void BACDRW();  // redraws the background device; there is never one

// Buffers that keep pictures, counted in words of 4 bytes (500 and more). BUFFER names the new one,
// which becomes the current one; it may grow by EXTENSIONS further blocks.
void ALOBUF(int SIZE, int EXTENSIONSIZE, int EXTENSIONS, int& BUFFER);
void SELBUF(int BUFFER);  // makes a buffer the current one
// Of the current buffer, as many as asked for: free words, fewest free words so far, words of the
// block, further blocks.
void DATBUF(std::span<int> VALUES);

// ---- Device windows: the windows of a screen, numbered by the caller; 1 is there from the start

// KIND 1 top-level, 2 child of the device window PARENT, 3 child of another window, 4 adopts one.
// The window becomes the current one.
void NITDWI(int WINDOW, int KIND, int PARENT);
void CLRDWI(int WINDOW);               // clears it and forgets its pictures
void SELDWI(int WINDOW);               // the pictures that follow are drawn in it
void VISDWI(int WINDOW, int VISIBLE);  // 1 shows it, 0 hides it
// PIXELS 0: percent. CORNER from which X and Y count: 1 lower left, 2 lower right, 3 upper right, 4
// upper left.
void MOVDWI(int WINDOW, int X, int Y, int PIXELS, int CORNER);
// The same. Pictures and the positions on them stay as they are, also when the user changes the
// size, until the window is cleared or drawn anew.
void RSZDWI(int WINDOW, int WIDTH, int HEIGHT, int PIXELS);
void RDRDWI(int WINDOW);          // draws its pictures anew
void INPDWI(int WINDOW, int ON);  // takes input from it or not
void READWI(int& WINDOW);         // where the last event happened

// ---- Window, viewport and transformation ----

// The rectangle of user coordinates that fills the viewport: x from, to, y from, to. An extent
// below 1E-6 is refused, and the former window stays, or its y alone when only that is too small:
// scale such values, strains for instance.
void WINDW(const std::array<float, 4>& BOUNDS);
// Its place on the device, in the same order. The shorter side of the page goes from 0 to 1; how
// far the longer one goes is what DATDEV tells in the reals 1 (its width) and 2 (its height).
void VPORT(const std::array<float, 4>& BOUNDS);
void CLICTL(int ON);  // 1: nothing is drawn outside the window, but for arcs and half a marker
void IDEN();          // the modelling matrix becomes the identity
void BGNTRN();        // saves the modelling matrix, up to 10 deep
void ENDTRN();        // the saved one holds again
void SAVTRN(std::array<float, 16>& MATRIX);  // gives the modelling matrix, column by column
void DATWIN(std::array<float, 6>& BOUNDS);   // the window: x from, to, y from, to, z from, to

// Points from user to window coordinates, to normalised device coordinates (0 to 1), and back.
void USRWIN(float UX, float UY, float UZ, float& WX, float& WY, float& WZ);
void WINNDC(float WX, float WY, float WZ, float& NX, float& NY, float& NZ);
void NDCWIN(float NX, float NY, float NZ, float& WX, float& WY, float& WZ);
// NEW 1 inverts the modelling matrix first; 0 uses the last inverse again.
void WINUSR(int NEW, float WX, float WY, float WZ, float& UX, float& UY, float& UZ);

// ---- Lines and areas ----

// Goes from the current position to the point. MODE 0 moves, 1 draws a solid line, 2 dots at the
// points, 3 dotted, 4 dashed, 5 dash-dot, up to 255.
void LINE(float X, float Y, int MODE);
void LINE3(float X, float Y, float Z, int MODE);  // the same in space
// An area of 3 to 10000 corners, each with its x and y. MODE 1 solid, 2 outline, 3 to 127 hatched
// or patterned, as the device prefers. Patterns are black on white whatever the colour, and that of
// mode 5 is blank.
void POLY(std::span<const float> X, std::span<const float> Y, int MODE);

// ---- Colours: index 0 is the background, 1 the colour each picture begins with ----
// A page has the background that is defined before its first picture; paper stays white.

void COTIND(int INDEX);  // for what is drawn next
// Define colours from index FIRST on; all parts 0 to 1, the hue in degrees.
void COTRGB(int FIRST, std::span<const float> RED, std::span<const float> GREEN,
            std::span<const float> BLUE);
void COTHLS(int FIRST, std::span<const float> HUE, std::span<const float> LIGHTNESS,
            std::span<const float> SATURATION);

// ---- Texts ----

void CSIZES(float WIDTH, float HEIGHT);  // of a character with its spacing, in user units
void CSIZEL(float F1, float F2);         // the part of it that the letter itself takes (0.7, 0.5)
void CSHEA(float SLANT);                 // x shift for each unit of height
void CESCAP(int CODE);  // the character that begins a command in a text, 32 to 127 ("*")
// National letters, 1 to 11; 0 is 2, with which every program begins: there [ \ ] { | } are the
// three letters that Norwegian has beyond Z. In 1 they are themselves.
void CLANG(int LANGUAGE);
// 0 to 7. The letters of font 0 stand on the current position; those of 1 to 7 are centred on it in
// height, half a letter lower. Drawn as strokes, 5 to 7 have blanks for signs above 127, such as
// \xB1.
void CFONT(int FONT);
void SOFCHA(int MODE);  // 1: letters drawn as strokes, 0: the device's own
// Draws a text at the current position. In it an asterisk begins a command:
//   *N a new line    *C this line once more from its start    *. the end of the text
//   *L small letters from here on    *U letters as they are again    ** an asterisk
//   *S adds 128 to the code of the next character    *P nothing
// Any other is an error, and the text ends there. $ @ # [ \ ] ^ ` { | } ~ are national letters, as
// CLANG says. So "q*L^2/8 [kN]" needs, once before it:
//   CESCAP(127);  // no character of a text begins a command
//   CLANG(1);     // and all are themselves
void CHARC(std::string_view TEXT);
// Its longest line, and how many. PostScript and SVG don't measure the device's own letters
// (SOFCHA(0)): there EXTENT is that of their cells, which those of fonts 1 to 7 don't fill. Such a
// text stands in the middle of its cells when it is drawn so:
//   DATCXC(TITLE, EXTENT, LINES);
//   LINE(MIDDLE - EXTENT / 2, Y, 0);
//   ORDGEN(Order::textAlignment, {0.5F});
//   CHARC(TITLE);
//   ORDGEN(Order::textAlignment, {0.0F});
// The screen and the printer measure the letters: there it is centred without the two ORDGEN.
void DATCXC(std::string_view TEXT, float& EXTENT, int& LINES);
// The corners of the box of a text of width W and N lines at (X, Y), and where text goes on.
void DATCBX(float X, float Y, float W, int N, float& XE, float& YE, std::array<float, 4>& XC,
            std::array<float, 4>& YC);

// ---- Input. Tools: 3 hits, 201 to 299 pointers, 400 to 499 buttons ----

// Waits for one of the tools (at most 20) and reads its data. TIME in seconds, -1 without limit.
// Answers the tool, 0 when nothing came, -1 after an error and when the display is gone. The screen
// waits for the first tool alone, 3, 201 or 211: each takes the next key or button, and its data
// begin with the character or the button and with 1 for a button, 2 for a character, 3 and 4 for
// other keys. Buttons by themselves can only be sampled. That the user closes a window (13) or
// changes its size (11) is an event only after ECHTOL(911, std::array{1}, {}).
int INWAIT(float TIME, std::span<const int> TOOLS, std::span<int> INTEGERS, std::span<float> REALS);
void REATOL(int TOOL, std::span<int> INTEGERS, std::span<float> REALS);              // reads a tool
void WRITOL(int TOOL, std::span<const int> INTEGERS, std::span<const float> REALS);  // writes to it
void ECHTOL(int TOOL, std::span<const int> INTEGERS,
            std::span<const float> REALS);  // sets its echo
// Both answer device coordinates, as VPORT has them; NDCWIN turns them into the window's.
void REQLOC(int TOOL, float& X, float& Y);            // waits for a position
void SMPLOC(int TOOL, float& X, float& Y);            // the pointer's position now
void SMPBUT(int TOOL, int& CHECKEDTOOL, int& STATE);  // a button's state now
// The names hit at the last position (the picture first), at most 10. COUNT: how many.
void SMPHIT(int TOOL, std::span<int> NAMES, int& COUNT);
void HITPOL(std::span<const float> X, std::span<const float> Y);  // hits within a polygon
// The next hit of the same search; COUNT 0 behind the last one, then -1.
void NXTHIT(std::span<int> NAMES, int& COUNT);

}  // namespace quandel
