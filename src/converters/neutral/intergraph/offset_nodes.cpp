#include "converters/neutral/intergraph/offset_nodes.h"

#include "converters/neutral/node_packets.h"
#include "converters/neutral/write_state.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

constexpr int beamType = 15;
constexpr std::size_t ends = 2;

// A node where the offset end is. It is the last one of the model.
int addNode(WriteState& WRITE, int internal, const GECCEN& offset, int added) {
  ModelNode node;
  if (const int status = WRITE.findModelNode(internal, node); status != 0) return status;
  WRITE.hasChangedModel = true;
  node.number = WRITE.NODEINIT + added;
  node.freedoms = 6;
  VADD(node.position, offset.vector, 3, node.position);
  WRITE.nodes.push_back(node);
  writeNode(WRITE, {node.number, node.position, node.freedoms, 0, {}});
  const int last = static_cast<int>(WRITE.nodes.size());
  const auto& [x, y, z] = node.position;
  const int status = WRITE.store(GNODE{node.number, last, node.freedoms, 123456});
  return status == 0 ? WRITE.store(GCOORD{last, x, y, z}) : status;
}

// ADDED grows by the nodes that the beam gets.
int moveEnds(WriteState& WRITE, int internal, int& ADDED) {
  GELREF1 references;
  if (const int status = WRITE.fetch({internal}, ends, references); status != 0) return status;
  if (references.eccentricity.common == 0) return 0;
  GELMNT1 element;
  if (const int status = WRITE.fetch({internal}, element); status != 0) return status;
  const int before = ADDED;
  for (std::size_t end = 0; end < ends; ++end) {
    const int number = references.eccentricity.at(end);
    if (number == 0) continue;
    GECCEN offset;
    int status = WRITE.fetch({number}, offset);
    if (status == 0) status = addNode(WRITE, element.nodes[end], offset, ADDED++);
    if (status != 0) return status;
    element.nodes[end] = static_cast<int>(WRITE.nodes.size());
  }
  if (ADDED == before) return 0;
  if (references.eccentricity.isPerNode())
    references.eccentricity.perNode.assign(ends, 0);
  else
    references.eccentricity.common = 0;
  const int status = WRITE.rewrite({internal}, element);
  return status == 0 ? WRITE.rewrite({internal}, references) : status;
}

int addNodes(WriteState& WRITE) {
  // The highest whole number that a record tells exactly.
  constexpr long long highest = 16777216;
  if (1LL * WRITE.NODEINIT + WRITE.eccentricEnds > highest + 1) {
    say(asError, "Additional nodes from number $$$$$$$$$$ on have too large numbers",
        WRITE.NODEINIT);
    return fatalInconsistency;
  }
  int added = 0;
  for (int i = 1; i <= std::ssize(WRITE.elements); ++i) {
    if (WRITE.elements[i - 1].type != beamType) continue;
    if (const int status = moveEnds(WRITE, i, added); status != 0) return status;
  }
  say(asText, "Number of additional nodes created from eccentricities:$$$$$$$", added);
  if (added > 0) {  // an offset holds an end to its node; two nodes need something between them
    say(asWarning, "Nothing connects them with the nodes at which the beams ended");
    WRITE.leaveOut("connections of offset ends with their nodes", added);
  }
  return 0;
}

}  // namespace

int PAPA01(WriteState& WRITE) { return errorReturnFrom("PAPA01", addNodes(WRITE)); }

}  // namespace quandel
