// The elements of the current superelement into the store, with the orientation nodes of beams.
#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <ranges>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "converters/ansys/element_store.h"
#include "converters/ansys/material_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/write/loads_by_place.h"
#include "converters/ansys/write/model_to_stores.h"
#include "converters/model_losses.h"
#include "converters/round_sections.h"
#include "converters/turning_axes.h"
#include "foundation/elements/element_types.h"
#include "foundation/mathematics/space_vectors.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/sections/beam_sections.h"
#include "foundation/text/text_fields.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/whole_record.h"

namespace quandel {

namespace {

constexpr std::string_view elementStep = "ANPP02";

// The node must exist, as the pointer is not tested here; store() comes this far only after
// hasItsNodes.
int numberOf(int internal) { return nodeOf(internal)->number; }

// References per node count once one of them is positive, a common reference as soon as it is not
// 0.
bool isAnywhere(const GELREF1::Reference& reference) {
  return reference.isPerNode()
             ? std::ranges::any_of(reference.perNode, [](int number) { return number > 0; })
             : reference.common != 0;
}

// Turns one element after the other into an AnsysElement. The order is store() for each element,
// then storeSecondHalves(), then tellSums(), which needs the counts of all store() calls. What was
// told or looked up is kept between the calls, so that one message or one reading serves many
// elements.
class ElementsToStore {
 public:
  explicit ElementsToStore(const AnsysElementSets& sets) : sets_(sets) {}

  int store(int internal);
  int storeSecondHalves();
  void tellSums() const;  // of what is said once for all elements

 private:
  // A straight beam from the middle of one with three nodes to its end.
  struct SecondHalf {
    // Finished except for its orientation node and node count field, which storeSecondHalves()
    // adds.
    AnsysElement element;
    int firstNode = 0;  // internal
    Vector3 z{};
  };

  int addBeamNodes(AnsysElement& element, const AnsysCounterpart& counterpart, bool isSplit,
                   int placeOfSecondHalf);
  int addOrientationNode(AnsysElement& element, int node, const Vector3& z);
  bool bendsAlike();
  int readAxes(Vector3& z);
  int tellTurningAxes(const Vector3& first);
  bool hasItsNodes(const AnsysCounterpart& counterpart) const;  // false: told
  void setProperties(AnsysElement& element, int place) const;   // in RCDATA, 0: it has none
  void tellLosses();
  int materialOf(int material);

  // Refers to the caller's sets, which must outlive this object. Its index is the internal element
  // number.
  const AnsysElementSets& sets_;
  RecordReader reader_;
  // The element in hand and its references. Each store() overwrites both, so whatever is needed
  // later has to be copied, as SecondHalf does.
  GELMNT1 element_;
  GELREF1 references_;
  std::vector<SecondHalf> secondHalves_;
  // Missing is also the entry's first value, which stays when no record is found.
  enum class Fixation { Fixed, LetsMove, Missing };
  std::unordered_map<int, Fixation> fixations_;           // by number
  // The keys alone matter: a material that is in here is not told again.
  std::unordered_map<int, bool> unknownMaterials_;        // that were told
  std::optional<std::unordered_set<int>> materials_;      // of the model, once one was not found
  int withoutAxes_ = 0;                                   // beams that refer to no local z axis
  std::optional<std::unordered_set<int>> roundSections_;  // once such a beam was found
  int guessed_ = 0;  // the first of them that doesn't bend alike in all directions
  std::map<int, int> withoutCounterpart_;  // elements by their type
};

// The numbers of all materials, of whatever kind.
std::unordered_set<int> materialsOfModel() {
  std::unordered_set<int> materials;
  std::vector<float> record;
  for (const Datatype& datatype : KIFDICT()) {
    // The test for empty keys has to come before front(), which needs at least one key.
    if (datatype.category != "MODL" || datatype.name == "TDMATER" || datatype.keys.empty() ||
        datatype.keys.front().kind != "MATE")
      continue;
    // Key positions count from 1, the values of the record from 0.
    const std::size_t place = datatype.keys.front().position - 1;
    for (const int reference : storedReferences(datatype.name)) {
      int length = 0;
      // A record that cannot be read, or that ends before its key, is passed over. The set serves
      // only to choose between two messages, so this stops nothing.
      if (fetchWhole(datatype.name, {reference}, record, length) == 0 &&
          std::cmp_less(place, length))
        materials.insert(nearestInteger(record[place]));
    }
  }
  return materials;
}

// Answers what ANFMAT finds, and 0 for a material that is not there. The element is stored all the
// same, and the message comes once for each material.
int ElementsToStore::materialOf(int material) {
  const int number = ANFMAT(material);
  // try_emplace stands last because it marks the material as told; the conditions before it must
  // hold first.
  if (number == 0 && material > 0 && !ANSCOM.isMeshAlone &&
      unknownMaterials_.try_emplace(material, true).second) {
    // Reading all materials of the model is put off until the first unknown one, and then done
    // once.
    if (!materials_) materials_ = materialsOfModel();
    if (materials_->contains(material)) {
      say(asLost(1, asError), "Material $$$$$$$$ is not isotropic and is not converted.", material);
    } else {
      say(asLost(1, asError), "The model does not have material $$$$$$$$, which elements refer to.",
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
      say(asLost(1), {"1-NODED MASS ELEMENT $$$$$$$$ HAS ECCENTRICITIES.", notAccountedFor},
          element_.number);
    }
    if (isAnywhere(references_.axes)) {
      say(asLost(1), {"1-NODED MASS ELEMENT $$$$$$$$ IS TRANSFORMED.", notAccountedFor},
          element_.number);
    }
    return;
  }
  if (!isBeam(element_.type) && isAnywhere(references_.eccentricity)) {
    say(asLost(1, asError), "Eccentricities of element $$$$$$$$ are not converted.",
        element_.number);
  }
  for (std::size_t i = 0; i < element_.nodes.size(); ++i) {
    const int fixation = references_.fixation.at(i);
    if (fixation < 1) continue;
    // The record is fetched at the first reference to it, and later elements use the answer kept
    // here.
    const auto [known, isNew] = fixations_.try_emplace(fixation, Fixation::Missing);
    BELFIX record;
    if (isNew && isRecordThere(reader_.fetch(record, {fixation}))) {
      // In a record with option 2 a fixed freedom has the value -1, in others 1. One differing
      // value is enough for LetsMove: a single 0 among ones is a release.
      const float fixed = record.option == 2 ? -1.0F : 1.0F;
      const bool isFixed =
          std::ranges::all_of(record.values, [&](float value) { return value == fixed; });
      known->second = isFixed ? Fixation::Fixed : Fixation::LetsMove;
    }
    // Either message ends the search, so an element is told once even when several of its nodes
    // have releases.
    if (known->second == Fixation::Missing) {
      say(asLost(1, asError), {"Fixation $$$$$$$$ does not exist", "for element number $$$$$$$$"},
          fixation, element_.number);
      return;
    }
    if (known->second == Fixation::LetsMove) {
      say(asLost(1, asError), "End releases of element $$$$$$$$ are not converted.",
          element_.number);
      return;
    }
  }
}

// Fills the element that is passed in but takes type and eccentricity from element_, so it also
// serves the second half of the element in hand. With place 0 both real and section remain -1.
void ElementsToStore::setProperties(AnsysElement& element, int place) const {
  constexpr int none = -1;
  element.type = ANTSLT(element_.type, references_.eccentricity.common);
  element.real = element.section = none;
  if (place == 0) return;
  const RealConstantSet& set = RCDATA[place];
  if (set.isSection()) {
    // store() reads this type afterwards: a curved beam that became slotBeam189 keeps its three
    // nodes and is not split.
    element.type = element_.type == kavelBeam ? slotBeam188 : slotBeam189;
    element.section = set.number;
    return;
  }
  element.real = set.number;
  // The number of values tells the two beam types apart: ten make slotBeam4, any other number
  // slotBeam44.
  constexpr std::size_t beam4Values = 10;
  if (isBeam(element_.type)) {
    element.type = set.values.size() == beam4Values ? slotBeam4 : slotBeam44;
  }
}

int ElementsToStore::tellTurningAxes(const Vector3& first) {
  if (!references_.axes.isPerNode()) return 0;
  Vector3 x{};
  VSUB(nodeOf(element_.nodes.back())->place, nodeOf(element_.nodes.front())->place, 3, x);
  for (const int number : references_.axes.perNode) {
    GUNIVEC other;
    // A number that refers to nothing counts as a record that is not there and is skipped; only a
    // negative status is a failure that ends the run.
    const int status = number <= 0 ? referenceOutsideTable : reader_.fetch(other, {number});
    if (status < 0) return reportFailedStep(elementStep, "GRES73", GUNIVEC::datatype, status);
    if (!isRecordThere(status) || !turnsAbout(x, first, other.vector)) continue;
    say(asLost(1, asError),
        {"The local z axis of element $$$$$$$$ turns along its length. Its ANSYS",
         "element has that of the first node."},
        element_.number);
    // One turning node is enough for the message.
    break;
  }
  return 0;
}

// Whether it is the same how the beam is turned about its axis.
bool ElementsToStore::bendsAlike() {
  // The table is made when the first beam without axes asks for it, and kept for the others.
  if (!roundSections_) roundSections_ = sectionsThatBendAlike();
  return roundSections_->contains(references_.section.at(0));
}

// The direction of the beam's z axis. A beam without one gets that of ANSYS.
int ElementsToStore::readAxes(Vector3& z) {
  // Three cases lead to the usual z axis: no reference, a reference without a record, and a vector
  // of length 0. The status is not 0 only when reading failed.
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
    // Keeps the first such beam as the example for tellSums(). Round sections are left out, since
    // a wrong turn does not change them.
    if (guessed_ == 0 && !bendsAlike()) guessed_ = element_.number;
  } else {
    say(asLost(1, asError), "Local z axis of element $$$$$$$$ was not found.", element_.number);
  }
  Vector3 x{};
  // The usual axis depends on the direction of the beam, taken here from its first node to its
  // last.
  VSUB(nodeOf(element_.nodes.back())->place, nodeOf(element_.nodes.front())->place, 3, x);
  z = usualBeamZ(x);
  return 0;
}

// So that single precision keeps the direction, also far from the origin.
float orientationDistance(const Vector3& place) {
  // Near a large coordinate the steps between floats are wide. 1/8192 of the coordinate is at
  // least 1024 such steps, so rounding hardly turns the direction. From farAway on, a farthest
  // coordinate of 819200 would give a distance of 100; below it the distance is 5.
  constexpr float usual = 5, digitsKept = 1.0F / 8192;
  const auto size = [](float value) { return std::abs(value); };
  const float farthest = std::ranges::max(place | std::views::transform(size));
  return farthest < farAway ? usual : farthest * digitsKept;
}

// A node beside the beam that shows where its z axis points.
int ElementsToStore::addOrientationNode(AnsysElement& element, int node, const Vector3& z) {
  const Vector3 base = nodeOf(node)->place;
  const float distance = orientationDistance(base), length = VLENGT(3, z);
  // Written as a negation so that a length that is not a number ends here too, before the division
  // below.
  if (!(length > 0)) return 0;  // the beam has no length
  // Without a free number the beam is told and keeps its end nodes alone, and the run goes on.
  if (ANGXND() >= highestAnsysNumber) {
    say(asLost(1, asError), "Local z axis of element $$$$$$$$ is not converted.", element.number);
    return 0;
  }
  AnsysNode orientation;
  orientation.number = ANGXND() + 1;
  for (std::size_t i = 0; i < 3; ++i) {
    // z is brought to the length of the distance: from (1, 0, 0) with z = (0, 0, 2) and distance 5
    // the node comes to (1, 0, 5).
    orientation.place[i] = base[i] + z[i] * distance / length;
  }
  const int status = PNBREC(orientation);
  if (status != 0) return reportFailedStep(elementStep, "PNBREC", GCOORD::datatype, status);
  ANMXND(orientation.number);
  // nodeCount is the next free place as well as the count, so the caller must have set it to the
  // beam's own nodes before.
  element.nodes[element.nodeCount++] = orientation.number;
  return 0;
}

int ElementsToStore::addBeamNodes(AnsysElement& element, const AnsysCounterpart& counterpart,
                                  bool isSplit, int placeOfSecondHalf) {
  // Replaces the count that store() set, so that the orientation node follows directly after the
  // nodes along the beam.
  element.nodeCount = isSplit ? 2 : counterpart.nodesTaken;
  Vector3 z{};
  if (const int status = readAxes(z); status != 0) return status;
  const std::vector<int>& nodes = element_.nodes;
  if (isSplit) {
    element.nodes = {numberOf(nodes[0]), numberOf(nodes[1])};
    // Compared by a subtraction, as the sum of the two numbers could overflow. With 400 as
    // highestElement the second half of element 12 becomes 412, and different elements get
    // different sums.
    if (element.number > highestAnsysNumber - ANSCOM.highestElement) {
      say(asLost(1, asError), "Second half of element $$$$$$$$ is not converted.", element.number);
      // The first half is stored even so.
      return addOrientationNode(element, nodes[0], z);
    }
    // Copied before the orientation node is added, so that the count is still 2. Material and
    // other fields go over; nodes, number and properties are set anew.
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
  // The size is tested first, because first() must not ask for more nodes than there are.
  if (element_.nodes.size() >= nodes &&
      std::ranges::all_of(std::span(element_.nodes).first(nodes),
                          [](int node) { return nodeOf(node) != nullptr; })) {
    return true;
  }
  say(asError, "Element $$$$$$$$ refers to a node that the model does not have.", element_.number);
  return false;
}

// Adds an element to the store even if it has no counterpart or lacks nodes, since ANPP02 takes
// the store's count as the place of the element just passed. Only a failed reading or storing
// gives a status other than 0.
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
      // The order counts from 1. A 0 in it wraps round to a huge index, fails the test below and
      // leaves the node unset.
      const std::size_t taken = counterpart->order[i] - 1;
      if (taken < element_.nodes.size()) element.nodes[i] = numberOf(element_.nodes[taken]);
    }
    if (isBeam(element_.type)) {
      // Needs the type that setProperties() chose above, so the two steps cannot change places.
      const bool isSplit = element_.type == kavelCurvedBeam && element.type != slotBeam189;
      status = addBeamNodes(element, *counterpart, isSplit, sets_[internal].secondHalf);
      if (status != 0) return status;
    }
    // Set last, because addBeamNodes() changes the count.
    element.nodeCountField = element.nodeCount;
  }
  status = PEBREC(element);
  return status == 0 ? 0 : reportFailedStep(elementStep, "PEBREC", GELMNT1::datatype, status);
}

void ElementsToStore::tellSums() const {
  for (const auto& [type, count] : withoutCounterpart_) {
    std::string code;
    if (ELTCOD(type, code) != 0) code = std::to_string(type);
    say(asLost(0), "Element type {} is not converted: {} element(s).", trimmed(code), count);
  }
  constexpr std::string_view usual = "$$$$$$$ beams have no local z axis: it points upwards.";
  // At most one of the two messages appears: guessed_ is set only together with withoutAxes_, and
  // its message contains the usual one.
  if (guessed_ > 0) {
    say(asNews, {usual, "Sections may be turned wrongly, such as that of element {}."},
        withoutAxes_, guessed_);
  } else if (withoutAxes_ > 0) {
    say(asHarmless, usual, withoutAxes_);
  }
}

int ElementsToStore::storeSecondHalves() {
  // These run after all other elements, so their orientation nodes, placed at the middle node, get
  // higher numbers than those of the first halves.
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
  // What it holds belongs to the model that was in the stores before, including pointers to nodes,
  // so it is emptied before new elements come in.
  LOADPLACES = {};
  if (const int status = ALEBDT(ANSCOM.counts.GELMNT1); status != 0) {
    return reportFailedStep(elementStep, "ALEBDT", GELMNT1::datatype, status);
  }
  ElementsToStore elements(SETS);
  const int highest = ANSCOM.parts.highestElement();
  // One more than the highest number, so that internal numbers serve as the index. Numbers without
  // an element in this part keep 0.
  ANSCOM.elementPlaces.assign(highest + 1, 0);
  for (int i = 1; i <= highest; ++i) {
    if (!ANSCOM.parts.hasElement(i)) continue;
    if (const int status = elements.store(i); status != 0) return status;
    // The element was stored last, so the count is its place. Second halves follow after the loop
    // and have no entry here.
    ANSCOM.elementPlaces[i] = ELMDAT.count();
  }
  if (const int status = elements.storeSecondHalves(); status != 0) return status;

  elements.tellSums();
  const int notConverted = checkElements();
  if (notConverted == 0) return 0;
  for (AnsysElement& element : ELMDAT) {
    // Type 0 also keeps these elements out of the counts in LoadPlaces.
    if (element.counterpart == nullptr) element.type = 0;
  }
  say(asError, "Number of elements not converted: $$$$$$$.", notConverted);
  noteNotConverted(notConverted);
  return 0;
}

}  // namespace quandel
