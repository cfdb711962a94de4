// translation.h: how far an old results file is translated, and how a translation ends early.
//
// What is wrong with the old file, and what fails in the working file, is told once. From then on
// the translation has ended: words are read as 0, nothing is stored, and every routine answers
// translationEnded.
#pragma once
#include <array>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "database/results/record.h"
#include "kiftool/record_writer.h"
#include "kiftool/result_records.h"

namespace quandel {

constexpr int translationEnded = -1;
constexpr int lastDataGroup = 36;
constexpr int hierarchyGroup = 100;

// The superelement that is being translated, as its data groups tell one after the other.
struct TranslatedSuperelement {
  int type = 0;
  bool hasModel = false;  // read from its model Interface File
  std::array<bool, lastDataGroup + 1> presentGroups{};
  int beamEntries = 0;    // of data groups 10 and 35
  int stressEntries = 0;  // of data group 36
  int combinations = 0;   // result cases of data group 16
  int loadCases = 0;      // of data groups 15 and 16
  int nodes = 0;
  std::vector<int> elementNumbers;   // external ones, in internal order
  std::array<bool, 5> valueKinds{};  // 1 to 4: result cases have values of this kind
};

class Translation {
 public:
  Translation() = default;
  Translation(const Translation&) = delete;
  Translation& operator=(const Translation&) = delete;

  int FILE = 1;                     // of the grouped reader
  std::vector<HIERARCH> hierarchy;  // by rising references
  TranslatedSuperelement superelement;
  bool hasToldNotNumbers = false;  // that some values are none
  std::string model;               // the last model Interface File
  bool mayHaveLoads = false;       // false: all models have a file, and none has loads

  bool hasEnded() const { return hasEnded_; }
  int status() const { return hasEnded_ ? translationEnded : 0; }
  // Ends the translation: `group` is the data group, 0 for none. Answers translationEnded.
  int refuse(int group, const std::string& reason);
  int endSilently();  // what happened was told already

  // Stores a record: a struct of kiftool/model_records.h or result_records.h, or numbers of which
  // the first becomes the length.
  template <class Fields>
  void store(const Fields& fields) {
    if (!hasEnded_) (void)writer_.store(fields);
  }
  void store(std::string_view name, std::vector<float> record);
  template <class Fields>
  void storeWhenMissing(const Fields& fields) {
    if (find(Fields::datatype, {fields.reference}) == nullptr) store(fields);
  }
  void storeWhenMissing(std::string_view name, int reference, std::vector<float> record);
  // Writes all numbers of a record that is there already; it may have become longer.
  template <class Fields>
  void rewrite(int reference, const Fields& fields) {
    if (!hasEnded_) (void)writer_.rewrite({reference}, fields);
  }
  // A table for records with two references, of a datatype that is in no catalogue.
  void prepareTwoReferences(std::string_view name);

  // A record of the working file; null when there is none. Good until the next call.
  const Record* find(std::string_view name, std::initializer_list<int> references);
  bool hasRecords(std::string_view name);
  int largestReference(std::string_view name);  // 0 without records
  int elements();                               // the highest internal element number

 private:
  bool hasEnded_ = false;
  Record record_;
  RecordWriter writer_{[this](int status, std::string_view, std::string_view) {
    refuseRecord(writer_.failedRecord(), status);
  }};
  void refuseRecord(const std::string& record, int status);
};

}  // namespace quandel
