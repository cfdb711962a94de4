/*
 * Lets the user choose a superelement and lists the elements or nodes of the input file by
 * external number. chooseSuperelement asks again until one with data is selected, the user ends
 * the command or the data prove damaged. internalNumber searches by halves in the list of EXTLST
 * and needs its ascending order.
 */
#include "operations/create/model_choices.h"

#include <algorithm>
#include <array>

#include "cmdinput/questions.h"
#include "database/results/fetch_record.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "kiftool/damaged_data.h"
#include "kiftool/whole_record.h"
#include "operations/create/case_results.h"
#include "workspace/superelement_question.h"

namespace quandel {

int chooseSuperelement(std::string_view emptyText, std::optional<int>& chosen) {
  chosen.reset();
  const SuperelementTable table = showSuperelements(-1);
  if (table.status != 0) {
    if (table.service == "CSEL73") (void)isUsable(table.status, "SUPERELEMENT");  // tells why
    return -1;
  }
  for (;;) {
    const int reference = askSuperelement(table, 0, "SELECT SUPERELEMENT (GIVE KEY)",
                                          "NO SUCH SUPERELEMENT KEY, PLEASE RESPECIFY.");
    if (reference < 0) return 0;
    // The call gets a copy, so chosen receives the number that was answered whatever happens to
    // the argument.
    int selected = reference;
    const int status = CSEL73(selected);
    // Sorted out before isUsable, so that an empty superelement leads to another question and not
    // to -1.
    const bool isEmpty = status == referenceNotFound || status == -resultDataNotFound;
    if (!isEmpty) {
      if (!isUsable(status, "SUPERELEMENT", reference)) return -1;
      chosen = reference;
      return 0;
    }
    refuseAnswers(asHarmless, {emptyText});
  }
}

int EXTLST(int KIND, std::vector<NumberedPart>& LIST) {
  LIST.clear();
  const std::string_view group = KIND == elementPoint ? "GELMNT1" : "GNODE";
  const std::vector<int> stored = storedReferences(group);
  LIST.reserve(stored.size());
  for (const int reference : stored) {
    std::array<float, 3> numbers{};  // the beginning of the record is enough
    int length = 0;
    const int status = GRES73(group, length, {&reference, 1}, 1, numbers, numbers.size());
    if (!isUsable(status, group, reference)) return -1;
    // A longer record is the normal case here, as three numbers are enough. Parts with another
    // usable status are left out of the list.
    if (status == 0 || status == recordLongerThanBuffer)
      LIST.push_back({nearestInteger(numbers[1]), reference});
  }
  std::ranges::stable_sort(LIST, {}, &NumberedPart::external);
  return 0;
}

int internalNumber(const std::vector<NumberedPart>& list, int external) {
  const auto found = std::ranges::equal_range(list, external, {}, &NumberedPart::external);
  // When two parts share an external number the answer is 0, as for none, because neither can be
  // preferred.
  return found.size() == 1 ? found.front().internal : 0;
}

}  // namespace quandel
