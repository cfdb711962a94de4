/*
 * Puts the load cases in a fixed order, from their names to the member loads; a nonzero status of
 * the seastates or the joint loads is handed on at once and ends the work.
 */
#include "converters/deck/writer/sacs_load_writer.h"

#include "converters/deck/writer/seastate_writer.h"
#include "converters/deck/writer/static_loads.h"

namespace quandel::deck {

int WRITLOADSACS(DeckModel& MODEL) {
  putLoadCaseNames(MODEL);
  if (const int status = putSeastates(MODEL); status != 0) return status;
  putGravity(MODEL,
             "since the gravity card may include details of buoyancy which cannot be consistently "
             "converted.");
  if (const int status = putJointLoads(MODEL); status != 0) return status;
  putMemberLoads(MODEL, LoadsFrom::memberEnds);
  return 0;
}

}  // namespace quandel::deck
