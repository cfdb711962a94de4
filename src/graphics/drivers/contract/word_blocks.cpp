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
  return rest.first(std::min(rest.size(), count));
}

}  // namespace

int WRDALO(int WORDS) {
  if (WORDS < 1) return 0;
  try {
    wordBlocks.blocks.emplace_back(static_cast<std::size_t>(WORDS));
  } catch (const std::bad_alloc&) {
    return 0;
  }
  return static_cast<int>(wordBlocks.blocks.size());
}

void FreeBlock(int BLOCK) {
  if (!wordBlock(BLOCK).empty()) wordBlocks.blocks[BLOCK - 1] = {};
}

void shrinkBlock(int BLOCK, int WORDS) {
  const std::span<const std::int32_t> words = wordBlock(BLOCK);
  if (WORDS < 1 || words.size() <= static_cast<std::size_t>(WORDS)) return;
  wordBlocks.blocks[BLOCK - 1] = {words.begin(), words.begin() + WORDS};
}

void freeAllBlocks() {
  for (std::vector<std::int32_t>& block : wordBlocks.blocks) block = {};
}

std::span<std::int32_t> wordBlock(int BLOCK) {
  if (BLOCK < 1 || static_cast<std::size_t>(BLOCK) > wordBlocks.blocks.size()) return {};
  return wordBlocks.blocks[BLOCK - 1];
}

void writeWords(int BLOCK, int WORD, std::span<const std::int32_t> ARRAY) {
  const std::span<std::int32_t> target = partOf(BLOCK, WORD, ARRAY.size());
  std::copy_n(ARRAY.begin(), target.size(), target.begin());
}

void readWords(int BLOCK, int WORD, std::span<std::int32_t> ARRAY) {
  std::ranges::copy(partOf(BLOCK, WORD, ARRAY.size()), ARRAY.begin());
}

}  // namespace quandel
