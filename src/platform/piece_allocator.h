// piece_allocator.h: memory for the nodes of a map, cut from large pieces: asking the system for
// each node is a good part of the time of large pointer tables.
#pragma once
#include <algorithm>
#include <cstddef>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/large_memory.h"

namespace quandel {

// Each container has pieces of its own; they are given back with it, not with its nodes.
template <class T>
class PieceAllocator {
 public:
  using value_type = T;
  using propagate_on_container_move_assignment = std::true_type;
  using propagate_on_container_swap = std::true_type;

  PieceAllocator() = default;
  template <class Other>
  PieceAllocator(const PieceAllocator<Other>&) {}

  T* allocate(std::size_t count) {
    if (count != 1) return std::allocator<T>().allocate(count);
    if (pieces_ == nullptr) pieces_ = std::make_shared<Pieces>();
    return reinterpret_cast<T*>(pieces_->take());
  }
  void deallocate(T* node, std::size_t count) {
    if (count != 1) return std::allocator<T>().deallocate(node, count);
    pieces_->giveBack(reinterpret_cast<Slot*>(node));
  }
  friend bool operator==(const PieceAllocator& one, const PieceAllocator& other) {
    return one.pieces_ == other.pieces_;
  }

 private:
  union Slot {
    Slot* next;  // that is free, too
    alignas(T) std::byte node[sizeof(T)];
  };

  class Pieces {
   public:
    Pieces() = default;
    Pieces(const Pieces&) = delete;
    Pieces& operator=(const Pieces&) = delete;
    ~Pieces() {
      for (const auto& [slots, count] : all_) LargeAllocator<Slot>().deallocate(slots, count);
    }
    Slot* take() {
      if (free_ != nullptr) return std::exchange(free_, free_->next);
      if (used_ == count_) addPiece();
      return all_.back().first + used_++;
    }
    void giveBack(Slot* slot) {
      slot->next = free_;
      free_ = slot;
    }

   private:
    void addPiece() {  // small tables need little, and large ones fill large pages of the system
      constexpr std::size_t most = std::max<std::size_t>((std::size_t{2} << 20) / sizeof(Slot), 4);
      const std::size_t twice = std::max<std::size_t>(2 * count_, 4);
      const std::size_t count = twice > most / 2 ? most : twice;
      all_.emplace_back(LargeAllocator<Slot>().allocate(count), count);
      count_ = count;
      used_ = 0;
    }

    std::vector<std::pair<Slot*, std::size_t>> all_;
    std::size_t count_ = 0, used_ = 0;  // of the last piece
    Slot* free_ = nullptr;
  };

  std::shared_ptr<Pieces> pieces_;
};

}  // namespace quandel
