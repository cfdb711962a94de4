/*
 * Reads a named group of nodes and elements and stores it as a set. PAGP21 takes the name from the
 * first card and passes the other cards to takeItems, which sorts the members into nodes and
 * elements by their internal numbers. Only when all cards are read are the name and then the
 * members stored, so a card that cannot be read leaves no partial set.
 */
#include "converters/neutral/named_components.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "converters/neutral/read_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

enum ItemType { endOfCard = 0, nodeItem = 5, firstElementItem = 6, coordinateFrameItem = 19 };

struct Members {
  std::vector<int> nodes, elements;  // internal
};

// One card. What is not in the model is told and stays out of the set.
void takeItems(ReadState& state, Members& members) {
  std::array<int, 10> items{};
  state.cards.integers(items);
  if (state.cards.status() != 0) return;
  // Pairs of type and number, five to a card. A type of 0 ends this card only; PAGP21 still reads
  // the next.
  for (std::size_t i = 0; i < items.size() && items[i] != endOfCard; i += 2) {
    const int type = items[i], external = items[i + 1];
    int internal = 0;
    if (type == nodeItem) {
      if (state.findNode(external, GSETMEMB::datatype, internal) == 0)
        members.nodes.push_back(internal);
      else
        state.leaveOut("members of sets");
    } else if (type >= firstElementItem && type != coordinateFrameItem) {
      // An element can be found and yet have internal number 0, as one that was left out: it is
      // passed over without being counted here.
      if (state.findElement(external, GSETMEMB::datatype, internal) != 0)
        state.leaveOut("members of sets");
      else if (internal != 0)
        members.elements.push_back(internal);
    }
  }
}

int storeMembers(ReadState& state, SetKind kind, const std::vector<int>& members) {
  constexpr std::size_t mostMembers = 995;  // a record has 1000 numbers
  GSETMEMB record{state.HEADER.ID, 1, kind, {}};
  // 1200 members make parts 1 and 2 with 995 and 205. An empty list stores no record.
  for (std::size_t first = 0; first < members.size(); first += mostMembers, ++record.part) {
    const auto part =
        std::span(members).subspan(first, std::min(mostMembers, members.size() - first));
    record.members.assign(part.begin(), part.end());
    if (const int status = state.store(record); status != 0) return status;
  }
  return 0;
}

}  // namespace

int PAGP21(ReadState& READ) {
  constexpr int cardWidth = 80;
  constexpr std::size_t nameWidth = 72;
  READ.cards.next();
  std::string name = upperCase(READ.cards.text(cardWidth)).substr(0, nameWidth);
  std::ranges::replace(name, '.', '_');
  if (READ.cards.status() != 0) return READ.cardFailure("PAGP21", "TDSETNAM");
  Members members;
  // Starts at 1 because the name card is among the cards that the header counts.
  for (int card = 1; card < READ.HEADER.KC && READ.cards.status() == 0; ++card)
    takeItems(READ, members);
  if (READ.cards.status() != 0) return READ.cardFailure("PAGP21", GSETMEMB::datatype);
  say(asText, name);
  if (const int status = READ.storeText("TDSETNAM", {READ.HEADER.ID}, name, {}); status != 0)
    return status;
  printUnder(READ.PRINTUNIT, "(1X,A,/)", {name});
  const int status = storeMembers(READ, setOfNodes, members.nodes);
  return status == 0 ? storeMembers(READ, setOfElements, members.elements) : status;
}

}  // namespace quandel
