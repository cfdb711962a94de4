/*
 * Finds definitions of one datatype that agree in everything but their number, and on request lets
 * the result records use one of them and deletes the rest. RDSRCH takes the datatypes in turn; for
 * each one searchDefinition counts, collects the duplicates in a map, changes the result records,
 * deletes and counts again. The map made by findDuplicates drives both changes. A negative status
 * is a failure and ends the search; a positive one from counting or reading is taken as nothing to
 * do.
 */
#include "kiftool/duplicate_definitions.h"

#include <algorithm>
#include <array>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "database/results/delete_records.h"
#include "database/results/fetch_record.h"
#include "database/results/read_in_sequence.h"
#include "database/results/result_status.h"
#include "database/results/store_part.h"
#include "database/storage/error_reports.h"
#include "foundation/text/text_fields.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

struct Definition {
  std::string_view name;
  std::vector<std::string_view> results;  // the groups that refer to it
};

// The reference of a duplicate, and that of the first definition which says the same.
using Duplicates = std::map<int, int>;

void printAbout(std::string_view name, std::string_view text) {
  ReportLine(5).text(padded(name, 8)).text(text).print();
}

int countDefinitions(std::string_view name, int& records) {
  const GroupSize size = groupSize(name);
  records = size.records;
  return size.status;
}

// Contents are the numbers from the third on, read as integers; the definition's own number, the
// second, has to stay out, or no two would agree. If references 2, 5 and 9 come in this order with
// equal contents, the map leads from 5 to 2 and from 9 to 2. A reference that is a target is not a
// key, so replacing once is enough.
int findDuplicates(std::string_view name, Duplicates& duplicates) {
  std::map<std::vector<int>, int> firstOnes;
  Record record;
  for (const int reference : storedReferences(name)) {
    const int status = fetchWhole(name, {reference}, record);
    if (status < 0) return status;
    if (status != 0) continue;
    std::vector<int> contents;
    for (int i = 3; i <= record.length(); ++i) contents.push_back(record.integer(i));
    const auto [first, isNew] = firstOnes.emplace(std::move(contents), reference);
    if (!isNew) duplicates[reference] = first->second;
  }
  return 0;
}

// The number of the result record that refers to the definition.
std::size_t referencePosition(std::string_view results, std::string_view definition) {
  const std::string_view kind = datatypeNamed(definition)->keys.front().kind;
  const auto references = datatypeNamed(results)->crossReferences;
  return static_cast<std::size_t>(
      std::ranges::find(references, kind, &DatatypeKey::kind)->position);
}

int pointToFirstOnes(std::string_view results, std::size_t position, const Duplicates& duplicates) {
  if (const int status = SFIR73(results, 0); status != 0) return status < 0 ? status : 0;
  printAbout(results, " records will be modified.");
  const int references = datatypeNamed(results)->references;
  std::string name(results);
  std::vector<float> record;
  for (int length = 0;;) {
    const int status = readWhole(baseReading, name, record, length).status;
    if (status != 0) return status < 0 ? status : 0;
    if (static_cast<std::size_t>(length) < position) continue;
    const auto found = duplicates.find(nearestInteger(record[position - 1]));
    if (found == duplicates.end()) continue;
    std::array<float, 1> changed{static_cast<float>(found->second)};
    // The second number of the record, and the third where there are two references, tell PREM73
    // which record to change.
    const std::array IREF{nearestInteger(record[1]), nearestInteger(record[2])};
    int count = 1;
    // 7304: the record goes on behind the number.
    const int stored = PREM73(results, length, std::span(IREF).first(references), references,
                              static_cast<int>(position), changed, count);
    // Just one number is handed over, so recordLongerThanBuffer is expected here. Another positive
    // status becomes -recordNotWritten, because the callers stop at negative ones only.
    if (stored != 0 && stored != recordLongerThanBuffer)
      return stored < 0 ? stored : -recordNotWritten;
  }
}

int searchDefinition(const Definition& definition, int option, bool& goesOn) {
  constexpr int fewest = 5;
  int records = 0;
  int status = countDefinitions(definition.name, records);
  // False when the count worked and gave fewer than 5 records: RDSRCH then leaves out the
  // datatypes behind this one, too. A positive status leaves it true, and 0 is returned.
  goesOn = status != 0 || records >= fewest;
  if (status != 0 || !goesOn) return std::min(status, 0);

  Duplicates duplicates;
  status = findDuplicates(definition.name, duplicates);
  if (status < 0) return status;
  if (!duplicates.empty()) {
    ReportLine(5)
        .text("Duplicate ")
        .text(padded(definition.name, 8))
        .text(option < 2 ? " definitions exists." : " definitions will be packed.")
        .print();
  }
  // What refers to a definition is changed before the definition goes.
  for (const std::string_view results : definition.results) {
    if (option < 1 || duplicates.empty()) break;
    status = pointToFirstOnes(results, referencePosition(results, definition.name), duplicates);
    if (status < 0) return status;
  }
  for (const auto& [duplicate, first] : duplicates) {
    int released = 0;
    if (option >= 2) status = DREC73(definition.name, released, std::array{duplicate}, 1);
    if (status < 0) return status;
  }

  // Counted anew, as deleting may have brought the number down to 5 or fewer.
  status = countDefinitions(definition.name, records);
  if (status == 0 && records > fewest) {
    ReportLine(5)
        .text(padded(definition.name, 8))
        .text(" still contain")
        .integer(records, 8)
        .text(" records.")
        .print();
    printLine("     More than 5 records may cause problems in transfer to KALDRIN database.");
  }
  return std::min(status, 0);
}

}  // namespace

int RDSRCH(int IOPT) {
  const std::array<Definition, 4> definitions{
      {{"RDSTRESS", {"RVSTRESS"}},
       {"RDFORCES", {"RVFORCES"}},
       {"RDSTRAIN", {"RVSTRAIN"}},
       {"RDNODRES", {"RVNODDIS", "RVNODVEL", "RVNODACC", "RDMLFACT"}}}};
  for (const Definition& definition : definitions) {
    bool goesOn = true;
    if (const int status = searchDefinition(definition, IOPT, goesOn); status < 0) {
      std::string text;
      ETXT73(status, text);
      printLine("     KIFTOOL error in RDSRCH:");
      printLine("     " + text);
      return status;
    }
    if (!goesOn) break;
  }
  return 0;
}

}  // namespace quandel
