/*
 * Searches and sorts integer lists that live in numbered work arrays, and keeps a bounded stack of
 * integers. The sorts read whole columns into memory, sort a list of places instead of the values,
 * and write every column back in that one order, so rows stay together. The search reads single
 * values from the array instead. Failed transfers show in the storage layer's flag, which must be
 * tested after reading and before the result is used. The stack is one global object that IPINIT
 * empties.
 */
#include "kiftool/work_array_sort.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <numeric>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "database/results/result_status.h"
#include "database/results/work_store.h"
#include "foundation/messages/message_library.h"
#include "kiftool/work_array_reports.h"

namespace quandel {

IntegerStack INTEGERSTACK;

namespace {

using Column = std::vector<std::int32_t>;

int valueAt(int array, int position) {
  std::int32_t value = 0;
  NCDR73(array, position, 1, {&value, 1});
  return value;
}

// A count below 0 gives an empty column. Failure is not answered here: callers ask
// storageFailed().
Column readColumn(int array, int count) {
  Column column(static_cast<std::size_t>(std::max(count, 0)));
  int position = 1;
  NCDR73(array, position, count, column);
  return column;
}

void writeColumn(int array, const Column& column) {
  int position = 1;
  NCDW73(array, position, static_cast<int>(column.size()), column);
}

// The places (from 0) of the keys in ascending order, those of equal keys in the order of `places`.
void sortPlaces(const Column& keys, Column& places) {
  // The sort must be stable: NSORTN builds its order over several keys from one pass for each key.
  std::ranges::stable_sort(places, {}, [&](std::int32_t place) { return keys[place]; });
}

Column inOrder(const Column& column, const Column& places) {
  Column ordered;
  ordered.reserve(column.size());
  for (const std::int32_t place : places) ordered.push_back(column[place]);
  return ordered;
}

Column firstPlaces(std::size_t count) {
  Column places(count);
  std::iota(places.begin(), places.end(), 0);
  return places;
}

bool hasNegative(const Column& keys) {
  return std::ranges::any_of(keys, [](std::int32_t key) { return key < 0; });
}

int reportToolkitStatus(std::string_view routine, int status) {
  std::string text;
  ETXT73(status, text);
  say(asMisuse, {"Error status from KIFTOOL routine $$$$$$ is $$$$$$", "{}"}, routine, status,
      text);
  return status;
}

// IPUSH and IPOP touch the array right behind their check, so this must not return.
[[noreturn]] void stopOnStack(std::string_view routine, int flag) {
  say(asError, "ERROR RETURN FROM {}, ERROR FLAG= $$$$$", routine, flag);
  MSGSYSERR(routine);
}

}  // namespace

int BFINDN(int IAKEY, int IAVAL, int N, int MODE, int KEY, int& IPOS, int& IVAL) {
  // The place is compared with N first, so nothing behind the list is read when a search ends at N
  // + 1.
  const auto holdsKey = [&](int position) {
    return position <= N && valueAt(IAKEY, position) == KEY;
  };
  const auto notFound = [&](int status) {
    IPOS = IVAL = 0;
    return status;
  };
  int status = 0;
  if (MODE == 1) {
    // Halves the range until `low` is the first place whose key is not below KEY. Keys 3 5 5 5 9
    // and KEY 5: the middles 3, 2 and 1 leave low = 2. With N = 0 nothing is read.
    int low = 1, high = N + 1;
    while (low < high) {
      const int middle = low + (high - low) / 2;
      if (valueAt(IAKEY, middle) < KEY) {
        low = middle + 1;
      } else {
        high = middle;
      }
    }
    if (!holdsKey(low)) return notFound(-1);
    IPOS = low;
    status = holdsKey(IPOS + 1) ? 1 : 0;
  } else if (MODE == 2) {
    // IPOS is the place of the last find and moves on by one. After the last of the equal keys it
    // is set back to 0 with the -2.
    if (IPOS < 0 || !holdsKey(IPOS + 1)) return notFound(-2);
    ++IPOS;
    status = holdsKey(IPOS + 1) ? 1 : 2;
  }
  // With another MODE this is all that happens: the companion at the given IPOS, or 0 for a place
  // below 1.
  IVAL = IPOS > 0 ? valueAt(IAVAL, IPOS) : 0;
  return status;
}

int RSORTN(int IAKEY, int IAVAL, int /*IASPK*/, int /*IASPV*/, int N) {
  const Column keys = readColumn(IAKEY, N);
  // Tested before the order is, since -1 2 is in ascending order and must be refused all the same.
  if (hasNegative(keys)) return -1;
  if (std::ranges::is_sorted(keys)) return 0;
  // Both columns are in memory before the first is written, so a failed read leaves the arrays as
  // they were.
  const Column companions = readColumn(IAVAL, N);
  if (storageFailed()) return 0;  // the caller tests the storage layer's flag
  Column places = firstPlaces(keys.size());
  // Keys 300 2 300 17 2 0 give the places 5 1 4 3 0 2, and both columns are written in this order.
  sortPlaces(keys, places);
  writeColumn(IAKEY, inOrder(keys, places));
  writeColumn(IAVAL, inOrder(companions, places));
  return 0;
}

int NSORTN(std::span<const int> IACOL, int NCOL, int NKEY, std::span<const int> IAW, int NREC) {
  // Counts below 0 or beyond the list are cut to what IACOL has.
  const auto columns =
      IACOL.first(std::min(IACOL.size(), static_cast<std::size_t>(std::max(NCOL, 0))));
  const auto keyColumns =
      columns.first(std::min(columns.size(), static_cast<std::size_t>(std::max(NKEY, 0))));
  const auto report = [&](Transfer transfer, int array) {
    return reportWorkArray("NSORTN", transfer, array, 1, NREC);
  };

  Column places = firstPlaces(static_cast<std::size_t>(std::max(NREC, 0)));
  // Each pass keeps the order of the pass before among equal keys. First keys 1 1 0 1 and second
  // keys 2 1 5 1: the second give the places 1 3 0 2, the first then make them 2 1 3 0. All keys
  // are read and tested before anything is written.
  for (std::size_t k = keyColumns.size(); k-- > 0;) {  // the last key first: the sort is stable
    const Column keys = readColumn(keyColumns[k], NREC);
    if (storageFailed()) return report(Transfer::Read, keyColumns[k]);
    if (hasNegative(keys)) return reportToolkitStatus("RSORTN", -1);
    sortPlaces(keys, places);
  }

  Column order = places;
  // Work arrays count from 1: the places 2 1 3 0 are stored as 3 2 4 1.
  for (std::int32_t& position : order) ++position;
  writeColumn(IAW[3], order);
  if (storageFailed()) return report(Transfer::Write, IAW[3]);
  for (const int array : columns) {
    const Column column = readColumn(array, NREC);
    if (storageFailed()) return report(Transfer::Read, array);
    writeColumn(array, inOrder(column, places));
    if (storageFailed()) return report(Transfer::Write, array);
  }
  return 0;
}

void IPINIT() { INTEGERSTACK = {}; }

void IPUSH(int IVAL) {
  // The depth is also the index of the next free place, so 200 values fill the places 0 to 199.
  if (INTEGERSTACK.depth == std::ssize(INTEGERSTACK.values)) stopOnStack("IPUSH", -2);
  INTEGERSTACK.values[INTEGERSTACK.depth++] = IVAL;
}

void IPOP(int& IVAL) {
  if (IPEMPT()) stopOnStack("IPOP", -1);
  IVAL = INTEGERSTACK.values[--INTEGERSTACK.depth];
}

bool IPEMPT() { return INTEGERSTACK.depth == 0; }

}  // namespace quandel
