#include "database/storage/free_areas.h"

#include <algorithm>

namespace quandel {

void FreeAreaList::clear(std::int64_t lowest) {
  *this = {};
  lowest_ = lowest;
}

void FreeAreaList::noteRoom(std::size_t entry) {
  if (room_.size() < 2 * entries_.size()) {
    std::size_t leaves = 16;
    while (leaves < entries_.size()) leaves *= 2;
    room_.assign(2 * leaves, 0);
    for (std::size_t i = 0; i < entries_.size(); ++i) {
      room_[leaves + i] = entries_[i].END - std::max(entries_[i].START, lowest_);
    }
    for (std::size_t node = leaves - 1; node > 0; --node) {
      room_[node] = std::max(room_[2 * node], room_[2 * node + 1]);
    }
    return;
  }
  std::size_t node = room_.size() / 2 + entry;
  room_[node] = entries_[entry].END - std::max(entries_[entry].START, lowest_);
  for (node /= 2; node > 0; node /= 2) {
    const std::int64_t most = std::max(room_[2 * node], room_[2 * node + 1]);
    if (room_[node] == most) break;
    room_[node] = most;
  }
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
  noteRoom(entry);
}

void FreeAreaList::removeEntry(Places::iterator place) {
  const std::size_t entry = place->second;
  entries_[entry] = {};
  emptyEntries_.push(entry);
  places_.erase(place);
  noteRoom(entry);
}

std::int64_t FreeAreaList::take(std::int64_t length) {
  if (length <= 0 || room_.empty() || room_[1] < length) return 0;
  std::size_t node = 1;
  while (node < room_.size() / 2) node = room_[2 * node] >= length ? 2 * node : 2 * node + 1;
  const std::size_t entry = node - room_.size() / 2;
  FreeArea& area = entries_[entry];
  const auto place = places_.find(area.START);
  const bool fromStart = area.START >= lowest_;
  const std::int64_t taken = fromStart ? area.START : area.END - length;
  if (area.length() == length) {
    removeEntry(place);
  } else if (fromStart) {
    auto moved = places_.extract(place);
    moved.key() = area.START += length;
    places_.insert(std::move(moved));
    noteRoom(entry);
  } else {
    area.END = taken;
    noteRoom(entry);
  }
  return taken;
}

FreeArea FreeAreaList::largest() const {
  if (room_.empty() || room_[1] <= 0) return {};
  std::size_t node = 1;
  while (node < room_.size() / 2) node = room_[2 * node] == room_[node] ? 2 * node : 2 * node + 1;
  return entries_[node - room_.size() / 2];
}

FreeArea FreeAreaList::takeHighest() {
  if (places_.empty()) return {};
  const auto last = std::prev(places_.end());
  const FreeArea area = entries_[last->second];
  removeEntry(last);
  return area;
}

bool FreeAreaList::overlaps(FreeArea area) const {
  const auto behind = places_.lower_bound(area.END);  // areas from here on begin behind it
  return behind != places_.begin() && entries_[std::prev(behind)->second].END > area.START;
}

FreeArea FreeAreaList::joinNeighbours(FreeArea area) {
  auto above = places_.lower_bound(area.END);
  if (above != places_.begin()) {
    const auto below = std::prev(above);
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
