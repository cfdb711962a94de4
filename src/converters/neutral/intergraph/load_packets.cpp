/*
 * Carries gravity, node masses and distributed loads between the model's records and the cards of
 * packets 90, 92 and 93. The writers walk the records of a datatype, look up the model's numbers
 * for nodes and elements, and put out a header followed by its cards. The readers take the cards
 * of one packet in a fixed order, check the cards' status, look up the node or element and store
 * at most one record. A load without a counterpart on the other side is told, counted with
 * leaveOut and passed over with status 0, so the translation goes on, while a nonzero status is
 * handed back to the caller. Distributed loads go through a small object for each surface load
 * written or packet read, which holds the working values its methods share.
 */
#include "converters/neutral/intergraph/load_packets.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <string_view>
#include <vector>

#include "converters/freedom_directions.h"
#include "converters/model_losses.h"
#include "converters/neutral/beam_axes.h"
#include "converters/neutral/beam_loads.h"
#include "converters/neutral/element_shapes.h"
#include "converters/neutral/load_cases.h"
#include "converters/neutral/read_state.h"
#include "converters/neutral/write_state.h"
#include "foundation/elements/kavel_types.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

using Vector = std::array<float, 3>;

// A vector's length, and its direction; that of one without length is 0.
float splitVector(const Vector& vector, Vector& direction) {
  const float length = VLENGT(3, vector);
  // Cleared even when the length is 0: writeVectors passes a direction that an earlier call has
  // filled, and knows a vanishing sum by the zeros left here.
  direction = {};
  // The condition keeps 0 times infinity, which is NaN, out of the direction. An acceleration of
  // 0, 0, -9.81 gives the length 9.81 and the direction 0, 0, -1.
  if (length > 0) VSCALE(vector, 1 / length, 3, direction);
  return length;
}

// --- gravity ------------------------------------------------------------------------------------

int writeGravity(WriteState& state, const BGRAV& gravity) {
  // Only the loss on the stiff ends is recorded; the gravity itself still goes out below.
  if (tellStiffEnds(gravity)) state.leaveOut("gravity on stiff ends of beams");
  Vector direction{};
  const float size = splitVector(gravity.acceleration, direction);
  // The last number counts the cards that follow: one with the integer and three zeros, one with
  // the size and the direction.
  state.begin({inertiaLoadPacket, 0, gravity.loadCase, 2});
  // PAGI90 reads this integer as isTransformed and ignores the load unless it is 0.
  state.cards.integer(0);
  for (int i = 0; i < 3; ++i) state.cards.real(0);
  state.cards.end();
  state.cards.reals(std::array{size, direction[0], direction[1], direction[2]});
  return 0;
}

// Returns 0 on purpose, so that an ignored load does not end the reading. The load case takes the
// place of the dollar signs in the line.
int ignoreGravity(ReadState& state, std::string_view line) {
  say(asError, line, state.HEADER.IV);
  state.leaveOut("inertia loads");
  return 0;
}

}  // namespace

int PAPI90(WriteState& WRITE) {
  return errorReturnFrom("PAPI90", WRITE.forEach<BGRAV>([&](const BGRAV& gravity) {
    return writeGravity(WRITE, gravity);
  }));
}

// Both cards are taken before the header is judged, whatever becomes of the load. A card failure
// comes first, then a load set below 1, and only then the kinds of inertia load that are ignored.
int PAGI90(ReadState& READ) {
  constexpr int rotational = 1;
  READ.cards.next();
  const int isTransformed = READ.cards.integer();
  std::array<float, 4> values{};
  READ.cards.reals(values);
  if (READ.cards.status() != 0) return READ.cardFailure("PAGI90", BGRAV::datatype);
  if (READ.HEADER.IV < 1) return checkLoadSet(READ, BGRAV::datatype);
  if (READ.HEADER.N1 == rotational)
    return ignoreGravity(READ, "Rotational INERTIA LOAD case $$$$ ignored");
  if (isTransformed != 0) return ignoreGravity(READ, "Transformed INERTIA LOAD case $$$$ ignored");
  // The record holds one acceleration vector, so size and direction are multiplied: 9.81 with 0,
  // 0, -1 becomes 0, 0, -9.81. The direction is used as it stands and is not brought to length 1.
  const auto& [size, x, y, z] = values;
  return errorReturnFrom("PAGI90",
                         READ.store(BGRAV{READ.HEADER.IV, 0, {size * x, size * y, size * z}}));
}

// --- node masses --------------------------------------------------------------------------------

int PAPI92(WriteState& WRITE) {
  // Nine columns are the five and four values that PAGI92 takes from two cards. Masses fill the
  // first six at most and the rest stay 0.
  constexpr std::size_t mostMasses = 6, columns = 9;
  // The mass is a copy because placeByDirection rearranges it; the stored record must not change.
  return errorReturnFrom("PAPI92", WRITE.forEachWritable<BNMASS>([&](BNMASS mass) {
    ModelNode node;
    if (const int status = WRITE.findModelNode(mass.node, node); status != 0) return status;
    // Has to come before the copy below, which goes by position alone.
    placeByDirection(WRITE.directionsOf(mass.node), mass.masses);
    std::array<float, columns> masses{};
    // The smaller count keeps the copy inside both arrays. A node with three masses leaves the
    // other columns 0.
    std::copy_n(mass.masses.begin(), std::min(mass.masses.size(), mostMasses), masses.begin());
    WRITE.begin({nodeMassPacket, 0, node.number, 2});
    WRITE.cards.reals(masses);
    return 0;
  }));
}

int PAGI92(ReadState& READ) {
  std::array<float, 5> first{};
  std::array<float, 4> further{};
  std::array<float, 3> offsets{};
  // The header's card count tells which cards there are. The arrays start as zeros, so a card that
  // is absent counts as masses or offsets of 0.
  READ.cards.reals(first);
  if (READ.HEADER.KC >= 2) READ.cards.reals(further);
  if (READ.HEADER.KC > 2) READ.cards.reals(offsets);
  if (READ.cards.status() != 0) return READ.cardFailure("PAGI92", BNMASS::datatype);

  BNMASS mass;
  // Turns the file's node number into the model's, which the lines below use as an index; an
  // unknown number ends here with its status.
  const int found = READ.findNode(READ.HEADER.IV, BNMASS::datatype, mass.node);
  if (found != 0) return errorReturnFrom("PAGI92", found);
  if (READ.HEADER.KC > 2) {
    // Offsets that are all 0 lose nothing, so they give a harmless message and are not counted as
    // left out.
    const bool areThere = offsets != std::array<float, 3>{};
    say(areThere ? asLost(0) : asHarmless, "Nodal mass offsets neglected");
    if (areThere) READ.leaveOut("offsets of node masses");
  }
  mass.masses.assign(first.begin(), first.end());
  mass.masses.insert(mass.masses.end(), further.begin(), further.end());
  // Model nodes count from 1, the vector from 0.
  const int freedoms = READ.nodes[mass.node - 1].freedoms;
  const auto isSet = [](float value) { return value != 0; };
  // Looks only at the masses behind the node's freedoms, which must not be more than the nine
  // read. With 3 freedoms and the masses 1, 2, 3, 4 the fourth is told as lost, while zeros there
  // pass in silence.
  if (std::any_of(mass.masses.begin() + freedoms, mass.masses.end(), isSet)) {
    say(asLost(0), "Node $$$$$$$$ has only $ degrees of freedom, other masses are neglected",
        READ.HEADER.IV, freedoms);
    READ.leaveOut("masses on degrees of freedom that nodes have not");
  }
  // The record holds one mass for each freedom, so the nine numbers are cut to the node's count
  // after the check above has seen them.
  mass.masses.resize(freedoms);
  return errorReturnFrom("PAGI92", READ.store(mass));
}

// --- writing distributed loads ------------------------------------------------------------------

namespace {

// These numbers stand in the file: write puts them in the first column and takeCards reads them
// back, so they must keep their values.
enum LoadKind { lineLoad = 0, surfaceLoad = 1, edgeLoad = 2, bodyLoad = 3 };
constexpr int textWidth = 16;

// One load made ready for its cards. The texts are only views, so what they show must outlive the
// call of write; here they are literals.
struct LoadCards {
  int element = 0, loadCase = 0;
  LoadKind kind = lineLoad;
  std::vector<std::string_view> texts;
  // For line loads the values at both ends and then their two distances from end 1; for surface
  // loads one value for each node, with 0 in the fourth place of a triangle.
  std::array<float, 4> values{};
  Vector direction{};  // of surface loads that are vectors
  bool hasDirection = false;
};

// Puts out the header, the kind, the texts, the values and, for vectors, the direction. The card
// count in the header must agree with this, since takeCards reads a direction only when it is 4 or
// more.
void write(WriteState& state, const LoadCards& load) {
  state.begin({intergraphLoadPacket, load.element, load.loadCase, load.hasDirection ? 4 : 3});
  state.cards.integer(load.kind, 1);
  state.cards.text("00000", 5);
  state.cards.end();
  for (const std::string_view text : load.texts) state.cards.text(text, textWidth);
  state.cards.end();
  state.cards.reals(load.values);
  if (load.hasDirection) state.cards.reals(load.direction);
}

// Also returns 0 for a load that was passed over, so that forEachWritable goes on to the next one;
// other values are failures.
int writeBeamLoad(WriteState& state, const BELOAD1& load) {
  constexpr std::array<std::string_view, 3> directions{"X", "Y", "Z"};
  ModelElement element;
  if (const int status = state.findModelElement(load.element, element); status != 0) return status;
  if (element.type != kavelBeam) {
    say(asError, "Elementload is not translated");
    state.leaveOut("loads on other elements than beams");
    return 0;
  }
  BeamAxes axes;
  if (const int status = findBeamAxes(state, load.element, axes); status != 0) return status;
  LineLoad found;
  if (!findLineLoad(state, load, element.number, axes, found)) return 0;
  // A negative distance marks a load whose place is not given. It has to be replaced before the
  // loop, which computes positions from both distances.
  if (found.fromEnd1 < 0 || found.fromEnd2 < 0)  // which no position tells
    if (const int status = spreadOverBeam(state, element.number, axes, found); status != 0)
      return status;
  // A packet names a single direction, so a load becomes up to three of them. Values 3, 0, 0 at
  // end 1 and 4, 0, 7 at end 2 give one packet for X with 3 and 4 and one for Z with 0 and 7, and
  // none for Y.
  for (std::size_t i = 0; i < directions.size(); ++i) {
    const float first = found.values[i], last = found.values[i + 3];
    if (first == 0 && last == 0) continue;
    // Positions on the card both count from end 1, but fromEnd2 counts from end 2. On a beam 4
    // long with distances 1 and 0.5 the load reaches from 1 to 3.5.
    write(state, {element.number,
                  load.loadCase,
                  lineLoad,
                  {directions[i], "GLO", "ABS", "PT"},
                  {first, last, found.fromEnd1, axes.length - found.fromEnd2}});
  }
  return 0;
}

// Writes one surface load. It keeps references to the state and the load, so both must outlive it,
// and write sets element_ before the other methods use it in their messages.
class SurfaceLoadWriter {
 public:
  SurfaceLoadWriter(WriteState& state, const BEUSLO& load) : WRITE(state), load_(load) {}
  int write();

 private:
  int leaveOut();
  int writeValues(LoadCards& cards);
  int writeVectors(LoadCards& cards, std::size_t nodes);

  WriteState& WRITE;
  const BEUSLO& load_;
  int element_ = 0;
};

// After a message: the WRITE goes on.
int SurfaceLoadWriter::leaveOut() {
  WRITE.leaveOut("surface loads");
  return 0;
}

// One value behind which only zeros stand is taken for that of all nodes.
int SurfaceLoadWriter::writeValues(LoadCards& cards) {
  const auto& [first, second, third, fourth] = cards.values;
  // The reader spreads such a row over all nodes, so 1, 0, 0, 0 would come back as 1, 1, 1, 1.
  // Four zeros may pass, as they mean the same either way.
  if (first != 0 && second == 0 && third == 0 && fourth == 0) {
    say(asError,
        {"Surface load on the first node alone of element $$$$$$$$",
         "can not be told. Load is not translated"},
        element_);
    return leaveOut();
  }
  // The qualifier is needed because the member write hides the function that puts out the cards.
  quandel::write(WRITE, cards);
  return 0;
}

// Brings the vectors at the nodes to one direction and one value for each node, which is all the
// cards can hold. The caller has made sure of at most 4 nodes and of three values for each.
int SurfaceLoadWriter::writeVectors(LoadCards& cards, std::size_t nodes) {
  std::vector<Vector> atNodes(nodes);
  // The longest vector gives the line and the sum only its sense, because vectors that cancel
  // would leave a sum without direction.
  Vector sum{}, longest{};
  for (std::size_t node = 0; node < nodes; ++node) {
    Vector& vector = atNodes[node];
    std::copy_n(load_.values.begin() + 3 * node, 3, vector.begin());
    VADD(sum, vector, 3, sum);
    if (VLENGT(3, vector) > VLENGT(3, longest)) longest = vector;
  }
  // Vectors along one line keep their sign: what points the other way is negative.
  float towardsSum = 0;
  VDOT(longest, sum, 3, towardsSum);
  // Vectors of -10, 6 and 6 along Z have the sum 2, so the longest is turned to +Z and the values
  // stay -10, 6 and 6.
  if (towardsSum < 0) VSCALE(longest, -1, 3, longest);
  (void)splitVector(longest, cards.direction);
  bool isOneLine = true;
  for (std::size_t node = 0; node < nodes; ++node) {
    VDOT(atNodes[node], cards.direction, 3, cards.values[node]);
    const float length = VLENGT(3, atNodes[node]);
    // The projection is as long as the vector itself only on the line. The tolerance grows with
    // the length, and a zero vector passes as 0 <= 0.
    isOneLine = isOneLine && length - std::abs(cards.values[node]) <= 1.0E-5F * length;
  }
  if (!isOneLine) {
    (void)splitVector(sum, cards.direction);
    // Off one line a projection would shorten the vectors, so their full lengths are taken, all
    // without sign, along the direction of the sum.
    for (std::size_t node = 0; node < nodes; ++node) cards.values[node] = VLENGT(3, atNodes[node]);
  }
  // Happens when all vectors are 0, or when several directions cancel, as X, -X, Y and -Y do.
  if (cards.direction == Vector{}) {
    say(asError, {"Surface load on element $$$$$$$$ has no direction.", "Load is not translated"},
        element_);
    return leaveOut();
  }
  // Told only after the check for a direction, so that a load left out there is not also reported
  // as changed.
  if (!isOneLine) {
    say(asLost(0),
        {"Surface load on element $$$$$$$$ has several directions,",
         "their mean is taken for all nodes"},
        element_);
    WRITE.leaveOut("directions of surface loads");
  }
  cards.hasDirection = true;
  return writeValues(cards);
}

// The checks stand before the copies because LoadCards has room for just four values. Loads that
// fail them are left out, while an unknown element type is an error.
int SurfaceLoadWriter::write() {
  ModelElement element;
  if (const int status = WRITE.findModelElement(load_.element, element); status != 0) return status;
  // From here on messages and cards use the model's element number, not the one in the load
  // record.
  element_ = element.number;
  int shape = 0, configuration = 0, nodes = 0;
  NodeOrder order{};
  if (ELBPAT(element.type, shape, configuration, nodes, order) != 0)
    return WRITE.report(fatalInconsistency, "ELBPAT", BEUSLO::datatype);
  if (nodes > 4 || (shape != triaShape && shape != quadShape)) {
    say(asError,
        {"Surface load not translated for element $$$$$$$ ",
         "Can only translate surface load for 3 & 4 node shells"},
        element_);
    return leaveOut();
  }
  enum { pressure = 1, vectors = 2 };
  if (load_.type != pressure && load_.type != vectors) {
    say(asError, {"Surface load of type $$$$ on element $$$$$$$$ is not translated"}, load_.type,
        element_);
    return leaveOut();
  }
  const auto values = static_cast<int>(load_.values.size());
  // Three or four values for pressure, nine or twelve for vectors. The count must match exactly,
  // since the values are copied without a further look at their number.
  const int wanted = load_.type == pressure ? nodes : 3 * nodes;
  if (values != wanted) {
    say(asError,
        {"NDOF is $$ on elem. $$$$$$$$,",
         load_.type == pressure ? "should be $$ for normal pressure. Load is not translated"
                                : "should be $$ for component load. Load is not translated"},
        values, element_, wanted);
    return leaveOut();
  }
  WRITE.leaveOutImaginary(load_.isComplex, BEUSLO::datatype, load_.loadCase);
  constexpr int middleSurface = 2;
  // The cards written here name no side. Sides 0 and 2 pass without a word; any other is written
  // all the same, but told as moved.
  if (load_.side != 0 && load_.side != middleSurface) {
    say(asLost(0), "Surface load on element $$$$$$$$ is moved to the middle surface", element_);
    WRITE.leaveOut("surfaces of shells under loads");
  }
  LoadCards cards{element_, load_.loadCase, surfaceLoad, {"LOC", "PRESSURE"}, {}};
  if (load_.type == vectors) {
    cards.texts = {"GLO", "VECTOR"};
    return writeVectors(cards, static_cast<std::size_t>(nodes));
  }
  std::ranges::copy(load_.values, cards.values.begin());
  return writeValues(cards);
}

}  // namespace

int PAPI93(WriteState& WRITE) {
  int status = WRITE.forEachWritable<BELOAD1>(
      [&](const BELOAD1& load) { return writeBeamLoad(WRITE, load); });
  // Surface loads are tried only when the beam loads went through, so that the first failure is
  // the one returned.
  if (status == 0) {
    status = WRITE.forEachWritable<BEUSLO>(
        [&](const BEUSLO& load) { return SurfaceLoadWriter(WRITE, load).write(); });
  }
  return errorReturnFrom("PAPI93", status);
}

// --- reading distributed loads ------------------------------------------------------------------

namespace {

// Reads one packet. read fills the texts, the values and element_ first; readLineLoad and
// readSurfaceLoad rely on them and must not be called before.
class DistributedLoadReader {
 public:
  explicit DistributedLoadReader(ReadState& state) : READ(state) {}
  int read();

 private:
  int takeCards();
  int readLineLoad();
  int readSurfaceLoad();
  bool findRange(BELOAD1& load, float length, float& first, float& last) const;
  int leaveOut(std::string_view line);
  // For cards that make no sense: the failure is returned and ends the reading, whereas leaveOut
  // is for loads that are understood but have no counterpart.
  int refuse(std::string_view line) {
    say(asFault, line);
    return READ.inconsistent("PAGI93", kind_ == lineLoad ? BELOAD1::datatype : BEUSLO::datatype);
  }
  // An empty text gives a blank, which matches none of the letters asked for, and front is not
  // called on an empty string.
  char letter(std::size_t text) const { return texts_[text].empty() ? ' ' : texts_[text].front(); }

  ReadState& READ;
  int kind_ = 0;
  std::array<std::string, 4> texts_;
  std::array<float, 4> values_{};
  Vector direction_{};
  int element_ = 0;
};

// The kind has to be read first, as it decides whether four texts follow or two. The status is
// asked once at the end, and read goes no further if it is not 0.
int DistributedLoadReader::takeCards() {
  CardReader& cards = READ.cards;
  cards.next();
  kind_ = cards.integer(1);
  cards.next();
  for (std::size_t i = 0; i < (kind_ == lineLoad ? texts_.size() : 2); ++i)
    texts_[i] = upperCase(trimmedBoth(cards.text(textWidth)));
  cards.reals(values_);
  if (READ.HEADER.KC >= 4) cards.reals(direction_);
  return cards.status() == 0 ? 0 : READ.cardFailure("PAGI93", BELOAD1::datatype);
}

int DistributedLoadReader::leaveOut(std::string_view line) {
  say(asError, line);
  READ.leaveOut("distributed loads");
  return 0;
}

// Where the load begins and ends, and its values there. False for an unknown type of load.
bool DistributedLoadReader::findRange(BELOAD1& load, float length, float& first,
                                      float& last) const {
  const std::string& type = texts_[3];
  // Relative positions are parts of the beam's length: 0.25 and 0.5 on a beam 4 long mean 1 and 2
  // from end 1.
  const float unit = letter(2) == 'R' ? length : 1;
  const auto setRange = [&](float from, float to) {
    // A number of nine digits does not tell the beam's end exactly.
    const float tolerance = 1.0E-6F * length;
    // Both positions count from end 1, while the record wants the second from end 2. On a beam 4
    // long, anything within 0.000004 of an end becomes exactly 0.
    load.fromEnd1 = std::abs(from * unit) <= tolerance ? 0 : from * unit;
    load.fromEnd2 = std::abs(length - to * unit) <= tolerance ? 0 : length - to * unit;
  };
  // The start for all types is an even load. TS then drops the value at end 2 and TE that at end
  // 1; these two and D leave the distances of the record as they are.
  first = last = values_[0];
  if (type == "TS") {
    last = 0;
  } else if (type == "TE") {
    first = 0;
  } else if (type == "PD") {
    setRange(values_[1], values_[2]);
  } else if (type == "PT") {
    last = values_[1];
    setRange(values_[2], values_[3]);
  } else {
    return type == "D";
  }
  return true;
}

int DistributedLoadReader::readLineLoad() {
  // Counted before any check, so that loads left out below are in the count as well.
  countLoad(READ.HEADER.IV, beamLoads);
  if (READ.elements[element_ - 1].type != kavelBeam)
    return leaveOut("Can only translate line loads for beam elements");

  const std::string& direction = texts_[0];
  constexpr std::string_view axes = "XYZ";
  // MX is a moment about X: the last letter gives the axis. An unknown axis such as MQ is refused
  // before moments are left out, and an empty text is refused without its last letter being asked
  // for.
  const bool isMoment = direction.size() == 2 && direction[0] == 'M';
  const std::size_t component =
      direction.size() == 1 || isMoment ? axes.find(direction.back()) : std::string_view::npos;
  if (component == std::string_view::npos) return refuse("Line load direction must be X,Y or Z");
  if (isMoment) return leaveOut("Cannot translate element line loads MOMENT");
  switch (letter(1)) {
    case 'G':
      break;
    case 'L':
      return leaveOut("Cannot translate element line loads in LOCAL system");
    case 'P':
      return leaveOut("Cannot translate element line loads in PROJECTED GLOBAL system");
    default:
      return refuse("Line load direction type must be LOC,GLO or PGL");
  }
  // findRange looks only for R, so anything that is neither of the two has to stop here.
  if (letter(2) != 'A' && letter(2) != 'R')
    return refuse("Line load position code must be ABS or REL");

  BeamAxes beamAxes;
  if (const int status = findBeamAxes(READ, element_, beamAxes); status != 0) return status;
  BELOAD1 load;
  load.loadCase = READ.HEADER.IV;
  load.element = element_;
  // Three values at end 1, then three at end 2; Y fills places 1 and 4. The resize must come
  // before findRange, which writes through references into this vector.
  load.values.resize(6);
  if (!findRange(load, beamAxes.length, load.values[component], load.values[component + 3]))
    return leaveOut("Load type must be D,TS,TE,PD or PT in order to be translated");
  return READ.store(load);
}

int DistributedLoadReader::readSurfaceLoad() {
  countLoad(READ.HEADER.IV, surfaceLoads);
  enum { pressure = 1, vectors = 2 };
  int type = pressure;
  // The system and the second word must go together: global with vectors, local with pressure.
  // Unlike in line loads, an unknown letter here only leaves the load out.
  switch (letter(0)) {
    case 'G':
      if (letter(1) != 'V')
        return leaveOut("Can only translate element surface VECTOR loads in GLOBAL system");
      type = vectors;
      break;
    case 'L':
      if (letter(1) != 'P')
        return leaveOut("Can only translate element surface PRESSURE loads in LOCAL system");
      break;
    case 'P':
      return leaveOut("Cannot translate element surface loads in PROJECTED GLOBAL system");
    default:
      return leaveOut("Surface load direction type must be LOC,GLO or PGL");
  }
  int shape = 0, configuration = 0, nodes = 0;
  NodeOrder order{};
  const int elementType = READ.elements[element_ - 1].type;
  if (ELBPAT(elementType, shape, configuration, nodes, order) != 0) {
    say(asError, "Unknown KAVEL element type $$$$$$", elementType);
    return READ.report(fatalInconsistency, "ELBPAT", BEUSLO::datatype);
  }
  if (shape != triaShape && shape != quadShape)
    return leaveOut("Cannot translate element loads for VOLUME elemens");
  // The loop below takes one of the four values for each node, so more nodes must not get through.
  if (nodes > 4) return leaveOut("Cannot translate element loads for 6 and 8 node surface elemens");

  // A first value followed by zeros holds for the whole surface: 5, 0, 0, 0 becomes 5, 5, 5, 5.
  // This is why writeValues does not write such a row.
  if (values_[1] == 0 && values_[2] == 0 && values_[3] == 0) values_.fill(values_[0]);
  constexpr int middleSurface = 2;
  BEUSLO load{READ.HEADER.IV, type, 0, element_, middleSurface, {}, {}};
  for (std::size_t node = 0; node < static_cast<std::size_t>(nodes); ++node) {
    if (type == pressure) {
      load.values.push_back(values_[node]);
      continue;
    }
    // Each node gets its value times the direction: 2 with 0, 0, -1 gives 0, 0, -2. A
    // quadrilateral so ends with twelve numbers, node after node.
    for (const float component : direction_) load.values.push_back(values_[node] * component);
  }
  return READ.store(load);
}

int DistributedLoadReader::read() {
  if (const int status = takeCards(); status != 0) return status;
  // Their load sets are load cases and may have numbers above those of the slots.
  if (READ.HEADER.IV < 1) return checkLoadSet(READ, BELOAD1::datatype);
  // Status 0 with element_ still 0 means there is nothing to store for this element. It must not
  // go on, because the readers use element_ - 1 as an index.
  const int status = READ.findElement(READ.HEADER.ID, BELOAD1::datatype, element_);
  if (status != 0 || element_ == 0) return status;
  switch (kind_) {
    case lineLoad:
      return readLineLoad();
    case surfaceLoad:
      return readSurfaceLoad();
    case edgeLoad:
      return leaveOut("Cannot translate element EDGE loads");
    case bodyLoad:
      return leaveOut("Cannot translate element BODY loads");
    default:
      return refuse("Load type LTYPE must be 0,1,2 or 3");
  }
}

}  // namespace

int PAGI93(ReadState& READ) { return DistributedLoadReader(READ).read(); }

}  // namespace quandel
