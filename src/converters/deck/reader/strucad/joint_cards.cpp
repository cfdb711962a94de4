/*
 * Fills JOINTLIST with the places of the joints and SUPPORTLIST with the fixities given on the
 * same cards. Joints with certain special fixities are handed to leaveOutJoint instead.
 * Coordinates are converted here, so the units of the model must be settled before.
 */
#include "converters/deck/reader/strucad/joint_cards.h"

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// Expects at least six characters, which the caller ensures by padding. "110002" gives 1, 1, 0, 0,
// 0, 4 and "PILEHD" gives 4 six times; other characters count as 0.
Support supportOf(const JointName& joint, const std::string& fixity) {
  constexpr float pileHead = 4;
  Support support{joint};
  for (int i = 0; i < 6; ++i) {
    const char code = fixity[i];
    support.fixity[i] = fixity == "PILEHD" || code == '2' ? pileHead : code == '1' ? 1.0F : 0.0F;
  }
  return support;
}

}  // namespace

int READS3DJOIN(DeckModel& MODEL) {
  const DeckUnits& units = MODEL.units;
  for (const std::string& card : CONVERSIONRUN.cards(lists::joints)) {
    CardFields fields(card);
    std::array<float, 6> number{};
    fields.reals(12, 7, number, 2);
    if (fields.status() != ioSuccess) return unreadableCard(messages::badJoint, card, fields);
    const std::string name = padded(fields.text(7, 10), 4);
    const std::string fixity = upperCase(padded(fields.text(55, 60), 6));
    if (fixity == "ELASTI" || fixity == "ELASTC" || fixity == "PERSET") {
      leaveOutJoint(name, number, fixity);
      continue;
    }
    const JointName joint = JointName::right(name);
    Vector at;
    // A coordinate has a coarse and a fine part that add up: 10 ft and 6 in make 3048 + 152.4 =
    // 3200.4 mm.
    for (int i = 0; i < 3; ++i) at[i] = number[i] * units.coarse + number[i + 3] * units.length;
    if (isDefinedAgain(MODEL, joint, at)) {
      nameLeftOut(Output::check,
                  {"Warning: JOINT is defined again. The first definition holds:", card});
      continue;
    }
    // A joint that is already listed and got past the test above is not added twice, but its
    // fixity still makes a support.
    bool hasRoom = MODEL.JOINTLIST.find(joint) != 0 || MODEL.JOINTLIST.add({joint, at}) != 0;
    if (hasRoom && !isBlank(fixity) && fixity != "000000") {
      // This only warns. The support is added all the same, with 0 for each character that is not
      // understood.
      if (fixity != "PILEHD" && fixity.find_first_not_of("012 ") != std::string::npos) {
        nameLeftOut(Output::check, {"Warning: Fixity not understood:", card});
      }
      hasRoom = MODEL.SUPPORTLIST.add(supportOf(joint, fixity)) != 0;
    }
    if (!hasRoom) {
      SACSMSG(messages::tooManyJoints, MODEL.JOINTLIST.limit());
      return -1;
    }
  }
  return 0;
}

}  // namespace quandel::deck
