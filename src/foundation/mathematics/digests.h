// digests.h: numbers by which records are known again without keeping them.
#pragma once
#include <cstdint>

namespace quandel {

// A number that has nothing in common with that of a value beside it: sums of them tell sets apart
// whatever their order.
constexpr std::uint64_t mixed(std::uint64_t value) {
  value = (value ^ (value >> 30)) * 0xbf58476d1ce4e5b9U;
  value = (value ^ (value >> 27)) * 0x94d049bb133111ebU;
  return value ^ (value >> 31);
}

}  // namespace quandel
