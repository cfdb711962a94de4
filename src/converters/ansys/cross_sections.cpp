#include "converters/ansys/cross_sections.h"

#include <cmath>

#include "database/results/record.h"

namespace quandel {

namespace {

// --- both ways ----------------------------------------------------------------------------------

// The fields of a section's record behind the geometry number, as the section routines want them.
template <class Section>
std::vector<float> fieldsOf(const Section& section) {
  Record record;
  (void)pack(section, record);
  const std::span<const float> fields = sectionFields(record);
  return {fields.begin(), fields.end()};
}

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
  explicit Values(std::span<const float> values) : values_(values) {}
  float operator()(std::size_t place) const {
    return place <= values_.size() ? values_[place - 1] : 0.0F;
  }

 private:
  std::span<const float> values_;
};

}  // namespace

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
    case sectionPipe:  // inner and outer radius
      return crossSection(GPIPE{.innerDiameter = 2 * s(1),
                                .outerDiameter = 2 * s(2),
                                .thickness = std::abs(s(2) - s(1))});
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
      return crossSection(
          GBARM{.height = s(6) - s(4), .topWidth = s(5) - s(7), .bottomWidth = s(3) - s(1)});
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
  const auto isFactor = [](float value) { return value != 0 && std::abs(value - 1) > rounding; };
  data.hasShearFactors = isFactor(section.shearFactorY) || isFactor(section.shearFactorZ);
  if constexpr (requires { section.isMirrored; }) data.isMirrored = section.isMirrored != 0;
  derive(section, data.properties);
  return data;
}

}  // namespace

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

Vector3 centroidOf(std::initializer_list<Rectangle> parts) {
  double area = 0, momentY = 0, momentZ = 0;
  for (const Rectangle& part : parts) {
    const double size = static_cast<double>(part.width) * part.height;
    area += size;
    momentY += size * (part.y + part.width / 2.0);
    momentZ += size * (part.z + part.height / 2.0);
  }
  if (!(area > 0)) return {};
  return {0, static_cast<float>(momentY / area), static_cast<float>(momentZ / area)};
}

Vector3 centroidOfCorners(const Values& s) {
  double area = 0, momentY = 0, momentZ = 0;  // twice and six times those of the triangles
  for (std::size_t i = 1; i <= 4; ++i) {
    const std::size_t next = i % 4 + 1;
    const double y = s(2 * i - 1), z = s(2 * i), nextY = s(2 * next - 1), nextZ = s(2 * next);
    const double twice = y * nextZ - nextY * z;
    area += twice;
    momentY += twice * (y + nextY);
    momentZ += twice * (z + nextZ);
  }
  if (area == 0) return {};
  return {0, static_cast<float>(momentY / (3 * area)), static_cast<float>(momentZ / (3 * area))};
}

}  // namespace

Vector3 ANCCRS(int CODE, std::span<const float> VALUES) {
  const Values s(VALUES);
  switch (CODE) {
    case sectionI:  // the middle of the lower edge
      return centroidOf({{-s(1) / 2, 0, s(1), s(4)},
                         {-s(2) / 2, s(3) - s(5), s(2), s(5)},
                         {-s(6) / 2, s(4), s(6), s(3) - s(4) - s(5)}});
    case sectionL:  // where the middle lines of both legs meet
      return centroidOf(
          {{-s(4) / 2, -s(3) / 2, s(1), s(3)}, {-s(4) / 2, s(3) / 2, s(4), s(2) - s(3)}});
    case sectionChannel:  // the lower corner behind the web
      return centroidOf(
          {{0, 0, s(1), s(4)}, {0, s(3) - s(5), s(2), s(5)}, {0, s(4), s(6), s(3) - s(4) - s(5)}});
    case sectionBox:  // the lower corner
      return centroidOf({{0, 0, s(1), s(5)},
                         {0, s(2) - s(6), s(1), s(6)},
                         {0, s(5), s(3), s(2) - s(5) - s(6)},
                         {s(1) - s(4), s(5), s(4), s(2) - s(5) - s(6)}});
    case sectionT:  // the middle of the flange
      return centroidOf(
          {{-s(1) / 2, -s(3) / 2, s(1), s(3)}, {-s(4) / 2, s(3) / 2, s(4), s(2) - s(3)}});
    case sectionBar:
      return centroidOfCorners(s);
    default:
      return {};
  }
}

}  // namespace quandel
