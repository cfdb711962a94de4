// merged_model.h: whether the model in a merged file is that of the working file. What differs is
// told, and merged all the same: results belong to elements and nodes by their internal numbers.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "kiftool/property_differences.h"
#include "workspace/selected_files.h"

namespace quandel {

// What the models of all merged files have otherwise, although their nodes and elements are the
// same.
struct ModelDifferences {
  PropertyDifferences properties;
  // Elements with another number, or with other materials and sections among those that both have.
  struct Elements {
    int count = 0, first = 0;
    void note(int number) {
      if (count++ == 0) first = number;
    }
  };
  Elements renumbered, changed;
  void tell() const;  // once for the command; nothing when all is equal
};

class MergedModel {
 public:
  MergedModel(ResultsFile merged, ModelDifferences& found) : merged_(merged), found_(found) {}

  // The records in front belonged to another superelement.
  void beginAnew() { elements_ = nodes_ = {}; }
  // Compares an element, a node or coordinates with those of the working file.
  template <class Number>
  void check(std::string_view name, std::span<const Number> record);
  // Compares a material, a section or a support.
  void compareProperty(const Datatype& datatype, std::span<const float> record);
  // Tells when there are more or fewer than in the working file.
  void finish();

 private:
  struct Counts {
    int merged = 0, there = 0;
  };
  void count(std::string_view name, Counts& counts);
  void compareCounts(std::string_view what, const Counts& counts);
  // The working file's record with this reference; empty when there is none.
  std::span<const float> recordThere(std::string_view name, int reference);
  template <class Number>
  void checkElement(std::span<const Number> record);
  template <class Number>
  void checkNode(std::span<const Number> record);
  // Which materials, sections and so on it has.
  template <class Number>
  void checkProperties(std::span<const Number> element);
  template <class Number>
  void checkCoordinates(std::span<const Number> record);

  ResultsFile merged_;
  ModelDifferences& found_;
  bool comparesProperties_ = false;
  Counts elements_, nodes_;
  std::vector<float> there_;
};
extern template void MergedModel::check<float>(std::string_view, std::span<const float>);
extern template void MergedModel::check<double>(std::string_view, std::span<const double>);

// Reads from the working file as long as it lives, and then from the merged one again.
class LookingIntoWorkingFile {
 public:
  explicit LookingIntoWorkingFile(ResultsFile merged);
  ~LookingIntoWorkingFile();
  LookingIntoWorkingFile(const LookingIntoWorkingFile&) = delete;
  LookingIntoWorkingFile& operator=(const LookingIntoWorkingFile&) = delete;

 private:
  ResultsFile merged_;
};

}  // namespace quandel
