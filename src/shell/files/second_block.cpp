/*
 * Reads a further block of a superelement and decides whether it repeats what the working file has
 * or brings other values. storedBlock lists the datatypes that are there; while the block is
 * copied, records of new datatypes go in and those of known ones are only summed up. Afterwards
 * the sums are compared with digestOfStored, and a difference sets goesOn and returns to the saved
 * data. If what is there is a mere list, the block replaces it instead.
 */
#include "shell/files/second_block.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "database/results/delete_records.h"
#include "database/results/read_in_sequence.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "kiftool/damaged_data.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/record_digest.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

constexpr std::string_view secondBlockRoutine = "readSecondBlock";

// What a block has: by datatype the sum of its records, which has no order.
struct Block {
  // Sums of unsigned numbers wrap around without harm, and the same records give the same sum in
  // whatever order they come.
  std::map<std::string, std::uint64_t, std::less<>> digests;
  bool isList = true;  // of superelements and result cases alone, which the next one may say again
};

Block storedBlock() {
  Block stored;
  for (const DataGroup& group : DATAGROUPS.groups) {
    if (group.name.empty() || group.IFTAB != workingFile.unit) continue;
    stored.digests.emplace(group.name, 0);
    const Datatype* const datatype = datatypeNamed(group.name);
    const bool isOfTop = datatype != nullptr && (datatype->owner == RecordOwner::File ||
                                                 datatype->owner == RecordOwner::Hierarchy);
    // One group of another kind is enough to make this false for good. Without groups it stays
    // true.
    stored.isList =
        stored.isList && (isOfTop || group.name == "RDRESREF" || group.name == "TDRESREF");
  }
  return stored;
}

// Notes and names may differ.
bool isCompared(std::string_view name) {
  const Datatype* const datatype = datatypeNamed(name);
  // A datatype that is not in the dictionary is compared as well.
  return datatype == nullptr || (datatype->owner != RecordOwner::File && datatype->flag2 == 0);
}

std::uint64_t digestOfStored(std::string name) {
  std::uint64_t digest = 0;
  if (SFIR73(name, 0) != 0) return digest;
  const DataGroup* const group = IDGR73(name).group;
  const bool isDouble = group != nullptr && group->isDouble();
  std::vector<float> record;
  std::vector<double> wide;
  for (int length = 0;;) {
    const int status = isDouble ? readWhole(doubleReading, name, wide, length).status
                                : readWhole(baseReading, name, record, length).status;
    if (status != 0) return digest;
    // Double values are narrowed first, because the records of the block are also summed as
    // floats. Digests of different precisions could not be compared.
    if (isDouble) record.assign(wide.begin(), wide.begin() + length);
    digest += digestOf(name, std::span(record).first(length));
  }
}

}  // namespace

bool readSecondBlock(const ResultsFile& file, std::string_view fullName, int end,
                     CopiedElementNodes& nodes, bool& goesOn) {
  int top = 1;
  Block inFront = storedBlock();
  // Values are there already and the block does not end as a superelement does: nothing is read,
  // and goesOn is left as it was.
  if (end != endOfSuperelement && !inFront.isList) return true;
  selectFiles(secondBlockRoutine, file, workingFile);
  RecordCopier copier(SingleFamily::Real, &nodes);
  // The answer decides about each record: true copies it, false leaves it out.
  copier.choose([&](std::string_view name, std::span<const float> record) {
    const auto found = inFront.digests.find(name);
    if (found == inFront.digests.end()) return true;
    if (inFront.isList) {
      // With the entry gone, later records of this datatype count as new and are copied directly,
      // so DTAB73 is called once for each datatype.
      inFront.digests.erase(found);
      (void)DTAB73(name);  // a record that stays is told, as one that comes twice
      return true;
    }
    const bool isHeader = record.empty() || record.front() < 0;  // of the group, which is there
    if (isCompared(name) && !isHeader) found->second += digestOf(name, record);
    return false;
  });
  std::string name;
  int status = 0;
  while (status == 0) status = copier.copyNext(name);
  if (!copiedAll(status)) {
    reportFailedCopy("ERROR: THE FILE COULD NOT BE READ.", fullName, status);
    return false;
  }
  // The stored records are read below, so the working file has to be selected again first.
  useWorkingFile(secondBlockRoutine);
  // A sum of 0 means that nothing was compared for this datatype, so its absence from the block is
  // no difference. Behind a mere list the sums stay 0, and goesOn becomes false.
  goesOn = std::ranges::any_of(inFront.digests, [](const auto& datatype) {
    return datatype.second != 0 && datatype.second != digestOfStored(datatype.first);
  });
  if (goesOn) {
    returnToSavedData(secondBlockRoutine, top);
    return true;
  }
  if (!workingFileHasData()) return isUsable(CSEL73(top), "SUPERELEMENT", top);
  return savedSuperelement(top);
}

}  // namespace quandel
