// picture_store.h: how kept pictures lie in memory. No file holds them.
//
// A buffer is a chain of word blocks (kernel/word_blocks.h), each with a header, pictures growing
// upwards, and a directory at its top. Blocks go by their numbers, words count from 1.
#pragma once
#include <cstdint>

namespace quandel {

// Words of a picture, from its first word f on. Order values of 16 bits follow from f + 6, signed
// where they are coordinates or reals.
enum PictureWord {
  pictureLength = 0,    // while it is open: the words it may use
  pictureKey = 1,       // number (28 bits), slot - 1 (2 bits), visible, detectable; 0: deleted
  pictureWindow = 2,    // device window
  picturePriority = 3,  // 0 to 32767
  pictureOffsetX = 4,
  pictureOffsetY = 5,
  pictureOrders = 6,
};
inline constexpr std::uint32_t visiblePicture = 1U << 30, detectablePicture = 1U << 31;
inline constexpr int unitsOfViewport = 8192;  // coordinates are stored in these parts of the unit

// Words of a block.
enum BlockWord {
  blockChain = 1,  // next older buffer; in an extension the first block of its buffer
  blockFree = 2,   // first free word, which holds the size of the free area
  blockSize = 3,
  blockLeastFree = 4,
  blockDead = 5,       // words of deleted pictures
  blockExtension = 6,  // its number as an extension; in a first block minus the most allowed
  blockNext = 7,       // next extension of the buffer
  blockExtensionSize = 8,
  blockPictures = 9,  // where the first picture begins
};
inline constexpr int blockEndMark = 12345;

struct StoredPicture {
  int block = 0;
  int first = 0;  // word f; 0: not found
};

}  // namespace quandel
