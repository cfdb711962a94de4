/*
 * Reads the offsets card that may follow a member's own card. takeOffsets works on the front of
 * `cards` and moves past that card only when it has been read; an error or the card of another
 * member leaves it there.
 */
#include "converters/deck/reader/member_offsets.h"

#include "converters/deck/conversion_messages.h"
#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// Tells the next member from an offsets card by its joints, which must be in the table already.
bool isMemberCard(const DeckModel& model, const CardFields& card) {
  return model.JOINTLIST.find(JointName::right(card.text(8, 11))) != 0 &&
         model.JOINTLIST.find(JointName::right(card.text(12, 15))) != 0;
}

}  // namespace

bool isOffsetsCard(std::string_view card) {
  return upperCase(CardFields(card).text(7, 14)).find("OFFSETS") != std::string::npos;
}

int takeOffsets(const DeckModel& model, std::string_view memberCard, int decimals,
                std::span<const std::string>& cards, Member& member) {
  // A member of another offset kind has no such card, and nothing is taken.
  if (member.offsetKind != 1 && member.offsetKind != 2) return 0;
  if (cards.empty()) return missingCard(messages::badMember, memberCard);
  CardFields card(cards.front());
  if (!isOffsetsCard(cards.front()) && isMemberCard(model, card)) {
    nameLeftOut(Output::check,
                {"Warning: Member without the offsets that its card announces:", memberCard});
    member.offsetKind = 0;
    return 0;
  }
  // The first end has columns 36-53, the second 54-71, each with three numbers.
  for (int end = 0; end < 2; ++end) card.reals(36 + 18 * end, 6, member.offset[end], decimals);
  if (card.status() != ioSuccess) return unreadableCard(messages::badMember, cards.front(), card);
  for (Vector& offset : member.offset) {
    // Conversion comes after the status check, so an unreadable card ends the step with its
    // numbers unscaled.
    for (float& value : offset) value *= model.INLENFAC;
  }
  cards = cards.subspan(1);
  return 0;
}

}  // namespace quandel::deck
