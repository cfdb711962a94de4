#include "operations/copy/source_cases.h"

#include <set>
#include <utility>
#include <vector>

#include "operations/known_cases.h"
#include "workspace/superelement_access.h"

namespace quandel {
namespace {

struct KnownSource {
  int file = 0;
  FollowedSuperelements followed;
  bool isWhole = false;
  SourceCases cases;
};
KnownSource KNOWNSOURCE;

}  // namespace

int SourceCases::add(bool isList) {
  ResultCases own;
  if (const int status = own.addStored(); status != 0) return status;
  std::vector<RDRESREF> others;
  for (const auto& [reference, one] : own.all()) {
    const bool isOld = isList && at(reference) != nullptr;
    if (!isOld && sameCase(*this, one) == nullptr) others.push_back(one);
  }
  for (RDRESREF& one : others) {
    if (at(one.reference) != nullptr) one.reference = ++lastOwn_;
    set(one);
  }
  return 0;
}

int findSourceCases(int file, std::string_view routine, SourceCases*& table) {
  SuperelementList there;
  ServiceStatus failure = listSuperelements(file, there);
  if (isMissing(failure)) return fileIsEmpty;
  if (std::exchange(KNOWNSOURCE.file, file) != file) KNOWNSOURCE.isWhole = false;
  bool isKnown = std::exchange(KNOWNSOURCE.isWhole, false);
  std::set<int> changed;
  if (!failure)
    failure = KNOWNSOURCE.followed.follow(file, there.all(), ResultCases::group, changed, isKnown);
  if (failure) return reportService(routine, failure);
  table = &KNOWNSOURCE.cases;
  if (!isKnown || !changed.empty()) {
    KNOWNSOURCE.cases = {};
    if (const int status = readAll(file, routine, KNOWNSOURCE.cases); status != 0) return status;
  }
  KNOWNSOURCE.isWhole = true;
  return 0;
}

}  // namespace quandel
