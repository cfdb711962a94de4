// conversion_steps.h: the steps of a conversion, one after the other.
#pragma once
#include <type_traits>

#include "converters/deck/conversion_messages.h"

namespace quandel::deck {

// Runs the steps of a conversion until one fails. Some announce themselves with a message.
class Steps {
 public:
  template <class Step>
  Steps& operator()(int message, Step step) {
    if (status_ != 0) return *this;
    if (message != 0) SACSMSG(message);
    if constexpr (std::is_void_v<decltype(step())>) {
      step();
    } else {
      status_ = step();
    }
    return *this;
  }
  int status() const { return status_; }

 private:
  int status_ = 0;
};

}  // namespace quandel::deck
