#include "converters/freedom_directions.h"

#include <string>

#include "foundation/messages/message_library.h"

namespace quandel {

std::vector<int> freedomDirections(const GNODE& NODE, bool& LOST) {
  LOST = false;
  if (NODE.directions == 0 || NODE.freedoms < 1) return {};
  const std::string digits = std::to_string(NODE.directions);
  const std::size_t freedoms = NODE.freedoms;
  std::vector<int> directions;
  for (std::size_t i = 0; i < std::min(freedoms, digits.size()); ++i) {
    directions.push_back(digits[i] - '0');
  }
  bool areInOrder = true, areClear = directions.size() == freedoms;
  for (std::size_t i = 0; i < directions.size(); ++i) {
    const int direction = directions[i];
    areInOrder = areInOrder && direction == static_cast<int>(i) + 1;
    areClear = areClear && direction >= 1 && direction <= 6 &&
               std::count(directions.begin(), directions.end(), direction) == 1;
  }
  if (areInOrder) return {};
  if (areClear) return directions;
  say(asError, "The {} degrees of freedom of node {} have unknown directions: {}", NODE.freedoms,
      NODE.number, digits);
  LOST = true;
  return {};
}

std::vector<int> missingDirections(const std::vector<int>& DIRECTIONS) {
  std::vector<int> missing;
  for (int direction = 1; direction <= 6 && !DIRECTIONS.empty(); ++direction) {
    if (std::ranges::find(DIRECTIONS, direction) == DIRECTIONS.end()) missing.push_back(direction);
  }
  return missing;
}

}  // namespace quandel
