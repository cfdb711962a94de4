// loads_found.h: finds out for the plan of COPY which loads and waves both files have.
#pragma once

#include "operations/copy/copy_plan.h"

namespace quandel {

class LoadSearch {
 public:
  LoadSearch(int SRCF, int DSTF) : source_(SRCF), destination_(DSTF) {}

  // Looks for the loads of a superelement in one of the destination. 0, or negative after a report
  // or when the user broke off.
  [[nodiscard]] int compare(int SRCSUP, int DSTSUP);
  // Only what the source has: 0, or negative after a report.
  [[nodiscard]] int readSource(int SRCSUP);
  // When all are seen: what is taken in the destination. False after a report.
  [[nodiscard]] bool readTaken();

  const LoadsFound& found() const { return found_; }

 private:
  // Load cases that result cases of the source name, and no superelement of it has.
  [[nodiscard]] int findAbsent();

  int source_, destination_;
  LoadsFound found_;
  std::set<int> loads_;  // of the source
};

}  // namespace quandel
