#include "operations/copy/run_loads.h"

#include <algorithm>
#include <array>

#include "database/storage/md_file_table.h"
#include "foundation/messages/message_library.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/copy_portions.h"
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
  return (*RUNLOADS)[nameOf(file)];
}

bool renewRunLoads() {
  if (!RUNLOADS->contains(nameOf(copyDestination))) return true;
  RunLoads& loads = runLoads(copyDestination);
  // READ has put another model there.
  if (loads.model != WORKINGMODEL && !WORKINGFILE.modelFile.empty() && loads.model != 0) loads = {};
  loads.model = WORKINGMODEL;
  loads.isScratch = WORKINGFILE.mode == scratchFile;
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
  for (const auto& [load, stayed] : loads.outdated) {
    for (const int one : stayed) {
      const RDRESREF* const itself = cases->at(one);
      if (itself != nullptr && std::ranges::binary_search(named->of(one), load))
        loads.outdatedNow.emplace_back(*itself, load);
    }
  }
  return true;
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

void tellOutdated(const std::vector<std::pair<RDRESREF, int>>& outdated, const std::string& file) {
  if (outdated.empty()) return;
  NamedRows rows;
  for (const auto& [one, load] : outdated)
    rows.add(std::to_string(one.number) + "/" + std::to_string(one.run) + " of load case " +
             std::to_string(load));
  rows.tell(asNews,
            {"WARNING: COPY has replaced loads in {}, and not the results", "of (number/run):"},
            {file});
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
