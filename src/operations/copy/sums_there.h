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
  // Sums of cases that have been `copied`, by their references, get the time of these, or other
  // attributes. Sums that have been copied keep theirs.
  [[nodiscard]] ServiceStatus renew(int file, const SumsThere& formerly,
                                    const std::map<int, int>& copied);

 private:
  using Place = std::pair<int, int>;  // superelement and reference
  struct Sum {
    RDRESREF itself;
    std::vector<int> cases;            // their references
    std::vector<std::size_t> missing;  // the places of those without values
  };
  // One that the superelement lacks is as others have it.
  std::vector<RDRESREF> casesOf(int superelement, const Sum& sum) const;

  std::map<Place, Sum> sums_;
  std::map<std::pair<int, int>, RDRESREF> cases_;  // by reference and superelement
};

}  // namespace quandel
