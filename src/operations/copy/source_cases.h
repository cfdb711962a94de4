// source_cases.h: the result cases of the file that COPY takes them from.
#pragma once
#include <string_view>

#include "operations/result_cases.h"

namespace quandel {

// COPY finds the cases of the source by what tells them apart: a superelement may have another case
// than the others under a reference, or the same one under another.
class SourceCases : public ResultCases {
 public:
  [[nodiscard]] int addStored() { return add(false); }
  [[nodiscard]] int addListed() { return add(true); }

 private:
  int add(bool isList);

  int lastOwn_ = largestRecordNumber;  // references behind it are those of no record
};

// Those of all superelements of the file. They are read anew when any has changed. Answers as
// readAll.
[[nodiscard]] int findSourceCases(int file, std::string_view routine, SourceCases*& table);

}  // namespace quandel
