// output_handles.h: the files that devices write, by handle.
//
// Handles come from a table of the graphics' own, so that no device can write into a file that
// something else has open. 0 and 1 are the standard output, 2 the standard error, the others are
// numbered from 100 on by OpenOutFile (a device takes the larger of its option 1 and the hundreds
// of its device number, so that an opened file always wins).
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace quandel {

// Creates or empties the file; -1 when it cannot. The whole name counts.
int OpenOutFile(std::string_view NAME);
// 0, or -1 when the handle is not open, something written to it was lost, or the device that writes
// it was not released: then the file has no end, which is reported.
int CloseFd(int HANDLE);
void noteDevice(int handle, bool writes);  // a device begins to write there, or has ended
bool outputIsOpen(int handle);
// The name with which a file was opened; empty for what is no file.
std::string nameOfFile(int handle);

// Writes all of the text or answers -1. After a failure the rest of that file is refused, and the
// device switch reports the loss once when the driver has returned (a warning, code 232).
[[nodiscard]] int WriteCharCodes(int HANDLE, std::string_view TEXT);

// Where the next character goes, when it can still be changed after it was written; else -1.
std::int64_t placeInOutput(int handle);
// Writes over what stands there. False: nothing was changed.
[[nodiscard]] bool changeOutput(int handle, std::int64_t place, std::string_view text);

// Whether nobody can answer there: a file, or a pipe that was opened by its name.
bool isPlainFile(int handle);

// A line that a plotter answered, without its line end: at most LONGEST
// characters, the rest of the line is dropped. 1 reads the standard input. What follows the line
// waits for the next call. False at the end of the input.
[[nodiscard]] bool ReadCharLine(int HANDLE, std::string& LINE, int LONGEST);

// Set when something that a device wrote was lost. The device switch looks at it after each call of
// a driver, reports it once and notes that the run did not do all it was asked to.
struct LostOutput {
  bool pending = false;
  std::string reason;        // what the user is told; empty: that a write failed
  bool closedEarly = false;  // a file has no end, which was told
};
extern LostOutput LOSTOUTPUT;
// For a plotter that draws a colour with pen 1, having none for it: told the first time.
void tellMissingPen(bool& isTold);

}  // namespace quandel
