// beam_properties.h: real-constant sets and beam sections of beams and trusses.
#pragma once
#include <cstdint>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "kiftool/record_reader.h"

namespace quandel {

// The beam properties and cross sections of the superelement, by geometry number. They are read
// when the first beam is met.
struct KnownSections {
  struct CrossSection {
    int code = 0;               // RealConstantCode
    std::vector<float> fields;  // of its record, behind the geometry number
    std::string name;
    bool isReady = false;  // its name is there, and ANSYS takes its dimensions
  };
  bool areRead = false;
  std::unordered_map<int, CrossSection> crossSections;
  std::unordered_map<int, GBEAMG> beamProperties;
  // Geometry numbers that were told to have no GBEAMG, or more in it than ANSYS takes.
  std::unordered_set<int> withoutBeam, toldProduct;
  // The sets of beams without eccentricities, by geometry number and element type.
  std::unordered_map<std::int64_t, int> places;
  RecordReader reader;
};

// Returns the place in RCDATA of the set or section of a beam or truss. 0 with status 0: it has no
// beam properties, which is told once.
[[nodiscard]] int PCRSRC(const GELMNT1& ELEMENT, const GELREF1& REFERENCES, KnownSections& KNOWN,
                         int& PLACE);

}  // namespace quandel
