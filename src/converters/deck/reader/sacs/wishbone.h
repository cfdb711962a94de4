// wishbone.h: short members that stand for a spring. Both conversions run with WISHBONEOPT 0: then
// no member is tested.
#pragma once
#include <string_view>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

struct WishboneTest {
  bool isWishbone = false;
  bool nameMatches = false;  // the group label matches CONVERSIONRUN.WISHBONEMASK
  bool fixityFits = false;   // one end is released, the other held
  int code = 0;  // 9911: matching name without the fixity; -9911: short, but no matching name
};
WishboneTest WISHBONECHK(const Member& MEMBER, bool SHORT);
// The member reader's remark on a test; REMARKS counts them.
void WBREMARK(const WishboneTest& TEST, bool SHORT, const GroupLabel& GROUP, std::string_view CARD,
              float LENGTH, int& REMARKS);

// The writers' question: whether member i becomes a wishbone element, by its length in MEMGEOM.
bool isWishboneElement(const DeckModel& model, int member);

}  // namespace quandel::deck
