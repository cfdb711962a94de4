#include "converters/deck/writer/strucad_load_writer.h"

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
  const std::string unused(40, ' ');
  for (std::size_t i = 1; i < points.size(); ++i) {
    put(Output::waveLoad, unused + elevationAndVelocity(points[i]));
  }
  if (points.back().elevation == 0) return;  // at twice its elevation stands the same point
  put(Output::waveLoad, unused + elevationAndVelocity(points.back(), 2));
}

bool putSeastate(const DeckModel& model, int loadCase) {
  const WaveCard& wave = model.LOADCASES(loadCase).wave;
  SeaCard card;
  if (!seaCardOf(model, loadCase, card)) return false;
  putSea(card);
  const int current = model.LOADCASES(loadCase).current.points.empty() ? 0 : loadCase;
  put(Output::waveLoad,
      "SEAOPT    " + numberColumns(loadCase, 5, 0) + directionColumns(wave.direction) +
          numberColumns(wave.kinematicsFactor, 5, 2) + numberColumns(current, 5, 0) +
          std::string(10, ' ') + "  0.0" + numberColumns(wave.criterion, 5, 2));
  return true;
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
  if (const int status = putJointLoads(MODEL); status != 0) return status;
  putMemberLoads(MODEL, LoadsFrom::joints);
  return 0;
}

}  // namespace quandel::deck
