// load_cases.h: the load cases of a superelement or of a whole file, whichever records tell them.
#pragma once
#include <cstdint>
#include <map>
#include <span>
#include <string_view>
#include <unordered_map>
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

// The load records of a superelement, to find those that another file has as well.
class LoadRecords {
 public:
  // Takes over those of the input file's current superelement. 0, or a negative status.
  [[nodiscard]] int addStored();

  bool empty() const { return counts_.empty(); }
  // Whether a record with the same numbers is there; each stands for one other.
  bool take(std::string_view datatype, std::span<const float> record);

 private:
  std::unordered_map<std::uint64_t, int> counts_;
};

// Where the loads of one superelement stand in another one: OFFSET is what their load-case numbers
// have become greater by, -1 when they are not all there. 0, or a negative status after a report.
[[nodiscard]] int findLoads(int SRCF, int SRCSUP, int DSTF, int DSTSUP, int& OFFSET);

}  // namespace quandel
