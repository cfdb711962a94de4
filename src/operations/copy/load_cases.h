// load_cases.h: the load cases of a superelement or of a whole file, whichever records tell them.
#pragma once
#include <map>
#include <vector>

#include "kiftool/result_records.h"

namespace quandel {

class LoadCases {
 public:
  // Takes over those of the input file's current superelement. 0, or a negative status.
  [[nodiscard]] int addStored();

  bool has(int number) const { return cases_.contains(number); }
  int highest() const { return cases_.empty() ? 0 : cases_.rbegin()->first; }
  // By their numbers, with the attributes that those of waves have.
  const std::map<int, std::vector<CaseAttribute>>& all() const { return cases_; }
  // The highest occurrence of an attribute, 0 without any.
  int highestOccurrence(int attribute) const;

 private:
  std::map<int, std::vector<CaseAttribute>> cases_;
};

}  // namespace quandel
