/*
 * Copies lists of 4-byte values to and from work arrays whose words hold two of them. The four
 * public functions turn their values into bytes and share moveValues, which cuts the list into
 * pieces, moves each with writePiece or readPiece, and handles tracing and error messages.
 * Positions count values from 1, so an odd one begins a word. The error flag in DHSPAR is shared
 * with the storage routines: once set, it stops further pieces and later calls.
 */
#include "database/results/work_store.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <string_view>

#include "database/results/result_status.h"
#include "database/storage/error_reports.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/work_arrays.h"

namespace quandel {
namespace {

// A word of a work array holds two values. They go through a buffer, a piece at a time.
constexpr std::int64_t bufferWords = 1024;
constexpr std::size_t valueSize = 4;

struct Piece {
  std::int64_t firstWord, words;
  std::size_t skipped;  // 1 when the first word begins with a neighbour's value
  std::size_t values;
  bool endsInsideWord() const { return (skipped + values) % 2 == 1; }
};

// Position 2 with 4 values left gives first word 1, 3 words and one skipped value. An even start
// takes at most 2047 values in its first piece, so the next piece begins at a whole word.
Piece pieceAt(std::int64_t position, std::int64_t left) {
  const std::int64_t skipped = position % 2 == 0 ? 1 : 0;
  const std::int64_t values = std::min(left, 2 * bufferWords - skipped);
  return {(position + 1) / 2, (skipped + values + 1) / 2, static_cast<std::size_t>(skipped),
          static_cast<std::size_t>(values)};
}

// One word as it is, 0 behind the end of the array.
std::int64_t storedWord(int array, std::int64_t word) {
  std::int64_t value = 0;
  // The last word of a list may lie behind the written part of the array, where there is no
  // neighbour to keep; reading it there is avoided.
  if (word >= 1 && word <= highestWord(array)) NCDR01(array, word, 1, {&value, 1});
  return value;
}

// The words at the edges are fetched before the new values are copied in. The other order would
// put old halves over new ones.
void writePiece(int array, const Piece& piece, const std::byte* values) {
  std::array<std::int64_t, bufferWords> buffer;
  const auto last = static_cast<std::size_t>(piece.words - 1);
  if (piece.endsInsideWord()) buffer[last] = storedWord(array, piece.firstWord + piece.words - 1);
  if (piece.skipped > 0) buffer[0] = storedWord(array, piece.firstWord);
  std::memcpy(reinterpret_cast<std::byte*>(buffer.data()) + valueSize * piece.skipped, values,
              valueSize * piece.values);
  std::int64_t word = piece.firstWord;
  NCDW01(array, word, piece.words, buffer);
}

void readPiece(int array, const Piece& piece, std::byte* values) {
  std::array<std::int64_t, bufferWords> buffer;
  std::int64_t word = piece.firstWord;
  NCDR01(array, word, piece.words, buffer);
  // After a failure the buffer has no dependable content, so the caller's values stay as they
  // were.
  if (storageFailed()) return;
  std::memcpy(values, reinterpret_cast<const std::byte*>(buffer.data()) + valueSize * piece.skipped,
              valueSize * piece.values);
}

template <class Byte, class MovePiece>
void moveValues(int array, int& position, int numberCount, std::span<Byte> values,
                MovePiece movePiece) {
  // After an earlier failure neither the position nor the array changes, and nothing is printed.
  if (storageFailed()) return;
  const bool tracing = DHSPAR.IPSWCD > 1;
  if (tracing) {
    printBlankLines(1);
    ReportLine(5)
        .text("ENTERING NCDW73 : IA=")
        .integer(array, 4)
        .text(" IP=")
        .integer(position, 7)
        .text(" NW=")
        .integer(numberCount, 6)
        .print();
  }
  const std::int64_t count = std::max(numberCount, 0);
  // A list shorter than the count sets the error before the loop, so no piece is moved and the
  // message below appears.
  if (count > static_cast<std::int64_t>(values.size() / valueSize)) DHSPAR.IERR = -2;
  // Stops at the first piece that fails; pieces written before it stay written.
  for (std::int64_t done = 0; done < count && !storageFailed();) {
    const Piece piece = pieceAt(position + done, count - done);
    movePiece(array, piece, values.data() + valueSize * static_cast<std::size_t>(done));
    done += static_cast<std::int64_t>(piece.values);
  }
  if (storageFailed()) {
    printBlankLines(3);
    printLine(" *** ERROR RETURN FROM NCDW73 ***");
  }
  // The position moves by the full count even when this call failed.
  position += static_cast<int>(count);
  if (tracing) {
    printBlankLines(1);
    ReportLine(5).text("LEAVING NCDW73 : IP=").integer(position, 7).print();
  }
}

}  // namespace

// As bytes, integers and reals take the same path, and their bit patterns stay unchanged.
void NCDW73(int IA, int& IP, int NW, std::span<const std::int32_t> VALUES) {
  moveValues(IA, IP, NW, std::as_bytes(VALUES), writePiece);
}
void NCDW73(int IA, int& IP, int NW, std::span<const float> VALUES) {
  moveValues(IA, IP, NW, std::as_bytes(VALUES), writePiece);
}
void NCDR73(int IA, int& IP, int NW, std::span<std::int32_t> VALUES) {
  moveValues(IA, IP, NW, std::as_writable_bytes(VALUES), readPiece);
}
void NCDR73(int IA, int& IP, int NW, std::span<float> VALUES) {
  moveValues(IA, IP, NW, std::as_writable_bytes(VALUES), readPiece);
}

}  // namespace quandel
