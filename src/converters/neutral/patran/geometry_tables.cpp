/*
 * Reads the geometry packets into READ. NEUB34 stores coefficients and NEUB44 nodes, both in the
 * same entry of READ.geometries, found by kind and number, so either may come first. PAGP45 stores
 * for each element the number and kind of its geometry and its entries in that node table. What
 * was stored first stays when a packet is repeated.
 */
#include "converters/neutral/patran/geometry_tables.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "converters/neutral/read_state.h"
#include "foundation/messages/message_library.h"

namespace quandel {
namespace {

// The kind is the index: three components with 4, 16 or 64 coefficients each, so 12, 48 or 192.
// The first two places only fill up.
constexpr std::array<std::size_t, 5> coefficientsOfKind{0, 0, 12, 48, 192};

// The last digit of the packet type is the kind: 33 and 43 give 3, 34 and 44 give 4.
std::size_t kindOfPacket(const ReadState& state) {
  return static_cast<std::size_t>(state.HEADER.IT % 10);
}

}  // namespace

int NEUB34(ReadState& READ) {
  const std::size_t kind = kindOfPacket(READ);
  std::vector<float> coefficients(coefficientsOfKind[kind]);
  READ.cards.reals(coefficients);
  if (kind == hyperpatchGeometry) READ.cards.next();  // integers on a card of their own
  if (READ.cards.status() != 0) return READ.cardFailure("NEUB34", "UNEUB3");
  MeshedGeometry& geometry = READ.geometries[kind][READ.HEADER.ID];
  if (geometry.coefficients.empty()) geometry.coefficients = std::move(coefficients);
  return 0;
}

int NEUB44(ReadState& READ) {
  constexpr int cardsBefore = 4, columnsBefore = 72;
  CardReader& cards = READ.cards;
  cards.pass(cardsBefore);
  cards.next();
  // Nine integers of eight columns stand before the number of entries.
  cards.skip(columnsBefore);
  const int entries = cards.integer();
  std::vector<GeometryNode> nodes;
  for (int i = 0; i < entries && cards.next(); ++i) {
    GeometryNode node;
    for (float& parameter : node.parameters) parameter = cards.real();
    cards.skip(8);
    // Node numbers may carry a minus sign, which has no meaning for the search.
    const int external = std::abs(cards.integer());
    if (cards.status() != 0) break;
    if (const int status = READ.findNode(external, "UNEUB4", node.node); status != 0) return status;
    // The order of the file must be kept, because PAGP45 stores positions in this table.
    nodes.push_back(node);
  }
  if (cards.status() != 0) return READ.cardFailure("NEUB44", "UNEUB4");
  MeshedGeometry& geometry = READ.geometries[kindOfPacket(READ)][READ.HEADER.ID];
  if (geometry.nodes.empty()) geometry.nodes = std::move(nodes);
  return 0;
}

int PAGP45(ReadState& READ) {
  constexpr int mostNodes = 20;
  CardReader& cards = READ.cards;
  cards.next();
  cards.skip(8);
  const int geometry = cards.integer();
  cards.next();
  // Four nodes give a size of 5. The limit of 20 nodes is also the room in ElementOnGeometry.
  const int size = cards.integer();  // nodes, and the element's number
  cards.skip(3 * 8);
  const int kind = cards.integer();
  if (cards.status() != 0) return READ.cardFailure("PAGP45", "UNEUB45");
  if (size < 1 || size > mostNodes + 1 || kind < lineGeometry || kind > hyperpatchGeometry) {
    say(asFault, "Elements with $$$$$$$$ nodes on geometry of type $$$$$$$$", size - 1, kind);
    return READ.inconsistent("PAGP45", "UNEUB45");
  }

  // The elements follow each other without a break.
  std::vector<int> numbers(static_cast<std::size_t>(size));
  for (int i = 0; i < READ.HEADER.IV; ++i) {
    if (i == 0)
      cards.integers(numbers);
    else
      cards.moreIntegers(numbers);
    if (cards.status() != 0) return READ.cardFailure("PAGP45", "UNEUB45");
    int element = 0;
    const int status = READ.findElement(std::abs(numbers.back()), "UNEUB45", element);
    if (status != 0) return status;
    // An element that was left out has no internal number; its numbers are already read, so the
    // next element starts at the right place.
    if (element == 0) continue;
    const std::span<const int> entries(numbers.data(), numbers.size() - 1);
    // Only the first count entries are kept, so unused places have to stand at the end: 1, 2, 3, 0
    // keeps three.
    const auto count = std::ranges::count_if(entries, [](int entry) { return entry > 0; });
    READ.elementGeometries.emplace(
        element, ElementGeometry{geometry, kind, {entries.begin(), entries.begin() + count}});
  }
  return 0;
}

}  // namespace quandel
