// conversion_steps.h: the steps of a conversion, one after the other.
#pragma once
#include <type_traits>

#include "converters/deck/conversion_messages.h"

namespace quandel::deck {

// Runs the steps of a conversion until one fails. Some announce themselves with a message.
class Steps {
 public:
  template <class Step>
  void operator()(const Message& message, Step step) {
    if (status_ != 0) return;
    SACSMSG(message);
    (*this)(step);
  }
  template <class Step>
  void operator()(Step step) {
    if (status_ != 0) return;
    if constexpr (std::is_void_v<decltype(step())>) {
      step();
    } else {
      status_ = step();
    }
  }
  int status() const { return status_; }

 private:
  int status_ = 0;
};

}  // namespace quandel::deck
