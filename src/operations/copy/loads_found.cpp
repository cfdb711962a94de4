#include "operations/copy/loads_found.h"

#include <algorithm>

#include "database/results/fetch_record.h"
#include "database/results/pointer_tables.h"
#include "foundation/messages/message_library.h"
#include "kiftool/groups_there.h"
#include "kiftool/record_reader.h"
#include "operations/copy/copy_portions.h"
#include "operations/copy/datatype_kinds.h"
#include "operations/copy/load_cases.h"
#include "workspace/main_settings.h"
#include "workspace/superelement_access.h"

namespace quandel {
namespace {

constexpr std::string_view routine = "COPMEN";

bool hasLoads(int file, int superelement) {
  return !useSuperelement(file, superelement) &&
         std::ranges::any_of(KIFDICT(), [](const Datatype& datatype) {
           return isLoadDatatype(datatype) && filledInputGroup(datatype.name) != nullptr;
         });
}

// They are the same ones when the source belongs to an analysis of this model.
void noteMissingLoads(int SRCF, int SRCSUP) {
  if (useSuperelement(SRCF, SRCSUP) || filledInputGroup(RBLODCMB::datatype) == nullptr) return;
  say(asNote, {"NOTE: The source has no loads. Its result cases refer to the load cases that",
               "      have their numbers in the destination, and get the names of these."});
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
    if (found.waves.empty()) return;
    const auto isOwn = [&](const BasicCase& load) { return load.reference == behind.reference; };
    const auto wave = std::ranges::find_if(
        behind.loads, [&](const BasicCase& load) { return found.waves.contains(load.reference); });
    if (wave != behind.loads.end() && std::ranges::none_of(behind.loads, isOwn))
      found.wavesOfCases.emplace(behind.reference, wave->reference);
  });
}

// Waves and loads of the destination, for readAll.
struct WavesThere {
  std::map<int, Wave>& waves;
  std::set<int>& loads;
  std::map<int, std::set<int>>& namedBy;  // load cases, by which result cases
  int addStored() {
    for (const Datatype& datatype : KIFDICT()) {
      if (!isLoadDatatype(datatype)) continue;
      for (const int number : storedReferences(datatype.name)) loads.insert(number);
    }
    int status = addWaves(waves);
    if (status == 0 && filledInputGroup(RBLODCMB::datatype) != nullptr)
      status = forEachRecord<RBLODCMB>([&](const RBLODCMB& behind) {
        for (const BasicCase& load : behind.loads) namedBy[load.reference].insert(behind.reference);
      });
    return status;
  }
};

}  // namespace

int LoadSearch::readSource(int SRCSUP) {
  if (const ServiceStatus there = useSuperelement(source_, SRCSUP))
    return isMissing(there) ? 0 : reportService(routine, there);
  LoadCases loads;
  int status = loads.addStored();
  if (status >= 0) status = addWaves(found_.waves);
  if (status >= 0) status = addWavesOfCases(found_);
  if (status < 0) return reportService(routine, {status, "GRES73"});
  found_.last = std::max(found_.last, loads.highest());
  for (const auto& [number, attributes] : loads.all()) loads_.insert(number);
  forEachGroupThere(source_, [&](const Datatype& datatype, DataGroup& group) {
    if (datatype.owner != RecordOwner::Wave || datatype.name == WDRESREF::datatype) return;
    const int place = placeOfCase(resultCasePortion, datatype);
    for (std::int64_t entry = nextFilledEntry(group, 1); place >= 0 && entry > 0;
         entry = nextFilledEntry(group, entry + 1))
      found_.forces.insert(static_cast<int>(entryReferences(group, entry)[place]));
  });
  return 0;
}

int LoadSearch::compare(int SRCSUP, int DSTSUP) {
  if (const int status = readSource(SRCSUP); status < 0) return status;
  if (!hasLoads(source_, SRCSUP)) {
    if (hasLoads(destination_, DSTSUP)) noteMissingLoads(source_, SRCSUP);
    return 0;
  }
  const int outcome = VERLOA(source_, SRCSUP, destination_, DSTSUP, WORKSTATE.absoluteTolerance,
                             WORKSTATE.relativeTolerance);
  if (outcome < 0) return outcome;
  std::vector<int> offsets = {0};
  const bool areOthers = outcome == absentInDestination || outcome == different;
  // An earlier COPY may have brought them.
  if (areOthers && findLoads(source_, SRCSUP, destination_, DSTSUP, offsets) != 0) return -1;
  if (found_.hasLoads)
    std::erase_if(offsets,
                  [&](int offset) { return !std::ranges::binary_search(found_.offsets, offset); });
  found_.hasLoads = true;
  int there = 0;
  if (NUMLOA(destination_, DSTSUP, there) < 0) return -1;
  found_.lastBeside = std::max({found_.lastBeside, there, highestReference(WDRESREF::datatype)});
  found_.offsets = std::move(offsets);
  return 0;
}

bool LoadSearch::readTaken() {
  found_.earlier = COPYSETTINGS.loadOffset;
  if (readAll(destination_, routine, found_.taken) < 0) return false;
  if (found_.hasLoads && findAbsent() != 0) return false;
  if (found_.waves.empty() && found_.absentLoads.empty() && !found_.taken.hasWaves()) return true;
  WavesThere there{found_.wavesThere, found_.loadsThere, found_.namedThere};
  return readAll(destination_, routine, there) >= 0;
}

int LoadSearch::findAbsent() {
  const auto areAll = [&] {
    return std::ranges::all_of(found_.namedLoads,
                               [&](const auto& one) { return loads_.contains(one.first); });
  };
  if (areAll()) return 0;
  // Perhaps in superelements that are not copied.
  LoadCases all;
  if (readAll(source_, routine, all) < 0) return -1;
  for (const auto& [load, names] : found_.namedLoads) {
    if (!all.has(load)) found_.absentLoads.emplace(load, names);
  }
  if (!found_.absentLoads.empty())
    found_.last = std::max(found_.last, found_.absentLoads.rbegin()->first);
  return 0;
}

}  // namespace quandel
