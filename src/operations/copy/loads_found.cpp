/*
 * Gathers in found_ what is known of the loads and waves on both sides of a copy. run reads the
 * destination, then each pair of superelements, then lets equal_ compare the contents, and last
 * ranks the equal load cases of the destination for each one of the source. The reading helpers
 * work on the superelement that was made current last, so the order of the useSuperelement calls
 * decides which file they see. When the same superelements are copied again and all loads were
 * here, findKnown answers from KNOWNLOADS and the comparison is left out.
 */
#include "operations/copy/loads_found.h"

#include <algorithm>
#include <iterator>

#include "cmdinput/interrupt_check.h"
#include "database/results/fetch_record.h"
#include "database/results/pointer_tables.h"
#include "foundation/messages/message_library.h"
#include "kiftool/groups_there.h"
#include "kiftool/record_reader.h"
#include "kiftool/record_references.h"
#include "operations/copy/copy_portions.h"
#include "operations/copy/copy_settings.h"
#include "operations/copy/datatype_kinds.h"
#include "operations/copy/load_cases.h"
#include "operations/copy/result_case_names.h"
#include "operations/known_cases.h"
#include "workspace/superelement_access.h"

namespace quandel {
namespace {

constexpr std::string_view routine = "COPMEN";

// The input file's current superelement. Names alone are no loads.
bool hasLoadsHere() {
  return std::ranges::any_of(datatypesThere(inputFile().unit), [](const Datatype* one) {
    return isLoadDatatype(*one) && !isTextDatatype(*one);
  });
}
bool namesLoads(int file, int superelement) {
  return !useSuperelement(file, superelement) && filledInputGroup(RBLODCMB::datatype) != nullptr;
}

// Of the current input file's superelement. Waves that are known stay.
int addWaves(std::map<int, Wave>& waves) {
  if (filledInputGroup(WDRESREF::datatype) == nullptr) return 0;
  return forEachRecord<WDRESREF>([&](const WDRESREF& one) {
    Wave wave;
    for (const CaseAttribute& attribute : one.attributes)
      wave.emplace_back(attribute.code, attribute.value);
    waves.emplace(one.reference, std::move(wave));
  });
}

// The load cases that result cases name, and those whose load case is a wave with another number.
int addWavesOfCases(LoadsFound& found) {
  if (filledInputGroup(RBLODCMB::datatype) == nullptr) return 0;
  return forEachRecord<RBLODCMB>([&](const RBLODCMB& behind) {
    for (const BasicCase& load : behind.loads)
      found.namedLoads[load.reference].insert(behind.reference);
    // The names above are noted in any case. The rest needs found.waves, so addWaves has to run
    // first.
    if (found.waves.empty()) return;
    const auto isOwn = [&](const BasicCase& load) { return load.reference == behind.reference; };
    const auto wave = std::ranges::find_if(
        behind.loads, [&](const BasicCase& load) { return found.waves.contains(load.reference); });
    // A case 12 that names wave 3, but no load 12, gets the entry 12 to 3. If it names 12 itself,
    // it goes by its own number.
    if (wave != behind.loads.end() && std::ranges::none_of(behind.loads, isOwn))
      found.wavesOfCases.emplace(behind.reference, wave->reference);
  });
}

// Waves and loads of the destination, for readAll.
struct WavesThere {
  std::map<int, Wave>& waves;
  std::set<int>& loads;
  // Adds the current superelement and clears nothing, so several calls gather one picture. Where
  // two superelements hold the same wave number, the first one read stays.
  int addStored() {
    for (const Datatype& datatype : KIFDICT()) {
      if (!isLoadDatatype(datatype)) continue;
      for (const int number : storedReferences(datatype.name)) loads.insert(number);
    }
    return addWaves(waves);
  }
};

}  // namespace

// Works on the superelement that compare has made current. Since found_ is filled for all pairs,
// each step adds and none clears.
int LoadSearch::readSource() {
  LoadCases loads;
  int status = loads.addStored();
  if (status >= 0) status = addWaves(found_.waves);
  if (status >= 0) status = addWavesOfCases(found_);
  if (status < 0) return reportService(routine, {status, "GRES73"});
  found_.last = std::max(found_.last, loads.highest());
  for (const auto& [number, attributes] : loads.all()) found_.loads[number];
  forEachGroupThere(source_, [&](const Datatype& datatype, DataGroup& group) {
    found_.hidesLoads = found_.hidesLoads || hidesReferences(datatype, referenceKind::loadCase);
    if (datatype.owner != RecordOwner::Wave || datatype.name == WDRESREF::datatype) return;
    // With a negative place the loop below does not run, so entryReferences is not indexed with
    // it.
    const int place = placeOfCase(resultCasePortion, datatype);
    for (std::int64_t entry = nextFilledEntry(group, 1); place >= 0 && entry > 0;
         entry = nextFilledEntry(group, entry + 1))
      found_.forces.insert(static_cast<int>(entryReferences(group, entry)[place]));
  });
  return 0;
}

int LoadSearch::compare(const Pair& pair) {
  if (const ServiceStatus there = useSuperelement(source_, pair.first))
    return isMissing(there) ? 0 : reportService(routine, there);
  if (const int status = readSource(); status < 0) return status;
  // This must be asked before the destination is made current, since hasLoadsHere looks at
  // whatever superelement is current.
  const bool hasLoads = hasLoadsHere();
  const ServiceStatus there = useSuperelement(destination_, pair.second);
  if (there && !isMissing(there)) return reportService(routine, there);
  LoadCases beside;
  if (!there && beside.addStored() < 0) return reportService(routine, {-1, "GRES73"});
  for (const auto& [number, attributes] : beside.all()) found_.beside.insert(number);
  found_.hasLoads = found_.hasLoads || hasLoads;
  // The order matters: hasLoadsHere still sees the destination, and namesLoads then switches back
  // to the source.
  lacksLoads_ =
      lacksLoads_ || (!hasLoads && !there && hasLoadsHere() && namesLoads(source_, pair.first));
  isAnyThere_ = true;
  return 0;
}

int LoadSearch::findEqual() {
  std::set<int> given;
  for (const auto& [load, number] : found_.asked) given.insert(number);
  if (found_.hasLoads && equal_.find(found_.loads, found_.earlier, given) != 0) return -1;
  // Names are read only where they can decide: for loads without records, and for several equal
  // ones of which the first has another number. Load 2 with {2, 5} needs none, with {4, 5} it
  // does.
  const bool needNames = std::ranges::any_of(found_.loads, [](const auto& one) {
    const std::vector<int>& equal = one.second.equal;
    return one.second.isEmpty || (equal.size() > 1 && equal.front() != one.first);
  });
  if (needNames) {
    if (const int status = readNames(); status < 0) return status;
  }
  const auto hasSameName = [&](int load, int number) {
    const auto name = names_.find(load), there = namesThere_.find(number);
    return (name == names_.end() ? "" : name->second) ==
           (there == namesThere_.end() ? "" : there->second);
  };
  // Holds the numbers here that have a name but do not occur in equal_.there(), so that a load
  // without records is matched with its like.
  std::multimap<std::string, int> nameAlone;
  for (const auto& [number, name] : namesThere_) {
    if (!equal_.there().contains(number)) nameAlone.emplace(name, number);
  }
  for (auto& [load, known] : found_.loads) {
    if (known.isEmpty) {
      // Nothing but its name tells what it is, if it has one here.
      const auto name = names_.find(load);
      const auto earlier = found_.earlier.places.find(load);
      const int number = earlier == found_.earlier.places.end() ? load : earlier->second.number;
      if (found_.beside.contains(number) && !equal_.there().contains(number) &&
          (name == names_.end() || hasSameName(load, number)))
        known.equal = {number};
      if (name == names_.end()) continue;
      // The number set above can turn up again among these; as it stays in front, the choice does
      // not change.
      const auto [first, last] = nameAlone.equal_range(name->second);
      for (auto same = first; same != last; ++same) known.equal.push_back(same->second);
      continue;
    }
    // False sorts before true, so complete ones come first, then the load's own number, then the
    // same name, then the lowest number. For load 2 with {2, 5, 7}, of which 2 is partly there,
    // the order is 5, 7, 2 if names make no difference.
    std::ranges::sort(known.equal, {}, [&, own = load, &partly = known.partly](int number) {
      return std::tuple(partly.contains(number), number != own,
                        !names_.empty() && !hasSameName(own, number), number);
    });
  }
  return 0;
}

// Loads alone come with the forces of their waves.
int LoadSearch::findSameForces() {
  std::vector<LoadPair> pairs;
  for (const int wave : found_.forces) {
    const auto load = found_.loads.find(wave);
    if (load == found_.loads.end()) continue;
    for (const int number : load->second.equal) pairs.push_back({wave, number});
  }
  if (equal_.keepSameForces(pairs) != 0) return -1;
  for (const LoadPair& one : pairs) found_.sameForces.emplace(one.source, one.there);
  return 0;
}

int LoadSearch::readNames() {
  for (const Pair& pair : equal_.superelements()) {
    for (const auto& [file, superelement, names] :
         {std::tuple{source_, pair.first, &names_}, {destination_, pair.second, &namesThere_}}) {
      const ServiceStatus there = useSuperelement(file, superelement);
      if (isMissing(there)) continue;
      if (there) return reportService(routine, there);
      for (const int load : storedReferences("TDLOAD")) {
        CaseName name;
        if (const ServiceStatus failure = readCaseName(load, name, "TDLOAD"))
          return reportService(routine, failure);
        if (name.exists) names->emplace(load, name.name);
      }
    }
  }
  return 0;
}

int LoadSearch::readThere() {
  if (readAll(destination_, routine, found_.taken) < 0) return -1;
  LoadsOfCases* named = nullptr;
  if (findAllKnown(destination_, routine, named) < 0) return -1;
  // found_ keeps the pointer alone and owns nothing, so the lists must last as long as it is used.
  found_.there = named;
  return 0;
}

int LoadSearch::run(std::span<const CopiedPair> pairs, const std::set<int>& copied) {
  for (const CopiedPair& pair : pairs) {
    if (!pair.isSkipped()) all_.emplace_back(pair.source, pair.destination);
  }
  if (readThere() != 0 || equal_.choose(all_, found_.earlier) != 0) return -1;
  if (findKnown(copied)) return 0;
  for (const Pair& pair : all_) {
    if (compare(pair) < 0) return -1;
  }
  // Counting loads of other superelements here also suppresses the note below, which is meant for
  // a source without any.
  if (!found_.hasLoads && isAnyThere_ && hasLoadsElsewhere()) found_.hasLoads = true;
  // They are the same ones when the source belongs to an analysis of this model.
  if (lacksLoads_ && !found_.hasLoads && !found_.areAlone)
    say(asNote, {"NOTE: The source has no loads. Its result cases refer to the load cases that",
                 "      have their numbers in the destination, and get the names of these."});
  if (found_.hasLoads) {
    if (equal_.read() != 0 || findAbsent() != 0) return -1;
    for (const auto& [number, content] : equal_.there()) found_.beside.insert(number);
    found_.last = std::max(found_.last, equal_.lastOfSource());
  }
  const bool needsWaves = !found_.waves.empty() || !found_.absentLoads.empty() ||
                          !found_.asked.empty() || found_.taken.hasWaves();
  WavesThere there{found_.wavesThere, found_.loadsThere};
  if (needsWaves && readAll(destination_, routine, there) < 0) return -1;
  if (findEqual() < 0 || (found_.areAlone && findSameForces() < 0)) return -1;
  // This comes last, because keepKnown takes the front of each equal list, and findEqual has
  // sorted them by then.
  keepKnown();
  return 0;
}

// --- many small commands --------------------------------------------------------------------

namespace {

// Where the loads of the source were found, when all were here.
struct KnownLoads {
  int source = 0;
  std::vector<std::pair<int, int>> pairs, copied;  // those that matter, and those of the last COPY
  // Two for each pair: the source at 2i, the destination at 2i + 1.
  std::vector<FollowedLoads> followed;
  bool areAllHere = false;
  std::map<int, int> numbers;
  int last = 0;
};
KnownLoads KNOWNLOADS;

}  // namespace

// The loads of the copied cases alone: all stand where they stood before the last command.
bool LoadSearch::findKnown(const std::set<int>& copied) {
  const std::vector<Pair> pairs = equal_.superelements();
  // Who copies each superelement once gains nothing by it.
  if (KNOWNLOADS.source != source_ || KNOWNLOADS.pairs != pairs || KNOWNLOADS.copied != all_) {
    // The other members go back to their defaults, so areAllHere is false until keepKnown sets it.
    KNOWNLOADS = {.source = source_, .pairs = pairs, .copied = all_};
    return false;
  }
  KNOWNLOADS.followed.resize(2 * pairs.size());
  bool isKnown = KNOWNLOADS.areAllHere;
  for (std::size_t i = 0; i < pairs.size(); ++i) {
    // follow stands left of &&, so it runs for each superelement even when an earlier one has
    // changed; the other way round the rest would be skipped.
    isKnown = KNOWNLOADS.followed[2 * i].follow(source_, pairs[i].first, true) && isKnown;
    isKnown = KNOWNLOADS.followed[2 * i + 1].follow(destination_, pairs[i].second) && isKnown;
  }
  KNOWNLOADS.areAllHere = isKnown;
  if (!isKnown || found_.areAlone || found_.areChosen) return false;
  LoadsOfCases* named = nullptr;
  if (findAllKnown(source_, routine, named) != 0) return false;
  for (const int one : copied) {
    for (const int load : named->of(one)) {
      const auto known = KNOWNLOADS.numbers.find(load);
      if (known == KNOWNLOADS.numbers.end()) return false;
      found_.loads[load] = {.isEmpty = false, .equal = {known->second}};
      found_.namedLoads[load].insert(one);
    }
  }
  found_.hasLoads = true;
  // readSource does not run on this way, so the last number comes from the search that was kept.
  found_.last = KNOWNLOADS.last;
  return true;
}

// Numbers are kept only if every load has an equal one here and there are no waves, hidden numbers
// or absent loads. That is also why front() below has an element to give.
void LoadSearch::keepKnown() const {
  KNOWNLOADS.areAllHere =
      found_.hasLoads && found_.waves.empty() && !found_.taken.hasWaves() && !found_.hidesLoads &&
      found_.absentLoads.empty() &&
      std::ranges::all_of(found_.loads, [](const auto& one) { return !one.second.equal.empty(); });
  KNOWNLOADS.numbers.clear();
  KNOWNLOADS.last = found_.last;
  if (!KNOWNLOADS.areAllHere) return;
  for (const auto& [load, known] : found_.loads)
    KNOWNLOADS.numbers.emplace(load, known.equal.front());
}

// A superelement may have no part of the loads of its source.
bool LoadSearch::hasLoadsElsewhere() const {
  SuperelementList all;
  // A list that cannot be read counts as no loads. Afterwards another superelement of the source
  // may be current.
  if (listSuperelements(source_, all)) return false;
  return std::ranges::any_of(all.all(), [&](int superelement) {
    return !useSuperelement(source_, superelement) && hasLoadsHere();
  });
}

int LoadSearch::findAbsent() {
  const auto isKnown = [&](const auto& one) { return found_.loads.contains(one.first); };
  if (std::ranges::all_of(found_.namedLoads, isKnown) && std::ranges::all_of(found_.asked, isKnown))
    return 0;
  // Perhaps in superelements that are not copied.
  LoadCases all;
  if (readAll(source_, routine, all) < 0) return -1;
  for (const auto& [load, number] : found_.asked) {
    // An asked load that the source lacks everywhere gets no entry, whereas a named one goes to
    // absentLoads.
    if (all.has(load)) found_.loads[load];
  }
  for (const auto& [load, names] : found_.namedLoads) {
    if (all.has(load)) {
      found_.loads[load];
    } else {
      found_.absentLoads.emplace(load, names);
    }
  }
  // The map is sorted, so rbegin has the highest: with last 4 and an absent load 7, last becomes
  // 7, and numbers counted from it leave room for that load.
  if (!found_.absentLoads.empty())
    found_.last = std::max(found_.last, found_.absentLoads.rbegin()->first);
  return 0;
}

}  // namespace quandel
