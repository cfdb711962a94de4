/*
 * Reads the member cards front to back, each member together with its second card and its offsets,
 * and stores those that are long enough. A short one is dropped and its joints are linked in
 * JOINTMAP, unless it passes as a wishbone. Only when all cards are read are the members moved to
 * their final joints and listed, since a later card can still merge the joints of an earlier
 * member. A status other than 0 ends the run at once.
 */
#include "converters/deck/reader/sacs/member_reader.h"

#include <algorithm>
#include <cmath>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/card_letters.h"
#include "converters/deck/reader/deck_lines.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/member_cards.h"
#include "converters/deck/reader/member_list.h"
#include "converters/deck/reader/sacs/wishbone.h"
#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// Rounds to hundredths, so 0.004 counts as left out and 0.01 as given.
bool isGiven(float value) { return std::lround(100.0F * value) != 0; }

class MemberReader {
 public:
  explicit MemberReader(DeckModel& model)
      : model_(model),
        coarse_(model.units.coarse),
        testsWishbones_(CONVERSIONRUN.WISHBONEOPT == 1 || CONVERSIONRUN.WISHBONEOPT == 2) {}

  int readAll() {
    // 0 marks a joint that is not merged. Joint numbers start at 1, so joint n has its entry at n
    // - 1.
    model_.JOINTMAP.assign(model_.JOINTLIST.size(), 0);
    beginMemberList("SACS");
    putRemark(Output::memberList, "%   ");
    cards_ = dataCards(lists::members);
    while (!cards_.empty()) {
      if (const int status = readMember(); status != 0) return status;
    }
    moveToFinalJoints();
    // Row n finds its card at cardOf_[n - 1], which holds only if MEMBERLIST was empty when
    // reading began.
    for (int row = 1; row <= model_.MEMBERLIST.size(); ++row) {
      listMember(model_, row, CardFields(*cardOf_[row - 1]));
    }
    endMemberList();
    repeated_.tell();
    if (removed_ > 0) SACSMSG(messages::membersRemoved, removed_);
    if (wishbones_ > 0) SACSMSG(messages::wishbonesDetected, wishbones_);
    return 0;
  }

 private:
  // The reference points into the deck's own list, not into cards_, so it stays good after the
  // span moves on. At least one card must be left.
  const std::string& takeCard() {
    const std::string& card = cards_.front();
    cards_ = cards_.subspan(1);
    return card;
  }

  int readMember() {
    // Remembers where this member begins; what is gone from cards_ at the end tells how many cards
    // it took.
    const std::span<const std::string> all = cards_;
    const std::string& card = takeCard();
    // A member takes its own offsets further down, so an offsets card that comes up here belongs
    // to none.
    if (isOffsetsCard(card)) {
      nameLeftOut(Output::check, {"Warning: Offsets of a member that has none:", card});
      return 0;
    }
    CardFields fields(card);
    if (fields.isBlank(8, 15) || isSecondCard(card)) {
      nameLeftOut(Output::check, {"Warning: MEMBER card without joints skipped:", card});
      return 0;
    }
    Member member = mainCard(fields);
    // A failed read stays in the status, so one check after all fields of the main card is enough.
    if (fields.status() != ioSuccess) return unreadableCard(messages::badMember, card, fields);
    bool hasSecondCard = letterAt(fields, 16) == 'A';
    if (hasSecondCard && cards_.empty()) return missingCard(messages::badMember, card);
    for (int end = 0; end < 2; ++end) {
      const int status = FINDJOINT(member.end[end], model_, member.deckEnd[end], card);
      if (status != 0) return status;
    }
    if (member.chordAngle != 0 && std::abs(member.chordAngle) < 1.0F) {
      nameLeftOut(Output::check, {"Warning: chord angle below 1 degree is not used:", card});
    }
    // The second card may stand in front of the offsets or behind them.
    if (!takeSecondCard(hasSecondCard, member)) return -1;
    if (const int status = takeOffsets(model_, card, 0, cards_, member); status != 0) return status;
    // The first call clears hasSecondCard once it takes a card, so this one can't take another.
    if (!takeSecondCard(hasSecondCard, member)) return -1;
    // Comes after the offsets, as a removed member is judged by them too. A removed member takes
    // no row, so it doesn't count towards the limit.
    if (isRemoved(member, card)) return 0;
    const int row = model_.MEMBERLIST.add(member);
    if (row == 0) {
      SACSMSG(messages::tooManyMembers, model_.MEMBERLIST.limit());
      return -1;
    }
    cardOf_.push_back(&card);
    // Passes the whole group: with 10 cards left before and 7 now, the first 3 of `all`. Two
    // members with equal main cards but different offsets are thus not taken for the same.
    repeated_.add(all.first(all.size() - cards_.size()));
    return 0;
  }

  static bool isSecondCard(std::string_view card) {
    constexpr std::size_t behindKey = 4;
    return card.size() > behindKey && card[behindKey] == '2';
  }

  // Takes the awaited MEMB2 card when it is the next one, also without its label; false when it
  // can't be read.
  bool takeSecondCard(bool& isAwaited, Member& member) {
    if (!isAwaited || cards_.empty()) return true;
    // Blank joint columns alone would also fit an offsets card, which must be left for
    // takeOffsets.
    const bool isWithoutLabel =
        CardFields(cards_.front()).isBlank(8, 15) && !isOffsetsCard(cards_.front());
    if (!isSecondCard(cards_.front()) && !isWithoutLabel) return true;
    isAwaited = false;
    const std::string& card = takeCard();
    CardFields fields(card);
    const float length = fields.real(46, 50);
    // A length of 0 or less leaves the one from the main card in force.
    if (length > 0) member.codeLength = length * coarse_;
    if (fields.status() == ioSuccess) return true;
    (void)unreadableCard(messages::badMember, card, fields);
    return false;
  }

  Member mainCard(CardFields& card) {
    Member member = memberOf(model_, card);
    member.gapType = gapTypeAt(card, 22);
    // The letter L makes both numbers lengths, which are scaled: 5.0 becomes 5000 with metres.
    // Without it they are factors and stay 5.0. A number not given leaves both fields as they
    // were.
    const bool areLengths = letterAt(card, 47) == 'L';
    for (int i = 0; i < 2; ++i) {
      const float value = card.real(52 + 4 * i, 55 + 4 * i);
      if (!isGiven(value)) continue;
      if (areLengths) {
        member.checkLength[i] = value * coarse_;
      } else {
        member.lengthFactor[i] = value;
      }
    }
    member.codeLength = card.real(60, 64) * coarse_;
    const float density = card.real(65, 70);
    if (density > 0) member.density = density * model_.units.density;
    return member;
  }

  // Whether the member is too short to stay: its ends are one joint then. Makes wishbones.
  bool isRemoved(Member& member, std::string_view card) {
    const float tolerance = CONVERSIONRUN.MINMEMBLEN;
    Joint& first = model_.JOINTLIST(member.deckEnd[0]);
    Joint& second = model_.JOINTLIST(member.deckEnd[1]);
    const Vector span{second.at[0] - first.at[0], second.at[1] - first.at[1],
                      second.at[2] - first.at[2]};
    // Measured between the joints, without the offsets.
    const float length = std::hypot(span[0], span[1], span[2]);
    // Strictly shorter: with a tolerance of 10 mm, a member of exactly 10 mm stays.
    const bool isShort = tolerance > length;
    if (!testsWishbones_) {
      if (isShort) remove(member, card, length);
      return isShort;
    }
    const WishboneTest test = WISHBONECHK(member, isShort);
    WBREMARK(test, isShort, member.group, card, length, wishboneRemarks_);
    if (!test.isWishbone) {
      if (isShort) remove(member, card, length);
      return isShort;
    }
    ++wishbones_;
    member.segment = -1;
    // Here the tolerance itself is included. The second joint moves onto the first, and the old
    // distance becomes the offset of the second end: joints at (0,0,0) and (3,0,4) give (3,0,4).
    // Later cards already see the joint at its new place.
    if (length > 0 && length <= tolerance) {
      second.at = first.at;
      if (member.offsetKind == 0) {
        member.offsetKind = 1;
        member.offset = {Vector{}, span};
      }
    }
    return false;
  }

  void remove(const Member& member, std::string_view card, float length) {
    if (removed_++ == 0) put(Output::check, "");
    put(Output::check, "Warning: member with length " + fixedColumns(length, 10, 5) +
                           " mm is removed and  adjacent members connected. Tolerance is " +
                           fixedColumns(CONVERSIONRUN.MINMEMBLEN, 10, 5) + " mm.");
    put(Output::check, card.substr(0, 80));
    const auto isReleased = [](const auto& end) {
      return std::ranges::any_of(end, [](int digit) { return digit != 0; });
    };
    float offsetLength = 0;
    if (member.offsetKind != 0) {
      const auto& [first, second] = member.offset;
      // The joints count as one here, so the distance between the two offsets is the length the
      // member has of its own.
      offsetLength = std::hypot(second[0] - first[0], second[1] - first[1], second[2] - first[2]);
    }
    if (offsetLength > CONVERSIONRUN.MINMEMBLEN) {
      nameLeftOut(Output::log, {"Warning: A removed member has its length from its offsets alone. "
                                "It is lost, its joints are one:",
                                card});
    } else if (std::ranges::any_of(member.release, isReleased)) {  // as between a pile and its leg
      nameLeftOut(
          Output::log,
          {"Warning: The releases of a removed member are lost, its joints are one:", card});
    }
    // Either end may have been merged before: then all of these joints become one.
    const int kept = finalJoint(model_, member.deckEnd[0]);
    const int merged = finalJoint(model_, member.deckEnd[1]);
    // Links final joints, not those on the card, so earlier links stay intact: 3-2 links 2 to 3,
    // then 1-2 links 3 to 1, and 2 ends at 1. Linking a joint to itself would close a loop, hence
    // the check.
    if (kept != merged) model_.JOINTMAP[merged - 1] = kept;
  }

  // The members of joints that became one with another hang on that one.
  void moveToFinalJoints() {
    for (Member& member : model_.MEMBERLIST) {
      for (int end = 0; end < 2; ++end) {
        member.deckEnd[end] = finalJoint(model_, member.deckEnd[end]);
        member.end[end] = model_.JOINTLIST(member.deckEnd[end]).name;
      }
    }
  }

  DeckModel& model_;
  const float coarse_;  // mm of a metre or foot of the deck
  const bool testsWishbones_;
  std::span<const std::string> cards_;      // those still to be read
  // Points into the deck's list, which must not change before the members are listed.
  std::vector<const std::string*> cardOf_;  // of the members, by row
  RepeatedCards repeated_{"MEMBER"};
  int removed_ = 0, wishbones_ = 0, wishboneRemarks_ = 0;
};

}  // namespace

int READMEMB(DeckModel& MODEL) { return MemberReader(MODEL).readAll(); }

}  // namespace quandel::deck
