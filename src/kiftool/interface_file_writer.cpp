/*
 * Copies the groups of the current superelement from the input file to the output file, datatype
 * by datatype. KIFOUT walks the dictionary, so the order of the output does not depend on that of
 * storing; writeGroup prepares the reading and hands the records to one copier that serves all
 * groups. Groups without an entry in the dictionary are named afterwards, and IEND closes the
 * file. A status other than 0 ends the writing at once, without IEND.
 */
#include "kiftool/interface_file_writer.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>

#include "database/results/fetch_record.h"
#include "database/results/pointer_tables.h"
#include "database/results/read_in_sequence.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/store_record.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/record_copy.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

void announce(std::string_view line) { say(asText, {" ", line, " "}); }

int reportFailure(std::string_view routine, int status) {
  say(asMisuse, "ERROR RETURN FROM $$$$$$ WITH STATUS $$$$", routine, status);
  return status;
}

// Places of the dictionary without a name are passed over. GENE comes along whatever was asked
// for, and blanks around a category do not count.
bool isWanted(const Datatype& datatype, const std::vector<std::string>& categories) {
  if (datatype.name.empty()) return false;
  return categories.empty() || datatype.category == "GENE" ||
         std::ranges::any_of(categories, [&](const std::string& word) {
           return trimmed(word) == datatype.category;
         });
}

int writeGroup(RecordCopier& copier, std::string_view name, int readingOrder) {
  const GroupSize size = groupSize(name);
  if (size.status > 0) return 0;  // the superelement has no such data
  if (size.status < 0) return reportFailure("GNRC73", size.status);

  const KnownGroup known = IDGR73(name);
  if (known.references >= 2 && known.recordType == 0) {
    const int status = PTAB73(name, size.highest, known.references);
    if (status < 0) return reportFailure("PTAB73", status);
  }
  if (size.records == 0) return 0;
  int status = SFIR73(name, readingOrder);
  if (status != 0) return reportFailure("SFIR73", status);

  std::int64_t count = 0;
  status = copyGroup(copier, *known.group, count);
  // The user broke off, which is no error to report, but KIFOUT still has to stop.
  if (status == copyInterrupted) return status;
  if (status != 0) return reportFailure(copier.failedRoutine(), status);
  say(asText, "Data type $$$$$$$$ has $$$$$$$$ instances", name, count);
  return 0;
}

// Data that the dictionary does not know have no category: nobody could ask for them.
void nameGroupsLeftOut() {
  for (const DataGroup& group : DATAGROUPS.groups) {
    if (group.name.empty() || group.IFTAB != inputFile().unit || group.NWTAB() == 0) continue;
    if (datatypeNamed(group.name) != nullptr) continue;
    // Told as a loss of as many records as the group has, not as mere news.
    say(asLost(groupSize(group.name).records),
        "NOTE: Data type $$$$$$$$ is not in the dictionary and is not written.", group.name);
  }
}

}  // namespace

int KIFOUT(const std::vector<std::string>& CATLST, int IMODE) {
  announce("Begin writing the KAVEL interface file ");
  RecordCopier copier(SingleFamily::Base);
  const auto datatypes = KIFDICT();
  for (const Datatype& datatype : datatypes.first(datatypes.size() - 1)) {  // IEND comes last
    if (!isWanted(datatype, CATLST)) continue;
    if (const int status = writeGroup(copier, datatype.name, IMODE); status != 0) return status;
  }
  nameGroupsLeftOut();

  // IEND carries four zeros and is stored here, whatever the input file has; the loop above stops
  // before it.
  std::array<float, 4> end{};
  if (const int status = storeWhole("IEND", end); status != 0)
    return reportFailure("PRES73", status);
  announce("End writing the KAVEL interface file ");
  return 0;
}

}  // namespace quandel
