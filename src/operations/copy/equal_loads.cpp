/*
 * Finds for the loads of the source those of the destination that equal them in all superelements
 * concerned. choose gathers the pairs of superelements, read fetches the load contents of each
 * pair and sums them up per load, and find proposes pairs by these sums and has the doubtful ones
 * compared in full. They must run in this order, as each works on what the one before left in the
 * members. Loads that an earlier copy brought are kept apart in underway_ and are not offered as
 * equal ones that were here.
 */
#include "operations/copy/equal_loads.h"

#include <algorithm>
#include <cmath>

#include "cmdinput/interrupt_check.h"

namespace quandel {
namespace {

constexpr std::string_view equalLoadsRoutine = "COPMEN";

// Without a hierarchy the source may have reference 0.
int placeOfSuperelement(int superelement) { return std::max(superelement, 1); }

// Null if the load has no content. The pointer leads into the map and holds as long as that entry
// stays.
const LoadContent* contentOf(const LoadContents& contents, int load) {
  const auto found = contents.find(load);
  return found == contents.end() ? nullptr : &found->second;
}

// Load cases with the same places and about the same size. The second list may differ by rounding.
struct LikelyPairs {
  // Pairs in `equal` agree in their records too and are taken without a comparison; those in
  // `uncertain` agree only in places and size.
  std::vector<LoadPair> equal, uncertain;
};
LikelyPairs findLikely(const LoadContents& contents, const LoadContents& there) {
  constexpr std::size_t most = 50;  // of many equal ones any will do
  // Relative to the load's size: 1000 matches sizes from 999.98 to 1000.02.
  constexpr double rounding = 2.0E-5;
  LikelyPairs likely;
  // Sorted by places and then by size, so that all candidates for a load lie next to each other
  // and one lower_bound finds the first.
  std::map<std::pair<std::uint64_t, double>, std::vector<int>> bySize;
  for (const auto& [number, content] : there)
    bySize[{content.places, content.size}].push_back(number);
  for (const auto& [load, content] : contents) {
    std::size_t count = 0;
    const auto note = [&](int number, const LoadContent& other) {
      ++count;
      (other.records == content.records ? likely.equal : likely.uncertain)
          .push_back({load, number});
    };
    const double range = rounding * content.size;
    // The load of the same number is tried first, so the limit can never cut it off. The loop
    // below leaves it out, or it would be noted twice.
    const LoadContent* const own = contentOf(there, load);
    if (own != nullptr && own->places == content.places &&
        std::abs(own->size - content.size) <= range)
      note(load, *own);
    for (auto at = bySize.lower_bound({content.places, content.size - range});
         at != bySize.end() && at->first.first == content.places &&
         at->first.second <= content.size + range && count < most;
         ++at) {
      for (const int number : at->second) {
        if (count == most) break;
        if (number != load) note(number, there.at(number));
      }
    }
  }
  return likely;
}

}  // namespace

std::vector<EqualLoads::Pair> EqualLoads::superelements() const {
  std::vector<Pair> pairs;
  for (const Place& place : places_) pairs.push_back(place.pair);
  return pairs;
}

// What else both models have, when each superelement is copied into the same one.
ServiceStatus EqualLoads::addOthers() {
  // Holds numbers of the destination, where 0 counts as 1.
  std::set<int> known;
  for (const Place& place : places_) {
    // One superelement that goes to another number, such as 3 into 5, ends this: the others then
    // have no evident counterpart.
    if (placeOfSuperelement(place.pair.first) != place.pair.second) return {};
    known.insert(place.pair.second);
  }
  for (const int file : {source_, destination_}) {
    SuperelementList there;
    const ServiceStatus failure = listSuperelements(file, there);
    if (isMissing(failure)) continue;
    if (failure) return failure;
    for (const int superelement : there.all()) {
      // The first file to name a superelement adds it, so the second contributes only those that
      // the first lacks.
      if (known.insert(placeOfSuperelement(superelement)).second)
        places_.push_back({{superelement, placeOfSuperelement(superelement)}});
    }
  }
  return {};
}

// Places come in three kinds: copied now, copied earlier only, and neither. The two flags tell
// them apart, and findParts relies on the last kind having neither.
int EqualLoads::choose(std::span<const Pair> copied, const EarlierLoads& earlier) {
  for (const Pair& pair : copied)
    places_.push_back({pair, true, earlier.superelements.contains(pair)});
  for (const Pair& pair : earlier.superelements) {
    if (std::ranges::find(copied, pair) == copied.end()) places_.push_back({pair, false, true});
  }
  const ServiceStatus failure = addOthers();
  return failure ? reportService(equalLoadsRoutine, failure) : 0;
}

int EqualLoads::read() {
  for (Place& place : places_) {
    ServiceStatus failure = findLoadContents(source_, place.pair.first, place.source);
    if (!failure) failure = findLoadContents(destination_, place.pair.second, place.there);
    if (failure) return reportService(equalLoadsRoutine, failure);
  }
  // Both files add a place's content under the same number, so that sums can agree only for
  // content in matching places.
  std::uint64_t number = 0;
  for (const Place& place : places_) {
    ++number;
    for (const auto& [load, content] : *place.source) contents_[load].add(content, number);
    for (const auto& [load, content] : *place.there) there_[load].add(content, number);
  }
  return 0;
}

// Goes through the places one by one and drops what differs before the next, so that full
// comparisons are made only for pairs still in question. `mayLack` says where the destination may
// be without a load that the source has; the reverse always counts as different.
int EqualLoads::keepEqual(std::vector<LoadPair>& pairs, const Places& mayLack) const {
  for (const Place& place : places_) {
    std::erase_if(pairs, [](const LoadPair& one) { return !one.areEqual; });
    std::vector<LoadPair> uncertain;
    // Points into `pairs`, which must not grow or shrink until the results are written back below.
    std::vector<LoadPair*> compared;
    for (LoadPair& one : pairs) {
      const LoadContent* const own = contentOf(*place.source, one.source);
      const LoadContent* const there = contentOf(*place.there, one.there);
      if (there == nullptr) {
        one.areEqual = own == nullptr || mayLack(place, one.source);
      } else if (own == nullptr || own->places != there->places) {
        one.areEqual = false;
      } else if (own->records != there->records) {
        // Same places but other records may be mere rounding, so compareLoads decides. With the
        // same records the pair stays equal as it is.
        uncertain.push_back(one);
        compared.push_back(&one);
      }
    }
    if (uncertain.empty()) continue;
    if (const ServiceStatus failure =
            compareLoads(source_, place.pair.first, destination_, place.pair.second, uncertain))
      return reportService(equalLoadsRoutine, failure);
    for (std::size_t i = 0; i < compared.size(); ++i) compared[i]->areEqual = uncertain[i].areEqual;
    if (TRMNAT()) return -1;
  }
  // Removes what the last place has ruled out, since the loop drops pairs only at its start.
  std::erase_if(pairs, [](const LoadPair& one) { return !one.areEqual; });
  return 0;
}

int EqualLoads::find(std::map<int, LoadsFound::SourceLoad>& loads, const EarlierLoads& earlier,
                     const std::set<int>& given) {
  for (auto& [load, known] : loads) {
    // Loads without content in any place are empty; those with content, but in no superelement
    // that is copied now, are elsewhere.
    known.isEmpty = !contents_.contains(load);
    known.isElsewhere = !known.isEmpty && std::ranges::none_of(places_, [&](const Place& place) {
      return place.isCopied && place.source->contains(load);
    });
  }
  // Must come first, because it fills underway_, whose loads are taken out of the candidates next.
  if (findUnderway(loads, earlier) != 0) return -1;
  LoadContents there = there_;
  for (const int number : underway_) there.erase(number);
  LikelyPairs likely = findLikely(contents_, there);
  if (keepEqual(likely.uncertain, [](const Place&, int) { return false; }) != 0) return -1;
  for (const std::vector<LoadPair>& pairs : {likely.equal, likely.uncertain}) {
    for (const LoadPair& one : pairs) {
      // The sums cover all loads of the source, also those that the caller did not ask about.
      const auto known = loads.find(one.source);
      if (known != loads.end()) known->second.equal.push_back(one.there);
    }
  }
  return findParts(loads, given);
}

// Compares only the forces of waves, and only in superelements that are copied now. Pairs that
// differ are removed after each place, so that none may be left for the next.
int EqualLoads::keepSameForces(std::vector<LoadPair>& pairs) const {
  for (const Place& place : places_) {
    if (!place.isCopied || pairs.empty()) continue;
    if (const ServiceStatus failure =
            compareLoads(source_, place.pair.first, destination_, place.pair.second, pairs,
                         LoadPart::ForcesOfWave))
      return reportService(equalLoadsRoutine, failure);
    std::erase_if(pairs, [](const LoadPair& one) { return !one.areEqual; });
  }
  return 0;
}

// A load that an earlier COPY has brought goes on under its number, and is none that was here.
int EqualLoads::findUnderway(std::map<int, LoadsFound::SourceLoad>& loads,
                             const EarlierLoads& earlier) {
  std::vector<LoadPair> own;
  for (const auto& [load, place] : earlier.places) {
    if (!place.isBrought() || place.isSame) continue;
    // Noted even if the load is not part of this copy, so that it is offered to no other load as
    // an equal one.
    underway_.insert(place.number);
    if (contents_.contains(load) && loads.contains(load)) own.push_back({load, place.number});
  }
  if (own.empty()) return 0;
  // RESULTS has brought the loads that its cases need, and no others.
  const Places isNew = [&](const Place& place, int load) {
    // Where the earlier copy has not brought this load yet, the destination may lack it without
    // counting as different.
    return !earlier.hasReached(load, place.pair);
  };
  if (keepEqual(own, isNew) != 0) return -1;
  for (const LoadPair& one : own) {
    LoadsFound::SourceLoad& known = loads.at(one.source);
    known.underway = one.there;
    // If the load has reached every superelement that is copied now, nothing new would come, and
    // it counts as equal besides being underway.
    const bool isAgain = std::ranges::none_of(
        places_, [&](const Place& place) { return place.isCopied && isNew(place, one.source); });
    if (isAgain) known.equal.push_back(one.there);
  }
  return 0;
}

// Who copies the same superelements each night has the other parts of their loads nowhere: then
// what is here of a load must be equal.
int EqualLoads::findParts(std::map<int, LoadsFound::SourceLoad>& loads,
                          const std::set<int>& given) const {
  const auto isGiven = [&](int number) { return given.contains(number); };
  // Takes a load that it ignores, so that it can serve keepEqual as `mayLack` too.
  const auto isElsewhere = [](const Place& place, int /*load*/ = 0) {
    return !place.isCopied && !place.wasCopied;
  };
  std::set<int> sought;
  for (const Place& place : places_) {
    if (!isElsewhere(place)) continue;
    for (const auto& [load, content] : *place.source) {
      // Sought are loads with content elsewhere that are not underway and have no equal one except
      // given numbers; with no equal one at all the condition holds as well.
      const auto known = loads.find(load);
      if (known != loads.end() && std::ranges::all_of(known->second.equal, isGiven) &&
          known->second.underway == 0)
        sought.insert(load);
    }
  }
  // A set, since several places may propose the same pair, which is to be compared once.
  std::set<std::pair<int, int>> likely;
  for (const Place& place : places_) {
    if (sought.empty()) break;
    LoadContents contents, there = *place.there;
    for (const int load : sought) {
      if (const LoadContent* const own = contentOf(*place.source, load)) contents[load] = *own;
    }
    for (const int number : underway_) there.erase(number);
    const LikelyPairs found = findLikely(contents, there);
    for (const std::vector<LoadPair>& pairs : {found.equal, found.uncertain}) {
      for (const LoadPair& one : pairs) likely.emplace(one.source, one.there);
    }
  }
  std::vector<LoadPair> pairs;
  for (const auto& [load, number] : likely) pairs.push_back({load, number});
  // Each pair was proposed by a single place. Here it must hold in all of them, and the
  // destination may lack the load only in superelements that were never copied.
  if (keepEqual(pairs, isElsewhere) != 0) return -1;
  for (const LoadPair& one : pairs) {
    LoadsFound::SourceLoad& known = loads.at(one.source);
    // A pair already known as wholly equal is not marked as partly equal.
    if (std::ranges::find(known.equal, one.there) != known.equal.end()) continue;
    known.equal.push_back(one.there);
    known.partly.insert(one.there);
  }
  return 0;
}

}  // namespace quandel
