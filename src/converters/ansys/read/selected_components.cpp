/*
 * Follows which nodes and elements the input has selected, so that CM can name them as a
 * component. APSELE changes the two selections in ANSREAD, and APCOMP stores a copy of one as it
 * stands at that line, so commands must be handled in file order. A selection that number ranges
 * can't express is marked unknown, and CM then refuses it.
 */
#include "converters/ansys/read/selected_components.h"

#include <string>

#include "converters/ansys/component_store.h"
#include "converters/ansys/read/command_replies.h"
#include "converters/ansys/read/command_table.h"
#include "converters/ansys/read/reading_state.h"

namespace quandel {

namespace {

using Selection = AnsysReadingState::Selection;

void select(const AnsysFields& fields, std::string_view item, Selection& selection) {
  const std::string_view how = fields[2];
  if (how == "ALL") {
    selection = {};
    return;
  }
  AnsysNumbers numbers(fields);
  const int first = numbers.integer(5), last = numbers.integer(6, first);
  const bool isNew = how == "S" || how.empty();
  const bool isRange = firstLetters(fields[3]) == item && fields[4].empty() &&
                       numbers.integer(7, 1) == 1 && numbers.legal && first >= 1 && last >= first;
  // Adding a range to an unknown selection leaves it unknown; only a new range or ALL makes it
  // known again.
  if (!isRange || !(isNew || how == "A")) {
    selection.isKnown = false;
    return;
  }
  if (isNew) selection = {.members = {}};
  selection.members.push_back(first);
  // A negative number ends a range: 5 to 9 is kept as 5, -9, and a single 3 as 3 alone.
  if (last > first) selection.members.push_back(-last);
}

}  // namespace

int APSELE(int, const AnsysFields& FIELDS) {
  const std::string_view word = FIELDS[1];
  Selection &nodes = ANSREAD.selectedNodes, &elements = ANSREAD.selectedElements;
  if (word == "NSEL") {
    select(FIELDS, "NODE", nodes);
  } else if (word == "ESEL") {
    select(FIELDS, "ELEM", elements);
  } else if (word == "ALLSEL" && firstLetters(FIELDS[2]) != "BELO") {
    nodes = elements = {};
  } else {  // by what belongs to another selection
    // ESL commands change only elements and NSL commands only nodes, so the other selection stays
    // known. Any other word here makes both unknown.
    nodes.isKnown = nodes.isKnown && word.starts_with("ESL");
    elements.isKnown = elements.isKnown && word.starts_with("NSL");
  }
  return 0;
}

int APCOMP(int, const AnsysFields& FIELDS) {
  const std::string_view kind = FIELDS[3].substr(0, 4);
  const bool isOfNodes = kind == "NODE";
  // Components of geometry give a warning, not an error, and are not stored.
  if (kind == "KP" || kind == "LINE" || kind == "AREA" || kind == "VOLU") return commandWarning;
  if (FIELDS[2].empty() || (!isOfNodes && kind != "ELEM")) return refuseCommand("CM");
  const Selection& selection = isOfNodes ? ANSREAD.selectedNodes : ANSREAD.selectedElements;
  if (!selection.isKnown) {
    say(asError, "Component $$$$$$$$$$$$$$$$$$$$ has an unknown selection.", FIELDS[2]);
    return commandError;
  }
  return PCMREC({std::string(FIELDS[2]), std::string(kind), selection.members});
}

}  // namespace quandel
