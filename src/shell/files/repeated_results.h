// repeated_results.h: whether the same analysis stands in the working file twice. Its values tell,
// never its names or numbers alone.
#pragma once
#include <vector>

#include "operations/result_cases.h"

namespace quandel {

// Of the values that two result cases have.
enum class Likeness { Empty, Equal, Different };

class RepeatedResults {
 public:
  // `merged`: the new cases of the input file's current superelement. `all`: what all superelements
  // have. Only the latest runs are looked at, and of each one case first.
  void add(const std::vector<RDRESREF>& merged, const ResultCases& all);
  // The run that has the same values wherever it has any; 0: none.
  int run() const { return run_; }
  bool isPart() const { return isPart_; }  // some superelements did not have them

 private:
  static Likeness compareRun(const std::vector<RDRESREF>& merged, const ResultCases& all,
                             int shift);

  int run_ = 0;
  bool isPart_ = false;
  int shift_ = 0;  // the merged run less the former one; 0: not known yet
};

}  // namespace quandel
