// sums_there.h: the combinations of the working file, before and after COPY has replaced cases.
#pragma once
#include <map>
#include <set>
#include <utility>

#include "kiftool/result_records.h"
#include "workspace/superelement_access.h"

namespace quandel {

class SumsThere {
 public:
  // Those of all superelements of a file.
  [[nodiscard]] ServiceStatus read(int file);
  // Names what lacks other cases than `formerly`, a loss for the run.
  [[nodiscard]] ServiceStatus tellIncomplete(int file, const SumsThere& formerly) const;
  // Sums whose cases have another time now, or other attributes, get what they would get if they
  // were created now. Those that have been `copied`, by their references, keep theirs.
  [[nodiscard]] ServiceStatus renew(int file, const SumsThere& formerly,
                                    const std::map<int, int>& copied) const;

 private:
  struct Sum {
    RDRESREF made;  // as it would be created now
    int cases = 0;
    std::set<int> missing;  // references of those without values
    bool hasAll = false;    // else nothing tells what it would be
    bool isLike(const Sum& other) const {
      return hasAll == other.hasAll && made.analysis == other.made.analysis &&
             made.attributes == other.made.attributes;
    }
  };
  std::map<std::pair<int, int>, Sum> sums_;  // by superelement and reference
};

}  // namespace quandel
