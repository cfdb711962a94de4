// window_drawing.h: what the windows of the command window are drawn with: frames, boxes and lines
// of texts that can be clicked. Sizes are in units of the window's shorter side, y upwards.
#pragma once
#include <string>
#include <string_view>

#include "graphics/picwin/window_layer.h"

namespace quandel {

enum class Relief { raised, sunken };
struct DrawnBox {
  float left = 0, right = 0, bottom = 0, top = 0;
  DrawnBox grownBy(float x, float y) const { return {left - x, right + x, bottom - y, top + y}; }
};
void drawOutline(const DrawnBox& box, Relief relief);
void drawFilled(const DrawnBox& box, Relief relief);  // in the colour of the windows

// The pictures of the command window. Kinds 1 to 9 have numbers of their own, any other kind takes
// the next free one.
enum PictureKind : int {
  pictureWindowKind = 1,
  promptKind,
  labelKind = 6,
  listKind,
  headingsKind,
  entriesKind,
};
int PICNUM(int KIND);

// Clears a window and draws in it as long as it lives. Afterwards the picture window is selected.
class WindowPicture {
 public:
  enum class Kept { no, yes };  // kept pictures can be clicked
  WindowPicture(int window, int picture, Kept kept);
  ~WindowPicture();
  WindowPicture(const WindowPicture&) = delete;
  WindowPicture& operator=(const WindowPicture&) = delete;

  const SurfaceData surface;
  DrawnBox whole() const { return {0, surface.width, 0, surface.height}; }

 private:
  static SurfaceData prepare(int window, int picture, Kept kept);
  const int picture_;
  const Kept kept_;
};

// Character height and width for a size in millimetres. A capital is a quarter taller: 2.5 mm.
void SETCSZ(float SIZE);
inline constexpr float usualLetters = 2;

float widthOf(std::string_view text);
// What of a text has room, from its end: "...file.out".
std::string fittingEnd(std::string_view text, float width);
// Words shortened until they have room, as "Fem form" for FEM-FORMATTED; at most 18 letters.
std::string fittingLabel(std::string_view words, float width);
void writeAt(float x, float y, std::string_view text);

struct Entry {
  std::string_view text;
  enum class Look { framed, standard, pressed, bare } look = Look::framed;  // standard: the default
  bool isValue = false;                                                     // shown as it is
  bool isDimmed = false;
  int name = 0, number = 0;  // what a click finds; 0: it cannot be clicked
};

// The lines of a window, from the top: 35, or fewer in a low window.
class EntryLines {
 public:
  explicit EntryLines(const SurfaceData& surface);
  int room() const;  // lines still free
  void add(const Entry& entry);
  void addHeading(std::string_view text);
  void addSeparator();
  void skip(std::size_t lines) { top_ -= static_cast<float>(lines) * lineHeight_; }
  void addAtBottom(const Entry& entry);  // takes all that is left, one line at least

 private:
  void draw(const Entry& entry, float top, float bottom) const;
  const SurfaceData surface_;
  float lineHeight_ = 0;
  float top_ = 0;  // of the next line
};

}  // namespace quandel
