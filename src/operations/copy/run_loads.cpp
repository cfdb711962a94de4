/*
 * Keeps account, for each result file, of loads that COPY has brought, and finds the result cases
 * that no longer belong to their loads. noteBroughtLoads marks such cases by superelement, and
 * noteNewResults takes marks away when results follow. The marks are candidates only:
 * renewRunLoads holds them against what the destination has now and fills leftNow and outdatedNow,
 * from which tellRunLoads writes its messages before it starts afresh. The state hangs on one
 * shared pointer and is copied before a change if others hold it, so they keep what they had.
 */
#include "operations/copy/run_loads.h"

#include <algorithm>
#include <array>
#include <utility>

#include "database/results/file_findings.h"
#include "database/results/table_entries.h"
#include "database/storage/md_file_table.h"
#include "foundation/messages/message_library.h"
#include "kiftool/groups_there.h"
#include "kiftool/record_digest.h"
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

// A file without an entry in the table gives an empty name, which tellRunLoads words as the
// scratch file.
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
      // The entry is made even if no name turns up, as its presence says that the file has the
      // load. The first name that isn't empty stays.
      std::string& known = found[load];
      CaseName name;
      if (const ServiceStatus unread = readCaseName(load, name, LoadNames::group)) return unread;
      if (known.empty()) known = name.name;
    }
  }
  return {};
}

}  // namespace

// Makes an empty entry for a file that has none. Don't keep the reference over another call: if
// the state is shared by then, RUNLOADS points to a copy, and changes through the old reference
// are lost to it.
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

// Stands for the results that a superelement has of a case; 0: none. The first ones of each kind
// are enough to tell two analyses apart.
ServiceStatus readResults(int file, int superelement, int resultCase, std::uint64_t& results) {
  // At most 1000 records of each kind are read. Kinds whose references are not exactly case and
  // part are passed over.
  constexpr int most = 1000, caseAndPart = 2;
  results = 0;
  if (const ServiceStatus there = useSuperelement(file, superelement))
    return isMissing(there) ? ServiceStatus{} : there;
  std::vector<float> record;
  for (const Datatype* const datatype : datatypesThere(file)) {
    DataGroup* const group = filledInputGroup(datatype->name);
    if (group == nullptr || datatype->owner != RecordOwner::ResultCase ||
        datatype->references != caseAndPart)
      continue;
    const std::int64_t first = entryNumber(*group, {resultCase, 1, 1});
    if (first <= 0) continue;
    const std::int64_t last = lastEntryOf(*group, first);
    std::int64_t entry = nextFilledEntry(*group, first, last);
    for (int count = 0; entry > 0 && count < most; ++count) {
      const int part = static_cast<int>(entryReferences(*group, entry)[1]);
      int length = 0;
      const int status = fetchWhole(datatype->name, {resultCase, part}, record, length);
      if (!isRecordThere(status)) return {status, "GRES73"};
      const std::span<float> numbers = std::span(record).first(length);
      const auto forget = [&](const DatatypeKey& key) {  // each file counts these by itself
        if (key.position > 0 && key.position <= length) numbers[key.position - 1] = 0;
      };
      // Without this, equal results under reference 2 in one file and 5 in the other would give
      // different digests. Positions count from 1, and 0 or one behind the record's end is
      // skipped.
      forget(datatype->keys[0]);
      std::ranges::for_each(datatype->crossReferences, forget);
      // A sum doesn't depend on the order of the kinds, and an unsigned one may wrap around.
      results += digestOf(datatype->name, numbers);
      // Behind the last entry the records of another case may begin, so the search stops there.
      entry = entry < last ? nextFilledEntry(*group, entry + 1, last) : 0;
    }
  }
  return {};
}

// What a superelement has as the source has it: load cases that have come, and copied cases.
struct SameThere {
  std::set<int> loads, cases;
};
ServiceStatus findSame(int source, int superelement, const LoadPlaces& brought,
                       const std::map<int, int>& copiedCases, SameThere& same) {
  const ComparesInSinglePrecision comparing;
  const LoadContents *loads = nullptr, *there = nullptr;
  ServiceStatus failure = findLoadContents(source, superelement, loads);
  if (!failure) failure = findLoadContents(copyDestination, superelement, there);
  if (failure) return failure;
  for (const auto& [load, place] : brought) {
    const auto own = loads->find(load), its = there->find(place.number);
    const bool acts = own != loads->end(), actsHere = its != there->end();
    // A load that acts in neither superelement is the same, too. One that acts on one side alone
    // is not.
    if (acts == actsHere && (!acts || own->second.records == its->second.records))
      same.loads.insert(place.number);
  }
  // The caller needs load and case to be the same together, so without such a load the results
  // needn't be read.
  if (same.loads.empty()) return {};
  for (const auto& [here, inSource] : copiedCases) {
    std::uint64_t own = 0, others = 0;
    failure = readResults(copyDestination, superelement, here, own);
    if (!failure) failure = readResults(source, superelement, inSource, others);
    if (failure) return failure;
    // Two zeros are equal as well: neither side has results of the case.
    if (own == others) same.cases.insert(here);
  }
  return {};
}

}  // namespace

bool noteBroughtLoads(int source, const LoadPlaces& brought, const LoadsOfCases& named,
                      const std::map<int, int>& copiedCases) {
  RunLoads& run = runLoads(copyDestination);
  std::map<int, std::set<int>> stayed;  // load cases by the result cases that name them
  for (const auto& [load, place] : brought) {
    const RunLoads::Origin origin{WORKINGMODEL, nameOf(source), load};
    // The origin is noted for each load before any is skipped. If the place was last filled from
    // the same model, file and load, the marks it has stay as they are.
    const bool goesOn = std::exchange(run.origins[place.number], origin) == origin;
    if (goesOn || place.kind != LoadPlace::Replaces || place.isSame) continue;
    std::set<int> cases = {place.number};  // perhaps of a wave, which needs no name of its load
    if (const auto known = named.byLoad().find(place.number); known != named.byLoad().end())
      cases.insert(known->second.begin(), known->second.end());
    for (const int one : cases) {
      // If load case 3 is replaced and result cases 5 and 6 name it, then 3, 5 and 6 are marked,
      // each with load 3. Older marks for these pairs are emptied and worked out again below.
      stayed[one].insert(place.number);
      run.outdated[one][place.number] = {};
    }
  }
  if (stayed.empty()) return true;
  SuperelementList there;
  ServiceStatus failure = listSuperelements(copyDestination, there);
  for (const int superelement : there.all()) {
    SameThere same;
    if (!failure && !copiedCases.empty())
      failure = findSame(source, superelement, brought, copiedCases, same);
    // findSame has selected superelements of both files, and the reads below need this one of the
    // destination.
    if (!failure) failure = useSuperelement(copyDestination, superelement);
    if (isMissing(failure)) {
      failure = {};
      continue;
    }
    if (failure) break;
    for (const auto& [one, loads] : stayed) {
      if (!hasValues(one)) continue;
      RBLODCMB behind;
      // A superelement's own RBLODCMB goes before what is known for the file as a whole.
      const bool hasOwn = RecordReader().fetch(behind, {one}) == 0;
      for (const int load : loads) {
        const auto isLoad = [&](const BasicCase& its) { return its.reference == load; };
        const bool isNamed =
            hasOwn ? std::ranges::any_of(behind.loads, isLoad)
                   : std::ranges::binary_search(named.of(one), load) || isOwnWave(one);
        // Results are still good if the load and the results both equal the source's. A
        // superelement with values that aren't old makes the mark partial: with 2 old and 3 not,
        // the message has to name 2.
        const bool isOld = isNamed && !(same.loads.contains(load) && same.cases.contains(one));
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
  // Without a set the results are new everywhere, and the marks of the case go altogether.
  if (superelements == nullptr) {
    outdated.erase(known);
    return;
  }
  for (auto& [load, one] : known->second) {
    const auto isNew = [&](int superelement) { return superelements->contains(superelement); };
    // Once a superelement has new results, the message has to name those that are left. A list
    // that gets empty stays, and findOutdated skips it.
    one.isPartly = std::erase_if(one.superelements, isNew) > 0 || one.isPartly;
  }
}

namespace {

// False after a report.
bool findOutdated(const ResultCases& cases, const LoadsOfCases& named, RunLoads& run) {
  int top = 0;
  // The names of superelements are read below from the first one, so it has to be selected before
  // the loop.
  if (const ServiceStatus failure = useFirstSuperelement(copyDestination, top))
    return reportService("COPMEN", failure) == 0;
  for (const auto& [one, loads] : run.outdated) {
    const RDRESREF* const itself = cases.at(one);
    for (const auto& [load, old] : loads) {
      // A case that names no loads belongs to the load case with its own number.
      const bool isItsOwn = one == load && named.of(one).empty();
      if (itself == nullptr || old.superelements.empty() ||
          !(isItsOwn || std::ranges::binary_search(named.of(one), load)))
        continue;
      RunLoads::OldResults& now = run.outdatedNow.emplace_back(*itself, load);
      // The list stays empty if the results are old wherever the case has values; the message then
      // names no superelements.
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
  // This is asked first, as runLoads would make an entry for a file without one.
  if (!RUNLOADS->contains(nameOf(copyDestination))) return true;
  RunLoads& loads = runLoads(copyDestination);
  loads.leftNow.clear();
  loads.outdatedNow.clear();
  // The lists for the messages are emptied before this, so that a return here leaves nothing of an
  // earlier call in them.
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
    // A load case of the source can have only one answer. If 4 and 6 both came from 1, the first
    // in the list gives "1 4" and the other is told without an answer.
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
  // Cases with the same list of superelements share one warning. The empty list stands for cases
  // that are old as a whole.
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
    // Marks of a scratch file made for another model are not told.
    if (loads.isScratch && loads.model != WORKINGMODEL) continue;
    const std::string name = file.empty() ? "the scratch file" : file;
    tellOutdated(loads.outdatedNow, name);
    tellLeft(loads.leftNow, name);
  }
  // A new object takes the place of the old one instead of emptying it, which would empty it for
  // other holders, too.
  RUNLOADS = std::make_shared<RunLoadsOfFiles>();
}

}  // namespace quandel
