#include "operations/copy/copy_command.h"

#include <algorithm>
#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "database/results/fetch_record.h"
#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_reader.h"
#include "kiftool/superelement_lists.h"
#include "operations/copy/cases_underway.h"
#include "operations/copy/copy_portions.h"
#include "operations/copy/copy_settings.h"
#include "operations/copy/data_group_compare.h"
#include "operations/copy/data_group_copy.h"
#include "operations/copy/left_out_data.h"
#include "operations/copy/load_cases.h"
#include "operations/copy/load_places.h"
#include "operations/copy/requested_cases.h"
#include "operations/copy/result_case_gathering.h"
#include "operations/copy/result_case_names.h"
#include "operations/known_cases.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/run_outcome.h"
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

// A superelement of the source and the one of the destination that receives its data.
struct Pair {
  int source = 0, destination = 0;
  SuperelementName name;
  bool isSkipped = false;
};

enum Answer { copyModel = 1, copyResults, copyAll, copyStructure, copyLoads };

class CopyCommand {
 public:
  explicit CopyCommand(int source) : source_(source) {}

  int run() {
    const CopySettings before = COPYSETTINGS;
    const bool isDone = ask() && checkRequests() && copy();
    // Of a named file all is given up; a scratch file has nothing to go back to.
    const bool isBrokenOff = !isDone && (TRMNAT() || failed_);
    if (isBrokenOff && hasChanged() && WORKINGFILE.mode != scratchFile) giveUpCommand();
    if (RUNOUTCOME.givesUpCommand) {
      COPYSETTINGS = before;
      return -1;
    }
    settleCases(before);
    if (isDone && (copiesEverything_ || copiesModelAlone_)) nameWhatStays();
    if (isDone && !copiesEverything_ && (copiesResults_ || copiesLoads_)) compareBodies();
    if (isDone && copiesResults_ && takesAll_) clearRequests();
    if (hasNewCases_ && renewCaseLists(copyDestination) != 0) failed_ = true;
    if (wasWritten_) stamp(0);
    int top = 0;
    const bool hasData = !useSuperelement(copyDestination, top);
    if (failed_) return -1;
    if (!isDone && stored_ > 0) noteFailedCommand();
    return hasData && (isDone || stored_ > 0) ? 0 : 1;
  }

 private:
  bool fail(std::string_view service, int status) {
    failed_ = true;
    reportUnhandled(service, status);
    return false;
  }
  bool endAfterReport() {
    failed_ = true;
    return false;
  }
  bool fail(const ServiceStatus& failure) { return fail(failure.service, failure.status); }

  // --- questions ---

  bool ask() {
    SuperelementList inSource;
    const ServiceStatus failure = listSuperelements(source_, inSource);
    if (isMissing(failure)) {
      say(asError, "No superelements with data on source file.");
      return endAfterReport();
    }
    if (failure) return fail(failure);
    top_ = inSource.top;
    std::vector<SuperelementName> names;
    for (const int reference : inSource.references) {
      if (const int status = readSuperelementName(reference, names.emplace_back()); status != 0) {
        return fail("GRES73", status);
      }
    }
    if (KIFLST(-1, inSource.listed) != 0) return endAfterReport();

    NumberOrWord answer;
    if (!askNumberOrWord(answer, {0, 1},
                         "Select source file superelement to copy (give KEY), or ALL", {"ALL"}))
      return false;
    takesAll_ = answer.word == 1;
    if (takesAll_) {
      int top = 0;
      const ServiceStatus there = useSuperelement(copyDestination, top);
      if (isMissing(there)) {
        noteEmptyDestination();
      } else if (there) {
        return fail(there);
      }
      for (std::size_t i = 0; i < names.size(); ++i) {
        const int reference = inSource.references[i];
        pairs_.push_back({reference, std::max(reference, 1), names[i]});
      }
      for (const int reference : inSource.all()) {
        const bool isListed =
            std::ranges::find(inSource.references, reference) != inSource.references.end();
        if (isListed) continue;
        if (const ServiceStatus notAdded = addUpper(reference)) return fail(notAdded);
      }
    } else {
      const int key = answer.number;
      if (!isKey("No such source superelement key,", key, inSource.references)) return false;
      const int place = key - 1;
      const int reference = inSource.references[place];
      pairs_.push_back({reference, std::max(reference, 1), names[place]});
      if (!askDestination(key, pairs_.front())) return false;
    }
    return askPortion();
  }

  // One above the first level may have elements, loads and results of its own.
  ServiceStatus addUpper(int reference) {
    int upper = reference;
    const ServiceStatus failure = useSuperelement(source_, upper);
    if (isMissing(failure)) return {};
    if (failure) return failure;
    const bool hasData = std::ranges::any_of(KIFDICT(), [](const Datatype& datatype) {
      const bool isList = datatype.category == "GENE" || datatype.category == "HIER" ||
                          datatype.name == "RDRESREF" || datatype.name == "TDRESREF";
      return !isList && filledInputGroup(datatype.name) != nullptr;
    });
    if (!hasData) return {};
    int top = top_;  // it has the hierarchy
    if (const ServiceStatus lost = useSuperelement(source_, top)) return lost;
    Pair& pair = pairs_.emplace_back(Pair{reference, reference, {}});
    return {readSuperelementName(reference, pair.name), "GRES73"};
  }

  void noteEmptyDestination() {
    say(asWarning, "Destination file is empty.");
    isDestinationEmpty_ = true;
  }

  static bool isKey(std::string_view refusal, int key, const std::vector<int>& superelements) {
    if (key >= 1 && key <= std::ssize(superelements)) return true;
    say(asWarning, "{} key limits = [1,{}].", refusal, superelements.size());
    return false;
  }

  bool askDestination(int sourceKey, Pair& pair) {
    SuperelementList there;
    const ServiceStatus failure = listSuperelements(copyDestination, there);
    if (isMissing(failure)) {
      noteEmptyDestination();
      return true;
    }
    if (failure) return fail(failure);
    if (KIFLST(-1, there.listed) != 0) return endAfterReport();
    int key = sourceKey;
    if (!askInteger(key, sourceKey, "Select corresponding destination file superelement key") ||
        !isKey("No such destination superelement key,", key, there.references))
      return false;
    pair.destination = there.references[key - 1];
    return true;
  }

  bool askPortion() {
    int answer = 0;
    if (!askAlternative(answer, noDefault, "Copy Model, Results or All",
                        {"MODEL", "RESULTS", "ALL", "STRUCTURE", "LOADS"}))
      return false;
    const bool hasRequests = COPYSETTINGS.resultCases.isBegun;
    // Loads go to a model that is there already.
    copiesHierarchy_ = answer == copyStructure || (isDestinationEmpty_ && answer != copyLoads);
    copiesModel_ = answer == copyModel || answer == copyResults || answer == copyAll;
    completesModel_ = answer != copyResults;
    copiesEverything_ = answer == copyAll;
    copiesModelAlone_ = answer == copyModel;
    copiesResults_ = answer == copyResults || (answer == copyAll && hasRequests);
    copiesLoads_ = answer == copyLoads || (answer == copyAll && !hasRequests);
    return true;
  }

  bool checkRequests() {
    if (copiesResults_ && !COPYSETTINGS.resultCases.isBegun) {
      say(asError,
          {"Can not copy results, since source & destination", "resultcases have not been defined.",
           "Use SET COPY PROTECTION ...", "and SET COPY RESULTCASES ..."});
      return false;
    }
    if (copiesResults_ && COPYSETTINGS.resultCases.requests.empty()) {
      say(asError, {"Resultcase copy list is empty, cannot copy.", "Use SET COPY PROTECTION ...",
                    "and SET COPY RESULTCASES ..."});
      return false;
    }
    if (copiesLoads_ && !COPYSETTINGS.loadCases.isBegun) {
      say(asWarning, {"All loads will be copied, since source & ",
                      "destination loadcases have not been defined."});
    } else if (copiesLoads_ && COPYSETTINGS.loadCases.requests.empty()) {
      say(asError, {"Loadcase copy list is empty, cannot copy.", "Use SET COPY LOADCASES ..."});
      return false;
    }
    return true;
  }

  // --- copying ---

  bool copy() {
    if (copiesHierarchy_ && isDestinationEmpty_)
      say(asWarning, "Hierarchy structure will be copied first.");
    if (copiesHierarchy_ && copyPortion(hierarchyPortion, {top_, std::max(top_, 1), {}}) < 0)
      return false;
    if (!copiesModel_ && !copiesLoads_) return true;
    if (!compareModels()) return false;
    if (copiesResults_) return copyAllResults();
    return !copiesLoads_ || copyAllLoads();
  }

  // Answers as COPMOD. An error has been reported.
  int copyPortion(CopyPortion portion, const Pair& pair, int sourceCase = 0,
                  int destinationCase = 0) {
    const int before = stored_;
    const int status =
        COPMOD({portion, source_, pair.source, copyDestination, pair.destination, sourceCase,
                destinationCase, highestCase_, defined_ ? &*defined_ : nullptr, copiesLoads_},
               stored_);
    wasWritten_ = wasWritten_ || stored_ != before;
    if (status == portionBrokenOff) {
      if (RUNOUTCOME.givesUpCommand || WORKINGFILE.mode != scratchFile) {
        say(asWarning, "COPY was broken off.");
      } else {
        const std::string complete = completeCases();
        say(asWarning,
            {"COPY was broken off, what it had copied completely is kept.",
             "Result cases that are complete (number/run): {}"},
            complete.empty() ? "none" : complete);
      }
    } else if (status < 0) {
      failed_ = true;
      const bool isCase =
          portion == resultCasePortion || portion == loadCasePortion;  // the next one is tried
      if (!isCase) reportUnhandled("COPMOD", status);
    }
    return status;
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

  static void announce(const Pair& pair, bool withIndex) {
    if (withIndex) {
      say(asText, {" ", "Superelement Type.Index : {}.{}  Reference: {}", line}, pair.name.type,
          pair.name.index, pair.source);
    } else {
      say(asText, {" ", "Superelement Type : {}  Reference: {}", line}, pair.name.type,
          pair.source);
    }
  }

  static bool hasModel(const Pair& pair) {
    int superelement = pair.destination;
    return !useSuperelement(copyDestination, superelement) && filledInputGroup("GNODE") != nullptr;
  }

  bool compareModels() {
    int errors = 0;
    for (Pair& pair : pairs_) {
      announce(pair, true);
      const int outcome = VERMOD(source_, pair.source, copyDestination, pair.destination,
                                 WORKSTATE.absoluteTolerance, WORKSTATE.relativeTolerance,
                                 copiesModel_ && completesModel_);
      if (TRMNAT()) return false;
      if (outcome < 0) return fail("VERMOD", outcome);
      pair.isSkipped = copiesModel_ && outcome == absentInBoth;
      if (outcome == absentInDestination && copiesModel_) {
        // Results belong to the model that is there, if there is one.
        if (!completesModel_ && hasModel(pair)) continue;
        if (copyPortion(modelPortion, pair) < 0 || !copyDescriptions(pair)) return false;
        if (wasWritten_) stamp(pair.destination);
      } else if (outcome == identical && copiesModel_ && completesModel_) {
        // Names are not compared.
        if (copyPortion(modelPortion, pair) < 0) return false;
        if (wasWritten_) stamp(pair.destination);
      } else if (outcome == absentInSource || outcome == different ||
                 outcome == absentInDestination) {
        ++errors;
      }
    }
    if (errors == 0) {
      say(asText, {"No verification errors occurred."});
      return true;
    }
    say(asText, {" "});
    say(asWarning,
        {"Number of verification error(s) = $$$$$.", "Further COPY processing is refused."},
        errors);
    return false;
  }

  // --- cases that were asked for: all of one is copied, or nothing ---

  bool hasChanged() const { return stored_ > 0 || cases_; }
  void beginCases(CopyPortion portion, std::vector<int> goals) {
    for (const int goal : goals) highestCase_ = std::max(highestCase_, goal);
    cases_.emplace(portion, std::move(goals), pairs_.size());
  }
  std::string completeCases() const {
    std::string cases;
    for (std::size_t i = 0; copiesResults_ && cases_ && i < requests_.size(); ++i) {
      if (!cases_->isWhole(i)) continue;
      const RDRESREF& one = requests_[i].wanted;
      cases +=
          (cases.empty() ? "" : ", ") + std::to_string(one.number) + "/" + std::to_string(one.run);
    }
    return cases;
  }
  void settleCases(const CopySettings& before) {
    std::vector<std::size_t> undone;
    if (cases_ && !cases_->settle(undone)) failed_ = true;
    for (const std::size_t i : undone) {
      if (copiesResults_) {
        requests_[i] = before.resultCases.requests[i];
      } else {
        loadRequests_[i] = before.loadCases.requests[i];
      }
    }
  }

  // Of the cases that the user asked for. False when nothing more can be copied.
  bool copyAllResults() {
    ResultCases none, *there = &none;
    if (findAllKnown(copyDestination, "COPMEN", there) < 0) return endAfterReport();
    goals_ = settleGoals(*there, requests_);
    if (!placeLoads(*there)) return false;
    goals_ = settleGoals(*there, requests_, loads_->numbers());
    std::vector<int> references;
    for (const CaseGoal& goal : goals_) references.push_back(goal.reference);
    beginCases(resultCasePortion, std::move(references));
    if (!forgetInTop()) return false;
    for (const Pair& pair : pairs_) {
      if (pair.isSkipped) cases_->passOver();
      if (!pair.isSkipped && !copyResultsOf(pair)) return false;
      if (wasWritten_) stamp(pair.destination);
    }
    say(asText, {"COPY of results completed.", " "});
    return true;
  }

  // The top superelement lists the cases of all others: it learns the new numbers and names when
  // all are copied.
  bool forgetInTop() {
    int top = 0;
    if (const ServiceStatus failure = useSuperelement(copyDestination, top)) return fail(failure);
    if (std::ranges::find(pairs_, top, &Pair::destination) != pairs_.end()) return true;
    for (std::size_t i = 0; i < goals_.size(); ++i) {
      const bool isReplaced =
          !goals_[i].isNew && goals_[i].refusal == CaseRefusal::None && isUnprotected(goals_[i]);
      if (isReplaced && !cases_->forgetInTop(i, top)) return endAfterReport();
    }
    return true;
  }
  static bool isUnprotected(const CaseGoal& goal) {
    return COPYSETTINGS.unprotectedCases.contains(goal.reference);
  }

  bool copyResultsOf(const Pair& pair) {
    announce(pair, true);
    if (!copyDescriptions(pair)) return false;

    if (!loads_->areThere() && !copyLoadsOf(pair, "Copy of loads completed.")) return false;
    int superelement = pair.source;
    ServiceStatus failure = useSuperelement(source_, superelement);
    ResultCases own, *inSource = &own;
    if (!failure && areFewInSource())
      failure = findKnown(source_, std::array{pair.source}, inSource);
    else if (!failure)
      failure = {own.addStored(), "GRES73"};
    if (failure) return fail(failure);
    for (std::size_t i = 0; i < requests_.size(); ++i) {
      if (!copyCase(pair, *inSource, i)) return false;
    }
    return true;
  }

  // Whether the cases of all superelements, when each has as many as this one, may stay in memory.
  bool areFewInSource() const {
    constexpr std::size_t most = 1000000;
    return highestReference(ResultCases::group) * pairs_.size() <= most;
  }

  // What the values of results mean. A definition that has another meaning in the destination gets
  // a new number, and the results that are copied follow it.
  bool copyDescriptions(const Pair& pair) {
    int there = pair.destination, superelement = pair.source, copied = 0;
    ServiceStatus failure = useSuperelement(copyDestination, there);
    if (!failure) failure = useSuperelement(source_, superelement);
    if (failure) return fail(failure);
    if (copyDefinitions(source_, copyDestination, defined_.emplace(), copied) != 0)
      return endAfterReport();
    if (copied > 0) {
      stored_ += copied;
      wasWritten_ = true;
      failure = useSuperelement(copyDestination, there);
      if (!failure) failure = saveSuperelementData(there);
      if (failure) return fail(failure);
    }
    return copyPortion(descriptionsPortion, pair) >= 0;
  }

  // False when the user broke the command off, or the data base failed.
  bool copyCase(const Pair& pair, const ResultCases& inSource, std::size_t i) {
    CaseRequest& request = requests_[i];
    const CaseGoal& goal = goals_[i];
    say(asText, {" ", "Copy to destination resultcase: {} {} {}"}, request.wanted.number,
        request.wanted.run, request.replaced.occurrence());
    if (goal.refusal != CaseRefusal::None) {
      say(asLost(1), goal.refusal == CaseRefusal::Cases
                         ? "NOT COPIED: The cases of the combination get other references."
                         : "NOT COPIED: Nothing would tell it from others in the destination.");
      return true;
    }
    if (!goal.isNew && !isUnprotected(goal)) return refuseProtected();
    if (cases_->hasFailed(i)) return refuseFailed();
    const RDRESREF* source = sameCase(inSource, request.source);
    const bool mayReplace = isUnprotected(goal) || request.superelements.contains(pair.destination);
    if (source == nullptr)
      return cases_->leaveOut(i, pair.destination, !goal.isNew) || endAfterReport();
    if (const CasesUnderway::Room room = cases_->makeRoom(i, pair.destination, mayReplace);
        room != CasesUnderway::Room::Made)
      return room == CasesUnderway::Room::Refused || endAfterReport();
    const int status = copyPortion(resultCasePortion, pair, source->reference, goal.reference);
    if (status == portionBrokenOff) return false;
    if (status != portionCopied) {
      cases_->noteFailed(i);
      return true;
    }
    say(asText, "Copy completed.");
    hasNewCases_ = true;
    if (goal.isNew) {
      request.reference = goal.reference;
      request.superelements.insert(pair.destination);
    }
    CaseName name;
    if (pair.source != top_ && !readNameAtTop(request.source, name)) return false;
    cases_->noteCopied(i,
                       !renameResultCase(pair.destination, request.wanted, goal.reference, name));
    return !TRMNAT();
  }

  // Superelements may leave the names of their cases to the top one.
  bool readNameAtTop(const RDRESREF& one, CaseName& name) {
    int top = top_;
    ServiceStatus failure = useSuperelement(source_, top);
    if (!failure && casesAtTop_ == nullptr)
      failure = findKnown(source_, std::array{top_}, casesAtTop_);
    const RDRESREF* listed = failure ? nullptr : sameCase(*casesAtTop_, one);
    if (listed != nullptr) failure = readCaseName(listed->reference, name);
    return !failure || fail(failure);
  }

  static bool refuseProtected() {
    say(asLost(1), "NOT COPIED: Destination was protected.");
    return true;
  }
  static bool refuseFailed() {
    say(asWarning, "NOT COPIED: It could not be copied into another superelement.");
    return true;
  }

  void nameWhatStays() {
    std::vector<int> superelements;
    for (const Pair& pair : pairs_) superelements.push_back(pair.source);
    if (nameDataLeftOut(source_, superelements, copiesEverything_, copiesResults_) != 0)
      failed_ = true;
  }

  void compareBodies() {
    std::vector<int> cases;
    const std::size_t requests = copiesResults_ ? requests_.size() : loadRequests_.size();
    for (std::size_t i = 0; i < requests; ++i) {
      if (cases_->isWhole(i))
        cases.push_back(copiesResults_ ? requests_[i].source.reference : loadRequests_[i].source);
    }
    if (cases.empty() && requests > 0) return;
    for (const Pair& pair : pairs_) {
      if (!pair.isSkipped &&
          nameOtherBodies(source_, pair.source, copyDestination, pair.destination, cases) != 0)
        failed_ = true;
    }
  }

  // Loads that differ are put behind those of the destination.
  bool placeLoads(const ResultCases& there) {
    loads_.emplace(source_, copyDestination);
    for (const Pair& pair : pairs_) {
      if (pair.isSkipped) continue;
      announce(pair, true);
      if (loads_->add(pair.source, pair.destination) >= 0) continue;
      failed_ = failed_ || !TRMNAT();
      return false;
    }
    std::vector<int> waves;
    for (std::size_t i = 0; i < goals_.size(); ++i) {
      const int own = requests_[i].source.reference;
      if (goals_[i].isNew && requests_[i].reference == 0 && loads_->numbers().isWave(own))
        waves.push_back(own);
    }
    TakenCaseNumbers taken;
    if (readAll(copyDestination, "COPMEN", taken) < 0) return endAfterReport();
    loads_->settle(there, taken, waves);
    return true;
  }

  bool renameResultCase(int superelement, RDRESREF wanted, int reference, const CaseName& name) {
    wanted.reference = reference;
    int status =
        std::min(RENLOA(copyDestination, superelement, reference, loads_->numbers().offset), 0);
    if (status == 0) status = RENRES(copyDestination, superelement, wanted);
    if (status == 0) status = RENRCP(copyDestination, superelement, reference, highestCase_, name);
    return reportRenaming(status);
  }
  bool reportRenaming(int status) {
    if (status == 0) say(asText, "Rename completed.");
    if (status == 1) say(asText, "Rename not performed.");
    if (status >= 0) return true;
    failed_ = true;
    say(asWarning, "Rename failure = {}", status);
    return false;
  }

  static void clearRequests() {
    COPYSETTINGS.resultCases = {};
    COPYSETTINGS.unprotectedCases.clear();
    COPYSETTINGS.unprotectedLoads.clear();
    say(asNote, {"NOTE: COPY control data has been cleared.",
                 "      a) Protection list (SET COPY PROTECTION )",
                 "      b) Resultcase list (SET COPY RESULTCASES)",
                 "      Respecify these commands for further COPY."});
  }

  bool copyAllLoads() {
    LoadCases there;
    if (readAll(copyDestination, "COPMEN", there) < 0) return endAfterReport();
    if (loadRequests_.empty() && !placeBehind()) return false;
    std::vector<int> goals;
    for (const LoadRequest& request : loadRequests_) goals.push_back(request.destination);
    beginCases(loadCasePortion, std::move(goals));
    for (const Pair& pair : pairs_) {
      if (pair.isSkipped) {
        cases_->passOver();
        continue;
      }
      announce(pair, false);
      if (!(loadRequests_.empty() ? copyLoadsOf(pair, "Copy completed.")
                                  : copyLoadCasesOf(pair, there)))
        return false;
      if (wasWritten_) stamp(pair.destination);
    }
    say(asText, {"COPY of loads completed.", " "});
    return true;
  }

  // All loads are copied, also when equal ones are there.
  bool placeBehind() {
    loads_.emplace(source_, copyDestination);
    for (const Pair& pair : pairs_) {
      if (!pair.isSkipped && loads_->readWaves(pair.source) < 0) return endAfterReport();
    }
    TakenCaseNumbers taken;
    if (readAll(copyDestination, "COPMEN", taken) < 0) return endAfterReport();
    loads_->settleBehind(taken);
    return true;
  }

  bool copyLoadsOf(const Pair& pair, std::string_view success) {
    const int status = copyPortion(loadsPortion, pair, 0, loads_->numbers().offset);
    if (status == portionCopied) say(asText, success);
    return status >= 0;
  }

  bool copyLoadCasesOf(const Pair& pair, const LoadCases& there) {
    for (std::size_t i = 0; i < loadRequests_.size(); ++i) {
      if (!copyLoadCase(pair, there, i) || TRMNAT()) return false;
    }
    return true;
  }

  bool copyLoadCase(const Pair& pair, const LoadCases& there, std::size_t i) {
    LoadRequest& request = loadRequests_[i];
    say(asText, "Copy to destination loadcase: {}", request.destination);
    const bool isUnprotected = COPYSETTINGS.unprotectedLoads.contains(request.destination);
    const bool wasThere = there.has(request.destination);
    if (wasThere && !isUnprotected && request.superelements.empty()) return refuseProtected();
    if (cases_->hasFailed(i)) return refuseFailed();
    int superelement = pair.source;
    if (const ServiceStatus failure = useSuperelement(source_, superelement)) return fail(failure);
    if (!hasCase(loadCasePortion, request.source))
      return cases_->leaveOut(i, pair.destination, wasThere && isUnprotected) || endAfterReport();
    const bool mayReplace = isUnprotected || request.superelements.contains(pair.destination);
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
    if (!isUnprotected) request.superelements.insert(pair.destination);
    cases_->noteCopied(
        i, !reportRenaming(RWDREF(copyDestination, pair.destination, request.destination,
                                  request.attribute, request.occurrence)));
    return true;
  }

  int source_;
  int top_ = 0;  // of the source
  std::vector<Pair> pairs_;
  std::vector<CaseRequest>& requests_ = COPYSETTINGS.resultCases.requests;
  std::vector<CaseGoal> goals_;        // of the requests
  ResultCases* casesAtTop_ = nullptr;  // of the source
  std::vector<LoadRequest>& loadRequests_ = COPYSETTINGS.loadCases.requests;
  std::optional<CasesUnderway> cases_;  // those of the requests at hand
  int highestCase_ = 0;
  std::optional<LoadPlaces> loads_;
  std::optional<MergedDefinitions> defined_;  // of the superelement at hand, when not compared
  bool takesAll_ = false;
  bool isDestinationEmpty_ = false;
  bool copiesHierarchy_ = false, copiesModel_ = false, copiesResults_ = false, copiesLoads_ = false;
  bool completesModel_ = false;  // brings also parts of a model that is there
  bool copiesEverything_ = false, copiesModelAlone_ = false;
  bool failed_ = false;
  bool wasWritten_ = false;   // since the last DATE record
  bool hasNewCases_ = false;  // that the top superelement does not list yet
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
