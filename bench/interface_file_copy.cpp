// A formatted Interface File of a million nodes and elements into a data base file and out again,
// against the bare conversion of the same numbers in the same run; and the time to fetch a record
// by its reference from a small and from a large group.
#include <algorithm>
#include <array>
#include <charconv>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>
#include <vector>

#include "data_base_start.h"
#include "database/results/fetch_record.h"
#include "database/results/result_files.h"
#include "database/results/result_status.h"
#include "kiftool/results_file_copy.h"
#include "large_model.h"
#include "platform/record_files.h"

using namespace quandel;

namespace {

// Units of the two formatted files. The data base is selected as 1 in the calls below, so these
// have to differ from it.
constexpr int readUnit = 24, writeUnit = 25;
constexpr std::size_t blockSize = std::size_t{1} << 20;

// Wall clock time of one call, from a clock that does not jump when the system time is set. What
// the work computes has to leave through its captures.
template <class Work>
double seconds(Work work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// The most memory that the process had so far, in MB.
double peakMemory() {
  // Linux only: the VmHWM line gives the peak resident size in kB, and 1024 makes MB of it. Where
  // the file or the line is missing, the result is 0.
  std::ifstream status("/proc/self/status");
  for (std::string line; std::getline(status, line);) {
    if (line.starts_with("VmHWM:")) return std::atof(line.c_str() + 6) / 1024;
  }
  return 0;
}

// Calls `line` for each line of the file, read block by block.
template <class Line>
void forEachLine(const std::string& path, Line line) {
  std::ifstream file(path, std::ios::binary);
  // One buffer serves the whole file. The start of a line that a block cuts off moves to the
  // front, and the next read fills up behind it. So a line has to be shorter than the buffer and
  // end in a newline to reach the callback.
  std::string text(blockSize, ' ');
  std::size_t kept = 0;
  // The last read is usually short and sets the fail bit though it brought characters. The count
  // decides, therefore, and not the state of the stream.
  while (file.read(text.data() + kept, static_cast<std::streamsize>(text.size() - kept)),
         file.gcount() > 0) {
    const std::size_t filled = kept + static_cast<std::size_t>(file.gcount());
    std::size_t at = 0;
    for (const char* end; (end = static_cast<const char*>(
                               std::memchr(text.data() + at, '\n', filled - at))) != nullptr;) {
      // The view points into the buffer and holds only until the callback returns, since the next
      // block overwrites it.
      line(std::string_view(text.data() + at, end));
      at = static_cast<std::size_t>(end - text.data()) + 1;
    }
    kept = filled - at;
    // The two ranges can overlap, which memmove allows and memcpy does not.
    std::memmove(text.data(), text.data() + at, kept);
  }
}

// The yardstick for copyIn. The sum is returned and printed so that the compiler cannot drop the
// conversions as unused.
float convertFromText(const std::string& path) {
  float sum = 0;
  forEachLine(path, [&](std::string_view line) {
    // A card has a name of 8 characters and four columns of 16, so the numbers start at 8, 24, 40
    // and 56. The length test leaves out a column that is not complete.
    for (std::size_t column = 8; column + 16 <= line.size(); column += 16) {
      // from_chars does not skip blanks, and the numbers stand at the right of their columns.
      const char* first = line.data() + column;
      while (*first == ' ') ++first;
      float value = 0;
      std::from_chars(first, line.data() + column + 16, value);
      sum += value;
    }
  });
  return sum;
}

// The yardstick for copyOut: the same sixteen numbers for each node and its element that
// writeModel puts on four cards, with eight digits after the point. If writeModel changes, these
// lists have to follow. The total length is returned to keep the work alive.
std::size_t convertToText(int count) {
  std::array<char, 32> text;
  std::size_t length = 0;
  const auto convert = [&](float value) {
    length += static_cast<std::size_t>(std::to_chars(text.data(), text.data() + text.size(), value,
                                                     std::chars_format::scientific, 8)
                                           .ptr -
                                       text.data());
  };
  const auto real = [](int i) { return static_cast<float>(i); };
  for (int i = 1; i <= count; ++i) {
    for (const float value : {real(i), real(i), 6.0F, 123456.0F}) convert(value);
    for (const float value : {real(i), real(i) * 0.37F, real(i % 1000) * 0.0123F, -real(i) / 7})
      convert(value);
    for (const float value : {real(i), real(i), 24.0F, 0.0F}) convert(value);
    for (const float value :
         {real(i), real(i % count + 1), real((i + 1) % count + 1), real((i + 2) % count + 1)})
      convert(value);
  }
  return length;
}

// The status is a copy because OPEN73 answers in the same variable: it goes in as "NEW" and is
// compared with "ERROR" afterwards.
void openDataBase(const std::string& name, std::string status) {
  OPEN73(1, "", name, "", status);
  require(status != "ERROR", "opening the data base");
}

void closeDataBase() {
  int input = 1, output = 1;
  // The data base is selected for both input and output before it is closed. If the selection
  // fails, CLOS73 is not called.
  require(SRES73(input, "DARVIK", output, "DARVIK", 0) == 0 && CLOS73(0) == 0,
          "closing the data base");
}

void copyIn(const std::string& model) {
  require(openUnit(readUnit, model, OpenMode::ReadOnly, RecordForm::Formatted) == 0,
          "opening the model");
  int input = readUnit, output = 1;
  require(SRES73(input, "FORMATTED", output, "DARVIK", 0) == 0, "selecting");
  // Reading has to stop at endOfResults; in copyOut the same call has to return 0.
  require(MRES73(10) == endOfResults, "reading");
  require(closeUnit(readUnit) == 0, "closing the model");
}

void copyOut(const std::string& copy) {
  // The mode is New, so main removes the copy of the run before. Opening and closing lie within
  // the measured time, which makes the final writes count.
  require(openUnit(writeUnit, copy, OpenMode::New, RecordForm::Formatted) == 0, "opening the copy");
  int input = 1, output = writeUnit;
  require(SRES73(input, "DARVIK", output, "FORMATTED", 0) == 0, "selecting");
  require(MRES73(10) == 0, "writing");
  require(closeUnit(writeUnit) == 0, "closing the copy");
}

// A thousand records that lie evenly in a group, again and again in no order. More of them would
// show how slow memory is.
double fetchNanoseconds(int groupSize) {
  // The group needs at least 1000 records, or the step groupSize / distinct becomes 0 and each
  // fetch asks for record 1. With 1000000 records the step is 1000 and the references run from 1
  // to 999001.
  constexpr int fetches = 1000000, distinct = 1000;
  std::array<float, 100> record{};
  unsigned random = 12345;
  const double time = seconds([&] {
    for (int i = 0; i < fetches; ++i) {
      // A linear congruential generator that relies on unsigned wrap-around. The fixed seed gives
      // both group sizes the same sequence, and the shift drops the lowest bits, which repeat
      // soonest.
      random = random * 1664525u + 1013904223u;
      const std::array IREF{static_cast<int>((random >> 8) % distinct) * (groupSize / distinct) +
                            1};
      int length = 0;
      if (GRES73("GCOORD", length, IREF, 1, record, 100) != 0) require(false, "fetching a record");
    }
  });
  return time / fetches * 1e9;
}

}  // namespace

int main(int argc, char** argv) {
  const int count = argc > 1 ? std::atoi(argv[1]) : 1000000;
  const std::string folder = argc > 2 ? argv[2] : std::filesystem::temp_directory_path().string();
  const std::string model = folder + "/copy_speed.KIF", data = folder + "/copy_speed.KIN",
                    copy = folder + "/copy_speed_2.KIF";
  // Leftovers of a run that broke off would be in the way of files that are opened as new.
  for (const std::string& name : {model, data, copy}) std::filesystem::remove(name);

  startDataBase();
  writeModel(model, count);
  const double size = static_cast<double>(std::filesystem::file_size(model)) / 1048576;

  // The best of several runs: other programs disturb each of them differently.
  constexpr int runs = 5;
  float sum = 0;
  std::size_t characters = 0;
  double reading = 1e9, writing = 1e9, in = 1e9, out = 1e9;
  for (int run = 1; run <= runs; ++run) {
    reading = std::min(reading, seconds([&] { sum = convertFromText(model); }));
    writing = std::min(writing, seconds([&] { characters = convertToText(count); }));
    // Both files are made anew in each run. The data base was closed at the end of the run before,
    // so its file can go.
    for (const std::string& name : {data, copy}) std::filesystem::remove(name);
    openDataBase(data, "NEW");
    in = std::min(in, seconds([&] { copyIn(model); }));
    out = std::min(out, seconds([&] { copyOut(copy); }));
    // The last run leaves the data base open, because the fetches below read from it. It is closed
    // after them.
    if (run < runs) closeDataBase();
  }
  std::printf("%.0f MB, %d nodes and elements (%g %zu)\n", size, count, static_cast<double>(sum),
              characters);
  std::printf("read   %6.2f s, conversion alone %6.2f s: %5.2f times\n", in, reading, in / reading);
  std::printf("write  %6.2f s, conversion alone %6.2f s: %5.2f times\n", out, writing,
              out / writing);
  // The peak of the whole process, so writing the model and the bare conversions count too. It is
  // taken before the fetches.
  std::printf("memory %6.0f MB at most\n", peakMemory());

  for (const int records : {1000, count})
    std::printf("fetch  %6.0f ns in a group of %d\n", fetchNanoseconds(records), records);
  closeDataBase();
  for (const std::string& name : {model, data, copy}) std::filesystem::remove(name);
}
