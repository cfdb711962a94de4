/*
 * Starts the storage layer once for the whole program and moves words between the work arrays it
 * provides. KIFTOL guards the start by a counter, says who it is unless quiet, and leaves the work
 * to start(), which sets the shared parameters in DHSPAR, prepares the slots in CDSLOT, opens the
 * storage and resets the layer selection. CDTRAN works on the arrays so made and therefore needs a
 * successful start before it.
 */
#include "kiftool/toolkit_start.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <numeric>
#include <string_view>
#include <vector>

#include "database/results/file_findings.h"
#include "database/results/result_status.h"
#include "database/results/scratch_slots.h"
#include "database/results/work_store.h"
#include "database/storage/start_and_close.h"
#include "database/storage/storage_parameters.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/units_and_flags.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/result_definitions.h"
#include "kiftool/work_array_reports.h"

namespace quandel {
namespace {

constexpr int mostDataBaseFiles = 99;

// Records of results tell how long they are. The catalogue has the forms of all others but of a few
// kinds of material, which no program here can read.
bool hasKnownForm(std::string_view name) {
  // A name that the catalogue does not have gives a null pointer, which must be tested before the
  // category is read.
  const Datatype* datatype = datatypeNamed(name);
  return datatype != nullptr && datatype->category != "MODL";
}

void announceToolkit() {
  // KIFTOOLID fills six texts; only version and date go into the line.
  std::string name, title, version, item4, item5, date;
  KIFTOOLID(name, title, version, item4, item5, date);
  say(asText, {"Kiftool    version $$$$$$$$ $$$$$$$$$$$", " "}, version, date);
}

// A list entry is the unit of its data base file; the start opens those above 0.
void startDataHandling(int workArrays, std::span<const int> pair, std::span<const int> units) {
  std::int64_t arrays = workArrays, saveFiles = 0, bufferSize = 0;
  const std::vector<std::int64_t> arrayUnits(pair.begin(), pair.end());
  const std::vector<std::int64_t> sectorSizes(units.size(), 1);  // 1: the buffer size
  std::vector<std::int64_t> unitsToOpen;
  // A negative unit becomes 0 and keeps its place, since the list must stay as long as the count
  // handed over with it: 31, -32, 33 becomes 31, 0, 33.
  for (const int unit : units) unitsToOpen.push_back(std::max(0, unit));
  OPEN00(arrays, std::ssize(units), saveFiles, bufferSize, {}, sectorSizes, arrayUnits, unitsToOpen,
         {});
}

int start(int printUnit, int reportUnit, int& workArrays, std::span<const int> pair,
          std::span<const int> units) {
  // Tested before any shared state is touched by this function; 99 files pass, 100 do not.
  if (units.size() > mostDataBaseFiles) {
    say(asText,
        {"*****    KIFTOOL ACCESS IS REFUSED      *****",
         "*****   TOO MANY MD-FILES SPECIFIED     *****",
         "*****      NMD= $$$$$$$, MAX= $$$$$     *****"},
        units.size(), mostDataBaseFiles);
    return -1;
  }

  const bool quiet = reportUnit == -1;
  if (quiet) DHSPAR.IPSWCD = DHSPAR.IPSWMD = DHSPAR.IPSWAL = DHSPAR.IPSWSA = -1;
  // While the storage starts, its output goes to the report unit. The print unit takes over right
  // after the start, before the error is looked at, so that it also holds after a refusal.
  DHSPAR.IW = quiet ? printUnit : reportUnit;
  // Changed in the caller's variable too, and before the slots are opened, so that slots and
  // storage get the same number.
  if (workArrays == 10) workArrays = 30;
  openScratchSlots(workArrays);
  CDSLOT.dataBaseUnits.assign(units.begin(), units.end());
  // The sign only says when a file is opened. The slots keep the plain unit: -32 is noted as 32.
  for (std::int64_t& unit : CDSLOT.dataBaseUnits) unit = std::abs(unit);

  startDataHandling(workArrays, pair, units);
  DHSPAR.IW = printUnit;
  // Only a negative flag refuses the start; with others it goes on.
  if (DHSPAR.IERR < 0) {
    say(asText, {"*****    KIFTOOL ACCESS IS REFUSED      *****",
                 "*****    CANNOT INITIATE I/O SYSTEM     *****",
                 "*****        (  DARVIK/DHS  )           *****"});
    return static_cast<int>(DHSPAR.IERR);
  }
  // Goes back to all layers, and its status becomes that of the start.
  return KIFLAY(-1, {});
}

}  // namespace

void KIFTOOLID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
               std::string& ITEM5, std::string& DATE) {
  NAME = "KIFTOOLD";
  TITLE = "Kavel Interface File Toolkit";
  VERSION = "8.3-10";
  ITEM4.clear();
  ITEM5.clear();
  DATE = buildDateText();
}

int KIFTOL(int IW, int IOPT, int& NCD, std::span<const int> NPAIR, std::span<const int> MDLIST) {
  // The lowest bit of the option word forces a new start although one was counted.
  const bool startsAnew = (GOPW00() & 1) != 0;
  if (GCNT00() > 0 && !startsAnew) return 0;
  ICNT00();
  // Set before the start, so that the check of names is in place once files are read.
  FILEKNOWLEDGE.isDatatype = hasKnownForm;
  if (IOPT != -1) announceToolkit();
  const int status = start(IW, IOPT, NCD, NPAIR, MDLIST);
  // This line comes in addition to the reason that start() has already given.
  if (status != 0) {
    say(asError, "ERROR RETURN FROM KIFTOL, ERROR FLAG = $$$$$$ ", status);
  }
  return status;
}

int CDTRAN(int IA1, int IA2, int IP1, int IP2, int N, int IOPT) {
  if (IOPT < 1 || IOPT > 3) {
    say(asError,
        {"Option to S/R CDTRAN is not 1,2 or 3, but: $$$$$$$$", "ERROR STATUS         : $$$$$$ "},
        IOPT, -5);
    return -5;
  }
  const bool isCopy = IOPT == 1;
  std::array<std::int32_t, 1000> buffer;
  // The numbers 1 to 1000 are the first block of a sequence. In a copy each read replaces what it
  // needs of them.
  std::iota(buffer.begin(), buffer.end(), 1);
  // Blocks of at most 1000 words: 2500 go as 1000, 1000 and 500. With N at 0 or below nothing is
  // moved and the result is 0.
  for (int left = N; left > 0;) {
    const int count = std::min<int>(left, std::ssize(buffer));
    if (isCopy) {
      // The loop never advances IP1 or IP2 itself and relies on the calls to move them on. The
      // place where the block began is kept for the error report.
      const int position = IP1;
      NCDR73(IA1, IP1, count, buffer);
      if (storageFailed()) return reportWorkArray("CDTRAN", Transfer::Read, IA1, position, count);
    }
    const int position = IP2;
    NCDW73(IA2, IP2, count, buffer);
    if (storageFailed()) {
      return reportWorkArray("CDTRAN", isCopy ? Transfer::Write : Transfer::WriteSequence, IA2,
                             position, count);
    }
    left -= count;
    if (!isCopy) {
      // Turns 1 to 1000 into 1001 to 2000 for the next block.
      for (std::int32_t& value : buffer) value += static_cast<std::int32_t>(buffer.size());
    }
  }
  return 0;
}

}  // namespace quandel
