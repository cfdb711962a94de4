#include "platform/large_memory.h"

#include <cstdint>

#include <sys/mman.h>

namespace quandel {
namespace {

constexpr std::size_t largePage = std::size_t{2} << 20;

constexpr std::size_t wholePages(std::size_t bytes) {
  return (bytes + largePage - 1) / largePage * largePage;
}

}  // namespace

void* takeLargeMemory(std::size_t bytes) {
  // Room for one page more, so that the memory can begin where a large page does.
  const std::size_t size = wholePages(bytes);
  if (size < bytes) throw std::bad_alloc();
  void* const taken = mmap(nullptr, size + largePage, PROT_READ | PROT_WRITE,
                           MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
  if (taken == MAP_FAILED) throw std::bad_alloc();
  const std::size_t before =
      (largePage - reinterpret_cast<std::uintptr_t>(taken) % largePage) % largePage;
  char* const memory = static_cast<char*>(taken) + before;
  if (before > 0) (void)munmap(taken, before);
  (void)munmap(memory + size, largePage - before);
  (void)madvise(memory, size, MADV_HUGEPAGE);  // a wish: small pages do as well
  return memory;
}

void giveLargeMemoryBack(void* memory, std::size_t bytes) {
  (void)munmap(memory, wholePages(bytes));
}

}  // namespace quandel
