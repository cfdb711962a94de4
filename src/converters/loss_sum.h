// loss_sum.h: how many things a translation has left out or changed, for its last line.
#pragma once
#include <utility>

#include "foundation/messages/message_library.h"

namespace quandel {

class LossSum {
 public:
  // Things whose messages don't count them: each is not shown every time, or stands in a file.
  void add(int things) { untold_ += things; }
  // The last line of the translation has this meaning. It tells them with the others.
  MessageMeaning told(MessageLevel LEVEL) { return asLost(std::exchange(untold_, 0), LEVEL); }
  // All since the translation began, also those that messages have counted.
  int count() const { return mark_.count() + untold_; }
  operator int() const { return count(); }

 private:
  LossMark mark_;
  int untold_ = 0;
};

}  // namespace quandel
