// superelement_stores.h: where a data base file has the data groups of each superelement.
//
// A "RESULTS" packet in the head of the file, the key, leads to a store with the positions of the
// groups' headers. docs/result-data-base-file.md has the layout.
#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "database/results/head_packets.h"
#include "database/results/table_header.h"
#include "database/storage/md_file_head.h"

namespace quandel {

inline constexpr std::string_view storeName = "PTAB";

struct SuperelementKey {
  int reference = 0;
  IntegerPosition store;
  HalfWordPosition block;  // of its packet; 0: there is no such key
  HeadPacket last;         // the packet at which the search ended
};

enum class HeadState { Good, NotRead, Damaged };  // Damaged: the chain has no end
// The key of a superelement; `takeFirst`: of whichever comes first.
HeadState findKey(std::int64_t file, int reference, bool takeFirst, SuperelementKey& key);

// The keys of a file. One that repeats an earlier one is free: whoever searches finds the first.
// They are kept as long as nobody else changes the head.
struct KeyList {
  std::vector<SuperelementKey> keys;
  std::unordered_map<int, std::size_t> places;  // by reference
  HalfWordPosition free;                        // the block of a free one, 0 none
  HeadState state = HeadState::Good;
  HeadPacket last;  // the packet at which the reading ended
  HeadEnd end;
  std::int64_t version = 0;  // of the head when it was read
};
const KeyList& readKeys(std::int64_t file);

// Turns the key with this block to a store; `isFirst`: it is the one by which the superelement is
// found.
void turnKey(std::int64_t file, HalfWordPosition block, int reference, IntegerPosition store,
             bool isFirst = false);
// Adds a key. False when there is no room for it, or the chain is damaged.
bool addKey(std::int64_t file, int reference, IntegerPosition store);

// A store that holds so many headers, at this position.
TableHeader storeHeader(IntegerPosition at, std::int64_t groups);
// Writes a store with the header positions of the groups; its own position, 0 on failure.
IntegerPosition writeStore(std::int64_t fileNumber, int reference,
                           std::span<const std::int64_t> headers);
void releaseStore(std::int64_t file, IntegerPosition at);
// Whether the superelement that comes first can be selected, as far as its headers tell. Selects
// and keeps nothing.
bool canSelectFirst(std::int64_t file);
// Where the groups of a store have their headers. False when it cannot be read.
bool readStore(std::int64_t file, IntegerPosition at, std::vector<std::int64_t>& headers);

// The type as which the superelement of a store is identified, 0 unknown.
int identifiedType(std::int64_t file, IntegerPosition store);

// The keys that the saving of superelement `reference` leaves to another model: its hierarchy was
// replaced, and the new one does not know these superelements, or as another type. Those of the
// same type stay, so that a model can be read in steps. `headers`, `former`: those of the
// superelement's new and old store.
std::vector<SuperelementKey> keysOfFormerModel(std::int64_t file, int reference,
                                               std::span<const std::int64_t> headers,
                                               std::span<const std::int64_t> former);

}  // namespace quandel
