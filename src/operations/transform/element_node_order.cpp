/*
 * Reads an element and brings its nodes into an order with the corners first. GELNOD fetches the
 * record, lets ELTMAP settle the type and its number of nodes, and hands a copy of the nodes to
 * CHGSEQ. This asks SEQCLS for the class of the type and picks one of three routines, which differ
 * only in their lists of orders. So the type chooses the routine and the number of nodes chooses
 * the list.
 */
#include "operations/transform/element_node_order.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <initializer_list>
#include <string_view>

#include "database/results/fetch_record.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "foundation/elements/element_types.h"
#include "foundation/elements/kavel_types.h"
#include "foundation/messages/message_library.h"
#include "platform/number_editing.h"
#include "platform/terminal.h"

namespace quandel {
namespace {

constexpr int shell9 = 61;
constexpr bool isGeneralSolid(int type) { return type >= 100 && type <= 163; }

// Illegal stays inside this file: SEQCLS reports it and returns none in its place.
enum SequenceClass : int { illegal = -3, none = -2 };

// clang-format off
constexpr std::array<int, 68> sequenceClasses = {
    //                            types
    illegal, illegal, 7, 7, 9,    //  1 to  5
    8, 8, 10, 9, 11,              //  6 to 10
    none, none, none, none, 11,   // 11 to 15
    none, none, none, none, 4,    // 16 to 20
    1, illegal, 12, 9, 7,         // 21 to 25
    8, 8, 10, 10, 5,              // 26 to 30
    6, 2, 3, 8, 10,               // 31 to 35
    16, 5, 15, illegal, none,     // 36 to 40
    7, 9, 8, 10, none,            // 41 to 45
    none, none, none, none, illegal,              // 46 to 50
    none, none, illegal, illegal, none,           // 51 to 55
    none, none, none, 7, 9,                       // 56 to 60
    10, illegal, illegal, illegal, illegal,       // 61 to 65
    none, none, none,                             // 66 to 68
};

// A type with 0 here, or one beyond the table, leaves NODES2 with nothing but zeros.
constexpr std::array<int, 60> cornerCounts = {
    0, 0, 3, 0, 0, 3, 0, 4, 4, 2,    //  1 to 10
    0, 0, 0, 0, 0, 0, 0, 0, 0, 8,    // 11 to 20
    8, 0, 2, 4, 3, 3, 3, 4, 4, 6,    // 21 to 30
    4, 6, 4, 3, 4, 7, 6, 5, 0, 0,    // 31 to 40
    3, 4, 3, 4, 0, 0, 0, 0, 0, 0,    // 41 to 50
    0, 0, 0, 0, 0, 0, 0, 0, 3, 4,    // 51 to 60
};
// clang-format on

int cornerCount(int type) {
  return type >= 1 && type <= std::ssize(cornerCounts) ? cornerCounts[type - 1] : 0;
}

// Stored places, from 1, in their new order.
using Order = std::initializer_list<int>;

// Chooses the order by the number of nodes alone. Without a fitting one it reports the element,
// and the nodes stay as they were.
int putInOrder(std::string_view routine, int element, std::span<int> nodes,
               std::initializer_list<Order> orders) {
  const auto order = std::ranges::find(orders, nodes.size(), &Order::size);
  if (order == orders.end()) {
    const int count = nodes.size();
    showError(" STRANGE ELEMENT OF" + integerColumns(count, 3) + " NODES DETECTED IN " +
              std::string(routine) + " .... RUN STOPPED");
    showError(" RELEVANT ELEMENT IS IELNO=" + integerColumns(element, 5));
    return 1;
  }
  // The copy is needed because places are overwritten before they are fetched: with the order 1,
  // 3, 2 the nodes 11, 12, 13 become 11, 13, 12, and 12 is read after its place has got 13.
  const std::vector<int> stored(nodes.begin(), nodes.end());
  std::ranges::transform(*order, nodes.begin(), [&](int place) { return stored[place - 1]; });
  return 0;
}

}  // namespace

// A failed read leaves NODES untouched. The status of the type is returned only at the end, when
// NODES has been filled.
int GELNOD(int IELEM, int IOPT, ElementNodes& NODES) {
  constexpr std::size_t firstNode = 6;
  std::array<float, 28> numbers{};
  int length = 0;
  const int status = GRES73("GELMNT1", length, std::array{IELEM}, 1, numbers, numbers.size());
  // A longer record is no failure: the buffer holds 28 + 1 - 6 = 23 nodes, and of a general solid
  // only the first 20 are used.
  if (status != 0 && status != recordLongerThanBuffer) return status;

  const auto number = [&](std::size_t i) { return nearestInteger(numbers[i - 1]); };
  NODES.IEXT = number(2);
  NODES.ITYP0 = NODES.ITYPE = number(4);
  int count = 0, mapped = 0;
  const int typeStatus = ELTMAP(NODES.ITYPE, count, mapped);
  // A negative count must become 0 before the cast, which would turn it into a huge size.
  const std::size_t nodes =
      std::min(static_cast<std::size_t>(std::max(count, 0)), numbers.size() + 1 - firstNode);
  NODES.NODES2.resize(nodes);
  for (std::size_t i = 0; i < nodes; ++i) NODES.NODES2[i] = number(firstNode + i);
  NODES.NODES1 = NODES.NODES2;

  int sequenceClass = 0;
  CHGSEQ(NODES.ITYPE, NODES.IEXT, NODES.NODES2, sequenceClass);
  // NODES1 has to take the new order here; after the clearing below it would get the zeros, too.
  if (IOPT == 2) NODES.NODES1 = NODES.NODES2;
  NODES.NKEEP = cornerCount(NODES.ITYPE);
  const auto kept = std::min(nodes, static_cast<std::size_t>(NODES.NKEEP));
  std::ranges::fill(std::span(NODES.NODES2).subspan(kept), 0);
  return typeStatus;
}

// Overwrites ITYPE, so a caller who needs the stored type must keep it first, as GELNOD does with
// ITYP0. Type 107 comes back as 20 with MAPPED 1.
int ELTMAP(int& ITYPE, int& NNOD, int& MAPPED) {
  const int stored = ITYPE;
  if (isGeneralSolid(ITYPE)) ITYPE = kavelHexahedron20;
  if (ITYPE == shell9) ITYPE = kavelQuadrilateral8;
  MAPPED = ITYPE != stored ? 1 : 0;
  return ELTNND(ITYPE, NNOD);
}

void CHGSEQ(int ITYPE, int IEXT, std::span<int> NODES, int& ICLASS) {
  constexpr int transition15 = 37, axisymmetric8 = 44;
  ICLASS = SEQCLS(ITYPE);
  int status = 0;
  // These types keep their stored order. Type 44 is in class 10 and would otherwise go to EL2DIM.
  if (ITYPE == kavelMembrane8 || ITYPE == axisymmetric8) return;
  // Type 37 must be caught before the classes: its class 5 would send it to EL3DIM, whose order
  // for 15 nodes is another one.
  if (ITYPE == transition15 || ICLASS == 15 || ICLASS == 16) {
    status = ELTRSI(IEXT, NODES);
  } else if (ICLASS == 4 || ICLASS == 5 || ICLASS == 6) {
    status = EL3DIM(IEXT, NODES);
  } else if (ICLASS == 10 || ICLASS == 12) {
    status = EL2DIM(IEXT, NODES);
  }
  if (status != 0) MSGSYSERR("CHGSEQ");
}

int SEQCLS(int ITYPE) {
  const int type = isGeneralSolid(ITYPE) ? kavelHexahedron20 : ITYPE;
  const bool isListed = type >= 1 && type <= std::ssize(sequenceClasses);
  // Types outside 1 to 68 are treated like the illegal ones in the table, with a warning and -2. A
  // listed type without a class, such as 40, gives -2 in silence.
  const int found = isListed ? sequenceClasses[type - 1] : illegal;
  if (found != illegal) return found;
  say(asHarmless, "WARNING: ILLEGAL ELEMENT TYPE DETECTED : $$$$$$", ITYPE);
  return none;
}

// Ten nodes have their corners at places 1, 3, 5 and 10, so 11 to 20 come to begin with 11, 13,
// 15, 20.
int EL3DIM(int IEXT, std::span<int> NODES) {
  return putInOrder("EL3DIM", IEXT, NODES,
                    {{1, 3, 5, 7, 13, 15, 17, 19, 2, 4, 6, 8, 9, 10, 11, 12, 14, 16, 18, 20},
                     {1, 3, 5, 10, 12, 14, 2, 4, 6, 7, 8, 9, 11, 13, 15},
                     {1, 3, 5, 10, 2, 4, 6, 7, 8, 9}});
}

// Six nodes keep their order; without that list they would be reported as strange.
int EL2DIM(int IEXT, std::span<int> NODES) {
  return putInOrder("EL2DIM", IEXT, NODES,
                    {{1, 3, 5, 7, 2, 4, 6, 8}, {1, 3, 2}, {1, 2, 3, 4, 5, 6}});
}

// The leading places must match cornerCounts, as GELNOD keeps that many from the front: seven for
// type 36 with 18 nodes, six for type 37 with 15.
int ELTRSI(int IEXT, std::span<int> NODES) {
  return putInOrder("ELTRSI", IEXT, NODES,
                    {{1, 9, 4, 6, 12, 15, 17, 2, 3, 5, 7, 8, 10, 11, 13, 14, 16, 18},
                     {1, 7, 11, 4, 9, 14, 2, 12, 6, 5, 8, 15, 3, 13, 10},
                     {1, 5, 7, 9, 10, 2, 6, 8, 3, 11, 12, 4}});
}

}  // namespace quandel
