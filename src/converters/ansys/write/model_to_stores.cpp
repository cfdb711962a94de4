/*
 * Reads the records of one superelement into the stores that an ANSYS model is written from, and
 * answers lookups in what was stored. The steps share ANSCOM and NODDAT, so their order matters.
 * ANPINI comes first, as it reads the parts and counts that the others go by. ANPP01 must run
 * before ANUPID, because mass properties need the freedom directions it leaves behind. ANUPID
 * notes the highest element number, on which secondHalfOf relies. A status other than 0 ends a
 * step at once, while most losses are told and the step goes on.
 */
#include "converters/ansys/write/model_to_stores.h"

#include <algorithm>
#include <string_view>
#include <utility>
#include <vector>

#include "converters/ansys/element_store.h"
#include "converters/ansys/material_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/write/beam_properties.h"
#include "converters/ansys/write/element_properties.h"
#include "converters/boundary_codes.h"
#include "converters/freedom_directions.h"
#include "converters/model_losses.h"
#include "converters/translator_report.h"
#include "database/results/fetch_record.h"
#include "database/results/result_status.h"

namespace quandel {

// --- start --------------------------------------------------------------------------------------

int ANPINI() {
  // Single fields are reset rather than the whole of ANSCOM, because the options were set before
  // the run and are read from it below.
  const AnsysState fresh;
  ANSCOM.tolerance = fresh.tolerance;
  ANSCOM.smallValue = fresh.smallValue;
  ANSCOM.materials.clear();
  ANSCOM.freedomDirections.clear();
  ANSCOM.realConstantsTaken.clear();
  ANSCOM.notConverted = {};
  ANSCOM.largeElements.clear();
  ANSCOM.parts.read();
  ANMXSC(ANSCOM.options.sectionStart - 1);
  declareWrittenTypes();

  RecordReader reader;
  IDENT identification;
  // The level is looked at only once the record is known to be there. A model without that record
  // is still refused if it has GELMNT2 records.
  if ((isRecordThere(reader.fetch(identification, {1})) && identification.level > 1) ||
      groupSize("GELMNT2").records > 0) {
    say(asError, "Cannot translate higher level superelements");
    return translationAbandoned;
  }
  const GroupSize nodes = groupSize(GNODE::datatype);
  // A missing pointer table gets a message of its own. Leaving the step is up to the next check,
  // which takes every status but 0.
  if (nodes.status == noPointerTable) say(asError, "The superelement has no nodes.");
  if (nodes.status != 0) return reportErrorReturn("GNRC73", nodes.status);
  AnsysRecordCounts& counts = ANSCOM.counts;
  counts.GNODE = nodes.records;
  const std::pair<std::string_view, int*> others[] = {{"GELMNT1", &counts.GELMNT1},
                                                      {"GBEAMG", &counts.GBEAMG},
                                                      {"GELTH", &counts.GELTH},
                                                      {"BNMASS", &counts.BNMASS},
                                                      {"MISOSEL", &counts.MISOSEL}};
  // The status is not looked at here, unlike that of the nodes: a model without beams or masses
  // goes on with the count it is given.
  for (const auto& [datatype, count] : others) *count = groupSize(datatype).records;
  return 0;
}

// --- properties ---------------------------------------------------------------------------------

namespace {

// Unknown and None differ in what follows: an unknown type is told as an error and gets no set,
// while None quietly takes the place that PDUMRC answers.
enum class PropertyKind { Unknown, Thickness, Beam, Mass, None };

PropertyKind propertyKind(int elementType) {
  switch (elementType) {
    case kavelMembrane:
    case kavelMembrane8:
    case kavelMembraneTriangle:
    case kavelMembraneTriangle6:
    case kavelQuadrilateral:
    case kavelTriangle:
    case kavelTriangle6:
    case kavelQuadrilateral8:
      return PropertyKind::Thickness;
    case kavelTruss:
    case kavelBeam:
    case kavelCurvedBeam:
      return PropertyKind::Beam;
    case kavelPointMass:
      return PropertyKind::Mass;
    case kavelGroundSpring:
    case kavelGroundDamper:
    case kavelTwoNodeMass:
    case kavelTwoNodeDamper:
    case kavelTwoNodeSpring:
    case kavelAxialSpring:
    case kavelAxialDamper:
    case kavelHexahedron:
    case kavelHexahedron20:
    case kavelPrism:
    case kavelPrism15:
    case kavelTetrahedron:
    case kavelTetrahedron10:
      return PropertyKind::None;
    default:
      return PropertyKind::Unknown;
  }
}

// Lives as long as one run of ANUPID and is handed on from element to element, so that what one
// element added is there for the next.
struct KnownSets {
  KnownProperties properties;
  KnownSections sections;
};

constexpr std::string_view missingProperty =
    "Missing geometric property for element no. : $$$$$$$$ ";

// Answers a status of 0 even when the element gets no thickness. The loss is told, place stays 0,
// and the run goes on with the next element.
int thicknessSet(const GELMNT1& element, const GELREF1& references, KnownSets& known, int& place) {
  const int geometry = references.section.common;
  if (references.section.isPerNode()) {
    say(asLost(1, asError), "Varying thickness not implemented. Element no. : $$$$$$$$ ",
        element.number);
    return 0;
  }
  // Without a geometry number PTHIRC is not called, and place keeps the 0 that ANUPID gave it. The
  // next line then reports the element, so place must be 0 on entry.
  const int status = geometry < 1 ? 0 : PTHIRC(geometry, known.properties, place);
  if (status == 0 && place == 0) say(asLost(1), missingProperty, element.number);
  return status;
}

// Takes the whole set and not just its place, since a beam may end with a section instead of real
// constants.
int beamSet(const GELMNT1& element, const GELREF1& references, KnownSets& known,
            AnsysElementSet& set) {
  if (references.section.common < 1) {
    say(asLost(1, asError), "Missing geometry reference for element number : $$$$$$$$ ",
        element.number);
    return 0;
  }
  const int status = PCRSRC(element, references, known.sections, set);
  if (status == 0 && set.place == 0) say(asLost(1), missingProperty, element.number);
  return status;
}

int massSet(const GELMNT1& element, const GELREF1& references, KnownSets& known, int& place) {
  // An element without nodes goes on with node 0. Internal numbers start at 1, so directionsOf
  // finds nothing for it and answers an empty list.
  const int node = element.nodes.empty() ? 0 : element.nodes.front();
  const int status =
      PMASRC(references.material, element.type, directionsOf(node), known.properties, place);
  if (status == 0 && place == 0) say(asLost(1), missingProperty, element.number);
  return status;
}

// The type is checked before the material, so an element with both faults is told once, for its
// type. The material is asked of springs and solids too, although their kind needs no property.
// Both cases answer 0 and leave the set as it was.
int findSet(const GELMNT1& element, const GELREF1& references, KnownSets& known,
            AnsysElementSet& set) {
  const PropertyKind kind = propertyKind(element.type);
  if (kind == PropertyKind::Unknown) {
    say(asError,
        {"Unknown element type detected : $$$$$$$$ ", "           for element number : $$$$$$$$ "},
        element.type, element.number);
    return 0;
  }
  if (references.material < 1) {
    say(asLost(1, asError), "Missing material reference for element : $$$$$$$$ ", element.number);
    return 0;
  }
  switch (kind) {
    case PropertyKind::Thickness:
      return thicknessSet(element, references, known, set.place);
    case PropertyKind::Beam:
      return beamSet(element, references, known, set);
    case PropertyKind::Mass:
      return massSet(element, references, known, set.place);
    default:
      set.place = PDUMRC();
      return 0;
  }
}

}  // namespace

// Fills SETS by internal number, with entry 0 unused, and builds the property sets as the elements
// ask for them. Numbers without an element keep an empty set.
int ANUPID(AnsysElementSets& SETS) {
  constexpr std::string_view step = "ANUPID";
  const int elements = ANSCOM.parts.highestElement();
  ANSCOM.highestElement = 0;
  SETS.assign(elements + 1, {});
  if (const int status = ALRCBD(0); status != 0) {
    return reportFailedStep(step, "ALRCBD", "", status);
  }
  KnownSets known;
  // With a mesh alone no properties are looked up, but the loop still runs, since it also checks
  // the nodes' places and finds the highest element number.
  ANSCOM.isMeshAlone = elements > 0 && tellMeshAlone();
  RecordReader reader;
  GELMNT1 element;
  GELREF1 references;
  for (int i = 1; i <= elements; ++i) {
    if (!ANSCOM.parts.hasElement(i)) continue;
    int status = fetchElement(step, i, reader, element, references);
    if (status != 0) return status;
    if (ANSCOM.parts.lacksPlaces(element)) return translationAbandoned;
    // Must stay ahead of the jump for a mesh alone. The highest number is the distance between the
    // two halves of a split beam, so it has to cover every element of the model.
    ANSCOM.highestElement = std::max(ANSCOM.highestElement, element.number);
    if (ANSCOM.isMeshAlone) continue;
    status = findSet(element, references, known, SETS[i]);
    if (status != 0) return reportErrorReturn(step, status);
  }
  // Sections with thickness 0 are gathered during the loop and told in one message, not once per
  // element.
  if (const std::vector<int>& without = known.properties.withoutThickness; !without.empty()) {
    say(asNews, "Shells have thickness 0: {} section(s). The first one is {}.", without.size(),
        without.front());
  }
  noteNotConverted(ANSCOM.parts.tellNodesWithoutPlace());
  return 0;
}

// --- materials ----------------------------------------------------------------------------------

int ANPP03() {
  constexpr std::string_view step = "ANPP03";
  if (const int status = ALMATD(ANSCOM.counts.MISOSEL); status != 0) {
    return reportFailedStep(step, "ALMATD", MISOSEL::datatype, status);
  }
  // Keeps the status of PMATRC apart from that of reading. The lambda can only answer whether to
  // go on, so a failed store stops the loop and is reported under its own name afterwards.
  int stored = 0;
  bool hasYieldStress = false;
  const int status = forEachRecord<MISOSEL>([&](const MISOSEL& record) {
    hasYieldStress = hasYieldStress || record.further.size() > 1;
    AnsysMaterial material;
    material.number = ANAMAT(record.number);
    // A number that is already stored is passed over, so the first record wins. Answering true
    // goes on with the next record.
    if (FMATRC(material.number) != nullptr) return true;
    const auto add = [&](std::string_view name, float value) {
      // slotCount is both the next free index and the count, so a property that is left out makes
      // no gap.
      material.slots[material.slotCount++] = {std::string(name), {value}};
    };
    add("ex", record.youngsModulus);
    add("nuxy", record.poissonsRatio);
    add("dens", record.density);
    add("damp", record.damping);
    add("alpx", record.thermalExpansion);
    // The shear modulus is E / (2 * (1 + nu)). With 210000 and 0.3 that is 210000 / 2.6 =
    // 80769.23. A Poisson's ratio of -1 makes the divisor 0, and the material then goes without
    // gxy.
    const float divisor = (record.poissonsRatio + 1) * 2;
    if (divisor != 0) add("gxy", record.youngsModulus / divisor);
    stored = PMATRC(std::move(material));
    return stored == 0;
  });
  if (hasYieldStress) say(asHarmless, "Yield stresses of materials are not converted.");
  if (stored != 0) return reportFailedStep(step, "PMATRC", MISOSEL::datatype, stored);
  return status == 0 ? 0 : reportFailedStep(step, "GREC73", MISOSEL::datatype, status);
}

// --- nodes --------------------------------------------------------------------------------------

namespace {

// Tells what the file cannot have of a node's boundary conditions.
void tellOtherConditions(const GNODE& node, BNBCD& boundary) {
  // Comes first because it works on the codes themselves, and the loop below goes by what it
  // leaves in them.
  if (const int lost = keepKnownCodes(node.number, node.freedoms, boundary.codes); lost > 0) {
    noteNotConverted(lost);
  }
  // A message is given per code, so a node with two dependent freedoms is named and counted twice.
  for (const int code : boundary.codes) {
    if (code == dependentFreedom) {
      say(asLost(1), "Node $$$$$$$$ is free where it depends on others: this is neglected",
          node.number);
    } else if (code == superFreedom) {
      say(asLost(1), "Node $$$$$$$$ is super. Super DOF is neglected", node.number);
    }
  }
}

}  // namespace

int ANPP01() {
  constexpr std::string_view step = "ANPP01";
  if (const int status = ALNBDT(ANSCOM.counts.GNODE); status != 0) {
    return reportFailedStep(step, "ALNBDT", GNODE::datatype, status);
  }
  RecordReader reader;
  GNODE node;
  GCOORD place;
  BNBCD boundary;
  const int highest = ANSCOM.parts.highestNode();
  // Place 0 stands for no node, which is what itemAt turns into null.
  ANSCOM.nodePlaces.assign(highest + 1, 0);
  for (int i = 1; i <= highest; ++i) {
    if (!ANSCOM.parts.hasNode(i)) continue;
    int status = reader.fetch(node, {i});
    if (!isRecordThere(status)) return reportFailedStep(step, "GRES73", GNODE::datatype, status);
    status = reader.fetch(place, {i});
    if (!isRecordThere(status)) return reportFailedStep(step, "GRES73", GCOORD::datatype, status);
    status = reader.fetch(boundary, {i});
    // Boundary conditions are optional: only a negative status is a failure, whereas the node and
    // its coordinates have to be there.
    if (status < 0) return reportFailedStep(step, "GRES73", BNBCD::datatype, status);
    if (isRecordThere(status)) tellOtherConditions(node, boundary);

    ANMXND(node.number);
    AnsysNode stored;
    stored.number = node.number;
    stored.freedoms = node.freedoms;
    bool areUnknown = false;
    if (std::vector<int> directions = freedomDirections(node, areUnknown); !directions.empty()) {
      // A node without directions gets no entry, and directionsOf answers an empty list for it.
      // emplace leaves an existing entry alone, so ANPINI has to clear the map between models.
      ANSCOM.freedomDirections.emplace(i, std::move(directions));
    }
    if (areUnknown) noteNotConverted();
    stored.place = {place.x, place.y, place.z};
    status = PNBREC(stored);
    if (status != 0) return reportFailedStep(step, "PNBREC", GNODE::datatype, status);
    // The node was just put at the end, so the count is its place. Places start at 1 and 0 stays
    // free.
    ANSCOM.nodePlaces[i] = NODDAT.count();
  }
  return 0;
}

// --- what was stored ----------------------------------------------------------------------------

int fetchElement(std::string_view step, int internal, RecordReader& reader, GELMNT1& element,
                 GELREF1& references) {
  int status = reader.fetch(element, {internal});
  if (!isRecordThere(status)) return reportFailedStep(step, "GRES73", "GELMNT1", status);
  // The element has to be read first, because its number of nodes tells how long the lists per
  // node are.
  status = reader.fetch(references, element.nodes.size(), internal);
  // Callers use the same object for one element after another. Without this reset an element that
  // has no references would take over those of the element before it.
  if (isRecordMissing(status)) references = {};
  return status >= 0 ? 0 : reportFailedStep(step, "GRES73", "GELREF1", status);
}

int secondHalfOf(int element) {
  // Subtracts instead of adding, so that the check itself cannot overflow. Before ANUPID has found
  // an element there is no distance to go by, and the answer is 0.
  if (ANSCOM.highestElement < 1 || element > highestAnsysNumber - ANSCOM.highestElement) return 0;
  // The sum lies above every number of the model, so it cannot meet another element: with 104 as
  // the highest, the second half of 104 is 208. For 103 it would be 207, and if that is not stored
  // the element is in one piece.
  const int half = element + ANSCOM.highestElement;
  return GEBREC(half) != nullptr ? half : 0;
}

namespace {

// Turns an internal number into a stored item by way of its place. Numbers outside the list and
// numbers with place 0 both answer null, so callers need no check of their own beforehand.
template <class Item>
const Item* itemAt(const GrowableStore<Item>& items, const std::vector<int>& places, int internal) {
  const int place = internal >= 1 && internal < std::ssize(places) ? places[internal] : 0;
  return place == 0 ? nullptr : &items[place];
}

}  // namespace

const AnsysNode* nodeOf(int internal) { return itemAt(NODDAT, ANSCOM.nodePlaces, internal); }

const AnsysElement* elementOf(int internal) {
  return itemAt(ELMDAT, ANSCOM.elementPlaces, internal);
}

std::vector<int> directionsOf(int internal) {
  const auto found = ANSCOM.freedomDirections.find(internal);
  return found == ANSCOM.freedomDirections.end() ? std::vector<int>{} : found->second;
}

int axesOf(const GELREF1& references) {
  const GELREF1::Reference& axes = references.axes;
  if (!axes.isPerNode()) return axes.common;
  // Entries of -1 are passed over, so {-1, 2} answers 2. A 0 is not: {0, 2} answers 0, which means
  // no axes.
  const auto first = std::ranges::find_if(axes.perNode, [](int number) { return number != -1; });
  return first == axes.perNode.end() ? 0 : *first;
}

}  // namespace quandel
