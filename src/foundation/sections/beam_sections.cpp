// Single precision throughout, in the order in which the formulas stand: results agree to the last
// digit with sections computed earlier.
#include "foundation/sections/beam_sections.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace quandel {
namespace {

constexpr float pi = 3.1415927f;

float square(float x) { return x * x; }
float cube(float x) { return x * x * x; }
float fourth(float x) { return x * x * x * x; }

// The fields of a record, from 1; a missing one is 0.
class Fields {
 public:
  // Keeps a view, not a copy, so the record must outlive it. Positions start at 1; 0 is not
  // allowed.
  explicit Fields(std::span<const float> values) : values_(values) {}
  float operator()(std::size_t position) const {
    return position <= values_.size() ? values_[position - 1] : 0.0f;
  }

 private:
  std::span<const float> values_;
};

using Properties = std::array<float, sectionPropertyCount>;

// Writes no more than the target holds and leaves the rest of it alone. Dimensions of 0 lead to
// divisions by 0 in the formulas; their infinite or undefined results are stored as 0 here, so the
// routines need no checks of their own.
void store(const Properties& properties, std::span<float> target,
           std::size_t count = sectionPropertyCount) {
  for (std::size_t i = 0; i < std::min(count, target.size()); ++i) {
    target[i] = std::isfinite(properties[i]) ? properties[i] : 0.0f;
  }
}

// Whether two lengths are the same but for the rounding of single precision.
bool areEqual(float a, float b) {
  // About 1e-6 of the larger length: 100 and 100.00005 are the same, 100 and 100.001 are not. Two
  // zeros are equal as well.
  constexpr float roundings = 8 * std::numeric_limits<float>::epsilon();
  return std::abs(a - b) <= roundings * std::max(std::abs(a), std::abs(b));
}

// Torsion of a solid rectangle with sides longSide >= shortSide.
void rectangleTorsion(float longSide, float shortSide, Properties& p) {
  const float q = longSide / shortSide;
  // For a thin strip beta approaches 1/3. A square, q = 1, gives beta 0.1407 and alpha 0.2054.
  const float beta = (1.0f - 0.63f / q + 0.052f / (fourth(q) * q)) / 3.0f;
  const float alpha = beta / (1.0f - 0.63f / (cube(q) + 1.0f));
  p[torsionalConstant] = beta * longSide * cube(shortSide);
  p[torsionalModulus] = alpha * longSide * square(shortSide);
}

}  // namespace

void SECBAR(std::span<const float> FIELDS, std::span<float> SECPRP) {
  const Fields field(FIELDS);
  const float H = field(1), BT = field(2), BB = field(3), SFY = field(4), SFZ = field(5);
  Properties p{};
  // What the bottom juts out beyond the top on each side; negative if the top is wider. The
  // trapezoid is treated as a rectangle of width BT with a triangle of width f on either side.
  const float f = 0.5f * (BB - BT);
  // Equal widths give H / 2; a triangle with its tip at the top, BT = 0, gives 2 H / 3.
  const float zt = (4.0f * f / 3.0f + BT) * H / (BT + BB);  // centroid below the top
  const float zb = H - zt;
  const float c = 0.5f * BB - zb * f / H;  // half width at the centroid
  // Width of the rectangle that stands in for the trapezoid in torsion. With f = 0 it is the width
  // itself.
  const float teq = 2.0f * c * square(H) / (square(H) + square(f));
  p[sectionArea] = H * (BT + BB) / 2.0f;
  p[inertiaY] = (square(H / 2.0f - zt) * BT + square(2.0f * H / 3.0f - zt) * f) * H +
                BT * cube(H) / 12.0f + 2.0f * f * cube(H) / 36.0f;
  // The edge farther from the centroid has the higher stress, so it gives the smaller modulus, the
  // one that counts.
  p[sectionModulusY] = p[inertiaY] / std::max(zt, zb);
  p[inertiaZ] = cube(BT) * H / 12.0f + cube(f) * H / 18.0f + H * f * square(f / 3.0f + BT / 2.0f);
  p[sectionModulusZ] = 2.0f * p[inertiaZ] / std::max(BB, BT);
  // First moment of the half section beside the vertical axis: half the rectangle and one
  // triangle.
  p[firstMomentZ] = (square(BT) / 8.0f + f * (BT / 4.0f + f / 6.0f)) * H;
  // Shear area is inertia times the width cut, divided by the first moment, then scaled by the
  // factor from the record. For a rectangle this is 2/3 of its area. A missing factor is 0 and
  // makes the shear area 0.
  p[shearAreaY] = H * p[inertiaZ] * SFY / p[firstMomentZ];
  p[firstMomentY] = BT * square(zt) / 2.0f + square(zt) * (c - BT / 2.0f) / 3.0f;
  p[shearAreaZ] = 2.0f * p[inertiaY] * c * SFZ / p[firstMomentY];
  // A square takes rounded coefficients of its own, 0.141 and 0.208, slightly different from what
  // rectangleTorsion gives. The tolerance is needed because teq is calculated and may miss H by a
  // rounding.
  if (areEqual(H, teq)) {
    p[torsionalConstant] = 0.141f * fourth(H);
    p[torsionalModulus] = 0.208f * cube(H);
  } else {
    // rectangleTorsion needs the longer side first, and either of the two can be the longer one.
    rectangleTorsion(std::max(H, teq), std::min(H, teq), p);
  }
  p[shearCentreZ] = 0.354f * H * (BB - BT) / (BT + BB) + H / 2.0f - zt;
  p[centroidY] = BT / 2.0f;
  p[centroidZ] = zt;
  store(p, SECPRP);
}

void SECLSC(std::span<const float> FIELDS, std::span<float> SECPRP) {
  const Fields field(FIELDS);
  const float H = field(1), TW = field(2), BF = field(3), TF = field(4), SFY = field(5),
              SFZ = field(6), R = field(8);
  // A number in the record serves as a flag; a missing field is 0 and means not mirrored.
  const bool mirrored = field(7) >= 0.5f;
  Properties p{};
  // The web without the part inside the flange, so that the corner is counted once.
  const float hw = H - TF;
  const float zw = 0.5f * hw + TF;
  const float Af = BF * TF;
  // The last term is the fillet, (1 - pi / 4) R squared: a square of side R less a quarter circle.
  const float A = TW * hw + Af + 0.21460181f * square(R);
  const float yc = (hw * square(TW) + TF * square(BF)) / (2.0f * A);
  const float zc = (hw * zw * TW + Af * TF / 2.0f) / A;
  // Diameter of the circle inscribed at the corner.
  const float D =
      6.0f * R + 2.0f * (TW + TF - std::sqrt(4.0f * R * (2.0f * R + TW + TF) + 2.0f * TW * TF));
  // zt and ytip run from the centroid to the free ends of web and flange, dy and dz to the centre
  // lines of web and flange.
  const float zt = H - zc, ytip = BF - yc, dy = yc - TW / 2.0f, dz = zc - TF / 2.0f;
  p[sectionArea] = A;

  // For torsion the thicker plate runs through the corner in full length and the thinner one gets
  // what is left. With equal thicknesses the web counts as the thicker one. The term with D then
  // adds the stiffness of the corner itself.
  const bool flangeIsThicker = TF > TW;
  const float t1 = flangeIsThicker ? TF : TW, b1 = flangeIsThicker ? BF : H;
  const float t2 = flangeIsThicker ? TW : TF, b2 = flangeIsThicker ? hw : BF - TW;
  const float a = (0.076f * R / t1 + 0.07f) * t2 / t1;
  p[torsionalConstant] = cube(t1) * (b1 - 0.63f * t1 * (1.0f - fourth(t1 / b1) / 12.0f)) / 3.0f +
                         cube(t2) * (b2 - 0.315f * t2 * (1.0f - fourth(t2 / b2) / 192.0f)) / 3.0f +
                         a * fourth(D);
  p[torsionalModulus] = p[torsionalConstant] / D;

  p[inertiaY] =
      (cube(hw) * TW + cube(TF) * BF) / 12.0f + square(zw - zc) * TW * hw + square(dz) * Af;
  p[sectionModulusY] = p[inertiaY] / std::max(zc, H - zc);
  p[inertiaZ] =
      (hw * cube(TW) + cube(BF) * TF) / 12.0f + TW * hw * square(dy) + Af * square(BF / 2.0f - yc);
  p[sectionModulusZ] = p[inertiaZ] / std::max(yc, ytip);
  // Only the flange beyond the centroid is counted: a strip of length ytip whose own centre is
  // ytip / 2 away.
  p[firstMomentZ] = square(ytip) * TF / 2.0f;
  p[shearAreaY] = TF * p[inertiaZ] * SFY / p[firstMomentZ];
  p[firstMomentY] = square(zt) * TW / 2.0f;
  p[shearAreaZ] = TW * p[inertiaY] * SFZ / p[firstMomentY];
  const float Iyz =
      (TF * dz * (square(yc) - square(ytip)) - TW * dy * (square(zt) - square(zc - TF))) / 2.0f;
  // Mirroring swaps left and right. The product of inertia and the shear centre change sign, and
  // the centroid is measured from the other edge, ytip instead of yc; areas and inertias stay the
  // same.
  p[productOfInertia] = mirrored ? -Iyz : Iyz;
  // The shear centre of an angle is where the centre lines of its two plates meet, so dy and dz
  // are its distances from the centroid.
  p[shearCentreY] = mirrored ? dy : -dy;
  p[shearCentreZ] = -dz;
  p[centroidY] = mirrored ? ytip : yc;
  p[centroidZ] = zc;
  store(p, SECPRP);
}

void SECIOR(std::span<const float> FIELDS, std::span<float> SECPRP) {
  const Fields field(FIELDS);
  const float H = field(1), TW = field(2), BT = field(3), TT = field(4), BB = field(5),
              TB = field(6), SFY = field(7), SFZ = field(8);
  Properties p{};
  const float hw = H - TT - TB;
  const float At = BT * TT, Ab = BB * TB;
  const float A = TW * hw + At + Ab;
  // Measured from the bottom face, unlike the zt of SECBAR, which starts at the top.
  const float zc = ((TB + hw + TT / 2.0f) * At + TW * hw * (hw / 2.0f + TB) + Ab * TB / 2.0f) / A;
  p[sectionArea] = A;
  p[inertiaY] = BT * cube(TT) / 12.0f + square(H - TT / 2.0f - zc) * At + cube(hw) * TW / 12.0f +
                TW * hw * square(hw / 2.0f + TB - zc) + cube(TB) * BB / 12.0f +
                square(zc - TB / 2.0f) * Ab;
  p[sectionModulusY] = std::min(p[inertiaY] / zc, p[inertiaY] / (H - zc));
  p[inertiaZ] = (cube(TW) * hw + TB * cube(BB) + TT * cube(BT)) / 12.0f;
  p[sectionModulusZ] = 2.0f * p[inertiaZ] / std::max(BB, BT);
  // An exact comparison is enough here: the thicknesses come straight from the record, and no
  // calculation has rounded them.
  if (TT == TW && TW == TB) {
    p[torsionalConstant] = cube(TT) * (BT + hw + BB - 1.2f * TT) / 3.0f;
    p[torsionalModulus] = p[torsionalConstant] / TT;
  } else {
    p[torsionalConstant] = 1.3f * (BT * cube(TT) + cube(TW) * hw + BB * cube(TB)) / 3.0f;
    // In an open section under torsion the thickest plate has the highest shear stress, so it sets
    // the modulus.
    p[torsionalModulus] = p[torsionalConstant] / std::max({TT, TW, TB});
  }
  p[firstMomentZ] = (square(BT) * TT + square(BB) * TB + square(TW) * hw) * 0.125f;
  p[shearAreaY] = (TB + TT) * p[inertiaZ] * SFY / p[firstMomentZ];
  // The parts above and below the centroid have the same first moment. Both are added up and
  // halved.
  p[firstMomentY] = ((square(zc - TB) + square(hw - zc + TB)) * 0.5f * TW +
                     (Ab * (zc - TB / 2.0f) + At * (TB + hw + TT / 2.0f - zc))) *
                    0.5f;
  p[shearAreaZ] = TW * p[inertiaY] * SFZ / p[firstMomentY];
  // Mean height of the two flange centres, each weighted with its flange's inertia about the
  // vertical axis. Equal flanges give H / 2, which is the centroid, and so 0.
  p[shearCentreZ] = (TT * (H - TT / 2.0f) * cube(BT) + cube(BB) * square(TB) * 0.5f) /
                        (TT * cube(BT) + TB * cube(BB)) -
                    zc;
  p[centroidY] = BB / 2.0f;
  p[centroidZ] = zc;
  store(p, SECPRP);
}

void SECCHN(std::span<const float> FIELDS, std::span<float> SECPRP) {
  const Fields field(FIELDS);
  const float H = field(1), TW = field(2), BF = field(3), TF = field(4), SFY = field(5),
              SFZ = field(6);
  // The flag is field 8 here, while SECLSC has it in field 7, a field this routine does not read.
  const bool mirrored = field(8) >= 0.5f;
  Properties p{};
  const float hw = H - 2.0f * TF;
  const float A = 2.0f * TF * BF + TW * hw;
  const float yc = (2.0f * TF * square(BF) + hw * square(TW)) / (2.0f * A);
  const float ytip = BF - yc;
  p[sectionArea] = A;
  if (TF == TW) {
    p[torsionalConstant] = cube(TW) * (2.0f * BF + hw - 2.6f * TW) / 3.0f;
    p[torsionalModulus] = p[torsionalConstant] / TW;
  } else {
    p[torsionalConstant] = 1.12f * (2.0f * BF * cube(TF) + cube(TW) * hw) / 3.0f;
    p[torsionalModulus] = p[torsionalConstant] / std::max(TF, TW);
  }
  p[inertiaY] =
      cube(hw) * TW / 12.0f + 2.0f * (cube(TF) * BF / 12.0f + square((TF + hw) / 2.0f) * BF * TF);
  p[sectionModulusY] = 2.0f * p[inertiaY] / H;
  p[inertiaZ] = 2.0f * (cube(BF) * TF / 12.0f + square(BF / 2.0f - yc) * BF * TF) +
                cube(TW) * hw / 12.0f + TW * hw * square(yc - TW / 2.0f);
  p[sectionModulusZ] = std::min(p[inertiaZ] / ytip, p[inertiaZ] / yc);
  // Two flange parts of length ytip, each with half of ytip squared, so the halves cancel.
  p[firstMomentZ] = square(ytip) * TF;
  p[shearAreaY] = 2.0f * TF * p[inertiaZ] * SFY / p[firstMomentZ];
  p[firstMomentY] = (TF + hw) * BF * TF * 0.5f + square(hw) * TW * 0.125f;
  p[shearAreaZ] = TW * p[inertiaY] * SFZ / p[firstMomentY];
  // The shear centre lies behind the centre line of the web.
  const float bw = BF - TW / 2.0f;
  // Both forms are the same formula, square(b h) t / (4 Iy). With unequal thicknesses Iy is
  // replaced by its value for thin walls, and h cancels out; with equal ones the inertia
  // calculated above is used, so it must be set before this line.
  const float e = TF != TW ? square(bw) * TF / (2.0f * bw * TF + TW * (H - TF) / 3.0f)
                           : square(bw) * square(H - TF) * TF / (4.0f * p[inertiaY]);
  const float offset = (yc - TW / 2.0f) + e;
  p[shearCentreY] = mirrored ? offset : -offset;
  p[centroidY] = mirrored ? ytip : yc;
  p[centroidZ] = H / 2.0f;
  store(p, SECPRP);
}

void SECBOX(std::span<const float> FIELDS, std::span<float> SECPRP) {
  const Fields field(FIELDS);
  const float H = field(1), TW = field(2), TB = field(3), TT = field(4), B = field(5),
              SFY = field(6), SFZ = field(7);
  Properties p{};
  const float hw = H - TB - TT;
  const float Aw = TW * hw;  // one side wall
  const float A = TB * B + TT * B + 2.0f * Aw;
  const float zc =
      (TB * B * TB / 2.0f + TT * B * (H - TT / 2.0f) + 2.0f * Aw * (TB + H - TT) / 2.0f) / A;
  p[sectionArea] = A;
  // Sides of the rectangle along the middle of the walls, which encloses the area used in torsion.
  const float a = H - (TB + TT) / 2.0f, b = B - TW;
  // Bredt's formula for a closed wall: four times the enclosed area squared, divided by the sum of
  // length over thickness. With H = B = 10 and walls of 1, a and b are 9, giving 4 * 6561 / 36 =
  // 729 and a modulus of 162.
  p[torsionalConstant] = 4.0f * square(a * b) / (b / TB + b / TT + 2.0f * a / TW);
  p[torsionalModulus] = (a + b) * p[torsionalConstant] / (a * b);
  p[inertiaY] = ((cube(TB) + cube(TT)) * B + 2.0f * TW * cube(hw)) / 12.0f +
                square(zc - TB / 2.0f) * TB * B + TT * B * square(H - TT / 2.0f - zc) +
                2.0f * Aw * square((TB + H - TT) / 2.0f - zc);
  p[sectionModulusY] = std::min(p[inertiaY] / (H - zc), p[inertiaY] / zc);
  p[inertiaZ] = (cube(B) * (TB + TT) + 2.0f * hw * cube(TW)) / 12.0f + square(b) * Aw * 0.5f;
  p[sectionModulusZ] = 2.0f * p[inertiaZ] / B;
  // The bottom plate and the parts of both side walls below the centroid; the halves of the two
  // walls make one whole TW.
  p[firstMomentY] = TB * B * (zc - TB / 2.0f) + square(zc - TB) * TW;
  p[shearAreaZ] = 2.0f * TW * p[inertiaY] * SFZ / p[firstMomentY];
  p[firstMomentZ] = square(B) * (TB + TT) * 0.125f + Aw * b * 0.5f;
  p[shearAreaY] = (TB + TT) * p[inertiaZ] * SFY / p[firstMomentZ];
  // Equal top and bottom plates give 0; otherwise it lies nearer to the thicker plate.
  p[shearCentreZ] = (H - TT / 2.0f) - zc - TB * a / (TB + TT);
  p[centroidY] = B / 2.0f;
  p[centroidZ] = zc;
  store(p, SECPRP);
}

void SECPIP(std::span<const float> FIELDS, std::span<float> SECPRP) {
  const Fields field(FIELDS);
  // The diameter is field 2; field 1 is not read.
  const float D = field(2), T = field(3), SFY = field(4), SFZ = field(5);
  Properties p{};
  const float Di = D - 2.0f * T;
  p[sectionArea] = pi * T * (D - T);
  p[torsionalConstant] = pi * (fourth(D) - fourth(Di)) * 0.03125f;
  // By symmetry each of the two inertias is half the polar one, which for a ring is also the
  // torsional constant.
  p[inertiaY] = p[inertiaZ] = p[torsionalConstant] / 2.0f;
  p[torsionalModulus] = p[torsionalConstant] / (D / 2.0f);
  p[sectionModulusY] = p[sectionModulusZ] = p[inertiaY] / (D / 2.0f);
  p[firstMomentY] = p[firstMomentZ] = (cube(D) - cube(Di)) / 12.0f;
  // The cut goes through the wall twice, hence 2 T. For a thin pipe the result is close to half
  // the area.
  const float s = 2.0f * p[inertiaY] * T / p[firstMomentY];
  p[shearAreaY] = SFY * s;
  p[shearAreaZ] = SFZ * s;
  // Stops before centroidY, so the target keeps what it held from there on.
  store(p, SECPRP, centroidY);  // a pipe has no reference edges
}

void SECUSI(std::span<const float> FIELDS, std::span<float> SECPRP) {
  const Fields field(FIELDS);
  const float H = field(1), TW = field(2), BT = field(3), BT1 = field(4), TT = field(5),
              BB = field(6), BB1 = field(7), TB = field(8), SFY = field(9), SFZ = field(10);
  Properties p{};
  const float hw = H - TB - TT;
  const float Ab = BB * TB, At = BT * TT, Aw = TW * hw;
  const float A = Ab + At + Aw;
  const float zw = hw / 2.0f + TB;
  const float zc = (TB * Ab / 2.0f + zw * Aw + (H - TT / 2.0f) * At) / A;
  const float ob = BB1 - BB / 2.0f, ot = BT1 - BT / 2.0f;  // flange centres from the web line
  // Measured from the centre line of the web, positive towards the side on which BT1 and BB1 are
  // measured. Flanges centred on the web give 0.
  const float yc = (ob * Ab + ot * At) / A;
  p[sectionArea] = A;
  if (TT == TW && TW == TB) {
    p[torsionalConstant] = (BT + hw + BB - 2.6f * TT) * cube(TT) / 3.0f;
    p[torsionalModulus] = p[torsionalConstant] / TT;
  } else {
    p[torsionalConstant] = 1.1f * (cube(TT) * BT + cube(TW) * hw + cube(TB) * BB) / 3.0f;
    p[torsionalModulus] = p[torsionalConstant] / std::max({TT, TW, TB});
  }
  const float Iy = (cube(TT) * BT + cube(hw) * TW + cube(TB) * BB) / 12.0f +
                   square(H - zc - TT / 2.0f) * At + square(TB / 2.0f - zc) * Ab +
                   square(zw - zc) * Aw;
  const float Iz = square(yc) * Aw + (cube(BT) * TT + cube(TW) * hw + cube(BB) * TB) / 12.0f +
                   square(yc - ot) * At + square(yc - ob) * Ab;
  const float dt = TT / 2.0f + (H - TT - zc);  // centroid to the centre of the top flange
  // Each part contributes its area times its two distances from the centroid. With both flanges
  // centred on the web all terms are 0.
  const float Iyz =
      -((yc - ot) * At * dt + yc * Aw * (zw - zc) + Ab * (TB / 2.0f - zc) * (yc - ob));
  p[inertiaY] = Iy;
  p[inertiaZ] = Iz;
  p[productOfInertia] = Iyz;
  p[sectionModulusY] = std::min(Iy / (H - zc), Iy / zc);
  // The farthest flange tip on either side, which may belong to the top or to the bottom flange.
  p[sectionModulusZ] =
      std::min(Iz / (std::max(BT1, BB1) - yc), Iz / (std::max(BT - BT1, BB - BB1) + yc));

  // The parts on the reference side of the centroid. The web is one of them when yc is below 0, or
  // a strip of it when the centroid lies within the web.
  const float strip = TW / 2.0f - yc;
  // With TW = 10 and yc = 2 the strip is 3 wide and adds hw * 9 / 2. Once yc reaches TW / 2 no web
  // is left on that side, and the maximum gives 0.
  const float web = std::abs(yc) < TW / 2.0f ? hw * square(strip) * 0.5f : std::max(0.0f, -yc * Aw);
  p[firstMomentZ] = (square(BT1 - yc) * TT + square(BB1 - yc) * TB) * 0.5f + web;
  p[shearAreaY] = Iz * (TT + TB) * SFY / p[firstMomentZ];
  p[firstMomentY] = At * dt + square(H - TT - zc) * TW * 0.5f;
  p[shearAreaZ] = Iy * TW * SFZ / p[firstMomentY];

  const float h = H - (TT + TB) / 2.0f;
  // The axes need not be principal ones, so bending in one direction also acts in the other. The
  // shear centre follows from both inertias and their product, divided by this determinant.
  const float det = Iy * Iz - square(Iyz);
  const float at = BT1 - yc, ab = BB1 - yc;  // flange parts on the reference side of the centroid
  const float r = TB / 2.0f - zc;
  const float BB2 = BB - BB1, BT2 = BT - BT1;
  // If both flanges are centred on the web, Iyz, yc and the difference of the squares are 0, and
  // so is the result.
  p[shearCentreY] =
      TB * (h / 2.0f) / det *
          (((cube(BB1) + cube(BB2)) / 3.0f - square(BB1) * ab - square(BB2) * (BB - ab)) * Iyz +
           r * Iz * (square(BB1) - square(BB2))) -
      yc;
  p[shearCentreZ] =
      r - TT * (h / 2.0f) / det *
              (((cube(BT1) + cube(BT2)) / 3.0f - square(BT1) * at - square(BT2) * (BT - at)) * Iy +
               dt * Iyz * (square(BT1) - square(BT2)));
  // Counted from the bottom flange's edge on the side away from BB1; a centred flange gives BB /
  // 2.
  p[centroidY] = BB + yc - BB1;
  p[centroidZ] = zc;
  store(p, SECPRP);
}

float ONESCL() { return 1.0f; }

}  // namespace quandel
