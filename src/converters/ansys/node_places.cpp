#include "converters/ansys/node_places.h"

#include <charconv>

namespace quandel {

WrittenPlace writtenPlace(const Vector3& place) {
  WrittenPlace written{};
  for (std::size_t i = 0; i < 3; ++i) {
    char digits[24];
    const auto end =
        std::to_chars(digits, digits + sizeof digits, place[i], std::chars_format::scientific, 5);
    (void)std::from_chars(digits, end.ptr, written[i]);
    written[i] += 0.0F;  // no -0
  }
  return written;
}

}  // namespace quandel
