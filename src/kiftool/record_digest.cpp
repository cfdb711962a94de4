/*
 * Mixes a record's name and numbers into one 64-bit value, leaving out the leading length and
 * zeros at the end.
 */
#include "kiftool/record_digest.h"

#include <bit>

#include "foundation/mathematics/digests.h"

namespace quandel {

std::uint64_t digestOf(std::string_view name, std::span<const float> record) {
  if (!record.empty()) record = record.subspan(1);  // how many there are
  while (!record.empty() && record.back() == 0) record = record.first(record.size() - 1);
  std::uint64_t digest = record.size();
  for (const char c : name) digest = mixed(digest + static_cast<unsigned char>(c));
  // Adding 0 turns -0 into 0, so both give the same digest.
  for (const float number : record)
    digest = mixed(digest + std::bit_cast<std::uint32_t>(number + 0.0F));
  return digest;
}

}  // namespace quandel
