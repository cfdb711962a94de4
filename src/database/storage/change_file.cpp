/*
 * Keeps the changed blocks of a data base in a file beside it, so that an interrupted saving can
 * be recognised and finished. createChangeFile writes a head marked incomplete; the blocks then go
 * behind it, and completeChangeFile adds their list, commits, and rewrites the head as complete.
 * findChanges goes the opposite way and compares head, list, blocks and saving numbers with the
 * data base before it calls the changes complete. Positions and addresses count words of 8 bytes,
 * and a block has POOL.NWR of them, so the pool must be laid out before.
 */
#include "database/storage/change_file.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <utility>

#include "database/storage/buffer_pool.h"
#include "database/storage/md_file_head.h"
#include "database/storage/word_checksum.h"
#include "platform/processes.h"

namespace quandel {
namespace {

using Words = std::vector<std::int64_t>;

// The file has a head of 512 words, the changed blocks, and the list of them.
constexpr std::int64_t headWords = 512;
constexpr std::int64_t mark = 0x5345474E41484351;  // "QCHANGES" in the order of the bytes
constexpr std::int64_t version = 1;
// Stamps follow the three process words, which end at word 13. With 3 words each, 165 files fit:
// the last takes words 508 to 510, and word 511 stays zero. A list entry is place, address,
// position and checksum.
constexpr std::size_t firstStamp = 16, wordsPerStamp = 3, wordsPerEntry = 4;
// These are positions in the file on the disk. Moving one changes the layout, and heads already
// written would be misread unless the version changes too.
enum HeadWord : std::size_t {
  markWord,
  versionWord,
  blockSizeWord,
  isCompleteWord,
  blockCountWord,
  listPositionWord,
  listChecksumWord,
  headChecksumWord,
  lengthWord,
  formerNumberWord,
  numberWord,
  processWord,  // who has made it: three words
};
using ChangeFileHead = std::array<std::int64_t, headWords>;

// The checksum cannot cover itself, so its word counts as zero both when a head is written and
// when it is checked.
std::int64_t headSum(const ChangeFileHead& head) {
  ChangeFileHead summed = head;
  summed[headChecksumWord] = 0;
  return static_cast<std::int64_t>(wordChecksum(summed));
}

// Fills in what both kinds of head share; the caller sets the rest. All 512 words are replaced, so
// nothing of a former head survives, its stamps included. The checksum comes last because it
// covers the other words.
int writeHead(std::int64_t handle, ChangeFileHead head) {
  const ProcessMark process = thisProcess();
  std::ranges::copy(std::array{process.number, process.start, process.computer},
                    head.begin() + processWord);
  head[markWord] = mark;
  head[versionWord] = version;
  head[blockSizeWord] = POOL.NWR;
  head[headChecksumWord] = headSum(head);
  return transferWords(handle, true, 0, head);
}

// What there is of a head; false when it is not all of one.
bool readHead(std::int64_t handle, ChangeFileHead& head) {
  // A file of 800 bytes gives 100 words, and the rest of the head stays as the caller had it. The
  // words that were read remain usable after a false answer: findChanges still looks at the mark
  // and the process.
  const std::int64_t there = std::min(CioStamp(handle).bytes / 8, headWords);
  return transferWords(handle, false, 0, std::span(head).first(there)) == 0 && there == headWords &&
         head[markWord] == mark && head[versionWord] == version &&
         head[headChecksumWord] == headSum(head);
}

// The files as they are now: bytes, seconds and nanoseconds of the last change.
void putStamps(ChangeFileHead& head, ChainHandles chain) {
  std::size_t at = firstStamp;
  for (const std::int64_t file : chain) {
    // Files behind the 165th get no stamp, and lookedSoBefore answers false for them.
    if (at + wordsPerStamp > head.size()) break;
    const FileStamp stamp = CioStamp(file);
    head[at] = stamp.bytes;
    head[at + 1] = stamp.seconds;
    head[at + 2] = stamp.nanoseconds;
    at += wordsPerStamp;
  }
}

// The first block of a data base file, with zeros where it ends earlier.
int readFirstBlock(std::int64_t dataBase, std::span<std::int64_t> block) {
  std::ranges::fill(block, 0);
  const std::int64_t held = CioStamp(dataBase).bytes / 8;
  // Only the words that exist are asked for, since transferWords reports EIO at the end of a file.
  // An empty file gives a block of zeros and no error.
  return transferWords(dataBase, false, 0, block.first(std::min(held, std::ssize(block))));
}

// The identification of a data base in its first block: that of "DARVIK" as it is written now.
// Empty when there is another one.
std::vector<std::int32_t> identificationIn(std::span<const std::int64_t> block) {
  // The block must have at least 5 words, as 10 half words are copied from it. The first four have
  // to match; the answer begins with the fourth, the 7, and so has seven elements.
  constexpr std::array<std::int32_t, 4> start{2051, 0x56524144, 0x20204B49, 7};
  std::array<std::int32_t, 10> halfWords{};
  std::memcpy(halfWords.data(), block.data(), sizeof halfWords);
  if (!std::ranges::equal(start, std::span(halfWords).first(start.size()))) return {};
  return {halfWords.begin() + 3, halfWords.end()};
}
std::int64_t numberIn(std::span<const std::int64_t> block) {
  return savingNumber(identificationIn(block));
}

// Whether the first block is that of before the saving or that of after it, or a mixture of their
// sectors.
bool isLikeEither(std::span<const std::int64_t> there, std::span<const std::int64_t> before,
                  std::span<const std::int64_t> after) {
  // 64 words are 512 bytes, a disk sector. A write that was cut off can leave some sectors new and
  // others old, so each is compared by itself; one that is like neither shows another data base.
  // All three blocks must have the same length.
  constexpr std::size_t sector = 64;
  for (std::size_t at = 0; at < there.size(); at += sector) {
    const std::size_t count = std::min(sector, there.size() - at);
    const auto isLike = [&](std::span<const std::int64_t> other) {
      return std::ranges::equal(there.subspan(at, count), other.subspan(at, count));
    };
    if (!isLike(before) && !isLike(after)) return false;
  }
  return true;
}

// Reads the list and checks all blocks. False when something is missing.
bool readList(const ChangeFileHead& head, FoundChanges& found, Words& before, Words& after) {
  const std::int64_t count = head[blockCountWord], position = head[listPositionWord];
  // Each block takes NWR words of the file, which limits the count. This has to be checked before
  // the count is multiplied and memory is taken for the list.
  if (position < headWords || position > found.wordsThere || count < 1 ||
      count > found.wordsThere / POOL.NWR)
    return false;
  const std::size_t entries = static_cast<std::size_t>(count) * wordsPerEntry;
  if (std::cmp_greater(entries + before.size(), found.wordsThere - position)) return false;
  Words list(entries + before.size()), block(before.size());
  if (transferWords(found.handle, false, position, list) != 0 ||
      static_cast<std::int64_t>(wordChecksum(list)) != head[listChecksumWord])
    return false;
  // Behind the entries the list has the first block from before the saving. The one after it is
  // the same, unless the loop finds block 0 of the first file among the changed ones.
  std::copy(list.begin() + static_cast<std::ptrdiff_t>(entries), list.end(), before.begin());
  after = before;
  for (std::size_t at = 0; at < entries; at += wordsPerEntry) {
    const ChangedBlock changed{list[at], list[at + 1], list[at + 2],
                               static_cast<std::uint64_t>(list[at + 3])};
    // A block must lie between the head and the list. With 1024 words to a block and the list at
    // 2560, positions 512 to 1536 pass.
    if (changed.position < headWords || changed.position > position - POOL.NWR ||
        transferWords(found.handle, false, changed.position, block) != 0 ||
        wordChecksum(block) != changed.checksum)
      return false;
    if (changed.place == 0 && changed.address == 0) after = block;
    // When a later block fails, the earlier ones are already in found; findChanges clears them for
    // every result but Complete.
    found.blocks.push_back(changed);
  }
  return true;
}

}  // namespace

std::string changeFileName(std::string_view path) { return std::string(path) + ".saving"; }

int transferWords(std::int64_t handle, bool writing, std::int64_t address,
                  std::span<std::int64_t> words) {
  // One call may move only a part: after 1000 of 3000 words the next one asks for 2000 words, 1000
  // further on. No progress without an error number becomes EIO, which also keeps the loop from
  // running on. An empty span succeeds without a call.
  while (!words.empty()) {
    std::int64_t errorNumber = 0, moved = 0;
    CioTransfer(handle, writing ? 1 : 2, address, std::ssize(words), words, errorNumber, moved);
    if (moved <= 0) return errorNumber != 0 ? static_cast<int>(errorNumber) : EIO;
    address += moved;
    words = words.subspan(moved);
  }
  return 0;
}

int commitFile(std::int64_t handle) {
  std::int64_t errorNumber = 0, status = 0;
  CioCommit(handle, errorNumber, status);
  return static_cast<int>(errorNumber);
}

void closeWordFile(std::int64_t& handle) {
  std::int64_t errorNumber = 0, status = 0;
  // The handle becomes -1 before the file is closed, so a second call does nothing and callers may
  // close on every path.
  if (handle >= 0) CioClose(std::exchange(handle, -1), errorNumber, status);
}

// --- writing --------------------------------------------------------------------------------

int createChangeFile(std::string_view path, ChainHandles chain, std::int64_t& handle,
                     std::int64_t& words) {
  const std::string name = changeFileName(path);
  int failure = CioOpenExact(name, ExactOpen::Create, handle);
  // A file with content is never overwritten here: it gives ESTALE, and removeIncomplete has to
  // come first if it is a leftover.
  if (failure == EEXIST) {  // an empty one is as good as none
    std::error_code unknown;
    const bool isEmpty = std::filesystem::file_size(name, unknown) == 0 && !unknown;
    failure = isEmpty ? CioOpenExact(name, ExactOpen::ReadWrite, handle) : ESTALE;
  }
  if (failure != 0) return failure;
  ChangeFileHead head{};
  putStamps(head, chain);
  failure = CioShareLike(handle, chain.front());
  if (failure == 0) failure = writeHead(handle, head);
  // The first block may go right behind the head.
  words = headWords;
  if (failure == 0) return 0;
  // Closed and removed, so that a head written in part does not block the next attempt with
  // ESTALE.
  closeWordFile(handle);
  std::error_code ignored;
  std::filesystem::remove(name, ignored);
  return failure;
}

int completeChangeFile(std::string_view path, ChainHandles chain, std::int64_t handle,
                       std::int64_t words, std::span<const ChangedBlock> blocks) {
  Words list, block(POOL.NWR), before(POOL.NWR);
  if (const int failure = readFirstBlock(chain.front(), before); failure != 0) return failure;
  std::int64_t number = numberIn(before);
  for (const ChangedBlock& changed : blocks) {
    // The checksums are made from what the change file gives back, not from the caller's memory,
    // so a block that cannot be read ends the saving before the head says complete.
    if (const int failure = transferWords(handle, false, changed.position, block); failure != 0)
      return failure;
    // The new saving number stands in the new first block. If that block is not among the changed
    // ones, the number stays as it was.
    if (changed.place == 0 && changed.address == 0) number = numberIn(block);
    list.insert(list.end(), {changed.place, changed.address, changed.position,
                             static_cast<std::int64_t>(wordChecksum(block))});
  }
  list.insert(list.end(), before.begin(), before.end());
  if (const int failure = transferWords(handle, true, words, list); failure != 0) return failure;
  // The name may lead to another file by now. Completing this one would then report a saving that
  // nobody can find by its name.
  if (!CioIsAt(handle, changeFileName(path))) return ESTALE;
  // A head that says "complete" never reaches the disk before all the rest.
  if (const int failure = commitFile(handle); failure != 0) return failure;
  if (const int failure = CioCommitNames(std::string(path)); failure != 0) return failure;
  ChangeFileHead head{};
  // The head is built anew, so the stamps are taken again. Their lengths are what fitsChanges
  // later measures the files against.
  putStamps(head, chain);
  head[isCompleteWord] = 1;
  head[blockCountWord] = std::ssize(blocks);
  head[listPositionWord] = words;
  head[listChecksumWord] = static_cast<std::int64_t>(wordChecksum(list));
  // Two blocks of 1024 words end at 512 + 2048 = 2560; the list adds 2 x 4 + 1024 = 1032 words,
  // which makes 3592.
  head[lengthWord] = words + std::ssize(list);
  head[formerNumberWord] = numberIn(before);
  head[numberWord] = number;
  if (const int failure = writeHead(handle, head); failure != 0) return failure;
  return commitFile(handle);
}

// Does not look at whether the head says complete, so a caller must have dealt with a complete
// file before. A missing file counts as success.
int removeIncomplete(std::string_view path) {
  const std::string name = changeFileName(path);
  std::int64_t handle = -1;
  const int notOpened = CioOpenExact(name, ExactOpen::ReadOnly, handle);
  if (notOpened != 0) return notOpened == ENOENT ? 0 : notOpened;
  std::array<std::int64_t, 1> first{};
  const bool isEmpty = CioStamp(handle).bytes < 8;
  const bool isOurs = isEmpty || (transferWords(handle, false, 0, first) == 0 &&
                                  (first[0] == mark || first[0] == 0));
  closeWordFile(handle);
  if (!isOurs) return EEXIST;
  std::error_code failure;
  std::filesystem::remove(name, failure);
  // A file without any bytes may stay, since createChangeFile opens it again.
  return isEmpty ? 0 : failure.value();
}

// --- what an interrupted saving has left ----------------------------------------------------

FoundChanges findChanges(std::string_view path, std::int64_t dataBase, ExactOpen how) {
  FoundChanges found;
  const int notOpened = CioOpenExact(changeFileName(path), how, found.handle);
  // Every way out goes through here. Only a Complete result keeps its handle open, and the caller
  // has to close it. Since found is moved out, nothing may use it afterwards.
  const auto end = [&](ChangesFound kind) {
    found.kind = kind;
    if (kind != ChangesFound::Complete) {
      found.blocks.clear();  // not for an extension either
      closeWordFile(found.handle);
    }
    return std::move(found);
  };
  if (notOpened != 0) {
    found.errorNumber = notOpened == ENOENT ? 0 : notOpened;
    return end(ChangesFound::None);
  }
  ChangeFileHead head{};
  const bool isHead = readHead(found.handle, head);
  // Needs only the mark, not a valid checksum, and is set before the first check that can end the
  // search. So a caller learns of a running program even when the answer is None.
  found.isInUse =
      head[markWord] == mark &&
      isRunningBeside({head[processWord], head[processWord + 1], head[processWord + 2]});
  if (head[markWord] != mark || head[isCompleteWord] != 1) return end(ChangesFound::None);
  // Who made the file is settled before its list and blocks are read.
  if (!CioOwnerMayWrite(found.handle, dataBase)) return end(ChangesFound::OfStranger);
  if (isHead && head[blockSizeWord] != POOL.NWR) return end(ChangesFound::OfOtherState);

  Words there(POOL.NWR), before(POOL.NWR), after;
  if (const int failure = readFirstBlock(dataBase, there); failure != 0) {
    found.errorNumber = failure;
    return end(ChangesFound::None);
  }
  const std::int64_t number = numberIn(there);
  found.formerNumber = head[formerNumberWord];
  found.number = head[numberWord];
  found.words = head[lengthWord];
  found.wordsThere = CioStamp(found.handle).bytes / 8;
  if (!isHead || !readList(head, found, before, after)) {
    // Older versions wrote the head first, and an interrupted one may have left nothing but that.
    if (isHead && found.words == 0) return end(ChangesFound::None);
    // With former number 7 and new number 8, a data base that has 3 is not concerned by the loss:
    // OfOtherState. With 7 or 8 it needed these blocks, so they are Damaged, as they are when the
    // head itself does not check out.
    const bool isOfOther = isHead && number != found.formerNumber && number != found.number;
    return end(isOfOther ? ChangesFound::OfOtherState : ChangesFound::Damaged);
  }
  if (found.words != 0) {
    // The first zero length ends the chain. A full head ends as well, because word 511 is never
    // part of a stamp.
    for (std::size_t at = firstStamp; at < head.size() && head[at] != 0; at += wordsPerStamp)
      found.lengths.push_back(head[at]);
  }
  const bool belongs =
      isLikeEither(there, before, after) && fitsChanges(found, 0, dataBase, number);
  return end(belongs ? ChangesFound::Complete : ChangesFound::OfOtherState);
}

bool fitsChanges(const FoundChanges& found, std::size_t place, std::int64_t handle,
                 std::int64_t number) {
  const std::int64_t blockBytes = 8 * POOL.NWR, bytes = CioStamp(handle).bytes;
  // Rounds up to whole blocks: with 8192 bytes to a block, 10000 becomes 16384.
  const auto wholeBlocks = [&](std::int64_t length) {
    return (length + blockBytes - 1) / blockBytes * blockBytes;
  };
  // Looks only at the blocks of this file. Each must start on a block boundary and not behind the
  // last block, even if that one is cut short: a file of 10000 bytes takes addresses 0 and 1024.
  const bool isInside = std::ranges::all_of(found.blocks, [&](const ChangedBlock& block) {
    return std::cmp_not_equal(block.place, place) ||
           (block.address >= 0 && block.address % POOL.NWR == 0 &&
            block.address < wholeBlocks(bytes) / 8);
  });
  if (!isInside) return false;
  if (place >= found.lengths.size()) return true;  // older versions note nothing more
  if (number != found.formerNumber && number != found.number) return false;
  // It has the new blocks that the changed ones lead to. Behind them only a later command that came
  // to no end can have left any.
  const std::int64_t length = found.lengths[place];
  // For a noted length of 10000 bytes, 10000 to 16384 fit in either state. 24576 fit only when the
  // file already has the number of the interrupted saving.
  return bytes >= length && (bytes <= wholeBlocks(length) || number == found.number);
}

std::int64_t savingNumberOnDisk(std::int64_t dataBase) {
  // 8 words are enough, as the identification ends within the first 5.
  std::array<std::int64_t, 8> start{};
  return readFirstBlock(dataBase, start) == 0 ? numberIn(start) : 0;
}

bool isBlankFile(std::int64_t handle) {
  Words block(POOL.NWR);
  // The length is checked first, so a larger file is not read at all. An empty one counts as
  // blank.
  return CioStamp(handle).bytes <= 8 * POOL.NWR && readFirstBlock(handle, block) == 0 &&
         std::ranges::all_of(block, [](std::int64_t word) { return word == 0; });
}

std::int64_t endOfDataOnDisk(std::int64_t dataBase) {
  std::array<std::int64_t, 8> start{};
  if (readFirstBlock(dataBase, start) != 0) return -1;
  const std::vector<std::int32_t> identification = identificationIn(start);
  constexpr std::size_t endOfData = 5;
  return identification.empty() ? -1 : wideField(identification, endOfData);
}

bool isHeadAlone(std::int64_t dataBase) {
  const std::int64_t end = endOfDataOnDisk(dataBase);
  // -1 stands for no head or a failed read and would pass the upper limit, hence the check against
  // 0.
  return end >= 0 && end <= POOL.NWR;
}

bool lookedSoBefore(std::string_view path, std::size_t place, const FileStamp& stamp) {
  const std::size_t at = firstStamp + wordsPerStamp * place;
  std::int64_t handle = -1;
  ChangeFileHead head{};
  const bool isRead = CioOpenExact(changeFileName(path), ExactOpen::ReadOnly, handle) == 0 &&
                      readHead(handle, head);
  closeWordFile(handle);
  // Only an incomplete head counts: completing takes the stamps anew, and they no longer tell how
  // the files looked before the command. For place 1 the stamp starts at word 19.
  return isRead && head[isCompleteWord] == 0 && at + wordsPerStamp <= head.size() &&
         FileStamp{head[at], head[at + 1], head[at + 2]} == stamp;
}

}  // namespace quandel
