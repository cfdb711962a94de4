// copied_names.h: what copied result cases are called.
//
// As in the source; else as the one was called here that they replace, unless it only had the name
// of its load or mode; else as their load. In the source, too, a name that a case has from its load
// is none of its own. Loads may have been replaced before in this run: the names count that they
// had.
#pragma once
#include <span>
#include <string_view>
#include <vector>

#include "operations/copy/copy_plan.h"
#include "operations/copy/result_case_names.h"
#include "operations/loads_of_cases.h"

namespace quandel {

class CopiedNames {
 public:
  // Before anything is copied. `chosenOnes`: of the destination, that get something. -1 after a
  // report.
  [[nodiscard]] int read(int source, std::span<const int> chosenOnes, const ResultCases& casesThere,
                         const std::vector<PlannedCase>& cases);

  // Whether a case of the source has a name of its own.
  bool isOwn(const RDRESREF& one, const CaseName& name) const;
  // That of the replaced case, when it was its own.
  const CaseName& former(std::size_t i) const { return former_[i]; }

 private:
  struct File {
    LoadsOfCases* loads = nullptr;
    LoadNames* names = nullptr;
    const LoadNames* formerNames = nullptr;
    int read(int file);
    std::span<const int> loadsOf(const RDRESREF& one) const;
    bool isOwn(const RDRESREF& one, const CaseName& name, std::span<const int> behind) const;
  };
  File source_;
  std::vector<CaseName> former_;
};

}  // namespace quandel
