/*
 * Turns the JOINT cards into joints and supports of the model, in deck order. The fixity columns
 * decide what a card is: a preset displacement, a spring, or the joint itself with its fixity. A
 * preset has no row of its own and waits in the reader until a spring card of the same joint turns
 * it into a large stiffness, so the order of the cards matters. Tables count rows from 1, and a
 * row of 0 means not found or full; a full table or an unreadable number ends the reading with -1.
 */
#include "converters/deck/reader/sacs/joint_reader.h"

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

using Six = std::array<float, 6>;

class JointReader {
 public:
  explicit JointReader(DeckModel& model) : model_(model), units_(model.units) {}

  int readAll() {
    for (const std::string& card : dataCards(lists::joints)) {
      CardFields fields(card);
      // Columns 12 to 53 hold six numbers whose meaning depends on the fixity word: coordinates,
      // preset displacements or stiffnesses.
      fields.reals(12, 7, numbers_);
      if (fields.status() != ioSuccess) return unreadableCard(messages::badJoint, card, fields);
      card_ = card;
      name_ = padded(fields.text(7, 10), 4);
      // Padding to six characters lets addSupport index every direction. word is a view into this
      // string, which must stay unchanged until the card is done.
      fixity_ = upperCase(padded(fields.text(55, 60), 6));
      const std::string_view word = trimmedBoth(fixity_);
      if (word == "ELASTC" || word == "PERSET") {
        readPreset(word);
      } else if (word == "ELASTI") {
        if (!readSpring(fields.text(73, 76))) return tableFull();
      } else if (!readJoint(word)) {
        return tableFull();
      }
    }
    // The details went to the check file card by card; the log gets one warning however many
    // joints are concerned.
    if (presetSprings_ > 0) {
      put(Output::log,
          " Warning: PERSET data converted to stiff spring, see CHK file. Manual changes is "
          "necessary.");
    }
    if (localSprings_ > 0) {
      put(Output::log,
          " Warning: ELASTI with local coordinate system occur, see CHK file. Manual changes is "
          "necessary.");
    }
    return 0;
  }

 private:
  int tableFull() const {
    SACSMSG(messages::tooManyJoints, model_.JOINTLIST.limit());
    return -1;
  }

  // Neither a coupled spring nor a settlement has a counterpart: the card is for the user to see.
  void readPreset(std::string_view word) {
    leaveOutJoint(name_, numbers_, word);
    // An ELASTC card ends here, named but with no effect on later cards.
    if (word != "PERSET") return;
    // Cards of one joint add up, while a card of another joint drops what was waiting.
    if (!hasPreset_ || presetJoint_ != name_) preset_ = {};
    hasPreset_ = true;
    presetJoint_ = name_;
    for (int i = 0; i < 6; ++i) {  // each load case has a card
      // A zero leaves the direction as an earlier card set it. Later only the difference from zero
      // counts, not the size of the displacement.
      if (numbers_[i] != 0) preset_[i] = numbers_[i];
    }
  }

  bool readSpring(std::string_view localSystem) {
    const JointName joint = JointName::right(name_);
    // Returning true skips the card and goes on; false is kept for a full table.
    if (model_.JOINTLIST.find(joint) == 0) {
      nameLeftOut(Output::check,
                  {"Joint " + name_ + " has ELASTI but no JOINT card before it. Skipped:", card_});
      return true;
    }
    int row = model_.SUPPORTLIST.find(joint);
    // A joint with blank fixity has no support yet, so the spring makes one.
    if (row == 0) row = model_.SUPPORTLIST.add({joint});
    if (row == 0) return false;
    Support& support = model_.SUPPORTLIST(row);
    support.spring = true;
    const float force = units_.isMetric ? units_.force : units_.force / 1000;  // pounds, not kip
    // In a metric deck 100 becomes 100 * 1000 / 1000 = 100 N/mm, and as a rotation 100 * 1000 *
    // 1000 = 1.0E8 N mm.
    const float translation = force / units_.momentLength;
    const float rotation = force * units_.momentLength;
    // A spring takes the place of the support in its own direction; the others stay.
    const auto hold = [&support](int i, float stiffness) {
      support.stiffness[i] = stiffness;
      support.fixity[i] = 0;
    };
    for (int i = 0; i < 6; ++i) {
      if (numbers_[i] != 0) hold(i, numbers_[i] * (i < 3 ? translation : rotation));
    }
    // This comes after the card's own stiffnesses, so a preset direction ends up stiff even where
    // the card gives a value.
    if (hasPreset_ && presetJoint_ == name_) stiffenPreset(hold);
    const std::string_view system = trimmedBoth(localSystem);
    // The spring is stored as if its directions were global; the user is told to assign the local
    // system by hand.
    if (!system.empty() && system != "0") {
      nameLeftOut(Output::check, {"Joint " + name_ +
                                  " has ELASTI with local coordinate system which must manually be "
                                  "assigned"});
      ++localSprings_;
    }
    return true;
  }

  template <class Hold>
  void stiffenPreset(Hold hold) {
    constexpr float stiff = 1.0E12F;
    for (int i = 0; i < 6; ++i) {
      if (preset_[i] != 0) hold(i, stiff);
    }
    put(Output::check,
        "PERSET in combination with ELASTI detected. PERSET converted to ELASTI spring with large "
        "stiffness.");
    ++presetSprings_;
    // The preset is used up, so a further ELASTI card of this joint does not apply it again.
    hasPreset_ = false;
  }

  bool readJoint(std::string_view word) {
    if (HASSPECCHR(name_)) SACSMSG(messages::specialCharacters, 0, "JOINT " + name_);
    const JointName joint = JointName::right(name_);
    const float fineInCoarse = units_.coarse / units_.length;
    Vector at;
    // The first three numbers are the coarse part and the next three the fine part: 10 m and 12.5
    // cm give (10 * 100 + 12.5) * 10 = 10125 mm.
    for (int i = 0; i < 3; ++i)
      at[i] = (numbers_[i] * fineInCoarse + numbers_[i + 3]) * units_.length;
    // This must come before the table is touched, since a joint that is already there passes the
    // next test and could be given another support.
    if (isDefinedAgain(model_, joint, at)) {
      nameLeftOut(Output::check,
                  {"Warning: JOINT is defined again. The first definition holds:", card_});
      return true;
    }
    if (model_.JOINTLIST.find(joint) == 0 && model_.JOINTLIST.add({joint, at}) == 0) return false;
    // A joint exactly at the water surface counts as wet. The flag is only cleared here, so one
    // wet joint is enough.
    if (at[2] <= model_.MUDLINEZ + model_.WATERDEPTH) CONVERSIONRUN.ALLDRY = false;
    // A preset has to find its spring before the next accepted joint card.
    hasPreset_ = false;
    const bool isPileHead = word == "PILEHD";
    if (word.empty() || word == "000000" || (isPileHead && CONVERSIONRUN.PILEHDOPT == 1))
      return true;
    return addSupport(joint, word);
  }

  bool addSupport(const JointName& joint, std::string_view word) {
    Support support{joint};
    if (word == "PILEHD" || word == "FIXED") {
      support.fixity = {1, 1, 1, 1, 1, 1};
    } else if (word == "PINNED") {
      support.fixity = {1, 1, 1, 0, 0, 0};
    } else {
      // A word with other letters, such as FIXDE, still adds a support: only its digits 1 hold,
      // its F does not. A 2 leaves the direction free for a spring card.
      const bool isKnown = fixity_.find_first_not_of("012F ") == std::string::npos;
      for (int i = 0; i < 6; ++i) {  // F: on a spring and moved, as the next cards say
        const bool isHeld = fixity_[i] == '1' || (isKnown && fixity_[i] == 'F');
        support.fixity[i] = isHeld ? 1.0F : 0.0F;
      }
      if (!isKnown) {
        nameLeftOut(
            Output::check,
            {"Warning: Fixity " + fixity_ + " of joint " + name_ + " not understood:", card_});
      }
    }
    return model_.SUPPORTLIST.add(support) != 0;
  }

  DeckModel& model_;
  // Refers into the model, which has to outlive the reader.
  const DeckUnits& units_;

  std::string card_, name_, fixity_;  // of the card being read; the name in 4 columns
  Six numbers_{};

  bool hasPreset_ = false;  // a PERSET card waits for the ELASTI card of its joint
  std::string presetJoint_;
  Six preset_{};
  int presetSprings_ = 0, localSprings_ = 0;
};

}  // namespace

int READJOIN(DeckModel& MODEL) { return JointReader(MODEL).readAll(); }

}  // namespace quandel::deck
