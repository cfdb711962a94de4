// node_places.h: places of nodes as commands of an ANSYS file name them: node(x,y,z) with 6 digits.
#pragma once
#include <array>
#include <cstddef>
#include <functional>
#include <unordered_map>

#include "converters/ansys/shared_state.h"

namespace quandel {

using WrittenPlace = std::array<float, 3>;
WrittenPlace writtenPlace(const Vector3& place);

// Whether ANSYS finds a node by these digits. Far from the origin they leave out more than lies
// between the nodes of a model.
class PlaceDigits {
 public:
  PlaceDigits();  // for the nodes in the store
  bool areEnough(const Vector3& place) const;

 private:
  float mostLeftOut_ = 0;
};

struct PlaceHash {
  std::size_t operator()(const WrittenPlace& place) const {
    std::size_t hash = 0;
    for (const float value : place) hash = hash * 1000003 + std::hash<float>()(value);
    return hash;
  }
};
template <class Value>
using AtPlaces = std::unordered_map<WrittenPlace, Value, PlaceHash>;

}  // namespace quandel
