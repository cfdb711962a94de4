/*
 * Gathers what each merge brought and, once at the end, decides which load cases the results
 * without loads refer to. `add` has to follow each file while its superelement is still the input,
 * because it reads the loads there; `settle` comes after the last file. By the flags from `add`,
 * `settle` tells of loads that came alone, leaves all as it is, or goes through the merged files
 * one by one. `findLoads` gives both working ways their facts, `settled` makes them an outcome for
 * one case, and that is then written to the working file.
 */
#include "shell/files/absent_loads.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <string>

#include "database/results/delete_records.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "database/results/text_groups.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/damaged_data.h"
#include "kiftool/groups_there.h"
#include "kiftool/record_reader.h"
#include "kiftool/result_records.h"
#include "kiftool/whole_record.h"
#include "operations/copy/result_case_names.h"
#include "operations/result_cases.h"
#include "workspace/selected_files.h"

namespace quandel {
namespace {

constexpr std::string_view loadName = "TDLOAD";

// Ten numbers are written in full and an eleventh only adds the dots: 1 to 10 ends with "10", 1 to
// 12 with "10 ...".
std::string listed(const std::set<int>& numbers) {
  constexpr int most = 10;
  std::string text;
  int told = 0;
  for (const int number : numbers) {
    if (told++ == most) return text + " ...";
    text += (text.empty() ? "" : ", ") + std::to_string(number);
  }
  return text;
}

// Of the input file's current superelement.
void addLoadsThere(std::set<int>& loads) {
  // A load case that has nothing but its name has no loads, so the names are left out here.
  forEachGroupThere(workingFile.unit, [&](const Datatype& datatype, const DataGroup&) {
    if (datatype.owner != RecordOwner::LoadCase || datatype.name == loadName) return;
    for (const int load : storedReferences(datatype.name)) loads.insert(load);
  });
}

}  // namespace

void AbsentLoads::add(int superelement, std::vector<int> references, const NamedLoads& loads,
                      int lastLoad) {
  // Both flags only go from false to true: `settle` sees what held for at least one file.
  areThere_ = areThere_ || loads.areThere;
  haveCases_ = haveCases_ || !references.empty();
  // Loads are alone only while no file has brought cases. Numbers up to `lastLoad` were there
  // before: with `lastLoad` 3 and loads 1 to 5, `upper_bound` points at 4, so that 4 and 5 stay.
  if (loads.areThere && !haveCases_) {
    addLoadsThere(alone_);
    alone_.erase(alone_.begin(), alone_.upper_bound(lastLoad));
  }
  if (!loads.former.empty()) merged_.push_back({superelement, std::move(references), loads.former});
}

// `there` gets each load case with loads, `used` only those behind cases that no file in `merged_`
// brought. The keys of the merged cases must be complete before the second loop, which leaves
// these cases out.
bool AbsentLoads::findLoads(const std::vector<int>& superelements, Loads& loads) const {
  // The same cases may have other references in superelements that were merged before.
  std::set<CaseKey> merged;
  RecordReader reader;
  const auto keyAt = [&](int reference) {
    RDRESREF one;
    return reader.fetch(one, {reference}) == 0 ? keyOf(one) : CaseKey();
  };
  for (const Merged& file : merged_) {
    int selected = file.superelement;
    // A reference is looked up in the input superelement, so this one is selected before its keys
    // are read.
    if (!isUsable(CSEL73(selected), "SUPERELEMENT", file.superelement)) return false;
    for (const int reference : file.references) merged.insert(keyAt(reference));
  }
  // Cases that could not be read all have the default key. If it stayed, any other unreadable case
  // would pass for a merged one.
  merged.erase(CaseKey());
  for (const int superelement : superelements) {
    int selected = superelement;
    const int found = CSEL73(selected);
    // A superelement that is not found has no loads to add and is passed over, unlike one that a
    // file was merged into.
    if (found == referenceNotFound) continue;
    if (!isUsable(found, "SUPERELEMENT", superelement)) return false;
    addLoadsThere(loads.there);
    // A wave may belong to the result case of its number without a record that says so.
    const std::vector<int> cases = storedReferences(RDRESREF::datatype);
    for (const int wave : storedReferences(WDRESREF::datatype)) {
      loads.there.insert(wave);
      if (std::ranges::binary_search(cases, wave) && !merged.contains(keyAt(wave)))
        loads.used.insert(wave);
    }
    const int status = forEachRecord<RBLODCMB>([&](const RBLODCMB& behind) {
      if (merged.contains(keyAt(behind.reference))) return;
      for (const BasicCase& load : behind.loads) loads.used.insert(load.reference);
    });
    if (!isUsable(status, RBLODCMB::datatype)) return false;
  }
  return true;
}

// Takes one case as a whole: a single load in use, or one without a name, decides for all its
// loads. Say the file's loads 1 and 2 became 11 and 12, and other results use 2. Then the case is
// not free: without names it becomes None, with names for both it stays Unchanged and keeps 11 and
// 12. When nobody uses 1 or 2, cases without names become Former even if these loads are not
// there; named ones need them there, under no other name.
AbsentLoads::Becomes AbsentLoads::settled(const RBLODCMB& behind, const Merged& file,
                                          const Loads& loads) {
  bool isFree = true, isThere = true, isNamed = true;
  for (const BasicCase& load : behind.loads) {
    const auto former = file.former.find(load.reference);
    if (former == file.former.end()) continue;
    CaseName own, there;
    isFree = isFree && !loads.used.contains(former->second);
    isNamed = isNamed && !readCaseName(load.reference, own, loadName) && own.exists;
    isThere = isThere && loads.there.contains(former->second) &&
              (!isNamed || readCaseName(former->second, there, loadName) || !there.exists ||
               upperCase(there.name) == upperCase(own.name));
  }
  if (isNamed && !(isFree && isThere)) return Becomes::Unchanged;
  return isFree ? Becomes::Former : Becomes::None;
}

namespace {

// The name of a load case goes with it, unless the other one has its own.
bool moveName(int from, int to) {
  // Both names are read before the old record is deleted, since the new one is written from the
  // copy in memory. A name that is already at `to` stays, and the one from `from` is dropped.
  CaseName name, there;
  if (readCaseName(from, name, loadName) || readCaseName(to, there, loadName)) return false;
  if (!name.exists) return true;
  int released = 0;
  constexpr int columns = 64;
  return DREC73(loadName, released, std::array{from}, 1) >= 0 &&
         (there.exists || PTXT73(loadName, std::array{to}, 1, name.name, name.name.empty() ? 0 : 1,
                                 name.lines, name.lines.size(), columns) >= 0);
}

// Whether results refer to no load case: when they came without loads others may have had theirs.
bool haveResultsWithoutReference(const std::vector<int>& superelements) {
  // The final comparison covers all superelements together: a result that has no loads in one
  // superelement does not count when another one lists its loads under the same reference.
  std::set<int> results, others;
  for (const int superelement : superelements) {
    int selected = superelement;
    if (CSEL73(selected) != 0) continue;
    for (const auto name : {RBLODCMB::datatype, RDRESCMB::datatype, WDRESREF::datatype}) {
      for (const int reference : storedReferences(name)) others.insert(reference);
    }
    for (const int reference : storedReferences(RDRESREF::datatype)) {
      if (!others.contains(reference) && hasValues(reference)) results.insert(reference);
    }
  }
  return !std::ranges::includes(others, results);
}

}  // namespace

bool AbsentLoads::tellLoadsAlone(const std::vector<int>& superelements) const {
  Loads loads;
  if (!findLoads(superelements, loads)) return false;
  const auto isUsed = [&](int load) { return loads.used.contains(load); };
  // Nothing is told when no other results name loads, or when they already name one of the new
  // load cases.
  if (loads.used.empty() || std::ranges::any_of(alone_, isUsed)) return true;
  std::set<int> absent;
  std::ranges::set_difference(loads.used, loads.there, std::inserter(absent, absent.end()));
  if (!absent.empty() || haveResultsWithoutReference(superelements))
    say(asNews, "NOTE: THESE LOADS ARE LOAD CASES {}. RESULTS WITHOUT LOADS STILL REFER TO {}.",
        listed(alone_), absent.empty() ? "NONE" : listed(absent));
  return true;
}

bool AbsentLoads::settle(const std::vector<int>& superelements) const {
  // The order of these tests matters: loads that came alone also set `areThere_`, and the next
  // line would end the method without a word about them.
  if (areThere_ && !haveCases_ && !alone_.empty()) return tellLoadsAlone(superelements);
  if (areThere_ || merged_.empty()) return true;
  Loads loads;
  if (!findLoads(superelements, loads)) return false;
  std::set<int> kept, others;
  for (const Merged& file : merged_) {
    int selected = file.superelement;
    if (!isUsable(CSEL73(selected), "SUPERELEMENT", file.superelement)) return false;
    // Names move only after all cases of the file are settled. `settled` reads them under the new
    // numbers, so that a second case with the same load would otherwise find no name. The map also
    // moves each name once, however many cases share it.
    std::map<int, int> renamed;
    for (const int reference : file.references) {
      RBLODCMB behind;
      if (RecordReader().fetch(behind, {reference}) != 0) continue;
      const Becomes outcome = settled(behind, file, loads);
      if (outcome == Becomes::Unchanged) continue;
      const bool isKept = outcome == Becomes::Former;
      for (const BasicCase& load : behind.loads) {
        const auto former = file.former.find(load.reference);
        if (former == file.former.end()) continue;
        if (isKept) kept.insert(former->second);
        // Only the numbers that are in use elsewhere are told, not the free ones of the same case.
        if (!isKept && loads.used.contains(former->second)) others.insert(former->second);
        if (isKept) renamed.insert(*former);
      }
      int released = 0;
      const int status =
          isKept ? RENLOA(workingFile.unit, file.superelement, reference, 0, file.former)
                 : DREC73(RBLODCMB::datatype, released, std::array{reference}, 1);
      if (status < 0) return isUsable(status, RBLODCMB::datatype, reference);
    }
    for (const auto& [from, to] : renamed) {
      if (from != to && !moveName(from, to)) return isUsable(-recordNotWritten, loadName, to);
    }
    if (!savedSuperelement(file.superelement)) return false;
  }
  constexpr std::string_view noLoads = "THE LOADS OF THESE RESULTS ARE NOT IN THE FILE.";
  if (!kept.empty())
    say(asNote, {"NOTE: {}", "      THEY REFER TO THE LOAD CASES WITH THEIR NUMBERS: {}"}, noLoads,
        listed(kept));
  if (!others.empty())
    say(asNews, {"{}", "THEY REFER TO NONE, SINCE OTHER RESULTS USE LOAD CASES {}."}, noLoads,
        listed(others));
  return true;
}

}  // namespace quandel
