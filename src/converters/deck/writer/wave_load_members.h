// wave_load_members.h: head and member cards of the wave-load input.
#pragma once
#include <array>
#include <vector>

#include "converters/deck/model_tables.h"
#include "converters/deck/writer/wave_load_runs.h"

namespace quandel::deck {

void putWaveLoadHead(const DeckModel& model);         // of a SACS run
void putStrucadWaveLoadHead(const DeckModel& model);  // of a StruCAD*3D run
void putGrowthProfileCard(const DeckModel& model);    // the MGRW card behind HYDCOEFMEM

// The SPEX, CDIX, BUOA and MEMGRW cards of a SACS run: every member that is no wishbone is added in
// order, then the rest is written.
class WaveLoadMembers {
 public:
  // INNERTUBE: the member appended for its inner tube, 0 when it is not grouted.
  void add(DeckModel& model, int member, int innerTube);
  void end(const DeckModel& model);
  [[nodiscard]] int putInnerTubes(DeckModel& model);     // 0 or -1
  void putBuoyancyTables(const DeckModel& model) const;  // members whose areas may be refused

 private:
  void checkAreas(Member& member, int number);

  ElementRuns<float> diameters_;  // in thousandths
  ElementRuns<std::array<float, 6>> coefficients_;
  ElementRuns<std::array<float, 2>> areas_;
  ElementRuns<bool> growth_;
  std::vector<int> groutedMember_;  // of each inner tube; -1: it has areas of its own
  std::vector<int> refusable_, changed_;
};

// The SPEX and CDIX cards of a StruCAD*3D run.
class StrucadWaveLoadMembers {
 public:
  void add(const DeckModel& model, int member);
  void end(const DeckModel& model);  // also the card of the inner tubes

 private:
  ElementRuns<float> diameters_;
  ElementRuns<std::array<float, 6>> coefficients_;
};

}  // namespace quandel::deck
