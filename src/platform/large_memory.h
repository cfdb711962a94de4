// large_memory.h: memory for large tables. It is zero, only what is touched takes room, and the
// system may give it in large pages, which are much cheaper to touch first and to reach at random.
#pragma once
#include <cstddef>
#include <new>
#include <utility>

namespace quandel {

// Throws std::bad_alloc when the address space is used up.
void* takeLargeMemory(std::size_t bytes);
void giveLargeMemoryBack(void* memory, std::size_t bytes);

// For containers of which some grow large.
template <class T>
struct LargeAllocator {
  using value_type = T;
  LargeAllocator() = default;
  template <class U>
  LargeAllocator(const LargeAllocator<U>&) {}

  static constexpr std::size_t smallest = std::size_t{1} << 20;  // bytes that are worth it
  T* allocate(std::size_t count) {
    const std::size_t bytes = count * sizeof(T);
    return static_cast<T*>(bytes < smallest ? ::operator new(bytes) : takeLargeMemory(bytes));
  }
  void deallocate(T* memory, std::size_t count) {
    const std::size_t bytes = count * sizeof(T);
    bytes < smallest ? ::operator delete(memory) : giveLargeMemoryBack(memory, bytes);
  }
  friend bool operator==(const LargeAllocator&, const LargeAllocator&) { return true; }
};

// An array of numbers that stays as large as it was made.
template <class Number>
class LargeArray {
 public:
  LargeArray() = default;
  explicit LargeArray(std::size_t count)
      : numbers_(count == 0 ? nullptr
                            : static_cast<Number*>(takeLargeMemory(count * sizeof(Number)))),
        count_(count) {}
  ~LargeArray() {
    if (numbers_ != nullptr) giveLargeMemoryBack(numbers_, count_ * sizeof(Number));
  }
  LargeArray(LargeArray&& other) noexcept { *this = std::move(other); }
  LargeArray& operator=(LargeArray&& other) noexcept {
    std::swap(numbers_, other.numbers_);
    std::swap(count_, other.count_);
    return *this;
  }
  Number* data() const { return numbers_; }
  std::size_t size() const { return count_; }

 private:
  Number* numbers_ = nullptr;
  std::size_t count_ = 0;
};

}  // namespace quandel
