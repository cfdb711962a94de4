/*
 * Builds short header texts from the local clock and makes bounded waits. Neither function keeps
 * state: SYSTXT reads the clock once per call, so the date and time within one text belong to the
 * same moment.
 */
#include "graphics/drivers/contract/driver_services.h"

#include <array>
#include <chrono>
#include <cstdio>
#include <thread>

#include "platform/clock.h"

namespace quandel {

std::string SYSTXT(int CODE) {
  // This text needs no clock, so it is returned before the time is read.
  if (CODE == 1) return "KAVEL(PLOV-F)";
  constexpr std::array days = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
  constexpr std::array months = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                 "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
  const LocalTime now = localTime();
  const std::chrono::year_month_day date(std::chrono::year(now.year),
                                         std::chrono::month(static_cast<unsigned>(now.month)),
                                         std::chrono::day(static_cast<unsigned>(now.day)));
  // The weekday is worked out from the date. c_encoding() counts Sunday as 0, which is why days
  // must begin with "Sun".
  const std::chrono::weekday weekday{std::chrono::sys_days(date)};
  std::array<char, 64> day{}, time{}, year{};
  std::snprintf(day.data(), day.size(), "%s %s %02d", days[weekday.c_encoding()],
                months[now.month - 1], now.day);
  std::snprintf(time.data(), time.size(), "%02d:%02d:%02d", now.hour, now.minute, now.second);
  std::snprintf(year.data(), year.size(), "%04d", now.year);
  switch (CODE) {
    case 3:
      return std::string(day.data()) + " " + year.data();
    case 4:
      return time.data();
    case 5:
      return std::string(day.data()) + " " + time.data() + " " + year.data();
    default:
      return "?";
  }
}

void SleepMillis(int MILLISECONDS) {
  constexpr int longest = 10000;
  // 0 becomes 1000, while -5 and 20000 both become 10000; 250 stays 250. No argument gives an
  // endless wait.
  const int wait = MILLISECONDS == 0                            ? 1000
                   : MILLISECONDS < 1 || MILLISECONDS > longest ? longest
                                                                : MILLISECONDS;
  std::this_thread::sleep_for(std::chrono::milliseconds(wait));
}

}  // namespace quandel
