/*
 * Settles for each pair of superelements whether the destination's model can take what the source
 * has, and then copies the hierarchy and the models. copyModels works in two passes. The first
 * one, settleModels, only compares and leaves a step in each pair; the second one writes by these
 * steps and is reached only if no pair was refused. That is why the pairs are passed to both as
 * one modifiable span. Comparing selects superelements of both files in turn with useSuperelement,
 * so a helper selects the one it needs before it reads.
 */
#include "operations/copy/model_copy.h"

#include <algorithm>
#include <string>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "database/results/read_in_sequence.h"
#include "foundation/messages/message_library.h"
#include "kiftool/groups_there.h"
#include "kiftool/property_differences.h"
#include "operations/copy/copy_settings.h"
#include "operations/copy/model_places.h"
#include "operations/copy/record_block.h"
#include "workspace/main_settings.h"

namespace quandel {
namespace {

struct BothPlaces {
  ModelPlaces inSource, there;
  ServiceStatus read(int source) {
    const ServiceStatus failure = inSource.read(source);
    return failure ? failure : there.read(copyDestination);
  }
};

bool isSamePart(const CopiedPair& pair, const BothPlaces& places) {
  const std::string place = places.inSource.placeOf(pair.source),
                    placeThere = places.there.placeOf(pair.destination);
  // An empty destination has no places that could contradict the source, so every pair passes.
  if (places.there.isEmpty() || place == placeThere) return true;
  say(asError,
      {"Data group not identical : HIERARCH", "The superelement is {} in the source,",
       "{} in the destination."},
      place, placeThere);
  return false;
}

// Relies on a ServiceStatus being true for a failure: a superelement that can't be selected counts
// as one without nodes. The selection has to come first, as filledInputGroup isn't told which one
// is meant.
bool hasNodesThere(const CopiedPair& pair) {
  return !useSuperelement(copyDestination, pair.destination) &&
         filledInputGroup("GNODE") != nullptr;
}

bool isVerified(const Datatype& datatype) {
  int isOn = 1;
  VERSWT(2, datatype.name, isOn);
  return isOn == 1;
}

// Collects the destination's properties first, then runs through the source's records and compares
// one after the other with them. Datatypes whose verification is switched off are left out on both
// sides.
ServiceStatus compareProperties(const CopiedPair& pair, int source, PropertyDifferences& found) {
  if (const ServiceStatus failure = useSuperelement(copyDestination, pair.destination))
    return failure;
  if (const int status = found.readModel(isVerified); status != 0) return {status, "GREC73"};
  if (const ServiceStatus failure = useSuperelement(source, pair.source)) return failure;
  for (const Datatype* datatype : datatypesThere(source)) {
    if (!PropertyDifferences::isProperty(*datatype) || !isVerified(*datatype)) continue;
    if (const int status = SFIR73(datatype->name, 0); status != 0) return {status, "SFIR73"};
    for (RecordBlock<float> block; !block.isLast();) {
      if (const ServiceStatus failure = block.read(datatype->name)) return failure;
      for (std::size_t i = 0; i < block.size(); ++i) found.compare(*datatype, block.record(i));
    }
  }
  found.endSuperelement(std::to_string(pair.name.type) + "." + std::to_string(pair.name.index));
  return {};
}

bool settleModels(const CopyOrder& order, std::span<CopiedPair> pairs, CopyWriter& writer) {
  std::vector<const CopiedPair*> refused;
  BothPlaces places;
  if (const ServiceStatus failure = places.read(order.source)) return writer.fail(failure);
  PropertyDifferences properties(WORKSTATE.absoluteTolerance, WORKSTATE.relativeTolerance);
  for (CopiedPair& pair : pairs) {
    announce(pair);
    // Places matter only if all superelements are copied. A refused pair doesn't end the loop, so
    // one run reports the others too and the number below is the full one.
    if (order.takesAll && !isSamePart(pair, places)) {
      refused.push_back(&pair);
      continue;
    }
    const int found = VERMOD(order.source, pair.source, copyDestination, pair.destination,
                             WORKSTATE.absoluteTolerance, WORKSTATE.relativeTolerance,
                             order.wish.model == CopyWish::Model::Whole);
    if (TRMNAT()) return false;
    if (found < 0) return writer.fail({found, "VERMOD"});
    pair.step =
        settleModel(order.wish.model, found, found == absentInDestination && hasNodesThere(pair));
    if (pair.step == ModelStep::Refuse) refused.push_back(&pair);
    // The destination lacks something of the model, and it stays so. Its properties are still
    // compared, as for identical models; pairs with another outcome are skipped.
    const bool keepsModel = found == absentInDestination && pair.step == ModelStep::Leave;
    if (found != identical && !keepsModel) continue;
    if (const ServiceStatus failure = compareProperties(pair, order.source, properties))
      return writer.fail(failure);
  }
  // Differing properties are told, but they don't refuse the copy.
  if (refused.empty()) {
    properties.tell("SOURCE AND DESTINATION");
    return true;
  }
  say(asText, {" "});
  say(asLost(0),
      {"Number of verification error(s) = $$$$$.", "The first one: superelement type {}, index {}.",
       "Further COPY processing is refused."},
      refused.size(), refused.front()->name.type, refused.front()->name.index);
  return false;
}

}  // namespace

bool copyHierarchy(const CopyOrder& order, CopyWriter& writer) {
  BothPlaces places;
  if (const ServiceStatus failure = places.read(order.source)) return writer.fail(failure);
  if (!places.inSource.fits(places.there)) {
    say(asLost(1), "NOT COPIED: The destination has another hierarchy of superelements.");
    return false;
  }
  if (order.isDestinationEmpty) say(asHarmless, "Hierarchy structure will be copied first.");
  // With order.top 0 the pair becomes 0 and 1: the destination number is at least 1.
  const CopiedPair top{{order.top, std::max(order.top, 1)}};
  return writer.copy(top, {.mode = hierarchyPortion}) >= 0;
}

bool copyModels(const CopyOrder& order, std::span<CopiedPair> pairs, CopyWriter& writer) {
  if (!settleModels(order, pairs, writer)) return false;
  for (CopiedPair& pair : pairs) {
    // Complete writes only if data are really lacking, so a second COPY of the same models leaves
    // them alone. Descriptions are copied here for Bring only.
    const bool isCopied =
        pair.step == ModelStep::Bring ||
        (pair.step == ModelStep::Complete &&
         lacksModelData(order.source, pair.source, copyDestination, pair.destination));
    if (isCopied) {
      if (pairs.size() > 1) announce(pair);
      if (writer.copy(pair, {.mode = modelPortion}) < 0) return false;
      if (pair.step == ModelStep::Bring && !writer.copyDescriptions(pair)) return false;
      writer.stamp(pair.destination);
    }
    if (isCopied && TRMNAT()) return false;
  }
  say(asText, {"No verification errors occurred."});
  return true;
}

}  // namespace quandel
