/*
 * Measures clock, processor and channel time and prints them, and prints the limits of the
 * machine's number types. TIMU00 prints the three values it is given when MODE is negative;
 * otherwise it calls measure and hands out totals or differences. A difference needs the totals of
 * an earlier call with MODE 0 or 2 in the same variables. measure keeps its last reading and the
 * days passed in CLOCKREADINGS, which all callers share. NMOD00 stands apart and takes its numbers
 * from std::numeric_limits.
 */
#include "database/storage/time_reports.h"

#include <chrono>
#include <cmath>
#include <cstdint>
#include <limits>
#include <string>

#include "database/storage/error_reports.h"
#include "foundation/text/text_fields.h"
#include "platform/clock.h"
#include "platform/number_editing.h"

namespace quandel {

ClockReadings CLOCKREADINGS;

namespace {

constexpr double secondsPerDay = 86400;

struct TimeUsed {
  float clock = 0, cpu = 0, channel = 0;
};

TimeUsed measure() {
  const double reading = CLKS00(0);
  // A reading below the last one counts as a midnight: 86390 and then 5 give a total of 86405.
  // Several midnights between two calls still add one day.
  if (reading < CLOCKREADINGS.previous) CLOCKREADINGS.dayOffset += secondsPerDay;
  CLOCKREADINGS.previous = reading;
  return {static_cast<float>(reading + CLOCKREADINGS.dayOffset), static_cast<float>(CPUS00(0)),
          static_cast<float>(CHNS00(0))};
}

void printTotals(float clock, float cpu) {
  // Rounded to whole seconds first, so that the parts agree: 90061.6 becomes 90062, which is 1 day
  // and 01:01:02.
  const std::int64_t seconds = std::llround(clock);
  printBlankLines(1);
  ReportLine(5)
      .text("REAL-CLOCK TIME:")
      .blanks(12)
      .integer(seconds / 86400, 2)
      .blanks(1)
      .text(integerColumns(seconds / 3600 % 24, 2, 2) + ":" +
            integerColumns(seconds / 60 % 60, 2, 2) + ":" + integerColumns(seconds % 60, 2, 2))
      .print();
  ReportLine(5).text("TOTAL CPU TIME IN SECONDS:").blanks(3).fixed(cpu, 10, 3).print();
}

void printTimeUsedHeading() {
  printBlankLines(1);
  ReportLine(5).text("TIME USED  (IN SECONDS)").print();
}

void printTimeUsed(const char* label, float seconds) {
  ReportLine(12).text(label).fixed(seconds, 10, 3).print();
}

void printHeading(const char* heading) {
  ReportLine(5).print();
  ReportLine(5).text(heading).print();
}

// Such as "DIGITS(x)       : ".
ReportLine item(const std::string& name, const char* argument) {
  ReportLine line(5);
  line.text(padded(name + "(" + argument + ")", 16) + ": ");
  return line;
}

template <class Real>
void printRealModel(const char* argument) {
  using Model = std::numeric_limits<Real>;
  auto integer = [&](const char* name, int value) {
    item(name, argument).integer(value, 10).print();
  };
  auto real = [&](const char* name, Real value) {
    item(name, argument).text(exponentColumns(value, 13, 5, 1)).print();
  };
  integer("DIGITS", Model::digits);
  real("EPSILON", Model::epsilon());
  real("HUGE", Model::max());
  real("TINY", Model::min());
  integer("MAXEXPONENT", Model::max_exponent);
  integer("MINEXPONENT", Model::min_exponent);
  integer("PRECISION", Model::digits10);
  integer("RADIX", Model::radix);
  // Taken from the small end of the exponents, which is the narrower one: float reaches from -37
  // to 38, so 37 holds on both sides.
  integer("RANGE", -Model::min_exponent10);
  integer("KIND", sizeof(Real));
}

template <class Integer>
void printIntegerModel(const char* argument) {
  using Model = std::numeric_limits<Integer>;
  item("DIGITS", argument).integer(Model::digits, 10).print();
  item("HUGE", argument).integer(Model::max(), 20).print();
  item("RANGE", argument).integer(Model::digits10, 10).print();
  item("KIND", argument).integer(sizeof(Integer), 10).print();
}

}  // namespace

double CLKS00(double T0) {
  using Seconds = std::chrono::duration<double>;
  // Universal time: a change to or from summer time is no midnight.
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  const double reading = Seconds(now % std::chrono::hours(24)).count();
  // From T0 = 86000 to a reading of 100 are 500 seconds, counted across one midnight.
  return reading - T0 + (reading < T0 ? secondsPerDay : 0);
}

double CPUS00(double T0) { return processorSeconds() - T0; }

// No channel time is measured: the caller gets back what it gave, so measure has 0.
double CHNS00(double T0) { return T0; }

void TIMU00(float& CLOCK, float& CPU, float& CHAN, int MODE) {
  if (MODE < -1) {
    // MODE -2 sets the line behind 46 columns, any lower one behind 5.
    ReportLine(MODE == -2 ? 46 : 5)
        .text("CPU Time:")
        .fixed(CPU, 10, 2)
        .text("   Clock Time:")
        .fixed(CLOCK, 10, 2)
        .text("   Channel Time:")
        .fixed(CHAN, 10, 2)
        .print();
    return;
  }
  if (MODE == -1) {
    printTimeUsedHeading();
    printTimeUsed(" CAU TIME        :", CPU);
    printTimeUsed(" CHANNEL TIME    :", CHAN);
    printTimeUsed(" REAL-CLOCK TIME :", CLOCK);
    return;
  }
  const TimeUsed now = measure();
  if (MODE == 0 || MODE == 2) {
    CLOCK = now.clock;
    CPU = now.cpu;
    CHAN = now.channel;
    if (MODE == 2) printTotals(CLOCK, CPU);
    return;
  }
  // Reached by MODE 1 and by 3 and above. The arguments come in as the earlier totals and go out
  // as differences.
  CLOCK = now.clock - CLOCK;
  // A start later than now, such as a time of day before midnight, is made good by one day.
  if (CLOCK < 0) CLOCK += static_cast<float>(secondsPerDay);
  CPU = now.cpu - CPU;
  CHAN = now.channel - CHAN;
  if (MODE >= 3) {
    printTimeUsedHeading();
    printTimeUsed(" CPU TIME        :", CPU);
    printTimeUsed(" REAL-CLOCK TIME :", CLOCK);
  }
}

void NMOD00() {
  printHeading("==== Default Real (single precision) ==== ");
  printRealModel<float>("x");
  // The last integer before the first that a single-precision number cannot hold.
  ReportLine(5)
      .text("Accurate int(real): ")
      .integer(std::int64_t{1} << std::numeric_limits<float>::digits, 10)
      .print();
  printHeading("===== Double Precision ===== ");
  printRealModel<double>("xd");
  printHeading("===== Single Integer ===== ");
  printIntegerModel<std::int32_t>("is");
  printHeading("===== Default Integer ===== ");
  printIntegerModel<std::int32_t>("ik");
  printHeading("===== Large  Integer ===== ");
  printIntegerModel<std::int64_t>("id");
  std::int64_t value = 9;
  // Ends at 18 because 9 x 10^18 is the last of the row that 64 bits with a sign can hold, their
  // limit being about 9.22 x 10^18.
  for (int n = 1; n <= 18; ++n) {
    value *= 10;
    ReportLine(5).text("VALUE 9*10**").integer(n, 2).text(" :").integer(value, 20).print();
  }
}

}  // namespace quandel
