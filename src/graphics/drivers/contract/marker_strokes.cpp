/*
 * Finds the strokes of a marker in constant tables. The spans returned look into these tables,
 * which last as long as the program, so nothing is copied or freed. Every table begins with a
 * move, so a marker does not depend on where the pen stood, and the closed outlines end by drawing
 * back to their first point.
 */
#include "graphics/drivers/contract/marker_strokes.h"

#include <array>
#include <cstddef>

namespace quandel {
namespace {

// Values for the last member of MarkerStroke, so that the tables read as pen orders.
constexpr bool move = false, draw = true;

// Keeps to 1 to 3 and so is half as wide as the square below, which fills the grid.
constexpr std::array smallSquare = {MarkerStroke{1, 1, move}, MarkerStroke{1, 3, draw},
                                    MarkerStroke{3, 3, draw}, MarkerStroke{3, 1, draw},
                                    MarkerStroke{1, 1, draw}};
constexpr std::array triangle = {MarkerStroke{0, 0, move}, MarkerStroke{4, 0, draw},
                                 MarkerStroke{2, 4, draw}, MarkerStroke{0, 0, draw}};
constexpr std::array triangleOnPoint = {MarkerStroke{2, 0, move}, MarkerStroke{4, 4, draw},
                                        MarkerStroke{0, 4, draw}, MarkerStroke{2, 0, draw}};
// Its first half is the plus, its second half the cross.
constexpr std::array star = {MarkerStroke{2, 0, move}, MarkerStroke{2, 4, draw},
                             MarkerStroke{0, 2, move}, MarkerStroke{4, 2, draw},
                             MarkerStroke{0, 0, move}, MarkerStroke{4, 4, draw},
                             MarkerStroke{0, 4, move}, MarkerStroke{4, 0, draw}};
constexpr std::array square = {MarkerStroke{0, 0, move}, MarkerStroke{4, 0, draw},
                               MarkerStroke{4, 4, draw}, MarkerStroke{0, 4, draw},
                               MarkerStroke{0, 0, draw}};
constexpr std::array diamond = {MarkerStroke{2, 0, move}, MarkerStroke{4, 2, draw},
                                MarkerStroke{2, 4, draw}, MarkerStroke{0, 2, draw},
                                MarkerStroke{2, 0, draw}};
// The corners of the full square are cut off by one grid step, which leaves sides of length 2
// between slanted ones of about 1.4.
constexpr std::array octagon = {
    MarkerStroke{1, 0, move}, MarkerStroke{3, 0, draw}, MarkerStroke{4, 1, draw},
    MarkerStroke{4, 3, draw}, MarkerStroke{3, 4, draw}, MarkerStroke{1, 4, draw},
    MarkerStroke{0, 3, draw}, MarkerStroke{0, 1, draw}, MarkerStroke{1, 0, draw}};

}  // namespace

std::span<const MarkerStroke> markerStrokes(int marker) {
  // A span can be divided without copying, which lets three markers share one table.
  const std::span<const MarkerStroke> both(star);
  switch (marker) {
    case 1:
      return triangle;
    case 2:
      return triangleOnPoint;
    case 3:
      // Four entries are two strokes, each a move and a draw. Reordering the table would therefore
      // change markers 3 and 4, though not the look of marker 8.
      return both.first(4);
    case 4:
      return both.last(4);
    case 5:
      return square;
    case 6:
      return diamond;
    case 7:
      return octagon;
    case 8:
      return both;
    default:
      return smallSquare;
  }
}

}  // namespace quandel
