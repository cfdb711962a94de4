/*
 * Carries out COPY from the source file into the destination. COPMEN renews the settings and hands
 * over to CopyCommand, whose run() asks for the order, lets copy() bring hierarchy, models and
 * cases in this sequence, and then settles, reports and stamps. The stages share one writer, which
 * keeps whether something was stored or has failed, and a stage that returns false ends the copy
 * there. The result depends on how far it came: done, ended with data stored, or given up.
 */
#include "operations/copy/copy_command.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "cmdinput/interrupt_check.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "kiftool/record_reader.h"
#include "operations/copy/case_copy.h"
#include "operations/copy/left_out_data.h"
#include "operations/copy/model_copy.h"
#include "operations/copy/result_case_gathering.h"
#include "operations/copy/run_loads.h"
#include "workspace/working_file.h"

namespace quandel {

// The index comes from the hierarchy alone. A positive status means that the record isn't there:
// without both records the result is still 0 and the name stays type 0, index 1. A negative one is
// passed on.
int readSuperelementName(int reference, SuperelementName& name) {
  name = {};
  RecordReader reader;
  HIERARCH superelement;
  int status = reader.fetch(superelement, {reference});
  if (status == 0) name = {superelement.type, superelement.index};
  if (status <= 0) return status;
  // A file without a hierarchy tells the type in its identification.
  IDENT identification;
  status = reader.fetch(identification, {1});
  if (status == 0) name.type = identification.type;
  return std::min(status, 0);
}

namespace {

// Carries out an order, step by step, and tells.
class CopyCommand {
 public:
  explicit CopyCommand(int source) : writer_(source) {}

  int run() {
    const OrderStatus status = askOrder(writer_.source(), order_);
    if (status == OrderStatus::Failed) writer_.endAfterReport();
    const bool isDone = status == OrderStatus::Given && copy();
    // A prepared cases_ counts as a change even while the writer has stored nothing.
    const bool hasChanged = writer_.hasStored() || cases_;
    if (!isDone && hasChanged && (TRMNAT() || writer_.hasFailed())) giveUpCommand();
    // Once the command is given up, nothing below may settle, renew or stamp the destination.
    if (RUNOUTCOME.givesUpCommand) return -1;
    if (cases_) cases_->settle();
    if (isDone) tellWhatStays();
    // A finished copy of results for all superelements uses up the requests; after a single pair
    // they stay for the next one.
    if (isDone && copiesResults() && order_.takesAll) clearRequests();
    if (cases_ && copiesResults() && renewCaseLists(copyDestination) != 0) writer_.endAfterReport();
    if (cases_ && !renewRunLoads()) writer_.endAfterReport();
    writer_.stamp(0);
    int top = 0;
    const bool hasData = !useFirstSuperelement(copyDestination, top);
    if (writer_.hasFailed()) return -1;
    if (!isDone && writer_.hasStored()) noteFailedCommand();
    return hasData && (isDone || writer_.hasStored()) ? 0 : 1;
  }

 private:
  bool copiesResults() const { return order_.wish.cases == CopyWish::Cases::Results; }

  bool copy() {
    for (const SuperelementPair& pair : order_.pairs) pairs_.push_back({pair});
    const CopyWish& wish = order_.wish;
    if (wish.structure && !copyHierarchy(order_, writer_)) return false;
    if (wish.model == CopyWish::Model::None) return true;
    if (!copyModels(order_, pairs_, writer_)) return false;
    if (wish.cases == CopyWish::Cases::None) return true;
    // Kept in the member before its run() starts, so that the caller settles it also when the
    // copying of cases ends early.
    cases_ =
        copiesResults() ? prepareResults(order_, pairs_, writer_) : prepareLoads(pairs_, writer_);
    return cases_ && cases_->run();
  }

  void tellWhatStays() {
    if (order_.wish.model == CopyWish::Model::Whole) {
      std::vector<std::pair<int, int>> superelements;
      for (const CopiedPair& pair : pairs_)
        superelements.emplace_back(pair.source, pair.destination);
      if (nameDataLeftOut(order_.source, copyDestination, superelements, order_.wish.all,
                          copiesResults()) != 0)
        writer_.endAfterReport();
    }
    if (cases_ && !order_.wish.all) cases_->compareBodies();
  }

  static void clearRequests() {
    COPYSETTINGS.resultCases = {};
    COPYSETTINGS.earlierLoads = {};
    COPYSETTINGS.unprotectedCases.clear();
    COPYSETTINGS.unprotectedLoads.clear();
    say(asNote, {"NOTE: COPY control data has been cleared.",
                 "      a) Protection list (SET COPY PROTECTION )",
                 "      b) Resultcase list (SET COPY RESULTCASES)",
                 "      Respecify these commands for further COPY."});
  }

  CopyWriter writer_;
  CopyOrder order_;
  std::vector<CopiedPair> pairs_;
  std::unique_ptr<CaseCopy> cases_;  // once it is settled what becomes of each
};

}  // namespace

int COPMEN(int COPYSRC) {
  renewCopySettings();
  if (COPYSRC >= 1) return CopyCommand(COPYSRC).run();
  say(asError, {"ERROR: COPY source file is undefined.", "   ==> Use SET COPY SOURCE-FILE ..."});
  return 1;
}

}  // namespace quandel
