/*
 * Writes currents and seastates as cards of the wave-load input, then gravity, joint loads and
 * member loads as records of the model. WRITLOADS3D puts all currents ahead of the seastates, and
 * a SEAOPT card names its current by the number of the load case. A sea card that cannot be made
 * ends the work before END and before the loads of the model; a missing loaded joint ends it
 * before the member loads.
 */
#include "converters/deck/writer/strucad_load_writer.h"

#include <algorithm>

#include "converters/deck/run_state.h"
#include "converters/deck/writer/seastate_cards.h"
#include "converters/deck/writer/static_loads.h"

namespace quandel::deck {

namespace {

void putCurrent(const DeckModel& model, int loadCase) {
  const std::vector<CurrentPoint>& points = model.LOADCASES(loadCase).current.points;
  if (points.empty()) return;
  const auto elevationAndVelocity = [&](const CurrentPoint& point, float factor = 1) {
    return numberColumns(point.elevation * factor * model.LENFAC, 10, 3) +
           numberColumns(point.velocity * model.LENFAC, 10, 3);
  };
  put(Output::waveLoad, "CRNT " + numberColumns(loadCase, 5, 1) + std::string(30, ' ') +
                            elevationAndVelocity(points.front()) +
                            numberColumns(points.front().direction, 10, 3) + "       1.0");
  // The first card has 5 columns of name, 5 of number and 30 blanks before its elevation, so later
  // points need 40 blanks to keep the same columns.
  const std::string unused(40, ' ');
  for (std::size_t i = 1; i < points.size(); ++i) {
    put(Output::waveLoad, unused + elevationAndVelocity(points[i]));
  }
  // The last velocity is repeated at twice the last elevation. A single point at 0 in water 100
  // deep gets a second card at 200; several points that end at 0 get none.
  CurrentPoint top = points.back();
  if (points.size() == 1 && top.elevation == 0)
    top.elevation = model.WATERDEPTH;  // for all heights
  if (top.elevation == 0) return;      // at twice its elevation stands the same point
  put(Output::waveLoad, unused + elevationAndVelocity(top, 2));
}

bool putSeastate(const DeckModel& model, int loadCase) {
  const WaveCard& wave = model.LOADCASES(loadCase).wave;
  SeaCard card;
  if (!seaCardOf(model, loadCase, card)) return false;
  putSea(card);
  // Without points putCurrent wrote no CRNT card, so 0 stands in place of a number that would name
  // none.
  const int current = model.LOADCASES(loadCase).current.points.empty() ? 0 : loadCase;
  put(Output::waveLoad, "SEAOPT    " + numberColumns(loadCase, 5, 0) +
                            directionColumns(wave.direction) +
                            factorColumns(wave.kinematicsFactor) + numberColumns(current, 5, 0) +
                            std::string(10, ' ') + "  0.0" + numberColumns(wave.criterion, 5, 2));
  return true;
}

// One wet end is enough. With the mudline at -100 and a depth of 100 the surface is at 0; a joint
// exactly there is dry, and so is a name that is not in JOINTLIST.
bool isInWater(const DeckModel& model) {
  const float surface = model.MUDLINEZ + model.WATERDEPTH;
  const auto isWet = [&](const JointName& name) {
    const int joint = model.JOINTLIST.find(name);
    return joint != 0 && model.JOINTLIST(joint).at[2] < surface;
  };
  return model.WATERDEPTH > 0 &&
         std::any_of(model.MEMBERLIST.begin(), model.MEMBERLIST.end(), [&](const Member& member) {
           return isWet(member.end[0]) || isWet(member.end[1]);
         });
}

// BREKA has seastates for waves alone.
void nameMissingBuoyancy(const DeckModel& model) {
  if (!isInWater(model)) return;
  for (int number = 1; number <= model.LOADCASES.size(); ++number) {
    if (!model.LOADCASES(number).dead.given) continue;
    nameLeftOut(Output::log, {"Warning: The buoyancy of the members in the water is left out: "
                              "DEAD card of LOADCN " +
                              model.LCNAMES(number).text()});
  }
}

}  // namespace

int WRITLOADS3D(DeckModel& MODEL) {
  putLoadHead(MODEL);
  put(Output::waveLoad, "DPTH      " + numberColumns(MODEL.WATERDEPTH * MODEL.LENFAC, 10, 2));
  put(Output::waveLoad, "C      ");
  putLoadCaseNames(MODEL);
  const int count = MODEL.LOADCASES.size();
  for (int number = 1; number <= count; ++number) {
    putCurrent(MODEL, number);
    const LoadCase& one = MODEL.LOADCASES(number);
    // The CRNT card is already written, but the loop below makes a SEAOPT card for accepted waves
    // alone, so no card would name this current.
    if (one.current.points.empty() || one.wave.accepted) continue;
    nameLeftOut(Output::log, {"Warning: A current without a wave has no seastate: LOADCN " +
                              MODEL.LCNAMES(number).text()});
  }
  for (int number = 1; number <= count; ++number) {
    if (MODEL.LOADCASES(number).wave.accepted && !putSeastate(MODEL, number)) return -1;
  }
  put(Output::waveLoad, "END");

  putGravity(MODEL,
             "since the gravity card includes details of buoyancy which cannot be converted.");
  nameMissingBuoyancy(MODEL);
  if (const int status = putJointLoads(MODEL); status != 0) return status;
  putMemberLoads(MODEL, LoadsFrom::joints);
  return 0;
}

}  // namespace quandel::deck
