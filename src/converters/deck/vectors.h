// vectors.h: sums and products of vectors in space.
#pragma once
#include <cmath>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Adds, scales and multiplies vectors of three components in single precision, each result a new
// value.
inline Vector operator+(const Vector& a, const Vector& b) {
  return {a[0] + b[0], a[1] + b[1], a[2] + b[2]};
}
inline Vector operator-(const Vector& a, const Vector& b) {
  return {a[0] - b[0], a[1] - b[1], a[2] - b[2]};
}
inline Vector operator*(const Vector& a, float factor) {
  return {a[0] * factor, a[1] * factor, a[2] * factor};
}
inline float dot(const Vector& a, const Vector& b) {
  return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}
// The order counts: {1,0,0} with {0,1,0} gives {0,0,1}, swapped {0,0,-1}.
inline Vector cross(const Vector& a, const Vector& b) {
  return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}
inline float length(const Vector& a) { return std::hypot(a[0], a[1], a[2]); }
// A zero vector would give 1/0 times 0, which is no number.
inline Vector unit(const Vector& a) { return a * (1.0F / length(a)); }  // of a length above 0

}  // namespace quandel::deck
