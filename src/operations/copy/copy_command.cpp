#include "operations/copy/copy_command.h"

#include <algorithm>
#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "cmdinput/interrupt_check.h"
#include "database/results/fetch_record.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "kiftool/record_reader.h"
#include "operations/copy/cases_underway.h"
#include "operations/copy/copy_plan.h"
#include "operations/copy/copy_portions.h"
#include "operations/copy/copy_questions.h"
#include "operations/copy/copy_settings.h"
#include "operations/copy/data_group_copy.h"
#include "operations/copy/incomplete_sums.h"
#include "operations/copy/left_out_data.h"
#include "operations/copy/load_cases.h"
#include "operations/copy/loads_found.h"
#include "operations/copy/model_places.h"
#include "operations/copy/named_rows.h"
#include "operations/copy/result_case_gathering.h"
#include "operations/copy/result_case_names.h"
#include "operations/known_cases.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/superelement_access.h"
#include "workspace/working_file.h"

namespace quandel {

int readSuperelementName(int reference, SuperelementName& name) {
  name = {};
  RecordReader reader;
  HIERARCH superelement;
  int status = reader.fetch(superelement, {reference});
  if (status == 0) name = {superelement.type, superelement.index};
  if (status <= 0) return status;
  // A file without a hierarchy tells the type in its identification.
  IDENT identification;
  status = reader.fetch(identification, {1});
  if (status == 0) name.type = identification.type;
  return std::min(status, 0);
}

namespace {

constexpr std::string_view line = "============================================";

// Finds out what both files hold, has a plan made of it, carries it out and tells.
class CopyCommand {
 public:
  explicit CopyCommand(int source) : source_(source) {}

  int run() {
    const OrderStatus status = askOrder(source_, order_);
    failed_ = status == OrderStatus::Failed;
    const bool isDone = status == OrderStatus::Given && copy();
    const bool isBrokenOff = !isDone && TRMNAT();
    if (isBrokenOff && hasBegun_) tellBreak();
    // Of a named file all is given up; a scratch file has nothing to go back to.
    const bool hasChanged = stored_ > 0 || cases_;
    if ((isBrokenOff || (!isDone && failed_)) && hasChanged && WORKINGFILE.mode != scratchFile)
      giveUpCommand();
    if (RUNOUTCOME.givesUpCommand) return -1;
    if (cases_) {
      if (!cases_->settle()) failed_ = true;
      if (sumsBefore_) nameLostSums();
      notePlaces();
    }
    const bool isWhole = order_.wish.model == CopyWish::Model::Whole;
    if (isDone && isWhole) nameWhatStays();
    if (isDone && !order_.wish.all && cases_) compareBodies();
    if (isDone && copiesResults() && order_.takesAll) clearRequests();
    if (cases_ && copiesResults() && renewCaseLists(copyDestination) != 0) failed_ = true;
    if (wasWritten_) stamp(0);
    int top = 0;
    const bool hasData = !useSuperelement(copyDestination, top);
    if (failed_) return -1;
    if (!isDone && stored_ > 0) noteFailedCommand();
    return hasData && (isDone || stored_ > 0) ? 0 : 1;
  }

 private:
  // A superelement of the source, and what the plan says of its model.
  struct Pair : SuperelementPair {
    ModelStep step = ModelStep::Leave;
    // Definitions that have other numbers in the destination, once they are brought.
    std::optional<MergedDefinitions> definitions;
    bool isSkipped() const { return step == ModelStep::Skip; }
  };

  bool endAfterReport() {
    failed_ = true;
    return false;
  }
  bool fail(std::string_view service, int status) {
    reportUnhandled(service, status);
    return endAfterReport();
  }
  bool fail(const ServiceStatus& failure) { return fail(failure.service, failure.status); }

  bool copiesResults() const { return order_.wish.cases == CopyWish::Cases::Results; }
  bool copiesLoads() const { return order_.wish.cases == CopyWish::Cases::Loads; }

  bool copy() {
    for (const SuperelementPair& pair : order_.pairs) pairs_.push_back({pair});
    const CopyWish& wish = order_.wish;
    if (wish.structure) {
      ModelPlaces inSource, there;
      ServiceStatus failure = inSource.read(source_);
      if (!failure) failure = there.read(copyDestination);
      if (failure) return fail(failure);
      if (!inSource.fits(there)) {
        say(asLost(1), "NOT COPIED: The destination has another hierarchy of superelements.");
        return false;
      }
      if (order_.isDestinationEmpty) say(asHarmless, "Hierarchy structure will be copied first.");
      Pair top{{order_.top, std::max(order_.top, 1)}};
      if (copyPortion(hierarchyPortion, top) < 0) return false;
    }
    if (wish.model == CopyWish::Model::None) return true;
    if (!compareModels() || !copyModels()) return false;
    if (copiesResults()) return copyResultCases();
    return !copiesLoads() || copyLoads();
  }

  // --- for all portions ---

  // Answers as COPMOD. An error has been reported.
  int copyPortion(CopyPortion portion, const Pair& pair, int sourceCase = 0,
                  int destinationCase = 0, int sourceWave = 0, int destinationWave = 0) {
    hasBegun_ = true;
    const int before = stored_;
    const int status =
        COPMOD({portion, source_, pair.source, copyDestination, pair.destination, sourceCase,
                destinationCase, highestCase_, pair.definitions ? &*pair.definitions : nullptr,
                copiesLoads() || plan_.copiesLoads, sourceWave, destinationWave},
               stored_);
    wasWritten_ = wasWritten_ || stored_ != before;
    if (status < 0 && status != portionBrokenOff) {
      failed_ = true;
      const bool isCase =
          portion == resultCasePortion || portion == loadCasePortion;  // the next one is tried
      if (!isCase) reportUnhandled("COPMOD", status);
    }
    return status;
  }

  void tellBreak() const {
    if (WORKINGFILE.mode != scratchFile || order_.wish.model == CopyWish::Model::None) {
      say(asLost(0), "COPY was broken off.");
      return;
    }
    const auto tell = [](NamedRows complete, std::string_view what) {
      if (complete.isEmpty()) complete.add("none");
      complete.tell(asLost(0),
                    {"COPY was broken off, what it had copied completely is kept.", what});
    };
    if (superelementsDone_ < pairs_.size()) {
      NamedRows complete;
      for (const Pair& pair : std::span(pairs_).first(superelementsDone_)) {
        if (!pair.isSkipped())
          complete.add(std::to_string(pair.name.type) + "." + std::to_string(pair.name.index));
      }
      tell(complete, "Superelements that are complete (type.index):");
      return;
    }
    CaseCounts cases;
    for (std::size_t i = 0; cases_ && i < requestCount(); ++i) {
      CaseCount& one =
          cases[copiesResults() ? std::pair(requests_[i].wanted.run, requests_[i].wanted.number)
                                : std::pair(0, loadRequests_[i].destination)];
      ++one.all;
      one.complete += cases_->isWhole(i) ? 1 : 0;
    }
    tell(completeCases(cases, copiesResults()), copiesResults()
                                                    ? "Result cases that are complete (number/run):"
                                                    : "Load cases that are complete:");
  }

  // Notes in a superelement of the destination which program wrote its data.
  void stamp(int superelement) {
    wasWritten_ = false;
    ServiceStatus failure = useSuperelement(copyDestination, superelement);
    if (!failure) {
      WRDATE();
      failure = saveSuperelementData(superelement);
    }
    if (failure) fail(failure);
  }

  static void announce(const SuperelementPair& pair, bool withIndex = true) {
    if (withIndex) {
      say(asText, {" ", "Superelement Type.Index : {}.{}  Reference: {}", line}, pair.name.type,
          pair.name.index, pair.source);
    } else {
      say(asText, {" ", "Superelement Type : {}  Reference: {}", line}, pair.name.type,
          pair.source);
    }
  }

  // --- models ---

  // In the destination.
  static bool hasRecords(const Pair& pair, std::string_view group) {
    int superelement = pair.destination;
    return !useSuperelement(copyDestination, superelement) && filledInputGroup(group) != nullptr;
  }

  static bool isSamePart(const Pair& pair, const ModelPlaces& inSource, const ModelPlaces& there) {
    const std::string place = inSource.placeOf(pair.source),
                      placeThere = there.placeOf(pair.destination);
    if (there.isEmpty() || place == placeThere) return true;
    say(asError,
        {"Data group not identical : HIERARCH", "The superelement is {} in the source,",
         "{} in the destination."},
        place, placeThere);
    return false;
  }

  // Nothing is copied before all are known to fit.
  bool compareModels() {
    int errors = 0;
    const Pair* firstRefused = nullptr;
    const auto refuse = [&](const Pair& pair) {
      if (errors++ == 0) firstRefused = &pair;
    };
    ModelPlaces inSource, there;
    ServiceStatus failure = inSource.read(source_);
    if (!failure) failure = there.read(copyDestination);
    if (failure) return fail(failure);
    for (Pair& pair : pairs_) {
      announce(pair);
      if (order_.takesAll && !isSamePart(pair, inSource, there)) {
        refuse(pair);
        continue;
      }
      const int found = VERMOD(source_, pair.source, copyDestination, pair.destination,
                               WORKSTATE.absoluteTolerance, WORKSTATE.relativeTolerance,
                               order_.wish.model == CopyWish::Model::Whole);
      if (TRMNAT()) return false;
      if (found < 0) return fail("VERMOD", found);
      pair.step = settleModel(order_.wish.model, found,
                              found == absentInDestination && hasRecords(pair, "GNODE"));
      if (pair.step == ModelStep::Refuse) refuse(pair);
    }
    if (errors == 0) return true;
    say(asText, {" "});
    say(asLost(0),
        {"Number of verification error(s) = $$$$$.",
         "The first one: superelement type {}, index {}.", "Further COPY processing is refused."},
        errors, firstRefused->name.type, firstRefused->name.index);
    return false;
  }

  bool copyModels() {
    for (Pair& pair : pairs_) {
      superelementsDone_ = &pair - pairs_.data();
      const bool isIncomplete =
          pair.step == ModelStep::Complete &&
          lacksModelData(source_, pair.source, copyDestination, pair.destination);
      if (pair.step != ModelStep::Bring && !isIncomplete) continue;
      if (pairs_.size() > 1) announce(pair);
      if (copyPortion(modelPortion, pair) < 0) return false;
      if (pair.step == ModelStep::Bring && !copyDescriptions(pair)) return false;
      if (wasWritten_) stamp(pair.destination);
      ++superelementsDone_;
      if (TRMNAT()) return false;
    }
    superelementsDone_ = pairs_.size();
    say(asText, {"No verification errors occurred."});
    return true;
  }

  // What the values of results mean. A definition that has another meaning in the destination gets
  // a new number, and the results that are copied follow it.
  bool copyDescriptions(Pair& pair) {
    if (!pair.definitions) {
      int there = pair.destination, superelement = pair.source, copied = 0;
      ServiceStatus failure = useSuperelement(copyDestination, there);
      if (!failure) failure = useSuperelement(source_, superelement);
      if (failure) return fail(failure);
      if (copyDefinitions(source_, copyDestination, pair.definitions.emplace(), copied) != 0)
        return endAfterReport();
      if (copied > 0) {
        stored_ += copied;
        wasWritten_ = true;
        failure = useSuperelement(copyDestination, there);
        if (!failure) failure = saveSuperelementData(there);
        if (failure) return fail(failure);
      }
    }
    return copyPortion(descriptionsPortion, pair) >= 0;
  }

  // --- cases that were asked for: all of one is copied, or nothing ---

  std::size_t requestCount() const {
    return copiesResults() ? requests_.size() : loadRequests_.size();
  }
  void beginCases(CopyPortion portion, std::vector<PlannedCase> cases) {
    for (const PlannedCase& one : cases) highestCase_ = std::max(highestCase_, one.reference);
    cases_.emplace(portion, std::move(cases), pairs_.size(), copiesResults() ? there_ : nullptr);
  }
  // For the next COPY, which may bring them into further superelements.
  void notePlaces() {
    if (copiesResults() && plan_.copiesLoads) COPYSETTINGS.loadOffset = plan_.loadOffset;
    for (std::size_t i = 0; i < requestCount(); ++i) {
      if (!cases_->isWhole(i)) continue;
      std::set<int>* superelements = nullptr;
      if (copiesResults() && plan_.cases[i].isNew) {
        requests_[i].reference = plan_.cases[i].reference;
        superelements = &requests_[i].superelements;
      } else if (copiesLoads() && !isUnprotected(loadRequests_[i])) {
        superelements = &loadRequests_[i].superelements;
      }
      for (const Pair& pair : pairs_) {
        if (superelements != nullptr && !pair.isSkipped()) superelements->insert(pair.destination);
      }
    }
  }

  static void refuseProtected() { say(asLost(1), "NOT COPIED: Destination was protected."); }
  static void refuseFailed() {
    say(asLost(0), "NOT COPIED: It could not be copied into another superelement.");
  }

  // --- results ---

  // False when nothing more can be copied.
  bool copyResultCases() {
    if (findAllKnown(copyDestination, "COPMEN", there_) < 0) return endAfterReport();
    LoadSearch loads(source_, copyDestination);
    for (const Pair& pair : pairs_) {
      if (pair.isSkipped()) continue;
      announce(pair);
      if (loads.compare(pair.source, pair.destination) >= 0) continue;
      failed_ = failed_ || !TRMNAT();
      return false;
    }
    if (!loads.readTaken()) return endAfterReport();
    plan_ = settleCases(*there_, requests_, COPYSETTINGS.unprotectedCases, loads.found());
    if (std::ranges::any_of(plan_.cases, &PlannedCase::isReplaced)) {
      if (const ServiceStatus failure = sumsBefore_.emplace().read(copyDestination))
        return fail(failure);
    }
    if (!plan_.otherLoads.empty())
      say(asNote,
          {"NOTE: The source lacks the loads of {} load cases that its results name.",
           "      They get numbers that nobody has."},
          plan_.otherLoads.size());
    beginCases(resultCasePortion, plan_.cases);
    if (!clearOthers()) return false;
    for (Pair& pair : pairs_) {
      if (pair.isSkipped()) cases_->passOver();
      if (!pair.isSkipped() && !copyResultsOf(pair)) return false;
      if (wasWritten_) stamp(pair.destination);
    }
    say(asText, {"COPY of results completed.", " "});
    return true;
  }

  // Superelements that get nothing lose the replaced cases, too. When one pair alone is copied, the
  // top superelement's list of cases does: it learns the new numbers and names in the end.
  bool clearOthers() {
    if (order_.takesAll) {
      for (const SuperelementPair& other : order_.others) {
        if (!clear(other)) return false;
      }
      return true;
    }
    int top = 0;
    if (const ServiceStatus failure = useSuperelement(copyDestination, top)) return fail(failure);
    if (std::ranges::find(pairs_, top, &Pair::destination) != pairs_.end()) return true;
    for (std::size_t i = 0; i < requests_.size(); ++i) {
      if (plan_.cases[i].isReplaced() && !cases_->forgetInTop(i, top)) return endAfterReport();
    }
    return true;
  }
  bool clear(const SuperelementPair& other) {
    bool isAnnounced = false;
    for (std::size_t i = 0; i < requests_.size(); ++i) {
      if (!plan_.cases[i].isReplaced()) continue;
      const auto announceThis = [&] {
        if (!std::exchange(isAnnounced, true)) announce(other);
        announceCase(requests_[i]);
      };
      if (!cases_->clear(i, other.destination, announceThis)) return endAfterReport();
    }
    return true;
  }
  static void announceCase(const CaseRequest& request) {
    say(asText, {" ", "Copy to destination resultcase: {} {} {}"}, request.wanted.number,
        request.wanted.run, request.replaced.occurrence());
  }

  bool copyResultsOf(Pair& pair) {
    announce(pair);
    if (!copyDescriptions(pair)) return false;
    if (plan_.copiesLoads && !copyLoadsOf(pair, "Copy of loads completed.")) return false;
    int superelement = pair.source;
    ServiceStatus failure = useSuperelement(source_, superelement);
    ResultCases own, *inSource = &own;
    if (!failure && areFewInSource())
      failure = findKnown(source_, std::array{pair.source}, inSource);
    else if (!failure)
      failure = {own.addStored(), "GRES73"};
    if (!failure && hasListAbove(pair)) {
      failure = useSuperelement(source_, superelement);
      withDataAtTop_ = casesWithData(source_);
    }
    if (failure) return fail(failure);
    // The usual model has results on the first level alone.
    if (order_.takesAll && inSource->all().empty() && !hasRecords(pair, ResultCases::group)) {
      say(asText, "Neither file has results of it.");
      cases_->passOver();
      return true;
    }
    for (std::size_t i = 0; i < requests_.size(); ++i) {
      if (!copyCase(pair, *inSource, i)) return false;
    }
    return nameWavesOfOthers(copyDestination, pair.destination) == 0 || endAfterReport();
  }

  // The top superelement lists the cases of all others.
  bool hasListAbove(const Pair& pair) const {
    return pair.source == order_.top && pairs_.size() > 1;
  }
  // Whether the cases of all superelements, when each has as many as this one, may stay in memory.
  bool areFewInSource() const {
    constexpr std::size_t most = 1000000;
    return highestReference(ResultCases::group) * pairs_.size() <= most;
  }

  // False when the user broke the command off, or the data base failed.
  bool copyCase(const Pair& pair, const ResultCases& inSource, std::size_t i) {
    const CaseRequest& request = requests_[i];
    const PlannedCase& one = plan_.cases[i];
    announceCase(request);
    switch (one.refusal) {
      case CaseRefusal::Cases:
        refuseCombination();
        return true;
      case CaseRefusal::Place:
        say(asLost(1), "NOT COPIED: Nothing would tell it from others in the destination.");
        return true;
      case CaseRefusal::Protected:
        refuseProtected();
        return true;
      case CaseRefusal::None:
        break;
    }
    if (cases_->hasFailed(i)) {
      refuseFailed();
      return true;
    }
    const RDRESREF* source = sameCase(inSource, request.source);
    const bool isListed =
        source != nullptr && hasListAbove(pair) && !withDataAtTop_.contains(source->reference);
    if (source == nullptr || isListed)
      return cases_->leaveOut(i, pair.destination, !one.isNew, isListed) || endAfterReport();
    if (source->isCombined() && !bringsParts(pair, inSource, i, *source)) {
      refuseCombination();
      cases_->noteFailed(i);
      return true;
    }
    const bool mayReplace = !one.isNew || request.superelements.contains(pair.destination);
    if (const CasesUnderway::Room room = cases_->makeRoom(i, pair.destination, mayReplace);
        room != CasesUnderway::Room::Made)
      return room == CasesUnderway::Room::Refused || endAfterReport();
    const int status = copyPortion(resultCasePortion, pair, source->reference, one.reference,
                                   one.sourceWave, one.wave);
    if (status == portionBrokenOff) return false;
    if (status != portionCopied) {
      cases_->noteFailed(i);
      return true;
    }
    say(asText, "Copy completed.");
    CaseName name;
    if (pair.source != order_.top && !readNameAtTop(request.source, name)) return false;
    cases_->noteCopied(i, !renameResultCase(pair.destination, request.wanted, one, name));
    return !TRMNAT();
  }

  static void refuseCombination() {
    say(asLost(1), "NOT COPIED: The cases of the combination get other references.");
  }
  // A combination lists its cases by their references. What has one of these in the destination may
  // be another case, unless it comes as well.
  bool bringsParts(const Pair& pair, const ResultCases& inSource, std::size_t i,
                   const RDRESREF& source) {
    if (asked_.all().empty()) {
      for (std::size_t k = 0; k < requests_.size(); ++k) {
        RDRESREF one = requests_[k].source;
        one.reference = static_cast<int>(k) + 1;
        asked_.set(one);
      }
    }
    int superelement = pair.source;
    RDRESCMB sum;
    if (useSuperelement(source_, superelement) ||
        RecordReader().fetch(sum, {source.reference}) != 0)
      return true;  // it has none to copy
    return std::ranges::all_of(sum.cases, [&](const BasicCase& basic) {
      const RDRESREF* const part = inSource.at(basic.reference);
      const std::vector<int> found =
          part == nullptr ? std::vector<int>() : asked_.referencesOf(*part);
      if (found.empty()) return false;
      const std::size_t k = found.front() - 1;
      cases_->notePart(i, k);
      return plan_.cases[k].refusal == CaseRefusal::None && !cases_->hasFailed(k) &&
             plan_.cases[k].reference == basic.reference;
    });
  }

  // Superelements may leave the names of their cases to the top one.
  bool readNameAtTop(const RDRESREF& one, CaseName& name) {
    int top = order_.top;
    ServiceStatus failure = useSuperelement(source_, top);
    if (!failure && casesAtTop_ == nullptr)
      failure = findKnown(source_, std::array{order_.top}, casesAtTop_);
    const RDRESREF* listed = failure ? nullptr : sameCase(*casesAtTop_, one);
    if (listed != nullptr) failure = readCaseName(listed->reference, name);
    return !failure || fail(failure);
  }

  bool renameResultCase(int superelement, RDRESREF wanted, const PlannedCase& one,
                        const CaseName& name) {
    wanted.reference = one.reference;
    int status = std::min(
        RENLOA(copyDestination, superelement, one.reference, plan_.loadOffset, plan_.otherLoads),
        0);
    if (status == 0 && one.loadOfWave != 0)
      status = std::min(
          renumberLoadCase(copyDestination, superelement, one.reference, one.loadOfWave, one.wave),
          0);
    // By its own number it would belong to the wave that is there.
    if (status == 0 && wanted.isOfWave() && one.wave != 0 && one.wave != one.reference)
      status = nameWave(copyDestination, superelement, one.reference, one.wave);
    if (status == 0) status = RENRES(copyDestination, superelement, wanted);
    if (status == 0)
      status = RENRCP(copyDestination, superelement, one.reference, highestCase_, name);
    return reportRenaming(status);
  }
  bool reportRenaming(int status) {
    if (status == 0) say(asText, "Rename completed.");
    if (status == 1) say(asText, "Rename not performed.");
    if (status >= 0) return true;
    failed_ = true;
    say(asLost(0), "Rename failure = {}", status);
    return false;
  }

  // --- loads ---

  bool copyLoads() {
    LoadCases there;
    if (readAll(copyDestination, "COPMEN", there) < 0) return endAfterReport();
    if (loadRequests_.empty() && !placeBehind()) return false;
    std::vector<PlannedCase> cases;
    for (const LoadRequest& request : loadRequests_)
      cases.push_back({.reference = request.destination, .wave = request.destination});
    beginCases(loadCasePortion, std::move(cases));
    const bool copiesAll = loadRequests_.empty();
    for (const Pair& pair : pairs_) {
      if (copiesAll) superelementsDone_ = &pair - pairs_.data();
      if (pair.isSkipped()) {
        cases_->passOver();
        continue;
      }
      announce(pair, false);
      if (!(copiesAll ? copyLoadsOf(pair, "Copy completed.") : copyLoadCasesOf(pair, there)))
        return false;
      if (copiesAll) ++superelementsDone_;
      if (TRMNAT()) return false;
      if (wasWritten_) stamp(pair.destination);
    }
    superelementsDone_ = pairs_.size();
    say(asText, {"COPY of loads completed.", " "});
    return true;
  }

  // All loads are copied, also when equal ones are there.
  bool placeBehind() {
    LoadSearch loads(source_, copyDestination);
    for (const Pair& pair : pairs_) {
      if (!pair.isSkipped() && loads.readSource(pair.source) < 0) return endAfterReport();
    }
    if (!loads.readTaken()) return endAfterReport();
    plan_.loadOffset = offsetsBehind(loads.found().taken, !loads.found().waves.empty()).loadCase;
    return true;
  }

  bool copyLoadsOf(const Pair& pair, std::string_view success) {
    const int status = copyPortion(loadsPortion, pair, 0, plan_.loadOffset);
    if (status == portionCopied) say(asText, success);
    return status >= 0;
  }

  bool copyLoadCasesOf(const Pair& pair, const LoadCases& there) {
    for (std::size_t i = 0; i < loadRequests_.size(); ++i) {
      if (!copyLoadCase(pair, there, i) || TRMNAT()) return false;
    }
    return true;
  }
  static bool isUnprotected(const LoadRequest& request) {
    return COPYSETTINGS.unprotectedLoads.contains(request.destination);
  }

  bool copyLoadCase(const Pair& pair, const LoadCases& there, std::size_t i) {
    const LoadRequest& request = loadRequests_[i];
    say(asText, "Copy to destination loadcase: {}", request.destination);
    const bool wasThere = there.has(request.destination);
    if (wasThere && !isUnprotected(request) && request.superelements.empty()) {
      refuseProtected();
      return true;
    }
    if (cases_->hasFailed(i)) {
      refuseFailed();
      return true;
    }
    int superelement = pair.source;
    if (const ServiceStatus failure = useSuperelement(source_, superelement)) return fail(failure);
    if (!hasCase(loadCasePortion, request.source))
      return cases_->leaveOut(i, pair.destination, wasThere && isUnprotected(request)) ||
             endAfterReport();
    const bool mayReplace =
        isUnprotected(request) || request.superelements.contains(pair.destination);
    if (const CasesUnderway::Room room = cases_->makeRoom(i, pair.destination, mayReplace);
        room != CasesUnderway::Room::Made)
      return room == CasesUnderway::Room::Refused || endAfterReport();
    const int status = copyPortion(loadCasePortion, pair, request.source, request.destination);
    if (status == portionBrokenOff) return false;
    if (status != portionCopied) {
      cases_->noteFailed(i);
      return true;
    }
    say(asText, "Copy completed.");
    cases_->noteCopied(
        i, !reportRenaming(RWDREF(copyDestination, pair.destination, request.destination,
                                  request.attribute, request.occurrence)));
    return true;
  }

  // --- afterwards ---

  void nameWhatStays() {
    std::vector<std::pair<int, int>> superelements;
    for (const Pair& pair : pairs_) superelements.emplace_back(pair.source, pair.destination);
    if (nameDataLeftOut(source_, copyDestination, superelements, order_.wish.all,
                        copiesResults()) != 0)
      failed_ = true;
  }

  // Of the superelements for which the source has no such case.
  void nameLostSums() {
    IncompleteSums sums;
    ServiceStatus failure = sums.read(copyDestination);
    if (!failure) failure = sums.tellNew(copyDestination, *sumsBefore_);
    if (failure) fail(failure);
  }

  void compareBodies() {
    std::vector<int> cases;
    for (std::size_t i = 0; i < requestCount(); ++i) {
      if (cases_->isWhole(i))
        cases.push_back(copiesResults() ? requests_[i].source.reference : loadRequests_[i].source);
    }
    if (cases.empty() && requestCount() > 0) return;
    for (const Pair& pair : pairs_) {
      if (!pair.isSkipped() &&
          nameOtherBodies(source_, pair.source, copyDestination, pair.destination, cases) != 0)
        failed_ = true;
    }
  }

  static void clearRequests() {
    COPYSETTINGS.resultCases = {};
    COPYSETTINGS.loadOffset.reset();
    COPYSETTINGS.unprotectedCases.clear();
    COPYSETTINGS.unprotectedLoads.clear();
    say(asNote, {"NOTE: COPY control data has been cleared.",
                 "      a) Protection list (SET COPY PROTECTION )",
                 "      b) Resultcase list (SET COPY RESULTCASES)",
                 "      Respecify these commands for further COPY."});
  }

  int source_;
  CopyOrder order_;
  std::vector<Pair> pairs_;
  std::vector<CaseRequest>& requests_ = COPYSETTINGS.resultCases.requests;
  std::vector<LoadRequest>& loadRequests_ = COPYSETTINGS.loadCases.requests;
  ResultCases none_, *there_ = &none_;        // of all superelements of the destination
  ResultCases* casesAtTop_ = nullptr;         // of the source
  std::set<int> withDataAtTop_;               // those that it has itself
  ResultCases asked_;                         // by their places in the requests, from 1
  CasePlan plan_;                             // of the requests
  std::optional<CasesUnderway> cases_;        // those of the requests at hand
  std::optional<IncompleteSums> sumsBefore_;  // of the destination, when cases are replaced
  int highestCase_ = 0;
  bool failed_ = false;
  std::size_t superelementsDone_ = 0;  // of models, or of loads that are copied all
  bool hasBegun_ = false;              // to copy
  bool wasWritten_ = false;            // since the last DATE record
  int stored_ = 0;
};

}  // namespace

int COPMEN(int COPYSRC) {
  renewCopySettings();
  if (COPYSRC >= 1) return CopyCommand(COPYSRC).run();
  say(asError, {"ERROR: COPY source file is undefined.", "   ==> Use SET COPY SOURCE-FILE ..."});
  return 1;
}

}  // namespace quandel
