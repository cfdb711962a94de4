// growable_store.h: the work stores of the ANSYS converter: records of one kind in the order in
// which they arrived, found by a key at once.
//
// Positions count from 1. A key met twice finds its first record. The record of key k at position k
// needs no index entry, so that densely numbered models pay nothing. Records stay where they are
// until the next append: don't keep a pointer across one.
#pragma once
#include <algorithm>
#include <cstdint>
#include <new>
#include <stdexcept>
#include <string_view>
#include <utility>
#include <vector>

#include "converters/ansys/shared_state.h"
#include "foundation/messages/message_library.h"
#include "platform/large_memory.h"

namespace quandel {

constexpr int outOfMemory = -7001;  // the only status of a store that ends a reading

// One key of two numbers.
constexpr std::int64_t pairKey(int first, int second) {
  return static_cast<std::int64_t>(first) * (std::int64_t{1} << 32) +
         static_cast<std::int64_t>(static_cast<std::uint32_t>(second));
}

// Positions by key; the first position entered for a key stays.
class KeyIndex {
 public:
  void clear();
  void insert(std::int64_t key, int position);
  int find(std::int64_t key) const;  // 0: none

 private:
  struct Entry {
    std::int64_t key = 0;
    int position = 0;  // 0: free
  };
  std::size_t placeOf(std::int64_t key) const;  // of its entry, or of the free one it would take
  using Entries = std::vector<Entry, LargeAllocator<Entry>>;
  Entries entries_;  // a power of 2 of them, at most half in use
  std::size_t used_ = 0;
};

// A record with a key() is found by it; the key must not change while the record is in the store.
template <class Record>
class GrowableStore {
 public:
  explicit constexpr GrowableStore(std::string_view name) : name_(name) {}  // as ANMERR has it

  // Empties the store and makes room. Answers 0 or outOfMemory, which ANMERR has told.
  [[nodiscard]] int allocate(std::string_view routine, long long capacity) {
    release();
    return reserve(routine, capacity);
  }
  void release() {
    Records().swap(records_);
    index_.clear();
    highestNumber_ = 0;
  }

  // The record becomes the last one. Answers 0, or outOfMemory: then nothing was stored, and ANMERR
  // and the store's own `limit` message have told it.
  [[nodiscard]] int append(std::string_view routine, std::string_view limit, Record record) {
    if (records_.size() == records_.capacity()) {
      const int status = reserve(routine, std::max<long long>(16, 2 * records_.size()));
      if (status != 0) {
        say(asError, limit);
        return status;
      }
    }
    records_.push_back(std::move(record));
    if constexpr (requires { record.number; }) {
      highestNumber_ = std::max(highestNumber_, records_.back().number);
    }
    if constexpr (requires { record.key(); }) {
      const std::int64_t key = records_.back().key();
      if (key != count()) index_.insert(key, count());
    }
    return 0;
  }

  template <class Condition>
  void removeIf(Condition condition) {  // the others keep their order
    std::erase_if(records_, condition);
    index_.clear();
    for (int position = 1; position <= count(); ++position) {
      const std::int64_t key = (*this)[position].key();
      if (key != position) index_.insert(key, position);
    }
  }

  int highestNumber() const { return highestNumber_; }  // of records with a `number`; at least 0
  int count() const { return records_.size(); }
  // Position 1 to count.
  Record& operator[](int position) { return records_[position - 1]; }
  const Record& operator[](int position) const { return records_[position - 1]; }
  auto begin() { return records_.begin(); }
  auto end() { return records_.end(); }
  auto begin() const { return records_.begin(); }
  auto end() const { return records_.end(); }

  // The position of the first record with a key, 0: none.
  int position(std::int64_t key) const {
    if (key >= 1 && key <= count() && (*this)[key].key() == key) return key;
    return index_.find(key);
  }
  Record* find(std::int64_t key) {
    const int place = position(key);
    return place == 0 ? nullptr : &(*this)[place];
  }

 private:
  using Records = std::vector<Record, LargeAllocator<Record>>;
  int reserve(std::string_view routine, long long capacity) {
    try {
      records_.reserve(std::max(0LL, capacity));
      return 0;
    } catch (const std::bad_alloc&) {
    } catch (const std::length_error&) {
    }
    ANMERR(routine, name_, capacity, outOfMemory);
    return outOfMemory;
  }

  std::string_view name_;
  Records records_;
  KeyIndex index_;
  int highestNumber_ = 0;
};

}  // namespace quandel
