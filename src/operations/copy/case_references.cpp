#include "operations/copy/case_references.h"

#include <algorithm>
#include <array>
#include <set>

#include "database/results/delete_records.h"
#include "database/results/pointer_tables.h"
#include "database/results/records_aside.h"
#include "database/results/result_status.h"
#include "kiftool/record_references.h"
#include "operations/copy/copy_portions.h"
#include "operations/copy/result_case_names.h"
#include "operations/known_cases.h"
#include "operations/result_case_numbers.h"

namespace quandel {
namespace {

constexpr ServiceStatus notWritten{-recordNotWritten, "PRES73"};

// All of the current superelement.
bool isWave(int reference) {
  StoredRecord wave;
  return wave.read(WDRESREF::datatype, reference) == 0;
}
bool hasHiddenLoads() {
  return std::ranges::any_of(KIFDICT(), [](const Datatype& datatype) {
    return hidesReferences(datatype, referenceKind::loadCase) &&
           filledInputGroup(datatype.name) != nullptr;
  });
}
class CaseMove {
 public:
  CaseMove(int from, int to) : from_(from), to_(static_cast<float>(to)), isWave_(isWave(from)) {}

  bool run() {
    for (const Datatype& datatype : KIFDICT()) {
      DataGroup* const group = filledInputGroup(datatype.name);
      if (group == nullptr) continue;
      for (std::size_t i = 0; i < datatype.keys.size(); ++i) {
        const bool isReference = static_cast<int>(i) < group->references();
        if (isReference && isMoved(datatype.keys[i]) && !moveRecords(*group, datatype.keys[i], i))
          return false;
      }
      if (std::ranges::any_of(datatype.crossReferences,
                              [&](const DatatypeKey& key) { return isMoved(key); }) &&
          !changeReferring(*group, datatype))
        return false;
    }
    return true;
  }

 private:
  bool isMoved(const DatatypeKey& key) const {
    return key.kind == referenceKind::resultCase ||
           (isWave_ && (key.kind == referenceKind::wave || key.kind == referenceKind::loadCase));
  }

  bool moveRecords(DataGroup& group, const DatatypeKey& key, std::size_t place) const {
    std::vector<RecordAside> records;
    if (!setAside(group, place, from_, records)) return false;
    for (RecordAside& one : records) {
      one.references[place] = static_cast<std::int64_t>(to_);
      for (std::int64_t record = one.record; record > 0; record = nextInChain(group, record)) {
        if (!writeNumbers(group, record, key.position, std::span(&to_, 1))) return false;
      }
    }
    return putBack(group, records);
  }

  // Records of others, such as combinations, that name the case.
  bool changeReferring(DataGroup& group, const Datatype& datatype) const {
    std::vector<float> numbers;
    for (std::int64_t entry = 0; (entry = nextFilledEntry(group, entry + 1)) != 0;) {
      for (std::int64_t record = readEntry(group, entry); record > 0;
           record = nextInChain(group, record)) {
        float count = 0;
        if (!readNumbers(group, record, 1, std::span(&count, 1))) return false;
        // A damaged record may begin with any number.
        numbers.resize(std::clamp(nearestInteger(count), 1, largestRecordNumber));
        if (!readNumbers(group, record, 1, std::span(numbers))) return false;
        bool isWritten = true, isChanged = false;
        forEachReference(datatype, std::span<const float>(numbers),
                         [&](const DatatypeKey& key, const float& number) {
                           if (!isMoved(key) || nearestInteger(number) != from_) return;
                           const auto place = &number - numbers.data() + 1;
                           isChanged = true;
                           isWritten =
                               isWritten && writeNumbers(group, record, place, std::span(&to_, 1));
                         });
        if (!isWritten) return false;
        if (isChanged) noteChange(group, entry);
      }
    }
    return !storageFailed();
  }

  int from_;
  float to_;
  bool isWave_;
};

}  // namespace

ServiceStatus moveCase(int FILE, int SUP, int FROM, int TO) {
  if (const ServiceStatus failure = useSuperelement(FILE, SUP)) return failure;
  return CaseMove(FROM, TO).run() ? saveSuperelementData(SUP) : notWritten;
}

ServiceStatus CaseReferences::find(const SuperelementList& there, const std::vector<int>& CHANGED) {
  there_ = there;
  std::vector<int> others;
  for (const int reference : there.all()) {
    const bool isList = there.hasTopAbove() && reference == there.top;
    if (!isList && std::ranges::find(CHANGED, reference) == CHANGED.end())
      others.push_back(reference);
  }
  if (others.empty()) return {};
  if (const ServiceStatus failure = findKnown(file_, others, others_);
      failure || !there.hasTopAbove())
    return failure;
  int top = there.top;
  if (const ServiceStatus failure = useSuperelement(file_, top))
    return isMissing(failure) ? ServiceStatus{} : failure;
  ResultCases* listed = nullptr;
  const ServiceStatus failure = findKnown(file_, std::array{top}, listed);
  for (const auto& [reference, one] : listed->all()) {
    if (hasResults(reference)) ofTop_.set(one);
  }
  return failure;
}

// The same one in all superelements that are changed.
ServiceStatus CaseReferences::findNew(int former, int& reference) {
  if (const auto known = moved_.find(former); known != moved_.end()) {
    reference = known->second;
    return {};
  }
  if (last_ == 0) {
    TakenCaseNumbers taken;
    for (int superelement : there_.all()) {
      const ServiceStatus failure = useSuperelement(file_, superelement);
      if (isMissing(failure)) continue;
      if (failure) return failure;
      if (const int status = taken.addStored(); status < 0) return {status, "GRES73"};
      last_ = std::max(last_, taken.last());
    }
  }
  reference = moved_[former] = ++last_;
  return {};
}

ServiceStatus CaseReferences::settle(int superelement, const RDRESREF& one, ResultCases& OWN) {
  if (others_ == nullptr) return {};
  const RDRESREF *there = others_->at(one.reference), *same = sameCase(*others_, one);
  if (there == nullptr) there = ofTop_.at(one.reference);
  if (same == nullptr) same = sameCase(ofTop_, one);
  // They have neither, or it is the same one.
  if (same == there || (same != nullptr && same->reference == one.reference)) return {};
  ServiceStatus failure = useSuperelement(file_, superelement);
  if (failure) return failure;
  int reference = same == nullptr ? 0 : same->reference;
  const bool hasWave = isWave(one.reference);
  if (hasWave && hasHiddenLoads()) return {};
  const bool isFree = reference > 0 && OWN.at(reference) == nullptr &&
                      !(hasWave && hasCase(loadCasePortion, reference));
  if (!isFree) {
    if (there == nullptr) return {};  // at least no other case has it
    failure = findNew(one.reference, reference);
  }
  if (!failure) failure = moveCase(file_, superelement, one.reference, reference);
  if (failure) return failure;
  RDRESREF moved = one;
  moved.reference = reference;
  OWN.forget(one.reference);
  OWN.set(moved);
  return there == nullptr ? forgetAtTop(one.reference) : ServiceStatus{};
}

// The top superelement lists a case that no other has any more.
ServiceStatus CaseReferences::forgetAtTop(int reference) {
  if (!there_.hasTopAbove()) return {};
  int top = there_.top;
  if (const ServiceStatus failure = useSuperelement(file_, top))
    return isMissing(failure) ? ServiceStatus{} : failure;
  if (hasResults(reference)) return {};
  for (const std::string_view group : {RDRESREF::datatype, CaseNames::group}) {
    int released = 0;
    const int status = DREC73(group, released, std::array{reference}, 1);
    if (status < 0) return {status, "DREC73"};
  }
  return saveSuperelementData(top);
}

}  // namespace quandel
