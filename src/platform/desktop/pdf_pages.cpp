// Printed pages, as a PDF file.
#include <cairo/cairo-pdf.h>

#include "platform/desktop/module.h"

namespace quandel::desktop {

namespace {

// An inch has 72 points and 25.4 mm, so a page 210 mm wide measures about 595 points.
constexpr double pointsPerMm = 72 / 25.4;

class PdfPages : public PageFile {
 public:
  // The scale is points per canvas unit, taken from the width and used for both directions.
  PdfPages(const std::string& path, std::string_view title, const Paper& paper)
      : page_(surfaceOf(path, title, paper), paper.width, paper.height,
              paper.widthMm * pointsPerMm / paper.width) {}

  Canvas& page() override { return page_; }
  void newPage() override {
    // Lines still waiting belong to this page; left alone they would land on the next one.
    page_.drawWaitingLines();
    cairo_surface_show_page(page_.surface());
  }
  bool finish() override {
    page_.drawWaitingLines();
    // Writes the rest of the file, so errors show in the status afterwards. Nothing can be drawn
    // after it.
    cairo_surface_finish(page_.surface());
    return cairo_surface_status(page_.surface()) == CAIRO_STATUS_SUCCESS;
  }

 private:
  // Static, as it runs while page_ is still being made; page_ then owns the surface.
  static cairo_surface_t* surfaceOf(const std::string& path, std::string_view title,
                                    const Paper& paper) {
    cairo_surface_t* surface = cairo_pdf_surface_create(path.c_str(), paper.widthMm * pointsPerMm,
                                                        paper.heightMm * pointsPerMm);
    cairo_pdf_surface_set_metadata(surface, CAIRO_PDF_METADATA_TITLE, std::string(title).c_str());
    return surface;
  }

  CairoCanvas page_;
};

}  // namespace

std::unique_ptr<PageFile> newPageFile(const std::string& path, std::string_view title,
                                      const Paper& paper) {
  return std::make_unique<PdfPages>(path, title, paper);
}

}  // namespace quandel::desktop
