/*
 * Translates node forces and prescribed node displacements between the records of the data base
 * and the packets of a neutral file. In writing, PAPP07 goes through the load records, puts their
 * values in the order of directions and sends out a flag for each freedom, followed by the flagged
 * values. In reading, PAGP07 gives each packet its own NodeLoadReader, which follows the chain of
 * load case slots from the packet's load set. Node, support codes and turned values are prepared
 * once, at the first slot that wants the load, and then stored for each such slot. Displacements
 * also change the boundary codes of their node and are merged with those of earlier packets.
 */
#include "converters/neutral/node_loads.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string_view>
#include <utility>
#include <vector>

#include "converters/freedom_directions.h"
#include "converters/model_losses.h"
#include "converters/neutral/frame_directions.h"
#include "converters/neutral/load_cases.h"
#include "converters/neutral/read_state.h"
#include "converters/neutral/write_state.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

constexpr std::size_t mostFreedoms = 6;  // that a packet tells

// The freedoms of a node that have a value.
struct NodeValues {
  int frame = 0;
  std::vector<int> flags;
  std::vector<float> values;
};

// The flag decides, not the value: a prescribed displacement of 0 gets its place among the values,
// while writeForce() does not flag a force of 0.
void add(NodeValues& cards, bool isSet, float value) {
  cards.flags.push_back(isSet ? 1 : 0);
  if (isSet) cards.values.push_back(value);
}

void writeValues(WriteState& state, int packet, int node, int loadCase, const NodeValues& load) {
  // Five values go on a card, rounded up: 6 values need (6 + 4) / 5 = 2 cards, and none need 0.
  // The header adds one for the card with frame and flags.
  const int valueCards = (static_cast<int>(load.values.size()) + 4) / 5;
  state.begin({packet, node, loadCase, 1 + valueCards});
  state.cards.integer(load.frame);
  for (const int flag : load.flags) state.cards.integer(flag, 1);
  state.cards.end();
  state.cards.reals(load.values);
}

// Tells what a packet cannot: an imaginary part, and values of further freedoms.
void tellWhatIsLeftOut(WriteState& state, std::string_view name, const NodeLoad& load,
                       const ModelNode& node) {
  state.leaveOutImaginary(load.isComplex, name, load.loadCase);
  const auto isSet = [](float value) { return value != 0; };
  // Further freedoms whose values are all 0 lose nothing, so they are passed over without a
  // message.
  if (load.values.size() <= mostFreedoms ||
      std::ranges::none_of(std::span(load.values).subspan(mostFreedoms), isSet))
    return;
  say(asLost(0), "Node $$$$$$$$ has loads on more than 6 degrees of freedom", node.number);
  state.leaveOut("loads on further degrees of freedom");
}

// Takes a copy, because placeByDirection() rearranges the values where they stand. No frame is
// set, so the packet has frame 0, which the reader takes as global axes.
int writeForce(WriteState& state, BNLOAD load) {
  ModelNode node;
  if (const int status = state.findModelNode(load.node, node); status != 0) return status;
  placeByDirection(state.directionsOf(load.node), load.values);
  tellWhatIsLeftOut(state, BNLOAD::datatype, load, node);
  NodeValues cards;
  for (std::size_t i = 0; i < std::min(load.values.size(), mostFreedoms); ++i)
    add(cards, load.values[i] != 0, load.values[i]);
  writeValues(state, nodeForcePacket, node.number, load.loadCase, cards);
  return 0;
}

// Writes a displacement only for freedoms whose boundary code is prescribedFreedom. The other
// values of the record have no effect and get flag 0.
int writeDisplacement(WriteState& state, BNDISPL load) {
  ModelNode node;
  if (const int status = state.findModelNode(load.node, node); status != 0) return status;
  // Status 0 is returned for a record that is left out, so that it does not count as a failure of
  // the translation.
  if (load.type != BNDISPL::displacements) {
    say(asError, "Prescribed accelerations for node $$$$$$$$ loadcase $$$$ neglected", node.number,
        load.loadCase);
    state.leaveOut("prescribed accelerations");
    return 0;
  }
  BNDOF axes;
  BNBCD boundary;
  NodeValues cards;
  bool isThere = false;
  if (const int status = state.fetchIfAny({load.node}, axes, isThere); status != 0) return status;
  if (isThere) cards.frame = state.frameInFile(axes.translationAxes);
  if (const int status = state.fetchIfAny({load.node}, boundary, isThere); status != 0)
    return status;
  // isThere now speaks of the boundary record. Without one nothing is prescribed, and PAPP07 has
  // already had such loads named by leaveOutIdleDisplacements().
  if (!isThere) return 0;
  // Values and codes must be placed by the same directions, or index i would mean different
  // freedoms in the two lists below.
  placeByDirection(state.directionsOf(load.node), load.values);
  placeByDirection(state.directionsOf(load.node), boundary.codes);
  tellWhatIsLeftOut(state, BNDISPL::datatype, load, node);
  for (std::size_t i = 0; i < std::min(load.values.size(), mostFreedoms); ++i) {
    // Codes 2 0 2 1 0 0 with values 0.5 9 0 9 9 9 give flags 101000 and the values 0.5 and 0, if 2
    // is the prescribed code.
    const bool isPrescribed =
        i < boundary.codes.size() && boundary.codes[i] == int{prescribedFreedom};
    add(cards, isPrescribed, load.values[i]);
  }
  writeValues(state, nodeDisplacementPacket, node.number, load.loadCase, cards);
  return 0;
}

// Names the displacements that have no support to act on.
int leaveOutIdleDisplacements(WriteState& state) {
  int lost = 0;
  const int status = tellIdleDisplacements(state.parts, lost);
  // The loss is entered before the status is looked at, so it is counted even when the search has
  // failed.
  if (lost > 0) state.leaveOut("prescribed displacements", lost);
  return status == 0 ? 0 : state.report(status, "GREC73", BNDISPL::datatype);
}

}  // namespace

int PAPP07(WriteState& WRITE, int PACKET) {
  if (PACKET != nodeForcePacket && PACKET != nodeDisplacementPacket) {
    say(asFault, "Unknown identifier : $$$$$$$$.", PACKET);
    MSGSYSERR("PAPP07");
  }
  int status = 0;
  if (PACKET == nodeForcePacket) {
    status =
        WRITE.forEachWritable<BNLOAD>([&](const BNLOAD& load) { return writeForce(WRITE, load); });
  } else {
    // Comes first, since writeDisplacement() passes over a node without a boundary record in
    // silence.
    status = leaveOutIdleDisplacements(WRITE);
    if (status == 0)
      status = WRITE.forEachWritable<BNDISPL>(
          [&](const BNDISPL& load) { return writeDisplacement(WRITE, load); });
  }
  return errorReturnFrom("PAPP07", status);
}

// --- reading ------------------------------------------------------------------------------------

namespace {

// Reads one packet. An object must not be used for a second one, because internal_, isDropped_ and
// the values carry what prepare() found from one slot to the next.
class NodeLoadReader {
 public:
  explicit NodeLoadReader(ReadState& state)
      : READ(state),
        isForce_(state.HEADER.IT == nodeForcePacket),
        datatype_(isForce_ ? BNLOAD::datatype : BNDISPL::datatype) {}
  int read();

 private:
  int prepare(int slot);
  int prescribe(int slot);
  bool makePrescribed(int freedom, int& code);
  void keepSupports(const std::vector<int>& codesBefore);
  bool tellsWholeVectors() const;
  void turn(const Directions& directions);
  void turnForces();
  void turnDisplacements();
  int storeDisplacement(const BNDISPL& load);
  int storeFor(int slot);
  void list(int slot) const;

  ReadState& READ;
  // Must stand before datatype_: members are initialized in the order of their declaration, and
  // datatype_ is chosen by this one.
  bool isForce_;
  std::string_view datatype_;
  // The frame that the packet names for its values, and the one that the node has for its
  // translations. Either is 0 for global axes.
  int frame_ = 0, nodeFrame_ = 0;
  // Not 0 where the packet brings a value. The values follow without gaps, so these flags are
  // needed to place them.
  std::array<int, mostFreedoms> flags_{};
  // 0 until prepare() has found the node. After the loop in read(), 0 means that no slot wanted
  // the load.
  int internal_ = 0;
  ModelNode node_;
  // Set when the node cannot take the displacements. read() then ends with status 0 and stores
  // nothing.
  bool isDropped_ = false;
  std::vector<float> given_, values_;  // as flagged, and one for each of the node's freedoms
};

// Codes that allow no prescribed displacement drop the packet: false.
bool NodeLoadReader::makePrescribed(int freedom, int& code) {
  if (code == superFreedom) {
    say(asError,
        {"Node $$$$$$$$ dof $$ is SUPER,", "prescribed DISPLACEMENT on first level neglected."},
        node_.number, freedom);
    READ.leaveOut("prescribed displacements");
    return false;
  }
  // Codes that are neither free nor fixed, such as one that is prescribed already, are accepted as
  // they are.
  if (code != freeFreedom && code != fixedFreedom) return true;
  say(code == freeFreedom ? asHarmless : asText,
      {code == freeFreedom ? "Node $$$$$$$$ dof $$ is specified as FREE, but changed into"
                           : "Node $$$$$$$$ dof $$ is specified as FIXED, but changed into",
       "fixed at prescribed displacement."},
      node_.number, freedom);
  code = prescribedFreedom;
  return true;
}

// Those that the node itself has hold in every load set.
void NodeLoadReader::keepSupports(const std::vector<int>& codesBefore) {
  LoadSetSupports& supports = READ.supportsOfSets;
  const int loadSet = READ.HEADER.IV;
  supports.addSet(loadSet);
  for (std::size_t i = 0; i < std::min(flags_.size(), codesBefore.size()); ++i) {
    const int freedom = static_cast<int>(i) + 1;
    // The first load set finds the freedom free. For a later one the code is already prescribed,
    // and only contains() shows that the support came from a load set and not from the node.
    if (flags_[i] != 0 && (codesBefore[i] == freeFreedom || supports.contains(internal_, freedom)))
      supports.add(loadSet, internal_, freedom);
  }
}

// Changes the codes in a copy of the boundary record, which is rewritten after all flagged
// freedoms have passed. A retained freedom therefore drops the packet without leaving some codes
// changed.
int NodeLoadReader::prescribe(int slot) {
  // A vector with unknown components cannot be turned, so its values are used as if they were
  // along the node's axes, and the loss is told.
  if (nodeFrame_ != frame_ && !tellsWholeVectors()) {
    say(asError,
        {"DISPLACEMENT is specified with transformation $$$$$$$$",
         "which is different from the NODE transformation $$$$$$$$",
         "for node number $$$$$$$$ loadcase $$$$$$$$",
         "DISPLACEMENT is assumed to be in the NODE transformation"},
        frame_, nodeFrame_, node_.number, slot);
    READ.leaveOut("directions of prescribed displacements");
  }
  BNBCD boundary;
  if (const int status = READ.fetch({internal_}, boundary); status != 0) return status;
  const std::vector<int> before = boundary.codes;
  for (std::size_t i = 0; i < std::min(flags_.size(), boundary.codes.size()); ++i) {
    isDropped_ = flags_[i] != 0 && !makePrescribed(static_cast<int>(i) + 1, boundary.codes[i]);
    if (isDropped_) return 0;
  }
  // Needs the codes from before the change, because a freedom that was free can no longer be
  // recognized in the new ones.
  keepSupports(before);
  return boundary.codes == before ? 0 : READ.rewrite({internal_}, boundary);
}

// Three translations, three rotations or both can be turned to other axes.
bool NodeLoadReader::tellsWholeVectors() const {
  const auto isWhole = [this](std::size_t first) {
    // Three less the zeros gives the flags that are set. 111000 passes with 3 and 0; 100000 fails
    // with 1, as its other two components are unknown rather than 0.
    const auto set = 3 - std::ranges::count(std::span(flags_).subspan(first, 3), 0);
    return set == 0 || set == 3;
  };
  return isWhole(0) && isWhole(3);
}

// Multiplies the translations and then the rotations by the matrix, in place. Values behind the
// sixth are left as they are.
void NodeLoadReader::turn(const Directions& directions) {
  for (std::size_t at = 0; at < values_.size() && at < mostFreedoms; at += 3) {
    // The missing component counts as 0, and its result is not copied back, so a node with two
    // freedoms keeps two values.
    std::array<float, 3> given{}, turned{};  // a node of a plane model has no third one
    const std::span part =
        std::span(values_).subspan(at, std::min<std::size_t>(3, values_.size() - at));
    std::ranges::copy(part, given.begin());
    MMULT(directions, given, turned, 3, 3, 1);
    std::copy_n(turned.begin(), part.size(), part.begin());
  }
}

// Brings the forces to global axes. Unlike displacements they need no whole vectors, since a
// component that is not flagged is simply 0.
void NodeLoadReader::turnForces() {
  if (frame_ <= 0) return;
  Directions directions = globalDirections;
  // A frame that gives no directions is noted as a loss, and the load is stored all the same.
  if (PAULDR(READ, frame_, node_.position, directions) != 0)
    READ.leaveOut("directions of node forces");
  turn(directions);
}

// From the axes of the packet to those of the node.
void NodeLoadReader::turnDisplacements() {
  // A displacement of 0 is 0 along any axes, so plain supports need neither turning nor whole
  // vectors.
  const bool moves = std::ranges::any_of(values_, [](float value) { return value != 0; });
  if (frame_ == nodeFrame_ || !moves || !tellsWholeVectors()) return;
  Directions given = globalDirections, ofNode = globalDirections;
  // The pairs hold references, so PAULDR fills `given` and `ofNode` themselves. A frame of 0 keeps
  // the global directions.
  for (auto& [frame, directions] :
       {std::pair<int, Directions&>{frame_, given}, {nodeFrame_, ofNode}})
    if (frame > 0 && PAULDR(READ, frame, node_.position, directions) != 0)
      READ.leaveOut("directions of prescribed displacements");
  // First from the packet's axes to global ones, then with the transposed matrix from global ones
  // to the node's. For axes at right angles the transposed matrix is the inverse.
  turn(given);
  MTRANS(ofNode, 3);
  turn(ofNode);
}

// What is the same for all load cases. SLOT is the first that wants the load.
int NodeLoadReader::prepare(int slot) {
  if (const int status = READ.findNode(READ.HEADER.ID, datatype_, internal_); status != 0)
    return status;
  node_ = READ.nodes[internal_ - 1];
  BNDOF axes;
  bool isThere = false;
  if (const int status = READ.fetchIfAny({internal_}, axes, isThere); status != 0) return status;
  // Must be known before prescribe(), which compares it with the frame of the packet.
  if (isThere) nodeFrame_ = axes.translationAxes;
  if (!isForce_)
    if (const int status = prescribe(slot); status != 0 || isDropped_) return status;

  values_.assign(node_.freedoms, 0);
  auto given = given_.begin();
  bool isLost = false;
  int lostSupports = 0;
  for (std::size_t i = 0; i < flags_.size(); ++i) {
    if (flags_[i] == 0) continue;
    // The iterator moves on flagged freedoms only: flags 101000 with values 0.5 and -1 give 0.5 0
    // -1 for the first three freedoms.
    const float value = *given++;
    // Behind the node's last freedom, a value other than 0 is a lost load. A 0 is a lost support
    // in a displacement packet and means nothing in a force packet.
    if (i < values_.size())
      values_[i] = value;
    else if (value != 0)
      isLost = true;
    else
      ++lostSupports;
  }
  if (!isForce_ && lostSupports > 0) READ.missing.addLostSupports(internal_, lostSupports);
  if (isLost) {
    say(asLost(0), "Node $$$$$$$$ has only $ degrees of freedom, others are neglected",
        node_.number, node_.freedoms);
    READ.leaveOut("loads on degrees of freedom that nodes have not");
  }
  isForce_ ? turnForces() : turnDisplacements();
  // Has to follow the turning, as the moved freedoms are those along the node's axes: a rotation
  // about x can turn out to move freedom 5.
  for (std::size_t i = 0; !isForce_ && i < values_.size(); ++i) {
    if (values_[i] != 0) READ.supportsOfSets.addMoved(internal_, static_cast<int>(i) + 1);
  }
  return 0;
}

void NodeLoadReader::list(int slot) const {
  if (READ.PRINTUNIT < 1) return;
  if (READ.beginsListing()) {
    printUnder(READ.PRINTUNIT, "(/,3X,'NODE-NO',2X,'KAVEL-LC',2X,'PATRAN-LC',2X,' TYPE ',/)", {});
  }
  const std::string axes = frame_ == 0 ? "GLOBAL    " : frame_ > 0 ? "TRANSFORM " : "??????    ";
  printUnder(READ.PRINTUNIT, "(/,1X,I8,2X,2I8,2X,A,2X,A,2X,I8,2X,I8)",
             {node_.number, LCSLOTS[slot].loadCase, slot,
              std::string(isForce_ ? "FORCE     " : "DISP      "), axes, frame_, nodeFrame_});
  // Gives 0 for freedoms that the node has not, so that each printed line gets its three numbers.
  const auto at = [&](std::size_t i) { return i < values_.size() ? values_[i] : 0.0F; };
  for (std::size_t first = 0; first < values_.size() && first < mostFreedoms; first += 3) {
    printUnder(READ.PRINTUNIT, "(1X,8X,2X,8X,2X,A10,2X,1P,3E12.3)",
               {std::string(first == 0 ? "F1-F3 =   " : "F4-F6 =   "), at(first), at(first + 1),
                at(first + 2)});
  }
}

// A load set may tell a node's displacements in several packets. Forces add up, these don't.
int NodeLoadReader::storeDisplacement(const BNDISPL& load) {
  // Relative to the new value: 0.5 and 0.500004 count as equal, since they differ by less than
  // 0.000005. A new value of 0 must be met exactly.
  constexpr float rounding = 1.0E-5F;
  auto& known = READ.nodeDisplacements[load.loadCase];
  // An entry that exists is left as it is. isNew therefore also tells whether to store a first
  // record or to fetch and rewrite the one already there.
  const auto [before, isNew] = known.try_emplace(internal_);
  std::array<bool, mostFreedoms>& isKnown = before->second;
  BNDISPL all = load;
  if (!isNew)
    if (const int status = READ.fetch({load.loadCase, internal_}, all); status != 0) return status;
  bool isOther = false;
  for (std::size_t i = 0; i < std::min(flags_.size(), load.values.size()); ++i) {
    if (flags_[i] == 0) continue;
    const float value = load.values[i];
    // exchange() marks the freedom as known and returns whether it was known before. The first
    // value is entered, and a later one is merely compared with it.
    if (!std::exchange(isKnown[i], true))
      all.values[i] = value;
    else
      isOther = isOther || std::abs(all.values[i] - value) > rounding * std::abs(value);
  }
  if (isNew) return READ.store(all);
  if (isOther) {
    say(asLost(0), "Node $$$$$$$$ is displaced twice in load set $$$$: the first values hold",
        node_.number, READ.HEADER.IV);
    READ.leaveOut("second displacements of nodes");
  }
  // Needed even after a contradiction, because the same packet may also tell freedoms for the
  // first time.
  return READ.rewrite({load.loadCase, internal_}, all);
}

int NodeLoadReader::storeFor(int slot) {
  const int loadCase = LCSLOTS[slot].loadCase;
  const NodeLoad load{loadCase, 1, 0, internal_, values_, {}};
  const int status = isForce_ ? READ.store(BNLOAD{load}) : storeDisplacement({load});
  if (status == 0) list(slot);
  return status;
}

int NodeLoadReader::read() {
  if (const int status = checkLoadSet(READ, datatype_); status != 0) return status;
  READ.cards.next();
  frame_ = READ.cards.integer();
  for (int& flag : flags_) flag = READ.cards.integer(1);
  // There is one value for each flag that is not 0, and this size tells takeValues() how many to
  // read.
  given_.resize(flags_.size() - static_cast<std::size_t>(std::ranges::count(flags_, 0)));
  READ.takeValues(given_);
  // A damaged card ends the packet before a slot is counted or a load stored.
  if (READ.cards.status() != 0) return READ.cardFailure("PAGP07", datatype_);

  // One load set can serve several load cases: the slots are chained by `next`, and 0 ends the
  // chain.
  for (int slot = READ.HEADER.IV; slot != 0; slot = LCSLOTS[slot].next) {
    // Counted before the test for omission, so omitted slots have their loads counted too.
    countLoad(slot, isForce_ ? nodeForces : nodeDisplacements);
    if (LCSLOTS[slot].interpretation == omittedLoads) continue;
    // Runs once for the packet, since later slots find internal_ set. A second run would look for
    // the node and report its losses again.
    if (internal_ == 0)
      if (const int status = prepare(slot); status != 0 || isDropped_) return status;
    if (const int status = storeFor(slot); status != 0) return status;
  }
  if (internal_ == 0 && !isForce_) READ.supportsNotChosen += given_.size();
  // INTERGRAPH files give a load case its loads on elements and its gravity, selected or not:
  // without those on nodes it is only a part of what it was.
  if (internal_ == 0 && READ.isIntergraph())
    READ.leaveOut("loads on nodes in load cases that were not selected");
  return 0;
}

}  // namespace

int PAGP07(ReadState& READ) { return NodeLoadReader(READ).read(); }

}  // namespace quandel
