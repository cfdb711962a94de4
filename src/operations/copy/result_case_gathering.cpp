/*
 * Keeps the top superelement's lists of result cases and names in step with those of the
 * superelements below it. gather adds what the top lacks and tells differences. renewLists first
 * finds out what has changed since SETTLEDCASES was filled, has clashing references settled and
 * corrects outdated entries at the top, then calls gather. listCasesRead collects the differences
 * before it tells any, since the order of the lists may explain them. Reads and stores act on the
 * current superelement, so the useSuperelement call before them decides where they go.
 */
#include "operations/copy/result_case_gathering.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "database/results/fetch_record.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "database/results/store_record.h"
#include "database/results/superelement_selection.h"
#include "database/results/text_groups.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "kiftool/superelement_lists.h"
#include "kiftool/whole_record.h"
#include "operations/copy/result_case_names.h"
#include "operations/result_cases.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/superelement_access.h"

namespace quandel {
namespace {

constexpr std::string_view caseGroup = "RDRESREF", nameGroup = "TDRESREF";

using Failure = ServiceStatus;

using CaseRecord = std::vector<float>;

// The record with this reference; empty when there is none.
Failure readCase(int reference, CaseRecord& record) {
  Record found;
  const int status = fetchWhole(caseGroup, {reference}, found);
  record.clear();
  // These four mean that the case is not there, which is no failure. Callers must therefore look
  // at whether the record is empty, not just at the status.
  const bool isMissing = status == recordNotEstablished || status == referenceOutsideTable ||
                         status == noPointerTable || status == unknownDataGroup;
  if (isMissing) return {};
  if (status != 0) return {status, "GRES73"};
  // The length that the record claims is limited to 0 below and to the cells at hand above.
  const std::size_t length = std::max(found.length(), 0);
  const std::span<const float> numbers = std::as_const(found).cells();
  record.assign(numbers.begin(),
                numbers.begin() + static_cast<std::ptrdiff_t>(std::min(length, numbers.size())));
  return {};
}

// CHOSEN: these alone, of which some may not be there; null: all.
std::vector<int> chosenReferences(std::string_view group, const std::set<int>* chosen) {
  if (chosen == nullptr) return storedReferences(group);
  return {chosen->begin(), chosen->end()};
}

Failure readCases(std::vector<CaseRecord>& cases, const std::set<int>* chosen) {
  for (const int reference : chosenReferences(caseGroup, chosen)) {
    CaseRecord record;
    if (const Failure failure = readCase(reference, record); failure.status != 0) return failure;
    // The reference is the second number, and later code reads record[1] without asking for the
    // size. Shorter records must not get into the list.
    if (record.size() > 1) cases.push_back(std::move(record));
  }
  return {};
}

// The place of the first number that lies outside both tolerances, 0 when there is none.
std::size_t firstDifference(const CaseRecord& record, const CaseRecord& top) {
  // Numbers that the top's record lacks count as 0; those it has beyond the end of `record` are
  // not compared. With tolerances of 0.001 absolute and 0.01 relative, 100 against 100.5 is no
  // difference: 0.5 exceeds 0.001 but not 1. The place returned counts from 1, which leaves 0 for
  // none.
  for (std::size_t i = 0; i < record.size(); ++i) {
    const float atTop = i < top.size() ? top[i] : 0.0F;
    const float difference = std::abs(atTop - record[i]);
    if (difference > WORKSTATE.absoluteTolerance &&
        difference > std::abs(record[i]) * WORKSTATE.relativeTolerance) {
      return i + 1;
    }
  }
  return 0;
}

void reportDifference(int superelement, const CaseRecord& record, const CaseRecord& top,
                      std::size_t place) {
  // The place may lie behind the end of the top's record; it shows 0 then, the value that
  // firstDifference compared with.
  const auto number = [&](const CaseRecord& from) {
    return place <= from.size() ? from[place - 1] : 0.0F;
  };
  say(asError,
      {"Verification of   : RDRESREF,", "                  : Relative tolerance violation"});
  say(asText, "                  : Resultcase: {}", nearestInteger(record[1]));
  say(asText, "                  : Field $$$, Structure  = {}", place, number(top));
  say(asText, "                  : Superelement $$$$$$$$ = {}", superelement, number(record));
  say(asText, "Verification of data type is stopped.");
  say(asError, "Superelements has inconsistent Result attributes.");
}

// Positive, because callers take a result below 0 for a failure that has been reported.
constexpr int inconsistent = 3;

// While a model is read: whether each case has one reference, and where superelements differ.
struct ReferenceSearch {
  struct Difference {
    int superelement = 0;
    CaseRecord atTop;
    std::size_t place = 0;
  };
  CaseIndex index;
  bool areSettled = true;
  std::map<CaseRecord, Difference> differences;  // each record once

  void add(const std::vector<CaseRecord>& cases) {
    // index.add stands first in the condition, so that cases after a clash still get into the
    // index.
    for (const CaseRecord& one : cases) areSettled = index.add(one) && areSettled;
  }
  // Whether two cases share a reference by the order of the lists alone. One that differs in its
  // run is the other one from another analysis, unless one of them is listed elsewhere.
  bool isOrderAlone(const CaseRecord& record, const CaseRecord& atTop) const {
    // Equal keys mean one case with other attributes, which no order explains. Otherwise the run
    // is made equal before comparing: if the two can still be told apart, they are different cases
    // that met under one reference. If the run alone differs, the index must know one of them
    // elsewhere.
    if (keyOf(record) == keyOf(atTop)) return false;
    RDRESREF one, other;
    unpack(std::span<const float>(record), one);
    unpack(std::span<const float>(atTop), other);
    one.run = other.run;
    return canBeToldApart(one, other) || index.isElsewhere(record) || index.isElsewhere(atTop);
  }
  // The first one that no order explains. False: there is none.
  bool tellDifference() const {
    // The map is sorted by record, so the first one told is the first in that order, not in the
    // order of the superelements.
    for (const auto& [record, difference] : differences) {
      if (isOrderAlone(record, difference.atTop)) continue;
      reportDifference(difference.superelement, record, difference.atTop, difference.place);
      return true;
    }
    return false;
  }
};

// Takes over the cases of a superelement that the top one does not know yet.
struct CaseGathering {
  static constexpr std::string_view routine = "VERRES";
  std::vector<CaseRecord> cases;
  bool changed = false;
  Failure failure;
  ReferenceSearch* search = nullptr;  // takes the differences, which are told otherwise

  Failure read(const std::set<int>* chosen) { return readCases(cases, chosen); }
  // 0, 3 or -1. Tells the first difference alone.
  int add(int superelement, bool isAlreadyTold) {
    // The top must be current here, as readCase and storeWhole work on it. A case that it lacks is
    // stored; one that differs is left as it is there. -1 comes with `failure` set.
    int outcome = 0;
    for (CaseRecord& record : cases) {
      CaseRecord atTop;
      failure = readCase(nearestInteger(record[1]), atTop);
      if (failure) return -1;
      if (atTop.empty()) {
        const int status = storeWhole(caseGroup, record);
        if (status != 0) {
          failure = {status, "PRES73"};
          return -1;
        }
        changed = true;
      } else if (const std::size_t place = firstDifference(record, atTop); place != 0) {
        // With a search nothing is told here, and the first superelement with a given record is
        // the one remembered. Otherwise isAlreadyTold covers the superelements before and
        // `outcome` the records before, so that one message comes at most.
        if (search != nullptr) {
          search->differences.try_emplace(record, superelement, atTop, place);
        } else if (!isAlreadyTold && outcome == 0) {
          reportDifference(superelement, record, atTop, place);
        }
        outcome = inconsistent;
      }
    }
    return outcome;
  }
};

// The same for names.
struct NameGathering {
  static constexpr std::string_view routine = "VERNAM";
  std::vector<CaseName> names;
  bool changed = false;
  Failure failure;

  Failure read(const std::set<int>* chosen) {
    for (const int reference : chosenReferences(nameGroup, chosen)) {
      CaseName name;
      if (const Failure unread = readCaseName(reference, name)) return unread;
      if (name.exists) names.push_back(std::move(name));
    }
    return {};
  }
  // The parameters have no use for names but give gather one way to call both kinds.
  int add(int, bool) {
    for (const CaseName& name : names) {
      CaseName atTop;
      failure = readCaseName(name.reference, atTop);
      if (failure) return -1;
      if (!atTop.exists) {
        failure = storeCaseName(name);
        if (failure) return -1;
        changed = true;
      } else if (atTop.name != name.name) {
        // Different names are told but leave the outcome at 0, unlike different numbers.
        reportDifferentNames(name.name, atTop.name);
      }
    }
    return 0;
  }
};

// CHOSEN: the cases to look at, null: all.
template <class Gathering>
int gather(int file, int& topReference, const std::set<int>* chosen = nullptr,
           ReferenceSearch* search = nullptr) {
  constexpr std::string_view routine = Gathering::routine;
  // Stays -1 for the caller if the top cannot be found. A file number of 0 or less stands for the
  // input file.
  topReference = -1;
  if (file <= 0) file = inputFile().unit;
  int top = 0;
  if (const Failure failure = useFirstSuperelement(file, top))
    return reportService(routine, failure);
  topReference = top;
  std::vector<int> superelements, between;
  if (const int status = GESLST(1, superelements, &between); status != 0)
    return reportService(routine, {status, "GESLST"});
  superelements.insert(superelements.end(), between.begin(), between.end());

  int outcome = 0;
  bool changed = false;
  // If the list contains the top itself, there is none above the others and nothing to gather; the
  // loop then has nothing to do.
  const bool hasTopAbove = std::ranges::find(superelements, top) == superelements.end();
  if (!hasTopAbove) superelements.clear();
  for (int superelement : superelements) {
    Gathering gathering;
    Failure failure = useSuperelement(file, superelement);
    if (isMissing(failure)) continue;
    if (!failure) failure = gathering.read(chosen);
    // The entries are in memory by now, and the top must be current again before add compares and
    // stores.
    if (!failure) failure = useSuperelement(file, top);
    if (failure) return reportService(routine, failure);
    if constexpr (std::is_same_v<Gathering, CaseGathering>) {
      gathering.search = search;
      if (search != nullptr) search->add(gathering.cases);
    }
    const int added = gathering.add(superelement, outcome != 0);
    // What was stored at the top is saved before another superelement takes its place.
    const int status = gathering.changed ? PSEL73(top) : 0;
    // The save above comes before this test, so what add had stored before it failed is saved too.
    if (added == -1) return reportService(routine, gathering.failure);
    if (status < 0) return reportService(routine, {status, "PSEL73"});
    changed = changed || gathering.changed;
    if (added != 0) outcome = added;
  }
  const Failure failure = useSuperelement(file, top);
  if (failure) return reportService(routine, failure);
  // The top is current again, also when the last superelement was missing. WRDATE is called once
  // for all additions, and needs a save of its own behind them.
  if (changed) {
    WRDATE();
    if (const int status = PSEL73(top); status < 0)
      return reportService(routine, {status, "PSEL73"});
  }
  return outcome;
}

}  // namespace

int VERRES(int FILE, int& TOPSUP) { return gather<CaseGathering>(FILE, TOPSUP); }
int VERNAM(int FILE, int& TOPSUP) { return gather<NameGathering>(FILE, TOPSUP); }

namespace {

int referenceOf(const CaseRecord& record) { return nearestInteger(record[1]); }
int referenceOf(const CaseName& name) { return name.reference; }

// Without a tolerance, unlike firstDifference: even a small change below is to reach the top.
bool areEqual(const CaseRecord& one, const CaseRecord& other) { return one == other; }
bool areEqual(const CaseName& one, const CaseName& other) {
  return one.name == other.name && one.lines == other.lines;
}

// Results of its own may be those of another analysis: COPY by keys leaves them.
Failure replaceAtTop(CaseRecord record, bool& changed) {
  CaseRecord atTop;
  // Three reasons to leave: the read failed, the top lacks the case, or nothing differs. In the
  // last two `failure` is empty and so means success. Cases that the top lacks are added by gather
  // afterwards.
  if (const Failure failure = readCase(referenceOf(record), atTop);
      failure || atTop.empty() || areEqual(record, atTop))
    return failure;
  if (hasResults(referenceOf(record))) return {};
  changed = true;
  return replaceCase(record);
}
Failure replaceAtTop(const CaseName& name, bool& changed) {
  CaseName atTop;
  if (const Failure failure = readCaseName(name.reference, atTop);
      failure || !atTop.exists || areEqual(name, atTop))
    return failure;
  if (hasResults(name.reference)) return {};
  changed = true;
  return replaceCaseName(name);
}

// What several superelements tell of the same cases; not of those that they disagree on.
template <class Entry>
class Agreement {
 public:
  // EACH: called with what none has told before.
  template <class Each>
  void add(const std::vector<Entry>& entries, const Each& each) {
    // The first entry for a reference is kept, an equal one is skipped, and a different one
    // empties the place for good. If three superelements tell A, B and A of case 5, the second
    // makes it disputed, and the third A finds no value to equal. `each` gets all three then.
    for (const Entry& entry : entries) {
      const auto [known, isNew] = entries_.try_emplace(referenceOf(entry), entry);
      if (!isNew && known->second && areEqual(*known->second, entry)) continue;
      if (!isNew) known->second.reset();
      isWhole_ = isWhole_ && isNew;
      each(entry);
    }
  }
  bool isWhole() const { return isWhole_; }  // they disagree on none
  bool knows(int reference) const { return entries_.contains(reference); }
  Failure storeAtTop(bool& changed) const {
    for (const auto& [reference, entry] : entries_) {
      // Disputed cases stay at the top as they are.
      if (!entry) continue;
      if (const Failure failure = replaceAtTop(*entry, changed)) return failure;
    }
    return {};
  }

 private:
  std::map<int, std::optional<Entry>> entries_;
  bool isWhole_ = true;
};

// All but the top one.
std::vector<int> belowTop(const SuperelementList& there) {
  std::vector<int> below = there.all();
  std::erase(below, there.top);
  return below;
}

// What the superelements tell of cases. CHOSEN: these alone, null: all.
struct ToldCases {
  Agreement<CaseRecord> cases;
  Agreement<CaseName> names;
  bool areSettled = true;  // each has one reference, that no other has

  Failure read(int file, const SuperelementList& there, const std::set<int>* chosen,
               CaseIndex& index) {
    // For a full reading the index begins empty. Otherwise the chosen references alone are
    // forgotten, so that new cases are still checked against the unchanged ones.
    if (chosen == nullptr) {
      index = {};
    } else {
      for (const int reference : *chosen) index.forget(reference);
    }
    const auto note = [&](const CaseRecord& one) { areSettled = index.add(one) && areSettled; };
    for (int superelement : belowTop(there)) {
      Failure failure = useSuperelement(file, superelement);
      if (isMissing(failure)) continue;
      CaseGathering ownCases;
      NameGathering ownNames;
      if (!failure) failure = ownCases.read(chosen);
      if (!failure) failure = ownNames.read(chosen);
      if (failure) return failure;
      cases.add(ownCases.cases, note);
      names.add(ownNames.names, [](const CaseName&) {});
    }
    // The top comes last, because its entries are judged by what the others have told.
    if (const Failure failure = useSuperelement(file, there.top)) return failure;
    for (const int reference : chosenReferences(caseGroup, chosen)) {
      CaseRecord own;
      if (const Failure failure = readCase(reference, own)) return failure;
      // A clash here does no harm if a superelement below tells the case and the top has no
      // results for it: the top's record is merely outdated, and correctTop can replace it.
      if (index.add(own)) continue;
      // It has results of its own, or lists what no other has any more.
      areSettled = areSettled && cases.knows(reference) && !hasResults(reference);
    }
    return {};
  }
};

// Records that the top has of a case already.
Failure correctTop(int file, const SuperelementList& there, const ToldCases& told) {
  bool changed = false;
  Failure failure = useSuperelement(file, there.top);
  if (!failure) failure = told.cases.storeAtTop(changed);
  if (!failure) failure = told.names.storeAtTop(changed);
  // The save is left out when all entries were right already.
  return failure || !changed ? failure : saveSuperelementData(there.top);
}

// Adds the cases that have changed in a superelement since it was looked at last. False: all may
// have.
bool followCases(int file, int superelement, SettledCases& settled, std::set<int>& changed,
                 Failure& failure) {
  SettledCases::Followed& known = settled.followed[superelement];
  failure = useSuperelement(file, superelement);
  // A superelement that has gone is followed as one without cases, so that what it had before is
  // noticed.
  const bool isAbsent = isMissing(failure);
  if (isAbsent) failure = {};
  // Both lists are followed before the results are combined; a short-circuit would leave the names
  // unfollowed whenever the cases are not known.
  const bool knowsCases =
      isAbsent ? known.cases.followNothing() : known.cases.follow(caseGroup, changed);
  const bool knowsNames =
      isAbsent ? known.names.followNothing() : known.names.follow(nameGroup, changed);
  return knowsCases && knowsNames;
}

}  // namespace

// By file number, kept between calls of renewCaseLists.
std::map<int, SettledCases> SETTLEDCASES;

namespace {

// As renewCaseLists; 3: superelements still differ, which is told.
int renewLists(int file) {
  SuperelementList there;
  Failure failure = listSuperelements(file, there);
  if (failure) return reportService("VERRES", failure);
  // Without a top above others there are no lists to bring together.
  if (!there.hasTopAbove()) return 0;

  const std::vector<int> below = belowTop(there);
  SettledCases& settled = SETTLEDCASES[file];
  // Changes can be trusted as complete just when the last renewal ended settled and the
  // superelements are still the same; otherwise all cases are read.
  bool isKnown = settled.areSettled && settled.superelements == below;
  // Each early return below leaves this false, which makes the next call read everything.
  settled.areSettled = false;  // until all went well
  settled.superelements = below;
  std::set<int> changed, ownChanges;
  const auto follow = [&] {
    for (const int superelement : there.all()) {
      // followCases stands before isKnown, so that a superelement is followed even when an earlier
      // one was not known. After a failure the rest is passed over.
      if (!failure) isKnown = followCases(file, superelement, settled, changed, failure) && isKnown;
    }
    return !failure;
  };
  if (!follow()) return reportService("VERRES", failure);
  // The common quick way out: no case needs reading when nothing has changed.
  if (isKnown && changed.empty()) {
    settled.areSettled = true;
    return 0;
  }

  // Points to `changed` itself, so references that the second follow adds are among the chosen
  // ones too.
  const std::set<int>* chosen = isKnown ? &changed : nullptr;
  ToldCases told;
  failure = told.read(file, there, chosen, settled.index);
  if (!failure && !told.areSettled) {
    failure = settleReferences(file, there, chosen);
    if (failure) giveUpCommand();  // all superelements are changed, or none
    // Settling may have changed references in the superelements, so what was told before no longer
    // holds. They are followed and read once more, and isKnown may have turned false by then.
    if (!failure && follow()) {
      told = {};
      chosen = isKnown ? &changed : nullptr;
      failure = told.read(file, there, chosen, settled.index);
    }
  }
  // Must come before gather, which would otherwise tell outdated records at the top as
  // differences.
  if (!failure) failure = correctTop(file, there, told);
  if (failure) return reportService("VERRES", failure);
  int top = 0;
  const int status = gather<CaseGathering>(file, top, chosen);
  // gather has reported its failure already, so -1 goes up without another message. Names are
  // gathered even if the cases differ, as 3 is no failure.
  if (status < 0 || gather<NameGathering>(file, top, chosen) < 0) return -1;
  // What was stored at the top just now is no news.
  (void)followCases(file, there.top, settled, ownChanges, failure);
  // One disagreement is enough to keep the file unsettled, so that the next call looks at all
  // cases again.
  const bool agree = told.cases.isWhole() && told.names.isWhole();
  settled.areSettled = agree && status == 0 && !failure;
  return status;
}

}  // namespace

// Differences that were told do not count as failure here: 3 becomes 0, while -1 stays -1.
int renewCaseLists(int file) { return std::min(renewLists(file), 0); }

int listCasesRead(int file) {
  SuperelementList there;
  std::vector<CaseRecord> atTop;
  Failure failure = listSuperelements(file, there);
  if (!failure) failure = readCases(atTop, nullptr);
  if (failure) return reportService(CaseGathering::routine, failure);
  ReferenceSearch search;
  // The top's own cases go into the index first; gather then adds those of the other superelements
  // through `search`.
  search.add(atTop);
  int top = 0;
  int outcome = gather<CaseGathering>(file, top, nullptr, &search);
  if (outcome < 0) return outcome;
  // Told before renewLists, which may change the references that the message names.
  const bool isTold = search.tellDifference();
  // The renewal is needed just when the index met a clash, and its outcome then replaces that of
  // gather. For differences that order alone explains, 3 can so become 0, and the note below says
  // what was done.
  if (!search.areSettled) outcome = renewLists(file);
  if (outcome == 0 && !isTold && !search.differences.empty())
    say(asNote, {"NOTE: Superelements list their resultcases in different orders.",
                 "      Each case has one reference now."});
  // A difference that was told makes the result 3, even when the renewal itself went well or
  // failed.
  return isTold ? inconsistent : outcome;
}

}  // namespace quandel
