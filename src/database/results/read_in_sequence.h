// read_in_sequence.h: the next record of the current input file.
//
// Of a data base file: of the group DGNAME, in its reading order, until 7303. Of an Interface
// File: whatever comes next, its name in DGNAME; group headers make their tables on the output
// file. 7304: the array was too short and GREM73 has the rest. 7354: numbers change precision and
// the other family goes on.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "database/results/result_state.h"

namespace quandel {

// The first two differ in what counts as a group header (ReadingMember).
[[nodiscard]] int GREC73(std::string& DGNAME, int& NW, std::span<float> RECORD, int& LREC);
[[nodiscard]] int GREC73_R(std::string& DGNAME, int& NW, std::span<float> RECORD, int& LREC);
[[nodiscard]] int GREC73_D(std::string& DGNAME, int& NW, std::span<double> RECORD, int& LREC);
// The next records of a group in single precision that are quickly had: one behind the other, each
// as long as its first number says, in place of what `records` held. None: the routines above have
// the next one, or tell why there is none.
struct RecordsTogether {
  int count = 0;
  std::size_t length = 0;  // of each; 0 when they differ
};
enum class Together {
  All,
  AllInPassing,    // the buffers keep what they have: for who goes through a large model once
  OfOneReference,  // the first one
};
[[nodiscard]] RecordsTogether nextRecordsTogether(DataGroup& group, Together which,
                                                  std::vector<float>& records);
// Sets a group of a data base file back to its first record. IORDER: which reference runs fastest,
// 0 as it is.
[[nodiscard]] int SFIR73(std::string_view DGNAME, int IORDER);
// The next records read are those whose reference `number` (from 1) is `value`, one after the
// other, and then those of higher values; a group without references begins anew. 7303 there are
// none, 7309.
[[nodiscard]] int startAtReference(std::string_view name, int number, int value);

}  // namespace quandel
