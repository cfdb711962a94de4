/*
 * Translates group 36, the stresses at points within elements, and rearranges the points from the
 * old file's order into regular grids. RESF36 drives a StressReader in two passes: readEntry
 * describes an element's points and remembers how many values it has, then readStresses cuts the
 * values of each result case up by those entries. PNTGRD, RDSTRS, RDIELC and RDPNTS look the
 * element type up in the tables, and the last three store what they find. A known type whose
 * number of points has no table row is left out while its values are stepped over; an unknown type
 * ends the translation.
 */
#include <algorithm>
#include <map>

#include "foundation/messages/message_library.h"
#include "operations/translate/stress_tables.h"
#include "operations/translate/translators.h"

namespace quandel {
namespace {

constexpr int axesWords = 9;

// The zeros that pad a TypeList would match a type of 0, hence the test for a positive type.
bool isFor(const TypeList& types, int type) {
  return type > 0 && std::ranges::find(types, type) != types.end();
}
bool isFor(int tableCount, int count) { return tableCount == anyCount || tableCount == count; }

struct StressEntry {
  int element = 0, type = 0, points = 0, components = 0;
  // Points into pointSets_. The nodes of a std::map stay in place when further sets are added; a
  // container that moves its elements would leave this dangling.
  const std::vector<int>* places = nullptr;  // null: the element is left out
};

class StressReader {
 public:
  StressReader(Translation& translation, RealGroup& words)
      : translation_(translation), words_(words), elements_(translation.elements()) {}

  // Reads an element's points and stores what describes them.
  void readEntry() {
    StressPoints points;
    words_.skip(1);
    points.element = words_.integer();
    points.type = words_.integer();
    const int axesKind = words_.integer();
    points.points = words_.count(3);
    words_.append(points.coordinates, 3 * std::int64_t{points.points});
    // Checked before the axes are read, since axesKind decides how many words those take.
    if (words_ &&
        (axesKind < 0 || axesKind > 2 || points.element < 1 || points.element > elements_)) {
      words_.refuse("THE STRESS POINTS OF ELEMENT " + std::to_string(points.element) +
                    " ARE ILLEGAL.");
      return;
    }
    // Kind 1 has a system at each point, kind 2 one for the element, kind 0 none: with 4 points
    // the axes take 36, 9 or 0 words.
    const int systems = axesKind == 1 ? points.points : axesKind == 2 ? 1 : 0;
    words_.append(points.axes, std::int64_t{axesWords} * systems);
    const int components = words_.integer();
    if (!words_) return;
    const std::vector<int>* places = describe(points, components);
    if (!words_) return;
    if (places == nullptr) {
      say(asError, "SKIPPED INT. ELEMENT $$$$$$, TYPE: $$$", points.element, points.type);
    }
    // An element that is left out gets an entry too, because readStresses must step over its
    // values to reach those of the next element.
    entries_.push_back({points.element, points.type, points.points, components, places});
  }

  // Has to be called for the cases in file order, each time with all entries in place, as the
  // values carry no element number.
  void readStresses(const CaseOfResults& resultCase) {
    std::vector<float> values;
    for (const StressEntry& entry : entries_) {
      const std::int64_t valuesEach = std::int64_t{entry.components} * resultCase.valuesEach;
      const std::int64_t count = entry.points * valuesEach;
      if (entry.places == nullptr) {
        words_.skip(count);
        continue;
      }
      values.clear();
      words_.append(values, count);
      if (!words_) return;
      RVSTRESS record{{resultCase.reference, entry.element, 1, entry.type, {}}};
      // Copies the points in grid order, the order in which RDPNTS numbers them anew. Type 8 has
      // the places 1, 2, 4, 3, so with 3 components the third point copied starts at values[9] in
      // a real case and at values[18] in a complex one.
      for (const int point : *entry.places) {
        if (point == noPoint) continue;
        const auto from = values.begin() + (point - 1) * valuesEach;
        record.values.insert(record.values.end(), from, from + valuesEach);
      }
      translation_.store(record);
    }
  }

 private:
  // Elements of one type that have the same number of points.
  struct PointSet {
    // Stays 0 when RDIELC has no coordinates for this number of points; describe() then answers
    // null.
    int coordinateSet = 0;
    std::vector<int> places;
  };

  Translation& translation_;
  RealGroup& words_;
  int elements_;
  std::map<int, int> components_;  // by the element type, whose RDSTRESS stands for all of them
  std::map<std::pair<int, int>, PointSet> pointSets_;  // by type and number of points
  std::vector<StressEntry> entries_;

  // Stores what describes an element's stresses. Answers the places of its points; null when they
  // cannot be described.
  const std::vector<int>* describe(StressPoints& points, int components) {
    // The first element of a type fixes the number of components, since one RDSTRESS serves the
    // type. If the first has 3 and a later one 6, the later one is left out.
    int& known = components_[points.type];
    if (known == 0 && RDSTRS(translation_, points.type, components) == 0) known = components;
    // The tables are searched once per type and number of points. PNTGRD's answer needs no test
    // here: without a grid the places stay empty, and RDPNTS meets the same answer again.
    const auto [found, isNew] = pointSets_.try_emplace({points.type, points.points});
    PointSet& set = found->second;
    if (isNew) {
      int n1 = 0, n2 = 0, n3 = 0;
      (void)PNTGRD(points.type, points.points, set.places, n1, n2, n3);
      (void)RDIELC(translation_, points.type, points.points, set.coordinateSet);
    }
    if (!words_ || set.coordinateSet == 0 || known != components) return nullptr;
    points.coordinateSet = set.coordinateSet;
    return RDPNTS(translation_, points) == 0 ? &set.places : nullptr;
  }
};

}  // namespace

// Without a matching grid PLACES is empty and the sizes tell why: 1 for a known type with another
// number of points, such as type 20 with 9, and 0 for an unknown type.
int PNTGRD(int TY, int J, std::vector<int>& PLACES, int& N1, int& N2, int& N3) {
  const auto isOfType = [&](const PointGrid& grid) { return isFor(grid.types, TY); };
  const auto grid = std::ranges::find_if(pointGrids, [&](const PointGrid& candidate) {
    return isOfType(candidate) && isFor(candidate.points, J);
  });
  PLACES.clear();
  if (grid == std::end(pointGrids)) {
    N1 = N2 = N3 = std::ranges::any_of(pointGrids, isOfType) ? 1 : 0;
    return noPointGrid;
  }
  N1 = grid->sizes[0];
  N2 = grid->sizes[1];
  N3 = grid->sizes[2];
  // An empty list lets places and points agree. This also serves the grid of 27 places, more than
  // the 18 that a table row can hold.
  for (int i = 0; i < N1 * N2 * N3; ++i)
    PLACES.push_back(grid->places[0] == 0 ? i + 1 : grid->places[i]);
  return 0;
}

// Stores the first NCS codes of the matching row. The row of type 41 takes any number and has 4
// codes: NCS 3 stores 24, 26, 3, while NCS 5 ends the translation.
int RDSTRS(Translation& TRANSLATION, int TY, int NCS) {
  const auto found = std::ranges::find_if(stressComponents, [&](const StressComponents& candidate) {
    return isFor(candidate.types, TY) && isFor(candidate.components, NCS);
  });
  const auto codes = found == std::end(stressComponents)
                         ? 0
                         : std::ranges::count_if(found->codes, [](int c) { return c > 0; });
  // Without a matching row codes is 0, so whatever NCS is, it is refused here and found is not
  // dereferenced at the table's end.
  if (NCS < 1 || NCS > codes) {
    return TRANSLATION.refuse(36, std::to_string(NCS) + " STRESS COMPONENTS OF ELEMENT TYPE " +
                                      std::to_string(TY) + " ARE NOT KNOWN.");
  }
  TRANSLATION.storeWhenMissing(RDSTRESS{{TY, {found->codes.begin(), found->codes.begin() + NCS}}});
  return TRANSLATION.status();
}

// Returning 0 with REFERENCE 0 means that the type is known but not with J points; the caller
// decides what becomes of the element.
int RDIELC(Translation& TRANSLATION, int TY, int J, int& REFERENCE) {
  // Added to the type for elements that have another number of points than the first ones.
  constexpr int otherPoints = 1000;
  REFERENCE = 0;
  if (TRANSLATION.hasEnded()) return translationEnded;
  const auto isOfType = [&](const InternalCoordinates& row) { return isFor(row.types, TY); };
  if (std::ranges::none_of(internalCoordinates, isOfType)) {
    say(asError, "UNKNOWN ELEMENT TYPE : $$$$$$$$$", TY);
    return TRANSLATION.refuse(36, "ITS STRESS POINTS CANNOT BE DESCRIBED.");
  }
  const auto found =
      std::ranges::find_if(internalCoordinates, [&](const InternalCoordinates& candidate) {
        return isOfType(candidate) && isFor(candidate.points, J);
      });
  if (found == std::end(internalCoordinates)) return 0;
  const Record* stored = TRANSLATION.find("RDIELCOR", {TY});
  // The record length tells the sets of one type apart. Type 28 has 9 numbers for 8 points and 10
  // for 12 points: the set that comes first gets reference 28, the other 1028.
  REFERENCE = stored == nullptr || stored->length() == found->count ? TY : TY + otherPoints;
  std::vector<float> record = {0, static_cast<float>(REFERENCE)};
  // count includes the leading number and the reference, so a count of 9 takes 7 numbers from the
  // table.
  record.insert(record.end(), found->numbers.begin(), found->numbers.begin() + found->count - 2);
  TRANSLATION.storeWhenMissing("RDIELCOR", REFERENCE, std::move(record));
  return TRANSLATION.status();
}

int RDPNTS(Translation& TRANSLATION, const StressPoints& ENTRY) {
  std::vector<int> places;
  int n1 = 0, n2 = 0, n3 = 0;
  if (PNTGRD(ENTRY.type, ENTRY.points, places, n1, n2, n3) != 0) return noPointGrid;
  // A row for any number of points still has a fixed number of occupied places: type 8 has 4, so 9
  // points are refused. Agreement also keeps the copies below within the coordinates that were
  // read.
  if (std::ranges::count_if(places, [](int k) { return k != noPoint; }) != ENTRY.points) {
    return TRANSLATION.refuse(36, "ELEMENT " + std::to_string(ENTRY.element) + " HAS " +
                                      std::to_string(ENTRY.points) + " STRESS POINTS.");
  }
  // The grid sizes are packed with two decimal digits each: 1, 2, 2 becomes 10202.
  RDPOINTS record{.element = ENTRY.element,
                  .coordinateSet = ENTRY.coordinateSet,
                  .elementType = ENTRY.type,
                  .points = ENTRY.points,
                  .grid = n1 * 10000 + n2 * 100 + n3};
  const auto addAxes = [&](int system) {
    std::copy_n(ENTRY.axes.begin() + axesWords * system, axesWords,
                record.axes.emplace_back().begin());
  };
  const auto systems = ENTRY.axes.size() / axesWords;
  // A single system is stored once for the element. Several are added one per occupied place, so
  // they follow the new order of the points.
  if (systems == 1) addAxes(0);
  int newNumber = 0;
  for (const int point : places) {
    RDPOINTS::Place& place = record.places.emplace_back();
    if (point == noPoint) continue;
    // New numbers run through the occupied places, so old point 4 of type 8 becomes point 3.
    place.point = ++newNumber;
    std::copy_n(ENTRY.coordinates.begin() + 3 * (point - 1), 3, place.coordinates.begin());
    if (systems > 1) addAxes(point - 1);
  }
  TRANSLATION.store(record);
  return TRANSLATION.status();
}

int RESF36(Translation& TRANSLATION) {
  RealGroup words(TRANSLATION, 36);
  if (words.isEmpty()) return words.end("IS EMPTY.");
  TRANSLATION.prepareTwoReferences("RDPOINTS");
  StressReader reader(TRANSLATION, words);
  for (int i = 0; i < TRANSLATION.superelement.stressEntries && words; ++i) reader.readEntry();
  // The lists lie between the entries and the stresses, so this call cannot move before or after
  // either loop.
  readValueLists(TRANSLATION, words, 4);
  TRANSLATION.prepareTwoReferences("RVSTRESS");
  for (const CaseOfResults& resultCase : casesOfResults(TRANSLATION)) {
    if (words) reader.readStresses(resultCase);
  }
  return words.end("IS TRANSLATED.");
}

}  // namespace quandel
