// word_checksum.h: tells whether words of a file are those that were written.
#pragma once
#include <cstdint>
#include <span>

namespace quandel {

// Stored in change files and in heads: it must stay the same.
std::uint64_t wordChecksum(std::span<const std::int64_t> words);

}  // namespace quandel
