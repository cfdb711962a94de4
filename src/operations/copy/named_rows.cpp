#include "operations/copy/named_rows.h"

#include <algorithm>
#include <span>

namespace quandel {

void NamedRows::add(const std::string& name) {
  constexpr std::size_t width = 70;
  if (!rows_.empty()) rows_.back() += between_;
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
    lines.clear();
    values.clear();
    meaning.lost = 0;  // they are counted
  }
}

NamedRows completeCases(const CaseCounts& cases, bool WITHRUN) {
  NamedRows rows;
  const auto name = [&](int run, int number) {
    return std::to_string(number) + (WITHRUN ? "/" + std::to_string(run) : "");
  };
  for (auto one = cases.begin(); one != cases.end(); ++one) {
    const auto& [place, count] = *one;
    const auto [run, first] = place;
    if (count.complete < count.all) {
      if (count.complete > 0)
        rows.add(std::to_string(count.complete) + " of " + std::to_string(count.all) + " of " +
                 name(run, first));
      continue;
    }
    int last = first;
    for (auto next = std::next(one);
         next != cases.end() && next->first == std::pair(run, last + 1) &&
         next->second.complete == next->second.all;
         ++next) {
      one = next;
      ++last;
    }
    rows.add(name(run, first) + (last == first ? "" : " to " + name(run, last)));
  }
  return rows;
}

}  // namespace quandel
