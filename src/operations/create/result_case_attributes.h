// result_case_attributes.h: attributes of result cases, and cases sorted by them.
#pragma once
#include <functional>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "database/results/record.h"
#include "foundation/messages/message_library.h"
#include "kiftool/result_records.h"

namespace quandel {

void VALWID(int& NW);  // positions that a real number takes in a work array
// The first attribute with code ICODE, or when that is 0 with number IVAL. None: RVAL is 0, and
// IVAL with a code.
void RESATR(int& ICODE, const RDRESREF& REC, int& IVAL, float& RVAL);

enum CaseOrder : int { byValue = 1, byValueDown = 2, byNumber = 3, byNumberDown = 4 };
struct AttributeCondition {
  int code = 0;
  int number = 0;  // below 0: any, and further conditions do not count
};
// The result cases of the input file that have attribute ICODE and fulfil the conditions ITEMS.
// Values that differ by less than a millionth of their range may count as equal; equal ones stand
// in the order of their references, against it in the two orders that go down. -1: a case cannot be
// read, which was told.
[[nodiscard]] int SRTRES(int ICODE, int MODE, std::span<const AttributeCondition> ITEMS,
                         std::vector<RDRESREF>& CASES);

// Lines of a message that name result cases, the last one with a full stop: "RESULTCASE 2 RUN 1,
// COMBINATION 9 RUN 1." Of very many the first ones.
std::vector<std::string> caseNames(std::span<const RDRESREF* const> cases);
// HEAD, its values, and the lines of caseNames.
void sayOfCases(MessageMeaning meaning, std::string_view head,
                std::initializer_list<MessageValue> values, std::span<const RDRESREF* const> cases,
                std::initializer_list<std::string_view> lastLines = {});

// Names the cases that have the same value, when there are several. Two runs, or two directions of
// the waves, put several points at one place of a series, so that the command counts as failed; a
// combination belongs there beside its basic cases, and so do the modes of one analysis.
void tellRepeatedValue(std::string_view domain, const MessageValue& value,
                       std::span<const RDRESREF* const> cases);

// Calls `use` with each RDRESREF record of the input file in the order of their references. -1: one
// cannot be read, which was told.
[[nodiscard]] int forEachResultCase(const std::function<void(const Record&)>& use);

}  // namespace quandel
