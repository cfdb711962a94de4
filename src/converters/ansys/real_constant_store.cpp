#include "converters/ansys/real_constant_store.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

#include "foundation/text/text_fields.h"

namespace quandel {

GrowableStore<RealConstantSet> RCDATA("RCDATA");
RealConstantHead RCHEAD;

namespace {

constexpr std::size_t nameLength = 10;

std::string shortened(std::string_view text) {
  return std::string(trimmed(text.substr(0, nameLength)));
}

void warnOfMany(const RealConstantSet& set) {
  if (static_cast<int>(set.values.size()) <= usualRealConstants) return;
  say(asHarmless, "More than $$$$$$$$$ real constant values defined", usualRealConstants);
}

// Sets that agree within the tolerance have nearly the same weighted sum of their numbers: they are
// sought among those whose sum is near enough. The weights keep apart what differs only in its
// order.
struct WeightedSum {
  double sum = 0;
  double reach = 0;  // how far that of an agreeing set can be away
};
WeightedSum weightedSum(std::span<const float> values, const Vector3& offsets) {
  WeightedSum result;
  double weight = 1, size = 0;
  const auto add = [&](float value) {
    weight = weight * 1.37 < 4 ? weight * 1.37 : weight * 1.37 / 4 + 0.5;
    result.sum += weight * value;
    result.reach += weight * 1.1 * ANSCOM.tolerance;
    size += weight * std::abs(value);
  };
  for (const float value : values) add(value);
  for (const float value : offsets) add(value);
  result.reach += size * 1.0e-13;  // rounding
  return result;
}

// In a model in metres all moments of inertia can be smaller than the tolerance: of the first
// `properties` values, those below 1 agree within that part of their size. The others may be traces
// that a calculation left in place of 0.
bool agree(std::span<const float> a, std::span<const float> b, std::size_t properties) {
  for (std::size_t i = 0; i < a.size(); ++i) {
    const float size = std::max(std::abs(a[i]), std::abs(b[i]));
    const float unit = i < properties ? std::min(size, 1.0F) : 1.0F;
    if (!(std::abs(a[i] - b[i]) <= ANSCOM.tolerance * unit)) return false;
  }
  return true;
}

RealConstantHead::Group groupOf(int kind, int code, std::size_t values) {
  return {kind, code, static_cast<int>(values)};
}

void indexNewSets() {
  for (; RCHEAD.indexed < RCDATA.count(); ++RCHEAD.indexed) {
    const int position = RCHEAD.indexed + 1;
    const RealConstantSet& set = RCDATA[position];
    RCHEAD.bySum[groupOf(set.kind, set.code, set.values.size())].emplace(
        weightedSum(set.values, set.offsets).sum, position);
  }
}

}  // namespace

int ALRCBD(long long CAPACITY) {
  RCHEAD = {};
  return RCDATA.allocate("ALRCBD", CAPACITY);
}

void DARCBD() {
  RCHEAD = {};
  RCDATA.release();
}

int PRCREC(RealConstantSet SET) {
  SET.name = shortened(SET.name);
  SET.offsetText = shortened(SET.offsetText);
  SET.records = {};
  const int number = SET.number;
  const int values = SET.values.size();
  const bool isSection = SET.isSection();
  warnOfMany(SET);
  const int status = RCDATA.append("PRCREC", "Real Constant array limit error!!", std::move(SET));
  if (status != 0) return status;

  if (isSection) {
    RCHEAD.highestSection = std::max(RCHEAD.highestSection, number);
    ++RCHEAD.sections;
  } else {
    RCHEAD.highestNumber = std::max(RCHEAD.highestNumber, number);
  }
  constexpr int valuesOnFirstLine = 6;
  if (!isSection || ANSCOM.options.olderRelease) {
    RCHEAD.mostValues = std::max({RCHEAD.mostValues, values, valuesOnFirstLine});
  }
  return 0;
}

int URCREC(RealConstantSet SET) {
  RealConstantSet* const stored = GRCREC(SET.number, SET.kind);
  if (stored == nullptr) return PRCREC(std::move(SET));
  if (!SET.values.empty()) {
    warnOfMany(SET);
    stored->values = std::move(SET.values);
  }
  if (!isBlank(SET.offsetText)) {
    stored->offsetText = shortened(SET.offsetText);
    stored->offsets = SET.offsets;
  }
  if (!isBlank(SET.name)) stored->name = shortened(SET.name);
  if (SET.code > 0) stored->code = SET.code;
  RCHEAD.bySum.clear();
  RCHEAD.indexed = 0;
  return 0;
}

RealConstantSet* GRCREC(int NUMBER, int KIND) { return RCDATA.find(pairKey(NUMBER, KIND)); }

int FRCREC(std::span<const float> VALUES, int KIND, int CODE, const Vector3& OFFSETS,
           bool HASOFFSETS) {
  indexNewSets();
  const auto group = RCHEAD.bySum.find(groupOf(KIND, CODE, VALUES.size()));
  if (group == RCHEAD.bySum.end()) return 0;
  const WeightedSum wanted = weightedSum(VALUES, OFFSETS);
  const auto end = group->second.upper_bound(wanted.sum + wanted.reach);
  constexpr std::size_t beforeEccentricities = 12;  // of BEAM44
  int first = 0;
  for (auto at = group->second.lower_bound(wanted.sum - wanted.reach); at != end; ++at) {
    const int position = at->second;
    const RealConstantSet& set = RCDATA[position];
    if ((first == 0 || position < first) && set.offsetText.empty() != HASOFFSETS &&
        agree(set.values, VALUES, beforeEccentricities) && agree(set.offsets, OFFSETS, 0)) {
      first = position;
    }
  }
  return first;
}

int GMXRCN() { return RCHEAD.highestNumber; }
int GMXSCN() { return RCHEAD.highestSection; }
int GCURSC() { return RCHEAD.currentSection; }
void SCURSC(int NUMBER) { RCHEAD.currentSection = NUMBER; }

}  // namespace quandel
