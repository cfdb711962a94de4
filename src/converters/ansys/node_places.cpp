/*
 * Rounds places of nodes to the digits that a command carries, and tells whether these still fit a
 * node. PlaceDigits takes its limit from NODDAT when it is constructed, so the nodes have to be
 * stored before.
 */
#include "converters/ansys/node_places.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

#include "converters/ansys/node_store.h"
#include "foundation/mathematics/space_vectors.h"

namespace quandel {

WrittenPlace writtenPlace(const Vector3& place) {
  WrittenPlace written{};
  for (std::size_t i = 0; i < 3; ++i) {
    char digits[24];
    // Five decimals behind the leading digit: 123456.7 becomes 1.23457e+05 and is read back as
    // 123457.
    const auto end =
        std::to_chars(digits, digits + sizeof digits, place[i], std::chars_format::scientific, 5);
    (void)std::from_chars(digits, end.ptr, written[i]);
    written[i] += 0.0F;  // no -0
  }
  return written;
}

PlaceDigits::PlaceDigits() {
  constexpr float ofItsSize = 0.0001F;
  Vector3 least{}, most{};
  bool isFirst = true;
  for (const AnsysNode& node : NODDAT) {
    if (std::exchange(isFirst, false)) least = most = node.place;
    for (std::size_t i = 0; i < 3; ++i) {
      least[i] = std::min(least[i], node.place[i]);
      most[i] = std::max(most[i], node.place[i]);
    }
  }
  // A ten-thousandth of the largest extent: 0.01 for a model 100 long, where leaving out 0.3 would
  // be too much.
  mostLeftOut_ = ofItsSize * std::ranges::max(most - least);
}

bool PlaceDigits::areEnough(const Vector3& place) const {
  const WrittenPlace written = writtenPlace(place);
  return std::ranges::equal(written, place, [this](float digits, float value) {
    return std::abs(digits - value) <= mostLeftOut_;
  });
}

}  // namespace quandel
