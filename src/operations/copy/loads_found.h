// loads_found.h: finds out for the plan of COPY which loads and waves both files have.
#pragma once

#include <set>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "operations/copy/copy_writer.h"
#include "operations/copy/equal_loads.h"
#include "operations/copy/load_plan.h"

namespace quandel {

class LoadSearch {
 public:
  // `wish`: what is asked for; the search adds the rest.
  LoadSearch(int sourceFile, int destinationFile, LoadsFound wish)
      : source_(sourceFile), destination_(destinationFile), found_(std::move(wish)) {}

  // Looks at the superelements that are copied. `copied`: result cases of the source. 0, or -1
  // after a report or when the user broke off.
  [[nodiscard]] int run(std::span<const CopiedPair> pairs, const std::set<int>& copied);

  LoadsFound& found() { return found_; }

 private:
  using Pair = EqualLoads::Pair;
  bool findKnown(const std::set<int>& copied);
  void keepKnown() const;
  int compare(const Pair& pair);
  int readSource();
  int findEqual();
  int findSameForces();
  int readNames();
  // Load cases that result cases of the source name, and no superelement of it has.
  int findAbsent();
  bool hasLoadsElsewhere() const;
  int readThere();

  int source_, destination_;
  LoadsFound found_;
  std::vector<Pair> all_;
  bool isAnyThere_ = false;  // of them, in the source
  EqualLoads equal_{source_, destination_};
  bool lacksLoads_ = false;  // results refer to some, which only the destination has
  std::map<int, std::string> names_, namesThere_;  // of load cases, once they matter
};

}  // namespace quandel
