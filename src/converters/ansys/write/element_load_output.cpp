/*
 * Writes the line loads on beams and the pressures on shells of one load case as sfbeam and sfe
 * commands. Both go through the load records by element, add up what an element has in a direction
 * or on a face, and write the sums. Elements are named by number or, when the file has to be
 * independent of numbers, found by the places of their corners; SelectionByPlace then narrows the
 * selection and has to be ended before a command by number. What cannot be converted is told and
 * skipped, while a failed read is kept in failure_ and ends the loop.
 */
#include "converters/ansys/write/element_load_output.h"

#include <array>
#include <map>
#include <span>
#include <string_view>
#include <type_traits>

#include "converters/ansys/ansys_line.h"
#include "converters/ansys/loads_of_case.h"
#include "converters/ansys/write/loads_by_place.h"
#include "converters/ansys/write/model_to_stores.h"
#include "converters/line_loads.h"
#include "foundation/mathematics/space_vectors.h"

namespace quandel {

namespace {

// The element of a load in the model file; null: told.
const AnsysElement* writtenElement(int internal) {
  // Type 0 marks an element that is not converted. The message and the count of the loss are done
  // here, so callers just stop at null. Without an element there is no other number to show than
  // the internal one.
  const AnsysElement* const element = elementOf(internal);
  if (element != nullptr && element->type != 0) return element;
  say(asLost(1), "Loads of element $$$$$$$$ are not converted: the element is not.",
      element == nullptr ? internal : element->number);
  return nullptr;
}

// An empty span gives false; the callers count on it for loads without an imaginary part and for a
// face without pressure.
bool isAnyNotZero(std::span<const float> values) {
  return std::ranges::any_of(values, [](float value) { return value != 0; });
}

// Loads that find their elements by the places of corners: the commands around them.
class SelectionByPlace {
 public:
  explicit SelectionByPlace(AnsysOutput& file) : file_(file) {}

  // Before the first load of a load case: all elements that may have one, and their nodes.
  void begin(bool (*mayHaveOne)(int kavelType), std::string_view kind) {
    if (isBegun_) return;
    isBegun_ = true;
    // "s" starts a new selection and "a" adds to it; with "s" for a second type the elements of
    // the first would be lost.
    std::string_view how = "s";
    for (const AnsysElementType& type : ansysElementTypes()) {
      if (type.slot == 0 || !mayHaveOne(type.shapes[0].kavelType)) continue;
      file_.text("esel,").text(how).text(",ename,,").text(type.name).end();
      how = "a";
    }
    file_.line("cm,E_SEL,elem");
    file_.line("nsle,s");
    file_.text("cm,N_SEL,").text(kind).end();
    file_.line(" ");
  }
  struct Corner {
    int name = 0;  // n1, n2 ...
    Vector3 place{};
  };
  void select(std::span<const Corner> corners) {
    // node() looks among the selected nodes, so the narrow selection of the previous element has
    // to be widened first.
    file_.line("cmsel,s,N_SEL");
    for (const Corner& corner : corners) {
      file_.text("n").integer(corner.name, 1).text(" = node(");
      file_.exponent(corner.place[0], 16, 6).text(",").exponent(corner.place[1], 16, 6);
      file_.text(",").exponent(corner.place[2], 16, 6).text(")").end();
    }
    // The first nsel drops the other nodes, which is why the places were turned into n1, n2 ...
    // before it.
    std::string_view how = "s";
    for (const Corner& corner : corners) {
      file_.text("nsel,").text(how).text(",node,,n").integer(corner.name, 1).end();
      how = "a";
    }
    // The 1 asks for elements whose corner nodes are all selected; "corner" leaves midside nodes
    // out of the question, as they were not selected.
    file_.line("esln,s,1,corner");
    file_.line("cmsel,r,E_SEL");  // not the beams on the edges of a shell
  }
  void end() {
    if (!isBegun_) return;
    isBegun_ = false;
    file_.line(" ");
    file_.line("allsel,,elem");
  }

 private:
  AnsysOutput& file_;
  bool isBegun_ = false;
};

// --- beams --------------------------------------------------------------------------------------

constexpr std::string_view beamStep = "ANPP06";

// All loads on a beam, along the global axes.
struct BeamLoad {
  // The last node of a beam is at nodes - 1, so with two nodes index 1 is an end and not the
  // middle.
  std::array<Vector3, 3> atNodes{};  // of those over the whole beam
  std::vector<LineLoad> parts;       // the others
  bool isAny = false;
};

// Writes the beams of one load case. element_ and references_ are buffers for the beam in hand:
// readBeam() fills them, and readEnds() relies on that.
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
    // Between the places from which ANSYS measures: the nodes, or the ends of a BEAM44.
    float length = 0;
    FlexibleAxis flexible;
    bool isMeasuredFromNodes() const { return element->type != slotBeam44; }
  };
  // The load of one direction, as sfbeam has it.
  struct Pressure {
    std::array<float, 3> atNodes{};
    std::array<float, 2> offsets{};
    bool isEvenedOut = false;  // it has the force and the moment of the loads, not their places
  };
  int readEdgeLoads();
  bool writeBeam(int internal, const std::vector<BELOAD1>& loads);
  template <class Load>
  void addLoad(BeamLoad& sum, const Load& load, const Beam& beam);
  static void addWhole(BeamLoad& sum, const Beam& beam, const LineLoad& load);
  bool readBeam(int internal, Beam& beam);  // false: told, or failure_ is set
  int readEnds(Beam& beam);
  // Answers whether a load on a part of the beam was evened out.
  bool writePart(int number, const Beam& beam, const BeamLoad& load, std::size_t first,
                 std::size_t last);
  static Pressure pressureAlong(const Vector3& direction, const Beam& beam, const BeamLoad& load);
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
  std::map<int, std::vector<BELLO2>> edgeLoads_;  // by element
  LimitedMessage evenedOutMessage_;
};

int BeamLoads::readEnds(Beam& beam) {
  const std::size_t lastNode = beam.nodes - 1;
  const Vector3 between = beam.places[lastNode] - beam.places[0];
  beam.length = length(between);
  if (references_.eccentricity.common == 0) return 0;
  std::array<Vector3, 2> offsets{};
  for (std::size_t end = 0; end < 2; ++end) {
    GECCEN eccentricity;
    // Index 0 or the last node: the eccentricity of the middle node of a curved beam has no say. A
    // number below 1 skips the fetch.
    const int number = references_.eccentricity.at(end * lastNode);
    const int status = number < 1 ? 0 : reader_.fetch(eccentricity, {number});
    if (status < 0) return fail(status, GECCEN::datatype);
    offsets[end] = eccentricity.vector;
  }
  beam.flexible = flexibleAxis(between, offsets);
  // Equal offsets cancel out. With nodes 1000 apart and offsets of 50 and -50 along the beam, 1000
  // - 50 - 50 = 900 is left. A length of 0 is not taken over, because loads are compared with this
  // length and spread over it.
  const float flexibleLength = length(between + offsets[1] - offsets[0]);
  if (!beam.isMeasuredFromNodes() && flexibleLength > 0) beam.length = flexibleLength;
  return 0;
}

bool BeamLoads::readBeam(int internal, Beam& beam) {
  beam = {.element = writtenElement(internal)};
  if (beam.element == nullptr) return false;
  int status = reader_.fetch(element_, {internal});
  // fail() sets failure_ and gives it back, so the comparison makes this false. write() looks at
  // failure_ to tell a failed read, which ends the loop, from a beam that is merely skipped.
  if (!isRecordThere(status)) return fail(status, GELMNT1::datatype) == 0;
  if (!isBeam(element_.type)) {
    say(asLost(1),
        {"Element $$$$$$$$ is not a beam,", " can only translate line loads for beam elements."},
        element_.number);
    return false;
  }
  beam.nodes = element_.type == kavelBeam ? 2 : 3;
  for (std::size_t i = 0; i < beam.nodes; ++i) beam.places[i] = nodeOf(element_.nodes[i])->place;
  beam.halfNumber = secondHalfOf(element_.number);

  status = reader_.fetch(references_, element_.nodes.size(), internal);
  if (status < 0) return fail(status, GELREF1::datatype) == 0;
  // The buffer still holds the references of the beam before, which would otherwise lend this one
  // their eccentricities and axes. readEnds() uses them next.
  if (!isRecordThere(status)) references_ = {};
  if (readEnds(beam) != 0) return false;
  const int axes = axesOf(references_);
  GUNIVEC direction;
  status = axes < 1 ? int{referenceOutsideTable} : reader_.fetch(direction, {axes});
  if (status < 0) return fail(status, GUNIVEC::datatype) == 0;
  beam.z = direction.vector;
  // Asked as "not greater than 0", so that a length that is not a number also leads to the usual
  // axis.
  if (!isRecordThere(status) || !(length(beam.z) > 0)) {
    beam.z = usualBeamZ(beam.places[beam.nodes - 1] - beam.places[0]);
  }
  return true;
}

void BeamLoads::addWhole(BeamLoad& sum, const Beam& beam, const LineLoad& load) {
  const auto& v = load.values;
  const Vector3 first{v[0], v[1], v[2]}, last{v[3], v[4], v[5]};
  sum.atNodes[0] = sum.atNodes[0] + first;
  if (beam.nodes == 3) sum.atNodes[1] = sum.atNodes[1] + (first + last) * 0.5F;
  sum.atNodes[beam.nodes - 1] = sum.atNodes[beam.nodes - 1] + last;
}

// Checks a load, brings its distances to the places from which ANSYS measures, and adds it to the
// sum. The first reason found is told and the load is dropped before the sum is touched, so a
// refused load leaves nothing behind.
template <class Load>
void BeamLoads::addLoad(BeamLoad& sum, const Load& load, const Beam& beam) {
  constexpr int concentrated = 2 /* on a short part */, moment = 3, otherMoment = 4;
  const int number = beam.element->number;
  constexpr bool isAlongEdge = std::is_same_v<Load, BELLO2>;
  std::string_view reason;
  if (load.type == concentrated && isAlongEdge) {
    reason = "Cannot translate point load on element $$$$$$$$";
  } else if (load.type == moment || load.type == otherMoment) {
    reason = "Cannot translate moment on element $$$$$$$$";
  } else if (load.type < 0) {
    reason = "Cannot translate non-conservative loads $$$$$$$$";
  } else if (load.values.size() > 3 * beam.nodes) {
    reason = "Load on element $$$$$$$$ has more values than the element has nodes.";
  }
  constexpr std::size_t ofBothEnds = 6;
  LineLoad line;
  std::copy_n(load.values.begin(), std::min(load.values.size(), ofBothEnds), line.values.begin());
  Vector3 atMiddle{};  // what the load has there beyond the mean of both ends
  // Nine values belong to the first, middle and last node. The middle ones were first copied as
  // those of the last end and are overwritten here; their excess is kept apart. With 2, 5 and 4
  // the mean is 3 and atMiddle 2, and with the 3 from addWhole() that makes 5 again. The check on
  // the reason limits the copy to three values.
  if (load.values.size() > ofBothEnds && reason.empty()) {
    std::copy(load.values.begin() + ofBothEnds, load.values.end(), line.values.begin() + 3);
    for (std::size_t i = 0; i < 3; ++i)
      atMiddle[i] = load.values[i + 3] - (line.values[i] + line.values[i + 3]) / 2;
  }
  bool isFromNodes = false;
  if constexpr (!isAlongEdge) {
    line.fromEnd1 = load.fromEnd1;
    line.fromEnd2 = load.fromEnd2;
    isFromNodes = load.isBetweenNodes == 1;
    if (isFromNodes) {
      say(asHarmless, "Load on element $$$$$$$$ is not measured between flex. ends", number);
    }
  }
  // atMiddle is not part of line, so it gets the change of length by hand: times seenLength one
  // way, divided by it the other way.
  if (isFromNodes && !beam.isMeasuredFromNodes()) {
    measureFromEnds(beam.flexible, beam.length, line);
    atMiddle = atMiddle * beam.flexible.seenLength;
  } else if (!isFromNodes && beam.isMeasuredFromNodes()) {
    measureFromNodes(beam.flexible, beam.length, line);
    atMiddle = atMiddle * (1 / beam.flexible.seenLength);
  }
  // The distances have been converted by now, so they fit the length. On a length of 1000, 600
  // from one end and 400 from the other leave nothing to load.
  if (reason.empty() && !line.isWhole() && line.fromEnd1 + line.fromEnd2 >= beam.length) {
    reason = "Load on element $$$$$$$$ ends before it begins";
  }
  if (!reason.empty()) {
    say(asLost(1, asError), reason, number);
    return;
  }
  if (isAnyNotZero(load.imaginary)) {
    say(asLost(1), "Imaginary part of the load on element $$$$$$$$ is not converted.", number);
  }
  sum.isAny = true;
  // atMiddle can differ from 0 with more than six values, and with those a beam of two nodes has
  // been refused above. So index 1 is the middle node whenever this adds something.
  sum.atNodes[1] = sum.atNodes[1] + atMiddle;
  if (line.isWhole()) {
    addWhole(sum, beam, line);
  } else {
    sum.parts.push_back(line);
  }
}

// The z axis that ANSYS gives a beam along x: square to it, towards the orientation node.
Vector3 zAcross(const Vector3& x, const Vector3& z) {
  // The double product takes from z its share along x: x = (1, 0, 0) and z = (3, 0, 4) give (0, 0,
  // 4). It is zero when z lies along x, and then the usual axis is taken.
  const Vector3 across = cross(x, cross(z, x));
  return length(across) > 0 ? across : usualBeamZ(x);
}

// Without the traces that rounding leaves of a load across the direction.
float along(const Vector3& direction, const Vector3& load) {
  // Relative to the load: for one of 1000 a component up to 0.001 becomes 0. writePart() skips a
  // direction on exact zeros, so a trace would cost a needless command.
  constexpr float rounding = 1.0E-6F;
  const float component = dot(direction, load);
  return std::abs(component) > rounding * length(load) ? component : 0;
}

// ANSYS knows one load in each direction. One that stands alone on its part of a beam with two
// nodes stays there; others become loads over the whole beam.
BeamLoads::Pressure BeamLoads::pressureAlong(const Vector3& direction, const Beam& beam,
                                             const BeamLoad& load) {
  // Used for one direction: component 0 at a node, and components 0 and 3 of a part, hold the
  // numbers along it. The others stay 0.
  BeamLoad whole;
  for (std::size_t i = 0; i < beam.nodes; ++i) {
    whole.atNodes[i][0] = along(direction, load.atNodes[i]);
  }
  for (const LineLoad& part : load.parts) {
    const auto& v = part.values;
    const float first = along(direction, {v[0], v[1], v[2]});
    const float last = along(direction, {v[3], v[4], v[5]});
    // Left out here, or a load across this direction would keep another one from standing alone.
    if (first == 0 && last == 0) continue;
    const auto isThere = [&](const LineLoad& other) {
      const float rounding = 1.0E-5F * beam.length;
      return std::abs(other.fromEnd1 - part.fromEnd1) <= rounding &&
             std::abs(other.fromEnd2 - part.fromEnd2) <= rounding;
    };
    auto same = std::ranges::find_if(whole.parts, isThere);
    if (same == whole.parts.end()) {
      // insert() may move the contents of the vector, so the iterator is taken anew from its
      // answer.
      same = whole.parts.insert(same, {part.fromEnd1, part.fromEnd2, {}});
    }
    same->values[0] += first;
    same->values[3] += last;
  }
  Pressure pressure;
  // Settled before the loop, since addWhole() fills whole.atNodes there. A part with a negative
  // distance is spread and not passed on with offsets.
  const bool isAlone = beam.nodes == 2 && whole.parts.size() == 1 &&
                       whole.atNodes == decltype(whole.atNodes){} && whole.parts[0].fromEnd1 >= 0 &&
                       whole.parts[0].fromEnd2 >= 0;
  for (LineLoad& part : whole.parts) {
    if (isAlone) {
      pressure.offsets = {part.fromEnd1, part.fromEnd2};
    } else {
      // Asked before spreadOverLength() changes the part. One that covers nearly the whole beam is
      // spread without being told.
      pressure.isEvenedOut = pressure.isEvenedOut || !isNearlyWhole(part, beam.length);
      spreadOverLength(beam.length, part);
    }
    addWhole(whole, beam, part);
  }
  for (std::size_t i = 0; i < beam.nodes; ++i) pressure.atNodes[i] = whole.atNodes[i][0];
  return pressure;
}

// A beam, or a half of one, between two of its nodes (from 0).
bool BeamLoads::writePart(int number, const Beam& beam, const BeamLoad& load, std::size_t first,
                          std::size_t last) {
  const Vector3 x = beam.places[last] - beam.places[first];
  // From the chord between these two nodes, so the halves of a curved beam each have their own
  // axes.
  const BeamAxes axes = ANLAXS(x, zAcross(x, beam.z));
  bool isAnyEvenedOut = false;
  for (int key = 1; key <= 3; ++key) {
    // The three numbers of one axis are three places apart: key 1 takes 2, 5 and 8.
    const std::size_t row = 3 - key;  // z, y, x
    const auto& [atNodes, offsets, isEvenedOut] =
        pressureAlong({axes[row], axes[row + 3], axes[row + 6]}, beam, load);
    isAnyEvenedOut = isAnyEvenedOut || isEvenedOut;
    const float atFirst = atNodes[first], atLast = atNodes[last];
    const float atMiddle = last - first == 2 ? atNodes[first + 1] : (atFirst + atLast) / 2;
    if (atFirst == 0 && atLast == 0 && atMiddle == 0) continue;
    // The command has values for the two ends and none for the middle, so half of the excess at
    // the middle goes to both. With 2 and 4 at the ends and 5 in the middle it is (10 - 2 - 4) / 4
    // = 1: the ends become 3 and 5, whose mean 4 is that of the two straight pieces.
    const float bulge = (2 * atMiddle - atFirst - atLast) / 4;
    if (ANSCOM.options.independentOfNumbers && LOADPLACES.isFound(*GEBREC(number))) {
      selection_.begin(isBeam, "node");
      const std::array<SelectionByPlace::Corner, 2> corners{
          {{1, beam.places[first]}, {static_cast<int>(last - first) + 1, beam.places[last]}}};
      selection_.select(corners);
      file_.text("sfbeam,all,");
    } else {
      // A command by number must not meet the narrowed selection; this does nothing if none was
      // begun.
      selection_.end();
      file_.text("sfbeam,").integer(number, 6).text(",");
    }
    // Keys 1 and 2 count against their axis, key 3 along it: a load of -5 along z is written as 5.
    const float sign = key == 3 ? 1.0F : -1.0F;  // adding 0 keeps that of 0 out of the file
    file_.integer(key, 2).text(",PRES,").exponent(sign * (atFirst + bulge) + 0.0F, 12, 6);
    // The two empty fields are the second values at both ends; the offsets come after them.
    file_.text(",").exponent(sign * (atLast + bulge) + 0.0F, 12, 6).text(",,");
    for (const float offset : offsets) file_.text(",").exponent(offset, 12, 6);
    file_.end();
  }
  return isAnyEvenedOut;
}

// Answers whether the beam has a load that ANSYS gets.
bool BeamLoads::writeBeam(int internal, const std::vector<BELOAD1>& loads) {
  Beam beam;
  // Taken out before the beam can be skipped: write() goes on until edgeLoads_ is empty, and a
  // beam left in it would come back without end.
  const auto alongEdge = edgeLoads_.extract(internal);
  if (!readBeam(internal, beam)) return false;
  BeamLoad sum;
  for (const BELOAD1& load : loads) addLoad(sum, load, beam);
  if (!alongEdge.empty()) {
    for (const BELLO2& load : alongEdge.mapped()) addLoad(sum, load, beam);
  }
  if (!sum.isAny) return false;
  const std::size_t end = beam.halfNumber == 0 ? beam.nodes - 1 : 1;
  const bool isEvenedOut = writePart(beam.element->number, beam, sum, 0, end);
  if (beam.halfNumber != 0) (void)writePart(beam.halfNumber, beam, sum, 1, 2);
  if (isEvenedOut) {
    if (evenedOutMessage_.isShown()) {
      say(asLost(0),
          {"Loads on parts of element $$$$$$$$ are evened out along the whole of it. They",
           "keep their force and moment."},
          beam.element->number);
    }
    // Counted also when the message is no longer shown, which is why the message itself counts 0.
    noteNotConverted();
  }
  return true;
}

int BeamLoads::readEdgeLoads() {
  const int status = forEachLoaded<BELLO2>(loadcase_, [&](const std::vector<BELLO2>& loads) {
    edgeLoads_[loads.front().element] = loads;
    return true;
  });
  return status == 0 ? 0 : reportFailedStep(beamStep, "GREC73", BELLO2::datatype, status);
}

int BeamLoads::write(int& written) {
  if (const int status = readEdgeLoads(); status != 0) return status;
  const int status = forEachLoaded<BELOAD1>(loadcase_, [&](const std::vector<BELOAD1>& loads) {
    if (writeBeam(loads.front().element, loads)) ++written;
    return failure_ == 0;
  });
  // After a failure in writeBeam() the loop was stopped from here and the report has been made, so
  // the status of the loop matters just without one.
  if (failure_ == 0 && status != 0) {
    return reportFailedStep(beamStep, "GREC73", BELOAD1::datatype, status);
  }
  // What is left are beams with BELLO2 alone; writeBeam() took out those that have both kinds.
  while (failure_ == 0 && !edgeLoads_.empty()) {
    if (writeBeam(edgeLoads_.begin()->first, {})) ++written;
  }
  if (failure_ != 0) return failure_;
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

// Writes the shells of one load case. writeLoads() sets shell_ for the element in hand before the
// other methods read it.
class ShellPressures {
 public:
  ShellPressures(int unit, int loadcase) : file_(unit), selection_(file_), loadcase_(loadcase) {}
  int write(int& written);

 private:
  using Pressures = std::vector<float>;  // at each node of the suite's element, empty: none
  bool writeLoads(const std::vector<BEUSLO>& loads);
  bool isPressure(const BEUSLO& load, const AnsysElement& element);
  bool isStraightBetweenCorners(const Pressures& pressures) const;
  void writeKey(const AnsysElement& element, int key, const Pressures& pressures);

  AnsysOutput file_;
  SelectionByPlace selection_;
  int loadcase_;
  int failure_ = 0;
  RecordReader reader_;
  // Of the element in hand as the suite has it: in ANSYS a quadrilateral that repeats a node is a
  // triangle.
  AnsysCounterpart shell_;
  LimitedMessage componentMessage_, waterMessage_;
};

// False: it is not converted, and told.
bool ShellPressures::isPressure(const BEUSLO& load, const AnsysElement& element) {
  constexpr int components = 2, water = 3;
  const int form = std::abs(load.type);
  if (form == components || form == water) {
    noteNotConverted();
    if (!(form == water ? waterMessage_ : componentMessage_).isShown()) return false;
    say(asLost(0),
        {form == water ? "Cannot translate dummy hydro pressure in $$$$$$$$ "
                       : "Cannot translate load given in component form in $$$$$$$$ ",
         "for element number $$$$$$$$"},
        shellStep, element.number);
    return false;
  }
  if (load.side < 1 || load.side > sides) {
    say(asLost(1, asError), "Pressure on element $$$$$$$$ is on no side of a shell.",
        element.number);
    return false;
  }
  // One value is that of all nodes.
  if (load.values.size() != 1 && static_cast<int>(load.values.size()) != shell_.nodesTaken) {
    say(asLost(1, asError), "Pressure on element $$$$$$$$ has not one value for each node.",
        element.number);
    return false;
  }
  if (isAnyNotZero(load.imaginary)) {
    say(asLost(1), "Imaginary part of the pressure on element $$$$$$$$ is not converted.",
        element.number);
  }
  return true;
}

// ANSYS has pressures at the corners, and what lies between them.
bool ShellPressures::isStraightBetweenCorners(const Pressures& pressures) const {
  // order gives, for a place in the ANSYS element, the node of the suite counted from 1. Middle
  // node 4 + i lies between corners i and i + 1, the last one between corners 3 and 0. A shell of
  // four nodes skips the loop and counts as straight.
  constexpr std::size_t corners = 4;
  const auto at = [&](std::size_t ansysNode) { return pressures[shell_.order[ansysNode] - 1]; };
  for (std::size_t i = 0; corners + i < static_cast<std::size_t>(shell_.ansysNodes); ++i) {
    const float first = at(i), last = at((i + 1) % corners), middle = at(corners + i);
    const float size = std::max({std::abs(first), std::abs(last), std::abs(middle)});
    if (std::abs(middle - (first + last) / 2) > ANSCOM.tolerance * size) return false;
  }
  return true;
}

void ShellPressures::writeKey(const AnsysElement& element, int key, const Pressures& pressures) {
  constexpr std::size_t corners = 4;
  // Leaves for an empty list too, before anything below indexes it.
  if (!isAnyNotZero(pressures)) return;
  const bool isUniform =
      std::ranges::all_of(pressures, [&](float pressure) { return pressure == pressures.front(); });
  // The pressure is written all the same, with the values at the corners.
  if (!isStraightBetweenCorners(pressures)) {
    say(asLost(1), "Correction for midnode in element $$$$$$$$ not done!!", element.number);
  }
  if (ANSCOM.options.independentOfNumbers && LOADPLACES.isFound(element)) {
    selection_.begin(isShell, "nodes");
    std::vector<SelectionByPlace::Corner> places;
    for (int i = 1; i <= shell_.corners; ++i) {
      places.push_back({i, GNBREC(element.nodes[i - 1])->place});
    }
    selection_.select(places);
    file_.text("sfe,all,");
  } else {
    selection_.end();
    file_.text("sfe,").integer(element.number, 6).text(",");
  }
  file_.integer(key, 2).text(",PRES,0");
  // One value stands for the whole face; otherwise four go out, in the corner order of ANSYS.
  for (std::size_t i = 0; i < (isUniform ? 1 : corners); ++i) {
    const float pressure = pressures[shell_.order[i] - 1];
    // Key 2 is the opposite face, so the sign turns. Subtracting from 0 instead of negating keeps
    // a 0 from being written as -0.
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
    say(asLost(1),
        {"Element $$$$$$$$ is not a shell,",
         " can only translate pressure loads for shell elements."},
        element->number);
    return false;
  }
  std::array<Pressures, 2> byKey;  // sides 1 and 2, and the other way round side 3
  for (const BEUSLO& load : loads) {
    if (!isPressure(load, *element)) continue;
    // Side 3 goes to key 2, sides 1 and 2 share key 1.
    Pressures& sum = byKey[load.side == sides ? 1 : 0];
    // Makes zeros the first time and leaves the sum of earlier loads alone after that.
    sum.resize(shell_.nodesTaken);
    for (std::size_t i = 0; i < sum.size(); ++i) {
      // A single 5 and then 1, 2, 3, 4 add up to 6, 7, 8, 9.
      sum[i] += load.values[load.values.size() == 1 ? 0 : i];
    }
  }
  for (int key = 1; key <= 2; ++key) {
    writeKey(*element, key, byKey[key - 1]);
  }
  // Loads that cancel out leave no command, so the element is not counted.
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
