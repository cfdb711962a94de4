/*
 * Sets up the buffer pool from the sizes in DHSPAR. BUOP01 treats the work area as a budget of
 * words for the file table, the hash table and the buffers, adds the buffers of an extended area,
 * and has layOut allocate the pool. With room for fewer than three buffers in the work area, the
 * pool is left empty and IERR becomes -5.
 */
#include <algorithm>

#include "database/storage/buffer_pool.h"
#include "database/storage/error_reports.h"
#include "database/storage/md_file_table.h"
#include "database/storage/start_and_close.h"
#include "database/storage/storage_parameters.h"

namespace quandel {

// Has no buffers until BUOP01 has run. Another call replaces everything in it, and nothing here
// writes changed blocks out first.
BufferPool POOL;

namespace {

// The smallest prime above an odd number not below 3 x the number of buffers.
std::int64_t hashingTableSize(std::int64_t buffers) {
  // Tries odd divisors only, so it is right for odd numbers alone; the steps of 2 below keep to
  // these.
  const auto isPrime = [](std::int64_t odd) {
    for (std::int64_t divisor = 3; divisor * divisor <= odd; divisor += 2) {
      if (odd % divisor == 0) return false;
    }
    return true;
  };
  // For 10 buffers: 30 becomes 33, which 3 divides, then 35, which 5 divides, then the prime 37.
  std::int64_t size = 3 * buffers;
  size += size % 2 == 0 ? 3 : 2;
  while (!isPrime(size)) size += 2;
  return size;
}

// Links all buffers from oldest to newest by index, with -1 at both ends: three buffers give 0, 1,
// 2. Each buffer's data is a window of NWR words in the common memory, which must therefore be
// allocated before the loop.
void layOut(std::int64_t buffers, std::int64_t slots) {
  POOL = BufferPool{};
  POOL.NWR = DHSPAR.NWR;
  POOL.slots.assign(slots, -1);
  POOL.buffers.resize(buffers);
  const auto size = static_cast<std::size_t>(POOL.NWR);
  POOL.memory = LargeArray<std::int64_t>(POOL.buffers.size() * size);
  const auto last = static_cast<std::int32_t>(buffers - 1);
  for (std::int32_t index = 0; index <= last; ++index) {
    PoolBuffer& buffer = POOL.buffers[index];
    buffer.older = index - 1;
    buffer.newer = index == last ? -1 : index + 1;
    buffer.data = {POOL.memory.data() + static_cast<std::size_t>(index) * size, size};
  }
  POOL.oldest = 0;
  POOL.newest = last;
}

}  // namespace

void BUOP01() {
  constexpr std::int64_t reserve = 199;     // words at the top of the work area that hold no buffer
  constexpr std::int64_t controlWords = 5;  // beside the data of a buffer
  constexpr std::int64_t mostBuffers = 1 << 24;
  const bool tracing = DHSPAR.IPSWAL > 1;
  if (tracing) {
    printBlankLines(1);
    printLine("     ENTERING BUOP01");
  }
  std::int64_t configuredBytes = 0;
  MSIZ00("DHSBUF  ", configuredBytes);
  if (configuredBytes > 0 && DHSPAR.NBYIN > 0) {
    // The configured size can only raise LENEXT, never lower it.
    DHSPAR.LENEXT = std::max(DHSPAR.LENEXT, configuredBytes / DHSPAR.NBYIN);
  }
  const std::int64_t NWR = DHSPAR.NWR;
  const std::int64_t next = entryLength * std::ssize(MDFILES.entries) + 1;
  std::int64_t extended = 0;
  if (NWR > 0 && DHSPAR.LENEXT > NWR) {
    extended = (DHSPAR.LENEXT - 3) / (NWR + controlWords);
    // With NWR 64 this covers LENEXT 65 to 72, enough for one buffer at most, which is dropped
    // further down.
    if (DHSPAR.LENEXT < NWR + 9) {
      printLine("   * WARNING FROM BUOP01 * EXTENDED BUFFER AREA NOT ALLOCATED.");
      const std::int64_t bytes = DHSPAR.LENEXT * DHSPAR.NBYIN;
      ReportLine(5)
          .text("REQUESTED BYTES:")
          .integer(bytes, 10)
          .text("  GRANTED BYTES:")
          .integer(bytes, 10)
          .print();
    }
  }
  extended = std::min(extended, mostBuffers);
  // A first estimate, as the table's size depends on the number of buffers and the other way
  // round. Each buffer is charged its data, 5 control words and 3 slots; the extended buffers take
  // only their slots from the work area. NWR 0 gives 0 and so the error below.
  const std::int64_t roughly =
      NWR > 0 ? (DHSPAR.LENGT - (next + 3) - 3 * extended - reserve) / (NWR + 8) : 0;
  if (roughly < 3) {
    POOL = BufferPool{};
    DHSPAR.IERR = -5;
    printBlankLines(3);
    ReportLine()
        .text(" *** ERROR RETURN FROM BUOP01 *** ERROR FLAG =")
        .integer(DHSPAR.IERR, 3)
        .print();
    printBlankLines(1);
    ReportLine(5)
        .text("Insufficient buffer area: LENGTH=")
        .integer(DHSPAR.LENGT, 6)
        .text(" NEXT=")
        .integer(next + 3, 5)
        .text(" LNGTBF=")
        .integer(NWR + controlWords, 5)
        .print();
    ReportLine(4)
        .text(" BUFFER AREA=")
        .integer(DHSPAR.LENGT - next - 3, 8)
        .text(" BUFFER SIZE=")
        .integer(NWR, 6)
        .text(" NUMBER OF BUFFERS=")
        .integer(roughly, 5)
        .print();
  } else {
    const std::int64_t slots = hashingTableSize(std::min(roughly, mostBuffers) + extended);
    const std::int64_t head = next + 2;
    // Counted again with the table's real size. If LENGT is 5000, NWR 64, next 101 and nothing is
    // extended, the estimate is 4697 / 72 = 65, the table gets 197 slots, and 4498 / 69 gives 65
    // buffers.
    const std::int64_t main =
        std::min((DHSPAR.LENGT - (head + 3 + slots) - reserve) / (NWR + controlWords), mostBuffers);
    // Dropped only after the table was sized, which then stays a little larger than needed.
    if (extended < 3) extended = 0;
    layOut(main + extended, slots);
    if (DHSPAR.IPSWAL >= 0) {
      ReportLine(4)
          .text(" HASHING TABLE WITH ")
          .integer(slots, 6)
          .text(" ENTRIES AT INDEX")
          .integer(head, 5)
          .print();
      ReportLine(4)
          .text(" BUFFER AREA=")
          .integer(DHSPAR.LENGT - (head + 5 + slots), 8)
          .text(" BUFFER SIZE=")
          .integer(NWR, 6)
          .text(" NUMBER OF BUFFERS=")
          .integer(main, 5)
          .print();
      if (extended > 0) {
        ReportLine(4)
            .text(" EXTENDED BUFFER AREA=")
            .integer(DHSPAR.LENEXT - 3, 12)
            .text(" BUFFER SIZE=")
            .integer(NWR, 6)
            .text(" NUMBER OF BUFFERS=")
            .integer(extended, 5)
            .print();
        printBlankLines(1);
      }
    }
  }
  if (tracing || DHSPAR.IERR < 0) {
    printBlankLines(1);
    printLine("     LEAVING BUOP01");
  }
}

}  // namespace quandel
