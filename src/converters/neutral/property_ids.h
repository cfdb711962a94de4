// property_ids.h: the property identifiers that WRITE gives to the elements, one for each
// combination of section or material, material and end fixations in use.
#pragma once
#include <cstddef>
#include <cstdint>
#include <set>
#include <span>
#include <vector>

namespace quandel {

class WriteState;

// What a property's key is made of: the kind, and the number of a section or material, all of which
// have room between two kinds.
enum PropertyKind : std::int64_t {
  beamProperty = std::int64_t{1} << 32,    // + section: beams and trusses
  shellProperty = std::int64_t{2} << 32,   // + section: shells and membranes
  solidProperty = std::int64_t{3} << 32,   // + material
  matrixProperty = std::int64_t{4} << 32,  // + material: masses, springs, dampers
};

// An element's references, in the order of key, material, hinge1, hinge2, type.
struct PropertyUse {
  std::int64_t key = 0;  // 0: references are missing
  int material = 0;
  int hinge1 = 0, hinge2 = 0;  // fixations of a beam's ends, PATRAN files only
  // Of bars, whose property tells it: the elements become what the property says. Beams and trusses
  // of INTERGRAPH files tell it themselves and share properties.
  int type = 0;
  int element = 0;     // internal
  int identifier = 0;  // 0: none. The property writers set it to 0 once it is written
};

struct PropertyIds {
  std::vector<int> ofElement;  // [internal number - 1], in the order of GELMNT1
  std::vector<PropertyUse> inOrder;
  int count = 0;  // identifiers in use: 1 to count
  std::set<int> unusedSections;
  bool isMeshAlone = false;  // no identifier needs a packet
  // Elements whose section or material has this key; empty when it is not in use.
  std::span<PropertyUse> withKey(std::int64_t key);
};

// The first step of every WRITE: fills WRITE.nodes, elements, frames and properties from
// the selected superelement, and reports missing references. 0 or a reported status.
[[nodiscard]] int PAUPID(WriteState& WRITE);

}  // namespace quandel
