// name_question.h: asks for names of result cases. One rule holds wherever cases are named: only a
// whole name counts, and capitals and small letters are the same.
#pragma once
#include <span>
#include <string>
#include <string_view>

#include "operations/result_cases.h"

namespace quandel {

// A name or a description. The user is told when it is longer than a record takes, and cut. False:
// the user ended the command.
bool askCaseText(std::string& text, std::string_view usual, std::string_view prompt);

// A name that no other case has; asked again until it is free. A blank one is none. `own`: the
// references of the case that is named.
bool askFreeName(std::string& name, std::string_view usual, std::string_view prompt,
                 const CaseNames& names, std::span<const int> own = {});

// The one case that is called this; null when there is none, and `refusal` tells why. Superelements
// may have a case under several references.
const RDRESREF* caseCalled(std::string_view name, const ResultCases& cases, const CaseNames& names,
                           std::string_view& refusal);

}  // namespace quandel
