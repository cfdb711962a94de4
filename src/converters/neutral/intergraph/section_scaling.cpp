/*
 * Converts the values of a section record to other units in place, multiplying each by the power
 * of the factor that fits its dimension. GBEAMG has a fixed table of powers; for the other shapes
 * they come from the card description, where lengths take the factor and other fields stay.
 */
#include "converters/neutral/intergraph/section_scaling.h"

#include <algorithm>
#include <array>
#include <vector>

#include "foundation/elements/element_types.h"
#include "foundation/messages/message_library.h"

namespace quandel {
namespace {

using Powers = std::span<const int>;  // of the factor, by value

// Behind the section number: one without use, then the properties in the order of GBEAMG.
constexpr std::array generalPowers{0, 2, 4, 4, 4, 4, 3, 3, 3, 2, 2, 1, 1, 3, 3};

constexpr std::string_view shapes[] = {"GIORH", "GCHAN", "GLSEC", "GPIPE", "GBARM", "GBOX"};

std::vector<int> powersOfShape(std::string_view recordName) {
  constexpr int mostFields = 17, length = 1;
  constexpr std::size_t pipeThickness = 2;  // from 0
  std::vector<int> kinds, defaults;
  int fields = 0;
  if (SCTPCL(recordName, mostFields, kinds, defaults, fields) != 0) {
    say(asFault, {"Error return from SCTPCL", "Cardtype: $$$$$$$$ "}, recordName);
    MSGSYSERR("PASCAL");
  }
  std::vector<int> powers;
  for (const int kind : kinds) powers.push_back(kind == length ? 1 : 0);
  // Set by hand, whatever kind SCTPCL gives for this field, so that the thickness is scaled with
  // the diameters.
  if (recordName == "GPIPE") powers.at(pipeThickness) = 1;
  return powers;
}

void scale(float factor, Powers powers, std::span<float> values) {
  // Powers 0 to 4: for 1000, entry 2 is a million. A higher power would need a longer array.
  std::array<float, 5> factors{1};
  for (std::size_t i = 1; i < factors.size(); ++i) factors[i] = factors[i - 1] * factor;
  // Values beyond the table stay unscaled: 15 powers meet 17 properties.
  const std::size_t count = std::min(powers.size(), values.size());
  for (std::size_t i = 0; i < count; ++i) values[i] *= factors[powers[i]];
}

}  // namespace

void PASCAL(std::string_view RECORDNAME, float FACTOR, std::span<float> VALUES) {
  if (RECORDNAME == "GBEAMG") return scale(FACTOR, generalPowers, VALUES);
  if (std::ranges::find(shapes, RECORDNAME) == std::end(shapes)) {
    say(asFault, "Unknown cardtype: $$$$$$$$ ", RECORDNAME);
    MSGSYSERR("PASCAL");
  }
  scale(FACTOR, powersOfShape(RECORDNAME), VALUES);
}

}  // namespace quandel
