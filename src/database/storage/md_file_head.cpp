/*
 * Reads, walks and writes the chain of packets at the head of a data base file, with positions in
 * half-words counted from 1. readHeadPacket checks a packet's keyword and length before
 * readHeadBlock fetches its block, and readHeadChain repeats the first step from wherever
 * followingPacket leads. The store functions change single half-words inside blocks that exist
 * already, so no packet changes its length or place. A negative DHSPAR.IERR counts as a failed
 * read.
 */
#include "database/storage/md_file_head.h"

#include <algorithm>
#include <array>

#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/stored_free_areas.h"
#include "database/storage/text_record.h"
#include "database/storage/word_transfer.h"
#include "foundation/text/text_fields.h"

namespace quandel {
namespace {

// Padding gives a short keyword such as "IEND" the same eight characters as a longer one;
// readHeadPacket trims the blanks off again.
constexpr std::size_t keywordCharacters = 8;
constexpr std::int64_t packetStartLength =
    6;  // the keyword's text record and the block's beginning

// storeEndOfData goes on only under one of these keywords; a first packet with another one stays
// untouched.
bool isFirstKeyword(std::string_view keyword) {
  return keyword == "DARVIK" || keyword == "SCRATCH" || keyword == "UNKNOWN" || keyword == "EMPTY";
}

std::int64_t lastHalfWord(const MdFileEntry& file) { return 2 * file.endOfData; }

}  // namespace

std::int64_t wideField(std::span<const std::int32_t> block, std::size_t halfWord) {
  if (halfWord < 1 || halfWord >= block.size()) return 0;
  // The detour through unsigned keeps a negative lower half from spreading its sign: halves -1 and
  // 0 give 4294967295, not -1.
  const std::uint64_t low = static_cast<std::uint32_t>(block[halfWord - 1]);
  const std::uint64_t high = static_cast<std::uint32_t>(block[halfWord]);
  return static_cast<std::int64_t>(high << 32 | low);
}

void setWideField(std::span<std::int32_t> block, std::size_t halfWord, std::int64_t value) {
  if (halfWord < 1 || halfWord >= block.size()) return;
  block[halfWord - 1] = static_cast<std::int32_t>(value);
  block[halfWord] = static_cast<std::int32_t>(value >> 32);
}

bool readHeadPacket(std::int64_t fileNumber, HalfWordPosition at, HeadPacket& packet) {
  packet = {};
  packet.start = at;
  const MdFileEntry* file = mdFile(fileNumber);
  if (file == nullptr) return false;
  // With endOfData 100 there are 200 half-words, so 195 is the last start that leaves six to read.
  // A file too short at position 1 counts as empty, while a chain that leads out of the data
  // elsewhere is damaged.
  if (at.value < 1 || at.value > lastHalfWord(*file) - packetStartLength + 1) {
    packet.isDamaged = at.value != 1;
    return false;
  }
  std::array<std::int32_t, packetStartLength> start{};
  HalfWordPosition position = at;
  MARS02(fileNumber, position, packetStartLength, start);
  if (DHSPAR.IERR < 0 || start[0] == 0) return false;

  // From here on something is there, so an early return leaves it marked as damaged.
  packet.isDamaged = true;
  SWTX02(fileNumber, start);
  const std::int64_t elements = start[0] % 256;
  // The count must stay below 6 because start[elements] is read as the block's length.
  if (elements < 2 || elements >= packetStartLength) return false;
  const UnpackedText keyword = unpackText(std::span(start).first(elements));
  if (!keyword.accepted) return false;
  packet.keyword = trimmed(keyword.text);
  packet.block = at + elements;
  packet.length = start[elements];
  if (packet.length < 1 || packet.length > lastHalfWord(*file) - packet.block.value + 1)
    return false;
  packet.isDamaged = false;
  return true;
}

bool readHeadBlock(std::int64_t fileNumber, const HeadPacket& packet,
                   std::vector<std::int32_t>& block) {
  block.clear();
  const MdFileEntry* file = mdFile(fileNumber);
  // The length sizes the vector below, so it is held against the present end of data once more.
  if (DHSPAR.IERR < 0 || file == nullptr || packet.length < 1 || packet.block.value < 1 ||
      packet.length > lastHalfWord(*file) - packet.block.value + 1) {
    return false;
  }
  block.resize(packet.length);
  HalfWordPosition position = packet.block;
  MARS02(fileNumber, position, packet.length, block);
  // After a failed read the block keeps its full size, so callers must go by the result and not by
  // an empty block.
  return DHSPAR.IERR >= 0;
}

void writeHeadPacket(std::int64_t file, HalfWordPosition& at, std::string_view keyword,
                     std::span<const std::int32_t> contents) {
  std::vector<std::int32_t> packet(maximumTextElements);
  packet.resize(packText(padded(keyword, keywordCharacters), packet));
  // The length counts itself: the four zeros of endPacket give 5.
  packet.push_back(static_cast<std::int32_t>(contents.size() + 1));
  packet.insert(packet.end(), contents.begin(), contents.end());
  MAWS02(file, at, std::ssize(packet), packet);
  renewHead(file);
}

void renewHead(std::int64_t fileNumber) {
  // All files share the counter, so an entry that passes to another file does not meet an old
  // number again.
  if (MdFileEntry* file = mdFile(fileNumber)) file->headVersion = ++MDFILES.headVersions;
}

HalfWordPosition followingPacket(std::int64_t fileNumber, const HeadPacket& packet) {
  if (packet.keyword != "IEXT") return packet.next();
  std::vector<std::int32_t> block;
  if (!readHeadBlock(fileNumber, packet, block)) return {};
  const MdFileEntry* file = mdFile(fileNumber);
  // The target fills block[2] and block[3], or block[2] alone with 4-byte integers. A block too
  // short for it gives 0, which readHeadPacket then marks as damage.
  if (file->integerType() != 1) return HalfWordPosition(wideField(block, 3));
  return HalfWordPosition(block.size() < 3 ? 0 : block[2]);
}

HeadChain readHeadChain(std::int64_t file) {
  HeadChain chain;
  HalfWordPosition at(1);
  for (int count = 0; count < mostHeadPackets; ++count) {
    const bool found = readHeadPacket(file, at, chain.last);
    if (!found || chain.last.keyword == "IEND") {
      // "IEND" and an empty place both end the chain properly. IERR is asked as well, since a
      // failed read returns false without marking damage.
      chain.complete = !chain.last.isDamaged && DHSPAR.IERR >= 0;
      return chain;
    }
    chain.packets.push_back(chain.last);
    at = followingPacket(file, chain.last);
  }
  return chain;
}

std::int64_t savingNumber(std::span<const std::int32_t> identification) {
  if (identification.size() < 7 || identification[3] != 2) return 0;
  // The lower half lies in block[1] and the upper one in block[6], so they are brought together
  // first: 5 and 1 give 4294967301.
  const std::array<std::int32_t, 2> halves{identification[1], identification[6]};
  return wideField(halves, 1);
}

bool storeSavingNumber(std::int64_t file, std::int64_t number) {
  HeadPacket first;
  std::vector<std::int32_t> block;
  if (!readHeadPacket(file, HalfWordPosition(1), first) || first.keyword != "DARVIK" ||
      !readHeadBlock(file, first, block) || block.size() < 7 || block[3] != 2)
    return false;
  std::array<std::int32_t, 2> halves{};
  setWideField(halves, 1, number);
  // These offsets match block[1] and block[6] in savingNumber; two transfers leave the half-words
  // between them alone.
  HalfWordPosition lower = first.block + 1, upper = first.block + 6;
  MAWS02(file, lower, 1, std::span(halves).first(1));
  MAWS02(file, upper, 1, std::span(halves).subspan(1));
  return true;
}

void storeExtensionMarks(std::int64_t file, std::int32_t ownMark, std::int32_t extensionMark) {
  for (const HeadPacket& packet : readHeadChain(file).packets) {
    std::vector<std::int32_t> block;
    const std::array<std::int32_t, 2> marks{ownMark, extensionMark};
    if (packet.keyword != "EXTEND" || !readHeadBlock(file, packet, block) || block.size() < 5 ||
        std::equal(marks.begin(), marks.end(), block.begin() + 2))
      continue;
    HalfWordPosition at = packet.block + 2;
    MAWS02(file, at, std::ssize(marks), marks);
  }
}

void storeEndOfData(std::int64_t fileNumber) {
  const MdFileEntry* file = mdFile(fileNumber);
  HeadPacket first;
  std::vector<std::int32_t> block;
  if (file == nullptr || !readHeadPacket(fileNumber, HalfWordPosition(1), first) ||
      !isFirstKeyword(first.keyword) || !readHeadBlock(fileNumber, first, block)) {
    return;
  }
  const std::int32_t integerType = block.size() < 4 ? 1 : block[3];
  if (integerType == 2) {
    // Short identifications have one half-word for it: the last one, or the one behind the length.
    const std::size_t count = block.size() > 5 ? 2 : 1;
    // A block of 4 takes the lower half in block[1], one of 5 takes it in block[4], and longer
    // ones take both halves in block[4] and block[5].
    const std::size_t place = block.size() == 4 ? 1 : 4;
    std::array<std::int32_t, 2> end{};
    const std::int64_t last = lastWordInUse(fileNumber);
    setWideField(end, 1, last);
    if (std::equal(end.begin(), end.begin() + count, block.begin() + place)) return;
    // Room that has become free behind everything is no reason to save the file.
    if (last < file->endOfData && file->saving.isKept && !hasUnsavedChanges(fileNumber)) return;
    HalfWordPosition position = first.block + static_cast<std::int64_t>(place);
    MAWS02(fileNumber, position, static_cast<std::int64_t>(count), end);
  } else if (integerType == 1 && block.size() >= 3) {
    // An end in the middle of a word stays as it is.
    if ((std::int64_t{block[1]} + 1) / 2 == file->endOfData) return;
    // Here the end is kept in half-words: endOfData 100 is stored as 200, and a stored 199 passes
    // the test above because (199 + 1) / 2 is 100.
    const std::array<std::int32_t, 1> end{static_cast<std::int32_t>(2 * file->endOfData)};
    HalfWordPosition position = first.block + 1;
    MAWS02(fileNumber, position, 1, end);
  }
}

}  // namespace quandel
