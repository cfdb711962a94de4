// named_rows.h: many short names in a message, in rows that it does not break.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "foundation/messages/message_library.h"

namespace quandel {

class NamedRows {
 public:
  explicit NamedRows(std::string_view between = ", ") : between_(between) {}

  bool isEmpty() const { return rows_.empty(); }
  void add(const std::string& name);
  // Behind lines that take VALUES.
  void tell(MessageMeaning meaning, std::vector<std::string_view> lines,
            std::vector<MessageValue> values = {}) const;

 private:
  std::string_view between_;  // two names
  std::vector<std::string> rows_;
};

}  // namespace quandel
