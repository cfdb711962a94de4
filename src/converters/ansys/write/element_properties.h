// element_properties.h: the real-constant sets of shells and masses.
//
// A producer finds the set of an element's property, or makes it. It answers a status and has told
// a failure; the number is undefined then.
#pragma once
#include <unordered_map>

namespace quandel {

// What one run of ANUPID has met already: the set number of each property, so that no property
// record is read twice. Mass matrices are read once, when the first mass is met.
struct KnownProperties {
  std::unordered_map<int, int> thicknesses;   // by geometry number
  std::unordered_map<int, int> masses;        // by material number
  std::unordered_map<int, int> massMatrices;  // by material number: the reference of its MGMASS
  bool massMatricesListed = false;
};

[[nodiscard]] int PTHIRC(int GEOMETRY, KnownProperties& KNOWN, int& NUMBER);
[[nodiscard]] int PMASRC(int MATERIAL, int KIND, KnownProperties& KNOWN, int& NUMBER);
constexpr int noRealConstant = -9999;
inline int PDUMRC() { return noRealConstant; }  // elements without real constants

// The number of a new set by the naming that the user chose, free and taken with this call.
int nextRealConstant();  // simple naming: above the highest in use
int nextMassNumber();    // grouped: the next free one above the start value; for all point masses

}  // namespace quandel
