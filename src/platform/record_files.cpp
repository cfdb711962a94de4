/*
 * Keeps a table of numbered units and carries out the reading, writing and positioning of lines
 * and records on their files. Opening closes what the unit had, gets a descriptor from openNamed,
 * openScratchFile or openOwned, and passes it to install(), which enters it in `units`. Lines and
 * records then go through withFile(), which refuses closed units and the wrong form. Units 5 and 6
 * mean the terminal while no file is open on them. Files opened by openOwnUnit are held by locks,
 * and a hold counts only if the name still leads to the same file.
 */
#include "platform/record_files.h"

#include <algorithm>
#include <cerrno>
#include <ctime>
#include <map>
#include <memory>
#include <utility>

#include <fcntl.h>
#include <stdlib.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/file_names.h"
#include "platform/file_rights.h"
#include "platform/letters.h"
#include "platform/processes.h"
#include "platform/sequential_file.h"
#include "platform/terminal.h"
#include "platform/word_files.h"

namespace quandel {
namespace {

constexpr int standardInput = 5;
constexpr int standardOutput = 6;

// An entry outlives its file: closing empties the file and the name, while openCount goes on over
// later openings.
struct Unit {
  std::unique_ptr<SequentialFile> file;  // none while the unit is closed
  std::string name;
  std::size_t recordLength = 0;  // 0: any
  int openCount = 0;
};
std::map<int, Unit> units;

// The unit's file, null when none is open.
Unit* openedUnit(int number) {
  const auto found = units.find(number);
  return found != units.end() && found->second.file ? &found->second : nullptr;
}

int openStatus(int errorNumber) {
  switch (errorNumber) {
    case ENOENT:
    case ENOTDIR:
      return ioFileNotFound;
    case EEXIST:
      return ioFileExists;
    case EACCES:
    case EPERM:
      return ioAccessDenied;
    case ENOSPC:
    case EDQUOT:
      return ioNoSpace;
    case EROFS:
      return ioReadOnly;
    case ENAMETOOLONG:
      return ioBadFileName;
    // The functions that take files set these two themselves: EBUSY when another program has the
    // file, ELOOP when it is no regular file.
    case EBUSY:
    case ELOOP:
      return ioInUse;
    default:
      return ioOpenFailure;
  }
}

// A descriptor of -1 goes together with errno, which openUnit and install() read later, so the
// steps in between must not disturb it.
struct Opened {
  int descriptor = -1;
  bool writable = true;
};

Opened openScratchFile() {
  std::string name = environmentValue("TMPDIR").value_or("");
  if (name.empty()) name = "/tmp";
  name += "/quandelXXXXXX";
  const Opened opened{mkostemp(name.data(), O_CLOEXEC)};
  // The name goes at once while the descriptor keeps the file alive. The system frees the space
  // when it is closed, even after a crash.
  if (opened.descriptor >= 0) unlink(name.c_str());
  return opened;
}

Opened openNamed(const std::string& path, OpenMode mode) {
  constexpr mode_t permissions = 0666;
  if (mode == OpenMode::New) return {createFile(path)};
  // A FIFO that nobody writes to yet is waited for when it is read, where Ctrl-C is heard.
  int flags = O_CLOEXEC | (mode == OpenMode::ReadOnly ? O_RDONLY | O_NONBLOCK : O_RDWR);
  if (mode == OpenMode::Unknown) flags |= O_CREAT;
  Opened opened{open(path.c_str(), flags, permissions), mode != OpenMode::ReadOnly};
  // O_NONBLOCK was only for the opening; with the flags cleared, reads wait for data again.
  if (opened.descriptor >= 0 && mode == OpenMode::ReadOnly)
    (void)fcntl(opened.descriptor, F_SETFL, 0);
  const bool mayRead = mode == OpenMode::Old || mode == OpenMode::Unknown;
  // Old and Unknown are content with reading, so a file that can't be written is opened once more
  // without writing. Append is not, and keeps its error. If reading fails too, the first error is
  // reported.
  if (opened.descriptor < 0 && mayRead && (errno == EACCES || errno == EPERM || errno == EROFS)) {
    const int firstError = errno;
    opened = {open(path.c_str(), O_CLOEXEC | O_RDONLY), false};
    if (opened.descriptor < 0) errno = firstError;
  }
  return opened;
}

bool isOpenFolder(int descriptor) {
  struct stat facts;
  return fstat(descriptor, &facts) == 0 && S_ISDIR(facts.st_mode);
}

bool isRegular(int descriptor) {
  struct stat facts;
  return fstat(descriptor, &facts) == 0 && S_ISREG(facts.st_mode);
}

// Takes the file until its last descriptor is closed. False while another opening has it; a file
// system without locks has no way to tell.
bool hold(int descriptor) { return CioHold(descriptor) != EAGAIN; }

// Whether a file that can't be opened may be replaced: it is a link, of somebody else, or no file.
// All other errors, such as too many open files, tell nothing about it.
bool isReplaceable(int errorNumber) {
  return errorNumber == ELOOP || errorNumber == EACCES || errorNumber == EPERM ||
         errorNumber == ENXIO || errorNumber == EISDIR || errorNumber == ETXTBSY;
}

// Whether a program has a file that can't be written, as one of another user; one that can't even
// be read may be in use.
bool mayBeHeld(const std::string& path) {
  struct stat facts;
  if (lstat(path.c_str(), &facts) != 0 || !S_ISREG(facts.st_mode)) return false;
  // O_NONBLOCK keeps this from waiting if a FIFO has taken the name since lstat.
  const int descriptor = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK);
  if (descriptor < 0) return true;
  const bool isHeld = CioIsHeld(descriptor);
  close(descriptor);
  return isHeld;
}

// A file that is there and may be taken; -1 with errno when there is none, EBUSY when another
// program has it.
int openAndHold(const std::string& path, bool anyKind) {
  // Another program may move or remove the file between opening and holding. So the name is
  // checked after the hold, and if it leads elsewhere the next round takes what is there now.
  for (;;) {
    const int descriptor =
        open(path.c_str(), O_RDWR | O_CLOEXEC | (anyKind ? 0 : O_NOFOLLOW | O_NONBLOCK));
    if (descriptor < 0) {
      // The difference matters to openOwned: it may replace a file after EACCES, but not after
      // EBUSY.
      if (errno == EACCES) errno = mayBeHeld(path) ? EBUSY : EACCES;
      return -1;
    }
    const bool isFile = isRegular(descriptor);
    // What is no regular file is not locked. It is taken only with anyKind; otherwise it ends as
    // ELOOP below.
    const bool isHeld = !isFile || hold(descriptor);
    if (isHeld && (CioIsAt(descriptor, path) || !isFile) && (isFile || anyKind)) return descriptor;
    close(descriptor);
    if (isHeld && isFile) continue;  // it was moved or removed meanwhile
    errno = isFile ? EBUSY : ELOOP;
    return -1;
  }
}

int createAndHold(const std::string& path) {
  const int descriptor = createFile(path);
  if (descriptor < 0 || (hold(descriptor) && CioIsAt(descriptor, path))) return descriptor;
  close(descriptor);  // another program took it for an abandoned one
  // EEXIST sends openOwned into another round.
  errno = EEXIST;
  return -1;
}

// Takes the file of a program that has not finished it, when none writes it any longer. -1 with
// errno when there is none, EBUSY when one does, or nobody can tell; another number for what is no
// file, or somebody else's that was given up: then there is nothing to take, but it may go.
int takeAbandoned(const std::string& path) {
  constexpr int how = O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK;
  for (;;) {
    int descriptor = open(path.c_str(), O_RDWR | how);
    const bool isOwn = descriptor >= 0;
    // Somebody else's file is opened for reading just to learn who holds it. One that can't even
    // be read tells nothing and counts as busy.
    if (!isOwn && (errno == EACCES || errno == EPERM)) {
      descriptor = open(path.c_str(), O_RDONLY | how);
      if (descriptor < 0) errno = EBUSY;
    }
    if (descriptor < 0) return -1;
    if (!isRegular(descriptor)) {
      close(descriptor);
      errno = ELOOP;
      return -1;
    }
    Holder holder = CioHolder(descriptor);
    // Between the question and the hold another program may have been faster; then the file is
    // that one's.
    if (isOwn && holder == Holder::Nobody && !hold(descriptor)) holder = Holder::Another;
    // Without locks its age tells.
    constexpr std::int64_t oneDay = 24 * 60 * 60;
    const bool isOld = std::time(nullptr) - CioStamp(descriptor).seconds > oneDay;
    // Where locks can't tell, a stamp 25 hours old means abandoned and one 23 hours old means
    // busy.
    const bool isAbandoned = holder == Holder::Nobody || (holder == Holder::Unknown && isOld);
    if (isAbandoned && CioIsAt(descriptor, path)) return descriptor;
    close(descriptor);
    if (isAbandoned) continue;  // it was finished just now, and the name may be that of a new one
    errno = EBUSY;
    return -1;
  }
}

// GoesOn takes the file that is there as it is. BackedUp moves it away through backUpFile, and
// otherwise it is unlinked, for Removed only after takeAbandoned() has let it go. Then a new file
// is created and held.
Opened openOwned(const std::string& path, OlderFile older, bool anyKind) {
  constexpr int mostTries = 1000;
  // Another program may create the name after it was cleared here. createAndHold() then says
  // EEXIST and the round is repeated; after the last one that error remains for the caller.
  for (int tries = 0; tries < mostTries; ++tries) {
    const bool isRemoved = older == OlderFile::Removed;
    const int there = isRemoved ? takeAbandoned(path) : openAndHold(path, anyKind);
    // What is no regular file, as anyKind allows, is used as it is, whatever `older` says.
    const bool isKept = older == OlderFile::GoesOn || (there >= 0 && !isRegular(there));
    if (there >= 0 && isKept) return {there};
    // ENOENT leads on to the creation. Other errors end the search unless the name may be
    // replaced, and with GoesOn nothing is replaced.
    if (there < 0 && errno != ENOENT && (!isReplaceable(errno) || older == OlderFile::GoesOn))
      return {};
    if (there >= 0 || errno != ENOENT) {
      const int moved = older == OlderFile::BackedUp ? backUpFile(path)
                        : unlink(path.c_str()) != 0  ? errno
                                                     : 0;
      // Closed only now: until the name is gone, others find a held file still taken. If the name
      // had vanished by itself, ENOENT is as good as success.
      if (there >= 0) close(there);
      if (moved != 0 && moved != ENOENT) {
        errno = moved;
        return {};
      }
    }
    const int created = createAndHold(path);
    if (created >= 0 || errno != EEXIST) return {created};
  }
  return {};
}

// Does something with the file of a unit in the form that it was opened for.
template <typename Action>
int withFile(int number, bool formatted, Action action) {
  Unit* unit = openedUnit(number);
  if (!unit) return ioInvalidUnit;
  // Lines and records are not mixed in one file, so the action does not run at all for the other
  // form.
  if (unit->file->formatted() != formatted) return ioWrongForm;
  return action(*unit);
}

template <typename Action>
int withFile(int number, Action action) {
  Unit* unit = openedUnit(number);
  return unit ? action(*unit->file) : ioInvalidUnit;
}

bool tooLong(const Unit& unit, std::size_t size) {
  // With a length of 80, 80 bytes fit and 81 do not; 0 sets no limit.
  return unit.recordLength > 0 && size > unit.recordLength;
}

int writeToTerminal(std::string_view text, bool wholeLine) {
  wholeLine ? showOnTerminal(text) : promptOnTerminal(text);
  return terminalLinesWereLost() ? ioWriteError : ioSuccess;
}

int readStandardInput(std::string& line) {
  bool interrupted = false;
  do {  // Ctrl-C drops the line being typed
    // False means Ctrl-C or the end of the input. `interrupted` tells them apart, and only after
    // Ctrl-C is a new line asked for.
    if (readFromTerminal(line, interrupted)) return ioSuccess;
  } while (interrupted);
  return ioEndOfFile;
}

// The unit that has the file of exactly this path open, -1 when none.
int unitAtPath(const std::string& path) {
  // Device and file number are compared instead of names, so the file is also found through a link
  // or another spelling.
  struct stat facts;
  if (stat(path.c_str(), &facts) != 0) return -1;
  for (const auto& [number, entry] : units)
    if (entry.file && entry.file->isSameFile(facts.st_dev, facts.st_ino)) return number;
  return -1;
}

enum class Position { AtStart, AtEnd, AlwaysEnd };

// Gives the unit its file.
int install(int unit, Opened opened, std::string path, Position position, RecordForm form,
            int recordLength) {
  if (opened.descriptor < 0) return openStatus(errno);
  // A folder can be opened for reading without an error, so it is refused here. No file object has
  // the descriptor yet, hence the close.
  if (isOpenFolder(opened.descriptor)) {
    close(opened.descriptor);
    return ioOpenFailure;
  }
  auto file = std::make_unique<SequentialFile>(opened.descriptor, opened.writable,
                                               form == RecordForm::Formatted);
  // The position is set before the table changes: after a failure the unit stays closed and its
  // openCount is as before.
  const int placed = position == Position::AtEnd       ? file->toEnd()
                     : position == Position::AlwaysEnd ? file->appendOnly()
                                                       : ioSuccess;
  if (placed != ioSuccess) return placed;
  Unit& entry = units[unit];
  entry.file = std::move(file);
  entry.name = std::move(path);
  // The test also keeps a negative length from becoming a huge unsigned one.
  entry.recordLength = recordLength > 0 ? static_cast<std::size_t>(recordLength) : 0;
  ++entry.openCount;
  return ioSuccess;
}

}  // namespace

int openUnit(int unit, std::string_view name, OpenMode mode, RecordForm form, int recordLength) {
  if (unit < 0) return ioInvalidUnit;
  // The old file is closed even if the new one then can't be opened. If the closing fails, its
  // status is returned at once, so that lost output is not passed over.
  const int closed = closeUnit(unit);
  if (closed != ioSuccess) return closed;

  Opened opened;
  std::string path;
  bool isUnclear = false;
  if (mode == OpenMode::Scratch) {
    opened = openScratchFile();
  } else {
    ResolvedName resolved =
        mode == OpenMode::New ? resolveNewFileName(name) : resolveFileName(name);
    path = std::move(resolved.path);
    isUnclear = resolved.isUnclear;
    if (path.empty()) return ioBadFileName;
    // What another unit still holds back of this file belongs to it.
    if (const int other = unitAtPath(path); other >= 0) {
      const int flushed = flushUnit(other);
      if (flushed != ioSuccess) return flushed;
    }
    opened = openNamed(path, mode);
  }
  // An unclear name matters only when nothing was found under it.
  if (opened.descriptor < 0 && errno == ENOENT && isUnclear) return ioSeveralNames;
  const Position position = mode == OpenMode::Append ? Position::AtEnd : Position::AtStart;
  return install(unit, opened, std::move(path), position, form, recordLength);
}

int openOwnUnit(int unit, std::string_view name, OlderFile older, RecordForm form, int recordLength,
                bool anyKind) {
  // Refused before anything is closed or created: negative numbers are no units.
  if (unit < 0) return ioInvalidUnit;
  if (const int closed = closeUnit(unit); closed != ioSuccess) return closed;
  ResolvedName resolved = resolveNewFileName(name);
  std::string& path = resolved.path;
  if (path.empty()) return ioBadFileName;
  const Opened opened = openOwned(path, older, anyKind);
  if (opened.descriptor < 0 && errno == ENOENT && resolved.isUnclear) return ioSeveralNames;
  // Where the file system has no locks, others may go on with the same journal.
  const Position position = older == OlderFile::Removed ? Position::AtStart : Position::AlwaysEnd;
  return install(unit, opened, std::move(path), position, form, recordLength);
}

bool isInUse(std::string_view name) {
  const std::string path = resolveNewFileName(name).path;
  const int descriptor = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK);
  // A name that can't be opened, also one that does not exist, counts as not in use.
  if (descriptor < 0) return false;
  const bool isHeld = CioIsHeld(descriptor);
  close(descriptor);
  return isHeld;
}

bool removeAbandoned(const std::string& path) {
  const int descriptor = takeAbandoned(path);
  // True does not always mean removed: a file in use, something that is no file, or one without
  // access is left in place and also gives true. A missing one gives false.
  if (descriptor < 0) return errno == EBUSY || errno == ELOOP || errno == EACCES;
  // Unlinked before the descriptor is closed, so a hold lasts until the name is gone.
  unlink(path.c_str());
  close(descriptor);
  return true;
}

HeldFile::HeldFile(int unit) : descriptor_(-1) {
  // The hold lasts until the last descriptor is closed, so with this duplicate it goes on after
  // the unit itself is closed.
  if (const Unit* entry = openedUnit(unit)) descriptor_ = entry->file->duplicate();
}

HeldFile::HeldFile(const std::string& path) : descriptor_(-1) {
  // 200 rounds with pauses of 10 ms make about two seconds before the file counts as taken. If it
  // was only moved or removed, the next round follows without a pause.
  constexpr int mostTries = 200;
  constexpr timespec pause = {0, 10'000'000};
  for (int tries = 0; tries < mostTries; ++tries) {
    descriptor_ = open(path.c_str(), O_WRONLY | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK);
    // With nothing opened there is nothing to hold: isTaken_ is not set here, and isAt() answers
    // true for every path.
    if (descriptor_ < 0) return;
    const bool isFree = hold(descriptor_);
    if (isFree && CioIsAt(descriptor_, path)) return;
    // Set back to -1, so that the destructor does not close the same number again, which may
    // belong to another file by then.
    close(std::exchange(descriptor_, -1));
    if (!isFree) nanosleep(&pause, nullptr);
  }
  isTaken_ = true;
}

bool HeldFile::isAt(const std::string& path) const {
  return descriptor_ < 0 || CioIsAt(descriptor_, path);
}

HeldFile::~HeldFile() {
  if (descriptor_ >= 0) close(descriptor_);
}

int closeUnit(int unit) {
  Unit* entry = openedUnit(unit);
  if (!entry) return ioSuccess;
  // The status is kept while the file is dropped, so the unit is closed afterwards even when its
  // last output failed. A unit without a file is no error.
  const int status = entry->file->close();
  entry->file.reset();
  entry->name.clear();
  return status;
}

int closeAllUnits() {
  int first = ioSuccess;
  // closeUnit() changes entries but erases none, so the walk through the map stays valid. It goes
  // on after a failure to let the other files finish, and the first failure is the answer.
  for (const auto& [number, entry] : units) {
    const int status = closeUnit(number);
    if (first == ioSuccess) first = status;
  }
  return first;
}

int rewindUnit(int unit) {
  return withFile(unit, [](SequentialFile& file) { return file.rewind(); });
}

int backspaceUnit(int unit) {
  return withFile(unit, [](SequentialFile& file) { return file.backspace(); });
}

int writeEndOfFile(int unit) {
  return withFile(unit, [](SequentialFile& file) { return file.endFile(); });
}

int flushUnit(int unit) {
  if (!openedUnit(unit) && unit == standardOutput) return ioSuccess;  // nothing ever waits there
  return withFile(unit, [](SequentialFile& file) { return file.flush(); });
}

bool unitIsOpen(int unit) {
  return unit == standardInput || unit == standardOutput || openedUnit(unit) != nullptr;
}

bool unitIsFormatted(int unit) {
  const Unit* entry = openedUnit(unit);
  // Without a file this is true just for units 5 and 6, since the terminal takes lines.
  return entry ? entry->file->formatted() : unitIsOpen(unit);
}

std::string unitFileName(int unit) {
  const Unit* entry = openedUnit(unit);
  return entry ? entry->name : std::string();
}

int unitOfFile(std::string_view name) { return unitAtPath(resolveFileName(name).path); }

int unitOpenCount(int unit) {
  const auto found = units.find(unit);
  // Closed units keep their count; 0 means that no opening has succeeded yet.
  return found == units.end() ? 0 : found->second.openCount;
}

int writeLine(int unit, std::string_view line) {
  constexpr std::string_view newPage = "\f";  // a line of its own
  // `line` may point into this text after lineText(), so it has to live until the writing is done.
  std::string room;
  if (line != newPage) line = lineText(line, room);
  if (unit == standardOutput && !openedUnit(unit)) return writeToTerminal(line, true);
  return withFile(unit, true, [&](Unit& entry) {
    return tooLong(entry, line.size()) ? ioRecordTooLong : entry.file->writeText(line, "\n");
  });
}

int readLine(int unit, std::string& line) {
  // A file opened on unit 5 goes before the terminal, as one on unit 6 does for writing.
  if (unit == standardInput && !openedUnit(unit)) return readStandardInput(line);
  return withFile(unit, true, [&](Unit& entry) { return entry.file->readLine(line); });
}

int skipLines(int unit, int count) {
  return withFile(unit, true, [&](Unit& entry) { return entry.file->skipLines(count); });
}

bool lineWasCutOff(int unit) {
  const Unit* entry = openedUnit(unit);
  return entry && entry->file->lineWasCutOff();
}

int writePrompt(int unit, std::string_view text) {
  std::string room;
  text = lineText(text, room);
  if (unit == standardOutput && !openedUnit(unit)) return writeToTerminal(text, false);
  return withFile(unit, true, [&](Unit& entry) {
    const int status = entry.file->writeText(text, "");
    // A prompt has no line end and is flushed at once, so that it is there before the answer is
    // awaited.
    return status == ioSuccess ? entry.file->flush() : status;
  });
}

int writeRecord(int unit, std::span<const std::byte> data) {
  return withFile(unit, false, [&](Unit& entry) {
    return tooLong(entry, data.size()) ? ioRecordTooLong : entry.file->writeRecord(data);
  });
}

int writeRecords(int unit, std::span<const std::byte> data,
                 std::span<const std::uint32_t> lengths) {
  return withFile(unit, false, [&](Unit& entry) {
    // All lengths are checked before anything is written: one record that is too long refuses the
    // whole batch instead of leaving half of it in the file.
    const bool areTooLong =
        std::ranges::any_of(lengths, [&](std::uint32_t length) { return tooLong(entry, length); });
    return areTooLong ? ioRecordTooLong : entry.file->writeRecords(data, lengths);
  });
}

int readRecord(int unit, std::span<std::byte> data) {
  return withFile(unit, false, [&](Unit& entry) { return entry.file->readRecord(data); });
}

int readRecord(int unit, std::vector<std::byte>& data) {
  return withFile(unit, false, [&](Unit& entry) { return entry.file->readRecord(data); });
}

std::span<const std::byte> waitingRecords(int unit) {
  const Unit* entry = openedUnit(unit);
  // A closed or formatted unit has nothing waiting; the caller gets an empty span and no error.
  return entry == nullptr || entry->file->formatted() ? std::span<const std::byte>()
                                                      : entry->file->waiting();
}

void passRecords(int unit, std::size_t bytes) {
  if (const Unit* entry = openedUnit(unit)) entry->file->pass(bytes);
}

namespace {
// Where a direct record begins; -1 when there can be no such record.
off_t directOffset(const Unit& unit, long long number, std::size_t size) {
  off_t offset;
  // Records count from 1 and all take the unit's full length: with 100 bytes each, record 3 begins
  // at byte 200. Without a fixed length there are no such places.
  if (number < 1 || unit.recordLength == 0 || size > unit.recordLength) return -1;
  // A huge number could overflow the product and point at a wrong place in the file.
  if (__builtin_mul_overflow(number - 1, static_cast<off_t>(unit.recordLength), &offset)) return -1;
  return offset;
}
}  // namespace

int writeDirectRecord(int unit, long long number, std::span<const std::byte> data) {
  return withFile(unit, false, [&](Unit& entry) -> int {
    const off_t offset = directOffset(entry, number, data.size());
    // The offset of -1 has several causes; the length is asked again to name the right one.
    if (offset < 0) return tooLong(entry, data.size()) ? ioRecordTooLong : ioNoSuchRecord;
    std::vector<std::byte> record(data.begin(), data.end());
    // The rest is filled with zero bytes, so that nothing of an older, longer record remains: 60
    // bytes in a record of 100 are followed by 40 zeros.
    record.resize(entry.recordLength);
    return entry.file->writeAt(offset, record);
  });
}

int readDirectRecord(int unit, long long number, std::span<std::byte> data) {
  return withFile(unit, false, [&](Unit& entry) -> int {
    const off_t offset = directOffset(entry, number, data.size());
    // Here the caller wants more bytes than a record holds, so the record is too short, the
    // reverse of the case in writing. Asking for fewer is allowed and reads only the beginning.
    if (offset < 0) return tooLong(entry, data.size()) ? ioRecordTooShort : ioNoSuchRecord;
    return entry.file->readAt(offset, data);
  });
}

}  // namespace quandel
