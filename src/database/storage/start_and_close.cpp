/*
 * Starts the data handling system, writes its buffered files back at the close, and answers
 * questions about version, configured memory and number of starts. A start copies its numbers into
 * DHSPAR, checks them and then opens files, work arrays, buffers and accounts in a fixed order;
 * once DHSPAR.IERR is negative the remaining steps are skipped. The close does the opposite with
 * errors: it sets an earlier one aside, tries each file, and settles the flag at the end.
 */
#include "database/storage/start_and_close.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "database/storage/allocation_accounts.h"
#include "database/storage/buffer_pool.h"
#include "database/storage/error_reports.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/physical_transfers.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/work_arrays.h"
#include "foundation/text/number_text.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/dates_and_identification.h"
#include "foundation/utility/named_values.h"
#include "foundation/utility/units_and_flags.h"

namespace quandel {

namespace {

constexpr std::int64_t mostWorkArrays = 200;
constexpr std::int64_t mostFiles = 25;

using List = std::span<const std::int64_t>;

// NCDA, NSF and NWR refer to the caller's variables, so the report after a failure shows them as
// OPEN00 has changed them by then, for instance with the buffer size filled in.
struct StartArguments {
  const std::int64_t& NCDA;
  std::int64_t NMDF;
  const std::int64_t& NSF;
  const std::int64_t& NWR;
  List MNWSR, MNWS, MCDFU, MMDFU, MSFU;
};

bool anyPositive(List list) {
  return std::any_of(list.begin(), list.end(), [](std::int64_t value) { return value > 0; });
}

void printList(std::string_view heading, List list, std::int64_t count) {
  constexpr std::size_t valuesPerLine = 20;
  if (count <= 0) return;
  // A trace prints the arguments before findFault has compared counts with lists, so a count can
  // be larger than its list.
  list = list.first(std::min(list.size(), static_cast<std::size_t>(count)));
  printBlankLines(1);
  ReportLine(5).text(heading).print();
  for (std::size_t first = 0; first < list.size(); first += valuesPerLine) {
    ReportLine line(first == 0 ? 5 : 0);
    for (const std::int64_t value :
         list.subspan(first, std::min(valuesPerLine, list.size() - first))) {
      line.integer(value, 6);
    }
    line.print();
  }
}

void printArguments(const StartArguments& start) {
  printBlankLines(1);
  ReportLine(5)
      .text("ENTERING OPEN00 : NCDA=")
      .integer(start.NCDA, 4)
      .text(" NMDF=")
      .integer(start.NMDF, 4)
      .text(" NSF=")
      .integer(start.NSF, 4)
      .text(" NWR=")
      .integer(start.NWR, 5)
      .print();
  printList(" MNWSR=", start.MNWSR, start.NSF);
  printList(" MNWS=", start.MNWS, start.NMDF);
  printList(" MCDFU=", start.MCDFU, start.NCDA > 0 ? 2 : 0);
  printList(" MMDFU=", start.MMDFU, start.NMDF);
  printList(" MSFU=", start.MSFU, start.NSF);
}

// The code of the first argument that cannot be, 0 when all can.
std::int64_t findFault(const StartArguments& start) {
  if (start.NCDA < 0 || start.NCDA > mostWorkArrays) return -2;
  // The calls of first() below need a count from 0 to the size of the list, so this check has to
  // come before them.
  const auto isCountOf = [](std::int64_t count, std::initializer_list<List> lists) {
    return count >= 0 && count <= mostFiles &&
           std::all_of(lists.begin(), lists.end(),
                       [&](List list) { return std::ssize(list) >= count; });
  };
  if (!isCountOf(start.NMDF, {start.MNWS, start.MMDFU})) return -3;
  if (!isCountOf(start.NSF, {start.MNWSR, start.MSFU})) return -4;
  const List fileSectors = start.MNWS.first(start.NMDF);
  // The buffer size is checked only when there are work arrays or a file with a positive MNWS. It
  // must stay below LENGT: 1000000 words in an area of 1000000 give -5.
  if ((start.NCDA > 0 || anyPositive(fileSectors)) && (start.NWR <= 0 || start.NWR >= DHSPAR.LENGT))
    return -5;
  for (const std::int64_t size : start.MNWSR.first(start.NSF)) {
    // With NIWORK at 1000000 the largest sector is (1000000 - 111) / 2 = 499944.
    if (size <= 0 || size > (DHSPAR.NIWORK - 111) / 2) return -6;
  }
  if (start.NCDA > 0 && (start.MCDFU.size() < 2 || start.MCDFU[0] < 0 || start.MCDFU[1] < 0))
    return -8;
  // A positive unit in MMDFU needs at least 10 work arrays; fewer give the same code as an
  // impossible NCDA.
  if (start.NCDA < 10 && anyPositive(start.MMDFU.first(start.NMDF))) return -2;
  return 0;
}

void printSeparator() {
  if (DHSPAR.IPSWAL >= 0) printLine("     ");
}

}  // namespace

void OPEN00(std::int64_t& NCDA, std::int64_t NMDF, std::int64_t& NSF, std::int64_t& NWR,
            std::span<std::int64_t> MNWSR, std::span<const std::int64_t> MNWS,
            std::span<const std::int64_t> MCDFU, std::span<const std::int64_t> MMDFU,
            std::span<const std::int64_t> MSFU) {
  DHSPAR.IERR = 0;
  const bool restart = NSF < 0;
  // The sign only asks for a restart. The caller gets the positive count back even when the start
  // is refused: -26 returns as 26.
  if (restart) NSF = -NSF;
  const StartArguments start{NCDA, NMDF, NSF, NWR, MNWSR, MNWS, MCDFU, MMDFU, MSFU};
  if (DHSPAR.IPSWAL >= 0) {
    std::string version;
    VTXT00(version);
    printLine("1    CONTROL INFORMATION FROM DARVIK DATA HANDLING SYSTEM.");
    ReportLine(5).text(std::string(53, '*')).print();
    printBlankLines(1);
    ReportLine(5).text("Subroutine library version : ").text(version).print();
  }
  if (DHSPAR.IPSWAL > 2) printArguments(start);
  DHSPAR.NCDA = NCDA;
  DHSPAR.NMDF = NMDF;
  DHSPAR.NSF = NSF;
  DHSPAR.NCDF = 0;
  // Filled in before the check, so that findFault judges the size that will be used.
  if (NWR <= 1) NWR = DHSPAR.NWR;
  DHSPAR.NWR = NWR;
  printSeparator();

  DHSPAR.IERR = findFault(start);
  // Runs a routine only while nothing has failed. A failure inside one becomes -1, while the codes
  // of findFault, -2 to -8, survive because no routine runs after them.
  const auto step = [](bool wanted, const auto& routine) {
    if (!wanted || DHSPAR.IERR < 0) return;
    routine();
    if (DHSPAR.IERR < 0) DHSPAR.IERR = -1;
  };
  const auto separate = [] {
    if (DHSPAR.IERR >= 0) printSeparator();
  };
  // Kept apart because a restart makes NCDA negative below, and the later steps still have to know
  // that there are arrays.
  const bool hasArrays = NCDA > 0;
  // Built even when findFault has refused NMDF, so the length is held between 0 and 25; a negative
  // count would turn into a huge size.
  std::vector<std::int64_t> sizes(std::clamp<std::int64_t>(NMDF, 0, mostFiles));
  step(NMDF > 0, [&] { MDOP00(NMDF, NWR, MNWS, MMDFU, sizes); });
  separate();
  step(NSF > 0, [&] {
    SAOP00(NSF, MNWSR, MSFU);
    separate();
  });
  step(hasArrays, [&] {
    if (restart) NCDA = -NCDA;  // asks for the arrays of the earlier run
    CDOP00(NCDA, NWR, MCDFU);
  });
  step(true, BUOP01);
  // A unit of 0 passes findFault but leaves this step out.
  step(hasArrays && MCDFU.size() > 1 && MCDFU[0] > 0 && MCDFU[1] > 0, [&] {
    (restart ? ALRE03 : ALOP03)(NWR, MMDFU, sizes);
    separate();
  });
  step(hasArrays && !restart, MDHD00);
  if (hasArrays) separate();

  if (DHSPAR.IERR < 0) {
    printErrorReturn("OPEN00");
    printArguments(start);
  }
  if (DHSPAR.IPSWAL > 2) {
    printBlankLines(1);
    printLine("     LEAVING OPEN00");
  }
}

void CLOS02() {
  const bool tracing = DHSPAR.IPSWCD > 0 || DHSPAR.IPSWMD > 0;
  if (tracing) {
    printBlankLines(1);
    printLine("     ENTERING CLOS02");
  }
  // Whatever failed before, and whichever file cannot be written: the others are saved.
  const std::int64_t earlier = std::exchange(DHSPAR.IERR, 0);
  std::int64_t failure = 0;
  for (std::int64_t number = 1; number <= std::ssize(MDFILES.entries); ++number) {
    const std::int64_t INDX = entryLength * number;
    const std::int64_t status = writeBackBlocks(INDX);
    if (status < 0) {
      const MdFileEntry& file = MDFILES.entries[number - 1];
      // The first failure decides the flag, and anything but a full disk counts as -1. Later
      // failures are still printed.
      if (failure == 0) failure = status == deviceFull ? deviceFull : -1;
      printBlankLines(1);
      if (status == deviceFull) printLine("     Unable to extend file when writing.");
      ReportLine(5)
          .text("MD-FILE")
          .integer(number, 5)
          .text(" could not be written: ")
          .text(file.name)
          .print();
    }
    dropBlocks(INDX);
  }
  if (failure != 0) {
    // ERHK00 runs with the new failure in IERR; the flag to return is chosen only after it.
    DHSPAR.IERR = failure;
    printBlankLines(1);
    printLine(" *** ERROR RETURN FROM CLOS02 ***");
    ReportLine(5).text("ERROR FLAG =").integer(failure, 3).print();
    ERHK00();
  }
  // An earlier error outranks a new one: -3 stays -3 on a full disk, while 0 becomes -7.
  DHSPAR.IERR = earlier < 0 || failure == 0 ? earlier : failure;
  if (tracing) {
    printBlankLines(1);
    printLine("     LEAVING CLOS02");
  }
}

void VTXT00(std::string& TEXT) {
  std::string name, title, version, text1, text2, date;
  BANR00(name, title, version, text1, text2, date);
  TEXT = "DARVIK " + padded(version, 7) + "/" + date + "/DP";
}

void BANR00(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& TEXT1,
            std::string& TEXT2, std::string& DATE) {
  NAME = "DARVIKD";
  TITLE = "General Finite Element Library";
  VERSION = "8.4-02";
  TEXT1.clear();
  TEXT2.clear();
  DATE = buildDateText();
}

void MSIZ00(std::string_view CNAME, std::int64_t& MSIZE) {
  std::string program, computer;
  PRGNAM("GET", program);
  COMPNM(computer);
  const std::string ownPrefix = std::string(trimmed(computer)) + "=";
  const std::string general = "MSIZE-" + std::string(trimmed(program));
  const auto sizeOf = [](std::string_view text) {
    int size = 0;
    return TXTOI4(text, size) == 0 ? size : 0;
  };

  MSIZE = 0;
  // Goes from the most special key to the most general, and the first size other than 0 ends the
  // search. Program MYPROG and name DHSBUF give MSIZE-MYPROG-DHSBUF, MSIZE-MYPROG, MSIZE.
  for (const std::string& key :
       {general + "-" + std::string(trimmed(CNAME)), general, std::string("MSIZE")}) {
    if (MSIZE != 0) return;
    if (isBlank(CNAME) && key.back() == '-') continue;
    constexpr int mostWords = 30;
    std::vector<std::string> words;
    int found = 0;
    CFGGET("GET", key, words, mostWords, found);
    if (found == 0) continue;
    words.resize(found);
    // Searched from the end, so the last word for this computer wins.
    const auto own = std::find_if(words.rbegin(), words.rend(), [&](const std::string& word) {
      return word.starts_with(ownPrefix);
    });
    if (own != words.rend()) MSIZE = sizeOf(std::string_view(*own).substr(ownPrefix.size()));
    // Without a usable word for this computer the first word counts. If that is no number either,
    // the size stays 0 and the next key is tried.
    if (MSIZE == 0) MSIZE = sizeOf(words.front());
  }
}

void ICNT00() { ++DHSPAR.startCount; }
std::int64_t GCNT00() { return DHSPAR.startCount; }
void SOPW00(std::int64_t IOPW) { DHSPAR.optionWord = IOPW; }
std::int64_t GOPW00() { return DHSPAR.optionWord; }

}  // namespace quandel
