/*
 * Decides whether a member is a wishbone element and words the remark about it. WISHBONECHK
 * combines the name mask, the releases at both ends and the shortness that the caller passes in.
 * WBREMARK only turns such a result into text, whereas isWishboneElement first asks the run's
 * options and measures the shortness itself. The mask and the options come from the shared
 * CONVERSIONRUN.
 */
#include "converters/deck/reader/sacs/wishbone.h"

#include <algorithm>

#include "converters/deck/run_state.h"
#include "foundation/text/text_editing.h"
#include "foundation/text/wildcards.h"

namespace quandel::deck {

namespace {

constexpr int otherFixity = 9911, otherName = -9911;
constexpr int masksWidth = 10, labelWidth = 3;

// The mask is a list divided by semicolons, and one matching item is enough. Each item is trimmed
// and cut to three characters, so an item ABCD is compared as ABC.
bool matchesMask(const GroupLabel& group) {
  const std::string masks =
      padded(CONVERSIONRUN.WISHBONEMASK,
             std::max<std::size_t>(masksWidth, CONVERSIONRUN.WISHBONEMASK.size()));
  int count = 0;
  std::vector<std::string> items;
  (void)TXSPLIT(masks, ";", masks.size(), count, items);
  return std::ranges::any_of(items, [&](const std::string& item) {
    return TXMTCH(group.trimmed(), trimmedBoth(item).substr(0, labelWidth));
  });
}

bool isReleased(const std::array<int, 6>& digits) { return std::ranges::count(digits, 1) > 0; }

}  // namespace

WishboneTest WISHBONECHK(const Member& MEMBER, bool SHORT) {
  WishboneTest test;
  test.nameMatches = matchesMask(MEMBER.group);
  // Exactly one end must have a release: two released ends fit as little as two held ones.
  test.fixityFits = isReleased(MEMBER.release[0]) != isReleased(MEMBER.release[1]);
  // Shortness can stand in for the fixity but not for the name. A short member with a matching
  // name is therefore a wishbone and still carries the code 9911.
  test.isWishbone = test.nameMatches && (test.fixityFits || SHORT);
  if (test.nameMatches && !test.fixityFits) test.code = otherFixity;
  if (!test.nameMatches && SHORT) test.code = otherName;
  return test;
}

void WBREMARK(const WishboneTest& TEST, bool SHORT, const GroupLabel& GROUP, std::string_view CARD,
              float LENGTH, int& REMARKS) {
  if (TEST.isWishbone || TEST.code != 0) {
    // The blank line sets the remarks apart from what was printed before, so it precedes only the
    // first one counted.
    if (REMARKS++ == 0) put(Output::check, "");
  }
  const std::string label = GROUP.text(), masks(trimmed(CONVERSIONRUN.WISHBONEMASK));
  std::string remark;
  if (TEST.isWishbone) {
    remark = "Info: member with length " + fixedColumns(LENGTH, 10, 5) + " and group label " +
             label + " is identified as a wishbone element" +
             (TEST.fixityFits ? "." : " (not typical wishbone fixations).");
  } else if (TEST.nameMatches) {
    remark = "Warning: member with group label " + label + " complies with wishbone name mask " +
             masks + " but not with wishbone fixity requirements. Member is processed.";
  } else if (TEST.fixityFits && SHORT) {
    remark = "Warning: member with group label " + label +
             " is a wishbone candidate but does not comply with wishbone name mask " + masks +
             ". Member is rejected.";
  }
  if (remark.empty()) return;
  put(Output::check, remark);
  put(Output::check, CARD.substr(0, 80));
}

bool isWishboneElement(const DeckModel& model, int member) {
  const int option = CONVERSIONRUN.WISHBONEOPT;
  // Option 2 tests in every run, option 1 only while REPORTFLAG is set, and other values answer
  // false before MEMGEOM is read.
  if (option != 2 && !(option == 1 && CONVERSIONRUN.REPORTFLAG)) return false;
  const bool isShort = CONVERSIONRUN.MINMEMBLEN > model.MEMGEOM(member).jointDistance;
  return WISHBONECHK(model.MEMBERLIST(member), isShort).isWishbone;
}

}  // namespace quandel::deck
