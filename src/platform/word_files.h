// word_files.h: files of 8-byte words at word addresses, under the data base.
//
// A handle is the system's descriptor. Failures are reported through ERRNO (the system's error
// number, else 0) and the status or handle; no message is written here.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace quandel {

// MODE 1 new, 2 old, 3 old or new, 5 scratch (deleted right after opening; a name that is taken is
// passed over), 6 old and read-only. HANDLE is -1 on failure; NWORDS the file's size in whole
// words. A name of more than 512 characters is refused: HANDLE -1 while ERRNO stays 0. ESPIPE for a
// FIFO.
void CioOpen(std::int64_t MODE, std::int64_t& ERRNO, std::int64_t& HANDLE, std::int64_t& NWORDS,
             std::string_view NAME);

// Moves up to NW words between BUF and the file at word address IP (from 0). DIR 1 writes, any
// other value reads. NDONE: words moved, or negative. At most 268431360 words a call.
void CioTransfer(std::int64_t HANDLE, std::int64_t DIR, std::int64_t IP, std::int64_t NW,
                 std::span<std::int64_t> BUF, std::int64_t& ERRNO, std::int64_t& NDONE);

// Lengthens the file with zeros to NWORDS words when it is shorter, without writing them.
// Answers 0 or the system's error number.
[[nodiscard]] int CioExtend(std::int64_t HANDLE, std::int64_t NWORDS);

// Shortens the file to NWORDS words when it is longer. Answers 0 or the system's error number.
[[nodiscard]] int CioCut(std::int64_t HANDLE, std::int64_t NWORDS);

// Holds the file for writing until it is closed or the process ends, however that comes. EAGAIN
// while another opening holds it, in this program or in another one; ENOLCK where the file system
// has no locks: then others may write to it, too; else 0. A device is held by nobody.
[[nodiscard]] int CioHold(std::int64_t HANDLE);
// Whether another opening holds the file.
bool CioIsHeld(std::int64_t HANDLE);
enum class Holder { Nobody, Another, Unknown };  // unknown: the file system has no locks
Holder CioHolder(std::int64_t HANDLE);

// What the system notes of every change of a file.
struct FileStamp {
  std::int64_t bytes = 0, seconds = 0, nanoseconds = 0;
  bool operator==(const FileStamp&) const = default;
};
FileStamp CioStamp(std::int64_t HANDLE);
// The same once a later change is sure to show in it: waits while the last one is too recent.
FileStamp CioSettledStamp(std::int64_t HANDLE);

// Opens the file of exactly this path, or creates it for this user alone. Answers 0 or the system's
// error number; ELOOP for a link and EINVAL for what is no file.
enum class ExactOpen { Create, ReadWrite, ReadOnly };
[[nodiscard]] int CioOpenExact(const std::string& PATH, ExactOpen HOW, std::int64_t& HANDLE);
// Whether this path leads to the open file: it was not moved, removed or replaced.
bool CioIsAt(std::int64_t HANDLE, const std::string& PATH);
// What tells a file from its copies: the system's number of it, in 32 bits, never 0.
std::int32_t CioMark(std::int64_t HANDLE);
// Lets those use a file who may use the other one, where the file system has such rights.
[[nodiscard]] int CioShareLike(std::int64_t HANDLE, std::int64_t OTHER);
// Whether the owner of a file may write to the other one.
bool CioOwnerMayWrite(std::int64_t HANDLE, std::int64_t OTHER);
// Names that were given, changed or taken away in the folder of this path reach the disk.
[[nodiscard]] int CioCommitNames(const std::string& PATH);

// The first word at or behind word address IP that may be other than 0: passes over parts of the
// file that were never written. IP where the system does not know; the file's size when none
// follows.
std::int64_t CioNextWritten(std::int64_t HANDLE, std::int64_t IP);
// The first word at or behind word address IP that was never written: the file's size when there is
// none, or where the system does not know.
std::int64_t CioNextHole(std::int64_t HANDLE, std::int64_t IP);

// STATUS 0 done, 1 no such file, -1 failed, -16 target cannot be replaced, -17 name too long,
// -18 the file may not be written.
// A target is replaced in the same step, so a failure leaves both files as they were.
void CioRename(std::string_view OLDNAME, std::string_view NEWNAME, std::int64_t& ERRNO,
               std::int64_t& STATUS);

// STATUS 1 when the working folder was changed, 0 when not, -17 for a name that is too long.
void CioChdir(std::string_view NAME, std::int64_t& ERRNO, std::int64_t& STATUS);

void CioClose(std::int64_t HANDLE, std::int64_t& ERRNO, std::int64_t& STATUS);
void CioCommit(std::int64_t HANDLE, std::int64_t& ERRNO, std::int64_t& STATUS);

// A nonzero FLAG: the bytes of every group of 4 are reversed when this descriptor is read, and
// writes are refused.
void CioSetSwap(std::int64_t HANDLE, std::int64_t FLAG);

// For tests of a failing disk: asked before every change of a file, with the number of bytes that
// are about to be written (0 for other changes), which it may lower. A number other than 0 is the
// system's error with which the change then fails.
inline int (*DISKFAULT)(std::size_t& bytes) = nullptr;

// For tests: file systems without locks, and without marks (file_marks.h).
struct FileSystemFeatures {
  bool locks = true, marks = true;
};
inline FileSystemFeatures FILESYSTEMFEATURES;

// Ends the process as after a normal run: units are closed, exit handlers run. When waiting data
// or lines for the terminal could not be written, a STATUS of 0 becomes 1.
[[noreturn]] void ExitWithStatus(int STATUS);

}  // namespace quandel
