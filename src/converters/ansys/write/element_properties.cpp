/*
 * Chooses real constant numbers and makes the sets for shell thicknesses and masses. PTHIRC and
 * PMASRC work alike: they look in KNOWN, read the record at first use, build a set and let
 * findOrStore fill in PLACE. The entry in KNOWN is made with place 0 before anything can fail, so
 * a geometry or mass that failed once later gives 0 and status 0, without a second message. The
 * numbers come from freeRealConstant, which marks them as taken in ANSCOM, so each call uses one
 * up.
 */
#include "converters/ansys/write/element_properties.h"

#include <algorithm>
#include <utility>

#include "converters/freedom_directions.h"

namespace quandel {

// --- numbers ------------------------------------------------------------------------------------

int freeRealConstant(int wanted) {
  // An entry means that its number is taken and tells where to look next, which is higher up. With
  // 5 and 6 taken, a wanted 5 leads by 6 to 7, which is returned; 5, 6 and 7 then all point to 8.
  std::unordered_map<int, int>& next = ANSCOM.realConstantsTaken;
  int free = wanted;
  for (auto at = next.find(free); at != next.end(); at = next.find(free)) free = at->second;
  for (int number = wanted; number != free;) {  // the next call need not come this way again
    number = std::exchange(next[number], free + 1);
  }
  next[free] = free + 1;
  return free;
}

int nextRealConstant() {
  const int number = freeRealConstant(ANGXRC() + 1);
  ANMXRC(number);
  return number;
}

int nextMassNumber() {
  // Each grouped mass asks for the same start, and the links lead to the first free number above
  // it.
  return ANSCOM.options.groupedNaming ? freeRealConstant(ANSCOM.options.massStart + 1)
                                      : nextRealConstant();
}

// --- shells -------------------------------------------------------------------------------------

namespace {

constexpr long long outsideTheRange = 7000, highestNumber = 2000000000;

// The number that tells the thickness, above 0; the dialogue has seen to 0 <= lower <= upper.
int groupedThicknessNumber(float thickness) {
  const int lower = ANSCOM.options.thicknessLower, upper = ANSCOM.options.thicknessUpper;
  // With a lower limit of 0, a very thin shell would otherwise get the number 0.
  const int least = std::max(lower, 1);
  int number = nearestInteger(10.0F * thickness);
  if (number >= least && number <= upper) return number;
  // Takes in more decimals until the number is high enough: with least 1, 0.004 gives 0, 0 and 4,
  // so 7004. A thickness of 0 would never end this loop, so thicknessNumber handles it first.
  if (number < least) {
    for (double factor = 100; number < least; factor *= 10)
      number = nearestInteger(factor * thickness);
    return std::min(highestNumber, outsideTheRange + number);
  }
  // Drops the decimal: with limits 100 and 2000, a thickness of 350 gives 3500, which is too high,
  // and then 7000 + 1900 + 350 = 9250.
  int shortened = nearestInteger(thickness);
  for (long long divisor = 10; shortened > upper; divisor *= 10) shortened = shortened / divisor;
  return std::min(highestNumber, outsideTheRange + (upper - lower) + shortened);
}

int thicknessNumber(float thickness) {
  if (thickness == 0) return freeRealConstant(outsideTheRange);
  return ANSCOM.options.groupedNaming ? freeRealConstant(groupedThicknessNumber(thickness))
                                      : nextRealConstant();
}

}  // namespace

int PTHIRC(int GEOMETRY, KnownProperties& KNOWN, int& PLACE) {
  const auto [known, isNew] = KNOWN.thicknesses.try_emplace(GEOMETRY, 0);
  PLACE = known->second;
  if (!isNew) return 0;
  GELTH record;
  const int found = KNOWN.reader.fetch(record, {GEOMETRY});
  if (!isRecordThere(found)) {
    (void)reportErrorReturn("GRES73", found);
    return found < 0 ? found : 0;
  }
  // Holds for negative values and for one that is not a number too. These count as lost, a plain
  // zero does not, and all go on as 0.
  if (!(record.thickness > 0)) {
    const bool isZero = record.thickness == 0;
    say(isZero ? asHarmless : asLost(1), "ELEMENT $$$$$$$$ HAS ZERO THICKNESS", GEOMETRY);
    if (isZero) KNOWN.withoutThickness.push_back(GEOMETRY);
    record.thickness = 0;
  }
  RealConstantSet set;
  set.kind = thicknessKind;
  set.values = {record.thickness};
  const int status = findOrStore(
      std::move(set), [&] { return thicknessNumber(record.thickness); }, PLACE);
  known->second = PLACE;
  return status == 0 ? 0 : reportErrorReturn("PRCREC", status);
}

// --- masses -------------------------------------------------------------------------------------

namespace {

int readMassMatrices(KnownProperties& known) {
  if (known.massMatricesRead) return 0;
  // Set before reading, so a failed read is not tried again.
  known.massMatricesRead = true;
  return forEachRecord<MGMASS>([&](const MGMASS& record) {
    known.massMatrices.try_emplace(record.number, record);  // the first one counts
  });
}

// The diagonal of a lower triangle that is stored column by column.
std::vector<float> diagonalOf(const MGMASS& record, bool& hasMore) {
  const std::size_t size = std::clamp(record.freedoms, 0, 12);
  std::vector<float> diagonal;
  std::size_t at = 0;
  hasMore = false;
  for (std::size_t column = 0; column < size; ++column) {
    // Each column begins at its diagonal: with 3 freedoms the diagonal is at 0, 3 and 5. Values
    // that the record lacks count as 0.
    for (std::size_t row = column; row < size; ++row, ++at) {
      const float value = at < record.matrix.size() ? record.matrix[at] : 0.0F;
      if (row == column)
        diagonal.push_back(value);
      else
        hasMore = hasMore || value != 0;
    }
  }
  return diagonal;
}

}  // namespace

int PMASRC(int MATERIAL, int KIND, const std::vector<int>& DIRECTIONS, KnownProperties& KNOWN,
           int& PLACE) {
  // The directions are part of the key because placeByDirection can make different sets from one
  // matrix.
  const auto [known, isNew] = KNOWN.masses.try_emplace({MATERIAL, DIRECTIONS}, 0);
  PLACE = known->second;
  if (!isNew) return 0;
  if (const int status = readMassMatrices(KNOWN); status != 0) {
    return reportErrorReturn("PMASRC", status);
  }
  const auto matrix = KNOWN.massMatrices.find(MATERIAL);
  if (matrix == KNOWN.massMatrices.end()) {
    say(asError,
        {"MASS MATRIX $$$$$$$$ NOT FOUND ON FEM FILE.", "THE REAL CONSTANT WILL BE MISSING."},
        MATERIAL);
    return 0;
  }
  bool hasMore = false;
  RealConstantSet set;
  set.kind = KIND;
  set.values = diagonalOf(matrix->second, hasMore);
  placeByDirection(DIRECTIONS, set.values);
  if (hasMore) {
    say(asLost(1),
        {"MASS MATRIX $$$$$$$$ HAS OFFDIAGONAL ELEMENTS.",
         "THE REAL CONSTANT WILL BE AN APPROXIMATION."},
        MATERIAL);
  }
  const int status = findOrStore(std::move(set), nextMassNumber, PLACE);
  known->second = PLACE;
  return status == 0 ? 0 : reportErrorReturn("PRCREC", status);
}

}  // namespace quandel
