#include "database/results/result_state.h"

#include <cstdint>
#include <cstring>
#include <utility>

#include "database/results/data_group_catalogue.h"
#include "database/results/result_status.h"
#include "database/storage/error_reports.h"
#include "foundation/text/text_fields.h"

namespace quandel {

ResultFileTable RESULTFILES;
DataGroupTable DATAGROUPS;

namespace {

// Stand for a file and a group that are not there; what a caller leaves in them is dropped.
ResultFileSlot noFile;
DataGroup noGroup;

ResultFileSlot& slotOrNone(int number) {
  if (number >= 1 && number <= std::ssize(RESULTFILES.slots)) {
    return RESULTFILES.slots[number - 1];
  }
  return noFile = ResultFileSlot();
}

// A group's name as it is kept: at most 8 characters, without trailing blanks.
std::string_view keptName(std::string_view name) {
  name = name.substr(0, 8);
  while (!name.empty() && (name.back() == ' ' || name.back() == '\0')) name.remove_suffix(1);
  return name;
}

// The number of a data base file; 0 for other files, whose units are numbers of another kind.
int dataBaseNumber(const ResultFileSlot& file) { return file.isDataBase() ? file.unit : 0; }

// Every record asks: names of 4 to 8 characters are the same when their first and last four are.
bool isSameName(const std::string& a, std::string_view b) {
  if (a.size() != b.size()) return false;
  if (a.size() < 4 || a.size() > 8) return a == b;
  const auto four = [](const char* from) {
    std::uint32_t characters;
    std::memcpy(&characters, from, sizeof characters);
    return characters;
  };
  const std::size_t last = a.size() - 4;
  return four(a.data()) == four(b.data()) && four(a.data() + last) == four(b.data() + last);
}

bool isGroup(int k, std::string_view name, int file) {
  if (file == 0 || k < 1 || k > std::ssize(DATAGROUPS.groups)) return false;
  const DataGroup& group = DATAGROUPS.groups[k - 1];
  return group.IFTAB == file && isSameName(group.name, name);
}

// The group's number k, 0 when the file has none of that name.
int findGroup(std::string_view name, int file) {
  if (file == 0 || name.empty()) return 0;
  for (int k = 1; k <= std::ssize(DATAGROUPS.groups); ++k) {
    if (isGroup(k, name, file)) return k;
  }
  return 0;
}

bool tracingTables() { return RESULTFILES.printSwitch > 3; }

// Apart from what every stored and every read record passes.
[[gnu::noinline]] void traceTable(std::string_view name, int index, int referenceCount,
                                  int recordType) {
  ReportLine(5)
      .text("Pointer table, IDGR: ")
      .text(padded(name, 8))
      .text("  IND:")
      .integer(index, 4)
      .text("  NREF:")
      .integer(referenceCount, 2)
      .text("  IREC:")
      .integer(recordType, 2)
      .print();
}

KnownGroup foundInTable(int k, std::string_view name) {
  DataGroup& group = DATAGROUPS.groups[k - 1];
  const KnownGroup known{0, &group, tablePosition(k), group.references(), group.type()};
  if (tracingTables()) traceTable(name, known.IND, known.references, known.recordType);
  return known;
}

KnownGroup foundWithoutTable(int code, std::string_view name) {
  const int NREF = referenceCount(code), IREC = recordType(code);
  if (tracingTables()) {
    ReportLine(5)
        .text("Predefined data group, IDGR: ")
        .text(padded(name, 8))
        .text("  NREF:")
        .integer(NREF, 2)
        .text("  IREC:")
        .integer(IREC, 2)
        .print();
  }
  return {noPointerTable, nullptr, 0, NREF, IREC};
}

KnownGroup notFound(std::string_view name) {
  if (tracingTables())
    ReportLine(5).text("Unknown data group type, IDGR: ").text(padded(name, 8)).print();
  return {unknownDataGroup};
}

}  // namespace

std::string_view kindWord(ResultFileKind kind) {
  switch (kind) {
    case ResultFileKind::Darvik:
      return "DARVIK";
    case ResultFileKind::Formatted:
      return "FORMATTED";
    case ResultFileKind::Unformatted:
      return "UNFORMATTED";
    case ResultFileKind::None:
      break;
  }
  return "";
}

ResultFileKind kindOfWord(std::string_view word) {
  word = trimmed(word);
  for (const ResultFileKind kind :
       {ResultFileKind::Darvik, ResultFileKind::Formatted, ResultFileKind::Unformatted}) {
    if (word == kindWord(kind)) return kind;
  }
  return ResultFileKind::None;
}

ResultFileSlot& inputFile() { return slotOrNone(RESULTFILES.input); }
ResultFileSlot& outputFile() { return slotOrNone(RESULTFILES.output); }

DataGroup& dataGroup(int index) {
  const int k = groupNumber(index);
  if (index >= 1 && k <= std::ssize(DATAGROUPS.groups)) return DATAGROUPS.groups[k - 1];
  return noGroup = DataGroup();
}

KnownGroup IDGR73(std::string_view DGNAME) {
  const std::string_view name = keptName(DGNAME);
  const int input = dataBaseNumber(inputFile()), output = dataBaseNumber(outputFile());

  // The group found last is taken unless the input file, which comes first, may have one.
  int k = DATAGROUPS.lastRead;
  if (!isGroup(k, name, input == 0 ? output : input)) {
    k = std::exchange(DATAGROUPS.formerRead, k);
    if (!isGroup(k, name, input == 0 ? output : input)) k = findGroup(name, input);
    if (k == 0) k = findGroup(name, output);
  }
  if (k != 0) {
    DATAGROUPS.lastRead = k;
    return foundInTable(k, name);
  }
  if (const CataloguedGroup* known = cataloguedGroup(name)) {
    return foundWithoutTable(known->code, name);
  }
  return notFound(name);
}

KnownGroup IDGW73(std::string_view DGNAME) {
  const std::string_view name = keptName(DGNAME);
  const int output = dataBaseNumber(outputFile());

  int k = DATAGROUPS.lastWritten;
  if (!isGroup(k, name, output)) {
    k = std::exchange(DATAGROUPS.formerWritten, k);
    if (!isGroup(k, name, output)) k = findGroup(name, output);
  }
  if (k != 0) {
    DATAGROUPS.lastWritten = k;
    return foundInTable(k, name);
  }
  if (const CataloguedGroup* known = cataloguedGroup(name)) {
    return foundWithoutTable(known->code, name);
  }
  if (name.empty()) {
    ReportLine(5).text("Data group name is blank, IDGR: ").text(padded(DGNAME, 8)).print();
    return notFound(name);
  }
  // A file gets the group as the others have it.
  for (auto group = DATAGROUPS.groups.rbegin(); group != DATAGROUPS.groups.rend(); ++group) {
    if (group->name == name) return foundWithoutTable(group->NRTAB, name);
  }
  return notFound(name);
}

}  // namespace quandel
