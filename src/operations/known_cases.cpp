/*
 * Keeps tables of what results files have stored, and brings one up to date whenever it is asked
 * for. A request goes through find to bringUpToDate, which learns the changed references from
 * FollowedSuperelements and reads these again, or the whole table if the changes can't be told.
 * The tables stay in KNOWNCASES until the working model changes, and the pointers handed out lead
 * into them.
 */
#include "operations/known_cases.h"

#include <algorithm>

#include "workspace/working_file.h"

namespace quandel {

KnownCases KNOWNCASES;

ServiceStatus FollowedSuperelements::follow(int file, std::span<const int> superelements,
                                            std::string_view name, std::set<int>& changed,
                                            bool& isKnown, const std::function<void()>& each) {
  // Groups belong to superelements by position, so another list, even the same one in another
  // order, starts with new groups.
  if (!std::ranges::equal(superelements_, superelements)) {
    superelements_.assign(superelements.begin(), superelements.end());
    groups_.assign(superelements.size(), {});
  }
  for (std::size_t i = 0; i < groups_.size(); ++i) {
    const ServiceStatus failure = useSuperelement(file, superelements[i]);
    const bool isAbsent = isMissing(failure);
    if (failure && !isAbsent) return failure;
    if (!isAbsent) each();
    const bool isFollowed =
        isAbsent ? groups_[i].followNothing() : groups_[i].follow(name, changed);
    // One group that can't be followed spoils the answer for the whole list, but the loop goes on:
    // the others must be followed up to now, too, for the next call.
    isKnown = isKnown && isFollowed;
  }
  return {};
}

namespace {

// What ADD takes over from each superelement that the file has.
template <class Add>
ServiceStatus addFromAll(int file, std::span<const int> superelements, const Add& add) {
  for (int superelement : superelements) {
    const ServiceStatus failure = useSuperelement(file, superelement);
    // A missing superelement comes as a failure as well, so this must be asked first.
    if (isMissing(failure)) continue;
    if (failure) return failure;
    if (const int status = add(); status != 0) return {status, "GRES73"};
  }
  return {};
}

template <class Table>
ServiceStatus bringUpToDate(int file, std::span<const int> superelements,
                            KnownTable<Table>& known) {
  // The mark is down while the work goes on: after an early return the next call reads the table
  // anew.
  bool isKnown = std::exchange(known.isWhole, false);
  // What a command has noted in the table may have been given up with it.
  const std::vector<int> noted = known.table.takeEntered();
  // With 7 noted and 9 changed, both are forgotten and read again; if 7 is no longer stored, it
  // stays away.
  std::set<int> changed(noted.begin(), noted.end());
  known.table.forgetHighest();
  ServiceStatus failure = known.followed.follow(file, superelements, Table::group, changed, isKnown,
                                                [&] { known.table.noteHighest(); });
  if (failure) return failure;
  if (!isKnown) {
    known.table = {};
    failure = addFromAll(file, superelements, [&] { return known.table.addStored(); });
  } else if (!changed.empty()) {
    // Forget everything before the first superelement is read: one reference may be in several,
    // and forgetting it later would drop what an earlier one had told.
    for (const int reference : changed) known.table.forget(reference);
    const std::vector<int> references(changed.begin(), changed.end());
    failure = addFromAll(file, superelements, [&] { return known.table.addStored(references); });
  }
  (void)known.table.takeEntered();
  // Reading enters references, too. They were taken out above, so that the next call doesn't take
  // them for notes of a command.
  known.isWhole = !failure;
  return failure;
}

template <class Table>
ServiceStatus find(int file, std::span<const int> superelements, KnownCases::Tables<Table>& tables,
                   Table*& found) {
  // File 1 with superelements {1, 2} and with {2, 1} has two tables, as the first one that has a
  // reference counts. Map entries stay in place, so adding a table leaves earlier pointers valid.
  KnownTable<Table>& known = tables[{file, {superelements.begin(), superelements.end()}}];
  found = &known.table;
  return bringUpToDate(file, superelements, known);
}

template <class Table>
int findAll(int file, std::string_view routine, Table*& found) {
  SuperelementList there;
  ServiceStatus failure = listSuperelements(file, there);
  if (isMissing(failure)) return fileIsEmpty;
  if (!failure) failure = findKnown(file, there.all(), found);
  return failure ? reportService(routine, failure) : 0;
}

}  // namespace

// Those of a former model only take room.
KnownCases& knownCases() {
  // This destroys the tables, so a pointer from before the change of model must not be used after
  // it.
  if (KNOWNCASES.model != WORKINGMODEL) {
    KNOWNCASES = {};
    KNOWNCASES.model = WORKINGMODEL;
  }
  return KNOWNCASES;
}

ServiceStatus findKnown(int file, std::span<const int> superelements, ResultCases*& table) {
  return find(file, superelements, knownCases().cases, table);
}
ServiceStatus findKnown(int file, std::span<const int> superelements, CaseNames*& table) {
  return find(file, superelements, knownCases().names, table);
}
ServiceStatus findKnown(int file, std::span<const int> superelements, LoadsOfCases*& table) {
  return find(file, superelements, knownCases().loads, table);
}
ServiceStatus findKnown(int file, std::span<const int> superelements, LoadNames*& table) {
  return find(file, superelements, knownCases().loadNames, table);
}

int findAllKnown(int file, std::string_view routine, ResultCases*& table) {
  return findAll(file, routine, table);
}
int findAllKnown(int file, std::string_view routine, CaseNames*& table) {
  return findAll(file, routine, table);
}
int findAllKnown(int file, std::string_view routine, LoadsOfCases*& table) {
  return findAll(file, routine, table);
}
int findAllKnown(int file, std::string_view routine, LoadNames*& table) {
  return findAll(file, routine, table);
}

}  // namespace quandel
