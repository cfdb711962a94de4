/*
 * Shows the first-level superelements as a table of keys, and turns the key that a user gives into
 * a reference. The table has to be made first and its status checked, as it sets both the range of
 * keys and the reference behind each.
 */
#include "workspace/superelement_question.h"

#include <algorithm>

#include "cmdinput/questions.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "kiftool/superelement_lists.h"

namespace quandel {

SuperelementTable showSuperelements(int unit) {
  SuperelementTable table;
  int top = 0;
  table.service = "CSEL73";
  table.status = CSEL73(top);
  if (table.status != 0) return table;
  table.service = "GESLST";
  table.status = GESLST(1, table.references);
  if (table.status != 0) return table;
  table.service = "KIFLST";
  table.status = KIFLST(unit, table.references);
  if (table.status != 0) return table;
  // Key 1 then still has something behind it: 0, which selects the first superelement.
  if (table.references.empty()) table.references.push_back(0);
  return table;
}

// With references 4, 5, 3 and `named` 3 the key is 3; a reference that is not in the table gives
// 1.
int usualKey(const SuperelementTable& table, int named) {
  const auto part = std::ranges::find(table.references, named);
  return part == table.references.end() ? 1 : static_cast<int>(part - table.references.begin()) + 1;
}

void tellOtherName(int reference, int named) {
  if (named == 0 || named == reference) return;
  say(asNote, "NOTE: THE FILE IS CALLED AFTER ANOTHER SUPERELEMENT, THAT OF TYPE {}.",
      hierarchyType(named));
}

int askSuperelement(const SuperelementTable& table, int named, std::string_view prompt,
                    std::string_view refusal) {
  int key = usualKey(table, named);
  const Range keys{1, static_cast<int>(table.references.size())};
  // The range keeps key - 1 inside the table.
  if (!askInteger(key, key, prompt, keys, {refusal})) return -1;
  tellOtherName(table.references[key - 1], named);
  return table.references[key - 1];
}

}  // namespace quandel
