/*
 * Reads and writes one file of text lines or length-marked records through a single buffer that
 * serves one direction at a time, as writing_ tells. When reading, the bytes from at_ to filled_
 * are still to be delivered; when writing, those before at_ wait for flush. In both cases
 * bufferStart_ + at_ is the position in the file. beginWriting and endWriting switch direction,
 * and whatever moves the position or refills the buffer must come after a successful endWriting,
 * or waiting output would be lost. Regular files are read by explicit offset, pipes and devices in
 * the order their bytes arrive.
 */
#include "platform/sequential_file.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>
#include <limits>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/interrupt.h"
#include "platform/io_status.h"
#include "platform/letters.h"

namespace quandel {
namespace {

constexpr std::size_t bufferSize = 256 * 1024;
constexpr std::size_t longestLine = 256 * 1024 * 1024;  // what is longer is no text file
constexpr std::size_t longestRecord = std::numeric_limits<std::int32_t>::max();

constexpr std::size_t markSize = 4;  // the length before and after an unformatted record
using Mark = std::array<char, markSize>;

// Lowest byte first, whatever the machine's own order: 300 is 0x12C and becomes 2C 01 00 00.
Mark markOf(std::size_t length) {
  Mark mark;
  for (std::size_t i = 0; i < markSize; ++i) mark[i] = static_cast<char>(length >> (8 * i));
  return mark;
}

std::size_t lengthIn(const Mark& mark) {
  std::size_t length = 0;
  for (std::size_t i = 0; i < markSize; ++i)
    length |= std::size_t{static_cast<unsigned char>(mark[i])} << (8 * i);
  return length;
}

int writeStatus(int errorNumber) {
  return errorNumber == ENOSPC || errorNumber == EDQUOT ? ioNoSpace : ioWriteError;
}

std::string_view characters(std::span<const std::byte> data) {
  return {reinterpret_cast<const char*>(data.data()), data.size()};
}

}  // namespace

SequentialFile::SequentialFile(int descriptor, bool writable, bool formatted)
    : descriptor_(descriptor),
      writable_(writable),
      formatted_(formatted),
      buffer_(std::make_unique_for_overwrite<char[]>(bufferSize)) {
  struct stat facts;
  // If this fails, regular_ stays false and the file is treated like a pipe, without positions.
  if (fstat(descriptor_, &facts) == 0) {
    regular_ = S_ISREG(facts.st_mode);
    device_ = facts.st_dev;
    fileNumber_ = facts.st_ino;
  }
}

// The status is dropped here; who needs to know whether the last records were saved calls close()
// first.
SequentialFile::~SequentialFile() { close(); }

bool SequentialFile::isSameFile(dev_t device, ino_t number) const {
  return device_ == device && fileNumber_ == number;
}

int SequentialFile::duplicate() const { return fcntl(descriptor_, F_DUPFD_CLOEXEC, 0); }

// A second call finds descriptor_ at -1 and does nothing, so the destructor may follow an explicit
// close.
int SequentialFile::close() {
  if (descriptor_ < 0) return ioSuccess;
  const int status = flush();
  // On Linux the descriptor is gone even after EINTR, and a second try could close a file opened
  // meanwhile.
  const bool closed = ::close(descriptor_) == 0 || errno == EINTR;
  descriptor_ = -1;
  // A failed flush outranks a failed close, since it tells that records were lost.
  if (status != ioSuccess || closed) return status;
  return errno == ENOSPC || errno == EDQUOT ? ioNoSpace : ioCloseError;
}

// ---- Writing

// Hands data to the system and moves `offset` behind what was written.
int SequentialFile::writeOut(std::string_view data, off_t& offset) {
  while (!data.empty()) {
    // With O_APPEND the system picks the place itself, so an offset would have no use; pipes have
    // none at all.
    const ssize_t done = regular_ && !appends_
                             ? pwrite(descriptor_, data.data(), data.size(), offset)
                             : write(descriptor_, data.data(), data.size());
    if (done < 0 && errno == EINTR) continue;
    // A write of 0 bytes counts as an error, because trying again could go on without end.
    if (done <= 0) return done < 0 ? writeStatus(errno) : ioWriteError;
    data.remove_prefix(static_cast<std::size_t>(done));
    // Moved after each part, so that the caller learns how much went out even when a later part
    // fails.
    offset += done;
  }
  return ioSuccess;
}

int SequentialFile::flush() {
  if (!writing_ || at_ == 0) return ioSuccess;
  const off_t start = bufferStart_;
  const int status = writeOut({buffer_.get(), at_}, bufferStart_);
  const std::size_t written = static_cast<std::size_t>(bufferStart_ - start);
  // Keeps what could not be written: if 60 of 100 bytes went out, the other 40 move to the front,
  // bufferStart_ has grown by 60, and the position stays the same.
  at_ -= written;
  std::memmove(buffer_.get(), buffer_.get() + written, at_);
  return status;
}

int SequentialFile::beginWriting() {
  if (!writable_) return ioReadOnly;
  if (!writing_) {
    // Others may have lengthened the file since, so the end is looked up anew.
    if (const int status = appends_ ? toEnd() : ioSuccess; status != ioSuccess) return status;
    const off_t end = position();
    // The first write after reading cuts off all that follows the position; this makes the written
    // record the last one.
    if (regular_ && !appends_ && ftruncate(descriptor_, end) != 0) return writeStatus(errno);
    char last = '\n';
    // Must come before the buffer is emptied below: peekBytes may take the byte from what was read
    // ahead. After "abc" without a line end, writing "de" thus gives "abc", a line end and "de".
    if (regular_ && formatted_ && end > 0 && peekBytes(end - 1, &last, 1) != ioSuccess)
      return ioReadError;
    bufferStart_ = end;
    at_ = filled_ = 0;
    writing_ = true;
    if (last != '\n') buffer_[at_++] = '\n';  // the last line had no end
  }
  pastEnd_ = false;
  return ioSuccess;
}

int SequentialFile::endWriting() {
  if (!writing_) return ioSuccess;
  const int status = flush();
  // After a failure writing_ stays set and the buffer keeps its bytes for another try. After
  // success at_ and filled_ are both 0, so the next read refills from right behind the last byte
  // written.
  if (status == ioSuccess) writing_ = false;
  return status;
}

// The pieces go into the buffer together or, if they exceed its whole size, straight to the
// system. Flushing first keeps the order and leaves bufferStart_ at the place where they belong.
int SequentialFile::append(std::initializer_list<std::string_view> pieces) {
  int status = beginWriting();
  if (status != ioSuccess) return status;
  std::size_t size = 0;
  for (std::string_view piece : pieces) size += piece.size();
  if (size > bufferSize - at_) {
    status = flush();
    if (status != ioSuccess) return status;
  }
  if (size <= bufferSize) {
    for (std::string_view piece : pieces) {
      std::copy(piece.begin(), piece.end(), buffer_.get() + at_);
      at_ += piece.size();
    }
    return ioSuccess;
  }

  off_t end = bufferStart_;
  for (std::string_view piece : pieces) {
    status = writeOut(piece, end);
    if (status == ioSuccess) continue;
    // Takes back the pieces already written. bufferStart_ still marks where the first began, which
    // is why it moves only after the last one has succeeded.
    if (regular_ && !appends_ && ftruncate(descriptor_, bufferStart_) != 0) return ioWriteError;
    return status;
  }
  bufferStart_ = end;
  return ioSuccess;
}

int SequentialFile::writeText(std::string_view text, std::string_view lineEnd) {
  return append({text, lineEnd});
}

int SequentialFile::writeRecord(std::span<const std::byte> data) {
  if (data.size() > longestRecord) return ioRecordTooLong;
  const Mark mark = markOf(data.size());
  const std::string_view length(mark.data(), mark.size());
  return append({length, characters(data), length});
}

// Splits data into consecutive records: lengths 3 and 5 use its first 8 bytes and take 11 and 13
// bytes of the buffer, marks included. If a length exceeds what is left, the records before it
// stay written.
int SequentialFile::writeRecords(std::span<const std::byte> data,
                                 std::span<const std::uint32_t> lengths) {
  if (const int status = beginWriting(); status != ioSuccess) return status;
  for (const std::size_t length : lengths) {
    if (length > data.size()) return ioRecordTooShort;
    const auto record = data.first(length);
    data = data.subspan(length);
    // No room for the record and its two marks: writeRecord flushes, or writes past the buffer,
    // and checks the longest length.
    if (length + 2 * markSize > bufferSize - at_) {
      if (const int status = writeRecord(record); status != ioSuccess) return status;
      continue;
    }
    const Mark mark = markOf(length);
    char* to = buffer_.get() + at_;
    std::memcpy(to, mark.data(), markSize);
    std::memcpy(to + markSize, record.data(), length);
    std::memcpy(to + markSize + length, mark.data(), markSize);
    at_ += length + 2 * markSize;
  }
  return ioSuccess;
}

int SequentialFile::endFile() {
  int status = beginWriting();
  if (status == ioSuccess) status = flush();
  // No mark is written to the file. The flag stands for it, so that the next backspace steps back
  // over the mark alone.
  pastEnd_ = status == ioSuccess;
  return status;
}

// ---- Positions

void SequentialFile::moveTo(off_t position) {
  // A target within the buffer keeps what was read: with bufferStart_ 1000 and 500 bytes, 1200
  // sets at_ to 200. 1500 is allowed too and leaves nothing waiting, so the next read refills.
  if (position >= bufferStart_ && position <= bufferStart_ + static_cast<off_t>(filled_)) {
    at_ = static_cast<std::size_t>(position - bufferStart_);
    return;
  }
  bufferStart_ = position;
  at_ = filled_ = 0;
}

int SequentialFile::rewind() {
  const int status = endWriting();
  if (status != ioSuccess) return status;
  pastEnd_ = false;
  // What a pipe delivered cannot be read again, so there the position stays.
  if (regular_) moveTo(0);
  return ioSuccess;
}

int SequentialFile::toEnd() {
  const int status = endWriting();
  if (status != ioSuccess || !regular_) return status;
  struct stat facts;
  if (fstat(descriptor_, &facts) != 0) return ioReadError;
  moveTo(facts.st_size);
  return ioSuccess;
}

int SequentialFile::appendOnly() {
  // F_SETFL replaces the flags as a whole, so the present ones are fetched and passed along.
  const int flags = fcntl(descriptor_, F_GETFL);
  if (flags < 0 || fcntl(descriptor_, F_SETFL, flags | O_APPEND) != 0) return ioOpenFailure;
  appends_ = true;
  return ioSuccess;
}

int SequentialFile::backspace() {
  // After the end of the file, the first step back leads only before the end mark; the last record
  // takes a second one.
  if (pastEnd_) {
    pastEnd_ = false;
    return ioSuccess;
  }
  const int status = endWriting();
  if (status != ioSuccess) return status;
  if (!regular_) return ioBackspaceError;
  if (position() == 0) return ioSuccess;
  return formatted_ ? backOneLine() : backOneRecord();
}

int SequentialFile::backOneLine() {
  std::array<char, 4096> text;
  // In "ab\ncd\n" at position 6 the search covers bytes 0 to 4, finds the line end at 2 and moves
  // to 3. Including byte 5 would find the end of the very line to be stepped over.
  off_t end = position() - 1;  // the line's own end does not count
  while (end > 0) {
    const std::size_t size = std::min(text.size(), static_cast<std::size_t>(end));
    const off_t start = end - static_cast<off_t>(size);
    if (peekBytes(start, text.data(), size) != ioSuccess) return ioBackspaceError;
    const std::size_t lineEnd = std::string_view(text.data(), size).rfind('\n');
    if (lineEnd != std::string_view::npos) {
      moveTo(start + static_cast<off_t>(lineEnd) + 1);
      return ioSuccess;
    }
    end = start;
  }
  // No line end before it: this was the first line.
  moveTo(0);
  return ioSuccess;
}

int SequentialFile::backOneRecord() {
  constexpr off_t marks = 2 * markSize;
  const off_t end = position();
  Mark before, after;
  if (end < marks || peekBytes(end - markSize, after.data(), markSize) != ioSuccess)
    return ioBackspaceError;
  // Works back from the mark behind the record: with end 58 and length 10 the record starts at 58
  // - 8 - 10 = 40. Both marks must agree before the position moves.
  const off_t start = end - marks - static_cast<off_t>(lengthIn(after));
  if (start < 0 || peekBytes(start, before.data(), markSize) != ioSuccess || before != after)
    return ioBackspaceError;
  moveTo(start);
  return ioSuccess;
}

// ---- Reading

// Reads on behind the buffer, whose bytes have all been taken.
int SequentialFile::refill() {
  // Whatever lies between at_ and filled_ would be skipped, so callers come here only when the two
  // are equal. Success with filled_ at 0 means the end of the file.
  bufferStart_ += static_cast<off_t>(filled_);
  at_ = filled_ = 0;
  for (;;) {
    if (!regular_ && !waitForInput(descriptor_)) {
      // The wait has used up the request; raising it again lets the callers above see it.
      raiseInterrupt();
      return ioReadError;
    }
    const ssize_t got = regular_ ? pread(descriptor_, buffer_.get(), bufferSize, bufferStart_)
                                 : read(descriptor_, buffer_.get(), bufferSize);
    if (got < 0 && errno == EINTR) continue;
    if (got < 0) return ioReadError;
    filled_ = static_cast<std::size_t>(got);
    return ioSuccess;
  }
}

int SequentialFile::readLine(std::string& line) {
  line.clear();
  int status = endWriting();
  if (status != ioSuccess) return status;
  // Noted before reading moves the position, for the byte order mark counts only at the start of
  // the file.
  const bool isFirstLine = position() == 0;
  bool started = false, tooLong = false;
  lineWasCutOff_ = false;
  for (;;) {
    if (at_ == filled_) {
      status = refill();
      if (status != ioSuccess) return status;
      if (filled_ == 0) {
        // Bytes without a line end still make a line; with none at all it is the end of the file.
        lineWasCutOff_ = started;
        if (started) break;
        pastEnd_ = true;
        return ioEndOfFile;
      }
    }
    const char* from = buffer_.get() + at_;
    const std::size_t waiting = filled_ - at_;
    const auto* end = static_cast<const char*>(std::memchr(from, '\n', waiting));
    const std::size_t size = end ? static_cast<std::size_t>(end - from) : waiting;
    // A line that is too long is no longer stored but still read to its end, so that the next call
    // starts on the line after it.
    tooLong = tooLong || line.size() + size > longestLine;
    if (!tooLong) line.append(from, size);
    at_ += size + (end ? 1 : 0);
    started = true;
    if (end) break;
  }
  if (tooLong) {
    line.clear();
    return ioRecordTooLong;
  }
  if (!line.empty() && line.back() == '\r') line.pop_back();
  constexpr std::string_view endMark = "\x1A";  // behind the last line of files from some systems
  // The mark counts as the end only when it stands alone in a last line without a line end;
  // elsewhere it is text.
  if (lineWasCutOff_ && line == endMark) {
    line.clear();
    lineWasCutOff_ = false;
    pastEnd_ = true;
    return ioEndOfFile;
  }
  if (isFirstLine && line.starts_with(byteOrderMark)) line.erase(0, byteOrderMark.size());
  return ioSuccess;
}

// Counts line ends, so a last line without one does not count: skipping 2 lines of "a\nb" gives
// ioEndOfFile.
int SequentialFile::skipLines(int count) {
  int status = endWriting();
  while (status == ioSuccess && count > 0) {
    if (at_ == filled_) {
      status = refill();
      if (status == ioSuccess && filled_ == 0) {
        pastEnd_ = true;
        return ioEndOfFile;
      }
      continue;
    }
    const char* from = buffer_.get() + at_;
    const auto* end = static_cast<const char*>(std::memchr(from, '\n', filled_ - at_));
    at_ = end ? static_cast<std::size_t>(end - buffer_.get()) + 1 : filled_;
    if (end) --count;
  }
  return status;
}

int SequentialFile::readBytes(char* to, std::size_t size, std::size_t& got) {
  got = 0;
  while (got < size) {
    if (at_ == filled_) {
      const int status = refill();
      if (status != ioSuccess) return status;
      // The end of the file is no error here; callers compare got with what they asked for.
      if (filled_ == 0) return ioSuccess;
    }
    const std::size_t part = std::min(size - got, filled_ - at_);
    std::memcpy(to + got, buffer_.get() + at_, part);
    at_ += part;
    got += part;
  }
  return ioSuccess;
}

int SequentialFile::skipBytes(std::size_t size) {
  if (regular_) {
    // Does not look whether the file reaches that far; beginRecord has checked this before.
    moveTo(position() + static_cast<off_t>(size));
    return ioSuccess;
  }
  std::array<char, 4096> dropped;
  while (size > 0) {
    std::size_t got;
    const int status = readBytes(dropped.data(), std::min(size, dropped.size()), got);
    if (status != ioSuccess) return status;
    if (got == 0) return ioBadStructure;
    size -= got;
  }
  return ioSuccess;
}

// Reads without moving, out of the buffer where it can. ioNoSuchRecord: the file ends before.
int SequentialFile::peekBytes(off_t offset, char* to, std::size_t size) const {
  // While writing, the buffer holds bytes not yet in the file, so the file itself is read. pread
  // leaves the position alone.
  const off_t bufferEnd = bufferStart_ + static_cast<off_t>(filled_);
  if (!writing_ && offset >= bufferStart_ && offset + static_cast<off_t>(size) <= bufferEnd) {
    std::copy_n(buffer_.get() + (offset - bufferStart_), size, to);
    return ioSuccess;
  }
  while (size > 0) {
    const ssize_t got = pread(descriptor_, to, size, offset);
    if (got < 0 && errno == EINTR) continue;
    if (got <= 0) return got < 0 ? ioReadError : ioNoSuchRecord;
    to += got;
    offset += got;
    size -= static_cast<std::size_t>(got);
  }
  return ioSuccess;
}

// Reads the length before a record, and makes sure that the file holds as much.
int SequentialFile::beginRecord(std::size_t& length) {
  int status = endWriting();
  if (status != ioSuccess) return status;
  Mark mark;
  std::size_t got;
  status = readBytes(mark.data(), markSize, got);
  if (status != ioSuccess) return status;
  // No byte at all is the regular end; one to three bytes are a broken mark.
  if (got == 0) {
    pastEnd_ = true;
    return ioEndOfFile;
  }
  length = lengthIn(mark);
  if (got < markSize || length > longestRecord) return ioBadStructure;
  // A record that lies in the buffer with its closing mark needs no question to the system. For
  // others, the check keeps a damaged length from leading past the end.
  if (regular_ && length + markSize > filled_ - at_) {
    struct stat facts;
    if (fstat(descriptor_, &facts) != 0) return ioReadError;
    if (position() + static_cast<off_t>(length + markSize) > facts.st_size) return ioBadStructure;
  }
  return ioSuccess;
}

// Compares the length behind a record. A damaged record stays the next one to be read.
int SequentialFile::endRecord(off_t start, std::size_t length, int status) {
  Mark mark;
  std::size_t got = 0;
  // Callers come here with whatever status they have: an earlier failure passes through, and only
  // after success is the closing mark read.
  if (status == ioSuccess) status = readBytes(mark.data(), markSize, got);
  if (status == ioSuccess && (got < markSize || lengthIn(mark) != length)) status = ioBadStructure;
  if (status == ioBadStructure && regular_) moveTo(start);
  return status;
}

// A record of 10 bytes read into 4 delivers 4 and skips 6 with success. Read into 16, it fills the
// first 10 and gives ioRecordTooShort, with the position already behind the record.
int SequentialFile::readRecord(std::span<std::byte> data) {
  const off_t start = position();
  std::size_t length = 0, got = 0;
  int status = beginRecord(length);
  const std::size_t wanted = std::min(length, data.size());
  if (status == ioSuccess) status = readBytes(reinterpret_cast<char*>(data.data()), wanted, got);
  if (status == ioSuccess) status = got < wanted ? ioBadStructure : skipBytes(length - wanted);
  status = endRecord(start, length, status);
  return status == ioSuccess && length < data.size() ? ioRecordTooShort : status;
}

// Takes a record that lies in the buffer as a whole, undamaged, as nearly all do.
bool SequentialFile::takeWaitingRecord(std::vector<std::byte>& data) {
  const std::size_t waiting = writing_ ? 0 : filled_ - at_;
  // Keeps the subtraction below from going under zero.
  if (waiting < 2 * markSize) return false;
  const char* const from = buffer_.get() + at_;
  Mark mark;
  std::memcpy(mark.data(), from, markSize);
  const std::size_t length = lengthIn(mark);
  if (length > waiting - 2 * markSize ||
      std::memcmp(mark.data(), from + markSize + length, markSize) != 0)
    return false;
  const auto* const record = reinterpret_cast<const std::byte*>(from + markSize);
  data.assign(record, record + length);
  at_ += length + 2 * markSize;
  return true;
}

// A view into the buffer, good until another call refills or overwrites it; pass() then moves over
// the part that was used.
std::span<const std::byte> SequentialFile::waiting() const {
  if (writing_) return {};
  return std::as_bytes(std::span(buffer_.get() + at_, filled_ - at_));
}

int SequentialFile::readRecord(std::vector<std::byte>& data) {
  constexpr std::size_t step = 16 * 1024 * 1024;  // a pipe may not hold what the length says
  if (takeWaitingRecord(data)) return ioSuccess;
  const off_t start = position();
  data.clear();
  std::size_t length = 0;
  int status = beginRecord(length);
  while (status == ioSuccess && data.size() < length) {
    // Grows as the bytes arrive: a record of 40 MiB takes steps of 16, 16 and 8, and a false
    // length in a pipe costs at most one step beyond what came.
    const std::size_t there = data.size(), part = std::min(length - there, step);
    std::size_t got;
    data.resize(there + part);
    status = readBytes(reinterpret_cast<char*>(data.data() + there), part, got);
    if (status == ioSuccess && got < part) status = ioBadStructure;
  }
  status = endRecord(start, length, status);
  if (status != ioSuccess) data.clear();
  return status;
}

// ---- Direct records

int SequentialFile::writeAt(off_t offset, std::span<const std::byte> data) {
  if (!writable_) return ioReadOnly;
  const int status = endWriting();
  if (status != ioSuccess) return status;
  // Must be computed before at_ becomes 0, or the sequential position would jump back to the start
  // of the buffer.
  bufferStart_ = position();  // what was read ahead may change now
  at_ = filled_ = 0;
  // Advances the local offset only, so sequential reading goes on where it was.
  return writeOut(characters(data), offset);
}

int SequentialFile::readAt(off_t offset, std::span<std::byte> data) {
  // Writes out what waits first, so that the read finds it in the file.
  const int status = endWriting();
  if (status != ioSuccess) return status;
  return peekBytes(offset, reinterpret_cast<char*>(data.data()), data.size());
}

}  // namespace quandel
