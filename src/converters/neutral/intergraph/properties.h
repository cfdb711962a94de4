// properties.h: element properties (packet 4) of INTERGRAPH files.
#pragma once

namespace quandel {

class ReadState;
class WriteState;
struct SectionLibrary;

// N5 of the properties of line elements.
enum LineProperty {
  generalSection = 0,
  librarySection = 1,
  shapeDefinition = 2,
  rod = 3,
  axialSpring = 4,
  axialDamper = 5,
};

// Ends with the last call of PAPIST.
[[nodiscard]] int PAPI04(WriteState& WRITE, SectionLibrary& LIBRARY);
// Stores the property and completes the elements that refer to it (READ.elementsBySection).
[[nodiscard]] int PAGI04(ReadState& READ, SectionLibrary& LIBRARY);

}  // namespace quandel
