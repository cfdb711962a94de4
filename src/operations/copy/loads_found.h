// loads_found.h: finds out for the plan of COPY which loads and waves both files have.
#pragma once

#include <string>

#include "operations/copy/load_contents.h"
#include "operations/copy/load_plan.h"

namespace quandel {

class LoadSearch {
 public:
  LoadSearch(int SRCF, int DSTF) : source_(SRCF), destination_(DSTF) {}

  // Looks at a superelement of the source and the one that gets its data. 0, or negative after a
  // report.
  [[nodiscard]] int compare(int SRCSUP, int DSTSUP);
  // When all are seen: what the source has here already, and what is taken. Negative as above, or
  // when the user broke off.
  [[nodiscard]] int finish();

  LoadsFound& found() { return found_; }

 private:
  struct Pair {
    int source = 0, destination = 0;
  };
  int readSource();
  void findCandidates();
  int findEqual();
  int readNames();
  // Load cases that result cases of the source name, and no superelement of it has.
  int findAbsent();

  int source_, destination_;
  LoadsFound found_;
  std::vector<Pair> pairs_;                        // whose source has loads
  LoadContents contents_, there_;                  // of these together
  std::vector<LoadPair> uncertain_;                // they may differ by rounding
  std::map<int, std::string> names_, namesThere_;  // of load cases, once they matter
};

}  // namespace quandel
