// cairo_canvas.h: pictures and printed pages, drawn with cairo.
#pragma once
#include <cairo/cairo.h>

#include "platform/canvas.h"

namespace quandel::desktop {

class CairoCanvas : public Canvas {
 public:
  CairoCanvas(int width, int height);  // a picture of 24-bit pixels
  // Draws on another surface, which the canvas takes over; `scale` makes its units from pixels.
  CairoCanvas(cairo_surface_t* surface, int width, int height, double scale);
  ~CairoCanvas() override;
  CairoCanvas(const CairoCanvas&) = delete;
  CairoCanvas& operator=(const CairoCanvas&) = delete;

  int width() const override { return width_; }
  int height() const override { return height_; }
  void fill(ScreenRectangle area, Colour colour) override;
  void line(std::span<const Point> points, const Pen& pen) override;
  void area(std::span<const std::vector<Point>> outlines, Colour inside, Colour edge) override;
  void pixels(Point first, std::span<const Colour> row) override;
  void text(Point baseline, std::string_view text, const Lettering& lettering, Colour colour,
            double degrees) override;
  TextSize measure(std::string_view text, const Lettering& lettering) const override;
  void copy(const Canvas& from, Point to) override;
  Colour at(Point pixel) const override;
  bool savePng(const std::string& path) const override;

  // Lines of the same pen wait on a printed page, and are drawn together: cairo works out for each
  // drawing which parts of the page all those before it have covered. Other calls draw them first,
  // and so must whoever uses the surface.
  void drawWaitingLines();
  cairo_surface_t* surface() const { return surface_; }
  bool isImage() const { return isImage_; }

 private:
  void prepare();
  void use(Colour colour);
  void addPath(std::span<const Point> points);

  cairo_surface_t* surface_;
  cairo_t* context_;
  int width_, height_;
  bool isImage_;
  Pen waitingPen_;  // its lines are the current path
  int waitingLines_ = 0;
};

}  // namespace quandel::desktop
