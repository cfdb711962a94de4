#include "converters/ansys/write/element_load_output.h"

#include <array>
#include <span>
#include <string_view>
#include <unordered_set>

#include "converters/ansys/ansys_line.h"
#include "converters/ansys/write/loads_of_case.h"
#include "converters/ansys/write/model_to_stores.h"
#include "foundation/mathematics/vectors_and_matrices.h"

namespace quandel {

namespace {

// The element of a load in the model file; null: told.
const AnsysElement* writtenElement(int internal) {
  const AnsysElement* const element = elementOf(internal);
  if (element != nullptr && element->type != 0) return element;
  sayLost(asWarning, "Loads of element $$$$$$$$ are not converted: the element is not.",
          element == nullptr ? internal : element->number);
  return nullptr;
}

bool isAnyNotZero(std::span<const float> values) {
  return std::ranges::any_of(values, [](float value) { return value != 0; });
}

// Loads that find their elements by the places of corners: the commands around them.
class SelectionByPlace {
 public:
  explicit SelectionByPlace(AnsysOutput& file) : file_(file) {}

  // Before the first load of a load case: the nodes of all elements that may have one.
  void begin(bool (*mayHaveOne)(int kavelType), std::string_view kind) {
    if (isBegun_) return;
    isBegun_ = true;
    std::string_view how = "s";
    for (const AnsysElementType& type : ansysElementTypes()) {
      if (type.slot == 0 || !mayHaveOne(type.shapes[0].kavelType)) continue;
      file_.text("esel,").text(how).text(",ename,,").text(type.name).end();
      how = "a";
    }
    file_.line("nsle,s");
    file_.text("cm,N_SEL,").text(kind).end();
    file_.line(" ");
  }
  struct Corner {
    int name = 0;  // n1, n2 ...
    Vector3 place{};
  };
  void select(std::span<const Corner> corners) {
    file_.line("cmsel,s,N_SEL");
    for (const Corner& corner : corners) {
      file_.text("n").integer(corner.name, 1).text(" = node(");
      file_.exponent(corner.place[0], 16, 6).text(",").exponent(corner.place[1], 16, 6);
      file_.text(",").exponent(corner.place[2], 16, 6).text(")").end();
    }
    std::string_view how = "s";
    for (const Corner& corner : corners) {
      file_.text("nsel,").text(how).text(",node,,n").integer(corner.name, 1).end();
      how = "a";
    }
    file_.line("esln,s,1,corner");
  }
  void end() {
    if (!isBegun_) return;
    file_.line(" ");
    file_.line("allsel,,elem");
  }

 private:
  AnsysOutput& file_;
  bool isBegun_ = false;
};

// --- beams --------------------------------------------------------------------------------------

constexpr std::string_view beamStep = "ANPP06";

// A load along a beam: where it begins and ends, and its global directions at each node.
struct LineLoad {
  std::array<float, 2> offsets{};
  std::array<Vector3, 3> atNodes{};
};

class BeamLoads {
 public:
  BeamLoads(int unit, int loadcase) : file_(unit), selection_(file_), loadcase_(loadcase) {}
  int write(int& written);

 private:
  struct Beam {
    const AnsysElement* element = nullptr;
    std::size_t nodes = 0;            // 2 or 3
    std::array<Vector3, 3> places{};  // of its nodes
    Vector3 z{};
    int halfNumber = 0;  // of one that was written as two beams, 0: in one piece
  };
  template <class Load>
  int writeGroup(int& written);
  template <class Load>
  bool addLoad(LineLoad& sum, const Load& load, const Beam& beam, bool isFirst);
  bool readBeam(int internal, Beam& beam);  // false: told, or failure_ is set
  void writeLoad(const Beam& beam, const LineLoad& load);
  void writePart(int number, const Beam& beam, const LineLoad& load, std::size_t first,
                 std::size_t last);
  int fail(int status, std::string_view datatype) {
    failure_ = reportFailedStep(beamStep, "GRES73", datatype, status);
    return failure_;
  }

  AnsysOutput file_;
  SelectionByPlace selection_;
  int loadcase_;
  int failure_ = 0;
  RecordReader reader_;
  GELMNT1 element_;
  GELREF1 references_;
  std::unordered_set<int> loaded_;  // elements that have a load already
};

bool BeamLoads::readBeam(int internal, Beam& beam) {
  beam.element = writtenElement(internal);
  if (beam.element == nullptr) return false;
  int status = reader_.fetch(element_, {internal});
  if (!isRecordThere(status)) return fail(status, GELMNT1::datatype) == 0;
  if (!isBeam(element_.type)) {
    sayLost(
        asWarning,
        {"Element $$$$$$$$ is not a beam,", " can only translate line loads for beam elements."},
        element_.number);
    return false;
  }
  beam.nodes = element_.type == kavelBeam ? 2 : 3;
  for (std::size_t i = 0; i < beam.nodes; ++i) beam.places[i] = nodeOf(element_.nodes[i])->place;
  beam.halfNumber = secondHalfOf(element_.number);

  status = reader_.fetch(references_, element_.nodes.size(), internal);
  if (status < 0) return fail(status, GELREF1::datatype) == 0;
  const int axes = isRecordThere(status) ? axesOf(references_) : 0;
  GUNIVEC direction;
  status = axes < 1 ? int{referenceOutsideTable} : reader_.fetch(direction, {axes});
  if (status < 0) return fail(status, GUNIVEC::datatype) == 0;
  beam.z = direction.vector;
  if (!isRecordThere(status) || !(VLENGT(3, beam.z) > 0)) {
    Vector3 x{};
    VSUB(beam.places[beam.nodes - 1], beam.places[0], 3, x);
    beam.z = usualBeamZ(x);
  }
  return true;
}

// False: the load is not converted, and told.
template <class Load>
bool BeamLoads::addLoad(LineLoad& sum, const Load& load, const Beam& beam, bool isFirst) {
  constexpr int pointLoad = 2, moment = 3, otherMoment = 4;
  const int number = beam.element->number;
  const auto refuse = [&](std::string_view text) {
    sayLost(asError, text, number);
    return false;
  };
  if (load.type == pointLoad) return refuse("Cannot translate point load on element $$$$$$$$");
  if (load.type == moment || load.type == otherMoment) {
    return refuse("Cannot translate moment on element $$$$$$$$");
  }
  if (load.type < 0) return refuse("Cannot translate non-conservative loads $$$$$$$$");
  if (load.values.size() > 3 * beam.nodes) {
    return refuse("Load on element $$$$$$$$ has more values than the element has nodes.");
  }
  std::array<float, 2> offsets{};
  if constexpr (requires { load.fromEnd1; }) {
    offsets = {load.fromEnd1, load.fromEnd2};
    if (load.isBetweenNodes == 1) {
      say(asWarning, "Load on element $$$$$$$$ is not measured between flex. ends", number);
    }
  }
  if (!isFirst && offsets != sum.offsets) {
    return refuse("Loads on different parts of element $$$$$$$$: only the first is converted.");
  }
  if (isAnyNotZero(load.imaginary)) {
    sayLost(asWarning, "Imaginary part of the load on element $$$$$$$$ is not converted.", number);
  }
  sum.offsets = offsets;
  std::array<Vector3, 3> values{};
  for (std::size_t i = 0; i < load.values.size(); ++i) values[i / 3][i % 3] = load.values[i];
  if (beam.nodes == 3 && load.values.size() <= 6) {  // only where it begins and ends
    values[2] = values[1];
    for (std::size_t i = 0; i < 3; ++i) values[1][i] = (values[0][i] + values[2][i]) / 2;
  }
  for (std::size_t node = 0; node < beam.nodes; ++node) {
    VADD(sum.atNodes[node], values[node], 3, sum.atNodes[node]);
  }
  return true;
}

// The z axis that ANSYS gives a beam along x: square to it, towards the orientation node.
Vector3 zAcross(const Vector3& x, const Vector3& z) {
  Vector3 y{}, across{};
  VCROSS(z, x, y);
  VCROSS(x, y, across);
  return VLENGT(3, across) > 0 ? across : usualBeamZ(x);
}

// A beam, or a half of one, between two of its nodes (from 0).
void BeamLoads::writePart(int number, const Beam& beam, const LineLoad& load, std::size_t first,
                          std::size_t last) {
  Vector3 x{};
  VSUB(beam.places[last], beam.places[first], 3, x);
  BeamAxes axes = ANLAXS(x, zAcross(x, beam.z));
  std::array<Vector3, 3> local{};
  for (std::size_t i = first; i <= last; ++i) {
    Vector3 global = load.atNodes[i];
    MMULT(axes, global, local[i], 3, 3, 1);
  }
  // Adding 0 keeps its sign out of the file.
  for (int key = 1; key <= 3; ++key) {
    const int direction = 3 - key;  // z, y, x
    const float sign = key == 3 ? 1.0F : -1.0F;
    const float atFirst = local[first][direction], atLast = local[last][direction];
    float bulge = 0;
    if (last - first == 2) {
      const float atMiddle = local[first + 1][direction];
      if (atFirst == 0 && atLast == 0 && atMiddle == 0) continue;
      bulge = (2 * atMiddle - atFirst - atLast) / 4;
    } else if (atFirst == 0 && atLast == 0) {
      continue;
    }
    if (ANSCOM.options.independentOfNumbers) {
      selection_.begin(isBeam, "node");
      const std::array<SelectionByPlace::Corner, 2> corners{
          {{1, beam.places[first]}, {static_cast<int>(last - first) + 1, beam.places[last]}}};
      selection_.select(corners);
      file_.text("sfbeam,all,");
    } else {
      file_.text("sfbeam,").integer(number, 6).text(",");
    }
    file_.integer(key, 2).text(",PRES,").exponent(sign * (atFirst + bulge) + 0.0F, 12, 6);
    file_.text(",").exponent(sign * (atLast + bulge) + 0.0F, 12, 6).text(",,");
    for (const float offset : load.offsets) file_.text(",").exponent(offset, 12, 6);
    file_.end();
  }
}

void BeamLoads::writeLoad(const Beam& beam, const LineLoad& load) {
  if (beam.halfNumber == 0) {
    writePart(beam.element->number, beam, load, 0, beam.nodes - 1);
    return;
  }
  if (isAnyNotZero(load.offsets)) {
    sayLost(asError, "Load on a part of element $$$$$$$$ is not converted.", beam.element->number);
    return;
  }
  writePart(beam.element->number, beam, load, 0, 1);
  writePart(beam.halfNumber, beam, load, 1, 2);
}

template <class Load>
int BeamLoads::writeGroup(int& written) {
  Beam beam;
  const int status = forEachLoaded<Load>(loadcase_, [&](const std::vector<Load>& loads) {
    if (!readBeam(loads.front().element, beam)) return failure_ == 0;
    LineLoad sum;
    bool isFirst = true;
    for (const Load& load : loads) {
      if (addLoad(sum, load, beam, isFirst)) isFirst = false;
    }
    if (isFirst) return true;
    if (!loaded_.insert(beam.element->number).second) {  // ANSYS would forget the first one
      sayLost(asError, "Load on element $$$$$$$$ of type BELLO2 is not converted.",
              beam.element->number);
      return true;
    }
    writeLoad(beam, sum);
    ++written;
    return true;
  });
  if (failure_ != 0) return failure_;
  return status == 0 ? 0 : reportFailedStep(beamStep, "GREC73", Load::datatype, status);
}

int BeamLoads::write(int& written) {
  int status = writeGroup<BELOAD1>(written);
  if (status == 0) status = writeGroup<BELLO2>(written);
  if (status != 0) return status;
  selection_.end();
  return file_.status();
}

}  // namespace

int ANPP06(int UNIT, int LOADCASE, AnsysCounts& COUNTS) {
  return BeamLoads(UNIT, LOADCASE).write(COUNTS[lineLoadPacket]);
}

// --- shells -------------------------------------------------------------------------------------

namespace {

constexpr std::string_view shellStep = "ANPP14";
constexpr int sides = 3;  // of a shell: inside, middle, outside

class ShellPressures {
 public:
  ShellPressures(int unit, int loadcase) : file_(unit), selection_(file_), loadcase_(loadcase) {}
  int write(int& written);

 private:
  using Pressures = std::vector<float>;  // at each node of the suite's element, empty: none
  bool writeLoads(const std::vector<BEUSLO>& loads);
  bool isPressure(const BEUSLO& load, const AnsysElement& element);
  void writeKey(const AnsysElement& element, int key, const Pressures& pressures);

  AnsysOutput file_;
  SelectionByPlace selection_;
  int loadcase_;
  int failure_ = 0;
  RecordReader reader_;
  // Of the element in hand as the suite has it: in ANSYS a quadrilateral that repeats a node is a
  // triangle.
  AnsysCounterpart shell_;
  LimitedMessage componentMessage_, waterMessage_, middleMessage_;
};

// False: it is not converted, and told.
bool ShellPressures::isPressure(const BEUSLO& load, const AnsysElement& element) {
  constexpr int components = 2, water = 3;
  const int form = std::abs(load.type);
  if (form == components || form == water) {
    noteNotConverted();
    if (!(form == water ? waterMessage_ : componentMessage_).isShown()) return false;
    say(asWarning,
        {form == water ? "Cannot translate dummy hydro pressure in $$$$$$$$ "
                       : "Cannot translate load given in component form in $$$$$$$$ ",
         "for element number $$$$$$$$"},
        shellStep, element.number);
    return false;
  }
  if (load.side < 1 || load.side > sides) {
    sayLost(asError, "Pressure on element $$$$$$$$ is on no side of a shell.", element.number);
    return false;
  }
  // One value is that of all nodes.
  if (load.values.size() != 1 && static_cast<int>(load.values.size()) != shell_.nodesTaken) {
    sayLost(asError, "Pressure on element $$$$$$$$ has not one value for each node.",
            element.number);
    return false;
  }
  if (isAnyNotZero(load.imaginary)) {
    sayLost(asWarning, "Imaginary part of the pressure on element $$$$$$$$ is not converted.",
            element.number);
  }
  return true;
}

void ShellPressures::writeKey(const AnsysElement& element, int key, const Pressures& pressures) {
  constexpr std::size_t corners = 4;
  if (!isAnyNotZero(pressures)) return;
  const bool isUniform =
      std::ranges::all_of(pressures, [&](float pressure) { return pressure == pressures.front(); });
  if (!isUniform && shell_.nodesTaken > shell_.corners && middleMessage_.isShown()) {
    say(asWarning, "Correction for midnode in element $$$$$$$$ not done!!", element.number);
  }
  if (ANSCOM.options.independentOfNumbers) {
    selection_.begin(isShell, "nodes");
    std::vector<SelectionByPlace::Corner> places;
    for (int i = 1; i <= shell_.corners; ++i) {
      places.push_back({i, GNBREC(element.nodes[i - 1])->place});
    }
    selection_.select(places);
    file_.text("sfe,all,");
  } else {
    file_.text("sfe,").integer(element.number, 6).text(",");
  }
  file_.integer(key, 2).text(",PRES,0");
  for (std::size_t i = 0; i < (isUniform ? 1 : corners); ++i) {
    const float pressure = pressures[shell_.order[i] - 1];
    file_.text(",").exponent(key == 1 ? pressure : 0.0F - pressure, 12, 6);
  }
  file_.end();
}

// Answers whether the element has a pressure that ANSYS gets.
bool ShellPressures::writeLoads(const std::vector<BEUSLO>& loads) {
  const AnsysElement* const element = writtenElement(loads.front().element);
  if (element == nullptr) return false;
  GELMNT1 record;
  const int status = reader_.fetch(record, {loads.front().element});
  if (!isRecordThere(status)) {
    failure_ = reportFailedStep(shellStep, "GRES73", GELMNT1::datatype, status);
    return false;
  }
  shell_ = *ELBANS(record.type);
  if (!isShell(record.type)) {
    sayLost(asWarning,
            {"Element $$$$$$$$ is not a shell,",
             " can only translate pressure loads for shell elements."},
            element->number);
    return false;
  }
  std::array<Pressures, 2> byKey;  // sides 1 and 2, and the other way round side 3
  for (const BEUSLO& load : loads) {
    if (!isPressure(load, *element)) continue;
    Pressures& sum = byKey[load.side == sides ? 1 : 0];
    sum.resize(shell_.nodesTaken);
    for (std::size_t i = 0; i < sum.size(); ++i) {
      sum[i] += load.values[load.values.size() == 1 ? 0 : i];
    }
  }
  for (int key = 1; key <= 2; ++key) {
    writeKey(*element, key, byKey[key - 1]);
  }
  return std::ranges::any_of(byKey, [](const Pressures& sum) { return isAnyNotZero(sum); });
}

int ShellPressures::write(int& written) {
  const int status = forEachLoaded<BEUSLO>(loadcase_, [&](const std::vector<BEUSLO>& loads) {
    if (writeLoads(loads)) ++written;
    return failure_ == 0;
  });
  if (failure_ != 0) return failure_;
  if (status != 0) return reportFailedStep(shellStep, "GREC73", BEUSLO::datatype, status);
  selection_.end();
  return file_.status();
}

}  // namespace

int ANPP14(int UNIT, int LOADCASE, AnsysCounts& COUNTS) {
  return ShellPressures(UNIT, LOADCASE).write(COUNTS[surfaceLoadPacket]);
}

}  // namespace quandel
