/*
 * Turns the fixed columns of a MEMBER card into a Member, and then reads the end offsets from the
 * card behind it. memberOf comes first, since the offset kind it reads decides whether takeOffsets
 * looks at another card at all.
 */
#include "converters/deck/reader/member_cards.h"

#include <cmath>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_letters.h"
#include "converters/deck/reader/deck_lines.h"
#include "converters/deck/run_state.h"

namespace quandel::deck {

namespace {

// Both joint fields have to name joints of the deck, so the joints must have been read before.
bool isMemberCard(const DeckModel& model, const CardFields& card) {
  return model.JOINTLIST.find(JointName::right(card.text(8, 11))) != 0 &&
         model.JOINTLIST.find(JointName::right(card.text(12, 15))) != 0;
}

}  // namespace

Member memberOf(const DeckModel& model, CardFields& card, int decimals) {
  Member member;
  member.cardEnd = {JointName::right(card.text(8, 11)), JointName::right(card.text(12, 15))};
  member.end = member.cardEnd;
  member.referenceJoint = JointName::right(card.text(42, 45));
  member.group = card.text(17, 19);
  member.offsetKind = card.integer(7, 7);
  if (!model.ignoresReleases) {
    for (int end = 0; end < 2; ++end) card.integers(23 + 6 * end, 1, member.release[end]);
  }
  member.chordAngle = card.real(36, 41, decimals);
  // An angle below 1 degree doesn't count: 0.5 gives orientation 0. An angle of 30 with a
  // reference joint gives 1 + 2 = 3, without one 1.
  const bool hasAngle = std::abs(member.chordAngle) >= 1.0F;
  member.orientation = (hasAngle ? 1 : 0) + (member.referenceJoint.blank() ? 0 : 2);
  member.flooding = floodingOfMember(card);
  return member;
}

int takeOffsets(const DeckModel& model, std::string_view memberCard, int decimals,
                std::span<const std::string>& cards, Member& member) {
  if (member.offsetKind != 1 && member.offsetKind != 2) return 0;
  if (cards.empty()) return missingCard(messages::badMember, memberCard);
  CardFields card(cards.front());
  // A card that is neither is still read as offsets. The other member's card stays in `cards`, so
  // that the caller can take it next.
  if (!isOffsetsCard(cards.front()) && isMemberCard(model, card)) {
    nameLeftOut(Output::check,
                {"Warning: Member without the offsets that its card announces:", memberCard});
    member.offsetKind = 0;
    return 0;
  }
  // Three fields of 6 for each end: columns 36-53 and 54-71.
  for (int end = 0; end < 2; ++end) card.reals(36 + 18 * end, 6, member.offset[end], decimals);
  if (card.status() != ioSuccess) return unreadableCard(messages::badMember, cards.front(), card);
  for (Vector& offset : member.offset) {
    for (float& value : offset) value *= model.units.length;
  }
  cards = cards.subspan(1);
  return 0;
}

}  // namespace quandel::deck
