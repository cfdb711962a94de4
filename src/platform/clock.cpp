/*
 * Reads the system clock as local date and time, and the processor time used as fractional
 * seconds.
 */
#include "platform/clock.h"

#include <ctime>

namespace quandel {

LocalTime localTime() {
  const std::time_t moment = std::time(nullptr);
  std::tm now{};
  localtime_r(&moment, &now);
  // tm counts years from 1900 and months from 0.
  return {now.tm_year + 1900, now.tm_mon + 1, now.tm_mday, now.tm_hour, now.tm_min, now.tm_sec};
}

double processorSeconds() {
  timespec used{};
  clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &used);
  return static_cast<double>(used.tv_sec) + static_cast<double>(used.tv_nsec) * 1e-9;
}

}  // namespace quandel
