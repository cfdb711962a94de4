#include "database/storage/stored_free_areas.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <span>
#include <vector>

#include "database/storage/allocation_accounts.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/space_allocation.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/word_checksum.h"
#include "database/storage/word_transfer.h"

namespace quandel {
namespace {

// The list begins with these words, behind the room for packets.
enum ListWord : std::size_t {
  listMarkWord,
  listNumberWord,
  countWord,
  positionWord,
  checksumWord,
  listHeadChecksumWord
};
constexpr std::int64_t listHead = 6;
using ListHead = std::array<std::int64_t, listHead>;
constexpr std::int64_t listMark = 0x5341455241455246;  // "FREAREAS" in the order of the bytes
constexpr IntegerPosition listPosition(firstHeadArea / 2 + 1);

// The account, when the file can have a list: its words must be those of this system's files, and
// an empty one ends in front of it.
AllocationAccount* listedAccount(std::int64_t fileNumber) {
  const MdFileEntry* file = mdFile(fileNumber);
  AllocationAccount* account = allocationAccount(fileNumber);
  const bool isUsual =
      DHSPAR.IERR >= 0 && file != nullptr && account != nullptr && account->state == 2 &&
      file->saving.isKept && file->saving.number != 0 && file->integerType() == 2 &&
      std::abs(file->sectorSize) == 1 && file->endOfData > listPosition.value + listHead &&
      account->IPLU > listPosition.value + listHead && account->IPLU <= DHSPAR.NWR + 1;
  return isUsual ? account : nullptr;
}

// Of the areas, and of what the head tells of them: programs that know neither the list nor numbers
// of savings change that.
std::int64_t checksumOf(std::vector<std::int64_t> words, const AllocationAccount& account) {
  const FreeArea largest = account.freeAreas.largest();
  words.insert(words.end(), {largest.START, largest.END, account.IPL1});
  return static_cast<std::int64_t>(wordChecksum(words));
}

std::int64_t headChecksum(const ListHead& head) {
  return static_cast<std::int64_t>(wordChecksum(std::span(head).first(listHeadChecksumWord)));
}

bool readListWords(std::int64_t file, IntegerPosition at, std::span<std::int64_t> words) {
  MARI02(file, at, std::ssize(words), words);
  return DHSPAR.IERR >= 0;
}

// START and END of all free areas, from the lowest on.
std::vector<std::int64_t> listedWords(const AllocationAccount& account) {
  std::vector<std::int64_t> words;
  for (const FreeArea& area : account.freeAreas.sorted())
    words.insert(words.end(), {area.START, area.END});
  return words;
}

}  // namespace

void storeFreeAreas(std::int64_t file) {
  AllocationAccount* account = listedAccount(file);
  ListHead head{};
  if (account != nullptr) account->listEnd = 0;
  if (account == nullptr || account->freeAreas.count() < 2 ||
      !readListWords(file, listPosition, head) ||
      (head[listMarkWord] != listMark && head != ListHead{}))  // something else stands there
    return;

  std::vector<std::int64_t> words = listedWords(*account);
  IntegerPosition at = listPosition + listHead;
  if (at.value + std::ssize(words) > account->IPLU) {
    // A long list stands behind everything, in words that stay free.
    at = IntegerPosition(account->IPL1);
    if (at.value + std::ssize(words) > account->IPL2) return;
    account->listEnd = at.value + std::ssize(words);
  }
  head = {listMark, mdFile(file)->saving.number, std::ssize(words) / 2, at.value};
  head[checksumWord] = checksumOf(words, *account);
  head[listHeadChecksumWord] = headChecksum(head);
  MAWI02(file, at, std::ssize(words), words);
  IntegerPosition start = listPosition;
  MAWI02(file, start, listHead, head);
}

std::int64_t lastWordInUse(std::int64_t fileNumber) {
  const MdFileEntry& file = *mdFile(fileNumber);
  const AllocationAccount* account = listedAccount(fileNumber);
  if (account == nullptr || file.extensionLink > 0) return file.endOfData;
  const std::int64_t last = std::max({DHSPAR.NWR, account->IPL1 - 1, account->listEnd - 1});
  return std::min(last, file.endOfData);
}

void takeStoredFreeAreas(std::int64_t file) {
  AllocationAccount* account = listedAccount(file);
  ListHead head{};
  if (account == nullptr || !readListWords(file, listPosition, head) ||
      head[listMarkWord] != listMark || head[listHeadChecksumWord] != headChecksum(head) ||
      head[listNumberWord] != mdFile(file)->saving.number || head[countWord] < 1 ||
      head[countWord] >= account->IPL1)  // each has a word at least
    return;
  std::vector<std::int64_t> words(2 * head[countWord]);
  const bool isRead = readListWords(file, IntegerPosition(head[positionWord]), words);
  DHSPAR.IERR = std::max<std::int64_t>(DHSPAR.IERR, 0);  // without the list all else is there
  if (!isRead || head[checksumWord] != checksumOf(words, *account) ||
      std::ranges::adjacent_find(words, std::greater_equal<>()) != words.end() ||
      words.front() < 1 || words.back() >= account->IPL1)
    return;
  account->freeAreas.clear(account->IPLU);
  for (std::size_t i = words.size(); i > 0; i -= 2) ADFR03(file, words[i - 2], words[i - 1]);
}

}  // namespace quandel
