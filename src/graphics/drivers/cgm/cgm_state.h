// cgm_state.h: what the files of the CGM driver share.
//
// Lengths are those of the metafile: centimetres, or parts of the shorter side of an abstract
// surface.
#pragma once
#include <array>
#include <map>
#include <string_view>
#include <vector>

#include "graphics/drivers/cgm/cgm_elements.h"
#include "graphics/drivers/contract/collected_points.h"
#include "graphics/drivers/contract/far_positions.h"

namespace quandel::cgm {

// An attribute element of class 5 and the value that the current picture has for it.
template <class Value>
struct Attribute {
  int id;
  Value sent;
};
using FourReals = std::array<float, 4>;

// The metafile's defaults, which hold again in each picture, or values that nothing equals.
struct SentAttributes {
  Attribute<int> lineType{2, 1}, lineColour{4, -1}, markerType{6, 3}, markerColour{8, -1},
      font{10, 1}, textColour{14, -1}, language{19, 1}, fillStyle{22, 1}, fillColour{23, -1},
      hatch{24, 1}, pattern{25, 1};
  Attribute<float> lineWidth{3, -1}, markerSize{7, -1}, expansion{12, 1}, spacing{13, 0},
      characterHeight{15, -1};
  Attribute<FourReals> orientation{16, {0, 1, 1, 0}}, patternSize{33, {-1, -1, -1, -1}};
};

struct DefinedPattern {
  int width = 0, height = 0;
  std::vector<int> cells;  // colour indexes, row by row
  bool sent = false;       // to this picture
};

struct MetafileState {
  int pendingError = 0;

  struct Surface {
    bool metric = false, hasExtent = true;
    float width = 1.42F, height = 1, side = 1;  // the shorter side
    int columns = 512, rows = 512;              // pixels along that side
    float pixelWidth() const { return side / static_cast<float>(columns); }
    float pixelHeight() const { return side / static_cast<float>(rows); }
  } surface;
  PositionMapping mapping;
  FarPositions far;

  int startLanguage = 1;
  ColourTriple background;
  std::map<int, ColourTriple> ownColours;  // defined since the start
  struct Picture {
    bool open = false;
    bool isAwaited = true;  // it begins with what is drawn first
    int number = 0;
  } picture;

  // The current point, the end of a base line or arc, a text's top corner or an arc's centre.
  DevicePoint pen, end, auxiliary;
  CollectedPoints<DevicePoint> line;  // empty: the next one begins at the pen

  int lineMode = 1, colour = 1;
  float lineWidth = 1, markerSize = 0;
  int language = 1, font = 1;
  float widthFactor = 0.7F, heightFactor = 0.5F;
  SentAttributes sent;

  struct Area {
    bool open = false;
    std::vector<DevicePoint> corners;
    int highPart = 0, method = 0;  // of the fill index; 1 hatches, others patterns
  } area;
  std::array<DefinedPattern, 11> patterns;  // defined by the kernel, by fill index
  int definedPattern = -1;                  // the one whose cells follow in further orders
  std::array<int, 24> generatedPatterns{};  // colours of those that this picture has
};
extern MetafileState CGMSTA;

// ---- The metafile ----

void CGBEGM(bool WHITE);  // all that stands before the first picture
// Ends the open picture. MODE 255 ends the metafile, after any other value the next one is awaited.
void CGPICT(int MODE);
// A picture waits for what is drawn first: colours that are defined before hold for it.
void beginAwaitedPicture();
void CGCTAB(int FIRST, std::span<const ColourTriple> COLOURS);

// ---- Attributes: an element is written when the value differs from that of the picture ----

void CGATTR(Attribute<int>& ATTRIBUTE, int VALUE);
void CGATTR(Attribute<float>& ATTRIBUTE, float VALUE, float TOLERANCE = 1e-5F);
void CGATTR(Attribute<FourReals>& ATTRIBUTE, const FourReals& VALUE, float TOLERANCE);
enum class FillStyle { hollow = 1, solid, pattern, hatch };
void sendFillStyle(FillStyle style);

// ---- Lines and areas ----

void drawLineTo(DevicePoint point);
void CGPLIN();  // writes the line that is being collected, if there is one
int lineTypeOf(int lineMode);

void beginArea(int type);
void endArea();
void CGPATD();  // keeps and writes the fill pattern in ORDBLK

// ---- Other primitives ----

void putMarker(int marker);
void CGTEXT(std::string_view TEXT);  // from the pen along the base line, as high as its corner
void CGCIRC(bool CLOCKWISE);         // from the pen round the centre to the end
void CGCELL();                       // the row of pixels in ORDBLK

// A colour index that a caller gave; the usual colour in place of one that does not exist.
constexpr int heldColour(int index) { return index >= 0 && index <= 255 ? index : 1; }

}  // namespace quandel::cgm
