#include "workspace/superelement_question.h"

#include <algorithm>

#include "cmdinput/questions.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/replaced_files.h"
#include "kiftool/superelement_lists.h"

namespace quandel {

SuperelementTable showSuperelements(int UNIT) {
  SuperelementTable table;
  int top = 0;
  table.service = "CSEL73";
  table.status = CSEL73(top);
  if (table.status != 0) return table;
  table.service = "GESLST";
  table.status = GESLST(1, table.references);
  if (table.status != 0) return table;
  table.service = "KIFLST";
  table.status = KIFLST(UNIT, table.references);
  if (table.status != 0) return table;
  if (table.references.empty()) table.references.push_back(0);
  return table;
}

int usualKey(const SuperelementTable& TABLE) {
  const auto part = std::ranges::find(TABLE.references, RUNNINGOUTPUT.part);
  return part == TABLE.references.end() ? 1 : static_cast<int>(part - TABLE.references.begin()) + 1;
}

void tellOtherName(int REFERENCE) {
  if (RUNNINGOUTPUT.part == 0 || RUNNINGOUTPUT.part == REFERENCE) return;
  say(asNote, "NOTE: THE FILE IS CALLED AFTER ANOTHER SUPERELEMENT, THAT OF TYPE {}.",
      hierarchyType(RUNNINGOUTPUT.part));
}

int askSuperelement(const SuperelementTable& TABLE, std::string_view PROMPT,
                    std::string_view REFUSAL) {
  int key = usualKey(TABLE);
  const Range keys{1, static_cast<int>(TABLE.references.size())};
  if (!askInteger(key, key, PROMPT, keys, {REFUSAL})) return -1;
  tellOtherName(TABLE.references[key - 1]);
  return TABLE.references[key - 1];
}

}  // namespace quandel
