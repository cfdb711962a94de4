// named_rows.h: many short names in a message, in rows that it does not break.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "foundation/messages/message_library.h"

namespace quandel {

class NamedRows {
 public:
  explicit NamedRows(std::string_view BETWEEN = ", ") : between_(BETWEEN) {}

  bool isEmpty() const { return rows_.empty(); }
  void add(const std::string& name);
  // Behind lines that take VALUES.
  void tell(MessageMeaning meaning, std::vector<std::string_view> lines,
            std::vector<MessageValue> values = {}) const;

 private:
  std::string_view between_;  // two names
  std::vector<std::string> rows_;
};

// How many there are of each case, told by run and number (load cases have no run), and how many of
// them are complete.
struct CaseCount {
  int all = 0, complete = 0;
};
using CaseCounts = std::map<std::pair<int, int>, CaseCount>;
// Those that are complete: "1/2 to 92/2, 95/2, 3 of 8 of 96/2". WITHRUN: number and run.
NamedRows completeCases(const CaseCounts& cases, bool WITHRUN);

}  // namespace quandel
