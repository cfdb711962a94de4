// record_block.h: many records of a data group at once, so that two files take turns seldom.
#pragma once
#include <algorithm>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "database/results/result_status.h"
#include "kiftool/whole_record.h"
#include "workspace/superelement_access.h"

namespace quandel {

template <class Number>
class RecordBlock {
 public:
  // The next records of a group of the input file, whose reading position SFIR73 has set.
  ServiceStatus read(std::string_view group) {
    constexpr std::size_t numbersOfBlock = 1 << 20;
    numbers_.clear();
    ends_ = {0};
    std::string name(group);
    while (numbers_.size() < numbersOfBlock) {
      int length = 0;
      const ReadStatus read = readWhole(family(), name, buffer_, length);
      if (read.status == endOfDataGroup) {
        isLast_ = true;
        return {};
      }
      if (read.status != 0) return {read.status, read.routine};
      numbers_.insert(numbers_.end(), buffer_.begin(), buffer_.begin() + std::max(length, 0));
      ends_.push_back(numbers_.size());
    }
    return {};
  }
  bool isLast() const { return isLast_; }
  std::size_t size() const { return ends_.size() - 1; }
  std::span<Number> record(std::size_t i) {
    return std::span(numbers_).subspan(ends_[i], ends_[i + 1] - ends_[i]);
  }

 private:
  static const ReadingFamily<Number>& family() {
    if constexpr (std::is_same_v<Number, double>) {
      return doubleReading;
    } else {
      return baseReading;
    }
  }

  std::vector<Number> numbers_, buffer_;
  std::vector<std::size_t> ends_{0};
  bool isLast_ = false;
};

}  // namespace quandel
