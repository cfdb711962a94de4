/*
 * Translates beam sections between the values of SECDATA and the section records of the suite, and
 * finds the centroid that belongs to such values. On the way in, crossSectionOf picks the values
 * by place, fills a record and has the section routine of its type derive the properties; a bar
 * given by corners is first matched to a trapezoid or rectangle. On the way out, the sectionDataOf
 * overloads list the values in the same places, and sectionData adds the properties and what ANSYS
 * cannot express. ANCCRS needs no record: it works on the values alone, by rectangles or corners.
 */
#include "converters/ansys/cross_sections.h"

#include <algorithm>
#include <cmath>

#include "database/results/record.h"

namespace quandel {

namespace {

// --- both ways ----------------------------------------------------------------------------------

// The fields of a section's record behind the geometry number, as the section routines want them.
template <class Section>
std::vector<float> fieldsOf(const Section& section) {
  // The record ends with this call and a span owns nothing, hence the copy in the return.
  Record record;
  (void)pack(section, record);
  const std::span<const float> fields = sectionFields(record);
  return {fields.begin(), fields.end()};
}

// The overloads let the templates below find the routine by the type of the record; a new type
// needs its own one here.
void derive(const GIORH& section, std::span<float> p) { SECIOR(fieldsOf(section), p); }
void derive(const GLSEC& section, std::span<float> p) { SECLSC(fieldsOf(section), p); }
void derive(const GCHAN& section, std::span<float> p) { SECCHN(fieldsOf(section), p); }
void derive(const GPIPE& section, std::span<float> p) { SECPIP(fieldsOf(section), p); }
void derive(const GBOX& section, std::span<float> p) { SECBOX(fieldsOf(section), p); }
void derive(const GBARM& section, std::span<float> p) { SECBAR(fieldsOf(section), p); }

// --- from ANSYS ---------------------------------------------------------------------------------

template <class Section>
CrossSection crossSection(const Section& section) {
  CrossSection result{Section::datatype, fieldsOf(section), {}};
  derive(section, result.properties);
  return result;
}

// SECDATA by place, from 1; 0 behind the last value.
class Values {
 public:
  // Only a view: the values must outlive this object.
  explicit Values(std::span<const float> values) : values_(values) {}
  float operator()(std::size_t place) const {
    return place <= values_.size() ? values_[place - 1] : 0.0F;
  }

 private:
  std::span<const float> values_;
};

// --- by corners: QUAD ---------------------------------------------------------------------------

struct Quadrilateral {
  double area = 0;                    // below 0: its corners run clockwise
  double y = 0, z = 0;                // the centroid
  double inertiaY = 0, inertiaZ = 0;  // about it
};
// Adds up the triangles 1-2-3 and 1-3-4 with signed areas, so that a part outside the shape
// cancels. For the corners (-3,-5), (3,-5), (2,5), (-2,5) the areas are 30 and 20, and the
// centroid lies (30 * 10 + 20 * 20) / 3 / 50 = 4.667 above the first corner, at z = -0.333.
Quadrilateral quadrilateralOf(const Values& s) {
  Quadrilateral sum;
  const double firstY = s(1), firstZ = s(2);
  for (std::size_t corner : {2, 3}) {  // triangles with the first one
    const double y = s(2 * corner - 1) - firstY, z = s(2 * corner) - firstZ;
    const double nextY = s(2 * corner + 1) - firstY, nextZ = s(2 * corner + 2) - firstZ;
    const double area = (y * nextZ - nextY * z) / 2;
    sum.area += area;
    sum.y += area * (y + nextY) / 3;
    sum.z += area * (z + nextZ) / 3;
    // The moment of a triangle about the axes through the first corner, which is one of its own
    // corners.
    sum.inertiaY += area * (z * z + z * nextZ + nextZ * nextZ) / 6;
    sum.inertiaZ += area * (y * y + y * nextY + nextY * nextY) / 6;
  }
  // Also the case of crossing sides whose two triangles cancel; dividing would give no number.
  if (sum.area == 0) return {};
  sum.y /= sum.area;
  sum.z /= sum.area;
  // Moves the moments from the first corner to the centroid. This has to come before firstY and
  // firstZ are added, while y and z are still distances from that corner.
  sum.inertiaY -= sum.area * sum.z * sum.z;
  sum.inertiaZ -= sum.area * sum.y * sum.y;
  sum.y += firstY;
  sum.z += firstZ;
  return sum;
}

// The suite has trapezoids that stand upright and are symmetric. All others become a rectangle of
// the same area, whose two moments of inertia have the same ratio.
CrossSection barOf(const Values& s) {
  constexpr double rounding = 1.0E-3;  // of corners with three digits
  // Given a list, minmax returns values and not references, so nothing here refers to the list
  // once it is gone.
  const auto [low, high] = std::minmax({s(2), s(4), s(6), s(8)});
  const double height = static_cast<double>(high) - low;
  struct Side {
    // Turned inside out, so that the first corner sets both ends.
    double from = HUGE_VAL, to = -HUGE_VAL;
    double width() const { return to - from; }
  } bottom, top;
  bool isTrapezoid = true;
  for (std::size_t corner = 1; corner <= 4; ++corner) {
    const double y = s(2 * corner - 1), z = s(2 * corner);
    // Each corner belongs to the nearer edge. One that lies clearly between both edges rules out
    // the trapezoid in the last line of the loop.
    Side& side = z - low < high - z ? bottom : top;
    side = {std::min(side.from, y), std::max(side.to, y)};
    isTrapezoid = isTrapezoid && std::min(z - low, high - z) <= rounding * height;
  }
  const Quadrilateral given = quadrilateralOf(s);
  const double area = std::abs(given.area);
  // This also stops a bar without height: all its corners went to the top, and the bottom has no
  // width to work with below.
  if (area == 0) return crossSection(GBARM{});
  const double width = std::max(bottom.width(), top.width());
  // The distance between the middles of both edges, 0 if symmetric. A bottom from 0 to 4 under a
  // top from 1 to 5 gives -1.
  const double oblique = (bottom.from + bottom.to - top.from - top.to) / 2;
  const double whole = height * (bottom.width() + top.width()) / 2;  // less: the sides cross
  // With widths of 6 and 4 and a height of 10 the whole is 50. If the two top corners are swapped,
  // the sides cross and the signed area is only 10, so it is no trapezoid.
  if (isTrapezoid && std::abs(oblique) <= rounding * width && whole - area <= rounding * whole)
    return crossSection(GBARM{.height = static_cast<float>(height),
                              .topWidth = static_cast<float>(top.width()),
                              .bottomWidth = static_cast<float>(bottom.width())});
  // A rectangle has the moments b h^3 / 12 and h b^3 / 12, so the root of their ratio is h / b. An
  // area of 50 and a ratio of 4 give h / b = 2, a height of 10 and a width of 5.
  const double heightToWidth = std::sqrt(std::abs(given.inertiaY / given.inertiaZ));
  const auto sameWidth = static_cast<float>(std::sqrt(area / heightToWidth));
  CrossSection rectangle =
      crossSection(GBARM{.height = static_cast<float>(std::sqrt(area * heightToWidth)),
                         .topWidth = sameWidth,
                         .bottomWidth = sameWidth});
  rectangle.isOtherShape = true;
  return rectangle;
}

}  // namespace

// Values that are not given count as 0. An unknown code yields a result without a datatype, which
// callers must take as no section.
CrossSection crossSectionOf(int code, std::span<const float> values) {
  const Values s(values);
  switch (code) {
    case sectionI:
      return crossSection(GIORH{.height = s(3),
                                .webThickness = s(6),
                                .topWidth = s(2),
                                .topThickness = s(5),
                                .bottomWidth = s(1),
                                .bottomThickness = s(4)});
    case sectionL:
      return crossSection(GLSEC{
          .height = s(2), .webThickness = s(4), .flangeWidth = s(1), .flangeThickness = s(3)});
    case sectionChannel:
      return crossSection(GCHAN{
          .height = s(3), .webThickness = s(6), .flangeWidth = s(2), .flangeThickness = s(4)});
    // The radii 40 and 50 become the diameters 80 and 100 and a wall of 10.
    case sectionPipe:  // inner and outer radius
      return crossSection(GPIPE{.innerDiameter = 2 * s(1),
                                .outerDiameter = 2 * s(2),
                                .thickness = std::abs(s(2) - s(1))});
    // An outer diameter of 100 with a wall of 10 leaves 80 inside.
    case sectionOfPipe:  // outer diameter and wall thickness
      return crossSection(
          GPIPE{.innerDiameter = s(1) - 2 * s(2), .outerDiameter = s(1), .thickness = s(2)});
    case sectionBox:
      return crossSection(GBOX{.height = s(2),
                               .sideThickness = s(3),
                               .bottomThickness = s(5),
                               .topThickness = s(6),
                               .width = s(1)});
    case sectionBar:
      return barOf(s);
    // For {50, 100, 10, 10} the top flange is 11 wide and 10 thick on a web of 10.
    case sectionT:  // an I whose top flange is hardly more than the end of the web
      return crossSection(GIORH{.height = s(2),
                                .webThickness = s(4),
                                .topWidth = 1.1F * s(4),
                                .topThickness = s(4),
                                .bottomWidth = s(1),
                                .bottomThickness = s(3)});
    case sectionRectangle:
      return crossSection(GBARM{.height = s(2), .topWidth = s(1), .bottomWidth = s(1)});
    default:
      return {};
  }
}

// --- to ANSYS -----------------------------------------------------------------------------------

namespace {

template <class Section>
SectionData sectionData(int code, const Section& section, std::vector<float> values) {
  SectionData data{.code = code, .values = std::move(values)};
  constexpr float rounding = 1.0E-5F;  // of factors that were worked out from areas
  // A factor of 0 counts as not given and one of about 1 changes nothing; 0.85 would be reported
  // as lost.
  const auto isFactor = [](float value) { return value != 0 && std::abs(value - 1) > rounding; };
  data.hasShearFactors = isFactor(section.shearFactorY) || isFactor(section.shearFactorZ);
  // Records without this field compile too and leave the flag false.
  if constexpr (requires { section.isMirrored; }) data.isMirrored = section.isMirrored != 0;
  derive(section, data.properties);
  return data;
}

}  // namespace

// The places must match those that crossSectionOf reads for sectionI, or a section would change on
// its way out and back.
SectionData sectionDataOf(const GIORH& section) {
  const GIORH& s = section;
  return sectionData(
      sectionI, s,
      {s.bottomWidth, s.topWidth, s.height, s.bottomThickness, s.topThickness, s.webThickness});
}

SectionData sectionDataOf(const GLSEC& section) {
  const GLSEC& s = section;
  return sectionData(sectionL, s, {s.flangeWidth, s.height, s.flangeThickness, s.webThickness});
}

// The record has one width and one thickness for both flanges, SECDATA a place for each, so both
// are written twice.
SectionData sectionDataOf(const GCHAN& section) {
  const GCHAN& s = section;
  return sectionData(sectionChannel, s,
                     {s.flangeWidth, s.flangeWidth, s.height, s.flangeThickness, s.flangeThickness,
                      s.webThickness});
}

SectionData sectionDataOf(const GPIPE& section) {
  GPIPE pipe = section;
  pipe.innerDiameter = section.insideDiameter();
  pipe.thickness = (pipe.outerDiameter - pipe.innerDiameter) / 2;
  return sectionData(sectionPipe, pipe, {pipe.innerDiameter / 2, pipe.outerDiameter / 2});
}

SectionData sectionDataOf(const GBOX& section) {
  const GBOX& s = section;
  return sectionData(
      sectionBox, s,
      {s.width, s.height, s.sideThickness, s.sideThickness, s.bottomThickness, s.topThickness});
}

// Counterclockwise and centred on half the height, so the signed area in quadrilateralOf is
// positive.
SectionData sectionDataOf(const GBARM& section) {  // the corners, from the lower one at -y
  const float bottom = section.bottomWidth / 2, top = section.topWidth / 2, z = section.height / 2;
  return sectionData(sectionBar, section, {-bottom, -z, bottom, -z, top, z, -top, z});
}

GBEAMG generalPropertiesOf(const GUSYI& section) {
  GBEAMG general{section.number, {}};
  SECUSI(fieldsOf(section), general.properties);
  return general;
}

// --- the centroid -------------------------------------------------------------------------------

namespace {

struct Rectangle {
  float y, z, width, height;  // its lower corner and its size
};

// The mean of the middles weighted by area. The parts must not overlap, since a common piece would
// count twice.
Vector3 centroidOf(std::initializer_list<Rectangle> parts) {
  double area = 0, momentY = 0, momentZ = 0;
  for (const Rectangle& part : parts) {
    const double size = static_cast<double>(part.width) * part.height;
    area += size;
    momentY += size * (part.y + part.width / 2.0);
    momentZ += size * (part.z + part.height / 2.0);
  }
  // Written this way round so that an area that is not a number also ends here.
  if (!(area > 0)) return {};
  return {0, static_cast<float>(momentY / area), static_cast<float>(momentZ / area)};
}

}  // namespace

Vector3 ANCCRS(int CODE, std::span<const float> VALUES) {
  const Values s(VALUES);
  switch (CODE) {
    // For {60, 40, 100, 10, 10, 10}: (600 * 5 + 400 * 95 + 800 * 50) / 1800 = 45 above the lower
    // edge.
    case sectionI:  // the middle of the lower edge
      return centroidOf({{-s(1) / 2, 0, s(1), s(4)},
                         {-s(2) / 2, s(3) - s(5), s(2), s(5)},
                         {-s(6) / 2, s(4), s(6), s(3) - s(4) - s(5)}});
    // The flange therefore starts half a web to the left and half its thickness below. For {50,
    // 100, 10, 10} it reaches from y = -5 to 45 and the leg from z = 5 to 95.
    case sectionL:  // where the middle lines of both legs meet
      return centroidOf(
          {{-s(4) / 2, -s(3) / 2, s(1), s(3)}, {-s(4) / 2, s(3) / 2, s(4), s(2) - s(3)}});
    case sectionChannel:  // the lower corner behind the web
      return centroidOf(
          {{0, 0, s(1), s(4)}, {0, s(3) - s(5), s(2), s(5)}, {0, s(4), s(6), s(3) - s(4) - s(5)}});
    // The side walls stand between bottom and top, so the corners count once.
    case sectionBox:  // the lower corner
      return centroidOf({{0, 0, s(1), s(5)},
                         {0, s(2) - s(6), s(1), s(6)},
                         {0, s(5), s(3), s(2) - s(5) - s(6)},
                         {s(1) - s(4), s(5), s(4), s(2) - s(5) - s(6)}});
    case sectionT:  // the middle of the flange
      return centroidOf(
          {{-s(1) / 2, -s(3) / 2, s(1), s(3)}, {-s(4) / 2, s(3) / 2, s(4), s(2) - s(3)}});
    // The corners are already given from the origin, so nothing is shifted. Clockwise corners give
    // the same point, as the sign cancels in the division.
    case sectionBar:
      return {0, static_cast<float>(quadrilateralOf(s).y),
              static_cast<float>(quadrilateralOf(s).z)};
    default:
      return {};
  }
}

}  // namespace quandel
