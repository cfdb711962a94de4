/*
 * Translates the beam groups 14, 15 and 16 of an old result file into records: points with axes,
 * loads, and the factors that combine load cases. Each group is read word by word through a
 * RealGroup, which also carries the failure that stops the loops. Loads are given in the axes of
 * the beam and are turned into those of the superelement with the axes in the RDPOINTS records.
 * Group 14 stores such records, so it has to come before group 15.
 */
#include <algorithm>
#include <array>
#include <cmath>

#include "database/results/delete_records.h"
#include "database/results/pointer_tables.h"
#include "database/results/result_status.h"
#include "foundation/elements/kavel_types.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "operations/translate/translators.h"

namespace quandel {
namespace {

using Vector = std::array<float, 3>;

// Filled step by step by findEnds; when that returns false, the values may be set in part and must
// not be used.
struct Ends {
  int type = 0;
  Vector first{}, second{};
};
// The type of an element and the points of its first two nodes; false when one is missing.
bool findEnds(Translation& translation, int element, Ends& ends) {
  const Record* record = translation.find("GELMNT1", {element});
  if (record == nullptr) return false;
  // Taken out before the next find(), because the same pointer then goes on to the nodes.
  ends.type = record->integer(4);
  const std::array nodes = {record->integer(6), record->integer(7)};
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    record = translation.find("GCOORD", {nodes[i]});
    if (record == nullptr) return false;
    const auto node = recordAs<GCOORD>(*record);
    (i == 0 ? ends.first : ends.second) = {node.x, node.y, node.z};
  }
  return true;
}

}  // namespace

// Gives the distance between the first two nodes, or -1 when the element or a node is missing or
// the element is no beam. Nodes at one place give 0, so a caller that divides by the length has to
// ask for more than 0.
float BEMLEN(Translation& TRANSLATION, int IELEM) {
  Ends ends;
  if (!findEnds(TRANSLATION, IELEM, ends) || ends.type != kavelBeam) return -1;
  return PDIST(3, ends.first, ends.second);
}

// Lays three points on the line between the nodes: nodes at x = 0 and x = 4 give points at 0, 2
// and 4. The axes stay empty for the caller to add. Without two nodes the group is refused and an
// empty record comes back.
RDPOINTS beamPoints(Translation& translation, int group, int element) {
  Ends ends;
  if (!findEnds(translation, element, ends)) {
    translation.refuse(group, "ELEMENT " + std::to_string(element) + " HAS NO TWO NODES.");
    return {};
  }
  Vector middle{};
  for (std::size_t i = 0; i < middle.size(); ++i) middle[i] = (ends.first[i] + ends.second[i]) / 2;
  return {.element = element,
          .coordinateSet = kavelBeam,
          .elementType = kavelBeam,
          .points = 3,
          .grid = 10103,
          .places = {{1, ends.first}, {2, middle}, {3, ends.second}}};
}

void describeBeamCoordinates(Translation& translation) {
  // The number is the one beamPoints() writes as coordinateSet, so one record serves the points of
  // all beams.
  translation.storeWhenMissing("RDIELCOR", kavelBeam, {8, kavelBeam, 0, 0, 0, -1, 0, 1});
}

int RESF14(Translation& TRANSLATION) {
  RealGroup words(TRANSLATION, 14);
  if (words.isEmpty()) return words.end("IS EMPTY.");
  // An entry is a code, an element and nine numbers of axes: 2 + 9 = 11 words.
  constexpr int entryWords = 11, axesWords = 9;
  bool hasBeams = false;
  TRANSLATION.prepareTwoReferences("RDPOINTS");
  while (words.left() >= entryWords) {
    const int code = words.integer(), element = words.integer();
    if (code != 0) {
      // The axes of an entry that is not wanted must still be passed over, or the next code would
      // be read from the middle of them.
      words.skip(axesWords);
      continue;
    }
    RDPOINTS points = beamPoints(TRANSLATION, 14, element);
    std::vector<float> axes;
    words.append(axes, axesWords);
    // Axes that were not read whole must not be copied or stored.
    if (!words) return translationEnded;
    std::ranges::copy(axes, points.axes.emplace_back().begin());
    TRANSLATION.store(points);
    hasBeams = true;
  }
  if (hasBeams) describeBeamCoordinates(TRANSLATION);
  return words.end("IS TRANSLATED.");
}

// --- loads ----------------------------------------------------------------------------------

namespace {

// What the loads of one beam need, filled by findBeam(). The length can be -1, which matters for
// point loads alone.
struct LoadedBeam {
  int element = 0;
  float length = 0;
  Vector first{}, second{};
  std::array<float, 9> axes{};
};

// Turns vectors of a beam's axes into those of the superelement.
void appendTurned(std::vector<float>& turnedOnes, const LoadedBeam& beamElement,
                  std::span<const float> vectors, float factor) {
  // Takes whole vectors of three. An empty span adds nothing, which is how loads without an
  // imaginary part pass through the same code.
  for (std::size_t i = 0; i + 3 <= vectors.size(); i += 3) {
    Vector scaled{}, turned{};
    std::ranges::transform(vectors.subspan(i, 3), scaled.begin(),
                           [&](float value) { return factor * value; });
    MMULT(beamElement.axes, scaled, turned, 3, 3, 1);
    turnedOnes.insert(turnedOnes.end(), turned.begin(), turned.end());
  }
}

// The codes of the file have a half for complex loads, such as 1.5. Ten times the code is a whole
// number and can be compared exactly.
struct LoadCode {
  int code;  // ten times that of the file
  std::size_t values;
  int kind, isComplex;
};
// A line load has two distances and two vectors, 2 + 6 = 8 values; a point load has a position and
// one vector, 4. Complex loads bring the vectors once more: 14 and 7.
constexpr LoadCode loadCodes[] = {{10, 8, 1, 0}, {15, 14, 1, 1}, {20, 4, 2, 0}, {25, 7, 2, 1}};

BELOAD1 lineLoad(const LoadCode& code, const LoadedBeam& on, std::span<const float> values) {
  BELOAD1 load{.type = code.kind, .isComplex = code.isComplex, .element = on.element};
  load.fromEnd1 = values[0];
  load.fromEnd2 = values[1];
  appendTurned(load.values, on, values.subspan(2, 6), 1);  // one vector at each end
  appendTurned(load.imaginary, on, values.subspan(8), 1);
  return load;
}

// A force at a point acts on a hundredth of the beam, evenly: the same vector stands at both ends.
BELOAD1 pointLoad(const LoadCode& code, const LoadedBeam& on, std::span<const float> values) {
  constexpr float parts = 100;
  // With a length of 2 and a position of 0.5, half is 0.01. The load then starts 0.49 from the
  // first end and stops 1.49 from the second, which leaves 0.02, a hundredth of the beam.
  const float position = values[0], half = 0.5F * on.length / parts;
  BELOAD1 load{.type = code.kind, .isComplex = code.isComplex, .element = on.element};
  load.fromEnd1 = position - half;
  load.fromEnd2 = on.length - half - position;
  for (int end = 1; end <= 2; ++end) {
    // The force is spread over length / 100, so a force of 6 on a beam of length 2 becomes 6 * 100
    // / 2 = 300 per length, and 300 * 0.02 is 6 again. The length must be above 0, which
    // storeLoads() sees to.
    appendTurned(load.values, on, values.subspan(1, 3), parts / on.length);
    appendTurned(load.imaginary, on, values.subspan(4), parts / on.length);
  }
  return load;
}

// Has to run before the first load of group 15 is stored, since it deletes by the name of the
// record and would take the new loads too.
void dropLoadsOfModel(Translation& translation) {
  if (!translation.hasRecords("BELOAD1")) return;
  int status = PTCL73("BELOAD1");
  if (status >= 0) status = DTAB73("BELOAD1");
  if (status < 0) {
    translation.refuse(15, "THE BEAM LOADS OF THE MODEL CANNOT BE REPLACED.");
    return;
  }
  say(asText, {"BEAM LOADS ON INPUT FILE IGNORED.", "BEAM LOADS ON RESULT FILE IS USED."});
}

bool findBeam(Translation& translation, int element, LoadedBeam& found) {
  found.element = element;
  // A length of -1 is no failure here: line loads do without it, and storeLoads() refuses point
  // loads that need it.
  found.length = BEMLEN(translation, element);
  const Record* points = translation.find("RDPOINTS", {1, element});
  if (points == nullptr) return false;
  const auto layout = recordAs<RDPOINTS>(*points);
  if (!layout.axes.empty()) found.axes = layout.axes.front();
  return !layout.axes.empty();
}

// The loads of one beam: for each load case their number, then code and values of each.
void storeLoads(Translation& translation, RealGroup& words, const LoadedBeam& on,
                std::span<const float> entry) {
  const std::string where = "THE LOADS OF ELEMENT " + std::to_string(on.element);
  std::size_t at = 0;
  // Past the end this refuses the group and gives 0, so the loops around it have to look at
  // `words` before they trust a number.
  const auto next = [&] {
    if (at < entry.size()) return entry[at++];
    words.refuse(where + " END TOO EARLY.");
    return 0.0F;
  };
  for (int loadCase = 1; loadCase <= translation.superelement.loadCases && words; ++loadCase) {
    for (int left = nearestInteger(next()); left > 0 && words; --left) {
      // A code of 1.5 becomes 15; rounding takes away what the float lacks or has too much.
      const int number = nearestInteger(10.0 * next());
      const auto code = std::ranges::find(loadCodes, number, &LoadCode::code);
      // Comes before the test of the code, or the 0 of a failed next() would be reported as an
      // unknown code too.
      if (!words) return;
      if (code == std::end(loadCodes)) {
        words.refuse(where + " HAVE THE UNKNOWN CODE " + std::to_string(number / 10.0) + ".");
        return;
      }
      // The difference cannot wrap around, because `at` is moved only after a check that the words
      // are there.
      if (entry.size() - at < code->values) {
        words.refuse(where + " END TOO EARLY.");
        return;
      }
      const bool isPoint = code->kind == 2;
      // Written this way round, the test catches 0, the -1 of BEMLEN() and a NaN.
      if (isPoint && !(on.length > 0)) {
        words.refuse(where + " ACT ON A BEAM WITHOUT LENGTH.");
        return;
      }
      const auto values = entry.subspan(at, code->values);
      at += code->values;
      BELOAD1 load = (isPoint ? pointLoad : lineLoad)(*code, on, values);
      load.loadCase = loadCase;
      translation.store(load);
    }
  }
  // With one load case, the entry 1, 2.0, 0.5, 0, 0, 6 is used up exactly: one load, code 20 and
  // its four values. Anything behind that means that the counts do not fit the words.
  if (at < entry.size()) words.refuse(where + " HAVE WORDS LEFT OVER.");
}

}  // namespace

int RESF15(Translation& TRANSLATION) {
  RealGroup words(TRANSLATION, 15);
  if (words.isEmpty()) return words.end("IS EMPTY.");
  // Done after the test for an empty group, so that the loads of the model stay when there are
  // none to replace them.
  dropLoadsOfModel(TRANSLATION);
  std::vector<float> entry;
  while (words.left() > 0) {
    const int wordCount = words.integer(), element = words.integer();
    LoadedBeam on;
    if (words && !findBeam(TRANSLATION, element, on))
      return words.refuse("ELEMENT " + std::to_string(element) + " HAS LOADS BUT NO AXES.");
    entry.clear();
    // The count includes itself and the element: 8 stands for an entry of 6 words. The subtraction
    // is done in 64 bits, where no count can overflow.
    words.append(entry, std::int64_t{wordCount} - 2);
    if (words) storeLoads(TRANSLATION, words, on, entry);
  }
  return words.end("IS TRANSLATED.");
}

// Reads a table with one row for each result case and one factor in it for each load case. The row
// 1.2, 0, -1 gives a record with load case 1 alone and adds one to the negative factors, which are
// reported together at the end.
int RESF16(Translation& TRANSLATION) {
  RealGroup words(TRANSLATION, 16);
  if (words.isEmpty()) return words.end("IS EMPTY.");
  const TranslatedSuperelement& superelement = TRANSLATION.superelement;
  int negative = 0;
  for (int resultCase = 1; resultCase <= superelement.combinations && words; ++resultCase) {
    RBLODCMB record{.reference = resultCase};
    for (int loadCase = 1; loadCase <= superelement.loadCases && words; ++loadCase) {
      const float factor = words.next();
      if (factor < 0) ++negative;
      // Every factor has been read by now, so leaving one out does not shift the others. NaN is
      // left out as well.
      if (!(factor > 0)) continue;
      record.loads.push_back({loadCase, factor, 0});
    }
    // A result case without a positive factor gets no record.
    if (!record.loads.empty()) TRANSLATION.store(record);
  }
  if (negative > 0) {
    say(asLost(negative), "{} NEGATIVE FACTORS OF LOAD CASES ARE IGNORED.", negative);
  }
  return words.end("IS TRANSLATED.");
}

}  // namespace quandel
