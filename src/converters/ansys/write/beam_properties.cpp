#include "converters/ansys/write/beam_properties.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <utility>

#include "converters/ansys/element_types.h"
#include "converters/ansys/section_centroid.h"
#include "converters/ansys/write/element_properties.h"
#include "database/results/text_groups.h"
#include "foundation/mathematics/space_vectors.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/sections/beam_sections.h"

namespace quandel {

namespace {

constexpr std::string_view step = "PCRSRC";

// --- cross sections -----------------------------------------------------------------------------

// What SECDATA gets: fields of the record, the geometry number being field 1, and factors.
struct SectionValue {
  int field = 0;  // 0: there are no more
  float factor = 1;
};
struct SectionLayout {
  int code;
  int shearFactors, mirrored;  // where they stand behind the geometry number, from 0; 0: nowhere
  std::array<SectionValue, 8> values;
};
// clang-format off
constexpr SectionLayout sectionLayouts[] = {
    {sectionI,       6, 0, {{{6}, {4}, {2}, {7}, {5}, {3}}}},
    {sectionL,       4, 6, {{{4}, {2}, {5}, {3}}}},
    {sectionChannel, 4, 7, {{{4}, {4}, {2}, {5}, {5}, {3}}}},
    {sectionPipe,    3, 0, {{{2, 0.5F}, {3, 0.5F}}}},
    {sectionBox,     5, 0, {{{6}, {2}, {3}, {3}, {4}, {5}}}},
    {sectionBar,     3, 0, {{{4, -0.5F}, {2, -0.5F}, {4, 0.5F}, {2, -0.5F},
                             {3, 0.5F},  {2, 0.5F},  {3, -0.5F}, {2, 0.5F}}}},
};
// clang-format on

std::vector<float> sectionValues(const KnownSections::CrossSection& section) {
  std::vector<float> values;
  const auto layout = std::ranges::find(sectionLayouts, section.code, &SectionLayout::code);
  for (const SectionValue& value : layout->values) {
    if (value.field == 0) break;
    const std::size_t at = value.field - 2;
    values.push_back(at < section.fields.size() ? value.factor * section.fields[at] : 0.0F);
  }
  return values;
}

// Of a geometry number that has several records the first one counts, in the order of the calls.
template <class Section>
int readCrossSections(int code, KnownSections& known) {
  Record record;
  return forEachRecord<Section>([&](const Section& section) {
    if (known.crossSections.contains(section.number)) return;
    (void)pack(section, record);  // its numbers were in a record before
    const std::span<const float> fields = sectionFields(record);
    known.crossSections[section.number] = {code, {fields.begin(), fields.end()}, {}, false};
  });
}

int readSections(KnownSections& known) {
  if (known.areRead) return 0;
  known.areRead = true;
  constexpr std::pair<std::string_view, int (*)(KnownSections&)> groups[] = {
      {"GIORH", [](KnownSections& all) { return readCrossSections<GIORH>(sectionI, all); }},
      {"GLSEC", [](KnownSections& all) { return readCrossSections<GLSEC>(sectionL, all); }},
      {"GCHAN", [](KnownSections& all) { return readCrossSections<GCHAN>(sectionChannel, all); }},
      {"GPIPE", [](KnownSections& all) { return readCrossSections<GPIPE>(sectionPipe, all); }},
      {"GBOX", [](KnownSections& all) { return readCrossSections<GBOX>(sectionBox, all); }},
      {"GBARM", [](KnownSections& all) { return readCrossSections<GBARM>(sectionBar, all); }},
      {"GBEAMG",
       [](KnownSections& all) {
         return forEachRecord<GBEAMG>(
             [&](const GBEAMG& beam) { all.beamProperties.try_emplace(beam.number, beam); });
       }},
  };
  for (const auto& [datatype, read] : groups) {
    if (const int status = read(known); status != 0) {
      return reportFailedStep(step, "GREC73", datatype, status);
    }
  }
  return 0;
}

// An I section needs flanges that are wider than its web.
void widenFlange(std::vector<float>& fields, int geometry) {
  const float web = fields[1];
  const float least = std::min(0.01F, 0.001F * web);  // the model may be in metres
  float &top = fields[2], &bottom = fields[4];
  const bool isTop = std::abs(web - top) < least;
  if (!isTop && !(std::abs(web - bottom) < least)) return;
  (isTop ? top : bottom) *= 1.1F;
  say(asText,
      {"CROSS SECTION $$$$$$$$ HAS NO VALID CROSS SECTION.",
       isTop ? "WIDTH OF TOP FLANGE INCREASED WITH 10%."
             : "WIDTH OF BOTTOM FLANGE INCREASED WITH 10%."},
      geometry);
}

// Sections of ANSYS have neither factors on their shear areas nor a mirrored form.
void tellLosses(const KnownSections::CrossSection& section, int geometry) {
  const auto layout = std::ranges::find(sectionLayouts, section.code, &SectionLayout::code);
  const auto field = [&](std::size_t place) {
    return place < section.fields.size() ? section.fields[place] : 0.0F;
  };
  const auto isFactor = [&](int place) { return field(place) != 0 && field(place) != 1; };
  if (isFactor(layout->shearFactors) || isFactor(layout->shearFactors + 1)) {
    sayLost(asError, "Shear factors of section $$$$$$$$ are not converted.", geometry);
  }
  if (layout->mirrored != 0 && field(layout->mirrored) != 0) {
    sayLost(asError, "Section $$$$$$$$ is mirrored, which its ANSYS section is not.", geometry);
  }
}

void makeReady(KnownSections::CrossSection& section, int geometry) {
  if (section.isReady) return;
  section.isReady = true;
  tellLosses(section, geometry);
  if (section.code == sectionI) widenFlange(section.fields, geometry);
  std::vector<std::string> lines;
  int nameLength = 0, lineCount = 0;
  if (GTXT73("TDSECT", std::array{geometry}, 1, section.name, nameLength, 0, lines, lineCount) !=
      0) {
    section.name.clear();
  }
}

// --- eccentricities -----------------------------------------------------------------------------

float size(const Vector3& a) { return VLENGT(3, a); }

// A beam's ends as ANSYS sees them: x runs from the last node to the first one.
struct BeamEnds {
  std::vector<Vector3> eccentricities;  // of each node, along the global axes
  std::vector<Vector3> local;           // the same along the beam's axes
  Vector3 y{};                          // of the first node
  bool areKnown = true;                 // false: a record is missing, which is told
};

int tellUnknown(int element, BeamEnds& ends) {
  ends.areKnown = false;
  sayLost(asError, "Eccentricities of element $$$$$$$$ are not converted.", element);
  return 0;
}

int readBeamEnds(const GELMNT1& element, const GELREF1& references, RecordReader& reader,
                 BeamEnds& ends) {
  const std::size_t nodes =
      std::min<std::size_t>(element.nodes.size(), ELBANS(element.type)->nodesTaken);
  std::vector<Vector3> z(nodes), places(nodes);
  ends.eccentricities.resize(nodes);
  for (std::size_t i = 0; i < nodes; ++i) {
    GUNIVEC direction;
    const int axes = references.axes.at(i);
    int status = axes == 0 ? 0 : reader.fetch(direction, {axes});
    if (status < 0) return reportFailedStep(step, "GRES73", "GUNIVEC", status);
    VNORML(direction.vector, 3, z[i]);

    GCOORD node;
    status = reader.fetch(node, {element.nodes[i]});
    if (status < 0) return reportFailedStep(step, "GRES73", "GCOORD", status);
    if (!isRecordThere(status)) return tellUnknown(element.number, ends);
    places[i] = {node.x, node.y, node.z};
    if (references.eccentricity.at(i) == 0) continue;
    GECCEN offset;
    status = reader.fetch(offset, {references.eccentricity.at(i)});
    if (status < 0) return reportFailedStep(step, "GRES73", "GECCEN", status);
    if (!isRecordThere(status)) return tellUnknown(element.number, ends);
    ends.eccentricities[i] = offset.vector;
    VADD(places[i], offset.vector, 3, places[i]);
  }
  if (nodes == 0) return 0;
  Vector3 x{};
  VSUB(places.front(), places.back(), 3, x);
  VNORML(x, 3, x);
  for (std::size_t i = 0; i < nodes; ++i) {
    if (!(size(z[i]) > 0)) z[i] = usualBeamZ(x);
    Vector3 y{};
    VCROSS(x, z[i], y);
    VNORML(y, 3, y);
    VCROSS(y, x, z[i]);  // square to the beam, as the axes of ANSYS are
    if (i == 0) ends.y = y;
    const Vector3& offset = ends.eccentricities[i];
    ends.local.push_back({dot(x, offset), dot(y, offset), dot(z[i], offset)});
  }
  return 0;
}

// --- sections -----------------------------------------------------------------------------------

void tellOneOffset(int element) {
  sayLost(asError,
          {"Eccentricities of element $$$$$$$$ are not the same along its length",
           "or shorten it. Its section gets one offset across the beam."},
          element);
}

// The offset that the whole section gets: that of the second node when the ends differ.
Vector3 sectionOffset(const BeamEnds& ends, int element) {
  Vector3 first{}, last{};
  VNORML(ends.eccentricities.front(), 3, first);
  VNORML(ends.eccentricities.back(), 3, last);
  const float angle = std::acos(std::clamp(dot(first, last), -1.0F, 1.0F)) * 180.0F / 3.1415927F;
  const float difference = std::abs(size(ends.local.front()) - size(ends.local.back()));
  const bool differ = angle > 0.1F || difference > ANSCOM.tolerance;
  const Vector3& offset = ends.local[differ ? 1 : 0];

  constexpr float rounding = 1.0e-4F;
  const bool isLost = std::ranges::any_of(ends.local, [&](const Vector3& other) {
    const Vector3 lost = {other[0], other[1] - offset[1], other[2] - offset[2]};
    return size(lost) > ANSCOM.tolerance + rounding * std::max(size(other), size(offset));
  });
  if (isLost) tellOneOffset(element);
  return offset;
}

// Numbers of more than 6 digits begin again at the largest one, as long as that is free.
int withinLimit(int number, int highestInUse) {
  constexpr int largest = 999999;
  if (number <= largest || highestInUse >= largest) return number;
  say(asWarning, {"Too large real constant id: $$$$$$$$!", "Reset to 999999"}, number);
  return largest;
}

int nextSection() {
  const int number = withinLimit(ANGXSC() + 1, RCHEAD.highestSection);
  ANMXSC(number);
  return number;
}

// Once for a geometry number; its elements are named by the caller.
int tellNoBeamProperties(int geometry, KnownSections& known) {
  return known.withoutBeam.insert(geometry).second
             ? reportFailedStep(step, "KIFSEC", GBEAMG::datatype, 0)
             : 0;
}

int storeSection(KnownSections::CrossSection& section, const GELMNT1& element, int geometry,
                 const BeamEnds* ends, KnownSections& known, int& place) {
  makeReady(section, geometry);
  RealConstantSet set;
  set.kind = element.type;
  set.code = section.code;
  set.name = section.name;
  set.values = sectionValues(section);
  if (ends != nullptr) {
    const auto beam = known.beamProperties.find(geometry);
    if (beam == known.beamProperties.end()) return tellNoBeamProperties(geometry, known);
    const Vector3 centroid =
        ANCCRS(section.code, section.fields, beam->second.properties[sectionArea]);
    const Vector3 offset = sectionOffset(*ends, element.number);
    set.offsetText = "USER";
    set.offsets = {offset[0] - centroid[0], offset[1] - centroid[1], centroid[2] - offset[2]};
  }
  const int status = findOrStore(std::move(set), nextSection, place);
  return status == 0 ? 0 : reportErrorReturn(step, status);
}

// --- real constants -----------------------------------------------------------------------------

float quotient(float value, float divisor) {
  return std::abs(divisor) < ANSCOM.smallValue ? 0.0F : value / divisor;
}

// The thickness that gives the section modulus its moment of inertia.
float thickness(const GBEAMG& beam, SectionProperty inertia, SectionProperty modulus) {
  const float divisor = beam.properties[modulus];
  return std::abs(divisor) < ANSCOM.smallValue ? 1.0F : 2 * beam.properties[inertia] / divisor;
}

std::vector<float> beam4Values(const GBEAMG& beam, bool isTruss) {
  const auto& p = beam.properties;
  return {p[sectionArea],
          isTruss ? 0.0F : p[inertiaZ],  // LINK8 has its initial strain there
          p[inertiaY],
          thickness(beam, inertiaY, sectionModulusY),
          thickness(beam, inertiaZ, sectionModulusZ),
          0,
          0,
          p[torsionalConstant],
          quotient(p[sectionArea], p[shearAreaZ]),
          quotient(p[sectionArea], p[shearAreaY])};
}

// How far the beam's y axis is turned out of the horizontal plane, in degrees.
float orientationAngle(const Vector3& y) {
  Vector3 horizontal = {y[0], y[1], 0};
  VNORML(horizontal, 3, horizontal);
  return std::acos(std::clamp(dot(y, horizontal), -1.0F, 1.0F)) * 180.0F / 3.1415927F;
}

std::vector<float> beam44Values(const GBEAMG& beam, const BeamEnds& ends, bool isEccentric) {
  const auto& p = beam.properties;
  std::vector<float> values = {p[sectionArea],
                               p[inertiaZ],
                               p[inertiaY],
                               thickness(beam, inertiaY, sectionModulusY) / 2,
                               thickness(beam, inertiaZ, sectionModulusZ) / 2,
                               p[torsionalConstant]};
  const auto set = [&](std::size_t place, float value) {  // places from 1, in ascending order
    values.resize(place, 0.0F);
    values[place - 1] = value;
  };
  const auto setIfThere = [&](std::size_t place, float divisor, float value) {
    if (std::abs(divisor) > ANSCOM.smallValue) set(place, value);
  };
  if (isEccentric) {
    std::size_t place = 13;
    for (const Vector3& offset : {ends.local.front(), ends.local.back()}) {
      set(place++,
          0.0F - offset[0]);  // the x axis of ANSYS runs from the first node to the last one
      set(place++, offset[1]);
      set(place++, offset[2]);
    }
  }
  setIfThere(19, p[shearAreaZ], p[sectionArea] / p[shearAreaZ]);
  setIfThere(20, p[shearAreaY], p[sectionArea] / p[shearAreaY]);
  setIfThere(31, p[shearCentreZ], p[shearCentreZ]);
  setIfThere(32, p[shearCentreY], p[shearCentreY]);
  const float angle = orientationAngle(ends.y);
  setIfThere(53, angle, angle);
  return values;
}

int nextBeamNumber(bool isEccentric) {
  const AnsysWriteOptions& options = ANSCOM.options;
  const int number = !options.groupedNaming ? ANGXRC() + 1
                     : isEccentric          ? options.eccentricBeamStart
                                            : options.beamStart;
  const int free = freeRealConstant(number);
  const int kept = withinLimit(free, RCHEAD.highestNumber);
  if (kept != free) (void)freeRealConstant(kept);
  if (!options.groupedNaming) ANMXRC(kept);
  return kept;
}

}  // namespace

int PCRSRC(const GELMNT1& ELEMENT, const GELREF1& REFERENCES, KnownSections& KNOWN, int& PLACE) {
  PLACE = 0;
  if (const int status = readSections(KNOWN); status != 0) return status;
  const int geometry = REFERENCES.section.common;
  const bool isTruss = ELEMENT.type == kavelTruss;
  bool isEccentric = !isTruss && REFERENCES.eccentricity.common != 0;
  const std::int64_t key = pairKey(geometry, ELEMENT.type);
  const auto known = KNOWN.places.find(key);
  if (!isEccentric && known != KNOWN.places.end()) {
    PLACE = known->second;
    return 0;
  }

  const auto section = KNOWN.crossSections.find(geometry);
  const bool isSection =
      !isTruss && !ANSCOM.options.olderRelease && section != KNOWN.crossSections.end();
  const auto beam = KNOWN.beamProperties.find(geometry);
  if (!isSection && beam == KNOWN.beamProperties.end()) {
    return tellNoBeamProperties(geometry, KNOWN);
  }
  bool hasShearCentre =
      !isTruss && !isSection &&
      (beam->second.properties[shearCentreY] != 0 || beam->second.properties[shearCentreZ] != 0);
  BeamEnds ends;
  if (isEccentric || hasShearCentre) {
    if (const int status = readBeamEnds(ELEMENT, REFERENCES, KNOWN.reader, ends); status != 0) {
      return status;
    }
    if (!ends.areKnown) isEccentric = hasShearCentre = false;
  }
  int status = 0;
  if (isSection) {
    status = storeSection(section->second, ELEMENT, geometry, isEccentric ? &ends : nullptr, KNOWN,
                          PLACE);
  } else {
    if (!isTruss && beam->second.properties[productOfInertia] != 0 &&
        KNOWN.toldProduct.insert(geometry).second) {
      sayLost(asError, "Product of inertia of section $$$$$$$$ is not converted.", geometry);
    }
    RealConstantSet set;
    set.kind = ELEMENT.type;
    set.code = beamProperties;
    set.values = isEccentric || hasShearCentre ? beam44Values(beam->second, ends, isEccentric)
                                               : beam4Values(beam->second, isTruss);
    status = findOrStore(
        std::move(set), [&] { return nextBeamNumber(isEccentric); }, PLACE);
    if (status != 0) return reportErrorReturn(step, status);
  }
  // The angle of a beam with an offset shear centre is its own.
  if (status == 0 && !isEccentric && !hasShearCentre) KNOWN.places[key] = PLACE;
  return status;
}

}  // namespace quandel
