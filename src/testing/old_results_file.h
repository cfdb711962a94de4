// old_results_file.h: an old results file for tests, typed group by group, in both forms.
//
//   OldResultsText file(true);             // formatted
//   file.integers(100, {0, 0, 0, 1, 0});   // the hierarchy: one superelement
//   file.block(block);
#pragma once
#include <map>
#include <string>
#include <vector>

#include "platform/number_editing.h"

namespace quandel {

// A superelement's block. Its group 1 lists the groups that are there.
struct OldResultsBlock {
  int type = 1;
  std::map<int, std::vector<int>> integers;
  std::map<int, std::vector<float>> reals;
};

class OldResultsText {
 public:
  explicit OldResultsText(bool isFormatted) : isFormatted_(isFormatted) {}

  void integers(int group, std::vector<int> words) {
    words.insert(words.begin(), {group, static_cast<int>(words.size()) + 2});
    put(words, 8, [](int word) { return integerColumns(word, 10); });
  }
  void reals(int group, std::vector<float> words) {
    words.insert(words.begin(), {static_cast<float>(group), static_cast<float>(words.size() + 2)});
    put(words, 5, [](float word) { return exponentColumns(word, 16, 8); });
  }
  void block(const OldResultsBlock& block) {
    constexpr int lastGroup = 36;
    std::vector<int> words = {0, 2, 0, 0, block.type, 0, 0, 0, 0, 1, 0};
    for (int group = 2; group <= lastGroup; ++group) {
      if (block.integers.contains(group) || block.reals.contains(group))
        words.insert(words.end(), {group, 0});
    }
    integers(1, words);
    for (int group = 2; group <= lastGroup; ++group) {
      if (block.integers.contains(group)) integers(group, block.integers.at(group));
      if (block.reals.contains(group)) reals(group, block.reals.at(group));
    }
  }
  void endOfFile() { integers(1, {0, 0, 0, 0, 99, 0, 0}); }

  std::string text;

 private:
  bool isFormatted_;

  template <class Word, class Edit>
  void put(std::vector<Word> words, std::size_t width, const Edit& edit) {
    words.resize((words.size() + width - 1) / width * width, Word(9));  // padding is never read
    for (std::size_t at = 0; at < words.size(); at += width) {
      if (isFormatted_) {
        for (std::size_t i = at; i < at + width; ++i) text += edit(words[i]);
        text += '\n';
        continue;
      }
      const int length = static_cast<int>(width * sizeof(Word));
      const std::string mark(reinterpret_cast<const char*>(&length), sizeof length);
      text += mark + std::string(reinterpret_cast<const char*>(&words[at]), width * sizeof(Word)) +
              mark;
    }
  }
};

// A formatted file with the forces of a beam and the stresses of a shell, in one superelement or in
// each of several that stand side by side.
inline std::string oldBeamAndShell(int superelements = 1) {
  OldResultsBlock block;
  block.type = 7;
  block.integers = {{2, {0, 1, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
                    {3, {1, 2, 3}},
                    {4, {1, 2}},
                    {6, {15, 1, 2, 3, 1, 2, 3}},
                    {9, {1, 0, 1}}};
  block.reals = {{7, {0, 0, 0, 0, 4, 0, 0, 0, 3, 0}},
                 {13, {1, 7, 0.012F}},
                 {35, {0, 1, 1, 0, 6, 11, 12, 13, 14, 15, 16}},
                 {36, {0, 2, 3, 0, 1, 1, 1, 0, 3, 21, 22, 23}}};
  OldResultsText file(true);
  std::vector<int> hierarchy = {0, 0};
  for (int reference = 1; reference <= superelements; ++reference)
    hierarchy.insert(hierarchy.end(), {0, reference, 0});
  file.integers(100, hierarchy);
  for (int i = 0; i < superelements; ++i) file.block(block);
  return file.text;
}

}  // namespace quandel
