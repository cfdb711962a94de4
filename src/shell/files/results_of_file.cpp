#include "shell/files/results_of_file.h"

#include <string>
#include <unordered_map>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "database/results/exact_numbers.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/record_copy.h"
#include "kiftool/whole_record.h"
#include "operations/result_cases.h"

namespace quandel {
namespace {

constexpr std::string_view routine = "hasResultsOf";

// Looks at one record of the file after the other.
class Comparison {
 public:
  explicit Comparison(const ResultCases& cases) : cases_(cases) {}

  // Whether the working file has the same value, if it is one.
  bool isStored(std::string_view name, std::span<float> record) {
    if (record.size() < 3 || record[0] < 0) return true;  // the header of a group
    if (name == RDRESREF::datatype) {
      RDRESREF one;
      unpack(std::span<const float>(record), one);
      // Its number may have been changed here.
      if (const RDRESREF* const same = sameCase(cases_, one))
        references_[one.reference] = same->reference;
    }
    const Datatype* const datatype = datatypeNamed(name);
    if (datatype == nullptr || datatype->owner != RecordOwner::ResultCase ||
        datatype->references != 2)
      return true;
    hasValues_ = true;
    const auto here = references_.find(nearestInteger(record[1]));
    if (here != references_.end()) record[1] = static_cast<float>(here->second);
    return isThereAlready<float>(name, record);
  }
  bool hasValues() const { return hasValues_; }

 private:
  const ResultCases& cases_;
  std::unordered_map<int, int> references_;  // here, by those of the file
  bool hasValues_ = false;
};

}  // namespace

bool hasResultsOf(const ResultsFile& file) {
  useWorkingFile(routine);
  ResultCases cases;
  if (cases.addStored() != 0) return false;
  selectFiles(routine, file, workingFile);
  Comparison comparison(cases);
  std::string name;
  std::vector<float> record;
  std::vector<double> wide;
  bool isWide = false, isSame = true;
  for (int length = 0; isSame && !TRMNAT();) {
    const int status = isWide ? readWhole(doubleReading, name, wide, length).status
                              : readWhole(baseReading, name, record, length).status;
    isWide = isWide != (status == precisionChanged);
    if (status == precisionChanged) continue;
    if (status != 0) break;
    if (isWide) record.assign(wide.begin(), wide.begin() + length);
    isSame = comparison.isStored(name, std::span(record).first(length));
  }
  // Who reads the file itself is told of it.
  inputFile().findings = {};
  EXACTNUMBERS.lostSteps.clear();
  return isSame && comparison.hasValues();
}

}  // namespace quandel
