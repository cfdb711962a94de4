// pen_plot_writer.h: the pen-plot file: pen moves as triplets (x, y, code) in records of 200 reals.
//
//   start, plot number, 6     a plot begins
//   x, y, 3 / x, y, 2         the pen goes there, up or down
//   pen, 0, 12 / 0, 0, 16     a pen is taken, a new frame begins
//   x, y, 999                 the plot ends: the record is filled with zeros, and two records of
//                             -1 to -200 follow, the second of which gives way to the next plot
#pragma once
#include <array>
#include <cstddef>
#include <string_view>

namespace quandel {

struct PenPlotWriter {
  int unit = 0;            // the plot number without its sign
  bool listing = false;    // a negative plot number: every record is shown on unit 6
  std::size_t filled = 0;  // values in the record
  enum { never, open, ended } state = never;
  int records = 0;    // since the plot began, without the one that gives way
  bool lost = false;  // a record could not be written: the rest of the file is dropped
  std::array<float, 200> record{};
};
extern PenPlotWriter PENPLOT;

// The file of a plot that begins. A file that already had plots of this run gets a further one. 0,
// or 133 when the file cannot be opened or the unit or file is in use elsewhere.
[[nodiscard]] int openPlotFile(int unit, std::string_view name);
void closePlotFile(int unit);

// START: the first value. PLOT: its number, also its unit. The same number goes on with the plot
// that is open.
void PFNEWP(int START, int PLOT);
int PFPLOT(float X, float Y, int CODE);  // above 31 ends the plot. Answers codes 0 to 21, else 0
void PFFRAM();
void PFPENR(int PEN);

}  // namespace quandel
