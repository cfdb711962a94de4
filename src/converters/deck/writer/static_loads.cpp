#include "converters/deck/writer/static_loads.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/load_matching.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"
#include "converters/deck/writer/script_names.h"
#include "converters/deck/writer/seastate_cards.h"
#include "foundation/mathematics/space_vectors.h"
#include "platform/number_editing.h"

namespace quandel::deck {

namespace {

// The part of a member under a load: its distances from the ends, and the intensities where it
// begins and ends.
struct Stretch {
  float fromEnd1 = 0, fromEnd2 = 0;
  float first = 0, last = 0;
};

// A concentrated value is spread over a hundredth of the member, wholly on it. Near an end that
// stretch doesn't lie about its place: then the intensity changes along it, so that the moments
// stay those of the deck.
Stretch concentrated(float length, float position, float value) {
  const float loaded = length / 100.0F;
  Stretch stretch{position - loaded / 2, length - position - loaded / 2};
  constexpr float inwards = 1.05F;
  const auto moveIn = [](float& outside, float& other) {
    if (outside >= 0) return;
    other += inwards * outside;
    outside -= inwards * outside;
  };
  moveIn(stretch.fromEnd1, stretch.fromEnd2);
  moveIn(stretch.fromEnd2, stretch.fromEnd1);
  const float beside = (position - stretch.fromEnd1) / loaded - 0.5F;  // 0: in the middle
  stretch.first = value / loaded * (1 - 6 * beside);
  stretch.last = value / loaded * (1 + 6 * beside);
  return stretch;
}

class MemberLoadWriter {
 public:
  MemberLoadWriter(const DeckModel& model, LoadsFrom from) : model_(model), from_(from) {}

  void writeAll() {
    for (int number = 1; number <= model_.LOADCASES.size(); ++number) {
      for (const Load& load : model_.LOADCASES(number).loads) {
        if (load.member > 0) write(number, load);
      }
    }
  }

 private:
  void write(int loadCase, const Load& load) {
    const MemberGeometry& geometry = model_.MEMGEOM(load.member);
    loadCase_ = loadCase;
    load_ = &load;
    if (!(geometry.flexibleLength > 0)) {
      nameLeftOut(Output::log, {"Warning: Load on a member without length not transferred:",
                                loadAndCard(model_, loadCase, load)});
      return;
    }
    const Stretch stretch = stretchOf(load, geometry);
    const int type = load.kind == LoadKind::distributed    ? 1
                     : load.kind == LoadKind::concentrated ? 2
                                                           : 4;
    // Moments along a length are forces: the output length drops out.
    const float factor = type == 4 ? model_.FORCEFAC : model_.FORCEFAC / model_.LENFAC;
    const Vector first = inGlobalAxes(load, geometry, stretch.first * factor);
    const Vector last = inGlobalAxes(load, geometry, stretch.last * factor);
    putRecord(fem::BELOAD1{.loadCase = loadCase,
                           .type = type,
                           .element = load.member,
                           .fromEnd1 = stretch.fromEnd1 * model_.LENFAC,
                           .fromEnd2 = stretch.fromEnd2 * model_.LENFAC,
                           .first = first,
                           .last = last});
  }

  Stretch stretchOf(const Load& load, const MemberGeometry& geometry) const {
    const float length = geometry.flexibleLength;
    const bool countsJoints = from_ == LoadsFrom::joints;
    const float offset = countsJoints ? geometry.endDistance[0] : 0.0F;
    // How far a load may reach beyond either end: over the rigid part up to its joint.
    std::array<float, 2> reach{toleranceOf(length), toleranceOf(length)};
    for (int end = 0; end < 2 && countsJoints; ++end) {
      reach[end] += std::max(geometry.endDistance[end], 0.0F);
    }
    if (load.kind == LoadKind::concentrated || load.kind == LoadKind::moment) {
      const bool isMoment = load.kind == LoadKind::moment;
      const float position = load.value[isMoment ? momentPosition : loadStart] - offset;
      const bool isWithinReach = position >= -reach[0] && position <= length + reach[1];
      const float onMember = isWithinReach ? position : std::clamp(position, 0.0F, length);
      if (!isWithinReach) nameBeyond(std::abs(position - onMember), "is put on its end");
      return concentrated(length, onMember, load.value[isMoment ? loadMoment : loadIntensity]);
    }

    const float smallest = countsJoints ? 1.0F : 0.5F;  // anything below is the end of the member
    const float start = load.value[loadStart], loaded = load.value[loadLength];
    Stretch stretch{std::abs(start) < smallest ? 0.0F : start - offset, 0,
                    load.value[loadIntensity], load.value[loadEndIntensity]};
    if (std::abs(loaded) >= smallest) stretch.fromEnd2 = length - loaded - stretch.fromEnd1;
    keepOnMember(length, reach, stretch);
    return stretch;
  }

  // What stands beyond an end, but within reach, adds its force and moment to the rest. A load that
  // reaches farther is cut.
  void keepOnMember(float length, const std::array<float, 2>& reach, Stretch& stretch) const {
    const float loaded = length - stretch.fromEnd1 - stretch.fromEnd2;
    const float beyond1 = std::max(-stretch.fromEnd1, 0.0F);
    const float beyond2 = std::max(-stretch.fromEnd2, 0.0F);
    if (beyond1 == 0 && beyond2 == 0) return;
    const float slope = loaded > 0 ? (stretch.last - stretch.first) / loaded : 0.0F;
    const double force = loaded * (stretch.first + stretch.last) / 2;
    const double moment = loaded * loaded * (stretch.first + 2 * stretch.last) / 6 -
                          force * beyond1;  // about the place where the rest begins
    stretch.fromEnd1 = std::clamp(stretch.fromEnd1, 0.0F, length);
    stretch.fromEnd2 = std::clamp(stretch.fromEnd2, 0.0F, length - stretch.fromEnd1);
    const double rest = length - stretch.fromEnd1 - stretch.fromEnd2;
    if (beyond1 <= reach[0] && beyond2 <= reach[1] && rest > 0) {
      stretch.first = (4 * force - 6 * moment / rest) / rest;
      stretch.last = (6 * moment / rest - 2 * force) / rest;
      return;
    }
    stretch.first += slope * beyond1;
    stretch.last -= slope * beyond2;
    nameBeyond(std::max(beyond1, beyond2), "is cut there");
  }

  // What may stand beyond an end without a word: a short piece on the next segment, and rounding.
  static float toleranceOf(float length) { return std::max(10.1F, 0.001F * length); }

  void nameBeyond(float distance, std::string_view outcome) const {
    nameLeftOut(Output::log, {"Warning: Load reaches " + std::to_string(std::lround(distance)) +
                                  " mm beyond its member, and " + std::string(outcome) + ":",
                              loadAndCard(model_, loadCase_, *load_)});
  }
  static Vector inGlobalAxes(const Load& load, const MemberGeometry& geometry, float value) {
    constexpr int memberAxes = 2;
    const int axis = load.direction == 1 || load.direction == 2 ? load.direction - 1 : 2;
    if (load.reference == memberAxes) return geometry.axis[axis] * value;
    Vector vector{};
    vector[axis] = value;
    return vector;
  }

  const DeckModel& model_;
  const LoadsFrom from_;
  int loadCase_ = 0;  // of the load being written
  const Load* load_ = nullptr;
};

}  // namespace

void putLoadCaseNames(const DeckModel& model) {
  for (int number = 1; number <= model.LOADCASES.size(); ++number) {
    const std::string name = staticCaseName(model.LCNAMES(number));
    if (!name.empty()) putNamed("TDLOAD", number, name, 9);
  }
}

void putGravity(const DeckModel& model, std::string_view remark) {
  for (int number = 1; number <= model.LOADCASES.size(); ++number) {
    const DeadCard& dead = model.LOADCASES(number).dead;
    if (!dead.given) continue;
    const std::string_view code = dead.direction.view();
    const auto axis = std::string_view("XYZ").find(code[1]);
    const bool isUp = code[0] == ' ' || code[0] == '+', isDown = code[0] == '-';
    std::array<double, 3> acceleration{};
    if (axis != std::string_view::npos && (isUp || isDown)) {
      acceleration[axis] = (isUp ? model.GRAVACC : -model.GRAVACC) * model.LENFAC;
    }
    if (acceleration == std::array<double, 3>{}) {
      nameLeftOut(Output::log,
                  {"Warning: The DEAD card of a load case gives no direction in columns "
                   "11 and 12, and so no gravity: LOADCN " +
                   model.LCNAMES(number).text()});
    } else {
      put(Output::log, "Warning: LoadCase " + integerColumns(number, 4) +
                           " includes gravity. Check that all parameters have been passed");
      put(Output::log, remark);
    }
    putRecord(fem::BGRAV{.loadCase = number, .acceleration = acceleration});
    const bool losesDensity =
        dead.density > 0 && std::abs(dead.density - model.SEADENS) > 0.001F * dead.density;
    if (losesDensity || losesDepth(model, dead.waterDepth, dead.mudline)) {
      nameLeftOut(Output::log, {"Warning: The water depth, mudline and density of its DEAD card "
                                "are not converted, those of LDOPT hold."});
    }
  }
}

int putJointLoads(const DeckModel& model) {
  for (int number = 1; number <= model.LOADCASES.size(); ++number) {
    for (const Load& load : model.LOADCASES(number).loads) {
      if (load.kind != LoadKind::joint) continue;
      int joint = 0;
      if (FINDJOINT(load.joint[0], model, joint) != 0) return -1;
      std::array<float, 6> value = load.value;
      for (int i = 0; i < 6; ++i) value[i] *= model.FORCEFAC * (i < 3 ? 1.0F : model.LENFAC);
      BNLOAD record;
      record.loadCase = number;
      record.type = 0;
      record.node = finalJoint(model, joint);
      record.values.assign(value.begin(), value.end());
      putRecord(record);
    }
  }
  return 0;
}

void putMemberLoads(const DeckModel& model, LoadsFrom from) {
  MemberLoadWriter(model, from).writeAll();
}

}  // namespace quandel::deck
