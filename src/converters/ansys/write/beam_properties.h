// beam_properties.h: real-constant sets and beam sections of beams and trusses.
#pragma once
#include <string>
#include <unordered_map>

#include "database/results/record.h"

namespace quandel {

// The beam properties and cross sections read so far, by geometry number: no record is read twice.
struct KnownSections {
  struct CrossSection {
    int code = 0;  // RealConstantCode; 0: the geometry has no cross section
    Record record;
    std::string name;
  };
  std::unordered_map<int, CrossSection> crossSections;
  std::unordered_map<int, Record> beamProperties;  // GBEAMG; an empty record: there is none
};

// The set or section of a beam, by its internal number. KIND: its element type 10, 15 or 23.
// NUMBER 0 with status 0: it has no beam properties, which is told.
[[nodiscard]] int PCRSRC(int ELEMENT, int GEOMETRY, int KIND, KnownSections& KNOWN, int& NUMBER);

}  // namespace quandel
