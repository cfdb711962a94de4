// element_properties.h: the real-constant sets of shells and masses, and the numbers of all sets.
//
// A producer finds the set of an element's property in RCDATA, or makes it, and returns its place
// there. Place 0 with status 0: the property has no record, which is told once. Other statuses are
// failures, told as well.
#pragma once
#include <map>
#include <unordered_map>
#include <utility>
#include <vector>

#include "converters/ansys/real_constant_store.h"
#include "kiftool/record_reader.h"

namespace quandel {

// The places in RCDATA of an element's set or section, 0: it has none.
struct AnsysElementSet {
  int place = 0;
  int secondHalf = 0;  // of a beam that goes out in two (secondHalfOf)
};

// What one run of ANUPID has met already, so that no property record is read twice: the place of
// the set of each property.
struct KnownProperties {
  std::unordered_map<int, int> thicknesses;                // by geometry number
  std::map<std::pair<int, std::vector<int>>, int> masses;  // by material, and the node's directions
  std::unordered_map<int, MGMASS> massMatrices;            // by material number
  bool massMatricesRead = false;
  std::vector<int> withoutThickness;  // geometry numbers
  RecordReader reader;
};

[[nodiscard]] int PTHIRC(int GEOMETRY, KnownProperties& KNOWN, int& PLACE);
// DIRECTIONS: of the freedoms of the element's node (freedom_directions.h).
[[nodiscard]] int PMASRC(int MATERIAL, int KIND, const std::vector<int>& DIRECTIONS,
                         KnownProperties& KNOWN, int& PLACE);
inline int PDUMRC() { return 0; }  // elements without real constants

// The numbers of new sets. Each call takes another one.
int freeRealConstant(int wanted);  // this number, or the next one that is free
int nextRealConstant();            // simple naming: above the highest in use
int nextMassNumber();              // by the naming that the user chose

// The place of the set that agrees with this one; without any, this one is stored with the number
// that `number` answers.
template <class Number>
[[nodiscard]] int findOrStore(RealConstantSet set, Number number, int& place) {
  place = FRCREC(set.values, set.kind, set.code, set.offsets, !set.offsetText.empty());
  if (place != 0) return 0;
  set.number = number();
  const int status = PRCREC(std::move(set));
  if (status == 0) place = RCDATA.count();
  return status;
}

}  // namespace quandel
