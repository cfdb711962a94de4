#include <algorithm>
#include <map>

#include "foundation/messages/message_library.h"
#include "operations/translate/stress_tables.h"
#include "operations/translate/translators.h"

namespace quandel {
namespace {

constexpr int axesWords = 9;

bool isFor(const TypeList& types, int type) {
  return type > 0 && std::ranges::find(types, type) != types.end();
}
bool isFor(int tableCount, int count) { return tableCount == anyCount || tableCount == count; }

const PointGrid* gridFor(int type, int points) {
  const auto found = std::ranges::find_if(pointGrids, [&](const PointGrid& grid) {
    return isFor(grid.types, type) && isFor(grid.points, points);
  });
  return found == std::end(pointGrids) ? nullptr : &*found;
}

// Points of the old file in the order of the grid's places; noPoint where there is none.
std::vector<int> placesOf(const PointGrid& grid) {
  std::vector<int> places(static_cast<std::size_t>(grid.sizes[0] * grid.sizes[1] * grid.sizes[2]));
  for (std::size_t i = 0; i < places.size(); ++i)
    places[i] = grid.places[0] == 0 ? static_cast<int>(i) + 1 : grid.places[i];
  return places;
}

struct StressEntry {
  int element = 0, type = 0, points = 0, components = 0;
  std::vector<float> coordinates, axes;
  const std::vector<int>* places = nullptr;  // null: the element is left out
};

// What is known of an element type: its records stand for all elements of that type.
struct DescribedType {
  int components = 0;
  const InternalCoordinates* coordinates = nullptr;
  std::vector<int> places;
};

class StressReader {
 public:
  StressReader(Translation& translation, RealGroup& words)
      : translation_(translation), words_(words), elements_(translation.elements()) {}

  // Reads an element's points and stores what describes them.
  void readEntry() {
    StressEntry entry;
    words_.skip(1);
    entry.element = words_.integer();
    entry.type = words_.integer();
    const int axesKind = words_.integer();
    entry.points = words_.count(3);
    words_.append(entry.coordinates, 3 * std::int64_t{entry.points});
    if (words_ &&
        (axesKind < 0 || axesKind > 2 || entry.element < 1 || entry.element > elements_)) {
      words_.refuse("THE STRESS POINTS OF ELEMENT " + std::to_string(entry.element) +
                    " ARE ILLEGAL.");
      return;
    }
    const int systems = axesKind == 1 ? entry.points : axesKind == 2 ? 1 : 0;
    words_.append(entry.axes, std::int64_t{axesWords} * systems);
    entry.components = words_.integer();
    if (!words_) return;
    entry.places = describe(entry);
    if (entry.places != nullptr) {
      storePoints(entry);
    } else if (words_) {
      MSGPUT("SKIPPED INT. ELEMENT $$$$$$, TYPE: $$$");
      MSGSETINT(entry.element);
      MSGSETINT(entry.type);
      MSGUSE(2);
    }
    entry.coordinates = entry.axes = {};
    entries_.push_back(std::move(entry));
  }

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
      std::vector<float> record = {0, static_cast<float>(resultCase.reference),
                                   static_cast<float>(entry.element), 1,
                                   static_cast<float>(entry.type)};
      for (const int point : *entry.places) {
        if (point == noPoint) continue;
        const auto from = values.begin() + (point - 1) * valuesEach;
        record.insert(record.end(), from, from + valuesEach);
      }
      translation_.store("RVSTRESS", std::move(record));
    }
  }

 private:
  Translation& translation_;
  RealGroup& words_;
  int elements_;
  std::map<int, DescribedType> types_;
  std::vector<StressEntry> entries_;

  // Stores RDSTRESS and RDIELCOR of the element's type when it is the first of it. Answers the
  // places of the element's points; null when they cannot be described.
  const std::vector<int>* describe(const StressEntry& entry) {
    DescribedType& described = types_[entry.type];
    if (described.components == 0 && !describeComponents(entry, described)) return nullptr;
    const InternalCoordinates* coordinates = nullptr;
    bool isKnownType = false;
    for (const InternalCoordinates& candidate : internalCoordinates) {
      if (!isFor(candidate.types, entry.type)) continue;
      isKnownType = true;
      if (isFor(candidate.points, entry.points)) coordinates = &candidate;
    }
    if (!isKnownType) {
      words_.refuse("UNKNOWN ELEMENT TYPE : " + std::to_string(entry.type));
      return nullptr;
    }
    const PointGrid* grid = gridFor(entry.type, entry.points);
    if (coordinates == nullptr || grid == nullptr) return nullptr;
    if (described.coordinates == nullptr) {
      described.coordinates = coordinates;
      described.places = placesOf(*grid);
      std::vector<float> record = {0, static_cast<float>(entry.type)};
      record.insert(record.end(), coordinates->numbers.begin(),
                    coordinates->numbers.begin() + coordinates->count - 2);
      translation_.storeWhenMissing("RDIELCOR", entry.type, std::move(record));
    }
    const bool fits =
        described.coordinates == coordinates && described.components == entry.components;
    const auto pointCount =
        std::ranges::count_if(described.places, [](int k) { return k != noPoint; });
    if (fits && pointCount != entry.points) {
      words_.refuse("ELEMENT " + std::to_string(entry.element) + " HAS " +
                    std::to_string(entry.points) + " STRESS POINTS.");
      return nullptr;
    }
    return fits ? &described.places : nullptr;
  }

  bool describeComponents(const StressEntry& entry, DescribedType& described) {
    const auto found =
        std::ranges::find_if(stressComponents, [&](const StressComponents& candidate) {
          return isFor(candidate.types, entry.type) &&
                 isFor(candidate.components, entry.components);
        });
    const auto codes = found == std::end(stressComponents)
                           ? 0
                           : std::ranges::count_if(found->codes, [](int c) { return c > 0; });
    if (entry.components < 1 || entry.components > codes) {
      words_.refuse(std::to_string(entry.components) + " STRESS COMPONENTS OF ELEMENT TYPE " +
                    std::to_string(entry.type) + " ARE NOT KNOWN.");
      return false;
    }
    described.components = entry.components;
    const auto type = static_cast<float>(entry.type);
    std::vector<float> record = {0, type, static_cast<float>(entry.components)};
    record.insert(record.end(), found->codes.begin(), found->codes.begin() + entry.components);
    translation_.storeWhenMissing("RDSTRESS", entry.type, std::move(record));
    return true;
  }

  void storePoints(const StressEntry& entry) {
    const PointGrid& grid = *gridFor(entry.type, entry.points);
    const auto type = static_cast<float>(entry.type);
    const auto systems = entry.axes.size() / axesWords;
    std::vector<float> record = {
        0,
        1,
        static_cast<float>(entry.element),
        type,
        type,
        static_cast<float>(entry.points),
        static_cast<float>(grid.sizes[0] * 10000 + grid.sizes[1] * 100 + grid.sizes[2]),
        static_cast<float>(systems),
        0};
    std::vector<float> axes;
    float newNumber = 0;
    for (const int point : *entry.places) {
      if (point == noPoint) {
        record.push_back(noPoint);
        continue;
      }
      record.push_back(++newNumber);
      const auto from = entry.coordinates.begin() + 3 * (point - 1);
      record.insert(record.end(), from, from + 3);
      if (systems > 1) {
        const auto system = entry.axes.begin() + axesWords * (point - 1);
        axes.insert(axes.end(), system, system + axesWords);
      }
    }
    const std::vector<float>& ordered = systems > 1 ? axes : entry.axes;
    record.insert(record.end(), ordered.begin(), ordered.end());
    translation_.store("RDPOINTS", std::move(record));
  }
};

}  // namespace

int RESF36(Translation& TRANSLATION) {
  RealGroup words(TRANSLATION, 36);
  if (words.isEmpty()) return words.end("IS EMPTY.");
  TRANSLATION.prepareTwoReferences("RDPOINTS");
  StressReader reader(TRANSLATION, words);
  for (int i = 0; i < TRANSLATION.superelement.stressEntries && words; ++i) reader.readEntry();
  readValueLists(TRANSLATION, words, 4);
  TRANSLATION.prepareTwoReferences("RVSTRESS");
  for (const CaseOfResults& resultCase : casesOfResults(TRANSLATION)) {
    if (words) reader.readStresses(resultCase);
  }
  return words.end("IS TRANSLATED.");
}

}  // namespace quandel
