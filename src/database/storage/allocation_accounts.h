// allocation_accounts.h: which parts of each data base file are in use.
#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "database/storage/file_positions.h"
#include "database/storage/free_areas.h"

namespace quandel {

// What the file's head tells of it, and the list of free areas (stored_free_areas.h).
struct AllocationAccount {
  std::int64_t state = 0;  // 0 none, 1 in memory only, 2 also in the file, 3 write-protected
  std::int64_t ISAV = 0;   // half-word of the file head where the ten words stand
  std::int64_t IPL1 = 0;   // the tail that was never used, up to IPL2
  std::int64_t IPL2 = 0;
  std::int64_t IPLU = 0;   // no new area is placed below
  std::int64_t IPRFI = 0;  // a block number, kept for the file's head
  FreeAreaList freeAreas;
  std::int64_t listEnd = 0;  // of the list of free areas, when that stands behind everything
};
struct AllocationAccounts {
  std::vector<AllocationAccount> files;  // [0] is data base file 1
  // Accounts are numbered as if their lists stood in blocks of this many words.
  std::int64_t blockWords = 0;
  std::int64_t nextBlock = 0;              // the IPRFI of the next account
  std::array<bool, 3> shortageReported{};  // by IAMS03, IAMD03, IAMI03
};
extern AllocationAccounts ACCOUNTS;

void ALOP03(std::int64_t NWR, std::span<const std::int64_t> MMDFU,
            std::span<const std::int64_t> ISIZ);
void ALRE03(std::int64_t NWR, std::span<const std::int64_t> MMDFU,
            std::span<const std::int64_t> ISIZ);
// Creates or re-reads the account when a file is opened; IPT moves behind its packet in the head.
void ALMD03(std::int64_t IFILE, std::int64_t NWR, std::int64_t IUNIT, std::int64_t& ISIZ,
            std::string_view STATUS, HalfWordPosition& IPT);
void DALA03(std::int64_t IFILE);  // prints the account
AllocationAccount withoutFreeAreas(const AllocationAccount& account);
// Writes the account into the head, with the largest free area, when the account is kept there.
void storeAccount(std::int64_t fileNumber);
// A file that was closed has no account: the next one under its number may keep none.
void forgetAccount(std::int64_t file);

// The account of a file, null when its number has none. Its state may still be 0.
AllocationAccount* allocationAccount(std::int64_t file);
// The words of its areas that are in use, also in its extensions; 0 without an account.
std::int64_t wordsInUse(std::int64_t file);
// The entries that one block of the list holds.
std::int64_t entriesPerBlock();

}  // namespace quandel
