/*
 * Copies whatever the input slot names to the output slot, both of which must be set before. A
 * data base is walked group by group, any other file is read record by record until a status other
 * than 0 comes. One RecordCopier carries the whole copy, between the preparation of the output and
 * its closing record.
 */
#include "kiftool/results_file_copy.h"

#include <array>
#include <string>

#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/store_record.h"
#include "database/results/superelement_selection.h"
#include "database/storage/error_reports.h"
#include "foundation/text/text_fields.h"
#include "kiftool/told_findings.h"

namespace quandel {
namespace {

// MRES73 casts the last digit of IOPT to this type, so the order of the names is part of its
// interface.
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

// For WithoutHierarchy and HIERARCH the comparison is true == false, so the group is left out;
// HierarchyAlone turns the answer round.
bool belongsTo(Portion portion, std::string_view name) {
  const bool isHierarchy = name == "HIERARCH" || name == "HSUPTRAN";
  return portion == Portion::All || isHierarchy == (portion == Portion::HierarchyAlone);
}

int copyDataBase(RecordCopier& copier, Portion portion) {
  const int file = inputFile().unit;
  for (std::size_t k = 0; k < DATAGROUPS.groups.size();
       ++k) {  // groups of the output file may be added
    DataGroup& group = DATAGROUPS.groups[k];
    if (group.name.empty() || group.IFTAB != file || !belongsTo(portion, group.name)) continue;
    if (const int status = copyDataGroup(copier, group); status != 0) return status;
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

int MRES73(int IOPT, CopiedElementNodes* nodes) {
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
  // Data base 1 and an Interface File on unit 1 are different files, so the numbers count only
  // between files of the same sort.
  if (input.isDataBase() == output.isDataBase() && input.unit == output.unit)
    return refuseSameFile();
  // This record has to be stored before the copier writes anything, so that it stands in front of
  // the data.
  if (output.kind == ResultFileKind::Unformatted) {
    output.recordSize = 1024;
    const int status = storeControlRecord("IRECSIZE", {2, 1024, 0, 0});
    if (status != 0) return errorReturn("MRES73", status);
  }
  // Tens digit 0 calls RSEL73 for the output first; only a negative status from it stops the copy.
  if (output.isDataBase() && IOPT < 10) {
    if (const int status = RSEL73(); status < 0) return errorReturn("MRES73", status);
  }

  RecordCopier copier(SingleFamily::Real, nodes);
  int status = input.isDataBase() ? copyDataBase(copier, static_cast<Portion>(IOPT % 10))
                                  : copyInterfaceFile(copier);
  // Returning here leaves a file that was broken off without IEND.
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
