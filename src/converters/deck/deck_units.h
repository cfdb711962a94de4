// deck_units.h: the unit systems of decks: what the numbers of their cards count in, and what
// stands for those that are blank. Another system is one more row in deck_units.cpp; decks that ask
// for one without a row are refused.
#pragma once
#include <string_view>

namespace quandel::deck {

struct Message;

// Factors to mm, N, s and t/mm3.
struct DeckUnits {
  std::string_view word;   // that asks for them
  const Message* message;  // that tells the user
  bool isMetric;
  float length;        // cm or in: second coordinates, offsets
  float coarse;        // m or ft: coordinates, water, waves, places on members
  float size;          // dimensions of sections, thicknesses
  float momentLength;  // that in the moments of joints
  float force;
  float stress, modulus;  // yield stresses, and Young's and shear moduli
  std::string_view stressName;
  float density;
  float velocity;  // of currents and winds
  // What stands for blank fields. Sea density 0: nothing does.
  float seaDensity;
  struct Steel {
    float youngsModulus, shearModulus, yieldStress, density;
  } steel;

  float moment() const { return force * momentLength; }
};

inline constexpr float feetPerSecond = 304.8F, knots = 514.44446F;  // mm/s

// By the word on the LDOPT and OPTIONS cards, or the letter on the UNIT card; null: unknown.
const DeckUnits* findSacsUnits(std::string_view word);
const DeckUnits* findStrucadUnits(std::string_view letter);

}  // namespace quandel::deck
