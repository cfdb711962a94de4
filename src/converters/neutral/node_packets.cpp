/*
 * Translates nodes between the model and the node packets of a neutral file. In writing, PAPP01
 * gathers for each node its place, one flag for each of six directions and one frame, and tells
 * what does not fit into them. In reading, PAGP01 takes the same fields from two cards, checks the
 * number of freedoms and stores the node with its coordinates, boundary codes and, where it has a
 * frame, its axes. A flag says only that a freedom is constrained, so the kind of constraint is
 * lost in writing and chosen for all nodes alike in reading.
 */
#include "converters/neutral/node_packets.h"

#include <algorithm>

#include "converters/boundary_codes.h"
#include "converters/freedom_directions.h"
#include "converters/model_losses.h"
#include "converters/neutral/read_state.h"
#include "converters/neutral/write_state.h"
#include "database/results/exact_numbers.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {

// Writes the two cards that the header announces: the place, then the rest. PAGP01 skips and reads
// the fields of the second card in this order, so a change here needs one there.
void writeNode(WriteState& state, const NodeCards& node) {
  CardWriter& cards = state.cards;
  state.begin({nodePacket, node.number, 0, 2});
  cards.exactReals(node.position);
  cards.text("0G", 2);
  cards.integer(node.freedoms);
  cards.integer(0);  // configuration
  cards.integer(node.frame);
  cards.text("", 2);
  for (const int flag : node.constrained) cards.integer(flag, 1);
  cards.end();
}

namespace {

// Which of the six freedoms are constrained. What the neutral file cannot say is told.
std::array<int, 6> constraintFlags(WriteState& state, const ModelNode& node, BNBCD& boundary) {
  if (const int lost = keepKnownCodes(node.number, node.freedoms, boundary.codes); lost > 0)
    state.leaveOut("boundary conditions", lost);
  // From here on index i stands for direction i + 1, which is also how writeNodes() sets the flags
  // of missing directions.
  placeByDirection(state.directionsOf(boundary.node), boundary.codes);
  std::array<int, 6> flags{};
  for (std::size_t i = 0; i < flags.size() && i < boundary.codes.size(); ++i) {
    const int code = boundary.codes[i], freedom = static_cast<int>(i) + 1;
    // Every code but a free one becomes 1. The displacement of a prescribed freedom is written
    // separately, by PAPP07.
    flags[i] = code == freeFreedom ? 0 : 1;
    if (code == prescribedFreedom) {
      say(asHarmless, "Node $$$$$$$$ has prescribed displacement in dof $$", node.number, freedom);
    } else if (code == dependentFreedom) {
      say(asLost(0), "Node $$$$$$$$ is fixed. Linear dependency neglected", node.number);
      state.leaveOut("linear dependencies");
    }
  }
  return flags;
}

// The one frame that the file has for a node. What it cannot say is told.
int frameOf(WriteState& state, const ModelNode& node, const BNDOF& axes) {
  // Another number than the one asked for means that the file does not have this frame, and the
  // node goes out with what was returned.
  const int frame = state.frameInFile(axes.translationAxes);
  if (frame != axes.translationAxes) {
    say(asLost(0),
        {"Node $$$$$$$$ refers to transformation $$$$$$$$, which does not exist",
         "It goes out with the global axes"},
        node.number, axes.translationAxes);
    state.leaveOut("missing transformations of nodes");
  } else if (node.freedoms > 3 && axes.rotationAxes != axes.translationAxes) {
    // Nodes with up to three freedoms are not compared; storeNode() itself gives a node with three
    // a rotation frame of 0.
    say(asLost(0), "Node $$$$$$$$ has other axes for its rotations, which are not translated",
        node.number);
    state.leaveOut("axes of rotations");
  }
  return frame;
}

// The file knows constrained freedoms, and READ makes all of them fixed, or all of them retained.
class ConstrainedKinds {
 public:
  void count(const BNBCD& boundary) {
    // Free codes are counted among the others at first and taken off below: codes 0 4 1 0, with 4
    // as the retained one, give 1 retained and 3 - 2 = 1 other.
    for (const int code : boundary.codes) ++(code == superFreedom ? retained_ : others_);
    others_ -= std::ranges::count(boundary.codes, int{freeFreedom});
  }
  void addFixed() { ++others_; }
  void tell(WriteState& state) const {
    // One kind alone loses nothing, as the reader can be set to make all constraints of that kind.
    // Only a mixture is told.
    if (retained_ == 0 || others_ == 0) return;
    say(asLost(0),
        {"$$$$$$$$ degrees of freedom are retained, beside others that are fixed.",
         "The file has all of them as constrained"},
        retained_);
    state.leaveOut("retained degrees of freedom", retained_);
  }

 private:
  int retained_ = 0, others_ = 0;
};

int writeNodes(WriteState& state) {
  ConstrainedKinds kinds;
  BNBCD boundary;
  BNDOF axes;
  for (int internal = 1; internal <= state.parts.highestNode(); ++internal) {
    if (!state.parts.hasNode(internal)) continue;
    const ModelNode& node = state.nodes[internal - 1];
    NodeCards cards{node.number, placeFrom({}, node.position), node.freedoms, 0, {}};
    bool isThere = false;
    // boundary and axes serve for all nodes in turn, so their contents count only while isThere is
    // true for this node.
    if (const int status = state.fetchIfAny({internal}, boundary, isThere); status != 0)
      return status;
    if (isThere) {
      cards.constrained = constraintFlags(state, node, boundary);
      kinds.count(boundary);
    }
    // A node that has no such freedom does not move that way.
    for (const int direction : missingDirections(state.directionsOf(internal))) {
      // The node goes out with six freedoms, so that the flag of a direction it lacks falls within
      // its freedoms.
      cards.freedoms = static_cast<int>(cards.constrained.size());
      cards.constrained[direction - 1] = 1;
      kinds.addFixed();
    }
    if (const int status = state.fetchIfAny({internal}, axes, isThere); status != 0) return status;
    if (isThere) cards.frame = frameOf(state, node, axes);
    writeNode(state, cards);
  }
  // Must wait for the last node, since retained and fixed freedoms may be on different nodes.
  kinds.tell(state);
  int dependencies = 0;
  const int status = tellUncodedDependencies(state.parts, dependencies);
  if (dependencies > 0) state.leaveOut("linear dependencies", dependencies);
  return status == 0 ? 0 : state.report(status, "GREC73", BLDEP::datatype);
}

}  // namespace

int PAPP01(WriteState& WRITE) { return errorReturnFrom("PAPP01", writeNodes(WRITE)); }

// --- reading ------------------------------------------------------------------------------------

namespace {

constexpr int mostCodedFreedoms = 8;  // whose digits a record holds exactly

// 3 gives 123, 6 gives 123456 and 0 gives 0. With 8 it is 12345678, still below 2^24, up to which
// a float holds every integer; 9 digits would exceed that.
int digitsUpTo(int count) {
  int digits = 0;
  for (int i = 1; i <= count; ++i) digits = 10 * digits + i;
  return digits;
}

struct CardFlags {
  std::array<int, 6> constrained{};
  int frame = 0;
};

void listNode(const ReadState& state, const ModelNode& node, const CardFlags& flags) {
  if (state.PRINTUNIT < 1) return;
  if (state.isFirstOfType()) {
    printUnder(state.PRINTUNIT,
               "(/,1X,' NODE-NO','        X   ','        Y   ','        Z   ',' NDOF ',' BOUND',"
               "'  TRANS-NO',/)",
               {});
  }
  const auto& [x, y, z] = node.position;
  const std::array<int, 6>& flag = flags.constrained;
  printUnder(state.PRINTUNIT, "(1X,I8,3F12.3,I4,2X,6I1,2X,I8)",
             {node.number, x, y, z, node.freedoms, flag[0], flag[1], flag[2], flag[3], flag[4],
              flag[5], flags.frame});
}

void noteLostSupports(ReadState& state, int internal, int freedoms, const CardFlags& flags) {
  // The smaller of the two keeps the start within the six flags for nodes with 7 or 8 freedoms.
  // With 3 freedoms, flags 110010 give one lost support.
  const std::size_t known = std::min<std::size_t>(freedoms, flags.constrained.size());
  const auto lost = std::count_if(flags.constrained.begin() + known, flags.constrained.end(),
                                  [](int flag) { return flag > 0; });
  if (lost > 0) state.missing.addLostSupports(internal, static_cast<int>(lost));
}

int storeNode(ReadState& state, const ModelNode& node, const std::array<double, 3>& exactPlace,
              const CardFlags& flags) {
  // Comes first, because all records but GNODE begin with the internal number it returns.
  const int internal = state.addNode(node.number, node);
  // GCOORD takes the place as floats. Where originNear() is not the zero place, the doubles are
  // kept as well.
  if (originNear(exactPlace) != ExactPlace{}) state.farPlaces[internal] = exactPlace;
  if (EXACTNUMBERS.coordinates != nullptr) EXACTNUMBERS.coordinates->add(internal, exactPlace);
  const auto& [x, y, z] = node.position;
  int status = state.store(GNODE{node.number, internal, node.freedoms, digitsUpTo(node.freedoms)});
  if (status == 0) status = state.store(GCOORD{internal, x, y, z});
  if (status != 0) return status;

  BNBCD boundary{internal, std::vector<int>(static_cast<std::size_t>(node.freedoms))};
  // The card does not tell fixed from retained, so the kind of analysis decides for every
  // constrained freedom.
  const int constrained = state.isSuperelementAnalysis ? superFreedom : fixedFreedom;
  // Freedoms 7 and 8 have no flag on the card and keep the 0 that the vector was made with.
  for (std::size_t i = 0; i < boundary.codes.size() && i < flags.constrained.size(); ++i)
    boundary.codes[i] = flags.constrained[i] > 0 ? constrained : freeFreedom;
  state.retainedSupports += std::ranges::count(boundary.codes, superFreedom);
  noteLostSupports(state, internal, node.freedoms, flags);
  status = state.store(boundary);
  // A node with global axes gets no BNDOF record, which PAGP07 then takes as frame 0.
  if (status != 0 || flags.frame <= 0) return status;
  return state.store(BNDOF{internal, flags.frame, node.freedoms == 3 ? 0 : flags.frame});
}

}  // namespace

int PAGP01(ReadState& READ) {
  CardReader& cards = READ.cards;
  ModelNode node;
  CardFlags flags;
  node.number = READ.HEADER.ID;
  std::array<double, 3> exactPlace{};
  cards.reals(exactPlace);
  // The numbers are read as doubles and rounded only here, so that storeNode() still has the exact
  // place.
  std::ranges::transform(exactPlace, node.position.begin(),
                         [](double number) { return static_cast<float>(number); });
  cards.next();
  cards.skip(2);
  node.freedoms = cards.integer();
  cards.skip(8);
  flags.frame = cards.integer();
  cards.skip(2);
  for (int& flag : flags.constrained) flag = cards.integer(1);
  // Asked once, behind the last field, so that an error in any of the cards ends the packet before
  // something is stored.
  if (cards.status() != 0) return READ.cardFailure("PAGP01", "GNODE");

  // A choice of 1 or 2 overrides the file, and does so before the range check, so the file's own
  // number then no longer matters.
  if (READ.DOFCHOICE == 1) node.freedoms = 3;
  if (READ.DOFCHOICE == 2) node.freedoms = 6;
  if (node.freedoms < 0 || node.freedoms > mostCodedFreedoms) {
    say(asFault, "Node $$$$$$$$ has $$$$$$$$ degrees of freedom, must be 0 to 8", node.number,
        node.freedoms);
    return READ.inconsistent("PAGP01", "GNODE");
  }
  listNode(READ, node, flags);
  return storeNode(READ, node, exactPlace, flags);
}

}  // namespace quandel
