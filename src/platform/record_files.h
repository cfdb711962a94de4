// record_files.h: sequential files of records, addressed by unit number.
//
// A formatted file holds text lines. An unformatted file holds records of bytes, each between
// its length in 4 little-endian bytes. Units 5 and 6 are the standard input and output of the
// process while no file is open on them. Every call that can fail answers an IoStatus.
//
// Writing makes the written record the last one of the file: what followed is gone. Waiting data
// is handed to the system when the buffer is full, and by flush, rewind, backspace, close and the
// end of the process; a failure is answered by the call in which it happens.
#pragma once
#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/io_status.h"

namespace quandel {

enum class OpenMode {
  Old,       // must exist; read and write where allowed, else read
  ReadOnly,  // must exist
  Append,    // must exist; the next write follows the last record
  New,       // must not exist
  Unknown,   // opened when it exists, else created
  Scratch,   // nameless, gone when the unit is closed
};

enum class RecordForm { Formatted, Unformatted };

// Opens a file on the unit, which is closed first when it was open (when that fails, its status is
// answered and nothing opened). `recordLength` above 0 is the longest record in bytes (characters);
// writing a longer one is refused with ioRecordTooLong.
[[nodiscard]] int openUnit(int unit, std::string_view name, OpenMode mode, RecordForm form,
                           int recordLength = 0);

// What becomes of a file that is there already.
enum class OlderFile { GoesOn, BackedUp, Removed };
// Creates a file, or goes on with it, that no other program writes as long as this one has it open:
// a journal, a log, a file that is not finished yet. ioInUse when another one has it; and for what
// is a link or no file at all, where writing goes on only with `anyKind`.
[[nodiscard]] int openOwnUnit(int unit, std::string_view name, OlderFile older, RecordForm form,
                              int recordLength = 0, bool anyKind = false);
// Whether a program has the file open in this way.
bool isInUse(std::string_view name);
// Removes the unfinished file of exactly this path when no program writes it any longer: without
// locks, after a day. False when there was no file.
bool removeAbandoned(const std::string& path);

// Keeps a file for this program as long as it lives.
class HeldFile {
 public:
  explicit HeldFile(int unit);  // that of such a unit, while it is closed and renamed
  // The file of exactly this path, before it is replaced: waits two seconds at most for another
  // program that does the same.
  explicit HeldFile(const std::string& path);
  bool isAt(const std::string& path) const;  // it was not moved, removed or replaced
  bool hasWaitedInVain() const { return isTaken_; }
  ~HeldFile();
  HeldFile(const HeldFile&) = delete;
  HeldFile& operator=(const HeldFile&) = delete;

 private:
  int descriptor_;
  bool isTaken_ = false;  // by another program, all the time
};

// Closes the unit; fails when waiting data could not be written. A unit that is not open is fine.
[[nodiscard]] int closeUnit(int unit);

// Closes every unit; the first failure is answered.
int closeAllUnits();

[[nodiscard]] int rewindUnit(int unit);
// One record back; behind the end of the file (after ioEndOfFile or writeEndOfFile) back to the
// end.
[[nodiscard]] int backspaceUnit(int unit);
[[nodiscard]] int writeEndOfFile(int unit);  // the file ends here
[[nodiscard]] int flushUnit(int unit);       // hands waiting data to the system

bool unitIsOpen(int unit);  // always true for 5 and 6
bool unitIsFormatted(int unit);
std::string unitFileName(int unit);     // the name found or created; empty when none
int unitOfFile(std::string_view name);  // the unit that has the file open, -1 when none
int unitOpenCount(int unit);            // how often the unit was opened since the start

// A text line, without its line end; control characters in it are replaced. Reading drops a
// carriage return before the line end.
[[nodiscard]] int writeLine(int unit, std::string_view line);
[[nodiscard]] int readLine(int unit, std::string& line);
[[nodiscard]] int skipLines(int unit, int count);
bool lineWasCutOff(int unit);  // the line read last ended with the file, not by itself
// Text without a line end: a prompt. It is handed to the system at once.
[[nodiscard]] int writePrompt(int unit, std::string_view text);

// An unformatted record. Reading skips the rest of a record longer than `data` and answers
// ioRecordTooShort when the record holds less than `data` asks for (what is there is delivered).
[[nodiscard]] int writeRecord(int unit, std::span<const std::byte> data);
// Several, which follow each other in `data`. Those in front of one that fails are written.
[[nodiscard]] int writeRecords(int unit, std::span<const std::byte> data,
                               std::span<const std::uint32_t> lengths);
[[nodiscard]] int readRecord(int unit, std::span<std::byte> data);
[[nodiscard]] int readRecord(int unit, std::vector<std::byte>& data);  // the whole record
// For reading many in place: what comes next on the unit, with the lengths around each record, as
// far as it lies in memory. Then they are passed over.
std::span<const std::byte> waitingRecords(int unit);
void passRecords(int unit, std::size_t bytes);

// Direct records, counted from 1, on an unformatted unit opened with their length. A shorter one is
// filled up with zeros.
[[nodiscard]] int writeDirectRecord(int unit, long long number, std::span<const std::byte> data);
[[nodiscard]] int readDirectRecord(int unit, long long number, std::span<std::byte> data);

}  // namespace quandel
