/*
 * Keeps the free areas in two indexes over one vector of entries: places_ finds an area by its
 * start, sizes_ by its usable length. The three must change together, and a size key has to be
 * computed from the old bounds before these change. A released area goes through joinNeighbours
 * before add, so that touching areas become one; take and takeAt cut words off again.
 */
#include "database/storage/free_areas.h"

#include <algorithm>

namespace quandel {

void FreeAreaList::clear(std::int64_t lowest) {
  *this = {};
  // Set after the reset, which puts back the default of 1.
  lowest_ = lowest;
}

std::pair<std::int64_t, std::int64_t> FreeAreaList::sizeOf(FreeArea area) const {
  // Words below lowest_ do not count: with lowest_ 100, {95, 120} has 20 usable words and {10, 90}
  // has -10, which no request can find.
  return {area.END - std::max(area.START, lowest_), area.START};
}

void FreeAreaList::add(FreeArea area) {
  std::size_t entry = entries_.size();
  if (emptyEntries_.empty()) {
    entries_.push_back(area);
  } else {
    entry = emptyEntries_.top();
    emptyEntries_.pop();
    entries_[entry] = area;
  }
  places_.emplace(area.START, entry);
  sizes_.insert(sizeOf(area));
}

void FreeAreaList::removeEntry(Places::iterator place) {
  const std::size_t entry = place->second;
  sizes_.erase(sizeOf(entries_[entry]));
  entries_[entry] = {};
  emptyEntries_.push(entry);
  places_.erase(place);
}

std::int64_t FreeAreaList::take(std::int64_t length) {
  const auto size = length <= 0 ? sizes_.end() : sizes_.lower_bound({length, 0});
  if (size == sizes_.end()) return 0;
  const auto place = places_.find(size->second);
  FreeArea& area = entries_[place->second];
  if (area.START >= lowest_) {
    const std::int64_t taken = area.START;
    takeStart(place, length);
    return taken;
  }
  sizes_.erase(size);
  // The area begins below lowest_, so its words come from the end: {95, 120} less 15 answers 105
  // and keeps its start, and with it its key in places_.
  area.END -= length;
  sizes_.insert(sizeOf(area));
  return area.END;
}

void FreeAreaList::takeStart(Places::iterator place, std::int64_t length) {
  FreeArea& area = entries_[place->second];
  if (area.length() == length) return removeEntry(place);
  auto size = sizes_.extract(sizeOf(area));
  auto moved = places_.extract(place);
  moved.key() = area.START += length;
  places_.insert(std::move(moved));
  size.value() = sizeOf(area);
  sizes_.insert(std::move(size));
}

bool FreeAreaList::takeAt(std::int64_t start, std::int64_t length) {
  const auto place = places_.find(start);
  if (place == places_.end() || start < lowest_ || entries_[place->second].length() < length)
    return false;
  takeStart(place, length);
  return true;
}

std::vector<FreeArea> FreeAreaList::sorted() const {
  std::vector<FreeArea> areas;
  areas.reserve(places_.size());
  for (const auto& [start, entry] : places_) areas.push_back(entries_[entry]);
  return areas;
}

FreeArea FreeAreaList::largest() const {
  if (sizes_.empty()) return {};
  return entries_[places_.at(sizes_.rbegin()->second)];
}

bool FreeAreaList::overlaps(FreeArea area) const {
  const auto behind = places_.lower_bound(area.END);  // areas from here on begin behind it
  // The areas are disjoint, so only the last one that begins before area.END can reach into it.
  return behind != places_.begin() && entries_[std::prev(behind)->second].END > area.START;
}

FreeArea FreeAreaList::joinNeighbours(FreeArea area) {
  auto above = places_.lower_bound(area.END);
  if (above != places_.begin()) {
    const auto below = std::prev(above);
    // With {100, 140} and {150, 160} free, {140, 150} becomes {100, 160}. Erasing the lower
    // neighbour leaves the iterator to the upper one valid.
    if (entries_[below->second].END == area.START) {
      area.START = below->first;
      removeEntry(below);
    }
  }
  if (above != places_.end() && above->first == area.END) {
    area.END = entries_[above->second].END;
    removeEntry(above);
  }
  return area;
}

}  // namespace quandel
