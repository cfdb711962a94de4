/*
 * Moves many records of one datatype between an array and an unformatted file in one step. Writing
 * lays out all bytes in one buffer with a list of record lengths and hands both to writeRecords.
 * Reading works on the bytes that waitingRecords shows: each candidate is compared with the layout
 * expected for its name and length, and copying goes on until one differs. passRecords then moves
 * the file behind the accepted ones, so the one that differs is still unread and the answered
 * count tells how far it went.
 */
#include "database/results/unformatted_run.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <limits>
#include <type_traits>
#include <utility>
#include <vector>

#include "database/results/interface_file_codec.h"
#include "database/results/record.h"
#include "database/results/unformatted_layout.h"
#include "platform/record_files.h"

namespace quandel {

// The first four numbers go behind the name, the others into further records. A record of length 7
// as Numbers gives 24 bytes and then 12. As CardImages its length is dropped, and the 6 numbers
// left give two images of 24 bytes, the second ending in two zeros.
int writeUnformatted(const ResultFileSlot& file, std::string_view name, Continuation rest,
                     std::span<const float> records) {
  constexpr std::size_t image = imageSize(false);
  const bool areNumbers = rest == Continuation::Numbers;
  const std::size_t most = areNumbers ? mostInRecord(file) : numbersOnCard;
  const auto lengthOf = [&](std::size_t at) {
    // A length below 1 counts as 1, so that the loops always advance, and one that reaches beyond
    // the array is cut to what is left.
    const auto length = static_cast<std::size_t>(std::max(nearestInteger(records[at]), 1));
    return std::min(length, records.size() - at);
  };
  // An upper bound: a record of n numbers needs at most n / 4 + 1 images. Two records of 7 give 14
  // / 4 + 2 = 5, while 4 are used.
  std::size_t images = records.size() / numbersOnCard;
  for (std::size_t at = 0; at < records.size(); at += lengthOf(at)) ++images;
  // The vector starts as zeros, and addImage relies on that when it steps over numbers that are
  // not there.
  std::vector<std::byte> data(images * image);  // at most
  std::vector<std::uint32_t> lengths;
  lengths.reserve(images);
  std::byte* to = data.data();
  const auto add = [&](std::span<const float> numbers) {
    std::memcpy(to, numbers.data(), numbers.size_bytes());
    to += numbers.size_bytes();
  };
  const auto addImage = [&](std::string_view first, std::span<const float> numbers) {
    putName(reinterpret_cast<char*>(to), first);
    to += nameWidth;
    add(numbers);
    to += (numbersOnCard - numbers.size()) * sizeof(float);  // zeros
    lengths.push_back(image);
  };
  while (!records.empty()) {
    auto numbers = records.first(lengthOf(0));
    records = records.subspan(numbers.size());
    // There is at least one number to drop, because lengthOf answers at least 1. When nothing
    // remains, the named image is still written, with four zeros.
    if (!areNumbers) numbers = numbers.subspan(1);
    const auto take = [&](std::size_t count) {
      const auto part = numbers.first(std::min(count, numbers.size()));
      numbers = numbers.subspan(part.size());
      return part;
    };
    addImage(name, take(numbersOnCard));
    while (!numbers.empty()) {
      const auto part = take(most);
      if (areNumbers) {
        add(part);
        lengths.push_back(static_cast<std::uint32_t>(part.size_bytes()));
      } else {
        addImage("", part);
      }
    }
  }
  // The buffer may be larger than needed, so only the bytes up to `to` are handed over.
  return writeRecords(file.unit, std::span(data).first(to - data.data()), lengths);
}

// ---- Reading

namespace {

// Copying avoids an aligned access: numbers in the waiting bytes may begin at any multiple of 4,
// which is too little for a double.
template <class Value>
Value valueAt(const std::byte* from) {
  Value value;
  std::memcpy(&value, from, sizeof value);
  return value;
}

// What the records of a datatype with so many numbers have in common, with the lengths around them.
struct RecordFrame {
  // Four bytes that must match exactly, such as a length around a record, half of the name or the
  // count.
  struct Word {
    std::size_t at = 0;  // in bytes
    std::uint32_t value = 0;
  };
  // A stretch of numbers whose values are free, apart from the tests in takeFramed.
  struct Part {
    std::size_t at = 0, numbers = 0;
    bool mayBeImage = false;  // when it begins with blanks, no numbers
  };
  std::vector<Word> words;
  std::vector<Part> parts;
  // `size` counts bytes with the lengths around the records, and is also the place where the next
  // piece is added.
  std::size_t records = 0, size = 0;

  template <class Value>
  void add(const Value& value) {
    std::array<std::uint32_t, sizeof(Value) / sizeof(std::uint32_t)> values;
    std::memcpy(values.data(), &value, sizeof value);
    for (const std::uint32_t one : values) {
      words.push_back({size, one});
      size += sizeof one;
    }
  }
  // Leaves room for the numbers and closes the record with its length, so the opening length must
  // have been added before.
  template <class Number>
  void addNumbers(std::size_t numbers, std::size_t length, bool mayBeImage) {
    parts.push_back({size, numbers, mayBeImage});
    size += numbers * sizeof(Number);
    add(static_cast<std::uint32_t>(length));
    ++records;
  }
};

// Describes one whole record. For 7 floats the first part takes 4 + 8 + 16 + 4 = 32 bytes and the
// second 4 + 12 + 4 = 20, so `size` is 52 and `records` is 2.
template <class Number>
RecordFrame frameOf(std::string_view name, std::size_t length, std::size_t most) {
  constexpr std::size_t image = imageSize(sizeof(Number) == sizeof(double));
  std::array<char, nameWidth> wholeName;
  putName(wholeName.data(), name);
  RecordFrame frame;
  frame.add(static_cast<std::uint32_t>(image));
  frame.add(wholeName);
  const std::size_t first = frame.size;
  frame.addNumbers<Number>(numbersOnCard, image, false);
  // The length must be at least 4, or this unsigned difference wraps around; readAlike refuses
  // shorter ones beforehand.
  for (std::size_t left = length - numbersOnCard; left > 0;) {
    const std::size_t count = std::min(left, most), size = count * sizeof(Number);
    frame.add(static_cast<std::uint32_t>(size));
    // A record of numbers can be as long as a card image: 6 floats take 24 bytes. Its length then
    // cannot tell the two apart, and takeFramed has to look for a blank name.
    frame.addNumbers<Number>(count, size, size == imageSize(false) || size == imageSize(true));
    left -= count;
  }
  // Goes back to the first number to demand that it equals the length, then restores the end. That
  // number is thus both compared as a word and copied as part of the numbers.
  const std::size_t end = std::exchange(frame.size, first);
  frame.add(static_cast<Number>(length));
  frame.size = end;
  return frame;
}

// Whether the next record is the first one of another of this datatype.
bool beginsWith(std::span<const std::byte> waiting, std::string_view name) {
  constexpr std::size_t markSize = sizeof(std::uint32_t);
  // A quick test before a frame is built. It compares the given characters alone; the blanks
  // behind a short name are compared in takeFramed.
  return waiting.size() >= markSize + nameWidth &&
         std::memcmp(waiting.data() + markSize, name.data(), std::min(name.size(), nameWidth)) == 0;
}

// Takes the numbers of a record. False when it is another one, has no references, or when
// inPrecision would change a number or find something to tell.
template <class Number>
bool takeFramed(const RecordFrame& frame, const std::byte* from, Number* to) {
  constexpr bool isDouble = sizeof(Number) == sizeof(double);
  using Bits = std::conditional_t<isDouble, std::uint64_t, std::uint32_t>;
  // For floats this gives 0x80000000 - 0x7F800000 = 0x00800000. Added to the bits of infinity or
  // of a NaN it reaches the sign bit, while finite floats stay below. For doubles the largest
  // finite value is refused as well.
  constexpr Bits sign = Bits{1} << (8 * sizeof(Bits) - 1);
  // Added to a number that does not fit it gives the sign.
  constexpr Bits toSign =
      sign - std::bit_cast<Bits>(isDouble ? std::numeric_limits<Number>::max()
                                          : std::numeric_limits<Number>::infinity());
  constexpr std::uint64_t blanks = 0x2020202020202020;
  // Differences are gathered without a branch for each word and tested once.
  std::uint32_t others = 0;
  for (const RecordFrame::Word& word : frame.words)
    others |= valueAt<std::uint32_t>(from + word.at) ^ word.value;
  if (others != 0) return false;
  const Number* const record = to;
  Bits found = 0;
  // Numbers are copied before they are judged, so after a refusal the room for this record may
  // hold some of them. readAlike does not count it.
  for (const RecordFrame::Part& part : frame.parts) {
    const std::byte* number = from + part.at;
    if (part.mayBeImage && valueAt<std::uint64_t>(number) == blanks) return false;
    for (std::size_t i = 0; i < part.numbers; ++i, number += sizeof(Number)) {
      const Bits bits = valueAt<Bits>(number);
      found |= (bits & ~sign) + toSign;
      *to++ = std::bit_cast<Number>(bits);
    }
  }
  // Elements 1 and 2 are the references. The test for numbers that do not fit comes first, so no
  // NaN reaches these comparisons.
  return (found & sign) == 0 && std::min(record[1], record[2]) >= 1 &&
         std::max(record[1], record[2]) < largestRecordNumber;
}

}  // namespace

template <class Number>
std::size_t readAlike(ResultFileSlot& file, std::string_view name, std::size_t length,
                      std::span<Number> records) {
  // With anything left of the current record, the waiting bytes would not begin where this
  // record's successor does.
  const bool isWhole = !file.isHeld && file.recordAt >= file.record.size();
  if (file.isFormatted() || isWide(file) != (sizeof(Number) == sizeof(double)) || !isWhole ||
      length < numbersOnCard)
    return 0;
  const auto waiting = waitingRecords(file.unit);
  // Also keeps a length that exceeds the waiting bytes from building a long frame in vain.
  if (waiting.size() < length * sizeof(Number) || !beginsWith(waiting, name)) return 0;
  const RecordFrame frame = frameOf<Number>(name, length, mostInRecord(file));
  // Counts whole records that fit both the output and the waiting bytes, so takeFramed reads and
  // writes within both.
  const std::size_t most = std::min(records.size() / length, waiting.size() / frame.size);
  std::size_t count = 0;
  while (count < most &&
         takeFramed(frame, waiting.data() + count * frame.size, records.data() + count * length))
    ++count;
  passRecords(file.unit, count * frame.size);
  file.recordsRead += static_cast<std::int64_t>(count * frame.records);
  return count;
}
// Here the first card of the next record is already in heldNumbers. Each round therefore takes the
// further cards of one record and the first card of the one behind it. With length 9 that is 2
// cards, or 64 bytes with their lengths.
std::size_t readCardsAlike(ResultFileSlot& file, std::string_view name, std::size_t length,
                           std::span<float> records) {
  constexpr std::size_t markSize = sizeof(std::uint32_t), image = imageSize(false),
                        cardSize = markSize + image + markSize;
  // The length must be 1 plus full cards: 9 gives 2 cards and passes, while 8 gives 1 card and is
  // refused.
  const std::size_t cards = (length - 1) / numbersOnCard;
  if (file.isFormatted() || isWide(file) || file.isHeld || file.recordAt < file.record.size() ||
      file.recordName != name || cards == 0 || length != 1 + cards * numbersOnCard)
    return 0;
  std::array<char, nameWidth> first, further;
  putName(first.data(), name);
  putName(further.data(), "");
  using Numbers = std::array<float, numbersOnCard>;
  // Whether there is such a card, whose numbers need no closer look.
  const auto take = [&](const std::byte* from, const auto& wanted, Numbers& numbers) {
    if (valueAt<std::uint32_t>(from) != image ||
        valueAt<std::uint32_t>(from + cardSize - markSize) != image ||
        std::memcmp(from + markSize, wanted.data(), nameWidth) != 0)
      return false;
    std::memcpy(numbers.data(), from + markSize + nameWidth, sizeof numbers);
    return std::ranges::all_of(numbers, [](float number) { return std::isfinite(number); });
  };
  const auto waiting = waitingRecords(file.unit);
  const std::size_t most = std::min(records.size() / length, waiting.size() / (cards * cardSize));
  Numbers ahead;
  std::ranges::transform(file.heldNumbers, ahead.begin(),
                         [](double number) { return static_cast<float>(number); });
  // The held numbers are doubles. One that changes as a float, or is a NaN, would not come out as
  // it was read, so nothing is taken.
  if (!std::ranges::equal(ahead, file.heldNumbers)) return 0;
  std::size_t count = 0;
  for (const std::byte* from = waiting.data();
       count < most && ahead[0] >= 1 && ahead[0] < largestRecordNumber; ++count) {
    // The file has no count for these records, so the length is put in front here.
    float* to = &records[count * length];
    *to++ = static_cast<float>(length);
    to = std::ranges::copy(ahead, to).out;
    bool isAlike = true;
    Numbers numbers;
    for (std::size_t i = 1; i < cards && isAlike; ++i, from += cardSize) {
      isAlike = take(from, further, numbers);
      to = std::ranges::copy(numbers, to).out;
    }
    // A record is complete only when another named card follows. On a break neither `count` nor
    // `ahead` moves, so the held card stays the one of the record that was refused.
    if (!isAlike || !take(from, first, numbers)) break;
    from += cardSize;
    ahead = numbers;
  }
  // Holds the first card behind the last accepted record; with a count of 0 these are the same
  // numbers as before.
  std::ranges::copy(ahead, file.heldNumbers.begin());
  passRecords(file.unit, count * cards * cardSize);
  file.recordsRead += static_cast<std::int64_t>(count * cards);
  return count;
}

template std::size_t readAlike<float>(ResultFileSlot&, std::string_view, std::size_t,
                                      std::span<float>);
template std::size_t readAlike<double>(ResultFileSlot&, std::string_view, std::size_t,
                                       std::span<double>);

}  // namespace quandel
