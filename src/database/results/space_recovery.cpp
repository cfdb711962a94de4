/*
 * Finds the parts of a data base file that nothing refers to and gives them back to the storage
 * layer. UsedAreas walks from the file head through the saved superelements to their tables and
 * records, then adds what the groups and record chunks in memory hold. recoverSpace adds the areas
 * that are free already and releases the gaps between all of these. One area missed by the walk
 * would be released while in use, so the walk gives up at the first thing it cannot follow, and
 * then nothing is released.
 */
#include "database/results/space_recovery.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <unordered_set>
#include <utility>
#include <vector>

#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/record_space.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/superelement_stores.h"
#include "database/storage/allocation_accounts.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/space_allocation.h"
#include "database/storage/storage_parameters.h"

namespace quandel {
namespace {

// The areas of a file that are in use, in file words. Areas that follow each other are one.
class UsedAreas {
 public:
  explicit UsedAreas(std::int64_t file) : file_(file) {}

  // False when the file holds something that cannot be followed to its end.
  bool findAll() {
    if (!addHead() || readKeys(file_).state != HeadState::Good) return false;
    for (const SuperelementKey& key : readKeys(file_).keys) {
      if (!addSuperelement(key.store)) return false;
    }
    // Groups in memory come after the saved ones, because walked_ must be filled by then. A group
    // whose header is unchanged and was walked in the file needs no second pass; any other has its
    // records followed through the table in memory.
    for (DataGroup& group : DATAGROUPS.groups) {
      if (group.name.empty() || group.IFTAB != file_) continue;
      const bool isSaved = !group.headerChanged && walked_.contains(group.header.value);
      if (!isSaved && !addRecords(group)) return false;
    }
    if (RECORDCHUNKS.file == file_) {
      // The unused rest of a chunk counts as used: memory still points into it, so it must not be
      // given back.
      for (const auto& chunk : RECORDCHUNKS.chunks) addHalfWords(chunk.next, chunk.left);
    }
    return true;
  }

  // END is the first word behind the area. Only an area that directly follows the one added last
  // is merged; others may overlap or come in any order, which gaps allows for.
  void add(FreeArea area) {
    if (area.length() <= 0) return;
    if (!areas_.empty() && areas_.back().END == area.START) {
      areas_.back().END = area.END;
    } else {
      areas_.push_back(area);
    }
  }

  // What lies between them in this part of the file.
  std::vector<FreeArea> gaps(FreeArea part) {
    // Sorting lets one pass do, with part.START moving behind all areas seen so far. For the part
    // 10 to 100 and the areas 10-30, 25-40 and 60-70, the gaps are 40-60 and 70-100.
    std::ranges::sort(areas_, {}, &FreeArea::START);
    std::vector<FreeArea> gaps;
    for (const FreeArea& area : areas_) {
      if (area.START > part.START) gaps.push_back({part.START, std::min(area.START, part.END)});
      part.START = std::max(part.START, area.END);
      if (part.START >= part.END) return gaps;
    }
    gaps.push_back(part);
    return gaps;
  }

 private:
  void addHalfWords(HalfWordPosition start, std::int64_t count) {
    // Rounds outwards to whole words: a word of which only one half is used must stay. The last
    // half word is at start + count - 1, and the 1 added makes the end exclusive.
    if (count > 0) add({wordOf(start).value, wordOf(start + (count - 1)).value + 1});
  }

  bool addHead() {
    const HeadChain chain = readHeadChain(file_);
    constexpr std::array<std::string_view, 5> known = {"DARVIK", "FILENAME", "ALLOCATE", "RESULTS",
                                                       "EXTEND"};
    for (const HeadPacket& packet : chain.packets) {
      if (packet.keyword != "IEXT") {
        // An unknown packet might lead to areas of its own, so it stops the recovery. Of the
        // accepted packets, only IEXT has a block with an area to add.
        if (std::ranges::find(known, packet.keyword) == known.end()) return false;
        continue;
      }
      std::vector<std::int32_t> block;
      if (!readHeadBlock(file_, packet, block) || block.size() < 5) return false;
      addHalfWords(HalfWordPosition(wideField(block, 3)), block[4]);
    }
    return chain.complete && chain.last.keyword == "IEND";
  }

  // A table must stand behind its header: else nobody knows what was taken with it.
  bool addTable(IntegerPosition at, const TableHeader& header) {
    if (header.IPTAB - at != headerLength(header.code, header.allocated)) return false;
    add({at.value, at.value + tableAreaLength(header.code, header.allocated)});
    return true;
  }

  bool addSuperelement(IntegerPosition store) {
    TableHeader header;
    std::vector<std::int64_t> groups;
    if (!readStore(file_, store, groups) ||
        readTableHeader(file_, store, header) != HeaderState::Good || !addTable(store, header))
      return false;
    return std::ranges::all_of(groups, [&](std::int64_t group) {
      // A group that several superelements share is walked only once; insert reports whether it is
      // new.
      return !walked_.insert(group).second || addStoredGroup(IntegerPosition(group));
    });
  }

  bool addStoredGroup(IntegerPosition at) {
    TableHeader header;
    if (readTableHeader(file_, at, header) != HeaderState::Good || !addTable(at, header))
      return false;
    // A temporary group stands in for the stored one, so that addRecords can serve both and the
    // groups in memory stay untouched.
    DataGroup group;
    group.name = header.name;
    group.IFTAB = file_;
    useStoredTable(group, at, header);
    return addRecords(group);
  }

  bool addRecords(DataGroup& group) {
    const std::int64_t link = linkLength(group);
    for (std::int64_t entry = 0; (entry = nextFilledEntry(group, entry + 1)) != 0;) {
      std::int64_t record = readEntry(group, entry);
      while (record > 0) {
        std::array<double, 1> first{};
        if (!readNumbers(group, record, 1, std::span<double>(first))) return false;
        // The first number of a record is its length. Anything below 1 cannot be a record, and the
        // walk ends.
        const std::int64_t length = nearestInteger(first[0]);
        if (length < 1) return false;
        // Positions of double groups count in words, those of the others in half words. The link
        // in front of a record belongs to its area.
        if (group.isDouble()) {
          add({record - link, record + length});
        } else {
          addHalfWords(HalfWordPosition(record - link), link + length);
        }
        record = link == 0 ? 0 : nextInChain(group, record);
      }
      if (record < 0) return false;
    }
    // A failed read can look like the end of the table, so the flag decides whether the loop
    // really saw everything.
    return !storageFailed();
  }

  std::int64_t file_;
  std::vector<FreeArea> areas_;
  std::unordered_set<std::int64_t> walked_;  // headers of stored groups
};

}  // namespace

void recoverSpace() {
  ResultFileSlot& file = outputFile();
  // The mark is cleared as soon as it is read, even if a later condition prevents the recovery.
  // The next attempt then waits for another replacement.
  if (!file.isDataBase() || !std::exchange(file.hasReplacedData, false) || storageFailed()) return;
  const std::int64_t IFILE = file.unit;
  const AllocationAccount* account = allocationAccount(IFILE);
  // Older files count in other units, and files with sectors round their areas up.
  if (account == nullptr || account->IPL2 <= 0 || MDIP02(IFILE) == 1 || MDPR02(IFILE) != 1 ||
      std::abs(NWSI02(IFILE)) != 1)
    return;

  UsedAreas used(IFILE);
  const bool isKnown = used.findAll();
  // A failed walk only means that nothing is recovered; its flag must not look like an error to
  // the caller.
  clearStorageError();
  if (!isKnown) return;
  // Areas that are free already count as used here, or they would be given back a second time.
  for (const FreeArea& free : account->freeAreas.sorted()) used.add(free);
  for (const FreeArea& area : used.gaps({account->IPLU, account->IPL1})) {
    REMI03(IFILE, IntegerPosition(area.START), area.length());
    // Clearing the flag each time keeps one failed release from affecting the next or reaching the
    // caller.
    clearStorageError();
  }
}

}  // namespace quandel
