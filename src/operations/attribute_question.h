// attribute_question.h: asks which occurrence of a result case is meant.
#pragma once
#include <string_view>

namespace quandel {

enum AttributeAnswer : int { allAttributes = 0, attributeGroup = -2 };

// ATYPE: an attribute code from 1 to 15, 0 ALL or an occurrence whatever its attribute, -2 GROUP.
// OCC: the occurrence, 0 with ALL and GROUP. Both carry the defaults in and stay as they are after
// an abort. Answers how many items were typed, for NEWTRY.
int SELRAT(std::string_view PROMPT, int& ATYPE, int& OCC);

}  // namespace quandel
