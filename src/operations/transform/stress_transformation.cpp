#include "operations/transform/stress_transformation.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "database/results/delete_records.h"
#include "database/results/fetch_record.h"
#include "database/results/pointer_tables.h"
#include "database/results/result_status.h"
#include "database/results/store_part.h"
#include "database/results/store_record.h"
#include "database/storage/time_reports.h"
#include "foundation/elements/result_components.h"
#include "foundation/messages/message_library.h"
#include "kiftool/result_definitions.h"
#include "kiftool/result_records.h"
#include "kiftool/whole_record.h"
#include "operations/transform/element_node_order.h"
#include "operations/transform/element_sets.h"
#include "operations/transform/matrix_kernels.h"
#include "workspace/file_choices.h"
#include "workspace/run_outcome.h"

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

// What the values of a transformed record are.
struct Definition {
  int reference;
  std::array<int, tensorSize> codes;
};
constexpr Definition cartesian = {96, {sigxx, sigyy, sigzz, tauxy, tauxz, tauyz}};
constexpr Definition polar = {97, {sigrr, hoop, sigzz, tauxy, taurz, tauyz}};

// Place in a point's values of each tensor component, -1 without one.
using TensorPlaces = std::array<int, tensorSize>;
TensorPlaces tensorPlaces(std::span<const int> codes) {
  TensorPlaces places;
  places.fill(-1);
  const auto find = [&](int code, std::size_t component) {
    const auto last = std::find(codes.rbegin(), codes.rend(), code);
    if (last != codes.rend()) places[component] = static_cast<int>(codes.rend() - last) - 1;
  };
  for (int code = sigxx; code <= tauyz; ++code) find(code, static_cast<std::size_t>(code - 1));
  find(sigrr, 0);
  find(hoop, 1);
  find(taurz, 4);
  return places;
}

bool hasTensor(std::span<const int> codes) {
  return std::ranges::any_of(tensorPlaces(codes), [](int place) { return place >= 0; });
}

// Why a stress record keeps the axes that it has.
enum class Obstacle { None, NoPoints, NoTensor, BeamStresses, OtherLength, OtherValues };
constexpr std::array<std::string_view, 6> obstacleTexts = {
    "",
    "Their stress points are not defined.",
    "They hold no component of the stress tensor.",
    "They hold bending, shear or torsion stresses of beams, which have no other axes.",
    "Their number of values does not fit their stress points.",
    "Their result case is neither real nor complex."};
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
  std::string_view group;
  int element = 0, status = 0;
};

struct System {
  int kind;
  std::span<const float> P1, P2, P3;
};

class StressTransformation {
 public:
  StressTransformation(const System& system, int alternatives)
      : system_(system),
        alternatives_(alternatives),
        definition_(system.kind == cartesianSystem ? cartesian : polar) {}

  // The steps, in this order. False: a transfer failed, which error() tells.
  bool storeDefinition();
  bool readResultCases(int highest);
  bool findElements(int count, int set);
  bool transformAll();
  // Deletes the definition of the other kind of system when nothing refers to it any more.
  bool dropOtherDefinition();

  void reportUntransformed() const;
  const TransferError& error() const { return error_; }

 private:
  bool fail(std::string_view group, int element, int status) {
    error_ = {group, element, status};
    return false;
  }
  bool transformRecord(int resultCase, int complexFlag, Element& element);
  bool fetchStresses(int resultCase, int element, bool& isThere);
  bool findComponents(int element, int reference, const std::vector<int>*& codes);
  bool findPoints(Element& element, int alternative, const ElementPoints*& points);
  bool leaveAsItIs(Obstacle why, int resultCase, int element);

  System system_;
  int alternatives_;
  const Definition& definition_;
  std::vector<std::pair<int, int>> resultCases_;  // reference, complex flag
  std::vector<int> elements_;
  std::unordered_map<int, std::vector<int>> components_;  // of each definition met
  std::array<UntransformedRecords, obstacleTexts.size()> untransformed_{};
  bool metOtherDefinition_ = false, passedElement_ = false;
  std::vector<float> stresses_ = std::vector<float>(1024);  // the record being transformed
  std::vector<float> result_;
  TransferError error_;
};

bool StressTransformation::storeDefinition() {
  std::vector<float> record = {3 + tensorSize, static_cast<float>(definition_.reference),
                               tensorSize};
  record.insert(record.end(), definition_.codes.begin(), definition_.codes.end());
  int length = record.size();
  const int status = PRES73_R("RDSTRESS", length, record, length);
  return status >= 0 || fail("RDSTRESS", 0, status);
}

// Combined ones have no records of their own: their values are formed from those of the others.
bool StressTransformation::readResultCases(int highest) {
  Record record;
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
      ElementNodes nodes;
      if (GELNOD(elements_[next], 1, nodes) == 0) {
        block.push_back({elements_[next], nodes.ITYPE, {}});
      } else {
        passedElement_ = true;
      }
    }
    for (const auto& [resultCase, complexFlag] : resultCases_) {
      for (Element& element : block) {
        if (!transformRecord(resultCase, complexFlag, element)) return false;
      }
    }
  }
  return true;
}

bool StressTransformation::fetchStresses(int resultCase, int element, bool& isThere) {
  const std::array references = {resultCase, element};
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
  ElementPoints& added = element.points.emplace_back();
  added.alternative = alternative;
  points = &added;
  Record record;
  const int status = fetchWhole("RDPOINTS", {alternative, element.number}, record);
  if (status < 0) return fail("RDPOINTS", element.number, status);
  added.isUsable = status == 0 && isWhole(record);
  if (!added.isUsable) return true;

  const StressPointLayout layout = stressPointLayout(record);
  int before = 0, systems = 0;
  LOCAXS(element.number, system_.kind, layout.points, before, system_.P1, system_.P2, system_.P3,
         record, systems, added.turns);
  int length = static_cast<int>(layout.base()) + 9 * systems;
  record.set(1, length);
  record.set(2, alternative + alternatives_);
  record.set(5, element.type);
  record.set(8, systems);
  const int stored = PRES73_R("RDPOINTS", length, record.cells(), length);
  return stored >= 0 || fail("RDPOINTS", element.number, stored);
}

bool StressTransformation::leaveAsItIs(Obstacle why, int resultCase, int element) {
  UntransformedRecords& records = untransformed_[static_cast<std::size_t>(why)];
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
  if (complexFlag != 0 && complexFlag != 1) return leave(Obstacle::OtherValues);
  if (std::ranges::any_of(*codes, isBeamStress)) return leave(Obstacle::BeamStresses);
  if (!hasTensor(*codes)) return leave(Obstacle::NoTensor);
  const ElementPoints* points = nullptr;
  if (!findPoints(element, alternative, points)) return false;
  if (!points->isUsable) return leave(Obstacle::NoPoints);
  const std::size_t values =
      points->turns.size() * codes->size() * static_cast<std::size_t>(complexFlag + 1);
  if (static_cast<std::size_t>(nearestInteger(stresses_[0])) != firstValue - 1 + values)
    return leave(Obstacle::OtherLength);
  metOtherDefinition_ |= reference != definition_.reference &&
                         (reference == cartesian.reference || reference == polar.reference);

  int dimension = 0;
  TRTENS(element.number, alternative, points->turns.size(), *codes, dimension, complexFlag,
         std::span(stresses_).subspan(firstValue - 1), result_, points->turns);
  int length = firstValue - 1 + result_.size();
  if (std::ssize(stresses_) < length) stresses_.resize(length);
  stresses_[0] = static_cast<float>(length);
  stresses_[3] = static_cast<float>(alternative + alternatives_);
  stresses_[4] = static_cast<float>(definition_.reference);
  std::ranges::copy(result_, stresses_.begin() + firstValue - 1);
  const int status =
      PREM73_R("RVSTRESS", length, std::array{resultCase, element.number}, 2, 1, stresses_, length);
  return status >= 0 || fail("RVSTRESS", element.number, status);
}

bool StressTransformation::dropOtherDefinition() {
  const bool isComplete =
      !passedElement_ && std::ranges::all_of(untransformed_, [](const UntransformedRecords& some) {
        return some.count == 0;
      });
  if (!metOtherDefinition_ || !isComplete) return true;
  const int other =
      definition_.reference == cartesian.reference ? polar.reference : cartesian.reference;
  int released = 0;
  const int status = DREC73("RDSTRESS", released, std::array{other}, 1);
  return status >= 0 || fail("RDSTRESS", 0, status);
}

void StressTransformation::reportUntransformed() const {
  for (std::size_t why = 1; why < untransformed_.size(); ++why) {
    const UntransformedRecords& records = untransformed_[why];
    if (records.count == 0) continue;
    say(asWarning,
        {"WARNING: $$$$$$$$ STRESS RECORDS KEEP THEIR AXES AND COMPONENTS.", obstacleTexts[why],
         "The first one: result case reference $$$$$$, internal element $$$$$$$$"},
        records.count, records.firstCase, records.firstElement);
    noteFailedCommand();
  }
}

int reportError(const TransferError& error) {
  say(asError,
      {"ERROR READING CARD: $$$$$$$$ IN S/R FVSTRS.", "INTERNAL ELEMENT: $$$$$$, ERROR STATUS=  -1",
       "{}"},
      error.group, error.element, ETXT73(error.status));
  return -1;
}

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

int checkStresses(int& RECORDS) {
  RECORDS = 0;
  const KnownGroup known = IDGR73("RVSTRESS");
  if (known.group == nullptr) return 0;
  constexpr std::size_t inFront = 5;  // length, result case, element, stress points, definition
  std::unordered_set<int> definitions;
  DataGroup& group = *known.group;
  for (std::int64_t entry = 0; (entry = nextFilledEntry(group, entry + 1)) != 0; ++RECORDS) {
    std::array<float, inFront> numbers{};
    const References references = entryReferences(group, entry);
    const int element = references[1];
    if (!readNumbers(group, readEntry(group, entry), 1, std::span<float>(numbers)))
      return reportError({"RVSTRESS", element, -recordNotRead});
    if (numbers[0] < inFront || nearestInteger(numbers[1]) != references[0] ||
        nearestInteger(numbers[2]) != references[1])
      return reportError({"RVSTRESS", element, -recordDestroyed});
    int definition = nearestInteger(numbers[inFront - 1]);
    if (!definitions.insert(definition).second) continue;
    std::vector<int> codes;
    if (const int status = KIFRDC("RDSTRESS", definition, codes); status != 0)
      return reportError({"RDSTRESS", element, status});
  }
  return storageFailed() ? reportError({"RVSTRESS", 0, -pointerTableNotRead}) : 0;
}

int TRSTRS(int NRES, int NPT, int KIND, int ISET, std::span<const float> P1,
           std::span<const float> P2, std::span<const float> P3) {
  int records = 0, largest = 0;
  const int counted = RECCNT("RVSTRESS", records, largest);
  if (counted < 0) return reportError({"RVSTRESS", 0, counted});
  if (records == 0) {
    if (counted == 0) return 0;
    say(asText, "RETURN FROM TRSTRS.");
    return 0;
  }
  say(asText, "------ TRANSFORMATION -------------");
  Stopwatch time;
  if (const int elements = RECCNT("GELMNT1", records, largest); elements != 0)
    return reportError({"GELMNT1", 0, elements});

  StressTransformation transformation({KIND, P1, P2, P3}, NPT);
  const bool isDone = transformation.readResultCases(NRES) &&
                      transformation.findElements(largest, ISET) &&
                      transformation.storeDefinition() && transformation.transformAll() &&
                      (ISET > 0 || transformation.dropOtherDefinition());
  transformation.reportUntransformed();
  if (!isDone) return reportError(transformation.error());
  WRDATE();
  time.report();
  return 0;
}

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
    for (std::size_t part = 0; part < parts; ++part) {
      const auto value = [&](std::size_t component) {
        const int place = places[component];
        return place < 0 ? 0.0F
                         : VALUES[point * width + static_cast<std::size_t>(place) * parts + part];
      };
      const float xy = value(3), xz = value(4), yz = value(5);
      S = {value(0), xy, xz, xy, value(1), yz, xz, yz, value(2)};
      SYMPRD(TMAT[point], 3, 3, 3, S, 3, work, R, 3, 1);
      const std::array<float, tensorSize> turned = {R[0], R[4], R[8], R[3], R[6], R[7]};
      for (std::size_t i = 0; i < turned.size(); ++i)
        OUT[(point * tensorSize + i) * parts + part] = turned[i];
    }
  }
}

}  // namespace quandel
