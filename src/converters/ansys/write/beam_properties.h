// beam_properties.h: real-constant sets and beam sections of beams and trusses.
#pragma once
#include <cstdint>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "converters/ansys/cross_sections.h"
#include "converters/ansys/write/element_properties.h"
#include "kiftool/record_reader.h"

namespace quandel {

// The beam properties and cross sections of the superelement, by geometry number. They are read
// when the first beam is met.
struct KnownSections {
  struct CrossSection {
    SectionData data;
    std::string name;
    bool isReady = false;  // its name is there, and ANSYS takes its dimensions
  };
  bool areRead = false;
  std::unordered_map<int, CrossSection> crossSections;
  std::unordered_map<int, GBEAMG> beamProperties;  // of cross sections as well
  std::unordered_set<int> toldProduct;             // geometry numbers
  // The sets of beams without eccentricities, by geometry number and element type.
  std::unordered_map<std::int64_t, AnsysElementSet> sets;
  RecordReader reader;
};

// The set or section of a beam or truss. None with status 0: its section has no record, or the
// element too few nodes.
[[nodiscard]] int PCRSRC(const GELMNT1& ELEMENT, const GELREF1& REFERENCES, KnownSections& KNOWN,
                         AnsysElementSet& SET);

}  // namespace quandel
