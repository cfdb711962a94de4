// pointer_entries.h: the entries of a pointer table in memory.
//
// They lie in pages, of which only those in use take room, so that one high reference value costs
// little. Room along the second and third reference grows by doubling: the place of an entry here
// is not its place on the file until the table is saved.
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <unordered_map>
#include <utility>
#include <vector>

#include "platform/piece_allocator.h"

namespace quandel {

// Reference values, each from 1. A group without references has the record's sequence number first.
using References = std::array<std::int64_t, 3>;

// How entries follow each other: the last reference runs fastest.
struct TableLayout {
  std::int64_t second = 1;  // room along the second reference
  std::int64_t third = 1;
  std::int64_t entry(const References& at) const {
    return ((at[0] - 1) * second + at[1] - 1) * third + at[2];
  }
  References references(std::int64_t entry) const {
    const std::int64_t row = (entry - 1) / third;
    return {row / second + 1, row % second + 1, (entry - 1) % third + 1};
  }
  friend bool operator==(const TableLayout&, const TableLayout&) = default;
};

class PointerEntries {
 public:
  static constexpr std::int64_t pageLength = 64;
  struct Page {
    std::int64_t number = 0;  // page n holds the entries n x 64 + 1 and on
    bool changed = false;     // the file does not have it: see change
    std::array<std::int64_t, pageLength> entries{};
  };
  static constexpr std::int64_t pageOf(std::int64_t entry) { return (entry - 1) / pageLength; }
  static constexpr std::size_t placeOf(std::int64_t entry) {
    return static_cast<std::size_t>((entry - 1) % pageLength);
  }

  TableLayout layout;
  bool complete = true;  // what is not here is 0; else it stands in the table on the file

  PointerEntries() = default;
  PointerEntries(PointerEntries&&) = default;
  PointerEntries& operator=(PointerEntries&&) = default;

  // The page, null when it is not here.
  Page* find(std::int64_t number) {
    return lastFound_ != nullptr && lastFound_->number == number ? lastFound_ : search(number);
  }
  Page& add(std::int64_t number);
  // The first page here at or behind `number`, -1 when there is none.
  std::int64_t nextPage(std::int64_t number) const;
  std::size_t pageCount() const { return pages_.size(); }
  std::int64_t count() const;  // entries that are here and not 0
  using Pages = std::map<std::int64_t, Page, std::less<>,
                         PieceAllocator<std::pair<const std::int64_t, Page>>>;
  Pages& pages() { return pages_; }  // in the order of the table
  // Marks a page, or all, as what the file does not have.
  void change(Page& page) {
    if (page.changed) return;
    page.changed = true;
    changed_.push_back(page.number);
  }
  void changeAll();
  // Calls `write` with each changed page, in the order of the table; those for which it answers
  // true are on the file now.
  template <class Write>
  void writeChanged(Write write);
  void dropUnchanged();
  void arrange(TableLayout wanted);  // moves all entries; the table must be complete
  void clear() { *this = {}; }

 private:
  Page* search(std::int64_t number);

  Pages pages_;
  std::unordered_map<std::int64_t, Page*> places_;  // the same pages, found at once
  Page* lastFound_ = nullptr;
  std::vector<std::int64_t> changed_;  // the numbers of the changed pages
};

template <class Write>
void PointerEntries::writeChanged(Write write) {
  std::ranges::sort(changed_);
  std::erase_if(changed_, [&](std::int64_t number) {
    Page* page = find(number);
    if (page != nullptr && write(*page)) page->changed = false;
    return page == nullptr || !page->changed;
  });
}

}  // namespace quandel
