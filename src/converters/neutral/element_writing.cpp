/*
 * Turns the model's elements and point masses into element packets of a neutral file.
 * writeElements walks the internal numbers with one ElementWriter, whose writeNext fetches an
 * element with its references, fills one ElementCards step by step and hands it to writeCards when
 * no step has failed. What the file can't hold is told in a message, and the element goes on with
 * a default, while a status other than 0 ends the run. Totals gathered over the elements are told
 * after the last one. writeNodeMasses shares writeCards but fills its cards directly.
 */
#include "converters/neutral/element_packets.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <unordered_set>
#include <vector>

#include "converters/far_places.h"
#include "converters/model_losses.h"
#include "converters/neutral/beam_axes.h"
#include "converters/neutral/element_shapes.h"
#include "converters/neutral/write_state.h"
#include "converters/round_sections.h"
#include "converters/turning_axes.h"
#include "foundation/elements/kavel_types.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

using Point = std::array<float, 3>;

// The cards of an element.
struct ElementCards {
  int number = 0, shape = 0, nodes = 0, configuration = 0, property = 0;
  int frame = 0;            // of springs, dampers and masses
  int kindOfEnds = 0;       // N2
  int lineElementCode = 0;  // N3
  ExactPlace orientation{};
  std::vector<int> integers;       // the nodes, then the pin flags of beams
  std::vector<double> offsetEnds;  // both, or none
};

// Writes the header, a card of four integers and the orientation, then the nodes and the offset
// ends. The header announces the number of cards before they follow, so a change to what is
// written here must change that sum, too.
void writeCards(WriteState& state, const ElementCards& element) {
  const int offsets = element.offsetEnds.size();
  // Ten numbers go on a card: 10 nodes give (10 + 9) / 10 = 1 and 11 give 2. Pin flags aren't
  // counted, because a two-node beam has at most five integers (two nodes, a 0 and two flags),
  // which still fit the first card.
  const int nodeCards = std::max(1, (element.nodes + 9) / 10);
  // Offset ends go five values to a card: two ends of three coordinates need (6 + 4) / 5 = 2
  // cards, and no ends need (0 + 4) / 5 = 0.
  state.begin({elementPacket, element.number, element.shape, 1 + nodeCards + (offsets + 4) / 5,
               offsets, element.kindOfEnds, element.lineElementCode});
  CardWriter& cards = state.cards;
  for (const int value : {element.nodes, element.configuration, element.property, element.frame})
    cards.integer(value);
  for (const double value : element.orientation) cards.real(value);
  cards.end();
  cards.integers(element.integers);
  if (offsets > 0) cards.exactReals(element.offsetEnds);
}

// Stands last in a message, so the element's number has to be the last argument there.
constexpr std::string_view forElement = "for element number $$$$$$$$";

// Element types that the file tells less of than the model, with the number of their elements.
using ChangedTypes = std::map<int, int>;

// Holds one element at a time in element_, references_ and cards_, which writeNext fills anew. The
// steps change these copies, so their order matters: an eccentricity cleared early is neither
// reported nor added later. changedTypes_, withoutAxes_, guessed_ and roundSections_ grow over all
// elements, hence one writer has to serve the whole run.
class ElementWriter {
 public:
  explicit ElementWriter(WriteState& state) : WRITE(state) {}

  int writeNext(int internal);
  void tellChangedTypes();
  void tellGuesses() const;

 private:
  bool isTwoNodeBeam() const { return element_.type == kavelBeam; }
  bool isBeam() const { return isTwoNodeBeam() || element_.type == kavelCurvedBeam; }
  void endAtAdditionalNodes(int internal);
  void addFrame();
  int axes() const;
  int addNodes(const NodeOrder& order);
  int addBeam();
  int addReleases();
  int findReleases(int fixation, int& code);
  void tellWhatIsLeftOut();
  int checkEccentricities();
  int checkTurning(const GUNIVEC& first, const Point& along);
  void checkFreedoms();
  void describeForIntergraph();

  WriteState& WRITE;
  GELMNT1 element_;
  GELREF1 references_;
  ElementCards cards_;
  ChangedTypes changedTypes_;
  int withoutAxes_ = 0;                                   // beams whose direction nothing tells
  int guessed_ = 0;                                       // the first one to which it matters
  std::optional<std::unordered_set<int>> roundSections_;  // once such a beam was found
};

// Replaces the end nodes by the additional ones. This has to come before the nodes are written,
// and the eccentricities are cleared because the new nodes already stand at the offset places:
// addBeam would shift the ends a second time.
void ElementWriter::endAtAdditionalNodes(int internal) {
  const auto moved = WRITE.movedEnds.find(internal);
  if (moved == WRITE.movedEnds.end()) return;
  // A 0 marks an end that keeps its own node.
  for (std::size_t end = 0; end < moved->second.size(); ++end)
    if (const int node = moved->second[end]; node != 0) element_.nodes[end] = node;
  references_.eccentricity = {};  // each offset end has such a node
}

// The frame of the whole element.
int ElementWriter::axes() const {
  if (!references_.axes.isPerNode()) return references_.axes.common;
  const std::vector<int>& list = references_.axes.perNode;
  // With frames per node, the first entry other than -1 stands for the element: -1, 5, 7 gives 5,
  // and a list of nothing but -1 gives 0, which callers take as no frame.
  const auto first = std::ranges::find_if(list, [](int number) { return number != -1; });
  return first == list.end() ? 0 : *first;
}

// Puts the number that frameInFile returns on the card. If it differs from the one asked for, the
// frame is told as missing and the element is written all the same.
void ElementWriter::addFrame() {
  const int number = axes();
  cards_.frame = WRITE.frameInFile(number);
  if (cards_.frame == number) return;
  say(asLost(0), {"Transformation $$$$$$$$ does not exist", forElement}, number, element_.number);
  WRITE.leaveOut("missing transformations of elements");
}

// Appends the nodes in the order of the file. The entries of order count from 1, so an entry 3
// takes nodes[2]. A place that is beyond the list or holds no node still appends the number of a
// fresh ModelNode, which keeps the later nodes at their places.
int ElementWriter::addNodes(const NodeOrder& order) {
  const std::vector<int>& nodes = element_.nodes;
  for (std::size_t j = 0; j < static_cast<std::size_t>(cards_.nodes); ++j) {
    // An element of one node has it at both places of the file.
    const std::size_t place = nodes.size() == 1 ? 0 : static_cast<std::size_t>(order[j] - 1);
    ModelNode node;
    if (place < nodes.size() && nodes[place] > 0) {
      if (const int status = WRITE.findModelNode(nodes[place], node); status != 0) {
        say(asError, {"Node with internal number $$$$$$$$ does not exist", forElement},
            nodes[place], element_.number);
        return status;
      }
    }
    cards_.integers.push_back(node.number);
  }
  return 0;
}

// A digit for each degree of freedom: 1 where it is released.
int ElementWriter::findReleases(int fixation, int& code) {
  // The code is 0 unless a usable record is found. A missing or unsuitable fixation is thus told,
  // returns status 0 and leaves the end without releases, while a failure of the database is
  // passed on.
  code = 0;
  if (fixation == 0) return 0;
  BELFIX record;
  bool isThere = false;
  if (const int status = WRITE.fetchIfAny({fixation}, record, isThere); status != 0) return status;
  if (!isThere) {
    say(asLost(0), {"Fixation $$$$$$$$ does not exist", forElement}, fixation, element_.number);
    WRITE.leaveOut("end releases");
    return 0;
  }
  if (record.axes != 0) {
    constexpr std::string_view line =
        "Fixation data from BELFIX card is not translated. FIXNO $$$$$$$$";
    if (record.axes < 0)
      say(asError, {line, "Must be in element local coordinate system."}, fixation);
    else
      say(asError, line, fixation);
    WRITE.leaveOut("end releases");
    return 0;
  }
  // The option decides how the values below are read, so no other option can be translated.
  if (record.option != 1 && record.option != 2) {
    say(asError, "BELFIX card code Iopt = $$$, must be 1 or 2.", record.option);
    WRITE.leaveOut("end releases");
    return 0;
  }
  bool isPartly = false;
  for (const float value : record.values) {
    // With option 1 a value of about 1 is fixed; with option 2 it is one that rounds to -1. Values
    // 1, 1, 1, 0, 0, 1 under option 1 make the digits 000110, kept as the integer 110. A value of
    // 0.5 there gives the digit 1 and counts as partly fixed.
    const bool isFixed = record.option == 1 ? value > 0.9999F : nearestInteger(value) == -1;
    code = 10 * code + (isFixed ? 0 : 1);
    isPartly = isPartly || (!isFixed && value != 0);
  }
  // PATRAN files have the values with the property.
  if (isPartly && WRITE.isIntergraph()) {
    say(asLost(0), {"Partly fixed degrees of freedom are released", forElement}, element_.number);
    WRITE.leaveOut("partly fixed ends of beams");
  }
  return 0;
}

// Appends the two pin flags behind the nodes, so addNodes has to run first. Without a fixation
// nothing is appended, not even zeros.
int ElementWriter::addReleases() {
  if (references_.fixation.common == 0) return 0;
  if (WRITE.isIntergraph()) cards_.integers.push_back(0);  // a node for the orientation
  for (const std::size_t end : {0, 1}) {
    int code = 0;
    const int status = findReleases(references_.fixation.at(end), code);
    if (status != 0) return status;
    cards_.integers.push_back(code);
  }
  return 0;
}

int ElementWriter::checkEccentricities() {
  // The free function is called with its namespace because this method's own name hides it. If the
  // records aren't known, the references are cleared so that addBeam doesn't fetch them and fail.
  bool areKnown = false;
  const int status = quandel::checkEccentricities(WRITE, references_, areKnown);
  if (status != 0 || areKnown) return status;
  say(asLost(0), {"Eccentricities do not exist", forElement}, element_.number);
  WRITE.leaveOut("eccentricities");
  references_.eccentricity = {};
  return 0;
}

// The file has one direction for the whole beam.
int ElementWriter::checkTurning(const GUNIVEC& first, const Point& along) {
  GUNIVEC other;
  bool isThere = false;
  for (const int number : references_.axes.perNode) {
    // Skips entries without a frame and the frame already used for the orientation. The loop ends
    // at the first frame that turns, so a beam is counted once however many of its nodes differ.
    if (number <= 0 || number == first.number) continue;
    if (const int status = WRITE.fetchIfAny({number}, other, isThere); status != 0) return status;
    if (!isThere || !turnsAbout(along, first.vector, other.vector)) continue;
    say(asLost(0), {"Local coordinate system turns along the beam", forElement}, element_.number);
    WRITE.leaveOut("local coordinate systems that turn along beams");
    return 0;
  }
  return 0;
}

// Finds both ends, shifts them by their eccentricities and places a third point beside the first
// end, which tells the file how the beam is turned. Without a usable frame, the beam is still
// written, with status 0.
int ElementWriter::addBeam() {
  if (isTwoNodeBeam())
    if (const int status = checkEccentricities(); status != 0) return status;
  std::array<Point, 2> ends{};  // from the origin, or from the first node
  ExactPlace origin{};
  bool isOffset = false;
  // In the model's order a curved beam has its ends at the first and third place, with another
  // node between them.
  const std::array<std::size_t, 2> places{0, isTwoNodeBeam() ? 1U : 2U};
  for (const std::size_t place : places) {
    if (element_.nodes[place] > 0) continue;
    say(asHarmless, {"Local coordinate system is undefined", forElement},
        element_.number);  // a node is missing
    return 0;
  }
  for (std::size_t end = 0; end < 2; ++end) {
    ModelNode node;
    if (const int status = WRITE.findModelNode(element_.nodes[places[end]], node); status != 0)
      return status;
    // The ends are floats, whose steps near 1,000,000 are already 0.0625. Counting both from one
    // origin keeps the digits of their difference, and placeFrom adds that origin back for the
    // cards.
    if (end == 0) origin = originNear(node.position);
    ends[end] = countedFrom(origin, node.position);
    const int number = isTwoNodeBeam() ? references_.eccentricity.at(end) : 0;
    if (number == 0) continue;
    GECCEN offset;
    if (const int status = WRITE.fetch({number}, offset); status != 0) return status;
    VADD(ends[end], offset.vector, 3, ends[end]);
    isOffset = true;
  }
  // One offset end is enough to write both, as the cards hold either two ends or none; the other
  // one then stands at its node.
  if (isOffset) {
    for (const Point& end : ends)
      std::ranges::copy(placeFrom(origin, end), std::back_inserter(cards_.offsetEnds));
    if (WRITE.isIntergraph()) cards_.kindOfEnds = 1;
  }
  // Default for a beam without a usable frame: the orientation point falls on the first end and so
  // gives no direction.
  cards_.orientation = placeFrom(origin, ends[0]);
  const int frame = axes();
  if (frame == 0) {
    say(asHarmless, {"Local coordinate system is undefined", forElement}, element_.number);
    ++withoutAxes_;
    // Found once, at the first beam without axes, and kept for the later ones. Beams whose section
    // bends alike in all directions count in withoutAxes_, but don't set guessed_, since turning
    // them changes nothing.
    if (!roundSections_) roundSections_ = sectionsThatBendAlike();
    if (guessed_ == 0 && !roundSections_->contains(references_.section.at(0)))
      guessed_ = element_.number;
    return 0;
  }
  GUNIVEC normal;
  bool isThere = false;
  if (const int status = WRITE.fetchIfAny({frame}, normal, isThere); status != 0) return status;
  if (!isThere) {
    say(asLost(0), {"Local coordinate system $$$$$$$$ does not exist", forElement}, frame,
        element_.number);
    WRITE.leaveOut("local coordinate systems of beams");
    return 0;
  }
  Point back{}, aside{};
  VSUB(ends[0], ends[1], 3, back);
  // The point lies square to both the beam and the normal. For ends at (0, 0, 0) and (2, 0, 0) and
  // a normal along z, back is (-2, 0, 0), aside becomes (0, 2, 0), and the point is (0, 2, 0).
  VCROSS(back, normal.vector, aside);
  VADD(ends[0], aside, 3, aside);
  cards_.orientation = placeFrom(origin, aside);
  return checkTurning(normal, back);
}

// Tells of data that no later step writes: addBeam and addReleases use eccentricities and
// fixations of two-node beams only, and an orientation is written for beams.
void ElementWriter::tellWhatIsLeftOut() {
  const auto isUsed = [](const GELREF1::Reference& reference) {
    return !reference.isPerNode()
               ? reference.common != 0
               : std::ranges::any_of(reference.perNode, [](int number) { return number != 0; });
  };
  if (isUsed(references_.eccentricity) && !isTwoNodeBeam()) {
    say(asLost(0), {"Element eccentricities are neglected", forElement}, element_.number);
    WRITE.leaveOut("eccentricities");
  }
  if (isUsed(references_.fixation) && !isTwoNodeBeam()) {
    say(asLost(0), {"Element end releases are neglected", forElement}, element_.number);
    WRITE.leaveOut("end releases");
  }
  if (axes() > 0 && cards_.shape != barShape) {
    say(asLost(0), {"Element local coord.system is neglected", forElement}, element_.number);
    WRITE.leaveOut("local coordinate systems of elements");
  }
}

// The matrices of springs, dampers and masses count the freedoms of their nodes, which the file
// puts into another order.
void ElementWriter::checkFreedoms() {
  constexpr int ofMatrices[] = {11, 12, 13, 18, 19, 40};
  const auto isOther = [&](int node) { return !WRITE.directionsOf(node).empty(); };
  // The cheap tests come first; directions of nodes are looked up just for these types in a model
  // that has other directions at all.
  if (WRITE.freedomDirections.empty() || std::ranges::count(ofMatrices, element_.type) == 0 ||
      std::ranges::none_of(element_.nodes, isOther))
    return;
  say(asLost(0), {"Directions of the matrix are not translated", forElement}, element_.number);
  WRITE.leaveOut("directions of springs, dampers and masses");
}

void ElementWriter::describeForIntergraph() {
  constexpr std::array<std::pair<int, int>, 3> codes{
      {{kavelTruss, 3}, {kavelAxialSpring, 4}, {kavelAxialDamper, 5}}};
  for (const auto& [type, code] : codes)
    if (element_.type == type) cards_.lineElementCode = code;
  // Two-node beams, types with a code of their own, and shapes other than bars in configuration 1
  // lose nothing. The test needs the configuration from ELBPAT, so it has to stand before the
  // reset to 0.
  const bool isTold = isTwoNodeBeam() || cards_.lineElementCode != 0 ||
                      (cards_.shape != barShape && cards_.configuration == 1);
  if (!isTold) ++changedTypes_[element_.type];
  cards_.configuration = 0;
}

// Handles one element by its internal number, which counts from 1. An element without counterpart
// is told and counted, yet takes the same way through the remaining steps.
int ElementWriter::writeNext(int internal) {
  int status = WRITE.fetch({internal}, element_);
  if (status == 0) status = WRITE.fetch({internal}, element_.nodes.size(), references_);
  if (status != 0) return status;
  endAtAdditionalNodes(internal);
  // The cards are reused, so without this reset the integers and offset ends of the previous
  // element would stay in the lists.
  cards_ = {};
  cards_.number = element_.number;
  cards_.property = WRITE.properties.ofElement[internal - 1];
  NodeOrder order{};
  const bool isKnown =
      ELBPAT(element_.type, cards_.shape, cards_.configuration, cards_.nodes, order) == 0;
  if (!isKnown || cards_.shape == noShape) {
    say(asLost(0), {"No corresponding PATRAN element found", forElement}, element_.number);
    WRITE.leaveOut("elements without counterpart");
  } else {
    tellWhatIsLeftOut();
    if (const std::string_view kind = tellSpecialMember(element_); !kind.empty())
      WRITE.leaveOut(kind);
  }
  if (WRITE.isIntergraph() && cards_.shape != noShape) describeForIntergraph();
  // For Intergraph, the call above has set the configuration of an element with a shape to 0, so
  // such an element gets no frame here.
  if (cards_.nodes == 2 && cards_.configuration > 10) addFrame();
  checkFreedoms();

  status = addNodes(order);
  if (status == 0 && isBeam()) status = addBeam();
  if (status == 0 && isTwoNodeBeam()) status = addReleases();
  // Writing comes last, so an element whose nodes or beam data fail leaves no part of a packet
  // behind.
  if (status == 0) writeCards(WRITE, cards_);
  return status;
}

void ElementWriter::tellChangedTypes() {
  // One message for each type instead of one for each element; a type without a code is told with
  // a blank one.
  for (const auto& [type, count] : changedTypes_) {
    std::string code;
    if (ELTCOD(type, code) != 0) code.clear();
    say(asLost(0),
        {"$$$$$$$$ elements of type $$$$ stand in the file", "as plain elements of their shape"},
        count, code);
    WRITE.leaveOut("types of elements", count);
  }
}

// Silent while guessed_ is 0, that is, when there is no beam without axes or when the sections of
// all such beams bend alike. Otherwise the number told includes those beams, too.
void ElementWriter::tellGuesses() const {
  if (guessed_ == 0) return;
  say(asNews,
      {"$$$$$$$ beams have no local z axis, and none in the file.",
       "Sections may be turned wrongly, such as that of element {}."},
      withoutAxes_, guessed_);
}

int writeElements(WriteState& state) {
  ElementWriter writer(state);
  // Internal numbers may have gaps, which are passed over. A failing element ends the loop before
  // the totals are told.
  for (int i = 1; i <= state.parts.highestElement(); ++i) {
    if (!state.parts.hasElement(i)) continue;
    if (const int status = writer.writeNext(i); status != 0) return status;
  }
  writer.tellChangedTypes();
  writer.tellGuesses();
  return 0;
}

// Makes an element of each point mass, a bar with the same node at both ends. Elements and
// properties are numbered on from those of the model: with properties.count at 40, the third mass
// gets property 43 and element ELEMINIT + 3.
int writeNodeMasses(WriteState& state) {
  int count = 0;
  const int status = state.forEachWritable<BNMASS>([&](const BNMASS& mass) {
    ModelNode node;
    if (const int failure = state.findModelNode(mass.node, node); failure != 0) return failure;
    ++count;
    ElementCards element;
    element.number = state.ELEMINIT + count;
    element.shape = barShape;
    element.nodes = 2;
    element.configuration = nodeMassConfiguration;
    element.property = state.properties.count + count;
    element.integers = {node.number, node.number};
    writeCards(state, element);
    return 0;
  });
  if (status != 0 || count == 0) return status;
  say(asText, "Number of point masses converted to elements : $$$$$$$$", count);
  return 0;
}

}  // namespace

int PAPP02(WriteState& WRITE) { return errorReturnFrom("PAPP02", writeElements(WRITE)); }
int PAPM02(WriteState& WRITE) { return errorReturnFrom("PAPM02", writeNodeMasses(WRITE)); }

}  // namespace quandel
