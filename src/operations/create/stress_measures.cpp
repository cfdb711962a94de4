/*
 * Reduces the stresses in an element result record to the one largest equivalent or principal
 * stress, with the point and phase where it occurs. VMSMAX and PSTMAX bundle their arguments into
 * ResultPoints, and findMaximum asks it for a tensor at each point in turn. That tensor is cut out
 * by pointValues, spread over the slots by STRSCT and, with an offset, blended with its paired
 * point. The map from STRMAP must therefore exist first. Real tensors are measured directly,
 * complex ones through searchPhases. Nothing is kept between calls; PRNSTR works on a single
 * tensor apart from this path.
 */
#include "operations/create/stress_measures.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <numbers>

namespace quandel {
namespace {

constexpr int slots = 6;
// Places in a Tensor count from 0 but entries of MAP count from 1, so xy is 3 here and 4 there.
enum Slot : std::size_t { xx, yy, zz, xy, xz, yz };
using Tensor = std::array<double, slots>;
enum AxisymmetricCode { radial = 24, radialShear = 25, hoop = 26 };
constexpr int firstComponent = 6;  // of a result record

double radians(int degrees) { return degrees * std::numbers::pi / 180; }

// Opposite phases give exactly opposite stresses: of two equal maxima the first one is found.
struct Direction {
  double cosine, sine;
};
Direction direction(int degrees) {
  // The remainder of a negative angle is negative, so a full turn is added: -5 becomes 355.
  const int turned = (degrees % 360 + 360) % 360;
  // Cosine and sine are computed for 0 to 179 degrees alone and negated for the other half turn,
  // so 10 and 190 degrees cannot differ by rounding.
  const double sign = turned < 180 ? 1 : -1;
  const int half = turned % 180;
  // The cosine of a rounded pi/2 is not exactly 0, which would leave traces of the real part at 90
  // and 270 degrees.
  if (half == 90) return {0, sign};
  return {sign * std::cos(radians(half)), sign * std::sin(radians(half))};
}

// --- tensors at points ----------------------------------------------------------------------

struct ComplexTensor {
  Tensor re{}, im{};
  // The real part of the amplitude turned by the phase: 0 - 100i at 90 degrees gives 0 * 0 -
  // (-100) * 1 = 100.
  Tensor at(int degrees) const {
    const Direction phase = direction(degrees);
    Tensor stress;
    for (std::size_t k = 0; k < stress.size(); ++k)
      stress[k] = re[k] * phase.cosine - im[k] * phase.sine;
    return stress;
  }
};

// Views the caller's record and map without owning them, so both must outlive it. It is filled by
// position in VMSMAX and PSTMAX; a change in the order of the fields must be made there too.
struct ResultPoints {
  std::span<const float> record;
  int count, components, used;
  std::span<const int> map;
  int complexFlag, offset;

  ComplexTensor tensor(int point) const {
    const ComplexTensor own = stored(point);
    if (offset == 0) return own;
    // The layers are combined slot by slot before any measure is taken, because the measures are
    // not linear: the equivalent stress of a mean tensor is not the mean of two equivalent
    // stresses.
    const ComplexTensor paired = stored(pairedPoint(point, offset, count));
    ComplexTensor combined;
    for (std::size_t k = 0; k < slots; ++k) {
      combined.re[k] = throughThickness(own.re[k], paired.re[k], offset);
      combined.im[k] = throughThickness(own.im[k], paired.im[k], offset);
    }
    return combined;
  }

 private:
  ComplexTensor stored(int point) const {
    std::array<float, 2 * slots> numbers{};
    const auto values = pointValues(record, point, components, complexFlag);
    ComplexTensor tensor;
    // A point outside the record arrives here as an empty span, which STRSCT refuses; the point
    // then counts as free of stress.
    if (STRSCT(values, components, used, map, complexFlag, slots, numbers) != 0) return tensor;
    // Complex numbers lie in pairs, real part first, so slot k is read from 2k and 2k + 1.
    const std::size_t width = complexFlag == 1 ? 2 : 1;
    for (std::size_t k = 0; k < slots; ++k) {
      tensor.re[k] = numbers[width * k];
      if (width == 2) tensor.im[k] = numbers[width * k + 1];
    }
    return tensor;
  }
};

// --- measures -------------------------------------------------------------------------------

double equivalentStress(const Tensor& s) {
  const double shear = s[xy] * s[xy] + s[xz] * s[xz] + s[yz] * s[yz];
  const double square =
      (s[xx] - s[yy]) * s[xx] + (s[yy] - s[zz]) * s[yy] + (s[zz] - s[xx]) * s[zz] + 3 * shear;
  // Rounding may push a square near 0 below it, and the root would then be NaN.
  return std::sqrt(std::max(square, 0.0));
}

// The largest principal stress and the smallest one.
struct Principals {
  double first, last;
  double largest() const { return std::abs(first) >= std::abs(last) ? first : last; }
};
// Mohr's circle: its centre plus and minus its radius, so first is never below last.
Principals inPlanePrincipals(double sxx, double syy, double txy) {
  const double mean = (sxx + syy) * 0.5, radius = std::hypot((sxx - syy) * 0.5, txy);
  return {mean + radius, mean - radius};
}
Principals inPlanePrincipals(const Tensor& s) { return inPlanePrincipals(s[xx], s[yy], s[xy]); }

// The roots of the characteristic polynomial, by the angle at which a cosine takes their places.
Principals spatialPrincipals(const Tensor& s) {
  const double mean = (s[xx] + s[yy] + s[zz]) / 3;
  const double a = s[xx] - mean, b = s[yy] - mean, c = s[zz] - mean;
  const double size =
      std::sqrt((a * a + b * b + c * c + 2 * (s[xy] * s[xy] + s[xz] * s[xz] + s[yz] * s[yz])) / 6);
  // Equal direct stresses without shear have no deviation, and the division below would be 0 / 0.
  if (size == 0) return {mean, mean};
  const double determinant = a * (b * c - s[yz] * s[yz]) - s[xy] * (s[xy] * c - s[yz] * s[xz]) +
                             s[xz] * (s[xy] * s[yz] - b * s[xz]);
  // With two equal roots the quotient is 1 or -1, and rounding beyond that would make acos return
  // NaN.
  const double cosine = std::clamp(determinant / (2 * size * size * size), -1.0, 1.0);
  const double angle = std::acos(cosine) / 3;
  // The angle lies between 0 and 60 degrees, so this root is the largest and the one 120 degrees
  // on the smallest; the middle root is not needed.
  return {mean + 2 * size * std::cos(angle),
          mean + 2 * size * std::cos(angle + 2 * std::numbers::pi / 3)};
}

// --- search ---------------------------------------------------------------------------------

struct Found {
  // The defaults are what findMaximum reports when no point exceeds its floor.
  double value = 0;
  int phase = 0;  // degrees
  Tensor stress{};
};

template <class Measure>
Found searchPhases(const ComplexTensor& tensor, Measure measure) {
  constexpr int coarse = 10, fine = 1;  // degrees
  Found best{-std::numeric_limits<double>::infinity(), 0, {}};
  // Both passes share best, so the fine one replaces the coarse result only where it is strictly
  // larger.
  const auto search = [&](int from, int to, int step) {
    for (int phase = from; phase <= to; phase += step) {
      const Tensor stress = tensor.at(phase);
      const double value = measure(stress);
      if (value > best.value) best = {value, phase, stress};
    }
  };
  search(0, 350, coarse);
  const int middle = best.phase;
  // Around a coarse maximum at 0 this runs from -5 to 5, so the phase found may be negative;
  // direction accepts that.
  search(middle - coarse / 2, middle + coarse / 2, fine);
  return best;
}

// `floor`: what the magnitude at a point must exceed to count.
template <class RealMeasure, class ComplexMeasure>
void findMaximum(const ResultPoints& points, int& place, double floor, RealMeasure real,
                 ComplexMeasure complex, StressMaximum& maximum) {
  maximum = {};
  Found best;
  // A negative place means all points, counted from 1; otherwise the loop runs once.
  const int first = place < 0 ? 1 : place, last = place < 0 ? points.count : place;
  for (int point = first; point <= last; ++point) {
    const ComplexTensor tensor = points.tensor(point);
    const Found found = points.complexFlag == 1 ? searchPhases(tensor, complex)
                                                : Found{real(tensor.re), 0, tensor.re};
    // Strictly greater, so the first of equal magnitudes stays. The floor then rises to the
    // magnitude just accepted.
    if (!(std::abs(found.value) > floor)) continue;
    floor = std::abs(found.value);
    best = found;
    place = point;
  }
  const Direction phase = direction(best.phase);
  // Turns the value back by its phase: 5 found at 307 degrees gives about 3.01 and 3.99, close to
  // the amplitude 3 + 4i.
  maximum.VRE = static_cast<float>(best.value * phase.cosine);
  // Without the case for phase 0, a positive value would give a negative zero.
  maximum.VIM = best.phase == 0 ? 0.0F : static_cast<float>(-best.value * phase.sine);
  maximum.xx = static_cast<float>(best.stress[xx]);
  maximum.yy = static_cast<float>(best.stress[yy]);
  maximum.xy = static_cast<float>(best.stress[xy]);
  maximum.phase = static_cast<float>(radians(best.phase));
}

}  // namespace

int STRMAP(std::span<const int> CODES, int& NUSED, std::vector<int>& MAP) {
  constexpr int noSlot = -1;
  MAP.clear();
  for (const int code : CODES) {
    switch (code) {
      case radial:
        MAP.push_back(1);
        break;
      case hoop:
        MAP.push_back(2);
        break;
      case radialShear:
        // Slot 5 is xz, which the in-plane measures do not read.
        MAP.push_back(5);
        break;
      default:
        MAP.push_back(code >= 1 && code <= slots ? code : noSlot);
    }
  }
  // Counts components, not distinct slots: two codes with the same slot count twice.
  NUSED = static_cast<int>(std::ranges::count_if(MAP, [](int slot) { return slot > 0; }));
  return 0;
}

int STRSCT(std::span<const float> SRC, int NCOMP, int NUSED, std::span<const int> MAP, int CPX,
           int NSLOT, std::span<float> DST) {
  const std::size_t width = CPX == 1 ? 2 : 1;
  if (NCOMP <= 0 || NSLOT <= 0 || NUSED > NSLOT) return -1;
  const std::size_t components = NCOMP;
  const auto numbers = static_cast<std::size_t>(NSLOT) * width;
  if (SRC.size() < components * width || MAP.size() < components || DST.size() < numbers) return -1;

  // Slots without a component must read 0. Of two components with the same slot, the later
  // overwrites the earlier.
  std::ranges::fill(DST.first(numbers), 0.0F);
  for (std::size_t i = 0; i < components; ++i) {
    // DST may be partly filled by now, so its contents mean nothing after -3.
    if (MAP[i] > NSLOT) return -3;
    if (MAP[i] <= 0) continue;
    const std::size_t slot = static_cast<std::size_t>(MAP[i]) - 1;
    std::ranges::copy(SRC.subspan(i * width, width), DST.subspan(slot * width).begin());
  }
  return 0;
}

// S is indexed by slot and so needs at least four values, P takes three and D nine. The third
// stress is not sorted in with the others, and the shears xz and yz are not considered.
void PRNSTR(std::span<const float> S, std::span<float> P, std::span<float> D, bool FLAG) {
  constexpr double noShear = 1.0e-36;
  const double sxx = S[xx], syy = S[yy], txy = S[xy], half = (sxx - syy) * 0.5;
  const Principals principals = inPlanePrincipals(sxx, syy, txy);
  P[0] = static_cast<float>(principals.first);
  P[1] = static_cast<float>(principals.last);
  P[2] = FLAG ? S[zz] : 0.0F;
  // Without this, mere rounding noise would decide the directions; now they are the axes.
  const bool isIsotropic = std::abs(txy) <= noShear && std::abs(half) <= noShear;
  // Half the angle on Mohr's circle: shear alone gives atan2(50, 0) = 90 and so 45 degrees.
  const double angle = isIsotropic ? 0 : 0.5 * std::atan2(txy, half);
  const auto cosine = static_cast<float>(std::cos(angle)),
             sine = static_cast<float>(std::sin(angle));
  const std::array directions = {cosine, sine, 0.0F, -sine, cosine, 0.0F, 0.0F, 0.0F, 1.0F};
  std::ranges::copy(directions, D.begin());
}

void VMSMAX(std::span<const float> REC, int& IPT, int NPT, int NCOMP, int NUSED,
            std::span<const int> MAP, int CPX, int OFF, StressMaximum& MAXIMUM) {
  // With a floor of 0 a stress of 0 never counts, which is what leaves IPT unchanged.
  findMaximum({REC, NPT, NCOMP, NUSED, MAP, CPX, OFF}, IPT, 0, equivalentStress, equivalentStress,
              MAXIMUM);
}

void PSTMAX(std::span<const float> REC, int& IPT, int NPT, int NCOMP, int NUSED,
            std::span<const int> MAP, int CPX, int OFF, StressMaximum& MAXIMUM, bool SPATIAL) {
  const auto principals = [SPATIAL](const Tensor& stress) {
    return SPATIAL ? spatialPrincipals(stress) : inPlanePrincipals(stress);
  };
  // The floor of -1 lets a stress of 0 count, so a search of all points then returns point 1.
  // Complex stresses use the first principal stress: a large negative one appears as positive half
  // a turn later.
  findMaximum(
      {REC, NPT, NCOMP, NUSED, MAP, CPX, OFF}, IPT, -1,
      [&](const Tensor& stress) { return principals(stress).largest(); },
      [&](const Tensor& stress) { return principals(stress).first; }, MAXIMUM);
}

bool isSpatial(std::span<const int> codes) {
  constexpr int SIGZZ = 3;
  // One such code is enough. The range relies on 24 to 26 being consecutive.
  return std::ranges::any_of(
      codes, [](int code) { return code == SIGZZ || (code >= radial && code <= hoop); });
}

std::span<const float> pointValues(std::span<const float> record, int point, int componentCount,
                                   int numbersPerValue) {
  if (point < 1 || componentCount < 1) return {};
  // Despite its name, numbersPerValue is used as the complex flag: 1 means two numbers for a
  // value, anything else one.
  const std::size_t count =
      static_cast<std::size_t>(componentCount) * (numbersPerValue == 1 ? 2 : 1);
  // Points start at index 5. With three real components, point 2 takes indices 8 to 10.
  const std::size_t start = firstComponent - 1 + (static_cast<std::size_t>(point) - 1) * count;
  return start + count <= record.size() ? record.subspan(start, count) : std::span<const float>{};
}

int pairedPoint(int point, int offset, int pointCount) {
  const int inLayer = std::abs(offset);
  if (inLayer == 0) return point;
  // Layers pair off in twos: with two points in a layer, 1 goes with 3, 2 with 4 and 5 with 7.
  const bool isOnLowerLayer = (point - 1) / inLayer % 2 == 0;
  return isOnLowerLayer && point + inLayer <= pointCount ? point + inLayer : point - inLayer;
}

double throughThickness(double value, double paired, int offset) {
  constexpr double toSurface = 0.8660254;  // from Gauss points at 1/sqrt(3) of half the thickness
  const double mean = (value + paired) * 0.5;
  // The order of the arguments picks the surface: 100 and 20 give 60 + 69.28 = 129.28, swapped 60
  // - 69.28 = -9.28.
  return offset < 0 ? mean : (value - paired) * toSurface + mean;
}

}  // namespace quandel
