/*
 * Packs names into rows of limited width and tells these rows in one or more messages.
 */
#include "operations/copy/named_rows.h"

#include <algorithm>
#include <span>

namespace quandel {

void NamedRows::add(const std::string& name) {
  constexpr std::size_t width = 70;
  if (!rows_.empty()) rows_.back() += between_;
  // The separator already counts for the old row: one of 68 characters with it takes a name of 2
  // more, but not of 3. A name longer than the width gets a row of its own.
  if (rows_.empty() || rows_.back().size() + name.size() > width) rows_.emplace_back();
  rows_.back() += name;
}

void NamedRows::tell(MessageMeaning meaning, std::vector<std::string_view> lines,
                     std::vector<MessageValue> values) const {
  constexpr std::size_t most = 20;  // that a message has room for
  for (std::size_t from = 0; from < rows_.size(); from += most) {
    const auto rows = std::span(rows_).subspan(from, std::min(most, rows_.size() - from));
    lines.insert(lines.end(), rows.size(), "{}");
    values.insert(values.end(), rows.begin(), rows.end());
    say(meaning, lines, values);
    // The caller's lines go with the first message alone.
    lines.clear();
    values.clear();
    meaning.lost = 0;  // they are counted
  }
}

}  // namespace quandel
