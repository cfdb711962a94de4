/*
 * Finds out whether the values of an open results file are already in the working file, and who
 * wrote the latter. hasResultsOf first collects the stored result cases and the digest of the date
 * from the working file, and only then selects both files and reads record by record. Comparison
 * learns from the RDRESREF records which case of the file is which one here, and uses that to look
 * up the values that follow. The first value that differs ends the search.
 */
#include "shell/files/results_of_file.h"

#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "database/results/file_findings.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/text_groups.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/record_copy.h"
#include "kiftool/record_digest.h"
#include "kiftool/told_findings.h"
#include "kiftool/whole_record.h"
#include "operations/result_cases.h"

namespace quandel {
namespace {

constexpr std::string_view lookingRoutine = "hasResultsOf", dateGroup = "DATE";
// This many records settle the matter only together with an equal date; otherwise reading goes on.
constexpr int enoughValues = 100000;  // records

int dateReference() {
  const std::vector<int> references = storedReferences(dateGroup);
  return references.empty() ? 0 : references.front();
}

std::uint64_t digestOfDate() {
  std::vector<float> record;
  int length = 0;
  if (fetchWhole(dateGroup, {dateReference()}, record, length) != 0) return 0;
  return digestOf(dateGroup, std::span(record).first(length));
}

// Looks at one record of the file after the other.
class Comparison {
 public:
  Comparison(const ResultCases& cases, std::uint64_t date) : cases_(cases), date_(date) {}

  // Whether the working file has the same value, if it is one.
  template <class Number>
  bool isStored(std::string_view name, std::span<Number> record) {
    if (record.size() < 3 || record[0] < 0) return true;  // the header of a group
    // These two are noted before the datatype is judged, as they steer the comparison but need not
    // be values of a result case themselves.
    if (name == dateGroup || name == RDRESREF::datatype)
      note(name, std::vector<float>(record.begin(), record.end()));
    const Datatype* const datatype = datatypeNamed(name);
    if (datatype == nullptr || datatype->owner != RecordOwner::ResultCase ||
        datatype->references != 2)
      return true;
    // Counted before the lookup, so a file without such values can be told from one whose values
    // are all there.
    ++values_;
    // The second number is the result case. If case 3 of the file is case 5 here, the record is
    // changed to 5 before it is looked up; a case without a counterpart keeps its number.
    const auto here = references_.find(nearestInteger(record[1]));
    if (here != references_.end()) record[1] = static_cast<Number>(here->second);
    return isThereAlready<Number>(name, record);
  }
  bool hasValues() const { return values_ > 0; }
  bool isSettled() const { return hasSameDate_ && values_ >= enoughValues; }

 private:
  void note(std::string_view name, std::span<const float> record) {
    if (name == dateGroup) {
      // One equal date is enough: later ones that differ do not take it back.
      hasSameDate_ = hasSameDate_ || digestOf(name, record) == date_;
      return;
    }
    RDRESREF one;
    unpack(record, one);
    // Its number may have been changed here.
    if (const RDRESREF* const same = sameCase(cases_, one))
      references_[one.reference] = same->reference;
  }

  const ResultCases& cases_;
  std::unordered_map<int, int> references_;  // here, by those of the file
  std::uint64_t date_;
  bool hasSameDate_ = false;
  int values_ = 0;
};

}  // namespace

bool hasResultsOf(const ResultsFile& file) {
  useWorkingFile(lookingRoutine);
  ResultCases cases;
  if (cases.addStored() != 0) return false;
  const std::uint64_t date = digestOfDate();
  selectFiles(lookingRoutine, file, workingFile);
  Comparison comparison(cases, date);
  std::string name;
  std::vector<float> record;
  std::vector<double> wide;
  bool isWide = false, isSame = true;
  const ReadsKnownFile again;  // who reads it itself is told
  const ComparesInSinglePrecision comparing;
  for (int length = 0; isSame && !comparison.isSettled() && !TRMNAT();) {
    const int status = isWide ? readWhole(doubleReading, name, wide, length).status
                              : readWhole(baseReading, name, record, length).status;
    // Flips the precision when the status asks for it, and keeps it otherwise. The pass that flips
    // has no record to compare, so the loop goes on to read in the other precision.
    isWide = isWide != (status == precisionChanged);
    if (status == precisionChanged) continue;
    if (status != 0) break;
    isSame = isWide ? comparison.isStored(name, std::span(wide).first(length))
                    : comparison.isStored(name, std::span(record).first(length));
  }
  // Without a single value compared the answer is no, even though nothing differed.
  return isSame && comparison.hasValues();
}

std::string noteOnPart(const std::string& state, bool isOther) {
  // The added word makes two different notes out of one state, so a note matches only if both the
  // state and the answer do.
  return shortDigest(state + (isOther ? "OTHER" : ""));
}

std::string writerOfResults() {
  constexpr std::string_view ofTime = "0123456789:";
  constexpr int mostLines = 10;
  useWorkingFile(lookingRoutine);
  std::vector<std::string> lines;
  std::string name, text;
  int names = 0, count = 0;
  if (GTXT73(dateGroup, std::array{dateReference()}, 1, name, names, mostLines, lines, count) != 0)
    return {};
  for (const std::string& line : lines) text += line;
  for (std::size_t colon; (colon = text.find(':')) != text.npos;) {
    // Takes away the whole run of digits and colons around the first colon: "MAY 14:05:33 X" loses
    // "14:05:33", and both blanks stay. If the run begins the text, npos + 1 gives 0. Each pass
    // removes at least one colon, so the loop ends.
    const std::size_t begin = text.find_last_not_of(ofTime, colon) + 1;
    text.erase(begin, text.find_first_not_of(ofTime, colon) - begin);
  }
  return text;
}

}  // namespace quandel
