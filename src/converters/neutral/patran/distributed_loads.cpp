/*
 * Carries distributed loads between the model and packet 6. Writing takes a BELOAD1 record, looks
 * up its element and axes, spreads a partial load over the whole beam and turns the values into
 * local directions. Reading takes the cards apart and keeps the load in READ.keptLoads, without
 * working out what it means for a load case. LCSLOTS must be filled before reading, because the
 * slots decide whether a load is kept.
 */
#include "converters/neutral/patran/distributed_loads.h"

#include <algorithm>
#include <array>

#include "converters/neutral/beam_axes.h"
#include "converters/neutral/beam_loads.h"
#include "converters/neutral/load_cases.h"
#include "converters/neutral/read_state.h"
#include "converters/neutral/write_state.h"
#include "foundation/elements/kavel_types.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {

namespace {

int writeLoad(WriteState& state, const BELOAD1& load) {
  ModelElement element;
  if (const int status = state.findModelElement(load.element, element); status != 0) return status;
  if (element.type != kavelBeam) {
    say(asLost(0),
        {"Element $$$$$$$$ is not a beam,", " can only translate loads for beam elements."},
        element.number);
    state.leaveOut("loads on other elements than beams");
    return 0;
  }
  BeamAxes axes;
  if (const int status = findBeamAxes(state, load.element, axes); status != 0) return status;
  LineLoad found;
  if (!findLineLoad(state, load, element.number, axes, found)) return 0;
  // The cards name nodes and have no room for distances along the beam, so a partial load is first
  // replaced by one over the whole length.
  if (!found.isWhole())
    if (const int status = spreadOverBeam(state, element.number, axes, found); status != 0)
      return status;
  if (!axes.isDefined) {
    say(asLost(0),
        {"Load on element $$$$$$$$ is not translated", "Local coordinate system is undefined"},
        element.number);
    state.leaveOut("loads on beams");
    return 0;
  }

  std::array<float, 6> local{};
  // The directions turn local values into global ones; transposed, they turn them back. This
  // happens in place, so the axes serve only this way from here on. For a beam along global y, the
  // test has (1, 2, 3) become (2, 3, 1).
  MTRANS(axes.directions, 3);
  MMULT(axes.directions, found.values, local, 3, 3, 2);
  // The 3 is the number of cards that follow: one with flags and two with the six values, five to
  // a card.
  state.begin({distributedLoadPacket, element.number, load.loadCase, 3});
  // A line load with values at nodes, of components 1 to 3 and nodes 1 and 2.
  state.cards.text("00111100011000000 0", 19);
  state.cards.end();
  state.cards.reals(local);
  return 0;
}

}  // namespace

int PAPP06(WriteState& WRITE) {
  return errorReturnFrom("PAPP06", WRITE.forEachWritable<BELOAD1>([&](const BELOAD1& load) {
    return writeLoad(WRITE, load);
  }));
}

// --- reading ------------------------------------------------------------------------------------

namespace {

template <class Flags>
std::size_t countSet(const Flags& flags) {
  return static_cast<std::size_t>(std::ranges::count_if(flags, [](int flag) { return flag > 0; }));
}

void takeLoad(ReadState& state, KeptLoad& load) {
  CardReader& cards = state.cards;
  cards.next();
  load.kind = cards.integer(1);
  load.perElement = cards.integer(1);
  load.perNode = cards.integer(1);
  for (std::int8_t& flag : load.components) flag = static_cast<std::int8_t>(cards.integer(1));
  for (std::int8_t& flag : load.nodes) flag = static_cast<std::int8_t>(cards.integer(1));
  load.face = cards.integer(2);
  // The value for the whole element is one group, and each flagged node adds another. One
  // component at four nodes gives 1 * 4 = 4 values. Six components and nine groups are the limit,
  // so even odd flags ask for no more than 54.
  const std::size_t groups =
      (load.perElement > 0 ? 1 : 0) + (load.perNode > 0 ? countSet(load.nodes) : 0);
  load.values.resize(countSet(load.components) * groups);
  state.takeValues(load.values);
}

// Whether a slot of the load set wants it. The others count it here.
bool isWanted(const KeptLoad& load) {
  bool isIt = false;
  for (int slot = load.loadSet; slot != 0; slot = LCSLOTS[slot].next) {
    if (LCSLOTS[slot].interpretation != omittedLoads)
      isIt = true;
    else
      countLoad(slot, load.kind == 0 ? lineLoads : surfaceLoads);
  }
  return isIt;
}

}  // namespace

int PAGP06(ReadState& READ) {
  KeptLoad load;
  load.loadSet = READ.HEADER.IV;
  takeLoad(READ, load);
  // takeLoad does not check its cards, so a failure in them shows up here, before the load is
  // used.
  if (READ.cards.status() != 0) return READ.cardFailure("PAGP06", "UNEUB06");
  // Must come before isWanted, which uses the load set as an index into LCSLOTS.
  if (const int status = checkLoadSet(READ, "UNEUB06"); status != 0) return status;
  if (!isWanted(load)) return 0;
  // The element is looked up only for a wanted load: an unknown element is an error in a load set
  // that is used, and passes unnoticed in an omitted one. Status 0 with element 0 means that the
  // element was left out, and its load goes with it.
  const int status = READ.findElement(READ.HEADER.ID, "UNEUB06", load.element);
  if (status != 0 || load.element == 0) return status;
  READ.keptLoads.push_back(std::move(load));
  return 0;
}

}  // namespace quandel
