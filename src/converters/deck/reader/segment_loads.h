// segment_loads.h: the loads on a member that was divided go to its segments.
#pragma once
#include <span>
#include <utility>
#include <vector>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Where the loads between two joints stand, in the order in which they name them. Loads that
// SEGLOADS adds are only counted: they stand between new joints, which no other member has.
class LoadsByEnds {
 public:
  explicit LoadsByEnds(const DeckModel& MODEL);

  struct Place {
    int loadCase = 0;  // from 1, as the load
    int load = 0;
  };
  std::vector<Place> between(const JointName& A, const JointName& B) const;
  // Makes room for more loads; false, after message 98, beyond 4,000,000 of them.
  bool grow(int loads);

 private:
  RowIndex<std::pair<JointName, JointName>> rows_;
  std::vector<Place> places_;
  int count_ = 0;
};

// The member between the joints A and B now is the rows SEGMENTS, which meet in the joints
// NEWJOINTS. Answers -1 beyond the number of loads.
[[nodiscard]] int SEGLOADS(DeckModel& MODEL, LoadsByEnds& LOADS, const JointName& A,
                           const JointName& B, std::span<const int> SEGMENTS,
                           std::span<const JointName> NEWJOINTS);

}  // namespace quandel::deck
