#include "operations/known_cases.h"

#include <algorithm>

#include "workspace/working_file.h"

namespace quandel {

KnownCases KNOWNCASES;

ServiceStatus FollowedSuperelements::follow(int FILE, std::span<const int> SUPERELEMENTS,
                                            std::string_view DGNAME, std::set<int>& CHANGED,
                                            bool& ISKNOWN, const std::function<void()>& EACH) {
  if (!std::ranges::equal(superelements_, SUPERELEMENTS)) {
    superelements_.assign(SUPERELEMENTS.begin(), SUPERELEMENTS.end());
    groups_.assign(SUPERELEMENTS.size(), {});
  }
  for (std::size_t i = 0; i < groups_.size(); ++i) {
    const ServiceStatus failure = useSuperelement(FILE, SUPERELEMENTS[i]);
    const bool isAbsent = isMissing(failure);
    if (failure && !isAbsent) return failure;
    if (!isAbsent) EACH();
    const bool isFollowed =
        isAbsent ? groups_[i].followNothing() : groups_[i].follow(DGNAME, CHANGED);
    ISKNOWN = ISKNOWN && isFollowed;
  }
  return {};
}

namespace {

// What ADD takes over from each superelement that the file has.
template <class Add>
ServiceStatus addFromAll(int FILE, std::span<const int> superelements, const Add& add) {
  for (int superelement : superelements) {
    const ServiceStatus failure = useSuperelement(FILE, superelement);
    if (isMissing(failure)) continue;
    if (failure) return failure;
    if (const int status = add(); status != 0) return {status, "GRES73"};
  }
  return {};
}

template <class Table>
ServiceStatus bringUpToDate(int FILE, std::span<const int> superelements,
                            KnownTable<Table>& known) {
  bool isKnown = std::exchange(known.isWhole, false);
  // What a command has noted in the table may have been given up with it.
  const std::vector<int> noted = known.table.takeEntered();
  std::set<int> changed(noted.begin(), noted.end());
  known.table.forgetHighest();
  ServiceStatus failure = known.followed.follow(FILE, superelements, Table::group, changed, isKnown,
                                                [&] { known.table.noteHighest(); });
  if (failure) return failure;
  if (!isKnown) {
    known.table = {};
    failure = addFromAll(FILE, superelements, [&] { return known.table.addStored(); });
  } else if (!changed.empty()) {
    for (const int reference : changed) known.table.forget(reference);
    const std::vector<int> references(changed.begin(), changed.end());
    failure = addFromAll(FILE, superelements, [&] { return known.table.addStored(references); });
  }
  (void)known.table.takeEntered();
  known.isWhole = !failure;
  return failure;
}

template <class Table>
ServiceStatus find(int FILE, std::span<const int> superelements, KnownCases::Tables<Table>& tables,
                   Table*& found) {
  KnownTable<Table>& known = tables[{FILE, {superelements.begin(), superelements.end()}}];
  found = &known.table;
  return bringUpToDate(FILE, superelements, known);
}

template <class Table>
int findAll(int FILE, std::string_view routine, Table*& found) {
  SuperelementList there;
  ServiceStatus failure = listSuperelements(FILE, there);
  if (isMissing(failure)) return fileIsEmpty;
  if (!failure) failure = findKnown(FILE, there.all(), found);
  return failure ? reportService(routine, failure) : 0;
}

}  // namespace

// Those of a former model only take room.
KnownCases& knownCases() {
  if (KNOWNCASES.model != WORKINGMODEL) {
    KNOWNCASES = {};
    KNOWNCASES.model = WORKINGMODEL;
  }
  return KNOWNCASES;
}

ServiceStatus findKnown(int FILE, std::span<const int> SUPERELEMENTS, ResultCases*& TABLE) {
  return find(FILE, SUPERELEMENTS, knownCases().cases, TABLE);
}
ServiceStatus findKnown(int FILE, std::span<const int> SUPERELEMENTS, CaseNames*& TABLE) {
  return find(FILE, SUPERELEMENTS, knownCases().names, TABLE);
}
ServiceStatus findKnown(int FILE, std::span<const int> SUPERELEMENTS, LoadsOfCases*& TABLE) {
  return find(FILE, SUPERELEMENTS, knownCases().loads, TABLE);
}
ServiceStatus findKnown(int FILE, std::span<const int> SUPERELEMENTS, LoadNames*& TABLE) {
  return find(FILE, SUPERELEMENTS, knownCases().loadNames, TABLE);
}

int findAllKnown(int FILE, std::string_view routine, ResultCases*& TABLE) {
  return findAll(FILE, routine, TABLE);
}
int findAllKnown(int FILE, std::string_view routine, CaseNames*& TABLE) {
  return findAll(FILE, routine, TABLE);
}
int findAllKnown(int FILE, std::string_view routine, LoadsOfCases*& TABLE) {
  return findAll(FILE, routine, TABLE);
}
int findAllKnown(int FILE, std::string_view routine, LoadNames*& TABLE) {
  return findAll(FILE, routine, TABLE);
}

}  // namespace quandel
