// sums_there.h: the combinations of the working file, before and after COPY has replaced cases.
#pragma once
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "kiftool/result_records.h"
#include "workspace/superelement_access.h"

namespace quandel {

class SumsThere {
 public:
  // Those of all superelements of a file.
  [[nodiscard]] ServiceStatus read(int file);
  // Names what lacks other cases than `formerly`, a loss for the run.
  [[nodiscard]] ServiceStatus tellIncomplete(int file, const SumsThere& formerly) const;
  // Sums whose cases have another time now, or other attributes, get it from them; those that have
  // been `copied`, by their references, keep theirs.
  [[nodiscard]] ServiceStatus renew(int file, const SumsThere& formerly,
                                    const std::map<int, int>& copied);

 private:
  using Place = std::pair<int, int>;  // superelement and reference
  struct Sum {
    RDRESREF itself;
    std::vector<int> cases;  // their references
    std::set<int> missing;   // of those without values
  };
  std::vector<RDRESREF> casesOf(int superelement, const Sum& sum) const;  // that are known

  std::map<Place, Sum> sums_;
  std::map<Place, RDRESREF> cases_;  // that sums name
};

}  // namespace quandel
