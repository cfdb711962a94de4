/*
 * Gives the result cases of one superelement other references, in the data groups filed under them
 * and in records that name them. moveCases makes the superelement current, CaseMoves turns the
 * mapping into ordered steps, and run goes through the datatypes: first the records that stand
 * under a moved number, then the references inside the group's records. The superelement is saved
 * after all groups have succeeded; otherwise notWritten comes back and the save is left out.
 */
#include "operations/copy/moved_cases.h"

#include <algorithm>
#include <set>
#include <span>
#include <utility>
#include <vector>

#include "database/results/pointer_tables.h"
#include "database/results/record_changes.h"
#include "database/results/records_aside.h"
#include "database/results/result_status.h"
#include "kiftool/record_reader.h"
#include "kiftool/record_references.h"
#include "kiftool/result_records.h"
#include "operations/copy/result_case_names.h"
#include "operations/result_cases.h"

namespace quandel {
namespace {

constexpr ServiceStatus notWritten{-recordNotWritten, "PRES73"};

// One move after the other, each to a place that is free by then. Of those that go round in a
// circle one steps aside first.
struct Step {
  enum Kind { Move, StepAside, ComeBack } kind;
  int from, to;
};
// Follows a chain until its target is not moved itself or was handled before, then lists the moves
// from the far end, so that each place is vacated before it is filled. {1 to 2, 2 to 3} gives the
// chain 1, 2 and the steps 2 to 3, 1 to 2.
std::vector<Step> inOrder(const std::map<int, int>& moves) {
  std::vector<Step> steps;
  std::set<int> done;
  for (const auto& [first, next] : moves) {
    if (!done.insert(first).second) continue;
    std::vector<int> chain = {first};
    int to = next;
    while (moves.contains(to) && done.insert(to).second) {
      chain.push_back(to);
      to = moves.at(to);
    }
    // With {1 to 2, 2 to 1} the chain is 1, 2 and `to` is back at 1: 1 steps aside, 2 goes to 1,
    // then the former 1 comes back as 2. The loop below leaves out index 0 of a circle, as
    // StepAside and ComeBack do that move.
    const bool isCircle = to == first;
    if (isCircle) steps.push_back({Step::StepAside, first, next});
    for (std::size_t i = chain.size(); i-- > (isCircle ? 1 : 0);)
      steps.push_back({Step::Move, chain[i], moves.at(chain[i])});
    if (isCircle) steps.push_back({Step::ComeBack, first, next});
  }
  return steps;
}

// In the current superelement.
class CaseMoves {
 public:
  CaseMoves(const std::map<int, int>& moves, WavesOfCases waves) : cases_(moves) {
    for (const auto& move : moves) {
      // Under Stay waves_ remains empty, and keys of waves and load cases then find no moves.
      if (waves == WavesOfCases::GoAlong && isOwnWave(move.first)) waves_.insert(move);
    }
    caseSteps_ = inOrder(cases_);
    waveSteps_ = inOrder(waves_);
  }

  bool run() {
    for (const Datatype& datatype : KIFDICT()) {
      DataGroup* const group = filledInputGroup(datatype.name);
      if (group == nullptr) continue;
      // Keys below `references` are those that the group files its records under, and moveRecords
      // handles them. The keys behind them and the cross references are plain numbers inside the
      // records. Going through all records for those is worth it just when one of them can name a
      // moved case.
      const std::size_t references =
          std::min<std::size_t>(group->references(), datatype.keys.size());
      for (std::size_t i = 0; i < references; ++i) {
        if (!moveRecords(*group, datatype.keys[i], i)) return false;
      }
      const auto isMoved = [&](const DatatypeKey& key) { return !movesOf(key).empty(); };
      const bool refers = std::ranges::any_of(datatype.crossReferences, isMoved) ||
                          std::ranges::any_of(datatype.keys.subspan(references), isMoved);
      if (refers && !changeReferring(*group, datatype, datatype.keys.first(references)))
        return false;
    }
    return true;
  }

 private:
  const std::map<int, int>& movesOf(const DatatypeKey& key) const {
    if (key.kind == referenceKind::resultCase) return cases_;
    const bool isOfWave = key.kind == referenceKind::wave || key.kind == referenceKind::loadCase;
    return isOfWave ? waves_ : none_;
  }

  bool moveRecords(DataGroup& group, const DatatypeKey& key, std::size_t place) const {
    const auto& moves = movesOf(key);
    if (moves.empty()) return true;
    std::vector<RecordAside> records, waiting;
    // movesOf returns a member by reference, so the address tells which steps belong to the
    // mapping.
    for (const Step& step : &moves == &cases_ ? caseSteps_ : waveSteps_) {
      // inOrder closes a circle before it begins the next chain, so one list of waiting records is
      // enough. The exchange leaves it empty for the next circle.
      if (step.kind == Step::ComeBack) {
        if (!putBack(group, std::exchange(waiting, {}))) return false;
        continue;
      }
      records.clear();
      if (!setAside(group, place, step.from, records)) return false;
      const float number = static_cast<float>(step.to);
      for (RecordAside& one : records) {
        one.references[place] = step.to;
        // The number stands in the record as well as in the reference that it is filed under; both
        // must change, in all records of the chain.
        for (std::int64_t record = one.record; record > 0; record = nextInChain(group, record)) {
          if (!writeNumbers(group, record, key.position, std::span(&number, 1))) return false;
        }
      }
      if (step.kind == Step::StepAside) {
        std::swap(waiting, records);
      } else if (!putBack(group, records)) {
        return false;
      }
    }
    return true;
  }

  // Records of others, such as combinations, that name the cases. OWN: what is done.
  bool changeReferring(DataGroup& group, const Datatype& datatype,
                       std::span<const DatatypeKey> own) const {
    std::vector<float> numbers;
    // Entries count from 1, and 0 ends the walk. The first number of a record is its length, so it
    // is read alone before the whole record.
    for (std::int64_t entry = 0; (entry = nextFilledEntry(group, entry + 1)) != 0;) {
      for (std::int64_t record = readEntry(group, entry); record > 0;
           record = nextInChain(group, record)) {
        float count = 0;
        if (!readNumbers(group, record, 1, std::span(&count, 1))) return false;
        // A damaged record may begin with any number.
        numbers.resize(std::clamp(nearestInteger(count), 1, largestRecordNumber));
        if (!readNumbers(group, record, 1, std::span(numbers))) return false;
        bool isWritten = true, isChanged = false;
        forEachReference(
            datatype, std::span<const float>(numbers),
            [&](const DatatypeKey& key, const float& number) {
              // `own` is a part of datatype.keys, so keys are compared by address. moveRecords has
              // already rewritten these numbers: with 1 to 2 and 2 to 3, a second pass would make
              // 3 of a former 1.
              const bool isOwn =
                  std::ranges::any_of(own, [&](const DatatypeKey& one) { return &one == &key; });
              const auto& moves = movesOf(key);
              const auto move = isOwn ? moves.end() : moves.find(nearestInteger(number));
              if (move == moves.end()) return;
              const float to = static_cast<float>(move->second);
              isChanged = true;
              // The distance from the start of `numbers` counts from 0, positions in a record from
              // 1.
              isWritten = isWritten && writeNumbers(group, record, &number - numbers.data() + 1,
                                                    std::span(&to, 1));
            });
        if (!isWritten) return false;
        if (isChanged) noteChange(group, entry);
      }
    }
    // The walk yields record numbers and no status, so failures of the storage are asked for at
    // its end.
    return !storageFailed();
  }

  std::map<int, int> cases_, waves_, none_;
  std::vector<Step> caseSteps_, waveSteps_;
};

}  // namespace

// A stored wave counts as the case's own if no combination can be fetched for the number, if that
// has no loads, or if its loads include the number itself. Case 7 whose loads are 12 alone has a
// wave record, but it is not its own.
bool isOwnWave(int reference) {
  StoredRecord wave;
  if (wave.read(WDRESREF::datatype, reference) != 0) return false;
  // COPY may have left a former wave there, whose results have another one now.
  RBLODCMB behind;
  return RecordReader().fetch(behind, {reference}) != 0 || behind.loads.empty() ||
         std::ranges::find(behind.loads, reference, &BasicCase::reference) != behind.loads.end();
}

ServiceStatus moveCases(int file, int superelement, const std::map<int, int>& moves,
                        WavesOfCases waves) {
  if (moves.empty()) return {};
  if (const ServiceStatus failure = useSuperelement(file, superelement)) return failure;
  return CaseMoves(moves, waves).run() ? saveSuperelementData(superelement) : notWritten;
}

}  // namespace quandel
