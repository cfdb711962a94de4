/*
 * Hands out and takes back areas of data base files. A request in 4-byte elements, values or
 * integers is turned into file words in whole sectors, served from the list of freed areas if one
 * fits and otherwise from the tail, and the first word is turned back into the caller's unit. The
 * state is the account of the file: IPL1 is the first word behind what was handed out, IPL2 the
 * bound the tail may reach. DHSPAR.IERR carries the result; while it is negative the entry points
 * leave the accounts alone, so a caller has to clear it before going on. DHSPAR.IPSWAL decides how
 * much is printed.
 */
#include "database/storage/space_allocation.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <string_view>
#include <utility>

#include "database/storage/allocation_accounts.h"
#include "database/storage/error_reports.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/storage_parameters.h"

namespace quandel {

namespace {

// The value is also the index into ACCOUNTS.shortageReported, so the order matters, and the
// shortage warning of one unit does not silence that of another.
enum class Unit { HalfWord, Value, Integer };

// What differs between IAMS03, IAMD03 and IAMI03, and between their releases.
struct Variant {
  Unit unit;
  std::string_view allocation;
  std::string_view release;
  std::string_view shortage;
  // This text and the next one end the lines of reportNoRoom about the limit and about the largest
  // pointer.
  std::string_view fileSize;
  std::string_view machine;
};
constexpr Variant halfWords{Unit::HalfWord,     "IAMS03",
                            "REMS03",           "   * WARNING from IAMS03 *",
                            "GByte file size.", " on the current version."};
constexpr Variant values{Unit::Value,     "IAMD03",
                         "REMD03",        "   * WARNING from IAMD03 * ",
                         "GB file size.", " on the current processor."};
constexpr Variant integers{Unit::Integer,   "IAMI03",
                           "REMI03",        "   * WARNING from IAMI03 * ",
                           "GB file size.", " on the current processor."};

// Counts and positions are cut down to this before any arithmetic. It is small enough that
// multiplying and rounding up do not overflow, and large enough that a request cut down to it
// still fails against a limit near 2**37.
constexpr std::int64_t beyondAnyFile = std::int64_t{1} << 50;

// File words of an area, in whole sectors.
std::int64_t areaLength(Unit unit, std::int64_t length, std::int64_t wordsPerValue,
                        std::int64_t sector) {
  // The length has to be positive; the callers refuse zero and less before they come here.
  // Divisions round up: 7 half-words give (7 - 1) / 2 + 1 = 4 words.
  length = std::min(length, beyondAnyFile);
  const std::int64_t words = unit == Unit::HalfWord ? (length - 1) / 2 + 1
                             : unit == Unit::Value  ? length * wordsPerValue
                                                    : length;
  // With sectors of 64 words, 129 half-words are 65 words and become 128.
  return sector == 1 ? words : ((words - 1) / sector + 1) * sector;
}

// At least 1, because positions are divided by it.
std::int64_t valueWords(std::int64_t file) { return std::max<std::int64_t>(MDPR02(file), 1); }

// --- the account ----------------------------------------------------------------------------

void enterFreeArea(AllocationAccount& account, FreeArea area) {
  // The number of entries is compared before and after, because adding an area need not lengthen
  // the list. When the list was an exact multiple of a block and has grown, the new entry begins
  // another block, and the number of the next block moves on.
  const std::size_t before = account.freeAreas.entries().size();
  account.freeAreas.add(area);
  const bool grown = account.freeAreas.entries().size() > before;
  if (grown && before > 0 && before % static_cast<std::size_t>(entriesPerBlock()) == 0) {
    ACCOUNTS.nextBlock += ACCOUNTS.blockWords;
  }
}

// The start of an area, 0 when there is no room below `limit`.
std::int64_t takeFromTail(AllocationAccount& account, std::int64_t length, std::int64_t limit) {
  // Areas are half-open, so the new tail may be equal to `limit` but not beyond it. The check
  // comes before any change, which lets a caller try again elsewhere after a 0.
  if (limit - length < std::max(account.IPL1, account.IPLU)) return 0;
  if (account.IPL1 < account.IPLU) {  // what lies below the bound is free, but not for new areas
    enterFreeArea(account, account.freeAreas.joinNeighbours({account.IPL1, account.IPLU}));
    account.IPL1 = account.IPLU;
  }
  // At least IPLU by now, since the gap below it was closed above.
  const std::int64_t start = account.IPL1;
  account.IPL1 += length;
  return start;
}

// The start of an area, one that was in use before if there is any; 0 when there is no room.
std::int64_t takeArea(AllocationAccount& account, std::int64_t length, std::int64_t limit) {
  // `limit` holds for the tail alone. A freed area is used wherever it lies, even above the 80
  // percent that a request open to other files may fill.
  const std::int64_t start = account.freeAreas.take(length);
  return start > 0 ? start : takeFromTail(account, length, limit);
}

// False, and nothing changed, when some of the area is not in use.
bool giveBack(AllocationAccount& account, FreeArea area) {
  // Both checks have to come before joinNeighbours, which takes the adjoining entries out of the
  // list; a refusal after it would lose them.
  if (area.END > account.IPL1 || account.freeAreas.overlaps(area)) return false;
  area = account.freeAreas.joinNeighbours(area);
  // An area that ends at the tail is not listed but lowers the tail, together with the free
  // neighbour in front of it. With the tail at 1095 and 1075 to 1084 free, giving back 1085 to
  // 1094 sets IPL1 to 1075. So no listed area touches the tail after a release.
  if (area.END == account.IPL1) {
    account.IPL1 = area.START;
  } else {
    enterFreeArea(account, area);
  }
  return true;
}

// --- allocation -----------------------------------------------------------------------------

void dumpAfterFailure(const ReportLine& announcement, std::int64_t file) {
  // The dump runs with a cleared flag, and the code of the failure is put back afterwards for the
  // caller.
  const std::int64_t code = std::exchange(DHSPAR.IERR, 0);
  announcement.print();
  DALA03(file);
  DHSPAR.IERR = code;
}

// Prints the heading alone; the caller sets IERR and prints the details.
void printReturn(std::string_view routine, int blankLines) {
  printBlankLines(blankLines);
  ReportLine().text(" *** ERROR RETURN FROM ").text(routine).text(" ***").print();
}

// IERR has to be set before, since its present value is printed.
void printAllocationFlag(std::int64_t file, std::int64_t length) {
  ReportLine(5)
      .text("ERROR FLAG =")
      .integer(DHSPAR.IERR, 3)
      .text("  IFILE=")
      .integer(file, 5)
      .text("  NW=")
      .integer(length, 8)
      .print();
}

void printOnBoth(const ReportLine& line) {
  std::string text = line.str();
  PRLN00(text);
}

// Sets the final IERR of a failed request and explains it. `asked` is the file number as the
// caller gave it, perhaps negative; `k` is the same file without the sign, whose account and limit
// are shown.
void reportNoRoom(const Variant& variant, std::int64_t asked, std::int64_t size, std::int64_t k,
                  std::int64_t length, std::int64_t limit) {
  const AllocationAccount* account = allocationAccount(k);
  // A protected file gets its own code and is reported whatever IPSWAL says; the quiet mode below
  // does not apply to it.
  if (account != nullptr && (account->state == 3 || account->IPL2 < 0)) {
    DHSPAR.IERR = allocationRefused;
    printReturn(variant.allocation, 2);
    const ReportLine line =
        ReportLine(5).text("File is protected against writing. IFILE=").integer(asked, 5);
    line.print();
    printOnBoth(line);
    return;
  }
  // The flag is set before the switch is looked at, so a quiet run still learns of the failure.
  DHSPAR.IERR = -3;
  if (DHSPAR.IPSWAL < 0) return;
  printReturn(variant.allocation, 2);
  printAllocationFlag(asked, size);
  const ReportLine notPossible = ReportLine(5)
                                     .text("Allocation not possible or space not available in file")
                                     .integer(asked, 5);
  notPossible.print();
  printOnBoth(ReportLine());
  printOnBoth(ReportLine().text(" *** Error in DHS file area allocation."));
  printOnBoth(notPossible);
  // The same comparison as in takeFromTail. It fails to hold when the file was passed over for
  // another reason, such as the state of its account, and then the line would be wrong.
  if (account != nullptr && std::max(account->IPLU, account->IPL1) > limit - length) {
    printOnBoth(ReportLine(5).text("Previous allocation plus the present request will exceed"));
  }
  // The limit is one more than the last usable word, and the 1 added after the first division
  // makes up for the 512 words missing to a round number: 137438952961 / 1024 is 134217727, with
  // the 1 it is 134217728, and two more divisions give 128. Without it the result would be 127.
  const std::int64_t gigabytes = DHSPAR.NBYIN * ((limit / 1024 + 1) / 1024 / 1024);
  printOnBoth(ReportLine(5)
                  .text("allocation limit")
                  .integer(limit, 20)
                  .text(" corresponding to")
                  .integer(gigabytes, 10)
                  .text(variant.fileSize));
  printOnBoth(ReportLine(5)
                  .text("Largest integer pointer is")
                  .integer(std::numeric_limits<std::int64_t>::max(), 20)
                  .text(variant.machine));
  dumpAfterFailure(
      ReportLine(5).text("Dump of allocation account of file").integer(k, 5).text(" is attempted"),
      k);
}

// State 3 and a bound of zero or less mean that nothing may be handed out; reportNoRoom tells
// these cases apart later.
bool canTake(const AllocationAccount* account) {
  return account != nullptr && (account->state == 1 || account->state == 2) && account->IPL2 > 0;
}

// The first file word of a new area, 0 on failure.
std::int64_t allocate(const Variant& variant, std::int64_t& file, std::int64_t size) {
  // The sign of the request is kept here, because `file` loses it at once and stays positive even
  // when the request fails.
  const std::int64_t asked = file;
  const std::int64_t first = asked < 0 ? -asked : asked;
  file = first;
  // The range is checked first, so that mdFile and NWSI02 are asked about existing numbers. 0
  // stands for all three failures: bad number, no entry, not open.
  const std::int64_t sector =
      first < 1 || first > DHSPAR.NMDF || mdFile(first) == nullptr ? 0 : std::abs(NWSI02(first));
  if (sector == 0 || size <= 0) {  // no such file, or it is not open
    DHSPAR.IERR = -2;
    printReturn(variant.allocation, 2);
    printAllocationFlag(asked, size);
    return 0;
  }
  const std::int64_t wordsPerValue = valueWords(first);
  const std::int64_t length = areaLength(variant.unit, size, wordsPerValue, sector);
  // Tries one file and, on success, makes it the caller's file. The length was computed for the
  // first file, so it fits others with the same sectors and units alone.
  const auto takeFrom = [&](std::int64_t k) -> std::int64_t {
    AllocationAccount* account = allocationAccount(k);
    if (!canTake(account)) return 0;
    if (DHSPAR.IPSWAL > 3) DALA03(k);
    // A request that may go elsewhere leaves a fifth of the tail in reserve: with IPL2 at 2001 it
    // stops at 2001 / 10 * 8 = 1600.
    const std::int64_t start =
        takeArea(*account, length, asked < 0 ? account->IPL2 / 10 * 8 : account->IPL2);
    if (start > 0) file = k;
    return start;
  };

  std::int64_t start = takeFrom(first);
  if (start == 0 && asked < 0) {
    // The sectors and value size must agree because `length` depends on them, and for integers the
    // answer of MDIP02 must agree too.
    const auto isAlike = [&](std::int64_t k) {
      return NWSI02(k) == NWSI02(first) && valueWords(k) == wordsPerValue &&
             (variant.unit != Unit::Integer || MDIP02(k) == MDIP02(first));
    };
    // The search goes upwards from the first file; files with lower numbers are not tried.
    for (std::int64_t K = first + 1; K <= DHSPAR.NMDF && start == 0; ++K) {
      if (isAlike(K)) start = takeFrom(K);
    }
    if (start == 0) {  // the rest of the first file has to do
      // Tells the caller that the reserve is being used. If that fails as well, reportNoRoom
      // replaces the 3 with a negative code.
      DHSPAR.IERR = 3;
      bool& reported = ACCOUNTS.shortageReported[static_cast<std::size_t>(variant.unit)];
      if (!reported) {
        printBlankLines(2);
        printLine(variant.shortage);
        printBlankLines(1);
        ReportLine(5)
            .text("Remaining space in MD-file")
            .integer(asked, 5)
            .text(" is small.")
            .print();
        printBlankLines(1);
        reported = true;
      }
      AllocationAccount* account = allocationAccount(first);
      // The list of free areas has already been searched in vain by takeFrom, so the tail is
      // enough, this time up to the full bound.
      if (canTake(account)) start = takeFromTail(*account, length, account->IPL2);
    }
  }
  // The report concerns the first file even when others were tried.
  if (start == 0) {
    const AllocationAccount* account = allocationAccount(first);
    reportNoRoom(variant, asked, size, first, length, account == nullptr ? 0 : account->IPL2);
  } else if (DHSPAR.IPSWAL > 3) {
    DALA03(file);
  }
  return start;
}

// The short way for most records, in a file with sectors of one word. 0, and nothing done, when
// something is out of the ordinary.
std::int64_t takeQuickly(std::int64_t fileNumber, std::int64_t halfWordCount) {
  const MdFileEntry* file =
      fileNumber < 1 || fileNumber > DHSPAR.NMDF ? nullptr : mdFile(fileNumber);
  AllocationAccount* account = allocationAccount(fileNumber);
  // A negative number, tracing, larger sectors or a pending error lead to 0 here, and IAMS03 then
  // goes through allocateTraced, which deals with them and reports.
  const bool isUsual = file != nullptr && account != nullptr && DHSPAR.IERR >= 0 &&
                       DHSPAR.IPSWAL <= 2 && halfWordCount > 0 && halfWordCount < beyondAnyFile &&
                       std::abs(NWSI02(fileNumber)) == 1 && canTake(account);
  if (!isUsual) return 0;
  const std::int64_t length = halfWordCount / 2 + halfWordCount % 2,
                     start = takeArea(*account, length, account->IPL2);
  // The flag is left alone on failure, because the long way sets it itself. takeArea changed
  // nothing in that case, so the second attempt starts from the same account.
  if (start > 0) DHSPAR.IERR = 0;
  return start;
}

// The common frame: `position` turns the first file word into the caller's unit.
template <class Position, class Convert>
Position allocateTraced(const Variant& variant, std::int64_t& file, std::int64_t length,
                        const Convert& position) {
  // An earlier error stays in the flag and is not overwritten by calls that follow it.
  if (DHSPAR.IERR < 0) return Position();
  DHSPAR.IERR = 0;
  if (DHSPAR.IPSWAL > 2) {
    printBlankLines(1);
    ReportLine(5)
        .text("ENTERING ")
        .text(variant.allocation)
        .text(" : IFILE=")
        .integer(file, 5)
        .text(" NW=")
        .integer(length, 8)
        .print();
  }
  const std::int64_t start = allocate(variant, file, length);
  // Converted after allocate has returned, so that `position` may use the number of the file that
  // really gave the area.
  const Position result(start == 0 ? 0 : position(start));
  if (DHSPAR.IPSWAL > 2) {
    printBlankLines(1);
    ReportLine(5)
        .text("LEAVING ")
        .text(variant.allocation)
        .text(" : ")
        .text(variant.allocation)
        .text("=")
        .integer(result.value, 15)
        .text(" IFILE=")
        .integer(file, 4)
        .print();
  }
  return result;
}

// --- release --------------------------------------------------------------------------------

struct Release {
  // A reference to one of the three constants above. The order of the members matters: requests
  // are built from a braced list, and release() unpacks them by position.
  const Variant& variant;
  std::int64_t IFILE, IP, NW;

  ReportLine arguments(std::string_view flag) const {
    return ReportLine(5)
        .text(flag)
        .integer(DHSPAR.IERR, 3)
        .text(" IFILE=")
        .integer(IFILE, 5)
        .text(" IP=")
        .integer(IP, 15)
        .text(" NW=")
        .integer(NW, 10);
  }
  void printFlag() const {
    if (variant.unit == Unit::Value) {
      arguments("STATUS FLAG =").print();
    } else {
      printBlankLines(1);
      arguments("ERROR FLAG =").print();
    }
  }
  // A warning leaves a code of 0 or more, so later calls go on; refuse() sets a negative one,
  // which stops them.
  void warn(std::int64_t code, std::string_view text) const {
    DHSPAR.IERR = code;
    printBlankLines(variant.unit == Unit::Value ? 2 : 3);
    ReportLine().text(" *** WARNING FROM ").text(variant.release).text(" ***").print();
    printBlankLines(1);
    ReportLine(5).text(text).print();
    printFlag();
  }
  // The code is set first because arguments() prints it, and dumpAfterFailure keeps it for the
  // caller.
  void refuse() const {
    DHSPAR.IERR = -2;
    printReturn(variant.release, 3);
    printBlankLines(1);
    arguments("ERROR FLAG =").print();
    printBlankLines(1);
    dumpAfterFailure(ReportLine(5)
                         .text("DUMP OF ALLOCATION ACCOUNT OF FILE")
                         .integer(IFILE, 5)
                         .text(" IS ATTEMPTED"),
                     IFILE);
  }
};

// Checks the request from the outside in: file, sectors, arguments, start of a sector, account.
// The account changes in giveBack and nowhere else here.
void release(const Release& request) {
  const auto& [variant, IFILE, IP, NW] = request;
  if (IFILE < 1 || IFILE > DHSPAR.NMDF || mdFile(IFILE) == nullptr) return request.refuse();
  const std::int64_t sector = std::abs(NWSI02(IFILE));
  if (sector == 0) {  // not open
    // For values a file that is not open is a warning with flag 0; the other two units treat it as
    // an error.
    if (variant.unit != Unit::Value) return request.refuse();
    return request.warn(0, "Attempt to release area on file that was not open.");
  }
  if (IP <= 0 || NW <= 0) return request.refuse();

  const std::int64_t wordsPerValue = valueWords(IFILE);
  // Cut down like the lengths, so that a huge position does not overflow; its area then ends
  // behind the tail, and giveBack refuses it.
  const std::int64_t position = std::min(IP, beyondAnyFile);
  // The reverse of what the allocation returned: half-word 2049 gives 2049 / 2 + 1 = 1025.
  const std::int64_t start = variant.unit == Unit::HalfWord ? position / 2 + 1
                             : variant.unit == Unit::Value  ? (position - 1) * wordsPerValue + 1
                                                            : position;
  // Areas begin at sector starts. With 64 words to a sector, position 2179 is word 1090, and 1089
  // is no multiple of 64.
  if ((start - 1) % sector != 0) return request.refuse();
  AllocationAccount* account = allocationAccount(IFILE);
  if (account == nullptr || account->state <= 0) {
    if (variant.unit != Unit::Value) return request.refuse();
    return request.warn(2, "Attempt to release area on file without allocation.");
  }
  if (DHSPAR.IPSWAL > 3) DALA03(IFILE);
  // The length is rounded as it was on allocation, so the same count gives back exactly the words
  // that were taken.
  if (!giveBack(*account, {start, start + areaLength(variant.unit, NW, wordsPerValue, sector)})) {
    if (DHSPAR.IPSWAL >= 0) {
      request.warn(1, "Attempt to release area that was not allocated.");
    } else {
      DHSPAR.IERR = 1;
    }
  }
  if (DHSPAR.IPSWAL > 3) DALA03(IFILE);
}

void releaseTraced(const Release& request) {
  // While an error is pending nothing is released, and the area stays in use.
  if (DHSPAR.IERR < 0) return;
  DHSPAR.IERR = 0;
  if (DHSPAR.IPSWAL > 2) {
    printBlankLines(1);
    ReportLine(5)
        .text("ENTERING ")
        .text(request.variant.release)
        .text(" : IFILE=")
        .integer(request.IFILE, 5)
        .text(" IP=")
        .integer(request.IP, 15)
        .text(" NW=")
        .integer(request.NW, 10)
        .print();
  }
  release(request);
  if (DHSPAR.IPSWAL > 2) {
    printBlankLines(1);
    ReportLine(5).text("LEAVING ").text(request.variant.release).print();
  }
}

}  // namespace

HalfWordPosition IAMS03(std::int64_t& IFILE, std::int64_t NW) {
  // File word 1025 is half-words 2049 and 2050, and the position names the first of them.
  if (const std::int64_t start = takeQuickly(IFILE, NW)) return HalfWordPosition(2 * start - 1);
  return allocateTraced<HalfWordPosition>(halfWords, IFILE, NW,
                                          [](std::int64_t start) { return 2 * start - 1; });
}

HalfWordPosition takeFreedArea(std::int64_t file, std::int64_t least, std::int64_t& size) {
  AllocationAccount* account = allocationAccount(file);
  if (DHSPAR.IERR < 0 || !canTake(account) || std::abs(NWSI02(file)) != 1) return {};
  // `size` is rounded down to whole words. With 40 asked and a largest room of 10 words, the
  // caller gets 20 half-words if `least` is 20 or less, otherwise nothing, and `size` stays as it
  // was.
  const std::int64_t length = std::min(size / 2, account->freeAreas.largestRoom());
  if (2 * length < least || length <= 0) return {};
  const std::int64_t start = account->freeAreas.take(length);
  size = 2 * length;
  return HalfWordPosition(2 * start - 1);
}

bool takeAreaAt(std::int64_t file, IntegerPosition start, std::int64_t length) {
  // Files with short integers are turned away because their integer positions count half-words,
  // whereas `start` is used as a file word here.
  AllocationAccount* account = allocationAccount(file);
  if (DHSPAR.IERR < 0 || !canTake(account) || hasShortIntegers(file) ||
      std::abs(NWSI02(file)) != 1 || length <= 0 || start.value < account->IPLU)
    return false;
  // Directly at the tail the area is cut from there, within IPL2; elsewhere the place has to lie
  // in a listed free area.
  if (start.value == account->IPL1) {
    if (account->IPL2 - length < account->IPL1) return false;
    account->IPL1 += length;
    return true;
  }
  return account->freeAreas.takeAt(start.value, length);
}

ValuePosition IAMD03(std::int64_t& IFILE, std::int64_t NW) {
  // The lambda reads IFILE when it is called, after allocate may have changed it. With two words
  // to a value, file word 1025 is value 513.
  return allocateTraced<ValuePosition>(
      values, IFILE, NW, [&](std::int64_t start) { return (start - 1) / valueWords(IFILE) + 1; });
}

IntegerPosition IAMI03(std::int64_t& IFILE, std::int64_t NW) {
  // In such files an integer is a half-word, so the half-word variant does the work. The sign is
  // dropped for the question but kept for the request. REMI03 has to take the same turn, or the
  // position would be read in the wrong unit.
  if (hasShortIntegers(std::abs(IFILE))) return IntegerPosition(IAMS03(IFILE, NW).value);
  return allocateTraced<IntegerPosition>(integers, IFILE, NW,
                                         [](std::int64_t start) { return start; });
}

void REMS03(std::int64_t IFILE, HalfWordPosition IP, std::int64_t NW) {
  releaseTraced({halfWords, IFILE, IP.value, NW});
}

void REMD03(std::int64_t IFILE, ValuePosition IP, std::int64_t NW) {
  releaseTraced({values, IFILE, IP.value, NW});
}

void REMI03(std::int64_t IFILE, IntegerPosition IP, std::int64_t NW) {
  if (hasShortIntegers(std::abs(IFILE))) return REMS03(IFILE, HalfWordPosition(IP.value), NW);
  releaseTraced({integers, IFILE, IP.value, NW});
}

// The area goes into the list as it stands: it is not joined with neighbours here, nor compared
// with the tail. The caller has to pass words that are not listed yet.
void ADFR03(std::int64_t IFILE, std::int64_t START, std::int64_t END) {
  AllocationAccount* account = allocationAccount(IFILE);
  if (DHSPAR.IERR >= 0 && account != nullptr) enterFreeArea(*account, {START, END});
}

}  // namespace quandel
