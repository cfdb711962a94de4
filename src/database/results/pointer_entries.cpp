#include "database/results/pointer_entries.h"

#include <algorithm>

namespace quandel {

PointerEntries::Page* PointerEntries::search(std::int64_t number) {
  const auto found = places_.find(number);
  if (found == places_.end()) return nullptr;
  lastFound_ = found->second;
  return &pages_[lastFound_];
}

PointerEntries::Page& PointerEntries::add(std::int64_t number) {
  if (Page* page = find(number)) return *page;
  sorted_ = sorted_ && (pages_.empty() || pages_.back().number < number);
  lastFound_ = pages_.size();
  places_.emplace(number, lastFound_);
  return pages_.emplace_back(Page{number, false, {}});
}

std::int64_t PointerEntries::nextPage(std::int64_t number) {
  if (find(number) != nullptr) return number;
  const std::span<Page> pages = inOrder();
  const auto next = std::ranges::lower_bound(pages, number, {}, &Page::number);
  return next == pages.end() ? -1 : next->number;
}

std::span<PointerEntries::Page> PointerEntries::inOrder() {
  if (!sorted_) {
    std::ranges::sort(pages_, {}, &Page::number);
    renumber();
  }
  return pages_;
}

void PointerEntries::dropUnchanged() {
  std::erase_if(pages_, [](const Page& page) { return !page.changed; });
  pages_.shrink_to_fit();
  renumber();
}

void PointerEntries::renumber() {
  places_.clear();
  for (std::size_t place = 0; place < pages_.size(); ++place) places_.emplace(pages_[place].number, place);
  lastFound_ = 0;
  sorted_ = std::ranges::is_sorted(pages_, {}, &Page::number);
}

void PointerEntries::arrange(TableLayout wanted) {
  if (wanted == layout) return;
  PointerEntries arranged;
  arranged.layout = wanted;
  for (const Page& page : inOrder()) {
    for (std::int64_t i = 0; i < pageLength; ++i) {
      const std::int64_t record = page.entries[static_cast<std::size_t>(i)];
      if (record == 0) continue;
      const std::int64_t entry = wanted.entry(layout.references(page.number * pageLength + i + 1));
      Page& target = arranged.add(pageOf(entry));
      target.entries[static_cast<std::size_t>((entry - 1) % pageLength)] = record;
      target.changed = true;
    }
  }
  *this = std::move(arranged);
}

}  // namespace quandel
