/*
 * Hands out the words of one data group in order, through a buffer that is filled from the grouped
 * reader. The constructor begins the group, the reading calls use up its words, and end must come
 * last, when none is left. Failures go to the translation that is shared with the caller. From
 * then on no further words are handed out, so a caller may read several words and test the group
 * once before using them.
 */
#include "operations/translate/group_words.h"

#include <algorithm>
#include <string>
#include <utility>

#include "cmdinput/interrupt_check.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/grouped_reader.h"

namespace quandel {
namespace {

// Also sets how often an interruption is noticed, as fill looks for it once per load. A group of
// 2500 words comes in loads of 1000, 1000 and 500.
constexpr std::int64_t wordsAtOnce = 1000;

// The calls of the grouped reader by the kind of group.
template <class Word>
struct Calls;
template <>
struct Calls<int> {
  static constexpr auto begin = BEGIG, end = ENDIG;
  static constexpr auto header = GETIGL;
  static constexpr auto words = GETIG;
};
template <>
struct Calls<float> {
  static constexpr auto begin = BEGRG, end = ENDRG;
  static constexpr auto header = GETRGL;
  static constexpr auto words = GETRG;
};

}  // namespace

template <class Word>
GroupWords<Word>::GroupWords(Translation& translation, int group)
    : translation_(translation), group_(group) {
  // The group is not begun after an earlier failure, and its length stays 0.
  if (translation.hasEnded()) return;
  int found = group;
  constexpr int otherGroup = -3;
  int status = Calls<Word>::begin(translation.FILE);
  if (status == 0) status = Calls<Word>::header(translation.FILE, found, length_);
  if (status == otherGroup)
    refuse("DATA GROUP " + std::to_string(found) + " WAS FOUND IN ITS PLACE.");
  if (status != 0) refuse("THE GROUP CANNOT BE READ.");
  // The length includes two words of the header, so a length of 2 means an empty group.
  left_ = length_ - 2;
}

// Reads on; false at the end of the group and when the translation has ended.
template <class Word>
bool GroupWords<Word>::fill() {
  if (translation_.hasEnded()) return false;
  if (TRMNAT()) {
    translation_.endSilently();
    return false;
  }
  // The buffer is used up here, so left_ counts just the words not yet fetched.
  if (left_ == 0) {
    refuse("THE GROUP IS TOO SHORT FOR WHAT ITS WORDS ANNOUNCE.");
    return false;
  }
  const int count = std::min(left_, wordsAtOnce);
  buffer_.resize(count);
  at_ = 0;
  if (Calls<Word>::words(translation_.FILE, buffer_, count) == 0) return true;
  refuse("THE GROUP CANNOT BE READ.");
  return false;
}

template <class Word>
Word GroupWords<Word>::next() {
  if (at_ == buffer_.size() && !fill()) return 0;
  // The buffer may still hold words when something else has ended the translation.
  if (translation_.hasEnded()) return 0;
  --left_;
  const Word word = buffer_[at_++];
  // The difference is 0 for each finite number, but NaN for NaN and for infinity.
  if (word - word != Word{}) {  // NaN or infinite: it is kept as it is
    if (notNumbers_++ == 0) firstNotNumber_ = word;
    return word;
  }
  // Records hold 4-byte reals: a number that would come back changed must not get there.
  if (static_cast<double>(static_cast<float>(word)) != static_cast<double>(word))
    refuse("NUMBER " + std::to_string(word) + " IS TOO LARGE.");
  // The integer 16777217 would return from a float as 16777216: it is refused above and the caller
  // gets 0.
  return translation_.hasEnded() ? 0 : word;
}

template <class Word>
int GroupWords<Word>::count(std::int64_t wordsEach) {
  const int number = integer();
  if (!*this) return 0;
  // Dividing avoids a product that could overflow. With 10 words left and 3 for each item, 3 items
  // pass and 4 are refused.
  if (number >= 0 && number <= left_ / wordsEach) return number;
  refuse("THE GROUP CANNOT HOLD " + std::to_string(number) + " ITEMS.");
  return 0;
}

template <class Word>
void GroupWords<Word>::append(std::vector<Word>& words, std::int64_t count) {
  // The check comes before the first word is added, so a wrong count cannot make the vector grow.
  if (count < 0 || count > left()) {
    refuse("THE GROUP CANNOT HOLD " + std::to_string(count) + " WORDS MORE.");
    return;
  }
  for (; count > 0 && *this; --count) words.push_back(next());
}

template <class Word>
void GroupWords<Word>::skip(std::int64_t count) {
  if (count < 0 || count > left()) {
    refuse("THE GROUP CANNOT HOLD " + std::to_string(count) + " WORDS MORE.");
    return;
  }
  // Works by whole loads: with 200 words in the buffer and plenty left, 1500 are skipped as 200,
  // 1000 and 300. Skipped values are not tested for NaN.
  while (count > 0 && (at_ < buffer_.size() || fill())) {
    const std::int64_t here = std::min<std::int64_t>(count, buffer_.size() - at_);
    at_ += here;
    left_ -= here;
    count -= here;
  }
}

template <class Word>
int GroupWords<Word>::end(std::string_view outcome) {
  if (left() > 0) refuse(std::to_string(left()) + " WORDS OF THE GROUP ARE LEFT OVER.");
  if (!*this) return translationEnded;
  if (Calls<Word>::end(translation_.FILE) != 0) return refuse("THE GROUP CANNOT BE READ.");
  // Such values are news once in a translation and harmless later. Infinity equals itself, NaN
  // does not.
  if (notNumbers_ > 0)
    say(std::exchange(translation_.hasToldNotNumbers, true) ? asHarmless : asNews,
        "DATA GROUP {}: VALUES THAT ARE NO NUMBERS: {}. THE FIRST ONE IS {}.", group_, notNumbers_,
        firstNotNumber_ == firstNotNumber_ ? "INFINITE" : "NaN");
  say(asText, group_ == hierarchyGroup ? "DATA GROUP $$$ {}" : "DATA GROUP $$ {}", group_, outcome);
  return 0;
}

// The members are defined in this file, so another kind of word needs its own Calls and a line
// here.
template class GroupWords<int>;
template class GroupWords<float>;

}  // namespace quandel
