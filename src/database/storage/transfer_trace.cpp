/*
 * Prints one trace line for a transfer, with the file's buffers behind it when the trace level
 * asks for them. The code that reports a transfer fills IOTRACE first and then calls IOTR02, which
 * looks up the file's entry and walks the buffer pool for its blocks. The kind of transfer decides
 * about the heading and the last columns, the levels in DHSPAR whether anything is printed. The
 * trace changes nothing but its own count of lines.
 */
#include <array>
#include <cstdlib>
#include <vector>

#include "database/storage/buffer_pool.h"
#include "database/storage/error_reports.h"
#include "database/storage/flush_and_checks.h"
#include "database/storage/md_file_table.h"
#include "database/storage/storage_parameters.h"

namespace quandel {

TransferTrace IOTRACE;

namespace {

// In the order of IOTRACE.KIND, which counts from 1; from IAWT on they are direct transfers.
constexpr std::array<std::string_view, 9> kinds = {"IBWT", "IBRD", "IERR", "MAWT", "MARD",
                                                   "FLSH", "IAWT", "IARD", "ICHK"};
constexpr std::int64_t errorTrace = 3;
constexpr std::int64_t firstDirectTransfer = 7;
constexpr std::int64_t linesBetweenHeadings = 25;

// The buffer numbers of a file's blocks, the one used longest ago first.
std::vector<std::int64_t> buffersOf(std::int64_t entryIndex) {
  std::vector<std::int64_t> found;
  // Indices in the pool count from 0 and a negative one ends the chain; the numbers handed out
  // count from 1.
  for (std::int32_t at = POOL.oldest; at >= 0; at = POOL.buffers[at].newer) {
    if (POOL.buffers[at].INDX == entryIndex) found.push_back(at + 1);
  }
  return found;
}

void listBuffers(std::int64_t entryIndex, const std::vector<std::int64_t>& chain) {
  // From the buffer used last to the one used longest ago. Each line names the neighbours on both
  // sides, and the file's own index where there is none.
  for (std::size_t i = chain.size(); i-- > 0;) {
    const PoolBuffer& buffer = POOL.buffers[chain[i] - 1];
    ReportLine(61)
        .integer(chain[i], 8)
        .integer(i + 1 < chain.size() ? chain[i + 1] : entryIndex, 8)
        .integer(i > 0 ? chain[i - 1] : entryIndex, 8)
        .integer(buffer.address, 8)
        .integer(buffer.changed ? entryIndex : -entryIndex, 5)
        .integer(static_cast<std::int64_t>(i + 1), 8)
        .print();
  }
}

}  // namespace

void IOTR02(std::int64_t OP) {
  const std::int64_t level = std::abs(DHSPAR.IPSWMD);
  const std::int64_t kind = IOTRACE.KIND;
  const bool direct = kind >= firstDirectTransfer;
  const std::int64_t highest = direct ? level : std::max(level, std::abs(DHSPAR.IPSWCD));
  // An error is printed at every level, other kinds from level 3 on. For a buffered transfer the
  // level IPSWCD counts as well.
  if (kind < 1 || kind > std::ssize(kinds) || (kind != errorTrace && highest < 3)) return;

  if (IOTRACE.lines++ % linesBetweenHeadings == 0) {
    printLine(direct ? " TEXT OP UNIT INDX    N      IP   IA    INDI    IST       "
                       "MRC     INDE    IPF    IPB     IPOS NWTR      NWSI"
                     : " TEXT OP UNIT INDX    N      IP   IA    LAD     IST       "
                       "MRC     L       IRD    ISKR    IBUF NBUF   IACCL LADASY");
  }
  const std::int64_t INDX = IOTRACE.INDX;
  const std::int64_t number = INDX / entryLength;
  // An index that belongs to no entry gives an empty one instead of a read outside the table.
  const MdFileEntry entry = number >= 1 && number <= std::ssize(MDFILES.entries)
                                ? MDFILES.entries[number - 1]
                                : MdFileEntry{};
  const std::vector<std::int64_t> chain = buffersOf(INDX);
  ReportLine line(1);
  line.text(kinds[kind - 1])
      .integer(OP, 3)
      .integer(INDX - entryLength + 1, 5)
      .integer(INDX, 5)
      .integer(IOTRACE.N, 5)
      .integer(IOTRACE.IP, 8)
      .integer(IOTRACE.IA, 5)
      .integer(IOTRACE.LAD, 7)
      .integer(IOTRACE.IST, 8)
      .integer(entry.endOfData, 10)
      .blanks(8)
      .integer(chain.empty() ? INDX : chain.front(), 8)
      .integer(chain.empty() ? INDX : chain.back(), 8);
  if (direct) {
    line.integer(entry.tapeFlag, 8)
        .integer(entry.transferCount, 5)
        .blanks(8)
        .integer(entry.sectorSize, 8);
  } else {
    line.blanks(21).integer(0, 8);
  }
  line.print();
  if (kind == errorTrace || highest >= 4) listBuffers(INDX, chain);
}

}  // namespace quandel
