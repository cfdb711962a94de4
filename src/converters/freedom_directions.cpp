/*
 * Reads the digits of a node as a list of directions, and finds which of the six are absent from
 * such a list. An empty list stands for the plain order 1, 2, 3 and so on, and missingDirections
 * answers it with an empty list too, not with all six.
 */
#include "converters/freedom_directions.h"

#include <string>

#include "foundation/messages/message_library.h"

namespace quandel {

std::vector<int> freedomDirections(const GNODE& node, bool& lost) {
  lost = false;
  if (node.directions == 0 || node.freedoms < 1) return {};
  const std::string digits = std::to_string(node.directions);
  const std::size_t freedoms = node.freedoms;
  std::vector<int> directions;
  for (std::size_t i = 0; i < std::min(freedoms, digits.size()); ++i) {
    // The sign of a negative number gives -3 here, which fails both checks below.
    directions.push_back(digits[i] - '0');
  }
  bool areInOrder = true, areClear = directions.size() == freedoms;
  for (std::size_t i = 0; i < directions.size(); ++i) {
    const int direction = directions[i];
    areInOrder = areInOrder && direction == static_cast<int>(i) + 1;
    areClear = areClear && direction >= 1 && direction <= 6 &&
               std::count(directions.begin(), directions.end(), direction) == 1;
  }
  // This comes before areClear, since plain order is accepted where the stricter check fails: 123
  // for six freedoms has too few digits, and 12345678 for eight goes beyond 6.
  if (areInOrder) return {};
  if (areClear) return directions;
  say(asError, "The {} degrees of freedom of node {} have unknown directions: {}", node.freedoms,
      node.number, digits);
  lost = true;
  return {};
}

std::vector<int> missingDirections(const std::vector<int>& directions) {
  std::vector<int> missing;
  for (int direction = 1; direction <= 6 && !directions.empty(); ++direction) {
    if (std::ranges::find(directions, direction) == directions.end()) missing.push_back(direction);
  }
  return missing;
}

}  // namespace quandel
