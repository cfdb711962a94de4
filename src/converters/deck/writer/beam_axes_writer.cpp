/*
 * Writes one orientation record for each member, numbered by the member's row in MEMBERLIST: the
 * third axis from its MEMGEOM row, or all nine cosines for a wishbone. MEMGEOM must therefore have
 * a row for each member beforehand.
 */
#include "converters/deck/writer/beam_axes_writer.h"

#include "converters/deck/reader/sacs/wishbone.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"

namespace quandel::deck {

namespace {

void putDirection(const DeckModel& model, int member) {
  putRecord(GUNIVEC{.number = member, .vector = model.MEMGEOM(member).axis[2]});
}

}  // namespace

void WRITUNIVS3D(const DeckModel& MODEL) {
  for (int i = 1; i <= MODEL.MEMBERLIST.size(); ++i) putDirection(MODEL, i);
}

void WRITLOCAXES(const DeckModel& MODEL) {
  for (int i = 1; i <= MODEL.MEMBERLIST.size(); ++i) {
    if (!isWishboneElement(MODEL, i)) {
      putDirection(MODEL, i);
      continue;
    }
    const auto& [x, y, z] = MODEL.MEMGEOM(i).axis;
    // The cosines run by component, not by axis: the first components of x, y and z, then the
    // second ones, then the third.
    putRecord(
        BNTRCOS{.number = i, .cosines = {x[0], y[0], z[0], x[1], y[1], z[1], x[2], y[2], z[2]}});
  }
}

}  // namespace quandel::deck
