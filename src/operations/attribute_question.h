// attribute_question.h: asks which occurrence of a result case is meant.
#pragma once
#include <functional>
#include <string_view>
#include <vector>

#include "operations/result_cases.h"

namespace quandel {

enum AttributeAnswer : int { allAttributes = 0, attributeGroup = -2 };

// ATYPE: an attribute code from 1 to 15, 0 ALL or an occurrence whatever its attribute, -2 GROUP.
// OCC: the occurrence, 0 with ALL and GROUP. Both carry the defaults in and stay as they are after
// an abort. Answers how many items were typed, for NEWTRY.
int SELRAT(std::string_view PROMPT, int& ATYPE, int& OCC);

// The cases that fit an address.
using FindCases = std::function<std::vector<const RDRESREF*>(const CaseAddress&)>;

// Asks for the attributes of an address whose number and run are known; it carries the defaults in.
// The next attribute may follow by its name, if the case has it: "WIND" may as well be the name
// that it gets. While several cases fit, it is asked for. False after an abort. `answers` grows by
// the items that were typed.
bool askAttributes(std::string_view prompt, CaseAddress& address, const FindCases& find,
                   int& answers);
// The same for the address that a case is to get: a time step may become step 0, also when there is
// none yet.
bool askNewAttributes(std::string_view prompt, CaseAddress& address, const FindCases& find,
                      int& answers);
// The next attribute, if one follows by its name. False when none does, and after an abort.
bool askFurtherAttribute(std::string_view prompt, CaseAddress& address, int& answers);

}  // namespace quandel
