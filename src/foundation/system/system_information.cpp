#include "foundation/system/system_information.h"

#include <cerrno>
#include <new>

#include "platform/file_names.h"
#include "platform/processes.h"

namespace quandel {

namespace {

// The blocks that WordAlloc handed out; handle I stands for block I - 1.
struct WordBlocks {
  struct Block {
    std::vector<std::int32_t> words;
    bool inUse = false;
  };
  std::vector<Block> blocks;
  std::vector<int> free;  // handles that can be given out again
};
WordBlocks WORDBLOCKS;

WordBlocks::Block* blockOf(int handle) {
  if (handle < 1 || handle > static_cast<int>(WORDBLOCKS.blocks.size())) return nullptr;
  WordBlocks::Block& block = WORDBLOCKS.blocks[handle - 1];
  return block.inUse ? &block : nullptr;
}

}  // namespace

void WordAlloc(int N, int& I) {
  I = 0;
  if (N < 0) return;
  try {
    std::vector<std::int32_t> words(static_cast<std::size_t>(N));
    if (WORDBLOCKS.free.empty()) {
      WORDBLOCKS.blocks.emplace_back();
      WORDBLOCKS.free.push_back(static_cast<int>(WORDBLOCKS.blocks.size()));
    }
    const int handle = WORDBLOCKS.free.back();
    WORDBLOCKS.free.pop_back();
    WORDBLOCKS.blocks[handle - 1] = {std::move(words), true};
    I = handle;
  } catch (const std::bad_alloc&) {
  }
}

int WordRealloc(int N, int& I) {
  constexpr int outOfMemory = 9999;
  if (N < 1) {
    WordFree(I);
    return 0;
  }
  WordBlocks::Block* block = blockOf(I);
  if (!block) {
    int handle = 0;
    WordAlloc(N, handle);
    if (handle == 0) return outOfMemory;
    I = handle;
    return 0;
  }
  try {
    block->words.resize(N);
  } catch (const std::bad_alloc&) {
    return outOfMemory;
  }
  return 0;
}

void WordFree(int& I) {
  if (WordBlocks::Block* block = blockOf(I)) {
    *block = {};
    WORDBLOCKS.free.push_back(I);
  }
  I = 0;
}

std::span<std::int32_t> WordBlock(int I) {
  WordBlocks::Block* block = blockOf(I);
  return block ? std::span<std::int32_t>(block->words) : std::span<std::int32_t>();
}

void GetEnvF(std::string_view NAME, std::string& VALUE) {
  constexpr std::size_t longestName = 79;
  VALUE.clear();
  if (NAME.size() <= longestName) VALUE = environmentValue(NAME).value_or("");
}

int RenameFileF(std::string_view OLD, std::string_view NEW) {
  const int failure = renameFile(OLD, NEW);
  if (failure == 0) return 0;
  return failure == ENOENT && !resolveNewFileName(OLD).exists ? 1 : -1;
}

int GetPidF() { return processNumber() & 0x7FFFFFFF; }

void GetComputerF(std::string& TEXT) { TEXT = computerName(); }

void GetCpuTypeF(std::string& TEXT) { TEXT = processorType(); }

void GetAdapterId(int& ID, const std::vector<int>&) {
  // Of the bytes a1 ... a6 of the address the last four count, in the order a4 a3 a6 a5.
  const unsigned long long address = networkAddress().value_or(0);
  const auto byte = [&](int number) {
    return static_cast<int>(address >> (8 * (6 - number)) & 255);
  };
  ID = (byte(4) & 127) << 24 | byte(3) << 16 | byte(6) << 8 | byte(5);
}

void GetOsVersionF(std::string& TEXT) { TEXT = systemVersion(); }

void GetUserF(std::string& TEXT) { TEXT = userName(); }

void GetAcctF(std::string& TEXT) { TEXT.clear(); }

}  // namespace quandel
