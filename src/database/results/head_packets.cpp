/*
 * Extends the packet chain at the head of a data base file. The end of the chain is found first,
 * then the next packet takes the place of "IEND" and a new "IEND" follows it. When the area is
 * full, a new one is allocated and an "IEXT" packet at the old end points to it. Callers that add
 * several packets can keep the HeadEnd between calls instead of reading the chain again.
 */
#include "database/results/head_packets.h"

#include <algorithm>
#include <array>
#include <vector>

#include "database/results/result_status.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_files.h"
#include "database/storage/space_allocation.h"
#include "database/storage/storage_parameters.h"

namespace quandel {
namespace {

constexpr std::int64_t headArea = firstHeadArea;  // half-words, also of later areas
// The sum for "IEXT" is 3 elements of keyword, 1 of length and the 4 that writeContinuation fills.
constexpr std::int64_t endPacketLength = 8;  // also that of the "IEXT" packet that may replace it

// "IEXT": where the chain goes on, and the half-words of that area. Files with 4-byte integers have
// the position in one half-word.
struct FurtherBlock {
  HalfWordPosition start;
  std::int64_t length = 0;
};

FurtherBlock continuation(std::int64_t file, const HeadPacket& packet) {
  std::vector<std::int32_t> block;
  if (!readHeadBlock(file, packet, block) || block.size() < 5) return {};
  // The indices are one higher than in writeContinuation: what goes out as contents[1] is read
  // back as block[2].
  const bool isShort = MDIP02(file) == 1;
  return {HalfWordPosition(isShort ? block[2] : wideField(block, 3)), block[isShort ? 3 : 4]};
}

void writeContinuation(std::int64_t file, HalfWordPosition at, FurtherBlock next) {
  std::array<std::int32_t, 4> contents{};
  if (MDIP02(file) == 1) {
    contents[1] = static_cast<std::int32_t>(next.start.value);
    contents[2] = static_cast<std::int32_t>(next.length);
  } else {
    setWideField(contents, 2, next.start.value);
    contents[3] = static_cast<std::int32_t>(next.length);
  }
  writeHeadPacket(file, at, "IEXT", contents);
}

}  // namespace

HeadEnd headEnd(std::int64_t file, const HeadChain& chain) {
  if (!chain.complete || chain.last.keyword != "IEND") return {};
  // Data begins behind the first block.
  HeadEnd end{chain.last.start, HalfWordPosition(std::min(headArea, 2 * DHSPAR.NWR))};
  // The packets come in chain order, so the last "IEXT" decides. The area's end is its last
  // half-word: a start of 1001 and a length of 512 give 1512.
  for (const HeadPacket& packet : chain.packets) {
    if (packet.keyword != "IEXT") continue;
    const FurtherBlock next = continuation(file, packet);
    end.areaEnd = next.start + (next.length - 1);
  }
  return end;
}

HalfWordPosition nextHeadPacket(std::int64_t fileNumber, std::int64_t halfWords) {
  HeadEnd end = headEnd(fileNumber, readHeadChain(fileNumber));
  return nextHeadPacket(fileNumber, halfWords, end);
}

HalfWordPosition nextHeadPacket(std::int64_t fileNumber, std::int64_t halfWords, HeadEnd& headEnd) {
  const HalfWordPosition at = headEnd.start;
  // Room for the end packet is always kept, so "IEND" or "IEXT" can still be written when nothing
  // else fits. A packet of 20 half-words at 100 needs an area that reaches at least 129.
  const std::int64_t needed = halfWords + endPacketLength;
  if (!at || at + needed < headEnd.areaEnd) return at;

  std::int64_t file = fileNumber;
  // A packet larger than a usual area gets one of its own size.
  const std::int64_t length = std::max(headArea, needed);
  const HalfWordPosition start = IAMS03(file, length);
  if (storageFailed() || !start) return {};
  // writeHeadPacket moves the position it is given behind the packet, so a copy goes in and
  // `start` stays the place of the next packet.
  HalfWordPosition end = start;
  // The new area gets its end before the old "IEND" is replaced. In between, the chain still ends
  // properly at the old place.
  writeHeadPacket(fileNumber, end, "IEND", endPacket);
  writeContinuation(fileNumber, at, {start, length});
  headEnd = {start, start + (length - 1)};
  return storageFailed() ? HalfWordPosition() : start;
}

bool writeLastHeadPacket(std::int64_t file, HalfWordPosition at, std::string_view keyword,
                         std::span<const std::int32_t> contents) {
  // This call moves `at` behind the packet, which is where the new end belongs. The caller must
  // have made room for both through nextHeadPacket.
  writeHeadPacket(file, at, keyword, contents);
  writeHeadPacket(file, at, "IEND", endPacket);
  return !storageFailed();
}

bool appendHeadPacket(std::int64_t file, std::string_view keyword,
                      std::span<const std::int32_t> contents) {
  const HalfWordPosition at = nextHeadPacket(file, keywordElements + 1 + std::ssize(contents));
  // Without a position nothing is written, and the old end of the chain stays.
  return at && writeLastHeadPacket(file, at, keyword, contents);
}

}  // namespace quandel
