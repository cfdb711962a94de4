// md_file_head.h: the chain of control packets at the head of a data base file.
//
// A packet is its keyword as a text record (3 half-words) and a block that begins with its own
// length. docs/data-base-file.md has every field.
#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "database/storage/file_positions.h"

namespace quandel {

struct HeadPacket {
  std::string keyword;      // "DARVIK", "ALLOCATE", ... without trailing blanks
  HalfWordPosition start;   // of its text record
  HalfWordPosition block;   // of its length half-word
  std::int64_t length = 0;  // half-words of the block, the length half-word included
  bool isDamaged = false;   // something is there, but it cannot be a packet
  HalfWordPosition next() const { return block + length; }
};

// Reads the packet at a position. False when there is none: no keyword there, a length that does
// not move on, or a block that does not lie inside the file's data.
bool readHeadPacket(std::int64_t fileNumber, HalfWordPosition at, HeadPacket& packet);
// The block's half-words, the length first; false when it cannot be read.
bool readHeadBlock(std::int64_t fileNumber, const HeadPacket& packet,
                   std::vector<std::int32_t>& block);
inline constexpr std::array<std::int32_t, 4> endPacket{};  // of "IEND"
// Writes a packet at the position, which moves behind it. The length half-word is put in front.
void writeHeadPacket(std::int64_t file, HalfWordPosition& at, std::string_view keyword,
                     std::span<const std::int32_t> contents);

// The chain begins in so many half-words; when they are full it goes on in an area of its own.
constexpr std::int64_t firstHeadArea = 512;

// Whoever keeps what the chain holds reads it anew from now on.
void renewHead(std::int64_t fileNumber);

// Where the chain goes on: behind the packet, or where an "IEXT" packet leads (0: nowhere).
HalfWordPosition followingPacket(std::int64_t fileNumber, const HeadPacket& packet);
// More packets than any file has: a chain that is longer runs in a ring.
constexpr int mostHeadPackets = 100000;

// Walks the chain from half-word 1, IEXT continuations included, up to and without "IEND".
// `complete` is false when the chain is damaged: it loops, or leaves the data.
struct HeadChain {
  std::vector<HeadPacket> packets;
  HeadPacket last;  // the packet that ended the chain, normally "IEND"
  bool complete = false;
};
HeadChain readHeadChain(std::int64_t file);

// 64-bit fields lie in two half-words, the lower half first.
std::int64_t wideField(std::span<const std::int32_t> block, std::size_t halfWord);  // from 1
void setWideField(std::span<std::int32_t> block, std::size_t halfWord, std::int64_t value);

// Stores the end of data into the first packet when that is one of this system's.
void storeEndOfData(std::int64_t fileNumber);

// The number of the saving that wrote a file last, from the block of its "DARVIK" packet; 0 when it
// has none, or no place for it.
std::int64_t savingNumber(std::span<const std::int32_t> identification);
// Stores it; false when the file has no place for it.
bool storeSavingNumber(std::int64_t file, std::int64_t number);
// Stores into the "EXTEND" packet what tells the file and its extension from copies of them.
void storeExtensionMarks(std::int64_t file, std::int32_t ownMark, std::int32_t extensionMark);

}  // namespace quandel
