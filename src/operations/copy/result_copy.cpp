/*
 * Copies the requested result cases, with the load cases they name, from a source file to the
 * destination, one pair of superelements after the other. prepareResults does the looking first:
 * it reads the cases that are there, searches the loads, settles a plan of numbers and only then
 * builds the object that writes. Its run() clears the superelements that get nothing, then gives
 * each remaining pair its descriptions, loads and cases. finish() afterwards settles what can be
 * known only in the end: which loads stay, which numbers change elsewhere and what later copies
 * must know. Requests, planned cases and the state of each case share one index, so the list of
 * requests must keep its order and length meanwhile.
 */
#include <algorithm>
#include <array>
#include <optional>

#include "cmdinput/interrupt_check.h"
#include "database/results/fetch_record.h"
#include "database/storage/md_file_table.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "kiftool/record_reader.h"
#include "operations/copy/case_copy.h"
#include "operations/copy/copied_names.h"
#include "operations/copy/load_cases.h"
#include "operations/copy/loads_found.h"
#include "operations/copy/result_case_names.h"
#include "operations/copy/run_loads.h"
#include "operations/copy/sums_there.h"
#include "operations/known_cases.h"

namespace quandel {
namespace {

void announceCase(const CaseRequest& request) {
  say(asText, {" ", "Copy to destination resultcase: {} {} {}"}, request.wanted.number,
      request.wanted.run, request.replaced.occurrence());
}
void refuseCombination() {
  say(asLost(1), "NOT COPIED: The cases of the combination get other references.");
}

// The cases of a superelement of the source.
struct CasesInSource {
  ResultCases own;
  // Starts at own, and readSource may let it point to a list that is kept elsewhere. A copy of
  // this struct would still point into the first one's own, so pass it by reference.
  ResultCases* all = &own;
  // The top superelement lists those of all others beside these.
  std::optional<std::set<int>> withData;

  // Without withData nothing counts as only listed. With it, a case that is missing from the set
  // has an entry here but no data, and copyCase leaves it out.
  bool isOnlyListed(const RDRESREF& one) const {
    return withData && !withData->contains(one.reference);
  }
};

// The base class is initialised before the members, so it still gets plan.cases before the plan is
// moved into plan_. The order and the list of requests are held by reference and must outlive this
// object.
class ResultCopy : public CaseCopy {
 public:
  // `there`: the cases of all superelements of the destination. `sums`: its combinations, when
  // cases are replaced.
  ResultCopy(const CopyOrder& order, std::span<CopiedPair> pairs, CopyWriter& writer, CasePlan plan,
             const ResultCases& there, std::optional<SumsThere> sums, CopiedNames names,
             LoadsFound loads)
      : CaseCopy(pairs, writer, askedCases(), plan.cases, &there),
        order_(order),
        plan_(std::move(plan)),
        sumsBefore_(std::move(sums)),
        names_(std::move(names)),
        loads_(std::move(loads)) {}

  // A return of false leaves areLoadsWhole_ unset, and finish() then neither renumbers loads in
  // other superelements nor keeps loads that came for no particular case. Skipped pairs are
  // stamped, too, but their cases are passed over.
  bool run() override {
    if (!clearOthers()) return false;
    for (CopiedPair& pair : pairs_) {
      if (pair.isSkipped()) cases_.passOver();
      if (!pair.isSkipped() && !copyInto(pair)) return false;
      writer_.stamp(pair.destination);
    }
    areLoadsWhole_ = true;
    say(asText, {"COPY of results completed.", " "});
    return true;
  }

 private:
  static std::vector<AskedCase> askedCases() {
    std::vector<AskedCase> asked;
    for (const CaseRequest& request : COPYSETTINGS.resultCases.requests)
      asked.push_back({request.source.reference, request.wanted.run, request.wanted.number});
    return asked;
  }

  static std::map<int, int> numbersOf(const LoadPlaces& places) {
    std::map<int, int> numbers;
    for (const auto& [load, place] : places) numbers.emplace(load, place.number);
    return numbers;
  }

  // Turns the search result round, from cases by load to loads by case: load 5 named by cases 1
  // and 2, and load 7 named by case 1, give case 1 the loads 5 and 7, and case 2 the load 5.
  static std::map<int, std::vector<int>> loadsByCase(const LoadsFound& found) {
    std::map<int, std::vector<int>> loads;
    for (const auto& [load, names] : found.namedLoads) {
      for (const int one : names) loads[one].push_back(load);
    }
    return loads;
  }
  // The span points into loadsOfSource_, which never changes after construction. A case that names
  // no loads gives an empty one.
  std::span<const int> loadsOf(const RDRESREF& source) const {
    const auto loads = loadsOfSource_.find(source.reference);
    return loads == loadsOfSource_.end() ? std::span<const int>() : loads->second;
  }

  // Whether a load case had a name before the copy, in any superelement.
  bool isNamed(int file, int load) {
    // The entry is new only when a file is asked for the first time, so its names are searched
    // once. A pointer that stays null means that no load has a name there.
    const auto [names, isNew] = namedLoads_.try_emplace(file, nullptr);
    if (isNew && findAllKnown(file, "COPMEN", names->second) < 0) writer_.endAfterReport();
    return names->second != nullptr && names->second->has(load);
  }
  // What the only load case of a case is called here in the end.
  CaseName nameOfLoad(const RDRESREF& source) {
    const std::span<const int> loads = loadsOf(source);
    // Only a single load can lend its name; with none or several the answer is a name that doesn't
    // exist.
    if (loads.size() != 1) return {};
    const int load = loads.front();
    // The entry is made before the search, so a load without any name is remembered as well and
    // not searched again.
    const auto [known, isNew] = loadNames_.try_emplace(load);
    if (!isNew) return known->second;
    const auto place = plan_.loads.find(load);
    // A load without a place keeps its number: if 12 is planned as 112, its name here is sought
    // under 112, otherwise under 12.
    const int number = place == plan_.loads.end() ? load : place->second.number;
    CaseName& name = known->second;
    ServiceStatus failure;
    // The order decides which name wins: that in the source if the load comes along, then that in
    // the destination, then the one remembered from a load that was replaced under this number.
    if (comingLoads_.contains(load) && isNamed(order_.source, load))
      failure = findLoadName(order_.source, load, name);
    if (!failure && !name.exists && isNamed(copyDestination, number))
      failure = findLoadName(copyDestination, number, name);
    const auto& last = runLoads(copyDestination).lastNames;  // of a load that was replaced
    if (!name.exists && last.contains(number) && comingLoads_.contains(load))
      name = last.at(number);
    if (failure) writer_.fail(failure);
    return name;
  }

  static ResultCases requestedCases() {
    ResultCases requested;
    int place = 0;
    for (const CaseRequest& request : COPYSETTINGS.resultCases.requests) {
      RDRESREF one = request.source;
      // The reference is replaced by the place in the requests, counted from 1. bringsParts
      // subtracts 1 to get the index again, so both must change together.
      one.reference = ++place;
      requested.set(one);
    }
    return requested;
  }

  std::map<int, int> copiedCases() const {  // their references here and in the source
    std::map<int, int> copied;
    for (std::size_t i = 0; i < requests_.size(); ++i) {
      // Only cases that are whole count. If two requests had the same reference here, emplace
      // would keep the first.
      if (cases_.isWhole(i))
        copied.emplace(plan_.cases[i].reference, requests_[i].source.reference);
    }
    return copied;
  }

  void finish() override {
    // This must come first: it fills loadsThatCame_, which noteParted() reads, and when it fails
    // nothing is noted for later copies.
    if (!settleLoads()) return;
    if (areLoadsWhole_ && !renumberInOthers()) return;
    if (areLoadsWhole_) noteLoads();
    if (sumsBefore_) renewSums();
    noteParted();
    for (std::size_t i = 0; i < requests_.size(); ++i) {
      if (!cases_.isWhole(i) || !plan_.cases[i].isNew) continue;
      // The request learns its new reference and places, so that a later copy can tell its own
      // case from one that was there before; copyCase looks at these superelements for mayReplace.
      requests_[i].reference = plan_.cases[i].reference;
      notePlaces(requests_[i].superelements);
    }
  }
  // Loads that came for cases go again when none of these is here; what they replaced comes back.
  bool settleLoads() {
    ServiceStatus failure;
    for (const auto& [load, cases] : plan_.casesOfLoads) {
      // A load for no particular case stays only if run() got through all pairs. Any other stays
      // as soon as one of its cases is whole: with cases 0 and 2, it is kept when 0 failed and 2
      // is whole.
      const bool isWanted =
          cases.empty()
              ? areLoadsWhole_
              : std::ranges::any_of(cases, [&](std::size_t i) { return cases_.isWhole(i); });
      if (isWanted) loadsThatCame_.insert(load);
      // After the first failure nothing more is brought back, but the loop goes on, so that
      // loadsThatCame_ is complete.
      if (!isWanted && !failure) failure = replacedLoads_.bringBack(load);
    }
    if (!failure) failure = replacedLoads_.release();
    if (!failure) return true;
    giveUpCommand();  // the file may hold parts of both
    return writer_.fail(failure);
  }
  // Loads and results that belong together no more: the end of the run tells them.
  void noteParted() {
    // Works on a copy of the plan, from which the loads that settleLoads() took back are removed.
    LoadPlaces brought = plan_.loads;
    std::erase_if(brought, [&](const auto& one) { return !loadsThatCame_.contains(one.first); });
    if (loads_.there != nullptr &&
        !noteBroughtLoads(order_.source, brought, *loads_.there,
                          order_.takesAll ? std::map<int, int>() : copiedCases()))
      writer_.endAfterReport();
    std::set<int> superelements;
    notePlaces(superelements);
    RunLoads& run = runLoads(copyDestination);
    for (std::size_t i = 0; i < requests_.size(); ++i) {
      if (!cases_.isWhole(i)) continue;
      const int reference = plan_.cases[i].reference;  // a new one may have come before, elsewhere
      noteNewResults(reference, order_.takesAll ? nullptr : &superelements);
      // A new case replaced nothing, so it has no former loads to account for.
      if (loads_.there == nullptr || plan_.cases[i].isNew) continue;
      std::set<int> now;
      std::vector<int> beside;  // those that would have had a place by LOADCASES
      for (const int load : loadsOf(requests_[i].source)) {
        const auto place = plan_.loads.find(load);
        if (place == plan_.loads.end()) continue;
        now.insert(place->second.number);
        if (run.beside.contains(place->second.number)) beside.push_back(load);
      }
      const std::span<const int> there = loads_.there->of(reference);
      // try_emplace keeps an entry that exists already. When a case is replaced again, the loads
      // and the name noted at the first time stay.
      const auto before = COPYSETTINGS.earlierLoads.replaced.try_emplace(
          reference, EarlierLoads::ReplacedCase{{there.begin(), there.end()}, names_.former(i)});
      // Former loads that the case no longer names are paired in order with those that came beside
      // them. With former loads 1, 2, 3, loads now 3, 101, 102 and the source loads 11 and 12 in
      // beside, 1 is answered by 11 and 2 by 12, while 3 is passed over.
      auto load = beside.begin();
      for (const int former : before.first->second.loads) {
        if (now.contains(former)) continue;
        RunLoads::Former& answer = run.left[former];
        if (load != beside.end() && answer.source == 0)
          answer = {*load, !COPYSETTINGS.unprotectedLoads.contains(former)};
        // Moves on even if the former load had an answer already, so the later pairs don't shift.
        if (load != beside.end()) ++load;
      }
    }
  }
  bool renumberInOthers() {
    bool isMoved = false;
    if (!bringToOthers(plan_.loads, isMoved)) return false;
    // If bringToOthers moved no load, the numbers in those superelements still hold and no record
    // has to be touched.
    if (!isMoved) return true;
    for (const SuperelementPair& other : copiedBefore()) {
      for (std::size_t i = 0; i < requests_.size(); ++i) {
        if (cases_.isWhole(i) && !renumberInOther(other, i)) return false;
      }
    }
    return true;
  }
  // Two loads may have been equal to one there. A name that the case has from its load follows
  // that.
  bool renumberInOther(const SuperelementPair& other, std::size_t i) {
    const int source = requests_[i].source.reference, reference = plan_.cases[i].reference;
    int superelement = other.source;
    CaseName name;
    ServiceStatus failure = useSuperelement(order_.source, superelement);
    if (!failure) failure = readCaseName(source, name);
    if (failure) return writer_.fail(failure);
    RBLODCMB behind;
    // The fetch reads from the superelement selected above. A case without such a record names no
    // loads there, so there is nothing to renumber.
    if (RecordReader().fetch(behind, {source}) != 0) return true;
    std::vector<int> numbers;
    for (const BasicCase& load : behind.loads) {
      const auto place = plan_.loads.find(load.reference);
      // 0 lets a load keep its number, and the list must stay as long as the loads, since numbers
      // go by position: loads 4, 9, 12 with places for 4 and 12 alone give 104, 0, 112 if these
      // are planned as 104 and 112.
      numbers.push_back(place == plan_.loads.end() ? 0 : place->second.number);
    }
    int status = replaceLoadNumbers(copyDestination, other.destination, reference, numbers);
    if (status == 0 && !names_.isOwn(requests_[i].source, name)) {
      const CaseName ofLoad = nameOfLoad(requests_[i].source);
      // When neither the case, its former state, its load nor its kind gives a name, the one that
      // stands there has no source any more and is removed instead of derived anew.
      const bool hasNone = !name.exists && !names_.former(i).exists && !ofLoad.exists &&
                           nameOfKind(requests_[i].source, numbers.size()).empty();
      status = hasNone ? forgetCaseName(copyDestination, other.destination, reference)
                       : RENRCP(copyDestination, other.destination, reference, highestCase_, name,
                                &names_.former(i), ofLoad);
    }
    return status >= 0 || writer_.endAfterReport();
  }
  void noteLoads() const {
    noteLoadPlaces(plan_.loads, offsetOfLoads(loads_));
    for (LoadRequest& request : COPYSETTINGS.loadCases.requests) {
      const auto load = comingLoads_.find(request.source);
      if (load == comingLoads_.end()) continue;
      // The request notes the superelements only if the load got the number it asked for. If 5 was
      // to be 50 but comes as 105 with results, the user is told instead.
      if (load->second == request.destination) {
        notePlaces(request.superelements);
      } else if (loads_.asked.contains(request.source)) {
        say(asNews, "NOTE: Load case {} comes as {} with results, and not as {}, too.",
            request.source, load->second, request.destination);
      }
    }
  }
  // Superelements may have lost a case for which the source has none, or have one of another time.
  void renewSums() {
    // Reads the combinations once more, now after copying, to set them against sumsBefore_, which
    // was read before anything was written. There is an earlier state only if some case is
    // replaced.
    SumsThere sums;
    ServiceStatus failure = sums.read(copyDestination);
    if (!failure) failure = sums.tellIncomplete(copyDestination, *sumsBefore_);
    if (!failure) failure = sums.renew(copyDestination, *sumsBefore_, copiedCases());
    if (failure) writer_.fail(failure);
  }

  // --- superelements that get nothing ---

  // They lose the replaced cases, too. When one pair alone is copied, the top superelement's list
  // of cases does: it learns the new numbers and names in the end.
  bool clearOthers() {
    if (order_.takesAll)
      return std::ranges::all_of(order_.others,
                                 [&](const SuperelementPair& one) { return clear(one); });
    int top = 0;
    if (const ServiceStatus failure = useFirstSuperelement(copyDestination, top))
      return writer_.fail(failure);
    // If the top superelement is among the pairs, its list is dealt with when that pair is copied.
    if (std::ranges::find(pairs_, top, &CopiedPair::destination) != pairs_.end()) return true;
    for (std::size_t i = 0; i < requests_.size(); ++i) {
      if (plan_.cases[i].isReplaced() && !cases_.forgetInTop(i, top))
        return writer_.endAfterReport();
    }
    return true;
  }
  bool clear(const SuperelementPair& other) {
    bool isAnnounced = false;
    for (std::size_t i = 0; i < requests_.size(); ++i) {
      if (!plan_.cases[i].isReplaced()) continue;
      const auto announceThis = [&] {
        // The superelement is announced once, before its first case, and not at all if
        // cases_.clear never calls this.
        if (!std::exchange(isAnnounced, true)) announce(other);
        announceCase(requests_[i]);
      };
      if (!cases_.clear(i, other.destination, announceThis)) return writer_.endAfterReport();
    }
    return true;
  }

  // --- those that get some ---

  bool copyInto(CopiedPair& pair) {
    announce(pair);
    // Loads go before results, because each case is renamed to the new load numbers as soon as it
    // is copied.
    if (!writer_.copyDescriptions(pair)) return false;
    if (!copyLoads(pair)) return false;
    CasesInSource inSource;
    if (const ServiceStatus failure = readSource(pair, inSource)) return writer_.fail(failure);
    // The usual model has results on the first level alone.
    if (order_.takesAll && inSource.all->all().empty() && !hasResultsThere(pair)) {
      say(asText, "Neither file has results of it.");
      cases_.passOver();
      return true;
    }
    for (std::size_t i = 0; i < requests_.size(); ++i) {
      if (!copyCase(pair, inSource, i)) return false;
    }
    // Runs after all cases of the pair, when the waves that the copy named in this superelement
    // are known.
    return nameWavesOfOthers(copyDestination, pair.destination) == 0 || writer_.endAfterReport();
  }

  ServiceStatus readSource(const CopiedPair& pair, CasesInSource& cases) const {
    ServiceStatus failure = useSuperelement(order_.source, pair.source);
    if (failure) return failure;
    // Those of all superelements, when each has as many, may stay in memory.
    constexpr std::size_t most = 1000000;
    // An estimate of the entries in all lists together: 2000 references in 400 superelements make
    // 800000 and may stay in memory, 3000 make 1200000 and are read for this pair alone into own.
    if (highestReference(ResultCases::group) * pairs_.size() <= most) {
      failure = findKnown(order_.source, std::array{pair.source}, cases.all);
    } else {
      failure = {cases.own.addStored(), "GRES73"};
    }
    if (!failure && pair.source == order_.top && pairs_.size() > 1) {
      // casesWithData is told the file but no superelement, so the right one is selected again
      // just before.
      failure = useSuperelement(order_.source, pair.source);
      cases.withData = casesWithData(order_.source);
    }
    return failure;
  }
  bool copyLoads(const CopiedPair& pair) {
    if (comingLoads_.empty()) return true;
    // What stands under each number is taken aside before the loads are written; settleLoads()
    // needs it to bring it back. Every load in casesOfLoads must be in comingLoads_, as at()
    // throws otherwise.
    for (const auto& [load, cases] : plan_.casesOfLoads) {
      if (!noteLoadName(pair.destination, load, comingLoads_.at(load))) return false;
      const ServiceStatus failure =
          replacedLoads_.take(pair.destination, load, comingLoads_.at(load), 0);
      if (failure) return writer_.fail(failure);
    }
    return writer_.copyLoads(pair, comingLoads_, "Copy of loads completed.") &&
           countOn(pair.destination, comingLoads_) && keepLoadNames(pair.destination);
  }

  static bool hasResultsThere(const CopiedPair& pair) {
    // A superelement that can't be selected counts as one without results.
    return !useSuperelement(copyDestination, pair.destination) &&
           filledInputGroup(ResultCases::group) != nullptr;
  }

  // Whether the plan refuses the case, which is told.
  static bool isRefused(const PlannedCase& one) {
    if (one.refusal == CaseRefusal::Cases) refuseCombination();
    if (one.refusal == CaseRefusal::Place)
      say(asLost(1), "NOT COPIED: Nothing would tell it from others in the destination.");
    if (one.refusal == CaseRefusal::Protected) refuseProtected();
    return one.refusal != CaseRefusal::None;
  }

  // True means that the copy may go on, also when this case was refused or left out; false ends
  // the whole copy.
  bool copyCase(const CopiedPair& pair, const CasesInSource& inSource, std::size_t i) {
    const CaseRequest& request = requests_[i];
    const PlannedCase& one = plan_.cases[i];
    announceCase(request);
    if (isRefused(one) || isGivenUp(i)) return true;
    // The case is sought by what it is, and from here on source->reference counts, which need not
    // be the reference in the request.
    const RDRESREF* source = sameCase(*inSource.all, request.source);
    const bool isListed = source != nullptr && inSource.isOnlyListed(*source);
    if (source == nullptr || isListed)
      return cases_.leaveOut(i, pair.destination, !one.isNew, isListed) || writer_.endAfterReport();
    if (source->isCombined() && !bringsParts(pair, *inSource.all, i, *source)) {
      refuseCombination();
      cases_.noteFailed(i);
      return true;
    }
    // A new case may replace something only where an earlier copy of the same request has put it.
    const bool mayReplace = !one.isNew || request.superelements.contains(pair.destination);
    const Outcome outcome = bring(i, pair, mayReplace,
                                  {.mode = resultCasePortion,
                                   .sourceCase = source->reference,
                                   .destinationCase = one.reference,
                                   .sourceWave = one.sourceWave,
                                   .destinationWave = one.wave});
    if (outcome != Outcome::Copied) return outcome == Outcome::NotCopied;
    CaseName name;
    ServiceStatus failure = useSuperelement(order_.source, pair.source);
    if (!failure) failure = readCaseName(source->reference, name);
    if (failure) return writer_.fail(failure);
    if (!name.exists && !readNameElsewhere(pair.source, request.source, name)) return false;
    // A name of the case's own goes without a former one and so doesn't overwrite what is there. A
    // derived name takes the former along, which lets RENRCP put this one in its place.
    const bool isOwn = names_.isOwn(*source, name);
    noteCopied(i, rename(pair.destination, i, name, isOwn ? nullptr : &names_.former(i)));
    return !TRMNAT();
  }

  // A combination lists its cases by their references. What has one of these in the destination may
  // be another case, unless it comes as well.
  bool bringsParts(const CopiedPair& pair, const ResultCases& inSource, std::size_t i,
                   const RDRESREF& source) {
    RDRESCMB sum;
    if (useSuperelement(order_.source, pair.source) ||
        RecordReader().fetch(sum, {source.reference}) != 0)
      return true;  // it has none to copy
    // The copied combination goes on naming its parts by the source's references, so each part
    // must come and keep its number: part 3 is fine if it is planned as 3, but not as 8. A part
    // that has failed by now refuses the combination, too.
    return std::ranges::all_of(sum.cases, [&](const BasicCase& basic) {
      const RDRESREF* const part = inSource.at(basic.reference);
      const std::vector<int> found =
          part == nullptr ? std::vector<int>() : requested_.referencesOf(*part);
      if (found.empty()) return false;
      const std::size_t k = found.front() - 1;
      cases_.notePart(i, k);
      return plan_.cases[k].refusal == CaseRefusal::None && !cases_.hasFailed(k) &&
             plan_.cases[k].reference == basic.reference;
    });
  }

  // Superelements may leave the names of their cases to the top one, and that one to them.
  bool readNameElsewhere(int superelement, const RDRESREF& one, CaseName& name) {
    // An ordinary superelement asks the top one alone. The top one asks the sources of all pairs,
    // but only if some superelement has a name under this reference, which saves reading them in
    // vain.
    std::vector<int> others = {order_.top};
    if (superelement == order_.top) {
      CaseNames* names = nullptr;  // of all
      if (findAllKnown(order_.source, "COPMEN", names) < 0) return writer_.endAfterReport();
      others.clear();
      for (const CopiedPair& pair : pairs_) {
        if (names != nullptr && names->has(one.reference)) others.push_back(pair.source);
      }
    }
    for (const int other : others) {
      ResultCases* cases = nullptr;
      ServiceStatus failure = findKnown(order_.source, std::array{other}, cases);
      // Each superelement is asked for the same case under its own reference there. The first name
      // found ends the search, and finding none is no failure.
      const RDRESREF* listed = failure ? nullptr : sameCase(*cases, one);
      if (listed != nullptr) failure = useSuperelement(order_.source, other);
      if (listed != nullptr && !failure) failure = readCaseName(listed->reference, name);
      if (failure) return writer_.fail(failure);
      if (name.exists) break;
    }
    return true;
  }

  int rename(int superelement, std::size_t i, const CaseName& name, const CaseName* former) {
    const PlannedCase& one = plan_.cases[i];
    RDRESREF wanted = requests_[i].wanted;
    wanted.reference = one.reference;
    // min turns positive answers, such as 2 for a case that lists no loads, into 0, so that the
    // next step still runs; -1 stays and stops the rest.
    int status = std::min(RENLOA(copyDestination, superelement, one.reference, 0, loadNumbers_), 0);
    if (status == 0 && one.loadOfWave != 0)
      status = std::min(
          renumberLoadCase(copyDestination, superelement, one.reference, one.loadOfWave, one.wave),
          0);
    // By its own number it would belong to the wave that is there.
    if (status == 0 && wanted.isOfWave() && one.wave != 0 && one.wave != one.reference)
      status = nameWave(copyDestination, superelement, one.reference, one.wave);
    if (status == 0) status = RENRES(copyDestination, superelement, wanted);
    if (status == 0)
      status = RENRCP(copyDestination, superelement, one.reference, highestCase_, name, former,
                      former == nullptr ? CaseName() : nameOfLoad(requests_[i].source));
    return status;
  }

  std::vector<CaseRequest>& requests_ = COPYSETTINGS.resultCases.requests;
  const CopyOrder& order_;
  const CasePlan plan_;
  const std::optional<SumsThere> sumsBefore_;
  const CopiedNames names_;
  const LoadsFound loads_;
  // Members are initialised in the order of declaration: this one reads loads_, and comingLoads_
  // and loadNumbers_ read plan_, so they must stay below those.
  const std::map<int, std::vector<int>> loadsOfSource_ = loadsByCase(loads_);
  std::map<int, CaseName> loadNames_;     // by load case of the source, once they matter
  std::map<int, LoadNames*> namedLoads_;  // by file
  const std::map<int, int> comingLoads_ = numbersOfComing(plan_.loads);
  // Holds all planned loads, also those that don't come themselves, since results may name them.
  const std::map<int, int> loadNumbers_ = numbersOf(plan_.loads);
  ReplacedCases replacedLoads_{loadCasePortion};  // by their numbers in the source
  std::set<int> loadsThatCame_;                   // those that have come in the end
  bool areLoadsWhole_ = false;
  const ResultCases requested_ = requestedCases();  // by their places in the requests, from 1
};

// A load case may have come there since LOADCASES named the number as a free one, or be protected
// again.
bool mayStandThere(const LoadRequest& request, const LoadCases& there) {
  // A request that already has superelements may find its own load under this number, so only one
  // without any is turned away.
  const bool isTaken = request.superelements.empty() && there.has(request.destination) &&
                       !COPYSETTINGS.unprotectedLoads.contains(request.destination);
  if (isTaken)
    say(asNews, "NOTE: Load case {} can't come as {}: that one is {}, and is protected.",
        request.source, request.destination, request.isNew ? "here by now" : "here");
  return !isTaken;
}

// What is asked for, for the search.
LoadsFound wishOf(const CopyOrder& order, const LoadCases& there) {
  LoadsFound wish;
  wish.earlier = COPYSETTINGS.earlierLoads;
  wish.areChosen = !COPYSETTINGS.loadCases.requests.empty();
  wish.wantsAsked = order.wish.all;
  for (const LoadRequest& request : COPYSETTINGS.loadCases.requests) {
    if (!mayStandThere(request, there)) continue;
    // The last request for a load wins, and withoutNumber follows it: if 5 is first asked for with
    // isOfAll and then as 50, it ends with 50 and is no longer in withoutNumber.
    wish.asked.insert_or_assign(request.source, request.destination);
    if (request.isOfAll) {
      wish.withoutNumber.insert(request.source);
    } else {
      wish.withoutNumber.erase(request.source);
    }
  }
  return wish;
}

}  // namespace

// Null means that the preparation failed or was stopped. Nothing here is copied yet; order must
// live as long as the result, which keeps a reference to it.
std::unique_ptr<CaseCopy> prepareResults(const CopyOrder& order, std::span<CopiedPair> pairs,
                                         CopyWriter& writer) {
  const auto end = [&] {
    writer.endAfterReport();
    return nullptr;
  };
  ResultCases* there = nullptr;  // of all superelements
  if (findAllKnown(copyDestination, "COPMEN", there) < 0) return end();
  LoadCases loadsThere;
  if (!COPYSETTINGS.loadCases.requests.empty() &&
      readAll(copyDestination, "COPMEN", loadsThere) < 0)
    return end();
  LoadSearch loads(order.source, copyDestination, wishOf(order, loadsThere));
  std::set<int> sources;  // cases
  for (const CaseRequest& request : COPYSETTINGS.resultCases.requests)
    sources.insert(request.source.reference);
  if (loads.run(pairs, sources) != 0) {
    // After a stop by TRMNAT() the writer isn't told of an error.
    if (TRMNAT()) return nullptr;
    return end();
  }
  CasePlan plan = settleCases(*there, COPYSETTINGS.resultCases.requests,
                              COPYSETTINGS.unprotectedCases, loads.found());
  // Must be read before the copy starts, as the replaced cases change what the combinations rest
  // on.
  std::optional<SumsThere> sums;
  if (std::ranges::any_of(plan.cases, &PlannedCase::isReplaced)) {
    if (const ServiceStatus failure = sums.emplace().read(copyDestination)) {
      writer.fail(failure);
      return nullptr;
    }
  }
  if (plan.renumberedAbsent > 0)
    say(asNote,
        {"NOTE: The source lacks the loads of {} load cases that its results name.",
         "      They get numbers that nobody has."},
        plan.renumberedAbsent);
  std::vector<int> superelements;
  for (const CopiedPair& pair : pairs) {
    if (!pair.isSkipped()) superelements.push_back(pair.destination);
  }
  // The names are read now, while the cases to be replaced still have theirs, and before the plan
  // is moved away below.
  CopiedNames names;
  if (names.read(order.source, superelements, *there, plan.cases) != 0) return end();
  return std::make_unique<ResultCopy>(order, pairs, writer, std::move(plan), *there,
                                      std::move(sums), std::move(names), std::move(loads.found()));
}

}  // namespace quandel
