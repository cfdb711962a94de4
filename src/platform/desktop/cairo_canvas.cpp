/*
 * Draws lines, areas, pixel rows and text through a cairo context, either into a picture in memory
 * or onto a surface handed in, such as a printed page. The current path of the context is shared
 * state: on a page, lines of one pen gather there until drawWaitingLines() strokes them. Whatever
 * else draws has to call that first, or the order on the page would change and the path would mix
 * with its own. Reading pixels back works for pictures alone.
 */
#include "platform/desktop/cairo_canvas.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>
#include <string>
#include <utility>
#include <vector>

#include "platform/letters.h"

namespace quandel::desktop {

namespace {

// These have the widths of Courier New, Arial and Times New Roman.
const char* familyOf(Face face) {
  return face == Face::Courier ? "Liberation Mono"
         : face == Face::Arial ? "Liberation Sans"
                               : "Liberation Serif";
}

double sizeOf(const Lettering& lettering) {
  const FaceMeasures measures = measuresOf(lettering.face);
  return lettering.lineHeight / (measures.ascent + measures.descent);
}

void choose(cairo_t* context, const Lettering& lettering) {
  cairo_select_font_face(context, familyOf(lettering.face),
                         lettering.italic ? CAIRO_FONT_SLANT_ITALIC : CAIRO_FONT_SLANT_NORMAL,
                         lettering.bold ? CAIRO_FONT_WEIGHT_BOLD : CAIRO_FONT_WEIGHT_NORMAL);
  cairo_set_font_size(context, sizeOf(lettering));
}

// Cairo wants UTF-8. Control characters become spaces, and codes from 0x80 become two bytes: 0xE9
// gives 0xC3 (0xC0 | 3) and 0xA9 (0x80 | 0x29).
std::string fromLatin1(std::string_view text) {
  std::string utf8;
  for (const char c : toLatin1(text)) {  // paths may come as the files have them
    const auto code = static_cast<unsigned char>(c);
    if (code < 0x20 || code == 0x7F) {
      utf8 += ' ';
    } else if (code < 0x80) {
      utf8 += c;
    } else {
      utf8 += static_cast<char>(0xC0 | code >> 6);
      utf8 += static_cast<char>(0x80 | (code & 0x3F));
    }
  }
  return utf8;
}

// The layout of CAIRO_FORMAT_RGB24: red in bits 16 to 23, green below it, blue lowest. Red 1,
// green 2, blue 3 make 0x010203.
std::uint32_t pixelOf(Colour colour) {
  return static_cast<std::uint32_t>(colour.red) << 16 |
         static_cast<std::uint32_t>(colour.green) << 8 | colour.blue;
}

}  // namespace

CairoCanvas::CairoCanvas(int width, int height)
    : surface_(cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height)),
      context_(cairo_create(surface_)),
      width_(width),
      height_(height),
      isImage_(true) {
  prepare();
}

// Width and height count canvas units, not those of the surface. The destructor gives up the
// surface, so the caller must not destroy it.
CairoCanvas::CairoCanvas(cairo_surface_t* surface, int width, int height, double scale)
    : surface_(surface),
      context_(cairo_create(surface)),
      width_(width),
      height_(height),
      isImage_(false) {
  cairo_scale(context_, scale, scale);
  prepare();
}

CairoCanvas::~CairoCanvas() {
  cairo_destroy(context_);
  cairo_surface_destroy(surface_);
}

void CairoCanvas::prepare() {
  // Pixels are either drawn or not: pictures look the same on every display.
  cairo_set_antialias(context_, CAIRO_ANTIALIAS_NONE);
  // An outline that lies within another one leaves a hole in area().
  cairo_set_fill_rule(context_, CAIRO_FILL_RULE_EVEN_ODD);
  cairo_set_line_join(context_, CAIRO_LINE_JOIN_ROUND);
  cairo_set_line_cap(context_, CAIRO_LINE_CAP_SQUARE);
}

void CairoCanvas::use(Colour colour) {
  cairo_set_source_rgb(context_, colour.red / 255.0, colour.green / 255.0, colour.blue / 255.0);
}

// Adds an open line to the current path without drawing it. The half moves each point to the
// middle of its pixel: a level line of width 1 at y = 10 covers 10 to 11, just that row, instead
// of half of two rows.
void CairoCanvas::addPath(std::span<const Point> points) {
  cairo_new_sub_path(context_);
  for (const Point& p : points) cairo_line_to(context_, p.x + 0.5, p.y + 0.5);
}

void CairoCanvas::fill(ScreenRectangle area, Colour colour) {
  drawWaitingLines();
  use(colour);
  cairo_rectangle(context_, area.left, area.top, area.width, area.height);
  cairo_fill(context_);
}

void CairoCanvas::line(std::span<const Point> points, const Pen& pen) {
  constexpr int mostWaiting = 1000;
  if (points.empty()) return;
  // Alone, the sides of a box take a third of the room in the file.
  const bool isBox = points.size() == 5 && points.front() == points.back();
  // This has to come before waitingPen_ changes, since the waiting lines are stroked with the old
  // pen. The limit keeps a single path from growing without end.
  if (pen != waitingPen_ || waitingLines_ == mostWaiting || isBox) drawWaitingLines();
  if (waitingLines_ == 0) cairo_new_path(context_);
  addPath(points);
  if (points.size() == 1) cairo_line_to(context_, points[0].x + 0.5, points[0].y + 0.5);
  waitingPen_ = pen;
  ++waitingLines_;
  // In a picture nothing waits, so at() and copy() find the line there at once.
  if (isImage_ || isBox) drawWaitingLines();
}

void CairoCanvas::drawWaitingLines() {
  // The count is cleared first; with nothing waiting the path is left alone.
  if (std::exchange(waitingLines_, 0) == 0) return;
  const Pen& pen = waitingPen_;
  use(pen.colour);
  const double width = std::max(pen.width, 1);
  cairo_set_line_width(context_, width);
  std::vector<double> dashes;
  // Dashes grow with the pen: a length of 3 at width 2 becomes 6.
  for (const int length : dashesOf(pen.style)) dashes.push_back(length * width);
  cairo_set_dash(context_, dashes.data(), static_cast<int>(dashes.size()), 0);
  // Square caps would lengthen each dash at both ends and eat up the gaps.
  cairo_set_line_cap(context_, dashes.empty() ? CAIRO_LINE_CAP_SQUARE : CAIRO_LINE_CAP_BUTT);
  cairo_stroke(context_);
  // area() strokes its edge without setting dashes, so none may be left over.
  cairo_set_dash(context_, nullptr, 0, 0);
}

// Outlines are closed here and filled as one path. The edge is stroked after the filling, which
// would otherwise cover its inner half.
void CairoCanvas::area(std::span<const std::vector<Point>> outlines, Colour inside, Colour edge) {
  drawWaitingLines();
  cairo_new_path(context_);
  for (const std::vector<Point>& outline : outlines) {
    if (outline.empty()) continue;
    addPath(outline);
    cairo_close_path(context_);
  }
  use(inside);
  // Keeps the path, which the stroke below still needs.
  cairo_fill_preserve(context_);
  use(edge);
  cairo_set_line_width(context_, 1);
  cairo_stroke(context_);
}

void CairoCanvas::pixels(Point first, std::span<const Colour> row) {
  if (!isImage_) {  // a printed page: one box for each run of equal pixels
    for (std::size_t from = 0; from < row.size();) {
      std::size_t to = from + 1;
      while (to < row.size() && row[to] == row[from]) ++to;
      // Colours A A B from x = 5 become a box of width 2 at 5 and one of width 1 at 7.
      fill({first.x + static_cast<int>(from), first.y, static_cast<int>(to - from), 1}, row[from]);
      from = to;
    }
    return;
  }
  if (first.y < 0 || first.y >= height_) return;
  // Cairo must finish its own drawing before the memory is touched, and be told afterwards that it
  // has changed.
  cairo_surface_flush(surface_);
  auto* line = reinterpret_cast<std::uint32_t*>(cairo_image_surface_get_data(surface_) +
                                                static_cast<std::ptrdiff_t>(first.y) *
                                                    cairo_image_surface_get_stride(surface_));
  for (std::size_t i = 0; i < row.size(); ++i) {
    // Pixels left or right of the picture are skipped one by one; the wide type keeps the sum from
    // overflowing.
    const long long x = first.x + static_cast<long long>(i);
    if (x >= 0 && x < width_) line[x] = pixelOf(row[i]);
  }
  cairo_surface_mark_dirty(surface_);
}

void CairoCanvas::text(Point baseline, std::string_view text, const Lettering& lettering,
                       Colour colour, double degrees) {
  drawWaitingLines();
  cairo_save(context_);
  use(colour);
  choose(context_, lettering);
  cairo_set_antialias(context_, CAIRO_ANTIALIAS_GRAY);
  cairo_translate(context_, baseline.x, baseline.y);
  // The y axis points down, so the minus sign makes positive degrees turn anticlockwise. Moving
  // the origin first makes the baseline point the pivot.
  cairo_rotate(context_, -degrees * std::numbers::pi / 180);
  cairo_move_to(context_, 0, 0);
  cairo_show_text(context_, fromLatin1(text).c_str());
  cairo_restore(context_);
}

// Gives the advance width, which counts spaces at the end too, and the height from the baseline to
// the ascent. It leaves the path alone, so lines may go on waiting.
TextSize CairoCanvas::measure(std::string_view text, const Lettering& lettering) const {
  choose(context_, lettering);
  cairo_text_extents_t extents;
  cairo_text_extents(context_, fromLatin1(text).c_str(), &extents);
  return {static_cast<int>(std::lround(extents.x_advance)),
          static_cast<int>(std::lround(sizeOf(lettering) * measuresOf(lettering.face).ascent))};
}

void CairoCanvas::copy(const Canvas& from, Point to) {
  drawWaitingLines();
  const auto& source = static_cast<const CairoCanvas&>(from);  // all canvases come from here
  cairo_surface_t* surface = source.surface_;
  cairo_surface_t* own = nullptr;
  if (&source == this) {  // what is read must not change meanwhile
    own = cairo_image_surface_create(CAIRO_FORMAT_RGB24, width_, height_);
    cairo_t* context = cairo_create(own);
    cairo_set_source_surface(context, surface_, 0, 0);
    cairo_paint(context);
    cairo_destroy(context);
    surface = own;
  }
  // The offset puts the upper left corner of the source at `to`; the rectangle limits the painting
  // to its size.
  cairo_set_source_surface(context_, surface, to.x, to.y);
  cairo_rectangle(context_, to.x, to.y, source.width_, source.height_);
  cairo_fill(context_);
  // Drops this reference only. The context holds its own until another source is set.
  if (own) cairo_surface_destroy(own);
}

// Outside the picture, or on a page, the answer is a default Colour.
Colour CairoCanvas::at(Point pixel) const {
  if (!isImage_ || pixel.x < 0 || pixel.x >= width_ || pixel.y < 0 || pixel.y >= height_) return {};
  cairo_surface_flush(surface_);
  std::uint32_t value = 0;
  std::memcpy(&value,
              cairo_image_surface_get_data(surface_) +
                  static_cast<std::ptrdiff_t>(pixel.y) * cairo_image_surface_get_stride(surface_) +
                  static_cast<std::ptrdiff_t>(pixel.x) * 4,
              sizeof value);
  return {static_cast<std::uint8_t>(value >> 16), static_cast<std::uint8_t>(value >> 8),
          static_cast<std::uint8_t>(value)};
}

// False when cairo can't write the file.
bool CairoCanvas::savePng(const std::string& path) const {
  return cairo_surface_write_to_png(surface_, path.c_str()) == CAIRO_STATUS_SUCCESS;
}

}  // namespace quandel::desktop
