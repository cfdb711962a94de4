// clock.h: the date, the time of day and the time used.
#pragma once

namespace quandel {

struct LocalTime {
  int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
};
LocalTime localTime();

double processorSeconds();  // CPU time of the process

}  // namespace quandel
