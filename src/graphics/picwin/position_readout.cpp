/*
 * Turns positions marked in the picture into lines of text with their model coordinates. CRDTXT
 * and DISTXT both empty LINES, look for the one viewport that holds all positions, and convert and
 * write the points after its view is found. A refusal therefore leaves LINES empty and the
 * returned status tells the reason.
 */
#include "graphics/picwin/position_readout.h"

#include <algorithm>

#include "foundation/text/number_text.h"
#include "foundation/text/text_fields.h"

namespace quandel {

namespace {

using ModelPoint = SpaceVector<double>;

std::string lineOf(std::span<const double> values) {
  constexpr int width = 20, digits = 6;
  std::string line;
  for (const double value : values) {
    std::string field;
    int letters = 0;
    // The value is narrowed to float before it is written with 6 digits, so further digits of the
    // double are lost.
    TXREAL(static_cast<float>(value), "Left", "Pretty", digits, field, width, letters);
    line += padded(field, width);
  }
  return std::string(trimmed(line));
}

}  // namespace

int CRDTXT(std::span<const float> X, std::span<const float> Y, std::vector<std::string>& LINES) {
  constexpr std::size_t fewest = 3, most = 20;
  LINES.clear();
  // With 5 values in X and 4 in Y, 4 points are taken and the fifth X is ignored.
  const std::size_t count = std::min(X.size(), Y.size());
  if (count < fewest || count > most) return wrongPointCount;
  std::vector<PicturePosition> positions;
  for (std::size_t i = 0; i < count; ++i) positions.push_back({X[i], Y[i]});
  const int viewport = commonViewport(positions);
  // A viewport number without a view becomes outsideViewports; a status below that passes
  // unchanged.
  if (!viewOf(viewport)) return std::min<int>(viewport, outsideViewports);

  LINES.push_back(std::to_string(count));
  ModelPoint middle{};
  for (const PicturePosition& position : positions) {
    const ModelPoint point = modelPoint(viewport, position);
    // With 4 points each adds a quarter of itself, so the sum is the mean.
    middle = middle + point * (1 / static_cast<double>(count));
    LINES.push_back(lineOf(point));
  }
  LINES.push_back(lineOf(middle));
  return 0;
}

int DISTXT(const std::array<PicturePosition, 2>& POSITIONS, std::vector<std::string>& LINES) {
  LINES.clear();
  const int viewport = commonViewport(POSITIONS);
  if (!viewOf(viewport)) return std::min<int>(viewport, outsideViewports);
  const ModelPoint first = modelPoint(viewport, POSITIONS[0]);
  const ModelPoint second = modelPoint(viewport, POSITIONS[1]);
  const ModelPoint difference = second - first;
  LINES = {lineOf(first), lineOf(second), lineOf(difference),
           lineOf(std::array{length(difference)})};
  return 0;
}

}  // namespace quandel
