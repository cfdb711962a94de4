#include "cmdinput/interrupt_check.h"
#include "foundation/messages/message_library.h"
#include "operations/copy/case_copy.h"
#include "operations/copy/load_cases.h"
#include "operations/copy/loads_found.h"
#include "operations/copy/result_case_names.h"
#include "operations/known_cases.h"

namespace quandel {
namespace {

bool isUnprotected(const LoadRequest& request) {
  return COPYSETTINGS.unprotectedLoads.contains(request.destination);
}

class LoadCopy : public CaseCopy {
 public:
  // OFFSET: by which the numbers become greater when no load cases were asked for.
  LoadCopy(std::span<CopiedPair> pairs, CopyWriter& writer, LoadCases there, int OFFSET)
      : CaseCopy(pairs, writer, askedCases(), plannedCases(), nullptr),
        there_(std::move(there)),
        offset_(OFFSET) {}

  bool run() override {
    const bool copiesAll = requests_.empty();
    for (CopiedPair& pair : pairs_) pair.isComplete = !copiesAll;
    for (CopiedPair& pair : pairs_) {
      if (pair.isSkipped()) {
        pair.isComplete = true;
        cases_.passOver();
        continue;
      }
      announce(pair, false);
      if (!(copiesAll ? writer_.copyLoads(pair, offset_, "Copy completed.") : copyCases(pair)))
        return false;
      pair.isComplete = true;
      if (TRMNAT()) return false;
      writer_.stamp(pair.destination);
    }
    say(asText, {"COPY of loads completed.", " "});
    return true;
  }

 private:
  static std::vector<AskedCase> askedCases() {
    std::vector<AskedCase> asked;
    for (const LoadRequest& request : COPYSETTINGS.loadCases.requests)
      asked.push_back({.source = request.source, .number = request.destination});
    return asked;
  }
  static std::vector<PlannedCase> plannedCases() {
    std::vector<PlannedCase> cases;
    for (const LoadRequest& request : COPYSETTINGS.loadCases.requests)
      cases.push_back({.reference = request.destination, .wave = request.destination});
    return cases;
  }

  void finish() override {
    for (std::size_t i = 0; i < requests_.size(); ++i) {
      if (cases_.isWhole(i) && !isUnprotected(requests_[i])) notePlaces(requests_[i].superelements);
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
    if (wasThere && !isUnprotected(request) && request.superelements.empty()) {
      refuseProtected();
      return true;
    }
    if (isGivenUp(i)) return true;
    int superelement = pair.source;
    if (const ServiceStatus failure = useSuperelement(writer_.source(), superelement))
      return writer_.fail(failure);
    if (!hasCase(loadCasePortion, request.source))
      return cases_.leaveOut(i, pair.destination, wasThere && isUnprotected(request)) ||
             writer_.endAfterReport();
    const bool mayReplace =
        isUnprotected(request) || request.superelements.contains(pair.destination);
    const Outcome outcome = bring(i, pair, mayReplace,
                                  {.mode = loadCasePortion,
                                   .sourceCase = request.source,
                                   .destinationCase = request.destination});
    if (outcome != Outcome::Copied) return outcome == Outcome::NotCopied;
    noteCopied(i, RWDREF(copyDestination, pair.destination, request.destination, request.attribute,
                         request.occurrence));
    return true;
  }

  std::vector<LoadRequest>& requests_ = COPYSETTINGS.loadCases.requests;
  LoadCases there_;  // of the destination before
  int offset_;
};

}  // namespace

std::unique_ptr<CaseCopy> prepareLoads(std::span<CopiedPair> pairs, CopyWriter& writer) {
  const auto end = [&] {
    writer.endAfterReport();
    return nullptr;
  };
  LoadCases there;
  if (readAll(copyDestination, "COPMEN", there) < 0) return end();
  int offset = 0;
  if (COPYSETTINGS.loadCases.requests.empty()) {
    // All come behind those that are there, also when equal ones are among these.
    LoadSearch loads(writer.source(), copyDestination);
    for (const CopiedPair& pair : pairs) {
      if (!pair.isSkipped() && loads.readSource(pair.source) < 0) return end();
    }
    if (!loads.readTaken()) return end();
    offset = offsetsBehind(loads.found().taken, !loads.found().waves.empty()).loadCase;
  }
  return std::make_unique<LoadCopy>(pairs, writer, std::move(there), offset);
}

}  // namespace quandel
