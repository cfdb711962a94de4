/*
 * Compares the records of a merged file with those of the working file and tells what differs,
 * without stopping the merge. check() passes a record on by its name, and recordThere() fetches
 * its counterpart by internal number into one shared buffer, which the next fetch overwrites.
 * Elements and nodes are counted as they come, so finish() belongs behind the last record. Other
 * numbers, materials and sections are gathered in ModelDifferences, and tell() reports them
 * together.
 */
#include "shell/files/merged_model.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "database/results/fetch_record.h"
#include "database/results/file_findings.h"
#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/storage/word_transfer.h"
#include "foundation/elements/element_types.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"
#include "kiftool/record_comparison.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

constexpr std::string_view mergedRoutine = "MRGOFS";
// Results may come to the wrong place there.
constexpr MessageMeaning differs = asLost(1);

constexpr int longestRecord = 16384;  // of a node or an element

template <class Number>
int field(std::span<Number> numbers, std::size_t i) {
  // Counts from 1, so i must not be 0. A number behind the end reads as 0, which lets records of
  // different length be compared as if the shorter one were filled up with zeros.
  return i <= numbers.size() ? nearestInteger(numbers[i - 1]) : 0;
}

}  // namespace

LookingIntoWorkingFile::LookingIntoWorkingFile(ResultsFile merged) : merged_(merged) {
  useWorkingFile(mergedRoutine);
}
// Makes the merged file the input again, with the working file as output, on whatever way the
// scope is left. Reading of the merged file can then go on.
LookingIntoWorkingFile::~LookingIntoWorkingFile() {
  selectFiles(mergedRoutine, merged_, workingFile);
}

// The working file is the output while another one is merged: nothing has to be selected for it.
std::span<const float> MergedModel::recordThere(std::string_view name, int reference) {
  // The result looks into there_ and is valid until the next call. A missing group, entry or
  // record gives an empty span, whose fields read as 0.
  DataGroup* const group = IDGW73(name).group;
  const std::int64_t entry = group == nullptr ? 0 : entryNumber(*group, {reference, 1, 1}),
                     record = entry <= 0 ? 0 : readEntry(*group, entry);
  if (record <= 0) return {};
  // A damaged record may begin with any number.
  const auto takeLength = [&](float length) {
    there_.resize(static_cast<std::size_t>(std::clamp(nearestInteger(length), 0, longestRecord)));
  };
  float length = 0;
  // Bytes can be copied directly where the group has single precision. Double precision takes the
  // slower way below.
  const auto inPlace = group->isDouble() ? std::span<const std::byte>()
                                         : halfWordsInPlace(group->IFTAB, HalfWordPosition(record));
  if (inPlace.size() >= sizeof length) {
    std::memcpy(&length, inPlace.data(), sizeof length);
    takeLength(length);
    const std::size_t size = there_.size() * sizeof length;
    // The first number is the length, itself included: 12 numbers need 48 bytes. A record that
    // does not lie in place as a whole is read below instead.
    if (size > 0 && size <= inPlace.size()) {
      std::memcpy(there_.data(), inPlace.data(), size);
      return there_;
    }
  }
  const ComparesInSinglePrecision comparing;
  if (!readNumbers(*group, record, 1, std::span(&length, 1))) return {};
  takeLength(length);
  return readNumbers(*group, record, 1, std::span(there_)) ? there_ : std::span<const float>();
}

void MergedModel::count(std::string_view name, Counts& counts) {
  // The working file is asked at the first record of a kind. If the merged file has none, both
  // counts stay 0 and no difference is told.
  if (counts.merged++ > 0) return;
  const LookingIntoWorkingFile looking(merged_);
  counts.there = groupSize(name).records;
}

void MergedModel::compareCounts(std::string_view what, const Counts& counts) {
  if (counts.merged == counts.there) return;
  say(differs, {"DIFFERENT NUMBER OF {} IN MODELS", "$$$$$$$$   $$$$$$$$"}, what, counts.merged,
      counts.there);
}

void MergedModel::finish() {
  compareCounts("ELEMENTS", elements_);
  compareCounts("NODES", nodes_);
}

template <class Number>
void MergedModel::checkElement(std::span<const Number> record) {
  count(GELMNT1::datatype, elements_);
  const int externalNumber = field(record, 2);
  const std::span<const float> there = recordThere(GELMNT1::datatype, field(record, 3));
  if (there.empty()) {
    say(differs, {"DIFFERENT NUMBER OF ELEMENTS", "ELEMENT $$$$$$$$ NOT FOUND"}, externalNumber);
    return;
  }
  if (externalNumber != field(there, 2)) found_.renumbered.note(externalNumber);
  const int type = field(record, 4), typeThere = field(there, 4);
  if (type != typeThere) {
    say(differs, "ELEMENT {} IS OF TYPE {} IN THE MERGED FILE, NOT {}", externalNumber, type,
        typeThere);
  }
  int nodes = 0;
  (void)ELTNND(type, nodes);
  if (nodes == -1) nodes = field(record, 5);
  // Nodes begin at field 6, so four nodes are fields 6 to 9. The longer record sets the limit, so
  // a node that one of them lacks is compared with 0.
  const std::size_t last =
      std::min<std::size_t>(std::max(nodes, 0) + 5, std::max(record.size(), there.size()));
  for (std::size_t i = 6; i <= last; ++i) {
    const int node = field(record, i), nodeThere = field(there, i);
    if (node == nodeThere) continue;
    say(differs,
        {"ELEMENTS IN MODEL CONNECTED DIFFERENTLY", "$$$$$$$$ NOT EQUAL FOR ELEMENT $$$$$$$$",
         "NODE $$$$$$$$ NOT EQUAL TO $$$$$$$$"},
        GELMNT1::datatype, externalNumber, node, nodeThere);
  }
}

template <class Number>
void MergedModel::checkProperties(std::span<const Number> element) {
  const std::span<const float> there = recordThere(GELREF1::datatype, field(element, 2));
  if (there.empty()) return;
  for (std::size_t i = 3; i <= std::max(element.size(), there.size()); ++i) {
    if (field(element, i) == field(there, i)) continue;
    // This fetch overwrites the record that there looks into, so the loop must end here. One
    // difference is enough to note the element.
    const int number = field(recordThere(GELMNT1::datatype, field(element, 2)), 2);
    return found_.changed.note(number);
  }
}

void MergedModel::compareProperty(const Datatype& datatype, std::span<const float> record) {
  // The model's properties are read at the first call and kept. The working file is selected just
  // for this block.
  if (!std::exchange(comparesProperties_, true)) {
    const LookingIntoWorkingFile looking(merged_);
    // What is not read is not compared. Records that add up count when they differ.
    (void)found_.properties.readModel([](const Datatype& one) { return !one.addsUp; });
  }
  found_.properties.compare(datatype, record);
}

void ModelDifferences::tell() const {
  properties.tell("THE MERGED FILE AND THE MODEL");
  for (const auto& [elements, what] :
       {std::pair{renumbered, "NUMBERS"}, {changed, "MATERIALS OR SECTIONS"}}) {
    if (elements.count > 0)
      say(asNews, {"{} ELEMENTS HAVE OTHER {} IN THE MERGED FILE. THE FIRST ONE IS {}."},
          elements.count, what, elements.first);
  }
}

// Results belong to a node by its internal number: the same node must have the same two numbers.
template <class Number>
void MergedModel::checkNode(std::span<const Number> record) {
  count(GNODE::datatype, nodes_);
  // Without nodes in the working file there is nothing to compare them with, and each one would be
  // told. count() has to come first, as it finds this number.
  if (nodes_.there == 0) return;
  const int internalNumber = field(record, 3), number = field(record, 2);
  const int numberThere = field(recordThere(GNODE::datatype, internalNumber), 2);
  // Single precision can't tell large numbers apart: 16777217 becomes 16777216. Compared as
  // floats, such a pair is not reported as two nodes.
  if (static_cast<float>(number) == static_cast<float>(numberThere)) return;
  say(differs, "NODE {} OF THE MERGED FILE IS NODE {} OF THE MODEL", number, numberThere);
}

template <class Number>
void MergedModel::checkCoordinates(std::span<const Number> record) {
  const std::span<const float> there = recordThere(GCOORD::datatype, field(record, 2));
  // The coordinates are the third to fifth numbers, so shorter records have no complete place to
  // compare.
  if (there.size() < 5 || record.size() < 5) return;
  const std::array merged{float(record[2]), float(record[3]), float(record[4])};
  if (isSamePlace(merged, {there[2], there[3], there[4]})) return;
  say(differs,
      {"INTERNAL NODE {} LIES ELSEWHERE IN THE MERGED FILE:", "  {} {} {}", "NOT  {} {} {}"},
      field(record, 2), record[2], record[3], record[4], there[2], there[3], there[4]);
}

template <class Number>
void MergedModel::check(std::string_view name, std::span<const Number> record) {
  // Records with other names pass without a comparison.
  if (name == GELMNT1::datatype) checkElement(record);
  if (name == GNODE::datatype) checkNode(record);
  if (name == GCOORD::datatype) checkCoordinates(record);
  if (name == GELREF1::datatype) checkProperties(record);
}
template void MergedModel::check<float>(std::string_view, std::span<const float>);
template void MergedModel::check<double>(std::string_view, std::span<const double>);

}  // namespace quandel
