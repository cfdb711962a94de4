#include "operations/create/dynamic_case_order.h"

#include <algorithm>
#include <array>
#include <optional>
#include <tuple>

#include "kiftool/damaged_data.h"
#include "kiftool/whole_record.h"
#include "operations/create/result_case_attributes.h"

namespace quandel {
namespace {

struct Wave {
  std::optional<CaseAttribute> direction, frequency;
  bool isComplete() const { return direction && frequency; }
};

// The first of several counts.
void take(std::optional<CaseAttribute>& place, const CaseAttribute& attribute) {
  if (!place) place = attribute;
}

Wave waveOf(const RDRESREF& resultCase) {
  enum Code { responseFrequency = 1, waveDirection = 5, excitationFrequency = 7 };
  Wave wave;
  for (const CaseAttribute& attribute : resultCase.attributes) {
    if (attribute.code == waveDirection) take(wave.direction, attribute);
    if (attribute.code == responseFrequency || attribute.code == excitationFrequency)
      take(wave.frequency, attribute);
  }
  return wave;
}

Wave waveOfLoadCase(const WDRESREF& loadCase) {
  enum Code { waveDirection = 1, waveFrequency = 2 };
  Wave wave;
  for (const CaseAttribute& attribute : loadCase.attributes) {
    if (attribute.code == waveDirection) take(wave.direction, attribute);
    if (attribute.code == waveFrequency) take(wave.frequency, attribute);
  }
  return wave;
}

struct Sortable {
  int directionKey, frequencyKey;
  DynamicCase dynamicCase;
};

// Tenths of a degree from -180 degrees on.
int directionKey(float radians) {
  constexpr int halfTurn = 1800, turn = 3600;
  const int tenths = nearestInteger(360.0 * radians / 6.2831855 * 10.0);
  return tenths >= -halfTurn ? tenths + halfTurn : (tenths % turn + turn + halfTurn) % turn;
}
int frequencyKey(float frequency) { return nearestInteger(std::abs(frequency) * 100000.0); }

}  // namespace

int RSTORF(std::vector<DynamicCase>& CASES) {
  constexpr std::array dynamicAnalyses = {2, 6};
  CASES.clear();
  std::vector<Sortable> found;
  Record loadCase;
  bool isRead = true;
  const int status = forEachResultCase([&](const Record& record) {
    const RDRESREF resultCase = recordAs<RDRESREF>(record);
    if (resultCase.isCombined() ||
        std::ranges::find(dynamicAnalyses, resultCase.analysisType()) == dynamicAnalyses.end())
      return;
    const int fetched = fetchWhole("WDRESREF", {resultCase.reference}, loadCase);
    isRead = isRead && isUsable(fetched, "WDRESREF", resultCase.reference);
    const bool hasLoadCase = fetched == 0;
    const Wave own = waveOf(resultCase),
               loads = hasLoadCase ? waveOfLoadCase(recordAs<WDRESREF>(loadCase)) : Wave{};
    for (const Wave& wave : {own, loads}) {
      if (!wave.isComplete()) continue;
      found.push_back({directionKey(wave.direction->value),
                       frequencyKey(wave.frequency->value),
                       {resultCase, loads.direction.value_or(*wave.direction),
                        loads.frequency.value_or(*wave.frequency)}});
    }
  });
  if (status != 0 || !isRead) return -1;
  std::ranges::stable_sort(found, {}, [](const Sortable& one) {
    return std::tuple(one.directionKey, one.frequencyKey);
  });
  for (const Sortable& one : found) CASES.push_back(one.dynamicCase);
  return 0;
}

}  // namespace quandel
