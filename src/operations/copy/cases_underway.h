// cases_underway.h: of each case that COPY was asked for all is copied, or nothing.
#pragma once
#include <cstddef>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "operations/copy/copy_plan.h"
#include "operations/copy/replaced_cases.h"

namespace quandel {

// Cases are told by their places in the list of requests.
class CasesUnderway {
 public:
  // `superelements`: how many are dealt with. `there`: what result cases may replace; null: load
  // cases.
  CasesUnderway(CopyPortion portion, std::vector<PlannedCase> cases, std::size_t superelements,
                const ResultCases* there);

  // What stands in the place of a case goes, and comes back when that one can't be copied.
  enum class Room { Made, Refused, Failed };
  Room makeRoom(std::size_t i, int superelement, bool mayReplace);
  // The same for what the top superelement lists of it, when that takes no cases.
  bool forgetInTop(std::size_t i, int top);
  // The superelement takes no cases and loses what it has. `announce` is called when that is more
  // than a list of it.
  bool clear(std::size_t i, int superelement, const std::function<void()>& announce);

  // Each superelement ends with one of these for each case.
  void noteCopied(std::size_t i, bool hasFailed);
  // The superelement has no such case; in place of one that is replaced everywhere it gets nothing.
  // `isListed`: nobody expects one, since it only lists those of others.
  bool leaveOut(std::size_t i, int superelement, bool isReplaced, bool isListed = false);
  void passOver();  // it takes no cases

  void noteFailed(std::size_t i) { states_[i].hasFailed = true; }
  // A combination comes only with the cases that it adds up.
  void notePart(std::size_t i, std::size_t part) { states_[i].parts.insert(part); }
  bool hasFailed(std::size_t i) const { return states_[i].hasFailed; }
  bool isWhole(std::size_t i) const;
  // Brings back what is not replaced wholly, and gives the others up. False after a report.
  bool settle();

 private:
  struct State {
    bool isBegun = false, hasFailed = false;
    std::size_t copies = 0, superelements = 0;
    std::set<std::size_t> parts;
  };
  // The result case that gives way; null: a new one comes, or a load case.
  const RDRESREF* replacedBy(std::size_t i) const;
  bool isCopied(std::size_t i) const;
  // What the replaced case is in a superelement of the destination.
  struct Place : CaseInPlace {
    bool isTaken = false;   // another case has its reference
    bool isListed = false;  // the top superelement only lists it
  };
  ServiceStatus findPlace(std::size_t i, int superelement, Place& place);
  void findOwners();
  // Whether one superelement has had both cases.
  bool areBeside(int reference, int other);
  bool listsOthers(int superelement);
  // Where a case goes and none comes.
  ServiceStatus takeOut(std::size_t i, int superelement, const Place& place);
  static void tellWhatGoes(bool hasGone);
  static void tellWhatStays(const RDRESREF& replaced);

  CopyPortion portion_;
  std::vector<PlannedCase> cases_;
  std::set<int> places_;  // of the cases
  std::size_t superelements_;
  const ResultCases* there_;
  std::optional<int> top_;               // that lists the cases of all others; 0: none
  std::map<int, std::set<int>> owners_;  // superelements that had a case, by its reference
  std::vector<State> states_;
  // A superelement may have had the replaced case under a reference of its own: sums there follow.
  struct Move {
    std::size_t of = 0;
    int superelement = 0, former = 0;
  };
  std::vector<Move> moves_;
  [[nodiscard]] ServiceStatus moveSums();
  ReplacedCases replaced_;
};

}  // namespace quandel
