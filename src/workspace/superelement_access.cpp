/*
 * Reaches the records of one superelement through the selections that the result data base keeps:
 * SRES73 sets the files, CSEL73 sets the superelement, and only then are groups looked up or
 * records read and changed. These selections are shared, so a call that selects something changes
 * what later calls work on. A failure travels as a ServiceStatus that pairs the status with the
 * call that gave it. The caller can tell a missing superelement from an error with isMissing, and
 * hand the rest to a report function.
 */
#include "workspace/superelement_access.h"

#include <algorithm>
#include <array>
#include <set>
#include <string>

#include "database/results/pointer_tables.h"
#include "database/results/result_files.h"
#include "database/results/result_status.h"
#include "database/results/store_part.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "kiftool/superelement_lists.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

constexpr std::string_view dataBase = "DARVIK";

// A file may have lost its data groups since its superelement was selected: another one was closed.
bool isSelected(int fileName, int superelement) {
  // What the slot remembers is not enough: at least one named group of this file with this owner
  // must still be in the table. Else the answer is false, and useSuperelement selects again.
  const ResultFileSlot& file = inputFile();
  return file.hasSelection && file.selectedSuperelement == superelement &&
         std::ranges::any_of(DATAGROUPS.groups, [&](const DataGroup& group) {
           return !group.name.empty() && group.IFTAB == fileName && group.hasOwner &&
                  group.owner == superelement;
         });
}

// A group with references counts only when an entry from 1 on is filled; one without them counts
// by NWTAB alone.
DataGroup* filled(DataGroup* group, int file) {
  if (group == nullptr || group->IFTAB != file || group->NWTAB() == 0) return nullptr;
  return group->references() == 0 || nextFilledEntry(*group, 1) > 0 ? group : nullptr;
}

}  // namespace

int reportService(std::string_view routine, const ServiceStatus& failure) {
  say(asError,
      {"Unhandled KIFTOOL error = $$$$$", routine.empty() ? "{}$$$$$$: {}" : "{}:$$$$$$ {}"},
      failure.status, routine, failure.service, ETXT73(failure.status));
  return -1;
}

int reportDataGroup(std::string_view routine, std::string_view name, const ServiceStatus& failure) {
  say(asError, {"Unhandled KIFTOOL error occurred for {}", "{}:$$$$$$ ($$$$$): {}"}, name, routine,
      failure.service, failure.status, ETXT73(failure.status));
  return -1;
}

int reportUnhandled(std::string_view name, int status) {
  say(asError, "Unhandled $$$$$$ error = $$$$$", name, status);
  return -1;
}

ServiceStatus useFiles(int input, int output) {
  const int status = SRES73(input, dataBase, output, dataBase, 0);
  if (status < 0 || status == noFreeSlot) return {status, "SRES73"};
  return {};  // a file without results yet can be written
}

ServiceStatus useSuperelement(int file, int superelement) {
  if (const ServiceStatus failure = useFiles(file, file)) return failure;
  // 0 stands for the first superelement, whose reference is not known here, so it goes to CSEL73
  // each time.
  if (superelement != 0 && isSelected(file, superelement)) return {};
  return {CSEL73(superelement), "CSEL73"};
}

ServiceStatus useFirstSuperelement(int file, int& superelement) {
  if (const ServiceStatus failure = useFiles(file, file)) return failure;
  superelement = 0;
  return {CSEL73(superelement), "CSEL73"};
}

bool isMissing(const ServiceStatus& answer) {
  return answer.status == referenceNotFound || answer.status == -resultDataNotFound;
}

bool SuperelementList::hasTopAbove() const {
  return std::ranges::find(references, top) == references.end();
}

std::vector<int> SuperelementList::all() const { return meantBy(references); }

std::vector<int> SuperelementList::meantBy(std::span<const int> chosen) const {
  // Without a hierarchy the choice is not looked at, as the file's one superelement is all that
  // can be meant.
  if (listed.empty()) return references;
  std::vector<int> meant(chosen.begin(), chosen.end());
  const std::set<int> among(chosen.begin(), chosen.end());
  // The order of the keys does not matter. With 4, 5, 3 on the first level, the choice 3, 5, 4 is
  // the model and becomes 3, 5, 4, 2, 1, while 5, 4 stays as it is.
  const bool isModel =
      std::ranges::all_of(listed, [&](int reference) { return among.contains(reference); });
  if (!isModel) return meant;
  meant.insert(meant.end(), between.begin(), between.end());
  // In a hierarchy of one superelement the top one is on the first level itself, and would come
  // twice.
  if (!among.contains(top)) meant.push_back(top);
  return meant;
}

ServiceStatus listSuperelements(int file, SuperelementList& list) {
  list = {};
  if (const ServiceStatus failure = useFirstSuperelement(file, list.top)) return failure;
  if (const int status = GESLST(1, list.listed, &list.between); status != 0)
    return {status, "GESLST"};
  list.references = list.listed;
  // Loops over the references still run once, while the empty `listed` goes on telling that there
  // is no hierarchy.
  if (list.references.empty()) list.references = {list.top};
  return {};
}

DataGroup* filledInputGroup(std::string_view name) {
  return filled(IDGR73(name).group, inputFile().unit);
}
DataGroup* filledOutputGroup(std::string_view name) {
  return filled(IDGW73(name).group, outputFile().unit);
}

int StoredRecord::read(std::string_view name, int reference) {
  // Only a view of the name is kept, so its text must outlive the changes that follow.
  name_ = name;
  reference_ = reference;
  outcome_ = {};
  return fetchWhole(name, {reference}, numbers_);
}

void StoredRecord::change(std::size_t place, double value) {
  const int length = numbers_.length();
  // After a failure nothing more is written until the next read clears the outcome. A place
  // outside 1 to the length is passed over, too.
  if (outcome_ || place < 1 || int(place) > length || numbers_.number(place) == value) return;
  numbers_.set(place, value);
  std::array<double, 1> number{value};
  int count = 1;
  const int status = PREM73_D(name_, length, std::array{reference_}, 1, int(place), number, count);
  // The numbers behind it stay as they are.
  if (status != 0 && status != recordLongerThanBuffer) outcome_ = {status, "PREM73"};
}

}  // namespace quandel
