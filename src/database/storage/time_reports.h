// time_reports.h: time used, and the numeric model of the machine.
#pragma once

namespace quandel {

// Keeps the real-clock total growing across midnight.
struct ClockReadings {
  double previous = 0;   // seconds of the day at the last measurement
  double dayOffset = 0;  // 86400 for each midnight since
};
extern ClockReadings CLOCKREADINGS;

// MODE 0 totals, 1 differences from the values given, 2 and 3 the same and printed, below 0 prints.
void TIMU00(float& CLOCK, float& CPU, float& CHAN, int MODE);
double CLKS00(double T0);
double CPUS00(double T0);
double CHNS00(double T0);
void NMOD00();

}  // namespace quandel
