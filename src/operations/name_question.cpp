/*
 * Asks for the names of result cases and finds cases by name. Both ways cut a name with the same
 * function, so that a name typed in full still finds the case stored under its shortened form.
 */
#include "operations/name_question.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "cmdinput/questions.h"
#include "foundation/text/text_fields.h"

namespace quandel {

namespace {

// Letters with an accent take two bytes; all but the first begin so.
bool goesOn(char byte) { return (byte & 0xC0) == 0x80; }

// What a record takes of a text: whole letters.
std::string_view kept(std::string_view text) {
  // The limit counts bytes. With 63 plain letters and one of two bytes, byte 64 is the second half
  // of the last letter, so the cut moves back to 63.
  std::size_t length = 64;
  if (text.size() <= length) return text;
  while (length > 0 && goesOn(text[length])) --length;
  return text.substr(0, length);
}

}  // namespace

bool askCaseText(std::string& text, std::string_view usual, std::string_view prompt) {
  if (!askText(text, usual, prompt, InJournal::Empty)) return false;
  const std::string_view whole = trimmed(text), part = kept(whole);
  // The message counts letters, not bytes, by leaving out the bytes that continue one.
  if (part.size() < whole.size())
    say(asLost(1), {"WARNING: Only $$ letters of a text can be kept:", "{}"},
        std::ranges::count_if(part, std::not_fn(goesOn)), trimmed(part));
  text = std::string(trimmed(part));
  return true;
}

bool askFreeName(std::string& name, std::string_view usual, std::string_view prompt,
                 const CaseNames& names, std::span<const int> own) {
  const auto isOther = [&](int reference) {
    return std::ranges::find(own, reference) == own.end();
  };
  while (askCaseText(name, usual, prompt)) {
    // The usual name passes even if others have it, and so does a blank one. Otherwise a name may
    // belong to the references in own alone, or the question comes again.
    const bool isKept = name == trimmed(usual);
    if (isKept || isBlank(name) || std::ranges::none_of(names.called(name), isOther)) return true;
    refuseAnswers(asHarmless, {"Resultcase name is already in use."});
  }
  return false;
}

const RDRESREF* caseCalled(std::string_view name, const ResultCases& cases, const CaseNames& names,
                           std::string_view& refusal) {
  std::vector<int> called = names.called(name);
  if (called.empty()) called = names.called(kept(name));  // as askCaseText cut it
  std::vector<const RDRESREF*> found;
  for (const int reference : called) {
    const RDRESREF* one = cases.at(reference);  // null: a name without its case
    const auto isSame = [&](const RDRESREF* other) { return isSameCase(*one, *other); };
    // The test for null must come first, as isSame reads the case. References to the same case
    // count once, so two of them don't make the name ambiguous.
    if (one != nullptr && std::ranges::none_of(found, isSame)) found.push_back(one);
  }
  if (found.size() == 1) return found.front();
  refusal = found.empty() ? "Resultcase name does not exist" : "Resultcase name is not unique";
  return nullptr;
}

}  // namespace quandel
