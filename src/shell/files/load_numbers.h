// load_numbers.h: which numbers the load cases of a merged file get, when other superelements have
// the same analysis. Free of files.
//
// Superelements may count their loads differently. The load case behind a result case then has the
// number that it has behind the same result case of the others:
//
//   the others have       the file has               in the working file
//   case 1 with load 6    case 1 with load 4         load 6
//   case 2 with load 7    case 2 with load 1         load 7
//                         load 3 without a case      load 8, greater by the offset 5
//                         load 2 without a case      load 10, as 2 + 5 is another one
#pragma once
#include <map>
#include <set>
#include <span>
#include <utility>
#include <vector>

#include "kiftool/result_records.h"

namespace quandel {

using LoadNumbers = std::vector<int>;  // behind a result case, in the order of its record
inline LoadNumbers numbersOf(const RBLODCMB& behind) {
  LoadNumbers numbers;
  for (const BasicCase& load : behind.loads) numbers.push_back(load.reference);
  return numbers;
}

// The load cases of a file, by its own numbers.
struct LoadsOfFile {
  // Of its result cases, by the references that these have in the other superelements.
  std::vector<std::pair<int, LoadNumbers>> named;
  std::set<int> loads;  // all
};

class LoadsElsewhere {
 public:
  void add(int resultCase, int run, const LoadNumbers& loads);
  bool isEmpty() const { return ofCases_.empty(); }
  bool hasCase(int resultCase) const { return ofCases_.contains(resultCase); }
  bool has(int resultCase, const RBLODCMB& behind) const;  // the same loads behind it
  bool hasLoad(int load) const { return byLoad_.contains(load); }
  int lowest(int run) const;  // behind its cases; 0: none
  // The new numbers of all load cases of the file, whose first run becomes `run`: above `last`, and
  // by `offset` greater unless others have them otherwise.
  std::map<int, int> place(const LoadsOfFile& file, int run, int offset, int last) const;

 private:
  struct ResultCase {
    int run = 0;
    // Superelements may differ where one has a load case for several result cases.
    std::vector<LoadNumbers> loads;
  };
  std::map<int, ResultCase> ofCases_;
  std::map<int, std::set<int>> byLoad_;  // result cases
};

}  // namespace quandel
