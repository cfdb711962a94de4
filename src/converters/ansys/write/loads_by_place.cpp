/*
 * Decides whether a load may name a node or an element by place. The first question reads all
 * nodes and elements of the stores into two tables, by written place and by corners, and later
 * questions use them as they are. So the stores must be filled before, and LOADPLACES emptied when
 * another model comes in. A refusal is told once for each number.
 */
#include "converters/ansys/write/loads_by_place.h"

#include <algorithm>

namespace quandel {

LoadPlaces LOADPLACES;

// Two for a beam, with 0 in front.
LoadPlaces::Corners LoadPlaces::cornersOf(const AnsysElement& element) {
  // A beam's orientation node is left out: nodes 7 and 3 give 0, 0, 3, 7.
  const bool isOfBeam = element.counterpart != nullptr && isBeam(element.counterpart->kavelType);
  Corners corners{};
  std::copy_n(element.nodes.begin(), isOfBeam ? 2 : corners.size(), corners.begin());
  std::ranges::sort(corners);
  return corners;
}

void LoadPlaces::read() {
  if (isRead_) return;
  isRead_ = true;
  digits_.emplace();
  for (const AnsysNode& node : NODDAT) {
    Found& found = nodes_[writtenPlace(node.place)];
    // Different places that are written alike make the entry unclear, even for its lowest node.
    if (found.node != nullptr && found.node->place != node.place) found.isClear = false;
    if (found.node == nullptr || node.number < found.node->number) found.node = &node;
  }
  for (const AnsysElement& element : ELMDAT) {
    const int type = element.counterpart == nullptr ? 0 : element.counterpart->kavelType;
    if (element.type != 0 && (isBeam(type) || isShell(type))) ++elements_[cornersOf(element)];
  }
}

bool LoadPlaces::isAlone(const AnsysNode& node) const {
  // at() throws for a node that was not in the store when read() ran.
  const Found& found = nodes_.at(writtenPlace(node.place));
  return found.isClear && found.node->number == node.number && digits_->areEnough(node.place);
}

bool LoadPlaces::isFound(const AnsysNode& node) {
  read();
  if (isAlone(node)) return true;
  if (toldNodes_.insert(node.number).second) {
    say(asHarmless, {"Loads and supports of node $$$$$$$$ go by its number:", "{}"}, node.number,
        digits_->areEnough(node.place) ? "another node is at its place."
                                       : "its place has more than 6 digits.");
  }
  return false;
}

bool LoadPlaces::isFound(const AnsysElement& element) {
  read();
  const Corners corners = cornersOf(element);
  // The zeros in front of a beam's corners are no nodes and must not reach GNBREC.
  const bool isFound = elements_.at(corners) == 1 && std::ranges::all_of(corners, [&](int number) {
                         return number == 0 || isAlone(*GNBREC(number));
                       });
  if (!isFound && toldElements_.insert(element.number).second) {
    say(asHarmless,
        {"Loads of element $$$$$$$$ go by its number:",
         "another element is at its place, or it is too far from the origin."},
        element.number);
  }
  return isFound;
}

}  // namespace quandel
