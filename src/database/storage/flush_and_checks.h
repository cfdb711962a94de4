// flush_and_checks.h: brings a file up to date on disk; checks the buffers; traces transfers.
#pragma once
#include <cstdint>

namespace quandel {

// Head and changed blocks of data base file IFILE and its extensions leave the buffers. The file
// stays open; what it held when it was saved last changes with saveFile or MACL02 (docs/saving.md).
void FLSH02(std::int64_t IFILE);
// The same for a file that was never saved: it is read as it stands on the disk. What others hold
// changes as a whole, at the end of the command, which also finds a full disk.
void flushNewFile(std::int64_t number);
void HCHK02();
void IOTR02(std::int64_t OP);

// What the trace line shows; filled before IOTR02 is called.
struct TransferTrace {
  std::int64_t KIND = 0, INDX = 0, N = 0, IP = 0, IA = 0, LAD = 0, IST = 0, lines = 0;
};
extern TransferTrace IOTRACE;

}  // namespace quandel
