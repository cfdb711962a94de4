#include "converters/deck/reader/member_offsets.h"

#include "converters/deck/conversion_messages.h"
#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

bool isMemberCard(const DeckModel& model, const CardFields& card) {
  return model.JOINTLIST.find(JointName::right(card.text(8, 11))) != 0 &&
         model.JOINTLIST.find(JointName::right(card.text(12, 15))) != 0;
}

}  // namespace

bool isOffsetsCard(std::string_view CARD) {
  return upperCase(CardFields(CARD).text(7, 14)).find("OFFSETS") != std::string::npos;
}

int takeOffsets(const DeckModel& MODEL, std::string_view MEMBERCARD, int DECIMALS,
                std::span<const std::string>& CARDS, Member& MEMBER) {
  if (MEMBER.offsetKind != 1 && MEMBER.offsetKind != 2) return 0;
  if (CARDS.empty()) return missingCard(messages::badMember, MEMBERCARD);
  CardFields card(CARDS.front());
  if (!isOffsetsCard(CARDS.front()) && isMemberCard(MODEL, card)) {
    nameLeftOut(Output::check,
                {"Warning: Member without the offsets that its card announces:", MEMBERCARD});
    MEMBER.offsetKind = 0;
    return 0;
  }
  for (int end = 0; end < 2; ++end) card.reals(36 + 18 * end, 6, MEMBER.offset[end], DECIMALS);
  if (card.status() != ioSuccess) return unreadableCard(messages::badMember, CARDS.front(), card);
  for (Vector& offset : MEMBER.offset) {
    for (float& value : offset) value *= MODEL.INLENFAC;
  }
  CARDS = CARDS.subspan(1);
  return 0;
}

}  // namespace quandel::deck
