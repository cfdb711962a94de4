/*
 * Checks that the hash table of the buffer pool and the buffers agree. HCHK02 calls checkPool,
 * which first follows the list of each slot and then looks for every occupied buffer in the list
 * where it belongs. The order matters: the search has no limit of its own and ends only because
 * the first pass has found no loop. The first fault found that has a code goes to DHSPAR.IERR.
 */
#include <algorithm>
#include <string_view>
#include <utility>

#include "database/storage/buffer_pool.h"
#include "database/storage/error_reports.h"
#include "database/storage/flush_and_checks.h"
#include "database/storage/md_file_table.h"
#include "database/storage/storage_parameters.h"

namespace quandel {

namespace {

constexpr std::int64_t loopedChain = -204;
constexpr std::int64_t damagedTable = -255;

// Slots with 0, 1 and 3 blocks add 1 to unused, 1 to active and 3 to collided, so active +
// collided is the number of blocks entered. When looped is above 0 the other counts are
// incomplete.
struct TableCounts {
  std::int64_t active = 0;    // blocks that have a slot for themselves
  std::int64_t collided = 0;  // blocks that share one
  std::int64_t unused = 0;    // slots without a block
  std::int64_t looped = 0;    // blocks counted when a slot's list was found to have no end
};

TableCounts countTable() {
  TableCounts counts;
  for (std::size_t slot = 0; slot < POOL.slots.size(); ++slot) {
    std::int64_t blocks = 0;
    for (std::int32_t at = POOL.slots[slot]; at >= 0;) {
      const PoolBuffer& buffer = POOL.buffers[at];
      // A block in a wrong slot is only printed here. It leads to a code later, if it cannot be
      // reached from its right slot.
      if (const std::size_t right = poolSlot(buffer.INDX, buffer.address); right != slot) {
        printLine(" ERROR  HCHK02 Hash table entry is wrong.");
        ReportLine(8)
            .text("IC =")
            .integer(static_cast<std::int64_t>(right), 6)
            .text(" is not equal to  IH =")
            .integer(static_cast<std::int64_t>(slot), 6)
            .print();
        // Buffers are printed counting from 1, and INDX gets a minus sign while the buffer is
        // unchanged.
        ReportLine(8)
            .text("LAD=")
            .integer(at + 1, 8)
            .text(" NRBUF=")
            .integer(buffer.changed ? buffer.INDX : -buffer.INDX, 8)
            .text(" IBUF=")
            .integer(buffer.address, 12)
            .print();
      }
      // A list without a loop has at most as many blocks as there are buffers: with 10 buffers,
      // the 11th step proves a loop.
      if (++blocks > std::ssize(POOL.buffers)) {
        counts.looped = blocks;
        return counts;
      }
      at = buffer.nextInSlot;
    }
    (blocks == 0   ? counts.unused
     : blocks == 1 ? counts.active
                   : counts.collided) += std::max<std::int64_t>(blocks, 1);
  }
  return counts;
}

void printCounts(const TableCounts& counts) {
  const std::int64_t entered = counts.active + counts.collided;
  const std::pair<std::string_view, std::int64_t> lines[] = {
      {"Hashing table size", std::ssize(POOL.slots)},
      {"Active entries    ", counts.active},
      {"Previous collision", 0},
      {"Collision entries ", counts.collided},
      {"Unused entries    ", counts.unused},
      {"Free Buffers      ", std::ssize(POOL.buffers) - entered}};
  for (const auto& [text, value] : lines) ReportLine(5).text(text).integer(value, 6).print();
  // Lists of two slots can run into the same buffer, which is then counted twice.
  if (entered > std::ssize(POOL.buffers))
    printLine(" ERROR  HCHK02 Number of Entries exceed Buffers.");
}

// Follows the list from the slot that the block's own INDX and address give. An empty slot holds
// -1, which equals no index.
bool isEntered(std::int32_t index) {
  const PoolBuffer& buffer = POOL.buffers[index];
  std::int32_t at = POOL.slots[poolSlot(buffer.INDX, buffer.address)];
  while (at >= 0 && at != index) at = POOL.buffers[at].nextInSlot;
  return at == index;
}

void reportMissingBlock(std::int32_t index) {
  const PoolBuffer& buffer = POOL.buffers[index];
  const std::size_t slot = poolSlot(buffer.INDX, buffer.address);
  printLine(" HCHK02 Undetected error in hashing table.");
  ReportLine(8).text("Hash value        ").integer(static_cast<std::int64_t>(slot), 8).print();
  // Counted from 1, so that 0 stands for an empty slot.
  ReportLine(8).text("Hash table entry L").integer(POOL.slots[slot] + 1, 8).print();
  ReportLine(8).text("Buffer index   LAD").integer(index + 1, 8).print();
  ReportLine(8)
      .text("NRBUF             ")
      .integer(buffer.changed ? buffer.INDX : -buffer.INDX, 8)
      .print();
  ReportLine(8).text("Record Address").integer(buffer.address, 12).print();
  IOTRACE.KIND = 3;
  IOTRACE.INDX = buffer.INDX;
  IOTRACE.LAD = index + 1;
  IOTR02(9);
  ERHK00();
}

// 0, or the code of the first fault found.
std::int64_t checkPool() {
  const TableCounts counts = countTable();
  if (counts.looped > 0) {
    ReportLine(5).text("CHAIN OF BUFFERS IS LINKED IN LOOP. N:").integer(counts.looped, 8).print();
    return loopedChain;
  }
  printCounts(counts);
  for (std::int32_t index = 0; index < std::ssize(POOL.buffers); ++index) {
    // Buffers with INDX 0 hold no block and need no entry. The first missing block ends the check.
    if (POOL.buffers[index].INDX == 0 || isEntered(index)) continue;
    reportMissingBlock(index);
    return damagedTable;
  }
  return 0;
}

}  // namespace

void HCHK02() {
  if (DHSPAR.IPSWMD > 2) {
    printBlankLines(1);
    ReportLine(5).text("ENTERING HCHK02 : IFILE=").integer(1, 5).print();
  }
  if (const std::int64_t fault = checkPool(); fault != 0) {
    // Set only on a fault: after a good check, an earlier code stays.
    DHSPAR.IERR = fault;
    printErrorReturn("HCHK02", 5);
  }
  if (DHSPAR.IPSWMD > 0) {
    std::int64_t endOfData = 0;
    // The last established file in the table decides; without one, 0 is printed.
    for (const MdFileEntry& entry : MDFILES.entries) {
      if (entry.isEstablished()) endOfData = entry.endOfData;
    }
    printBlankLines(1);
    ReportLine(5).text("LEAVING HCHK02 : NW=").integer(endOfData, 8).print();
  }
}

}  // namespace quandel
