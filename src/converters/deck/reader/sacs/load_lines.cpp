/*
 * Turns one LOAD card into a Load in the units of the model. The constructor cuts out the names
 * and keywords, then read() checks them, scales the numbers and looks up the direction. The kind
 * is set last, so a load given up on the way keeps none. name() only reports: whether the load is
 * dropped or kept is decided in read().
 */
#include "converters/deck/reader/sacs/load_lines.h"

#include <algorithm>
#include <span>
#include <string>

#include "converters/deck/reader/card_letters.h"
#include "converters/deck/reader/load_matching.h"
#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"

namespace quandel::deck {

namespace {

class LineReader {
 public:
  LineReader(const DeckModel& model, int loadCase, int place, CardFields& card)
      : model_(model),
        loadCase_(loadCase),
        card_(card),
        first_(padded(card.text(8, 11), 4)),
        second_(padded(card.text(12, 15), 4)),
        reference_(padded(upperCase(card.text(61, 64)), 4)),
        kind_(padded(upperCase(card.text(66, 69)), 4)) {
    // Both are set before read(), because name() hands load_ to loadAndCard even for a card that
    // is turned down at once.
    load_.card = place;
    load_.joint = {JointName::right(first_), JointName::right(second_)};
  }

  Load read() {
    // The other kinds have texts where these have numbers.
    constexpr std::array<std::string_view, 4> kinds{"JOIN", "CONC", "UNIF", "MOMT"};
    // The place in the table gives the kind: UNIF stands at index 2 and becomes 3, so the table
    // must keep the order of LoadKind. A blank keyword is not found and is turned down too.
    const auto* known = std::ranges::find(kinds, kind_);
    const bool isInMemberAxes = reference_ == "MEMB";
    if (known == kinds.end() || !(isInMemberAxes || reference_ == "GLOB" || isBlank(reference_))) {
      name("Warning: Load on member not transferred: ", " Type: " + reference_ + " " + kind_);
      return load_;
    }
    const auto kind = static_cast<LoadKind>(known - kinds.begin() + 1);
    load_.reference = isInMemberAxes ? 2 : 1;
    readNumbers(kind);
    if (kind == LoadKind::joint) {
      if (isInMemberAxes) name("Warning: Load of a joint taken in global axes: ", "");
    } else {
      load_.direction = directionOfLoad(card_);
      if (load_.direction == 0) {
        name("Warning: Load not transferred, error in direction: ", "");
        return load_;
      }
    }
    load_.kind = kind;
    return load_;
  }

 private:
  void name(std::string_view reason, const std::string& detail) const {
    // One more than the loads stored so far in this load case: with 4 stored, the message says 5.
    const int line = model_.LOADCASES(loadCase_).loads.size() + 1;
    nameLeftOut(Output::log, {reason,
                              "Member: " + first_ + second_ + detail + " Loadcase: " +
                                  integerColumns(loadCase_, 4) + " Line:" + integerColumns(line, 5),
                              loadAndCard(model_, loadCase_, load_)});
  }

  // Each kind reads its own columns, as the same ones hold different quantities: 46 to 52 are a
  // moment on a JOIN card but a position on a MOMT card.
  void readNumbers(LoadKind kind) {
    const float force = model_.units.force, length = model_.units.coarse;
    const float moment = model_.units.moment();
    auto& value = load_.value;
    switch (kind) {
      case LoadKind::joint:
        // Four values stand side by side from column 17, two more from column 46. The first three
        // are forces, so the fourth, in columns 38 to 44, already takes the moment factor.
        card_.reals(17, 7, std::span(value).first(4));
        card_.reals(46, 7, std::span(value).last(2));
        for (int i = 0; i < 6; ++i) value[i] *= i < 3 ? force : moment;
        break;
      case LoadKind::concentrated:
        value[loadStart] = card_.real(17, 23) * length;
        value[loadIntensity] = card_.real(24, 30) * force;
        break;
      case LoadKind::distributed:
        value[loadStart] = card_.real(17, 23) * length;
        // Force per length, so the length factor divides here: with 1000 mm to the metre the
        // number shrinks by 1000.
        value[loadIntensity] = card_.real(24, 30) * (force / length);
        value[loadLength] = card_.real(31, 37) * length;
        value[loadEndIntensity] = card_.real(38, 44) * (force / length);
        break;
      case LoadKind::moment:
        value[momentPosition] = card_.real(46, 52) * length;
        value[loadMoment] = card_.real(53, 59) * moment;
        break;
      case LoadKind::none:
        break;
    }
  }

  const DeckModel& model_;
  const int loadCase_;
  CardFields& card_;
  const std::string first_, second_, reference_, kind_;  // as on the card
  Load load_;
};

}  // namespace

Load readLoadLine(const DeckModel& model, int loadCase, int place, CardFields& card) {
  return LineReader(model, loadCase, place, card).read();
}

}  // namespace quandel::deck
