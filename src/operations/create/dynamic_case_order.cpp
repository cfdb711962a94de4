/*
 * Finds the result cases of waves and sorts them by rounded direction and frequency. LoadWaves
 * first reads which load cases stand behind each result case and what waves they have. RSTORF then
 * goes through the result cases, fills the gaps in a case's own wave from its first load wave,
 * notes contradictions and sorts what it found. WaveValues works on that result and gives nearly
 * equal values the same small number.
 */
#include "operations/create/dynamic_case_order.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <tuple>
#include <unordered_map>
#include <unordered_set>

#include "foundation/messages/message_library.h"
#include "kiftool/damaged_data.h"
#include "kiftool/record_reader.h"
#include "operations/create/result_case_attributes.h"

namespace quandel {
namespace {

struct Wave {
  std::optional<CaseAttribute> direction, frequency;
  bool isComplete() const { return direction && frequency; }
};

// The first of several counts.
void take(std::optional<CaseAttribute>& place, const CaseAttribute& attribute) {
  // A filled place stays as it is, so RSTORF can fill gaps from a load case without losing what
  // the case itself tells.
  if (!place) place = attribute;
}

Wave waveOf(const RDRESREF& resultCase) {
  using namespace caseAttribute;
  Wave wave;
  for (const CaseAttribute& attribute : resultCase.attributes) {
    if (attribute.code == waveDirection) take(wave.direction, attribute);
    if (attribute.code == responseFrequency || attribute.code == excitationFrequency)
      take(wave.frequency, attribute);
  }
  return wave;
}

bool isTimeStep(const RDRESREF& resultCase) {
  return std::ranges::find(resultCase.attributes, caseAttribute::timeInstant,
                           &CaseAttribute::code) != resultCase.attributes.end();
}

Wave waveOfLoadCase(const WDRESREF& loadCase) {
  Wave wave;
  for (const CaseAttribute& attribute : loadCase.attributes) {
    if (attribute.code == waveAttribute::direction) take(wave.direction, attribute);
    if (attribute.code == waveAttribute::frequency) take(wave.frequency, attribute);
  }
  return wave;
}

// Whether what both tell is the same.
bool agree(const Wave& one, const Wave& other) {
  constexpr double turn = 6.2831855, sameDirection = 0.002, sameFrequency = 0.001;
  if (one.direction && other.direction) {
    // The remainder takes out whole turns: 3.141 and -3.142 differ by 6.283, which leaves about
    // -0.0002, so they are the same direction.
    const double angle = std::remainder(one.direction->value - other.direction->value, turn);
    if (std::abs(angle) > sameDirection) return false;
  }
  if (!one.frequency || !other.frequency) return true;
  const double first = std::abs(one.frequency->value), second = std::abs(other.frequency->value);
  // The sign is ignored and the tolerance is relative: 0.2 and 0.2001 agree, 0.2 and 0.201 do not.
  // Two zeros agree as well, because the comparison includes equality.
  return std::abs(first - second) <= sameFrequency * std::max(first, second);
}

// The waves of the load cases behind result cases.
class LoadWaves {
 public:
  // False after a report.
  bool read() {
    const auto keep = [&](const RBLODCMB& behind) {
      std::vector<int>& loads = loadCases_[behind.reference];
      for (const BasicCase& load : behind.loads) {
        // A load with factor zero adds nothing to the case. It is not put into named_ either, so
        // its number can still stand for the result case of the same number.
        if (load.factor == 0) continue;
        loads.push_back(load.reference);
        named_.insert(load.reference);
      }
    };
    const auto add = [&](const WDRESREF& wave) {
      // emplace keeps the first record of a reference and ignores later ones.
      waves_.emplace(wave.reference, waveOfLoadCase(wave));
    };
    return isUsable(forEachRecord<RBLODCMB>(keep), "RBLODCMB") &&
           isUsable(forEachRecord<WDRESREF>(add), "WDRESREF");
  }
  // Nothing when it does not tell direction and frequency.
  const Wave* numbered(int number) const {
    const auto wave = waves_.find(number);
    // Callers dereference direction and frequency unchecked, which holds because an incomplete
    // wave is never handed out.
    return wave != waves_.end() && wave->second.isComplete() ? &wave->second : nullptr;
  }
  // All that belong to a result case. When its load cases are not known, or are no waves, it is the
  // wave of the same number, but for one that another case has.
  std::vector<Wave> of(int resultCase) const {
    std::vector<Wave> found;
    const auto add = [&](int loadCase) {
      if (const Wave* wave = numbered(loadCase)) found.push_back(*wave);
    };
    const auto loads = loadCases_.find(resultCase);
    if (loads != loadCases_.end()) std::ranges::for_each(loads->second, add);
    // named_ must hold the load cases of all result cases by now, so read goes through every
    // RBLODCMB before the first question.
    if (found.empty() && !named_.contains(resultCase)) add(resultCase);
    return found;
  }

 private:
  std::unordered_map<int, Wave> waves_;
  std::unordered_map<int, std::vector<int>> loadCases_;  // by the result case
  std::unordered_set<int> named_;                        // load cases
};

// Waves that contradict that of their result case.
struct Contradictions {
  int count = 0;
  std::string first, used, other;

  static std::string described(const Wave& wave) {
    std::string text;
    if (wave.direction) text = "DIRECTION " + MessageValue(wave.direction->value).plain();
    if (wave.direction && wave.frequency) text += ", ";
    if (wave.frequency) text += "FREQUENCY " + MessageValue(wave.frequency->value).plain();
    return text;
  }
  void add(const RDRESREF& resultCase, const Wave& its, const Wave& loads) {
    // Later contradictions are just counted; the texts describe the first.
    if (count++ > 0) return;
    first = std::to_string(resultCase.number) + " RUN " + std::to_string(resultCase.run);
    used = described(its);
    other = described(loads);
  }
  void tell() const {
    if (count == 0) return;
    say(asNews,
        {"WARNING: $$$$$$ RESULT CASES HAVE ANOTHER WAVE THAN THEIR LOAD CASES.",
         "THE FIRST ONE: RESULTCASE {}", "IT COUNTS WITH {},", "A LOAD CASE HAS {}."},
        count, first, used, other);
  }
};

struct Sortable {
  int directionKey, frequencyKey;
  DynamicCase dynamicCase;
};

// Tenths of a degree from -180 degrees on.
int directionKey(float radians) {
  constexpr int halfTurn = 1800, turn = 3600;
  const int tenths = nearestInteger(360.0 * radians / 6.2831855 * 10.0);
  // -180 degrees gives 0, zero gives 1800 and 180 gives 3600. Below -180 a turn is added: -190
  // degrees is -1900 tenths and becomes 3500, the key of 170 degrees. Angles above 180 are not
  // turned back, so 190 gives 3700.
  return tenths >= -halfTurn ? tenths + halfTurn : (tenths % turn + turn + halfTurn) % turn;
}
// Both 0.2 and 0.200001 become 20000, so such a difference does not decide the order.
int frequencyKey(float frequency) { return nearestInteger(std::abs(frequency) * 100000.0); }

}  // namespace

int RSTORF(std::vector<DynamicCase>& CASES, std::vector<RDRESREF>& WITHOUTWAVE) {
  CASES.clear();
  WITHOUTWAVE.clear();
  LoadWaves loadWaves;
  if (!loadWaves.read()) return -1;
  std::vector<Sortable> found;
  Contradictions contradictions;
  int combined = 0;
  const int status = forEachResultCase([&](const Record& record) {
    const RDRESREF resultCase = recordAs<RDRESREF>(record);
    if (resultCase.isCombined()) {
      ++combined;
      return;
    }
    if (!resultCase.isOfWave()) return;
    const std::vector<Wave> loads = loadWaves.of(resultCase.reference);
    Wave wave = waveOf(resultCase);
    // Must be asked before the gaps are filled below, or a borrowed wave would count as the case's
    // own and the case could be entered twice.
    const bool isOwn = wave.isComplete();
    if (!isOwn && loads.empty()) {
      if (!isTimeStep(resultCase)) WITHOUTWAVE.push_back(resultCase);
      return;
    }
    // After this the wave is complete: either it was so by itself, or the first load wave, which
    // has both values, filled what was missing.
    if (!loads.empty()) {
      take(wave.direction, *loads.front().direction);
      take(wave.frequency, *loads.front().frequency);
    }
    // All load waves are compared, not just the first, so a case that borrowed its wave is also
    // reported when its load cases differ among themselves.
    const auto other =
        std::ranges::find_if(loads, [&](const Wave& load) { return !agree(wave, load); });
    if (other != loads.end()) contradictions.add(resultCase, wave, *other);
    // By itself and by its load case.
    const bool isTwice = isOwn && !loads.empty() && agree(wave, loads.front());
    // Both copies have the same keys and are inserted together, so they stay neighbours after the
    // stable sort.
    found.insert(found.end(), isTwice ? 2 : 1,
                 {directionKey(wave.direction->value),
                  frequencyKey(wave.frequency->value),
                  {resultCase, *wave.direction, *wave.frequency}});
  });
  if (status != 0) return -1;
  contradictions.tell();
  // Told just when other cases remain. With none, the caller gets an empty CASES and can look at
  // WITHOUTWAVE.
  if (!WITHOUTWAVE.empty() && !found.empty()) {
    say(asNote,
        {"NOTE: $$$$$$ DYNAMIC RESULT CASES ARE LEFT OUT,",
         "      NOTHING TELLS DIRECTION AND FREQUENCY OF THEIR WAVES."},
        WITHOUTWAVE.size());
  }
  if (combined > 0 && !found.empty())
    say(asText, "NOTE: $$$$$$ COMBINATIONS ARE LEFT OUT.", combined);
  // The sort has to be stable: cases with equal keys keep the order in which they were read.
  std::ranges::stable_sort(found, {}, [](const Sortable& one) {
    return std::tuple(one.directionKey, one.frequencyKey);
  });
  for (const Sortable& one : found) CASES.push_back(one.dynamicCase);
  return 0;
}

WaveValues::WaveValues(const std::vector<DynamicCase>& cases, CaseAttribute DynamicCase::*value) {
  constexpr float rounding = 0.00001F, nothing = 0.000001F;
  std::vector<float> all;
  for (const DynamicCase& one : cases) {
    // A NaN compares false with everything and would break the order that sort and the search in
    // keyOf rely on.
    if (!std::isnan((one.*value).value)) all.push_back((one.*value).value);  // of a damaged file
  }
  std::ranges::sort(all);
  for (const float one : all) {
    // Each value is compared with the least of its group, not with its neighbour, so a chain of
    // small steps can't stretch a group. Near 2.0944 the tolerance is about 0.00002, which joins
    // 2.094395 and 2.0943951; below 0.1 the fixed 0.000001 takes over.
    if (least_.empty() || one - least_.back() > std::max(rounding * std::abs(one), nothing))
      least_.push_back(one);
  }
}

int WaveValues::keyOf(float value) const {
  if (std::isnan(value)) return 0;
  // Counts the groups that begin at or below the value: with groups from 0 and 1.57, 0 gives 1 and
  // 1.57 gives 2. A value below all groups gives 0, as NaN does.
  return static_cast<int>(std::ranges::upper_bound(least_, value) - least_.begin());
}

}  // namespace quandel
