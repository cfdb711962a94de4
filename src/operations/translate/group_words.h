// group_words.h: the words of one data group of an old results file, in the order in which they
// stand there.
#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "operations/translate/translation.h"

namespace quandel {

// Word: int or float, as the kind of the group. A group that is too short, has words left over or
// cannot be read ends the translation.
template <class Word>
class GroupWords {
 public:
  GroupWords(Translation& translation, int group);  // begins the group and reads its header

  bool isEmpty() const { return length_ == 2; }
  std::int64_t left() const { return translation_.hasEnded() ? 0 : left_; }
  // False when the translation has ended.
  explicit operator bool() const { return !translation_.hasEnded(); }

  Word next();  // 0 once the translation has ended
  int integer() { return nearestInteger(static_cast<double>(next())); }
  // How many items of at least so many words follow.
  int count(std::int64_t wordsEach);
  void append(std::vector<Word>& words, std::int64_t count);
  void skip(std::int64_t count);
  int refuse(const std::string& reason) { return translation_.refuse(group_, reason); }

  // Ends the group, and tells the outcome: "IS TRANSLATED.", "IS CHECKED.", "IS IGNORED.",
  // "IS EMPTY.".
  int end(std::string_view outcome);
  int skipRest(std::string_view outcome) {
    skip(left());
    return end(outcome);
  }

 private:
  Translation& translation_;
  int group_;
  int length_ = 0;
  std::int64_t left_ = 0;
  std::vector<Word> buffer_;
  std::size_t at_ = 0;
  int notNumbers_ = 0;  // NaN and infinite values
  Word firstNotNumber_{};

  bool fill();
};

using IntegerGroup = GroupWords<int>;
using RealGroup = GroupWords<float>;
extern template class GroupWords<int>;
extern template class GroupWords<float>;

}  // namespace quandel
