// merged_records.h: what MERGE does with a record by its datatype. Free of files.
#pragma once
#include <algorithm>
#include <cstddef>
#include <map>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "kiftool/datatype_dictionary.h"

namespace quandel {

// What lies in the working file already, and is added to the numbers of a merged one.
struct MergeOffsets {
  int resultCase = 0, run = 0, loadCase = 0, series = 0, abscissa = 0, ordinate = 0;
  // Result cases from this number of the merged file on go further behind; 0: none. Their load
  // cases go with them when these are waves.
  int laterFrom = 0, laterBy = 0;
  bool areWaves = false;
  // Load cases by their numbers in the file, when one offset can't tell their new ones; null: it
  // can. Those that are missing here go behind all of these, by an offset of their own.
  std::shared_ptr<const std::map<int, int>> loads;
  int furtherLoad = 0;
  bool operator==(const MergeOffsets&) const = default;
};

enum class MergeAction {
  Store,         // beside what is there, with new numbers where it needs them
  StandOnce,     // stored unless the working file has one of the datatype
  Define,        // stored unless the working file says the same already
  CheckElement,  // compared with the working file's element
  Compare,       // belongs to the model: the working file must have the same
  Ignore,        // the user is told
  LeaveOut,      // it names load cases that get new numbers, but nothing tells where
};

// What becomes of a datatype; `recordType` as the result data base knows it.
MergeAction mergeAction(std::string_view name, int recordType, const MergeOffsets& offsets);
// Whether it is part of the loads and results that a file brings, not of the model.
bool isOfACase(std::string_view name);

// Moves the numbers of a record behind those of the working file.
template <class Number>
void renumberRecord(const Datatype& datatype, const MergeOffsets& offsets,
                    std::span<Number> record);
// Some programs number no runs: they must not take the last one that is there.
template <class Number>
void giveRun(std::span<Number> resultCase) {
  constexpr std::size_t runAt = 2;
  if (resultCase.size() > runAt) resultCase[runAt] = std::max<Number>(resultCase[runAt], 1);
}
// The same for many records of a datatype: what holds for all is settled once.
class Renumbering {
 public:
  Renumbering() = default;
  Renumbering(const Datatype& datatype, const MergeOffsets& offsets);
  template <class Number>
  void apply(std::span<Number> record) const {
    if (!isSettled_) return renumberRecord(*datatype_, offsets_, record);
    if (needsRun_) giveRun(record);
    for (const Place& place : places_) {
      if (place.position <= record.size() && record[place.position - 1] > 0)
        record[place.position - 1] += static_cast<Number>(place.offset);
    }
  }

 private:
  struct Place {
    std::size_t position = 0;
    int offset = 0;
  };
  const Datatype* datatype_ = nullptr;
  MergeOffsets offsets_;
  bool isSettled_ = false;
  bool needsRun_ = false;
  std::vector<Place> places_;
};
extern template void renumberRecord<float>(const Datatype&, const MergeOffsets&, std::span<float>);
extern template void renumberRecord<double>(const Datatype&, const MergeOffsets&,
                                            std::span<double>);

}  // namespace quandel
