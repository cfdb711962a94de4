#include "operations/attribute_question.h"

#include <algorithm>

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "kiftool/case_attributes.h"

namespace quandel {
namespace {

const Words attributeWords = [] {
  Words words;
  for (const CaseAttributeName& attribute : caseAttributeNames)
    if (!attribute.word.empty()) words.emplace_back(attribute.word);
  return words;
}();

}  // namespace

int SELRAT(std::string_view PROMPT, int& ATYPE, int& OCC) {
  enum Answer { occurrence = 0, all = 16, group = 17 };
  Words menu = attributeWords;
  menu.insert(menu.end(), {"ALL", "GROUP"});
  NumberOrWord chosen;
  if (!askNumberOrWord(chosen, {OCC, ATYPE}, PROMPT, menu)) return 0;
  const int answer = chosen.word;
  switch (answer) {
    case occurrence:
      OCC = chosen.number;
      break;
    case all:
      ATYPE = allAttributes;
      OCC = 0;
      break;
    case group:
      ATYPE = attributeGroup;
      OCC = 0;
      break;
    default:
      int number = OCC;
      if (!askInteger(number, OCC, menu[answer - 1])) return 0;
      ATYPE = answer;
      OCC = number;
      return 2;
  }
  return 1;
}

bool askAttributes(std::string_view prompt, CaseAddress& address, const CountCases& count,
                   int& ANSWERS) {
  CaseAttribute first = address.attributes.empty() ? CaseAttribute{} : address.attributes.front();
  const int given = SELRAT(prompt, first.code, first.number);
  ANSWERS += given;
  if (TRMNAT()) return false;
  // 0 stands for any, but for an attribute that a case has with this number, as a first time step.
  constexpr int attributeAndNumber = 2;
  const bool isNumber = first.number != 0 || (given == attributeAndNumber &&
                                              count({address.number, address.run, {first}}) > 0);
  address.attributes.clear();
  if (isNumber) address.attributes.push_back(first);
  // Whoever tells all attributes need not know how many would do.
  while ((answersFollow() || count(address) > 1) && askFurtherAttribute(prompt, address, ANSWERS)) {
  }
  return !TRMNAT();
}

CountCases forNewAddress(const CountCases& count) {
  return [count](const CaseAddress& address) {
    const bool isFirstStep = address.attributes.size() == 1 &&
                             address.attributes.front() == CaseAttribute{timeAttribute, 0, 0};
    return std::max<std::size_t>(count(address), isFirstStep ? 1 : 0);
  };
}

bool askFurtherAttribute(std::string_view prompt, CaseAddress& address, int& ANSWERS) {
  const int code = NXTOPT(prompt, attributeWords);
  if (TRMNAT() || code == 0) return false;
  int number = 0;
  if (!askInteger(number, 1, attributeWords[code - 1])) return false;
  address.attributes.push_back({code, number, 0});
  ANSWERS += 2;
  return true;
}

}  // namespace quandel
