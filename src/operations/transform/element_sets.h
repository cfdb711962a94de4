// element_sets.h: the elements of a named set of the current superelement.
#pragma once
#include <string_view>
#include <vector>

namespace quandel {

enum ElementSetStatus : int { setUnreadable = 1, noSet = 1, noElementThere = 2, endOfSet = 3 };

// ISET 0: finds the element set SETNAME and returns its number; 1 when there is none, or after a
// report when the sets cannot be read. ISET above 0: MEMBER returns the internal number of the
// element at place IPOS, from 1; 2 there is none at that place, 3 the set ends before it, 1 after a
// report when it cannot be read.
[[nodiscard]] int TRSETS(std::string_view SETNAME, int& ISET, int IPOS, int& MEMBER);

// The record that TRSETS has read last. It is given up whenever a set is looked up.
struct ElementSetWalk {
  int set = 0, record = 0;
  int before = 0;            // members of the records in front of it
  std::vector<int> members;  // of this one
};
extern ElementSetWalk ELEMENTSETWALK;

}  // namespace quandel
