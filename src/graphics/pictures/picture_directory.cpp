#include "graphics/pictures/picture_directory.h"

#include <algorithm>

#include "graphics/kernel/kernel_state.h"

namespace quandel {

namespace {

struct PictureBuffers {
  std::vector<PictureBuffer> chain;
};
PictureBuffers PICBUF;

}  // namespace

// PLOV and the end of the library forget the buffers through the kernel's state.
std::vector<PictureBuffer>& pictureBuffers() {
  if (KRNSTA.picture.firstBuffer == 0) PICBUF.chain.clear();
  return PICBUF.chain;
}

// The header and the directory count as 76 words, and as 53 more for each further node of 24
// entries; a full node is split in halves.
int BufferBlock::directoryWords() const {
  constexpr int whenEmpty = 76, node = 53, entries = 24, half = entries / 2;
  const int pictures = static_cast<int>(first.size());
  if (pictures <= entries) return whenEmpty;
  return whenEmpty + node * (2 + (pictures - entries - 1) / half);
}

void BufferBlock::noteFreeWords() { leastFree = std::min(leastFree, freeWords()); }

StoredPicture DIRFND(int SLOT, int PICTURE) {
  const int key = directoryKey(SLOT, PICTURE);
  for (const PictureBuffer& buffer : pictureBuffers()) {
    for (const BufferBlock& block : buffer.blocks) {
      if (const auto found = block.first.find(key); found != block.first.end()) {
        return {block.number, found->second};
      }
    }
  }
  return {};
}

std::vector<StoredPicture> storedPictures(int slot) {
  std::vector<StoredPicture> pictures;
  for (const PictureBuffer& buffer : pictureBuffers()) {
    for (const BufferBlock& block : buffer.blocks) {
      const auto end = block.first.lower_bound(directoryKey(slot, 1 << 28));
      for (auto at = block.first.lower_bound(directoryKey(slot, 0)); at != end; ++at) {
        pictures.push_back({block.number, at->second});
      }
    }
  }
  return pictures;
}

}  // namespace quandel
