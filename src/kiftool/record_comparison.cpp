/*
 * Tells whether two records, or two sets of coordinates, agree but for rounding, and looks up
 * records of another file among those of the current input file. RecordsThere::read sorts the
 * records of one datatype into buckets by keyOf; find goes through a single bucket and leaves the
 * verdict to sameRecord. So whatever sameRecord accepts as equal must get the same key.
 */
#include "kiftool/record_comparison.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>

#include "database/results/read_in_sequence.h"
#include "database/results/result_status.h"
#include "kiftool/record_references.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

// The largest number that is a measure.
float largestMeasure(const Datatype& datatype, std::span<const float> record) {
  float largest = 0;
  for (std::size_t i = 1; i < record.size(); ++i) {
    if (std::abs(record[i]) > largest && !refersAt(datatype, record, i))
      largest = std::abs(record[i]);
  }
  return largest;
}

std::span<const float> withoutZeros(std::span<const float> record) {
  while (!record.empty() && std::bit_cast<std::uint32_t>(record.back()) << 1 == 0)
    record = record.first(record.size() - 1);
  return record;
}

}  // namespace

bool sameRecord(const Datatype* datatype, std::span<const float> one,
                std::span<const float> other) {
  // A measure passes under either limit. 1000 and 1000.005 are the same, as 0.005 is below 1E-5 *
  // 1000; 0 and 0.05 are the same beside a largest measure of 1,000,000, which allows 0.1.
  constexpr float rounding = 1E-5F, noise = 1E-7F;  // beside the number itself, and the largest one
  const bool isExact = datatype == nullptr || datatype->flag2 != 0;
  one = withoutZeros(one);
  other = withoutZeros(other);
  for (std::size_t i = 1; i < std::max(one.size(), other.size()); ++i) {
    const float mine = i < one.size() ? one[i] : 0, its = i < other.size() ? other[i] : 0;
    // Equal bits let identical texts and NaN pass; the comparison of values lets 0 and -0 pass.
    if (std::bit_cast<std::uint32_t>(mine) == std::bit_cast<std::uint32_t>(its) || mine == its)
      continue;
    const float difference = std::abs(mine - its);
    const auto isWithin = [&](float part, float size) { return difference <= part * size; };
    if (isExact || (i < one.size() && refersAt(*datatype, one, i)) ||
        (i < other.size() && refersAt(*datatype, other, i)))
      return false;
    if (!isWithin(rounding, std::max(std::abs(mine), std::abs(its))) &&
        !isWithin(noise, largestMeasure(*datatype, one)))
      return false;
  }
  return true;
}

bool isSamePlace(const std::array<float, 3>& one, const std::array<float, 3>& other) {
  constexpr float rounding = 1.0E-5F;  // of what the largest coordinate is
  float largest = 0, difference = 0;
  for (std::size_t i = 0; i < one.size(); ++i) {
    largest = std::max({largest, std::abs(one[i]), std::abs(other[i])});
    difference = std::max(difference, std::abs(one[i] - other[i]));
  }
  return difference <= rounding * largest;
}

int RecordsThere::read(std::string_view name) {
  datatype_ = datatypeNamed(name);
  std::string group(name);
  int status = SFIR73(group, 0);
  std::vector<float> record;
  for (int length = 0; status == 0;) {
    status = readWhole(baseReading, group, record, length).status;
    if (status != 0) break;
    const auto numbers = std::span<const float>(record).first(std::max(length, 0));
    records_[keyOf(numbers)].emplace_back(numbers.begin(), numbers.end());
    ++count_;
  }
  // The positive statuses that end the reading become 0; only failures stay.
  return std::min(status, 0);
}

bool RecordsThere::find(std::span<const float> record) {
  const auto alike = records_.find(keyOf(record));
  if (alike == records_.end()) return false;
  const auto same = std::ranges::find_if(alike->second, [&](const std::vector<float>& one) {
    return sameRecord(datatype_, one, record);
  });
  if (same == alike->second.end()) return false;
  // Two equal loads need two partners: the first find uses this one up. count_ stays, so isEmpty
  // still tells what was read.
  if (datatype_ != nullptr && datatype_->addsUp) alike->second.erase(same);
  return true;
}

// A datatype without references has a measure there.
int RecordsThere::keyOf(std::span<const float> record) const {
  // Unknown datatypes are compared exactly, so equal records share their first number. A measure
  // as key could round into another bucket, hence 0 for all.
  const bool hasReference = datatype_ == nullptr || !datatype_->keys.empty();
  return hasReference && record.size() > 1 ? nearestInteger(record[1]) : 0;
}

}  // namespace quandel
