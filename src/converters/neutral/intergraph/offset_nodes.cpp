/*
 * Gives eccentric ends of two-node beams nodes of their own in the written file. Counting and
 * writing walk the beams through one helper, so eccentricEnds and the nodes of PAPA01 rest on the
 * same choice of beams. A new node stands at the beam's node plus the offset; it joins
 * state.nodes, and its place there goes into state.movedEnds, so PAPA01 has to run before the
 * elements are written.
 */
#include "converters/neutral/intergraph/offset_nodes.h"

#include "converters/neutral/beam_axes.h"
#include "converters/neutral/node_packets.h"
#include "converters/neutral/write_state.h"
#include "foundation/elements/kavel_types.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

constexpr std::size_t ends = 2;

// Calls `use` with the offsets of each two-node beam that has any: numbers of GECCEN, 0 for none.
// Beams whose offsets the model does not have keep their ends.
template <class Use>
int forEachOffsetBeam(WriteState& state, Use use) {
  GELREF1 references;
  return state.forEach<GELMNT1>([&](const GELMNT1& beam) {
    if (beam.type != kavelBeam || !state.parts.hasElement(beam.internal)) return 0;
    int status = state.fetch({beam.internal}, ends, references);
    // A common number of 0 ends the beam here; others, negative ones too, go on, and at() gives
    // the number for either end.
    if (status != 0 || references.eccentricity.common == 0) return status;
    bool areKnown = false;
    status = checkEccentricities(state, references, areKnown);
    if (status != 0 || !areKnown) return status;
    return use(beam, std::array{references.eccentricity.at(0), references.eccentricity.at(1)});
  });
}

// A node where the offset end is, behind those of the model.
int addNode(WriteState& state, int number, int internal, const GECCEN& offset) {
  ModelNode node;
  if (const int status = state.findModelNode(internal, node); status != 0) return status;
  node.number = number;
  node.freedoms = 6;
  // The sum is made in floats counted from a nearby origin: around 100000 floats are 1/128 apart,
  // which would swallow a small offset.
  const ExactPlace origin = originNear(node.position);
  std::array<float, 3> place = countedFrom(origin, node.position);
  VADD(place, offset.vector, 3, place);
  const ExactPlace exact = placeFrom(origin, place);
  node.position = countedFrom({}, exact);
  state.nodes.push_back(node);
  writeNode(state, {node.number, exact, node.freedoms, 0, {}});
  return 0;
}

int addNodes(WriteState& state) {
  int added = 0;
  const int status = forEachOffsetBeam(state, [&](const GELMNT1& beam, std::array<int, 2> offsets) {
    std::array<int, 2>& moved = state.movedEnds[beam.internal];
    for (std::size_t end = 0; end < ends; ++end) {
      if (offsets[end] == 0) continue;
      GECCEN offset;
      int failure = state.fetch({offsets[end]}, offset);
      // Numbers run on without gaps over the beams: with NODEINIT 1000 three ends get 1000, 1001
      // and 1002.
      if (failure == 0) failure = addNode(state, state.NODEINIT + added++, beam.nodes[end], offset);
      if (failure != 0) return failure;
      // The size after adding is the one-based place of the new node: behind two model nodes the
      // first is 3.
      moved[end] = static_cast<int>(state.nodes.size());
    }
    return 0;
  });
  if (status != 0) return status;
  say(asText, "Number of additional nodes created from eccentricities:$$$$$$$", added);
  if (added > 0) {  // an offset holds an end to its node; two nodes need something between them
    say(asLost(0), "Nothing connects them with the nodes at which the beams ended");
    state.leaveOut("connections of offset ends with their nodes", added);
  }
  return 0;
}

}  // namespace

int countOffsetEnds(WriteState& state) {
  // Starts afresh, so a repeated count does not add to the former one.
  state.eccentricEnds = 0;
  return forEachOffsetBeam(state, [&](const GELMNT1&, std::array<int, 2> offsets) {
    for (const int number : offsets)
      if (number != 0) ++state.eccentricEnds;
    return 0;
  });
}

int PAPA01(WriteState& WRITE) { return errorReturnFrom("PAPA01", addNodes(WRITE)); }

}  // namespace quandel
