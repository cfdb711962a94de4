/*
 * Asks which occurrence of a result case is meant and builds the attributes of its address from
 * the answers. SELRAT takes the first answer; a loop then alternates between finding the cases
 * that fit so far and asking for one more attribute, so that each answer narrows the next search.
 * The address and the count of typed items are passed along and changed in place. The count also
 * keeps what was typed before an abort.
 */
#include "operations/attribute_question.h"

#include <algorithm>
#include <numeric>

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "database/results/case_attributes.h"

namespace quandel {
namespace {

// The place in this list, counted from 1, is the attribute code. A word left out in the middle
// would shift the codes behind it.
const Words attributeWords = [] {
  Words words;
  for (const CaseAttributeName& attribute : caseAttributeNames)
    if (!attribute.word.empty()) words.emplace_back(attribute.word);
  return words;
}();

// CODES: of the attributes that can follow. NEEDED: several cases fit without one.
bool askOneOf(std::string_view prompt, const std::vector<int>& codes, bool isNeeded,
              CaseAddress& address, int& answers) {
  // The menu has the words in the order of `codes`, so a choice leads back to its code by its
  // place: with the codes 2 and 5, choice 2 means code 5.
  Words words;
  for (const int code : codes) words.push_back(attributeWords[code - 1]);
  // With no attribute left there is nothing to ask, and the answer is as if none had been chosen.
  const int chosen = words.empty() ? 0 : NXTOPT(prompt, words, isNeeded);
  if (commandIsEnded() || chosen == 0) return false;
  int number = 0;
  // An abort at the number leaves the address and the count as they were; the attribute is added
  // when both parts are known.
  if (!askInteger(number, 1, words[chosen - 1])) return false;
  address.attributes.push_back({codes[chosen - 1], number, 0});
  // Two items: the name and its number.
  answers += 2;
  return true;
}

std::vector<int> allCodes() {
  std::vector<int> codes(attributeWords.size());
  std::iota(codes.begin(), codes.end(), 1);
  return codes;
}

// What cases have, but for what the address tells already.
std::vector<int> furtherCodes(const std::vector<const RDRESREF*>& cases,
                              const CaseAddress& address) {
  // A code stays if at least one case has it and the address does not. Cases with the attributes 1
  // 2 and 1 3 and an address with 1 leave 2 and 3. Without cases none would stay, so the caller
  // must not come here with an empty list.
  std::vector<int> codes = allCodes();
  std::erase_if(codes, [&](int code) {
    const auto has = [&](const std::vector<CaseAttribute>& attributes) {
      return std::ranges::find(attributes, code, &CaseAttribute::code) != attributes.end();
    };
    return has(address.attributes) ||
           std::ranges::none_of(cases, [&](const RDRESREF* one) { return has(one->attributes); });
  });
  return codes;
}

bool ask(std::string_view prompt, CaseAddress& address, const FindCases& find, bool isNew,
         int& answers) {
  // The first attribute alone serves as default. The others are dropped below and must be given
  // again.
  CaseAttribute first = address.attributes.empty() ? CaseAttribute{} : address.attributes.front();
  const int given = SELRAT(prompt, first.code, first.number);
  answers += given;  // Ctrl-C was looked for: a later look would leave the answer in the journal
  if (commandIsEnded()) return false;
  // 0 stands for any, but for an attribute that a case has with this number, and for time steps:
  // these may be numbered from it.
  constexpr int attributeAndNumber = 2;
  // Tells whether a case has a time step at all, whatever its number.
  const auto hasSteps = [](const RDRESREF* one) {
    return std::ranges::find(one->attributes, caseAttribute::timeInstant, &CaseAttribute::code) !=
           one->attributes.end();
  };
  const auto mayBeStep = [&] {
    return first.code == caseAttribute::timeInstant &&
           (isNew || std::ranges::any_of(find({address.number, address.run, {}}), hasSteps));
  };
  // ALL and GROUP count as one item with number 0, so they leave the address without attributes,
  // and all cases of this number and run fit. A named attribute with number 0 is kept when it can
  // be a step or when a case is found with it.
  const bool isNumber =
      first.number != 0 || (given == attributeAndNumber &&
                            (mayBeStep() || !find({address.number, address.run, {first}}).empty()));
  address.attributes.clear();
  if (isNumber) address.attributes.push_back(first);
  // Each round adds one attribute. The loop ends when fewer than two cases fit and nothing more is
  // to be read, or when no attribute is chosen.
  for (;;) {
    const std::vector<const RDRESREF*> found = find(address);
    // Whoever tells all attributes need not know how many would do.
    const bool mayFollow = answersFollow() && (isNew || !address.attributes.empty());
    if (found.size() < 2 && !mayFollow) break;
    // A new address need not match any case, so the attributes of the cases found are no guide to
    // what may follow; the same holds when none is found.
    const bool isKnown = !isNew && !found.empty();
    // Two cases that fit an old address cannot be told apart without a further attribute. For a
    // new one it is no matter.
    const bool isNeeded = !isNew && found.size() > 1;
    if (!askOneOf(prompt, isKnown ? furtherCodes(found, address) : allCodes(), isNeeded, address,
                  answers))
      break;
  }
  return !commandIsEnded();  // Ctrl-C comes too late for an answer that was taken
}

}  // namespace

int SELRAT(std::string_view PROMPT, int& ATYPE, int& OCC) {
  // Places in the menu: the attributes take 1 to 15, ALL and GROUP come behind them. Another
  // number of attribute words would shift both.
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
      // A copy, so that an abort at the second question leaves OCC and ATYPE with their defaults.
      int number = OCC;
      if (!askInteger(number, OCC, menu[answer - 1])) return 0;
      ATYPE = answer;
      OCC = number;
      return 2;
  }
  return 1;
}

bool askAttributes(std::string_view prompt, CaseAddress& address, const FindCases& find,
                   int& answers) {
  return ask(prompt, address, find, false, answers);
}

bool askNewAttributes(std::string_view prompt, CaseAddress& address, const FindCases& find,
                      int& answers) {
  return ask(prompt, address, find, true, answers);
}

bool askFurtherAttribute(std::string_view prompt, CaseAddress& address, int& answers) {
  // No cases are at hand to narrow the choice, so all codes are offered, also those that the
  // address has already.
  return askOneOf(prompt, allCodes(), false, address, answers);
}

}  // namespace quandel
