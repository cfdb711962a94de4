// incomplete_sums.h: combinations that lack some of their cases in a superelement.
#pragma once
#include <map>
#include <set>
#include <utility>

#include "workspace/superelement_access.h"

namespace quandel {

class IncompleteSums {
 public:
  // Those of all superelements of a file.
  [[nodiscard]] ServiceStatus read(int file);
  // Names what lacks other cases than `formerly`, a loss for the run.
  [[nodiscard]] ServiceStatus tellNew(int file, const IncompleteSums& formerly) const;

 private:
  struct Sum {
    int number = 0, run = 0;
    int cases = 0;
    std::set<int> missing;  // references
  };
  std::map<std::pair<int, int>, Sum> sums_;  // by superelement and reference
};

}  // namespace quandel
