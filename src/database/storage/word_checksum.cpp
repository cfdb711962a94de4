#include "database/storage/word_checksum.h"

#include <array>

namespace quandel {

std::uint64_t wordChecksum(std::span<const std::int64_t> words) {
  constexpr std::uint64_t factor = 0x9E3779B97F4A7C15;
  // Four sums side by side: the processor works on them at the same time.
  std::array<std::uint64_t, 4> sums{1, 2, 3, 4};
  std::size_t i = 0;
  for (; i + 4 <= words.size(); i += 4) {
    for (std::size_t k = 0; k < 4; ++k) {
      const std::uint64_t mixed = (sums[k] ^ static_cast<std::uint64_t>(words[i + k])) * factor;
      sums[k] = mixed ^ mixed >> 29;
    }
  }
  std::uint64_t sum = words.size();
  for (; i < words.size(); ++i) sum = (sum ^ static_cast<std::uint64_t>(words[i])) * factor;
  for (const std::uint64_t part : sums) {
    sum = (sum ^ part) * factor;
    sum ^= sum >> 32;
  }
  return sum;
}

}  // namespace quandel
