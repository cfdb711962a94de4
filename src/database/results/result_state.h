// result_state.h: the results files in use and the data groups of the open data bases.
#pragma once
#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "database/results/data_group_catalogue.h"
#include "database/results/file_findings.h"
#include "database/results/pointer_entries.h"
#include "database/storage/file_positions.h"

namespace quandel {

enum class ResultFileKind { None, Darvik, Formatted, Unformatted };
std::string_view kindWord(ResultFileKind kind);    // "DARVIK", "FORMATTED", ...
ResultFileKind kindOfWord(std::string_view word);  // None for any other word

// One results file: a data base file by its number, or an Interface File by its unit.
struct ResultFileSlot {
  ResultFileKind kind = ResultFileKind::None;
  int unit = 0;
  int openCount = 0;       // of the unit when the slot was taken: a new open, a fresh state
  bool isWritten = false;  // an Interface File that was selected last as output
  std::string recordName;  // reader: name of the card read ahead; empty: none
  std::array<double, 4>
      heldNumbers{};             // the four numbers of that card, or of a text record that was cut
  std::int64_t numbersLeft = 0;  // reader: of an ordinary record that was cut
  int nextLine = 0, lastLine = 0;                // reader: of a text record that was cut
  int nextLineToWrite = 0, lastLineToWrite = 0;  // writer: the same
  int recordSize = 0;             // numbers in a record of an UNFORMATTED file; 0: card images
  int fieldWidth = 16;            // 16 or 24
  std::string line;               // reader: the card or text line read last, for messages too
  std::vector<std::byte> record;  // reader: the unformatted record read last,
  std::size_t recordAt = 0;       // how much of it was taken,
  bool recordIsWide = false;      // and whether its numbers have 8 bytes
  std::size_t plainLength = 0;    // reader: of a record with nothing to tell; 0: it was another
  std::int64_t recordsRead = 0;   // reader: lines or records taken since the slot was taken
  bool isHeld = false;            // the line or record read last is the next one, too
  bool hasNames = false;          // reader: a card with a name came
  bool isInside = false;          // reader: records came, and no IEND behind them
  std::string lastDatatype;       // reader: of the record before; empty when it was passed over
  std::vector<std::string> knownDatatypes;  // reader: that have a meaning here
  UnfitNumbers unfit;                       // reader: of the record being read
  bool hasMoreOnCard = false;               // reader: behind the last number of the record
  FileFindings findings;
  bool isReadAgain = false;  // by who has told them
  bool hasSelection = false;
  int selectedSuperelement = -1;
  bool hasReplacedData = false;     // areas that nothing leads to may take room: see recoverSpace
  IntegerPosition selectionHeader;  // of the selected superelement's header store

  bool isFree() const { return kind == ResultFileKind::None; }
  bool isDataBase() const { return kind == ResultFileKind::Darvik; }
  bool isFormatted() const { return kind == ResultFileKind::Formatted; }
  bool isSequential() const { return isFormatted() || kind == ResultFileKind::Unformatted; }
};

struct ResultFileTable {
  std::array<ResultFileSlot, 10> slots;
  int input = 0;  // current input and output slot, 1 to 10; 0 none
  int output = 0;
  int printSwitch = 0;
  int readingOrder = 1;  // for new pointer tables
  bool started = false;
  bool darvikStarted = false;
  int writeFailure = 0;  // I/O status of the Interface File record that could not be written last
};
extern ResultFileTable RESULTFILES;

// The current files; a free slot when there is none.
ResultFileSlot& inputFile();
ResultFileSlot& outputFile();

// A chain of records with the same references that is being read: finds a ring.
struct ChainWalk {
  std::int64_t expected = 0, mark = 0;
  std::int64_t steps = 0, limit = 1;
};

// A data group of an open data base file: the head of its pointer table.
//
// The table itself lives in memory and is written when the file is saved, flushed or closed: see
// pointer_tables.h, whose routines change what is marked with a star.
struct DataGroup {
  std::string name;        // empty: a free position
  std::int64_t IFTAB = 0;  // number of the data base file
  int NRTAB = 0;           // the group's code
  References used{};       // * highest reference values stored (NWTAB and its fellows)
  References allocated{};  // * extents of the table (NWALL and its fellows)
  bool temporary = false;  // * no extents yet: the table is as large as what was stored
  References position{};   // last references read or fetched
  std::int64_t IPSEQ = 0;  // chained records: the next one with the same references, 0 none
  std::int64_t recordInParts =
      0;                  // chained records: the one stored in part, which PREM73 goes on with
  int readingOrder = 1;   // which reference runs fastest
  bool hasOwner = false;  // a superelement's header store owns the saved header
  int owner = 0;
  IntegerPosition registerWord;  // this group's entry in that store, 0 none

  PointerEntries entries;      // *
  IntegerPosition header;      // * of the table on the file, 0 none written
  IntegerPosition IPTAB;       // * entry k of the table on the file stands at IPTAB + k
  References extentsOnFile{};  // * of that table
  bool headerChanged = false;  // * the extents on the file are behind
  ChainWalk chainWalk;         // *
  std::unordered_map<std::int64_t, std::int64_t>
      chainEnds;  // * first record of a chain to its last

  int references() const { return referenceCount(NRTAB); }
  int type() const { return recordType(NRTAB); }
  bool isDouble() const { return precisionClass(NRTAB) >= 2; }
  std::int64_t NWTAB() const { return used[0]; }
  std::int64_t NWALL() const { return temporary ? -1 : allocated[0]; }
};

// At most 200 groups a file. A group is known by its table position IND = 18 k - 17, k from 1.
struct DataGroupTable {
  std::vector<DataGroup> groups;
  int lastRead = 0;  // lookup caches: k of the group found last
  int lastWritten = 0;
  int formerRead = 0, formerWritten = 0;  // and of another one: files may have two in turn
};
extern DataGroupTable DATAGROUPS;
constexpr int maximumDataGroups = 200;
constexpr int tablePosition(int k) { return 18 * k - 17; }
constexpr int groupNumber(int index) { return (index + 17) / 18; }
DataGroup& dataGroup(int index);  // its index as a lookup answered it

// What is known of a data group by its name.
struct KnownGroup {
  int status = 0;              // 0 found, 7309 known but without a pointer table, 7331 unknown
  DataGroup* group = nullptr;  // null without a pointer table
  int IND = 0;                 // its table position, 0 without a pointer table
  int references = 0, recordType = 0;
};
KnownGroup IDGR73(std::string_view DGNAME);  // for reading
KnownGroup IDGW73(std::string_view DGNAME);  // for writing

}  // namespace quandel
