/*
 * Writes fixed supports as boundary conditions and elastic ones as a spring matrix with a ground
 * element each. WRITSPRSTIF and WRITSPRELEM count the springs separately in the order of
 * SUPPORTLIST, and the numbers agree only while both skip the same supports. MATTABLE, MEMBERLIST
 * and PLATELIST must have their final sizes before either is called.
 */
#include "converters/deck/writer/support_writer.h"

#include <algorithm>
#include <unordered_map>

#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"
#include "converters/deck/writer/plate_writer.h"
#include "foundation/elements/kavel_types.h"

namespace quandel::deck {

namespace {

constexpr int freedoms = 6;

// The node that a support holds: merged joints have no elements.
int supportedNode(const DeckModel& model, const Support& support, int& node) {
  if (const int status = FINDJOINT(support.name, model, node); status != 0) return status;
  node = finalJoint(model, node);
  return 0;
}

}  // namespace

int WRITBNBCD(const DeckModel& MODEL) {
  struct Node {
    int number;
    std::array<float, freedoms> fixity;
  };
  std::vector<Node> nodes;
  std::unordered_map<int, std::size_t> places;
  for (const Support& support : MODEL.SUPPORTLIST) {
    int node = 0;
    if (const int status = supportedNode(MODEL, support, node); status != 0) return status;
    // The map finds a node again, while the vector keeps the order of first mention for the
    // output.
    const auto [place, isNew] = places.try_emplace(node, nodes.size());
    if (isNew) nodes.push_back({node, {}});
    // Joints that became one node hold it together.
    auto& fixity = nodes[place->second].fixity;
    // The larger code wins: 1 0 0 0 0 1 and 0 1 0 0 0 0 on one node give 1 1 0 0 0 1.
    for (int i = 0; i < freedoms; ++i) fixity[i] = std::max(fixity[i], support.fixity[i]);
  }
  for (const auto& [number, f] : nodes) {
    putRecord(BNBCD{.node = number, .codes = {f.begin(), f.end()}});
  }
  return 0;
}

int WRITSPRSTIF(const DeckModel& MODEL) {
  const double translation = MODEL.FORCEFAC / MODEL.LENFAC;
  const double rotation = MODEL.FORCEFAC * MODEL.LENFAC;
  int count = 0;
  for (const Support& support : MODEL.SUPPORTLIST) {
    if (!support.spring) continue;
    ++count;
    fem::MGSPRNG spring{.number = MODEL.MATTABLE.size() + count};
    int place = 0;  // of the diagonal
    for (int i = 0; i < freedoms; ++i) {
      spring.matrix[place] = support.stiffness[i] * (i < 3 ? translation : rotation);
      // The matrix is a packed triangle whose rows shorten by one, so the diagonal lies at 0, 6,
      // 11, 15, 18 and 20.
      place += freedoms - i;
    }
    putRecord(spring);
  }
  return count;
}

int WRITSPRELEM(const DeckModel& MODEL) {
  // Element numbers count every plate, internal ones only the plates that are written; the
  // reference below goes by the internal number.
  int element = MODEL.MEMBERLIST.size() + MODEL.PLATELIST.size();
  int internal = MODEL.MEMBERLIST.size() + plateElements(MODEL);
  int material = MODEL.MATTABLE.size();
  for (const Support& support : MODEL.SUPPORTLIST) {
    if (!support.spring) continue;
    int node = 0;
    if (const int status = supportedNode(MODEL, support, node); status != 0) return status;
    putRecord(GELMNT1{
        .number = ++element, .internal = ++internal, .type = kavelGroundSpring, .nodes = {node}});
    putRecord(GELREF1{.element = internal, .material = ++material});
  }
  return 0;
}

}  // namespace quandel::deck
