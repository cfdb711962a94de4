/*
 * Keeps the entries in an ordered map of pages, with a hash index to find a page by number and a
 * shortcut to the page found last. The map owns the pages while index and shortcut merely point
 * into it, so whatever removes pages has to bring both up to date.
 */
#include "database/results/pointer_entries.h"

#include <utility>

namespace quandel {

PointerEntries::Page* PointerEntries::search(std::int64_t number) {
  const auto found = places_.find(number);
  if (found == places_.end()) return nullptr;
  return lastFound_ = found->second;
}

PointerEntries::Page& PointerEntries::add(std::int64_t number) {
  // For a number that is already here neither insertion changes anything, so the page keeps its
  // entries.
  Page& page = pages_.try_emplace(pages_.end(), number)->second;  // mostly behind the last one
  page.number = number;
  places_.emplace(number, &page);
  lastFound_ = &page;
  return page;
}

std::int64_t PointerEntries::nextPage(std::int64_t number) const {
  const auto next = pages_.lower_bound(number);
  return next == pages_.end() ? -1 : next->first;
}

std::int64_t PointerEntries::count() const {
  std::int64_t filled = 0;
  for (const auto& [number, page] : pages_)
    filled += std::ranges::count_if(page.entries, [](std::int64_t entry) { return entry != 0; });
  return filled;
}

void PointerEntries::changeAll() {
  for (auto& [number, page] : pages_) change(page);
}

void PointerEntries::dropUnchanged() {
  // The index goes first, because its test looks into pages that the next line destroys.
  std::erase_if(places_, [](const auto& place) { return !place.second->changed; });
  std::erase_if(pages_, [](const auto& page) { return !page.second.changed; });
  lastFound_ = nullptr;
}

void PointerEntries::arrange(TableLayout wanted) {
  if (wanted == layout) return;
  PointerEntries arranged;
  arranged.layout = wanted;
  for (const auto& [number, page] : pages_) {
    for (std::size_t i = 0; i < page.entries.size(); ++i) {
      if (page.entries[i] == 0) continue;
      // `before` counts from 0, entries from 1. Page 1, i = 3 gives 67, so entry 68; with layout
      // {3, 2} that is {12, 1, 2}, which {1000, 9} puts at entry 99002.
      const std::int64_t before = number * pageLength + static_cast<std::int64_t>(i);
      const std::int64_t entry = wanted.entry(layout.references(before + 1));
      Page* target = arranged.find(pageOf(entry));
      if (target == nullptr) target = &arranged.add(pageOf(entry));
      target->entries[placeOf(entry)] = page.entries[i];
      arranged.change(*target);
    }
  }
  *this = std::move(arranged);
}

}  // namespace quandel
