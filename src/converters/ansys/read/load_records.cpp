// The loads of the stores as records of the working data base.
#include <algorithm>
#include <optional>
#include <span>

#include "converters/ansys/element_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/read/beam_orientation.h"
#include "converters/ansys/read/command_replies.h"
#include "converters/ansys/read/load_stores.h"
#include "database/results/delete_records.h"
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
                            static_cast<int>(references.size()));
  return status >= 0 || records.check(status, "DREC73", datatype);
}
template <class Load>
bool storeLoad(RecordWriter& records, std::initializer_list<int> references, const Load& load) {
  return makeRoom(records, Load::datatype, references) && records.store(load);
}
bool storeLoad(RecordWriter& records, std::string_view datatype,
               std::initializer_list<int> references, const std::vector<float>& numbers) {
  return makeRoom(records, datatype, references) && records.store(datatype, numbers);
}

}  // namespace

// --- supports and node loads --------------------------------------------------------------------

namespace {

// The number that a node has in the working data base. One without is told, and its record is lost.
std::optional<int> internalNode(int number) {
  const int internal = GNBINT(number);
  if (internal > 0) return internal;
  tellNumber(asWarning, "Internal name of node $$$$$$$$ not found", number);
  noteNotConverted();
  return std::nullopt;
}

// Writes the boundary codes of nodes, which hold in all load cases.
class BoundaryCodes {
 public:
  explicit BoundaryCodes(RecordWriter& records) : records_(records) {}

  bool store(const BNBCD& given) {
    BNBCD stored;
    const int status = reader_.fetch(stored, {given.node});
    if (status < 0) return records_.check(status, "GRES73", BNBCD::datatype);
    if (!isRecordThere(status)) return records_.store(given);
    stored.codes.resize(std::max(stored.codes.size(), given.codes.size()), freeFreedom);
    bool isChanged = false;
    for (std::size_t i = 0; i < given.codes.size(); ++i) {
      if (given.codes[i] <= stored.codes[i]) continue;
      isChanged = true;
      hasNewSupports_ = hasNewSupports_ || stored.codes[i] == freeFreedom;
      stored.codes[i] = given.codes[i];
    }
    return !isChanged || records_.rewrite({given.node}, stored);
  }
  bool hasNewSupports() const { return hasNewSupports_; }  // at nodes that had others before

 private:
  RecordWriter& records_;
  RecordReader reader_;
  bool hasNewSupports_ = false;
};

bool isAnyNotZero(std::span<const float> values) {
  return std::ranges::any_of(values, [](float value) { return value != 0; });
}

}  // namespace

int ANWDOF() {
  RecordWriter records(ANEMSG);
  BoundaryCodes boundary(records);
  for (const AnsysConstraint& record : DOFDATA) {
    const std::optional<int> node = internalNode(record.node);
    if (!node) continue;
    BNBCD codes{*node, std::vector<int>(6, freeFreedom)};
    BNDISPL displacements;
    displacements.loadCase = record.loadStep;
    displacements.node = *node;
    for (std::size_t i = 0; i < 6; ++i) {
      const float value = record.values[i][0];
      displacements.values.push_back(value);
      if (record.given[i]) codes.codes[i] = value != 0 ? prescribedFreedom : fixedFreedom;
    }
    if (!boundary.store(codes)) return records.status();
    if (isAnyNotZero(displacements.values) &&
        !storeLoad(records, {record.loadStep, *node}, displacements)) {
      return records.status();
    }
  }
  if (boundary.hasNewSupports()) {
    say(asWarning, "Supports that a load step adds to a node hold in all load cases.");
    noteNotConverted();
  }
  return 0;
}

int ANWNLO() {
  RecordWriter records(ANEMSG);
  BNLOAD load;
  load.type = 0;
  for (const AnsysNodeLoad& record : NLODATA) {
    const std::optional<int> node = internalNode(record.node);
    if (!node) continue;
    load.loadCase = record.loadStep;
    load.node = *node;
    load.isComplex = record.complex ? 1 : 0;
    load.values.assign(record.real.begin(), record.real.end());
    load.imaginary.assign(record.imaginary.begin(), record.imaginary.end());
    if (!storeLoad(records, {record.loadStep, *node}, load)) return records.status();
  }
  return 0;
}

// --- beam loads ---------------------------------------------------------------------------------

namespace {

// A load of an element that cannot have it, or isn't there, is lost.
void tellLostLoad(std::string_view text, int element) {
  tellNumber(asWarning, text, element);
  noteNotConverted();
}

// The element of a beam load; null: told.
const AnsysElement* loadedBeam(int number) {
  const AnsysElement* const beam = GEBREC(number);
  if (beam == nullptr) {
    tellLostLoad("Data of beam $$$$$$$$ not found", number);
  } else if (beam->internal == 0 || beam->counterpart == nullptr) {
    tellLostLoad("Internal name of beam $$$$$$$$ not found", number);
  } else if (!isBeam(beam->counterpart->kavelType)) {
    tellLostLoad("Beam $$$$$$$$ has illegal number of nodes", number);
  } else {
    return beam;
  }
  return nullptr;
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

bool storeBeamLoad(RecordWriter& records, const AnsysBeamLoad& load, const AnsysElement& beam,
                   const BeamAxes& axes) {
  const Vector3 first = globalLoad(load, axes, 0), last = globalLoad(load, axes, 1);
  const auto step = static_cast<float>(load.loadStep), element = static_cast<float>(beam.internal);
  std::vector<float> numbers;
  const auto add = [&](std::span<const float> values) {
    numbers.insert(numbers.end(), values.begin(), values.end());
  };
  if (beam.counterpart->kavelType == kavelBeam) {
    numbers = {0, step, 0, 0, 1, element, load.offsets[0], load.offsets[1], 6, 0};
    add(first);
    add(last);
    numbers.push_back(0);
    return storeLoad(records, BELOAD1::datatype, {load.loadStep, beam.internal}, numbers);
  }
  if (isAnyNotZero(load.offsets)) {
    tellLostLoad("Offsets of the load on beam $$$$$$$$ are not converted.", load.element);
  }
  numbers = {0, step, 0, 0, 0, element, 9, 0, 0, 0};
  add(first);
  for (std::size_t i = 0; i < 3; ++i) numbers.push_back((first[i] + last[i]) / 2);
  add(last);
  add(std::array<float, 4>{});
  return storeLoad(records, BELLO2::datatype, {load.loadStep, beam.internal}, numbers);
}

}  // namespace

int ANWSLB() {
  RecordWriter records(ANEMSG);
  RecordReader reader;
  GELREF1 references;
  for (const AnsysBeamLoad& load : SLBDATA) {
    const AnsysElement* const beam = loadedBeam(load.element);
    if (beam == nullptr) continue;
    if (isAnyNotZero(load.values[3]) || isAnyNotZero(load.values[4])) {
      tellLostLoad("Loads on the ends of beam $$$$$$$$ are not converted.", load.element);
    }
    const auto nodes = static_cast<std::size_t>(beam->counterpart->nodesTaken);
    int status = reader.fetch(references, nodes, beam->internal);
    if (!isRecordThere(status)) return reportFailedStep("ANWSLB", "GRES73", "GELREF1", status);
    if (references.axes.common == 0) {
      tellLostLoad("Load on beam $$$$$$$$ is not converted: it has no local axes.", load.element);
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
  std::vector<float> pressures(static_cast<std::size_t>(shell.nodesTaken));
  for (int i = 0; i < shell.ansysNodes; ++i) {
    const auto place = static_cast<std::size_t>(i);
    pressures[static_cast<std::size_t>(shell.order[place]) - 1] = atAnsysNodes[place];
  }
  return pressures;
}

}  // namespace

int ANWSLO() {
  RecordWriter records(ANEMSG);
  for (const AnsysSurfaceLoad& load : SLODATA) {
    const AnsysElement* const shell = GEBREC(load.element);
    if (shell == nullptr || shell->internal == 0 || shell->counterpart == nullptr) {
      tellLostLoad("Internal name of element $$$$$$$$ not found", load.element);
      continue;
    }
    if (!isShell(shell->counterpart->kavelType)) {
      tellLostLoad("Surface load of element $$$$$$$$ is not converted: it is no shell.",
                   load.element);
      continue;
    }
    if (load.highestFace > 2) {
      MSGPUT("Surface load of element $$$$$$$$ attached to other");
      MSGSETINT(load.element);
      say(asWarning, "faces than 1 or 2 /top/bottom). This is not handled.");
      noteNotConverted();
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
  for (const AnsysAcceleration& record : ACCDATA) {
    const Vector3& centre = record.location;
    std::vector<float> numbers{0,         static_cast<float>(record.loadStep),
                               0,         record.highestKind >= 3 ? 1.0F : 0.0F,
                               0,         centre[0],
                               centre[1], centre[2],
                               0};
    for (int kind = 1; kind <= record.highestKind; ++kind) {
      const Vector3& vector = record.vectors[static_cast<std::size_t>(kind) - 1];
      numbers.insert(numbers.end(), vector.begin(), vector.end());
    }
    if (!storeLoad(records, BRIGAC::datatype, {record.loadStep}, numbers)) {
      return records.status();
    }
  }
  return 0;
}

}  // namespace quandel
