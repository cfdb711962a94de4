// segment_loads.h: the loads on a member that was divided go to its segments.
#pragma once
#include <span>
#include <utility>
#include <vector>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Where the loads of each member stand. Those that SEGLOADS adds are only counted: no segment is
// divided again.
class LoadsByMember {
 public:
  explicit LoadsByMember(const DeckModel& model);
  struct Place {
    int loadCase = 0;  // from 1, as the load
    int load = 0;
  };
  const std::vector<Place>& of(int member) const { return places_.at(member); }
  // Makes room for more loads; false, after a message, beyond 4,000,000 of them.
  bool grow(int loads);

 private:
  std::vector<std::vector<Place>> places_;
  int count_ = 0;
};

// The member of the first row SEGMENTS was divided into these rows. Answers -1 beyond the number of
// loads.
[[nodiscard]] int SEGLOADS(DeckModel& MODEL, LoadsByMember& LOADS, std::span<const int> SEGMENTS);

}  // namespace quandel::deck
