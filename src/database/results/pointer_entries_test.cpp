/*
 * Checks the arithmetic of the layout and then one set of entries through its whole life: filled
 * backwards, rearranged, partly dropped and moved. Each step of the second test builds on what the
 * one before left behind, so their order matters.
 */
#include "database/results/pointer_entries.h"

#include <gtest/gtest.h>

namespace quandel {
namespace {

void put(PointerEntries& entries, std::int64_t entry, std::int64_t record) {
  entries.add(PointerEntries::pageOf(entry)).entries[PointerEntries::placeOf(entry)] = record;
}
std::int64_t get(PointerEntries& entries, std::int64_t entry) {
  const PointerEntries::Page* page = entries.find(PointerEntries::pageOf(entry));
  return page == nullptr ? 0 : page->entries[PointerEntries::placeOf(entry)];
}

TEST(PointerEntriesTest, TheLastReferenceRunsFastest) {
  const TableLayout layout{5, 7};
  EXPECT_EQ(layout.entry({1, 1, 1}), 1);
  EXPECT_EQ(layout.entry({2, 3, 4}), (5 + 2) * 7 + 4);
  EXPECT_EQ(layout.references((5 + 2) * 7 + 4), (References{2, 3, 4}));
  EXPECT_EQ(layout.references(5 * 7), (References{1, 5, 7}));
}

TEST(PointerEntriesTest, EntriesKeepTheirReferencesWhenTheRoomGrows) {
  PointerEntries entries;
  entries.layout = {3, 2};
  for (std::int64_t i = 40; i >= 1; --i) {  // backwards: pages are not made in order
    for (std::int64_t j = 1; j <= 3; ++j) put(entries, entries.layout.entry({i, j, 2}), 10 * i + j);
  }
  entries.arrange({1000, 9});
  EXPECT_EQ(get(entries, entries.layout.entry({40, 3, 2})), 403);
  EXPECT_EQ(get(entries, entries.layout.entry({1, 1, 2})), 11);
  EXPECT_EQ(get(entries, entries.layout.entry({1, 1, 1})), 0);
  // The 27 places of a row may straddle a page border, so 40 rows take at most two pages each.
  EXPECT_LE(entries.pageCount(), 80u) << "rows of 9000 entries, of which 27 are used";
  // Row 1 lies wholly in page 0, so the search from page 1 must come to row 2, whose entry 9002 is
  // in page 140.
  EXPECT_EQ(entries.nextPage(1), PointerEntries::pageOf(entries.layout.entry({2, 1, 2})));
  EXPECT_EQ(entries.nextPage(PointerEntries::pageOf(400000)), -1);

  PointerEntries::Page& saved = std::next(entries.pages().begin(), 5)->second;
  // arrange has marked all pages as changed; this one alone is made to look saved.
  saved.changed = false;
  const std::int64_t dropped = saved.number;
  entries.dropUnchanged();
  EXPECT_EQ(entries.find(dropped), nullptr);
  EXPECT_EQ(get(entries, entries.layout.entry({40, 3, 2})), 403);

  // The room of dropped pages is used again; what is moved elsewhere lives on.
  put(entries, entries.layout.entry({900, 1, 1}), 9);
  PointerEntries moved = std::move(entries);
  // The move copies the shortcut to the last page, which now belongs to `moved`; the assignment
  // resets it before `entries` is used again.
  entries = {};
  put(entries, 1, 7);
  EXPECT_EQ(get(moved, moved.layout.entry({900, 1, 1})), 9);
  EXPECT_EQ(get(moved, moved.layout.entry({40, 3, 2})), 403);
  EXPECT_EQ(get(entries, 1), 7);
}

}  // namespace
}  // namespace quandel
