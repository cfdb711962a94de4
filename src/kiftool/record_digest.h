// record_digest.h: a number that stands for a record, to find equal ones.
#pragma once
#include <cstdint>
#include <span>
#include <string_view>

namespace quandel {

// Of two records that differ it is another one. What is missing at the end is 0.
std::uint64_t digestOf(std::string_view name, std::span<const float> record);

}  // namespace quandel
