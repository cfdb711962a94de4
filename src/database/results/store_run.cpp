/*
 * Stores the records at the beginning of an array with one write, where PRES73 would take them one
 * by one. findRun gathers those that may go together, keepNewOnes cuts them down to free entries
 * of one page of the pointer table, and storeNewOnes takes the areas, writes the numbers and sets
 * the entries last. The Run is handed through these steps, and later ones shorten it from its end,
 * so that what is left is still the beginning of the array. An answer of 0 leaves the next record
 * to PRES73.
 */
#include "database/results/store_run.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/record_changes.h"
#include "database/results/record_space.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"

namespace quandel {
namespace {

constexpr std::size_t mostRecords = PointerEntries::pageLength;

// The first records of an array that may go together.
struct Run {
  // In a falling run the lowest record is the last one, so lowest and place change their answers
  // whenever count does.
  std::size_t count = 0;
  std::int64_t first = 0;  // reference of all; the second one and the length of each:
  std::array<std::int64_t, mostRecords> second, length;
  bool isFalling = false;  // the second reference, else it rises

  References references(std::size_t i) const { return {first, second[i], 0}; }
  References lowest() const { return references(isFalling ? count - 1 : 0); }
  References highest() const { return references(isFalling ? 0 : count - 1); }
  // Second references 9, 8, 6 fall to the lowest one, 6, and get the places 3, 2, 0.
  std::size_t place(std::size_t i) const {  // of its entry, from the lowest one on
    return static_cast<std::size_t>(second[i] - lowest()[1]);
  }
};

// A length or a reference; 0 for what has to be looked at more closely.
std::int64_t plainNumber(float number) {
  // Written so that NaN fails too, and tested before the cast, which is undefined for a float that
  // the integer can't hold. 2.5 passes here, becomes 2 and is refused below.
  if (!(number >= 1 && number < largestRecordNumber)) return 0;
  const auto whole = static_cast<std::int32_t>(number);
  return static_cast<float>(whole) == number ? whole : 0;
}

Run findRun(std::span<const float> records) {
  constexpr std::int64_t withReferences = 3;
  Run run;
  while (run.count < mostRecords && std::ssize(records) >= withReferences) {
    const std::int64_t length = plainNumber(records[0]), first = plainNumber(records[1]),
                       second = plainNumber(records[2]);
    // A length beyond the rest of the array ends the run, so the subspan below stays inside.
    if (length < withReferences || length > std::ssize(records) || first == 0 || second == 0) break;
    if (run.count > 0) {
      const std::int64_t before = run.second[run.count - 1];
      // The second record sets the direction: 5, 3, 2 is a falling run of three, while 5, 6, 8, 7
      // ends in front of the 7.
      if (run.count == 1) run.isFalling = second < before;
      if (first != run.first || second == before || run.isFalling != (second < before)) break;
    }
    run.first = first;
    run.second[run.count] = second;
    run.length[run.count++] = length;
    records = records.subspan(length);
  }
  return run;
}

// Leaves those whose entries are free and lie together. False: none.
bool keepNewOnes(DataGroup& group, Run& run) {
  constexpr std::int64_t largestTable = 2'000'000'000;
  const References last = run.highest(), &extents = tableExtents(group);
  if (std::max(extents[0], last[0]) * std::max(extents[1], last[1]) > largestTable) return false;
  bool extended = false;
  // The first reference is the same throughout, so a table that reaches the highest record has
  // room for the others.
  if (extendTable(group, last, extended) < 0) return false;
  if (run.isFalling) {  // down to the beginning of the page
    // With the highest second reference 10 and 3 entries in front of it on its page, 7 may stay
    // and 6 goes. The first record is the highest one itself, so at least one is left.
    const auto inFront =
        static_cast<std::int64_t>(PointerEntries::placeOf(entryNumber(group, last)));
    while (run.second[run.count - 1] < last[1] - inFront) --run.count;
  }
  const auto entries = changeableEntries(group, entryNumber(group, run.lowest()));
  std::size_t free = 0;
  // Stops at the first entry that is taken or lies behind the page, even if later ones are free.
  // Count must stay as it is during the loop, as place depends on it.
  for (; free < run.count; ++free) {
    const std::size_t place = run.place(free);
    if (place >= entries.size() || entries[place] != 0) break;
  }
  run.count = free;
  return free > 0;
}

// Numbers of the records that were stored; 0 when the storage layer failed.
std::size_t storeNewOnes(DataGroup& group, Run& run, std::span<const float> records) {
  const std::int64_t start = takeRecordArea(group, run.length[0], run.first);
  if (start == 0) return 0;
  // The areas behind the first one may be fewer than asked for; the run then ends with the last
  // that was given.
  run.count = 1 + takeAreasBehind(run.first, HalfWordPosition(start), run.length[0],
                                  std::span(run.length).subspan(1, run.count - 1));
  // Each begins with a file word.
  std::array<std::int64_t, mostRecords> places;
  std::size_t numbers = 0;
  std::int64_t room = 0;
  for (std::size_t i = 0; i < run.count; ++i) {
    places[i] = start + room;
    room += areaOfRecord(run.length[i]);
    numbers += static_cast<std::size_t>(run.length[i]);
  }
  records = records.first(numbers);
  std::vector<float> spread;
  // Where areas are longer than their records, each record is copied to the beginning of its area
  // and zeros fill the gaps, so that one write still does for the run.
  if (room != std::ssize(records) && run.count > 1) {
    spread.resize(static_cast<std::size_t>(room));
    for (std::size_t i = 0, from = 0; i < run.count; from += run.length[i++])
      std::copy_n(records.begin() + from, run.length[i], spread.begin() + (places[i] - start));
    records = spread;
  }
  // Numbers go out before the entries are set, so a failure here leaves no entry that leads to an
  // unwritten record.
  if (!writeNumbers(group, start, 1, records)) return 0;

  // Asked for again, since a shorter falling run has another lowest record.
  const std::int64_t entry = entryNumber(group, run.lowest());
  const auto entries = changeableEntries(group, entry);
  if (entries.empty()) return 0;
  noteChange(group, entry);
  for (std::size_t i = 0; i < run.count; ++i) entries[run.place(i)] = places[i];
  return numbers;
}

}  // namespace

std::size_t storeRun(std::string_view name, std::span<const float> records) {
  if (!outputFile().isDataBase() || RESULTFILES.printSwitch > 0 || storageFailed()) return 0;
  DataGroup* const group = IDGW73(name).group;
  if (group == nullptr || group->references() != 2 || group->isDouble() ||
      group->type() >= textType)
    return 0;
  Run run = findRun(records);
  if (run.count == 0) return 0;
  // The areas are taken after the entries have been found free, so a run that is refused uses up
  // no room in the file.
  const std::size_t stored = keepNewOnes(*group, run) ? storeNewOnes(*group, run, records) : 0;
  if (stored == 0) {
    clearStorageError();  // PRES73 meets it again
    return 0;
  }
  // The last record in the order of the array, which in a falling run is the one with the lowest
  // reference.
  group->position = run.references(run.count - 1);
  group->IPSEQ = 0;
  group->recordInParts = 0;
  return stored;
}

}  // namespace quandel
