// missing_parts.h: what the elements of a neutral file refer to and the file does not have.
#pragma once
#include <algorithm>
#include <map>
#include <unordered_map>
#include <unordered_set>

namespace quandel {

class ReadState;

// Kept while the packets are read, in whatever order they come.
class MissingParts {
 public:
  // An element without property; it may refer to a material itself.
  void addWithoutProperty(int elementNumber);
  void addUse(int material, int elements) { users_[material] += elements; }  // 0: to none
  bool addMaterial(int number) { return materials_.insert(number).second; }  // false: once more
  void addWithoutAxes(int property) { ++withoutAxes_[property]; }            // a beam
  void addTowardsOrigin(int property) { ++towardsOrigin_[property]; }        // a beam
  void addRoundSection(int property) { roundSections_.insert(property); }    // which needs no axes
  // Supports that a node has no degrees of freedom for.
  void addLostSupports(int node, int supports) {
    int& lost = lostSupports_[node];
    lost = std::max(lost, supports);  // load sets hold the same ones again
  }
  void addWithoutFreedoms(int node) { withoutFreedoms_.insert(node); }  // of an element
  // An element that turns with this node needs its rotations, which it has not, and their supports.
  void needRotations(int node) { neededRotations_.insert(node); }

  // At the end of the file: names and counts what is missing. A mesh alone has neither properties
  // nor materials, and that is no loss.
  void tell(ReadState& state) const;

 private:
  void tellProperties(ReadState& state) const;
  void tellMaterials(ReadState& state) const;
  void tellAxes(ReadState& state) const;
  void tellFreedoms(ReadState& state) const;
  void tellSupports(ReadState& state) const;

  int withoutProperty_ = 0, firstWithoutProperty_ = 0;  // elements, and the number of the first
  std::map<int, int> withoutAxes_, towardsOrigin_;      // beams by property
  std::unordered_set<int> withoutFreedoms_;
  std::unordered_set<int> roundSections_;
  std::map<int, int> users_;  // elements by material
  std::unordered_set<int> materials_;
  std::map<int, int> lostSupports_;  // by internal node
  std::unordered_set<int> neededRotations_;
};

}  // namespace quandel
