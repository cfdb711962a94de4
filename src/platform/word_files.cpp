/*
 * Reads and writes files as 8-byte words at positions given with each call. CioOpen and
 * CioOpenExact give out the system's descriptor as the handle, and the calls that take a handle
 * turn it back with descriptorOf. The state kept here between calls is swappedHandles: CioSetSwap
 * fills it, CioTransfer and CioExtend consult it, and each successful opening clears the entry of
 * its number. Writes, changes of length and commits first ask DISKFAULT, through wantedFault.
 */
#include "platform/word_files.h"

#include <algorithm>
#include <cerrno>
#include <limits>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include <fcntl.h>
#include <grp.h>
#include <pwd.h>
#include <sys/stat.h>
#include <time.h>
#include <unistd.h>

#include "platform/file_names.h"
#include "platform/file_rights.h"
#include "platform/processes.h"

namespace quandel {

namespace {

constexpr std::size_t longestName = 512;
// In bytes 0x7FFF8000, which stays below the 0x7FFFF000 that Linux moves in one read or write.
constexpr std::int64_t mostWordsMoved = 0x0FFFF000;
constexpr std::int64_t wordBytes = 8;

// Descriptors whose files were written in the other byte order.
std::set<std::int64_t> swappedHandles;

std::string_view withoutTrailingBlanks(std::string_view name) {
  return name.substr(0, name.find_last_not_of(' ') + 1);
}

// -1, which every system call refuses, for a handle that is no descriptor.
int descriptorOf(std::int64_t handle) {
  // Without the range check the cast would turn a handle such as 4294967296 into descriptor 0.
  return handle >= 0 && handle <= std::numeric_limits<int>::max() ? static_cast<int>(handle) : -1;
}

// Never waits for the other end of a FIFO.
int openPath(const std::string& path, int access, mode_t mode = forAll) {
  int descriptor;
  do {
    descriptor = open(path.c_str(), access | O_CLOEXEC | O_NONBLOCK, mode);
  } while (descriptor < 0 && errno == EINTR);
  return descriptor;
}

// Opens a new file and takes its name away at once, so that nothing stays behind a crash. A name
// that another run (or an older one that crashed) uses is passed over.
int openScratch(const std::string& path) {
  std::string tried = path;
  // The names tried are path, path_1 and so on to path_9998. O_EXCL makes the test and the
  // creation one step, so two runs can't get the same file.
  for (int next = 1; next < 10000; ++next) {
    const int descriptor = openPath(tried, O_RDWR | O_CREAT | O_EXCL, forThisUser);
    if (descriptor >= 0) unlink(tried.c_str());
    if (descriptor >= 0 || errno != EEXIST) return descriptor;
    tried = path + '_' + std::to_string(next);
  }
  return -1;
}

// Where several names differ from this one in case alone, the error is ENOTUNIQ.
int openResolved(const ResolvedName& name, int access) {
  const int descriptor = openPath(name.path, access);
  if (descriptor < 0 && errno == ENOENT && name.isUnclear) errno = ENOTUNIQ;
  return descriptor;
}

int openByMode(std::int64_t mode, std::string_view name) {
  switch (mode) {
    case 1: {
      const ResolvedName created = resolveNewFileName(name);
      const int descriptor = createFile(whereWritten(name));
      if (descriptor < 0 && errno == ENOENT && created.isUnclear) errno = ENOTUNIQ;
      return descriptor;
    }
    case 2:
      return openResolved(resolveFileName(name), O_RDWR);
    case 3:
      // No O_TRUNC: a file that exists keeps its contents.
      return openResolved(resolveFileName(name), O_RDWR | O_CREAT);
    case 5:
      return openScratch(resolveNewFileName(name).path);
    case 6:
      return openResolved(resolveFileName(name), O_RDONLY);
    default:
      errno = EINVAL;
      return -1;
  }
}

// The error that a test wants in place of a change.
int wantedFault(std::size_t& bytes) { return DISKFAULT == nullptr ? 0 : DISKFAULT(bytes); }
int wantedFault() {
  std::size_t nothing = 0;
  return wantedFault(nothing);
}

int setLength(int descriptor, off_t bytes) {
  if (const int fault = wantedFault(); fault != 0) return fault;
  while (ftruncate(descriptor, bytes) != 0) {
    if (errno != EINTR) return errno;
  }
  return 0;
}

int commit(int descriptor) {
  if (const int fault = wantedFault(); fault != 0) return fault;
  while (fsync(descriptor) != 0) {
    if (errno != EINTR) return errno;
  }
  return 0;
}

// Of the whole file, and of this opening alone.
struct flock wholeFile(short kind) {
  // Zero in l_start and l_len reaches from the first byte to the end, however far the file grows,
  // and the F_OFD_ commands demand a zero l_pid.
  struct flock lock = {};
  lock.l_type = kind;
  lock.l_whence = SEEK_SET;
  return lock;
}

// Reverses the bytes of each group of 4.
void reverseGroups(std::span<std::byte> bytes) {
  // Bytes 1 2 3 4 become 4 3 2 1; the two halves of an 8-byte word keep their order. Up to 3 bytes
  // behind the last whole group stay as they are.
  for (std::size_t at = 0; at + 4 <= bytes.size(); at += 4) {
    std::swap(bytes[at], bytes[at + 3]);
    std::swap(bytes[at + 1], bytes[at + 2]);
  }
}

}  // namespace

void CioOpen(std::int64_t MODE, std::int64_t& ERRNO, std::int64_t& HANDLE, std::int64_t& NWORDS,
             std::string_view NAME) {
  ERRNO = 0;
  HANDLE = -1;
  NWORDS = 0;
  NAME = withoutTrailingBlanks(NAME);
  if (NAME.size() > longestName) return;

  const int descriptor = openByMode(MODE, NAME);
  if (descriptor < 0) {
    ERRNO = errno;
    return;
  }
  struct stat facts;
  if (fstat(descriptor, &facts) != 0) {
    ERRNO = errno;
  } else if (S_ISDIR(facts.st_mode)) {
    ERRNO = EISDIR;
  } else if (S_ISFIFO(facts.st_mode)) {  // it has no places
    ERRNO = ESPIPE;
  }
  if (ERRNO != 0) {
    close(descriptor);
    return;
  }
  HANDLE = descriptor;
  NWORDS = facts.st_size / wordBytes;
  // The system gives the numbers of closed descriptors out again, and CioClose leaves the entry:
  // without this a new file could be read with its bytes reversed.
  swappedHandles.erase(HANDLE);
}

void CioTransfer(std::int64_t HANDLE, std::int64_t DIR, std::int64_t IP, std::int64_t NW,
                 std::span<std::int64_t> BUF, std::int64_t& ERRNO, std::int64_t& NDONE) {
  // Answers -1 even when earlier rounds of the loop have moved something, so the file may be
  // changed after a failure.
  const auto fail = [&](int errorNumber) {
    ERRNO = errorNumber;
    NDONE = -1;
  };
  ERRNO = 0;
  NDONE = 0;
  const bool writing = DIR == 1;
  const bool swapped = !swappedHandles.empty() && swappedHandles.contains(HANDLE);
  if (writing && swapped) return fail(EROFS);
  // Leaves room for the longest transfer, so that neither IP * wordBytes nor the end of the
  // transfer overflows.
  if (IP < 0 || IP > std::numeric_limits<std::int64_t>::max() / wordBytes - mostWordsMoved) {
    return fail(EINVAL);
  }
  // A negative NW becomes 0 and moves nothing; a large one ends with BUF, which first(NW) below
  // relies on.
  NW = std::clamp<std::int64_t>(NW, 0, std::min<std::int64_t>(mostWordsMoved, BUF.size()));

  const int descriptor = descriptorOf(HANDLE);
  const std::span<std::byte> bytes = std::as_writable_bytes(BUF.first(NW));
  std::size_t moved = 0;
  while (moved < bytes.size()) {
    std::span<std::byte> rest = bytes.subspan(moved);
    if (writing) {
      std::size_t now = rest.size();
      if (const int fault = wantedFault(now); fault != 0) return fail(fault);
      rest = rest.first(now);
    }
    const off_t from = IP * wordBytes + static_cast<off_t>(moved);
    const ssize_t now = writing ? pwrite(descriptor, rest.data(), rest.size(), from)
                                : pread(descriptor, rest.data(), rest.size(), from);
    if (now < 0 && errno == EINTR) continue;
    if (now < 0) return fail(errno);
    if (now == 0 && writing) return fail(EIO);
    if (now == 0) break;  // the end of the file
    moved += static_cast<std::size_t>(now);
  }
  // Rounded up to a whole group: after 10 bytes 12 are reversed, the last 2 being whatever BUF
  // held.
  if (swapped) reverseGroups(bytes.first(std::min(bytes.size(), (moved + 3) / 4 * 4)));
  NDONE = static_cast<std::int64_t>(moved) / wordBytes;
}

int CioExtend(std::int64_t HANDLE, std::int64_t NWORDS) {
  if (swappedHandles.contains(HANDLE)) return EROFS;
  if (NWORDS > std::numeric_limits<std::int64_t>::max() / wordBytes) return EFBIG;
  const int descriptor = descriptorOf(HANDLE);
  struct stat facts;
  if (fstat(descriptor, &facts) != 0) return errno;
  // Compared in whole words: 20 bytes count as 2, so NWORDS 2 changes nothing and NWORDS 3 gives
  // 24 bytes.
  return facts.st_size / wordBytes >= NWORDS ? 0 : setLength(descriptor, NWORDS * wordBytes);
}

int CioCut(std::int64_t HANDLE, std::int64_t NWORDS) {
  const int descriptor = descriptorOf(HANDLE);
  struct stat facts;
  if (fstat(descriptor, &facts) != 0) return errno;
  // Compared in bytes, unlike CioExtend: 20 bytes are cut to 16 when NWORDS is 2.
  return facts.st_size <= NWORDS * wordBytes ? 0 : setLength(descriptor, NWORDS * wordBytes);
}

int CioHold(std::int64_t HANDLE) {
  const int descriptor = descriptorOf(HANDLE);
  struct stat facts;
  if (fstat(descriptor, &facts) != 0) return errno;
  if (!S_ISREG(facts.st_mode)) return 0;
  if (!FILESYSTEMFEATURES.locks) return ENOLCK;
  // A lock of the F_OFD_ kind belongs to this opening, not to the process: a second opening in the
  // same program is refused as well, and closing that one does not release it.
  struct flock lock = wholeFile(F_WRLCK);
  while (fcntl(descriptor, F_OFD_SETLK, &lock) != 0) {
    if (errno == EAGAIN || errno == EACCES) return EAGAIN;
    if (errno != EINTR) return ENOLCK;
  }
  return 0;
}

bool CioIsHeld(std::int64_t HANDLE) { return CioHolder(HANDLE) == Holder::Another; }

Holder CioHolder(std::int64_t HANDLE) {
  // A read lock conflicts only with a write lock, which is what CioHold takes; the lock of this
  // same opening is no conflict. Where nothing is in the way the system sets l_type to F_UNLCK.
  struct flock lock = wholeFile(F_RDLCK);
  if (!FILESYSTEMFEATURES.locks || fcntl(descriptorOf(HANDLE), F_OFD_GETLK, &lock) != 0)
    return Holder::Unknown;
  return lock.l_type == F_UNLCK ? Holder::Nobody : Holder::Another;
}

FileStamp CioStamp(std::int64_t HANDLE) {
  struct stat facts;
  if (fstat(descriptorOf(HANDLE), &facts) != 0) return {};
  return {facts.st_size, facts.st_mtim.tv_sec, facts.st_mtim.tv_nsec};
}

FileStamp CioSettledStamp(std::int64_t HANDLE) {
  // Two changes within one tick of the system's clock have the same time.
  constexpr std::int64_t longestTick = 20'000'000;
  // A change 5 ms old leaves 15 ms to wait. The stamp is then read again, since the file may have
  // changed meanwhile.
  for (int tries = 0;; ++tries) {
    const FileStamp stamp = CioStamp(HANDLE);
    timespec now = {};
    clock_gettime(CLOCK_REALTIME, &now);
    const std::int64_t age =
        (now.tv_sec - stamp.seconds) * 1'000'000'000 + now.tv_nsec - stamp.nanoseconds;
    // Ends also for a time ahead of the clock, where waiting could take arbitrarily long, and
    // after 100 pauses, about 2 seconds, for a file that keeps changing.
    if (now.tv_sec - stamp.seconds > 1 || age >= longestTick || age < 0 || tries == 100)
      return stamp;
    const timespec pause = {0, longestTick - age};
    nanosleep(&pause, nullptr);
  }
}

int CioOpenExact(const std::string& PATH, ExactOpen HOW, std::int64_t& HANDLE) {
  // In the order of ExactOpen, whose value is the index.
  constexpr int access[] = {O_RDWR | O_CREAT | O_EXCL, O_RDWR, O_RDONLY};
  // Whatever else bears the name is neither followed nor waited for.
  HANDLE = openPath(PATH, access[static_cast<int>(HOW)] | O_NOFOLLOW, forThisUser);
  if (HANDLE < 0) return errno;
  struct stat facts;
  if (fstat(descriptorOf(HANDLE), &facts) != 0 || !S_ISREG(facts.st_mode)) {
    close(descriptorOf(std::exchange(HANDLE, -1)));
    return EINVAL;
  }
  swappedHandles.erase(HANDLE);
  return 0;
}

bool CioIsAt(std::int64_t HANDLE, const std::string& PATH) {
  struct stat open, there;
  return fstat(descriptorOf(HANDLE), &open) == 0 && stat(PATH.c_str(), &there) == 0 &&
         open.st_dev == there.st_dev && open.st_ino == there.st_ino;
}

std::int32_t CioMark(std::int64_t HANDLE) {
  // A deleted file's number serves the next one: its birth tells them apart.
  struct statx facts = {};
  (void)statx(descriptorOf(HANDLE), "", AT_EMPTY_PATH, STATX_INO | STATX_BTIME, &facts);
  std::uint64_t number = facts.stx_ino;
  if ((facts.stx_mask & STATX_BTIME) != 0)
    number ^= static_cast<std::uint64_t>(facts.stx_btime.tv_sec) << 30 ^ facts.stx_btime.tv_nsec;
  // Folds the upper half into the lower: 0x100000001 gives 1 ^ 1 = 0, which the next line turns
  // into 1.
  const auto mark = static_cast<std::int32_t>(number ^ number >> 32);
  return mark != 0 ? mark : 1;
}

int CioShareLike(std::int64_t HANDLE, std::int64_t OTHER) {
  struct stat other;
  if (fstat(descriptorOf(OTHER), &other) != 0) return errno;
  // Some shares and sticks have no rights to give: the file keeps those with which it was created.
  (void)giveRights(descriptorOf(HANDLE), {other.st_mode, other.st_uid, other.st_gid});
  return 0;
}

bool CioOwnerMayWrite(std::int64_t HANDLE, std::int64_t OTHER) {
  struct stat own, other;
  if (fstat(descriptorOf(HANDLE), &own) != 0 || fstat(descriptorOf(OTHER), &other) != 0)
    return false;
  // Decided without looking at rights: root, the user of this process, and an owner of both files.
  if (own.st_uid == 0 || own.st_uid == geteuid() || own.st_uid == other.st_uid) return true;
  if ((other.st_mode & S_IWOTH) != 0) return true;
  const passwd* user = getpwuid(own.st_uid);
  if (user == nullptr || (other.st_mode & S_IWGRP) == 0) return false;
  int count = 256;
  std::vector<gid_t> groups(static_cast<std::size_t>(count));
  // Fails when the user is in more than 256 groups; the answer is then no. Otherwise count becomes
  // the number found, and only that part of the vector is searched.
  if (getgrouplist(user->pw_name, user->pw_gid, groups.data(), &count) < 0) return false;
  return std::find(groups.begin(), groups.begin() + count, other.st_gid) != groups.begin() + count;
}

int CioCommitNames(const std::string& PATH) {
  // "/data/x" gives "/data/."; without a slash rfind + 1 is 0 and "." remains, the working folder.
  const int descriptor =
      openPath(PATH.substr(0, PATH.rfind('/') + 1) + ".", O_RDONLY | O_DIRECTORY);
  if (descriptor < 0) return errno;
  const int errorNumber = commit(descriptor);
  close(descriptor);
  return errorNumber == EINVAL ? 0 : errorNumber;  // a file system that needs no such call
}

namespace {

std::int64_t fileWords(int descriptor) {
  struct stat facts;
  return fstat(descriptor, &facts) == 0 ? facts.st_size / wordBytes : 0;
}

}  // namespace

// Transfers do not use the offset that is set here.
std::int64_t CioNextWritten(std::int64_t HANDLE, std::int64_t IP) {
  const int descriptor = descriptorOf(HANDLE);
  const off_t data = lseek(descriptor, IP * wordBytes, SEEK_DATA);
  if (data >= 0) return std::max<std::int64_t>(data / wordBytes, IP);
  // ENXIO means that no data follows, so the answer is the size, but never less than IP. After any
  // other error IP itself is given, as if it were written.
  return errno == ENXIO ? std::max(fileWords(descriptor), IP) : IP;
}

std::int64_t CioNextHole(std::int64_t HANDLE, std::int64_t IP) {
  const int descriptor = descriptorOf(HANDLE);
  // The end of the file counts as a hole for SEEK_HOLE, so a file without gaps gives its size.
  const off_t hole = lseek(descriptor, IP * wordBytes, SEEK_HOLE);
  return std::max(hole >= 0 ? hole / wordBytes : fileWords(descriptor), IP);
}

void CioRename(std::string_view OLDNAME, std::string_view NEWNAME, std::int64_t& ERRNO,
               std::int64_t& STATUS) {
  ERRNO = 0;
  OLDNAME = withoutTrailingBlanks(OLDNAME);
  NEWNAME = withoutTrailingBlanks(NEWNAME);
  if (OLDNAME.size() > longestName || NEWNAME.size() > longestName) {
    STATUS = -17;
    return;
  }
  const std::string from = resolveNewFileName(OLDNAME).path;
  if (access(from.c_str(), F_OK) != 0) {
    STATUS = errno == ENOENT ? 1 : -1;
    if (STATUS < 0) ERRNO = errno;
    return;
  }
  // Renaming asks only for rights to the folder, so a file that is write-protected needs this test
  // of its own.
  if (access(from.c_str(), W_OK) != 0) {
    ERRNO = errno;
    STATUS = -18;
    return;
  }
  ERRNO = renameFile(OLDNAME, NEWNAME);
  if (ERRNO == 0) {
    STATUS = 0;
  } else {
    STATUS = resolveNewFileName(NEWNAME).exists ? -16 : -1;
  }
}

void CioChdir(std::string_view NAME, std::int64_t& ERRNO, std::int64_t& STATUS) {
  NAME = withoutTrailingBlanks(NAME);
  if (NAME.size() > longestName) {
    STATUS = -17;
    return;
  }
  STATUS = changeWorkingFolder(NAME) ? 1 : 0;
  // The only place that sets ERRNO: on success or for a long name it keeps the caller's value.
  if (STATUS == 0) ERRNO = errno;
}

void CioClose(std::int64_t HANDLE, std::int64_t& ERRNO, std::int64_t& STATUS) {
  ERRNO = 0;
  STATUS = close(descriptorOf(HANDLE));
  if (STATUS != 0 && errno == EINTR) STATUS = 0;  // the descriptor is closed all the same
  if (STATUS != 0) ERRNO = errno;
}

void CioCommit(std::int64_t HANDLE, std::int64_t& ERRNO, std::int64_t& STATUS) {
  ERRNO = commit(descriptorOf(HANDLE));
  STATUS = ERRNO == 0 ? 0 : -1;
}

void CioSetSwap(std::int64_t HANDLE, std::int64_t FLAG) {
  // Only the low 32 bits of FLAG count: 4294967296 switches off.
  if (static_cast<std::int32_t>(FLAG) != 0) {
    swappedHandles.insert(HANDLE);
  } else {
    swappedHandles.erase(HANDLE);
  }
}

}  // namespace quandel
