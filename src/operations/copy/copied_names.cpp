/*
 * Decides before a copy whether result cases have names of their own, or just what their load or
 * kind gives them. read() prepares the source for later isOwn() calls and collects, for planned
 * cases that replace another, the name that the replaced one had. Those names must be read before
 * the copy changes the destination. A former name that proves not to be the case's own is reset to
 * an empty CaseName.
 */
#include "operations/copy/copied_names.h"

#include <algorithm>

#include "foundation/text/text_fields.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/run_loads.h"
#include "operations/known_cases.h"

namespace quandel {
namespace {

constexpr std::string_view namesRoutine = "COPMEN";

}  // namespace

int CopiedNames::File::read(int file) {
  formerNames = &runLoads(file).formerNames;
  return std::min(findAllKnown(file, namesRoutine, loads),
                  findAllKnown(file, namesRoutine, names)) < 0
             ? -1
             : 0;
}

std::span<const int> CopiedNames::File::loadsOf(const RDRESREF& one) const {
  return loads == nullptr ? std::span<const int>() : loads->of(one.reference);
}

// A name is its own unless it is blank, equals the one made from the kind of case, or, with
// exactly one load behind the case, is what that load is called now or was called before in this
// run. With none or several loads the load names aren't asked.
bool CopiedNames::File::isOwn(const RDRESREF& one, const CaseName& name,
                              std::span<const int> behind) const {
  if (!name.exists || isBlank(name.name)) return false;
  if (trimmed(name.name) == trimmed(nameOfKind(one, behind.size()))) return false;
  if (behind.size() != 1 || names == nullptr) return true;
  const int load = behind.front();
  return !names->isCalled(load, name.name) && !formerNames->isCalled(load, name.name);
}

bool CopiedNames::isOwn(const RDRESREF& one, const CaseName& name) const {
  return source_.isOwn(one, name, source_.loadsOf(one));
}

int CopiedNames::read(int source, std::span<const int> chosenOnes, const ResultCases& casesThere,
                      const std::vector<PlannedCase>& cases) {
  if (source_.read(source) != 0) return -1;
  former_.assign(cases.size(), {});
  std::vector<std::size_t> sought;
  CaseNames* names = nullptr;
  File there;
  if (findAllKnown(copyDestination, namesRoutine, names) < 0 || there.read(copyDestination) != 0)
    return -1;
  for (std::size_t i = 0; i < cases.size(); ++i) {
    const auto before = COPYSETTINGS.earlierLoads.replaced.find(cases[i].reference);
    if (before != COPYSETTINGS.earlierLoads.replaced.end()) {
      former_[i] = before->second.name;  // other superelements have the new one already
    } else if (cases[i].isReplaced() && names != nullptr && names->has(cases[i].reference)) {
      sought.push_back(i);
    }
  }
  const std::vector<std::size_t> all = sought;
  // The top superelement lists the names of all others.
  std::vector<int> superelements = {0};
  superelements.insert(superelements.end(), chosenOnes.begin(), chosenOnes.end());
  for (int superelement : superelements) {
    if (sought.empty()) break;
    const ServiceStatus failure = useSuperelement(copyDestination, superelement);
    if (isMissing(failure)) continue;
    if (failure) return reportService(namesRoutine, failure);
    for (const std::size_t i : sought) {
      if (const ServiceStatus unread = readCaseName(cases[i].reference, former_[i]))
        return reportService(namesRoutine, unread);
    }
    // The first superelement that has a name for a case decides, beginning with the top. Cases
    // still without one go on to the next.
    std::erase_if(sought, [&](std::size_t i) { return former_[i].exists; });
  }
  for (const std::size_t i : all) {
    const RDRESREF& replaced = *casesThere.at(cases[i].reference);
    if (!there.isOwn(replaced, former_[i], there.loadsOf(replaced))) former_[i] = {};
  }
  return 0;
}

}  // namespace quandel
