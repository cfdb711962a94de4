/*
 * Writes the wave-load coefficients that depend on wave direction: first numbered CGWD sets, then
 * SPEX cards that give each set to runs of members. WRITCGWD gathers the members by set in one
 * pass over the table, comparing lists by address first and by rounded values after that. A set's
 * number is its place in this grouping plus one, so both groups of cards have to come from the
 * same grouping.
 */
#include "converters/deck/writer/direction_sets.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <map>
#include <unordered_map>
#include <vector>

#include "converters/deck/run_state.h"
#include "converters/deck/writer/seastate_cards.h"
#include "converters/deck/writer/wave_load_runs.h"
#include "platform/number_editing.h"

namespace quandel::deck {

namespace {

using Entries = DirectionalTable::Entries;

// Equal for members that share a set: their values, and the sum of these, in thousandths.
std::vector<std::int64_t> thousandths(const Entries& entries) {
  // 0.7001 and 0.7004 both become 700, while 0.7006 becomes 701. The total is rounded from the
  // unrounded sum of an entry, so lists that agree in each rounded value can still differ in it.
  std::vector<std::int64_t> key;
  std::int64_t total = 0;
  const auto round = [](float value) { return std::llround(1000 * value); };
  for (const DirectionalCoefficients& entry : entries) {
    float sum = entry.loadCase;
    key.push_back(entry.loadCase);
    for (const float value : inCardOrder(entry.hydro.coefficients)) {
      key.push_back(round(value));
      sum += value;
    }
    key.push_back(round(entry.waveDirection));
    total += round(sum + entry.waveDirection);
  }
  key.push_back(total);
  return key;
}

void putSetCards(int set, const Entries& entries) {
  constexpr float widest = 10;  // with three decimals in five columns
  std::string start = "CGWD " + numberColumns(set, 5, 0);
  for (const DirectionalCoefficients& entry : entries) {
    const std::array<float, 6> values = inCardOrder(entry.hydro.coefficients);
    // One value of 10 or more puts the whole card at two decimals: 12.5 fits five columns as 12.50
    // but not as 12.500.
    const bool isWide = std::ranges::max(values) >= widest;
    const float direction = entry.waveDirection;
    put(Output::waveLoad,
        start + coefficientColumns(values, isWide ? 2 : 3) +
            numberColumns(direction, 10, direction == std::trunc(direction) ? 0 : 2) +
            numberColumns(entry.loadCase, 5, 0));
    // Further entries of the set have blanks in place of the card name and the set number.
    start = std::string(10, ' ');
  }
}

void putMemberCards(int set, const std::vector<int>& members) {
  const auto putRun = [set](const ElementRun<int>& run) {
    std::string card =
        elementCard("SPEX", elementColumns(run.first, run.last)) + exponentColumns(-1, 10, 3);
    for (int i = 0; i < 4; ++i) card += numberColumns(-1, 5, 2);
    put(Output::waveLoad, card + numberColumns(set, 5, 0));
  };
  ElementRuns<int> runs;
  for (const int member : members) {
    if (const auto ended = runs.add(member, set)) putRun(*ended);
  }
  // A run is put out when the next member doesn't continue it, so the last one is still open after
  // the loop.
  if (const auto open = runs.end()) putRun(*open);
}

}  // namespace

void WRITCGWD(const DeckModel& MODEL) {
  const DirectionalTable& table = MODEL.MEMDIRCOEF;
  std::vector<std::vector<int>> sets;  // their members
  std::map<std::vector<std::int64_t>, std::size_t> known;
  std::unordered_map<const Entries*, std::size_t> shared;  // sets of lists that members share
  for (int i = 1; i <= table.rows(); ++i) {
    const Entries& entries = table.of(i);
    if (entries.empty()) continue;
    // The 0 is only a placeholder: isOther is true when the list is met for the first time, and
    // its set is then filled in below. Members with the same list skip the rounding.
    const auto [set, isOther] = shared.try_emplace(&entries, 0);
    if (isOther) {
      const auto [place, isNew] = known.try_emplace(thousandths(entries), sets.size());
      if (isNew) sets.emplace_back();
      set->second = place->second;
    }
    sets[set->second].push_back(i);
  }
  for (std::size_t set = 0; set < sets.size(); ++set) {
    // The first member's values stand for the whole set, also where others differ by less than the
    // rounding shows.
    putSetCards(set + 1, table.of(sets[set].front()));
  }
  for (std::size_t set = 0; set < sets.size(); ++set) {
    putMemberCards(set + 1, sets[set]);
  }
  put(Output::waveLoad, "C        ");
}

}  // namespace quandel::deck
