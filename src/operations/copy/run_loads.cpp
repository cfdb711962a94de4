#include "operations/copy/run_loads.h"

#include <algorithm>
#include <array>
#include <utility>

#include "database/storage/md_file_table.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_reader.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/copy_portions.h"
#include "operations/copy/load_contents.h"
#include "operations/copy/moved_cases.h"
#include "operations/copy/named_rows.h"
#include "operations/copy/result_case_names.h"
#include "operations/known_cases.h"
#include "workspace/working_file.h"

namespace quandel {

std::shared_ptr<RunLoadsOfFiles> RUNLOADS = std::make_shared<RunLoadsOfFiles>();

namespace {

std::string nameOf(int file) {
  const MdFileEntry* entry = mdFile(file);
  return entry == nullptr ? std::string() : entry->name;
}

// The load cases among these that the file still has, with their names.
ServiceStatus findLoads(const std::set<int>& wanted, std::map<int, std::string>& found) {
  SuperelementList there;
  if (const ServiceStatus failure = listSuperelements(copyDestination, there))
    return isMissing(failure) ? ServiceStatus{} : failure;
  for (int superelement : there.all()) {
    const ServiceStatus failure = useSuperelement(copyDestination, superelement);
    if (isMissing(failure)) continue;
    if (failure) return failure;
    for (const int load : wanted) {
      if (!hasCase(loadsPortion, load)) continue;
      std::string& known = found[load];
      CaseName name;
      if (const ServiceStatus unread = readCaseName(load, name, LoadNames::group)) return unread;
      if (known.empty()) known = name.name;
    }
  }
  return {};
}

}  // namespace

RunLoads& runLoads(int file) {
  if (RUNLOADS.use_count() > 1) RUNLOADS = std::make_shared<RunLoadsOfFiles>(*RUNLOADS);
  RunLoads& loads = (*RUNLOADS)[nameOf(file)];
  if (file != copyDestination) return loads;
  // READ has put another model there.
  if (loads.model != WORKINGMODEL && !WORKINGFILE.modelFile.empty() && loads.model != 0) loads = {};
  loads.model = WORKINGMODEL;
  loads.isScratch = WORKINGFILE.mode == scratchFile;
  return loads;
}

namespace {

// Which load cases of a superelement are those that have come, by their records there.
ServiceStatus findSameLoads(int source, int superelement, const LoadPlaces& brought,
                            std::set<int>& same) {
  const LoadContents *loads = nullptr, *there = nullptr;
  ServiceStatus failure = findLoadContents(source, superelement, loads);
  if (!failure) failure = findLoadContents(copyDestination, superelement, there);
  if (failure) return failure;
  for (const auto& [load, place] : brought) {
    const auto own = loads->find(load), its = there->find(place.number);
    if (own != loads->end() && its != there->end() && own->second.records == its->second.records)
      same.insert(place.number);
  }
  return {};
}

}  // namespace

bool noteBroughtLoads(int source, const LoadPlaces& brought, const LoadsOfCases& named,
                      const std::set<int>& copiedCases) {
  RunLoads& run = runLoads(copyDestination);
  std::map<int, std::set<int>> stayed;  // load cases by the result cases that name them
  for (const auto& [load, place] : brought) {
    const RunLoads::Origin origin{WORKINGMODEL, nameOf(source), load};
    const bool goesOn = std::exchange(run.origins[place.number], origin) == origin;
    if (goesOn || place.kind != LoadPlace::Replaces || place.isSame) continue;
    std::set<int> cases = {place.number};  // perhaps of a wave, which needs no name of its load
    if (const auto known = named.byLoad().find(place.number); known != named.byLoad().end())
      cases.insert(known->second.begin(), known->second.end());
    for (const int one : cases) {
      stayed[one].insert(place.number);
      run.outdated[one][place.number] = {};
    }
  }
  if (stayed.empty()) return true;
  SuperelementList there;
  ServiceStatus failure = listSuperelements(copyDestination, there);
  for (const int superelement : there.all()) {
    std::set<int> same;
    if (!failure && !copiedCases.empty())
      failure = findSameLoads(source, superelement, brought, same);
    if (!failure) failure = useSuperelement(copyDestination, superelement);
    if (isMissing(failure)) {
      failure = {};
      continue;
    }
    if (failure) break;
    for (const auto& [one, loads] : stayed) {
      if (!hasValues(one)) continue;
      RBLODCMB behind;
      const bool hasOwn = RecordReader().fetch(behind, {one}) == 0;
      for (const int load : loads) {
        const auto isLoad = [&](const BasicCase& its) { return its.reference == load; };
        const bool isNamed =
            hasOwn ? std::ranges::any_of(behind.loads, isLoad)
                   : std::ranges::binary_search(named.of(one), load) || isOwnWave(one);
        const bool isOld = isNamed && !(copiedCases.contains(one) && same.contains(load));
        RunLoads::Outdated& old = run.outdated[one][load];
        if (isOld) old.superelements.push_back(superelement);
        old.isPartly = old.isPartly || !isOld;
      }
    }
  }
  return !failure || reportService("COPMEN", failure) == 0;
}

void noteNewResults(int resultCase, const std::set<int>* superelements) {
  std::map<int, std::map<int, RunLoads::Outdated>>& outdated = runLoads(copyDestination).outdated;
  const auto known = outdated.find(resultCase);
  if (known == outdated.end()) return;
  if (superelements == nullptr) {
    outdated.erase(known);
    return;
  }
  for (auto& [load, one] : known->second) {
    const auto isNew = [&](int superelement) { return superelements->contains(superelement); };
    one.isPartly = std::erase_if(one.superelements, isNew) > 0 || one.isPartly;
  }
}

namespace {

// False after a report.
bool findOutdated(const ResultCases& cases, const LoadsOfCases& named, RunLoads& run) {
  int top = 0;
  if (const ServiceStatus failure = useFirstSuperelement(copyDestination, top))
    return reportService("COPMEN", failure) == 0;
  for (const auto& [one, loads] : run.outdated) {
    const RDRESREF* const itself = cases.at(one);
    for (const auto& [load, old] : loads) {
      const bool isItsOwn = one == load && named.of(one).empty();
      if (itself == nullptr || old.superelements.empty() ||
          !(isItsOwn || std::ranges::binary_search(named.of(one), load)))
        continue;
      RunLoads::OldResults& now = run.outdatedNow.emplace_back(*itself, load);
      for (const int superelement : old.isPartly ? old.superelements : std::vector<int>()) {
        SuperelementName name;
        if (const int status = readSuperelementName(superelement, name); status != 0)
          return reportService("COPMEN", {status, "GRES73"}) == 0;
        now.superelements.push_back(std::to_string(name.type) + "." + std::to_string(name.index));
      }
    }
  }
  return true;
}

}  // namespace

bool renewRunLoads() {
  if (!RUNLOADS->contains(nameOf(copyDestination))) return true;
  RunLoads& loads = runLoads(copyDestination);
  loads.leftNow.clear();
  loads.outdatedNow.clear();
  if (loads.left.empty() && loads.outdated.empty()) return true;
  ResultCases* cases = nullptr;
  LoadsOfCases* named = nullptr;
  if (findAllKnown(copyDestination, "COPMEN", cases) != 0 ||
      findAllKnown(copyDestination, "COPMEN", named) != 0)
    return false;
  std::set<int> wanted;
  for (const auto& [load, source] : loads.left) {
    if (!named->byLoad().contains(load)) wanted.insert(load);
  }
  std::map<int, std::string> found;
  if (const ServiceStatus failure = findLoads(wanted, found))
    return reportService("COPMEN", failure) == 0;
  for (const auto& [load, name] : found) loads.leftNow.push_back({load, loads.left.at(load), name});
  return findOutdated(*cases, *named, loads);
}

namespace {

void tellLeft(const std::vector<RunLoads::Left>& left, const std::string& file) {
  if (left.empty()) return;
  NamedRows rows, answers(" ");
  std::set<int> answered;
  bool areProtected = false;
  for (const RunLoads::Left& one : left) {
    rows.add(std::to_string(one.number) + (one.name.empty() ? "" : " (" + one.name + ")"));
    const auto [source, isProtected] = one.former;
    if (source == 0 || !answered.insert(source).second) continue;
    answers.add(std::to_string(source) + " " + std::to_string(one.number));
    areProtected = areProtected || isProtected;
  }
  rows.tell(asNews, {"NOTE: Load cases of {} that no result case uses any more:"}, {file});
  if (answers.isEmpty()) return;
  if (areProtected)
    answers.tell(asNews, {"COPY replaces them next time after SET COPY PROTECTION ALL UNPROTECTED",
                          "and SET COPY LOADCASES with the answers:"});
  else
    answers.tell(asNews,
                 {"COPY replaces them next time after SET COPY LOADCASES with the answers:"});
}

void tellOutdated(const std::vector<RunLoads::OldResults>& outdated, const std::string& file) {
  std::map<std::vector<std::string>, NamedRows> bySuperelements;
  for (const auto& [one, load, superelements] : outdated)
    bySuperelements[superelements].add(std::to_string(one.number) + "/" + std::to_string(one.run) +
                                       " of load case " + std::to_string(load));
  constexpr std::string_view warning =
      "WARNING: COPY has replaced loads in {}, and not the results";
  for (const auto& [superelements, cases] : bySuperelements) {
    cases.tell(asNews, {warning, "of (number/run):"}, {file});
    NamedRows places;
    for (const std::string& one : superelements) places.add(one);
    if (!places.isEmpty()) places.tell(asNews, {"in the superelements (type.index):"});
  }
}

}  // namespace

void tellRunLoads() {
  (void)renewRunLoads();
  for (const auto& [file, loads] : *RUNLOADS) {
    if (loads.isScratch && loads.model != WORKINGMODEL) continue;
    const std::string name = file.empty() ? "the scratch file" : file;
    tellOutdated(loads.outdatedNow, name);
    tellLeft(loads.leftNow, name);
  }
  RUNLOADS = std::make_shared<RunLoadsOfFiles>();
}

}  // namespace quandel
