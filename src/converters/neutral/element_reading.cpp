// element_reading.cpp: from the cards of an element packet to an element of the model.
#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "converters/far_places.h"
#include "converters/neutral/element_packets.h"
#include "converters/neutral/element_shapes.h"
#include "converters/neutral/read_state.h"
#include "foundation/elements/kavel_types.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

using Point = std::array<float, 3>;

constexpr std::size_t beamEnds = 2;

// The cardinal point of the section that lies on the line between the nodes: 5 is its middle, 10
// its centroid, 0 none in particular. Others, such as 8 above the middle, move the beam.
bool isAtCentre(int cardinalPoint) {
  return cardinalPoint == 0 || cardinalPoint == 5 || cardinalPoint == 10;
}

// What the cards say.
struct ElementAsRead {
  // nodes is the count on the card and not always the size of identifiers: a bar from INTERGRAPH
  // keeps two of them whatever the count says.
  int nodes = 0, configuration = 0, property = 0, congruent = 0;
  ExactPlace orientation{};
  int orientationNode = 0;  // 0: the point tells it
  std::vector<int> identifiers;
  std::array<int, beamEnds> pinFlags{};
  // offPoint stays 0 for the cardinal points that isAtCentre() accepts, so another value in it is
  // a shift of the beam, which tellAttributes() reports as neglected.
  int rotate = 0, reflect = 0, offPoint = 0;  // INTERGRAPH
  // For bars these are taken as coordinates of the shifted ends, three for each end, and not as
  // offsets; addOffsets() forms the difference from the nodes.
  std::vector<double> offsetEnds;
};

// Reads one element. read() runs the steps in a fixed order, and they hand their results on
// through the fields: the cards give the type and node order, these give the nodes and end
// positions, and from the positions come offsets and then axes. A nonzero status from a step ends
// the reading, while data that is merely lost gets a message and a count and the element goes on.
// The records are built up in the fields and stored together by storeAll().
class ElementReader {
 public:
  explicit ElementReader(ReadState& state) : READ(state), number_(state.HEADER.ID) {}
  int read();

 private:
  bool isBar() const { return READ.HEADER.IV == barShape; }
  bool isBeam() const { return isBar() && cards_.configuration == beamConfiguration; }
  bool isMass() const {
    return isBar() && (cards_.configuration == nodeMassConfiguration ||
                       cards_.configuration == massConfiguration);
  }

  int takeCards();
  void tellAttributes();
  bool findType();
  void findLineElement();
  int findNodes();
  void checkNodes();
  int storeNodeMass();
  void addReleases();
  int releasesOf(int pinFlag);
  void addOffsets();
  void addAxes();
  void takeOrientationNode();
  void addBeamAxes();
  int storeAll();
  void list() const;

  // Tells that something of this element is lost, and counts it unless the kind is empty.
  void leaveOut(std::string_view line, std::string_view kind);

  ReadState& READ;
  int number_;
  ElementAsRead cards_;
  NodeOrder order_{};
  GELMNT1 element_;
  GELREF1 references_;
  // Places from 0. A bar with three nodes has its second end at place 2, since its middle node
  // stands between the ends; findNodes() sets that.
  std::array<std::size_t, beamEnds> endPlaces_{0, 1};  // in GELMNT1
  ExactPlace origin_{};  // of the ends: the first node where it lies far away
  // Counted from origin_ in single precision. They begin as the node positions, and addOffsets()
  // moves them to the shifted ends.
  std::array<Point, beamEnds> ends_{};
  std::vector<BELFIX> fixations_;
  std::vector<GECCEN> offsets_;
  GUNIVEC normal_;  // number 0: none
};

void ElementReader::leaveOut(std::string_view line, std::string_view kind) {
  say(kind.empty() ? asHarmless : asLost(0), {line, "for element number $$$$$$$$"}, number_);
  if (!kind.empty()) READ.leaveOut(kind);
}

// --- cards --------------------------------------------------------------------------------------

int ElementReader::takeCards() {
  constexpr int mostNodes = 1000, mostOffsets = 1000;
  CardReader& cards = READ.cards;
  cards.next();
  // The card is taken field by field, so the order of this list is the order on the card.
  for (int* field : {&cards_.nodes, &cards_.configuration, &cards_.property, &cards_.congruent})
    *field = cards.integer();
  for (double& value : cards_.orientation) value = cards.exactReal();
  if (cards.status() != 0) return READ.cardFailure("PAGP02", "GELMNT1");
  // Both counts size vectors below, so they are checked before anything is allocated. A negative
  // N1 passes and means no offsets, because they are read only for a count above 0.
  if (cards_.nodes < 0 || cards_.nodes > mostNodes || READ.HEADER.N1 > mostOffsets) {
    say(asFault, "Element number $$$$$$$$ has $$$$$$$$ nodes and $$$$$$$$ offsets", number_,
        cards_.nodes, READ.HEADER.N1);
    return READ.inconsistent("PAGP02", "GELMNT1");
  }

  cards_.identifiers.resize(cards_.nodes);
  // These bars have three identifiers, of which the last is the orientation node and not a node of
  // the element, and then seven attributes.
  if (isBar() && READ.isIntergraph()) {
    std::array<int, 3> identifiers{};
    std::array<int, 7> attributes{};  // Reli, Relj, DesignType, Rotate, Reflect, CardPnt, Ph_Id
    cards.integers(identifiers);
    cards.moreIntegers(attributes);
    cards_.identifiers.assign(identifiers.begin(), identifiers.begin() + beamEnds);
    cards_.orientationNode = identifiers.back();
    cards_.pinFlags = {attributes[0], attributes[1]};
    cards_.rotate = attributes[3];
    cards_.reflect = attributes[4];
    cards_.offPoint = isAtCentre(attributes[5]) ? 0 : attributes[5];
  } else {
    cards.integers(cards_.identifiers);
    if (isBar()) {
      cards.moreIntegers(cards_.pinFlags);
      // For the other bars the orientation node stands in the packet header and not on the cards.
      cards_.orientationNode = READ.HEADER.N2;
    }
  }
  if (READ.HEADER.N1 > 0) {
    cards_.offsetEnds.resize(READ.HEADER.N1);
    cards.reals(std::span(cards_.offsetEnds));
  }
  return cards.status() == 0 ? 0 : READ.cardFailure("PAGP02", "GELMNT1");
}

void ElementReader::tellAttributes() {
  // From configuration 10 on, addAxes() uses this number for bars as the reference to their axes,
  // so there it is not reported as neglected.
  if (!READ.isIntergraph() && cards_.congruent > 0 && cards_.configuration < 10) {
    say(asHarmless, "Congurent element $$$$$$$$ is neglected for element number $$$$$$$$",
        cards_.congruent, number_);
  }
  const std::pair<std::string_view, int> attributes[] = {
      {"Rotate", cards_.rotate}, {"Reflect", cards_.reflect}, {"CardPnt", cards_.offPoint}};
  // Only a bar from INTERGRAPH fills these three; for other elements they are 0 and the loop says
  // nothing.
  for (const auto& [name, value] : attributes) {
    if (value == 0) continue;
    say(asError, "Attribute $$$$$$$$$$$ neglected for element number $$$$$$$$", name, number_);
    READ.leaveOut("attributes of line elements");
  }
  if (cards_.pinFlags[0] <= 0 && cards_.pinFlags[1] <= 0) return;
  say(asText, "Pin flags are encountred for element number $$$$$$$$", number_);
}

// --- type and nodes -----------------------------------------------------------------------------

// INTERGRAPH tells bars apart by the line element code, and gives all of them two nodes.
void ElementReader::findLineElement() {
  const int code = READ.HEADER.N3;
  order_ = {1, 2};
  // With configuration 0 isBeam() is false, so trusses, springs and dampers get neither end
  // releases nor beam axes. Only the codes for beams set it to beamConfiguration.
  cards_.configuration = 0;
  element_.type = kavelBeam;
  switch (code) {
    case 0:
    case 1:
    case 2:
    case 9:
      cards_.configuration = beamConfiguration;
      break;
    case 3:
      element_.type = kavelTruss;
      break;
    case 4:
      element_.type = kavelAxialSpring;
      break;
    case 5:
      element_.type = kavelAxialDamper;
      break;
    default:
      say(asError,
          {"No corresponding KAVEL element found", "for element number $$$$$$$$ with INTERGRAPH",
           "LINE element code $$$$$, saved as a beam"},
          number_, code);
      READ.leaveOut("line element codes");
  }
  if (cards_.nodes > static_cast<int>(beamEnds))
    leaveOut("Further nodes are neglected", "nodes of line elements");
}

// False when there is none: the element is ignored.
bool ElementReader::findType() {
  if (READ.isIntergraph() && isBar()) {
    findLineElement();
    return true;
  }
  const int shape = READ.HEADER.IV;
  // Success also bounds the node count: a row of the table matches it exactly and has at most 20
  // nodes, so order_ has an entry for each identifier that findNodes() goes through.
  if (PATELB(shape, cards_.nodes, cards_.configuration, element_.type, order_) == 0) return true;
  say(asError,
      {"No corresponding KAVEL element found", "for element number $$$$$$$$ with",
       "SHAPE/NODES/CONFIG as $$$$$/$$/$$", "Trying default configuration instead"},
      number_, shapeName(shape), cards_.nodes, cards_.configuration);
  // Shape and node count stay as read. A quadrilateral with 4 nodes and configuration 7 has no
  // row, but with 1 it becomes kavelQuadrilateral; with 9 nodes the second search fails too and
  // the element is ignored.
  cards_.configuration = 1;
  if (PATELB(shape, cards_.nodes, cards_.configuration, element_.type, order_) == 0) {
    READ.leaveOut("configurations of elements");
    return true;
  }
  say(asError, "Element number $$$$$$$$ ignored", number_);
  return false;
}

// What the element needs of its nodes.
void ElementReader::checkNodes() {
  constexpr int turning[] = {kavelBeam,      kavelCurvedBeam,    kavelQuadrilateral, kavelTriangle,
                             kavelTriangle6, kavelQuadrilateral8};  // beams and shells
  // A missing node is a 0 in the list. The element is still stored; the loops below skip the 0, as
  // it would index the node table before its beginning.
  if (std::ranges::count(element_.nodes, 0) > 0)
    leaveOut("A node is missing", "elements that lack nodes");
  for (const int node : element_.nodes)
    if (node > 0 && READ.nodes[node - 1].freedoms == 0) READ.missing.addWithoutFreedoms(node);
  // Only the listed types need rotations at their nodes; a node with fewer than six freedoms is
  // noted once for each place it has in the element.
  if (std::ranges::count(turning, element_.type) == 0) return;
  constexpr int allFreedoms = 6;
  for (const int node : element_.nodes)
    if (node > 0 && READ.nodes[node - 1].freedoms < allFreedoms) READ.missing.needRotations(node);
}

int ElementReader::findNodes() {
  const std::vector<int>& identifiers = cards_.identifiers;
  // Starts with zeros, so that a place whose identifier is below 1 keeps the 0 that stands for a
  // missing node.
  element_.nodes.assign(identifiers.size(), 0);
  for (std::size_t j = 0; j < identifiers.size(); ++j) {
    if (identifiers[j] < 1) continue;
    // order_ counts places from 1. For a curved beam it is 1, 3, 2, so that file nodes 11, 12, 13
    // are put down as 11, 13, 12 with the middle node between the ends.
    const auto place = static_cast<std::size_t>(order_[j] - 1);
    const int status = READ.findNode(identifiers[j], "GELMNT1", element_.nodes[place]);
    if (status != 0) return status;
  }
  if (!isBar()) return 0;
  std::vector<int>& nodes = element_.nodes;
  int usual = 0;
  // usual is the node count of the type itself, which may be 1 although the table describes the
  // bar with two nodes.
  const bool hasOneNode = ELTNND(element_.type, usual) == 0 && usual == 1;
  if (hasOneNode) {  // the file repeats it, or has 0 for the second one
    if (nodes[1] != 0 && nodes[1] != nodes[0])
      leaveOut("Second node is neglected", "nodes of line elements");
    nodes.resize(1);
  }
  if (nodes.size() == 3) endPlaces_[1] = 2;
  for (std::size_t end = 0; end < beamEnds; ++end) {
    const std::size_t place = endPlaces_[end];
    if (place >= nodes.size() || nodes[place] <= 0) continue;
    const ExactPlace position = READ.exactPlace(nodes[place]);
    // Only the first end sets the origin, and both ends are counted from it. Single precision has
    // steps of about 0.016 near 200000, so coordinates that large would spoil the differences
    // between the ends.
    if (end == 0) origin_ = originNear(position);
    ends_[end] = countedFrom(origin_, position);
  }
  return 0;
}

// Its masses come with the property, which the first one tells until then.
int ElementReader::storeNodeMass() {
  const int internal = element_.nodes.front();
  BNMASS mass{internal, {}};
  if (internal > 0) mass.masses.resize(READ.nodes[internal - 1].freedoms);
  // The minus sign marks the value as a property number and not a mass: property 7 is put down as
  // -7.
  if (!mass.masses.empty()) mass.masses.front() = static_cast<float>(-cards_.property);
  bool isStored = false;
  ++READ.nodeMasses;
  const int status = READ.storeIfNew(mass, isStored);
  // What gets past this line is a mass for a node that already has one. The first one is kept and
  // this one is counted as left out, without a failure.
  if (status != 0 || isStored) return status;
  say(asError,
      {"Node mass element $$$$$$$$ ignored for node $$$$$$$$",
       "since a node may have only one mass specification"},
      number_, cards_.identifiers.front());
  READ.leaveOut("node masses");
  return 0;
}

// --- ends of beams ------------------------------------------------------------------------------

// The number of the fixation that a pin flag stands for, 0 for none.
int ElementReader::releasesOf(int pinFlag) {
  if (pinFlag == 0) return 0;
  BELFIX fixation;
  // The upper bound keeps out numbers of more than six digits, which the loop would cut off;
  // negative flags are no codes either.
  bool isCode = pinFlag > 0 && pinFlag <= 111111;
  int digits = pinFlag;
  // Goes from the last digit, which belongs to the sixth freedom, to the first. Flag 11 counts as
  // 000011: the last two freedoms get 0, which releases them, and the first four get 1.
  for (std::size_t freedom = 6; freedom-- > 0; digits /= 10) {
    isCode = isCode && digits % 10 <= 1;
    fixation.values[freedom] = digits % 10 == 0 ? 1.0F : 0.0F;
  }
  if (!isCode) {
    leaveOut("A pin flag that is not made of 0 and 1 is neglected", "end releases");
    return 0;
  }
  // Numbered only after the check, so a rejected flag uses up no number.
  fixation.number = ++READ.fixations;
  fixations_.push_back(fixation);
  return fixation.number;
}

void ElementReader::addReleases() {
  if (cards_.pinFlags == std::array<int, beamEnds>{}) return;
  if (!isBeam()) return leaveOut("Element end releases are neglected", "end releases");
  GELREF1::Reference& fixation = references_.fixation;
  // One entry for each node, so the middle node of a curved beam keeps 0, as does an end without
  // releases.
  fixation.perNode.resize(element_.nodes.size());
  for (std::size_t end = 0; end < beamEnds; ++end)
    fixation.perNode[endPlaces_[end]] = releasesOf(cards_.pinFlags[end]);
  // The common number -1 goes with numbers given per node. If no flag was usable, the list is
  // emptied again and the reference stays as if there had been no flags.
  if (!fixations_.empty())
    fixation.common = -1;
  else
    fixation.perNode.clear();
}

void ElementReader::addOffsets() {
  if (cards_.offsetEnds.empty()) return;
  // Other programs may have values of another kind there.
  const bool arePlaces = isBar() && cards_.offsetEnds.size() % 3 == 0;
  if (!arePlaces) return leaveOut("Element eccentricities are neglected", "eccentricities");
  GELREF1::Reference& eccentricity = references_.eccentricity;
  eccentricity.common = -1;
  eccentricity.perNode.resize(element_.nodes.size());
  for (std::size_t end = 0; end < beamEnds; ++end) {
    const std::size_t place = endPlaces_[end], from = 3 * end;
    // Skips the second end of an element cut down to one node, and an end for which there are no
    // three values left.
    if (place >= element_.nodes.size() || from + 3 > cards_.offsetEnds.size()) continue;
    ExactPlace exact{};
    std::copy_n(cards_.offsetEnds.begin() + from, 3, exact.begin());
    const Point position = countedFrom(origin_, exact);
    // An end that lies exactly on its node has no offset: it uses up no number and its entry stays
    // 0. A node at (10, 0, 0) with an end at (10, 0, 0.5) gets an offset of length 0.5.
    if (position == ends_[end]) continue;  // an offset at the other end only
    GECCEN offset{++READ.eccentricities, {}};
    VSUB(position, ends_[end], 3, offset.vector);
    eccentricity.perNode[place] = offset.number;
    offsets_.push_back(offset);
    // The axes must run between the shifted ends, which is why addOffsets() has to come before
    // addAxes().
    ends_[end] = position;
  }
  if (!offsets_.empty()) return;
  // All ends lie on their nodes, so the -1 set above is taken back with the list.
  eccentricity = {};
}

// --- local axes ---------------------------------------------------------------------------------

void ElementReader::takeOrientationNode() {
  if (cards_.orientationNode <= 0) return;
  const NumberMap::Answer node = READ.nodeNumbers.find(cards_.orientationNode);
  // The node's position replaces the point from the card. If the node is unknown, that point stays
  // in use.
  if (node.outcome == NumberMap::found)
    cards_.orientation = READ.exactPlace(node.internal);
  else
    leaveOut("The node that tells the orientation is not known", "orientation nodes");
}

void ElementReader::addBeamAxes() {
  constexpr float smallest = 1.0E-6F;
  takeOrientationNode();
  Point along{}, aside{}, normal{};
  VSUB(ends_[1], ends_[0], 3, along);
  VSUB(countedFrom(origin_, cards_.orientation), ends_[0], 3, aside);
  // The point and the two ends span a plane, and the axes are kept as the normal to it. A point on
  // the line of the beam spans none.
  VCROSS(along, aside, normal);
  const float length = VLENGT(3, along), distance = VLENGT(3, aside);
  // The cross product is the product of both lengths and the sine of the angle, so the last test
  // looks at the angle alone. With both lengths 1000 the normal has to be longer than 1, which is
  // again a sine above 1.0E-6.
  const bool isDefined = length >= smallest && distance >= smallest &&
                         VLENGT(3, normal) > smallest * length * distance;
  if (!isDefined) {
    say(asHarmless,
        {"Element local coord.system in error", "for element number $$$$$$$$",
         "Norm of longitudinal vector = $$$$$$E$$$", "Norm of XY-plane vector     = $$$$$$E$$$",
         "Local coordinate system is undefined"},
        number_, length, distance);
    // normal_ keeps number 0, so storeAll() writes no unit vector and the element refers to no
    // axes.
    READ.missing.addWithoutAxes(cards_.property);
    return;
  }
  // The point (0, 0, 0) still gives valid axes, but it may also mean that no point was given, so
  // the property is noted.
  if (cards_.orientation == ExactPlace{}) READ.missing.addTowardsOrigin(cards_.property);
  ++READ.unitVectors;
  // The unit vector takes the element's internal number, so an element has at most one and read()
  // must have assigned that number before.
  normal_.number = element_.internal;
  VNORML(normal, 3, normal_.vector);
  references_.axes.common = normal_.number;
}

void ElementReader::addAxes() {
  if (isBeam()) return addBeamAxes();
  if (isBar() && cards_.configuration >= 10) {
    references_.axes.common = std::max(cards_.congruent, 0);
    return;
  }
  const auto& [x, y, z] = cards_.orientation;
  // Compares the squared length, so points within 0.001 of the origin count as none given.
  if (!(x * x + y * y + z * z > 1.0E-6F)) return;
  // A truss turned about itself is the same.
  leaveOut("Element local coord.system is neglected",
           isBar() ? "" : "local coordinate systems of elements");
}

// --- the element --------------------------------------------------------------------------------

int ElementReader::storeAll() {
  // The first failure keeps the records after it from being stored, and its status is the one
  // returned.
  int status = READ.store(element_);
  if (status == 0) status = READ.store(references_);
  if (status == 0 && normal_.number > 0) status = READ.store(normal_);
  for (const BELFIX& fixation : fixations_)
    if (status == 0) status = READ.store(fixation);
  for (const GECCEN& offset : offsets_)
    if (status == 0) status = READ.store(offset);
  return status;
}

void ElementReader::list() const {
  if (READ.PRINTUNIT < 1) return;
  if (READ.isFirstOfType()) {
    printUnder(READ.PRINTUNIT,
               "(/,1X,' ELEM-NO',2X,'PATRAN TYPE','  KAVEL   ','  MAT-NO',' PROP-NO',/)", {});
  }
  std::string code;
  // A type without a code is listed with blanks.
  if (ELTCOD(element_.type, code) != 0) code.clear();
  printUnder(READ.PRINTUNIT, "(1X,I8,2X,A5,'/',I2,'/',I2,2X,A4,'(',I2,')',2I8)",
             {number_, padded(shapeName(READ.HEADER.IV), 5), cards_.nodes, cards_.configuration,
              padded(code, 4), element_.type, references_.material, references_.section.common});
}

// The order matters: findNodes() needs the node order from findType(), and the offsets and axes
// need the end positions from findNodes(). An element without a type returns 0, so that reading
// goes on with the next packet.
int ElementReader::read() {
  if (const int status = takeCards(); status != 0) return status;
  tellAttributes();
  if (!findType()) {
    READ.leaveOutElement(number_);
    return 0;
  }
  if (const int status = findNodes(); status != 0) return status;
  // Leaves before nextElement(), so a node mass uses up no internal element number.
  if (READ.nodeMassSwitch && isBar() && cards_.configuration == nodeMassConfiguration)
    return storeNodeMass();

  checkNodes();
  // The file gives every element a property; that of a mass is its material.
  const int property = cards_.property;
  element_.number = number_;
  // Needed before addAxes(), which reuses the number. Below, property 12 becomes section 12 for
  // most elements and material 12 for a mass, while -12 becomes material 12.
  element_.internal = references_.element = READ.nextElement();
  (property > 0 && !isMass() ? references_.section.common : references_.material) =
      std::abs(property);
  addReleases();
  addOffsets();
  addAxes();
  if (const int status = storeAll(); status != 0) return status;
  list();
  // Registered only after all records are stored, so a failed element is not counted among those
  // read.
  READ.addElement(number_, {number_, element_.type});
  if (property > 0)
    READ.elementsBySection.add(property, element_.internal);
  else
    READ.missing.addWithoutProperty(number_);
  return 0;
}

}  // namespace

// A new reader for each packet, so nothing of one element is carried over to the next.
int PAGP02(ReadState& READ) { return ElementReader(READ).read(); }

}  // namespace quandel
