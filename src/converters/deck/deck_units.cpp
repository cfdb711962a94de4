/*
 * Turns the word or letter by which a deck names its units into a row of factors, with the values
 * that stand for blank steel and sea data. Both lookups go through one search over tables built at
 * compile time. The rows are products of a few basic factors, so a number from a card times its
 * factor comes out in mm, N, s or t/mm3.
 */
#include "converters/deck/deck_units.h"

#include <algorithm>
#include <span>

#include "converters/deck/message_texts.h"

namespace quandel::deck {

namespace {

// To mm, N, N/mm2 and t/mm3.
constexpr float fromCm = 10, fromM = 1000, fromInch = 25.4F, fromFoot = 12 * fromInch;
constexpr float fromKg = 9.80665F, fromRoundKg = 10, fromKN = 1000, fromKip = 4448.22F;
// One cm2 is 100 mm2, so 1 kN/cm2 becomes 1000 / 100 = 10 N/mm2.
constexpr float perCm2(float force) { return force / (fromCm * fromCm); }
// About 4448.22 / 645.16 = 6.895 N/mm2.
constexpr float fromKsi = fromKip / (fromInch * fromInch);
constexpr float fromMillionPsi = 1000 * fromKsi;
// 1.0E6 * 10 / 100 = 100000 N/mm2, which makes the 2.1 of the "M" row 210000 N/mm2.
constexpr float fromMillionKg = 1.0E6F * perCm2(fromRoundKg);  // for each cm2
// The last of these turns a weight into a mass: 77 kN/m3 of steel gives about 7.85E-9 t/mm3.
constexpr float fromPcf = 1.60185E-11F, fromTPerM3 = 1.0E-9F, fromKgPerM3 = 1.0E-12F,
                fromKNPerM3 = 1.019368E-10F;

// The SACS systems share stiffness and yield stress, about 199950, 77220 and 248 N/mm2; density
// alone comes from the row.
constexpr DeckUnits::Steel steelOfSacs(float density) {
  return {29000 * fromKsi, 11200 * fromKsi, 36 * fromKsi, density};
}

// clang-format off
constexpr DeckUnits sacsSystems[] = {
  // word  message                     metric  length    coarse    size      moments   force    stress          modulus                name      density     velocity  sea              steel
    {"EN", &messages::englishSacsDeck, false,  fromInch, fromFoot, fromInch, fromInch, fromKip, fromKsi,        fromMillionPsi,        "ksi",    fromPcf,    knots,    64.2F * fromPcf, steelOfSacs(490 * fromPcf)},
    {"MN", &messages::metricSacsDeck,  true,   fromCm,   fromM,    fromCm,   fromM,    fromKN,  perCm2(fromKN), 1000 * perCm2(fromKN), "kN/cm2", fromTPerM3, fromM,    0,               steelOfSacs(7.84905F * fromTPerM3)},
    {"ME", &messages::metricSacsDeck,  true,   fromCm,   fromM,    fromCm,   fromCm,   fromKg,  perCm2(fromKg), 1000 * perCm2(fromKg), "kg/cm2", fromTPerM3, fromM,    0,               steelOfSacs(7.84905F * fromTPerM3)},
};
constexpr DeckUnits strucadSystems[] = {
  // word  message                       metric  length    coarse    size      moments   force        stress               modulus         name      density      velocity  sea                   steel
    {"U",  &messages::usStrucadDeck,     false,  fromInch, fromFoot, fromInch, fromInch, fromKip,     fromKsi,             fromMillionPsi, "ksi",    fromPcf,     fromFoot, 64.2F * fromPcf,      {29 * fromMillionPsi, 11.6F * fromMillionPsi, 36 * fromKsi, 490 * fromPcf}},
    {"M",  &messages::metricStrucadDeck, true,   fromCm,   fromM,    fromCm,   fromCm,   fromRoundKg, perCm2(fromRoundKg), fromMillionKg,  "kg/cm2", fromKgPerM3, knots,    1028 * fromKgPerM3,   {2.1F * fromMillionKg, 0.8F * fromMillionKg, 2300 * perCm2(fromRoundKg), 7854 * fromKgPerM3}},
    {"S",  &messages::siStrucadDeck,     true,   fromCm,   fromM,    1,        1,        fromKN,      1,                   1000,           "N/mm2",  fromKNPerM3, knots,    10.08F * fromKNPerM3, {210 * 1000, 80 * 1000, 230, 77 * fromKNPerM3}},
};
// clang-format on

// The last field: no row lacks one.
constexpr bool isWhole(const DeckUnits& units) { return units.steel.density > 0; }
// A row that ends early would still compile, its missing fields 0; the check on density then stops
// the build.
static_assert(std::ranges::all_of(sacsSystems, isWhole));
static_assert(std::ranges::all_of(strucadSystems, isWhole));

// The word must match exactly, in case and blanks too. The pointer leads into a static table and
// stays valid throughout the run.
const DeckUnits* findUnits(std::span<const DeckUnits> systems, std::string_view word) {
  const auto place = std::ranges::find(systems, word, &DeckUnits::word);
  return place == systems.end() ? nullptr : &*place;
}

}  // namespace

const DeckUnits* findSacsUnits(std::string_view word) { return findUnits(sacsSystems, word); }
const DeckUnits* findStrucadUnits(std::string_view letter) {
  return findUnits(strucadSystems, letter);
}

}  // namespace quandel::deck
