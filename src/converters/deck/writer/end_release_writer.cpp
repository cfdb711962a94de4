/*
 * Turns the releases and offsets of member ends into numbered BELFIX and GECCEN records.
 * WRITFIXSACS numbers its records by release code and WRITFIXS3D by member end, both from 1 on, so
 * their numbers would overlap if both ran for one model. The predicates decide which ends get a
 * record.
 */
#include "converters/deck/writer/end_release_writer.h"

#include <algorithm>

#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"
#include "foundation/mathematics/space_vectors.h"

namespace quandel::deck {

namespace {

constexpr float held = 1, released = 0;
constexpr float longestNoOffset = 0.1F;  // mm

void putFixity(int number, const std::array<float, 6>& f) {
  putRecord(BELFIX{.number = number, .values = f});
}

bool isOffset(const Vector& offset) { return length(offset) > longestNoOffset; }

}  // namespace

bool isReleasedAltogether(const Member& member) {
  return std::ranges::all_of(member.release, [](const auto& digits) {
    return std::ranges::all_of(digits, [](int digit) { return digit == 1; });
  });
}

bool isEndReleased(const Member& member, int end) {
  return std::ranges::any_of(member.release[end], [](int digit) { return digit != 0; }) &&
         !isReleasedAltogether(member);
}

bool hasOffsets(const Member& member) {
  return member.offsetKind != 0 && std::ranges::any_of(member.offset, isOffset);
}

void WRITFIXSACS(const DeckModel& MODEL) {
  for (int k = 1; k <= MODEL.RELCODELIST.size(); ++k) {
    std::array<float, 6> fixity;
    std::ranges::transform(MODEL.RELCODELIST(k).digits.view(), fixity.begin(), [](char digit) {
      if (digit == '1') return released;
      // The digits 2 to 9 pass through as their own value, so '3' gives 3. A '0' or any other
      // character counts as held.
      return digit >= '2' && digit <= '9' ? digit - '0' : held;
    });
    putFixity(k, fixity);
  }
}

void WRITFIXS3D(const DeckModel& MODEL) {
  for (int i = 1; i <= MODEL.MEMBERLIST.size(); ++i) {
    const Member& member = MODEL.MEMBERLIST(i);
    for (int end = 0; end < 2; ++end) {
      if (!isEndReleased(member, end)) continue;
      std::array<float, 6> fixity;
      std::ranges::transform(member.release[end], fixity.begin(),
                             [](int digit) { return digit == 1 ? released : held; });
      // Member 3 has the numbers 5 and 6. Ends without a release are skipped but keep their
      // number, so it can be worked out from the member's row alone.
      putFixity(2 * i - 1 + end, fixity);
    }
  }
}

void WRITECCEN(const DeckModel& MODEL) {
  for (int i = 1; i <= MODEL.MEMBERLIST.size(); ++i) {
    const Member& member = MODEL.MEMBERLIST(i);
    if (!hasOffsets(member)) continue;
    for (int end = 0; end < 2; ++end) {
      const Vector& offset = member.offset[end];
      // If one end is offset, the other gets a record too, with zeros when its own offset is 0.1
      // mm or less.
      const double scale = isOffset(offset) ? MODEL.LENFAC : 0;
      putRecord(fem::GECCEN{.number = 2 * i - 1 + end,
                            .vector = {offset[0] * scale, offset[1] * scale, offset[2] * scale}});
    }
  }
}

std::array<int, 2> RELFIXCODE(const Member& MEMBER) {
  std::array<int, 2> codes{};
  for (int end = 0; end < 2; ++end) {
    // Digits are appended from the left, and one other than 1 counts as 0. Leading zeros vanish:
    // 0, 1, 0, 0, 1, 1 gives 10011.
    for (const int digit : MEMBER.release[end]) codes[end] = 10 * codes[end] + (digit == 1);
  }
  return codes;
}

}  // namespace quandel::deck
