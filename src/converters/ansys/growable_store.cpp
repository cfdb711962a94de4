/*
 * A hash table from keys to positions, in which a key whose place is taken moves on to the next
 * free one.
 */
#include "converters/ansys/growable_store.h"

namespace quandel {

void KeyIndex::clear() {
  Entries().swap(entries_);
  used_ = 0;
}

// The table must not be empty, and needs a free entry for the search to end; insert sees to both.
std::size_t KeyIndex::placeOf(std::int64_t key) const {
  const std::size_t mask = entries_.size() - 1;
  // Neighbouring keys must not stand in one row: the product's upper half depends on all of them.
  std::size_t place = (static_cast<std::uint64_t>(key) * 0x9E3779B97F4A7C15ULL) >> 32 & mask;
  while (entries_[place].position != 0 && entries_[place].key != key) place = (place + 1) & mask;
  return place;
}

void KeyIndex::insert(std::int64_t key, int position) {
  // Grows before half is exceeded: the 33rd key turns 64 entries into 128.
  if (2 * (used_ + 1) > entries_.size()) {
    Entries before(std::max<std::size_t>(64, 2 * entries_.size()));
    before.swap(entries_);
    for (const Entry& entry : before) {
      if (entry.position != 0) entries_[placeOf(entry.key)] = entry;
    }
  }
  Entry& entry = entries_[placeOf(key)];
  if (entry.position != 0) return;
  entry = {key, position};
  ++used_;
}

int KeyIndex::find(std::int64_t key) const {
  return entries_.empty() ? 0 : entries_[placeOf(key)].position;
}

}  // namespace quandel
