// Finding a word among others, and shortening labels: both know how words are abbreviated.
#include <algorithm>
#include <vector>

#include "foundation/text/text_editing.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/units_and_flags.h"

namespace quandel {

namespace {

// An exact likeness ends the search at once, while abbreviations are counted as candidates.
enum class Likeness { None, Abbreviation, Exact };

// Each part of a hyphenated name may be abbreviated: D-C stands for DISPLAY-COLOUR.
Likeness compare(std::string_view word, std::string_view name) {
  // Places behind the end read as blanks, so the loop below can compare without checking the
  // lengths first.
  const auto at = [](std::string_view text, std::size_t place) {
    return place < text.size() ? UPCHAR(text[place]) : ' ';
  };
  bool partAbbreviated = false;
  for (std::size_t w = 0, n = 0;; ++w, ++n) {
    if (at(word, w) == at(name, n)) {
      // The comparison is over as soon as either text ends on an equal character, so SETS also
      // counts as a likeness of SET.
      if (w + 1 < word.size() && n + 1 < name.size()) continue;
      const bool exact = !partAbbreviated && word.size() == name.size();
      return exact ? Likeness::Exact : Likeness::Abbreviation;
    }
    // A hyphen in the word may meet the middle of a part of the name. The name then skips to its
    // next hyphen, and both go on behind it: in D-C the hyphen moves DISPLAY-COLOUR from place 1
    // to 7, and C is compared with C.
    if (at(word, w) != '-') return Likeness::None;
    do {
      ++n;
      // The blank read behind the end also stops the search here, which keeps name[n] inside the
      // name.
      if (at(name, n) == ' ') return Likeness::None;
    } while (name[n] != '-');
    partAbbreviated = true;
  }
}

}  // namespace

int TXFIND(std::string_view WORD, const std::vector<std::string>& LIST) {
  const std::string_view word = trimmed(WORD);
  int candidates = 0, found = 0;
  for (std::size_t i = 0; i < LIST.size(); ++i) {
    const Likeness likeness = compare(word, trimmed(LIST[i]));
    if (likeness == Likeness::None) continue;
    found = static_cast<int>(i) + 1;
    if (likeness == Likeness::Exact) return found;
    ++candidates;
  }
  // With no candidate this gives 0, with several their negative count.
  return candidates == 1 ? found : -candidates;
}

namespace {

constexpr std::size_t shortestCut = 4;  // no word is cut below this length

struct Word {
  std::size_t start = 0;   // in the text
  std::size_t length = 0;  // what is left of it
};

std::vector<Word> wordsOf(std::string_view text) {
  constexpr std::size_t mostWords = 10;
  std::vector<Word> words;
  for (std::size_t end = 0; words.size() < mostWords;) {
    const auto start = text.find_first_not_of(" -", end);
    if (start == std::string_view::npos) break;
    end = std::min(text.find_first_of(" -", start), text.size());
    words.push_back({start, end - start});
  }
  // The tenth word takes the whole rest of the text, separators included, so that nothing is lost
  // when the label is put together again.
  if (words.size() == mostWords) words.back().length = text.size() - words.back().start;
  return words;
}

// Takes `excess` characters off the longest words, evenly.
void shorten(std::vector<Word>& words, std::size_t excess) {
  // These point into words, which must not grow or shrink while they are in use.
  std::vector<Word*> longestFirst;
  for (Word& word : words) {
    if (word.length > shortestCut) longestFirst.push_back(&word);
  }
  // The sort is stable, so words of equal length stay in text order and the later ones give the
  // odd characters.
  std::ranges::stable_sort(longestFirst, std::ranges::greater(), &Word::length);

  while (!longestFirst.empty() && longestFirst.front()->length > shortestCut) {
    const auto longest = longestFirst.front()->length;
    const auto groupEnd = std::ranges::find_if(
        longestFirst, [&](const Word* word) { return word->length < longest; });
    const auto group = static_cast<std::size_t>(groupEnd - longestFirst.begin());
    // The longest words come down together to the next length, or to the shortest cut. Lengths 9,
    // 7, 7 with 6 to take: the 9 gives 2, then three words of 7 share the other 4 and end at 6, 6,
    // 5.
    const auto next = groupEnd == longestFirst.end() ? shortestCut : (*groupEnd)->length;
    const bool enough = group * (longest - next) >= excess;
    for (std::size_t i = 0; i < group; ++i) {
      const auto oneMore = i >= group - excess % group ? 1 : 0;
      longestFirst[i]->length = enough ? longest - excess / group - oneMore : next;
    }
    if (enough) return;
    excess -= group * (longest - next);
  }
}

}  // namespace

// The result can stay longer than NLEN, since single words are left alone and none is cut below
// the shortest length.
void TXSHRT(std::string& TEXT, int NLEN) {
  const std::string before(trimmed(TEXT));
  const auto allowed = static_cast<std::size_t>(std::max(NLEN, 0));
  if (before.size() <= allowed) return;
  std::vector<Word> words = wordsOf(before);
  if (words.size() < 2) return;
  shorten(words, before.size() - allowed);

  std::string shorter = before.substr(0, words.front().start);
  for (const Word& word : words) {
    // Only the separator directly before a word is kept, so a run of several shrinks to its last
    // one.
    if (word.start != words.front().start) shorter += before[word.start - 1];
    shorter.append(before, word.start, word.length);
  }
  TEXT = padded(shorter, TEXT.size());
}

}  // namespace quandel
