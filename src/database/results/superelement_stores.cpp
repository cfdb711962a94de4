/*
 * Leads from the reference of a superelement to the headers of its groups: a key in the head of
 * the file has the position of a store, and the store lists the headers. The keys of a file are
 * read once into `known` and serve until the version of the head changes; whoever adds or turns a
 * key here updates that list or renews the head. A key needs the position of its store, so the
 * store is written first. The storage error is shared by all calls and is cleared wherever a
 * failure only means that something is not there. The last functions compare an old and a new
 * store to find the keys of a model that was replaced.
 */
#include "database/results/superelement_stores.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <string>

#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/space_allocation.h"
#include "database/storage/word_transfer.h"

namespace quandel {
namespace {

constexpr int storeCode = 1;  // one reference: the group's position
// A chain with more packets than this, those of RESULTS and IEXT not counted, is taken as damaged
// even when its end was found.
constexpr std::int64_t mostOtherPackets = 1000;

// --- the keys in the head of the file -------------------------------------------------------

struct KnownKeys {
  std::map<std::int64_t, KeyList> files;
};
KnownKeys known;

// The block of a key behind its length.
std::array<std::int32_t, 4> keyBlock(std::int64_t file, int reference, IntegerPosition store) {
  std::array<std::int32_t, 4> block{reference};
  if (MDIP02(file) == 1) {
    block[1] = static_cast<std::int32_t>(store.value);
  } else {
    // Field 2 here is field 3 in readAll, where the block still has its length in front.
    setWideField(block, 2, store.value);
  }
  return block;
}

// Earlier versions have saved the hierarchy of an old results file as superelement 0. It is that of
// the top one, which needs none when it is the only one and has its data beside.
void takeOldHierarchy(KeyList& list) {
  // Only the first key is looked at; a reference 0 further back stays as it is.
  if (list.keys.empty() || list.keys.front().reference != 0) return;
  list.keys.front().reference = topSuperelement;
  if (list.places.contains(topSuperelement)) {
    // The packet of the dropped key stays in the head; its block is noted as free.
    list.free = list.keys.front().block;
    list.keys.erase(list.keys.begin());
  }
  // Erasing has shifted the indexes, so all places are made anew. Keys 0, 1, 4 become 1, 4 with
  // places 0 and 1; keys 0, 4 become 1, 4 as well, but with the store of 0.
  list.places.clear();
  for (const SuperelementKey& key : list.keys)
    list.places.emplace(key.reference, list.places.size());
}

KeyList readAll(std::int64_t file) {
  KeyList list;
  const HeadChain chain = readHeadChain(file);
  std::int64_t others = 0;
  list.last = chain.last;
  list.end = headEnd(file, chain);
  for (const HeadPacket& packet : chain.packets) {
    if (packet.keyword != "RESULTS") {
      others += packet.keyword != "IEXT";
      continue;
    }
    std::vector<std::int32_t> block;
    // The keys found so far are kept, so a search for one of them still succeeds; for others the
    // state says that nothing is known.
    if (!readHeadBlock(file, packet, block)) {
      list.last = packet;
      list.state = HeadState::NotRead;
      return list;
    }
    // Length, reference and two half words for the position are the least that a key needs.
    if (block.size() < 4) continue;
    // The first packet of a reference wins. Of several repeated ones, the last is remembered as
    // free.
    if (!list.places.emplace(block[1], list.keys.size()).second) {
      list.free = packet.block;
      continue;
    }
    list.keys.push_back({block[1],
                         IntegerPosition(MDIP02(file) == 1 ? block[2] : wideField(block, 3)),
                         packet.block, packet});
  }
  takeOldHierarchy(list);
  // A failure in reading outweighs damage: NotRead is not kept by keysOf and so leads to another
  // try, while Damaged is kept.
  if (storageFailed()) {
    list.state = HeadState::NotRead;
  } else if (!chain.complete || others > mostOtherPackets) {
    list.state = HeadState::Damaged;
  }
  return list;
}

std::int64_t headVersion(std::int64_t fileNumber) {
  const MdFileEntry* file = mdFile(fileNumber);
  return file == nullptr ? 0 : file->headVersion;
}

KeyList& keysOf(std::int64_t file) {
  // Version 0 stands for a list that may not be used again: the file is not in the table, or its
  // head could not be read. Such a list is read afresh at each call.
  KeyList& list = known.files[file];
  const std::int64_t version = headVersion(file);
  if (version != 0 && list.version == version) return list;
  list = readAll(file);
  list.version = list.state == HeadState::NotRead ? 0 : version;
  return list;
}

}  // namespace

const KeyList& readKeys(std::int64_t file) {
  const KeyList& list = keysOf(file);
  clearStorageError();  // what cannot be read is no key
  return list;
}

HeadState findKey(std::int64_t file, int reference, bool takeFirst, SuperelementKey& key) {
  key = {};
  // With an earlier failure pending, an absent key would prove nothing.
  if (storageFailed()) return HeadState::NotRead;
  const KeyList& list = keysOf(file);
  // Set even when the key is not found, so that the caller knows where the search ended.
  key.last = list.last;
  const auto found = list.places.find(reference);
  // Good with block 0 means that there is surely no such key; any other state means that it may
  // exist where the chain could not be followed.
  if (takeFirst ? list.keys.empty() : found == list.places.end()) return list.state;
  key = list.keys[takeFirst ? 0 : found->second];
  clearStorageError();  // what lies behind it does not matter
  return HeadState::Good;
}

void turnKey(std::int64_t file, HalfWordPosition block, int reference, IntegerPosition store,
             bool isFirst) {
  const std::array<std::int32_t, 4> contents = keyBlock(file, reference, store);
  // One behind the block's start, so that the length stays as it is.
  HalfWordPosition at = block + 1;
  MAWS02(file, at, std::ssize(contents), contents);
  KeyList& list = known.files[file];
  const auto place = list.places.find(reference);
  // The list can be corrected in place only when it is current and the key turned is the one it
  // finds. Otherwise, as when a free block gets a new reference, other keys may be found from now
  // on and the head is renewed.
  if (isFirst && list.version == headVersion(file) && place != list.places.end()) {
    list.keys[place->second].store = store;
  } else {
    renewHead(file);
  }
}

bool addKey(std::int64_t file, int reference, IntegerPosition store) {
  KeyList& list = keysOf(file);
  const std::array<std::int32_t, 4> contents = keyBlock(file, reference, store);
  // Eight half words: four in front of the contents and the four of keyBlock.
  constexpr std::int64_t length = 4 + std::int64_t{contents.size()};
  const HalfWordPosition at = nextHeadPacket(file, length, list.end);
  if (!at || !writeLastHeadPacket(file, at, "RESULTS", contents)) return false;
  HeadPacket packet;
  // Read back for the position of its block, which turnKey needs later.
  if (!readHeadPacket(file, at, packet)) return false;
  // The reference must not have a key yet: emplace would keep the old place while the list grew by
  // a key that no search finds.
  list.places.emplace(reference, list.keys.size());
  list.keys.push_back({reference, store, packet.block, packet});
  list.end.start = packet.next();
  list.last.start = packet.next();
  // Writing the packet may have changed the version. Taking it over keeps the list, which already
  // has the new key, from being read again.
  list.version = headVersion(file);
  return true;
}

// --- header stores --------------------------------------------------------------------------

TableHeader storeHeader(IntegerPosition at, std::int64_t groups) {
  // Allocated and used extents are equal, for a store is written whole. With one group the table
  // begins 8 words behind `at`.
  return {std::string(storeName),
          storeCode,
          {groups},
          {groups},
          at + headerLength(storeCode, {groups})};
}

IntegerPosition writeStore(std::int64_t fileNumber, int reference,
                           std::span<const std::int64_t> headers) {
  const std::int64_t groups = std::ssize(headers);
  std::int64_t file = fileNumber;
  const IntegerPosition at = IAMI03(file, tableAreaLength(storeCode, {groups}));
  if (storageFailed() || !at) return {};
  clearStorageError();  // what is positive is a warning
  const TableHeader header = storeHeader(at, groups);
  if (!writeTableHeader(fileNumber, at, header)) return {};
  // Entry 0, which other tables with one reference do not count, has the superelement. Group k has
  // its header in entry k.
  std::vector<std::int64_t> entries{reference};
  entries.insert(entries.end(), headers.begin(), headers.end());
  IntegerPosition table = header.IPTAB;
  MAWI02(fileNumber, table, std::ssize(entries), entries);
  return storageFailed() ? IntegerPosition() : at;
}

void releaseStore(std::int64_t file, IntegerPosition at) {
  TableHeader header;
  // The name is checked so that a position which leads elsewhere does not give back the space of
  // something else.
  if (!at || readTableHeader(file, at, header) != HeaderState::Good || header.name != storeName)
    return;
  REMI03(file, at, tableAreaLength(header.code, header.allocated));
}

bool readStore(std::int64_t file, IntegerPosition at, std::vector<std::int64_t>& headers) {
  headers.clear();
  TableHeader store;
  if (!at || readTableHeader(file, at, store) != HeaderState::Good || store.name != storeName) {
    clearStorageError();
    return false;
  }
  headers.resize(store.used[0]);
  // Passes over entry 0, the superelement.
  IntegerPosition table = store.IPTAB + 1;
  MARI02(file, table, std::ssize(headers), headers);
  const bool isRead = !storageFailed();
  clearStorageError();
  if (!isRead) headers.clear();
  // Entries that are no positions drop out, so an index into the result need not be the number of
  // the entry.
  std::erase_if(headers, [](std::int64_t header) { return header <= 0; });
  return isRead;
}

bool canSelectFirst(std::int64_t file) {
  SuperelementKey key;
  std::vector<std::int64_t> headers;
  // An empty list is Good, too; only the block tells that a key was found.
  const bool isFound = findKey(file, 0, true, key) == HeadState::Good && key.block;
  const bool isSound = isFound && readStore(file, key.store, headers) &&
                       std::ranges::all_of(headers, [&](std::int64_t at) {
                         TableHeader header;
                         const HeaderState state =
                             readTableHeader(file, IntegerPosition(at), header);
                         // A damaged header is accepted as long as its name can be told; one that
                         // cannot be read at all rules the selection out.
                         return state != HeaderState::NotRead &&
                                (state != HeaderState::Damaged || !header.name.empty());
                       });
  clearStorageError();
  return isSound;
}

// --- what another model has left ------------------------------------------------------------

namespace {

enum class Found { Yes, No, Unknown };  // Unknown: some header cannot be read

// The stored group of this name among those with these headers.
Found findStored(std::int64_t file, std::span<const std::int64_t> headers, std::string_view name,
                 DataGroup& group) {
  Found found = Found::No;
  for (const std::int64_t header : headers) {
    if (header == 0) continue;  // a group of another superelement
    TableHeader stored;
    const IntegerPosition at(header);
    const HeaderState state = readTableHeader(file, at, stored);
    clearStorageError();
    // The search goes on, since a later header may still have the name. Only when none has does
    // the unreadable one make the answer uncertain.
    if (state != HeaderState::Good) found = Found::Unknown;
    if (state != HeaderState::Good || stored.name != name) continue;
    group.name = stored.name;
    group.IFTAB = file;
    useStoredTable(group, at, stored);
    return Found::Yes;
  }
  return found;
}

// The third number of a record, which is the type of a superelement in HIERARCH as in IDENT; 0 when
// there is none, -1 when it cannot be read.
int typeOf(DataGroup& group, int reference) {
  std::array<float, 3> numbers{};
  // A group without references has its record in entry 1; otherwise the reference leads to the
  // entry, and 0 means that it lies outside the table.
  const std::int64_t entry = group.references() == 0 ? 1 : entryNumber(group, {reference, 0, 0});
  const std::int64_t record = entry == 0 ? 0 : readEntry(group, entry);
  const bool isRead = record > 0 && readNumbers(group, record, 1, std::span<float>(numbers));
  clearStorageError();
  return isRead ? nearestInteger(numbers[2]) : record > 0 ? -1 : 0;
}

}  // namespace

int identifiedType(std::int64_t file, IntegerPosition store) {
  DataGroup identification;
  std::vector<std::int64_t> headers;
  (void)readStore(file, store, headers);
  const Found found = findStored(file, headers, "IDENT", identification);
  return found == Found::Yes ? typeOf(identification, 1) : 0;
}

std::vector<SuperelementKey> keysOfFormerModel(std::int64_t file, int reference,
                                               std::span<const std::int64_t> headers,
                                               std::span<const std::int64_t> former) {
  // The usual answer, without a look at each header: the model is the former one.
  const auto isOwn = [](std::int64_t header) { return header != 0; };
  // `headers` may hold zeros for groups of others, `former` has none: {120, 0, 340} equals {120,
  // 340}. The order counts as well.
  if (std::ranges::equal(headers | std::views::filter(isOwn), former)) return {};
  DataGroup hierarchy, formerHierarchy;
  const Found present = findStored(file, headers, "HIERARCH", hierarchy);
  std::vector<SuperelementKey> keys;
  // Keys are given up only when it is certain that the old hierarchy was there and is no longer
  // the present one.
  if (present == Found::Unknown ||
      findStored(file, former, "HIERARCH", formerHierarchy) != Found::Yes ||
      hierarchy.header == formerHierarchy.header)
    return keys;
  for (const SuperelementKey& key : readKeys(file).keys) {
    if (key.reference == reference) continue;
    const int type = present == Found::Yes ? typeOf(hierarchy, key.reference) : 0;
    const int stored = identifiedType(file, key.store);
    // Type 0, not in the new hierarchy, gives the key up; so does 9 against a stored 4. When
    // either type is unknown, as with -1 or a store without IDENT, the key stays.
    if (type == 0 || (type > 0 && stored > 0 && stored != type)) keys.push_back(key);
  }
  return keys;
}

}  // namespace quandel
