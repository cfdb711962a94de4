// free_areas.h: the free areas inside a data base file, found at once by size and by neighbour.
//
// A request takes its words from the smallest area that has enough, so that the large ones stay for
// those that need them. The areas stand in numbered entries, a new one in the first that is empty.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <queue>
#include <set>
#include <utility>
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
  bool isEmpty() const { return places_.empty(); }
  std::size_t count() const { return places_.size(); }
  void add(FreeArea area);
  // The start of an area of this length, which is free no longer; 0 when none has it.
  std::int64_t take(std::int64_t length);
  // Takes the first words of the area that begins there; false when it has less, or none does.
  bool takeAt(std::int64_t start, std::int64_t length);
  FreeArea largest() const;  // an empty one when there is none
  std::int64_t largestRoom() const { return sizes_.empty() ? 0 : sizes_.rbegin()->first; }
  // Whether some of these words are free already.
  bool overlaps(FreeArea area) const;
  // The areas that touch this one leave the list; answers all of them as one.
  FreeArea joinNeighbours(FreeArea area);
  const std::vector<FreeArea>& entries() const { return entries_; }
  std::vector<FreeArea> sorted() const;  // from the lowest on

 private:
  using Places = std::map<std::int64_t, std::size_t>;             // entry numbers by START
  using Sizes = std::set<std::pair<std::int64_t, std::int64_t>>;  // usable length and START
  void removeEntry(Places::iterator place);
  void takeStart(Places::iterator place, std::int64_t length);
  std::pair<std::int64_t, std::int64_t> sizeOf(FreeArea area) const;

  std::int64_t lowest_ = 1;
  std::vector<FreeArea> entries_;
  Places places_;
  Sizes sizes_;
  std::priority_queue<std::size_t, std::vector<std::size_t>, std::greater<>> emptyEntries_;
};

}  // namespace quandel
