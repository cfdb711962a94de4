/*
 * Writes, reads and updates the header in front of a pointer table, and computes how many integers
 * header and table take. Writing picks the form of the block from the allocated extents: packed
 * into five integers, or one integer for each extent. Reading goes from name to block to extents,
 * checks what it has before relying on it, and answers with a HeaderState. Both directions count
 * on the transfer calls moving the position on, so that the block follows the name. Updating keeps
 * the form found on the file, because the entries start right behind it.
 */
#include "database/results/table_header.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <span>
#include <vector>

#include "database/results/data_group_catalogue.h"
#include "database/results/result_status.h"
#include "database/storage/md_file_table.h"
#include "database/storage/text_record.h"
#include "database/storage/word_transfer.h"
#include "foundation/text/text_fields.h"

namespace quandel {
namespace {

constexpr std::size_t nameCharacters = 8;
constexpr std::int64_t nameLength = 3;        // elements of the name's text record
constexpr std::int64_t compatibleLength = 5;  // of the block that packs several extents in a number
// Three references: 5 + 2 * (3 - 1) = 9. This is also the size of Block, so a length from the file
// has to be checked before that many integers are read into one.
constexpr std::int64_t mostExtentsLength = 9;

// Half-words of a text record, as integers of the file: a 64-bit integer holds two of them.
using NameIntegers = std::array<std::int64_t, nameLength>;
using NameElements = std::array<std::int32_t, 2 * nameLength>;

// Packs the name, padded to 8 characters, into the three integers that stand on the file. With
// short integers each takes one element; otherwise the elements are copied as bytes, two to an
// integer, and those behind the third stay 0.
NameIntegers packedName(std::int64_t file, std::string_view name) {
  NameElements elements{};
  (void)packText(padded(name, nameCharacters), elements);
  NameIntegers integers{};
  if (hasShortIntegers(file)) {
    std::copy_n(elements.begin(), integers.size(), integers.begin());
  } else {
    std::memcpy(integers.data(), elements.data(), sizeof elements);
  }
  return integers;
}

// Reverses packedName. The elements pass through SWTX02 for this file before they are unpacked.
UnpackedText unpackedName(std::int64_t file, const NameIntegers& integers) {
  NameElements elements{};
  if (hasShortIntegers(file)) {
    std::ranges::transform(integers, elements.begin(),
                           [](std::int64_t i) { return static_cast<std::int32_t>(i); });
  } else {
    std::memcpy(elements.data(), integers.data(), sizeof elements);
  }
  SWTX02(file, elements);
  return unpackText(elements);
}

// Whether the extents are too large to share one number.
bool needsExpandedForm(int code, const References& allocated) {
  switch (referenceCount(code)) {
    case 2:
      // The second extent gets five decimal digits. 21473 and 99999 give 2147399999, still below
      // 2^31, while 21474 and 99999 would give 2147499999 and pass it.
      return allocated[0] > 21473 || allocated[1] > 99999;
    case 3:
      // The second and third extents get three decimal digits each, so 1000 would run into the
      // number beside it.
      return allocated[0] > 2147 || allocated[1] > 999 || allocated[2] > 999;
    default:
      return false;
  }
}

// 5 for the packed form, otherwise 7 for two references and 9 for three. The allocated extents
// decide, and the used ones fit the same form as they are not larger.
std::int64_t blockLength(int code, const References& allocated) {
  if (!needsExpandedForm(code, allocated)) return compatibleLength;
  return compatibleLength + 2 * (referenceCount(code) - 1);
}

// Puts the extents side by side in decimal digits: {12, 345} becomes 1200345, and {2, 30, 400}
// becomes 2030400. Needs extents that needsExpandedForm lets pass.
std::int64_t packed(int code, const References& extents) {
  switch (referenceCount(code)) {
    case 2:
      return extents[0] * 100000 + extents[1];
    case 3:
      return extents[0] * 1000000 + extents[1] * 1000 + extents[2];
    default:
      return extents[0];
  }
}

// Undoes packed for the same reference count: 1200345 with two references gives {12, 345, 0}.
References unpacked(int code, std::int64_t number) {
  switch (referenceCount(code)) {
    case 2:
      return {number / 100000, number % 100000, 0};
    case 3:
      return {number / 1000000, number / 1000 % 1000, number % 1000};
    default:
      return {number, 0, 0};
  }
}

// The block without its length: code, IPTAB and the extents, used ones before allocated ones.
using Block = std::array<std::int64_t, mostExtentsLength>;

// Lays the block out in the form that the length asks for, which may be the one already on the
// file. A code from 100 to 199 loses its hundred, so 121 is written as 21 and is read back as 21.
Block headerBlock(const TableHeader& header, std::int64_t length) {
  const bool isClassOne = header.code >= 100 && header.code < 200;  // written without its class
  Block block{length, isClassOne ? header.code - 100 : header.code, header.IPTAB.value};
  if (length == compatibleLength) {
    block[3] = packed(header.code, header.used);
    block[4] = packed(header.code, header.allocated);
  } else {
    // Fills the places of all three references. With length 7 the last two places are filled as
    // well, but the callers write no more than the length covers.
    for (std::size_t i = 0; i < 3; ++i) {
      block[3 + 2 * i] = header.used[i];
      block[4 + 2 * i] = header.allocated[i];
    }
  }
  return block;
}

// Needs the code and name in the header first: the code tells how to split the numbers, and the
// name selects the special case of the packed form.
void takeExtents(const Block& block, TableHeader& header) {
  if (block[0] == compatibleLength) {
    header.used = unpacked(header.code, block[3]);
    header.allocated = unpacked(header.code, block[4]);
    // The header store of a superelement counts in the lower bits alone.
    if (header.name == "PTAB") header.used[0] %= 8192;
    return;
  }
  for (std::size_t i = 0; i < static_cast<std::size_t>(referenceCount(header.code)); ++i) {
    header.used[i] = block[3 + 2 * i];
    header.allocated[i] = block[4 + 2 * i];
  }
}

// A group without references still has one extent to check, hence at least 1.
bool isSound(const TableHeader& header) {
  const auto references = static_cast<std::size_t>(std::max(referenceCount(header.code), 1));
  for (std::size_t i = 0; i < references; ++i) {
    if (header.used[i] < 0 || header.used[i] > header.allocated[i]) return false;
  }
  return header.IPTAB.value > 0;
}

// Whether an integer of the file can be read.
bool liesInFile(std::int64_t fileNumber, IntegerPosition at) {
  const MdFileEntry* file = mdFile(fileNumber);
  if (file == nullptr || at.value < 1) return false;
  if (file->extensionLink <= 0)
    return at.value <= (file->integerType() == 1 ? 2 : 1) * file->endOfData;
  // Here the end of the data is not compared; a trial read of one integer gives the answer. Its
  // failure is cleared again, so call this while no earlier error is pending, or that one would be
  // lost too.
  std::array<std::int64_t, 1> integer{};
  MARI02(fileNumber, at, 1, integer);
  const bool isThere = !storageFailed();
  clearStorageError();
  return isThere;
}

}  // namespace

std::int64_t tableEntries(int code, const References& extents) {
  constexpr std::int64_t beyondAnyFile = std::int64_t{1} << 50;
  std::int64_t entries = std::max<std::int64_t>(extents[0], 0);
  for (std::size_t i = 1; i < static_cast<std::size_t>(std::min(referenceCount(code), 3)); ++i) {
    if (entries == 0 || extents[i] <= 0) return 0;
    // Dividing before multiplying keeps the product from overflowing. For extents of 2^30 and 2^30
    // the quotient is 2^20, which is smaller than the second extent, so the result is held at
    // 2^50.
    entries = extents[i] > beyondAnyFile / entries ? beyondAnyFile : entries * extents[i];
  }
  return std::min(entries, beyondAnyFile);
}

std::int64_t headerLength(int code, const References& allocated) {
  return nameLength + blockLength(code, allocated);
}

// The 1 is for entry 0. Two references with extents 10 and 20 need 8 + 1 + 200 = 209 integers.
std::int64_t tableAreaLength(int code, const References& allocated) {
  return headerLength(code, allocated) + 1 + tableEntries(code, allocated);
}

bool writeTableHeader(std::int64_t file, IntegerPosition at, const TableHeader& header) {
  const std::int64_t length = blockLength(header.code, header.allocated);
  MAWI02(file, at, nameLength, packedName(file, header.name));
  MAWI02(file, at, length, headerBlock(header, length));
  return !storageFailed();
}

HeaderState readTableHeader(std::int64_t file, IntegerPosition at, TableHeader& header) {
  header = {};
  if (storageFailed()) return HeaderState::NotRead;
  // The header takes at least 8 integers, so this position is the first one behind the shortest
  // form.
  if (!liesInFile(file, at + (nameLength + compatibleLength))) return HeaderState::Damaged;
  NameIntegers name{};
  Block block{};
  MARI02(file, at, nameLength, name);
  // Tested before the block is read, so that a place with no name is told apart from a damaged
  // header.
  if (!storageFailed() && name[0] == 0) return HeaderState::Empty;
  // Keeps the start of the block, because the next read moves the position on and an expanded
  // block is read again from here.
  IntegerPosition start = at;
  MARI02(file, at, compatibleLength, block);
  if (storageFailed()) return HeaderState::NotRead;

  const UnpackedText text = unpackedName(file, name);
  header.name = trimmed(text.text);
  if (text.elements != nameLength || header.name.empty()) return HeaderState::Damaged;
  // At most three references keeps the extents inside References and the longest block inside
  // Block.
  if (block[1] < 0 || block[1] > 299 || referenceCount(static_cast<int>(block[1])) > 3)
    return HeaderState::Damaged;
  header.code = static_cast<int>(block[1]);
  const std::int64_t expandedLength = compatibleLength + 2 * (referenceCount(header.code) - 1);
  if (block[0] != compatibleLength) {
    // Without references the formula gives 3, and the second condition rejects a block of that
    // length. With one reference it gives 5, so any other length is damaged.
    if (block[0] != expandedLength || expandedLength < compatibleLength)
      return HeaderState::Damaged;
    MARI02(file, start, block[0], block);
    if (storageFailed()) return HeaderState::NotRead;
  }
  header.IPTAB = IntegerPosition(block[2]);
  takeExtents(block, header);
  // The rest of the table can be read when its last entry can.
  const IntegerPosition last = header.IPTAB + tableEntries(header.code, header.allocated);
  return isSound(header) && liesInFile(file, last) ? HeaderState::Good : HeaderState::Damaged;
}

bool updateTableHeader(std::int64_t file, IntegerPosition at, const TableHeader& header) {
  at += nameLength;
  Block block{};
  IntegerPosition start = at;
  MARI02(file, start, 1, block);
  if (block[0] < compatibleLength || block[0] > mostExtentsLength) return false;
  // Built with the length on the file, not with one computed anew: another form would move the
  // extents and run into the entries.
  const Block fresh = headerBlock(header, block[0]);
  // The used extents stand at 3, 5 and 7. A block of 5 has one step, which writes the packed
  // number; a block of 7 has two.
  for (std::int64_t i = 3; i < block[0]; i += 2) {
    IntegerPosition extent = at + i;
    MAWI02(file, extent, 1, std::span(fresh).subspan(i, 1));
  }
  return !storageFailed();
}

}  // namespace quandel
