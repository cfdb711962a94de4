// beam_reference.h: material, section, releases and offsets of a beam element.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// What a beam element refers to, for both kinds of run.
struct BeamReference {
  int material = 0, section = 0;
  std::array<int, 2> fixity{};  // numbers of its ends; both 0: no releases
  bool hasOffsets = false;      // the eccentricities 2i - 1 and 2i
};
void putBeamReference(int member, const BeamReference& reference);  // GELREF1

// The number of the material in MATTABLE, added when it is new; -1 after message 92.
[[nodiscard]] int takeMaterial(DeckModel& model, const Material& material, int& number);

[[nodiscard]] int WRITBEAMREF(DeckModel& MODEL, int MEMBER);  // GELREF1; 0 or -1
[[nodiscard]] int WRITWBREF(DeckModel& MODEL, int MEMBER);    // that of a wishbone; 0 or -1

// Whether a member is one of several segments, and whether it takes tension or compression alone.
// Trusses in a row would leave the joints between them loose: segments are beams.
bool isSegmented(const Member& member);
bool isGapTruss(const Member& member);

}  // namespace quandel::deck
