// load_set_supports.h: supports that stand in the load sets of a neutral file. The model holds them
// in all its load cases.
#pragma once
#include <cstdint>
#include <map>
#include <set>
#include <utility>
#include <vector>

namespace quandel {

class ReadState;

class LoadSetSupports {
 public:
  void addSet(int loadSet) { sets_.insert(loadSet); }  // one that has supports
  bool areAny() const { return !sets_.empty(); }
  // NODE: internal. Supports that the node has in every load set don't come here.
  void add(int loadSet, int node, int freedom) {
    held_[{node, freedom}].push_back(static_cast<std::int16_t>(loadSet));
  }
  bool contains(int node, int freedom) const { return held_.contains({node, freedom}); }
  // A displacement other than 0: the degree of freedom is not just held.
  void addMoved(int node, int freedom) { moved_.insert({node, freedom}); }
  bool isMoved(int node, int freedom) const { return moved_.contains({node, freedom}); }

  // At the end of the file: names and counts the degrees of freedom that some of the sets hold and
  // others do not. A set without any supports takes those of the others.
  void tell(ReadState& state);

 private:
  std::set<int> sets_;
  std::set<std::pair<int, int>> moved_;
  std::map<std::pair<int, int>, std::vector<std::int16_t>> held_;  // the load sets
};

}  // namespace quandel
