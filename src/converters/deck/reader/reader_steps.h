// reader_steps.h: the readers of a deck, each between the messages that tell its progress.
#pragma once
#include "converters/deck/conversion_messages.h"
#include "converters/deck/run_state.h"

namespace quandel::deck {

// The readers run one after the other until one fails.
class Readers {
 public:
  template <class Reader, class Count>
  void run(bool wanted, const Message& before, Reader reader, const Message& after, Count count) {
    if (!wanted || status_ < 0) return;
    SACSMSG(before);
    status_ = reader();
    if (status_ < 0) return;
    if (status_ > 0) ++CONVERSIONRUN.NWARN;
    status_ = 0;
    SACSMSG(after, count());
  }
  int status() const { return status_; }

 private:
  int status_ = 0;
};

}  // namespace quandel::deck
