/*
 * Keeps blocks of 32-bit words under numbers from 1 on. A freed block stays in the list as an
 * empty one, so its number is not given out again. Access goes through wordBlock, which answers an
 * empty span for a wrong or freed number, and partOf cuts each transfer to what the block holds.
 */
#include "graphics/drivers/contract/word_blocks.h"

#include <algorithm>
#include <cstddef>
#include <new>
#include <vector>

namespace quandel {
namespace {

struct WordBlocks {
  std::vector<std::vector<std::int32_t>> blocks;  // [number - 1]
};
WordBlocks wordBlocks;

// The part of a block that `count` words from `word` on cover.
std::span<std::int32_t> partOf(int block, int word, std::size_t count) {
  const std::span<std::int32_t> words = wordBlock(block);
  if (word < 1 || static_cast<std::size_t>(word) > words.size()) return {};
  const std::span<std::int32_t> rest = words.subspan(static_cast<std::size_t>(word) - 1);
  // Of a block of 10 words, 5 from word 8 on give the 3 that exist.
  return rest.first(std::min(rest.size(), count));
}

}  // namespace

int WRDALO(int WORDS) {
  if (WORDS < 1) return 0;
  try {
    // The new words are all 0. When memory runs out the list stays as it was, and the answer 0 is
    // no block's number.
    wordBlocks.blocks.emplace_back(static_cast<std::size_t>(WORDS));
  } catch (const std::bad_alloc&) {
    return 0;
  }
  return static_cast<int>(wordBlocks.blocks.size());
}

void FreeBlock(int BLOCK) {
  if (!wordBlock(BLOCK).empty()) wordBlocks.blocks[BLOCK - 1] = {};
}

void shrinkBlock(int block, int wordCount) {
  const std::span<const std::int32_t> words = wordBlock(block);
  if (wordCount < 1 || words.size() <= static_cast<std::size_t>(wordCount)) return;
  // The words are copied into a new vector before the old one goes, so spans taken earlier no
  // longer hold.
  wordBlocks.blocks[block - 1] = {words.begin(), words.begin() + wordCount};
}

void freeAllBlocks() {
  for (std::vector<std::int32_t>& block : wordBlocks.blocks) block = {};
}

std::span<std::int32_t> wordBlock(int block) {
  if (block < 1 || static_cast<std::size_t>(block) > wordBlocks.blocks.size()) return {};
  // The span outlives later WRDALO calls, which move the vectors but not their words. Freeing or
  // shrinking the block ends it.
  return wordBlocks.blocks[block - 1];
}

void writeWords(int block, int word, std::span<const std::int32_t> array) {
  const std::span<std::int32_t> target = partOf(block, word, array.size());
  std::copy_n(array.begin(), target.size(), target.begin());
}

void readWords(int block, int word, std::span<std::int32_t> array) {
  // What the block does not cover is left unchanged in the array.
  std::ranges::copy(partOf(block, word, array.size()), array.begin());
}

}  // namespace quandel
