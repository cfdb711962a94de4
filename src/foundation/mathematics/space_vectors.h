// space_vectors.h: sums and products of vectors in space.
#pragma once
#include <array>
#include <cmath>
#include <type_traits>

namespace quandel {

// An alias of std::array, so argument-dependent lookup does not search quandel: code outside the
// namespace must bring the operators in itself.
template <typename T>
using SpaceVector = std::array<T, 3>;

template <typename T>
SpaceVector<T> operator+(const SpaceVector<T>& a, const SpaceVector<T>& b) {
  return {a[0] + b[0], a[1] + b[1], a[2] + b[2]};
}
template <typename T>
SpaceVector<T> operator-(const SpaceVector<T>& a, const SpaceVector<T>& b) {
  return {a[0] - b[0], a[1] - b[1], a[2] - b[2]};
}
// The factor takes no part in deducing T, so a float vector can be multiplied by a double or an
// int.
template <typename T>
SpaceVector<T> operator*(const SpaceVector<T>& a, std::type_identity_t<T> factor) {
  return {a[0] * factor, a[1] * factor, a[2] * factor};
}
template <typename T>
T dot(const SpaceVector<T>& a, const SpaceVector<T>& b) {
  return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}
template <typename T>
SpaceVector<T> cross(const SpaceVector<T>& a, const SpaceVector<T>& b) {
  // The x axis times the y axis gives the z axis.
  return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}
template <typename T>
T length(const SpaceVector<T>& a) {
  // hypot does not overflow midway where a sum of squares would.
  return std::hypot(a[0], a[1], a[2]);
}
template <typename T>
SpaceVector<T> unit(const SpaceVector<T>& a) {  // of a length above 0
  return a * (1 / length(a));
}

}  // namespace quandel
