#include "converters/ansys/write/model_to_stores.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <span>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "converters/ansys/element_store.h"
#include "converters/ansys/material_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/write/beam_properties.h"
#include "converters/ansys/write/element_properties.h"
#include "converters/ansys/write/loads_by_place.h"
#include "converters/boundary_codes.h"
#include "converters/freedom_directions.h"
#include "converters/model_losses.h"
#include "converters/translator_report.h"
#include "database/results/fetch_record.h"
#include "database/results/result_status.h"
#include "foundation/elements/element_types.h"
#include "foundation/mathematics/space_vectors.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/text/text_fields.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/whole_record.h"

namespace quandel {

namespace {

// An element and its references by its internal number. One without references has no material, no
// section and so on. Anything but 0 is told.
int fetchElement(std::string_view step, int internal, RecordReader& reader, GELMNT1& element,
                 GELREF1& references) {
  int status = reader.fetch(element, {internal});
  if (!isRecordThere(status)) return reportFailedStep(step, "GRES73", "GELMNT1", status);
  status = reader.fetch(references, element.nodes.size(), internal);
  if (isRecordMissing(status)) references = {};
  return status >= 0 ? 0 : reportFailedStep(step, "GRES73", "GELREF1", status);
}

}  // namespace

// --- start --------------------------------------------------------------------------------------

int ANPINI() {
  const AnsysState fresh;
  ANSCOM.tolerance = fresh.tolerance;
  ANSCOM.smallValue = fresh.smallValue;
  ANSCOM.materials.clear();
  ANSCOM.freedomDirections.clear();
  ANSCOM.realConstantsTaken.clear();
  ANSCOM.notConverted = 0;
  ANSCOM.largeElements.clear();
  ANMXSC(ANSCOM.options.sectionStart - 1);
  declareWrittenTypes();

  RecordReader reader;
  IDENT identification;
  if ((isRecordThere(reader.fetch(identification, {1})) && identification.level > 1) ||
      groupSize("GELMNT2").records > 0) {
    say(asError, "Cannot translate higher level superelements");
    return translationAbandoned;
  }
  const GroupSize nodes = groupSize(GNODE::datatype);
  if (nodes.status == noPointerTable) say(asError, "The superelement has no nodes.");
  if (nodes.status != 0) return reportErrorReturn("GNRC73", nodes.status);
  AnsysRecordCounts& counts = ANSCOM.counts;
  counts.GNODE = nodes.records;
  const std::pair<std::string_view, int*> others[] = {{"GELMNT1", &counts.GELMNT1},
                                                      {"GBEAMG", &counts.GBEAMG},
                                                      {"GELTH", &counts.GELTH},
                                                      {"BNMASS", &counts.BNMASS},
                                                      {"MISOSEL", &counts.MISOSEL}};
  for (const auto& [datatype, count] : others) *count = groupSize(datatype).records;
  return 0;
}

// --- properties ---------------------------------------------------------------------------------

namespace {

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

struct KnownSets {
  KnownProperties properties;
  KnownSections sections;
};

constexpr std::string_view missingProperty =
    "Missing geometric property for element no. : $$$$$$$$ ";

int thicknessSet(const GELMNT1& element, const GELREF1& references, KnownSets& known, int& place) {
  const int geometry = references.section.common;
  if (references.section.isPerNode()) {
    sayLost(asError, "Varying thickness not implemented. Element no. : $$$$$$$$ ", element.number);
    return 0;
  }
  const int status = geometry < 1 ? 0 : PTHIRC(geometry, known.properties, place);
  if (status == 0 && place == 0) sayLost(asWarning, missingProperty, element.number);
  return status;
}

int beamSet(const GELMNT1& element, const GELREF1& references, KnownSets& known,
            AnsysElementSet& set) {
  if (references.section.common < 1) {
    sayLost(asError, "Missing geometry reference for element number : $$$$$$$$ ", element.number);
    return 0;
  }
  const int status = PCRSRC(element, references, known.sections, set);
  if (status == 0 && set.place == 0) sayLost(asWarning, missingProperty, element.number);
  return status;
}

int massSet(const GELMNT1& element, const GELREF1& references, KnownSets& known, int& place) {
  const int node = element.nodes.empty() ? 0 : element.nodes.front();
  const int status =
      PMASRC(references.material, element.type, directionsOf(node), known.properties, place);
  if (status == 0 && place == 0) sayLost(asWarning, missingProperty, element.number);
  return status;
}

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
    sayLost(asError, "Missing material reference for element : $$$$$$$$ ", element.number);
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

int ANUPID(AnsysElementSets& SETS) {
  constexpr std::string_view step = "ANUPID";
  const int elements = ANSCOM.counts.GELMNT1;
  ANSCOM.highestElement = 0;
  SETS.assign(elements + 1, {});
  if (const int status = ALRCBD(0); status != 0) {
    return reportFailedStep(step, "ALRCBD", "", status);
  }
  KnownSets known;
  RecordReader reader;
  GELMNT1 element;
  GELREF1 references;
  for (int i = 1; i <= elements; ++i) {
    int status = fetchElement(step, i, reader, element, references);
    if (status != 0) return status;
    ANSCOM.highestElement = std::max(ANSCOM.highestElement, element.number);
    status = findSet(element, references, known, SETS[i]);
    if (status != 0) return reportErrorReturn(step, status);
  }
  return 0;
}

// --- materials ----------------------------------------------------------------------------------

int ANPP03() {
  constexpr std::string_view step = "ANPP03";
  if (const int status = ALMATD(ANSCOM.counts.MISOSEL); status != 0) {
    return reportFailedStep(step, "ALMATD", MISOSEL::datatype, status);
  }
  int stored = 0;
  bool hasYieldStress = false;
  const int status = forEachRecord<MISOSEL>([&](const MISOSEL& record) {
    hasYieldStress = hasYieldStress || record.further.size() > 1;
    AnsysMaterial material;
    material.number = ANAMAT(record.number);
    if (FMATRC(material.number) != nullptr) return true;
    const auto add = [&](std::string_view name, float value) {
      material.slots[material.slotCount++] = {std::string(name), {value}};
    };
    add("ex", record.youngsModulus);
    add("nuxy", record.poissonsRatio);
    add("dens", record.density);
    add("damp", record.damping);
    add("alpx", record.thermalExpansion);
    const float divisor = (record.poissonsRatio + 1) * 2;
    if (divisor != 0) add("gxy", record.youngsModulus / divisor);
    stored = PMATRC(std::move(material));
    return stored == 0;
  });
  if (hasYieldStress) say(asWarning, "Yield stresses of materials are not converted.");
  if (stored != 0) return reportFailedStep(step, "PMATRC", MISOSEL::datatype, stored);
  return status == 0 ? 0 : reportFailedStep(step, "GREC73", MISOSEL::datatype, status);
}

// --- nodes --------------------------------------------------------------------------------------

namespace {

// Tells what the file cannot have of a node's boundary conditions.
void tellOtherConditions(const GNODE& node, BNBCD& boundary) {
  if (const int lost = keepKnownCodes(node.number, node.freedoms, boundary.codes); lost > 0) {
    noteNotConverted(lost);
  }
  for (const int code : boundary.codes) {
    if (code == dependentFreedom) {
      sayLost(asWarning, "Node $$$$$$$$ is free where it depends on others: this is neglected",
              node.number);
    } else if (code == superFreedom) {
      sayLost(asWarning, "Node $$$$$$$$ is super. Super DOF is neglected", node.number);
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
  for (int i = 1; i <= ANSCOM.counts.GNODE; ++i) {
    int status = reader.fetch(node, {i});
    if (!isRecordThere(status)) return reportFailedStep(step, "GRES73", GNODE::datatype, status);
    status = reader.fetch(place, {i});
    if (!isRecordThere(status)) return reportFailedStep(step, "GRES73", GCOORD::datatype, status);
    status = reader.fetch(boundary, {i});
    if (status < 0) return reportFailedStep(step, "GRES73", BNBCD::datatype, status);
    if (isRecordThere(status)) tellOtherConditions(node, boundary);

    ANMXND(node.number);
    AnsysNode stored;
    stored.number = node.number;
    stored.freedoms = node.freedoms;
    bool areUnknown = false;
    if (std::vector<int> directions = freedomDirections(node, areUnknown); !directions.empty()) {
      ANSCOM.freedomDirections.emplace(i, std::move(directions));
    }
    if (areUnknown) noteNotConverted();
    stored.place = {place.x, place.y, place.z};
    status = PNBREC(stored);
    if (status != 0) return reportFailedStep(step, "PNBREC", GNODE::datatype, status);
  }
  return 0;
}

// --- elements -----------------------------------------------------------------------------------

namespace {

constexpr std::string_view elementStep = "ANPP02";
constexpr int highestNumber = 2147483647;  // that an element or a node can have

int numberOf(int internal) { return nodeOf(internal)->number; }

bool isAnywhere(const GELREF1::Reference& reference) {
  return reference.isPerNode()
             ? std::ranges::any_of(reference.perNode, [](int number) { return number > 0; })
             : reference.common != 0;
}

class ElementsToStore {
 public:
  explicit ElementsToStore(const AnsysElementSets& sets) : sets_(sets) {}

  int store(int internal);
  int storeSecondHalves();
  void tellSums() const;  // of what is said once for all elements

 private:
  // A straight beam from the middle of one with three nodes to its end.
  struct SecondHalf {
    AnsysElement element;
    int firstNode = 0;  // internal
    Vector3 z{};
  };

  int addBeamNodes(AnsysElement& element, const AnsysCounterpart& counterpart, bool isSplit,
                   int placeOfSecondHalf);
  int addOrientationNode(AnsysElement& element, int node, const Vector3& z);
  int readAxes(Vector3& z);
  int tellTurningAxes(const Vector3& first);
  bool hasItsNodes(const AnsysCounterpart& counterpart) const;  // false: told
  void setProperties(AnsysElement& element, int place) const;   // in RCDATA, 0: it has none
  void tellLosses();
  int materialOf(int material);

  const AnsysElementSets& sets_;
  RecordReader reader_;
  GELMNT1 element_;
  GELREF1 references_;
  std::vector<SecondHalf> secondHalves_;
  std::unordered_map<int, bool> fixations_;           // by number: whether it lets an end move
  std::unordered_map<int, bool> unknownMaterials_;    // that were told
  std::optional<std::unordered_set<int>> materials_;  // of the model, once one was not found
  int withoutAxes_ = 0;                               // beams that refer to no local z axis
  std::map<int, int> withoutCounterpart_;             // elements by their type
};

// The numbers of all materials, of whatever kind.
std::unordered_set<int> materialsOfModel() {
  std::unordered_set<int> materials;
  std::vector<float> record;
  for (const Datatype& datatype : KIFDICT()) {
    if (datatype.category != "MODL" || datatype.name == "TDMATER" || datatype.keys.empty() ||
        datatype.keys.front().kind != "MATE")
      continue;
    const std::size_t place = datatype.keys.front().position - 1;
    for (const int reference : storedReferences(datatype.name)) {
      int length = 0;
      if (fetchWhole(datatype.name, {reference}, record, length) == 0 &&
          std::cmp_less(place, length))
        materials.insert(nearestInteger(record[place]));
    }
  }
  return materials;
}

int ElementsToStore::materialOf(int material) {
  const int number = ANFMAT(material);
  if (number == 0 && material > 0 && unknownMaterials_.try_emplace(material, true).second) {
    if (!materials_) materials_ = materialsOfModel();
    if (materials_->contains(material)) {
      sayLost(asError, "Material $$$$$$$$ is not isotropic and is not converted.", material);
    } else {
      sayLost(asError, "The model does not have material $$$$$$$$, which elements refer to.",
              material);
    }
  }
  return number;
}

// What the counterpart of an element cannot have.
void ElementsToStore::tellLosses() {
  if (element_.type == kavelPointMass) {
    constexpr std::string_view notAccountedFor = "THIS WILL NOT BE ACCOUNTED FOR.";
    if (isAnywhere(references_.eccentricity)) {
      sayLost(asText, {"1-NODED MASS ELEMENT $$$$$$$$ HAS ECCENTRICITIES.", notAccountedFor},
              element_.number);
    }
    if (isAnywhere(references_.axes)) {
      sayLost(asText, {"1-NODED MASS ELEMENT $$$$$$$$ IS TRANSFORMED.", notAccountedFor},
              element_.number);
    }
    return;
  }
  if (!isBeam(element_.type) && isAnywhere(references_.eccentricity)) {
    sayLost(asError, "Eccentricities of element $$$$$$$$ are not converted.", element_.number);
  }
  for (std::size_t i = 0; i < element_.nodes.size(); ++i) {
    const int fixation = references_.fixation.at(i);
    if (fixation < 1) continue;
    const auto [known, isNew] = fixations_.try_emplace(fixation, false);
    BELFIX record;
    if (isNew && isRecordThere(reader_.fetch(record, {fixation}))) {
      const float fixed = record.option == 2 ? -1.0F : 1.0F;
      known->second =
          std::ranges::any_of(record.values, [&](float value) { return value != fixed; });
    }
    if (known->second) {
      sayLost(asError, "End releases of element $$$$$$$$ are not converted.", element_.number);
      return;
    }
  }
}

void ElementsToStore::setProperties(AnsysElement& element, int place) const {
  constexpr int none = -1;
  element.type = ANTSLT(element_.type, references_.eccentricity.common);
  element.real = element.section = none;
  if (place == 0) return;
  const RealConstantSet& set = RCDATA[place];
  if (set.isSection()) {
    element.type = element_.type == kavelBeam ? slotBeam188 : slotBeam189;
    element.section = set.number;
    return;
  }
  element.real = set.number;
  constexpr std::size_t beam4Values = 10;
  if (isBeam(element_.type)) {
    element.type = set.values.size() == beam4Values ? slotBeam4 : slotBeam44;
  }
}

int ElementsToStore::tellTurningAxes(const Vector3& first) {
  constexpr float aboutOneDegree = 0.9998F;
  if (!references_.axes.isPerNode()) return 0;
  Vector3 x{}, y{};  // y: those of a curved beam lie in its plane, but turn with its axis
  VSUB(nodeOf(element_.nodes.back())->place, nodeOf(element_.nodes.front())->place, 3, x);
  VCROSS(first, x, y);
  for (const int number : references_.axes.perNode) {
    GUNIVEC other;
    const int status = number <= 0 ? referenceOutsideTable : reader_.fetch(other, {number});
    if (status < 0) return reportFailedStep(elementStep, "GRES73", GUNIVEC::datatype, status);
    if (!isRecordThere(status)) continue;
    Vector3 otherY{};
    VCROSS(other.vector, x, otherY);
    if (dot(y, otherY) >= aboutOneDegree * VLENGT(3, y) * VLENGT(3, otherY)) continue;
    sayLost(asError,
            {"The local z axis of element $$$$$$$$ turns along its length. Its ANSYS",
             "element has that of the first node."},
            element_.number);
    break;
  }
  return 0;
}

// The direction of the beam's z axis. A beam without one gets that of ANSYS.
int ElementsToStore::readAxes(Vector3& z) {
  GUNIVEC record;
  const int number = axesOf(references_);
  const int status = number == 0 ? referenceOutsideTable : reader_.fetch(record, {number});
  if (status < 0) return reportFailedStep(elementStep, "GRES73", GUNIVEC::datatype, status);
  if (isRecordThere(status) && VLENGT(3, record.vector) > 0) {
    z = record.vector;
    return tellTurningAxes(z);
  }
  if (number == 0) {
    ++withoutAxes_;  // no more than that is known of it
  } else {
    sayLost(asError, "Local z axis of element $$$$$$$$ was not found.", element_.number);
  }
  Vector3 x{};
  VSUB(nodeOf(element_.nodes.back())->place, nodeOf(element_.nodes.front())->place, 3, x);
  z = usualBeamZ(x);
  return 0;
}

// A node beside the beam that shows where its z axis points.
int ElementsToStore::addOrientationNode(AnsysElement& element, int node, const Vector3& z) {
  constexpr float distance = 5;
  const Vector3 base = nodeOf(node)->place;
  const float length = VLENGT(3, z);
  if (!(length > 0)) return 0;  // the beam has no length
  if (ANGXND() >= highestNumber) {
    sayLost(asError, "Local z axis of element $$$$$$$$ is not converted.", element.number);
    return 0;
  }
  AnsysNode orientation;
  orientation.number = ANGXND() + 1;
  for (std::size_t i = 0; i < 3; ++i) {
    orientation.place[i] = base[i] + z[i] * distance / length;
  }
  const int status = PNBREC(orientation);
  if (status != 0) return reportFailedStep(elementStep, "PNBREC", GCOORD::datatype, status);
  ANMXND(orientation.number);
  element.nodes[element.nodeCount++] = orientation.number;
  return 0;
}

int ElementsToStore::addBeamNodes(AnsysElement& element, const AnsysCounterpart& counterpart,
                                  bool isSplit, int placeOfSecondHalf) {
  element.nodeCount = isSplit ? 2 : counterpart.nodesTaken;
  Vector3 z{};
  if (const int status = readAxes(z); status != 0) return status;
  const std::vector<int>& nodes = element_.nodes;
  if (isSplit) {
    element.nodes = {numberOf(nodes[0]), numberOf(nodes[1])};
    if (element.number > highestNumber - ANSCOM.highestElement) {
      sayLost(asError, "Second half of element $$$$$$$$ is not converted.", element.number);
      return addOrientationNode(element, nodes[0], z);
    }
    SecondHalf half{element, nodes[1], z};
    half.element.nodes = {numberOf(nodes[1]), numberOf(nodes[2])};
    half.element.number = element.number + ANSCOM.highestElement;
    setProperties(half.element, placeOfSecondHalf);
    secondHalves_.push_back(half);
  }
  return addOrientationNode(element, nodes[0], z);
}

bool ElementsToStore::hasItsNodes(const AnsysCounterpart& counterpart) const {
  const std::size_t nodes = counterpart.nodesTaken;
  if (element_.nodes.size() >= nodes &&
      std::ranges::all_of(std::span(element_.nodes).first(nodes),
                          [](int node) { return nodeOf(node) != nullptr; })) {
    return true;
  }
  say(asError, "Element $$$$$$$$ refers to a node that the model does not have.", element_.number);
  return false;
}

int ElementsToStore::store(int internal) {
  int status = fetchElement(elementStep, internal, reader_, element_, references_);
  if (status != 0) return status;
  AnsysElement element;
  element.number = element_.number;
  const AnsysCounterpart* const counterpart = ELBANS(element_.type);
  if (counterpart == nullptr || counterpart->kavelType == 0) {
    ++withoutCounterpart_[element_.type];
  } else if (hasItsNodes(*counterpart)) {
    tellLosses();
    if (!tellSpecialMember(element_).empty()) noteNotConverted();
    element.material = element_.type == kavelPointMass ? 0 : materialOf(references_.material);
    setProperties(element, sets_[internal].place);

    element.nodeCount = counterpart->ansysNodes;
    for (int i = 0; i < counterpart->ansysNodes; ++i) {
      const std::size_t taken = counterpart->order[i] - 1;
      if (taken < element_.nodes.size()) element.nodes[i] = numberOf(element_.nodes[taken]);
    }
    if (isBeam(element_.type)) {
      const bool isSplit = element_.type == kavelCurvedBeam && element.type != slotBeam189;
      status = addBeamNodes(element, *counterpart, isSplit, sets_[internal].secondHalf);
      if (status != 0) return status;
    }
    element.nodeCountField = element.nodeCount;
  }
  status = PEBREC(element);
  return status == 0 ? 0 : reportFailedStep(elementStep, "PEBREC", GELMNT1::datatype, status);
}

void ElementsToStore::tellSums() const {
  for (const auto& [type, count] : withoutCounterpart_) {
    std::string code;
    if (ELTCOD(type, code) != 0) code = std::to_string(type);
    say(asWarning, "Element type {} is not converted: {} element(s).", trimmed(code), count);
  }
  if (withoutAxes_ > 0) {
    say(asWarning, "$$$$$$$ beams have no local z axis: it points upwards.", withoutAxes_);
  }
}

int ElementsToStore::storeSecondHalves() {
  for (SecondHalf& half : secondHalves_) {
    int status = addOrientationNode(half.element, half.firstNode, half.z);
    if (status != 0) return status;
    half.element.nodeCountField = half.element.nodeCount;
    status = PEBREC(half.element);
    if (status != 0) return reportFailedStep(elementStep, "PEBREC", GELMNT1::datatype, status);
  }
  return 0;
}

}  // namespace

int ANPP02(const AnsysElementSets& SETS) {
  LOADPLACES = {};
  if (const int status = ALEBDT(ANSCOM.counts.GELMNT1); status != 0) {
    return reportFailedStep(elementStep, "ALEBDT", GELMNT1::datatype, status);
  }
  ElementsToStore elements(SETS);
  for (int i = 1; i <= ANSCOM.counts.GELMNT1; ++i) {
    if (const int status = elements.store(i); status != 0) return status;
  }
  if (const int status = elements.storeSecondHalves(); status != 0) return status;

  elements.tellSums();
  const int notConverted = checkElements();
  if (notConverted == 0) return 0;
  for (AnsysElement& element : ELMDAT) {
    if (element.counterpart == nullptr) element.type = 0;
  }
  say(asError, "Number of elements not converted: $$$$$$$.", notConverted);
  noteNotConverted(notConverted);
  return 0;
}

int secondHalfOf(int ELEMENT) {
  if (ANSCOM.highestElement < 1 || ELEMENT > highestNumber - ANSCOM.highestElement) return 0;
  const int half = ELEMENT + ANSCOM.highestElement;
  return GEBREC(half) != nullptr ? half : 0;
}

const AnsysNode* nodeOf(int INTERNAL) {
  return INTERNAL >= 1 && INTERNAL <= ANSCOM.counts.GNODE ? &NODDAT[INTERNAL] : nullptr;
}

const AnsysElement* elementOf(int INTERNAL) {
  return INTERNAL >= 1 && INTERNAL <= ANSCOM.counts.GELMNT1 ? &ELMDAT[INTERNAL] : nullptr;
}

std::vector<int> directionsOf(int INTERNAL) {
  const auto found = ANSCOM.freedomDirections.find(INTERNAL);
  return found == ANSCOM.freedomDirections.end() ? std::vector<int>{} : found->second;
}

int axesOf(const GELREF1& REFERENCES) {
  const GELREF1::Reference& axes = REFERENCES.axes;
  if (!axes.isPerNode()) return axes.common;
  const auto first = std::ranges::find_if(axes.perNode, [](int number) { return number != -1; });
  return first == axes.perNode.end() ? 0 : *first;
}

}  // namespace quandel
