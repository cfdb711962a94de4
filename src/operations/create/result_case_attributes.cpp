/*
 * Reads the RDRESREF records of the input file and picks, sorts and names the result cases in them
 * by their attributes, each a code with a number and a value. SRTRES walks the records through
 * forEachResultCase, keeps the cases that have the wanted attribute and fulfil the conditions, and
 * turns what it sorts by into integer keys. The message functions work on pointers to cases that
 * the caller holds: tellRepeatedValue judges how serious a repetition is, and sayOfCases adds the
 * lines of caseNames.
 */
#include "operations/create/result_case_attributes.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "kiftool/damaged_data.h"
#include "kiftool/whole_record.h"
#include "workspace/main_settings.h"

namespace quandel {
namespace {

// Nothing without it. Some programs number time steps from 0.
const CaseAttribute* findAttribute(const RDRESREF& resultCase, int code) {
  // The result points into the case's own attribute list and lives no longer than that. Null marks
  // absence, since 0 is a valid number.
  const auto found = std::ranges::find(resultCase.attributes, code, &CaseAttribute::code);
  return found == resultCase.attributes.end() ? nullptr : &*found;
}

bool fulfils(const RDRESREF& resultCase, std::span<const AttributeCondition> conditions) {
  for (const AttributeCondition& condition : conditions) {
    const CaseAttribute* attribute = findAttribute(resultCase, condition.code);
    if (attribute == nullptr) return false;
    // With {2, -1} before {1, 1}, a case that has code 2 passes without code 1. Conditions that
    // stand before the negative one must still hold.
    if (condition.number < 0) return true;
    if (attribute->number != condition.number) return false;
  }
  return true;
}

struct SortableCase {
  float value;
  int key;
  RDRESREF resultCase;
};

// Whether both are modes of one eigenvalue analysis, which may have the same frequency: a structure
// that floats has six of 0.
bool areModesTogether(const RDRESREF& one, const RDRESREF& other) {
  constexpr int eigenvalue = 1;
  // Takes the list by value, so that erasing leaves the record itself unchanged.
  const auto withoutFrequency = [](std::vector<CaseAttribute> attributes) {
    std::erase_if(attributes, [](const CaseAttribute& own) {
      return own.code == caseAttribute::responseFrequency;
    });
    return attributes;
  };
  return one.run == other.run && one.analysis == eigenvalue && other.analysis == eigenvalue &&
         withoutFrequency(one.attributes) == withoutFrequency(other.attributes);
}

// Spreads the values evenly over the keys 1 to 1000001: 0.1, 0.3 and 0.5 become about 1, 500001
// and 1000001. When all values are equal the key is 0, which avoids a division by 0. The list must
// not be empty, because minmax needs an element.
void setKeys(std::vector<SortableCase>& cases) {
  constexpr float steps = 1000000.0F;
  const auto [smallest, largest] = std::ranges::minmax(cases, {}, &SortableCase::value);
  const float least = smallest.value, range = largest.value - least;
  for (SortableCase& one : cases)
    one.key = range > 0 ? nearestInteger((one.value - least) * steps / range + 1.0F) : 0;
}

}  // namespace

void VALWID(int& NW) { NW = WORKSTATE.valueWidth; }

void RESATR(int& ICODE, const RDRESREF& REC, int& IVAL, float& RVAL) {
  const bool byCode = ICODE > 0;
  if (byCode) IVAL = 0;
  RVAL = 0;
  // A negative ICODE, or a search by number with IVAL not above 0, finds nothing and leaves both
  // as they came.
  if (!byCode && (ICODE < 0 || IVAL <= 0)) return;
  for (const CaseAttribute& attribute : REC.attributes) {
    if (byCode ? attribute.code != ICODE : attribute.number != IVAL) continue;
    ICODE = attribute.code;
    IVAL = attribute.number;
    RVAL = attribute.value;
    return;
  }
}

int SRTRES(int ICODE, int MODE, std::span<const AttributeCondition> ITEMS,
           std::vector<RDRESREF>& CASES) {
  CASES.clear();
  if (MODE < byValue || MODE > byNumberDown) return 0;
  std::vector<SortableCase> found;
  const int status = forEachResultCase([&](const Record& record) {
    RDRESREF resultCase = recordAs<RDRESREF>(record);
    const CaseAttribute* attribute = findAttribute(resultCase, ICODE);
    if (attribute == nullptr || !fulfils(resultCase, ITEMS)) return;
    const bool sortsByValue = MODE == byValue || MODE == byValueDown;
    const float sortedBy = sortsByValue ? attribute->value : static_cast<float>(attribute->number);
    found.push_back({sortedBy, 0, std::move(resultCase)});
  });
  // After a record that can't be read CASES stays empty, though some cases were already found.
  if (status != 0 || found.empty()) return status;
  setKeys(found);
  std::ranges::stable_sort(found, {}, &SortableCase::key);
  // Reversing the finished order, rather than sorting downwards, turns equal keys round as well.
  if (MODE == byValueDown || MODE == byNumberDown) std::ranges::reverse(found);
  for (SortableCase& one : found) CASES.push_back(std::move(one.resultCase));
  return 0;
}

int forEachResultCase(const std::function<void(const Record&)>& use) {
  constexpr std::string_view group = "RDRESREF";
  // One record serves for all references, so `use` must copy what it wants to keep.
  Record record;
  for (const int reference : storedReferences(group)) {
    const int status = fetchWhole(group, {reference}, record);
    if (!isUsable(status, group, reference)) return -1;
    // A status other than 0 that isUsable accepts means that this reference is passed over.
    if (status == 0) use(record);
  }
  return 0;
}

std::vector<std::string> caseNames(std::span<const RDRESREF* const> cases) {
  constexpr std::size_t width = 70, mostLines = 12;
  std::vector<std::string> lines = {""};
  for (std::size_t i = 0; i < cases.size(); ++i) {
    const RDRESREF& one = *cases[i];
    const std::string name = (one.isCombined() ? "COMBINATION " : "RESULTCASE ") +
                             std::to_string(one.number) + " RUN " + std::to_string(one.run) +
                             (i + 1 == cases.size() ? "." : ", ");
    if (lines.back().size() + name.size() > width) {
      // Once the twelfth line is full the rest is counted: of 40 cases, if the one at index 30 no
      // longer fits, the text ends with AND 10 MORE.
      if (lines.size() == mostLines) {
        lines.push_back("AND " + std::to_string(cases.size() - i) + " MORE.");
        break;
      }
      lines.emplace_back();
    }
    lines.back() += name;
  }
  return lines;
}

void sayOfCases(MessageMeaning meaning, std::string_view head,
                std::initializer_list<MessageValue> values, std::span<const RDRESREF* const> cases,
                std::initializer_list<std::string_view> lastLines) {
  const std::vector<std::string> names = caseNames(cases);
  // Each line of names gets one placeholder, so the values of the head must come before the names.
  // There are no values left for lastLines.
  std::vector<std::string_view> lines(names.size() + 1, "{}");
  lines.front() = head;
  lines.insert(lines.end(), lastLines);
  std::vector<MessageValue> all = values;
  all.insert(all.end(), names.begin(), names.end());
  say(meaning, lines, all);
}

void tellRepeatedValue(std::string_view domain, const MessageValue& value,
                       std::span<const RDRESREF* const> cases) {
  if (cases.size() < 2) return;
  std::vector<const RDRESREF*> basic;
  for (const RDRESREF* one : cases) {
    if (!one->isCombined()) basic.push_back(one);
  }
  const auto isOther = [&](const RDRESREF* one) { return !areModesTogether(*basic.front(), *one); };
  // The first case is compared with itself too and counts as other unless it is an eigenvalue
  // case, hence the test for more than one. Combinations don't count: one basic case with two of
  // them is harmless.
  const bool isFault = basic.size() > 1 && std::ranges::any_of(basic, isOther);
  sayOfCases(isFault ? asLost(1) : asHarmless, "{}: {} COMES {} TIMES, IN",
             {domain, value, cases.size()}, cases);
}

}  // namespace quandel
