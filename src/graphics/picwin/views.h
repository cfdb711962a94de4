// views.h: how a model is seen in the picture window: from where, and which part of it.
//
// View n is seen in viewport n of VWPTAB. After PICSTA call NITVEW once; mark the viewports that
// are used in VWPTAB.isWanted. Draw with drawModelPoint (segment_boxes.h): it fills
// MODELVIEWS.extents, which FITVEW and the dragging need.
#pragma once
#include <array>
#include <limits>
#include <span>

#include "foundation/mathematics/space_vectors.h"
#include "graphics/picwin/window_layer.h"

namespace quandel {

// The box around points of the model; empty at first.
struct ModelBox {
  static constexpr float far = std::numeric_limits<float>::infinity();
  SpaceVector<float> least = {far, far, far}, most = {-far, -far, -far};
  bool isKnown() const { return least[0] <= most[0]; }
  void add(const SpaceVector<float>& point);
  // Corners 0 to 7: the bit values 1, 2 and 4 take the upper x, y and z.
  SpaceVector<float> corner(unsigned number) const;
};

struct ModelViews {
  ModelBox extents;  // of all points drawn; empty it when another model is shown
  SpaceVector<float> defaultDirection = {1, 0.5F, 0.5F};
  std::array<bool, ViewportTable::most + 1> isZoomed{};  // by viewport: the user chose its part
};
extern ModelViews MODELVIEWS;

// ---- Directions: from the model to the eye ----

// The rotation that turns a direction towards the viewer and axis K (1 to 3, negative: its
// opposite) up. False for a direction without length, which was reported.
bool AXONY(const SpaceVector<float>& DIRECTION, float TOLERANCE, int K, TransformMatrix& MATRIX);
void DEFVEW(SpaceVector<float>& DIRECTION);  // the direction that the program began with
void SETVEW(int VIEW, const SpaceVector<float>& DIRECTION, int MODE);  // MODE: K of AXONY
// Turns a view as it is, whatever points up then.
void turnView(int view, const TransformMatrix& rotation);
void NITVEW(std::span<const int> MODES);  // sets the views 1, 2 ... to the directions they have

// ---- The part that is seen ----

void FITVEW();  // all of the model, in all views; nothing before something was drawn
// Shows a cube of this edge around a point of the model. View 1 comes first.
void SCLTRN(float SIZE, const SpaceVector<float>& CENTRE, int VIEW);
// Zooms to the square between two positions in the picture window (modes 1 and 3), or out by as
// much (2 and 4). Modes 3 and 4 take them from the pointer: a box, or two clicks. Answers 0, also
// when the user ended it, or one of these, which was reported; typed answers were taken back then.
enum ZoomRefusal : int {
  outsideViewports = -1,
  differentViewports = -2,
  positionsCoincide = -3,
  nothingDisplayed = -4,
};
[[nodiscard]] int ZOMTWO(int MODE);
// The user moves or turns the model with the button held. Draw it anew afterwards.
void ZOMDRG();
void ROTDRG();
void MODEXT(float& XMAX, float& YMAX, float& ZMAX, float& XMIN, float& YMIN, float& ZMIN);

// ---- Between the picture window and the model ----

struct PicturePosition {
  float x = 0, y = 0;
};
// The first viewport shown that holds the position; 0 none.
int viewportAt(PicturePosition position);
// The one that holds them all, or one of the first two refusals.
int commonViewport(std::span<const PicturePosition> positions);
PictureView* viewOf(int viewport);  // null without one
// The point seen there, as deep in the model as the middle of what the view shows.
SpaceVector<double> modelPoint(int viewport, PicturePosition position);

}  // namespace quandel
