/*
 * Gathers triplets into records of 200 reals and writes each record as soon as it is full. The
 * state is in PENPLOT, which holds one plot at a time. A plot needs openPlotFile, then PFNEWP,
 * then its moves, then a code above 31 and last closePlotFile; without that code the values of an
 * unfinished record would not reach the file.
 */
#include "graphics/drivers/penplot/pen_plot_writer.h"

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <cstring>
#include <span>
#include <string>

#include "graphics/drivers/contract/output_handles.h"
#include "platform/byte_files.h"
#include "platform/io_status.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"

namespace quandel {

PenPlotWriter PENPLOT;

namespace {

constexpr int listingUnit = 6;
constexpr std::size_t recordLength = 200;

// The file that got the last plot of this run: one more of the same name goes behind it.
struct LastPlotFile {
  std::string name;
};
LastPlotFile lastPlotFile;

void list(const std::string& line) { (void)writeLine(listingUnit, line); }

// Twice 8 lines of 25 values: as numbers, and as the characters of their bytes.
void listRecord() {
  constexpr std::size_t valuesPerLine = 25;
  const auto lines = [](const auto& column) {
    for (std::size_t first = 0; first < recordLength; first += valuesPerLine) {
      std::string line = " ";
      for (std::size_t i = first; i < first + valuesPerLine; ++i) line += column(PENPLOT.record[i]);
      list(line);
    }
  };
  lines([](float value) { return fixedColumns(value, 5, 1); });
  lines([](float value) {
    std::string characters(sizeof value, ' ');
    std::memcpy(characters.data(), &value, sizeof value);
    return characters;
  });
}

void writePlotRecord() {
  ++PENPLOT.records;
  if (PENPLOT.listing) listRecord();
  // After one failure no further record is written, so the file has no hole in the middle. Records
  // are still counted and listed.
  if (PENPLOT.lost) return;
  PENPLOT.lost = writeRecord(PENPLOT.unit, std::as_bytes(std::span(PENPLOT.record))) != ioSuccess;
  LOSTOUTPUT.pending = PENPLOT.lost;
}

void put(std::span<const float> values) {
  while (!values.empty()) {
    // Takes what fits and leaves the rest for the next record. With 198 values in place, two of a
    // triplet complete the record and the third starts a new one.
    const std::size_t count = std::min(values.size(), recordLength - PENPLOT.filled);
    std::ranges::copy(values.first(count),
                      PENPLOT.record.begin() + static_cast<std::ptrdiff_t>(PENPLOT.filled));
    PENPLOT.filled += count;
    values = values.subspan(count);
    if (PENPLOT.filled < recordLength) return;
    writePlotRecord();
    PENPLOT.filled = 0;
  }
}

void put(float first, float second, float third) { put(std::array{first, second, third}); }

void endPlot() {
  constexpr std::array<float, recordLength> zeros{};
  // The zeros from this index on are exactly as many as the record lacks, so it is written at once
  // and the end records start on a fresh one. A plot that ends on a full record gets no extra
  // record of zeros.
  if (PENPLOT.filled > 0) put(std::span(zeros).subspan(PENPLOT.filled));
  std::array<float, recordLength> endRecord;
  for (std::size_t i = 0; i < recordLength; ++i) endRecord[i] = -static_cast<float>(i + 1);
  put(endRecord);
  put(endRecord);
  // The second end record is not counted, since stepping back over it lets the next plot overwrite
  // it.
  --PENPLOT.records;
  // A failure shows again when the file is closed.
  (void)backspaceUnit(PENPLOT.unit);
  PENPLOT.state = PenPlotWriter::ended;
}

}  // namespace

int openPlotFile(int unit, std::string_view name) {
  constexpr int cannotOpen = 133;
  PENPLOT.lost = false;
  // Checked before anything is opened, so a file in use elsewhere is left as it is.
  if (unitIsOpen(unit) || fileIsInUse(name)) return cannotOpen;
  const auto open = [&](OpenMode mode) {
    return openUnit(unit, name, mode, RecordForm::Unformatted) == ioSuccess;
  };
  if (name == lastPlotFile.name && open(OpenMode::Append)) {
    // An appended file is positioned behind its last end record; one step back makes the new plot
    // replace it.
    return backspaceUnit(unit) == ioSuccess ? 0 : cannotOpen;
  }
  lastPlotFile.name = name;
  return open(OpenMode::Unknown) ? 0 : cannotOpen;
}

void closePlotFile(int unit) {
  if (closeUnit(unit) != ioSuccess) LOSTOUTPUT.pending = true;
}

void PFNEWP(int START, int PLOT) {
  constexpr int plotBegins = 6, plotEnds = 999;
  if (PENPLOT.state == PenPlotWriter::open) {
    if (std::abs(PLOT) == PENPLOT.unit) {
      PENPLOT.listing = false;
      return;
    }
    list(" **IRREGULAR OPEN CALL ENCOUNTERED TO PLOT FILE:" + integerColumns(PLOT, 5));
    // The old plot has to end before the unit changes below, as its last records go to
    // PENPLOT.unit.
    PFPLOT(0, 0, plotEnds);
  }
  PENPLOT.unit = std::abs(PLOT);
  PENPLOT.listing = PLOT < 0;
  PENPLOT.filled = 0;
  PENPLOT.records = 0;
  PENPLOT.state = PenPlotWriter::open;
  put(static_cast<float>(START), static_cast<float>(PLOT), plotBegins);
}

int PFPLOT(float X, float Y, int CODE) {
  constexpr int lastDrawingCode = 21, lastCode = 31;
  put(X, Y, static_cast<float>(CODE));
  if (CODE > lastCode) endPlot();
  // Codes 22 to 31 are written without ending the plot, yet they are answered with 0.
  return CODE >= 0 && CODE <= lastDrawingCode ? CODE : 0;
}

void PFFRAM() { put(0, 0, 16); }
void PFPENR(int PEN) { put(static_cast<float>(PEN), 0, 12); }

}  // namespace quandel
