/*
 * Writes plate thicknesses and materials in the units of the model. WRITMATER keeps the row in
 * MATTABLE as the number, also for the rows that stand for wishbones and become spring matrices,
 * so that references by row stay right.
 */
#include "converters/deck/writer/thickness_material_writer.h"

#include <cmath>

#include "converters/deck/run_state.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"

namespace quandel::deck {

namespace {

// Both ends of a wishbone are tied in every direction that neither of them releases.
void putWishboneSpring(int number, const Material& material) {
  constexpr int freedoms = 6, size = 2 * freedoms;
  constexpr double stiff = 1.0E12;
  fem::MSHGLSP spring{.number = number};
  // Place in the packed upper triangle, for row <= column only: row 1 starts at 12, and (6, 6)
  // lies at 72 - 15 + 0 = 57.
  const auto at = [&spring](int row, int column) -> double& {
    return spring.matrix[size * row - row * (row - 1) / 2 + column - row];
  };
  // For a wishbone these two fields hold release codes, one decimal digit for each direction. A
  // code of 100 releases k = 3 alone; leading zeros that a number loses still read as tied.
  long ends[] = {std::lround(material.yieldStress), std::lround(material.density)};
  for (int k = freedoms - 1; k >= 0; --k) {  // the last digit is the last degree of freedom
    const bool isTied = ends[0] % 10 == 0 && ends[1] % 10 == 0;
    for (long& code : ends) code /= 10;
    if (!isTied) continue;
    // Equal terms with an opposite coupling resist only the difference between the ends, so moving
    // both alike causes no force.
    at(k, k) = at(k + freedoms, k + freedoms) = stiff;
    at(k, k + freedoms) = -stiff;
  }
  putRecord(spring, LastCard::open);
}

}  // namespace

void WRITPLTHK(const DeckModel& MODEL) {
  // Thicknesses begin behind two numbers for each section, as inner tubes use the second set: with
  // 2 sections the first plate group has 5.
  const int sections = 2 * MODEL.SECTIONLIST.size();
  for (int i = 1; i <= MODEL.PGRUPLIST.size(); ++i) {
    putRecord(fem::GELTH{.number = sections + i,
                         .thickness = MODEL.PGRUPLIST(i).thickness * MODEL.LENFAC});
  }
}

void WRITMATER(const DeckModel& MODEL) {
  const double stress = MODEL.FORCEFAC / (MODEL.LENFAC * MODEL.LENFAC);
  const double expansion = 1.2E-5 * MODEL.TEMPFAC;
  for (int i = 1; i <= MODEL.MATTABLE.size(); ++i) {
    const Material& material = MODEL.MATTABLE(i);
    // Must come before the conversion of units, which would spoil the release codes.
    if (std::lround(material.youngsModulus) == std::lround(wishboneSpring)) {
      putWishboneSpring(i, material);
      continue;
    }
    const double modulus = material.youngsModulus * stress, yield = material.yieldStress * stress;
    const double density = material.density * MODEL.DENSFAC;
    // 0.3, not 0.300000012
    const double poissonsRatio = std::round(material.poissonsRatio * 1.0E6) / 1.0E6;
    putRecord(fem::MISOSEL{.number = i,
                           .youngsModulus = modulus,
                           .poissonsRatio = poissonsRatio,
                           .density = density,
                           .thermalExpansion = expansion,
                           .yieldStress = yield});
    put(Output::material, "('MISOIEP ',I5,2X,1P,E10.3,2X,0P,F6.2,1P,3(2X,E10.3))",
        {i, modulus, poissonsRatio, yield, density, expansion});
  }
}

}  // namespace quandel::deck
