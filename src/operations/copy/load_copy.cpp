/*
 * Copies load cases from a source to a destination file, one pair of superelements after the
 * other. prepareLoads() reads the load cases that are there, searches for equal ones, settles the
 * numbers if no load case was asked for singly, and hands this to a LoadCopy. Its run() then
 * either sends the loads of a pair through one map of old to new numbers, or goes through the
 * requests case by case. finish() notes for later commands where the loads went, and depends on
 * isWhole_, which run() sets last.
 */
#include <algorithm>

#include "cmdinput/interrupt_check.h"
#include "foundation/messages/message_library.h"
#include "operations/copy/case_copy.h"
#include "operations/copy/load_cases.h"
#include "operations/copy/loads_found.h"
#include "operations/copy/result_case_names.h"
#include "operations/copy/run_loads.h"
#include "operations/known_cases.h"

namespace quandel {
namespace {

bool isUnprotected(const LoadRequest& request) {
  return COPYSETTINGS.unprotectedLoads.contains(request.destination);
}

// The load cases that were asked for one by one. Else all come that are not here.
std::span<LoadRequest> singleRequests() {
  // all_of is true for an empty list too, so no request at all and a list from LOADCASES ALL lead
  // the same way. One single request is enough to make the whole list count. The span points into
  // COPYSETTINGS: the list must not grow or shrink while a LoadCopy holds it.
  std::vector<LoadRequest>& requests = COPYSETTINGS.loadCases.requests;
  if (std::ranges::all_of(requests, &LoadRequest::isOfAll)) return {};
  return requests;
}

class LoadCopy : public CaseCopy {
 public:
  // `places`: where the loads come to stand when all come.
  LoadCopy(std::span<CopiedPair> pairs, CopyWriter& writer, LoadCases there, LoadPlaces places,
           LoadsFound loads)
      : CaseCopy(pairs, writer, askedCases(), plannedCases(), nullptr),
        there_(std::move(there)),
        places_(std::move(places)),
        loads_(std::move(loads)) {}

  bool run() override {
    const bool copiesAll = requests_.empty();
    const std::map<int, int> coming = numbersOfComing(places_);
    for (CopiedPair& pair : pairs_) {
      if (pair.isSkipped()) {
        cases_.passOver();
        continue;
      }
      announce(pair, false);
      if (!(copiesAll ? writer_.copyLoads(pair, coming, "Copy completed.") &&
                            countOn(pair.destination, coming)
                      : copyCases(pair)))
        return false;
      // An interrupt ends the run before stamp() and leaves isWhole_ false, so that finish()
      // settles no places for loads of which a part may be lacking.
      if (TRMNAT()) return false;
      writer_.stamp(pair.destination);
    }
    isWhole_ = true;
    say(asText, {"COPY of loads completed.", " "});
    return true;
  }

 private:
  // Static, and reading the settings again, because the base class gets these lists before
  // requests_ exists. They keep the order of requests_, so an index i means the same case in all
  // of them.
  static std::vector<AskedCase> askedCases() {
    std::vector<AskedCase> asked;
    for (const LoadRequest& request : singleRequests())
      asked.push_back({.source = request.source, .number = request.destination});
    return asked;
  }
  static std::vector<PlannedCase> plannedCases() {
    std::vector<PlannedCase> cases;
    for (const LoadRequest& request : singleRequests())
      cases.push_back({.reference = request.destination, .wave = request.destination});
    return cases;
  }

  void finish() override {
    bool isMoved = false;  // no results belong to them yet
    if (isWhole_ && requests_.empty() && bringToOthers(places_, isMoved))
      noteLoadPlaces(places_, offsetOfLoads(loads_));
    if (isWhole_ && requests_.empty()) noteListedPlaces();
    LoadPlaces brought;
    for (std::size_t i = 0; i < requests_.size(); ++i) {
      const auto known = loads_.loads.find(requests_[i].source);
      const int number = requests_[i].destination;
      const bool isSame =
          known != loads_.loads.end() &&
          std::ranges::find(known->second.equal, number) != known->second.equal.end();
      const auto kind = there_.has(number) ? LoadPlace::Replaces : LoadPlace::Comes;
      if (cases_.isWhole(i)) brought[requests_[i].source] = {number, kind, true, isSame};
      if (cases_.isWhole(i) && !isUnprotected(requests_[i])) notePlaces(requests_[i].superelements);
    }
    if (loads_.there != nullptr && !noteBroughtLoads(writer_.source(), brought, *loads_.there))
      writer_.endAfterReport();
  }

  // Those that LOADCASES ALL has listed are these loads' own from now on.
  void noteListedPlaces() const {
    for (LoadRequest& one : COPYSETTINGS.loadCases.requests) {
      const auto place = places_.find(one.source);
      if (place != places_.end() && place->second.number == one.destination)
        notePlaces(one.superelements);
    }
  }

  bool copyCases(const CopiedPair& pair) {
    for (std::size_t i = 0; i < requests_.size(); ++i) {
      if (!copyCase(pair, i) || TRMNAT()) return false;
    }
    return true;
  }

  bool copyCase(const CopiedPair& pair, std::size_t i) {
    const LoadRequest& request = requests_[i];
    say(asText, "Copy to destination loadcase: {}", request.destination);
    const bool wasThere = there_.has(request.destination);
    // A number that is in use needs to be unprotected, or a request that has superelements noted
    // with it. To refuse a case is no failure: true lets copyCases() go on with the next one.
    if (wasThere && !isUnprotected(request) && request.superelements.empty()) {
      refuseProtected();
      return true;
    }
    if (isGivenUp(i)) return true;
    if (const ServiceStatus failure = useSuperelement(writer_.source(), pair.source))
      return writer_.fail(failure);
    if (!hasCase(loadCasePortion, request.source))
      return cases_.leaveOut(i, pair.destination, wasThere && isUnprotected(request)) ||
             writer_.endAfterReport();
    // Narrower than the check above, as it asks for this very superelement: a request noted for
    // superelement 2 alone passes that check for 3 as well, but replaces nothing there unless its
    // number is unprotected.
    const bool mayReplace =
        isUnprotected(request) || request.superelements.contains(pair.destination);
    // The name is noted before bring(), which may replace the load case there, and is kept after
    // it if the case was copied.
    if (!noteLoadName(pair.destination, request.source, request.destination)) return false;
    const Outcome outcome = bring(i, pair, mayReplace,
                                  {.mode = loadCasePortion,
                                   .sourceCase = request.source,
                                   .destinationCase = request.destination});
    if (outcome == Outcome::Copied && !keepLoadNames(pair.destination)) return false;
    if (outcome != Outcome::Copied) return outcome == Outcome::NotCopied;
    noteCopied(i, RWDREF(copyDestination, pair.destination, request.destination, request.attribute,
                         request.occurrence));
    return true;
  }

  const std::span<LoadRequest> requests_ = singleRequests();
  LoadCases there_;  // of the destination before
  const LoadPlaces places_;
  bool isWhole_ = false;
  const LoadsFound loads_;
};

void tellLoadsThere(const LoadPlaces& places) {
  NamedRows rows;
  for (const auto& [load, place] : places) {
    if (place.kind != LoadPlace::IsThere) continue;
    const std::string number = std::to_string(load), there = std::to_string(place.number);
    rows.add(load == place.number ? number : number + " as " + there);
  }
  if (!rows.isEmpty()) rows.tell(asText, {"Load cases that the destination has already:"});
}

}  // namespace

std::unique_ptr<CaseCopy> prepareLoads(std::span<CopiedPair> pairs, CopyWriter& writer) {
  const auto end = [&] {
    writer.endAfterReport();
    return nullptr;
  };
  LoadCases there;
  if (readAll(copyDestination, "COPMEN", there) < 0) return end();
  LoadsFound wish{.earlier = COPYSETTINGS.earlierLoads, .areAlone = true};
  const bool areAllWanted = singleRequests().empty();
  for (const LoadRequest& request : COPYSETTINGS.loadCases.requests) {
    // Numbers from LOADCASES ALL are wished for as long as they are still free here. Single
    // requests give the search no wishes, since copyCase() uses their numbers as they stand.
    if (!areAllWanted || there.has(request.destination)) continue;
    wish.asked.emplace(request.source, request.destination);
    wish.withoutNumber.insert(request.source);
  }
  LoadSearch loads(writer.source(), copyDestination, std::move(wish));
  if (loads.run(pairs, {}) != 0) return end();
  LoadPlaces places;
  if (areAllWanted) {
    places = settleLoads(loads.found(), {}, {});
    tellLoadsThere(places);
  }
  return std::make_unique<LoadCopy>(pairs, writer, std::move(there), std::move(places),
                                    std::move(loads.found()));
}

}  // namespace quandel
