/*
 * Turns real constants and sections into the records of the suite: thicknesses, beam properties
 * with their cross sections, and masses, which become materials. ANPROP finds the set of an
 * element, lets one of the store functions make the record, and keeps the resulting number in the
 * set, so that later elements of the same kind share it. The store functions number their records
 * from the common counter ANSREAD.properties, which moves on only when a record is really made.
 * Whatever the suite has no place for is told along the way.
 */
#include "converters/ansys/read/property_records.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "converters/ansys/material_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/read/beam_orientation.h"
#include "converters/ansys/read/material_records.h"
#include "converters/ansys/read/reading_state.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_writer.h"

namespace quandel {

namespace {

// Shell types that can have sections use one only if the section exists and is a shell's;
// otherwise the element falls back on its real constants. For the other types the declared kind of
// properties decides.
bool hasSection(const AnsysElement& element) {
  const AnsysElementType& type = declaredType(element.type);
  if (!type.hasShellSections) return type.properties == asSection;
  const RealConstantSet* const section = RCDATA.find(pairKey(element.section, readSection));
  return section != nullptr && section->code == sectionOfShell;
}

// A section and a real-constant set may have the same number, so the key holds the kind as well.
std::int64_t keyOfSet(const AnsysElement& element) {
  return hasSection(element) ? pairKey(element.section, readSection)
                             : pairKey(element.real, readRealConstants);
}

// Values that the suite has no place for, told once a set. `isKept`: by place, from 1.
template <class IsKept>
void tellOtherValues(const RealConstantSet& set, IsKept isKept) {
  int others = 0;
  for (int place = 1; place <= static_cast<int>(set.values.size()); ++place) {
    // Zeros are passed over because a place that was never filled reads as 0. For values 5, 0, 3
    // with only place 1 kept, one value is told.
    if (set.value(place) != 0 && !isKept(place)) ++others;
  }
  if (others == 0) return;
  say(asLost(1, asError), "Real constant set $$$$$$: $$$ of its values are not converted.",
      set.number, others);
}

bool isOneOf(int place, std::initializer_list<int> places) {
  return std::ranges::find(places, place) != places.end();
}

// --- sections -----------------------------------------------------------------------------------

// Walls or flanges that ANSYS has apart and the suite has not.
void tellUnequalParts(const RealConstantSet& set) {
  const auto differ = [&](int place, int other) { return set.value(place) != set.value(other); };
  // Places 1 and 2 of a channel are its flange widths, 4 and 5 their thicknesses. Widths of 100
  // and 80 are enough for the message.
  const bool isChannel = set.code == sectionChannel && (differ(1, 2) || differ(4, 5));
  const bool isBox = set.code == sectionBox && differ(3, 4);
  if (!isChannel && !isBox) return;
  say(asLost(1, asError),
      isChannel ? "Section $$$$$$: both flanges get the dimensions of one."
                : "Section $$$$$$: both side walls get the thickness of one.",
      set.number);
}

}  // namespace

// The pointer is not const because ANPROP writes the numbers of finished records into the set.
RealConstantSet* setOf(const AnsysElement& element) { return RCDATA.find(keyOfSet(element)); }

int materialOfLayers(const AnsysElement& element) {
  const RealConstantSet* const set = setOf(element);
  // Place 2 is the material of the first layer, held as a float like all values, hence the
  // rounding. Layers of other materials are told in tellLayers.
  return set == nullptr || set->code != sectionOfShell ? 0 : nearestInteger(set->value(2));
}

namespace {

// --- beams --------------------------------------------------------------------------------------

bool isKeptOfBeam44(const RealConstantSet& set, int place) {
  constexpr int perEnd = 6;
  // Places 7 to 12 repeat places 1 to 6 for the second end. The suite's beam is the same at both
  // ends, so they are kept only if equal: place 9 is compared with place 3.
  if (place > perEnd && place <= 2 * perEnd) return set.value(place) == set.value(place - perEnd);
  if (place == 33 || place == 34) return set.value(place) == set.value(place - 2);
  // Eccentricities have their own message. The thicknesses to the top are those to the bottom.
  if (place >= 21 && place <= 24) return set.value(place) == set.value(place % 2 == 1 ? 4 : 5);
  // Left over and told if not 0 are places 25 to 30, 35 to 52 and from 54 on.
  return place <= 20 || isOneOf(place, {31, 32, 53});
}

// False: it lacks values, which is told.
bool beamProperties(const RealConstantSet& set, const AnsysElement& element, GBEAMG& beam) {
  const AnsysElementType& type = declaredType(element.type);
  const bool isTruss = type.properties == asTruss;
  const BeamConstants& places = type.constants;
  // This counts the values given, not those other than 0. A truss is exempt, as its area is
  // enough.
  if (!isTruss && static_cast<int>(set.values.size()) < places.least) {
    say(asLost(1, asError),
        {"Real constant number $$$$$$ was not properly defined", "was not properly defined."},
        set.number);
    return false;
  }
  // A truss has its initial strain where beams have a moment of inertia.
  const float area = set.value(1), Iz = isTruss ? 0 : set.value(2), Iy = set.value(3);
  float torsion = set.value(places.torsion);
  if (torsion == 0) {  // as ANSYS takes it
    // With Iy 2 and Iz 8 the torsional constant becomes 10. For a truss Iz was set to 0 above, and
    // nothing is told.
    torsion = Iy + Iz;
    if (!isTruss) {
      say(asHarmless,
          {"Torsional moment of inertia about shear center of element $$$$$$$$ has no value.",
           "It is given value $$$$$$$$$$.$$$$$$  - the sum of y and z axis moment of inertia."},
          element.number, torsion);
    }
  }
  auto& p = beam.properties;
  p[sectionArea] = area;
  p[torsionalConstant] = torsion;
  p[inertiaY] = Iy;
  p[inertiaZ] = Iz;
  // A section modulus is the moment of inertia over the distance to the outer fibre. With a factor
  // of 2, an Iy of 8 and a thickness of 4 give 2 * 8 / 4 = 4.
  p[sectionModulusY] = places.thicknessFactor * quotient(Iy, set.value(4));
  p[sectionModulusZ] = places.thicknessFactor * quotient(Iz, set.value(5));
  // ANSYS gives shear factors, the suite wants areas: an area of 6 with a factor of 1.2 gives 5.
  // The axes cross over here.
  p[shearAreaY] = quotient(area, set.value(places.shearZ));  // SHEARZ belongs to IZZ
  p[shearAreaZ] = quotient(area, set.value(places.shearY));
  p[shearCentreY] = set.value(places.shearCentreY);
  p[shearCentreZ] = set.value(places.shearCentreZ);
  tellOtherValues(set, [&](int place) {
    if (type.properties == asBeam44) return isKeptOfBeam44(set, place);
    // For a truss only the initial strain at place 2 is lost.
    return isTruss ? place != 2 : place <= 10 && place != 7;
  });
  return true;
}

// Relies on both arrays having the same order from the start, and on the section having at least
// as many properties as the beam.
void take(const CrossSection& section, GBEAMG& beam) {
  std::copy_n(section.properties.begin(), beam.properties.size(), beam.properties.begin());
}

// False: there is no such section in the suite, which is told.
bool storeSection(const RealConstantSet& set, GBEAMG& beam, RecordWriter& records) {
  // An empty datatype means that there is no such shape. Leaving here, before anything is stored,
  // lets the caller use the number again.
  const CrossSection section = crossSectionOf(set.code, set.values);
  if (section.datatype.empty()) {
    say(asLost(1, asError), "Not able to compute derived properties for $$$$$$$$ section.",
        set.number);
    return false;
  }
  tellUnequalParts(set);
  if (section.isOtherShape) {
    say(asLost(1, asError),
        {"Section $$$$$$: its corners are not those of an upright symmetric trapezoid.",
         "It gets a rectangle of the same area."},
        set.number);
  }
  constexpr int contents = 6, insulation = 7;  // materials
  if (set.code == sectionOfPipe && (set.value(contents) != 0 || set.value(insulation) != 0)) {
    say(asLost(1, asError),
        "Section $$$$$$: contents and insulation of the pipe are not converted.", set.number);
  }
  take(section, beam);
  // Written as a negation so that an area that is not a number is told, too. The section is stored
  // all the same.
  if (!(beam.properties[sectionArea] > 0)) {
    say(asLost(1, asError), "Section $$$$$$: its dimensions are missing or give it no area.",
        set.number);
  }
  // A shear centre at the centroid makes SHRC no offset at all, so only a real distance is told.
  // The limit grows with the root of the area, a length, and so does not depend on the units: an
  // area of 400 gives 20 * 1.0E-5 = 0.0002.
  const float toShearCentre =
      std::hypot(beam.properties[shearCentreY], beam.properties[shearCentreZ]);
  constexpr float rounding = 1.0E-5F;
  if (set.offsetText == "SHRC" &&
      toShearCentre > rounding * std::sqrt(beam.properties[sectionArea])) {
    say(asLost(1, asError),
        "Section $$$$$$: its nodes are at the shear centre, which is not converted.", set.number);
  }
  // The section record carries the number of the beam's property record, which ties the two
  // together.
  std::vector<float> numbers{0, static_cast<float>(beam.number)};
  numbers.insert(numbers.end(), section.fields.begin(), section.fields.end());
  (void)records.store(section.datatype, std::move(numbers));
  return true;
}

int storeBeam(const RealConstantSet& set, const AnsysElement& element, RecordWriter& records) {
  GBEAMG beam;
  // The number is needed before it is certain, as storeSection writes it into its record. The
  // counter follows only after success, so a failed set leaves no gap.
  beam.number = ANSREAD.properties + 1;
  const bool isMade =
      hasSection(element) ? storeSection(set, beam, records) : beamProperties(set, element, beam);
  if (!isMade) return RealConstantSet::impossible;
  ++ANSREAD.properties;
  if (!set.name.empty()) (void)records.storeName("TDSECT", beam.number, set.name);
  if (records.store(beam)) ++ANSCOM.counts.GBEAMG;
  return beam.number;
}

// --- shells and masses --------------------------------------------------------------------------

// What a shell of the suite, which is the same all through and around its nodes, can't have.
void tellLayers(const RealConstantSet& set) {
  // Steps through the values a layer at a time. Their count must be a multiple of valuesOfLayer,
  // or the last span would reach past the end.
  const auto isAny = [&](auto isWanted) {
    for (std::size_t layer = 0; layer < set.values.size(); layer += valuesOfLayer) {
      if (isWanted(std::span(set.values).subspan(layer, valuesOfLayer))) return true;
    }
    return false;
  };
  // Index 1 in a layer counts from 0, place 2 in the set from 1: both mean the material, so the
  // first layer is compared with itself.
  if (isAny([&](auto layer) { return layer[1] != set.value(2); })) {
    say(asLost(1, asError),
        {"Shell section $$$$$$ has layers of several materials:", "it gets that of the first."},
        set.number);
  }
  if (isAny([](auto layer) { return layer[2] != 0; })) {
    say(asLost(1, asError), "Shell section $$$$$$: the angles of its layers are not converted.",
        set.number);
  }
  // No offset and MID both put the nodes in the middle of the shell, as the suite has them.
  if (!set.offsetText.empty() && set.offsetText != "MID") {
    say(asLost(1, asError), "Shell section $$$$$$: its offset ({}) is not converted.", set.number,
        set.offsetText);
  }
}

int storeLayers(const RealConstantSet& set, RecordWriter& records) {
  GELTH sum{.number = ANSREAD.properties + 1};
  for (std::size_t layer = 0; layer < set.values.size(); layer += valuesOfLayer) {
    // The first value of each layer is its thickness: layers of 0.01 and 0.02 make a shell of
    // 0.03.
    sum.thickness += set.values[layer];
  }
  // Also catches a section without layers, whose sum is 0. No number is used up then.
  if (!(sum.thickness > 0)) {
    say(asLost(1, asError), "Shell section $$$$$$ has no thickness.", set.number);
    return RealConstantSet::impossible;
  }
  tellLayers(set);
  ++ANSREAD.properties;
  if (!set.name.empty()) (void)records.storeName("TDSECT", sum.number, set.name);
  if (records.store(sum)) ++ANSCOM.counts.GELTH;
  return sum.number;
}

// Unlike storeLayers this always makes a record, even with thickness 0, so the elements keep a
// property.
int storeThickness(const RealConstantSet& set, RecordWriter& records) {
  if (set.values.empty()) {
    say(asLost(1), {"Thickness value of real constant $$$$$$ not defined", "Zero thickness used"},
        set.number);
  } else if (set.value(1) == 0) {
    say(asNews, "Shells with real constant $$$$$$ have thickness 0.", set.number);
  }
  constexpr int corners = 4;
  // The corner thicknesses must equal the first. Values 2, 2, 2, 3 have one told, while 2 alone
  // has none, since ANSYS takes the first for corners left at 0.
  tellOtherValues(set,
                  [&](int place) { return place <= corners && set.value(place) == set.value(1); });
  const GELTH thickness{.number = ++ANSREAD.properties, .thickness = set.value(1)};
  if (records.store(thickness)) ++ANSCOM.counts.GELTH;
  return thickness.number;
}

// The places of the masses along and about x, y, z among the real constants, by the third key
// option of MASS21; 0: there is none.
using MassPlaces = std::array<int, 6>;
const MassPlaces& massPlaces(const AnsysElement& element) {
  // Static, because the function returns references to them.
  static constexpr MassPlaces all{1, 2, 3, 4, 5, 6}, oneMass{1, 1, 1, 0, 0, 0},
      inPlaneTurning{1, 1, 0, 0, 0, 2}, inPlane{1, 1, 0, 0, 0, 0};
  switch (ANSYSTYPES.keyOption3[element.type]) {
    case 2:
      return oneMass;
    case 3:
      return inPlaneTurning;
    case 4:
      return inPlane;
    default:
      return all;
  }
}

int storeMass(const RealConstantSet& set, const AnsysElement& element, RecordWriter& records) {
  if (set.values.empty()) {
    say(asNews, {"Mass value of real constant $$$$$$ not defined", "Zero mass used"}, set.number);
  }
  const MassPlaces& places = massPlaces(element);
  tellOtherValues(set, [&](int place) { return std::ranges::find(places, place) != places.end(); });
  ++ANSREAD.properties;
  MGMASS mass;
  // A mass is stored as a material, so its number must be free among those. The search starts
  // above the highest one: with GMXMAT() 10 and a counter now at 4 it starts at 14.
  mass.number = freeMaterial(GMXMAT() + ANSREAD.properties);
  ANSREAD.massMaterials.insert(mass.number);
  // Packs the triangle of a symmetric 6 by 6 matrix column by column, each from its diagonal down.
  // That makes 6 + 5 + 4 + 3 + 2 + 1 = 21 numbers, with the masses at indices 0, 6, 11, 15, 18 and
  // 20.
  for (std::size_t column = 0; column < places.size(); ++column) {
    mass.matrix.push_back(set.value(places[column]));
    mass.matrix.insert(mass.matrix.end(), places.size() - 1 - column, 0.0F);
  }
  (void)records.store(mass);
  return mass.number;
}

// Masses that differ along the axes of their node, which the model does not get.
void tellMassAxes(const RealConstantSet& set, const AnsysElement& element) {
  const AnsysNode* const node = GNBREC(element.nodes[0]);
  // Key option 2 of MASS21 set to 1 ties the masses to the axes of the node. If that node is not
  // turned, these are the global axes and nothing is lost.
  if (ANSYSTYPES.keyOption2[element.type] != 1 || node == nullptr || node->angles == Vector3{})
    return;
  const NodeAxes axes = axesAt(node->angles);
  const MassPlaces& p = massPlaces(element);
  // Masses along the axes and inertias about them are checked apart; three equal values are the
  // same in any axes.
  if (isSameInGlobalAxes(axes, {set.value(p[0]), set.value(p[1]), set.value(p[2])}) &&
      isSameInGlobalAxes(axes, {set.value(p[3]), set.value(p[4]), set.value(p[5])}))
    return;
  say(asLost(1, asError),
      {"Masses of element $$$$$$$$ differ along the axes of its node.",
       "They get the global ones."},
      element.number);
}

}  // namespace

int ANPROP(std::string_view DATATYPE, const AnsysElement& ELEMENT, int& PROPERTY) {
  PROPERTY = 0;
  const bool isThickness = DATATYPE == GELTH::datatype, isMass = DATATYPE == MGMASS::datatype;
  RealConstantSet* const set = setOf(ELEMENT);
  if (set == nullptr) {
    // insert gives true only for a key that is new, so a missing set is told once, however many
    // elements use it.
    if (!ANSCOM.isMeshAlone && ANSREAD.missingSets.insert(keyOfSet(ELEMENT)).second) {
      say(asLost(1, asError), "Real constant record $$$$$$ was not found",
          hasSection(ELEMENT) ? ELEMENT.section : ELEMENT.real);
    }
    return 0;
  }
  // Done before the stored record is looked up, because it depends on the node of each element and
  // not on the set alone.
  if (isMass) tellMassAxes(*set, ELEMENT);
  // One set can serve several kinds of element, so it keeps a number for each: masses by key
  // option 3, which decides their places, the others by the kind of properties. The reference lets
  // the assignment below fill that entry.
  int& record = isMass ? set->masses[ANSYSTYPES.keyOption3[ELEMENT.type]]
                       : set->records[declaredType(ELEMENT.type).properties];
  RecordWriter records(ANEMSG);
  // 0 means not yet tried. A failure is kept as impossible, so it is neither tried nor told again
  // for the next element.
  if (record == 0) {
    record = isThickness && set->code == sectionOfShell ? storeLayers(*set, records)
             : isThickness                              ? storeThickness(*set, records)
             : isMass                                   ? storeMass(*set, ELEMENT, records)
                                                        : storeBeam(*set, ELEMENT, records);
  }
  if (record != RealConstantSet::impossible) PROPERTY = record;
  return records.status();
}

}  // namespace quandel
