// random_rounds.h: a test that plays many rounds, each the same on every run.
//
//   for (RandomRounds random(25); random.next();) { ... random.draw(1, 3) ... }
//
// QUANDEL_ROUNDS and QUANDEL_SEED play others: how many, and the first one.
#pragma once
#include <algorithm>
#include <cstdlib>
#include <random>
#include <string>

namespace quandel {

class RandomRounds {
 public:
  explicit RandomRounds(int usual)
      : seed_(numberIn("QUANDEL_SEED", 1) - 1), last_(seed_ + numberIn("QUANDEL_ROUNDS", usual)) {}
  bool next() {
    if (seed_ == last_) return false;
    random_.seed(static_cast<std::uint32_t>(++seed_));
    journal = "QUANDEL_SEED=" + std::to_string(seed_) + "\n";
    return true;
  }
  int draw(int from, int to) { return std::uniform_int_distribution(from, to)(random_); }
  bool chance(int percent) { return draw(1, 100) <= percent; }
  template <class List>
  void shuffle(List& list) {
    std::ranges::shuffle(list, random_);
  }
  std::string journal;  // of this round, for failures

 private:
  static int numberIn(const char* variable, int usual) {
    const char* const text = std::getenv(variable);
    return text == nullptr ? usual : std::atoi(text);
  }
  int seed_, last_;
  std::mt19937 random_;
};

}  // namespace quandel
