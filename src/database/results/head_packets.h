// head_packets.h: adds packets of this layer to the chain at the head of a data base file.
#pragma once
#include <cstdint>
#include <span>
#include <string_view>

#include "database/storage/file_positions.h"
#include "database/storage/md_file_head.h"

namespace quandel {

constexpr std::int64_t keywordElements = 3;  // with which a packet begins; then comes its length

// Where the chain ends, and the area in which it does so.
struct HeadEnd {
  HalfWordPosition start;  // of "IEND"; 0: the chain is damaged
  HalfWordPosition areaEnd;
};
HeadEnd headEnd(std::int64_t file, const HeadChain& chain);

// Where the next packet goes, in place of the end of the chain. When a packet of `halfWords` no
// longer fits there, the chain goes on in an area of its own, and the end moves there. 0: the chain
// is damaged or there is no room in the file (then the storage layer's error flag tells why).
HalfWordPosition nextHeadPacket(std::int64_t fileNumber, std::int64_t halfWords, HeadEnd& end);
HalfWordPosition nextHeadPacket(std::int64_t fileNumber, std::int64_t halfWords);
// Writes a packet there, its length in front of `contents`, and the end of the chain behind it.
// False when the storage layer failed.
bool writeLastHeadPacket(std::int64_t file, HalfWordPosition at, std::string_view keyword,
                         std::span<const std::int32_t> contents);
// Both in one.
bool appendHeadPacket(std::int64_t file, std::string_view keyword,
                      std::span<const std::int32_t> contents);

}  // namespace quandel
