// program_time.h: what a run of the program takes.
#pragma once
#include <sys/resource.h>

#include <cstdlib>
#include <fstream>
#include <string>

#include "data_base_start.h"

// Processor time, which other programs disturb least.
inline double run(const std::string& program, const std::string& commands) {
  // The system adds up the time of children that have ended and been waited for, over the life of
  // this process. One run is therefore a difference of two readings, and std::system waits before
  // the second.
  const auto used = [] {
    rusage usage{};
    (void)getrusage(RUSAGE_CHILDREN, &usage);
    const auto seconds = [](const timeval& time) {
      return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) * 1e-6;
    };
    return seconds(usage.ru_utime) + seconds(usage.ru_stime);
  };
  std::ofstream("run.jnl") << commands << "EXIT\n";
  const double before = used();
  // With empty input, a program that asks for more gets the end of the file and does not wait at
  // the terminal.
  const std::string command = "'" + program + "' /RUN-MODE=BATCH run.jnl </dev/null";
  require(std::system(command.c_str()) == 0, "the program");
  return used() - before;
}
