#include "database/storage/file_saving.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <span>
#include <thread>
#include <utility>

#include "database/storage/buffer_pool.h"
#include "database/storage/md_file_table.h"
#include "database/storage/storage_parameters.h"
#include "foundation/messages/message_library.h"
#include "platform/file_names.h"

namespace quandel {

namespace {

// The change file: a head of 512 words, the changed blocks, and the list of them.
constexpr std::int64_t headWords = 512;
constexpr std::int64_t mark = 0x5345474E41484351;  // "QCHANGES" in the order of the bytes
constexpr std::int64_t version = 1;
constexpr std::size_t firstStamp = 16, wordsPerStamp = 3, wordsPerEntry = 4;
enum HeadWord : std::size_t {
  markWord,
  versionWord,
  blockSizeWord,
  isDecidedWord,
  blockCountWord,
  listPositionWord,
  listChecksumWord,
  headChecksumWord,
};
using Head = std::array<std::int64_t, headWords>;
using Words = std::vector<std::int64_t>;

std::uint64_t checksum(std::span<const std::int64_t> words) {
  constexpr std::uint64_t factor = 0x9E3779B97F4A7C15;
  // Four sums side by side: the processor works on them at the same time.
  std::array<std::uint64_t, 4> sums{1, 2, 3, 4};
  std::size_t i = 0;
  for (; i + 4 <= words.size(); i += 4) {
    for (std::size_t k = 0; k < 4; ++k) {
      const std::uint64_t mixed = (sums[k] ^ static_cast<std::uint64_t>(words[i + k])) * factor;
      sums[k] = mixed ^ mixed >> 29;
    }
  }
  std::uint64_t sum = words.size();
  for (; i < words.size(); ++i) sum = (sum ^ static_cast<std::uint64_t>(words[i])) * factor;
  for (const std::uint64_t part : sums) {
    sum = (sum ^ part) * factor;
    sum ^= sum >> 32;
  }
  return sum;
}

MdFileEntry& entryOf(std::int64_t number) { return MDFILES.entries[number - 1]; }
FileSaving& savingOf(std::int64_t number) { return entryOf(number).saving; }

// The open files of a chain, in their order.
std::vector<std::int64_t> chainOf(std::int64_t first) {
  std::vector<std::int64_t> chain;
  for (std::int64_t number = first; number >= 1 && number <= std::ssize(MDFILES.entries);) {
    if (std::ranges::find(chain, number) != chain.end()) break;
    chain.push_back(number);
    if (entryOf(number).extensionLink <= 0) break;
    number = entryOf(number).extensionLink / entryLength;
  }
  return chain;
}

// All words, or the system's error number; EIO where the file ends too early.
int transfer(std::int64_t handle, bool writing, std::int64_t address,
             std::span<std::int64_t> words) {
  while (!words.empty()) {
    std::int64_t errorNumber = 0, moved = 0;
    CioTransfer(handle, writing ? 1 : 2, address, std::ssize(words), words, errorNumber, moved);
    if (moved <= 0) return errorNumber != 0 ? static_cast<int>(errorNumber) : EIO;
    address += moved;
    words = words.subspan(moved);
  }
  return 0;
}

int commit(std::int64_t handle) {
  std::int64_t errorNumber = 0, status = 0;
  CioCommit(handle, errorNumber, status);
  return static_cast<int>(errorNumber);
}

void closeHandle(std::int64_t& handle) {
  std::int64_t errorNumber = 0, status = 0;
  if (handle >= 0) CioClose(std::exchange(handle, -1), errorNumber, status);
}

// --- the change file ------------------------------------------------------------------------

std::int64_t headSum(const Head& head) {
  Head summed = head;
  summed[headChecksumWord] = 0;
  return static_cast<std::int64_t>(checksum(summed));
}

int writeHead(FileSaving& saving, Head head) {
  head[markWord] = mark;
  head[versionWord] = version;
  head[blockSizeWord] = POOL.NWR;
  head[headChecksumWord] = headSum(head);
  return transfer(saving.changeFile, true, 0, head);
}

// False when there is no such head, or not all of it.
bool readHead(std::int64_t handle, Head& head) {
  return transfer(handle, false, 0, head) == 0 && head[markWord] == mark &&
         head[versionWord] == version && head[headChecksumWord] == headSum(head);
}

// A file of that name which is nobody's change file stays where it is.
int removeOldChangeFile(const std::string& name) {
  std::int64_t handle = -1;
  const int errorNumber = CioOpenExact(name, ExactOpen::ReadOnly, handle);
  if (errorNumber != 0) return errorNumber == ENOENT ? 0 : errorNumber;
  std::array<std::int64_t, 1> first{};
  const bool isEmpty = CioStamp(handle).bytes < 8;
  const bool isOurs = isEmpty || (transfer(handle, false, 0, first) == 0 && first[0] == mark);
  closeHandle(handle);
  if (!isOurs) return EEXIST;
  std::error_code failure;
  std::filesystem::remove(name, failure);
  return failure.value();
}

int createChangeFile(std::int64_t first) {
  FileSaving& saving = savingOf(first);
  const std::string name = changeFileName(saving.path);
  if (const int failure = removeOldChangeFile(name); failure != 0) return failure;
  // Those who read the files meanwhile find here what these looked like before.
  Head head{};
  std::size_t at = firstStamp;
  for (const std::int64_t number : chainOf(first)) {
    const FileStamp stamp = CioStamp(entryOf(number).packet.handle);
    if (at + wordsPerStamp > head.size()) break;
    head[at] = stamp.bytes;
    head[at + 1] = stamp.seconds;
    head[at + 2] = stamp.nanoseconds;
    at += wordsPerStamp;
  }
  if (const int failure = CioOpenExact(name, ExactOpen::Create, saving.changeFile); failure != 0)
    return failure;
  saving.changeWords = headWords;
  const int failure = writeHead(saving, head);
  if (failure != 0) {
    closeHandle(saving.changeFile);
    std::error_code ignored;
    std::filesystem::remove(name, ignored);
  }
  return failure;
}

// An empty file is as good as none, where the folder does not let it go.
int removeChangeFile(FileSaving& saving) {
  if (saving.changeFile < 0) return 0;
  std::error_code failure;
  std::filesystem::remove(changeFileName(saving.path), failure);
  if (failure) {
    if (const int notCut = CioCut(saving.changeFile, 0); notCut != 0) return notCut;
  }
  closeHandle(saving.changeFile);
  saving.changeWords = 0;
  saving.isDecided = false;
  return 0;
}

// --- the steps of a saving ------------------------------------------------------------------

// The list of all changed blocks, and behind it the first block of the chain as it was: it tells
// later whether the change file belongs to the file beside it.
int decide(std::int64_t first) {
  FileSaving& saving = savingOf(first);
  const auto blockWords = static_cast<std::size_t>(POOL.NWR);
  Words list, block(blockWords);
  std::int64_t place = 0, count = 0;
  for (const std::int64_t number : chainOf(first)) {
    for (const auto& [address, position] : savingOf(number).changedBlocks) {
      if (const int failure = transfer(saving.changeFile, false, position, block); failure != 0)
        return failure;
      list.insert(list.end(),
                  {place, address, position, static_cast<std::int64_t>(checksum(block))});
      ++count;
    }
    ++place;
  }
  std::ranges::fill(block, 0);
  const std::int64_t held = CioStamp(entryOf(first).packet.handle).bytes / 8;
  const auto there = std::span(block).first(std::min(held, POOL.NWR));
  if (const int failure = transfer(entryOf(first).packet.handle, false, 0, there); failure != 0)
    return failure;
  list.insert(list.end(), block.begin(), block.end());

  if (const int failure = transfer(saving.changeFile, true, saving.changeWords, list); failure != 0)
    return failure;
  Head head{};
  head[isDecidedWord] = 1;
  head[blockCountWord] = count;
  head[listPositionWord] = saving.changeWords;
  head[listChecksumWord] = static_cast<std::int64_t>(checksum(list));
  if (const int failure = writeHead(saving, head); failure != 0) return failure;
  if (const int failure = commit(saving.changeFile); failure != 0) return failure;
  if (const int failure = CioCommitNames(saving.path); failure != 0) return failure;
  saving.isDecided = true;
  return 0;
}

int putInPlace(std::int64_t first) {
  FileSaving& saving = savingOf(first);
  const std::vector<std::int64_t> chain = chainOf(first);
  Words block(POOL.NWR);
  for (const std::int64_t number : chain) {
    const MdFileEntry& file = entryOf(number);
    for (const auto& [address, position] : file.saving.changedBlocks) {
      int failure = transfer(saving.changeFile, false, position, block);
      if (failure == 0) failure = transfer(file.packet.handle, true, address, block);
      if (failure != 0) return failure;
    }
  }
  for (const std::int64_t number : chain) {
    if (savingOf(number).changedBlocks.empty()) continue;
    if (const int failure = commit(entryOf(number).packet.handle); failure != 0) return failure;
  }
  if (const int failure = removeChangeFile(saving); failure != 0) return failure;
  for (const std::int64_t number : chain) savingOf(number).changedBlocks.clear();
  return 0;
}

// --- what an interrupted saving has left ----------------------------------------------------

struct Interrupted {
  std::int64_t handle = -1;  // open when there is something to take over
  std::int64_t words = 0;
  std::vector<ChangedBlock> blocks;
};

// Whether the file's first block is that of before the saving or that of after it, or a mixture of
// their sectors.
bool belongsTogether(std::int64_t dataBase, std::span<const std::int64_t> before,
                     std::span<const std::int64_t> after) {
  constexpr std::size_t sector = 64;
  Words there(before.size());
  const std::int64_t held = CioStamp(dataBase).bytes / 8;
  const auto length = static_cast<std::size_t>(std::min(held, std::ssize(there)));
  if (transfer(dataBase, false, 0, std::span(there).first(length)) != 0) return false;
  for (std::size_t at = 0; at < there.size(); at += sector) {
    const std::size_t count = std::min(sector, there.size() - at);
    const auto isLike = [&](std::span<const std::int64_t> other) {
      return std::ranges::equal(std::span(there).subspan(at, count), other.subspan(at, count));
    };
    if (!isLike(before) && !isLike(after)) return false;
  }
  return true;
}

// Reads and checks a change file. Without `blocks` nothing has to be taken over. EBADMSG: it
// belongs to another file.
int readInterrupted(const std::string& name, std::int64_t dataBase, ExactOpen how,
                    Interrupted& found) {
  found = {};
  std::int64_t handle = -1;
  const int notOpened = CioOpenExact(name, how, handle);
  if (notOpened != 0) return notOpened == ENOENT ? 0 : notOpened;
  const auto end = [&](int result) {
    closeHandle(handle);
    found.blocks.clear();
    return result;
  };
  Head head{};
  if (!readHead(handle, head) || head[isDecidedWord] != 1) return end(0);
  if (head[blockSizeWord] != POOL.NWR) return end(EBADMSG);
  const std::int64_t length = CioStamp(handle).bytes / 8, count = head[blockCountWord];
  const std::int64_t position = head[listPositionWord];
  if (position < headWords || position > length || count < 1 || count > length / POOL.NWR)
    return end(0);
  const auto entries = static_cast<std::size_t>(count) * wordsPerEntry;
  const auto blockWords = static_cast<std::size_t>(POOL.NWR);
  if (std::cmp_greater(entries + blockWords, length - position)) return end(0);
  Words list(entries + blockWords), block(blockWords);
  if (transfer(handle, false, position, list) != 0 ||
      static_cast<std::int64_t>(checksum(list)) != head[listChecksumWord])
    return end(0);

  const auto before = std::span<const std::int64_t>(list).subspan(entries);
  Words after(before.begin(), before.end());
  for (std::size_t at = 0; at < entries; at += wordsPerEntry) {
    const ChangedBlock changed{list[at], list[at + 1], list[at + 2],
                               static_cast<std::uint64_t>(list[at + 3])};
    if (changed.position < headWords || changed.position > position - POOL.NWR ||
        transfer(handle, false, changed.position, block) != 0 ||
        checksum(block) != changed.checksum)
      return end(0);
    if (changed.place == 0 && changed.address == 0) after = block;
    found.blocks.push_back(changed);
  }
  if (!belongsTogether(dataBase, before, after)) return end(EBADMSG);
  found.handle = handle;
  found.words = length;
  return 0;
}

void reportForeignChanges(const std::string& name) {
  say(asWarning,
      {"WARNING: THESE CHANGES ARE OF ANOTHER STATE OF THE DATA BASE, AND ARE NOT USED:", "{}"},
      name);
}

// From here on a change is noticed. Until then the file may have grown.
void takeStamp(MdFileEntry& file, bool mayBeWritten) {
  const std::int64_t handle = file.packet.handle;
  file.saving.stamp = mayBeWritten ? CioSettledStamp(handle) : CioStamp(handle);
  if (file.packet.length > 0) file.packet.length = file.saving.stamp.bytes / 8;
}

// Whether a file of a chain still has its saved state: who has it open for writing may have added
// to it, and not yet changed what it holds.
bool isAsItWasOpened(std::int64_t number, std::size_t place, const std::string& changeName) {
  const MdFileEntry& file = entryOf(number);
  if (CioStamp(file.packet.handle) == file.saving.stamp) return true;
  const std::size_t at = firstStamp + wordsPerStamp * place;
  std::int64_t handle = -1;
  Head head{};
  const bool isRead =
      CioOpenExact(changeName, ExactOpen::ReadOnly, handle) == 0 && readHead(handle, head);
  closeHandle(handle);
  return isRead && head[isDecidedWord] == 0 && at + wordsPerStamp <= head.size() &&
         FileStamp{head[at], head[at + 1], head[at + 2]} == file.saving.stamp;
}

// Gives a file the blocks that the change file has for it.
void takeWaitingBlocks(FileSaving& first, std::int64_t place, MdFileEntry& file) {
  std::erase_if(first.waiting, [&](const ChangedBlock& block) {
    if (block.place != place) return false;
    file.saving.changedBlocks[block.address] = block.position;
    file.packet.length = std::max(file.packet.length, block.address + POOL.NWR);
    return true;
  });
}

}  // namespace

std::string changeFileName(std::string_view path) { return std::string(path) + ".saving"; }

// --- opening --------------------------------------------------------------------------------

int keepFile(std::int64_t number, std::string_view name, bool isForReading) {
  MdFileEntry& file = entryOf(number);
  FileSaving& saving = file.saving;
  saving = {};
  saving.path = uniqueFileName(name);
  std::error_code unknown;
  if (POOL.NWR <= 0 || !std::filesystem::is_regular_file(saving.path, unknown)) return 0;
  (isForReading ? saving.isWatched : saving.isKept) = true;
  saving.savedWords = std::max<std::int64_t>(file.packet.length, 0);

  const std::int64_t first = firstOfChain(number);
  if (first != number) {
    takeStamp(file, isForReading);
    const std::vector<std::int64_t> chain = chainOf(first);
    takeWaitingBlocks(savingOf(first), std::ranges::find(chain, number) - chain.begin(), file);
    return 0;
  }
  const std::string changeName = changeFileName(saving.path);
  const ExactOpen how = isForReading ? ExactOpen::ReadOnly : ExactOpen::ReadWrite;
  Interrupted found;
  for (int tries = 0;; ++tries) {
    // While another program puts its changes in place, this one waits.
    constexpr int mostTries = 6000;
    constexpr std::chrono::milliseconds pause(10);
    const bool isHeld = isForReading && CioIsHeld(file.packet.handle);
    takeStamp(file, isHeld);
    const int failure = readInterrupted(changeName, file.packet.handle, how, found);
    if (failure == EBADMSG) {
      if (!isHeld) reportForeignChanges(changeName);
      if (isForReading) return 0;
      std::error_code notRenamed;
      std::filesystem::rename(changeName, changeName + ".bak", notRenamed);
      return notRenamed.value();
    }
    if (failure != 0) return failure;
    if (found.handle < 0) {
      if (!isForReading) (void)removeOldChangeFile(changeName);  // of a command that came to no end
      return 0;
    }
    if (!isHeld) break;
    closeHandle(found.handle);
    if (tries == mostTries) return EAGAIN;
    std::this_thread::sleep_for(pause);
  }
  saving.changeFile = found.handle;
  saving.changeWords = found.words;
  saving.isDecided = true;
  saving.waiting = std::move(found.blocks);
  takeWaitingBlocks(saving, 0, file);
  return 0;
}

int finishInterruptedSaving(std::int64_t number) {
  FileSaving& first = savingOf(firstOfChain(number));
  if (!first.isKept || !first.isDecided) return 0;
  if (!first.waiting.empty()) return ENOENT;  // an extension is missing
  return putInPlace(firstOfChain(number));
}

void forgetSaving(std::int64_t number) {
  FileSaving& saving = savingOf(number);
  if (saving.isKept && !saving.isDecided) {
    (void)removeChangeFile(saving);  // nobody uses one that is not decided
  }
  closeHandle(saving.changeFile);
  saving = {};
}

// --- transfers ------------------------------------------------------------------------------

TransferPlace placeToRead(std::int64_t number, std::int64_t address, std::int64_t words) {
  const MdFileEntry& file = entryOf(number);
  const auto& changed = file.saving.changedBlocks;
  const TransferPlace inFile{file.packet.handle, address, words};
  if (changed.empty()) return inFile;
  auto next = changed.upper_bound(address);
  if (next != changed.begin()) {
    const auto& [start, position] = *std::prev(next);
    const std::int64_t offset = address - start;
    if (offset < POOL.NWR) {
      return {savingOf(firstOfChain(number)).changeFile, position + offset,
              std::min(words, POOL.NWR - offset)};
    }
  }
  return next == changed.end()
             ? inFile
             : TransferPlace{file.packet.handle, address, std::min(words, next->first - address)};
}

TransferPlace placeToWrite(std::int64_t number, std::int64_t address, std::int64_t words) {
  MdFileEntry& file = entryOf(number);
  const TransferPlace inFile{file.packet.handle, address, words};
  if (!file.saving.isKept) return inFile;
  const std::int64_t first = firstOfChain(number);
  FileSaving& chain = savingOf(first);
  if (chain.isDecided) {  // what was decided comes first
    if (const int failure = putInPlace(first); failure != 0) return {-1, 0, 0, failure};
  }
  if (chain.savedWords > 0 && chain.changeFile < 0) {
    if (const int failure = createChangeFile(first); failure != 0) return {-1, 0, 0, failure};
  }
  if (address >= file.saving.savedWords) return inFile;
  if (address % POOL.NWR != 0 || words < POOL.NWR) return {-1, 0, 0, EINVAL};
  const auto found = file.saving.changedBlocks.find(address);
  return {chain.changeFile,
          found != file.saving.changedBlocks.end() ? found->second : chain.changeWords, POOL.NWR};
}

void noteWritten(std::int64_t number, std::int64_t address, const TransferPlace& place,
                 int errorNumber) {
  MdFileEntry& file = entryOf(number);
  if (!file.saving.isKept) return;
  if (errorNumber != 0) {
    file.saving.failure = errorNumber;
    return;
  }
  if (place.handle == file.packet.handle) {
    file.saving.isOnDisk = false;
    return;
  }
  FileSaving& chain = savingOf(firstOfChain(number));
  file.saving.changedBlocks[address] = place.address;
  chain.changeWords = std::max(chain.changeWords, place.address + place.words);
}

bool wasChangedByOthers(std::int64_t number) {
  if (!savingOf(number).isWatched) return false;
  // The files of a chain belong to one state: a change of any is one of all.
  const std::int64_t first = firstOfChain(number);
  const std::vector<std::int64_t> chain = chainOf(first);
  const std::string changeName = changeFileName(savingOf(first).path);
  bool isChanged = false;
  for (std::size_t place = 0; place < chain.size() && !isChanged; ++place) {
    isChanged =
        savingOf(chain[place]).isWatched && !isAsItWasOpened(chain[place], place, changeName);
  }
  if (!isChanged) return false;
  say(asError,
      {"ERROR: THE DATA BASE WAS CHANGED BY ANOTHER PROGRAM SINCE IT WAS OPENED.",
       "       OPEN IT AGAIN TO READ WHAT IT HOLDS NOW.", "FILE NAME = {}"},
      savingOf(first).path);
  return true;
}

std::int64_t nextWrittenWord(std::int64_t number, std::int64_t address) {
  const MdFileEntry& file = entryOf(number);
  const std::int64_t next = CioNextWritten(file.packet.handle, address);
  const auto& changed = file.saving.changedBlocks;
  auto block = changed.upper_bound(address);
  if (block != changed.begin() && std::prev(block)->first + POOL.NWR > address) return address;
  return block == changed.end() ? next : std::min(next, block->first);
}

// --- saving ---------------------------------------------------------------------------------

std::int64_t firstOfChain(std::int64_t number) {
  for (std::size_t steps = 0; steps < MDFILES.entries.size(); ++steps) {
    const auto before =
        std::ranges::find(MDFILES.entries, entryLength * number, &MdFileEntry::extensionLink);
    if (before == MDFILES.entries.end()) break;
    number = before - MDFILES.entries.begin() + 1;
  }
  return number;
}

int saveChain(std::int64_t number) {
  const std::int64_t first = firstOfChain(number);
  FileSaving& saving = savingOf(first);
  if (!saving.isKept) return 0;
  const std::vector<std::int64_t> chain = chainOf(first);
  if (!saving.isDecided) {
    bool hasChanges = false;
    for (const std::int64_t member : chain) {
      FileSaving& file = savingOf(member);
      if (file.isIncomplete) return file.failure != 0 ? file.failure : EIO;
      hasChanges = hasChanges || !file.changedBlocks.empty();
    }
    // What the changed blocks will lead to is on the disk before them.
    for (const std::int64_t member : chain) {
      FileSaving& file = savingOf(member);
      if (file.isOnDisk) continue;
      int failure = commit(entryOf(member).packet.handle);
      if (failure == 0 && file.savedWords == 0) failure = CioCommitNames(file.path);
      if (failure != 0) return failure;
      file.isOnDisk = true;
    }
    if (hasChanges) {
      if (const int failure = decide(first); failure != 0) return failure;
    }
  }
  if (saving.isDecided) {
    if (const int failure = putInPlace(first); failure != 0) return failure;
  } else if (const int failure = removeChangeFile(saving); failure != 0) {
    return failure;
  }
  for (const std::int64_t member : chain) {
    FileSaving& file = savingOf(member);
    file.savedWords = (CioStamp(entryOf(member).packet.handle).bytes + 7) / 8;
    file.failure = 0;
  }
  return 0;
}

void giveUpChanges(std::int64_t number) {
  const std::int64_t first = firstOfChain(number);
  FileSaving& saving = savingOf(first);
  if (!saving.isKept || saving.isDecided) return;
  // A commit that failed may have brought all of the change file to the disk: it must be gone
  // before what it leads to goes.
  if (saving.changeFile >= 0) {
    const bool isEmpty = CioCut(saving.changeFile, 0) == 0 && commit(saving.changeFile) == 0;
    if (removeChangeFile(saving) != 0 && !isEmpty) return;
  }
  for (const std::int64_t member : chainOf(first)) {
    FileSaving& file = savingOf(member);
    const std::int64_t savedBlocks = (file.savedWords + POOL.NWR - 1) / POOL.NWR;
    if (!file.isOnDisk && savedBlocks > 0)
      (void)CioCut(entryOf(member).packet.handle, savedBlocks * POOL.NWR);
    file.changedBlocks.clear();
    file.isOnDisk = true;
  }
}

}  // namespace quandel
