/*
 * Turns the stress tensors of a result file into a new system of axes and rewrites their records.
 * TRSTRS collects result cases and elements, settles which definition and which point alternatives
 * the turned records will name, then goes through the elements in blocks. Each record that can be
 * turned gets its matrices from findPoints, is turned by TRTENS and replaces the old one. The
 * steps share elements_, uses_ and the definition places, so their order is fixed. A failed
 * transfer is left in error_ and ends the work; records that cannot be turned are counted and
 * reported instead.
 */
#include "operations/transform/stress_transformation.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "cmdinput/interrupt_check.h"
#include "database/results/delete_records.h"
#include "database/results/fetch_record.h"
#include "database/results/pointer_tables.h"
#include "database/results/result_status.h"
#include "database/results/store_part.h"
#include "database/results/store_record.h"
#include "database/storage/time_reports.h"
#include "foundation/elements/result_components.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_references.h"
#include "kiftool/result_definitions.h"
#include "kiftool/result_records.h"
#include "kiftool/whole_record.h"
#include "operations/transform/element_node_order.h"
#include "operations/transform/element_sets.h"
#include "operations/transform/matrix_kernels.h"
#include "workspace/file_choices.h"

namespace quandel {
namespace {

constexpr int tensorSize = 6;
constexpr std::size_t firstValue = 6;  // of a stress record

// Codes of stress components. The cylindrical ones stand for SIGXX, SIGYY and TAUXZ.
enum StressComponent : int {
  sigxx = 1,
  sigyy,
  sigzz,
  tauxy,
  tauxz,
  tauyz,
  sigrr = 24,
  taurz = 25,
  hoop = 26
};

// Rests on the codes being consecutive, 1 to 6 and 24 to 26.
bool isOfTensor(int component) {
  return (component >= sigxx && component <= tauyz) || (component >= sigrr && component <= hoop);
}

// What the values of a transformed record are.
struct Definition {
  int reference;  // unless the file has another definition there
  std::array<int, tensorSize> codes;
};
// The codes stand in the order in which TRTENS writes its values, so the two have to change
// together.
constexpr Definition cartesianStress = {96, {sigxx, sigyy, sigzz, tauxy, tauxz, tauyz}};
constexpr Definition polarStress = {97, {sigrr, hoop, sigzz, tauxy, taurz, tauyz}};

// Place in a point's values of each tensor component, -1 without one.
using TensorPlaces = std::array<int, tensorSize>;
TensorPlaces tensorPlaces(std::span<const int> codes) {
  TensorPlaces places;
  places.fill(-1);
  const auto find = [&](int code, std::size_t component) {
    // Searches from the end, so of a repeated code the last place counts: in 1, 2, 1 the code 1
    // has place 2.
    const auto last = std::find(codes.rbegin(), codes.rend(), code);
    if (last != codes.rend()) places[component] = static_cast<int>(codes.rend() - last) - 1;
  };
  for (int code = sigxx; code <= tauyz; ++code) find(code, static_cast<std::size_t>(code - 1));
  // Coming last, these replace the places of SIGXX, SIGYY and TAUXZ when a definition holds both
  // kinds.
  find(sigrr, 0);
  find(hoop, 1);
  find(taurz, 4);
  return places;
}

// Where a definition stands in the file, or a free number for it.
struct DefinitionPlace {
  int reference = 0;
  bool isStored = false;
  int status = 0;  // negative: a definition cannot be read
};
DefinitionPlace placeOf(const Definition& definition) {
  constexpr int further = 98;
  std::vector<int> codes;
  // From 96 the search goes on to 98, not to 97, which is the first choice of the other
  // definition. From 98 on it takes one number after the other.
  for (int reference = definition.reference;; reference = std::max(reference + 1, further)) {
    const int status = KIFRDC("RDSTRESS", reference, codes);
    // A status other than 0 ends the search: a positive one marks the number as free, a negative
    // one is handed on as an error.
    if (status != 0) return {reference, false, std::min(status, 0)};
    // The order counts too, because it tells where each value stands in a record.
    if (std::ranges::equal(codes, definition.codes)) return {reference, true, 0};
  }
}

// Why a stress record keeps the axes that it has.
enum class Obstacle {
  None,
  NoPoints,
  NoTensor,
  BeamStresses,
  OtherStresses,
  OtherLength,
  OtherValues,
  NotInModel
};
// Indexed by Obstacle, as is untransformed_, so a new obstacle needs its text at the same
// position.
constexpr std::array<std::string_view, 8> obstacleTexts = {
    "",
    "Their stress points are not defined.",
    "They hold no component of the stress tensor.",
    "They hold bending, shear or torsion stresses of beams, which have no other axes.",
    "They hold stresses beyond the tensor, such as SIGMX and SIGMY.",
    "Their number of values does not fit their stress points.",
    "Their result case is neither real nor complex.",
    "Their element or their result case is not in the file."};
// One beam stress decides, whatever else the definition holds. Invariants do not hinder, but alone
// they give NoTensor, and so does an empty list.
Obstacle obstacleOf(std::span<const int> codes) {
  if (std::ranges::any_of(codes, isBeamStress)) return Obstacle::BeamStresses;
  const auto isKnown = [](int code) { return isOfTensor(code) || isInvariantStress(code); };
  if (!std::ranges::all_of(codes, isKnown)) return Obstacle::OtherStresses;
  return std::ranges::any_of(codes, isOfTensor) ? Obstacle::None : Obstacle::NoTensor;
}
struct UntransformedRecords {
  int count = 0, firstCase = 0, firstElement = 0;
};

// An alternative of an element's stress points, in the new system.
struct ElementPoints {
  int alternative = 0;
  bool isUsable = false;
  std::vector<Matrix3> turns;  // from the old axes to the new ones, for each point
};

struct Element {
  int number = 0, type = 0;
  std::vector<ElementPoints> points;
};

// A record could not be read or written.
struct TransferError {
  // A status of 0 means that nothing failed. The group is a view, so the text that it shows must
  // outlive the error.
  std::string_view group;
  int element = 0, status = 0;
};

// What stands in front of the values of a stress record, and of strains and forces.
struct ResultHead {
  int resultCase = 0, element = 0, alternative = 0, definition = 0;
};
// Calls `use` with each record of a group of the input file, until it answers an error.
template <class Use>
TransferError forEachRecord(std::string_view name, Use use) {
  // A group that is not known counts as one without records, which is no error.
  const KnownGroup known = IDGR73(name);
  if (known.group == nullptr) return {};
  DataGroup& group = *known.group;
  for (std::int64_t entry = 0; (entry = nextFilledEntry(group, entry + 1)) != 0;) {
    std::array<float, firstValue - 1> numbers{};
    const References references = entryReferences(group, entry);
    const int element = references[1];
    if (!readNumbers(group, readEntry(group, entry), 1, std::span<float>(numbers)))
      return {name, element, -recordNotRead};
    const ResultHead head = {nearestInteger(numbers[1]), nearestInteger(numbers[2]),
                             nearestInteger(numbers[3]), nearestInteger(numbers[4])};
    // Number 1 is the record's length and cannot be less than the head. Result case and element
    // have to be those of the pointer table entry, otherwise the record is reported as destroyed.
    if (numbers[0] < numbers.size() || head.resultCase != references[0] || head.element != element)
      return {name, element, -recordDestroyed};
    if (const TransferError error = use(head); error.status != 0) return error;
  }
  // Reaching the end is no proof of success, so the storage is asked whether it failed.
  return {name, 0, storageFailed() ? -pointerTableNotRead : 0};
}

struct System {
  int kind;
  // Views of the caller's points, which must live as long as the transformation.
  std::span<const float> P1, P2, P3;
};

class StressTransformation {
 public:
  StressTransformation(const System& system, int alternatives)
      : system_(system),
        alternatives_(alternatives),
        definition_(system.kind == cartesianSystem ? cartesianStress : polarStress),
        otherDefinition_(system.kind == cartesianSystem ? polarStress : cartesianStress) {}

  // The steps, in this order. False: a transfer failed, which error() tells, or the command ended.
  bool findDefinitions();
  bool numberAlternatives();
  bool storeDefinition();
  bool readResultCases(int highest);
  bool findElements(int count, int set);
  bool transformAll();
  // Both for all elements; RECORDS: all stress records that there are.
  bool countStrays(int records);  // of elements or result cases that are not there
  // Deletes the definition of the other kind of system when nothing refers to it any more.
  bool dropOtherDefinition(int records);

  void reportUntransformed() const;
  void reportInvariants() const;
  const TransferError& error() const { return error_; }

 private:
  // Returns false in any case, so that a step can end with "status >= 0 || fail(...)".
  bool fail(std::string_view group, int element, int status) {
    error_ = {group, element, status};
    return false;
  }
  bool transformRecord(int resultCase, int complexFlag, Element& element);
  bool fetchStresses(int resultCase, int element, bool& isThere);
  bool findComponents(int element, int reference, const std::vector<int>*& codes);
  bool findPoints(Element& element, int alternative, const ElementPoints*& points);
  bool leaveAsItIs(Obstacle why, int resultCase, int element);
  bool dropUnusedPoints(const Element& element);
  // The element fills the upper 32 bits: element 3 with alternative 2 gives 3 * 2^32 + 2 =
  // 12884901890.
  static std::int64_t pointsKey(int element, int alternative) {
    return (std::int64_t{element} << 32) + alternative;
  }
  // With alternatives_ = 2, alternative 1 becomes 3, unless numberAlternatives has given it a
  // number of its own.
  int turnedAlternative(int alternative) const {
    const auto number = turnedAlternatives_.find(alternative);
    return number == turnedAlternatives_.end() ? alternative + alternatives_ : number->second;
  }

  System system_;
  int alternatives_;
  std::map<int, int> turnedAlternatives_;
  std::unordered_map<std::int64_t, int> uses_;  // how many results name points of an element
  const Definition &definition_, &otherDefinition_;
  DefinitionPlace place_, otherPlace_;
  std::vector<std::pair<int, int>> resultCases_;  // reference, complex flag
  // Ascending and without repetition, as the binary searches need.
  std::vector<int> elements_;
  std::unordered_set<int> missingElements_;
  std::unordered_map<int, std::vector<int>> components_;  // of each definition met
  std::array<UntransformedRecords, obstacleTexts.size()> untransformed_{};
  int turned_ = 0, withInvariants_ = 0;                     // records
  std::vector<float> stresses_ = std::vector<float>(1024);  // the record being transformed
  std::vector<float> result_;
  TransferError error_;
};

bool StressTransformation::findDefinitions() {
  place_ = placeOf(definition_);
  otherPlace_ = placeOf(otherDefinition_);
  const int status = std::min(place_.status, otherPlace_.status);
  return status >= 0 || fail("RDSTRESS", 0, status);
}

// A turned alternative stands as far behind the highest one as it stood behind 0. Of stresses that
// were turned before that would double the numbers each time, and with them the table of all
// elements: their alternatives take the lowest free numbers behind as many as there are, since the
// first ones are those of results that COPY brings later.
bool StressTransformation::numberAlternatives() {
  std::set<int> toBeTurned;
  bool wereTurned = false;
  const std::vector<int> stored = storedReferences("RDPOINTS");
  std::set<int> taken(stored.begin(), stored.end());
  // Other results than stresses can name the same points, so they are counted too; otherwise
  // dropUnusedPoints could delete points to which they still refer.
  for (const Datatype& datatype : KIFDICT()) {
    if (datatype.owner != RecordOwner::ResultCase || !refersTo(datatype, "IRPA")) continue;
    const bool isStress = datatype.name == "RVSTRESS";
    error_ = forEachRecord(datatype.name, [&](const ResultHead& head) -> TransferError {
      // Comes before the test for the element: a new number must also be free in the records of
      // elements that are not turned.
      taken.insert(head.alternative);
      if (!std::ranges::binary_search(elements_, head.element)) return {};
      ++uses_[pointsKey(head.element, head.alternative)];
      if (!isStress) return {};
      const std::vector<int>* codes = nullptr;
      if (!findComponents(head.element, head.definition, codes)) return error_;
      if (obstacleOf(*codes) != Obstacle::None) return {};
      toBeTurned.insert(head.alternative);
      // A record that names one of the two tensor definitions is taken as turned before.
      wereTurned |= (place_.isStored && head.definition == place_.reference) ||
                    (otherPlace_.isStored && head.definition == otherPlace_.reference);
      return {};
    });
    if (error_.status != 0) return false;
  }
  int next = static_cast<int>(taken.size());
  if (wereTurned) {
    // The counter runs on, so no two alternatives share a number. With 1, 2, 5 taken and 1 and 5
    // to be turned, it starts at 3: 1 becomes 4, and 5 becomes 6, since 5 itself is taken.
    for (const int alternative : toBeTurned) {
      while (taken.contains(++next)) continue;
      turnedAlternatives_[alternative] = next;
    }
  }
  return true;
}

bool StressTransformation::storeDefinition() {
  if (place_.isStored) return true;
  // Length 9, reference, number of codes; the six codes follow.
  std::vector<float> record = {3 + tensorSize, static_cast<float>(place_.reference), tensorSize};
  record.insert(record.end(), definition_.codes.begin(), definition_.codes.end());
  int length = record.size();
  const int status = PRES73_R("RDSTRESS", length, record, length);
  return status >= 0 || fail("RDSTRESS", 0, status);
}

// Combined ones have no records of their own: their values are formed from those of the others.
bool StressTransformation::readResultCases(int highest) {
  Record record;
  // Needs ascending references: the loop stops at the first one above the highest, and countStrays
  // searches resultCases_ by halves.
  for (const int reference : storedReferences("RDRESREF")) {
    if (reference > highest) break;
    const int status = fetchWhole("RDRESREF", {reference}, record);
    if (status < 0) return fail("RDRESREF", 0, status);
    if (status == 0) resultCases_.emplace_back(reference, recordAs<RDRESREF>(record).complexFlag);
  }
  return true;
}

bool StressTransformation::findElements(int count, int set) {
  if (set <= 0) {
    // The count is the highest element number here; numbers without an element are sorted out in
    // transformAll.
    for (int element = 1; element <= count; ++element) elements_.push_back(element);
    return true;
  }
  for (int position = 1;; ++position) {
    int element = 0;
    const int status = TRSETS("", set, position, element);
    if (status == endOfSet) break;
    if (status == setUnreadable) return fail("GSETMEMB", 0, -1);
    if (status == 0) elements_.push_back(element);
  }
  // An element named twice would have its records turned again under a further alternative, hence
  // the removal of repeated ones.
  std::ranges::sort(elements_);
  const auto repeated = std::ranges::unique(elements_);
  elements_.erase(repeated.begin(), repeated.end());
  return true;
}

bool StressTransformation::transformAll() {
  // The records of a result case lie together, so it goes through many elements at a time.
  constexpr std::size_t elementsAtATime = 4096;
  std::vector<Element> block;
  for (std::size_t next = 0; next < elements_.size();) {
    block.clear();
    for (; next < elements_.size() && block.size() < elementsAtATime; ++next) {
      constexpr int notRead = -1;
      // When ITYP0 still holds this mark after the call, the element counts as missing.
      ElementNodes nodes{.ITYP0 = notRead};
      (void)GELNOD(elements_[next], 1, nodes);  // the nodes of a type need not be known
      if (nodes.ITYP0 == notRead) {
        missingElements_.insert(elements_[next]);
      } else {
        block.push_back({elements_[next], nodes.ITYPE, {}});
      }
    }
    for (const auto& [resultCase, complexFlag] : resultCases_) {
      // Leaves error_ without a status, so TRSTRS ends with -1 and prints no error.
      if (TRMNAT()) return false;
      for (Element& element : block) {
        if (!transformRecord(resultCase, complexFlag, element)) return false;
      }
    }
    // Has to wait until the block has gone through all result cases, when uses_ is final for its
    // elements.
    for (const Element& element : block)
      if (!dropUnusedPoints(element)) return false;
  }
  return true;
}

// The points before, when no result has them any more; and the new ones, when none has come to
// them.
bool StressTransformation::dropUnusedPoints(const Element& element) {
  for (const ElementPoints& points : element.points) {
    if (!points.isUsable) continue;
    for (const int alternative : {points.alternative, turnedAlternative(points.alternative)}) {
      // An alternative not met so far counts as 0. Old points stay while some other result still
      // names them; new ones go when no stress record was moved to them, for example because its
      // length did not fit.
      if (uses_[pointsKey(element.number, alternative)] > 0) continue;
      int released = 0;
      const int status = DREC73("RDPOINTS", released, std::array{alternative, element.number}, 2);
      if (status < 0) return fail("RDPOINTS", element.number, status);
    }
  }
  return true;
}

bool StressTransformation::fetchStresses(int resultCase, int element, bool& isThere) {
  const std::array references = {resultCase, element};
  // A record too long for the buffer is read again with twice the room: 1024, 2048, 4096 numbers.
  // The buffer keeps its size for later records.
  for (;;) {
    int length = 0;
    const int status = GRES73_R("RVSTRESS", length, references, 2, stresses_, stresses_.size());
    if (status == recordLongerThanBuffer) {
      stresses_.resize(2 * stresses_.size());
      continue;
    }
    isThere = status != referenceOutsideTable && status != recordNotEstablished &&
              status != noPointerTable;
    return status >= 0 || fail("RVSTRESS", element, status);
  }
}

bool StressTransformation::findComponents(int element, int reference,
                                          const std::vector<int>*& codes) {
  // Pointers to elements of an unordered_map stay valid when it grows, so the caller may go on
  // using the codes.
  const auto [known, isNew] = components_.try_emplace(reference);
  codes = &known->second;
  if (!isNew) return true;
  const int status = KIFRDC("RDSTRESS", reference, known->second);
  return status == 0 || fail("RDSTRESS", element, status);
}

// The first time, the element gets a new alternative with the new axes.
bool StressTransformation::findPoints(Element& element, int alternative,
                                      const ElementPoints*& points) {
  for (const ElementPoints& known : element.points) {
    points = &known;
    if (known.alternative == alternative) return true;
  }
  // May move the earlier entries, so a pointer handed out before is no longer valid.
  ElementPoints& added = element.points.emplace_back();
  added.alternative = alternative;
  points = &added;
  Record record;
  const int status = fetchWhole("RDPOINTS", {alternative, element.number}, record);
  if (status < 0) return fail("RDPOINTS", element.number, status);
  // Points that cannot be used stay in the list, so the next result case finds the answer without
  // another read.
  added.isUsable = status == 0 && isWhole(record);
  if (!added.isUsable) return true;

  const StressPointLayout layout = stressPointLayout(record);
  int before = 0, systems = 0;
  LOCAXS(element.number, system_.kind, layout.points, before, system_.P1, system_.P2, system_.P3,
         record, systems, added.turns);
  // base() leaves out the systems, so the old layout still serves: with 4 points on 4 places it is
  // 9 + 12 + 4 = 25, and four systems give 61.
  int length = static_cast<int>(layout.base()) + 9 * systems;
  record.set(1, length);
  // The new number makes this a second record beside the old one, which other results may still
  // need.
  record.set(2, turnedAlternative(alternative));
  record.set(5, element.type);
  record.set(8, systems);
  const int stored = PRES73_R("RDPOINTS", length, record.cells(), length);
  return stored >= 0 || fail("RDPOINTS", element.number, stored);
}

bool StressTransformation::leaveAsItIs(Obstacle why, int resultCase, int element) {
  UntransformedRecords& records = untransformed_[static_cast<std::size_t>(why)];
  // The old count is compared, so the first record sets the count to 1 and is remembered for the
  // report; later ones are just counted.
  if (records.count++ == 0) records = {1, resultCase, element};
  return true;
}

bool StressTransformation::transformRecord(int resultCase, int complexFlag, Element& element) {
  bool isThere = false;
  if (!fetchStresses(resultCase, element.number, isThere)) return false;
  if (!isThere) return true;
  const int alternative = nearestInteger(stresses_[3]), reference = nearestInteger(stresses_[4]);
  const std::vector<int>* codes = nullptr;
  if (!findComponents(element.number, reference, codes)) return false;
  const auto leave = [&](Obstacle why) { return leaveAsItIs(why, resultCase, element.number); };
  // Comes before the length is checked, as that calculation takes complexFlag + 1 parts for each
  // component.
  if (complexFlag != 0 && complexFlag != 1) return leave(Obstacle::OtherValues);
  if (const Obstacle why = obstacleOf(*codes); why != Obstacle::None) return leave(why);
  const ElementPoints* points = nullptr;
  if (!findPoints(element, alternative, points)) return false;
  if (!points->isUsable) return leave(Obstacle::NoPoints);
  const std::size_t values =
      points->turns.size() * codes->size() * static_cast<std::size_t>(complexFlag + 1);
  // Four points with six complex components have 48 values, so number 1 must be 53. TRTENS relies
  // on this when it reads the values.
  if (static_cast<std::size_t>(nearestInteger(stresses_[0])) != firstValue - 1 + values)
    return leave(Obstacle::OtherLength);
  ++turned_;
  if (std::ranges::any_of(*codes, isInvariantStress)) ++withInvariants_;

  int dimension = 0;
  TRTENS(element.number, alternative, points->turns.size(), *codes, dimension, complexFlag,
         std::span(stresses_).subspan(firstValue - 1), result_, points->turns);
  // Six components for each point come back, however many went in: left out invariants can make
  // the record shorter, and a definition with fewer components makes it longer.
  int length = firstValue - 1 + result_.size();
  if (std::ssize(stresses_) < length) stresses_.resize(length);
  stresses_[0] = static_cast<float>(length);
  stresses_[3] = static_cast<float>(turnedAlternative(alternative));
  stresses_[4] = static_cast<float>(place_.reference);
  std::ranges::copy(result_, stresses_.begin() + firstValue - 1);
  // Moves one use from the old points to the new ones; dropUnusedPoints decides by these counts.
  --uses_[pointsKey(element.number, alternative)];
  ++uses_[pointsKey(element.number, turnedAlternative(alternative))];
  const int status =
      PREM73_R("RVSTRESS", length, std::array{resultCase, element.number}, 2, 1, stresses_, length);
  return status >= 0 || fail("RVSTRESS", element.number, status);
}

bool StressTransformation::countStrays(int records) {
  int met = turned_;
  for (const UntransformedRecords& kept : untransformed_) met += kept.count;
  // Nothing is left over when the counts agree, which saves reading through the group again.
  if (met >= records) return true;
  error_ = forEachRecord("RVSTRESS", [&](const ResultHead& head) -> TransferError {
    const bool isMet =
        std::ranges::binary_search(elements_, head.element) &&
        !missingElements_.contains(head.element) &&
        std::ranges::binary_search(resultCases_, head.resultCase, {}, &std::pair<int, int>::first);
    if (!isMet) (void)leaveAsItIs(Obstacle::NotInModel, head.resultCase, head.element);
    return {};
  });
  return error_.status == 0;
}

bool StressTransformation::dropOtherDefinition(int records) {
  // A record that was not turned may still name the other definition, so it is deleted only when
  // as many were turned as there are.
  if (!otherPlace_.isStored || turned_ < records) return true;
  int released = 0;
  const int status = DREC73("RDSTRESS", released, std::array{otherPlace_.reference}, 1);
  return status >= 0 || fail("RDSTRESS", 0, status);
}

void StressTransformation::reportInvariants() const {
  if (withInvariants_ == 0) return;
  say(asNote,
      {"NOTE: SIGEQU AND SIGP1 TO SIGP3 OF $$$$$$$$ STRESS RECORDS ARE LEFT OUT.",
       "      THEY FOLLOW FROM THE OTHER COMPONENTS."},
      withInvariants_);
}

void StressTransformation::reportUntransformed() const {
  for (std::size_t why = 1; why < untransformed_.size(); ++why) {
    const UntransformedRecords& records = untransformed_[why];
    if (records.count == 0) continue;
    // Equivalent and principal stresses are the same in all axes.
    const bool isSame = static_cast<Obstacle>(why) == Obstacle::NoTensor;
    say(isSame ? asHarmless : asLost(records.count),
        {"WARNING: $$$$$$$$ STRESS RECORDS KEEP THEIR AXES AND COMPONENTS.", obstacleTexts[why],
         "The first one: result case reference $$$$$$, internal element $$$$$$$$"},
        records.count, records.firstCase, records.firstElement);
  }
}

int reportError(const TransferError& error) {
  say(asError,
      {"ERROR READING CARD: $$$$$$$$ IN S/R FVSTRS.", "INTERNAL ELEMENT: $$$$$$, ERROR STATUS=  -1",
       "{}"},
      error.group, error.element, ETXT73(error.status));
  return -1;
}

// The constructor starts the measurement and report() ends it, so the object has to be made before
// the work.
struct Stopwatch {
  float clock = 0, processor = 0, channel = 0;
  Stopwatch() { TIMU00(clock, processor, channel, 0); }
  void report() {
    TIMU00(clock, processor, channel, 1);
    MSGPUT("... STRESS TRANSFORMATION TIME.   ");
    for (const float seconds : {clock, processor}) MSGADDREA(5, seconds, "Pretty", 3);
    MSGUSE(asText);
  }
};

}  // namespace

int RECCNT(std::string_view NAME, int& NREC, int& LARGEST) {
  const GroupSize size = groupSize(NAME);
  NREC = size.records;
  LARGEST = size.highest[0];
  return size.status;
}

int checkStresses(int& records) {
  records = 0;
  std::unordered_set<int> definitions;
  const TransferError error =
      forEachRecord("RVSTRESS", [&](const ResultHead& head) -> TransferError {
        ++records;
        int definition = head.definition;
        // Reads a definition the first time that a record names it; a status other than 0 ends the
        // walk.
        if (!definitions.insert(definition).second) return {};
        std::vector<int> codes;
        return {"RDSTRESS", head.element, KIFRDC("RDSTRESS", definition, codes)};
      });
  return error.status == 0 ? 0 : reportError(error);
}

int TRSTRS(int NRES, int NPT, int KIND, int ISET, std::span<const float> P1,
           std::span<const float> P2, std::span<const float> P3) {
  int records = 0, largest = 0;
  const int counted = RECCNT("RVSTRESS", records, largest);
  if (counted < 0) return reportError({"RVSTRESS", 0, counted});
  if (records == 0) {
    // A positive status is no error here: there is just nothing to turn.
    if (counted == 0) return 0;
    say(asText, "RETURN FROM TRSTRS.");
    return 0;
  }
  say(asText, "------ TRANSFORMATION -------------");
  Stopwatch time;
  int elements = 0;
  // Overwrites the largest reference of the stress records with the highest element number, the
  // limit for findElements.
  if (const int status = RECCNT("GELMNT1", elements, largest); status != 0)
    return reportError({"GELMNT1", 0, status});

  StressTransformation transformation({KIND, P1, P2, P3}, NPT);
  // Each step uses what earlier ones left, and the first false ends the chain. The definition is
  // stored before a turned record names it. With a set, the last two steps are skipped, as the
  // records of other elements were not visited.
  const bool isDone =
      transformation.readResultCases(NRES) && transformation.findElements(largest, ISET) &&
      transformation.findDefinitions() && transformation.numberAlternatives() &&
      transformation.storeDefinition() && transformation.transformAll() &&
      (ISET > 0 ||
       (transformation.countStrays(records) && transformation.dropOtherDefinition(records)));
  if (!isDone && transformation.error().status == 0) return -1;
  // Comes before the error, so the user also learns of the records counted up to then.
  transformation.reportUntransformed();
  transformation.reportInvariants();
  if (!isDone) return reportError(transformation.error());
  WRDATE();
  time.report();
  return 0;
}

// The first two arguments are not used. VALUES holds CODES.size() components for each point, OUT
// six, and TMAT needs a matrix for each point. IDIM becomes 3 when there are three cylindrical
// codes and is otherwise left as it came.
void TRTENS(int, int, int NSP, std::span<const int> CODES, int& IDIM, int ICPX,
            std::span<const float> VALUES, std::vector<float>& OUT, std::span<const Matrix3> TMAT) {
  const auto isPolar = [](int code) { return code == sigrr || code == taurz || code == hoop; };
  if (std::ranges::count_if(CODES, isPolar) == 3) IDIM = 3;

  const TensorPlaces places = tensorPlaces(CODES);
  const auto parts = static_cast<std::size_t>(ICPX + 1), width = CODES.size() * parts,
             points = static_cast<std::size_t>(std::max(NSP, 0));
  OUT.resize(points * tensorSize * parts);
  Matrix3 S{}, R{};
  std::array<float, 3> work{};
  for (std::size_t point = 0; point < points; ++point) {
    // Turning is linear, so the real and the imaginary part can be turned one after the other as
    // tensors of their own.
    for (std::size_t part = 0; part < parts; ++part) {
      // The parts of a component lie side by side: with six complex components, part 1 of place 2
      // at point 1 is at 1 * 12 + 2 * 2 + 1 = 17. A component that the definition lacks counts as
      // 0.
      const auto value = [&](std::size_t component) {
        const int place = places[component];
        return place < 0 ? 0.0F
                         : VALUES[point * width + static_cast<std::size_t>(place) * parts + part];
      };
      const float xy = value(3), xz = value(4), yz = value(5);
      S = {value(0), xy, xz, xy, value(1), yz, xz, yz, value(2)};
      SYMPRD(TMAT[point], 3, 3, 3, S, 3, work, R, 3, 1);
      // R is stored by columns, so R[3], R[6] and R[7] are xy, xz and yz.
      const std::array<float, tensorSize> turned = {R[0], R[4], R[8], R[3], R[6], R[7]};
      for (std::size_t i = 0; i < turned.size(); ++i)
        OUT[(point * tensorSize + i) * parts + part] = turned[i];
    }
  }
}

}  // namespace quandel
