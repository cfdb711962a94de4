// loss_sum.h: how converters count what they leave out or change. A message counts what it tells as
// lost (foundation/messages/message_library.h). Where it isn't shown each time, or stands in a
// report, the count is gathered here, and here alone, until the end of the translation tells it.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <utility>

#include "foundation/messages/message_library.h"

namespace quandel {

// For a last line with the sum.
class LossSum {
 public:
  // Things whose messages don't count them.
  void add(int things) { untold_ += things; }
  // The last line of the translation has this meaning. It tells them with the others.
  MessageMeaning told(MessageLevel level) { return asLost(std::exchange(untold_, 0), level); }
  // All since the translation began, also those that messages have counted.
  int count() const { return mark_.count() + untold_; }
  operator int() const { return count(); }

 private:
  LossMark mark_;
  int untold_ = 0;
};

// For a line with each kind of things, such as "prescribed displacements".
class LossesByKind {
 public:
  void add(std::string_view kind, int things) {
    kinds_.try_emplace(std::string(kind), 0).first->second += things;
  }
  void tell() const {
    if (kinds_.empty()) return;
    say(asLost(0), "Not translated:");
    // The kind belongs to the text: else these would be repetitions of one message, of which a
    // terminal shows ten.
    for (const auto& [kind, count] : kinds_) say(asLost(count), "$$$$$$$$ " + kind, count);
  }
  const std::map<std::string, int, std::less<>>& kinds() const { return kinds_; }

 private:
  std::map<std::string, int, std::less<>> kinds_;
};

}  // namespace quandel
