/*
 * Keeps pictures as runs of words in memory blocks and hands their storage operations out through
 * MBFMGR, which passes them to the library instead when a file is selected. A buffer is a first
 * block and its extensions. Beginning a picture gives it all free words of one block, ending it
 * cuts that down to the words used, and an open picture that runs full is moved to a larger
 * extension. Deleted pictures only count as dead until BUFWLK closes the gaps. The selected buffer
 * stands first in the list, and currentBuffer names the block in use, which may be an extension.
 */
#include "graphics/pictures/picture_buffers.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <span>

#include "graphics/drivers/contract/word_blocks.h"
#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/pictures/picture_directory.h"
#include "graphics/pictures/picture_library.h"
#include "graphics/pictures/picture_operations.h"
#include "graphics/pictures/picture_recorder.h"
#include "graphics/pictures/picture_replay.h"
#include "graphics/plov.h"

namespace quandel {
namespace {

enum BufferRoutine { selbuf = 8, alobuf = 9, datbuf = 303 };

constexpr int leastSize = 500;
constexpr int noMemory = 194;

// Both pointers are null when no block has the number. They point into the lists, so they are to
// be looked up again after a block or buffer is added.
struct BlockPlace {
  PictureBuffer* buffer = nullptr;
  BufferBlock* block = nullptr;
};
BlockPlace placeOf(int number) {
  for (PictureBuffer& buffer : pictureBuffers()) {
    for (BufferBlock& block : buffer.blocks) {
      if (block.number == number) return {&buffer, &block};
    }
  }
  return {};
}

std::optional<BufferBlock> newBlock(int size) {
  const int number = WRDALO(size);
  if (number == 0) return std::nullopt;
  BufferBlock block{.number = number, .size = size};
  block.leastFree = block.freeWords();
  return block;
}

// Gives the words of deleted pictures back: those behind them move down.
void BUFWLK(BufferBlock& block) {
  if (block.dead == 0) return;
  const std::span<std::int32_t> words = wordBlock(block.number);
  int target = 1;
  for (int from = 1, length = 0; from < block.firstFree; from += length) {
    const StoredPicture picture = {block.number, from};
    // The pictures lie end to end and each length leads to the next; at least 1, so that a length
    // of 0 cannot stop the walk on the spot.
    length = std::max(picture.word(pictureLength), 1);
    if (picture.word(pictureKey) == 0) continue;
    if (target != from) {
      // Entered before the copy, because slot and number are read from the old place, which the
      // copy may overwrite. With three pictures of 6 words and the second deleted, the third goes
      // from 13 to 7 and firstFree from 19 to 13.
      block.first[directoryKey(picture.slot(), picture.number())] = target;
      std::copy_n(words.begin() + from - 1, length, words.begin() + target - 1);
    }
    target += length;
  }
  block.firstFree = target;
  block.dead = 0;
}

bool canBeExtended(const PictureBuffer& buffer) {
  // The first block is not an extension, hence the 1.
  return static_cast<int>(buffer.blocks.size()) - 1 < buffer.mostExtensions;
}

// With room for a picture that has so many words and goes on. It grows in proportion: a picture
// that is copied each time it has a little more takes long, and leaves a trail of blocks.
BufferBlock* BUFEXT(PictureBuffer& buffer, int words) {
  constexpr int largest = std::numeric_limits<int>::max() / 2 - leastSize;
  // 924 words ask for 924 + 924 + 500 = 2348. The limit keeps the sum within an int for up to 1 <<
  // 30 words. With 0 words the size of the extensions decides alone.
  const int grown = words > 0 ? words + std::min(words, largest) + leastSize : 0;
  const int size = std::max(buffer.extensionSize, grown);
  std::optional<BufferBlock> block = newBlock(size);
  if (!block) {
    ERRREC(noMemory, size);
    return nullptr;
  }
  return &buffer.blocks.emplace_back(std::move(*block));
}

// The block of the selected buffer with the most room.
BufferBlock* MBFSPC(PictureBuffer& buffer) {
  constexpr int leastRoom = 10, directoryGrowth = 106;
  // Part of the free words is held back for the directory, so a block is taken only with 116 free
  // words or more.
  const auto room = [](const BufferBlock& block) { return block.freeWords() - directoryGrowth; };
  for (BufferBlock& block : buffer.blocks) {
    // Moving words costs time, so it is done only where it gives back more than is free already.
    if (block.freeWords() < block.dead) BUFWLK(block);
  }
  const auto best = std::ranges::max_element(buffer.blocks, {}, room);
  if (room(*best) >= leastRoom) return &*best;
  return canBeExtended(buffer) ? BUFEXT(buffer, 0) : nullptr;
}

// Makes the free words of a block the segment of a picture, `used` of them already written.
void giveSegment(BufferBlock& block, int used) {
  constexpr int storingOn = 2;
  KRNSTA.picture.currentBuffer = block.number;
  KRNSTA.picture.firstWord = block.firstFree;
  const StoredPicture picture = {block.number, block.firstFree};
  block.first[directoryKey(picture.slot(), picture.number())] = block.firstFree;
  // The whole rest of the block for now; end() replaces it by the true length.
  picture.word(pictureLength) = block.freeWords();
  FUNBLK[1] = 0;
  FUNBLK[2] = block.freeWords();
  FUNBLK[3] = used;
  FUNBLK[4] = storingOn;
  FUNBLK[5] = block.number;
  FUNBLK[6] = block.firstFree;
}

void setRecording(int category) {
  PictureState& picture = KRNSTA.picture;
  // With neither category, as end() calls it, nothing is recorded and orders go straight to the
  // device.
  picture.recordOnly = category == kernelReplays;
  picture.recordAndSend = category == kernelKeeps;
  picture.sendDirect = !picture.recordOnly;
}

int begin(int number) {
  constexpr int alreadyStored = 102, endOfMedium = 13, headerWords = 2;
  const int slot = KRNSTA.device.slot;
  if (DIRFND(slot, number)) {
    ERRREC(alreadyStored, number);
    // The new picture takes the place of the old one, which is reported but does not stop it.
    PICDEL(number);
  }
  const BlockPlace current = placeOf(KRNSTA.picture.currentBuffer);
  // Searches all blocks of the buffer, so a picture may begin in another block than the last one
  // used.
  BufferBlock* const block = current.buffer ? MBFSPC(*current.buffer) : nullptr;
  if (!block) {
    ERRREC(endOfMedium, number);
    return -1;
  }
  const StoredPicture picture = {block->number, block->firstFree};
  picture.word(pictureKey) = directoryKey(slot, number);
  picture.set(visiblePicture, true);
  giveSegment(*block, headerWords);
  setRecording(KRNSTA.device.current().category);
  return 0;
}

void end() {
  constexpr int headerWords = 2, noRecording = 0;
  PictureState& picture = KRNSTA.picture;
  setRecording(noRecording);
  const BlockPlace current = placeOf(picture.currentBuffer);
  // A firstWord of 0 means that no picture is open in memory.
  if (picture.firstWord == 0 || !current.block) return;
  // FUNBLK[1] tells the words used. The limits keep the length from falling below the header or
  // running past the block.
  const int length = std::clamp(FUNBLK[1], headerWords, current.block->freeWords());
  const StoredPicture stored = {picture.currentBuffer, picture.firstWord};
  stored.word(pictureLength) = length;
  // Only here do the words become taken. Until then they count as free, so a picture that moves on
  // leaves nothing behind in its old block.
  current.block->firstFree += length;
  current.block->noteFreeWords();
  picture.firstWord = 0;
}

// An extension that a growing picture has left is again as large as extensions are asked to be.
void giveBack(const BlockPlace& place) {
  // The first block keeps its size, and a block in which other pictures are stored must stay as it
  // is.
  if (!place.block || place.block == &place.buffer->blocks.front() || !place.block->first.empty()) {
    return;
  }
  BufferBlock& block = *place.block;
  block.size = std::min(block.size, place.buffer->extensionSize);
  // No picture is left in the directory, so whatever the block still holds is given up, dead words
  // included.
  block.firstFree = 1;
  block.dead = 0;
  block.leastFree = block.freeWords();
  shrinkBlock(block.number, block.size);
}

// The open picture moves to a larger block with all that was stored of it.
int moveOn() {
  PictureState& picture = KRNSTA.picture;
  const BlockPlace old = placeOf(picture.currentBuffer);
  if (picture.firstWord == 0 || !old.block || !canBeExtended(*old.buffer)) return -1;
  const StoredPicture from = {picture.currentBuffer, picture.firstWord};
  const int length = from.word(pictureLength);
  old.block->first.erase(directoryKey(from.slot(), from.number()));
  BufferBlock* const block = BUFEXT(*old.buffer, length);
  if (!block) return -1;
  // Copied before giveSegment, which reads the header in the new block, and before giveBack, which
  // may shrink the old one.
  std::copy_n(wordBlock(from.block).begin() + from.first - 1, length,
              wordBlock(block->number).begin() + block->firstFree - 1);
  giveSegment(*block, length);
  // Found again by its number, because BUFEXT has added to the list that old.block points into.
  giveBack(placeOf(from.block));
  SNDFUN(6, DriverFunction::takeBuffer);
  return 0;
}

int libraryOperation(BufferOperation operation, int argument) {
  switch (operation) {
    case beginStoring:
      return G1LIB(1, argument);
    case endStoring:
      return G1LIB(2, argument);
    case deleteStored:
      return G1LIB(3, argument);
    case continueStoring:
      return G1LIB(4, argument);
    default:
      return 0;
  }
}

}  // namespace

int MBFMGR(BufferOperation OPERATION, int ARGUMENT) {
  constexpr int onFile = 2;
  if (KRNSTA.picture.bufferSelected == onFile) return libraryOperation(OPERATION, ARGUMENT);
  switch (OPERATION) {
    case beginStoring:
      return begin(ARGUMENT);
    case endStoring:
      end();
      return 0;
    case deleteStored:
      PICDEL(ARGUMENT);
      return 0;
    case deleteOfSlot:
      for (const StoredPicture& picture : storedPictures(ARGUMENT)) forgetPicture(picture);
      return 0;
    case passToRecorder:
      PICREC(ARGUMENT);
      return 0;
    case continueStoring:
      return moveOn();
  }
  return 0;
}

void forgetPicture(const StoredPicture& picture) {
  const BlockPlace place = placeOf(picture.block);
  if (!place.block) return;
  // The key is cleared last, since slot and number are still needed here. The words stay in place,
  // and their length must remain readable for the walk in BUFWLK.
  place.block->first.erase(directoryKey(picture.slot(), picture.number()));
  place.block->dead += picture.word(pictureLength);
  picture.word(pictureKey) = 0;
}

void deletePicturesOfWindow(int slot, int window) {
  for (const StoredPicture& picture : PICTRV(slot, 0, window)) forgetPicture(picture);
}

void ALOBUF(int SIZE, int EXTENSIONSIZE, int EXTENSIONS, int& BUFFER) {
  constexpr int memoryBuffers = 2, largest = 1 << 30;
  if (!ENTCHK(alobuf, EntryState::noPicture)) return;
  PictureState& picture = KRNSTA.picture;
  picture.bufferKind = memoryBuffers;
  checkedArgument(1, SIZE, leastSize, largest);
  checkedArgument(3, EXTENSIONS, 0, largest);
  // Without extensions their size does not matter, and 0 is accepted, as in ALOBUF(500, 0, 0,
  // small).
  if (EXTENSIONS > 0) checkedArgument(2, EXTENSIONSIZE, leastSize, largest);
  std::optional<BufferBlock> block = newBlock(SIZE);
  if (!block) return reportArgument(1, noMemory, SIZE);
  BUFFER = picture.currentBuffer = block->number;
  std::vector<PictureBuffer>& buffers = pictureBuffers();
  // The newest buffer goes to the front and is thereby the selected one.
  buffers.insert(buffers.begin(), PictureBuffer{{std::move(*block)}, EXTENSIONSIZE, EXTENSIONS});
  picture.firstBuffer = BUFFER;
  picture.bufferSelected = 1;
}

void SELBUF(int BUFFER) {
  constexpr int noSuchBuffer = 22;
  if (!ENTCHK(selbuf, EntryState::noPicture)) return;
  std::vector<PictureBuffer>& buffers = pictureBuffers();
  // A buffer is known by the number of its first block; the number of an extension is not found.
  const auto found = std::ranges::find(
      buffers, BUFFER, [](const PictureBuffer& buffer) { return buffer.blocks.front().number; });
  if (found == buffers.end()) return reportArgument(1, noSuchBuffer, buffers.empty() ? 0 : BUFFER);
  // Brings the buffer to the front and keeps the order of the others: of 1, 2, 3 selecting 3 makes
  // 3, 1, 2.
  std::rotate(buffers.begin(), found, found + 1);
  KRNSTA.picture.firstBuffer = KRNSTA.picture.currentBuffer = BUFFER;
  KRNSTA.picture.bufferSelected = 1;
}

void DATBUF(std::span<int> VALUES) {
  constexpr int illegalArgument = 112, noCurrentBuffer = 32;
  if (!ENTCHK(datbuf, EntryState::noPicture)) return;
  if (VALUES.empty()) return reportArgument(2, illegalArgument, 0);
  const BlockPlace current = placeOf(KRNSTA.picture.currentBuffer);
  if (!current.buffer) return ERRREC(noCurrentBuffer, 0);
  // Closes the gaps first, so that the words of deleted pictures are told as free.
  for (BufferBlock& block : current.buffer->blocks) BUFWLK(block);
  BufferBlock& block = current.buffer->blocks.front();
  const int free = block.freeWords();
  // Free room, least room and size are those of the first block alone; the last value counts the
  // extensions.
  const std::array told = {free, std::min(block.leastFree, free), block.size,
                           static_cast<int>(current.buffer->blocks.size()) - 1};
  std::copy_n(told.begin(), std::min(told.size(), VALUES.size()), VALUES.begin());
  // Once told, the least room is measured anew from here; a caller who asks for one value only
  // does not reset it.
  if (VALUES.size() > 1) block.leastFree = free;
}

}  // namespace quandel
