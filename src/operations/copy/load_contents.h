// load_contents.h: what load cases consist of, to find equal ones in two files.
#pragma once
#include <cstdint>
#include <map>
#include <vector>

#include "database/results/record_changes.h"
#include "workspace/superelement_access.h"

namespace quandel {

struct LoadContent {
  std::uint64_t records = 0;  // the same for the same records, in any order
  std::uint64_t places = 0;   // for the same kinds of loads on the same nodes and elements
  double size = 0;            // all numbers together
  void add(const LoadContent& further, std::uint64_t superelement);
};
using LoadContents = std::map<int, LoadContent>;  // by load case; those without records are missing

// Whether the loads and waves of a superelement have changed since the last call.
class FollowedLoads {
 public:
  // `withCases`: and the result cases that name them. False: they may have changed.
  bool follow(int file, int superelement, bool withCases = false);

 private:
  std::vector<FollowedGroup> groups_;
};
// Of one superelement. It may be missing. They are kept for the next command.
[[nodiscard]] ServiceStatus findLoadContents(int file, int superelement,
                                             const LoadContents*& contents);

// Load cases of two files that may be the same.
struct LoadPair {
  int source = 0, there = 0;
  bool areEqual = true;
};
enum class LoadPart { Loads, ForcesOfWave };
// Compares them, record by record, in a superelement of each file: numbers may differ by rounding,
// up to 1E-5.
[[nodiscard]] ServiceStatus compareLoads(int sourceFile, int sourceSuperelement,
                                         int destinationFile, int destinationSuperelement,
                                         std::vector<LoadPair>& pairs,
                                         LoadPart part = LoadPart::Loads);

}  // namespace quandel
