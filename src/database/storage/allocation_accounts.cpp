/*
 * Keeps an allocation account for each MD-file in memory and carries it to and from an "ALLOCATE"
 * packet in the file's head. ALOP03 creates the accounts and must run first; before it
 * allocationAccount finds none. ALMD03 then opens, takes over or restarts one by the file's
 * status, ALRE03 changes sizes, and storeAccount writes a changed account back. ACCOUNTS is shared
 * by all of them, and a negative error flag in DHSPAR makes the main entry points return early.
 */
#include "database/storage/allocation_accounts.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "database/storage/error_reports.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/word_transfer.h"

namespace quandel {

// Within this code `nextBlock` is set by ALOP03 and afterwards moves only in takeBlock.
AllocationAccounts ACCOUNTS;

namespace {

constexpr std::size_t accountWords = 10;
constexpr std::int64_t keywordAndLength = 4;  // half-words in front of the account in its packet
using AccountWords = std::array<std::int64_t, accountWords>;

// The file's head has one free area, IPSL1 to IPSL2: the largest.
AccountWords wordsOf(const AllocationAccount& account) {
  // Other free areas are not among the stored words, so an account that is read back starts with
  // at most one.
  const FreeArea largest = account.freeAreas.largest();
  return {account.state, account.ISAV, largest.START, largest.END, account.IPL1,
          account.IPL2,  account.IPLU, account.IPRFI, 0,           0};
}

// The order of the words must agree with wordsOf.
AllocationAccount accountOf(const AccountWords& words) {
  AllocationAccount account;
  account.state = words[0];
  account.ISAV = words[1];
  account.IPL1 = words[4];
  account.IPL2 = words[5];
  account.IPLU = words[6];
  account.IPRFI = words[7];
  account.freeAreas.clear(account.IPLU);
  // An area that is empty or has no start is left out, so a full file gets a list without this
  // entry.
  if (words[2] > 0 && words[2] < words[3]) account.freeAreas.add({words[2], words[3]});
  return account;
}

// Words 3 to 7 are positions, which a file of integer type 1 holds as half-word positions.
bool isPosition(std::size_t word) { return word >= 3 && word <= 7; }

// A file of integer type 1 takes 10 values, others take 20 half-words, two for each word.
std::vector<std::int32_t> storedForm(const AccountWords& words, std::int64_t integerType) {
  std::vector<std::int32_t> stored;
  if (integerType != 1) {
    stored.resize(2 * accountWords);
    for (std::size_t word = 1; word <= accountWords; ++word) {
      setWideField(stored, 2 * word - 1, words[word - 1]);
    }
    return stored;
  }
  constexpr std::int64_t most = std::numeric_limits<std::int32_t>::max();
  for (std::size_t word = 1; word <= accountWords; ++word) {
    const std::int64_t value = words[word - 1];
    // Word 5 begins at half-word 9, and readAccount turns it back as (9 + 1) / 2 = 5. Word
    // position 1073741824 is the last that fits, giving 2147483647; larger ones are held at that
    // limit.
    const std::int64_t shown = isPosition(word) && value <= most ? 2 * value - 1 : value;
    stored.push_back(static_cast<std::int32_t>(std::clamp(shown, -most, most)));
  }
  return stored;
}

// The account in an "ALLOCATE" packet; its state is 0 when there is none that can be used.
AllocationAccount readAccount(std::int64_t file, const HeadPacket& packet) {
  std::vector<std::int32_t> block;
  const std::int64_t integerType = mdFile(file)->integerType();
  // One element stands in front of the account in the block. Hence the 1 here, and hence wide
  // fields start at 2 * word when read but at 2 * word - 1 in storedForm.
  const std::size_t size = 1 + accountWords * (integerType == 1 ? 1 : 2);
  if (!readHeadBlock(file, packet, block) || block.size() < size) return {};
  AccountWords words;
  for (std::size_t word = 1; word <= accountWords; ++word) {
    if (integerType != 1) {
      words[word - 1] = wideField(block, 2 * word);
    } else {
      const std::int64_t value = block[word];
      words[word - 1] = isPosition(word) ? (value + 1) / 2 : value;
    }
  }
  AllocationAccount account = accountOf(words);
  // The position follows from where the packet was found, whatever the stored word says.
  account.ISAV = packet.block.value + 1;
  // Areas are placed where these words say, so that a damaged account must not be used.
  const std::int64_t IPSL1 = words[2], IPSL2 = words[3];
  // The free area may be empty but must lie in order and end no later than IPL1; otherwise the
  // answer is an account with state 0.
  const bool possible =
      account.IPLU > 0 && account.IPL1 > 0 && IPSL1 >= 0 && IPSL1 <= IPSL2 && IPSL2 <= account.IPL1;
  return possible ? account : AllocationAccount{};
}

// With 128 words transferred and a size of 1000, IPL1 and IPLU become 129 and IPL2 becomes 1001.
// Both limits thus point one behind the words they count.
AllocationAccount newAccount(std::int64_t state, std::int64_t transferred, std::int64_t size) {
  AllocationAccount account;
  account.state = state;
  account.IPL1 = account.IPLU = transferred + 1;
  account.freeAreas.clear(account.IPLU);
  account.IPL2 = size + 1;
  return account;
}

// Moving `nextBlock` on with each call keeps two accounts from getting the same block.
void takeBlock(AllocationAccount& account) {
  account.IPRFI = ACCOUNTS.nextBlock;
  ACCOUNTS.nextBlock += ACCOUNTS.blockWords;
}

// The file must have an account, as the pointer is used without a test. ALMD03 makes sure of it
// before it calls the helpers, and ALOP03 has just created them.
void keepAccount(std::int64_t file, AllocationAccount account) {
  *allocationAccount(file) = std::move(account);
}

void printForFile(std::int64_t file, std::string_view what) {
  if (DHSPAR.IPSWAL >= 0) ReportLine(5).text("MD-FILE").integer(file, 5).text(what).print();
}

// A new head gets its packet at `point`; the words there are those before the account has a block.
void writeNewAccount(std::int64_t file, std::int64_t transferred, std::int64_t unit,
                     std::int64_t size, std::string_view status, HalfWordPosition& point) {
  // State 2 is for accounts that storeAccount later updates in the file. SCRATCH, UNKNOWN and ANY,
  // or a file without a unit, get state 1, whose account lives on in memory.
  const bool stored = unit > 0 && (status == "NEW" || status == "EMPTY");
  AllocationAccount account = newAccount(stored ? 2 : 1, transferred, size);
  if (stored) {
    HeadPacket first;
    // At the very start of the head, a packet with one of these keywords keeps its place and the
    // account goes behind it.
    if (point.value == 1 && readHeadPacket(file, point, first) &&
        (first.keyword == "DARVIK" || first.keyword == "SCRATCH")) {
      point = first.next();
    }
    // ISAV points at the account itself, 4 half-words behind the start of its packet; storeAccount
    // subtracts the same 4.
    account.ISAV = point.value + keywordAndLength;
  }
  // State 1 is written too when there is a unit, so that a later opening can tell the two kinds
  // apart.
  if (unit > 0) {
    writeHeadPacket(file, point, "ALLOCATE",
                    storedForm(wordsOf(account), mdFile(file)->integerType()));
  }
  // After a failed write no block is used up and the account in memory stays as it was.
  if (DHSPAR.IERR < 0) return;
  takeBlock(account);
  keepAccount(file, std::move(account));
  printForFile(file, " ALLOCATION ACCOUNT OPENED");
}

void takeOverAccount(std::int64_t file, std::int64_t& size, bool readOnly,
                     HalfWordPosition& point) {
  // The state in the head decides what happens, except for reading, which gives state 3 and no
  // block even when no account was found.
  HeadPacket packet;
  AllocationAccount account;
  const bool found = readHeadPacket(file, point, packet) && packet.keyword == "ALLOCATE";
  if (found) {
    account = readAccount(file, packet);
    point = packet.next();
    // For integer type 1 the size in the head replaces the caller's. `size` is a reference, so the
    // caller gets it back: a limit of 1001 gives 1000.
    if (account.state != 0 && mdFile(file)->integerType() == 1) size = std::abs(account.IPL2) - 1;
  }
  DHSPAR.IERR = std::max<std::int64_t>(DHSPAR.IERR, 0);  // a head without an account is no error
  if (readOnly) {
    account.state = 3;
    account.IPRFI = 0;
  } else if (account.state == 2) {
    account.IPL2 = std::abs(size) + 1;
    takeBlock(account);
  } else if (account.state == 1) {
    printForFile(file, " ALLOCATION ACCOUNT OPENED");  // the one in memory stays
    return;
  } else {
    // Without a usable account the file is set to state 0, which the dump calls a Non-Allocation
    // file.
    keepAccount(file, {});
    return;
  }
  keepAccount(file, std::move(account));
  printForFile(file, " ALLOCATION ACCOUNT OPENED");
}

// For state 1 the account in memory goes on and gets the new size; for state 2 the one from the
// head replaces it, with the block number found there. Without an "ALLOCATE" packet the account
// and `point` stay as they are.
void restartAccount(std::int64_t file, std::int64_t size, HalfWordPosition& point) {
  HeadPacket packet;
  if (readHeadPacket(file, point, packet) && packet.keyword == "ALLOCATE") {
    AllocationAccount account = readAccount(file, packet);
    point = packet.next();
    if (account.state == 1) {
      AllocationAccount& kept = *allocationAccount(file);
      kept.IPL2 = size + 1;
      // IPL1 is one behind the last word taken, so the data ends at IPL1 - 1.
      if (kept.state != 2 && kept.IPL1 > 0) mdFile(file)->endOfData = kept.IPL1 - 1;
      printForFile(file, " ALLOCATION ACCOUNT MODIFIED");
    } else if (account.state == 2) {
      account.IPL2 = std::abs(size) + 1;
      keepAccount(file, std::move(account));
      printForFile(file, " ALLOCATION ACCOUNT MODIFIED");
    }
  }
  DHSPAR.IERR = std::max<std::int64_t>(DHSPAR.IERR, 0);
}

}  // namespace

// Gives null for a number outside the table. The pointer holds until ALOP03 replaces the vector.
AllocationAccount* allocationAccount(std::int64_t file) {
  const std::int64_t number = fileNumber(file);
  if (number < 1 || number > std::ssize(ACCOUNTS.files)) return nullptr;
  return &ACCOUNTS.files[number - 1];
}

std::int64_t wordsInUse(std::int64_t file) {
  const AllocationAccount* account = allocationAccount(file);
  if (account == nullptr || account->state == 0) return 0;
  // Starts from all words in front of IPL1 and takes off the free areas inside: with IPL1 at 129
  // and one area of 20 words, 108 are in use.
  std::int64_t words = account->IPL1 - 1;
  for (const FreeArea& area : account->freeAreas.entries()) words -= area.length();
  return words;
}

// An entry takes two words, and two more of the block are set apart: 125 words give 61 entries.
// The lower limit of 1 keeps the loop in DALA03 advancing.
std::int64_t entriesPerBlock() { return std::max<std::int64_t>((ACCOUNTS.blockWords - 2) / 2, 1); }

void ALOP03(std::int64_t NWR, std::span<const std::int64_t> MMDFU,
            std::span<const std::int64_t> ISIZ) {
  if (DHSPAR.IERR < 0) return;
  const std::int64_t blockWords = NWR - 3;
  const std::int64_t NMDF = DHSPAR.NMDF;
  // Both lists are indexed for each MD-file below, so they must be at least as long as the number
  // of files.
  if (blockWords < 4 || NMDF > std::ssize(MMDFU) || NMDF > std::ssize(ISIZ)) {
    endInError("ALOP03", -1);
    return;
  }
  // Drops all earlier accounts, so pointers from allocationAccount must not be kept across this
  // call.
  ACCOUNTS.files = std::vector<AllocationAccount>(NMDF);
  // With blocks of 125 words, 10 arrays and 2 files, the tables need (10 + 20 + 9) / 125 + 1 = 1
  // block, so the first list block begins at word 126.
  ACCOUNTS.blockWords = blockWords;
  // The accounts and the table of first free elements come first, in whole blocks.
  ACCOUNTS.nextBlock = blockWords * ((DHSPAR.NCDA + 10 * NMDF + 9) / blockWords + 1) + 1;
  for (std::int64_t K = 1; K <= NMDF; ++K) {
    const auto i = static_cast<std::size_t>(K - 1);
    // A file without a unit gets state 0 and no block, but keeps its place in the table so that
    // file numbers still match.
    AllocationAccount account = newAccount(MMDFU[i] > 0 ? 1 : 0, NWR, ISIZ[i]);
    if (account.state > 0) takeBlock(account);
    keepAccount(K, std::move(account));
  }
  if (DHSPAR.IPSWAL < 0) return;
  ReportLine(5)
      .text("ALLOCATION ACCOUNT OPENED FOR")
      .integer(DHSPAR.NCDA, 4)
      .text(" CD-ARRAYS")
      .print();
  for (std::int64_t K = 1; K <= NMDF; ++K) {
    if (MMDFU[K - 1] <= 0) continue;
    ReportLine(5).text("ALLOCATION ACCOUNT OPENED FOR MD-FILE NO.").integer(K, 4).print();
  }
}

void ALRE03(std::int64_t NWR, std::span<const std::int64_t> MMDFU,
            std::span<const std::int64_t> ISIZ) {
  if (DHSPAR.IERR < 0 || DHSPAR.NCDA < 10) return;
  // Later blocks follow the new size, while `nextBlock` and the blocks already given out stay
  // where they are.
  ACCOUNTS.blockWords = NWR - 3;
  const std::int64_t NMDF = std::min<std::int64_t>(DHSPAR.NMDF, std::ssize(MMDFU));
  for (std::int64_t K = 1; K <= NMDF; ++K) {
    const auto i = static_cast<std::size_t>(K - 1);
    AllocationAccount* account = allocationAccount(K);
    if (MMDFU[i] <= 0 || account == nullptr) continue;
    // A missing or zero size leaves the old limit.
    if (i < ISIZ.size() && ISIZ[i] > 0) {
      // The size is divided by what MDPR02 answers, at least 1: 1000 with 2 gives a limit of 501.
      account->IPL2 = ISIZ[i] / std::max<std::int64_t>(MDPR02(K), 1) + 1;
    }
    if (DHSPAR.IPSWAL < 0) continue;
    ReportLine(5).text("ALLOCATION ACCOUNT MODIFIED FOR MD-FILE NO.").integer(K, 4).print();
  }
  // Errors raised inside the loop are reported once, after all files were handled.
  if (DHSPAR.IERR < 0) endInError("ALRE03", -1);
}

void ALMD03(std::int64_t IFILE, std::int64_t NWR, std::int64_t IUNIT, std::int64_t& ISIZ,
            std::string_view STATUS, HalfWordPosition& IPT) {
  if (DHSPAR.IERR < 0) return;
  const std::int64_t K = fileNumber(IFILE);
  // The helpers below use both pointers without a test, so a file missing from either table ends
  // here.
  if (allocationAccount(K) == nullptr || mdFile(K) == nullptr) {
    endInError("ALMD03", -1);
  } else if (STATUS == "SCRATCH" || STATUS == "UNKNOWN" || STATUS == "ANY" || STATUS == "NEW" ||
             STATUS == "EMPTY") {
    writeNewAccount(K, NWR, IUNIT, ISIZ, STATUS, IPT);
    if (DHSPAR.IERR < 0) endInError("ALMD03", -1);
  } else if (STATUS == "OLD" || STATUS == "EXTEND" || STATUS == "READ") {
    // READ goes the same way as OLD and EXTEND, with the flag that makes the account read-only.
    takeOverAccount(K, ISIZ, STATUS == "READ", IPT);
  } else if (STATUS == "RESTART") {
    restartAccount(K, ISIZ, IPT);
  } else {
    printBlankLines(1);
    ReportLine(5).text("UNKNOWN FILE STATUS KEYWORD:").text(STATUS).print();
    endInError("ALMD03", -2);
  }
}

// Copies field by field to avoid copying the list of free areas, which can be long; the new list
// starts cleared.
AllocationAccount withoutFreeAreas(const AllocationAccount& account) {
  AllocationAccount alone;
  alone.state = account.state;
  alone.ISAV = account.ISAV;
  alone.IPL1 = account.IPL1;
  alone.IPL2 = account.IPL2;
  alone.IPLU = account.IPLU;
  alone.IPRFI = account.IPRFI;
  alone.freeAreas.clear(account.IPLU);
  return alone;
}

void storeAccount(std::int64_t fileNumber) {
  const AllocationAccount* account = allocationAccount(fileNumber);
  const MdFileEntry* file = mdFile(fileNumber);
  // Only state 2 has a packet to update; accounts that are new in memory, read-only or absent are
  // passed over silently.
  if (DHSPAR.IERR < 0 || account == nullptr || file == nullptr || account->state != 2 ||
      account->ISAV <= 0 || file->lengthLimit <= 0) {
    return;
  }
  HeadPacket packet;  // whatever else may stand there is not to be overwritten
  if (!readHeadPacket(fileNumber, HalfWordPosition(account->ISAV - keywordAndLength), packet) ||
      packet.keyword != "ALLOCATE") {
    return;
  }
  const AccountWords words = wordsOf(*account);
  // The number of the list means nothing to another run: alone it is no change.
  AccountWords there = wordsOf(readAccount(fileNumber, packet));
  // A stored 0, as a new packet has, is left as a difference, so the first call after opening
  // writes the account even if nothing else changed.
  if (there[7] != 0) there[7] = words[7];
  if (DHSPAR.IERR < 0 || there == words) return;
  // The form depends on the file's integer type alone, so the new words cover exactly the old
  // ones.
  const std::vector<std::int32_t> stored = storedForm(words, file->integerType());
  HalfWordPosition at(account->ISAV);
  MAWS02(fileNumber, at, std::ssize(stored), stored);
}

// A default account replaces the old one, so wordsInUse answers 0 from then on; a file without a
// place in the table is ignored.
void forgetAccount(std::int64_t file) {
  if (AllocationAccount* account = allocationAccount(file)) *account = {};
}

void DALA03(std::int64_t IFILE) {
  printBlankLines(1);
  ReportLine(1).text("Dump of allocation account of file").integer(IFILE, 3).print();
  if (DHSPAR.IERR < 0) {
    printBlankLines(1);
    printLine("     Dump is prohibited by the error flag");
    return;
  }
  const AllocationAccount* account = allocationAccount(IFILE);
  if (account == nullptr || account->state <= 0) {
    printBlankLines(1);
    printLine("     This is a Non-Allocation file");
    return;
  }
  const FreeArea largest = account->freeAreas.largest();
  ReportLine(5)
      .text("Main parameters:")
      .text(" ISAV=")
      .integer(account->ISAV, 6)
      .text(" IPSL1=")
      .integer(largest.START, 15)
      .text(" IPSL2=")
      .integer(largest.END, 15)
      .print();
  ReportLine(33)
      .text(" IPL1 =")
      .integer(account->IPL1, 15)
      .text(" IPL2 =")
      .integer(account->IPL2, 15)
      .print();
  ReportLine(21)
      .text(" IPLU=")
      .integer(account->IPLU, 6)
      .text(" IPRFI=")
      .integer(account->IPRFI, 12)
      .print();
  printBlankLines(1);
  printLine("     Internal free areas:   START      LENGTH    DISTANCE");

  // `before` is the end of the preceding area. It starts at 0, so the first distance equals the
  // start of the first area.
  std::int64_t total = 0, count = 0, empty = 0, before = 0;
  bool anyEntry = false;
  const std::span<const FreeArea> entries = account->freeAreas.entries();
  // Goes through the entries in portions of one block, because trailing empty entries are cut off
  // for each block separately.
  const auto perBlock = static_cast<std::size_t>(entriesPerBlock());
  for (std::size_t first = 0; first < entries.size(); first += perBlock) {
    // Empty entries at the end of a block do not count.
    std::span<const FreeArea> block =
        entries.subspan(first, std::min(perBlock, entries.size() - first));
    while (!block.empty() && block.back().START <= 0) block = block.first(block.size() - 1);
    anyEntry = anyEntry || !block.empty();
    for (const FreeArea& area : block) {
      if (area.length() > 0) {
        total += area.length();
        // Lines stop after 999 areas unless IPSWAL is above 2, but the total goes on counting all
        // of them.
        if (++count < 1000 || DHSPAR.IPSWAL > 2) {
          ReportLine(21)
              .integer(area.START, 12)
              .integer(area.length(), 12)
              .integer(area.START - before, 12)
              .print();
        }
      } else {
        // These are empty entries with others behind them in the same block, or ones that have a
        // start but no length.
        ++empty;
      }
      before = area.END;
    }
  }
  // A list whose entries were all cut off counts as having none.
  if (anyEntry) {
    printBlankLines(1);
    ReportLine(5)
        .text("Internal free areas total length:")
        .integer(total, 10)
        .text("   Number of empty entries")
        .integer(empty, 6)
        .print();
  } else {
    ReportLine(26).text("None").print();
  }
}

}  // namespace quandel
