// digests.h: numbers by which texts and records are known again without keeping them.
#pragma once
#include <cstdint>
#include <string_view>

namespace quandel {

// A number that has nothing in common with that of a value beside it: sums of them tell sets apart
// whatever their order.
constexpr std::uint64_t mixed(std::uint64_t value) {
  value = (value ^ (value >> 30)) * 0xbf58476d1ce4e5b9U;
  value = (value ^ (value >> 27)) * 0x94d049bb133111ebU;
  return value ^ (value >> 31);
}

constexpr std::uint64_t digestOfText(std::string_view text) {
  constexpr std::uint64_t basis = 14695981039346656037U, prime = 1099511628211U;
  std::uint64_t sum = basis;
  for (const char c : text) sum = (sum ^ static_cast<unsigned char>(c)) * prime;
  return sum;
}

}  // namespace quandel
