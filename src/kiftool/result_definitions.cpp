/*
 * Reads the definitions that explain result records, and forms combined result cases. KIFRDC and
 * KIFDPT each unpack one definition, into component codes or result points. GRESCB goes through
 * the basic cases, checks that each record matches the first in layout, and adds it, scaled and
 * turned by its phase, to one sum. KIFLAY checks a list of layers and leaves it in the global
 * LAYERSELECTION, which the other functions here don't read. The four return 0 on success.
 */
#include "kiftool/result_definitions.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "database/results/read_in_sequence.h"
#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/whole_record.h"

namespace quandel {

LayerSelection LAYERSELECTION;

namespace {

// Counted from 1, behind the length and four more numbers. The 5 that GRESCB subtracts from a
// record's length is this less one, so both must change together.
constexpr std::size_t firstValue = 6;  // of a result record

int reportUncombined(int status, std::string_view what, std::string_view name) {
  say(asError,
      {"ERROR IN \"GRESCB\"", "UNABLE TO CALCULATE COMBINED RESULTS.", "{} ON CARD $$$$$$$$ IS NOT",
       "CONSTANT FOR ALL BASIC RESULTS IN COMBINATION."},
      what, name);
  return status;
}

// Layouts of an element's result points that differ in their number alone: TRANSFORM gives a new
// one to each that it finds.
bool areSameLayouts(int element, int some, int other) {
  const auto read = [&](int layout, Record& record) {
    return fetchWhole("RDPOINTS", {layout, element}, record) == 0;
  };
  constexpr std::size_t inFront = 2;  // the length and the number
  Record one, another;
  // A layout that can't be read equals none. The lengths must agree before the cells are compared,
  // since both spans are cut to the length of the first record.
  return read(some, one) && read(other, another) && one.length() == another.length() &&
         std::ranges::equal(one.cells().first(one.length()).subspan(inFront),
                            another.cells().first(one.length()).subspan(inFront));
}

// Adds the values of a basic case, times its complex factor, to the combined record.
void addCase(const Record& basic, const BasicCase& item, std::size_t values, bool isComplex,
             bool wantsComplex, Record& record) {
  // The factor becomes re + i im, and its product with x + iy gives the two sums below: factor 1
  // with phase pi/2 turns 3+4i into -4+3i.
  const double re = item.factor * std::cos(double{item.phase}),
               im = item.factor * std::sin(double{item.phase});
  // Two positions, because a real case may go into a complex sum, which takes two numbers for each
  // value. The values are added to what is there, so the caller must clear the record before the
  // first case.
  std::size_t from = firstValue, to = firstValue;
  const auto add = [&](double value) {
    record.set(to, record.number(to) + value);
    ++to;
  };
  for (std::size_t i = 0; i < values; ++i) {
    const double x = basic.number(from++), y = isComplex ? basic.number(from++) : 0.0;
    add(re * x - im * y);
    if (wantsComplex) add(im * x + re * y);
  }
}

}  // namespace

int KIFRDC(std::string_view NAME, int& IREF, std::vector<int>& ICODES) {
  constexpr std::array<std::string_view, 4> definitions{"RDNODRES", "RDSTRESS", "RDSTRAIN",
                                                        "RDFORCES"};
  ICODES.clear();
  std::string name(trimmed(NAME));
  if (std::ranges::find(definitions, name) == definitions.end()) return -1;
  if (IREF < 1) {
    if (const int status = SFIR73(name, 0); status != 0) return status;
    std::vector<float> first;
    int length = 0;
    if (const int status = readWhole(baseReading, name, first, length).status; status != 0)
      return status;
    // The caller keeps this reference even if the fetch below fails.
    IREF = nearestInteger(first[1]);
  }
  Record record;
  if (const int status = fetchWhole(name, {IREF}, record); status != 0) return status;
  // Number 3 tells how many codes follow; a count beyond the record's end is cut. {6, 3, 3, 1, 2,
  // 4} gives 1, 2 and 4.
  const int count = std::min(record.integer(3), record.length() - 3);
  for (int i = 1; i <= count; ++i) ICODES.push_back(record.integer(3 + i));
  return 0;
}

int KIFDPT(int IEL, int IRPA, ResultPoints& POINTS) {
  constexpr int noPoint = -1;
  // Must be read before POINTS is cleared. ND2 also returns a count, so a caller has to set it
  // again before the next call.
  const int wantedColumns = POINTS.ND2;
  POINTS = {};
  Record record;
  int status = fetchWhole("RDPOINTS", {IRPA, IEL}, record);
  if (status > 0) return status;
  // 10302 unpacks to 1 row, 3 columns and 2 layers.
  const int packed = record.integer(7), rows = packed / 10000, columns = packed / 100 % 100,
            layers = packed % 100;
  if (status == 0) {
    POINTS.N4 = record.integer(4);
    POINTS.N5 = record.integer(5);
    POINTS.N6 = record.integer(6);
    POINTS.N9 = record.integer(9);
    // A single row that is too long for the caller becomes a column.
    const bool isTurned = rows == 1 && columns > wantedColumns;
    POINTS.ND1 = isTurned ? columns : rows;
    POINTS.ND2 = isTurned ? 1 : columns;
    POINTS.NK = layers;
    int position = 10;
    for (int left = rows * columns * layers; left > 0 && status == 0; --left) {
      const int index = record.integer(position);
      // A place without a point takes one number, one with a point four: with its index at 10 the
      // coordinates are 11 to 13, and the inner loop leaves position at 14, the next index.
      const int last = position + (index == noPoint ? 0 : 3);
      if (last > record.length()) status = -recordDestroyed;
      POINTS.IPNT.push_back(index);
      while (++position <= last) {
        POINTS.COORD.push_back(record.number(position));
      }
    }
  }
  if (status < 0) {
    POINTS = {};
    say(asError,
        {"ERROR IN S/R KIFDPT WHEN READING STRESS POINT DEF.", "INTERNAL ELEMENT NO     : $$$$$$ ",
         "STRESS POINT ALTERNATIVE: $$$$$$ ", "ERROR STATUS            : $$$$$$ "},
        IEL, IRPA, status);
  }
  return status;
}

int GRESCB(std::string_view NAME, int& NW, int IREF2, std::span<const BasicCase> ITEMS, int IOUT,
           Record& REC) {
  NW = 0;
  REC = {};
  const bool wantsComplex = IOUT == 1;
  std::size_t values = 0;
  for (const BasicCase& item : ITEMS) {
    Record description, basic;
    if (const int status = fetchWhole("RDRESREF", {item.reference}, description); status != 0) {
      say(asError,
          {"ERROR IN \"GRESCB\"", "UNABLE TO READ RESULTCASE DESCRIPTION FOR",
           "BASIC RESULTCASE WITH REFERENCE = $$$$$$$ "},
          item.reference);
      return status;
    }
    if (const int status = fetchWhole(NAME, {item.reference, IREF2}, basic); status != 0)
      return status;

    const int complexFlag = description.integer(6);
    const bool hasValues = (complexFlag == 0 || complexFlag == 1) && (IOUT == 0 || IOUT == 1);
    // A complex value takes two numbers: length 9 with flag 1 gives (9 - 5) / 2 = 2 values.
    const auto count =
        hasValues ? static_cast<std::size_t>(std::max(basic.length() - 5, 0) / (complexFlag + 1))
                  : std::size_t{0};
    // The first case supplies the numbers that later ones are compared with, and the sum keeps its
    // reference and layout.
    if (&item == &ITEMS.front()) {
      for (std::size_t i = 1; i < firstValue; ++i) REC.set(i, basic.number(i));
      values = count;
    }
    // Number 4 of an element's record is its layout, and two layouts may differ in number yet
    // describe the same points. Nodal records have to agree in number 4 itself.
    const bool isOfElement = !NAME.starts_with("RVNOD");
    if (basic.integer(4) != REC.integer(4) &&
        !(isOfElement && areSameLayouts(IREF2, basic.integer(4), REC.integer(4))))
      return reportUncombined(-1, "VALUE NUMBER 4", NAME);
    if (basic.integer(5) != REC.integer(5)) return reportUncombined(-2, "VALUE NUMBER 5", NAME);
    if (count != values) return reportUncombined(-3, "NUMBER OF VALUES", NAME);
    addCase(basic, item, values, complexFlag == 1, wantsComplex, REC);
  }
  // Set at the very end, so NW stays 0 after a failure, though REC may then hold part of a sum.
  NW = static_cast<int>(firstValue - 1 + values * (wantsComplex ? 2 : 1));
  REC.set(1, NW);
  return 0;
}

int KIFLAY(int NLAY, std::span<const int> LAYLST) {
  LAYERSELECTION = {};
  if (NLAY == -1) return 0;
  // Without max, a negative NLAY would become a huge size in the cast. NLAY 0 gives an empty list,
  // which selects no layer at all.
  const auto layers =
      LAYLST.first(std::min(LAYLST.size(), static_cast<std::size_t>(std::max(NLAY, 0))));
  int previous = 0;
  for (const int layer : layers) {
    if (layer < 1) return -1;
    if (layer <= previous) return -2;
    previous = layer;
  }
  LAYERSELECTION = {false, {layers.begin(), layers.end()}};
  return 0;
}

}  // namespace quandel
