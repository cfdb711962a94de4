// load_cases.h: which load cases the load sets of a neutral file become, as the user chose, and
// what was read for each.
#pragma once
#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace quandel {

class ReadState;

enum LoadInterpretation : int {
  omittedLoads = 0,  // also a slot that is not in use
  normalLoads,
  vectorLoads,
  componentLoads,
  hydroLoads,
  gravityLoads,
  temperatureLoads,
};
// LOADINTERP: their names, by code.
inline constexpr std::array<std::string_view, 7> LOADINTERP = {
    "OMITTED", "NORMAL", "VECTOR", "COMPONENT", "HYDRO", "GRAVITY", "TEMPERATURE"};

// The columns of the table at the end of a READ.
enum LoadCount : int {
  beamLoads,
  lineLoads,
  surfaceLoads,
  nodeForces,
  nodeDisplacements,
  elementTemperatures
};

enum LoadCoordinates : int { geometryCoordinates = -2, globalCoordinates = -1, noCoordinates = 0 };

struct LoadCaseSlot {
  int loadCase = 0;                   // in the working file: 1, 2, 3 ... in the order chosen
  int interpretation = omittedLoads;  // LoadInterpretation
  int coordinates = noCoordinates;    // LoadCoordinates, or above 0 the number of a frame
  int surface = 0;                    // of thick shells: 1 inside, 2 middle, 3 outside; 0 not asked
  std::array<float, 3> components{};  // scales, or the acceleration of gravity
  int next = 0;                       // the load set's next slot, 0 none
  std::array<int, 6> counts{};        // by LoadCount
};

// Slot n is the first one of load set n; further ones of the same set follow behind the highest
// load set. A packet's slots:
//   for (int slot = HEADER.IV; slot != 0; slot = LCSLOTS[slot].next) ...
// once checkLoadSet has accepted IV.
struct LoadCaseSlots : std::map<int, LoadCaseSlot> {
  static constexpr int usualLoadSets = 1000;
  int highestLoadSet = usualLoadSets;  // more when the file has higher ones
};
extern LoadCaseSlots LCSLOTS;

// 0 for a load set from 1 to the highest one; others are reported under `status`, which is
// answered.
[[nodiscard]] int checkLoadSet(const ReadState& state, std::string_view datatype,
                               int status = 4 /* fatalInconsistency */);
// Counts a load; a number that is no slot is passed over.
void countLoad(int slot, LoadCount count);

// Load records are stored like any other, with READ.store: their tables grow by themselves.

// --- the dialogue and the table of the READ driver ----------------------------------------------

// The load sets of a neutral file, with the number of their packets. The unit stands at its
// beginning, before and after. A pipe can be read but once: it has no answer.
using LoadSets = std::map<int, int>;
[[nodiscard]] std::optional<LoadSets> loadSetsInFile(int unit);
std::string listOf(const LoadSets& sets);  // "1 to 12, 20"

struct LoadSelection {
  int first = 0, last = 0, increment = 1;  // load sets
  LoadCaseSlot meaning;                    // for each of them
  bool areAll = false;                     // in place of the numbers
};
struct SlotUse {
  int nextLoadCase = 1;
  int lastExtraSlot = LCSLOTS.highestLoadSet;
  int highestChosen = 0;  // load set
};
void clearLoadCases(const std::optional<LoadSets>& there = {});
// Names the sets that were chosen and are not there, and loads of sets that were not.
void tellOtherLoadSets(const LoadSets& there);
// Fills the slots of a selection. False after a report: the READ ends.
[[nodiscard]] bool selectLoadSets(const LoadSelection& selection, SlotUse& use);
// All, the first of which becomes the next load case. Numbers keep their distance from each other.
[[nodiscard]] bool selectAllLoadSets(const LoadCaseSlot& meaning,
                                     const std::optional<LoadSets>& there, SlotUse& use);
// Names the load sets whose node forces and displacements stand in several load cases.
void tellRepeatedLoads();
void printLoadCaseTable(int printUnit);

}  // namespace quandel
