/*
 * Writes the start of the geometry block and then a card for each run of flooded members that
 * follow one another. The members are taken in the order of the list, and FloodedMembers holds the
 * open run until a member that is no neighbour, or the end of the loop, closes it. A missing group
 * stops the work with 1 when the head is already written.
 */
#include "converters/deck/writer/wave_load_geometry.h"

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/sacs/wishbone.h"
#include "converters/deck/run_state.h"

namespace quandel::deck {

namespace {

// The cards of the flooded members: neighbours share one.
class FloodedMembers {
 public:
  // MEMBER has to rise from call to call: 4, 5, 6, 9 gives a card for 4 to 6 and one for 9.
  void add(int member) {
    if (first_ != 0 && member == last_ + 1) {
      last_ = member;
      return;
    }
    end();
    first_ = last_ = member;
  }
  void end() const {
    // 0 means that no run was begun, as members are numbered from 1; a deck without flooded
    // members gets no card.
    if (first_ == 0) return;
    const int superelement = CONVERSIONRUN.superelement;
    if (first_ == last_) {
      put(Output::waveLoad, "('FLOO',10X,I5,'.',26X,F4.0)", {first_, double(superelement)});
    } else {
      put(Output::waveLoad, "('FLOO',6X,4F10.0)",
          {double(first_), double(last_), 1.0, double(superelement)});
    }
  }

 private:
  int first_ = 0, last_ = 0;
};

}  // namespace

int putWaveLoadGeometry(const DeckModel& model) {
  const auto& drag = model.CDMTABLE;
  if (CONVERSIONRUN.REPORTFLAG && drag.size() == 1 && drag.front().diameter == ownDragTable) {
    put(Output::waveLoad, "API       -1.00 0.00 0.00 0.00");
  }
  put(Output::waveLoad, "C    ---------------------------------");
  put(Output::waveLoad, "GEOM   ");
  put(Output::waveLoad, "C      ");
  put(Output::waveLoad, "('MUDP',6X,F10.2)", {model.MUDLINEZ * model.LENFAC});
  put(Output::waveLoad, "C      ");
  if (CONVERSIONRUN.REPORTFLAG) {
    for (const std::string& line :
         {std::string(), std::string("Cross section table"),
          std::string("        Name                Type"), std::string(42, '-'), std::string()}) {
      put(Output::check, line);
    }
  }
  FloodedMembers flooded;
  for (int i = 1; i <= model.MEMBERLIST.size(); ++i) {
    const Member& member = model.MEMBERLIST(i);
    if (model.GROUPLIST.find(member.group) == 0) {
      SACSMSG(messages::groupNotFoundForSection, 0, member.group.view());
      return 1;
    }
    if (member.flooding == 1 && !isWishboneElement(model, i)) flooded.add(i);
  }
  // The last run is still open here; without this call its card would be missing.
  flooded.end();
  return 0;
}

}  // namespace quandel::deck
