// The loads of the stores as records of the working data base.
#include <algorithm>
#include <optional>
#include <span>
#include <utility>

#include "converters/ansys/element_store.h"
#include "converters/ansys/loads_of_case.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/read/beam_orientation.h"
#include "converters/ansys/read/command_replies.h"
#include "converters/ansys/read/load_stores.h"
#include "converters/ansys/read/property_records.h"
#include "database/results/delete_records.h"
#include "foundation/mathematics/space_vectors.h"
#include "kiftool/model_lookups.h"
#include "kiftool/record_reader.h"
#include "kiftool/record_writer.h"

namespace quandel {

namespace {

// What a load step gives a node or an element that the model file has given a load already, for the
// same load case, takes its place: ANSYS writes the loads into both files.
bool makeRoom(RecordWriter& records, std::string_view datatype,
              std::initializer_list<int> references) {
  int released = 0;
  const int status = DREC73(datatype, released, std::span(references.begin(), references.size()),
                            references.size());
  return status >= 0 || records.check(status, "DREC73", datatype);
}
template <class Load>
bool storeLoad(RecordWriter& records, std::initializer_list<int> references, const Load& load) {
  return makeRoom(records, Load::datatype, references) && records.store(load);
}
// A record that ends earlier than its fields, or has zeros behind them.
template <class Load>
std::vector<float> numbersOf(const Load& load, std::size_t length) {
  Record record;
  (void)pack(load, record);  // numbers of nodes and elements that are in other records already
  const std::span<const float> fields = numbersOf(record);
  std::vector<float> numbers(fields.begin(), fields.end());
  numbers.resize(length);
  return numbers;
}
template <class Load>
bool storeLoad(RecordWriter& records, std::initializer_list<int> references, const Load& load,
               std::size_t length) {
  return makeRoom(records, Load::datatype, references) &&
         records.store(Load::datatype, numbersOf(load, length));
}

template <class Load>
bool forgetStored(RecordWriter& records, int loadCase) {
  std::vector<int> items;
  const int status = forEachLoaded<Load>(loadCase, [&](const std::vector<Load>& loads) {
    items.push_back(itemOf(loads.front()));
    return true;
  });
  if (status < 0) return records.check(status, "GREC73", Load::datatype);
  return std::ranges::all_of(items, [&](int item) {
    return makeRoom(records, Load::datatype, {loadCase, item});
  });
}

}  // namespace

int ANFORG() {
  RecordWriter records(ANEMSG);
  const int loadCase = ANSREAD.loadStep;
  if (ANSREAD.areLoadsForgotten) {
    (void)(forgetStored<BNLOAD>(records, loadCase) && forgetStored<BNDISPL>(records, loadCase) &&
           forgetStored<BELOAD1>(records, loadCase) && forgetStored<BELLO2>(records, loadCase) &&
           forgetStored<BEUSLO>(records, loadCase));
  }
  if (ANSREAD.areAccelerationsForgotten) {
    (void)makeRoom(records, BRIGAC::datatype, {loadCase});
  }
  return records.status();
}

// --- supports and node loads --------------------------------------------------------------------

namespace {

// The number that a node has in the working data base. One without is told, and its record is lost.
std::optional<int> internalNode(int number) {
  const int internal = GNBINT(number);
  if (internal > 0) return internal;
  say(asLost(1), "Internal name of node $$$$$$$$ not found", number);
  return std::nullopt;
}

// ANSYS passes over what turns a node that doesn't.
std::size_t freedomsOf(int node) { return GNBREC(node)->freedoms; }

// Writes the boundary codes of nodes, which hold in all load cases.
class BoundaryCodes {
 public:
  explicit BoundaryCodes(RecordWriter& records) : records_(records) {}

  bool store(const BNBCD& given) {
    const int status = reader_.fetch(stored_, {given.node});
    if (status < 0) return records_.check(status, "GRES73", BNBCD::datatype);
    const bool isNew = !isRecordThere(status);
    if (isNew) stored_ = {given.node, {}};
    std::vector<int>& codes = stored_.codes;
    codes.resize(std::max(codes.size(), given.codes.size()), freeFreedom);
    bool isChanged = isNew;
    for (std::size_t i = 0; i < given.codes.size(); ++i) {
      if (given.codes[i] == freeFreedom) continue;
      HeldFreedoms& kind = i < 3 ? along_ : about_;
      ++kind.given;
      if (codes[i] == freeFreedom) ++kind.fresh;
      if (given.codes[i] <= codes[i]) continue;
      isChanged = true;
      codes[i] = given.codes[i];
    }
    if (isNew) return records_.store(stored_);
    return !isChanged || records_.rewrite({given.node}, stored_);
  }
  const std::vector<int>& codes() const { return stored_.codes; }  // of the node of the last call
  // ANSYS can hold a node in one load case alone.
  void tellDifferences() {
    AnsysReadingState::Supports& known = ANSREAD.supports;
    const int loadCase = ANSREAD.loadStep;
    const bool isAnyGiven = along_.given + about_.given > 0;
    const bool isOtherCase = known.along + known.about > 0 && known.loadCase != loadCase;
    if (isOtherCase && along_.fresh + about_.fresh > 0) {
      say(asLost(1), "Supports that a load step adds to a node hold in all load cases.");
    }
    // ANSYS writes all supports of a step, but no rotations that its elements don't have.
    const bool isWritten = ANSREAD.hasOwnNumber && isAnyGiven;
    const bool lacksAlong = along_.given - along_.fresh < known.along;
    const bool lacksAbout = about_.given - about_.fresh < known.about;
    if (ANSREAD.areLoadsForgotten ? lacksAlong || lacksAbout
                                  : isWritten && (lacksAlong || (about_.given > 0 && lacksAbout))) {
      say(asLost(1), "Supports that load case $$$ does not have hold in it all the same.",
          loadCase);
    }
    known.along += along_.fresh;
    known.about += about_.fresh;
    if (isAnyGiven) known.loadCase = isOtherCase ? 0 : loadCase;
  }

 private:
  RecordWriter& records_;
  RecordReader reader_;
  BNBCD stored_;
  struct HeldFreedoms {
    int given = 0, fresh = 0;  // by the file, and of these what nothing held before
  } along_, about_;
};

bool isAnyNotZero(std::span<const float> values) {
  return std::ranges::any_of(values, [](float value) { return value != 0; });
}

// Supports go along the axes of their node, which the model does not get.
void tellAxes(AnsysNode& node, const std::vector<int>& codes, const std::vector<float>& moved) {
  if (node.angles == Vector3{} || node.areAxesTold) return;
  const NodeAxes axes = axesAt(node.angles);
  for (std::size_t first = 0; first + 3 <= std::min(codes.size(), moved.size()); first += 3) {
    const auto held = [&](std::size_t i) { return codes[first + i] == freeFreedom ? 0.0F : 1.0F; };
    if (isSameInGlobalAxes(axes, {held(0), held(1), held(2)}) &&
        isSameVectorInGlobalAxes(axes, {moved[first], moved[first + 1], moved[first + 2]}))
      continue;
    say(asLost(1, asError), "Rotation angles of node $$$$$$$$ are not converted.", node.number);
    node.areAxesTold = true;
    return;
  }
}

}  // namespace

int ANWDOF() {
  RecordWriter records(ANEMSG);
  BoundaryCodes boundary(records);
  for (AnsysConstraint& record : DOFDATA) {
    if (!std::exchange(record.isNew, false)) continue;
    const std::optional<int> node = internalNode(record.node);
    if (!node) continue;
    const std::size_t freedoms = freedomsOf(record.node);
    BNBCD codes{*node, std::vector<int>(freedoms, freeFreedom)};
    BNDISPL displacements;
    displacements.loadCase = record.loadStep;
    displacements.node = *node;
    for (std::size_t i = 0; i < freedoms; ++i) {
      const float value = record.values[i][0];
      displacements.values.push_back(value);
      if (record.given[i]) codes.codes[i] = value != 0 ? prescribedFreedom : fixedFreedom;
    }
    record.given = {};  // a load step file tells its own
    if (!boundary.store(codes)) return records.status();
    tellAxes(*GNBREC(record.node), boundary.codes(), displacements.values);
    const bool isMoved = isAnyNotZero(displacements.values);
    if (std::exchange(record.hasDisplacement, isMoved) && !isMoved) {
      (void)makeRoom(records, BNDISPL::datatype, {record.loadStep, *node});
    } else if (isMoved) {
      (void)storeLoad(records, {record.loadStep, *node}, displacements);
    }
    if (!records.isWhole()) return records.status();
  }
  boundary.tellDifferences();
  return 0;
}

namespace {

// ANSYS has forces and moments along the axes of their node, the suite along the global ones.
std::array<float, 6> globalForces(const AnsysNode& node, const std::array<float, 6>& forces) {
  if (node.angles == Vector3{}) return forces;
  const Vector3 force = alongGlobalAxes(node.angles, {forces[0], forces[1], forces[2]});
  const Vector3 moment = alongGlobalAxes(node.angles, {forces[3], forces[4], forces[5]});
  return {force[0], force[1], force[2], moment[0], moment[1], moment[2]};
}

}  // namespace

int ANWNLO() {
  RecordWriter records(ANEMSG);
  BNLOAD load;
  load.type = 0;
  for (AnsysNodeLoad& record : NLODATA) {
    if (!std::exchange(record.isNew, false)) continue;
    const std::optional<int> node = internalNode(record.node);
    if (!node) continue;
    load.loadCase = record.loadStep;
    load.node = *node;
    load.isComplex = record.complex ? 1 : 0;
    const std::size_t freedoms = freedomsOf(record.node);
    const std::array real = globalForces(*GNBREC(record.node), record.real),
                     imaginary = globalForces(*GNBREC(record.node), record.imaginary);
    load.values.assign(real.begin(), real.begin() + freedoms);
    load.imaginary.assign(imaginary.begin(), imaginary.begin() + freedoms);
    if (!storeLoad(records, {record.loadStep, *node}, load)) return records.status();
  }
  return 0;
}

// --- beam loads ---------------------------------------------------------------------------------

namespace {

bool isNoLoad(std::span<const FourValues> values) {
  return std::ranges::none_of(values, [](const FourValues& four) { return isAnyNotZero(four); });
}

// A load of 0 takes the one that the model file gave away.
template <class Load, class Given>
bool forgetElementLoad(RecordWriter& records, const Given& load) {
  const AnsysElement* const element = GEBREC(load.element);
  return element == nullptr || element->internal == 0 ||
         makeRoom(records, Load::datatype, {load.loadStep, element->internal});
}

// The element of a beam load; null: told. A load of an element that cannot have it, or isn't there,
// is lost.
const AnsysElement* loadedBeam(int number) {
  const AnsysElement* const beam = GEBREC(number);
  if (beam == nullptr) {
    say(asLost(1), "Data of beam $$$$$$$$ not found", number);
  } else if (beam->internal == 0 || beam->counterpart == nullptr) {
    say(asLost(1), "Internal name of beam $$$$$$$$ not found", number);
  } else if (!isBeam(beam->counterpart->kavelType)) {
    say(asLost(1), "Beam $$$$$$$$ has illegal number of nodes", number);
  } else {
    return beam;
  }
  return nullptr;
}

// A BEAM44 reaches from one offset end to the other, all others from node to node.
bool measuresFromEnds(const AnsysElement& beam) {
  const int place = declaredType(beam.type).constants.eccentricity;
  const RealConstantSet* const set = place == 0 ? nullptr : setOf(beam);
  return set != nullptr && (set->value(place) != 0 || set->value(place + 3) != 0);
}

// What the distances of its loads count in: lengths, or the length of the beam. 0 or a status.
int unitOfOffsets(const AnsysElement& beam, float& unit) {
  unit = 1;
  const AnsysPropertyUse properties = declaredType(beam.type).properties;
  const bool hasOption = properties == asBeam4 || properties == asBeam44;
  std::array<float, 6> ends{};
  return hasOption && ANSYSTYPES.keyOption10[beam.type] == 1 ? KIFELG(beam.internal, unit, ends)
                                                             : 0;
}

// The global directions of a load at an end (0 or 1). Load keys 1 and 2 act against the local z and
// y axis, 3 along the x axis.
Vector3 globalLoad(const AnsysBeamLoad& load, const BeamAxes& axes, std::size_t end) {
  const Vector3 local{load.values[2][end], -load.values[1][end], -load.values[0][end]};
  Vector3 global{};
  for (std::size_t i = 0; i < 3; ++i) {
    for (std::size_t row = 0; row < 3; ++row) global[i] += axes[3 * i + row] * local[row];
  }
  return global;
}

// A load for each part of the beam that ANSYS loads along one or more of its axes.
bool storePartLoads(RecordWriter& records, const AnsysBeamLoad& load, const AnsysElement& beam,
                    const BeamAxes& axes) {
  constexpr std::size_t length = 17, directions = 3;
  float unit = 0;
  if (!records.check(unitOfOffsets(beam, unit), "KIFELG", GELMNT1::datatype)) return false;
  if (!makeRoom(records, BELOAD1::datatype, {load.loadStep, beam.internal})) return false;
  std::array<bool, directions> isStored{};
  for (std::size_t key = 0; key < directions; ++key) {
    if (isStored[key] || !isAnyNotZero(std::span(load.values[key]).first(2))) continue;
    AnsysBeamLoad part;
    for (std::size_t other = key; other < directions; ++other) {
      if (load.offsets[other] != load.offsets[key]) continue;
      part.values[other] = load.values[other];
      isStored[other] = true;
    }
    const Vector3 first = globalLoad(part, axes, 0), last = globalLoad(part, axes, 1);
    const BELOAD1 line{.loadCase = load.loadStep,
                       .type = 0,
                       .isBetweenNodes = measuresFromEnds(beam) ? 0 : 1,
                       .element = beam.internal,
                       .fromEnd1 = load.offsets[key][0] * unit,
                       .fromEnd2 = load.offsets[key][1] * unit,
                       .values = {first[0], first[1], first[2], last[0], last[1], last[2]}};
    if (!records.store(BELOAD1::datatype, numbersOf(line, length))) return false;
  }
  return true;
}

bool storeBeamLoad(RecordWriter& records, const AnsysBeamLoad& load, const AnsysElement& beam,
                   const BeamAxes& axes) {
  if (beam.counterpart->kavelType == kavelBeam) return storePartLoads(records, load, beam, axes);
  const Vector3 first = globalLoad(load, axes, 0), last = globalLoad(load, axes, 1);
  if (std::ranges::any_of(load.offsets, isAnyNotZero)) {
    say(asLost(1), "Offsets of the load on beam $$$$$$$$ are not converted.", load.element);
  }
  BELLO2 line{.loadCase = load.loadStep, .element = beam.internal};
  line.values.assign(first.begin(), first.end());
  for (std::size_t i = 0; i < 3; ++i) line.values.push_back((first[i] + last[i]) / 2);
  line.values.insert(line.values.end(), last.begin(), last.end());
  constexpr std::size_t length = 23;
  return storeLoad(records, {load.loadStep, beam.internal}, line, length);
}

}  // namespace

int ANWSLB() {
  RecordWriter records(ANEMSG);
  RecordReader reader;
  GELREF1 references;
  for (AnsysBeamLoad& load : SLBDATA) {
    if (!std::exchange(load.isNew, false)) continue;
    if (isNoLoad(load.values)) {
      if (!forgetElementLoad<BELOAD1>(records, load) || !forgetElementLoad<BELLO2>(records, load)) {
        return records.status();
      }
      continue;
    }
    const AnsysElement* const beam = loadedBeam(load.element);
    if (beam == nullptr) continue;
    if (isAnyNotZero(load.values[3]) || isAnyNotZero(load.values[4])) {
      say(asLost(1), "Loads on the ends of beam $$$$$$$$ are not converted.", load.element);
    }
    const int nodes = beam->counterpart->nodesTaken;
    int status = reader.fetch(references, nodes, beam->internal);
    if (!isRecordThere(status)) return reportFailedStep("ANWSLB", "GRES73", "GELREF1", status);
    if (references.axes.common == 0) {
      say(asLost(1), "Load on beam $$$$$$$$ is not converted: it has no local axes.", load.element);
      continue;
    }
    BeamAxes axes{};
    status = ANCTRA(references.axes.common, beamEnds(*beam), axes);
    if (status != 0) return status;
    if (!storeBeamLoad(records, load, *beam, axes)) return records.status();
  }
  return 0;
}

// --- pressures ----------------------------------------------------------------------------------

namespace {

// The pressure at each node of the suite's element. Between two corners it is their mean.
std::vector<float> nodePressures(const AnsysSurfaceLoad& load, const AnsysCounterpart& shell) {
  constexpr std::size_t corners = 4;
  std::array<float, 2 * corners> atAnsysNodes{};
  for (std::size_t i = 0; i < corners; ++i) {
    atAnsysNodes[i] = load.values[0][i] - load.values[1][i];
  }
  if (shell.corners == 3) atAnsysNodes[3] = atAnsysNodes[2];  // they are one node
  for (std::size_t i = 0; i < corners; ++i) {
    atAnsysNodes[corners + i] = (atAnsysNodes[i] + atAnsysNodes[(i + 1) % corners]) / 2;
  }
  std::vector<float> pressures(shell.nodesTaken);
  for (int i = 0; i < shell.ansysNodes; ++i) {
    pressures[shell.order[i] - 1] = atAnsysNodes[i];
  }
  return pressures;
}

}  // namespace

int ANWSLO() {
  RecordWriter records(ANEMSG);
  for (AnsysSurfaceLoad& load : SLODATA) {
    if (!std::exchange(load.isNew, false)) continue;
    if (isNoLoad(load.values)) {
      if (!forgetElementLoad<BEUSLO>(records, load)) return records.status();
      continue;
    }
    const AnsysElement* const shell = GEBREC(load.element);
    if (shell == nullptr || shell->internal == 0 || shell->counterpart == nullptr) {
      say(asLost(1), "Internal name of element $$$$$$$$ not found", load.element);
      continue;
    }
    if (!isShell(shell->counterpart->kavelType)) {
      say(asLost(1), "Surface load of element $$$$$$$$ is not converted: it is no shell.",
          load.element);
      continue;
    }
    if (load.highestFace > 2) {
      say(asLost(1),
          {"Surface load of element $$$$$$$$ attached to other",
           "faces than 1 or 2 /top/bottom). This is not handled."},
          load.element);
    }
    BEUSLO pressure;
    pressure.loadCase = load.loadStep;
    pressure.element = shell->internal;
    pressure.side = 1;
    pressure.values = nodePressures(load, *shell->counterpart);
    if (!storeLoad(records, {load.loadStep, shell->internal}, pressure)) return records.status();
  }
  return 0;
}

// --- accelerations ------------------------------------------------------------------------------

int ANWACC() {
  RecordWriter records(ANEMSG);
  for (AnsysAcceleration& record : ACCDATA) {
    if (!std::exchange(record.isNew, false)) continue;
    // ANSYS turns the structure about the global origin, the suite about the centre.
    const Vector3& turning = record.vectors[angularAcceleration - 1];
    const BRIGAC motion{
        .loadCase = record.loadStep,
        .centre = record.location,
        .acceleration = record.vectors[linearAcceleration - 1] + cross(turning, record.location),
        .angularAcceleration = turning};
    const std::size_t length = 9 + 3 * record.highestKind;  // without the kinds that are not given
    if (!storeLoad(records, {record.loadStep}, motion, length)) return records.status();
  }
  return 0;
}

}  // namespace quandel
