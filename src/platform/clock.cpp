#include "platform/clock.h"

#include <ctime>

namespace quandel {

namespace {

LocalTime localTimeAt(std::time_t moment) {
  std::tm now{};
  localtime_r(&moment, &now);
  return {now.tm_year + 1900, now.tm_mon + 1, now.tm_mday, now.tm_hour, now.tm_min, now.tm_sec};
}

}  // namespace

LocalTime localTime() { return localTimeAt(std::time(nullptr)); }

double secondsOfDay() {
  timespec now{};
  clock_gettime(CLOCK_REALTIME, &now);
  const LocalTime time = localTimeAt(now.tv_sec);
  return time.hour * 3600 + time.minute * 60 + time.second + now.tv_nsec * 1e-9;
}

double processorSeconds() {
  timespec used{};
  clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &used);
  return static_cast<double>(used.tv_sec) + static_cast<double>(used.tv_nsec) * 1e-9;
}

}  // namespace quandel
