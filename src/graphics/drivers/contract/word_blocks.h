// word_blocks.h: blocks of memory for pictures, by number from 1; their words count from 1.
#pragma once
#include <cstdint>
#include <span>

namespace quandel {

int WRDALO(int WORDS);                       // a new block of zeros; 0 when there is no memory
void FreeBlock(int BLOCK);                   // its number is not used again
void shrinkBlock(int block, int wordCount);  // what lies behind them goes
void freeAllBlocks();
std::span<std::int32_t> wordBlock(int block);  // empty when there is no such block
// Moves words between a block, from `word` on, and the array. What lies outside the block stays.
void writeWords(int block, int word, std::span<const std::int32_t> array);
void readWords(int block, int word, std::span<std::int32_t> array);

}  // namespace quandel
