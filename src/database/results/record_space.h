// record_space.h: room for records on a data base file, small ones grouped by their first
// reference.
#pragma once
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "database/storage/file_positions.h"

namespace quandel {

// Chunks from which small records are served, so that those of neighbouring references lie
// together.
struct RecordChunks {
  struct Chunk {
    HalfWordPosition next;  // its first free half-word
    std::int64_t left = 0;
  };
  std::int64_t file = 0;     // the data base file that has them, 0 none
  std::int64_t size = 0;     // half-words of a chunk
  std::int64_t classes = 0;  // highest class met
  std::array<Chunk, 50> chunks;
};
extern RecordChunks RECORDCHUNKS;

// An area of NW half-words for a single-precision record. IFILE 0 gives the rest of all chunks
// back.
[[nodiscard]] int CHNK73(std::string_view CALLER, std::int64_t CLASS, std::int64_t SPARE,
                         std::int64_t IFILE, HalfWordPosition& IP, std::int64_t NW);

// Half-words that a small record takes: it begins with a file word.
constexpr std::int64_t areaOfRecord(std::int64_t length) { return length + length % 2; }
// Areas for further records of a class at once behind the one that begins at `position`, which was
// taken last: as many of these lengths as there is room for. Answers their number.
[[nodiscard]] std::size_t takeAreasBehind(std::int64_t recordClass, HalfWordPosition position,
                                          std::int64_t length,
                                          std::span<const std::int64_t> lengths);

// Gives the rest of all chunks back before the file is saved: the next run knows nothing of them.
void giveBackChunks();

}  // namespace quandel
