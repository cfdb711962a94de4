// The messages of the picture windows, by number.
#include <algorithm>
#include <array>

#include "foundation/messages/message_library.h"
#include "graphics/picwin/window_layer.h"

namespace quandel {
namespace {

// Lines that are not given are empty views, which PICMSG leaves out, whereas a line of one blank
// counts as text.
struct WindowMessage {
  int number = 0;
  std::array<std::string_view, 4> lines;
};

// One entry more than the count does not compile; one fewer would leave an entry with number 0 and
// no text, which a search for 0 would find. The dollar signs of -1002 and -2010 are put as they
// stand: PICMSG sets a number only for its own report of an unknown one.
constexpr std::array<WindowMessage, 35> messages = {{
    {-1001, {"DIVISION BY ZERO"}},
    {-1002, {"NUMBER OF VIEWPORTS MUST BE", "INTEGER BETWEEN 1 AND $$"}},
    {-1003, {"WRONG NUMBER. PROGRAMMING ERROR."}},
    {-1004, {"ONLY 1 OR 2 VIEWPORTS ALLOWED IN DEVELOP MODE"}},
    {-1005, {"BOTH HAIR-CROSS INDICATED POINTS MUST", "BE INSIDE SAME VIEWPORT.", " "}},
    {-1006, {"THE TWO CROSS-HAIR INDICATED POINTS", "DEGENERATE TO ONE POINT", " "}},
    {-1007, {"THE SHRINK-FACTOR MUST BE GREATER THEN 0.0", "AND NOT GREATER THAN 1.0"}},
    {-1008, {}},
    {-1009, {"THIS COMMAND IS NOT OPERATIVE YET"}},
    {-1010, {"CROSS-HAIR INDICATED POINT OUTSIDE CURRENT VIEWPORT", " "}},
    {-1011, {"PLEASE DISPLAY FIRST.", " "}},
    {-1012,
     {"MAXIMUM NUMBER OF ACTIVE DEVICES IS 4.", "RESTART PROGRAM RUN IF NEW DEVICE IS NECESSARY"}},
    {-1013, {"NO CURRENT DEVICE"}},
    {-2001, {"LENGTH OF VECTOR FOR EYEPOINT", "DIRECTION IS ZERO"}},
    {-2002, {"NO PICTURE DEFINED"}},
    {-2003, {"NUMBER OF VIEWPORTS MUST BE 1, 2 OR 4"}},
    {-2004, {"POINT VERY CLOSE TO LINE"}},
    {-2005, {"NO INTERSECTION POINTS"}},
    {-2006, {"NO PICTURE DISPLAYED"}},
    {-2007,
     {"THE VIEWING TRANSFORMATIONS OR THE NUMBER OF",
      "VIEWPORTS HAS BEEN CHANGED SINCE LAST DISPLAY.",
      "ZOOM ARE ONLY ALLOWED WITH THE SAME ROTATIONS", "AND SCALE AS THE DISPLAYED MODEL."}},
    {-2008, {"IT IS NOT ALLOWED TO ROTATE A ZOOMED DISPLAY."}},
    {-2009, {"SCALE MUST BE GREATER THAN ZERO"}},
    {-2010, {"WRONG COLOUR INDICATOR:  $$$"}},
    {-2011, {"WRONG LINETYPE INDICATOR"}},
    {-2012, {"SIZE MUST BE GREATER THAN ZERO"}},
    {-2013, {"WRONG IAX ARRAY VALUE"}},
    {-3001, {"SYMSTR HAS NOT BEEN CALLED"}},
    {-3002, {"SYMDRW MUST ONLY BE CALLED AFTER:", "SYMSTR AND EITHER SYMDIR, SYMEND OR SYMSIZ"}},
    {-3003, {"NOT CALLED SYMNIT"}},
    {-3004, {"SYMEND MUST NOT BE CALLED AFTER:", "SYMDIR, SYMDRW, SYMEND OR SYMSIZ"}},
    {-3005, {"SYMDIR MUST NOT BE CALLED AFTER:", "SYMDIR, SYMDRW OR SYMEND"}},
    {-3006, {"NOT CALLED SYMSTR OR SYMSIZ"}},
    {-3007, {}},
    {-3008, {}},
    {-3009, {}},
}};

}  // namespace

// Searches from the front by number, so the order of the table does not matter. It only puts the
// lines of a known message; what happens with them is decided by the call that follows, as in the
// two functions below. An entry without lines, such as -1008, is found and puts nothing.
void PICMSG(int NUMBER) {
  const auto found = std::ranges::find(messages, NUMBER, &WindowMessage::number);
  if (found == messages.end()) {
    MSGPUT("ILLEGAL MESSAGE NUMBER");
    MSGPUT("MSGNUM = $$$$$$");
    MSGSETINT(NUMBER);
    MSGSYSERR("PICMSG");
  }
  for (const std::string_view line : found->lines) {
    // Of -1005 this puts three lines, the third a single blank, and skips the empty fourth.
    if (!line.empty()) MSGPUT(line);
  }
}

void PICMSG(int NUMBER, int LEVEL) {
  PICMSG(NUMBER);
  MSGUSE(LEVEL);
}

// Finishes with the same call as an unknown number does, but under the name of the given routine.
void endWithMessage(int number, std::string_view routine) {
  PICMSG(number);
  MSGSYSERR(routine);
}

// Doubles each at sign and copies the other characters: "A@B" becomes "A@@B".
std::string shownText(std::string_view text) {
  std::string shown;
  for (const char letter : text) shown.append(letter == '@' ? 2 : 1, letter);
  return shown;
}

}  // namespace quandel
