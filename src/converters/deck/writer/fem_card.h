// fem_card.h: records of the written model. A card has a name in columns 1-8 and four numbers of 16
// columns; a longer record goes on over cards without a name.
#pragma once
#include <array>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

namespace quandel::deck {

enum class LastCard { filled, open };  // filled up with zeros; open: nothing follows the last value
void putCards(std::string_view name, std::span<const double> numbers, LastCard last);

// The numbers of a record from its fields, behind its length.
class RecordNumbers {
 public:
  template <class Fields>
  explicit RecordNumbers(const Fields& fields) {
    Fields::inOrder(fields, *this);
    numbers_[0] = numbers_.size();
  }
  std::span<const double> withLength() const { return numbers_; }
  std::span<const double> withoutLength() const { return withLength().subspan(1); }

  // What the fields call.
  template <class... Fields>
  void operator()(const Fields&... fields) {
    (take(fields), ...);
  }
  void unused(std::size_t count = 1) { numbers_.insert(numbers_.end(), count, 0.0); }
  template <class Value>
  void count(const std::vector<Value>& list) {
    take(list.size());
  }
  template <class Value>
  void list(const std::vector<Value>& list) {
    numbers_.insert(numbers_.end(), list.begin(), list.end());
  }
  template <class Value>
  void list(const std::vector<Value>& list, std::size_t size) {  // 0 for those that it lacks
    if (size == 0) return;
    this->list(list);
    if (list.size() < size) unused(size - list.size());
  }
  template <class Value>
  void rest(const std::vector<Value>& list) {
    this->list(list);
  }

 private:
  template <class Value>
  void take(const Value& value) {
    if constexpr (std::is_arithmetic_v<Value>) {
      numbers_.push_back(value);
    } else {
      numbers_.insert(numbers_.end(), value.begin(), value.end());
    }
  }

  std::vector<double> numbers_{0.0};
};

// One record from its fields, which fem_records.h has.
template <class Fields>
void putRecord(const Fields& fields, LastCard last = LastCard::filled) {
  putCards(Fields::datatype, RecordNumbers(fields).withoutLength(), last);
}
// One of variable length: it tells its length first.
template <class Fields>
void putCounted(const Fields& fields) {
  putCards(Fields::datatype, RecordNumbers(fields).withLength(), LastCard::open);
}

// A TD record: `first` (4 as a rule), the number of what is named, 100 + the length of the name, 0;
// then a line with as much of the name as fits in `width` columns with a blank behind it.
void putNamed(std::string_view record, int number, std::string_view name, int width, int first = 4);

}  // namespace quandel::deck
