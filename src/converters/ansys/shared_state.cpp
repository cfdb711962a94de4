/*
 * Holds the global state of a conversion and the small helpers that work on it or beside it. The
 * registers of highest numbers only rise, and a material gets its number at the first request, so
 * the numbers depend on the order of calls. The vector helpers build beam axes, and the report
 * helpers tell a status and mostly hand it back.
 */
#include "converters/ansys/shared_state.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "converters/ansys/growable_store.h"
#include "converters/translator_report.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/utility/units_and_flags.h"

namespace quandel {

AnsysState ANSCOM;
LoadstepFiles LSTFIL;

std::string loadstepExtension(int loadstep) {
  return (loadstep < 10 ? ".s0" : ".s") + std::to_string(loadstep);
}

void RELVOXID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE) {
  NAME = "RELVOX";
  TITLE = "KAVEL-ANSYS converter";
  VERSION = "1.0-07";
  ITEM4.clear();
  ITEM5.clear();
  DATE = buildDateText();
}

void ANSETU(int UNIT) { ANSCOM.loadcaseUnit = UNIT; }
int ANGETU() { return ANSCOM.loadcaseUnit; }

void ANMXND(int NUMBER) { ANSCOM.highestNode = std::max(ANSCOM.highestNode, NUMBER); }
void ANMXRC(int NUMBER) {
  ANSCOM.highestRealConstant = std::max(ANSCOM.highestRealConstant, NUMBER);
}
void ANMXSC(int NUMBER) { ANSCOM.highestSection = std::max(ANSCOM.highestSection, NUMBER); }
int ANGXND() { return ANSCOM.highestNode; }
int ANGXRC() { return ANSCOM.highestRealConstant; }
int ANGXSC() { return ANSCOM.highestSection; }

int ANAMAT(int MATERIAL) {
  // Counted before the insertion and used only when the material is new: 5, 2, 9 get 1, 2, 3, and
  // 5 asked again still gets 1.
  const int next = ANSCOM.materials.size() + 1;
  return ANSCOM.materials.try_emplace(MATERIAL, next).first->second;
}

int ANFMAT(int MATERIAL) {
  // A lookup with [] would insert the material and shift the next number that ANAMAT gives.
  const auto found = ANSCOM.materials.find(MATERIAL);
  return found == ANSCOM.materials.end() ? 0 : found->second;
}

float quotient(float value, float divisor) {
  return std::abs(divisor) > ANSCOM.smallValue ? value / divisor : 0.0F;
}

BeamAxes ANLAXS(Vector3 X, Vector3 Z) {
  Vector3 y{};
  VNORML(X, 3, X);
  VNORML(Z, 3, Z);
  VCROSS(Z, X, y);
  // Needed although X and Z have length 1 by now: they may stand at any angle, and then their
  // product is shorter.
  VNORML(y, 3, y);
  return {X[0], y[0], Z[0], X[1], y[1], Z[1], X[2], y[2], Z[2]};
}

Vector3 usualBeamZ(Vector3 x) {
  // The limit goes with the height: for (0.0003, 0, 2) it is 0.0002, so that beam is not vertical.
  // A zero vector counts as vertical, and its cross product leaves z at 0.
  const bool isVertical = std::hypot(x[0], x[1]) <= 1.0E-4F * std::abs(x[2]);
  Vector3 y = isVertical ? Vector3{0, 1, 0} : Vector3{-x[1], x[0], 0}, z{};
  VCROSS(x, y, z);
  VNORML(z, 3, z);
  for (float& component : z) component += 0.0F;  // no -0
  return z;
}

void ANEMSG(int STATUS, std::string_view ROUTINE, std::string_view DATATYPE) {
  switch (STATUS) {
    case 1:
      say(asFault, "End of file detected on ANSYS Neutral File");
      break;
    case 2:
      say(asFault, "Read error on ANSYS Neutral File");
      break;
    case 3:
      say(asFault, "Unknown datatype ANSYS Neutral File");
      break;
    case 4:
      say(asFault, "Fatal inconsistency found on ANSYS Neutral File");
      break;
    case outOfMemory:  // its store has told it
      break;
    default:
      reportOtherCause(STATUS);
  }
  // The routine is named for outOfMemory too, whose cause is left out above.
  reportLastRoutine(STATUS, ROUTINE, DATATYPE);
}

void ANMERR(std::string_view ROUTINE, std::string_view ARRAY, long long DIMENSION, int STATUS) {
  say(asText, " ");
  say(asText,
      {" ** ERROR ** MEMORY ALLOCATION OF ARRAY {}",
       "               WITH DIMENSION $$$$$$$$ FAILED.",
       "               MEMORY ALLOCATION STATUS RETURNED FROM ROUTINE {}",
       "               ALLOCATION STATUS = $$$$$$$$"},
      ARRAY, DIMENSION, ROUTINE, STATUS);
}

int reportErrorReturn(std::string_view step, int status) {
  say(asError, "Error return from $$$$$$ ", step);
  return status;
}

int reportFailedStep(std::string_view step, std::string_view failed, std::string_view datatype,
                     int status) {
  // The cause is told first and the step behind it; the status comes back so that the caller can
  // return it at once.
  ANEMSG(status, failed, datatype);
  return reportErrorReturn(step, status);
}

void noteNotConverted(int items) { ANSCOM.notConverted.add(items); }

}  // namespace quandel
