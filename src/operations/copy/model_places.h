// model_places.h: which part of the model a superelement is, in results files of several analyses.
#pragma once
#include <map>
#include <string>

#include "kiftool/model_records.h"
#include "workspace/superelement_access.h"

namespace quandel {

// References count the superelements of one file: another one may have the same legs in other rows.
class ModelPlaces {
 public:
  // A file without data has no places.
  [[nodiscard]] ServiceStatus read(int file);
  bool isEmpty() const { return isEmpty_; }
  // By type and index of the superelement and of those that it is part of, but for the top one:
  // "8.1 of 5.2". A superelement alone is no top one.
  std::string placeOf(int reference) const;
  // Whether both may stand in one file: what both have consists of the same superelements.
  bool fits(const ModelPlaces& other) const;

 private:
  std::map<int, HIERARCH> parts_;
  bool isEmpty_ = true;
};

}  // namespace quandel
