/*
 * Gives access to the pointer table of a group, whose entries lead to its records, without needing
 * all of it in memory. Entries count from 1 and lie in pages; a page is read when one of its
 * entries is first wanted, changed in memory and written back by writeChangedPages. Until
 * `complete` is set, a page that memory lacks may still be on the file, and afterwards it has no
 * entries. Pages can be read singly only while the layout in memory is that of the file, so
 * makeRoom reads the whole table before it arranges the entries anew.
 */
#include "database/results/table_entries.h"

#include <algorithm>
#include <vector>

#include "database/results/record_changes.h"
#include "database/results/result_status.h"
#include "database/results/table_header.h"
#include "database/storage/word_transfer.h"

namespace quandel {

namespace {
constexpr std::int64_t pageLength = PointerEntries::pageLength;
}

// The first extent is not part of the layout, so a table can grow in it without any entry changing
// its number. Extents {10, 4, 3} give {4, 3}, and references (2, 1, 1) are entry 13. A missing or
// empty dimension counts as 1.
TableLayout exactLayout(const DataGroup& group, const References& extent) {
  const auto room = [&](std::size_t reference) {
    return dimensions(group) >= reference ? std::max<std::int64_t>(extent[reference - 1], 1) : 1;
  };
  return {room(2), room(3)};
}

std::int64_t entriesOnFile(const DataGroup& group) {
  return group.header ? tableEntries(group.NRTAB, group.extentsOnFile) : 0;
}

bool liesAsOnFile(const DataGroup& group) {
  return group.header && group.entries.layout == exactLayout(group, group.extentsOnFile);
}

void writeChangedPages(DataGroup& group) {
  const std::int64_t entries = entriesOnFile(group);
  group.entries.writeChanged([&](const PointerEntries::Page& page) {
    const std::int64_t before = page.number * pageLength;
    // False leaves the page unwritten: there is no room for it on the file as long as the extents
    // there do not reach it.
    if (storageFailed() || before >= entries) return false;
    // Page 0 starts with entry 1, which lies one behind IPTAB, the place of entry 0.
    IntegerPosition at = group.IPTAB + (before + 1);
    MAWI02(group.IFTAB, at, std::min(pageLength, entries - before), page.entries);
    return !storageFailed();
  });
}

namespace {

// Pages of one table that are kept while the file has them, too.
constexpr std::size_t mostCachedPages = 1 << 16;

// Gives memory back that a large table takes: what the file has is read again.
void forgetPages(DataGroup& group) {
  // With another layout the file has the entries under other numbers, and a dropped page could not
  // be read back.
  if (!liesAsOnFile(group)) return;
  group.entries.dropUnchanged();
  group.entries.complete = false;
}
// The same when one is read or filled in no order.
void limitPages(DataGroup& group) {
  // Acts at 65535 pages, at 131071 and so on. When changed pages cannot be dropped, the next
  // attempt waits for another 65536 pages instead of coming with each one.
  if (group.entries.pageCount() % mostCachedPages == mostCachedPages - 1) forgetPages(group);
}

enum class Keep { All, Limited };

// The page of the table, read from the file when it must be; null when it holds nothing.
PointerEntries::Page* page(DataGroup& group, std::int64_t number, Keep keep = Keep::Limited) {
  if (PointerEntries::Page* found = group.entries.find(number)) return found;
  const std::int64_t before = number * pageLength,
                     count = std::min(pageLength, entriesOnFile(group) - before);
  // Null without a storage error means a page without entries; after a failed read it means
  // nothing, so callers that go on must ask storageFailed.
  if (group.entries.complete || count <= 0) return nullptr;
  PointerEntries::Page read{number, false, {}};
  IntegerPosition at = group.IPTAB + (before + 1);
  MARI02(group.IFTAB, at, count, read.entries);
  if (storageFailed()) return nullptr;
  // Done before the new page is added, so that this one is not dropped. Pages found earlier may
  // go, so no pointer to them may be kept across a call.
  if (keep == Keep::Limited) limitPages(group);
  return &(group.entries.add(number) = read);
}

// The first page from `number` on with entries up to `last` that are not 0 on the file, -1 when
// there is none. Reads more at a time while it finds nothing.
std::int64_t nextPageOnFile(const DataGroup& group, std::int64_t number, std::int64_t last) {
  constexpr std::int64_t mostRead = 64 * pageLength;
  const std::int64_t entries = std::min(entriesOnFile(group), last);
  std::vector<std::int64_t> part;
  for (std::int64_t before = number * pageLength, count = pageLength; before < entries;) {
    count = std::min(count, entries - before);
    part.resize(count);
    IntegerPosition at = group.IPTAB + (before + 1);
    MARI02(group.IFTAB, at, count, part);
    if (storageFailed()) return -1;
    const auto used = std::ranges::find_if(part, [](std::int64_t record) { return record != 0; });
    // The index of the entry, counted from 0, divided by the page length gives the page.
    if (used != part.end()) return (before + (used - part.begin())) / pageLength;
    before += count;
    if (count >= mostRead) {
      // After a long stretch of zeros, the gap up to the next integer written on the file is
      // passed over. Rounding down keeps to the start of a page, and the maximum keeps the search
      // from going back.
      const std::int64_t written =
          nextWrittenInteger(group.IFTAB, group.IPTAB + (before + 1)) - group.IPTAB - 1;
      before = std::max(before, written / pageLength * pageLength);
    }
    count = std::min(2 * count, mostRead);
  }
  return -1;
}

// The first page from `number` on that may have entries, in memory or on the file; -1: there is
// none.
std::int64_t nextUsedPage(DataGroup& group, std::int64_t number, std::int64_t last) {
  const std::int64_t inMemory = group.entries.nextPage(number);
  // A page in memory at `number` itself cannot be beaten, so the file is not asked.
  if (group.entries.complete || inMemory == number) return inMemory;
  const std::int64_t onFile = nextPageOnFile(group, number, last);
  // With one of them -1 the maximum is the other; with both it stays -1.
  if (inMemory < 0 || onFile < 0) return std::max(inMemory, onFile);
  return std::min(inMemory, onFile);
}

}  // namespace

bool readWholeTable(DataGroup& group) {
  if (group.entries.complete) return true;
  const std::int64_t last = entriesOnFile(group);
  // Pages in memory are found by page() and not read over, so changes survive. Keep::All prevents
  // pages from being dropped while the table is being completed.
  for (std::int64_t number = 0; (number = nextPageOnFile(group, number, last)) >= 0; ++number) {
    (void)page(group, number, Keep::All);
  }
  if (storageFailed()) return false;
  group.entries.complete = true;
  return true;
}

bool makeRoom(DataGroup& group, const References& wanted) {
  const TableLayout needed = exactLayout(group, wanted), there = group.entries.layout;
  if (needed.second <= there.second && needed.third <= there.third) return true;
  if (!readWholeTable(group)) return false;
  const auto grown = [](std::int64_t is, std::int64_t must) {
    // At least doubles, so that growth in small steps does not arrange the table each time: 4
    // becomes 8 when 5 is needed, and 20 when 20 is.
    return must <= is ? is : std::max(2 * is, must);
  };
  group.entries.arrange({grown(there.second, needed.second), grown(there.third, needed.third)});
  return true;
}

void forgetLargeTable(DataGroup& group) {
  if (group.entries.pageCount() >= mostCachedPages) forgetPages(group);
}

// --- for all routines of this layer ---------------------------------------------------------

std::int64_t entryCount(const DataGroup& group) {
  const References& extent = group.references() > 1 ? tableExtents(group) : group.used;
  if (tableEntries(group.NRTAB, extent) == 0) return 0;
  References last{1, 1, 1};
  std::copy_n(extent.begin(), dimensions(group), last.begin());
  // The entry with the last value of each reference has the highest number; dimensions that the
  // group lacks stay at 1.
  return group.entries.layout.entry(last);
}

std::int64_t entryNumber(const DataGroup& group, const References& references) {
  if (group.references() <= 1)
    return references[0] >= 1 && references[0] <= group.used[0] ? references[0] : 0;
  const References& extent = tableExtents(group);
  References at{1, 1, 1};
  for (std::size_t i = 0; i < dimensions(group); ++i) {
    if (references[i] < 1 || references[i] > extent[i]) return 0;
    at[i] = references[i];
  }
  return group.entries.layout.entry(at);
}

References entryReferences(const DataGroup& group, std::int64_t entry) {
  return group.entries.layout.references(entry);
}

std::int64_t readEntry(DataGroup& group, std::int64_t entry) {
  if (entry < 1) return 0;
  const PointerEntries::Page* found = page(group, PointerEntries::pageOf(entry));
  // A negative entry counts as no record, like 0.
  return found == nullptr
             ? 0
             : std::max<std::int64_t>(found->entries[PointerEntries::placeOf(entry)], 0);
}

std::span<const std::int64_t> entriesInPlace(DataGroup& group, std::int64_t entry) {
  const std::int64_t last = entryCount(group);
  if (entry < 1 || entry > last) return {};
  const PointerEntries::Page* found = page(group, PointerEntries::pageOf(entry));
  if (found == nullptr) return {};
  const auto rest = std::span(found->entries).subspan(PointerEntries::placeOf(entry));
  // Ends with the page or the table, whichever comes first; the caller goes on with another call
  // for the rest. The span holds only until another page is read.
  return rest.first(std::min(std::ssize(rest), last - entry + 1));
}

std::span<std::int64_t> changeableEntries(DataGroup& group, std::int64_t entry) {
  if (entry < 1 || storageFailed()) return {};
  const std::int64_t number = PointerEntries::pageOf(entry);
  PointerEntries::Page* found = page(group, number);
  // Asked again because null may now mean a failed read. Adding an empty page then would later
  // write zeros over the entries on the file.
  if (storageFailed()) return {};
  if (found == nullptr) found = &group.entries.add(number);
  group.entries.change(*found);
  group.headerChanged = true;
  return std::span(found->entries).subspan(PointerEntries::placeOf(entry));
}

void writeEntry(DataGroup& group, std::int64_t entry, std::int64_t record) {
  if (entry < 1 || storageFailed()) return;
  // Called while the entry still has its old record.
  noteChange(group, entry);
  if (const auto entries = changeableEntries(group, entry); !entries.empty())
    entries.front() = record;
}

std::int64_t nextFilledEntry(DataGroup& group, std::int64_t entry, std::int64_t last) {
  last = std::min(last, entryCount(group));
  entry = std::max<std::int64_t>(entry, 1);
  while (entry <= last) {
    const std::int64_t number = PointerEntries::pageOf(entry);
    if (const PointerEntries::Page* found = page(group, number)) {
      for (std::size_t i = PointerEntries::placeOf(entry);
           i < found->entries.size() && entry <= last; ++i, ++entry) {
        if (found->entries[i] > 0) return entry;
      }
    }
    if (storageFailed()) return 0;
    const std::int64_t next = nextUsedPage(group, number + 1, last);
    if (next < 0) return 0;
    // Page n starts with entry n * pageLength + 1; the pages between have no entries and are
    // skipped.
    entry = next * pageLength + 1;
  }
  return 0;
}

std::int64_t lastEntryOf(const DataGroup& group, std::int64_t entry) {
  // All entries with the same first reference lie together. With layout {4, 3} a row has 12, so
  // entry 15 belongs to the row that ends at 24.
  const std::int64_t row = group.entries.layout.second * group.entries.layout.third;
  return (entry - 1) / row * row + row;
}

bool hasRecordsOf(DataGroup& group, std::int64_t reference) {
  // A reference outside the table gives 0 and so has no records.
  const std::int64_t first = entryNumber(group, {reference, 1, 1});
  return first > 0 && nextFilledEntry(group, first, lastEntryOf(group, first)) > 0;
}

}  // namespace quandel
