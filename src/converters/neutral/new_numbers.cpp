/*
 * Looks for `count` consecutive numbers that meet none of the taken ones and end no higher than
 * largestRecordNumber.
 */
#include "converters/neutral/new_numbers.h"

#include <algorithm>

#include "database/results/record.h"

namespace quandel {

bool NewNumbers::areFree(long long first) const {
  const long long last = first + count - 1;
  if (count == 0) return true;
  return first >= 1 && last <= largestRecordNumber &&
         std::ranges::none_of(taken, [&](int number) { return number >= first && number <= last; });
}

int NewNumbers::firstFree(int wanted) const {
  std::vector<int> ascending = taken;
  std::ranges::sort(ascending);
  long long first = wanted;
  // One pass is enough in ascending order: three numbers from 10001, with 10001, 10002 and 10005
  // taken, move to 10002, 10003 and then 10006.
  for (const int number : ascending)
    if (number >= first && number < first + count) first = number + 1LL;
  if (first + count - 1 <= largestRecordNumber) return static_cast<int>(first);
  // The second search begins at 1 and so cannot start a third.
  return wanted > 1 ? firstFree(1) : 0;
}

}  // namespace quandel
