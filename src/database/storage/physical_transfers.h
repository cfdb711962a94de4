// physical_transfers.h: words between memory and a catalogued file (INDU).
#pragma once
#include <cstdint>
#include <span>

namespace quandel {

// Words moved, or a negative status (-3 nothing there, -7 disk full). IP is a word address from 0,
// at the start of a sector; a write is filled up to whole sectors. ISTA: whose counter grows.
std::int64_t IOUT00(std::int64_t INDU, std::int64_t NW, std::span<const std::int64_t> BUF,
                    std::int64_t IP, std::int64_t ISTA);
std::int64_t IINP00(std::int64_t INDU, std::int64_t NW, std::span<std::int64_t> BUF,
                    std::int64_t IP, std::int64_t ISTA);
// The same without regard to sectors, for the blocks of the buffer pool. readWords answers 0 where
// the file has nothing.
enum class FailureReport : bool { Silent, Printed };
std::int64_t writeWords(std::int64_t entryIndex, std::span<const std::int64_t> words,
                        std::int64_t position, std::int64_t status,
                        FailureReport reporting = FailureReport::Printed);
std::int64_t readWords(std::int64_t entryIndex, std::span<std::int64_t> words,
                       std::int64_t position, std::int64_t status);
// A block of a sequential file: write, read; rewind; one record back.
std::int64_t ITPO00(std::int64_t INDU, std::span<const std::int64_t> BUF);
std::int64_t ITPI00(std::int64_t INDU, std::span<std::int64_t> BUF);
std::int64_t ITPR00(std::int64_t INDU);
std::int64_t ITPB00(std::int64_t INDU);
// The transfer counter: start counting, stop counting, read and clear.
std::int64_t ICLR00(std::int64_t INDU);
std::int64_t IWAT00(std::int64_t INDU);
std::int64_t ICHK00(std::int64_t INDU, std::int64_t ISTA);
std::int64_t IUST00(std::int64_t INDU);  // the file's length
std::int64_t ICMT00(std::int64_t INDU);  // what was written reaches the disk
std::int64_t ICLS00(std::int64_t INDU);  // closes; negative when the system reports a failure
std::int64_t IFDR00(std::int64_t IDIR, std::int64_t IUNIT, std::int64_t IREC,
                    std::span<std::int64_t> BUF, std::int64_t NW);

}  // namespace quandel
