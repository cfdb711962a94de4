// raster_orders.h: draws the kernel's orders on a canvas, for the screen and the printer.
#pragma once
#include <string>

#include "graphics/drivers/contract/collected_points.h"
#include "graphics/drivers/contract/far_positions.h"
#include "graphics/drivers/contract/position_mapping.h"
#include "graphics/drivers/raster/raster_picture.h"

namespace quandel {

class RasterOrders {
 public:
  RasterPicture picture;
  PositionMapping mapping;
  float scale = 1;       // pixels of a kernel unit
  float unitSize = 1;    // of it, in metres
  int lastColour = 255;  // the highest index
  int language = 1;
  int colourMode = 0;   // 0 colours as ordered; else those of the driver
  int usualColour = 1;  // that of a new picture

  // What is drawn, and how. False for any other order: pictures, windows, clearing.
  bool perform(const OrderParts& parts);

  void beginPicture();  // its attributes are the usual ones
  void flush();         // draws the line that waits
  void endArea();       // fills the area that is being collected
  bool isCollectingArea() const { return fill_ != 0; }
  void restart() { pendingStart_ = newLine; }  // the next line begins at the pen
  void computeMapping();

  // "J": the width of characters, one a word in ORDBLK, whose base and up vectors stand in FUNBLK.
  void answerTextExtent();

 private:
  enum PendingStart { nothing, afterText, newLine };
  struct Attributes {
    DevicePoint pen;
    float heightFactor = 0.5F;
    int lineType = 1, lineWidth = 0, colour = 1;
    int markerHalf = 0, font = 0, language = 1;
  };

  static Point whole(DevicePoint point);
  void takePosition(Order kind);
  DrawnAs drawnAs() const;
  void moveOrDraw(Order kind, DevicePoint point);
  void drawTo(DevicePoint point);
  void drawArc(bool clockwise);
  void takeMarkerSize();
  void startArea(int argument);
  void drawMarker(int marker);
  void drawText(const std::string& codes);
  void takeColours();
  void drawPixels();
  void saveOrRestore(bool saves);

  Attributes now_, saved_;
  DevicePoint second_, third_, textEnd_;
  FarPositions far_;
  float alignment_ = 0, widthFactor_ = 0.7F;
  CollectedPoints<Point> line_;
  RasterPen linePen_;
  std::vector<std::vector<Point>> outlines_;  // of the area
  int fill_ = 0;                              // 1 solid, above 127 a pattern
  int patternBank_ = 0;
  PendingStart pendingStart_ = nothing;
};

}  // namespace quandel
