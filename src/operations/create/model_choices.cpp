#include "operations/create/model_choices.h"

#include <algorithm>
#include <array>

#include "cmdinput/interrupt_check.h"
#include "cmdinput/value_readers.h"
#include "database/results/fetch_record.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "kiftool/superelement_lists.h"
#include "operations/create/case_results.h"
#include "workspace/selected_files.h"

namespace quandel {

std::optional<int> chooseSuperelement(std::string_view ROUTINE, std::string_view EMPTYTEXT) {
  int top = 0;
  requireSuccess(ROUTINE, CSEL73(top));
  std::vector<int> superelements;
  requireSuccess(ROUTINE, GESLST(1, superelements));
  KIFLST(-1, superelements);
  if (superelements.empty()) superelements.push_back(0);

  for (;;) {
    int key = 1;
    NXTINT(key, 1, "SELECT SUPERELEMENT (GIVE KEY)");
    if (TRMNAT()) return std::nullopt;
    std::string_view refusal = "NO SUCH SUPERELEMENT KEY, PLEASE RESPECIFY.";
    if (key >= 1 && key <= std::ssize(superelements)) {
      const int reference = superelements[static_cast<std::size_t>(key - 1)];
      int selected = reference;
      const int status = CSEL73(selected);
      const bool isEmpty = status == referenceNotFound || status == -resultDataNotFound;
      if (!isEmpty) {
        requireSuccess(ROUTINE, status);
        return reference;
      }
      refusal = EMPTYTEXT;
    }
    MSGPUT(refusal);
    MSGUSE(asWarning);
    NEWTRY(1);
  }
}

void EXTLST(int KIND, std::vector<NumberedPart>& LIST) {
  LIST.clear();
  const std::string_view group = KIND == elementPoint ? "GELMNT1" : "GNODE";
  int records = 0, references = 0;
  std::array<int, 3> highest{};
  if (GNRC73(group, records, highest, references) != 0) return;
  LIST.reserve(static_cast<std::size_t>(records));
  for (int reference = 1; reference <= highest[0]; ++reference) {
    std::array<float, 3> numbers{};  // the beginning of the record is enough
    int length = 0;
    const int status =
        GRES73(group, length, {&reference, 1}, 1, numbers, static_cast<int>(numbers.size()));
    requireSuccess("EXTLST", status);
    if (status == 0 || status == recordLongerThanBuffer)
      LIST.push_back({nearestInteger(numbers[1]), reference});
  }
  std::ranges::stable_sort(LIST, {}, &NumberedPart::external);
}

int internalNumber(const std::vector<NumberedPart>& list, int external) {
  const auto found = std::ranges::equal_range(list, external, {}, &NumberedPart::external);
  return found.size() == 1 ? found.front().internal : 0;
}

}  // namespace quandel
