/*
 * Asks the user which superelements COPY takes and what it copies of them, and fills a CopyOrder
 * with the answers. askOrder clears the order except for its source and hands it to
 * OrderQuestions, which asks first for superelements, then for the portion. That order matters, as
 * wishOf has to know whether the destination was found empty. A question that returns false stops
 * the rest, and hasFailed_ alone tells an error from a user who ended the command or was refused.
 * An order that is not Given may be filled in part.
 */
#include "operations/copy/copy_questions.h"

#include <algorithm>
#include <string_view>

#include "cmdinput/questions.h"
#include "foundation/messages/message_library.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/superelement_lists.h"
#include "operations/copy/copy_settings.h"
#include "workspace/superelement_access.h"

namespace quandel {
namespace {

class OrderQuestions {
 public:
  explicit OrderQuestions(CopyOrder& order) : order_(order) {}

  OrderStatus run() {
    const bool isGiven = askSuperelements() && askPortion();
    return hasFailed_ ? OrderStatus::Failed : isGiven ? OrderStatus::Given : OrderStatus::NotGiven;
  }

 private:
  bool endAfterReport() {
    hasFailed_ = true;
    return false;
  }
  // For a status that the user has not been told yet. Where say has already spoken, as for a
  // source without superelements, endAfterReport is called directly.
  bool fail(const ServiceStatus& failure) {
    reportUnhandled(failure.service, failure.status);
    return endAfterReport();
  }

  bool askSuperelements() {
    SuperelementList inSource;
    const ServiceStatus failure = listSuperelements(order_.source, inSource);
    if (isMissing(failure)) {
      say(asError, "No superelements with data on source file.");
      return endAfterReport();
    }
    if (failure) return fail(failure);
    order_.top = inSource.top;
    std::vector<SuperelementPair> all;
    for (const int reference : inSource.all()) {
      // The destination has the same reference, but at least 1: source superelement 0 goes to 1,
      // and 3 goes to 3.
      SuperelementPair& pair = all.emplace_back(reference, std::max(reference, 1));
      if (const int status = readSuperelementName(reference, pair.name); status != 0)
        return fail({status, "GRES73"});
    }
    if (KIFLST(-1, inSource.listed) != 0) return endAfterReport();

    NumberOrWord answer;
    if (!askNumberOrWord(answer, {0, 1},
                         "Select source file superelement to copy (give KEY), or ALL", {"ALL"}))
      return false;
    order_.takesAll = answer.word == 1;
    if (order_.takesAll) return takeAll(all, inSource.references.size());
    // A key is a position counted from 1, not a reference: key 2 is all[1]. The range check has to
    // come before it is used as an index.
    const int key = answer.number;
    if (!isKey("No such source superelement key,", key, inSource.references)) return false;
    order_.pairs = {all[key - 1]};
    return askDestination(key);
  }

  // FIRSTLEVEL: how many of them always take part. Those above may have data of their own.
  bool takeAll(const std::vector<SuperelementPair>& all, std::size_t firstLevel) {
    SuperelementList there;
    const ServiceStatus failure = listSuperelements(copyDestination, there);
    if (isMissing(failure)) {
      noteEmptyDestination();
    } else if (failure) {
      return fail(failure);
    }
    std::vector<SuperelementPair> others;
    // An empty destination can have nothing left over, so `others` stays empty and `there` is not
    // used.
    for (const int reference : order_.isDestinationEmpty ? std::vector<int>() : there.all()) {
      SuperelementPair& other = others.emplace_back(reference, reference);
      if (const int status = readSuperelementName(reference, other.name); status != 0)
        return fail({status, "GRES73"});
    }
    // With firstLevel 3 and five entries, the first three come unseen, while those at 3 and 4 are
    // looked into and come only if lookForData finds something.
    for (std::size_t i = 0; i < all.size(); ++i) {
      bool hasSome = i < firstLevel;
      if (!hasSome) {
        if (const ServiceStatus unread = lookForData(all[i].source, hasSome)) return fail(unread);
      }
      if (!hasSome) continue;
      order_.pairs.push_back(all[i]);
      // What receives data is not one of the others. The destination counts here, not the source:
      // the pair of source 0 strikes out 1.
      std::erase_if(others, [&](const SuperelementPair& other) {
        return other.destination == all[i].destination;
      });
    }
    order_.others = std::move(others);
    return true;
  }

  // More than the hierarchy and the list of the result cases of others.
  ServiceStatus lookForData(int superelement, bool& hasData) const {
    const ServiceStatus failure = useSuperelement(order_.source, superelement);
    // A missing superelement is no error: hasData stays false, as takeAll has set it, and the
    // superelement is passed over.
    if (failure) return isMissing(failure) ? ServiceStatus{} : failure;
    // One filled datatype is enough. Lists are ruled out first, so a superelement with nothing but
    // RDRESREF records counts as having no data.
    hasData = std::ranges::any_of(KIFDICT(), [](const Datatype& datatype) {
      const bool isList = datatype.category == "GENE" || datatype.category == "HIER" ||
                          datatype.name == "RDRESREF" || datatype.name == "TDRESREF";
      return !isList && filledInputGroup(datatype.name) != nullptr;
    });
    return {};
  }

  void noteEmptyDestination() {
    say(asHarmless, "Destination file is empty.");
    order_.isDestinationEmpty = true;
  }

  static bool isKey(std::string_view refusal, int key, const std::vector<int>& superelements) {
    if (key >= 1 && key <= std::ssize(superelements)) return true;
    say(asHarmless, "{} key limits = [1,{}].", refusal, superelements.size());
    return false;
  }

  bool askDestination(int sourceKey) {
    SuperelementList there;
    const ServiceStatus failure = listSuperelements(copyDestination, there);
    if (isMissing(failure)) {
      noteEmptyDestination();
      // No key is asked for here: the pair keeps the destination that askSuperelements gave it.
      return true;
    }
    if (failure) return fail(failure);
    if (KIFLST(-1, there.listed) != 0) return endAfterReport();
    // The source key is the default. If the destination has fewer superelements, isKey refuses it
    // like any other key beyond the end.
    int key = sourceKey;
    if (!askInteger(key, sourceKey, "Select corresponding destination file superelement key") ||
        !isKey("No such destination superelement key,", key, there.references))
      return false;
    order_.pairs.front().destination = there.references[key - 1];
    return true;
  }

  bool askPortion() {
    int answer = 0;
    if (!askAlternative(answer, noDefault, "Copy Model, Results or All",
                        {"MODEL", "RESULTS", "ALL", "STRUCTURE", "LOADS"}))
      return false;
    order_.wish = wishOf(static_cast<CopyAnswer>(answer), COPYSETTINGS.resultCases.isBegun,
                         order_.isDestinationEmpty);
    return checkRequests();
  }

  // A refusal here leaves hasFailed_ alone, so run returns NotGiven. Results need a list that was
  // begun and holds requests. Loads can do without: a list never begun means all of them, but one
  // begun and left empty is refused.
  bool checkRequests() const {
    const RequestList<CaseRequest>& results = COPYSETTINGS.resultCases;
    const RequestList<LoadRequest>& loads = COPYSETTINGS.loadCases;
    const bool copiesResults = order_.wish.cases == CopyWish::Cases::Results;
    const bool copiesLoads = order_.wish.cases == CopyWish::Cases::Loads;
    if (copiesResults && !results.isBegun) {
      say(asError,
          {"Can not copy results, since source & destination", "resultcases have not been defined.",
           "Use SET COPY PROTECTION ...", "and SET COPY RESULTCASES ..."});
      return false;
    }
    if (copiesResults && results.requests.empty()) {
      say(asError, {"Resultcase copy list is empty, cannot copy.", "Use SET COPY PROTECTION ...",
                    "and SET COPY RESULTCASES ..."});
      return false;
    }
    if (copiesLoads && !loads.isBegun) {
      say(asHarmless, {"All loads will be copied, since source & ",
                       "destination loadcases have not been defined."});
    } else if (copiesLoads && loads.requests.empty()) {
      say(asError, {"Loadcase copy list is empty, cannot copy.", "Use SET COPY LOADCASES ..."});
      return false;
    }
    return true;
  }

  CopyOrder& order_;
  bool hasFailed_ = false;
};

}  // namespace

OrderStatus askOrder(int source, CopyOrder& order) {
  // A fresh order is needed because takeAll appends to the pairs that are there.
  order = {.source = source};
  return OrderQuestions(order).run();
}

}  // namespace quandel
