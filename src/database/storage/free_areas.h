// free_areas.h: the free areas inside a data base file, found at once by size and by neighbour.
//
// They stand in numbered entries. A new area takes the first empty entry, and a request takes its
// words from the first entry that has enough.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <queue>
#include <vector>

namespace quandel {

struct FreeArea {
  std::int64_t START = 0;  // file words; 0: an empty entry that may be reused
  std::int64_t END = 0;    // exclusive
  std::int64_t length() const { return END - START; }
};

class FreeAreaList {
 public:
  // No areas; none will be handed out below `lowest`.
  void clear(std::int64_t lowest);
  void add(FreeArea area);
  // The start of an area of this length, which is free no longer; 0 when no entry has it.
  std::int64_t take(std::int64_t length);
  // The area that lies highest leaves the list; an empty one when there is none.
  FreeArea takeHighest();
  FreeArea largest() const;  // an empty one when there is none
  // Whether some of these words are free already.
  bool overlaps(FreeArea area) const;
  // The areas that touch this one leave the list; answers all of them as one.
  FreeArea joinNeighbours(FreeArea area);
  const std::vector<FreeArea>& entries() const { return entries_; }

 private:
  using Places = std::map<std::int64_t, std::size_t>;  // entry numbers by START
  void removeEntry(Places::iterator place);
  void noteRoom(std::size_t entry);

  std::int64_t lowest_ = 1;
  std::vector<FreeArea> entries_;
  Places places_;
  std::priority_queue<std::size_t, std::vector<std::size_t>, std::greater<>> emptyEntries_;
  // A binary tree over the entries: node n has the larger room of the nodes 2n and 2n + 1, and the
  // leaves are its second half.
  std::vector<std::int64_t> room_;
};

}  // namespace quandel
