// picture_directory.h: the picture buffers, and how a kept picture is found by slot and number.
#pragma once
#include <map>
#include <vector>

#include "graphics/pictures/picture_store.h"

namespace quandel {

// A word block with pictures one after the other.
struct BufferBlock {
  int number = 0;  // of the word block; the first one names its buffer
  int size = 0;    // words, of which the pictures get what the directory leaves
  int firstFree = 1;
  int dead = 0;              // words of deleted pictures
  int leastFree = 0;         // fewest free words since DATBUF told them
  std::map<int, int> first;  // the first word of each picture, by slot and number

  int directoryWords() const;
  int freeWords() const { return size - directoryWords() - (firstFree - 1); }
  void noteFreeWords();
};

struct PictureBuffer {
  std::vector<BufferBlock> blocks;  // the first one, then its extensions
  int extensionSize = 0, mostExtensions = 0;
};

// The buffer made or selected last comes first.
std::vector<PictureBuffer>& pictureBuffers();

// By slot, then by picture number.
constexpr int directoryKey(int slot, int picture) { return (slot - 1) * (1 << 28) + picture; }

StoredPicture DIRFND(int SLOT, int PICTURE);
// All pictures of a slot, block by block, by rising numbers.
std::vector<StoredPicture> storedPictures(int slot);

}  // namespace quandel
