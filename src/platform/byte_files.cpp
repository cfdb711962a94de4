/*
 * Works on POSIX descriptors directly, so that output can be written in order, patched at an
 * earlier place and read as it comes. Writing and patching go on after partial transfers until
 * every byte is out or the system refuses. Calls cut short by a signal are repeated; only reading
 * gives up when an interrupt is waiting. A place to be patched is first taken from
 * changeablePlace, then given to changeBytes.
 */
#include "platform/byte_files.h"

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include <fcntl.h>
#include <poll.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/file_names.h"
#include "platform/interrupt.h"

namespace quandel {

bool fileIsInUse(std::string_view name) {
  const std::string path = resolveNewFileName(name).path;
  struct stat wanted, found;
  if (stat(path.c_str(), &wanted) != 0 || !S_ISREG(wanted.st_mode)) return false;
  std::error_code failed;
  // Device and inode are compared, not names, so a file opened under another name or through a
  // link is found too. Without a readable /proc the loop finds nothing and the answer is false.
  for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd", failed)) {
    const int descriptor = std::atoi(entry.path().filename().c_str());
    if (fstat(descriptor, &found) == 0 && found.st_dev == wanted.st_dev &&
        found.st_ino == wanted.st_ino) {
      return true;
    }
  }
  return false;
}

int createByteFile(std::string_view name) {
  const std::string path = resolveNewFileName(name).path;
  // Must come before open, because O_TRUNC would empty a file that is still in use here.
  if (path.empty() || fileIsInUse(path)) return -1;
  return open(path.c_str(), O_RDWR | O_CREAT | O_TRUNC | O_CLOEXEC | O_NOCTTY, 0666);
}

bool writeBytes(int descriptor, std::string_view bytes) {
  while (!bytes.empty()) {
    const ssize_t written = write(descriptor, bytes.data(), bytes.size());
    if (written < 0 && errno == EINTR) continue;
    // A non-blocking descriptor has no room now; poll waits without limit instead of spinning.
    if (written < 0 && errno == EAGAIN) {
      pollfd room{descriptor, POLLOUT, 0};
      poll(&room, 1, -1);
      continue;
    }
    if (written <= 0) return false;
    bytes.remove_prefix(static_cast<std::size_t>(written));
  }
  return true;
}

std::int64_t changeablePlace(int descriptor) {
  struct stat found;
  const bool isFile = fstat(descriptor, &found) == 0 && S_ISREG(found.st_mode);
  // With O_APPEND Linux's pwrite appends whatever place it is given, so such files cannot be
  // patched.
  if (!isFile || (fcntl(descriptor, F_GETFL) & O_APPEND) != 0) return -1;
  return lseek(descriptor, 0, SEEK_CUR);
}

bool changeBytes(int descriptor, std::int64_t place, std::string_view bytes) {
  while (!bytes.empty()) {
    // pwrite leaves the descriptor's own position alone, so later writeBytes calls continue where
    // they were.
    const ssize_t written = pwrite(descriptor, bytes.data(), bytes.size(), place);
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) return false;
    bytes.remove_prefix(static_cast<std::size_t>(written));
    place += written;
  }
  return true;
}

ByteTarget targetOf(int descriptor) {
  struct stat found;
  if (fstat(descriptor, &found) != 0) return ByteTarget::Line;
  return S_ISREG(found.st_mode)    ? ByteTarget::File
         : S_ISFIFO(found.st_mode) ? ByteTarget::Pipe
                                   : ByteTarget::Line;
}

std::size_t readBytes(int descriptor, std::span<char> bytes) {
  for (;;) {
    const ssize_t got = read(descriptor, bytes.data(), bytes.size());
    if (got >= 0) return static_cast<std::size_t>(got);
    if (errno != EINTR || interruptWaiting()) return 0;
  }
}

bool closeByteFile(int descriptor) { return close(descriptor) == 0; }

bool haveSameContents(const std::string& path, const std::string& other) {
  std::ifstream first(path, std::ios::binary), second(other, std::ios::binary);
  std::vector<char> there(1 << 16), here(there.size());
  while (first && second) {
    first.read(there.data(), std::ssize(there));
    second.read(here.data(), std::ssize(here));
    // Whole buffers may be compared even after a short last read: what lies behind it is left from
    // the block before, which was equal.
    if (first.gcount() != second.gcount() || there != here) return false;
  }
  return !first && !second;
}

}  // namespace quandel
