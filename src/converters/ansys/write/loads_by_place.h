// loads_by_place.h: a load that names nodes by their places, node(x,y,z), must find its own node or
// element, and no other. Where others stand at the same place, or its digits don't tell it, it goes
// by its number.
#pragma once
#include <array>
#include <map>
#include <optional>
#include <unordered_set>

#include "converters/ansys/element_store.h"
#include "converters/ansys/node_places.h"
#include "converters/ansys/node_store.h"

namespace quandel {

class LoadPlaces {
 public:
  // What is not found so is told, once.
  bool isFound(const AnsysNode& node);
  bool isFound(const AnsysElement& element);  // by its corners, among beams or among shells

 private:
  using Corners = std::array<int, 4>;  // node numbers in ascending order
  struct Found {
    const AnsysNode* node = nullptr;  // of several at one place ANSYS takes the lowest number
    bool isClear = true;              // false: they only look the same in 6 digits
  };
  static Corners cornersOf(const AnsysElement& element);
  void read();
  bool isAlone(const AnsysNode& node) const;

  bool isRead_ = false;
  std::optional<PlaceDigits> digits_;  // of the model that was read
  AtPlaces<Found> nodes_;
  std::map<Corners, int> elements_;  // how many have these corners
  std::unordered_set<int> toldNodes_, toldElements_;
};
extern LoadPlaces LOADPLACES;  // of the model in the stores

}  // namespace quandel
