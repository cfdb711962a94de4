/*
 * Passes portions of results, loads and descriptions of one pair of superelements to COPMOD and
 * keeps the state of the whole run: the source file, the number of stored records and whether
 * anything failed. Each portion goes through copy, which fills in files, superelements and the new
 * numbers of definitions. Descriptions should come before results, because copyDescriptions sets
 * up those numbers. After writing, stamp marks the destination.
 */
#include "operations/copy/copy_writer.h"

#include "foundation/messages/message_library.h"
#include "operations/copy/data_group_copy.h"
#include "operations/copy/result_case_names.h"
#include "workspace/file_choices.h"

namespace quandel {

void announce(const SuperelementPair& pair, bool withIndex) {
  constexpr std::string_view line = "============================================";
  if (withIndex) {
    say(asText, {" ", "Superelement Type.Index : {}.{}  Reference: {}", line}, pair.name.type,
        pair.name.index, pair.source);
  } else {
    say(asText, {" ", "Superelement Type : {}  Reference: {}", line}, pair.name.type, pair.source);
  }
}

bool CopyWriter::endAfterReport() {
  hasFailed_ = true;
  return false;
}
bool CopyWriter::fail(const ServiceStatus& failure) {
  reportUnhandled(failure.service, failure.status);
  return endAfterReport();
}

int CopyWriter::copy(const CopiedPair& pair, Portion portion) {
  portion.source = source_;
  portion.sourceSuperelement = pair.source;
  portion.destination = copyDestination;
  portion.destinationSuperelement = pair.destination;
  portion.defined = pair.definitions ? &*pair.definitions : nullptr;
  const int status = COPMOD(portion, stored_);
  // A portion that was broken off is handed back as it is, without counting as a failure.
  if (status < 0 && status != portionBrokenOff) {
    hasFailed_ = true;
    const bool isCase = portion.mode == resultCasePortion ||
                        portion.mode == loadCasePortion;  // the next one is tried
    if (!isCase) reportUnhandled("COPMOD", status);
  }
  return status;
}

bool CopyWriter::copyDescriptions(CopiedPair& pair) {
  // Definitions are brought once per pair: emplace fills pair.definitions, so a later call skips
  // this block, and copy hands the same renumbering to every portion.
  if (!pair.definitions) {
    int copied = 0;
    ServiceStatus failure = useSuperelement(copyDestination, pair.destination);
    if (!failure) failure = useSuperelement(source_, pair.source);
    if (failure) return fail(failure);
    if (copyDefinitions(source_, copyDestination, pair.definitions.emplace(), copied) != 0)
      return endAfterReport();
    if (copied > 0) {
      stored_ += copied;
      failure = useSuperelement(copyDestination, pair.destination);
      if (!failure) failure = saveSuperelementData(pair.destination);
      if (failure) return fail(failure);
    }
  }
  return copy(pair, {.mode = descriptionsPortion}) >= 0;
}

bool CopyWriter::copyLoads(const CopiedPair& pair, const std::map<int, int>& loads,
                           std::string_view success) {
  const int status = copy(pair, {.mode = loadsPortion, .loads = &loads});
  if (status == portionCopied) say(asText, success);
  return status >= 0;
}

void CopyWriter::stamp(int superelement) {
  // With 40 records stored and 40 stamped nothing is new, so the superelement is not saved again;
  // with 55 stored it is. Superelement 0 stands for the first one of the destination.
  if (stamped_ == stored_) return;
  stamped_ = stored_;
  ServiceStatus failure = superelement == 0 ? useFirstSuperelement(copyDestination, superelement)
                                            : useSuperelement(copyDestination, superelement);
  if (!failure) {
    WRDATE();
    failure = saveSuperelementData(superelement);
  }
  if (failure) fail(failure);
}

}  // namespace quandel
