// exact_model.h: whether the elements of a model that is read keep their sizes.
#pragma once
#include <string_view>

#include "database/results/exact_numbers.h"

namespace quandel {

// While it lives, it remembers the nodes of the Interface Files that are read as their cards have
// them. Records hold them in single precision.
class ExactModel {
 public:
  ExactModel();
  ~ExactModel();
  ExactModel(const ExactModel&) = delete;
  ExactModel& operator=(const ExactModel&) = delete;

  // Counts the elements of the working file's current superelement that have another size there.
  void tellLostElements(std::string_view fullName);
  // Takes the nodes of this superelement when the working file has them in double precision. Only
  // WRITE to an Interface File of all superelements keeps that.
  void takeStoredNodes();

 private:
  FarNodes far_;
  FarNodes* before_;
};

}  // namespace quandel
