/*
 * Finds or makes the ANSYS set that a beam or truss element needs, either a beam section or real
 * constants. PCRSRC is the way in: its first call reads all cross sections and beam properties
 * into KNOWN, by geometry number. It then chooses the form of the set, reads the element's ends
 * where an eccentricity or a shear centre asks for them, and hands the finished set to findOrStore
 * together with a function that gives a new number. Results that don't depend on the ends are kept
 * by geometry and element type. New numbers come from the registers in ANSCOM and depend on the
 * highest ones in RCHEAD.
 */
#include "converters/ansys/write/beam_properties.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <utility>

#include "converters/ansys/cross_sections.h"
#include "converters/ansys/element_types.h"
#include "converters/ansys/write/element_properties.h"
#include "converters/ansys/write/model_to_stores.h"
#include "converters/section_comparison.h"
#include "database/results/text_groups.h"
#include "foundation/mathematics/space_vectors.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/sections/beam_sections.h"

namespace quandel {

namespace {

constexpr std::string_view step = "PCRSRC";

// --- cross sections -----------------------------------------------------------------------------

// Of a geometry number that has several records the first one counts, in the order of the calls.
template <class Section>
int readCrossSections(KnownSections& known) {
  return forEachRecord<Section>([&](const Section& section) {
    known.crossSections.try_emplace(section.number,
                                    KnownSections::CrossSection{.data = sectionDataOf(section)});
  });
}

int readBeamProperties(KnownSections& known) {
  return forEachRecord<GBEAMG>(
      [&](const GBEAMG& beam) { known.beamProperties.try_emplace(beam.number, beam); });
}

int readUnsymmetricSections(KnownSections& known) {
  return forEachRecord<GUSYI>([&](const GUSYI& section) {
    known.beamProperties.try_emplace(section.number, generalPropertiesOf(section));
  });
}

int readSections(KnownSections& known) {
  if (known.areRead) return 0;
  known.areRead = true;
  // The order decides between records of one geometry number, as the first one stays: GIORH goes
  // before GLSEC, and GBEAMG before GUSYI.
  constexpr std::pair<std::string_view, int (*)(KnownSections&)> groups[] = {
      {"GIORH", readCrossSections<GIORH>}, {"GLSEC", readCrossSections<GLSEC>},
      {"GCHAN", readCrossSections<GCHAN>}, {"GPIPE", readCrossSections<GPIPE>},
      {"GBOX", readCrossSections<GBOX>},   {"GBARM", readCrossSections<GBARM>},
      {"GBEAMG", readBeamProperties},      {"GUSYI", readUnsymmetricSections}};
  for (const auto& [datatype, read] : groups) {
    if (const int status = read(known); status != 0) {
      return reportFailedStep(step, "GREC73", datatype, status);
    }
  }
  // Has to come last: a geometry without a beam record of its own gets the properties of its cross
  // section. From here on every cross section has beam properties, without which PCRSRC would make
  // no set for it.
  for (const auto& [number, section] : known.crossSections) {
    known.beamProperties.try_emplace(number, GBEAMG{number, section.data.properties});
  }
  return 0;
}

// An I section needs flanges that are wider than its web.
void widenFlange(std::vector<float>& values, int geometry) {
  float &bottom = values[0], &top = values[1];
  const float web = values[5];
  // A web of 10 gives 0.01, and one of 0.01 gives 0.00001. A fixed limit of 0.01 would take a
  // flange of 0.015 for one as wide as that web.
  const float least = std::min(0.01F, 0.001F * web);  // the model may be in metres
  // The top flange is tried first, so when both are as wide as the web only the top one grows: 10
  // becomes 11.
  const bool isTop = std::abs(web - top) < least;
  if (!isTop && !(std::abs(web - bottom) < least)) return;
  (isTop ? top : bottom) *= 1.1F;
  say(asText,
      {"CROSS SECTION $$$$$$$$ HAS NO VALID CROSS SECTION.",
       isTop ? "WIDTH OF TOP FLANGE INCREASED WITH 10%."
             : "WIDTH OF BOTTOM FLANGE INCREASED WITH 10%."},
      geometry);
}

void makeReady(KnownSections::CrossSection& section, int geometry, const GBEAMG& beam) {
  // Many elements share a section. The flag keeps the messages and the change of its values to the
  // first of them.
  if (section.isReady) return;
  section.isReady = true;
  if (section.data.hasShearFactors) {
    say(asLost(1, asError), "Shear factors of section $$$$$$$$ are not converted.", geometry);
  }
  if (section.data.isMirrored) {
    say(asLost(1, asError), "Section $$$$$$$$ is mirrored, which its ANSYS section is not.",
        geometry);
  }
  const StoredName name = storedName("TDSECT", geometry);
  // A name that can't be had is no error; the section goes out without one.
  section.name = name.status == 0 ? name.text : "";
  // The properties of the beam record are held against those that follow from the shape, since a
  // section carries only its shape. Where the beam record was filled in from the shape they are
  // the same.
  if (tellOtherProperties(geometry, section.name, beam.properties, section.data.properties))
    noteNotConverted();
  if (section.data.code == sectionI) widenFlange(section.data.values, geometry);
}

// --- eccentricities -----------------------------------------------------------------------------

// Where the centroid lies, as ANSYS sees it: x runs from the beam's first node to its last one,
// wherever the beam itself is.
struct BeamEnds {
  std::vector<Vector3> offsets;  // from each node, along the beam's axes
  Vector3 y{};
  bool areKnown = true;  // false: a record is missing, which is told
};

int tellUnknown(int element, BeamEnds& ends) {
  // Answers 0, as a missing record doesn't stop the conversion: the caller sees areKnown and makes
  // the set without offsets.
  ends.areKnown = false;
  say(asLost(1, asError), "Eccentricities of element $$$$$$$$ are not converted.", element);
  return 0;
}

// Of the beam between two of the element's nodes, by their places from 0.
int readBeamEnds(const GELMNT1& element, const GELREF1& references, std::size_t first,
                 std::size_t last, RecordReader& reader, BeamEnds& ends) {
  std::vector<Vector3> places, eccentricities;
  for (std::size_t i = first; i <= last; ++i) {
    GCOORD node;
    int status = reader.fetch(node, {element.nodes[i]});
    // A negative status is a failure and ends the step; a record that is merely absent is told and
    // the beam goes on without its eccentricities.
    if (status < 0) return reportFailedStep(step, "GRES73", GCOORD::datatype, status);
    if (!isRecordThere(status)) return tellUnknown(element.number, ends);
    places.push_back({node.x, node.y, node.z});
    GECCEN eccentricity;
    // Number 0 means no eccentricity: nothing is fetched, and the record keeps its initial vector.
    // An entry is still added, so that offsets has one for each node.
    if (const int number = references.eccentricity.at(i); number != 0) {
      status = reader.fetch(eccentricity, {number});
      if (status < 0) return reportFailedStep(step, "GRES73", GECCEN::datatype, status);
      if (!isRecordThere(status)) return tellUnknown(element.number, ends);
    }
    eccentricities.push_back(eccentricity.vector);
  }
  GUNIVEC direction;
  const int axes = axesOf(references);
  const int status = axes == 0 ? 0 : reader.fetch(direction, {axes});
  if (status < 0) return reportFailedStep(step, "GRES73", GUNIVEC::datatype, status);

  // The axis runs straight from the first to the last node taken; a node between them adds its
  // eccentricity but doesn't bend it.
  Vector3 x = places.back() - places.front(), z{};
  VNORML(x, 3, x);
  VCROSS(direction.vector, x, ends.y);
  // A direction that is zero or along the beam gives no y axis, so the usual z axis of ANSYS takes
  // its place. The negation also catches a length that is not a number.
  if (!(length(ends.y) > 0)) VCROSS(usualBeamZ(x), x, ends.y);
  VNORML(ends.y, 3, ends.y);
  // The direction itself needn't be square to the beam: with x (1, 0, 0) and direction (1, 0, 1),
  // y is (0, 1, 0) and z becomes (0, 0, 1).
  VCROSS(x, ends.y, z);  // square to the beam, as the axes of ANSYS are
  for (const Vector3& offset : eccentricities) {
    ends.offsets.push_back({dot(x, offset), dot(ends.y, offset), dot(z, offset)});
  }
  return 0;
}

// --- sections -----------------------------------------------------------------------------------

// The offset that the whole section gets: that of the second node when the ends differ.
Vector3 sectionOffset(const BeamEnds& ends, int element) {
  const Vector3 &atFirst = ends.offsets.front(), &atLast = ends.offsets.back();
  Vector3 first{}, last{};
  VNORML(atFirst, 3, first);
  VNORML(atLast, 3, last);
  // Rounding can bring the product of two unit vectors just above 1, where acos gives no number;
  // hence the clamp. If only one end has an offset, the product is 0 and the angle 90 degrees, so
  // the ends count as different.
  const float angle = std::acos(std::clamp(dot(first, last), -1.0F, 1.0F)) * 180.0F / 3.1415927F;
  const float difference = std::abs(length(atFirst) - length(atLast));
  // Offsets that agree within 0.1 degrees and the tolerance in length are taken as one, and the
  // first is used.
  const Vector3& offset = ends.offsets[angle > 0.1F || difference > ANSCOM.tolerance ? 1 : 0];

  constexpr float rounding = 1.0e-4F;
  // What the section can't carry: the whole part along the beam, and across it the difference from
  // the chosen offset. With (0, 0, 5) and (0, 0, 8) the second is chosen and the first loses 3,
  // far above the limit of about 0.0008.
  const bool isLost = std::ranges::any_of(ends.offsets, [&](const Vector3& other) {
    const Vector3 lost = {other[0], other[1] - offset[1], other[2] - offset[2]};
    return length(lost) > ANSCOM.tolerance + rounding * std::max(length(other), length(offset));
  });
  if (isLost) {
    say(asLost(1, asError),
        {"Eccentricities of element $$$$$$$$ are not the same along its length",
         "or shorten it. Its section gets one offset across the beam."},
        element);
  }
  return offset;
}

// Numbers of more than 6 digits begin again at the largest one, as long as that is free.
int withinLimit(int number, int highestInUse) {
  constexpr int largest = 999999;
  // 1000000 becomes 999999 while the highest number in use is lower; once 999999 is in use,
  // 1000000 stays as it is.
  if (number <= largest || highestInUse >= largest) return number;
  say(asHarmless, {"Too large real constant id: $$$$$$$$!", "Reset to 999999"}, number);
  return largest;
}

int nextSection() {
  const int number = withinLimit(ANGXSC() + 1, RCHEAD.highestSection);
  // Registered at once, so that the next call counts on from this number.
  ANMXSC(number);
  return number;
}

int storeSection(KnownSections::CrossSection& section, const GELMNT1& element, int geometry,
                 const GBEAMG& beam, const BeamEnds* ends, int& place) {
  // Has to come before the copies below, since it sets the name and may widen a flange in the
  // values.
  makeReady(section, geometry, beam);
  RealConstantSet set;
  set.kind = element.type;
  set.code = section.data.code;
  set.name = section.name;
  set.values = section.data.values;
  if (ends != nullptr) {  // the node as the section's origin sees it
    // The centroid is known from the section's origin and from the node, so the difference leads
    // from the origin to the node: a centroid at z 45 that lies 5 above its node puts the node at
    // 40.
    const Vector3 node = ANCCRS(set.code, set.values) - sectionOffset(*ends, element.number);
    set.offsetText = "USER";
    set.offsets = {0, node[1], node[2]};
  }
  const int status = findOrStore(std::move(set), nextSection, place);
  return status == 0 ? 0 : reportErrorReturn(step, status);
}

// --- real constants -----------------------------------------------------------------------------

// The thickness that gives the section modulus its moment of inertia; 0 when that is not known.
float thickness(const GBEAMG& beam, SectionProperty inertia, SectionProperty modulus) {
  // I / W is the distance of the outer fibre from the axis, and twice that the depth: a rectangle
  // 10 wide and 20 deep has 6666.7 and 666.67, which gives 20.
  return quotient(2 * beam.properties[inertia], beam.properties[modulus]);
}

// ANSYS takes the polar moment of inertia where it finds no torsional constant.
float torsion(const GBEAMG& beam) {
  constexpr float nextToNothing = 1.0E-9F;
  const auto& p = beam.properties;
  // Only an exact 0 is replaced, by a value too small to matter but not 0: moments of 4.0e6 and
  // 2.0e6 give 0.006.
  return p[torsionalConstant] != 0 ? p[torsionalConstant]
                                   : nextToNothing * (p[inertiaY] + p[inertiaZ]);
}

std::vector<float> beam4Values(const GBEAMG& beam, bool isTruss) {
  const auto& p = beam.properties;
  // The place of each value is its meaning, so the zeros in the middle must stay. Thicknesses and
  // shear factors whose divisor is next to nothing become 0 through quotient.
  return {p[sectionArea],
          isTruss ? 0.0F : p[inertiaZ],  // LINK8 has its initial strain there
          p[inertiaY],
          thickness(beam, inertiaY, sectionModulusY),
          thickness(beam, inertiaZ, sectionModulusZ),
          0,
          0,
          isTruss ? 0.0F : torsion(beam),
          quotient(p[sectionArea], p[shearAreaY]),  // SHEARZ belongs to IZZ
          quotient(p[sectionArea], p[shearAreaZ])};
}

// How far the beam's y axis is turned out of the horizontal plane, in degrees.
float orientationAngle(const Vector3& y) {
  Vector3 horizontal = {y[0], y[1], 0};
  VNORML(horizontal, 3, horizontal);
  // Between y and its own shadow on the horizontal plane: (0, 0.8, 0.6) gives acos(0.8), about
  // 36.9 degrees. A vertical y has no shadow, which makes the product 0 and the angle 90.
  return std::acos(std::clamp(dot(y, horizontal), -1.0F, 1.0F)) * 180.0F / 3.1415927F;
}

std::vector<float> beam44Values(const GBEAMG& beam, const BeamEnds& ends, bool isEccentric) {
  const auto& p = beam.properties;
  std::vector<float> values = {p[sectionArea],
                               p[inertiaZ],
                               p[inertiaY],
                               thickness(beam, inertiaY, sectionModulusY) / 2,
                               thickness(beam, inertiaZ, sectionModulusZ) / 2,
                               torsion(beam)};
  const auto set = [&](std::size_t place, float value) {  // places from 1, in ascending order
    // Fills the gap up to the place with zeros. For a place before the end it would cut off what
    // is stored behind it, so the calls below have to keep their ascending order.
    values.resize(place, 0.0F);
    values[place - 1] = value;
  };
  const auto setIfThere = [&](std::size_t place, float divisor, float value) {
    // A value that is not there doesn't lengthen the list: a beam without any stays at six values,
    // while one with only place 20 gets zeros at 7 to 19.
    if (std::abs(divisor) > ANSCOM.smallValue) set(place, value);
  };
  if (isEccentric) {
    // Places 13 to 15 take the offset of the first node, 16 to 18 that of the last, each along x,
    // y and z of the beam.
    std::size_t place = 13;
    for (const Vector3& offset : {ends.offsets.front(), ends.offsets.back()}) {
      for (const float value : offset) set(place++, value);
    }
  }
  setIfThere(19, p[shearAreaY], quotient(p[sectionArea], p[shearAreaY]));
  setIfThere(20, p[shearAreaZ], quotient(p[sectionArea], p[shearAreaZ]));
  setIfThere(31, p[shearCentreZ], p[shearCentreZ]);
  setIfThere(32, p[shearCentreY], p[shearCentreY]);
  const float angle = orientationAngle(ends.y);
  setIfThere(53, angle, angle);
  return values;
}

int nextBeamNumber(bool isEccentric) {
  const AnsysWriteOptions& options = ANSCOM.options;
  // With grouped naming the search starts at the user's own number each time, one for eccentric
  // beams and one for others; otherwise it goes on above the highest number so far.
  const int number = !options.groupedNaming ? ANGXRC() + 1
                     : isEccentric          ? options.eccentricBeamStart
                                            : options.beamStart;
  const int free = freeRealConstant(number);
  const int kept = withinLimit(free, RCHEAD.highestNumber);
  // The number was changed after the search, so the one really used is passed on as well. Only the
  // effect of the call counts here, not its answer.
  if (kept != free) (void)freeRealConstant(kept);
  // Grouped numbers don't come from this register and so don't raise it.
  if (!options.groupedNaming) ANMXRC(kept);
  return kept;
}

// The set of a beam between two of the element's nodes. `ends`: when it is eccentric, or its shear
// centre is beside its centroid.
int storeConstants(const GBEAMG& beam, const GELMNT1& element, const BeamEnds* ends,
                   bool isEccentric, int& place) {
  RealConstantSet set;
  set.kind = element.type;
  // This code keeps the set out of the beam sections: isSection is false for it, and its number
  // counts among the real constants.
  set.code = beamProperties;
  set.values = ends != nullptr ? beam44Values(beam, *ends, isEccentric)
                               : beam4Values(beam, element.type == kavelTruss);
  const int status = findOrStore(
      std::move(set), [&] { return nextBeamNumber(isEccentric); }, place);
  return status == 0 ? 0 : reportErrorReturn(step, status);
}

}  // namespace

int PCRSRC(const GELMNT1& ELEMENT, const GELREF1& REFERENCES, KnownSections& KNOWN,
           AnsysElementSet& SET) {
  // Emptied first, because the early returns below answer 0 without setting a place.
  SET = {};
  if (const int status = readSections(KNOWN); status != 0) return status;
  const int geometry = REFERENCES.section.common;
  const bool isTruss = ELEMENT.type == kavelTruss;
  const std::int64_t key = pairKey(geometry, ELEMENT.type);
  const bool refersToEccentricity = !isTruss && REFERENCES.eccentricity.common != 0;
  // An eccentricity belongs to the element, so a set kept for its geometry can't serve it. Trusses
  // ignore eccentricities and can always use a kept one.
  if (const auto known = KNOWN.sets.find(key); !refersToEccentricity && known != KNOWN.sets.end()) {
    SET = known->second;
    return 0;
  }
  const auto section = KNOWN.crossSections.find(geometry);
  const auto beam = KNOWN.beamProperties.find(geometry);
  // A geometry without properties makes no set and is no error here.
  if (beam == KNOWN.beamProperties.end()) return 0;
  const bool isSection =
      !isTruss && !ANSCOM.options.olderRelease && section != KNOWN.crossSections.end();
  const auto& p = beam->second.properties;
  const bool hasShearCentre =
      !isTruss && !isSection && (p[shearCentreY] != 0 || p[shearCentreZ] != 0);
  const bool needsEnds = refersToEccentricity || hasShearCentre;
  if (!isTruss && !isSection && p[productOfInertia] != 0 &&
      KNOWN.toldProduct.insert(geometry).second) {
    say(asLost(1, asError), "Product of inertia of section $$$$$$$$ is not converted.", geometry);
  }

  // A beam with three nodes that gets no section goes out in two halves.
  const bool isSplit = ELEMENT.type == kavelCurvedBeam && !isSection;
  const std::size_t pieces = isSplit ? 2 : 1;
  const std::size_t nodes = ELBANS(ELEMENT.type)->nodesTaken;
  if (ELEMENT.nodes.size() < nodes) return 0;
  for (std::size_t piece = 0; piece < pieces; ++piece) {
    BeamEnds ends;
    // A split beam with nodes 0, 1, 2 is read as 0 to 1 and then 1 to 2; any other in one go from
    // its first to its last node.
    int status = needsEnds ? readBeamEnds(ELEMENT, REFERENCES, piece,
                                          isSplit ? piece + 1 : nodes - 1, KNOWN.reader, ends)
                           : 0;
    if (status != 0) return status;
    // Ends that could not be read count as none: the set is then made as for a beam without
    // eccentricity, after the loss was told.
    const BeamEnds* const known = needsEnds && ends.areKnown ? &ends : nullptr;
    // Both pieces go through the same code; only a split beam reaches secondHalf.
    int& place = piece == 0 ? SET.place : SET.secondHalf;
    status = isSection
                 ? storeSection(section->second, ELEMENT, geometry, beam->second, known, place)
                 : storeConstants(beam->second, ELEMENT, known,
                                  refersToEccentricity && known != nullptr, place);
    if (status != 0) return status;
  }
  // The angle of a beam with an offset shear centre is its own.
  if (!needsEnds) KNOWN.sets[key] = SET;
  return 0;
}

}  // namespace quandel
