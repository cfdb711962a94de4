/*
 * Carries records between a data base file and arrays of float or double, and finds room and chain
 * links for them. Reading and writing choose their routine by the group's precision and convert
 * only where the caller's differs, in portions through a small array. takeRecordArea returns the
 * position behind the link, so the link routines and releaseRecordArea step back by linkLength to
 * find the area's true start. Failures stand in the shared storage state, which has to be asked
 * after a link was read, since a failed read looks like the end of a chain.
 */
#include "database/results/record_access.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <limits>
#include <type_traits>

#include "database/results/record.h"
#include "database/results/record_space.h"
#include "database/results/result_status.h"
#include "database/storage/error_reports.h"
#include "database/storage/md_file_table.h"
#include "database/storage/space_allocation.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/word_transfer.h"
#include "foundation/text/text_fields.h"

namespace quandel {
namespace {

// Longer records go in several portions: 2000 numbers as 1024 and 976.
constexpr std::size_t converted = 1024;  // numbers converted at a time

// The first text element of a record, counted from 1; behind every record when it has none.
std::int64_t firstTextElement(const DataGroup& group) {
  // Groups of other types get a number that lies behind every record, so that the one test `first
  // < text` serves both kinds.
  if (group.type() != textType) return std::int64_t{1} << 40;
  return group.references() == 0 ? 6 : 5;
}

// One that single precision does not have becomes the largest that it has.
float inSinglePrecision(const DataGroup& group, double number) {
  // 1e39 becomes infinite here and is kept as about 3.4e38 with its sign; the number itself is
  // noted under the group's name. What was infinite or no number before passes unchanged.
  const auto kept = static_cast<float>(number);
  if (std::isfinite(kept) || !std::isfinite(number)) return kept;
  FILEKNOWLEDGE.tooLarge[group.name].insert(number);
  return std::copysign(std::numeric_limits<float>::max(), kept);
}

// `at` is the place on the file, `first` the number within the record, which alone decides between
// number and text. It runs on across the portions, so text that begins in a later portion is still
// recognised.
template <class Number>
bool readSingles(const DataGroup& group, std::int64_t at, std::int64_t first,
                 std::span<Number> numbers) {
  HalfWordPosition position(at);
  if constexpr (std::is_same_v<Number, float>) {
    // Without a change of precision the bits go straight through, so text needs no care here.
    MARS02(group.IFTAB, position, std::ssize(numbers), numbers);
  } else {
    std::array<float, converted> part;
    const std::int64_t text = firstTextElement(group);
    while (!numbers.empty() && !storageFailed()) {
      const std::size_t count = std::min(numbers.size(), part.size());
      // The loop doesn't move `position` itself: it relies on MARS02 to leave it behind what was
      // read.
      MARS02(group.IFTAB, position, static_cast<std::int64_t>(count), part);
      for (std::size_t i = 0; i < count; ++i, ++first) {
        if (first < text) {
          numbers[i] = part[i];
        } else {
          // Converting to double would give the text another bit pattern.
          setTextElement(numbers[i], textElement(part[i]));
        }
      }
      numbers = numbers.subspan(count);
    }
  }
  return !storageFailed();
}

// The counterpart of readSingles, with the same count of `first`. Numbers that are too large are
// limited on the way to the file; text elements give their first 4 bytes.
template <class Number>
bool writeSingles(const DataGroup& group, std::int64_t at, std::int64_t first,
                  std::span<const Number> numbers) {
  HalfWordPosition position(at);
  if constexpr (std::is_same_v<Number, float>) {
    MAWS02(group.IFTAB, position, std::ssize(numbers), numbers);
  } else {
    std::array<float, converted> part;
    const std::int64_t text = firstTextElement(group);
    while (!numbers.empty() && !storageFailed()) {
      const std::size_t count = std::min(numbers.size(), part.size());
      for (std::size_t i = 0; i < count; ++i, ++first) {
        if (first < text) {
          part[i] = inSinglePrecision(group, numbers[i]);
        } else {
          setTextElement(part[i], textElement(numbers[i]));
        }
      }
      MAWS02(group.IFTAB, position, static_cast<std::int64_t>(count), part);
      numbers = numbers.subspan(count);
    }
  }
  return !storageFailed();
}

// Has no `first`, because double-precision groups treat no element as text: all go by value.
template <class Number>
bool readDoubles(const DataGroup& group, std::int64_t at, std::span<Number> numbers) {
  ValuePosition position(at);
  if constexpr (std::is_same_v<Number, double>) {
    MARD02(group.IFTAB, position, std::ssize(numbers), numbers);
  } else {
    std::array<double, converted> part;
    while (!numbers.empty() && !storageFailed()) {
      const std::size_t count = std::min(numbers.size(), part.size());
      MARD02(group.IFTAB, position, static_cast<std::int64_t>(count), part);
      std::transform(part.begin(), part.begin() + static_cast<std::ptrdiff_t>(count),
                     numbers.begin(),
                     [&](double number) { return inSinglePrecision(group, number); });
      numbers = numbers.subspan(count);
    }
  }
  return !storageFailed();
}

template <class Number>
bool writeDoubles(const DataGroup& group, std::int64_t at, std::span<const Number> numbers) {
  ValuePosition position(at);
  if constexpr (std::is_same_v<Number, double>) {
    MAWT02(group.IFTAB, position, std::ssize(numbers), numbers);
  } else {
    std::array<double, converted> part;
    while (!numbers.empty() && !storageFailed()) {
      const std::size_t count = std::min(numbers.size(), part.size());
      // Each single-precision number is exact in double precision, so nothing has to be limited or
      // noted.
      std::copy_n(numbers.begin(), count, part.begin());
      MAWT02(group.IFTAB, position, static_cast<std::int64_t>(count), part);
      numbers = numbers.subspan(count);
    }
  }
  return !storageFailed();
}

template <class Number>
bool readAny(const DataGroup& group, std::int64_t record, std::int64_t first,
             std::span<Number> numbers) {
  // Both count from 1: number 4 of a record at 101 stands at 104. The unit is that of the group,
  // half-words or values.
  const std::int64_t at = record + first - 1;
  return group.isDouble() ? readDoubles(group, at, numbers)
                          : readSingles(group, at, first, numbers);
}

template <class Number>
bool writeAny(const DataGroup& group, std::int64_t record, std::int64_t first,
              std::span<const Number> numbers) {
  const std::int64_t at = record + first - 1;
  return group.isDouble() ? writeDoubles(group, at, numbers)
                          : writeSingles(group, at, first, numbers);
}

// Only groups with two references that are not chained share chunks by their first reference; the
// others get an area of their own. 0 when there is no room.
std::int64_t takeSingles(const DataGroup& group, std::int64_t count, std::int64_t firstReference) {
  HalfWordPosition start;
  if (group.references() == 2 && group.type() != chainedType) {
    const int status =
        CHNK73(group.name, firstReference, group.references(), group.IFTAB, start, count);
    // CHNK73 turns a refusal into a status and clears the storage error. It is set again so that
    // callers who ask storageFailed() learn of it.
    if (status == -writingNotAllowed) DHSPAR.IERR = allocationRefused;  // CHNK73 takes it back
    return status < 0 ? 0 : start.value;
  }
  std::int64_t file = group.IFTAB;
  return IAMS03(file, count).value;
}

// Where a chain ends, 0 when it runs in a ring.
std::int64_t endOfChain(const DataGroup& group, std::int64_t record) {
  std::int64_t mark = record;
  for (std::int64_t steps = 0, limit = 1;;) {
    const std::int64_t next = readLink(group, record);
    if (next <= 0) return record;
    if (next == mark) return 0;
    record = next;
    if (++steps == limit) {
      mark = record;
      steps = 0;
      limit *= 2;
    }
  }
}

}  // namespace

// Word 1 is the length, so references begin at word 2 or later. {5, 4, 1, 7, 0} with two
// references gives {4, 1, 0}; in a chained group the second stands in word 6, which this record
// doesn't have, and a missing word counts as 0: {4, 0, 0}.
template <class Number>
References recordReferences(int referenceCount, int recordType, std::span<const Number> record) {
  const auto word = [&](std::size_t i) -> std::int64_t {
    return i <= record.size() ? nearestInteger(static_cast<double>(record[i - 1])) : 0;
  };
  switch (referenceCount) {
    case 1:
      return {word(recordType == userNumberType ? 3 : 2), 0, 0};
    case 2:
      return {word(2), word(recordType == chainedType ? 6 : 3), 0};
    case 3:
      return {word(2), word(3), word(4)};
    default:
      return {};
  }
}
// The template's body is in this file alone, so another number type needs a line here and one in
// the header.
template References recordReferences<float>(int, int, std::span<const float>);
template References recordReferences<double>(int, int, std::span<const double>);

bool readNumbers(const DataGroup& group, std::int64_t record, std::int64_t first,
                 std::span<float> numbers) {
  return readAny(group, record, first, numbers);
}
bool readNumbers(const DataGroup& group, std::int64_t record, std::int64_t first,
                 std::span<double> numbers) {
  return readAny(group, record, first, numbers);
}
bool writeNumbers(const DataGroup& group, std::int64_t record, std::int64_t first,
                  std::span<const float> numbers) {
  return writeAny(group, record, first, numbers);
}
bool writeNumbers(const DataGroup& group, std::int64_t record, std::int64_t first,
                  std::span<const double> numbers) {
  return writeAny(group, record, first, numbers);
}

// With a link of 2, a record of 10 numbers takes 12 half-words; if they start at 501, the result
// is 503. The link is set to 0 at once, so that the new record counts as the end of a chain before
// it is hung into one. An error that stands from an earlier call also gives 0.
std::int64_t takeRecordArea(DataGroup& group, std::int64_t count, std::int64_t firstReference) {
  if (storageFailed() || count <= 0) return 0;
  const std::int64_t link = linkLength(group);
  std::int64_t start = 0;
  if (group.isDouble()) {
    std::int64_t file = group.IFTAB;
    start = IAMD03(file, count + link).value;
  } else {
    start = takeSingles(group, count + link, firstReference);
  }
  if (storageFailed() || start == 0) return 0;
  clearStorageError();  // what is positive is a warning
  if (link > 0) writeLink(group, start + link, 0);
  return storageFailed() ? 0 : start + link;
}

// `record` and `count` are those of the record without its link, as for takeRecordArea; the link's
// room is added here and goes back with it.
void releaseRecordArea(const DataGroup& group, std::int64_t record, std::int64_t count) {
  const std::int64_t link = linkLength(group);
  if (group.isDouble()) {
    REMD03(group.IFTAB, ValuePosition(record - link), count + link);
  } else {
    REMS03(group.IFTAB, HalfWordPosition(record - link), count + link);
  }
}

// A link is a 64-bit position: it fills one value or two half-words. Files with 4-byte integers
// keep it in one half-word.
std::int64_t linkLength(const DataGroup& group) {
  if (group.type() != chainedType) return 0;
  if (group.isDouble()) return 1;
  return hasShortIntegers(group.IFTAB) ? 1 : 2;
}

std::int64_t readLink(const DataGroup& group, std::int64_t record) {
  const std::int64_t length = linkLength(group);
  if (length == 0) return 0;
  // The double only carries the bits of an integer, so it is reinterpreted and not converted.
  if (group.isDouble()) {
    std::array<double, 1> link{};
    ValuePosition position(record - length);
    MARD02(group.IFTAB, position, 1, link);
    return storageFailed() ? 0 : std::bit_cast<std::int64_t>(link[0]);
  }
  std::array<std::int32_t, 2> link{};
  HalfWordPosition position(record - length);
  MARS02(group.IFTAB, position, length, link);
  // The same result as at the end of a chain; only storageFailed() tells them apart.
  if (storageFailed()) return 0;
  return length == 1 ? link[0] : std::bit_cast<std::int64_t>(link);
}

void writeLink(const DataGroup& group, std::int64_t record, std::int64_t next) {
  const std::int64_t length = linkLength(group);
  if (length == 0) return;
  if (group.isDouble()) {
    const std::array<double, 1> link{std::bit_cast<double>(next)};
    ValuePosition position(record - length);
    MAWT02(group.IFTAB, position, 1, link);
    return;
  }
  // The lower half first: a file of 4-byte integers has that alone.
  constexpr std::int64_t notConverted = -9;
  // 2147483648 would not survive in 4 bytes. Nothing is written then and an error is set, where a
  // shortened link would lead to a wrong place.
  if (length == 1 && next != static_cast<std::int32_t>(next)) {
    DHSPAR.IERR = notConverted;
    return;
  }
  const auto link = std::bit_cast<std::array<std::int32_t, 2>>(next);
  HalfWordPosition position(record - length);
  MAWS02(group.IFTAB, position, length, link);
}

// The ring search of endOfChain, spread over calls: its mark and step count stay in the group
// between them. A record other than the expected one begins a new walk, so two chains of one group
// read in turn keep resetting it, and a ring may then go unnoticed.
std::int64_t nextInChain(DataGroup& group, std::int64_t record) {
  ChainWalk& walk = group.chainWalk;
  if (record != walk.expected) walk = {record, record};
  const std::int64_t next = readLink(group, record);
  const bool isRing = next > 0 && next == walk.mark;
  if (next <= 0 || isRing) {
    walk = {};
    return isRing ? -1 : 0;
  }
  walk.expected = next;
  if (++walk.steps == walk.limit) {
    walk.mark = next;
    walk.steps = 0;
    walk.limit *= 2;
  }
  return next;
}

// chainEnds remembers the record last appended to each chain, so that the next one usually costs
// one link read and not the whole chain. A remembered record needn't still be the last, as the
// search goes on from there. `record` should carry a link of 0, as takeRecordArea leaves it.
bool appendToChain(DataGroup& group, std::int64_t first, std::int64_t record) {
  constexpr std::size_t mostEnds = 1 << 16;
  const auto known = group.chainEnds.find(first);
  const std::int64_t last =
      endOfChain(group, known == group.chainEnds.end() ? first : known->second);
  // Has to come before `last` is used: after a failed read it names a record that may not be the
  // end.
  if (storageFailed()) return false;
  if (last == 0) {
    ReportLine(5).text("Error in chaining of records. IDGR:").text(padded(group.name, 8)).print();
    return false;
  }
  // The file comes first: the new end is remembered only when the link to it has been written.
  writeLink(group, last, record);
  if (storageFailed()) return false;
  if (known != group.chainEnds.end()) {
    known->second = record;
  } else {
    // Forgetting all ends only costs longer searches, and keeps the table within 65536 entries.
    if (group.chainEnds.size() >= mostEnds) group.chainEnds.clear();
    group.chainEnds.emplace(first, record);
  }
  return true;
}

}  // namespace quandel
