// names_and_rows.h: what the tables of a deck are made of: names of a fixed width, and rows counted
// from 1 that are found by their name without a search.
#pragma once
#include <array>
#include <cmath>
#include <compare>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "foundation/text/text_fields.h"

namespace quandel::deck {

// A name as a card's columns hold it: padded with blanks to its width, compared in all of it.
template <int width>
class Name {
 public:
  constexpr Name() { characters_.fill(' '); }
  constexpr Name(std::string_view text) : Name() {  // NOLINT: a text is a name
    for (int i = 0; i < width && i < static_cast<int>(text.size()); ++i) characters_[i] = text[i];
  }
  Name(const std::string& text) : Name(std::string_view(text)) {}     // NOLINT
  constexpr Name(const char* text) : Name(std::string_view(text)) {}  // NOLINT

  // The text without its outer blanks at the right or the left edge.
  static Name right(std::string_view text) {
    const std::string_view core = trimmedBoth(text).substr(0, width);
    return Name(std::string(width - core.size(), ' ') + std::string(core));
  }
  static Name left(std::string_view text) { return Name(trimmedBoth(text)); }
  Name left() const { return left(view()); }

  constexpr std::string_view view() const { return {characters_.data(), characters_.size()}; }
  std::string text() const { return std::string(view()); }  // the full width
  std::string_view trimmed() const { return quandel::trimmed(view()); }
  bool blank() const { return isBlank(view()); }

  auto operator<=>(const Name&) const = default;

 private:
  std::array<char, width> characters_;
};

struct NameHash {
  template <int width>
  std::size_t operator()(const Name<width>& name) const {
    return std::hash<std::string_view>()(name.view());
  }
  template <class A, class B>
  std::size_t operator()(const std::pair<A, B>& names) const {
    return (*this)(names.first) * 1000003U ^ (*this)(names.second);
  }
};

// The rows that have a key, in the order in which they were added: for (int row = rows.first(key);
// row != 0; row = rows.next(row)). Keys are names or pairs of names.
template <class Key>
class RowIndex {
 public:
  void add(const Key& key, int row) {  // rows come in ascending order
    if (next_.size() <= static_cast<std::size_t>(row)) next_.resize(row + 1, 0);
    const auto [place, isNew] = ends_.try_emplace(key, row, row);
    if (isNew) return;
    next_[place->second.second] = row;
    place->second.second = row;
  }
  int first(const Key& key) const {  // 0: none
    const auto place = ends_.find(key);
    return place == ends_.end() ? 0 : place->second.first;
  }
  int next(int row) const { return next_.at(row); }  // 0: no further one

 private:
  std::unordered_map<Key, std::pair<int, int>, NameHash> ends_;  // first and last row
  std::vector<int> next_;
};

// Rows by two sizes of theirs, found without going through all of them.
class RowsBySize {
 public:
  void add(float first, float second, int row) {  // rows come in ascending order
    rows_[key(cell(first), cell(second))].push_back(row);
  }
  // The first row for which `fits` holds, among those whose sizes lie within 0.1 of these; 0: none.
  template <class Fits>
  int find(float first, float second, Fits fits) const {
    int found = 0;
    for (int i = -1; i <= 1; ++i) {
      for (int k = -1; k <= 1; ++k) {
        const auto place = rows_.find(key(cell(first) + i, cell(second) + k));
        if (place == rows_.end()) continue;
        for (const int row : place->second) {
          if (found != 0 && row >= found) break;
          if (fits(row)) found = row;
        }
      }
    }
    return found;
  }

 private:
  static std::int64_t cell(float size) {
    constexpr double width = 0.1, largest = 1.0E9;  // anything beyond is in the last cell
    return std::llround(std::fmin(std::fmax(size / width, -largest), largest));
  }
  static std::int64_t key(std::int64_t first, std::int64_t second) {
    return first * 4000000007 + second;
  }

  std::unordered_map<std::int64_t, std::vector<int>> rows_;
};

// Most joints, members, plates ... of a SACS deck.
inline constexpr int mostEntities = 24999;

// Rows counted from 1, as the numbers of nodes, elements and sections are. A row that does not
// exist throws std::out_of_range: check numbers that came from a file first.
template <class Row>
class Table {
 public:
  explicit Table(int limit = mostEntities) : limit_(limit) {}

  // The number of the new row, or 0 when the table is full: then tell the user and stop.
  [[nodiscard]] int add(Row row) {
    if (full()) return 0;
    rows_.push_back(std::move(row));
    return size();
  }
  void removeLast() { rows_.pop_back(); }
  bool full() const { return size() >= limit_; }
  int limit() const { return limit_; }
  int size() const { return rows_.size(); }
  bool empty() const { return rows_.empty(); }
  Row& operator()(int row) { return rows_.at(row - 1); }
  const Row& operator()(int row) const { return rows_.at(row - 1); }
  auto begin() { return rows_.begin(); }
  auto end() { return rows_.end(); }
  auto begin() const { return rows_.begin(); }
  auto end() const { return rows_.end(); }

 private:
  std::vector<Row> rows_;
  int limit_;
};

// A table whose rows are found by one of their fields; that field stays as it was added.
template <class Row, auto key>
class NamedTable : public Table<Row> {
 public:
  using Key = std::remove_cvref_t<decltype(std::declval<Row>().*key)>;
  using Table<Row>::Table;

  [[nodiscard]] int add(Row row) {
    const Key name = row.*key;
    const int number = Table<Row>::add(std::move(row));
    if (number != 0) index_.add(name, number);
    return number;
  }
  void removeLast() = delete;
  int find(const Key& name) const { return index_.first(name); }  // the first such row, 0: none
  int next(int row) const { return index_.next(row); }  // the next one of the same name, 0: none

 private:
  RowIndex<Key> index_;
};

}  // namespace quandel::deck
