/*
 * Turns the loads kept from packet 6 into records of the model, one for each load case slot that
 * can use them. NEUBLE runs one LoadConversion over READ.keptLoads; convert looks up the element
 * and follows the chain of slots, and convertForSlot picks the way for surfaces, lines or beams.
 * The first two find the loaded nodes, then points near them, then the directions there, and turn
 * the values by these. The methods hand on the current load, element and slot in members, so they
 * depend on the order of calls. A load that cannot be translated is told and counted, while a
 * nonzero status ends the run.
 */
#include "converters/neutral/patran/element_loads.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <vector>

#include "converters/neutral/beam_axes.h"
#include "converters/neutral/element_shapes.h"
#include "converters/neutral/load_cases.h"
#include "converters/neutral/patran/element_sides.h"
#include "converters/neutral/patran/geometry_directions.h"
#include "converters/neutral/read_state.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

using Vector = std::array<float, 3>;

// The numbers go into the BEUSLO record as its type. They also settle how many values follow: one
// for each node with pressures, three for each node with vectors, and a single one with
// waterPressure.
enum SurfaceLoadType { pressures = 1, vectors = 2, waterPressure = 3 };

// The component that is normal to a face of a solid, from 0, and the sign of a pressure there.
struct FaceNormal {
  std::size_t component;
  float sign;
};
// Indexed by face number less 1. Face 4 has its normal along component 1 with sign -1, so a
// pressure of 2 there is stored as -2.
constexpr std::array<FaceNormal, 6> faceNormals{
    {{0, 1}, {0, -1}, {1, 1}, {1, -1}, {2, 1}, {2, -1}}};
constexpr std::size_t shellNormal = 2;

// One object serves the whole run. load_, element_, shape_ and order_ belong to the current load
// and are set by convert; slot_ and meaning_ change with each slot of its chain. The other methods
// read them without checking that they are set.
class LoadConversion {
 public:
  explicit LoadConversion(ReadState& state) : READ(state) {}
  int run();

 private:
  int convert(const KeptLoad& load);
  int convertForSlot();
  int convertSurfaceLoad();
  int convertLineLoad();
  int convertBeamLoad();

  // What the packet says.
  bool isSurface() const { return load_->kind != 0; }
  bool isBar() const { return shape_ == barShape; }
  // Relies on the order of the shape enumerators: whatever comes after quadShape counts as a
  // solid.
  bool isSolid() const { return shape_ > quadShape; }
  bool isPresent(std::size_t component) const { return load_->components[component] > 0; }
  // Of the first `count`: three forces, then three moments.
  std::size_t componentsPresent(std::size_t count = 6) const {
    return static_cast<std::size_t>(std::ranges::count_if(std::span(load_->components).first(count),
                                                          [](int flag) { return flag > 0; }));
  }
  bool hasMoments() const;
  bool hasFurtherValues() const;
  void tellLostSigns();
  float valueOfGroup(std::size_t component, int group) const;
  float value(std::size_t component, const LoadedNode& node) const;
  Vector vector(const LoadedNode& node) const;

  // Where its nodes are and which way the load points there.
  ModelNode nodeAt(int place) const;
  int findGeometry();
  void placeNodes(const std::vector<LoadedNode>& nodes);
  int findDirections(std::size_t at, const LoadedNode& node, Directions& directions);
  Vector asInterpreted(const Vector& values, const Directions& directions) const;

  // The values of a surface load. isNeglected_ after a report.
  int surfaceType() const;
  std::array<std::int8_t, 8> cornersOfSurface() const;
  void checkSurfaceLoad();
  Vector surfaceValues(const LoadedNode& node);
  float normalValue(std::size_t component, float value);

  void neglect();
  template <class Load>
  int store(const Load& load, const std::vector<LoadedNode>& nodes);
  void list(const std::vector<LoadedNode>& nodes, const std::vector<float>& values) const;

  ReadState& READ;
  // Points into READ.keptLoads, which must therefore not grow or shrink during the run.
  const KeptLoad* load_ = nullptr;
  GELMNT1 element_;
  int shape_ = noShape;
  NodeOrder order_{};
  // Index into LCSLOTS and the load case number shown in messages. The records get
  // meaning_.loadCase instead.
  int slot_ = 0;
  LoadCaseSlot meaning_;
  // Filled only when the slot uses geometryCoordinates. With other coordinates it may still hold
  // the geometry of an earlier load.
  ElementOnGeometry geometry_;
  std::vector<Vector> points_;  // of the loaded nodes, a little inside
  // These hold for one slot; convertForSlot clears them.
  bool isNeglected_ = false, isTractional_ = false, isTurnedWrongly_ = false;
};

// --- messages -----------------------------------------------------------------------------------

constexpr std::string_view elementAndSlot = "element number $$$$$$$$ loadcase $$$$$$$$";

// After a message.
void LoadConversion::neglect() {
  // This does not end the conversion by itself: callers return, or test isNeglected_ before they
  // store a record.
  READ.leaveOut("distributed loads");
  isNeglected_ = true;
}

void LoadConversion::list(const std::vector<LoadedNode>& nodes,
                          const std::vector<float>& values) const {
  if (READ.PRINTUNIT < 1) return;
  const int coordinates = meaning_.coordinates;
  std::string name(LOADINTERP[meaning_.interpretation]);
  name.resize(11, ' ');
  const std::string way = load_->perNode > 0      ? "NODEWISE  "
                          : load_->perElement > 0 ? "UNIFORM   "
                                                  : "          ";
  const std::string axes = coordinates == geometryCoordinates ? "HYPER"
                           : coordinates == globalCoordinates ? "GLOBA"
                           : coordinates > 0                  ? "TRANS"
                                                              : "     ";
  printUnder(READ.PRINTUNIT, "(/,1X,I8,2X,2I8,2X,A,2X,A,2X,A,1X,A,1X,A)",
             {element_.number, meaning_.loadCase, slot_,
              std::string(isSurface() ? "SURFACE   " : "LINE      "), way, name, axes,
              coordinates > 0 ? integerColumns(coordinates, 5) : std::string(5, ' ')});
  // Three values for a node are a vector and one is a pressure. An empty list of nodes must not
  // reach the division.
  const std::size_t each = nodes.empty() ? 0 : values.size() / nodes.size();
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    const int number = nodeAt(nodes[i].node).number;
    const std::size_t at = i * each;
    if (each == 3) {
      printUnder(READ.PRINTUNIT, "(1X,8X,2X,4X,'NODE',I8,2X,1P,3E12.3)",
                 {number, values[at], values[at + 1], values[at + 2]});
    } else if (each == 1) {
      printUnder(READ.PRINTUNIT, "(1X,8X,2X,4X,'NODE',I8,2X,1P,E12.3)", {number, values[at]});
    }
  }
}

template <class Load>
int LoadConversion::store(const Load& load, const std::vector<LoadedNode>& nodes) {
  if (const int status = READ.store(load); status != 0) return status;
  // Counted only after the record is stored, so a load that is neglected later on does not also
  // count as wrongly turned.
  if (isTurnedWrongly_) READ.leaveOut("directions of distributed loads");
  list(nodes, load.values);
  return 0;
}

// --- values of the packet -----------------------------------------------------------------------

float LoadConversion::valueOfGroup(std::size_t component, int group) const {
  // Groups count from 1; group 0 stands for a node without values and gives 0.
  if (group < 1 || !isPresent(component)) return 0;
  // The file has only the present components, group after group, so the place depends on how many
  // present ones come before. With components 0 and 2 present, component 2 of group 2 is at 1 * 2
  // + 1 = 3, the fourth value.
  const std::size_t at =
      static_cast<std::size_t>(group - 1) * componentsPresent() + componentsPresent(component);
  return at < load_->values.size() ? load_->values[at] : 0.0F;
}

bool LoadConversion::hasMoments() const {
  // Within a group the forces come first, so a place in the group from `forces` on is a moment.
  // Without components size is 0, but then takeLoad left no values either and the remainder is
  // never taken.
  const std::size_t size = componentsPresent(), forces = componentsPresent(3);
  for (std::size_t i = 0; i < load_->values.size(); ++i)
    if (i % size >= forces && load_->values[i] != 0) return true;
  return false;
}

// Values for each node, beside those for the whole element, which hold.
bool LoadConversion::hasFurtherValues() const {
  // Starts at the second group and compares it and the later ones with the first. 5 followed by 5,
  // 5, 5 loses nothing; 5 followed by 5, 6, 5 does.
  const std::size_t size = componentsPresent();
  for (std::size_t i = size; load_->perElement > 0 && i < load_->values.size(); ++i)
    if (load_->values[i] != load_->values[i % size]) return true;
  return false;
}

float LoadConversion::value(std::size_t component, const LoadedNode& node) const {
  // A value for the whole element wins over those at the nodes. Otherwise a node with two groups
  // gets their mean: 2 and 4 give 3.
  if (load_->perElement > 0) return valueOfGroup(component, 1);
  const float first = valueOfGroup(component, node.group1);
  return node.group2 == 0 ? first : (first + valueOfGroup(component, node.group2)) / 2;
}

Vector LoadConversion::vector(const LoadedNode& node) const {
  return {value(0, node), value(1, node), value(2, node)};
}

// A vector load takes only the size of what the file has.
void LoadConversion::tellLostSigns() {
  // With several components the signs belong to a direction that is lost anyway. With one number,
  // asInterpreted takes its length: -3 along (0, 0, 1) becomes (0, 0, 3), which the user should
  // know.
  const bool isOneNumber = componentsPresent(3) == 1 && componentsPresent() == 1;
  if (!isOneNumber || std::ranges::none_of(load_->values, [](float value) { return value < 0; }))
    return;
  say(asLost(0), {"Load is applied with its absolute value in vector direction", elementAndSlot},
      element_.number, slot_);
  READ.leaveOut("signs of loads along a vector");
}

// --- places and directions ----------------------------------------------------------------------

ModelNode LoadConversion::nodeAt(int place) const {
  // Places count from 1, as do internal numbers. A place without a node gives an empty ModelNode,
  // which keeps the index from falling below 0.
  const int internal = element_.nodes[place - 1];
  return internal > 0 ? READ.nodes[internal - 1] : ModelNode{};
}

int LoadConversion::findGeometry() {
  return meaning_.coordinates == geometryCoordinates
             ? NEUBHX(READ, element_.internal, order_, geometry_)
             : 0;
}

// A little inside: at a corner the directions may not be defined.
void LoadConversion::placeNodes(const std::vector<LoadedNode>& nodes) {
  // The second factor is 1 less 0.999 as single precision has it, so the two weights add up to 1.
  // Points at 0 and 10 move to about 0.005 and 9.995.
  constexpr float towardsNode = 0.999F, towardsCentre = 0.0009999871F;
  points_.clear();
  Vector centre{};
  for (const LoadedNode& node : nodes) {
    // In geometryCoordinates the points are parameters on the patch or hyperpatch, not places in
    // space. findGeometry must have filled geometry_ before.
    points_.push_back(meaning_.coordinates == geometryCoordinates
                          ? geometry_.parameters[node.node - 1]
                          : nodeAt(node.node).position);
    VADD(centre, points_.back(), 3, centre);
  }
  // Up to here centre is the plain sum of the unmoved points, which is why they are moved in a
  // second loop. The division needs at least one node.
  VSCALE(centre, towardsCentre / static_cast<float>(nodes.size()), 3, centre);
  for (Vector& point : points_) {
    VSCALE(point, towardsNode, 3, point);
    VADD(point, centre, 3, point);
  }
}

int LoadConversion::findDirections(std::size_t at, const LoadedNode& node, Directions& directions) {
  // Stays in force when neither branch below applies.
  directions = globalDirections;
  const int coordinates = meaning_.coordinates;
  int status = 0;
  std::string name = "GLOBAL";
  if (coordinates == geometryCoordinates) {
    status = NEUBHT(points_[at], geometry_.kind, geometry_.coefficients, directions);
    name = geometry_.kind == patchGeometry ? "PATCH" : "HYPERPATCH";
  } else if (coordinates > 0) {
    status = PAULDR(READ, coordinates, points_[at], directions);
    name = std::to_string(coordinates);
  }
  // A negative status ends the run. A positive one is only told: the load goes on with the
  // directions as they are, and store counts it.
  if (status <= 0) return status;
  const int nodeNumber = nodeAt(node.node).number;
  say(asLost(0),
      {"Load transformation problems for element $$$$$$$$",
       isSurface() ? "node $$$$$$$$ loadcase $$$$$$$ transformation $$$$$$$$$$$"
                   : "loadcase $$$$$$$ node $$$$$$$ transformation $$$$$$$$$$"},
      element_.number, isSurface() ? nodeNumber : slot_, isSurface() ? slot_ : nodeNumber, name);
  isTurnedWrongly_ = true;
  return 0;
}

Vector LoadConversion::asInterpreted(const Vector& values, const Directions& directions) const {
  Vector scaled = meaning_.components, global{};
  // A vector load takes the length of the values along the given components, other loads multiply
  // component by component. Values (3, 0, 4) with components (0, 0, 1) give (0, 0, 5) as a vector
  // load and (0, 0, 4) as a component load.
  const float length = VLENGT(3, values);
  for (std::size_t i = 0; i < scaled.size(); ++i)
    scaled[i] *= meaning_.interpretation == vectorLoads ? length : values[i];
  MMULT(directions, scaled, global, 3, 3, 1);
  return global;
}

// --- surface loads ------------------------------------------------------------------------------

int LoadConversion::surfaceType() const {
  switch (meaning_.interpretation) {
    case normalLoads:
      return pressures;
    case hydroLoads:
      return waterPressure;
    default:
      return vectors;
  }
}

// Component loads may have several forces and do not use the face. The others go through
// normalValue, which needs a single force, and on a solid a face that faceNormals has: face 7
// would read past its end.
void LoadConversion::checkSurfaceLoad() {
  if (meaning_.interpretation == componentLoads) return;
  if (const std::size_t present = componentsPresent(3); present != 1) {
    say(asLost(0), {"Surface loads on are neglected for", elementAndSlot}, element_.number, slot_);
    neglect();
    say(asText,
        {"Number of load components is $$$$$$$$ but",
         "must be = 1 if NORMAL, VECTOR or HYDRO pressure"},
        present);
  } else if (isSolid() && (load_->face < 0 || load_->face > 6)) {
    say(asLost(0),
        {"NORMAL or HYDRO pressure on solid is neglected for", elementAndSlot,
         "Illegal face number $$$$$$ ( must be in range 1 to 6)"},
        element_.number, slot_, load_->face);
    neglect();
  }
}

// A value of a load that is normal to the face. A pressure points along an axis of the element, and
// is turned towards the outside. Other components than the normal one are told.
float LoadConversion::normalValue(std::size_t component, float value) {
  // Shells, and solids with face 0, take the third component with sign 1.
  const int face = isSolid() ? load_->face : 0;
  const FaceNormal normal = face == 0 ? FaceNormal{shellNormal, 1} : faceNormals[face - 1];
  if (component != normal.component) isTractional_ = true;
  const bool isPressure = meaning_.interpretation != vectorLoads;
  // Pressures and water directions keep their sign, turned by that of the face. A vector load
  // keeps only its size.
  return isPressure ? normal.sign * value : std::abs(value);
}

Vector LoadConversion::surfaceValues(const LoadedNode& node) {
  Vector values{};
  for (std::size_t i = 0; i < values.size(); ++i) {
    if (!isPresent(i)) continue;
    values[i] = value(i, node);
    if (meaning_.interpretation == componentLoads) continue;
    if (meaning_.interpretation == hydroLoads) {
      // For water pressure the value is no size but a direction, and small deviations are rounded
      // off: 0.8 passes as 1, while 0.4 becomes 0 and the load is neglected. The caller must then
      // drop the values returned.
      const float direction = std::nearbyint(values[i]);
      if (std::abs(direction) != 1) {
        say(asLost(0),
            {"HYDRO pressure is neglected for", elementAndSlot,
             "HYDRO pressure direction information must be +1 or -1 only"},
            element_.number, slot_);
        neglect();
        return values;
      }
      values[i] = direction;
    }
    values[i] = normalValue(i, values[i]);
  }
  return values;
}

// A shell has one face: a load on the whole element need not name it.
std::array<std::int8_t, 8> LoadConversion::cornersOfSurface() const {
  // Works on a copy, as the kept load serves further slots. With a value for the whole element and
  // flags 00000000, a triangle gets 11100000 and another shell 11110000, so that PAUSID has
  // corners to go by.
  std::array<std::int8_t, 8> flags = load_->nodes;
  const bool namesNone = std::ranges::none_of(flags, [](int flag) { return flag > 0; });
  if (!isSolid() && load_->perElement > 0 && namesNone)
    std::fill_n(flags.begin(), shape_ == triaShape ? 3 : 4, std::int8_t{1});
  return flags;
}

int LoadConversion::convertSurfaceLoad() {
  if (const int status = findGeometry(); status != 0) return status;
  constexpr std::string_view neglected = "Surface loads are neglected for";
  if (isBar()) {
    say(asLost(0), {neglected, elementAndSlot, "Element type not implemented"}, element_.number,
        slot_);
    neglect();
    return 0;
  }
  int side = 0;
  std::vector<LoadedNode> nodes;
  if (PAUSID(element_.type, cornersOfSurface(), side, nodes) != 0) {
    say(asLost(0), {neglected, elementAndSlot, "Non-consistent side information"}, element_.number,
        slot_);
    neglect();
    return 0;
  }
  checkSurfaceLoad();
  if (isNeglected_) return 0;

  constexpr int middleSurface = 2;
  // On a solid the side found by PAUSID stands. A shell takes the surface chosen for the load
  // case, and the middle one when that is 0.
  if (!isSolid()) side = meaning_.surface == 0 ? middleSurface : meaning_.surface;
  // Must come before the list is cut to one node: the centre is taken from all loaded nodes.
  // points_[i] belongs to nodes[i], so the order must not change afterwards.
  placeNodes(nodes);
  const int type = surfaceType();
  if (type == waterPressure) nodes.resize(1);
  BEUSLO record{meaning_.loadCase, type, 0, element_.internal, side, {}, {}};
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    Directions directions{};
    if (const int status = findDirections(i, nodes[i], directions); status != 0) return status;
    const Vector values = surfaceValues(nodes[i]);
    // surfaceValues may have neglected the load at this node. The unfinished record is dropped
    // with the values gathered so far.
    if (isNeglected_) return 0;
    if (type == vectors) {
      const Vector global = asInterpreted(values, directions);
      record.values.insert(record.values.end(), global.begin(), global.end());
    } else {
      // checkSurfaceLoad let exactly one force through and the other two are 0, so the sum is that
      // force.
      record.values.push_back(values[0] + values[1] + values[2]);  // one of them is present
    }
  }
  // A pressure needs the normal component, so a load along another one is dropped. A vector load
  // has its own direction and loses nothing but the component's meaning; it is told and stored.
  // Component loads do not set the flag.
  if (isTractional_) {
    constexpr std::string_view place = "element number $$$$$$$$ loadcase $$$$$$$$ face number $$$$";
    if (type != vectors) {
      say(asLost(0), {"Non-zero tractional load is found for NORMAL/HYDRO load", place},
          element_.number, slot_, load_->face);
      neglect();
      return 0;
    }
    say(asHarmless,
        {"Non-zero tractional load is found for VECTOR loadcase", place,
         "Load is applied with its absolute value in vector direction"},
        element_.number, slot_, load_->face);
  }
  return store(record, nodes);
}

// --- line loads ---------------------------------------------------------------------------------

// Their values stand along the local axes; the chosen interpretation does not apply.
int LoadConversion::convertBeamLoad() {
  // No geometry or points are needed here, since the local axes hold along the whole beam.
  BeamAxes axes;
  if (const int status = findBeamAxes(READ, element_.internal, axes); status != 0) return status;
  if (!axes.isDefined) {
    say(asError, {"Element transformation is missing", elementAndSlot}, element_.number, slot_);
    READ.leaveOut("loads on beams without local axes");
    return 0;
  }
  const bool isAtEnd1 = load_->nodes[0] > 0, isAtEnd2 = load_->nodes[1] > 0;
  // The groups in the file follow the flagged ends. With both flagged they are 1 and 2; with only
  // end 2 flagged, end 1 has group 0 and so the value 0, and end 2 has group 1. A value for the
  // whole element goes to both ends regardless.
  const LoadedNode first{1, isAtEnd1 ? 1 : 0, 0};
  const LoadedNode last{static_cast<int>(element_.nodes.size()),
                        isAtEnd2 ? 1 + (isAtEnd1 ? 1 : 0) : 0, 0};
  std::vector<LoadedNode> nodes{first, last};
  std::vector<Vector> local{vector(first), vector(last)};
  // The packet tells nothing of a middle node, so it gets the mean of the ends: 2 and 4 give 3.
  // The mean must be taken before the insertion, while local[1] is still the far end.
  if (element_.nodes.size() == 3) {
    Vector middle{};
    VADD(local[0], local[1], 3, middle);
    VSCALE(middle, 0.5F, 3, middle);
    local.insert(local.begin() + 1, middle);
    nodes.insert(nodes.begin() + 1, LoadedNode{2});
  }
  BELOAD1 record;
  record.loadCase = meaning_.loadCase;
  record.element = element_.internal;
  for (const Vector& values : local) {
    Vector global{};
    // From local to global, the reverse of what PAPP06 does with the transposed directions.
    MMULT(axes.directions, values, global, 3, 3, 1);
    record.values.insert(record.values.end(), global.begin(), global.end());
  }
  return store(record, nodes);
}

int LoadConversion::convertLineLoad() {
  if (const int status = findGeometry(); status != 0) return status;
  int line = 0;
  std::vector<LoadedNode> nodes;
  if (NEUBLI(element_.type, load_->nodes, line, nodes) != 0) {
    say(asLost(0),
        {"Line loads are neglected for", elementAndSlot, "Non-consistent line information"},
        element_.number, slot_);
    neglect();
    return 0;
  }
  // What remains after this are vector and component loads, the two kinds that asInterpreted can
  // turn into global values.
  if (meaning_.interpretation == normalLoads || meaning_.interpretation == hydroLoads) {
    say(asLost(0), {"Line loads neglected for a NORMAL/HYDRO load case", elementAndSlot},
        element_.number, slot_);
    neglect();
    return 0;
  }
  placeNodes(nodes);
  BELLO2 record{meaning_.loadCase, 0, 0, element_.internal, line, {}, {}};
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    Directions directions{};
    if (const int status = findDirections(i, nodes[i], directions); status != 0) return status;
    // Three global values for each node, in the order in which NEUBLI gave the nodes.
    const Vector global = asInterpreted(vector(nodes[i]), directions);
    record.values.insert(record.values.end(), global.begin(), global.end());
  }
  return store(record, nodes);
}

// --- the loads ----------------------------------------------------------------------------------

int LoadConversion::convertForSlot() {
  // Without this, a load neglected for one slot would be neglected for the rest of the chain as
  // well.
  isNeglected_ = isTractional_ = isTurnedWrongly_ = false;
  countLoad(slot_, isSurface() ? surfaceLoads : isBar() ? beamLoads : lineLoads);
  // No record is made of moments, so nothing is left to convert. convert has already told of those
  // that are not zero.
  if (componentsPresent(3) == 0) return 0;  // moments alone
  switch (meaning_.interpretation) {
    case omittedLoads:
      return 0;
    case gravityLoads:
    case temperatureLoads:
      say(asHarmless, {"Line/surface loads on are neglected for", elementAndSlot}, element_.number,
          slot_);
      say(asText, "No element loads must exist for the $$$$$$$$$$$ loadcase",
          LOADINTERP[meaning_.interpretation]);
      return 0;
    default:
      // Beams are excepted because convertBeamLoad keeps the signs.
      if (meaning_.interpretation == vectorLoads && !isBar()) tellLostSigns();
      if (isSurface()) return convertSurfaceLoad();
      return isBar() ? convertBeamLoad() : convertLineLoad();
  }
}

int LoadConversion::convert(const KeptLoad& load) {
  load_ = &load;
  if (const int status = READ.fetch({load.element}, element_); status != 0) return status;
  int configuration = 0, nodes = 0;
  // Sets shape_ and order_, on which the methods for the slots rely. An unknown type ends the run
  // instead of skipping the load.
  if (ELBPAT(element_.type, shape_, configuration, nodes, order_) != 0 || shape_ == noShape) {
    say(asError, "Unknown KAVEL element type $$$$$$", element_.type);
    return READ.report(fatalInconsistency, "ELBPAT", GELMNT1::datatype);
  }
  // Moments and further values are a matter of the load itself, so they are told once here and not
  // again for each slot.
  if (hasMoments()) {
    say(asLost(0), "Distributed moments on element $$$$$$$$ are not translated", element_.number);
    READ.leaveOut("distributed moments");
  }
  if (hasFurtherValues()) {
    say(asLost(0), "Values at the nodes of element $$$$$$$$ are neglected", element_.number);
    READ.leaveOut("values of distributed loads at nodes");
  }
  bool hasUse = false;  // a load case that can have loads on elements
  // One load may serve several load cases: slots are chained by `next`, and 0 ends the chain.
  // meaning_ must be renewed first in the body, as the step to the next slot reads it.
  for (slot_ = load.loadSet; slot_ != 0; slot_ = meaning_.next) {
    meaning_ = LCSLOTS[slot_];
    const int interpretation = meaning_.interpretation;
    // Relies on the enumerators: the interpretations from normalLoads to hydroLoads must stay
    // together, with none between them that takes no element loads.
    hasUse = hasUse || (interpretation >= normalLoads && interpretation <= hydroLoads);
    if (const int status = convertForSlot(); status != 0) return status;
  }
  if (!hasUse) READ.leaveOut("distributed loads in other load cases");
  return 0;
}

int LoadConversion::run() {
  const auto kept = static_cast<int>(READ.keptLoads.size());
  say(asText, {" ", "Processing $$$$$$$$ line/surface loads"}, kept);
  printUnder(READ.PRINTUNIT, "(/,3X,'ELEM-NO',2X,'KAVEL-LC',2X,'PATRAN-LC',2X,' TYPE ',/)", {});
  int processed = 0, status = 0;
  // The first failure ends the loop, but the totals below are still printed and the status is
  // returned after them. The count includes the load that failed.
  for (const KeptLoad& load : READ.keptLoads) {
    ++processed;
    if (status = convert(load); status != 0) break;
  }
  printUnder(READ.PRINTUNIT, "(/,3X,'TOTAL NUMBER OF LINE/SURFACE LOADS =',I8,/)", {processed});
  say(asText, "Number of line/surface loads processed $$$$$$$", processed);
  if (processed != kept) {
    say(asError, "Not all of the $$$$$$$$ instances in packet 6", kept);
  }
  return status;
}

}  // namespace

// To be called once the packets have been read. The kept loads are not removed, so a second call
// would store their records again.
int NEUBLE(ReadState& READ) { return LoadConversion(READ).run(); }

}  // namespace quandel
