/*
 * Fetches part of a record, from a given place on, along one of two paths. In a data base file
 * fetchStoredPart goes through the pointer table to the record and reads just the numbers asked
 * for; on a sequential file readRestOfRecord carries on with a record that was cut. The group's
 * position, IPSEQ and chainWalk are shared with other readings of the group, and they decide which
 * record of a chain is meant. The public routines differ in the number type and in the member they
 * pass on.
 */
#include "database/results/fetch_part.h"

#include <algorithm>

#include "database/results/interface_file_reader.h"
#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/stored_record.h"
#include "database/storage/error_reports.h"
#include "foundation/text/text_fields.h"
#include "platform/number_editing.h"

namespace quandel {
namespace {

constexpr ReadingMember basePartMember{"GREM73", "GREM73"};
constexpr ReadingMember singlePartMember{"GREM73", "GREM73_R"};
constexpr ReadingMember doublePartMember{"GREM73", "GREM73_D"};

void noteGroup(std::string_view text, std::string_view name, const DataGroup& group,
               const References& references) {
  if (RESULTFILES.printSwitch <= 0) return;
  ReportLine(5)
      .text(text)
      .text(" IDGR: ")
      .text(padded(name, 8))
      .text(" NREF:")
      .integer(group.references(), 4)
      .text(" IREF:")
      .text(referenceColumns(group, references))
      .print();
}

// Of the records that are chained at these references, the one that was read last: IPSEQ is the
// link in front of it. When it is none of them, the first one, and reading goes on behind it.
std::int64_t recordOfChain(DataGroup& group, const References& references, std::int64_t first) {
  // The comparison needs the position of the previous reading, so this has to run before the
  // caller stores the new references there.
  const auto given = static_cast<std::ptrdiff_t>(group.references());
  if (std::equal(references.begin(), references.begin() + given, group.position.begin())) {
    // The search steps through the chain with nextInChain as well. The walk of the actual reading
    // is therefore saved and put back, or the search would disturb it.
    const ChainWalk reading = group.chainWalk;
    std::int64_t record = first, found = 0;
    while (record > 0 && found == 0 && !storageFailed()) {
      const std::int64_t next = nextInChain(group, record);
      // With a chain A, B, C and IPSEQ at C, A is passed because its link leads to B, and B is
      // found because its link leads to C. When IPSEQ is 0, the last record C is the one.
      if (next == group.IPSEQ) found = record;
      record = next;
    }
    group.chainWalk = reading;
    // After a storage failure the result may be 0. The caller asks for the failure before it looks
    // at the record number, so this is not mistaken for a missing record.
    if (found != 0 || storageFailed()) return found;
  }
  // nextInChain can answer with a negative number, which is kept as 0, the same as the end of the
  // chain.
  group.IPSEQ = std::max<std::int64_t>(nextInChain(group, first), 0);
  return first;
}

// Goes from group to entry to record to length, and each step has its own status. `count` is set
// only once the length is known; on earlier returns it keeps the caller's value.
template <class Number>
int fetchStoredPart(const ReadingMember& member, std::string_view name, DataGroup* stored,
                    int& count, std::span<const int> wanted, int referenceCount, int place,
                    std::span<Number> numbers) {
  if (RESULTFILES.printSwitch > 3) {
    ReportLine line(5);
    line.text("GREM73, IDGR: ").text(padded(name, 8));
    for (const int value : wanted.first(
             std::min(wanted.size(), static_cast<std::size_t>(std::max(referenceCount, 1))))) {
      line.integer(value, 8);
    }
    line.print();
  }
  if (stored == nullptr) {
    if (RESULTFILES.printSwitch > 0) {
      ReportLine(5).text("Pointer table does not exist, IDGR: ").text(padded(name, 8)).print();
    }
    return noPointerTable;
  }
  DataGroup& group = *stored;

  const References references = givenReferences(group, wanted, referenceCount);
  const std::int64_t entry = entryNumber(group, references);
  if (entry == 0) {
    noteGroup("Reference outside pointer table.", name, group, references);
    return referenceOutsideTable;
  }
  std::int64_t record = readEntry(group, entry);
  // An entry leads to the first record of a chain, so only chained groups need the search for the
  // one read last.
  if (record > 0 && group.type() == chainedType) record = recordOfChain(group, references, record);
  // Set even if no record is found below, so the group then stands at the references asked for.
  group.position = references;
  if (storageFailed()) {
    ReportLine(5).text("Error reading from pointer table. IDGR: ").text(padded(name, 8)).print();
    return errorReturn(member.errorName, -pointerTableNotRead);
  }
  if (record <= 0) {
    noteGroup("Record does not exist.", name, group, references);
    return recordNotEstablished;
  }

  const auto notRead = [&] {
    ReportLine(5)
        .text("Error reading from results file. IDGR: ")
        .text(padded(name, 8))
        .integer(place, 8)
        .integer(std::ssize(numbers), 8)
        .print();
    return errorReturn(member.errorName, -recordNotRead);
  };
  // The length is read by itself first, because the place and the room can only be judged against
  // it.
  Number first = 0;
  if (!readNumbers(group, record, 1, std::span(&first, 1))) return notRead();
  const int length = nearestInteger(first);
  if (length < 1) {
    count = length;
    printDestroyedRecord(group, references, record, length);
    return errorReturn(member.errorName, -recordDestroyed);
  }
  // Places run from 1 to the length. Outside that range nothing is transferred, and `count` tells
  // the caller how long the record is.
  if (place > length || place < 1) {
    count = length;
    if (RESULTFILES.printSwitch > 0) {
      ReportLine(5)
          .text("Pointer is outside record size. ")
          .text(padded(name, 8))
          .integer(references[0], 8)
          .integer(place, 8)
          .print();
    }
    return pointerOutsideRecord;
  }
  // Place 5 of a record of 12 leaves 8 numbers, 5 to 12. Room for 3 gives a count of 3 and
  // recordLongerThanBuffer; room for 8 or more gives 8 and status 0.
  const int left = length - place + 1;
  count = static_cast<int>(std::min<std::int64_t>(left, std::ssize(numbers)));
  numbers = numbers.first(count);
  // Without any room nothing is read, and the status still says that more follows.
  if (count > 0 && !readNumbers(group, record, place, numbers)) return notRead();
  if (RESULTFILES.printSwitch > 3) {
    ReportLine line(19);
    line.text(padded(name, 8));
    for (const Number number : numbers.first(std::min<std::size_t>(numbers.size(), 4))) {
      line.text(exponentColumns(number, 16, 8));
    }
    line.print();
  }
  return count < left ? recordLongerThanBuffer : 0;
}

template <class Number>
int fetchPart(const ReadingMember& member, std::string_view name, int& count,
              std::span<const int> references, int referenceCount, int place,
              std::span<Number> record, int& transferred) {
  const KnownGroup known = IDGR73(name);
  const ResultFileSlot& file = inputFile();
  if (file.isDataBase()) {
    // On entry `transferred` is the room the caller offers. A negative value counts as 0, and a
    // value beyond the buffer is cut to the buffer's size. This path does not change it.
    const auto room = std::min(record.size(), static_cast<std::size_t>(std::max(transferred, 0)));
    return fetchStoredPart(member, name, known.group, count, references, referenceCount, place,
                           record.first(room));
  }
  if (file.isSequential()) {
    if (RESULTFILES.printSwitch > 3)
      ReportLine(5).text("GREM73, IDGR: ").text(padded(name, 8)).print();
    // Here the references are not used: the record is the one the file stands at, and the status
    // and record type found by IDGR73 are handed on.
    return readRestOfRecord(member, name, known.recordType, known.status, count, place, record,
                            transferred);
  }
  ReportLine(5)
      .text("Impossible file type for operation. ")
      .text(padded(kindWord(file.kind), 11))
      .print();
  return errorReturn(member.errorName, -impossibleFileType);
}

}  // namespace

int GREM73(std::string_view DGNAME, int& NW, std::span<const int> IREF, int NREF, int IPREC,
           std::span<float> RECORD, int& NWR) {
  return fetchPart(basePartMember, DGNAME, NW, IREF, NREF, IPREC, RECORD, NWR);
}
int GREM73_R(std::string_view DGNAME, int& NW, std::span<const int> IREF, int NREF, int IPREC,
             std::span<float> RECORD, int& NWR) {
  return fetchPart(singlePartMember, DGNAME, NW, IREF, NREF, IPREC, RECORD, NWR);
}
int GREM73_D(std::string_view DGNAME, int& NW, std::span<const int> IREF, int NREF, int IPREC,
             std::span<double> RECORD, int& NWR) {
  return fetchPart(doublePartMember, DGNAME, NW, IREF, NREF, IPREC, RECORD, NWR);
}

}  // namespace quandel
