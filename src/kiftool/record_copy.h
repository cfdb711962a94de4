// record_copy.h: copies one record after the other from the current input file to the current
// output file.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "database/results/result_state.h"
#include "kiftool/model_faults.h"

namespace quandel {

// The user broke the copy off. What was copied stays, and an Interface File has no end.
constexpr int copyInterrupted = 1;

// Which family of routines moves single-precision records: those that callers of PRES73 and GREC73
// use, or the _R members.
enum class SingleFamily { Base, Real };

// The nodes of all elements that were copied: whoever wants to know whether they exist need not
// read the elements again.
struct CopiedElementNodes {
  std::vector<bool> isNamed;  // by internal number
  bool hasOthers = false;     // numbers that no node can have
};

class RecordCopier {
 public:
  // `nodes`: gets those of the elements; null: nobody asks.
  explicit RecordCopier(SingleFamily family, CopiedElementNodes* nodes = nullptr);

  // The precision in which records travel. It follows the width of an Interface File that is read,
  // and one that is written follows it.
  void travelIn(bool doublePrecision) { isDouble_ = doublePrecision; }
  // Passes over the records for which this answers false.
  using Choice = std::function<bool(std::string_view name, std::span<const float> record)>;
  void choose(Choice choice) { choice_ = std::move(choice); }

  // Copies the next record of group NAME, or of an Interface File whatever comes next. 0 one was
  // copied, 7301, 7302 and 7303 the end of file, superelement and group, copyInterrupted; any other
  // status is a failure, of the routine that failedRoutine() names.
  [[nodiscard]] int copyNext(std::string& name);
  // The next records of a group of the input file, if any can go together into an Interface File.
  // `count` returns how many; the status is 0, or as above.
  [[nodiscard]] int copyTogether(DataGroup& group, std::int64_t& count);
  std::string_view failedRoutine() const { return failedRoutine_; }

 private:
  template <class Number>
  int copyIn(std::vector<Number>& record, std::string& name);
  bool isBrokenOff();
  int changePrecision();
  // What holds for all records of a name.
  struct Group {
    bool isAnnounced = false, hasNodes = false;
    ModelFaults::Kind faults = {};
    std::pair<const std::string, Group>* next = nullptr;  // the latest behind it
  };
  Group& groupOf(const std::string& name);
  int announceGroup(std::string_view name);
  int failure(std::string_view routine, int status);

  SingleFamily family_;
  CopiedElementNodes* nodes_;
  bool isDouble_ = false;
  std::vector<float> singles_;
  std::vector<double> doubles_;
  std::vector<float> together_;  // many records
  Choice choice_;
  ModelFaults faults_;
  std::map<std::string, Group> groups_;  // several may come in turn, for each node
  std::pair<const std::string, Group>* latest_ = nullptr;
  std::int64_t copied_ = 0, nextCheck_ = 0;
  std::string_view failedRoutine_;
};

// Makes an Interface File that is written wide or narrow from here on.
[[nodiscard]] int setOutputWidth(bool wide);

// Copies the records of a group of the input file, whose reading position begins anew. `count`
// returns how many; the status is 0 or one of RecordCopier::copyNext.
[[nodiscard]] int copyGroup(RecordCopier& copier, DataGroup& group, std::int64_t& count);

// The same with the group's pointer table and in its own precision; an Interface File is narrow
// again behind it.
[[nodiscard]] int copyDataGroup(RecordCopier& copier, DataGroup& group);

}  // namespace quandel
