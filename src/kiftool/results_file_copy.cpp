#include "kiftool/results_file_copy.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/store_record.h"
#include "database/results/superelement_selection.h"
#include "database/storage/error_reports.h"
#include "foundation/text/text_fields.h"
#include "kiftool/record_copy.h"
#include "kiftool/told_findings.h"

namespace quandel {
namespace {

enum class Portion { All, WithoutHierarchy, HierarchyAlone };

std::string kindField(const ResultFileSlot& file) { return padded(kindWord(file.kind), 11); }

int refuseSameFile() {
  const auto printFile = [](std::string_view text, const ResultFileSlot& file) {
    ReportLine(5).text(text).text(kindField(file)).text(" Unit").integer(file.unit, 4).print();
  };
  printLine(" *** Impossible file type for operation.");
  printFile("Input  file:", inputFile());
  printFile("Output file:", outputFile());
  return errorReturn("MRES73", impossibleFileType);
}

int storeControlRecord(std::string_view name, std::array<float, 4> numbers) {
  int capacity = numbers.size();
  return PRES73_R(name, capacity, numbers, capacity);
}

bool belongsTo(Portion portion, std::string_view name) {
  const bool isHierarchy = name == "HIERARCH" || name == "HSUPTRAN";
  return portion == Portion::All || isHierarchy == (portion == Portion::HierarchyAlone);
}

// The places of the data groups to copy.
std::vector<std::size_t> groupsOf(int file, Portion portion) {
  std::vector<std::size_t> places;
  for (std::size_t k = 0; k < DATAGROUPS.groups.size(); ++k) {
    const DataGroup& group = DATAGROUPS.groups[k];
    if (!group.name.empty() && group.IFTAB == file && belongsTo(portion, group.name))
      places.push_back(k);
  }
  // Some files have the hierarchy in front of all else. It belongs behind the identification.
  const auto placeOf = [&](std::string_view name) {
    return std::ranges::find_if(places,
                                [&](std::size_t k) { return DATAGROUPS.groups[k].name == name; });
  };
  const auto identification = placeOf("IDENT");
  if (placeOf("HIERARCH") < identification && identification != places.end())
    std::rotate(places.begin(), identification, identification + 1);
  return places;
}

int copyDataBase(RecordCopier& copier, Portion portion) {
  for (const std::size_t k : groupsOf(inputFile().unit, portion)) {
    if (const int status = copyDataGroup(copier, DATAGROUPS.groups[k]); status != 0) return status;
  }
  return 0;
}

int copyInterfaceFile(RecordCopier& copier) {
  std::string name;
  int status = 0;
  while (status == 0) status = copier.copyNext(name);
  return status;
}

}  // namespace

int MRES73(int IOPT) {
  const ResultFileSlot& input = inputFile();
  ResultFileSlot& output = outputFile();
  if (RESULTFILES.printSwitch >= 3) {
    ReportLine(5)
        .text("MRES73 opt")
        .integer(IOPT, 4)
        .text(" from ")
        .text(kindField(input))
        .integer(input.unit, 4)
        .text(" to ")
        .text(kindField(output))
        .integer(output.unit, 4)
        .print();
  }
  if (input.isDataBase() == output.isDataBase() && input.unit == output.unit)
    return refuseSameFile();
  if (output.kind == ResultFileKind::Unformatted) {
    output.recordSize = 1024;
    const int status = storeControlRecord("IRECSIZE", {2, 1024, 0, 0});
    if (status != 0) return errorReturn("MRES73", status);
  }
  if (output.isDataBase() && IOPT < 10) {
    if (const int status = RSEL73(); status < 0) return errorReturn("MRES73", status);
  }

  RecordCopier copier(SingleFamily::Real);
  int status = input.isDataBase() ? copyDataBase(copier, static_cast<Portion>(IOPT % 10))
                                  : copyInterfaceFile(copier);
  if (status == copyInterrupted) return status;
  if (status != 0 && status != endOfResults && status != endOfSuperelement)
    return errorReturn("MRES73", status);
  if (output.isSequential()) {
    const int stored = storeControlRecord("IEND", {1, 0, 0, 0});
    if (stored != 0) return errorReturn("MRES73", stored);
    tellFindings(output);
  }
  return status;
}

}  // namespace quandel
